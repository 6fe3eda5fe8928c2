/*
 * Serves programs that run outside a browser: most functions here do nothing or give a fixed
 * answer.
 */
#include "engine/HostPage.h"

#include <SDL2/SDL.h>

namespace Engine {

bool IsInPage() { return false; }
void GiveToClipboard(const std::string&) {}
// The callback runs before this returns.
void FetchClipboard(Action<> onThere) { onThere(); }
void FillScreen(bool) {}
bool KeepsFiles() { return true; }
std::string TakeWhyNotKept() { return ""; }
void ShowKeyboard(const Rect&, std::string_view) {}
void HideKeyboard() {}
void LetPageGo() {}
void KeepDisplayOn(bool isOn) { isOn ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }

} // namespace Engine
