/*
 * Opens an SDL window with an OpenGL ES 3 context, feeds its events to the input and shows
 * finished pictures by swapping buffers. An unseen window has the context alone and leaves the
 * screen untouched; a shown one registers with the screen and passes on its size. Events are
 * drained by PumpEvents and translated one by one in Take. SDL counts in window units from the
 * top, the screen in pixels from the bottom, so positions are converted on the way in and text
 * areas on the way out.
 */
#include "engine/Window.h"

#include "engine/HostPage.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Embedded.h"
#include "engine/input/Input.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include <algorithm>
#include <stdexcept>
#include <string_view>

namespace Engine {

namespace {

// Several codes may lead to one key: left and right modifiers, or both Enter keys, can't be told
// apart afterwards. A phone's back button counts as Escape.
constexpr struct {
    SDL_Keycode code;
    Key key;
} NamedKeys[] = {
    {SDLK_RETURN, Key::Enter},  {SDLK_KP_ENTER, Key::Enter}, {SDLK_ESCAPE, Key::Escape},
    {SDLK_TAB, Key::Tab},       {SDLK_SPACE, Key::Space},    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete}, {SDLK_LEFT, Key::Left},      {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},         {SDLK_DOWN, Key::Down},      {SDLK_HOME, Key::Home},
    {SDLK_END, Key::End},       {SDLK_PAGEUP, Key::PageUp},  {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_LSHIFT, Key::Shift},  {SDLK_RSHIFT, Key::Shift},   {SDLK_LCTRL, Key::Control},
    {SDLK_RCTRL, Key::Control}, {SDLK_LALT, Key::Alt},       {SDLK_RALT, Key::Alt},
    {SDLK_LGUI, Key::Command},  {SDLK_RGUI, Key::Command},   {SDLK_AC_BACK, Key::Escape},
};

Key KeyFor(SDL_Keycode code) {
    // Needs the letters, digits and function keys of `Key` to stand in the same unbroken order as
    // SDL's codes: SDLK_c is two steps behind SDLK_a, so it gives Key::A plus 2.
    const auto after = [](Key first, SDL_Keycode steps) { return Key(int(first) + steps); };
    if (code >= SDLK_a && code <= SDLK_z)
        return after(Key::A, code - SDLK_a);
    if (code >= SDLK_0 && code <= SDLK_9)
        return after(Key::Digit0, code - SDLK_0);
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return after(Key::F1, code - SDLK_F1);
    for (const auto& [named, key] : NamedKeys) {
        if (named == code)
            return key;
    }
    return Key::None;
}

/// The key with this letter on it; on keyboards without Latin letters the one at its usual place, so that
/// copying is Ctrl+C there too.
Key KeyFor(const SDL_Keysym& pressed) {
    // A code below 128 is an ASCII character, so the keyboard has a Latin meaning for this key and
    // its place isn't asked. Otherwise a comma at the usual place of M would count as M.
    if (const Key key = KeyFor(pressed.sym); key != Key::None || pressed.sym < 128)
        return key;
    // Both rows run from A to Z without gaps, 93 apart: the place of C is 6, and 6 + 93 is 99, the
    // code of "c".
    constexpr int LettersApart = int(SDLK_a) - int(SDL_SCANCODE_A);
    if (pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z)
        return KeyFor(SDL_Keycode(pressed.scancode + LettersApart));
    return Key::None;
}

// Further buttons, such as those on a mouse's side, give nothing, and Take then drops the event.
std::optional<MouseButton> ButtonFor(std::uint8_t button) {
    switch (button) {
    case SDL_BUTTON_LEFT:
        return MouseButton::Left;
    case SDL_BUTTON_RIGHT:
        return MouseButton::Right;
    case SDL_BUTTON_MIDDLE:
        return MouseButton::Middle;
    default:
        return std::nullopt;
    }
}

/// For the system's task bar and its list of windows.
void SetIcon(SDL_Window* window) {
    const Result<Picture> icon = ReadPicture(ReadEmbedded("content/icon.png").value_or(""));
    if (!icon)
        return Log::Warning("The window has no icon: " + icon.Why());
    // The surface only borrows the pixels, so `icon` must outlive it, and freeing the surface
    // leaves them alone. SDL makes its own copy for the window. A row is four bytes a pixel wide.
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(icon->pixels.data()), icon->width,
                                           icon->height, 32, icon->width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

/// Input methods rest, but letters still come: they may follow the click on their field within one frame.
void StopTextEntry() {
    // Stopping also switches off the text events, so they are enabled again after it, not before.
    SDL_StopTextInput();
    SDL_EventState(SDL_TEXTINPUT, SDL_ENABLE);
}

// Takes over memory from SDL's allocator and frees it once copied; null gives an empty text.
std::string TakeText(char* owned) {
    std::string text = owned ? owned : "";
    SDL_free(owned);
    return text;
}

} // namespace

Window::Window(Screen& screen, Kind kind, const std::string& title) : _screen(screen), _kind(kind) {
    // The hints come before the video system starts, because drivers read them while starting.
    SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // touches are input of their own
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    // An unseen window needs no display. The override priority makes this win over a driver named
    // in the environment.
    if (!IsShown())
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    // To be called right after the SDL call in question, since SDL keeps only its latest message.
    const auto need = [](bool worked) {
        if (!worked)
            throw std::runtime_error(std::string("The window can't be opened: ") + SDL_GetError());
    };
    need(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
    if (IsShown() && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen")
        Log::Error("There is no display for a window, so the program runs unseen");
    StopTextEntry(); // switched on by the system
    // SDL reads these attributes when it creates the window and the context, so they must be set
    // by then.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // the window only shows what was drawn elsewhere
    // The driver stays for the next window: its code takes longer to load than all the rest.
    static const bool isLoaded = SDL_GL_LoadLibrary(nullptr) == 0;
    need(isLoaded);
    // Hidden until Show has a picture for it. With high DPI allowed, the drawable area may have
    // more pixels than the window has units.
    const std::uint32_t flags =
        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN;
    const Vector2 size = IsShown() ? screen.Size() : Vector2(1);
    _window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.x),
                               int(size.y), flags);
    need(_window);
    _context = SDL_GL_CreateContext(_window);
    need(_context);
    // An unseen window is done here: it serves for its context, and the screen neither knows it
    // nor takes its size.
    if (!IsShown())
        return;
    SetIcon(_window);
    SDL_GL_SetSwapInterval(1);
    // From here on the screen reaches this window; the destructor takes the pointer back. The size
    // is read at once because the system may have given another one than was asked for.
    _screen._window = this;
    TakeSize();
}

Window::~Window() {
    // Another window may have registered since, and its entry must stay.
    if (_screen._window == this)
        _screen._window = nullptr;
    // The context goes before the window it was made for.
    if (_context)
        SDL_GL_DeleteContext(_context);
    if (_window)
        SDL_DestroyWindow(_window);
    SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT); // they were for this window
}

void Window::PumpEvents(Input& input) {
    SDL_Event event;
    while (SDL_PollEvent(&event))
        Take(event, input);
}

void Window::Take(const SDL_Event& event, Input& input) {
    using Kind = InputEvent::Kind;
    switch (event.type) {
    case SDL_QUIT:
        return Runtime::Current().Quit();
    case SDL_WINDOWEVENT:
        // This event comes for changes made by the program too, not just for those made by the
        // user.
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            TakeSize();
        else if (event.window.event == SDL_WINDOWEVENT_EXPOSED)
            _exposed = true;
        return;
    case SDL_MOUSEMOTION:
        return input.Feed(
            {.kind = Kind::PointerMoved, .position = ToPixels(float(event.motion.x), float(event.motion.y))});
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        // A button without a counterpart feeds nothing.
        if (const auto button = ButtonFor(event.button.button))
            input.Feed({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::ButtonDown : Kind::ButtonUp,
                        .position = ToPixels(float(event.button.x), float(event.button.y)),
                        .button = *button});
        return;
    case SDL_MOUSEWHEEL:
        // For the wheel, `position` carries how far it was turned, not a place.
        return input.Feed(
            {.kind = Kind::Wheel, .position = Vector2(event.wheel.preciseX, event.wheel.preciseY)});
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
        // SDL's finger ids can be any number; the input gets small ones that are used again. With
        // all places taken, a further finger is ignored.
        const int finger = FingerOf(event.tfinger.fingerId);
        if (finger < 0)
            return;
        // Freed only after the number was looked up, so the release still carries it while the
        // next finger may have its place.
        if (event.type == SDL_FINGERUP)
            _touches[finger].reset();
        // Touches come as shares of the window from the top left. A quarter down on a screen 800
        // pixels high is 0.75 * 800 = 600 from the bottom.
        const Vector2 share(event.tfinger.x, 1 - event.tfinger.y);
        return input.Feed({.kind = event.type == SDL_FINGERDOWN ? Kind::TouchDown
                                   : event.type == SDL_FINGERUP ? Kind::TouchUp
                                                                : Kind::TouchMoved,
                           .position = share * _screen.Size(),
                           .finger = finger});
    }
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        // Keys and text are separate: typing a letter can bring a key here and its character as a
        // text event.
        if (const Key key = KeyFor(event.key.keysym); key != Key::None)
            input.Feed({.kind = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp,
                        .key = key,
                        .repeated = event.key.repeat != 0});
        return;
    case SDL_TEXTINPUT:
        return input.Feed({.kind = Kind::Text, .text = event.text.text});
    case SDL_USEREVENT: // a text of any length, from a browser's page
        return input.Feed({.kind = Kind::Text, .text = TakeText(static_cast<char*>(event.user.data1))});
    case SDL_TEXTEDITING:
        return input.Feed({.kind = Kind::Composing, .text = event.edit.text});
    // Long compositions come this way because of the hint set in the constructor. Their text
    // belongs to the receiver, so it is freed here.
    case SDL_TEXTEDITING_EXT:
        return input.Feed({.kind = Kind::Composing, .text = TakeText(event.editExt.text)});
    default:
        return;
    }
}

int Window::FingerOf(std::int64_t touch) {
    // Looks for the finger's own place first, then for the first free one. If 71 and 72 hold 0 and
    // 1 and 71 is lifted, a new 73 gets 0.
    auto place = std::find(_touches.begin(), _touches.end(), touch);
    if (place == _touches.end())
        place = std::find(_touches.begin(), _touches.end(), std::nullopt);
    if (place == _touches.end())
        return -1;
    *place = touch;
    return int(place - _touches.begin());
}

Vector2 Window::ToPixels(float x, float y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(_window, &width, &height);
    // The last row of units becomes 0: in a window of 800 by 600 units on 1600 by 1200 pixels,
    // (10, 599) becomes (20, 0) and (10, 0) becomes (20, 1198).
    return Vector2(x, float(height - 1) - y) * _screen.Size() / Vector2(width, height);
}

void Window::TakeSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(_window, &width, &height);
    // An area without pixels is ignored, and the screen keeps its former size.
    if (width > 0 && height > 0)
        _screen.TakeSize(Vector2(width, height));
}

// Asking clears it, so exposures since the last call are reported once.
bool Window::TakeExposed() { return std::exchange(_exposed, false); }

// With 1 a swap waits for the display's next refresh, with 0 it doesn't wait.
void Window::FollowScreen(bool follows) { SDL_GL_SetSwapInterval(follows ? 1 : 0); }

void Window::Show() {
    // True on the first call and again after Hide.
    if (SDL_GetWindowFlags(_window) & SDL_WINDOW_HIDDEN) {
        glFinish(); // it would stand there empty while its picture is still being drawn
        SDL_ShowWindow(_window);
    }
    SDL_GL_SwapWindow(_window);
}

void Window::Hide() { SDL_HideWindow(_window); }

void Window::SetResolution(const Vector2& size, bool fullScreen) {
    // Full screen keeps the desktop's mode, so `size` matters only for a window. The switch comes
    // first, so that the measuring below sees the window as it will be.
    SDL_SetWindowFullscreen(_window, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!fullScreen) {
        int width = 1, pixels = 1;
        SDL_GetWindowSize(_window, &width, nullptr);
        SDL_GL_GetDrawableSize(_window, &pixels, nullptr);
        // The size is wanted in pixels but set in units: with 800 units on 1600 pixels, 1920
        // becomes 960. Adding a half rounds to the nearest.
        const Vector2 units = size * (float(width) / float(pixels));
        SDL_SetWindowSize(_window, int(units.x + 0.5f), int(units.y + 0.5f));
    }
    TakeSize();
}

Vector2 Window::DisplaySize() const {
    SDL_DisplayMode mode;
    // The index is negative when SDL can't tell the display; then the first one is asked.
    if (SDL_GetDesktopDisplayMode(std::max(0, SDL_GetWindowDisplayIndex(_window)), &mode) != 0)
        return _screen.Size();
    return {mode.w, mode.h};
}

void Window::KeepAwake(bool awake) { KeepDisplayOn(awake); }

void Window::BeginTextEntry(const Rect& area) {
    int width = 1, height = 1;
    SDL_GetWindowSize(_window, &width, &height);
    // Back from pixels to units, and from the bottom to the top: with 600 units on 1200 pixels, an
    // upper edge at 300 is 150 units high and lies at 450 for SDL. Input methods place their
    // suggestions by this area.
    const Vector2 units = Vector2(width, height) / _screen.Size();
    const SDL_Rect place{int(area.x * units.x), height - int(area.Top() * units.y), int(area.width * units.x),
                         int(area.height * units.y)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void Window::EndTextEntry() { StopTextEntry(); }

// SDL hands over a copy that the caller must free, which TakeText does.
std::string Window::Clipboard() const { return TakeText(SDL_GetClipboardText()); }

void Window::SetClipboard(const std::string& text) {
    SDL_SetClipboardText(text.c_str());
    GiveToClipboard(text);
}

} // namespace Engine
