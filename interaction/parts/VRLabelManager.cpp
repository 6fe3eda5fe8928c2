/*
 * Decides which parts carry their names in VR: one reused label follows what a hand points at, and
 * a map holds a lasting label for each id that was given one. `Follow` notes what is pointed at,
 * and `ShowPointed` then moves the hover label, either at once or later from `OnUpdate`, because a
 * hand that reaches for its buttons holds it where it is.
 */
#include "interaction/parts/VRLabelManager.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/TrackedHand.h"

#include <utility>

using namespace Engine;

namespace {

Handle<VRLabelManager> s_manager;

} // namespace

Handle<VRLabelManager> VRLabelManager::s_instance() { return s_manager; }

void VRLabelManager::OnCreated() {
    // A second manager removes itself and leaves the first in charge.
    if (s_manager)
        return Destroy();
    s_manager = this;
}

void VRLabelManager::OnDestroyed() {
    if (_hoverLabel)
        _hoverLabel->Object().Destroy();
}

VRLabelManager::Label VRLabelManager::Make() const {
    return _labelVrTemplate.Instantiate<VrLabelController>(Scene());
}

VrLabelController& VRLabelManager::HoverLabel() {
    if (!_hoverLabel)
        _hoverLabel = Make();
    return *_hoverLabel;
}

void VRLabelManager::OpenHoverLabel(const std::string& id, Engine::Transform& part) {
    if (s_manager)
        s_manager->Follow({id, part});
}

void VRLabelManager::CloseHoverLabel() {
    if (s_manager)
        s_manager->Follow({});
}

void VRLabelManager::Follow(Pointed pointed) {
    constexpr double Rest = 0.5; // seconds
    _pointed = std::move(pointed);
    // Leaving a part only sets a time: `OnUpdate` closes the name half a second later, unless
    // another part is pointed at before then.
    if (_pointed.id.empty())
        _closesAt = Runtime::Current().Time() + Rest;
    else if (!IsReachedFor())
        ShowPointed();
}

/// Of selected parts, since windows come and go meanwhile.
void VRLabelManager::LookForPlaces() {
    constexpr double Pause = 0.5; // seconds
    const double now = Runtime::Current().Time();
    if (now - _lookedAt < Pause)
        return;
    _lookedAt = now;
    for (const auto& [id, label] : _spawnedLabels) {
        if (label)
            label->LookAnew();
    }
}

void VRLabelManager::OnUpdate(float) {
    LookForPlaces();
    const bool mayChange = !_pointed.id.empty() || Runtime::Current().Time() >= _closesAt;
    // `IsReachedFor` stands first because it also records where the hands point. Behind
    // `mayChange` it would miss frames and compare with an old point.
    if (!IsReachedFor() && mayChange && _pointed.id != _shown.id)
        ShowPointed();
}

void VRLabelManager::ShowPointed() {
    // The part may have gone since it was pointed at; then `_shown` becomes empty and the label
    // closes.
    _shown = _pointed.part ? _pointed : Pointed();
    if (!_shown.id.empty()) {
        HoverLabel().OpenLabel(_shown.id, *_shown.part);
        HoverLabel().Object().SetActive(_labelsAreActive);
    } else if (_hoverLabel)
        _hoverLabel->CloseLabel();
}

bool VRLabelManager::IsReachedFor() {
    constexpr float Straight = 0.5f;   // the cosine of how far a hand may miss it
    constexpr float Trembling = 5e-4f; // metres in a frame
    constexpr double Rest = 0.3;       // seconds in which it may slow down on its way
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user || !_hoverLabel || !_hoverLabel->IsActive() || _shown.id.empty()) {
        _reach = {};
        return false;
    }
    const double now = Runtime::Current().Time();
    const Vector3 buttons = _hoverLabel->MiddleOfButtons();
    for (const HandSide side : HandSides) {
        const Handle<TrackedHand> hand = user->HandAt(side);
        if (!hand)
            continue;
        const Ray ray = hand->Ray();
        // The point on the ray that is as far away as the buttons. Its path since the last call
        // shows where the hand is heading; in the first call both points are the same, so no
        // movement counts.
        const Vector3 at = ray.At(glm::distance(ray.origin, buttons));
        const Vector3 before = std::exchange(_reach[std::size_t(side)], at).value_or(at);
        const Vector3 way = at - before, wanted = buttons - before;
        const Handle<SceneObject> element = hand->InterfaceHit();
        // Less than 60 degrees off the way to the buttons counts as reaching. For 4 mm of
        // movement, 45 degrees off gives a cosine of 0.71 and passes; 70 degrees gives 0.34 and
        // doesn't.
        if ((element && element->Transform().IsWithin(_hoverLabel->Transform())) ||
            (glm::length(way) > Trembling &&
             glm::dot(way, wanted) > Straight * glm::length(way) * glm::length(wanted)))
            _reachedUntil = now + Rest;
    }
    return now < _reachedUntil;
}

void VRLabelManager::CreatePersistentLabel(const std::string& id, Engine::Transform& part) {
    if (!s_manager)
        return;
    // Makes a null entry for a new id. A label that went with its part has left one too, and both
    // are filled below.
    Label& label = s_manager->_spawnedLabels[id];
    if (label)
        return;
    if (s_manager->_hoverLabel)
        s_manager->_hoverLabel->Object().SetActive(false);
    label = s_manager->Make();
    label->OpenLabel(id, part);
    label->Object().SetActive(s_manager->_labelsAreActive);
}

void VRLabelManager::DeletePersistentLabel(const std::string& id) {
    if (!s_manager)
        return;
    const auto found = s_manager->_spawnedLabels.find(id);
    if (found == s_manager->_spawnedLabels.end())
        return;
    if (found->second)
        found->second->Object().Destroy();
    s_manager->_spawnedLabels.erase(found);
}

std::vector<Handle<SceneObject>> VRLabelManager::Named() {
    std::vector<Handle<SceneObject>> parts;
    if (!s_manager)
        return parts;
    for (const auto& [id, label] : s_manager->_spawnedLabels) {
        // `OpenLabel` made the label a child of its part, so the parent is the part.
        if (label && label->Transform().Parent())
            parts.push_back(label->Transform().Parent()->Object());
    }
    return parts;
}

void VRLabelManager::SetLabelsActive(bool status) {
    _labelsAreActive = status;
    for (const auto& [id, label] : _spawnedLabels) {
        if (label)
            label->Object().SetActive(status);
    }
    HoverLabel().Object().SetActive(status);
}
