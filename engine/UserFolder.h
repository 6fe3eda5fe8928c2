#pragma once

#include "engine/Event.h"
#include "engine/Result.h"

#include <filesystem>

namespace Engine {

/// Whether the program sees the user's folders, so that it can show them itself. In a browser only the
/// browser does.
bool SeesUserFolders();

/// Lets the browser ask for a folder; it does so only right behind a click. One of the two is called in a
/// later frame. What comes is a copy in memory: of the files in the folder itself, without those below, and
/// only until the next one or until it is forgotten.
void AskForUserFolder(Action<const Result<std::filesystem::path>&> onChosen, Action<> onCancelled);
/// Frees the copy's memory, as soon as its files have been read.
void ForgetUserFolder();

} // namespace Engine
