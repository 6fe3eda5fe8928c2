#pragma once

#include "anatomy/PartStateData.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Cut.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A part of the body while the module is open, whether or not its model is in the scene.
class PartState : public Engine::Tracked {
public:
    explicit PartState(const PartInfo& partInfo);

    Engine::Handle<Engine::SceneObject> _PartObject;                   // none while it isn't spawned
    std::vector<Engine::Handle<Engine::SceneObject>> _SubPartsObjects; // in the model's order

    const std::string& _Id() const { return _partInfo._Id; }
    const PartInfo& _PartInfo() const { return _partInfo; }
    /// Never null. Scenes and rooms may hold the same one.
    const std::shared_ptr<PartStateData>& _PartStateData() const { return _partStateData; }
    void SetPartStateData(std::shared_ptr<PartStateData> data) { _partStateData = std::move(data); }
    bool _Fade() const { return _partStateData->_IsFaded; }
    void SetFade(bool isFaded) { _partStateData->_IsFaded = isFaded; }

    /// False from the moment when a hand takes it until it is back in its place.
    bool IsAtHome() const { return _partStateData->_isAtStartingPosition; }
    void SetAtHome(bool isAtHome);
    /// Keeps the pose of a part that was moved by hand.
    void SetPartTransform(const Engine::Transform& transform);
    /// These three change what is remembered; the caller moves the object.
    void ResetPartTransform();
    void ResetPartState();
    void SetSpread(const Engine::Vector3& way) { _spread = way; }
    /// How far the part stands from the place that its state tells, while the body is spread.
    const Engine::Vector3& Spread() const { return _spread; }

    /// Shows it, now or when it is spawned.
    void Reinitialize();
    /// With the subparts that a user has taken off.
    void ShowWhole();
    void HidePart();
    /// Takes away what lies on the negative side of this plane in the body, until the part is shown whole
    /// again.
    void ShowBeside(const std::optional<Engine::Vector4>& cut);
    const std::optional<Engine::Vector4>& ShownBeside() const { return _cut; }
    /// The same for its object, with which it moves; null for a whole part.
    Engine::CutRef OwnCut() const;
    /// A feature map that is seen in its place, or null for the part itself.
    void ShowThrough(Engine::Handle<Engine::SceneObject> featureMap);
    const Engine::Handle<Engine::SceneObject>& FeatureMapObject() const { return _featureMap; }
    /// What is seen of it; none while it isn't spawned.
    Engine::Handle<Engine::SceneObject> ShownObject() const;
    /// After it has come or gone.
    void UpdateShown();

    /// The holder of its subsystem.
    Engine::Handle<Engine::SceneObject> GetSubSystemObject() const;

private:
    void SetHidden(bool isHidden);

    Engine::Handle<Engine::SceneObject> _featureMap;
    std::optional<Engine::Vector4> _cut;
    Engine::Vector3 _spread{0};
    std::shared_ptr<PartStateData> _partStateData;
    PartInfo _partInfo;
};

/// What a part in the scene can do; null for one that isn't there.
template <class T> Engine::Handle<T> ScriptOf(const Engine::Handle<PartState>& part) {
    return Engine::GetFrom<T>(part ? part->_PartObject : nullptr);
}

} // namespace Brantor::Anatomy
