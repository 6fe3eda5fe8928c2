/*
 * Declares the manager that fills the slicing and cutoff windows when it begins and then keeps
 * their controls in step with the culling tools.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom_ui/DICOMCutoffPanel.h"
#include "dicom_ui/DICOMSlicingPanel.h"
#include "ui/windows/MenuToggleInfo.h"

/// Fills the windows of the tools that cut the volume, and passes on what is set there.
class DICOMToolsUIListeners : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<DICOMToolsUIListeners> Instance();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    // Only named here; the source file defines it together with its table.
    struct SliceSlider;
    static const SliceSlider SliceSliders[];
    struct CutoffSlider;
    static const CutoffSlider CutoffSliders[];

    void SetupSlicing();
    void SetupCutoff();
    Engine::Handle<MenuToggleInfo> CreateMode(const DICOMCutoffPanel::Rect& place, const char* icon,
                                              CutoutType mode);
    void FollowManager();
    void ShowPlaneInUse(SlicingPlaneAngle angle);

    Engine::Handle<DICOMSlicingPanel> _DICOMSlicingPanel;
    Engine::Handle<DICOMCutoffPanel> _DICOMCutoffPanel;
    // Made by SetupCutoff; the handler that shows the manager's cutout type relies on both.
    Engine::Handle<MenuToggleInfo> _CutoffExclusiveToggle, _CutoffInclusiveToggle;
};
