/*
 * Decides where files of each type lie, which names they may have and which of them are listed.
 * The rules for names and the listing belong together: a document's parts lie beside it with a
 * suffix, so IsName refuses names with such an ending, and List uses the same check to pass over
 * the parts. Scenes made for headsets and for other devices share a folder, and IsOfOtherDevices
 * tells them apart by their metadata.
 */
#include "accounts/files/FileFolders.h"

#include "core/Platform.h"
#include "core/util/Consts.h"
#include "core/util/DICOMConstants.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// The suffix for metadata adds 9 bytes, so a name of full length already makes a file name of 229.
constexpr std::size_t LongestName = 220; // bytes; while it is written, its files have longer names

/// What is needed of the record beside a scene of a scan.
struct SceneRecord {
    bool _IsVR = false;
    RECORD(SceneRecord, _IsVR)
};

// Where char is signed, the bytes of letters beyond ASCII are negative. Without the test for >= 0
// they would pass for control characters, and a name with an umlaut would be refused.
bool IsOdd(char letter) {
    return letter == '/' || letter == '\\' || (letter >= 0 && letter < ' ') || letter == '\x7f';
}

} // namespace

std::vector<std::string> FileFolders::FileTypes() {
    const auto either = [](std::string_view forHeadsets, std::string_view forOthers) {
        // FormOf takes the form for other devices first, the reverse of this lambda's own order.
        return std::string(Brantor::Platform::Current().FormOf(forOthers, forHeadsets));
    };
    return {either(Consts::ANATOMY_VR_SCENE_FILE_TYPE, Consts::ANATOMY_SCENE_FILE_TYPE),
            std::string(Consts::DICOM_FILE_TYPE),
            either(Consts::DICOM_VR_SCENE_FILE_TYPE, Consts::DICOM_SCENE_FILE_TYPE),
            std::string(Consts::DICOM_PRESET_FILE_TYPE),
            std::string(Consts::ANATOMY_QUESTION_FILE_TYPE),
            either(Consts::DICOM_VR_RESTORE_SCENE_FILE_TYPE, Consts::DICOM_RESTORE_SCENE_FILE_TYPE)};
}

fs::path FileFolders::GetFileTypeDirectory(const fs::path& user, const std::string& fileType) {
    const std::map<std::string_view, std::string_view> folders = {
        {Consts::ANATOMY_SCENE_FILE_TYPE, "Scenes"},
        {Consts::ANATOMY_VR_SCENE_FILE_TYPE, "Scenes"},
        {Consts::ANATOMY_QUESTION_FILE_TYPE, "QuestionAnatomy"},
        {Consts::DICOM_FILE_TYPE, DICOMConstants::LOCAL_DICOM_LIBRARY},
        {Consts::DICOM_PRESET_FILE_TYPE, DICOMConstants::LOCAL_PRESETS_LIBRARY},
        {Consts::DICOM_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY},
        {Consts::DICOM_VR_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY},
        {Consts::DICOM_RESTORE_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY},
        {Consts::DICOM_VR_RESTORE_SCENE_FILE_TYPE, DICOMConstants::LOCAL_SCENES_LIBRARY}};
    const auto found = folders.find(fileType);
    // Must come before the iterator is used, as an unknown type leaves it at the end of the map.
    Require(found != folders.end(), "Invalid file type: " + fileType);
    return user / found->second;
}

bool FileFolders::IsName(std::string_view name) {
    // A document called "a.res" would be taken for the resources of a document "a", so both
    // suffixes are refused at the end of a name.
    return !name.empty() && name.size() <= LongestName && name != "." && name != ".." &&
           std::ranges::none_of(name, IsOdd) && !name.ends_with(AssetFile::MetaDataSuffix) &&
           !name.ends_with(AssetFile::ResourcesSuffix) && !Engine::IsNameOfReplacement(name);
}

const char* FileFolders::WhyNot(std::string_view name) {
    return IsName(name) ? "QX0365" : "This can’t be a name. Choose another one.";
}

std::string FileFolders::NameFor(std::string name) {
    std::ranges::replace_if(name, IsOdd, '_');
    // One byte less than the limit, to leave room for the underscore below. "a/b" becomes "a_b",
    // "a.res" becomes "a.res_" and an empty name becomes "_".
    name.resize(Engine::Shortened(name, LongestName - 1).size());
    return IsName(name) ? name : name + "_";
}

bool FileFolders::IsOfOtherDevices(const AssetFile& file) {
    const bool isScene =
        file._FileType == Consts::DICOM_SCENE_FILE_TYPE || file._FileType == Consts::DICOM_VR_SCENE_FILE_TYPE;
    if (!isScene || !file.IsThere())
        return false;
    const Result<std::string> text = file.GetMetaDataBytes();
    const Result<SceneRecord> record = text ? FromJson<SceneRecord>(*text) : Error(text.Why());
    // A record that can't be read counts as one that isn't for VR, so such a scene belongs to the
    // other devices when asked on a headset, and not when asked elsewhere.
    return (record && record->_IsVR) != Brantor::Platform::Current()._IsVR();
}

std::vector<AssetFile> FileFolders::List(const fs::path& folder, const std::string& fileType) {
    std::vector<std::pair<fs::file_time_type, AssetFile>> found;
    fs::create_directories(folder);
    // Has to run before the loop, which then sees the folder as this leaves it.
    FinishReplacements(folder);
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
        const AssetFile file = AssetFile::In(folder, entry.path().filename().string(), fileType);
        std::error_code gone; // then its age doesn't matter
        // The folder also yields the metadata and resources as entries of their own. IsName drops
        // these, and IsThere drops folders and documents without metadata.
        if (IsName(file._Name) && file.IsThere())
            found.emplace_back(entry.last_write_time(gone), file);
    }
    // Files with the same time are ordered by name, so that the list doesn't depend on the order
    // in which the folder gives them.
    std::ranges::sort(found, {}, [](const auto& each) { return std::tie(each.first, each.second._Name); });
    std::vector<AssetFile> files;
    for (auto& [time, file] : found)
        files.push_back(std::move(file));
    return files;
}
