#include "scenes/BesideScene.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/diagram/DiagramManager.h"
#include "interaction/diagram/tree/BodySeries.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/WebViewManager.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <type_traits>

using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace Brantor::Anatomy {

namespace {

class Steps {
public:
    template <class... Values>
    void Add(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        all.emplace_back(action.Key(), action.Named(values...));
    }
    std::vector<std::pair<int, NetValues>> all;
};

/// That which was open last, when none is.
std::string LastFunction(const AnatomyModule& module) {
    if (!module.Function().empty())
        return module.Function();
    switch (module.ModelMode()) {
    case ModelModes::Action:
        return "Actions";
    case ModelModes::Micro:
        return "Microscopic";
    case ModelModes::Diagram:
        return "Diagram";
    default:
        return module.CheckMode() == CheckModes::Regional      ? "Regional"
               : module.CheckMode() == CheckModes::Topographic ? "Topographic"
                                                               : "Systems";
    }
}

void AddFunction(Steps& steps, const AnatomyModule& module) {
    const std::string function = LastFunction(module);
    steps.Add(RoomActions::Mode, function, true);
    if (module.Function().empty())
        steps.Add(RoomActions::Mode, function, false);
    if (RegionalManager::Instance()->IsMergeOn())
        steps.Add(RoomActions::Merge, true);
    if (Topographic::Instance()->_LinesIsOn())
        steps.Add(RoomActions::TopographicLines, true);
    steps.Add(RoomActions::Outline, SystemsManager::Instance()->_SkinOutlineIsOn());
}

/// Those that were switched off under the lock.
void AddHiddenSystems(Steps& steps) {
    for (const auto& [id, system] : AnatomyDataManager::Instance()->_systemStates) {
        if (!system._Object->IsSwitchedOn())
            steps.Add(RoomActions::System.WithSubKey(SystemsManager::NumberOf(id)), id, false, true);
    }
}

/// Those of labels, which are hidden only until they are spawned again.
void AddHiddenParts(Steps& steps) {
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    for (const std::string& id : body->ShownParts()) {
        const Handle<PartState> part = body->GetPartState(id);
        const Handle<SceneObject> object = part->ShownObject();
        if (object && !object->IsSwitchedOn() && !part->_PartStateData()->_IsHidden)
            steps.Add(RoomActions::HidePart, id);
    }
}

/// The scene's parts tell the level as long as there are muscles among them.
void AddMuscleLevel(Steps& steps, const SceneXML& scene) {
    constexpr int Highest = 3;
    const auto isMuscle = [](const PartStateData& part) { return part._Id.starts_with("N03"); };
    if (std::ranges::any_of(scene._PartStateData, isMuscle))
        return;
    for (int level = Highest; level > 0; --level)
        steps.Add(RoomActions::MuscleLevel, "-", {});
    for (int level = 0; level < scene._MuscleLevel; ++level)
        steps.Add(RoomActions::MuscleLevel, "+", {});
}

void AddDiagram(Steps& steps) {
    const Handle<DiagramManager> diagram = DiagramManager::s_Instance();
    for (const Diagram::Series& series : diagram->Tree().series) {
        for (const Diagram::Data& node : series.dataList) {
            if (node.expend)
                steps.Add(RoomActions::DiagramExpand, Diagram::NameOf(node), node.id);
        }
    }
    if (const Diagram::Data* item = diagram->ShownItem())
        steps.Add(RoomActions::DiagramSelect, Diagram::NameOf(*item), item->id);
}

void AddAction(Steps& steps) {
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    steps.Add(RoomActions::LoopAnimation, actions->IsLooping());
    steps.Add(RoomActions::PlayAnimation, !actions->IsPaused(), actions->PlayedSeconds());
}

void AddReading(Steps& steps) {
    const Handle<PartReading> reading = PartToolsManager::s_Reading();
    if (reading->Open() == PartReading::Kind::Clinical) {
        steps.Add(RoomActions::ClinicalList, true);
        const auto& notes = reading->clinical.Notes();
        for (std::size_t note = 0; note < notes.size(); ++note) {
            if (notes[note].isUnfolded)
                steps.Add(RoomActions::ClinicalNote, Clinical::PlaceInRoom(note));
        }
    } else if (reading->Open() == PartReading::Kind::Cadaver) {
        steps.Add(RoomActions::CadaverList, true);
    }
    for (const std::string& photograph : reading->cadaverImages.ShownIds())
        steps.Add(RoomActions::CadaverImage, true, photograph, {});
}

void AddSelection(Steps& steps) {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    const bool areSeveral = SelectionController::s_MultiSelectionEnabled();
    steps.Add(RoomActions::MultiSelect, areSeveral);
    if (areSeveral) {
        for (const std::string& id : selection->_SelectedPartsIds())
            steps.Add(RoomActions::Select, id, true);
        for (const auto& [id, isPointedOut] : selection->list.Parts()) {
            if (isPointedOut)
                steps.Add(RoomActions::MultiSelectSelection, id, true, true);
        }
    } else if (!selection->_SelectedPartId().empty()) {
        steps.Add(RoomActions::Select, selection->_SelectedPartId(), {});
    }
    if (const std::string& region = FeatureMapSelection::Instance()->_SelectedSubfeatureId(); !region.empty())
        steps.Add(RoomActions::MapSelect, region);
    AddReading(steps);
}

void AddTools(Steps& steps, const SceneXML& scene) {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    if (const auto explode = tools->Find<Tools::Explode>();
        explode && scene._ModelMode == ModelModes::Model) {
        steps.Add(RoomActions::ExplodeLevel, explode->_currentExplodeValue());
        if (explode->ExplodeEnabled())
            steps.Add(RoomActions::Explode, true);
    }
    std::vector<ToolsIds> shown(std::begin(MarkingTools), std::end(MarkingTools));
    shown.push_back(ToolsIds::ScreenNotes);
    for (const ToolsIds tool : shown) {
        if (!tools->IsToolShown(tool))
            steps.Add(RoomActions::ToolShown, false, int(tool));
    }
    if (!tools->IsToolShown(ToolsIds::Paint))
        steps.Add(RoomActions::PaintShown, false);
    if (const auto web = WebViewManager::Instance(); web && web->IsOpen()) {
        steps.Add(RoomActions::WebOpen, true);
        if (!web->Address().empty())
            steps.Add(RoomActions::WebAddress, web->Address());
    }
    std::ranges::move(tools->BesideScene(), std::back_inserter(steps.all));
}

} // namespace

std::vector<std::pair<int, NetValues>> ActionsBesideScene(const SceneXML& scene) {
    Steps steps;
    AddFunction(steps, *AnatomyModule::Instance());
    AddHiddenSystems(steps);
    AddMuscleLevel(steps, scene);
    AddHiddenParts(steps);
    if (scene._ModelMode == ModelModes::Diagram)
        AddDiagram(steps);
    else if (scene._ModelMode == ModelModes::Action)
        AddAction(steps);
    else if (scene._ModelMode == ModelModes::Micro && MicroscopicManager::Instance()->IsDissected())
        steps.Add(RoomActions::MicroDissect, true);
    AddTools(steps, scene);
    AddSelection(steps);
    if (const auto zoom = ZoomController::Current())
        steps.Add(RoomActions::Zoom, zoom->ZoomVelocity(), zoom->Way());
    return std::move(steps.all);
}

} // namespace Brantor::Anatomy
