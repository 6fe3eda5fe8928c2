#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/DICOMToolsManager.h"
#include "dicom_ui/DICOMAnnotationPanel.h"
#include "dicom_ui/DICOMToolsPanel.h"
#include "engine/ui/Toggle.h"
#include "ui/widgets/ColorChoices.h"
#include "ui/windows/AdjustToolSettingsLayout.h"
#include "ui/windows/MenuToggleInfo.h"

#include <string>
#include <vector>

/// Fills the tools for the volume on the user's hand.
class DICOMHandToolsUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    using ToolType = Brantor::Tools::ToolType;

    /// There while the menu is pinned to that hand, too; one of both is open at a time.
    const Engine::Handle<Engine::Toggle>& MainPanelToggle() const { return _vrMainPanelToggle; }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// A window beside the list, for a tool that leaves something in the volume.
    struct Settings {
        ToolType tool;
        Engine::Handle<DICOMAnnotationPanel> window;
        Engine::Handle<MenuToggleInfo> shown;
        ColorChoices colors;
    };

    void CreateBar();
    void CreateList();
    void CreateFunction(const char* id, const char* icon, const char* label);
    void CreateSettings(ToolType tool, const Engine::Handle<PanelBase>& window, const std::string& function,
                        const std::string& title);
    void CreateBrushSize(const DICOMAnnotationPanel& window);
    void Show(ToolType tool);
    void EndTools();

    Engine::Handle<DICOMToolsPanel> _DICOMToolsPanel;
    Engine::Handle<Engine::Toggle> _vrMainPanelToggle, _ToolsToggle;
    std::vector<Settings> _settings;
    Engine::Handle<AdjustToolSettingsLayout> _brushSize;
};
