/*
 * For programs that see the user's folders: says so, and refuses to ask for one.
 */
#include "engine/UserFolder.h"

namespace Engine {

bool SeesUserFolders() { return true; }

void AskForUserFolder(Action<const Result<std::filesystem::path>&>, Action<>) {
    Require(false, "A program that sees the user's folders shows them itself");
}

void ForgetUserFolder() {}

} // namespace Engine
