/*
 * Describes what is switched on, hidden, selected or open around a scene as a list of keyed steps,
 * and brings such a state about again. ActionsBesideScene asks the managers and gathers the steps
 * in the order in which they are to be replayed. FollowBesideScene compares a wanted list with the
 * present one through Difference, which takes back what is too much by Opposite and adds what is
 * lacking, and hands each step to NetworkManager. LastFunction stands apart and names the function
 * in use from the modes of the module.
 */
#include "scenes/BesideScene.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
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
#include <cmath>
#include <iterator>
#include <optional>
#include <string>
#include <type_traits>

using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace Brantor::Anatomy {

namespace {

class Steps {
public:
    // std::type_identity_t keeps the values out of the deduction, so the action alone fixes their
    // types and callers can pass {} or a literal that converts.
    template <class... Values>
    void Add(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        all.emplace_back(action.Key(), action.Named(values...));
    }
    std::vector<std::pair<int, NetValues>> all;
};

void AddSwitches(Steps& steps) {
    // Merge and lines give a step just when they are on; if one is on here and missing in the
    // wanted list, Opposite switches it off. The outline is listed with its value either way,
    // since Opposite knows no way back for it.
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
        // A part whose own state already says that it is hidden is left out; this is for objects
        // that are switched off without it.
        if (object && !object->IsSwitchedOn() && !part->_PartStateData()->_IsHidden)
            steps.Add(RoomActions::HidePart, id);
    }
}

/// It stays unfolded while something else is shown.
void AddTree(Steps& steps) {
    for (const Diagram::Series& series : DiagramManager::s_Instance()->Tree().series) {
        for (const Diagram::Data& node : series.dataList) {
            if (node.expend)
                steps.Add(RoomActions::DiagramExpand, Diagram::NameOf(node), node.id);
        }
    }
}

void AddShownItem(Steps& steps) {
    if (const Diagram::Data* item = DiagramManager::s_Instance()->ShownItem())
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
        // The list opens before its notes unfold, as the steps are replayed in this order.
        steps.Add(RoomActions::ClinicalList, true);
        const auto& notes = reading->clinical.Notes();
        for (std::size_t note = 0; note < notes.size(); ++note) {
            if (notes[note].isUnfolded)
                steps.Add(RoomActions::ClinicalNote, Clinical::PlaceInRoom(note));
        }
    } else if (reading->Open() == PartReading::Kind::Cadaver) {
        steps.Add(RoomActions::CadaverList, true);
    }
    // Not tied to the list above: photographs that are shown get their steps whichever reading is
    // open, or none.
    for (const std::string& photograph : reading->cadaverImages.ShownIds())
        steps.Add(RoomActions::CadaverImage, true, photograph, {});
}

void AddSelection(Steps& steps) {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    const bool areSeveral = SelectionController::s_MultiSelectionEnabled();
    // Goes first, because it decides how the selection after it is meant: several parts with a
    // status each, or a single one.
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

void AddTools(Steps& steps) {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    if (const auto explode = tools->Find<Tools::Explode>();
        explode && AnatomyModule::Instance()->ModelMode() == ModelModes::Model) {
        // The level is noted even while the tool is off; the second step needs the tool to be on
        // and a view from before it.
        steps.Add(RoomActions::ExplodeLevel, explode->_currentExplodeValue());
        if (const auto& before = explode->SeenBefore(); explode->ExplodeEnabled() && before)
            steps.Add(RoomActions::Explode, true, before->middle, before->size, before->reach, before->parts);
    }
    std::vector<ToolsIds> shown(std::begin(MarkingTools), std::end(MarkingTools));
    shown.push_back(ToolsIds::ScreenNotes);
    for (const ToolsIds tool : shown) {
        // Being shown is the normal case and gives no step, so a hidden tool that the other list
        // lacks is shown again by Opposite.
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

using Step = StepsBeside::value_type;

// A receiver's keys lie together in one block, so the whole-number division drops the sub-key and
// leaves the receiver.
int ReceiverOf(const Step& step) { return step.first / AllStateactions::KeysPerReceiver; }

/// Actions go on by themselves, and each begins when it has loaded.
bool ArePlayedAlike(const NetValues& one, const NetValues& other) {
    const auto isPlaying = [](const NetValues& values) {
        const auto* status = AllStateactions::Find<bool>(values, "Status");
        return status && *status;
    };
    const auto* seconds = AllStateactions::Find<float>(one, "Time");
    const auto* others = AllStateactions::Find<float>(other, "Time");
    // If either time is missing they count as 0 apart, and the status alone decides.
    const float apart = seconds && others ? std::abs(*seconds - *others) : 0;
    // While both play, 10.0 and 11.5 seconds count as the same, since loading delays one of them;
    // while both are paused, 10.0 and 10.1 already differ.
    return isPlaying(one) == isPlaying(other) && apart < (isPlaying(one) ? 2.0f : 0.05f);
}

bool IsSame(const Step& one, const Step& other) {
    if (one.first != other.first)
        return false;
    if (ReceiverOf(one) == AllStateactions::SetPauseAnimation)
        return ArePlayedAlike(one.second, other.second);
    // An item's name depends on the language, so where both steps have an id, "item" is ignored
    // and two users with different languages still agree.
    const bool hasId =
        one.second.contains("id") && other.second.contains("id"); // beside a name in one language
    // Goes through the values of the first step alone: one that the second lacks makes them
    // differ, while extra ones in the second don't matter. "Order" isn't compared at all.
    return std::ranges::all_of(one.second, [&](const auto& value) {
        const auto found = other.second.find(value.first);
        return value.first == "Order" || (hasId && value.first == "item") ||
               (found != other.second.end() && found->second == value.second);
    });
}

bool IsIn(const StepsBeside& steps, const Step& step) {
    return std::ranges::any_of(steps, [&](const Step& other) { return IsSame(step, other); });
}

template <class... Values>
Step StepOf(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
    return {action.Key(), action.Named(values...)};
}

/// What leads back from where it has led.
std::optional<Step> Opposite(const Step& step) {
    // The value that says whether something is on.
    static constexpr struct {
        AllStateactions::Receiver receiver;
        const char* status;
    } Switches[] = {
        {AllStateactions::SetMerge, "RegionalMerge"},
        {AllStateactions::SetTopographicLines, "Status"},
        {AllStateactions::SetSystem, "Value"},
        {AllStateactions::SetMicroDissect, "Status"},
        {AllStateactions::SetExplode, "status"},
        {AllStateactions::SetToolsHide, "status"},
        {AllStateactions::SetPaintActive, "Status"},
        {AllStateactions::SetWebViewer, "status"},
        {AllStateactions::SetToggleClinicalList, "Status"},
        {AllStateactions::SetToggleCadaverList, "Status"},
        {AllStateactions::SetToggleCadaver, "Status"},
        {AllStateactions::SetMultiSelectSelection, "Status"},
    };
    const auto textOf = [&](const char* name) {
        const auto* text = AllStateactions::Find<std::string>(step.second, name);
        return text ? *text : "";
    };
    const int receiver = ReceiverOf(step);
    // This step is a toggle with no status, so the same step once more leads back.
    if (receiver == AllStateactions::SetToggleClinical)
        return step;
    if (receiver == AllStateactions::SetHideSelected)
        return StepOf(RoomActions::HideSelected, false, textOf("PartID"));
    if (receiver == AllStateactions::SetSelect)
        return StepOf(RoomActions::Deselect, textOf("SelectItem"));
    if (receiver == AllStateactions::SetMapSelect)
        return StepOf(RoomActions::MapDeselect, textOf("MapID"));
    const auto* found =
        std::ranges::find(Switches, receiver, [](const auto& entry) { return int(entry.receiver); });
    // No way back is known for steps such as the outline, the zoom or the explode level. They
    // carry a value, and the wanted list's own step sets the new one.
    if (found == std::end(Switches))
        return std::nullopt;
    Step back = step;
    const auto* isOn = AllStateactions::Find<bool>(step.second, found->status);
    // A merge of true becomes false, and a tool's false becomes true. A missing status counts as
    // off and so turns into true.
    back.second[found->status] = !(isOn && *isOn);
    return back;
}

/// From here to there.
StepsBeside Difference(const StepsBeside& here, const StepsBeside& there) {
    StepsBeside steps;
    // Runs backwards, so that what was done last is taken back first. With A, B, C here and A, D
    // there, the result is the opposite of C, the opposite of B, then D; A is in both and gives
    // nothing.
    for (auto step = here.rbegin(); step != here.rend(); ++step) {
        if (const std::optional<Step> back = IsIn(there, *step) ? std::nullopt : Opposite(*step))
            steps.push_back(*back);
    }
    std::ranges::copy_if(there, std::back_inserter(steps),
                         [&](const Step& step) { return !IsIn(here, step); });
    // Comes last, so that it drops outdated steps of both kinds, those that lead back and those
    // that lead on.
    std::erase_if(steps, [](const Step& step) {
        return NetworkManager::Instance()->IsOutdated(step.first, step.second);
    });
    return steps;
}

} // namespace

StepsBeside ActionsBesideScene() {
    const ModelModes mode = AnatomyModule::Instance()->ModelMode();
    Steps steps;
    AddSwitches(steps);
    AddHiddenSystems(steps);
    AddHiddenParts(steps);
    AddTree(steps);
    // The diagram's item, the animation and the dissection exist in one mode each, so the mode
    // decides which of them is asked for.
    if (mode == ModelModes::Diagram)
        AddShownItem(steps);
    else if (mode == ModelModes::Action)
        AddAction(steps);
    else if (mode == ModelModes::Micro && MicroscopicManager::Instance()->IsDissected())
        steps.Add(RoomActions::MicroDissect, true);
    // Tools come before the selection, and Difference, which goes backwards, therefore takes back
    // the selection before the tools.
    AddTools(steps);
    AddSelection(steps);
    if (const auto zoom = ZoomController::Current())
        steps.Add(RoomActions::Zoom, zoom->ZoomVelocity(), zoom->Way(), {});
    return std::move(steps.all);
}

void FollowBesideScene(const StepsBeside& there) {
    constexpr int MostRounds = 3; // one step may bring something else, or take it away
    for (int round = 0; round < MostRounds; ++round) {
        // The present state is read anew in each round, so effects of the round before are seen.
        // Once nothing differs, the remaining rounds have no steps; the limit ends the loop where
        // the two states never become equal.
        for (const auto& [key, values] : Difference(ActionsBesideScene(), there)) {
            const Handle<ZoomController> zoom = ZoomController::Current();
            if (key == RoomActions::Zoom.Key() && zoom)
                zoom->ForgetWay(); // the camera is where it shall be
            NetworkManager::Instance()->MirrorStep(key, values);
        }
    }
}

std::string LastFunction() {
    const AnatomyModule& module = *AnatomyModule::Instance();
    // A function that the module names itself wins; the modes are a fallback for when it is empty.
    if (!module.Function().empty())
        return module.Function();
    switch (module.ModelMode()) {
    case ModelModes::Action:
        return "Actions";
    case ModelModes::Micro:
        return "Microscopic";
    case ModelModes::Diagram:
        return "Diagram";
    case ModelModes::None:
        return "";
    default:
        // Reached when a model is shown in a mode without a case above; any check mode but the two
        // named ones counts as "Systems".
        return module.CheckMode() == CheckModes::Regional      ? "Regional"
               : module.CheckMode() == CheckModes::Topographic ? "Topographic"
                                                               : "Systems";
    }
}

} // namespace Brantor::Anatomy
