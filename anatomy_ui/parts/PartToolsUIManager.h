#pragma once

#include "anatomy_ui/parts/CadaverView.h"
#include "anatomy_ui/parts/ClinicalView.h"
#include "anatomy_ui/parts/DissectTool.h"
#include "anatomy_ui/parts/PartNames.h"
#include "core/scheduling/Manager.h"
#include "engine/ui/Label.h"
#include "interaction/parts/PartToolsManager.h"
#include "ui/windows/PartSelectableInfo.h"

#include <map>
#include <vector>

namespace Brantor::Anatomy {

/// Fills the window of the selected parts and lets it follow the selection.
class PartToolsUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<PartToolsUIManager> s_Instance();

    /// For what has just been selected. Of a subpart only the names are shown.
    void OpenPartToolsPanel(bool issubpartselected);
    /// Not while several parts can be selected.
    void ClosePartToolsPanel();
    /// Who asks for a part sees its window, also where others have opened it and it has found no place.
    void BringPartToolsPanel();

    Engine::Handle<::PartToolsPanel> PartToolsPanel() const { return _partToolsPanel; }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Tool;

    void CreateHandles();
    void CreateCloseButton();
    void CreateTools();
    Engine::Handle<PartToggleInfo> CreateTool(const Tool& tool);
    /// For names beside parts, and for parts that hands have pulled out.
    void CreateToolsVR();
    void CreateInformationToggles();
    void CreateNotesButton();
    void CreateDefinition();
    void FollowSelection();
    void FollowTools();
    void FollowReading();

    void SetSelectedText();
    void ShowWhatWasDoneToSelected();
    void SetMultiSelectionPartToolsPanel(bool isMultiSelection);
    void ShowTools(bool areShown);
    void SetDefinitionText();
    static void CloseViews();

    Engine::Handle<::PartToolsPanel> _partToolsPanel;
    PartNames _names;
    DissectTool _dissect;
    ClinicalView _clinicalNotes;
    CadaverView _cadaverImages;
    Engine::Handle<Engine::Label> _definitionText;
    Engine::Handle<PartToggleInfo> _isolate;
    std::map<PartTool, Engine::Handle<PartToggleInfo>> _tools;
    std::map<PartReading::Kind, Engine::Handle<PartToggleInfo>> _information;
    Engine::Handle<PartButtonInfo> _notes;
};

} // namespace Brantor::Anatomy
