#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/drawing/Texture.h"
#include "engine/picking/Ray.h"

#include <cstdint>
#include <vector>

namespace Engine {

/// One of a camera's pictures.
struct CameraView {
    Matrix4 projection{1};  // from the camera's own space, so it tells where an eye is, too
    TextureRef target;      // null: the screen
    Rect share{0, 0, 1, 1}; // of the target, which both eyes may have in common
    Vector2 TargetSize() const;
    Rect Pixels() const; // of the target
    Vector2 PixelSize() const { return Pixels().Size(); }
    friend bool operator==(const CameraView&, const CameraView&) = default;
};

/// Where what a camera shows stands in its picture.
struct ViewPlace {
    Vector2 axis{0}; // where the camera's axis meets the picture, from -1 at its lower left to 1
    float size = 1;  // how large things are
    friend bool operator==(const ViewPlace&, const ViewPlace&) = default;
};

/// Looks along its z axis. Cameras draw in their order, each the layers of its mask.
class Camera : public Component {
public:
    RECORD(Camera, _background, _glow, _outline, _clears, _layers, _order, _fieldOfView, _orthographic,
           _halfHeight, _near, _far)
    ~Camera() override;

    /// The active ones, in the order in which they draw: of two with the same number, the one that comes
    /// first in the scene.
    static std::vector<const Camera*> All(const Engine::Scene& scene);

    const Color& Background() const { return _background; }
    void SetBackground(const Color& color);
    /// How much lighter the background is in the middle and darker in the corners; 0 leaves it plain.
    float Glow() const { return _glow; }
    void SetGlow(float glow);
    /// Around meshes under the pointer.
    const Color& Outline() const { return _outline; }
    void SetOutline(const Color& color);
    std::uint32_t Layers() const { return std::uint32_t(_layers); }
    void SetLayers(std::uint32_t mask);
    int Order() const { return _order; }
    bool Clears() const { return _clears; }
    /// Vertical, in degrees.
    float FieldOfView() const { return _fieldOfView; }
    void SetFieldOfView(float degrees);
    void SetOrthographic(bool orthographic, float halfHeight);
    /// Of what an orthographic one sees, in metres.
    float HalfHeight() const { return _halfHeight; }
    /// What is nearer, in metres, is neither drawn nor met by `ScreenToRay`.
    void SetNear(float distance);
    /// Beside what lies over the picture.
    const ViewPlace& Place() const { return _place; }
    void SetPlace(const ViewPlace& place);
    /// What its pictures and films have to show, however narrow they are: in halves of their height, from the
    /// camera's axis. It stands in their middle. None: whatever is there.
    void SetSubject(const Rect& subject);
    const Rect& Subject() const { return _subject; }
    /// How many times as much it shows as its field of view says, for what spreads from where it stands.
    float Widened() const { return _widened; }
    void SetWidened(float times);
    /// Draws there instead of on the screen; null brings it back.
    void SetTarget(TextureRef target);
    const TextureRef& Target() const { return _target; }
    /// A headset's, which are drawn together. The first one takes the place of what the values above say;
    /// none bring that back.
    void SetEyes(std::vector<CameraView> eyes);
    const std::vector<CameraView>& Eyes() const { return _eyes; }
    /// What it draws: a picture for each eye, or its only one.
    std::vector<CameraView> Views() const;
    /// As a picture or film shows it, over which no windows lie.
    CameraView PictureView(TextureRef target) const;

    Matrix4 ViewMatrix() const;
    Matrix4 ProjectionMatrix() const;
    /// Of the picture, in pixels; for several eyes that of the first.
    Vector2 PixelSize() const { return Pixels().Size(); }
    /// Where that lies in the target.
    Rect Pixels() const;
    /// Pixels from the lower left, for the first eye; z is the distance along the view.
    Vector3 WorldToScreen(const Vector3& point) const;
    Ray ScreenToRay(const Vector2& pixel) const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Matrix4 ProjectionInto(const Vector2& size, const ViewPlace& place) const;
    Ray RayFrom(const CameraView& eye, const Vector2& pixel) const;
    template <class T> void Change(T& member, T value);

    Color _background{0, 0, 0, 1};
    float _glow = 1;
    Color _outline;
    bool _clears = true;
    int _layers = -1; // a bit each
    int _order = 0;
    float _fieldOfView = 60;
    bool _orthographic = false;
    float _halfHeight = 5, _near = 0.05f, _far = 1000;
    ViewPlace _place;
    Rect _subject;
    float _widened = 1;
    TextureRef _target;
    std::vector<CameraView> _eyes;
};

} // namespace Engine
