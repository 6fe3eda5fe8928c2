#include "ultrasound_ui/UltrasoundUIManager.h"

#include "anatomy/SystemsManager.h"
#include "core/Platform.h"
#include "engine/ui/ToggleGroup.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ultrasound_ui/LabelButton.h"
#include "ultrasound_ui/UltrasoundProbePositionsPanel.h"
#include "ultrasound_ui/UltrasoundUITools.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

UltrasoundManager& Module() { return *UltrasoundManager::Instance(); }

const FunctionData* GenderFunction() {
    const auto& functions = UIData()._AdditionalSystemFunctions;
    const auto found = std::ranges::find(functions, "Gender", &FunctionData::_FunctionID);
    return found == functions.end() ? nullptr : &*found;
}

} // namespace

Routine UltrasoundUIManager::Begin() {
    const UltrasoundVisualization& picture = Module().Probe->Visualization();
    Usview->SetTexture(picture.FinalTextureProj);
    ClipView->SetTexture(picture.ClipViewTex);
    CreateProbeTypes();
    CreateButtons();
    CreateMenu();
    CreateGenderToggle();
    FollowSliders();
    FollowProbe();
    FollowRoom();
    UltraProbePositionsPanel->Fill();
    UltrasoundUIToolsPanel->Fill();
    co_await NextFrame();
}

Routine UltrasoundUIManager::End() {
    Object().SetActive(false);
    co_await NextFrame();
}

void UltrasoundUIManager::CreateProbeTypes() {
    const struct {
        USProbesIDs type;
        const char* label;
        const Rect& place;
    } types[] = {{USProbesIDs::Curved, "QX246", CurvedTglRect},
                 {USProbesIDs::Linear, "QX248", LinearTglRect},
                 {USProbesIDs::Cardiac, "QX247", CardiacTglRect}};
    for (const auto& [type, label, place] : types) {
        const auto choose = [this, type](bool isOn) {
            ResetProbeSettings();
            if (isOn)
                Module().LoadProbe(type);
        };
        AppUIManager::Instance()->CreateLabelToggle(
            UIData()._ItemToggleTemplate, *place->Parent(), label, choose, place->Height(), place,
            [&](ItemToggleInfo& toggle) {
                _types[std::size_t(type)] = toggle;
                toggle._Toggle->SetGroup(place->Object().FindInParents<ToggleGroup>());
                KeepPainted(toggle);
            });
    }
    _types[0]->SetIsOnWithoutNotify(true);
}

void UltrasoundUIManager::CreateButtons() {
    AddLabelButton(ResetBtnRect, "QX0001", [this] { ResetProbeSettings(); });
    AddLabelButton(ProbePosBtnRect, "Probe Positions", [this] {
        UltraProbePositionsPanel->SetPanelActive(!UltraProbePositionsPanel->IsPanelActive(), false);
    });
    const std::pair<const Rect&, const char*> labels[] = {{DepthLabelRect, "QX250"},
                                                          {NoiseLabelRect, "QX253"},
                                                          {AttenuationLabelRect, "Attenuation"},
                                                          {LinearLabelRect, "Position"}};
    for (const auto& [place, label] : labels)
        AppUIManager::Instance()->CreateTextLabel(UIData()._LabelTemplate, *place->Parent(), "",
                                                  UIData()._BodyTextSettings, place, label, KeepPainted);
}

void UltrasoundUIManager::CreateMenu() {
    AddButton("Screenshot", [this] { UltrasoundUIToolsPanel->OpenToolsUI(true); });
    AddSettings({}, [this](bool) { UltrasoundUIToolsPanel->OpenToolsUI(false); });
    AddExit(AppModule::Ultrasound);
    const char* exit = Platform::Current()._IsPhone() ? "QX0034" : ""; // where there is room below the icon
    const std::pair<FunctionData, const Rect&> functions[] = {
        {{"Screenshot", "I0060", "", "QX0010", ItemType::Button}, ScreenshotToglRect},
        {{"Settings", "I0065", "", "QX0116", ItemType::Toggle}, SettingsRect},
        {{"Exit", "I0092", "I0092", exit, ItemType::Button}, ExitRect}};
    for (const auto& [function, place] : functions)
        CreateFunctionsMenu({function}, [&](const FunctionData&) { return Place{*place->Parent(), place}; });
}

void UltrasoundUIManager::CreateGenderToggle() {
    const FunctionData* gender = GenderFunction();
    if (!gender)
        return;
    const auto change = [this](bool isMale) {
        Module().ChangeModelGender(isMale);
        ShowGender(isMale);
        ShareAction(RoomActions::Gender, isMale);
    };
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *GenderToglRect->Parent(), gender->_SecondaryIconID, gender->_Label,
        gender->_FunctionStatus, change, GenderToglRect,
        [this](MenuToggleInfo& toggle) {
            _gender = toggle;
            KeepPainted(toggle);
            toggle._Checkmark->SetEnabled(false); // being male isn't being chosen
        },
        {}, gender->_IconID);
    ShowGender(SystemsManager::Instance()->SystemGender() == Anatomy::Gender::MALE);
}

void UltrasoundUIManager::ShowGender(bool isMale) {
    if (!_gender)
        return;
    _gender->SetIsOnWithoutNotify(isMale);
    Languages::LanguagesController::Instance()->Translate(*_gender->_Label, isMale ? "Male" : "Female");
}

void UltrasoundUIManager::FollowSliders() {
    FollowSlider(*DepthSlider, ProbeSettings::Depth, &UltrasoundManager::ChangeDepth);
    FollowSlider(*NoiseOpactiySlider, ProbeSettings::Noise, &UltrasoundManager::ChangeNoiseOpactiy);
    FollowSlider(*AttenuationSlider, ProbeSettings::Attenuation, &UltrasoundManager::ChangeAttenuation);
    LinearCamSlide->OnValueChanged.Add(*this, [](float place) { Module().ChangeLinearCamSlide(place); });
}

void UltrasoundUIManager::FollowSlider(Slider& slider, ProbeSettings setting,
                                       void (UltrasoundManager::*change)(float)) {
    slider.OnValueChanged.Add(*this, [setting, change](float value) {
        (Module().*change)(value);
        ShareAction(RoomActions::ProbeSetting, std::int32_t(setting), value);
    });
}

Slider& UltrasoundUIManager::SliderOf(ProbeSettings setting) const {
    return setting == ProbeSettings::Depth   ? *DepthSlider
           : setting == ProbeSettings::Noise ? *NoiseOpactiySlider
                                             : *AttenuationSlider;
}

void UltrasoundUIManager::FollowProbe() {
    Module().OnProbeLoaded.Add(*this, [this](const USProbeSet& settings) { LoadProbeSettings(settings); });
    Module().OnLinearReach.Add(*this, [this](float min, float max) { ChangeLinearSliderValues(min, max); });
}

void UltrasoundUIManager::FollowRoom() {
    FollowAction(*this, RoomActions::ProbeType, [this](std::int32_t type) {
        if (type >= 0 && type < std::int32_t(_types.size()))
            _types[std::size_t(type)]->_Toggle->SetIsOn(true);
    });
    FollowAction(*this, RoomActions::ProbeSetting, [this](std::int32_t setting, float value) {
        if (setting >= 0 && setting <= std::int32_t(ProbeSettings::Attenuation))
            SliderOf(ProbeSettings(setting)).SetValue(value);
    });
    FollowAction(*this, RoomActions::ProbeReset, [this] { ResetProbeSettings(); });
    FollowAction(*this, RoomActions::Gender, [this](bool isMale) {
        Module().ChangeModelGender(isMale);
        ShowGender(isMale);
    });
}

void UltrasoundUIManager::LoadProbeSettings(const USProbeSet& settings) {
    ChangeLinearSliderValues(0, 0);
    DepthSlider->SetRange(settings.MinDepth, settings.MaxDepth, settings.DefaultDepth);
    NoiseOpactiySlider->SetRange(settings.MinNoiseOpacity, settings.MaxNoiseOpacity,
                                 settings.DefaultNoiseOpacity);
    AttenuationSlider->SetRange(settings.MinShadowIntensity, settings.MaxShadowIntensity,
                                settings.DefaultShadowIntensity);
}

/// The module has brought the picture to the upper end.
void UltrasoundUIManager::ChangeLinearSliderValues(float min, float max) {
    LinearCamSlide->Transform().Parent()->Object().SetActive(min != max); // with its label
    LinearCamSlide->SetValueWithoutNotify(max);
    LinearCamSlide->SetRange(min, max, max);
}

void UltrasoundUIManager::ResetProbeSettings() {
    const USProbeSet settings = Module().CurrentProbeSettings;
    DepthSlider->SetValue(settings.DefaultDepth);
    NoiseOpactiySlider->SetValue(settings.DefaultNoiseOpacity);
    AttenuationSlider->SetValue(settings.DefaultShadowIntensity);
    ShareAction(RoomActions::ProbeReset);
}

} // namespace Brantor::Ultrasound
