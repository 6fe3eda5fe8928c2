#pragma once

#include "engine/Event.h"
#include "engine/Math.h"

#include <string>

namespace Engine {

class Window;

enum class Orientation { Any, Portrait, Landscape };

/// The window or the device's display, and the few things that a user can set about it.
class Screen {
public:
    explicit Screen(const Vector2& size, float dotsPerInch)
        : _size(size), _displaySize(size), _dotsPerInch(dotsPerInch) {}

    /// In pixels.
    const Vector2& Size() const { return _size; }
    float DotsPerInch() const { return _dotsPerInch; }
    /// What so many pixels measure at 96 dots an inch, since a finger trembles over the same distance on
    /// every screen. Never fewer.
    float AtThisDensity(float pixels) const;
    Event<> OnResized;
    /// How much larger than by itself the user wants everything, as by a browser's zoom.
    float Enlargement() const { return _enlargement; }
    /// The page has come to another display, or the user has enlarged it.
    void TakeDensity(float dotsPerInch, float enlargement);

    /// What a full screen has.
    Vector2 DisplaySize() const;
    bool IsFullScreen() const { return _fullScreen; }
    /// Also when it stays as it was, against the user's wish.
    Event<> OnFullScreen;
    /// The system has entered or left it.
    void TakeFullScreen(bool isFull);
    /// The size holds for the windowed state; a full screen has the display's.
    void SetResolution(const Vector2& size, bool fullScreen);
    Orientation FixedOrientation() const { return _orientation; }
    void FixOrientation(Orientation orientation) { _orientation = orientation; }
    void KeepAwake(bool awake);

    /// 2 shows every second refresh.
    int RefreshDivisor() const { return _refreshDivisor; }
    void SetRefreshDivisor(int divisor);
    /// 1 leaves out the finest level of all textures, also of those already loaded.
    int MipmapLimit() const { return _mipmapLimit; }
    void SetMipmapLimit(int level);

    /// While a text is edited: lets input methods and on-screen keyboards come up, beside `area` (pixels).
    void BeginTextEntry(const Rect& area);
    void EndTextEntry();
    bool IsEnteringText() const { return _enteringText; }

    /// In the system's browser. False when that can't be started, and for anything but http and https.
    bool OpenAddress(const std::string& address);
    std::string Clipboard() const;
    void SetClipboard(const std::string& text);

private:
    friend class Window;
    void TakeSize(const Vector2& size);

    Vector2 _size;
    Vector2 _displaySize; // where there is no window system
    float _dotsPerInch;
    float _enlargement = 1;
    bool _fullScreen = false;
    bool _enteringText = false;
    Orientation _orientation = Orientation::Any;
    int _refreshDivisor = 1;
    int _mipmapLimit = 0;
    std::string _clipboard;    // where there is no window system
    Window* _window = nullptr; // while one is shown
};

} // namespace Engine
