#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "interaction/parts/VrLabelController.h"

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

/// Names parts of the model beside themselves, in VR: the one that a hand points at, those that are selected,
/// and those that lie beside the body. On flat screens, where there is none, nothing happens.
class VRLabelManager : public Engine::Component {
public:
    RECORD(VRLabelManager, _labelVrTemplate)

    static Engine::Handle<VRLabelManager> s_instance();

    // By the id of the text with the name.
    static void OpenHoverLabel(const std::string& id, Engine::Transform& part);
    static void CloseHoverLabel();
    /// Keeps the one there is.
    static void CreatePersistentLabel(const std::string& id, Engine::Transform& part);
    static void DeletePersistentLabel(const std::string& id);
    /// The parts that have one.
    static std::vector<Engine::Handle<Engine::SceneObject>> Named();

    /// Also those that are still to come.
    void SetLabelsActive(bool status);

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnDestroyed() override;

private:
    using Label = Engine::Handle<VrLabelController>;

    /// What a hand points at.
    struct Pointed {
        std::string id; // empty: nothing
        Engine::Handle<Engine::Transform> part;
    };

    Label Make() const;
    /// The last one may have gone with its part.
    VrLabelController& HoverLabel();
    void Follow(Pointed pointed);
    void ShowPointed();
    void LookForPlaces();
    /// Some hand is on its way to the hover label's buttons, or there. On that way lie other parts.
    bool IsReachedFor();

    Engine::Template _labelVrTemplate;
    Label _hoverLabel;
    Pointed _pointed, _shown;
    std::array<std::optional<Engine::Vector3>, 2> _reach; // where each hand's ray passes the buttons
    double _reachedUntil = 0, _closesAt = 0, _lookedAt = 0;
    std::map<std::string, Label> _spawnedLabels; // those whose parts have gone are null
    bool _labelsAreActive = true;
};
