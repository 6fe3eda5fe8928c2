/*
 * Keeps the size, density and text-entry state that the program sees, and passes requests on to
 * the window while there is one. Without a window the fields alone serve, so a resolution or a
 * clipboard text can still be set and read back. The `Take` methods store the new state before
 * they raise an event, so listeners read current values.
 */
#include "engine/Screen.h"

#include "engine/HostPage.h"
#include "engine/Process.h"
#include "engine/Window.h"
#include "engine/web/WebAddress.h"

#include <algorithm>
#include <cctype>

namespace Engine {

// At 144 dots an inch 10 pixels become 15; at 72 the factor stays 1 and they remain 10.
float Screen::AtThisDensity(float pixels) const { return pixels * std::max(_dotsPerInch / 96, 1.0f); }

Vector2 Screen::DisplaySize() const { return _window ? _window->DisplaySize() : _displaySize; }

void Screen::SetResolution(const Vector2& size, bool fullScreen) {
    Require(size.x >= 1 && size.y >= 1, "A screen has a size");
    if (IsInPage()) // whose size is the browser's matter
        return FillScreen(fullScreen);
    TakeFullScreen(fullScreen);
    if (_window)
        _window->SetResolution(size, fullScreen);
    else
        TakeSize(fullScreen ? _displaySize : size);
}

void Screen::TakeFullScreen(bool isFull) {
    _fullScreen = isFull;
    OnFullScreen();
}

void Screen::TakeDensity(float dotsPerInch, float enlargement) {
    const bool isAnother = _dotsPerInch != dotsPerInch || _enlargement != enlargement;
    _dotsPerInch = dotsPerInch;
    _enlargement = enlargement;
    // One event even if both values differ, and none if neither does.
    if (isAnother)
        OnResized();
}

void Screen::TakeSize(const Vector2& size) {
    if (size == _size)
        return;
    _size = size;
    OnResized();
}

void Screen::KeepAwake(bool awake) {
    if (_window)
        _window->KeepAwake(awake);
}

// Zero and negative divisors become 1, which shows every refresh.
void Screen::SetRefreshDivisor(int divisor) { _refreshDivisor = std::max(1, divisor); }
void Screen::SetMipmapLimit(int level) { _mipmapLimit = std::max(0, level); }

void Screen::BeginTextEntry(const Rect& area) {
    _enteringText = true;
    if (_window)
        _window->BeginTextEntry(area);
}

void Screen::EndTextEntry() {
    _enteringText = false;
    if (_window)
        _window->EndTextEntry();
}

bool Screen::OpenAddress(const std::string& address) { return IsWebAddress(address) && ShowPage(address); }

std::string Screen::Clipboard() const { return _window ? _window->Clipboard() : _clipboard; }

void Screen::SetClipboard(const std::string& text) {
    if (_window)
        _window->SetClipboard(text);
    else
        _clipboard = text;
}

} // namespace Engine
