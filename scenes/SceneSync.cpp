#include "scenes/SceneSync.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/SystemsManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/PartDataCons.h"
#include "scenes/WorkSpaceSceneManager.h"

#include <algorithm>
#include <charconv>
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

std::vector<PartDataCons> RunsOf(const std::vector<PartStateData>& parts) {
    std::vector<PartDataCons> runs;
    for (const PartStateData& part : parts) {
        if (!runs.empty() &&
            part._Id == IdWith(runs.back().StartC, NumberOf(runs.back().StartC) + runs.back().offset + 1))
            ++runs.back().offset;
        else
            runs.push_back({part._Id});
    }
    return runs;
}

/// Only those that the body has, whatever the others say.
std::vector<PartStateData> PartsOf(const std::vector<PartDataCons>& runs) {
    std::vector<PartStateData> parts;
    const auto& known = AnatomyDataManager::Instance()->_partInfos;
    for (const PartDataCons& run : runs) {
        const int first = NumberOf(run.StartC);
        for (int number = first; first >= 0 && number - first <= run.offset; ++number) {
            PartStateData& part = parts.emplace_back();
            part._Id = IdWith(run.StartC, number);
            part._LocalPositon = {10000, 0, 0}; // it has none of its own
            part._isAtStartingPosition = true;
            if (!known.Find(part._Id)) {
                parts.pop_back();
                break;
            }
        }
    }
    return parts;
}

} // namespace

SceneSync::SceneSync() {
    FollowAction(*this, ChangedParts, [this](const std::vector<PartStateData>& parts, bool isFirst) {
        if (isFirst)
            ReceivedParts.clear();
        for (PartStateData part : parts) {
            part._LocalScale = Vector3(1); // which doesn't travel
            ReceivedParts.push_back(std::move(part));
        }
    });
    AllStateactions::Bind(*this, AllStateactions::SetSceneData,
                          [this](const NetValues& values) { ReceiveScene(values); });
}

void SceneSync::Send(SceneXML scene) {
    CoroutineInvoker::Instance()->RunFeature(SceneSyncSender(std::move(scene)));
}

Routine SceneSync::SceneSyncSender(SceneXML scene) {
    constexpr int LargeRoom = 11, Batch = 100;
    constexpr float Pause = 0.5f;
    std::vector<PartStateData>& parts = scene._PartStateData;
    const auto untouched = std::ranges::stable_partition(parts, IsChanged).begin();
    std::vector<PartStateData> changed(parts.begin(), untouched);
    parts.erase(parts.begin(), untouched);
    NetValues values{{"ChangedPartsCount", std::int32_t(changed.size())},
                     {"ConsParts", RunsOf(parts)},
                     {"isVR", scene._IsVR}};
    VisitMembers(scene, [&values](const char* name, const auto& member) { values[name] = member; });
    for (bool isFirst = true; !changed.empty(); isFirst = false) {
        const bool isLarge = NetworkManager::Instance()->PlayerCount() >= LargeRoom;
        const auto end = changed.begin() + (isLarge ? std::min<long>(Batch, changed.size()) : changed.size());
        SendAction(ChangedParts.Key(), {{"ChangedParts", std::vector<PartStateData>(changed.begin(), end)},
                                        {"StartChanged", isFirst}});
        changed.erase(changed.begin(), end);
        co_await Seconds(Pause);
    }
    SendAction(SceneKey, std::move(values));
}

void SceneSync::ReceiveScene(const NetValues& values) {
    SceneXML scene;
    bool isWhole = true;
    VisitMembers(scene, [&](const char* name, auto& member) {
        using Member = std::remove_cvref_t<decltype(member)>;
        if (const auto value = AllStateactions::Find<typename CarriedAs<Member>::Type>(values, name))
            member = Member(*value);
        else
            isWhole = false;
    });
    const auto runs = AllStateactions::Find<std::vector<PartDataCons>>(values, "ConsParts");
    const auto* changed = AllStateactions::Find<std::int32_t>(values, "ChangedPartsCount");
    if (!isWhole || !runs || !changed)
        return AllStateactions::LogRefusal(AllStateactions::SetSceneData);
    scene._PartStateData = PartsOf(*runs);
    CoroutineInvoker::Instance()->RunFeature(SceneLoadListener(this, std::move(scene), *changed));
}

Routine SceneSync::SceneLoadListener(Handle<SceneSync> self, SceneXML scene, int changed) {
    constexpr float Longest = 10, Pause = 0.1f; // until the last batch has come
    for (float waited = 0; self && int(self->ReceivedParts.size()) < changed && waited < Longest;
         waited += Pause)
        co_await Seconds(Pause);
    if (!self)
        co_return;
    if (changed > 0)
        scene._PartStateData.insert(scene._PartStateData.end(), self->ReceivedParts.begin(),
                                    self->ReceivedParts.end());
    Result<SceneXML> sound = ReadScene(ToSceneDocument(scene)); // as strict as with a file
    if (!sound) {
        Log::Warning("The room sent no sound scene: " + sound.Why());
        co_return;
    }
    WorkSpaceSceneManager::Instance()->LoadScene(
        "",
        [](const Result<>&) { // parts of the other sex may have come later
            const Handle<SystemsManager> systems = SystemsManager::Instance();
            systems->ChangeModelGender(systems->SystemGender());
        },
        std::move(*sound));
}

} // namespace Brantor::Anatomy
