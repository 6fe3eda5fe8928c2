#include "dicom_ui/DICOMShadersUIManager.h"

#include "core/util/AnalyticsManager.h"
#include "core/util/DICOMConstants.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;

namespace {

DICOMShaderManager& Shader() { return *DICOMShaderManager::Instance(); }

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
    if (!_DICOMShadersPanel)
        co_return;
    const DICOMShadersPanel& window = *_DICOMShadersPanel;
    shell->SetUpWindow(*_DICOMShadersPanel, "Shaders",
                       {window._PanelTitleRect, window._CloseShaderSettingsButtonPosition,
                        window._ResetSettingsButtonPosition},
                       "QX0425", [this] { ResetSettings(); });
    DICOMUIManager::CreateText(window._DensityTitle, "QX0318");
    DICOMUIManager::CreateText(window._TissueFilterTitlePosition, "QX0321");
    CreateModes();
    FollowSliders();
    ShowDensity(DICOMConstants::_DENSITYDEFAULT);
    FollowManager();
    FollowRoom();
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
    ShowMode(VolumeRenderMode::DirectVolumeRendering);
}

Handle<MenuToggleInfo> DICOMShadersUIManager::CreateMode(const DICOMShadersPanel::Rect& place,
                                                         const char* icon, VolumeRenderMode mode) {
    const auto choose = [mode](bool isOn) {
        if (isOn && mode == VolumeRenderMode::IsosurfaceRendering)
            AnalyticsManager::RegisterEntry("Dicom/Shaders/IsoRendering");
        Shader().SetRenderingMode(mode);
    };
    Handle<MenuToggleInfo> made;
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active, choose, place,
        [&](MenuToggleInfo& info) {
            made = info;
            info._Toggle->SetGroup(_DICOMShadersPanel->_ShaderSettingsWindow->Get<ToggleGroup>());
            AppUIManager::ShowAsTile(info);
        });
    return made;
}

void DICOMShadersUIManager::FollowSliders() {
    Slider& density = *_DICOMShadersPanel->_DensitySlider;
    density.SetRange(DICOMConstants::_DENSITYMIN, DICOMConstants::_DENSITYMAX);
    density.OnValueChanged.Add(*this, [this](float value) {
        Shader().ChangeVolumeQuality(int(value));
        ShowDensity(value);
        ShareAction(RoomActions::DicomDensity, 2, value);
    });
    SliderRange& tissue = *_DICOMShadersPanel->_TissueFilterSlider;
    tissue.SetBounds(0, 1);
    tissue.SetMaxValueWithoutNotify(1);
    tissue.onValueChanged.Add(*this, [this](float value) {
        Shader().SetMinimumLayer(value);
        ShowTissue();
        ShareAction(RoomActions::DicomTissue, 3, "Min", value);
    });
    tissue.onValueMaxChanged.Add(*this, [this](float value) {
        Shader().SetMaximumLayer(value);
        ShowTissue();
        ShareAction(RoomActions::DicomTissue, 3, "Max", value);
    });
    ShowTissue();
}

void DICOMShadersUIManager::FollowManager() {
    Shader().OnReset.Add(*this, [this] { ResetSettings(); });
    Shader().SetVolumeRenderMode.Add(*this, [this](VolumeRenderMode mode) { ShowMode(mode); });
    Shader().SetDensitySlider.Add(*this, [this](float density) { ShowDensity(density); });
    Shader().SetTissueFilter.Add(*this, [this](float low, float high) {
        _DICOMShadersPanel->_TissueFilterSlider->SetMinValueWithoutNotify(low);
        _DICOMShadersPanel->_TissueFilterSlider->SetMaxValueWithoutNotify(high);
        ShowTissue();
    });
}

void DICOMShadersUIManager::FollowRoom() {
    AllStateactions::Bind(*this, AllStateactions::SetDicomShaders, [this](const NetValues& values) {
        const auto find = [&]<class T>(const char* name, T fallback) {
            const T* value = AllStateactions::Find<T>(values, name);
            return value ? *value : fallback;
        };
        SliderRange& tissue = *_DICOMShadersPanel->_TissueFilterSlider;
        switch (find("ShadersFunction", -1)) {
        case 0: {
            const bool isSurface = find("VolumeRenderMode", 0) == int(VolumeRenderMode::IsosurfaceRendering);
            const auto mode =
                isSurface ? VolumeRenderMode::IsosurfaceRendering : VolumeRenderMode::DirectVolumeRendering;
            Shader().SetRenderingMode(mode);
            return ShowMode(mode);
        }
        case 1:
            return ResetSettings();
        case 2:
            return _DICOMShadersPanel->_DensitySlider->SetValue(
                find("QualityValue", _DICOMShadersPanel->_DensitySlider->Value()));
        case 3:
            return find("Layer", std::string()) == "Max" ? tissue.SetMax(find("Value", tissue.valueMax()))
                                                         : tissue.Set(find("Value", tissue.value()));
        default:
            AllStateactions::LogRefusal(AllStateactions::SetDicomShaders);
        }
    });
}

void DICOMShadersUIManager::ResetSettings() {
    _DirectRenderingToggle->_Toggle->SetIsOn(true);
    SliderRange& tissue = *_DICOMShadersPanel->_TissueFilterSlider;
    tissue.Set(tissue.minValue());
    tissue.SetMax(tissue.maxValue());
    _DICOMShadersPanel->_DensitySlider->SetValue(DICOMConstants::_DENSITYDEFAULT);
    ShareAction(RoomActions::DicomShadersReset, 1);
}

void DICOMShadersUIManager::ShowMode(VolumeRenderMode mode) {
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
    _DICOMShadersPanel->_MinLayerText->SetText(ValueAt(tissue.value()));
    _DICOMShadersPanel->_MaxLayerText->SetText(ValueAt(tissue.valueMax()));
}
