#pragma once

#include "core/util/Gliding.h"
#include "engine/Box.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "interaction/camera/ShownThing.h"
#include "interaction/pointer/ModelLock.h"

#include <optional>

/// Brings the flat camera, on whose object it is, nearer or further away, and lets it glide out.
class ZoomController : public Engine::Component {
public:
    /// That of the flat camera; null where there is none.
    static Engine::Handle<ZoomController> Current();
    /// How far the model moves under the mouse, from 0 to 1: less when the camera is near.
    static float s_ZoomMultiplier();
    /// Follows from the locks that are held.
    static bool _CanZoom() { return !ModelLock::IsLocked(ModelControl::Zoom); }

    /// How near the camera may come to the origin, and how fast. Holds until this controller ends.
    void LookFrom(float nearest, float strength);
    /// What one looks at within the model: from here on its place and size count. None: the whole model.
    void LookAt(const std::optional<Brantor::Anatomy::ShownThing>& thing);
    bool LooksAtWhole() const { return !_thing; }

    /// So far before an eye that stands within the body nothing is seen, or it would hide what one looks at.
    /// From within another limb it is only that one, and what lies behind it stays whole.
    struct Unseen {
        float way = 0;
        bool isUpToThing = false;
    };
    Unseen
    UnseenBefore(const Engine::Vector3& eye,
                 const Engine::Matrix4& turn = Engine::Matrix4(1)) const; // of the model, still to come
    /// One has gone back from the thing until the whole body is seen around it.
    bool ShowsWhole() const;

    /// This screen has the model so many times as far away as desktops. Rooms tell ways as these go them, so
    /// that it grows alike everywhere. Holds until this controller ends.
    void StandFurther(float times) { _timesAsFar = times; }
    float TimesAsFar() const { return _timesAsFar; }

    /// From the room. Glides of different length are made up for by how far the sender's camera had come.
    void ZoomListener(const Engine::Vector3& ZoomVelocity, std::optional<float> way = {});
    // For whoever follows from here on: what goes on now, and how far this camera has come.
    Engine::Vector3 ZoomVelocity() const { return _currentZoomVelocity / _timesAsFar; }
    float Way() const { return _way / _timesAsFar; }
    /// None where the others have come another way.
    std::optional<float> WayInStep() const { return _isInStep ? std::optional(Way()) : std::nullopt; }
    /// How far this leads.
    static float RestOf(const Engine::Vector3& velocity);

    // Between which the camera stands before the model's start.
    static constexpr float NearestToBody = 0.2f, Furthest = 6;
    /// The camera goes to a place that is the same for all.
    void ForgetWay();

protected:
    ~ZoomController() override = default;
    /// The next module has another one.
    void ForgetModel();
    /// By so many steps of a wheel.
    void Zoom(const Engine::Vector3& velocity, float steps);
    void Stop();
    /// At once, by the user's own fingers: what is so far away gets further by this share, as a logarithm.
    /// The others in the room see it.
    void Follow(float share, float distance);
    void Decelerate(float seconds);
    /// The user can't go back any further from the body.
    bool IsWholeAtEnd() const;
    /// Another gesture needn't lead back steps that led nowhere.
    void BeginSteps();
    /// And his fingers have clearly gone on.
    bool HaveGoneOn() const { return _run.steps - _run.share > 0.1f; }
    /// What one looks at, in the world.
    std::optional<Engine::Box> Thing() const;

    Engine::Vector3 _currentZoomVelocity{0};
    float _ZoomStrength = 1;

private:
    /// From the camera, or where it is gliding to, along its way.
    float DistanceTo(const Engine::Box& thing) const;
    /// As much of this way as the user may go before the thing, or what stands in front of it, is too near.
    float Allowed(float way) const;
    /// How far steps lead that change a distance by this share, as a logarithm, where the last glide has
    /// still so much to go. Above 0 they lead away.
    float WayOf(float steps, float share, float distance, float left);
    /// What fingers hold keeps its place under them, so they lead nothing aside.
    enum class By { Wheel, Fingers };
    void FindWhole(By by);
    /// Until there the user can go back, along the world's z axis.
    float Furthermost() const;
    /// How the camera goes so far along the world's z axis.
    Engine::Vector3 Line(float way) const;
    void Advance(float way);
    void Glide(const Engine::Vector3& velocity);
    void Share() const;

    float _nearest = NearestToBody, _timesAsFar = 1;
    std::optional<Brantor::Anatomy::ShownThing> _thing;
    By _by = By::Wheel;
    std::optional<Engine::Vector3> _whole; // from there one sees the whole body, which is shown around it
    std::optional<Gliding> _glide;         // while it zooms
    float _way = 0;                        // by all glides together
    bool _isInStep = false;                // `_way` was the others', too
    /// The last steps into one direction. As many lead back, however quick they are, and also when a limit
    /// has cut them short.
    struct Run {
        float steps = 0, share = 0;
    } _run;
};
