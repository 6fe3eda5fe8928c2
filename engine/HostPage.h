#pragma once

#include "engine/Math.h"

#include <string_view>

namespace Engine {

/// Whether a browser shows the program, whatever it runs as.
bool IsInPage();

// What a browser's page has to see to on phones and tablets. Elsewhere SDL does.

/// For a text in `area`, a share of the screen; `kind` is the name of an `InputKind`.
void ShowKeyboard(const Rect& area, std::string_view kind);
void HideKeyboard();
void KeepDisplayOn(bool isOn);
/// The next gesture that leads back, leads to the page before.
void LetPageGo();

} // namespace Engine
