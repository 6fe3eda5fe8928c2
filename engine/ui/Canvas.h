#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Camera.h"
#include "engine/Painter.h"
#include "engine/Record.h"

namespace Engine {

enum class CanvasSpace { Overlay, Camera, World };
ENUMERATION(CanvasSpace, Overlay, Camera, World)

enum class CanvasScaling { Constant, WithScreen };
ENUMERATION(CanvasScaling, Constant, WithScreen)

/// Shows the interface elements below it: over the screen, in front of a camera, or standing in the world.
class Canvas : public Component {
public:
    RECORD(Canvas, _space, _order, _scaling, _reference, _match, _scale, _distance, _takesRays)

    CanvasSpace Space() const { return _space; }
    /// Higher ones lie in front.
    int Order() const { return _order; }
    void SetOrder(int order);
    /// Pixels for one canvas unit.
    float Scale() const;
    /// Where the canvas lies in front of, or which looks at it; the first active one when empty.
    void SetCamera(Handle<Engine::Camera> camera);
    Handle<Engine::Camera> EventCamera() const;

    Vector2 ScreenToCanvas(const Vector2& pixel) const;
    Vector2 CanvasToScreen(const Vector2& point) const;

    /// Brings layouts and sizes up to date, everywhere below.
    void LayOut();
    /// Painted anew only when something in it has changed.
    const PaintList& Painted();
    void MarkChanged() { _changed = true; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    CanvasSpace _space = CanvasSpace::Overlay;
    int _order = 0;
    CanvasScaling _scaling = CanvasScaling::WithScreen;
    Vector2 _reference{1959, 1102}; // the canvas's size at which a unit is `_scale` pixels
    float _match = 0;               // 0: by width, 1: by height
    float _scale = 1;
    float _distance = 1; // from the camera
    bool _takesRays = true;
    Handle<Engine::Camera> _camera;
    PaintList _painted;
    bool _changed = true;
};

} // namespace Engine
