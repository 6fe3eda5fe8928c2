#include "dicom_ui/DICOMToolsUIListeners.h"

#include "core/util/DICOMConstants.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Constants = DICOMConstants;
using BoxAxis = DICOMCullingToolsManager::CutoffBoxAxis;

/// Where a value of the slider leads: to this coordinate of what it moves, with this sign. They stand in the
/// order of rooms.
struct DICOMToolsUIListeners::SliceSlider {
    Handle<Slider> DICOMSlicingPanel::* slider;
    SlicingPlaneAngle angle;
    int coordinate;
    float sign;
};
const DICOMToolsUIListeners::SliceSlider DICOMToolsUIListeners::SliceSliders[] = {
    {&DICOMSlicingPanel::_SliceMoveAxisX, SlicingPlaneAngle::Sagittal, 0, -1},
    {&DICOMSlicingPanel::_SliceMoveAxisY, SlicingPlaneAngle::Transverse, 2, 1},
    {&DICOMSlicingPanel::_SliceMoveAxisZ, SlicingPlaneAngle::Frontal, 1, -1},
};

struct DICOMToolsUIListeners::CutoffSlider {
    Handle<Slider> DICOMCutoffPanel::* slider;
    BoxAxis axis;
    float usual;
    int coordinate;
    float sign;
};
const DICOMToolsUIListeners::CutoffSlider DICOMToolsUIListeners::CutoffSliders[] = {
    {&DICOMCutoffPanel::_CutoffMoveAxisX, BoxAxis::X, Constants::_CUTOFF_X_AXIS_DEFAULT, 0, -1},
    {&DICOMCutoffPanel::_CutoffMoveAxisY, BoxAxis::Y, Constants::_CUTOFF_Y_AXIS_DEFAULT, 2, 1},
    {&DICOMCutoffPanel::_CutoffMoveAxisZ, BoxAxis::Z, Constants::_CUTOFF_Z_AXIS_DEFAULT, 1, -1},
};

namespace {

constexpr int SliceReset = 3;

DICOMCullingToolsManager& Cuts() { return *DICOMCullingToolsManager::Instance(); }

} // namespace

Handle<DICOMToolsUIListeners> DICOMToolsUIListeners::Instance() {
    return Runtime::Current().Single<DICOMToolsUIListeners>();
}

Routine DICOMToolsUIListeners::Begin() {
    const DICOMUIManager& shell = *DICOMUIManager::instance();
    _DICOMSlicingPanel = shell.Window<DICOMSlicingPanel>(&DICOMUIManager::_DICOMSlicingPanel);
    _DICOMCutoffPanel = shell.Window<DICOMCutoffPanel>(&DICOMUIManager::_DICOMCutoffPanel);
    if (!_DICOMSlicingPanel || !_DICOMCutoffPanel)
        co_return;
    SetupSlicing();
    SetupCutoff();
    FollowManager();
    FollowRoom();
    co_await NextFrame();
}

Routine DICOMToolsUIListeners::End() {
    Runtime::Current().Drop<DICOMToolsUIListeners>();
    co_return;
}

void DICOMToolsUIListeners::SetupSlicing() {
    const DICOMSlicingPanel& window = *_DICOMSlicingPanel;
    const auto reset = [] {
        Cuts().OnResetSlice();
        ShareAction(RoomActions::DicomSliceReset);
    };
    DICOMUIManager::instance()->SetUpWindow(*_DICOMSlicingPanel, "Slicing",
                                            {window._PanelTitleRect,
                                             window._CloseSliceToolSettingsButtonPosition,
                                             window._ResetSliceToolSettingsButtonPosition},
                                            "QX0426", reset);
    for (const SliceSlider& row : SliceSliders) {
        Slider& slider = *(window.*row.slider);
        const int number = int(&row - SliceSliders);
        slider.SetRange(Constants::_SLICE_AXIS_MIN, Constants::_SLICE_AXIS_MAX);
        slider.SetValueWithoutNotify(Constants::_SLICE_AXIS_DEFAULT);
        slider.OnValueChanged.Add(*this, [&row, number](float value) {
            Cuts().UpdateSlicePosition(row.angle, row.sign * value);
            ShareAction(RoomActions::DicomSlice(number), value);
        });
        // Whoever takes hold of a slider wants to see its plane.
        PointerHooks& hooks = slider.Object().Add<PointerHooks>();
        for (Event<const PointerEvent&>* touch : {&hooks.OnPressed, &hooks.OnFocused})
            touch->Add(*this, [this, &row](const PointerEvent&) { UsePlane(row.angle); });
    }
}

void DICOMToolsUIListeners::SetupCutoff() {
    const DICOMCutoffPanel& window = *_DICOMCutoffPanel;
    DICOMUIManager::instance()->SetUpWindow(*_DICOMCutoffPanel, "Cutoff",
                                            {window._PanelTitleRect,
                                             window._CloseCutoffToolSettingsButtonPosition,
                                             window._ResetCutoffToolSettingsButtonPosition},
                                            "QX0427", [] { Cuts().OnResetCutoff(); });
    DICOMUIManager::CreateText(window._ScaleTitleRect, "QX0312");
    for (const CutoffSlider& row : CutoffSliders) {
        Slider& slider = *(window.*row.slider);
        slider.SetRange(Constants::_CUTOFF_AXIS_MIN, Constants::_CUTOFF_AXIS_MAX);
        slider.SetValueWithoutNotify(row.usual);
        slider.OnValueChanged.Add(*this,
                                  [&row](float value) { Cuts().UpdateCutoffPosition(row.axis, value); });
    }
    Slider& scale = *window._CutoffToolScale;
    scale.SetRange(Constants::_CUTOFF_SCALE_MIN, Constants::_CUTOFF_SCALE_MAX);
    scale.SetValueWithoutNotify(Constants::_CUTOFF_SCALE_DEFAULT);
    scale.OnValueChanged.Add(*this, [](float value) { Cuts().UpdateCutoffScale(value); });
    _CutoffExclusiveToggle =
        CreateMode(window._CutoffExclusiveTogglePosition, "I0114", CutoutType::Exclusive);
    _CutoffInclusiveToggle =
        CreateMode(window._CutoffInclusiveTogglePosition, "I0115", CutoutType::Inclusive);
    _CutoffExclusiveToggle->SetIsOnWithoutNotify(true);
}

Handle<MenuToggleInfo> DICOMToolsUIListeners::CreateMode(const DICOMCutoffPanel::Rect& place,
                                                         const char* icon, CutoutType mode) {
    Handle<MenuToggleInfo> made;
    Brantor::AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active,
        [mode](bool) { Cuts().ChangeCutoffMode(mode); }, place,
        [&](MenuToggleInfo& info) {
            made = info;
            info._Toggle->SetGroup(_DICOMCutoffPanel->_CutoffToolSettingsWindow->Get<ToggleGroup>());
            Brantor::AppUIManager::ShowAsTile(info);
        });
    return made;
}

void DICOMToolsUIListeners::FollowManager() {
    Cuts().OnResetSlice.Add(*this, [this] { ResetSlicingTool(); });
    Cuts().OnResetCutoff.Add(*this, [this] { ResetCutoffTool(); });
    Cuts().SetSlicePosition.Add(*this, [this](SlicingPlaneAngle angle, const Vector3& position) {
        UsePlane(angle);
        for (const SliceSlider& row : SliceSliders) {
            if (row.angle == angle)
                ((*_DICOMSlicingPanel).*row.slider)->SetValue(row.sign * position[row.coordinate]);
        }
    });
    Cuts().SetCutoffPosition.Add(*this, [this](const Vector3& position) {
        for (const CutoffSlider& row : CutoffSliders)
            ((*_DICOMCutoffPanel).*row.slider)->SetValue(row.sign * position[row.coordinate]);
    });
    Cuts().SetCutoffScale.Add(
        *this, [this](const Vector3& scale) { _DICOMCutoffPanel->_CutoffToolScale->SetValue(scale.x); });
    Cuts().SetCutoutTypeButton.Add(*this, [this](CutoutType mode) { SetCutoutType(mode); });
}

void DICOMToolsUIListeners::FollowRoom() {
    AllStateactions::Bind(*this, AllStateactions::SetDicomSlice, [this](const NetValues& values) {
        const auto* slider = AllStateactions::Find<std::int32_t>(values, "SlicingPlaneAxis");
        const auto* value = AllStateactions::Find<float>(values, "PositionValue");
        if (slider && *slider == SliceReset)
            return Cuts().OnResetSlice();
        if (!slider || !value || *slider < 0 || *slider > SliceReset)
            return AllStateactions::LogRefusal(AllStateactions::SetDicomSlice);
        UsePlane(SliceSliders[*slider].angle);
        ((*_DICOMSlicingPanel).*SliceSliders[*slider].slider)->SetValue(*value);
    });
    AllStateactions::Bind(*this, AllStateactions::SetDicomCutOff, [this](const NetValues& values) {
        const auto whole = [&](const char* name) {
            const auto* value = AllStateactions::Find<std::int32_t>(values, name);
            return value ? *value : -1;
        };
        const auto set = [&](const Handle<Slider>& slider, const char* name) {
            if (const auto* value = AllStateactions::Find<float>(values, name))
                slider->SetValue(*value);
        };
        const int axis = whole("CutOffAxis");
        switch (whole("CutOffFunction")) {
        case 0:
            return SetCutoutType(whole("CutOutType") == 1 ? CutoutType::Inclusive : CutoutType::Exclusive);
        case 1:
            return set(_DICOMCutoffPanel->_CutoffToolScale, "BoxScale");
        case 2:
            if (axis >= 0 && axis < 3)
                set((*_DICOMCutoffPanel).*CutoffSliders[axis].slider, "CutOffPosVal");
            return;
        case 3:
            return Cuts().OnResetCutoff();
        default:
            AllStateactions::LogRefusal(AllStateactions::SetDicomCutOff);
        }
    });
}

void DICOMToolsUIListeners::UsePlane(SlicingPlaneAngle angle) {
    Cuts().SetCurrentSlicingPlane(angle);
    for (std::size_t i = 0; i < _DICOMSlicingPanel->_Letters.size(); ++i) {
        const bool isInUse = SliceSliders[i].angle == angle;
        _DICOMSlicingPanel->_Letters[i]->SetActive(!isInUse);
        _DICOMSlicingPanel->_LettersInUse[i]->SetActive(isInUse);
    }
}

void DICOMToolsUIListeners::ResetSlicingTool() {
    for (const SliceSlider& row : SliceSliders)
        ((*_DICOMSlicingPanel).*row.slider)->SetValueWithoutNotify(Constants::_SLICE_AXIS_DEFAULT);
}

void DICOMToolsUIListeners::ResetCutoffTool() {
    _DICOMCutoffPanel->_CutoffToolScale->SetValueWithoutNotify(Constants::_CUTOFF_SCALE_DEFAULT);
    SetCutoutType(CutoutType::Exclusive);
    for (const CutoffSlider& row : CutoffSliders)
        ((*_DICOMCutoffPanel).*row.slider)->SetValueWithoutNotify(row.usual);
}

void DICOMToolsUIListeners::SetCutoutType(CutoutType mode) {
    (mode == CutoutType::Exclusive ? _CutoffExclusiveToggle : _CutoffInclusiveToggle)->_Toggle->SetIsOn(true);
}
