#include "core/Session.h"

#include "core/util/HelperFunctions.h"
#include "engine/LetterCase.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <filesystem>
#include <set>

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

std::filesystem::path FolderByName(const std::string& user) {
    std::string name = user.empty() ? "User" : HelperFunctions::ReplaceInvalidChars(user);
    if (name == "." || name == "..")
        name = Replaced(name, ".", "_"); // they would name other folders
    const std::filesystem::path folder = Runtime::Current().DataFolder() / name;
    if (CanBeOf(user, folder))
        return folder;
    constexpr std::size_t Digits = 12;
    return folder.string() + "-" + ToHex(Sha256(user)).substr(0, Digits);
}

/// An e-mail leads to the same account in capital and small letters, and so to the same folder; only where
/// there is one for each spelling, each keeps its own.
std::filesystem::path FolderOf(const std::string& user) {
    const std::filesystem::path own = FolderByName(user);
    std::error_code unreadable; // then writing into the folder tells
    if (std::filesystem::exists(own, unreadable))
        return own;
    std::set<std::filesystem::path> others;
    for (const auto& entry : std::filesystem::directory_iterator(own.parent_path(), unreadable)) {
        const Result<std::string> owner = ReadFile(entry.path() / OwnerFile);
        if (owner && WithoutCase(*owner) == WithoutCase(user))
            others.insert(entry.path());
    }
    return others.empty() ? own : *others.begin();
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
