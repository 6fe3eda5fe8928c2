#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "interaction/parts/VrLabelController.h"

#include <map>
#include <string>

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

    /// Also those that are still to come.
    void SetLabelsActive(bool status);

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    using Label = Engine::Handle<VrLabelController>;

    Label Make() const;
    /// The last one may have gone with its part.
    VrLabelController& HoverLabel();

    Engine::Template _labelVrTemplate;
    Label _hoverLabel;
    std::map<std::string, Label> _spawnedLabels; // those whose parts have gone are null
    bool _labelsAreActive = true;
};
