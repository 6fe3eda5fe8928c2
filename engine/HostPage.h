#pragma once

#include "engine/Event.h"
#include "engine/Math.h"

#include <string>
#include <string_view>

namespace Engine {

/// Whether a browser shows the program, whatever it runs as.
bool IsInPage();

// What a browser's page has to see to. Elsewhere SDL does.

/// For other programs.
void GiveToClipboard(const std::string& text);
/// Calls when `Screen::Clipboard` has what others have copied. Browsers ask the user first.
void FetchClipboard(Action<> onThere);
/// Or leaves the whole screen. `Screen::TakeFullScreen` hears how it went.
void FillScreen(bool isFull);

// What the program writes, the browser stores a moment later.

/// False where it stores nothing at all.
bool KeepsFiles();
/// Why it hasn't taken what was written: `NoRoom`, or what it says itself. Empty when there is nothing new to
/// tell.
std::string TakeWhyNotKept();

// The same on phones and tablets.

/// For a text in `area`, a share of the screen; `kind` is the name of an `InputKind`.
void ShowKeyboard(const Rect& area, std::string_view kind);
void HideKeyboard();
void KeepDisplayOn(bool isOn);
/// The next gesture that leads back, leads to the page before.
void LetPageGo();

} // namespace Engine
