#include "core/Session.h"

#include "core/util/HelperFunctions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <filesystem>

namespace Brantor {

using namespace Engine;

namespace {

/// In each user's folder, since two e-mails can lead to the same name.
constexpr const char* OwnerFile = ".user";

/// What lies beside the users' folders.
constexpr std::string_view Own[] = {"service", "content", "Captures", "settings.json"};

/// Also one from before folders told whose they are.
bool CanBeOf(const std::string& user, const std::filesystem::path& folder) {
    if (std::ranges::find(Own, folder.filename().string()) != std::end(Own))
        return false;
    std::error_code unknown; // then it can't be read either
    if (std::filesystem::exists(folder, unknown) && !std::filesystem::is_directory(folder, unknown))
        return false;
    const Result<std::string> owner = ReadFile(folder / OwnerFile);
    return !owner || *owner == user;
}

std::filesystem::path FolderOf(const std::string& user) {
    std::string name = user.empty() ? "User" : HelperFunctions::ReplaceInvalidChars(user);
    if (name == "." || name == "..")
        name = Replaced(name, ".", "_"); // they would name other folders
    const std::filesystem::path folder = Runtime::Current().DataFolder() / name;
    if (CanBeOf(user, folder))
        return folder;
    constexpr std::size_t Digits = 12;
    return folder.string() + "-" + ToHex(Sha256(user)).substr(0, Digits);
}

} // namespace

Session& Session::Current() { return *Runtime::Current().Single<Session>(); }

Handle<Camera> Session::PlayerCamera() const {
    if (!_PlayerController)
        return nullptr;
    const std::vector<Handle<Camera>> cameras = _PlayerController->FindAllInChildren<Camera>();
    const auto inUse = std::ranges::find_if(cameras, [](const auto& camera) { return camera->IsEnabled(); });
    return inUse == cameras.end() ? nullptr : *inUse;
}

void Session::InitializeUserPath(const std::string& username) {
    const std::filesystem::path folder = FolderOf(username);
    _UserPath = folder.string();
    std::error_code missing; // writing it tells
    if (std::filesystem::exists(folder / OwnerFile, missing))
        return;
    if (const Result<> written = WriteFile(folder / OwnerFile, username, Readers::Owner); !written)
        Log::Error(written.Why());
}

} // namespace Brantor
