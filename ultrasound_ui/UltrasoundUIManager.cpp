/*
 * Builds the controls of the ultrasound window at places laid out beforehand and keeps them in
 * step with the module in both directions. A control that the user moves calls the module; the
 * module's events move the controls without notifying, so that no change runs in a circle. Begin
 * creates the probe toggles before it listens for loaded probes, as LoadProbeSettings reaches into
 * them. Apart from the probe, the window follows the picked organ, which it names, and the user's
 * role in a room, which decides what is locked.
 */
#include "ultrasound_ui/UltrasoundUIManager.h"

#include "anatomy/SystemsManager.h"
#include "core/Platform.h"
#include "engine/files/Assets.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ToggleGroup.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/windows/InRoomPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ultrasound/UltrasoundSelection.h"
#include "ultrasound_ui/LabelButton.h"
#include "ultrasound_ui/UltrasoundProbePositionsPanel.h"
#include "ultrasound_ui/UltrasoundUITools.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

UltrasoundManager& Module() { return *UltrasoundManager::Instance(); }

// Null where the settings list no such function; CreateGenderToggle then leaves the toggle out.
// Otherwise the pointer leads into the settings' own list, so it is no copy to keep.
const FunctionData* GenderFunction() {
    const auto& functions = UIData()._AdditionalSystemFunctions;
    const auto found = std::ranges::find(functions, "Gender", &FunctionData::_FunctionID);
    return found == functions.end() ? nullptr : &*found;
}

} // namespace

Routine UltrasoundUIManager::Begin() {
    const UltrasoundVisualization& picture = Module().Probe->Visualization();
    // Given to the views once: the visualization keeps drawing into these same textures, so
    // nothing has to be passed on for a new picture.
    Usview->SetTexture(picture.FinalTextureProj);
    ClipView->SetTexture(picture.ClipViewTex);
    CreateProbeTypes();
    CreateButtons();
    CreateMenu();
    CreateGenderToggle();
    FollowSliders();
    FollowProbe();
    FollowSelection();
    UltraProbePositionsPanel->Fill();
    UltrasoundUIToolsPanel->Fill();
    NetworkManager::Instance()->OnRoleChanged.Add(*this, [this] { FollowRoom(); });
    co_await NextFrame();
}

// Only hides the window; what Begin has built and the listeners it has added aren't taken away
// here.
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
        // A change of probe turns one toggle off and another on. Only the one that goes on loads a
        // probe, or a single choice would load two.
        const auto choose = [type](bool isOn) {
            if (isOn)
                Module().LoadProbe(type);
        };
        AppUIManager::Instance()->CreateLabelToggle(
            UIData()._ItemToggleTemplate, *place->Parent(), label, choose, place->Height(), place,
            [&](ItemToggleInfo& toggle) {
                // The slot is the value of the enum, and LoadProbeSettings finds the toggle by the
                // same value, so the order of the list above doesn't matter.
                _types[std::size_t(type)] = toggle;
                toggle._Toggle->SetGroup(place->Object().FindInParents<ToggleGroup>());
                KeepPainted(toggle);
            });
    }
    // Only after the loop, when the slots are filled. Without notifying, as this is to show a
    // choice and not to load a probe.
    _types[0]->SetIsOnWithoutNotify(true);
}

void UltrasoundUIManager::CreateButtons() {
    AddLabelButton(ResetBtnRect, "QX0001", [] { Module().ResetProbeSettings(); });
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
    AddButton("Screenshot", [this] {
        if (UltrasoundUIToolsPanel->paintTool) // whose settings stand where the others do
            Switch("Settings", false);
        UltrasoundUIToolsPanel->OpenToolsUI(true);
        // The picture may stand aside, as it does for the linear probe; the screenshot has to lie
        // exactly over it.
        UltrasoundUIToolsPanel->ScreenshotView->SetShift(Usview->Shift());
    });
    if (_NetworkPanel && !Platform::Current()._IsWeb()) {
        AddToggle("Network", [this](bool isOpen) { _NetworkPanel->SetPanelActive(isOpen, false); });
        // The panel can also be closed other than by this toggle, which would then stay on with
        // nothing open.
        _NetworkPanel->OnClosed.Add(*this, [this] { Switch("Network", false); });
        if (_RoomsBar)
            _RoomsBar->SetActive(true);
    }
    // Runs when the settings open and when they close: the screenshot tools are put away both
    // times, and areOpen tells the room panel which of the two it is.
    AddSettings({}, [this](bool areOpen) {
        UltrasoundUIToolsPanel->OpenToolsUI(false);
        InRoomPanel::MakeRoom(Object().FindInParents<Canvas>()->Object(), areOpen);
    });
    AddExit(AppModule::Ultrasound);
    const char* exit = Platform::Current()._IsPhone() ? "QX0034" : ""; // where there is room below the icon
    const std::pair<FunctionData, const Rect&> functions[] = {
        {{"Screenshot", "I0060", "", "QX0010", ItemType::Button}, ScreenshotToglRect},
        {{"Network", "I0012", "", "Network", ItemType::Toggle}, NetworkTgglRect},
        {{"Settings", "I0065", "", "QX0116", ItemType::Toggle}, SettingsRect},
        {{"Exit", "I0092", "I0092", exit, ItemType::Button}, ExitRect}};
    // One call for each function, because the callback ignores the function it is asked about and
    // answers with the place of this round; with several in one call they would all land there.
    for (const auto& [function, place] : functions)
        CreateFunctionsMenu({function}, [&](const FunctionData&) { return Place{*place->Parent(), place}; });
    for (const auto& [name, toggle] : _LeftPanelToggles) // a tint would make texts on a header hard to read
        toggle->Object().Get<MenuToggleInfo>()->_Checkmark->SetSprite(
            Runtime::Current().Assets().Sprite("checkmark-line"));
}

void UltrasoundUIManager::CreateGenderToggle() {
    const FunctionData* gender = GenderFunction();
    if (!gender)
        return;
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *GenderToglRect->Parent(), gender->_SecondaryIconID, gender->_Label,
        gender->_FunctionStatus, [](bool isMale) { Module().ChangeModelGender(isMale); }, GenderToglRect,
        [this](MenuToggleInfo& toggle) {
            _gender = toggle;
            KeepPainted(toggle);
            toggle._Checkmark->SetEnabled(false); // being male isn't being chosen
        },
        {}, gender->_IconID);
    // The event tells only of later changes, so the present gender is shown first. The toggle
    // exists by now, or ShowGender would do nothing.
    ShowGender(SystemsManager::Instance()->SystemGender() == Anatomy::Gender::MALE);
    Module().OnGenderChanged.Add(*this, [this](bool isMale) { ShowGender(isMale); });
}

void UltrasoundUIManager::ShowGender(bool isMale) {
    if (!_gender)
        return;
    // With a notification the toggle would call ChangeModelGender again for a change that the
    // module has just told of.
    _gender->SetIsOnWithoutNotify(isMale);
    Languages::LanguagesController::Instance()->Translate(*_gender->_Label, isMale ? "Male" : "Female");
}

void UltrasoundUIManager::FollowSliders() {
    DepthSlider->OnValueChanged.Add(*this, [](float depth) { Module().ChangeDepth(depth); });
    NoiseOpactiySlider->OnValueChanged.Add(*this,
                                           [](float opacity) { Module().ChangeNoiseOpactiy(opacity); });
    AttenuationSlider->OnValueChanged.Add(*this,
                                          [](float attenuation) { Module().ChangeAttenuation(attenuation); });
    LinearCamSlide->OnValueChanged.Add(*this, [](float place) { Module().ChangeLinearCamSlide(place); });
}

// Whatever is neither depth nor noise ends at the attenuation slider, so a new setting needs its
// own case here.
Slider& UltrasoundUIManager::SliderOf(ProbeSettings setting) const {
    return setting == ProbeSettings::Depth   ? *DepthSlider
           : setting == ProbeSettings::Noise ? *NoiseOpactiySlider
                                             : *AttenuationSlider;
}

void UltrasoundUIManager::FollowProbe() {
    Module().OnProbeLoaded.Add(*this, [this](const USProbeSet& settings) { LoadProbeSettings(settings); });
    // One listener serves the three sliders. The value comes from the module, so the slider
    // mustn't send it back through the listeners of FollowSliders.
    Module().OnSettingChanged.Add(*this, [this](ProbeSettings setting, float value) {
        SliderOf(setting).SetValueWithoutNotify(value);
    });
    Module().OnLinearMoved.Add(*this, [this](float place) { LinearCamSlide->SetValueWithoutNotify(place); });
    Module().OnLinearReach.Add(*this, [this](float min, float max) { ChangeLinearSliderValues(min, max); });
}

void UltrasoundUIManager::FollowSelection() {
    if (!OrganSelectionText)
        return;
    const char* hint = "Point at an organ";
    // An empty id stands for no organ and brings the hint back. Copies of this function outlive
    // the method; the hint may be held as a pointer, since it leads to a literal.
    const auto show = [this, hint](const std::string& id) {
        Languages::LanguagesController::Instance()->Translate(*OrganSelectionText, id.empty() ? hint : id);
    };
    show("");
    const Handle<UltrasoundSelection> selection = Module().Object().Get<UltrasoundSelection>();
    selection->OnPicked.Add(*this, show);
    // When the picked part leaves the picture, the hint replaces its name although it stays
    // picked. When it comes back, the id is read anew from the selection, so it is the one picked
    // by then.
    Module().Probe->Visualization().OnPickedSeen.Add(
        *this, [show, selection](bool isSeen) { show(isSeen ? selection->SelectedId() : ""); });
}

void UltrasoundUIManager::FollowRoom() {
    const std::optional<Wire::Role> role = NetworkManager::Instance()->Role();
    const auto locks = Object().FindInParents<NetworkLockUIManager>();
    _roomLocks.reset(); // before there are others for the same elements
    if (role)
        _roomLocks.emplace(
            *this, [](const std::string& function) { return function == "Network"; }, locks, *role);
    // An empty role equals no value, so leaving a room ends here with an empty lock, just as any
    // role but Member does. The assignment replaces the lock held until then.
    _memberLock = role == Wire::Role::Member ? ModelLock{ModelControl::Interact} : ModelLock();
}

// Shows a probe that the module has already loaded. It moves every control silently, as a toggle
// that notified would ask for the same probe again.
void UltrasoundUIManager::LoadProbeSettings(const USProbeSet& settings) {
    const auto type = std::size_t(settings.Probe);
    _types[type]->SetIsOnWithoutNotify(true); // one of them is always on
    for (std::size_t other = 0; other < _types.size(); ++other) {
        if (other != type)
            _types[other]->SetIsOnWithoutNotify(false);
    }
    // The other probes get 0, which also takes back the shift that a linear one has left.
    Usview->SetShift({settings.Probe == USProbesIDs::Linear ? _LinearAside : 0, 0});
    // Equal ends hide the slider until OnLinearReach brings a real range, so the reach of the
    // probe before can't stay on show.
    ChangeLinearSliderValues(0, 0);
    DepthSlider->SetRangeWithoutNotify(settings.MinDepth, settings.MaxDepth, settings.DefaultDepth);
    NoiseOpactiySlider->SetRangeWithoutNotify(settings.MinNoiseOpacity, settings.MaxNoiseOpacity,
                                              settings.DefaultNoiseOpacity);
    AttenuationSlider->SetRangeWithoutNotify(settings.MinShadowIntensity, settings.MaxShadowIntensity,
                                             settings.DefaultShadowIntensity);
}

/// The module has brought the picture to the upper end.
void UltrasoundUIManager::ChangeLinearSliderValues(float min, float max) {
    // With (0, 0) the row disappears; with (0, 3) it appears and the slider stands at 3, its upper
    // end.
    LinearCamSlide->Transform().Parent()->Object().SetActive(min != max); // with its label
    LinearCamSlide->SetRangeWithoutNotify(min, max, max);
}

} // namespace Brantor::Ultrasound
