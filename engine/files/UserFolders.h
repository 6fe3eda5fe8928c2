#pragma once

#include "engine/Event.h"
#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace Engine {

/// What the system's user calls home.
std::filesystem::path HomeFolder();
/// Whether the program can look through the user's folders. In a browser only the browser does.
bool SeesUserFolders();
/// Has the browser ask for one, which it does only right behind a click. One of the two is called in a later
/// frame. What comes is a copy in memory: of the folder's own files, without those in folders below, and
/// until it is forgotten or the next one comes.
void AskForFolder(Action<const Result<std::filesystem::path>&> onChosen, Action<> onCancelled);
/// Frees the copy's memory.
void ForgetCopiedFolder();
/// Puts a picture among the user's own and tells where. It takes the place of none: its name then gets a
/// number. In a browser it is a download. Beside the frame loop.
Result<std::string> KeepPicture(const std::string& name, std::string_view content);

} // namespace Engine
