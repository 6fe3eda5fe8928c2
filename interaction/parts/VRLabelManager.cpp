#include "interaction/parts/VRLabelManager.h"

#include "engine/SceneObject.h"

using namespace Engine;

namespace {

Handle<VRLabelManager> s_manager;

} // namespace

Handle<VRLabelManager> VRLabelManager::s_instance() { return s_manager; }

void VRLabelManager::OnCreated() {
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
    if (!s_manager)
        return;
    VrLabelController& label = s_manager->HoverLabel();
    label.OpenLabel(id, part);
    label.Object().SetActive(s_manager->_labelsAreActive);
}

void VRLabelManager::CloseHoverLabel() {
    if (s_manager && s_manager->_hoverLabel)
        s_manager->_hoverLabel->CloseLabel();
}

void VRLabelManager::CreatePersistentLabel(const std::string& id, Engine::Transform& part) {
    if (!s_manager)
        return;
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

void VRLabelManager::SetLabelsActive(bool status) {
    _labelsAreActive = status;
    for (const auto& [id, label] : _spawnedLabels) {
        if (label)
            label->Object().SetActive(status);
    }
    HoverLabel().Object().SetActive(status);
}
