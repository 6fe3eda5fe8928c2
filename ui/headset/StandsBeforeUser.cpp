#include "ui/headset/StandsBeforeUser.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/xr/Headset.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

void StandsBeforeUser::OnCreated() {
    Runtime::Current().Headset().OnWorn.Add(*this, [this](bool isWorn) {
        if (isWorn)
            Place();
    });
}

void StandsBeforeUser::OnStarted() {
    _windows = Object().FindAllInChildren<PanelBase>(Inactive::Include);
    std::erase_if(_windows, [this](const Handle<PanelBase>& window) {
        return _onHand && window->Transform().IsWithin(_onHand->Transform());
    });
    for (const Handle<PanelBase>& window : _windows)
        window->OnOpened.Add(*this, [this] { ComeAlong(); });
}

/// With all else of the module, which is made for somebody who stands there.
void StandsBeforeUser::Appear() {
    if (const Handle<HeadsetRig> user = HeadsetRig::Current())
        user->StandAhead();
    Place();
    _isComing = !Runtime::Current().Headset().Now().isTracked || LoadingUIManager::IsShown();
}

void StandsBeforeUser::Place() {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user)
        return;
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    StandAround(user->InWorld(report.head).position, user->Transform().Rotation());
    _waitsForHead = report.isWorn && !report.isTracked;
}

void StandsBeforeUser::StandAround(const Vector3& eyes, const Quaternion& ahead) {
    _eyes = eyes;
    _ahead = ahead;
    Transform().SetPosition(eyes + ahead * _offset);
    Transform().SetRotation(ahead * FromEuler({0, _turned, 0}));
}

void StandsBeforeUser::ComeAlong() {
    constexpr float Step = 0.5f, Rise = 0.25f; // metres, for which windows stay
    const float aside = std::cos(glm::radians(50.0f));
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    if (!user || !report.isWorn || !report.isTracked)
        return;
    const Pose head = user->InWorld(report.head);
    const auto alongFloor = [](const Vector3& way) { return Vector3(way.x, 0, way.z); };
    const Vector3 way = head.position - _eyes;
    if (glm::length(alongFloor(way)) < Step && std::abs(way.y) < Rise) // he may have sat down
        return;
    const Vector3 looks = alongFloor(head.rotation * Vector3(0, 0, 1));
    const bool isAhead = glm::dot(looks, _ahead * Vector3(0, 0, 1)) >= aside * glm::length(looks);
    StandAround(head.position, isAhead ? _ahead : LookAlong(looks));
}

Handle<StandsBeforeUser> StandsBeforeUser::Current() {
    for (const Engine::Transform* root : Runtime::Current().Scene().Roots()) {
        if (const auto windows = root->Object().FindInChildren<StandsBeforeUser>())
            return windows;
    }
    return nullptr;
}

void StandsBeforeUser::ShowUser(const Vector3& place) {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user || !user->StandBefore(place, MiddleFor(*user)))
        return;
    if (const Handle<StandsBeforeUser> windows = Current())
        windows->Place();
}

Quaternion StandsBeforeUser::MiddleFor(const HeadsetRig& user) {
    const Handle<StandsBeforeUser> windows = Current();
    if (!windows)
        return user.Transform().Rotation();
    windows->ComeAlong();
    return windows->_ahead;
}

void StandsBeforeUser::ComeAlong(const Component& window) {
    if (const Handle<StandsBeforeUser> all = window.Object().FindInParents<StandsBeforeUser>())
        all->ComeAlong();
}

bool StandsBeforeUser::AreSeenFromBehind(const Vector3& eyes) const {
    return std::ranges::any_of(_windows, [&eyes](const Handle<PanelBase>& window) {
        if (!window || !window->IsPanelActive() || !window->Object().IsActive())
            return false;
        const Engine::Transform& place = window->Transform();
        return glm::dot(place.Rotation() * Vector3(0, 0, 1), place.Position() - eyes) < 0;
    });
}

void StandsBeforeUser::OnUpdate(float seconds) {
    constexpr float ToRest = 0.7f, Sway = 0.1f; // seconds, metres
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user || !report.isTracked)
        return;
    if (_isComing)
        Appear();
    else if (_waitsForHead)
        Place();
    const Vector3 eyes = user->InWorld(report.head).position;
    _restsFor = glm::distance(eyes, _restsAt) < Sway ? _restsFor + seconds : 0;
    if (_restsFor == 0)
        _restsAt = eyes;
    else if (_restsFor > ToRest && AreSeenFromBehind(eyes))
        ComeAlong();
}
