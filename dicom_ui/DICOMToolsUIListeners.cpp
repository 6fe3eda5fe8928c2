/*
 * Ties the slicing and cutoff windows to the culling manager in both directions. Begin fetches the
 * two windows, fills them and then subscribes to the manager. A slider that the user moves calls
 * the manager, and a value that the manager announces goes back to the slider without
 * notification, so it doesn't start another round. Two static tables link the sliders to their
 * planes and axes, and both directions read them.
 */
#include "dicom_ui/DICOMToolsUIListeners.h"

#include "core/util/DICOMConstants.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;
using Constants = DICOMConstants;
using BoxAxis = DICOMCullingToolsManager::CutoffBoxAxis;

// The slider is a pointer to member, so one static table serves whatever window is open, and a
// loop can handle the rows alike.
struct DICOMToolsUIListeners::SliceSlider {
    Handle<Slider> DICOMSlicingPanel::* slider;
    SlicingPlaneAngle angle;
};
// The order counts: ShowPlaneInUse takes the same index for the window's letters, so 0 stands for
// Sagittal, 1 for Transverse and 2 for Frontal.
const DICOMToolsUIListeners::SliceSlider DICOMToolsUIListeners::SliceSliders[] = {
    {&DICOMSlicingPanel::_SliceMoveAxisX, SlicingPlaneAngle::Sagittal},
    {&DICOMSlicingPanel::_SliceMoveAxisY, SlicingPlaneAngle::Transverse},
    {&DICOMSlicingPanel::_SliceMoveAxisZ, SlicingPlaneAngle::Frontal},
};

struct DICOMToolsUIListeners::CutoffSlider {
    Handle<Slider> DICOMCutoffPanel::* slider;
    BoxAxis axis;
    // Where the slider starts. It is kept per axis, while the slices share one default.
    float usual;
};
const DICOMToolsUIListeners::CutoffSlider DICOMToolsUIListeners::CutoffSliders[] = {
    {&DICOMCutoffPanel::_CutoffMoveAxisX, BoxAxis::X, Constants::_CUTOFF_X_AXIS_DEFAULT},
    {&DICOMCutoffPanel::_CutoffMoveAxisY, BoxAxis::Y, Constants::_CUTOFF_Y_AXIS_DEFAULT},
    {&DICOMCutoffPanel::_CutoffMoveAxisZ, BoxAxis::Z, Constants::_CUTOFF_Z_AXIS_DEFAULT},
};

namespace {

// Looks the manager up at each call, so the handlers below keep no reference to it. It must exist
// whenever one of them runs.
DICOMCullingToolsManager& Cuts() { return *DICOMCullingToolsManager::Instance(); }

} // namespace

Handle<DICOMToolsUIListeners> DICOMToolsUIListeners::Instance() {
    return Runtime::Current().Single<DICOMToolsUIListeners>();
}

Routine DICOMToolsUIListeners::Begin() {
    const DICOMUIManager& shell = *DICOMUIManager::instance();
    _DICOMSlicingPanel = shell.Window<DICOMSlicingPanel>(&DICOMUIManager::_DICOMSlicingPanel);
    _DICOMCutoffPanel = shell.Window<DICOMCutoffPanel>(&DICOMUIManager::_DICOMCutoffPanel);
    // Window gives null for a window that the canvas doesn't have. If either is missing, neither
    // is set up, because the handlers dereference both without a check.
    if (!_DICOMSlicingPanel || !_DICOMCutoffPanel)
        co_return;
    SetupSlicing();
    SetupCutoff();
    // Comes after SetupCutoff, since the handler for the cutout type dereferences the two toggles
    // made there.
    FollowManager();
    co_await NextFrame();
}

Routine DICOMToolsUIListeners::End() {
    Runtime::Current().Drop<DICOMToolsUIListeners>();
    co_return;
}

void DICOMToolsUIListeners::SetupSlicing() {
    const DICOMSlicingPanel& window = *_DICOMSlicingPanel;
    // "Slicing" has to be the function's id in DICOMUIManager's table, as the close button
    // switches off the function of that name.
    DICOMUIManager::instance()->SetUpWindow(*_DICOMSlicingPanel, "Slicing",
                                            {window._PanelTitleRect,
                                             window._CloseSliceToolSettingsButtonPosition,
                                             window._ResetSliceToolSettingsButtonPosition},
                                            "QX0426", [] { Cuts().ResetSlice(); });
    for (const SliceSlider& row : SliceSliders) {
        if (!(window.*row.slider)) // hands move it
            continue;
        Slider& slider = *(window.*row.slider);
        slider.SetRange(Constants::_SLICE_AXIS_MIN, Constants::_SLICE_AXIS_MAX);
        // Set before the subscription and without notification, so that filling the window doesn't
        // move the plane.
        slider.SetValueWithoutNotify(Constants::_SLICE_AXIS_DEFAULT);
        // The row belongs to a static table, so the reference stays valid for as long as the
        // handler does.
        slider.OnValueChanged.Add(*this,
                                  [&row](float value) { Cuts().UpdateSlicePosition(row.angle, value); });
        // Whoever takes hold of a slider wants to see its plane.
        PointerHooks& hooks = slider.Object().Add<PointerHooks>();
        // Either event makes the plane the current one, even if the value then stays as it was.
        for (Event<const PointerEvent&>* touch : {&hooks.OnPressed, &hooks.OnFocused})
            touch->Add(*this, [&row](const PointerEvent&) { Cuts().SetCurrentSlicingPlane(row.angle); });
    }
}

void DICOMToolsUIListeners::SetupCutoff() {
    const DICOMCutoffPanel& window = *_DICOMCutoffPanel;
    DICOMUIManager::instance()->SetUpWindow(*_DICOMCutoffPanel, "Cutoff",
                                            {window._PanelTitleRect,
                                             window._CloseCutoffToolSettingsButtonPosition,
                                             window._ResetCutoffToolSettingsButtonPosition},
                                            "QX0427", [] { Cuts().ResetCutOff(); });
    DICOMUIManager::CreateText(window._ScaleTitleRect, "QX0312");
    for (const CutoffSlider& row : CutoffSliders) {
        if (!(window.*row.slider))
            continue;
        Slider& slider = *(window.*row.slider);
        slider.SetRange(Constants::_CUTOFF_AXIS_MIN, Constants::_CUTOFF_AXIS_MAX);
        slider.SetValueWithoutNotify(row.usual);
        slider.OnValueChanged.Add(*this,
                                  [&row](float value) { Cuts().UpdateCutoffPosition(row.axis, value); });
    }
    // The axis sliders may be missing, but this one is dereferenced unchecked, so each cutoff
    // window needs it.
    Slider& scale = *window._CutoffToolScale;
    scale.SetRange(Constants::_CUTOFF_SCALE_MIN, Constants::_CUTOFF_SCALE_MAX);
    scale.SetValueWithoutNotify(Constants::_CUTOFF_SCALE_DEFAULT);
    scale.OnValueChanged.Add(*this, [](float value) { Cuts().UpdateCutoffScale(value); });
    _CutoffExclusiveToggle =
        CreateMode(window._CutoffExclusiveTogglePosition, "I0114", CutoutType::Exclusive);
    _CutoffInclusiveToggle =
        CreateMode(window._CutoffInclusiveTogglePosition, "I0115", CutoutType::Inclusive);
    // Shows Exclusive as the starting mode without calling ChangeCutoffMode.
    _CutoffExclusiveToggle->SetIsOnWithoutNotify(true);
}

Handle<MenuToggleInfo> DICOMToolsUIListeners::CreateMode(const DICOMCutoffPanel::Rect& place,
                                                         const char* icon, CutoutType mode) {
    Handle<MenuToggleInfo> made;
    Brantor::AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active,
        [mode](bool isOn) {
            // The two toggles share a group, so a change of mode can also report the one that goes
            // off. Only the one that goes on sets the mode.
            if (isOn)
                Cuts().ChangeCutoffMode(mode);
        },
        place,
        [&](MenuToggleInfo& info) {
            // Fills a local of CreateMode, so this has to run before CreateMenuToggle returns.
            made = info;
            info._Toggle->SetGroup(_DICOMCutoffPanel->_CutoffToolSettingsWindow->Get<ToggleGroup>());
            Brantor::AppUIManager::ShowAsTile(info);
        });
    return made;
}

void DICOMToolsUIListeners::FollowManager() {
    Cuts().OnPlaneInUse.Add(*this, [this](SlicingPlaneAngle angle) { ShowPlaneInUse(angle); });
    Cuts().SetSlicePosition.Add(*this, [this](SlicingPlaneAngle angle, float value) {
        // The result isn't compared with the table's end, so each plane that the manager announces
        // needs a row.
        const SliceSlider* row = std::ranges::find(SliceSliders, angle, &SliceSlider::angle);
        if (const Handle<Slider>& slider = (*_DICOMSlicingPanel).*row->slider)
            slider->SetValueWithoutNotify(value);
    });
    Cuts().SetCutoffPosition.Add(*this, [this](BoxAxis axis, float value) {
        const CutoffSlider* row = std::ranges::find(CutoffSliders, axis, &CutoffSlider::axis);
        if (const Handle<Slider>& slider = (*_DICOMCutoffPanel).*row->slider)
            slider->SetValueWithoutNotify(value);
    });
    Cuts().SetCutoffScale.Add(
        *this, [this](float scale) { _DICOMCutoffPanel->_CutoffToolScale->SetValueWithoutNotify(scale); });
    // For Inclusive, the inclusive toggle goes on first and the exclusive one off after it.
    // Neither notifies, so the mode isn't sent back to the manager.
    Cuts().SetCutoutTypeButton.Add(*this, [this](CutoutType mode) {
        const bool isExclusive = mode == CutoutType::Exclusive; // one of them is always on
        (isExclusive ? _CutoffExclusiveToggle : _CutoffInclusiveToggle)->SetIsOnWithoutNotify(true);
        (isExclusive ? _CutoffInclusiveToggle : _CutoffExclusiveToggle)->SetIsOnWithoutNotify(false);
    });
}

// For Transverse, index 1 matches: its plain letter is hidden and its highlighted one shown, while
// 0 and 2 get the reverse. _LettersInUse must be at least as long as _Letters, and _Letters no
// longer than SliceSliders.
void DICOMToolsUIListeners::ShowPlaneInUse(SlicingPlaneAngle angle) {
    for (std::size_t i = 0; i < _DICOMSlicingPanel->_Letters.size(); ++i) {
        const bool isInUse = SliceSliders[i].angle == angle;
        _DICOMSlicingPanel->_Letters[i]->SetActive(!isInUse);
        _DICOMSlicingPanel->_LettersInUse[i]->SetActive(isInUse);
    }
}
