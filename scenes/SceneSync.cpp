#include "scenes/SceneSync.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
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
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

constexpr std::size_t GroupLength = 4, IdLength = 9; // of a part's id; a number follows its group

constexpr RoomAction<std::vector<PartStateData>, bool> ChangedParts{AllStateactions::SetChangedPartStateData,
                                                                    {"ChangedParts", "StartChanged"}};
constexpr int SceneKey = AllStateactions::SetSceneData * AllStateactions::KeysPerReceiver;

/// As what a member of a scene travels.
template <class T> struct CarriedAs {
    using Type = std::conditional_t<std::is_enum_v<T>, std::int32_t, T>;
};
template <class T> struct CarriedAs<Flat<T>> {
    using Type = T;
};

template <class Scene, class Visit> void VisitMembers(Scene& scene, Visit visit) {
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
    visit("DissolveSceneState", scene._Dissolve);
    visit("DissolveSceneStateVR", scene._DissolveVR);
    visit("ToolsUISceneElements", scene._ToolsUISceneElements);
    visit("Gender", scene._Gender);
}

bool IsChanged(const PartStateData& part) {
    return part._IsHidden || part._IsFaded || part._IsFeatureMap || !part._isAtStartingPosition ||
           part._LocalRotation != Vector3(0) || !part._toolArtifacts.empty();
}

int NumberOf(const std::string& id) {
    int number = -1;
    if (id.size() == IdLength)
        std::from_chars(id.data() + GroupLength, id.data() + IdLength, number);
    return number;
}

std::string IdWith(const std::string& first, int number) {
    const std::string digits = std::to_string(number);
    return first.substr(0, GroupLength) +
           std::string(IdLength - GroupLength - std::min(digits.size(), IdLength - GroupLength), '0') +
           digits;
}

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

std::vector<std::string> IdsOf(const std::vector<PartStateData>& parts) {
    std::vector<std::string> ids;
    for (const PartStateData& part : parts)
        ids.push_back(part._Id);
    return ids;
}

/// Each once, and only those that the body has. None for what no host would send.
std::optional<std::vector<std::string>> KnownIdsOf(const std::vector<PartDataCons>& runs) {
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
        count += std::size_t(run.offset) + 1;
        if (count > MostIds)
            return std::nullopt;
        for (int number = first; number <= first + run.offset; ++number) {
            std::string id = IdWith(run.StartC, number);
            if (known.contains(id) && seen.insert(id).second)
                ids.push_back(std::move(id));
        }
    }
    return ids;
}

PartStateData Untouched(const std::string& id) {
    PartStateData part;
    part._Id = id;
    part._LocalPositon = {10000, 0, 0}; // it has none of its own
    part._isAtStartingPosition = true;
    return part;
}

/// Those that a view shows on one side of a plane, as its document names them.
std::string CutParts() {
    std::string text;
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_partStates) {
        if (part.ShownBeside())
            text += SavedPart{id, false, part.ShownBeside()}.ToText() + ";";
    }
    return text;
}

/// Each once.
std::vector<SavedPart> ReadCutParts(const std::string& text) {
    std::vector<SavedPart> parts;
    std::set<std::string> seen;
    for (const std::string_view entry : Split(text, ';')) {
        SavedPart part = SavedPart::Read(entry);
        if (part.cut && IsFinite(Vector3(*part.cut)) && std::isfinite(part.cut->w) &&
            seen.insert(part.id).second)
            parts.push_back(std::move(part));
    }
    return parts;
}

constexpr struct {
    const char* name;
    Vector3 ShownThing::* member;
} PlacesOfShown[] = {{"Middle", &ShownThing::middle},
                     {"HalfSize", &ShownThing::halfSize},
                     {"Place", &ShownThing::place},
                     {"Camera", &ShownThing::camera}};

void AddShown(NetValues& values, const std::string& name, const std::optional<ShownThing>& thing) {
    if (!thing)
        return;
    for (const auto& [place, member] : PlacesOfShown)
        values[name + place] = (*thing).*member;
    values[name + "Reach"] = Vector3(thing->reach, 0);
    values[name + "Scale"] = thing->scale;
}

std::optional<ShownThing> ReadShown(const NetValues& values, const std::string& name) {
    ShownThing thing;
    for (const auto& [place, member] : PlacesOfShown) {
        const auto* value = AllStateactions::Find<Vector3>(values, name + place);
        if (!value)
            return std::nullopt;
        thing.*member = *value;
    }
    if (const auto* reach = AllStateactions::Find<Vector3>(values, name + "Reach"))
        thing.reach = Vector2(*reach);
    if (const auto* scale = AllStateactions::Find<float>(values, name + "Scale")) // other versions have none
        thing.scale = *scale;
    return thing.IsSound() ? std::optional(thing) : std::nullopt;
}

void AddPartTools(NetValues& values) {
    const Handle<IsolateController> isolation = PartToolsManager::s_IsolateController();
    values["CutParts"] = CutParts();
    values["LeftOut"] = RunsOf(SystemsManager::Instance()->LeftOut());
    values["MuscleLevel"] = std::int32_t(SystemsManager::Instance()->MuscleLevel());
    values["BeforeSwitch"] = RunsOf(RegionalManager::Instance()->SeenBeforeSwitch());
    const std::optional<Topographic::Kept>& kept = Topographic::Instance()->KeptParts();
    if (kept && AnatomyModule::Instance()->Function() == "Topographic") {
        values["FormerParts"] = RunsOf(kept->parts);
        values["FormerHiddenParts"] = RunsOf(kept->hidden);
        values["FormerMuscleLevel"] = std::int32_t(kept->muscleLevel);
    }
    AddShown(values, "Focused", ModelView::Instance()->Focused());
    AddShown(values, "Shown", ModelView::Instance()->Shown());
    if (!isolation->IsIsolating())
        return;
    values["Isolated"] = RunsOf(isolation->Isolated());
    values["HiddenOthers"] = RunsOf(isolation->Hidden());
    values["FormerHolderValues"] = ModelView::Instance()->HolderBeforeSingleParts();
    values["FormerCameraPosition"] = ModelView::Instance()->CameraBeforeSingleParts();
    AddShown(values, "Former", ModelView::Instance()->ShownBeforeSingleParts());
}

/// Nothing is on its way, which a scene wouldn't have.
bool IsBodyWhole() {
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    return body->ShownParts().size() == body->_SpawnedParts.Size();
}

} // namespace

SceneSync::SceneSync() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->OnWorkspaceMissed.Add(*this,
                                   [this](const Player* player) { ShareWith(player ? player->userId : ""); });
    network->TakeWorkspaces(*this);
    FollowAction(*this, ChangedParts, [this](const std::vector<PartStateData>& parts, bool isFirst) {
        ReceiveParts(parts, isFirst);
    });
    AllStateactions::Bind(*this, AllStateactions::SetSceneData,
                          [this](const NetValues& values) { ReceiveScene(values); });
}

void SceneSync::ShareWith(const std::string& userId) {
    if (std::ranges::count(_missing, userId) == 0)
        _missing.push_back(userId);
    if (!std::exchange(_isServing, true))
        CoroutineInvoker::Instance()->RunFeature(Serve(this));
}

Routine SceneSync::Serve(Handle<SceneSync> self) {
    constexpr double LongestLoad = 10; // of parts; with a broken connection some never come
    constexpr float Pause = 0.5f;      // in which others may enter, too
    co_await NextFrame();
    while (self && !self->_missing.empty()) {
        const double latest = Runtime::Current().Time() + LongestLoad;
        co_await Until([self, latest] {
            return !self || (!WorkSpaceSceneManager::Instance()->_isLoading() &&
                             !NetworkManager::Instance()->IsAwaitingWorkspace() &&
                             (IsBodyWhole() || Runtime::Current().Time() > latest));
        });
        if (!self)
            co_return;
        self->Send();
        co_await Seconds(Pause);
    }
    if (self)
        self->_isServing = false;
}

/// All within one frame, so that it is the workspace of one moment, and what happens next comes behind it.
void SceneSync::Send() {
    constexpr int LargeRoom = 11;
    constexpr std::size_t Batch = 100;
    Ids receivers = std::exchange(_missing, {});
    const Handle<NetworkManager> network = NetworkManager::Instance();
    if (!network->CheckIfRoom())
        return; // he has left meanwhile
    if (std::ranges::count(receivers, "") > 0)
        receivers = {""};

    SceneXML scene = Workspace::Capture(Workspace::Parts::AlsoHidden);
    const Handle<WorkSpaceSceneManager> scenes = WorkSpaceSceneManager::Instance();
    if (scenes->GetToolsForScene)
        scene._ToolsUISceneElements = scenes->GetToolsForScene();
    if (const auto notes = Tools::ScreenNoteManager::Instance())
        scene._ScreenNoteData = notes->NotesForRoom();
    std::vector<PartStateData>& parts = scene._PartStateData;
    const auto untouched = std::ranges::stable_partition(parts, IsChanged).begin();
    const std::size_t changed = std::size_t(untouched - parts.begin());
    const std::size_t most = network->PlayerCount() >= LargeRoom ? Batch : std::max<std::size_t>(changed, 1);
    for (const std::string& userId : receivers) {
        const Player receiver{.userId = userId};
        for (std::size_t begin = 0; begin < changed; begin += most) {
            const auto first = parts.begin() + long(begin),
                       last = first + long(std::min(most, changed - begin));
            SendActionTo(&receiver, ChangedParts, {first, last}, begin == 0);
        }
    }
    NetValues values{{"ChangedPartsCount", std::int32_t(changed)},
                     {"ConsParts", RunsOf(IdsOf(std::vector(untouched, parts.end())))},
                     {"isVR", scene._IsVR}};
    VisitMembers(scene, [&values](const char* name, const auto& member) { values[name] = member; });
    values["NoteNames"] = Tools::NamesOf(scene._ScreenNoteData);
    values["FadedOthers"] = RunsOf(scene._FadedOthers);
    values["StandingOut"] = RunsOf(scene._StandingOut);
    AddPartTools(values);
    const std::vector<std::pair<int, NetValues>> rest = ActionsBesideScene(scene);
    values["Known"] = network->KnownActions();
    values["Behind"] = std::int32_t(rest.size());
    for (const std::string& userId : receivers) {
        const Player receiver{.userId = userId};
        SendAction(SceneKey, values, &receiver);
        for (const auto& [key, named] : rest)
            SendAction(key, named, &receiver);
    }
}

void SceneSync::ReceiveParts(const std::vector<PartStateData>& parts, bool isFirst) {
    const auto& known = AnatomyDataManager::Instance()->_partInfos;
    if (isFirst) {
        if (_next && !_next->isWhole)
            AddParts(); // the others were lost
        ReceivedParts.clear();
        _receivedCount = 0;
    }
    for (const PartStateData& part : parts) {
        if (known.contains(part._Id) && ReceivedParts.size() < known.Size())
            ReceivedParts.push_back(part);
    }
    _receivedCount += parts.size();
    _lastReceived = Runtime::Current().Time();
    if (_next && !_next->isWhole && _receivedCount >= _next->changed)
        AddParts();
}

void SceneSync::AddParts() {
    std::vector<PartStateData>& parts = _next->scene._PartStateData;
    for (const PartStateData& part : ReceivedParts)
        parts.emplace_back(part)._LocalScale = Vector3(1); // which doesn't travel
    _next->isWhole = true;
}

Result<SceneSync::Arrival> SceneSync::Read(const NetValues& values) {
    Arrival arrival;
    bool isWhole = true;
    VisitMembers(arrival.scene, [&](const char* name, auto& member) {
        using Member = std::remove_cvref_t<decltype(member)>;
        if (const auto value = AllStateactions::Find<typename CarriedAs<Member>::Type>(values, name))
            member = Member(*value);
        else
            isWhole = false;
    });
    if (Shorten(arrival.scene))
        Log::Warning("The room sent more notes, marks or lines than can be shown");
    const auto* isVR = AllStateactions::Find<bool>(values, "isVR");
    const auto* changed = AllStateactions::Find<std::int32_t>(values, "ChangedPartsCount");
    const auto readIds = [&](const char* name) -> std::optional<Ids> {
        const auto runs = AllStateactions::Find<std::vector<PartDataCons>>(values, name);
        return runs ? KnownIdsOf(*runs) : std::nullopt;
    };
    const std::optional<Ids> untouched = readIds("ConsParts");
    if (!isWhole || !changed || *changed < 0 || !untouched)
        return Error("values are missing or make no sense");
    arrival.scene._IsVR = isVR && *isVR;
    arrival.changed = std::min(std::size_t(*changed), AnatomyDataManager::Instance()->_partInfos.Size());
    for (const std::string& id : *untouched)
        arrival.scene._PartStateData.push_back(Untouched(id));
    const Result<SceneXML> sound = ReadScene(ToSceneDocument(arrival.scene)); // as strict as with a file
    if (!sound)
        return Error(sound.Why());
    arrival.scene = *sound;
    if (const auto* names = AllStateactions::Find<std::string>(values, "NoteNames"))
        Tools::SetNames(arrival.scene._ScreenNoteData, *names);
    arrival.scene._FadedOthers = readIds("FadedOthers").value_or(Ids());
    arrival.scene._StandingOut = readIds("StandingOut").value_or(Ids());

    PartTools& tools = arrival.tools;
    tools.isolated = readIds("Isolated").value_or(Ids());
    tools.hidden = readIds("HiddenOthers").value_or(Ids());
    tools.leftOut = readIds("LeftOut").value_or(Ids());
    tools.beforeSwitch = readIds("BeforeSwitch").value_or(Ids());
    if (const auto* cuts = AllStateactions::Find<std::string>(values, "CutParts"))
        tools.cuts = ReadCutParts(*cuts);
    if (const auto* level = AllStateactions::Find<std::int32_t>(values, "MuscleLevel"))
        tools.muscleLevel = *level;
    if (const auto holder =
            AllStateactions::Find<ModelHolderNonVRTransformValues>(values, "FormerHolderValues"))
        tools.holder = *holder;
    if (const auto* camera = AllStateactions::Find<Vector3>(values, "FormerCameraPosition"))
        tools.camera = *camera;
    tools.formerlyShown = ReadShown(values, "Former");
    tools.focused = ReadShown(values, "Focused");
    tools.shown = ReadShown(values, "Shown");
    const auto* muscleLevel = AllStateactions::Find<std::int32_t>(values, "FormerMuscleLevel");
    if (std::optional<Ids> parts = readIds("FormerParts"); parts && muscleLevel)
        tools.beforeRegions = {std::move(*parts), readIds("FormerHiddenParts").value_or(Ids()), *muscleLevel};
    return arrival;
}

void SceneSync::ReceiveScene(const NetValues& values) {
    Result<Arrival> arrival = Read(values);
    if (!arrival)
        return Log::Warning("The room sent no sound scene: " + arrival.Why());
    _next = std::move(*arrival); // whatever was to come before is in it
    _lastReceived = Runtime::Current().Time();
    if (_next->changed == 0)
        _next->isWhole = true; // those that came last belong to an earlier one
    else if (_receivedCount >= _next->changed)
        AddParts();
    if (_arriving)
        return;
    _arriving.emplace();
    CoroutineInvoker::Instance()->RunFeature(ShowArrivals(this));
}

Routine SceneSync::ShowArrivals(Handle<SceneSync> self) {
    constexpr double LongestSilence = 30; // then it goes without the parts that are missing
    while (self && self->_next) {
        co_await Until([self] {
            return !self || !NetworkManager::Instance()->CheckIfRoom() ||
                   (!WorkSpaceSceneManager::Instance()->_isLoading() &&
                    (self->_next->isWhole ||
                     Runtime::Current().Time() > self->_lastReceived + LongestSilence));
        });
        if (!self)
            co_return;
        if (!self->_next->isWhole)
            self->AddParts();
        Arrival arrival = std::move(*std::exchange(self->_next, std::nullopt));
        if (!NetworkManager::Instance()->CheckIfRoom())
            break;
        const Moment stands;
        self->Show(std::move(arrival), stands);
        co_await Until([self, stands] { return !self || stands.HasHappened(); });
    }
    if (self)
        self->_arriving.reset();
}

void SceneSync::Show(Arrival arrival, const Moment& stands) {
    Ids shown;
    for (const PartStateData& part : arrival.scene._PartStateData) {
        if (!part._IsHidden)
            shown.push_back(part._Id);
    }
    const bool begins = WorkSpaceSceneManager::Instance()->LoadScene(
        "",
        [shown, tools = arrival.tools, stands](const Result<>&) {
            Finish(shown, tools);
            stands.Happen();
        },
        std::move(arrival.scene));
    if (!begins)
        stands.Happen();
}

void SceneSync::Finish(const Ids& shownParts, const PartTools& tools) {
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    if (tools.muscleLevel) { // else another version has sent it
        systems->Continue(*tools.muscleLevel, tools.leftOut);
        RegionalManager::Instance()->ContinueSwitching(tools.beforeSwitch);
    } else {
        systems->GetHighestIndexofMusclesLevel(shownParts);
        systems->ChangeModelGender(systems->SystemGender()); // parts of the other sex may have come later
    }
    for (const SavedPart& cut : tools.cuts) {
        if (const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(cut.id))
            part->ShowBeside(cut.cut);
    }
    if (!tools.isolated.empty()) {
        ModelView::Instance()->SetViewBeforeSingleParts(tools.holder, tools.camera, tools.formerlyShown);
        PartToolsManager::s_IsolateController()->Continue(tools.isolated, tools.hidden);
    }
    if (tools.beforeRegions)
        Topographic::Instance()->KeepNext(*tools.beforeRegions);
    ModelView::Instance()->Continue(tools.focused, tools.shown);
    PartInSight::Tell(PartInSight::MovedBy::Others);
    if (const auto zoom = ZoomController::Current())
        zoom->ForgetWay();
}

} // namespace Brantor::Anatomy
