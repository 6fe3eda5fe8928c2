#include "engine/HostPage.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/files/Files.h"

#include <SDL2/SDL.h>
#include <emscripten/emscripten.h>

#include <utility>

// `Module.surroundings` is in core/app/browser/surroundings.js. Only phones and tablets have
// `Module.handheld` (handheld.js).
// clang-format off
EM_JS(void, GiveToClipboardOfPage, (const char* text), {
    Module.surroundings.keepCopied(UTF8ToString(text));
});
EM_JS(void, FetchClipboardOfPage, (), {
    Module.surroundings.fetchCopied();
});
EM_JS(void, FillScreenWithPage, (bool isFull), {
    Module.surroundings.fillScreen(isFull);
});
EM_JS(bool, DoesPageKeepFiles, (), {
    return Module.keepsFiles;
});
EM_JS(void, ShowKeyboardOfPage, (double x, double y, double width, double height, const char* kind), {
    Module.isWriting = true;
    if (Module.handheld)
        Module.handheld.showKeyboard(x, y, width, height, UTF8ToString(kind));
});
EM_JS(void, HideKeyboardOfPage, (), {
    Module.isWriting = false;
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

namespace {

Event<> whenClipboardIsThere;
std::string whyNotKept;

} // namespace

bool IsInPage() { return true; }

void GiveToClipboard(const std::string& text) { GiveToClipboardOfPage(text.c_str()); }
void FetchClipboard(Action<> onThere) {
    whenClipboardIsThere.Add(std::move(onThere));
    FetchClipboardOfPage();
}
void FillScreen(bool isFull) { FillScreenWithPage(isFull); }
bool KeepsFiles() { return DoesPageKeepFiles(); }
std::string TakeWhyNotKept() { return std::exchange(whyNotKept, ""); }

void ShowKeyboard(const Rect& area, std::string_view kind) {
    ShowKeyboardOfPage(area.x, 1 - area.Top(), area.width, area.height, std::string(kind).c_str());
}
void HideKeyboard() { HideKeyboardOfPage(); }
void KeepDisplayOn(bool isOn) { KeepDisplayOfPageOn(isOn); }
void LetPageGo() { LetThisPageGo(); }

} // namespace Engine

// All of these are called by the page.

/// For what is pasted, or comes from the device's keyboard.
extern "C" EMSCRIPTEN_KEEPALIVE void TypeText(const char* text) {
    SDL_Event event{};
    event.type = SDL_USEREVENT; // other events have no room for a long one
    event.user.data1 = SDL_strdup(text);
    SDL_PushEvent(&event);
}

/// Null when the browser doesn't tell it.
extern "C" EMSCRIPTEN_KEEPALIVE void TakeClipboard(const char* text) {
    if (text)
        SDL_SetClipboardText(text);
    std::exchange(Engine::whenClipboardIsThere, {})();
}

extern "C" EMSCRIPTEN_KEEPALIVE void TakeFullScreen(bool isFull) {
    Engine::Runtime::Current().Screen().TakeFullScreen(isFull);
}

extern "C" EMSCRIPTEN_KEEPALIVE void TakeDensity(float dotsPerInch, float enlargement) {
    Engine::Runtime::Current().Screen().TakeDensity(dotsPerInch, enlargement);
}

extern "C" EMSCRIPTEN_KEEPALIVE void TakeUnkept(bool isFull, const char* why) {
    Engine::whyNotKept = isFull ? Engine::NoRoom : why;
}

/// For keys that only the page sees: 8 erases, and 27 is the gesture that leads back.
extern "C" EMSCRIPTEN_KEEPALIVE void StrikeKey(int code) {
    for (const auto kind : {SDL_KEYDOWN, SDL_KEYUP}) {
        SDL_Event event{};
        event.type = kind;
        event.key.keysym.sym = code;
        SDL_PushEvent(&event);
    }
}
