/*
 * Turns what this program shows into named values for the room, and such values back into a
 * workspace. Now gathers the state, WithoutChangedParts packs it with the untouched parts as runs
 * of ids, and ChangedParts gives the remaining parts, which travel apart. At the other end
 * ReadWithoutChangedParts checks and rebuilds it and leaves in missing how many changed parts are
 * still to come, until AddChangedParts puts them in. Writing and reading share VisitMembers and
 * the helpers for runs and looks, so a change to a name or to the form of an id concerns both
 * directions.
 */
#include "scenes/RoomWorkspace.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/Log.h"
#include "interaction/camera/ModelView.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/AllStateactions.h"
#include "scenes/BesideScene.h"
#include "scenes/PartDataCons.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "scenes/Workspace.h"
#include "tools/ScreenNoteManager.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <set>
#include <type_traits>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// Four characters of group and five digits: "ABCD00012" is number 12 of the group "ABCD".
constexpr std::size_t GroupLength = 4, IdLength = 9; // of a part's id; a number follows its group

/// As what a member of a workspace travels.
template <class T> struct CarriedAs {
    using Type = std::conditional_t<std::is_enum_v<T>, std::int32_t, T>;
};
// A Flat member is looked up as the type within it, an enum as a 32-bit integer.
// ReadWithoutChangedParts turns what it finds back with Member(*value).
template <class T> struct CarriedAs<Flat<T>> {
    using Type = T;
};

// One list for both directions: the writer stores each member under its name and the reader looks
// for the same name. A reader that doesn't find one of them refuses the whole workspace, so a new
// entry here makes it refuse values from a program without that entry.
template <class Workspace, class Visit> void VisitMembers(Workspace& workspace, Visit visit) {
    visit("Function", workspace.function);
    visit("FunctionOpen", workspace.isFunctionOpen);
    visit("MuscleLevel", workspace.muscleLevel);
    auto& scene = workspace.scene;
    visit("isVR", scene._IsVR);
    visit("ScreenNoteData", scene._ScreenNoteData);
    visit("FeatureMapInfos", scene._FeatureMapInfos);
    visit("LineData", scene._LineData);
    visit("ToolArtifacts", scene._ToolArtifacts);
    visit("ToolArtifactsGroups", scene._ToolArtifactGroups);
    visit("ModelHolderValues", scene._ModelHolderValues);
    visit("MicroHolderValues", scene._MicroHolderValues);
    visit("ActionHolderValues", scene._ActionHolderValues);
    visit("ModelMode", scene._ModelMode);
    visit("ModelCameraPosition", scene._ModelCameraPosition);
    visit("ActionCameraPosition", scene._ActionCameraPosition);
    visit("MicroCameraPosition", scene._MicroCameraPosition);
    visit("ActionId", scene._ActionId);
    visit("MicroId", scene._MicroId);
    visit("MicroDissected", scene._IsMicroDissected);
    visit("DissolveSceneState", scene._Dissolve);
    visit("DissolveSceneStateVR", scene._DissolveVR);
    visit("ToolsUISceneElements", scene._ToolsUISceneElements);
    visit("Gender", scene._Gender);
    visit("CutParts", scene._CutParts);
}

// Decides which way a part travels. Of an unchanged one only the id is sent, so a difference that
// isn't tested here is lost on the way.
bool IsChanged(const PartStateData& part) {
    return part._IsHidden || part._IsFaded || part._IsFeatureMap || !part._isAtStartingPosition ||
           part._LocalRotation != Vector3(0) || !part._toolArtifacts.empty();
}

// Gives -1 for an id that isn't nine characters long or has no number right behind its group.
// KnownIdsOf relies on this to refuse such a start.
int NumberOf(const std::string& id) {
    int number = -1;
    if (id.size() == IdLength)
        std::from_chars(id.data() + GroupLength, id.data() + IdLength, number);
    return number;
}

// Fills up with zeros to five digits: "ABCD00009" with 10 gives "ABCD00010". The min keeps the
// count of zeros from wrapping around when a number has more than five digits.
std::string IdWith(const std::string& first, int number) {
    const std::string digits = std::to_string(number);
    return first.substr(0, GroupLength) +
           std::string(IdLength - GroupLength - std::min(digits.size(), IdLength - GroupLength), '0') +
           digits;
}

// Joins only ids that stand next to each other in the list, so their order is kept. Numbers 1, 2,
// 3 and 7 of a group become a run from 1 with offset 2 and a run from 7 with offset 0. Ids out of
// order or repeated just make more runs.
std::vector<PartDataCons> RunsOf(const std::vector<std::string>& ids) {
    std::vector<PartDataCons> runs;
    for (const std::string& id : ids) {
        if (!runs.empty() &&
            id == IdWith(runs.back().StartC, NumberOf(runs.back().StartC) + runs.back().offset + 1))
            ++runs.back().offset;
        else
            runs.push_back({id});
    }
    return runs;
}

/// Each once, and only those that the body has. None for what no host would send.
std::optional<std::vector<std::string>> KnownIdsOf(const std::vector<PartDataCons>& runs) {
    // As far as five digits reach. It also keeps first + offset well within an int.
    constexpr int LargestOffset = 99'999;
    constexpr std::size_t MostIds = 100'000; // with those of newer content
    const auto& known = AnatomyDataManager::Instance()->_partInfos;
    std::vector<std::string> ids;
    std::set<std::string> seen;
    std::size_t count = 0;
    for (const PartDataCons& run : runs) {
        const int first = NumberOf(run.StartC);
        if (first < 0 || run.offset < 0 || run.offset > LargestOffset)
            return std::nullopt;
        // Counts each id that a run names, also unknown and repeated ones, and does so before the
        // loop. Thus a few short runs can't cause endless work, which a limit on the result alone
        // wouldn't prevent.
        count += std::size_t(run.offset) + 1;
        if (count > MostIds)
            return std::nullopt;
        for (int number = first; number <= first + run.offset; ++number) {
            std::string id = IdWith(run.StartC, number);
            // Ids that this body lacks are passed over without refusing the rest. A repeated one
            // keeps its first place.
            if (known.contains(id) && seen.insert(id).second)
                ids.push_back(std::move(id));
        }
    }
    return ids;
}

// Rebuilds a part of which only the id has come. What isn't set here keeps the defaults of
// PartStateData, so those have to agree with what IsChanged takes for untouched.
PartStateData Untouched(const std::string& id) {
    PartStateData part;
    part._Id = id;
    part._LocalPositon = {10000, 0, 0}; // it has none of its own
    part._isAtStartingPosition = true;
    return part;
}

/// Now.
template <class Scene> auto& LookedAtIn(Scene& scene) { return std::get<2>(ViewIn(scene, scene._ModelMode)); }

// Numbers the looks from 0, as "Look0" and "Look0Parts". The parts are written even when there are
// none, because ReadLookedAt finds the end of the list by the first missing "Parts".
void AddLookedAt(NetValues& values, const std::string& name, const LookedAt& lookedAt) {
    for (std::size_t i = 0; i < lookedAt.looks.size(); ++i) {
        const std::string look = name + std::to_string(i);
        if (const std::optional<ShownThing>& thing = lookedAt.looks[i].thing)
            values[look] = *thing;
        values[look + "Parts"] = RunsOf(lookedAt.looks[i].parts);
    }
}

// With "Look0Parts" and "Look1Parts" but no "Look2Parts", two looks come out. A list of parts that
// KnownIdsOf refuses ends it as well, and the looks before it stay.
LookedAt ReadLookedAt(const NetValues& values, const std::string& name) {
    LookedAt lookedAt;
    while (lookedAt.looks.size() < LookOrder::Most) {
        const std::string look = name + std::to_string(lookedAt.looks.size());
        const auto runs = AllStateactions::Find<std::vector<PartDataCons>>(values, look + "Parts");
        const std::optional<std::vector<std::string>> parts = runs ? KnownIdsOf(*runs) : std::nullopt;
        if (!parts)
            break;
        const std::optional<ShownThing> thing = AllStateactions::Find<ShownThing>(values, look);
        // An unsound thing is dropped alone; its look stays with its parts, so that the later ones
        // keep their places.
        lookedAt.looks.push_back({thing && thing->IsSound() ? thing : std::nullopt, *parts});
    }
    return lookedAt;
}

} // namespace

RoomWorkspace RoomWorkspace::Now() {
    RoomWorkspace now;
    now.scene = Workspace::Capture(Workspace::Parts::AlsoHidden);
    if (const auto& tools = WorkSpaceSceneManager::Instance()->GetToolsForScene)
        now.scene._ToolsUISceneElements = tools();
    if (const auto notes = Tools::ScreenNoteManager::Instance())
        now.scene._ScreenNoteData = notes->NotesForRoom();
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    // This still names a function after the menu has closed, so whether one is open has to travel
    // by itself.
    now.function = LastFunction();
    now.isFunctionOpen = !module->Function().empty();
    now.leftOut = SystemsManager::Instance()->LeftOut();
    now.muscleLevel = SystemsManager::Instance()->MuscleLevel();
    now.beforeSwitch = RegionalManager::Instance()->SeenBeforeSwitch();
    // Parts from before the regions are only kept for this function; with another one
    // beforeRegions stays empty and its values aren't sent.
    if (module->Function() == "Topographic")
        now.beforeRegions = Topographic::Instance()->KeptParts();
    const Handle<ModelView> view = ModelView::Instance();
    const Handle<IsolateController> isolation = PartToolsManager::s_IsolateController();
    // Besides what is isolated now, this takes the model, camera and look from before, so that the
    // others can leave the isolation to the same view.
    if (isolation->IsIsolating())
        now.isolation = {isolation->Isolated(), isolation->Hidden(), view->HolderBeforeSingleParts(),
                         view->CameraBeforeSingleParts(), view->LookedAtBeforeSingleParts()};
    return now;
}

// Uses the same test as WithoutChangedParts, so each part of the scene goes exactly one of the two
// ways.
std::vector<PartStateData> RoomWorkspace::ChangedParts() const {
    std::vector<PartStateData> changed;
    std::ranges::copy_if(scene._PartStateData, std::back_inserter(changed), IsChanged);
    return changed;
}

NetValues RoomWorkspace::WithoutChangedParts() const {
    Ids untouched;
    for (const PartStateData& part : scene._PartStateData) {
        if (!IsChanged(part))
            untouched.push_back(part._Id);
    }
    // Tells the receiver how many parts to wait for: of 2000 parts with 1990 untouched, 10 come by
    // themselves.
    NetValues values{{"ChangedPartsCount", std::int32_t(scene._PartStateData.size() - untouched.size())},
                     {"ConsParts", RunsOf(untouched)}};
    VisitMembers(*this, [&values](const char* name, const auto& member) { values[name] = member; });
    values["NoteNames"] = Tools::NamesOf(scene._ScreenNoteData);
    values["NoteSpots"] = Tools::SpotsOf(scene._ScreenNoteData);
    values["LooseNotes"] = Tools::LooseOf(scene._ScreenNoteData);
    values["FadedOthers"] = RunsOf(scene._FadedOthers);
    values["StandingOut"] = RunsOf(scene._StandingOut);
    values["LeftOut"] = RunsOf(leftOut);
    values["BeforeSwitch"] = RunsOf(beforeSwitch);
    // Left out when there is nothing to go back to. The reader takes "FormerParts" together with
    // "FormerMuscleLevel" as the sign that there is.
    if (beforeRegions) {
        values["FormerParts"] = RunsOf(beforeRegions->parts);
        values["FormerHiddenParts"] = RunsOf(beforeRegions->hidden);
        values["FormerMuscleLevel"] = std::int32_t(beforeRegions->muscleLevel);
    }
    values["PulledParts"] = scene._PulledParts;
    if (scene._ActionPausedAt)
        values["ActionPausedAt"] = *scene._ActionPausedAt;
    // No look at all and an empty one are written alike, with no values, and are both read as an
    // empty one.
    AddLookedAt(values, "Look", LookedAtIn(scene).value_or(LookedAt()));
    if (isolation) {
        values["Isolated"] = RunsOf(isolation->parts);
        values["HiddenOthers"] = RunsOf(isolation->hidden);
        values["FormerHolderValues"] = isolation->model;
        values["FormerCameraPosition"] = isolation->camera;
        AddLookedAt(values, "FormerLook", isolation->lookedAt.value_or(LookedAt()));
    }
    return values;
}

// Works in three steps: the members that must be there, then the check of the scene as a document,
// and last what is set on the checked scene. Only missing or senseless basics refuse the whole;
// most later values fall back to empty.
Result<RoomWorkspace> RoomWorkspace::ReadWithoutChangedParts(const NetValues& values) {
    RoomWorkspace there;
    bool isWhole = true;
    VisitMembers(there, [&](const char* name, auto& member) {
        using Member = std::remove_cvref_t<decltype(member)>;
        if (const auto value = AllStateactions::Find<typename CarriedAs<Member>::Type>(values, name))
            member = Member(*value);
        else
            isWhole = false;
    });
    // Too many of them are cut off with a warning, which is no reason to refuse the scene.
    if (Shorten(there.scene))
        Log::Warning("The room sent more notes, marks or lines than can be shown");
    // Gives nothing both for a missing list and for one that KnownIdsOf refuses. For "ConsParts"
    // that refuses the workspace, while the other lists become empty.
    const auto readIds = [&](const char* name) -> std::optional<Ids> {
        const auto runs = AllStateactions::Find<std::vector<PartDataCons>>(values, name);
        return runs ? KnownIdsOf(*runs) : std::nullopt;
    };
    const auto* count = AllStateactions::Find<std::int32_t>(values, "ChangedPartsCount");
    const std::optional<Ids> untouched = readIds("ConsParts");
    if (!isWhole || !count || *count < 0 || !untouched)
        return Error("values are missing or make no sense");
    // Set before the check, while the values further down are set on the scene that comes out of
    // it.
    if (const auto* seconds = AllStateactions::Find<float>(values, "ActionPausedAt"))
        there.scene._ActionPausedAt = *seconds;
    const Result<SceneXML> sound = ReadScene(ToSceneDocument(there.scene)); // as strict as with a file
    if (!sound)
        return Error(sound.Why());
    // This replaces the whole scene. Spots, names, parts and ids have to be set after it, or
    // whatever the document doesn't carry would be lost.
    there.scene = *sound;
    if (const auto* spots = AllStateactions::Find<std::vector<Vector3>>(values, "NoteSpots"))
        Tools::SetSpots(there.scene._ScreenNoteData, *spots);
    const auto* noteNames = AllStateactions::Find<std::string>(values, "NoteNames");
    Tools::SetNames(there.scene._ScreenNoteData, noteNames ? *noteNames : "");
    if (const auto* loose = AllStateactions::Find<std::string>(values, "LooseNotes"))
        Tools::SetLoose(there.scene._ScreenNoteData, *loose);
    if (const auto* pulled = AllStateactions::Find<std::string>(values, "PulledParts"))
        there.scene._PulledParts = *pulled;
    for (const std::string& id : *untouched)
        there.scene._PartStateData.push_back(Untouched(id));
    // No more can be missing than the body has parts: with 3000 known, a count of 50000 becomes
    // 3000. Otherwise AwaitParts would sit out its whole silence for parts that don't exist.
    there.missing = std::min(std::size_t(*count), AnatomyDataManager::Instance()->_partInfos.Size());
    there.scene._FadedOthers = readIds("FadedOthers").value_or(Ids());
    there.scene._StandingOut = readIds("StandingOut").value_or(Ids());
    there.leftOut = readIds("LeftOut").value_or(Ids());
    there.beforeSwitch = readIds("BeforeSwitch").value_or(Ids());
    const auto* formerLevel = AllStateactions::Find<std::int32_t>(values, "FormerMuscleLevel");
    // Needs both the parts and the level; hidden parts that are missing count as none.
    if (std::optional<Ids> parts = readIds("FormerParts"); parts && formerLevel)
        there.beforeRegions = {std::move(*parts), readIds("FormerHiddenParts").value_or(Ids()), *formerLevel};
    LookedAtIn(there.scene) = ReadLookedAt(values, "Look");
    // An empty list means that nothing is isolated, also when all its ids are unknown here. The
    // other values of the isolation are then ignored.
    if (Ids isolated = readIds("Isolated").value_or(Ids()); !isolated.empty()) {
        const auto model =
            AllStateactions::Find<ModelHolderNonVRTransformValues>(values, "FormerHolderValues");
        const auto* camera = AllStateactions::Find<Vector3>(values, "FormerCameraPosition");
        there.isolation = {std::move(isolated), readIds("HiddenOthers").value_or(Ids()),
                           model.value_or(ModelHolderNonVRTransformValues()), camera ? *camera : Vector3(0),
                           ReadLookedAt(values, "FormerLook")};
    }
    return there;
}

// Puts them behind the untouched ones. After this nothing counts as missing, even if fewer came
// than were announced.
void RoomWorkspace::AddChangedParts(const std::vector<PartStateData>& parts) {
    for (const PartStateData& part : parts)
        scene._PartStateData.emplace_back(part)._LocalScale = Vector3(1); // which doesn't travel
    missing = 0;
}

} // namespace Brantor::Anatomy
