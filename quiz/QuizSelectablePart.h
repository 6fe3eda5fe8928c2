#pragma once

#include "anatomy/PartState.h"
#include "engine/Component.h"
#include "interaction/hands/PulledPart.h"
#include "interaction/pointer/IGrabbable.h"
#include "interaction/selection/ISelectable.h"

#include <string>

/// Lets a part of the model be picked as an answer, and in VR be taken into the hand, while an exam goes on.
class QuizSelectablePart : public Engine::Component, public ISelectable, public IGrabbable {
public:
    /// The one that is picked; none, or one at a time.
    static Engine::Handle<QuizSelectablePart> S_SelectedPart();
    static void DeselectSelectedPart();

    /// A subpart has the state of its part.
    void Initialize(const std::string& id, Engine::Handle<Brantor::Anatomy::PartState> partState,
                    bool isSubPart);
    const std::string& _Id() const { return _id; }

    void Highlight() { LightUp(true); }
    void RemoveHighlight() { LightUp(false); }
    /// In VR it glides back to its place.
    void ResetPartTransfrom();

    bool _IsSelected() const override { return S_SelectedPart() == this; }
    void OnSelect() override;
    /// A second tap on a picked part leaves it picked.
    void OnDeselect(bool forceDeselect) override;
    void NotifyPivot(bool selected) override;

    bool _IsGrabed() const override { return _pulled.IsHeld(); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;

private:
    void LightUp(bool isOn);

    std::string _id;
    bool _IsSubPart = false;
    Engine::Handle<Brantor::Anatomy::PartState> _partState;
    PulledPart _pulled;
};
