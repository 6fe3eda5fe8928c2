#pragma once

#include "engine/Math.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>

struct SDL_Window;
union SDL_Event;

namespace Engine {

class Input;
class Screen;

/// The window with its OpenGL context, or the context alone; what the system tells it becomes input.
class Window {
public:
    enum class Kind { Shown, Offscreen };
    /// Throws what the system says when it has no place for one.
    Window(Screen& screen, Kind kind, const std::string& title);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool IsShown() const { return _kind == Kind::Shown; }
    void PumpEvents(Input& input);
    /// True once after the system has lost what the window showed.
    bool TakeExposed();
    /// Shows what was drawn into the window's own framebuffer. The window appears with its first picture.
    void Show();
    void Hide();
    /// Else `Show` doesn't wait for it.
    void FollowScreen(bool follows);

    void SetResolution(const Vector2& size, bool fullScreen);
    Vector2 DisplaySize() const;
    void KeepAwake(bool awake);
    void BeginTextEntry(const Rect& area);
    void EndTextEntry();
    std::string Clipboard() const;
    void SetClipboard(const std::string& text);

private:
    void TakeSize();
    /// From the window's own units, y down.
    Vector2 ToPixels(float x, float y) const;
    int FingerOf(std::int64_t touch);
    void Take(const SDL_Event& event, Input& input);

    Screen& _screen;
    Kind _kind;
    SDL_Window* _window = nullptr;
    void* _context = nullptr;
    bool _exposed = true;
    std::array<std::optional<std::int64_t>, 16> _touches; // the system's number of each finger
};

} // namespace Engine
