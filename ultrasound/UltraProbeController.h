#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/wire/NetValues.h"
#include "ultrasound/USProbesSettings.h"
#include "ultrasound/UltrasoundVisualization.h"

#include <optional>

namespace Brantor::Ultrasound {

/// The probe: its z axis leads out of the skin on which its face rests, and its x axis to the picture's
/// right. While it moves, the grain of its picture changes, and the others in the room see it move.
class UltraProbeController : public Engine::Component {
public:
    using Part = Engine::Handle<Engine::SceneObject>;
    RECORD(UltraProbeController, USCamera, ClipCamera, CurvedRectangle, LinearDepthRectangle, LinearRectangle,
           CardiacRectangle, CurvedBody, LinearBody, CardiacBody)

    Engine::Handle<Engine::Camera> USCamera, ClipCamera; // one, so that both pictures show the same area
    Part CurvedRectangle, LinearDepthRectangle, LinearRectangle, CardiacRectangle; // what is scanned
    Part CurvedBody, LinearBody, CardiacBody;

    /// False for those in a room who may only watch.
    static bool CanMove() { return !ModelLock::IsLocked(ModelControl::Interact); }
    bool IsSettling = false; // by itself on a new skin, as everywhere in the room

    UltrasoundVisualization& Visualization() const;
    /// None of the types while there is none.
    void ShowType(std::optional<USProbesIDs> type);

    /// From the room: glides there.
    void ProbeMoveListener(Engine::Vector3 position, Engine::Quaternion rotation, float duration);
    /// The user wants it there at once.
    void PlaceAt(const Engine::Vector3& position, const Engine::Quaternion& rotation);
    /// Glides there, as everywhere in the room.
    void GuideTo(const Engine::Vector3& position, const Engine::Quaternion& rotation);
    /// The bed takes it along, as everywhere in the room.
    void Put(const Engine::Vector3& position, const Engine::Quaternion& rotation);
    bool SharePose();
    /// For somebody else, or all others.
    NetValues Pose() const;
    /// How often the room has moved it.
    int Guidances() const { return _guidances; }
    /// Whoever holds it lets go: it has been moved by somebody else.
    Engine::Event<> OnTakenAway;

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Glide(Engine::Vector3 position, Engine::Quaternion rotation, float duration);
    void FollowRoom();
    bool IsInHand() const;
    bool HasMoved() const;
    void ChangeGrain();

    Engine::Vector3 oldPos{0};
    Engine::Quaternion _oldRotation;
    int NetCounter = 0;        // moving frames since the last pose was sent
    bool _isUnsent = false;    // the room doesn't know the present pose
    bool _isOverruled = false; // others have moved it while the user did
    int _guidances = 0;
    Engine::Running _glide;
    std::optional<float> _grain; // of its picture
};

} // namespace Brantor::Ultrasound
