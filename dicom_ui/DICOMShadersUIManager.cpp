/*
 * Keeps the shader window and DICOMShaderManager in step, in both directions. What the user sets
 * on the toggles and sliders goes to the manager through the listeners from CreateMode and
 * FollowSliders. What the manager announces comes back through FollowManager to the Show methods.
 * These change the controls without notifying, which keeps an announcement from being sent back to
 * the manager as if the user had made it.
 */
#include "dicom_ui/DICOMShadersUIManager.h"

#include "core/util/AnalyticsManager.h"
#include "core/util/DICOMConstants.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;

namespace {

DICOMShaderManager& Shader() { return *DICOMShaderManager::Instance(); }

// Turns a share of the scale into a whole number as text. The cast cuts towards zero: 40.8 becomes
// 40, and -40.8 becomes -40.
std::string ValueAt(float share) {
    return std::to_string(int(DICOMInfoHolder::instance()->Scale().ValueAt(share)));
}

} // namespace

Handle<DICOMShadersUIManager> DICOMShadersUIManager::Instance() {
    return Runtime::Current().Single<DICOMShadersUIManager>();
}

Routine DICOMShadersUIManager::Begin() {
    const Handle<DICOMUIManager> shell = DICOMUIManager::instance();
    _DICOMShadersPanel = shell->Window<DICOMShadersPanel>(&DICOMUIManager::_DICOMShadersPanel);
    // Without the window nothing is created or bound, so the other methods can use the panel
    // without testing it.
    if (!_DICOMShadersPanel)
        co_return;
    const DICOMShadersPanel& window = *_DICOMShadersPanel;
    shell->SetUpWindow(*_DICOMShadersPanel, "Shaders",
                       {window._PanelTitleRect, window._CloseShaderSettingsButtonPosition,
                        window._ResetSettingsButtonPosition},
                       "QX0425", [] { Shader().ResetSettings(); });
    DICOMUIManager::CreateText(window._DensityTitle, "QX0318");
    DICOMUIManager::CreateText(window._TissueFilterTitlePosition, "QX0321");
    CreateModes();
    // The slider gets its range here, before ShowDensity puts the default value on it.
    FollowSliders();
    ShowDensity(DICOMConstants::_DENSITYDEFAULT);
    FollowManager();
    co_await NextFrame();
}

Routine DICOMShadersUIManager::End() {
    Runtime::Current().Drop<DICOMShadersUIManager>();
    co_return;
}

void DICOMShadersUIManager::CreateModes() {
    _DirectRenderingToggle = CreateMode(_DICOMShadersPanel->_DirectRenderingTogglePosition, "I0106",
                                        VolumeRenderMode::DirectVolumeRendering);
    _IsosurfaceRenderingToggle = CreateMode(_DICOMShadersPanel->_IsosurfaceRenderingTogglePosition, "I0107",
                                            VolumeRenderMode::IsosurfaceRendering);
    // Sets the look of the toggles only; the manager is not told of a mode.
    ShowMode(VolumeRenderMode::DirectVolumeRendering);
}

Handle<MenuToggleInfo> DICOMShadersUIManager::CreateMode(const DICOMShadersPanel::Rect& place,
                                                         const char* icon, VolumeRenderMode mode) {
    const auto choose = [mode](bool isOn) {
        // Choosing one mode can switch the other toggle off. Only the toggle that goes on sets the
        // mode, so the manager isn't called for the one that goes off.
        if (!isOn)
            return;
        if (mode == VolumeRenderMode::IsosurfaceRendering)
            AnalyticsManager::RegisterEntry("Dicom/Shaders/IsoRendering");
        Shader().SetRenderingMode(mode);
    };
    // Filled by the callback below through a reference, so it must run before CreateMenuToggle
    // returns.
    Handle<MenuToggleInfo> made;
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active, choose, place,
        [&](MenuToggleInfo& info) {
            made = info;
            // Both toggles take the group from the same object, which is what joins them.
            info._Toggle->SetGroup(_DICOMShadersPanel->_ShaderSettingsWindow->Get<ToggleGroup>());
            AppUIManager::ShowAsTile(info);
        });
    return made;
}

void DICOMShadersUIManager::FollowSliders() {
    Slider& density = *_DICOMShadersPanel->_DensitySlider;
    density.SetRange(DICOMConstants::_DENSITYMIN, DICOMConstants::_DENSITYMAX);
    // The fraction is cut off, as it is in ShowDensity: 2.9 is passed on as 2 and would be shown
    // as 2. The number beside the slider is not written here but when the manager raises
    // SetDensitySlider.
    density.OnValueChanged.Add(*this, [](float value) { Shader().ChangeVolumeQuality(int(value)); });
    SliderRange& tissue = *_DICOMShadersPanel->_TissueFilterSlider;
    // The bounds and the upper end are set before the listeners are added, so this set-up doesn't
    // reach the manager as a choice of the user.
    tissue.SetBounds(0, 1);
    tissue.SetMaxValueWithoutNotify(1);
    tissue.onValueChanged.Add(*this, [](float value) { Shader().SetMinimumLayer(value); });
    tissue.onValueMaxChanged.Add(*this, [](float value) { Shader().SetMaximumLayer(value); });
    ShowTissue();
}

void DICOMShadersUIManager::FollowManager() {
    Shader().SetVolumeRenderMode.Add(*this, [this](VolumeRenderMode mode) { ShowMode(mode); });
    Shader().SetDensitySlider.Add(*this, [this](float density) { ShowDensity(density); });
    Shader().SetTissueFilter.Add(*this, [this](float low, float high) {
        // Both ends have to be on the slider before ShowTissue, which reads them from there and
        // not from the event.
        _DICOMShadersPanel->_TissueFilterSlider->SetMinValueWithoutNotify(low);
        _DICOMShadersPanel->_TissueFilterSlider->SetMaxValueWithoutNotify(high);
        ShowTissue();
    });
}

void DICOMShadersUIManager::ShowMode(VolumeRenderMode mode) {
    // Both toggles are set explicitly, one on and one off, so the result doesn't depend on which
    // was on before.
    const bool isSurface = mode == VolumeRenderMode::IsosurfaceRendering;
    (isSurface ? _IsosurfaceRenderingToggle : _DirectRenderingToggle)->SetIsOnWithoutNotify(true);
    (isSurface ? _DirectRenderingToggle : _IsosurfaceRenderingToggle)->SetIsOnWithoutNotify(false);
}

void DICOMShadersUIManager::ShowDensity(float density) {
    _DICOMShadersPanel->_DensitySlider->SetValueWithoutNotify(density);
    _DICOMShadersPanel->_DensityValueText->SetText(std::to_string(int(density)));
}

void DICOMShadersUIManager::ShowTissue() {
    const SliderRange& tissue = *_DICOMShadersPanel->_TissueFilterSlider;
    // The labels use the scale as it is at this call.
    _DICOMShadersPanel->_MinLayerText->SetText(ValueAt(tissue.value()));
    _DICOMShadersPanel->_MaxLayerText->SetText(ValueAt(tissue.valueMax()));
}
