#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "interaction/ModelLock.h"

/// Brings the flat camera, on whose object it is, nearer or further away, and lets it glide out.
class ZoomController : public Engine::Component {
public:
    /// How far the model moves under the pointer, from 0 to 1: less when the camera is near.
    static float s_ZoomMultiplier();
    /// Follows from the locks that are held.
    static bool _CanZoom() { return !ModelLock::IsLocked(ModelControl::Zoom); }

    /// How near the camera may come to the origin, and how fast. Holds until this controller ends.
    void LookFrom(float nearest, float strength);

    /// From the room.
    void ZoomListener(const Engine::Vector3& ZoomVelocity);

protected:
    ~ZoomController() override = default;
    /// A strength above 0 goes nearer.
    void Zoom(const Engine::Vector3& velocity);
    void Stop();
    void Decelerate(float seconds);

    static constexpr float NearestToBody = 0.2f;

    Engine::Vector3 _currentZoomVelocity{0};
    float _ZoomStrength = 1;
    float _nearest = NearestToBody;

private:
    bool _IsZooming = false;
};
