#include "core/Session.h"

#include "core/util/HelperFunctions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"

#include <filesystem>

namespace Brantor {

using namespace Engine;

Session& Session::Current() { return *Runtime::Current().Single<Session>(); }

void Session::InitializeUserPath(const std::string& username) {
    std::string name = username.empty() ? "User" : HelperFunctions::ReplaceInvalidChars(username);
    if (name == "." || name == "..")
        name = Replaced(name, ".", "_"); // they would name other folders
    const std::filesystem::path folder = Runtime::Current().DataFolder() / name;
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error)
        Log::Error(folder.string() + " can't be made: " + error.message());
    _UserPath = folder.string();
}

} // namespace Brantor
