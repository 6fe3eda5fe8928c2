/*
 * Turns scene paths into slides and keeps the sequence as XML in a file of its folder that bears
 * its name, with FilePath refusing an unfit name before saving or deleting touches the disk.
 */
#include "scenes/WorkSpaceSceneSequence.h"

#include "accounts/files/FileFolders.h"
#include "engine/files/Files.h"
#include "engine/files/Xml.h"

using namespace Engine;
namespace fs = std::filesystem;

namespace Brantor::Anatomy {

WorkSpaceSceneSequence::WorkSpaceSceneSequence(const SequenceXml& file, fs::path directory, PlayAction play)
    : _Name(file._Name), _directory(std::move(directory)) {
    // An absolute path replaces the folder when the two are joined, so "/a/Knee" stays as it is
    // while "Knee" becomes a path in the folder.
    for (const std::string& scene : file._Scenes)
        AddSceneToSequence((_directory / scene).string(), play);
}

void WorkSpaceSceneSequence::AddSceneToSequence(const std::string& scenePath, PlayAction play) {
    AddElementToSlideShow(std::make_shared<SlideShowElement<std::string>>(
        SlideShowElement<std::string>{scenePath, play, {}, {}}));
}

Result<fs::path> WorkSpaceSceneSequence::FilePath() const {
    if (!FileFolders::IsName(_Name))
        return Error("This can't be a sequence's name: " + _Name);
    return _directory / _Name;
}

Result<> WorkSpaceSceneSequence::SaveSequenceToDisk() const {
    const Result<fs::path> file = FilePath();
    return file ? WriteFile(*file, Engine::ToXml(ToXml(), SequenceXml::RecordName)) : Error(file.Why());
}

Result<> WorkSpaceSceneSequence::DeleteSequenceFromDisk() const {
    const Result<fs::path> file = FilePath();
    if (!file)
        return Error(file.Why());
    std::error_code failure;
    // A file that is already gone leaves the error code clear, so deleting a sequence that was
    // never saved succeeds.
    fs::remove(*file, failure);
    return failure ? Error(_Name + " can't be deleted: " + failure.message()) : Result<>();
}

} // namespace Brantor::Anatomy
