#include "ultrasound/UltraProbeController.h"

#include "core/util/Gliding.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

constexpr float SecondsOfGlide = 0.3f; // of what comes from the room

bool IsSameTurn(const Quaternion& a, const Quaternion& b) {
    constexpr float Seen = 1e-5f;
    return std::min(glm::length(a - b), glm::length(a + b)) < Seen; // both stand for the same
}

} // namespace

UltrasoundVisualization& UltraProbeController::Visualization() const {
    return *USCamera->Object().Get<UltrasoundVisualization>();
}

void UltraProbeController::ShowType(std::optional<USProbesIDs> type) {
    const struct {
        USProbesIDs type;
        const Part& object;
    } objects[] = {{USProbesIDs::Curved, CurvedRectangle},      {USProbesIDs::Curved, CurvedBody},
                   {USProbesIDs::Linear, LinearDepthRectangle}, {USProbesIDs::Linear, LinearRectangle},
                   {USProbesIDs::Linear, LinearBody},           {USProbesIDs::Cardiac, CardiacRectangle},
                   {USProbesIDs::Cardiac, CardiacBody}};
    for (const auto& [owner, object] : objects)
        object->SetActive(owner == type);
}

void UltraProbeController::OnStarted() {
    oldPos = Transform().Position();
    _oldRotation = Transform().Rotation();
    FollowAction(*this, RoomActions::ProbePose, [this](const Vector3& position, const Quaternion& rotation) {
        ++_guidances;
        ProbeMoveListener(position, rotation, SecondsOfGlide);
    });
    // Whoever was just moving it has it elsewhere than all others.
    NetworkManager::Instance()->OnActingEnded.Add(*this, [this](const Player& player) {
        if (NetworkManager::State().isTrueMaster)
            SendActionTo(&player, RoomActions::ProbePose, Transform().Position(), Transform().Rotation());
    });
}

void UltraProbeController::ProbeMoveListener(Vector3 position, Quaternion rotation, float duration) {
    OnTakenAway();
    _glide.Stop();
    _glide = Start(Glide(position, rotation, duration));
}

Routine UltraProbeController::Glide(Vector3 position, Quaternion rotation, float duration) {
    const Vector3 fromPosition = Transform().Position();
    const Quaternion fromRotation = Transform().Rotation();
    const Gliding gliding(Transform(), [this, position, rotation] { Put(position, rotation); });
    for (float time = 0; time < duration; time += Runtime::Current().FrameSeconds()) {
        const float share = time / duration;
        Put(glm::mix(fromPosition, position, share), glm::slerp(fromRotation, rotation, share));
        co_await NextFrame();
        if (gliding.HasArrived())
            co_return;
    }
    Put(position, rotation);
}

void UltraProbeController::PlaceAt(const Vector3& position, const Quaternion& rotation) {
    OnTakenAway();
    _glide.Stop();
    Put(position, rotation);
    SharePose();
    _isUnsent = false;
}

void UltraProbeController::GuideTo(const Vector3& position, const Quaternion& rotation) {
    ProbeMoveListener(position, rotation, SecondsOfGlide);
    ShareAction(RoomActions::ProbePose, position, rotation);
    _isUnsent = false;
}

/// Not as a movement of the user's hand, which the room would get back.
void UltraProbeController::Put(const Vector3& position, const Quaternion& rotation) {
    Transform().SetPosition(position);
    Transform().SetRotation(rotation);
    oldPos = Transform().Position();
    _oldRotation = Transform().Rotation();
}

bool UltraProbeController::HasMoved() const {
    return !AlmostEqual(Transform().Position(), oldPos) || !IsSameTurn(Transform().Rotation(), _oldRotation);
}

void UltraProbeController::OnUpdate(float) {
    constexpr int FramesBetween = 2;
    ChangeGrain();
    if (HasMoved() && !IsSettling && CanMove() && Visualization().DynamicNoise) {
        _glide.Stop();
        _isUnsent = true;
        if (NetCounter < FramesBetween)
            ++NetCounter;
        else if (SharePose())
            NetCounter = 0, _isUnsent = false;
    } else if (_isUnsent && !HasMoved()) { // it has come to rest
        SharePose();
        _isUnsent = false;
    }
    oldPos = Transform().Position();
    _oldRotation = Transform().Rotation();
}

/// As its place and direction say, so that everybody in a room sees the same.
void UltraProbeController::ChangeGrain() {
    constexpr double Most = 50;
    UltrasoundVisualization& picture = Visualization();
    const Vector3 place = Transform().Position(), right = Transform().Rotation() * Vector3(1, 0, 0),
                  outward = Transform().Rotation() * Vector3(0, 0, 1);
    // What travels arrives rounded.
    const glm::dvec3 steps =
        glm::round(1e4f * place) + glm::round(1e3f * right) * 7.0f + glm::round(1e3f * outward) * 11.0f;
    const auto offset =
        float(Most * glm::fract(glm::dot(steps, glm::dvec3(0.8191725134, 0.6710436067, 0.5497004779))));
    if (!picture.DynamicNoise || _grain == offset)
        return;
    _grain = offset;
    picture.SetNoiseOffset(offset);
}

bool UltraProbeController::SharePose() {
    return ShareAction(RoomActions::ProbePose, Transform().Position(), Transform().Rotation());
}

} // namespace Brantor::Ultrasound
