#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/drawing/MeshRenderer.h"

#include <array>
#include <memory>

namespace Engine {

class TrackedHand;

/// Of all that is drawn of hands, so that pictures can leave them out.
constexpr int HandsLayer = 14;

/// Draws the `TrackedHand` on its object: the fingers or the controller, and a ray that ends where it hits.
class HandLook : public Component {
public:
    RECORD(HandLook, _handColor, _rayColor)

    const Color& RayColor() const { return _rayColor; }
    void SetRayColor(const Color& color);
    bool HoldsTool = false; // which is seen in the controller's place, and without a ray

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    MeshRenderer& AddMesh(const char* name, MeshRef mesh, const Color& color, float shaded);
    void FollowFingers();
    void EndRay();

    Color _handColor{0.56f, 0.63f, 0.67f, 1}, _rayColor{0.22f, 0.68f, 0.66f, 1}; // seen on light windows, too
    Handle<TrackedHand> _hand;
    Handle<MeshRenderer> _shape, _ray, _dot;
    std::vector<Handle<Engine::Transform>> _joints;
};

} // namespace Engine
