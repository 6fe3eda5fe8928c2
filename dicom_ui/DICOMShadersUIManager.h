/*
 * Declares the link between the shader window and DICOMShaderManager: the Create and Follow
 * methods run once from Begin, and the Show methods whenever the manager announces a change.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/DICOMShaderManager.h"
#include "dicom_ui/DICOMShadersPanel.h"
#include "ui/windows/MenuToggleInfo.h"

/// Fills the window that tells how the volume is drawn, and passes on what is set there.
class DICOMShadersUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<DICOMShadersUIManager> Instance();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateModes();
    Engine::Handle<MenuToggleInfo> CreateMode(const DICOMShadersPanel::Rect& place, const char* icon,
                                              VolumeRenderMode mode);
    void FollowSliders();
    void FollowManager();

    // The Show methods bring the window up to date without notifying its listeners.
    void ShowMode(VolumeRenderMode mode);
    void ShowDensity(float density);
    void ShowTissue();

    Engine::Handle<DICOMShadersPanel> _DICOMShadersPanel;
    // Null until CreateModes has run; ShowMode needs both.
    Engine::Handle<MenuToggleInfo> _DirectRenderingToggle, _IsosurfaceRenderingToggle;
};
