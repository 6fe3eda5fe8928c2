/*
 * Sets the canvas's scale from the screen's height, at creation and after each resize.
 */
#include "ui/windows/CanvasScaleToHeight.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"

#include <algorithm>

using namespace Engine;

void CanvasScaleToHeight::OnCreated() {
    _canvas = Object().Get<Canvas>();
    SetCanvasScale();
    Runtime::Current().Screen().OnResized.Add(*this, [this] { SetCanvasScale(); });
}

void CanvasScaleToHeight::SetCanvasScale() {
    const float height = Runtime::Current().Screen().Size().y;
    // A height of 1080 gives 0.98; the limits are reached at 800 and 1900.
    if (_canvas)
        _canvas->SetScale(std::clamp(height / 1000 - 0.1f, 0.7f, 1.8f));
}
