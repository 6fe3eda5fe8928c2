#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Painter.h"
#include "engine/input/Pointing.h"
#include "engine/xr/Pose.h"

#include <optional>
#include <vector>

namespace Engine {

enum class CanvasSpace { Overlay, Camera, World };
ENUMERATION(CanvasSpace, Overlay, Camera, World)

enum class CanvasScaling { Constant, WithScreen };
ENUMERATION(CanvasScaling, Constant, WithScreen)

/// Shows the interface elements below it: over the screen, in front of a camera, or standing in the world.
/// One below another canvas keeps its own rectangle there, but is sorted by itself, and no mask around it
/// cuts it off. The world of an overlay canvas is measured in screen pixels, so that its transform leads from
/// its own space to the screen as those of the others lead into the scene.
class Canvas : public Component {
public:
    RECORD(Canvas, _space, _order, _scaling, _reference, _match, _scale, _distance, _unit, _takesRays)

    /// All that are active, from back to front: first those in the scene, then the overlays; each by its
    /// order, and those of one order as they became active.
    static std::vector<Handle<Canvas>> All(const Engine::Scene& scene);
    /// The one that shows this element.
    static Handle<Canvas> Of(const Engine::Transform& element);
    /// Brings sizes and layouts of all active canvases up to date. Once a frame, after all late updates.
    static void LayOutAll(const Engine::Scene& scene);

    CanvasSpace Space() const;
    /// Higher ones lie in front; in a room, from this one on also of models.
    static constexpr int BeforeModels = 97;
    int Order() const { return _order; }
    void SetOrder(int order);
    /// Pixels for one canvas unit.
    float Scale() const;
    /// Fixes it, whatever the screen.
    void SetScale(float scale);
    /// The first active one, which looks at it. Null for an overlay.
    Handle<Engine::Camera> EventCamera() const;
    /// Where one before a camera stands, as if that were there; null: it moves along with the camera.
    void StandBefore(const std::optional<Pose>& view) { _view = view; }
    bool TakesRays() const { return _takesRays; }
    /// The one that this is a part of, or itself.
    const Canvas& Outermost() const;
    /// The same, as far as these lie in one plane: a window may be carried out of the one around it.
    const Canvas& Surface() const;
    /// How far it leads to this canvas. Infinite where it can't be hit, and 0 for an overlay.
    float DistanceAlong(const Aim& aim) const;

    /// In the canvas's own space, whose origin is its pivot.
    Vector2 ScreenToCanvas(const Vector2& pixel) const;

    /// The elements there that take rays, front to back; those of canvases below it are their own.
    std::vector<Pointing::Hit> HitsAt(const Aim& aim) const;

    void LayOut();
    /// In the canvas's own space. Painted anew only when something in it has changed.
    const PaintList& Painted();
    void MarkChanged();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    AnchoredRect& Area() const;
    /// The canvas above that this one is a part of.
    Handle<Canvas> Outer() const;
    void Fit();
    void FitToCamera(const Engine::Camera& camera);
    /// Of what the camera sees at that distance, in metres.
    float HeightBefore(const Engine::Camera& camera) const;

    CanvasSpace _space = CanvasSpace::Overlay;
    int _order = 0;
    CanvasScaling _scaling = CanvasScaling::WithScreen;
    /// In units of `_scale` pixels; 0: as on all screens, a width: at least it, a height: the shorter side's
    Vector2 _reference{0};
    float _match = 0; // 0: by the reference's width, 1: by its height
    float _scale = 1;
    float _distance = 1; // from the camera
    float _unit = 0;     // in metres before a headset's eyes; 0: as on the screen
    bool _takesRays = true;
    std::optional<Pose> _view;
    PaintList _painted;
    float _paintedOpacity = 1; // of the groups above it
};

/// In an element's own space; nothing when its canvas can't be hit there.
std::optional<Vector2> PointOn(const AnchoredRect& element, const Aim& aim);

} // namespace Engine
