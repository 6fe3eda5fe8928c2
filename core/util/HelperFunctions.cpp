/*
 * Tests the pointer against the interface, makes pictures and thumbnails, prepares the user's
 * folders and packs text. The pointer tests build on each other: the one without arguments
 * supplies the pointer's position, the one with an aim gathers hits, and the last compares their
 * layers. Making the folders goes on to the colour schemes, and both steps need the session's user
 * path.
 */
#include "core/util/HelperFunctions.h"

#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Assets.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Gzip.h"
#include "engine/input/Input.h"

#include <algorithm>

using namespace Engine;

bool HelperFunctions::IsPointerOverUIElement(const std::vector<Pointing::Hit>& hits, int layer) {
    return std::ranges::any_of(
        hits, [layer](const Pointing::Hit& hit) { return hit.object && hit.object->Layer() == layer; });
}

bool HelperFunctions::IsPointerOverUIElement(const Aim& aim) {
    // What is dragged may lag behind the pointer. The other hand is free meanwhile.
    const bool isHand = std::holds_alternative<Ray>(aim);
    // A pressed window counts at once for a mouse or finger, without asking for hits; a hand is
    // judged by its ray alone.
    return (!isHand && IsWindowPressed()) ||
           IsPointerOverUIElement(Runtime::Current().Pointing().HitsAt(aim), InterfaceLayer);
}

bool HelperFunctions::IsPointerOverUIElement() {
    return IsPointerOverUIElement(Runtime::Current().Input().PointerPosition());
}

bool HelperFunctions::IsWindowPressed() {
    const Handle<SceneObject> pressed = Runtime::Current().Pointing().Pressed();
    return pressed && pressed->Layer() == InterfaceLayer;
}

std::optional<Picture> HelperFunctions::GetScreenShot(Handle<Camera> camera, int width, int height) {
    if (!camera)
        return std::nullopt;
    return Runtime::Current().Drawing().Capture(*camera, width, height);
}

// The picture is moved into a texture that the sprite then shares, so callers who still need
// theirs pass a copy.
SpriteRef HelperFunctions::CreateThumbnail(Picture picture) {
    return std::make_shared<const Sprite>(std::make_shared<Texture>(std::move(picture)));
}

SpriteRef HelperFunctions::CreateThumbnail(const std::string& thumbnail) {
    if (thumbnail.empty()) {
        Log::Error("Tried to create thumbnail with null string, returning null sprite.");
        return nullptr;
    }
    const Result<std::string> bytes = FromBase64(thumbnail);
    // A failure to decode Base64 is handed on as the picture's error, so one check below reports
    // both kinds of damage.
    Result<Picture> picture = bytes ? ReadPicture(*bytes) : Error(bytes.Why());
    if (!picture) {
        Log::Error("A thumbnail is damaged: " + picture.Why());
        return nullptr;
    }
    return CreateThumbnail(std::move(*picture));
}

void HelperFunctions::InitializeDICOMFolders() {
    const std::string& user = Brantor::Session::Current()._UserPath;
    if (user.empty())
        return;
    for (const std::string_view folder :
         {DICOMConstants::LOCAL_DICOM_LIBRARY, DICOMConstants::LOCAL_PRESETS_LIBRARY,
          DICOMConstants::LOCAL_SCENES_LIBRARY}) {
        // With an error code, a failure doesn't throw: it is logged, and the remaining folders are
        // still tried.
        std::error_code error;
        // Makes missing parents too, and a folder that already exists is no error.
        std::filesystem::create_directories(std::filesystem::path(user) / folder, error);
        if (error)
            Log::Error(std::string(folder) + " can't be made: " + error.message());
    }
    InitializeTransferFunctions();
}

void HelperFunctions::InitializeTransferFunctions() {
    const std::string& user = Brantor::Session::Current()._UserPath;
    if (user.empty())
        return;
    for (const std::string_view name : DICOMConstants::DEFAULT_COLOR_SCHEMES) {
        const std::filesystem::path file =
            std::filesystem::path(user) / DICOMConstants::COLOR_SCHEMES_FOLDER / name;
        std::error_code unknown; // writing tells what is wrong
        // Keeps a scheme the user has changed, as only missing files are written. A failed check
        // also counts as missing and leads to the attempt to write.
        if (std::filesystem::exists(file, unknown))
            continue;
        const auto scheme =
            Runtime::Current().Assets().Document("DICOMTransferFunctions/" + std::string(name));
        const Result<> written =
            scheme ? WriteFile(file, *scheme) : Error("There is no colour scheme " + std::string(name));
        if (!written)
            Log::Error(written.Why());
    }
}

std::string HelperFunctions::Zip(std::string_view text) {
    // The three bytes of the mark come before the text, so "a" is packed as four bytes. `ZipBytes`
    // adds none, and `Unzip` has no step of its own that takes them off.
    return Gzipped("\xEF\xBB\xBF" + std::string(text));
}
std::string HelperFunctions::ZipBytes(std::string_view bytes) { return Gzipped(bytes); }
Result<std::string> HelperFunctions::Unzip(std::string_view bytes) { return Gunzipped(bytes); }

std::string HelperFunctions::ReplaceInvalidChars(std::string fileName) {
    // These two contain no forbidden character, so the replacement below would let them through.
    // ".." becomes "__", while "a/b" becomes "a_b" further down.
    if (fileName == "." || fileName == "..")
        return std::string(fileName.size(), '_');
    std::ranges::replace_if(fileName, [](char letter) { return letter == '/' || letter == '\0'; }, '_');
    return fileName;
}
