#include "engine/HostPage.h"

#include <SDL2/SDL.h>
#include <emscripten/emscripten.h>

#include <cstdio>
#include <string>

// Only phones and tablets have `Module.handheld` (core/app/browser/handheld.js).
// clang-format off
EM_JS(void, ShowKeyboardOfPage, (double x, double y, double width, double height, const char* kind), {
    if (Module.handheld)
        Module.handheld.showKeyboard(x, y, width, height, UTF8ToString(kind));
});
EM_JS(void, HideKeyboardOfPage, (), {
    if (Module.handheld)
        Module.handheld.hideKeyboard();
});
EM_JS(void, KeepDisplayOfPageOn, (bool isOn), {
    if (Module.handheld)
        Module.handheld.keepDisplayOn(isOn);
});
EM_JS(void, LetThisPageGo, (), {
    if (Module.handheld)
        Module.handheld.letPageGo();
});
// clang-format on

namespace Engine {

bool IsInPage() { return true; }

void ShowKeyboard(const Rect& area, std::string_view kind) {
    ShowKeyboardOfPage(area.x, 1 - area.Top(), area.width, area.height, std::string(kind).c_str());
}
void HideKeyboard() { HideKeyboardOfPage(); }
void KeepDisplayOn(bool isOn) { KeepDisplayOfPageOn(isOn); }
void LetPageGo() { LetThisPageGo(); }

} // namespace Engine

/// Called by the page, for a letter of the device's keyboard.
extern "C" EMSCRIPTEN_KEEPALIVE void TypeLetter(const char* letter) {
    SDL_Event event{};
    event.type = SDL_TEXTINPUT;
    std::snprintf(event.text.text, sizeof event.text.text, "%s", letter);
    SDL_PushEvent(&event);
}

/// Called by the page, for keys that only it sees: 8 erases, and 27 is the gesture that leads back.
extern "C" EMSCRIPTEN_KEEPALIVE void StrikeKey(int code) {
    for (const auto kind : {SDL_KEYDOWN, SDL_KEYUP}) {
        SDL_Event event{};
        event.type = kind;
        event.key.keysym.sym = code;
        SDL_PushEvent(&event);
    }
}
