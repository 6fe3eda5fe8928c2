/*
 * Finds the user's folders from environment variables and the desktop's own list, and saves
 * pictures there under names still free. KeepPicture asks PicturesFolder for the place anew each
 * time, so a changed choice counts at once.
 */
#include "engine/files/UserFolders.h"

#include "engine/Text.h"
#include "engine/files/Files.h"

#include <cstdlib>
#include <mutex>

namespace Engine {

namespace {

std::filesystem::path Variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

std::filesystem::path PicturesFolder() {
    const std::filesystem::path home = HomeFolder(), settings = Variable("XDG_CONFIG_HOME");
    // The desktop keeps the user's choice as a line of a shell script: XDG_PICTURES_DIR="$HOME/Pictures".
    const auto choices = ReadFile((settings.empty() ? home / ".config" : settings) / "user-dirs.dirs");
    for (const std::string_view line : Lines(choices ? *choices : "")) {
        const auto [name, value] = SplitOnce(line, '=');
        // The quotes are cut off, so the 16 characters "$HOME/Pictures" become 14, and with
        // /home/me as home the result is /home/me/Pictures. An empty choice, just two quotes, is
        // passed over.
        if (name == "XDG_PICTURES_DIR" && value.size() > 2)
            return Replaced(std::string(value.substr(1, value.size() - 2)), "$HOME", home.string());
    }
    return home / "Pictures";
}

} // namespace

std::filesystem::path HomeFolder() {
    const std::filesystem::path home = Variable("HOME");
    return home.empty() ? "/" : home;
}

bool SeesUserFolders() { return true; }

void AskForFolder(Action<const Result<std::filesystem::path>&>, Action<>) {
    Require(false, "A program that sees the user's folders shows them itself");
}

void ForgetCopiedFolder() {}

Result<std::string> KeepPicture(const std::string& name, std::string_view content) {
    static std::mutex onlyOne; // two at once would take the same name
    const std::lock_guard lock(onlyOne);
    const std::filesystem::path wanted = PicturesFolder() / name;
    std::filesystem::path file = wanted;
    std::error_code unseen;
    // Each name is built from wanted, not from the last try: cat.png, cat 2.png, cat 3.png. If
    // exists fails it says false, which ends the loop and leaves the error to WriteFile.
    for (int number = 2; std::filesystem::exists(file, unseen); ++number)
        file.replace_filename(wanted.stem().string() + " " + std::to_string(number) +
                              wanted.extension().string());
    if (const Result<> written = WriteFile(file, content); !written)
        return Error(written.Why());
    return file.string();
}

} // namespace Engine
