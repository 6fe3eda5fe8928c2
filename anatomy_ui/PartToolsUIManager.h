#pragma once

#include "anatomy_ui/CadaverImages.h"
#include "anatomy_ui/Clinical.h"
#include "anatomy_ui/DissectTool.h"
#include "anatomy_ui/PartNames.h"
#include "core/scheduling/Manager.h"
#include "engine/ui/Label.h"
#include "ui/windows/PartSelectableInfo.h"

#include <functional>
#include <string>
#include <vector>

class PartToolsPanel;

namespace Brantor::Anatomy {

/// Fills the window of the selected parts and lets it follow the selection.
class PartToolsUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<PartToolsUIManager> s_Instance();

    // What there is to read about the selected part.
    CadaverImages cadaverImages;
    Clinical clinicalNotes;

    /// For what has just been selected. Of a subpart only the names are shown.
    void OpenPartToolsPanel(bool issubpartselected);
    /// Not while several parts can be selected.
    void ClosePartToolsPanel();
    void ResetAllTools();
    void Paint();

    Engine::Handle<::PartToolsPanel> PartToolsPanel() const { return _partToolsPanel; }
    /// One more view for reading, which comes back after others while it is wanted.
    void AddView(std::string label, Engine::Handle<Engine::SceneObject> view, std::function<bool()> isWanted);
    /// After one of the views for reading has been opened: the others are hidden.
    void UpdatePartToolsUIOnOpen(const std::string& label);
    /// After one has been closed.
    void UpdatePartToolsUIOnClose();
    /// As high as what can be read there.
    void AdjustReadingArea();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Tool;
    /// A view for reading, and the toggle that opens it.
    struct PartToolInfo {
        std::string _Label;
        Engine::Handle<PartToggleInfo> _Toggle; // or else `isWanted` decides
        Engine::Handle<Engine::SceneObject> _ScrollView;
        std::function<bool()> isWanted{};
    };

    void CreateCloseButton();
    void CreateTools();
    Engine::Handle<PartToggleInfo> CreateTool(const Tool& tool);
    void CreateInformationToggles();
    void CreateNotesButton();
    void CreateCadaverScreen();
    void CreateDefinition();
    void FollowSelection();
    void FollowRoom();

    void SetSelectedText();
    void ShowWhatWasDoneToSelected();
    void PartToolsCheckSelection();
    void SetMultiSelectionPartToolsPanel(bool isMultiSelection);
    void SetDefinitionText();
    void ShowDefinition(bool isShown);
    void LeaveCadaverScreen();
    void EndFadingOthers();
    void CheckCadaverImages();
    void CloseViews();
    static bool IsChosen(const PartToolInfo& view);
    void Keep(UIInfoBase& element) { _ColoredElements.push_back(element); }

    Engine::Handle<::PartToolsPanel> _partToolsPanel;
    PartNames _names;
    DissectTool _dissect;
    Engine::Handle<Engine::Label> _definitionText;
    Engine::Handle<PartToggleInfo> _hide, _isolate, _fade, _fadeOther, _cadaver, _clinical, _definition;
    Engine::Handle<PartButtonInfo> _notes;
    std::vector<PartToolInfo> _partToolsUIList;
    std::vector<Engine::Handle<UIInfoBase>> _ColoredElements;
};

} // namespace Brantor::Anatomy
