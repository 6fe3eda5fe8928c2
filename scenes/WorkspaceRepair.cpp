/*
 * Brings this user's workspace into line with another one, given as a RoomWorkspace, by comparing
 * the two and changing what differs. Many steps first ask the NetworkManager through IsOutdated
 * whether this user has acted since, and then leave his result alone. Repair takes its own
 * snapshot, follows the function and its mode, and from the mode then shown decides what is
 * repaired in sight and what is only kept for later. Body, view, cut and notes follow in that
 * order. FinishRepair deals with feature maps, marks and painted lines, and with the view of a
 * microscopic model.
 */
#include "scenes/WorkspaceRepair.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "core/util/LerpFunctions.h"
#include "engine/Text.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionController.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/BesideScene.h"
#include "scenes/Workspace.h"
#include "tools/DissolveController.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/Spawner.h"
#include "tools/TraceActions.h"

#include <algorithm>
#include <map>
#include <set>
#include <string_view>
#include <type_traits>
#include <utility>

using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace Brantor::Anatomy::Workspace {

namespace {

using Ids = RoomWorkspace::Ids;

/// This user has done something since that leaves nothing of it.
template <class... Values>
bool IsOutdated(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
    // The types come from the action alone, as type_identity_t keeps the values out of deduction.
    // Callers can therefore pass "", {} or a plain literal and have it converted to what the
    // action expects.
    return NetworkManager::Instance()->IsOutdated(action.Key(), action.Named(values...));
}

// What has travelled, or was measured on another screen.

bool IsNear(const Vector3& one, const Vector3& other) {
    // Also applied to scales, where it is a plain difference and no length. The comparison is
    // strict: points 0.4 mm apart are the same, points 0.6 mm apart are not.
    constexpr float Near = 0.0005f; // metres
    return glm::distance(one, other) < Near;
}

// A quaternion and its negative are the same rotation, so the smaller of the two distances counts.
// Without the sum, equal rotations with opposite signs would look as far apart as possible.
bool IsNear(const Quaternion& one, const Quaternion& other) {
    // For small angles the distance is about half the angle in radians. 0.0002 is thus about
    // 0.0004 radians, which moves a point one metre away by 0.4 mm, just within the limit for
    // positions.
    constexpr float Near = 0.0002f; // hands and feet are a metre away
    return std::min(glm::length(one - other), glm::length(one + other)) < Near;
}

// Compared as rotations, since different angles can mean the same one: 0 and 360 degrees about an
// axis differ as numbers but not here.
bool AreTurnedAlike(const Vector3& degrees, const Vector3& others) {
    return IsNear(FromEuler(degrees), FromEuler(others));
}

bool IsNear(const ModelHolderNonVRTransformValues& one, const ModelHolderNonVRTransformValues& other) {
    return IsNear(one._Position, other._Position) && IsNear(one._Rotation, other._Rotation) &&
           IsNear(one._Scale, other._Scale);
}

// Two empty values are alike, while an empty one never matches one that is filled.
bool IsNear(const std::optional<ShownThing>& one, const std::optional<ShownThing>& other) {
    return one && other ? IsNear(one->middle, other->middle) && IsNear(one->halfSize, other->halfSize) &&
                              IsNear(one->place, other->place) && IsNear(one->camera, other->camera)
                        : !one && !other;
}

// The limit holds for the distance over all four components together, not for each of them.
bool IsNear(const std::optional<Vector4>& one, const std::optional<Vector4>& other) {
    constexpr float Near = 0.001f;
    return one && other ? glm::distance(*one, *other) < Near : !one && !other;
}

/// In any order.
bool AreSame(Ids one, Ids other) {
    // Both lists are copies, so sorting them leaves the callers' order as it was. Duplicates
    // count: a, a, b is not the same as a, b.
    std::ranges::sort(one);
    std::ranges::sort(other);
    return one == other;
}

// Unlike the ids above, these must come in the same order to be equal.
bool AreSame(const std::vector<FunctionDissolvedData>& one, const std::vector<FunctionDissolvedData>& other) {
    return std::ranges::equal(one, other, [](const auto& left, const auto& right) {
        return left._FunctionId == right._FunctionId && left._IsDissolved == right._IsDissolved;
    });
}

/// In the model's own space, also that of a headset.
DissolveSceneState CutIn(const SceneXML& scene) {
    // Without a headset the plane is already stored relative to the model.
    if (!scene._IsVR)
        return scene._Dissolve;
    const DissolveSceneStateVR& cut = scene._DissolveVR;
    // The plane of a headset stands in the same space as the model's holder, so the holder's
    // position, rotation and scale for the scene's own mode have to be taken out of it.
    const ModelHolderNonVRTransformValues& model = std::get<0>(ViewIn(scene, scene._ModelMode));
    const Quaternion back = glm::inverse(model._Rotation);
    // Undoes the placement backwards: position first, then rotation, then scale, which lies along
    // the model's own axes. With an unturned model at (0, 1, 0) and a scale of 2, a plane at (0,
    // 2, 0) comes out at (0, 0.5, 0).
    return {cut._IsActive, cut._IsVisible, back * (cut._PlanePosition - model._Position) / model._Scale,
            ToEuler(back * FromEuler(cut._PlaneRotation)), cut._Filters};
}

bool AreSame(const DissolveSceneState& one, const DissolveSceneState& other) {
    // Where an inactive plane was left doesn't matter, so two inactive cuts need no repair
    // whatever their other values are.
    if (!one._IsActive && !other._IsActive)
        return true;
    // _EndPos holds angles here, as CutIn fills it with ToEuler, and is therefore compared as a
    // rotation and not as a point.
    return one._IsActive == other._IsActive && one._IsVisible == other._IsVisible &&
           IsNear(one._StartPos, other._StartPos) && AreTurnedAlike(one._EndPos, other._EndPos) &&
           AreSame(one._Filters, other._Filters);
}

// The modes that aren't shown come back like this.

void KeepAction(const SceneXML& there) {
    // Only fills or empties the cache, for an action that isn't on show. An empty id means that
    // there is none, and clears it.
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    const std::string& id = there._ActionId;
    // The place where it is paused counts as well: the same action paused elsewhere is cached
    // anew.
    if (actions->_CachedActionId() != id || actions->PausedAt() != there._ActionPausedAt)
        id.empty() ? actions->DeleteAndResetCache()
                   : actions->CacheActionFromScene(id, there._ActionPausedAt);
}

void KeepMicroscopic(const SceneXML& there) {
    // Works like KeepAction, with the dissected state in place of the pause.
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    const std::string& id = there._MicroId;
    if (models->CachedMicroscopicId() != id || models->IsDissected() != there._IsMicroDissected)
        id.empty() ? models->DeleteAndResetCache() : models->CacheMicroFromScene(id, there._IsMicroDissected);
}

// While they are shown. Where this user has opened another mode since, it is his.

void RepairAction(const SceneXML& there) {
    // Spawns the action rather than caching it, since it is in sight. Only the id is compared, so
    // an action that is already the right one isn't started again because of its pause.
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    if (there._ModelMode != ModelModes::Action || actions->_CachedActionId() == there._ActionId ||
        IsOutdated(RoomActions::ShowAction, there._ActionId))
        return;
    there._ActionId.empty() ? actions->DeleteAndResetCache()
                            : actions->SpawnActionFromScene(there._ActionId, there._ActionPausedAt);
}

void RepairMicroscopic(const SceneXML& there) {
    // As with actions, a model that already has the right id isn't spawned again, even if its
    // dissected state differs.
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    if (there._ModelMode != ModelModes::Micro || models->CachedMicroscopicId() == there._MicroId ||
        IsOutdated(RoomActions::Micro, there._MicroId))
        return;
    there._MicroId.empty() ? models->DeleteAndResetCache()
                           : models->SpawnMicroFronScene(there._MicroId, there._IsMicroDissected);
}

void KeepViews(const SceneXML& scene) {
    const Handle<ModelView> view = ModelView::Instance();
    // All three views are stored, whichever mode is on, so that a later change of mode and
    // RepairView can both find theirs.
    view->SetFullModelView(scene._ModelHolderValues, scene._ModelCameraPosition, scene._ModelLookedAt);
    view->SetActionView(scene._ActionHolderValues, scene._ActionCameraPosition, scene._ActionLookedAt);
    view->SetMicroscopicView(scene._MicroHolderValues, scene._MicroCameraPosition, scene._MicroLookedAt);
}

/// With what the model shows by it.
void FollowFunction(const RoomWorkspace& here, const RoomWorkspace& there) {
    // Does nothing if the function and its window already agree, or if this user has chosen a mode
    // since.
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    const bool isSame = here.function == there.function && here.isFunctionOpen == there.isFunctionOpen;
    if (isSame || IsOutdated(RoomActions::Mode, there.function, there.isFunctionOpen))
        return;
    // What the new mode shows has to be in place before the mode changes below, otherwise it would
    // come up with this user's old parts, action, model or view.
    if (there.scene._ModelMode != module->ModelMode()) {
        // The modes differ here, so the body isn't on at this moment, which is what KeepParts
        // requires.
        if (there.scene._ModelMode == ModelModes::Model)
            KeepParts(there.scene);
        KeepAction(there.scene);
        KeepMicroscopic(there.scene);
        KeepViews(there.scene);
    }
    // No function there means closing the one that is open here and leaving every mode.
    if (there.function.empty()) {
        module->FunctionsListener(std::string(module->Function()), false);
        return module->ChangeModelMode(ModelModes::None);
    }
    there.isFunctionOpen ? module->FollowFunction(there.function, true)
                         : module->FollowWithoutWindow(there.function);
}

// The body.

/// In its subsystem, as the state says that it stands.
void MoveTo(const PartState& part) {
    // The state holds the place without the spread, which is added here: a part at (0, 1, 0) with
    // a spread of (0.1, 0, 0) goes to (0.1, 1, 0). Parts without a BonePartDemo are set at once in
    // local values. The others go home by their own reset, or glide to a target that
    // PartMoveListener wants in world space, hence the conversion through the holder.
    const PartStateData& state = *part._PartStateData();
    const Handle<BonePartDemo> inHand = GetFrom<BonePartDemo>(part._PartObject);
    const Engine::Transform& holder = part.GetSubSystemObject()->Transform();
    const Vector3 place = state._LocalPositon + part.Spread();
    constexpr float Duration = 0.3f;
    if (!inHand) { // no hand can hold parts here, but a scene may have moved them
        part._PartObject->Transform().SetLocalPosition(place);
        part._PartObject->Transform().SetLocalEuler(state._LocalRotation);
    } else if (state._isAtStartingPosition)
        inHand->ResetPartTransfrom();
    else
        inHand->PartMoveListener(holder.PointToWorld(place),
                                 holder.Rotation() * FromEuler(state._LocalRotation), Duration, false);
}

bool StandAlike(const PartStateData& here, const PartStateData& there) {
    // At home the stored position and rotation are ignored. A part at home and one that was moved
    // always differ, however close they are.
    if (here._isAtStartingPosition || there._isAtStartingPosition)
        return here._isAtStartingPosition == there._isAtStartingPosition;
    return IsNear(here._LocalPositon, there._LocalPositon) &&
           AreTurnedAlike(here._LocalRotation, there._LocalRotation);
}

/// One that is there, or on its way.
void RepairPart(PartState& part, const PartStateData& there) {
    // A copy, so that hiding, showing or fading below can't change what the later comparisons see.
    const PartStateData here = *part._PartStateData();
    // A part without an object can't be hidden, faded or moved yet, so the wanted state is handed
    // on as what to expect.
    if (!part._PartObject)
        return AnatomyDataManager::Instance()->ExpectLike(there);
    // Hiding and fading are asked about separately. If this user has hidden or shown the part
    // since, that stays, but its fading can still be taken over.
    if (here._IsHidden != there._IsHidden && !IsOutdated(RoomActions::HidePart, there._Id))
        there._IsHidden ? part.HidePart() : part.Reinitialize();
    if (here._IsFaded != there._IsFaded && !IsOutdated(RoomActions::Fade, true, there._Id)) {
        const Handle<AnatomyFadeController> fade = PartToolsManager::s_FadeController();
        there._IsFaded ? fade->FadeOutPart(there._Id) : fade->FadeInPart(there._Id);
    }
    if (StandAlike(here, there))
        return;
    // The state is written first because MoveTo reads its target and the flag for home from it.
    // Calling MoveTo earlier would send the part to its old place.
    PartStateData& state = *part._PartStateData();
    part.SetAtHome(there._isAtStartingPosition);
    if (there._isAtStartingPosition) {
        part.ResetPartTransform();
    } else {
        state._LocalPositon = there._LocalPositon;
        state._LocalRotation = there._LocalRotation;
    }
    MoveTo(part);
}

void RepairParts(const std::vector<PartStateData>& there) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // The views point into the ids of the given list, which must stay unchanged as long as this
    // set is used.
    std::set<std::string_view> wanted;
    for (const PartStateData& part : there)
        wanted.insert(part._Id);
    // Starts from everything shown here and strikes out what is wanted there, and what this user
    // has shown or hidden himself since. The rest is removed in one go.
    Ids unwanted = data->ShownParts(), missing;
    std::erase_if(unwanted, [&](const std::string& id) {
        return wanted.contains(id) || IsOutdated(RoomActions::HidePart, id);
    });
    if (!unwanted.empty())
        data->DespawnParts(std::move(unwanted), true);
    for (const PartStateData& part : there) {
        // A part that is already shown is only adjusted. One that isn't is brought in, unless this
        // user's own hiding or showing of it is newer.
        if (data->IsShown(part._Id)) {
            RepairPart(*data->GetPartState(part._Id), part);
        } else if (!IsOutdated(RoomActions::HidePart, part._Id)) {
            // The expected state and the active system are set before the part is asked for, so
            // that both are known by the time it comes. The ids are collected and spawned together
            // after the loop.
            data->ExpectLike(part);
            data->SetSystemActive(data->_partInfos.Find(part._Id)->_SystemId, true);
            missing.push_back(part._Id);
        }
    }
    if (!missing.empty())
        RegionalManager::Instance()->SpawnMissing(missing);
}

// Parts cut here are entered with no cut, then those from there overwrite them. With A and B cut
// here and B and C there, A loses its cut while B and C get the one from there.
void RepairCuts(const std::string& here, const std::string& there) {
    std::map<std::string, std::optional<Vector4>> cuts;
    for (const SavedPart& part : SavedPart::ReadAll(here))
        cuts[part.id] = {};
    for (const SavedPart& part : SavedPart::ReadAll(there))
        cuts[part.id] = part.cut;
    // Compared with what the part shows now, not with the saved text, so a part that already fits
    // isn't touched. Ids without a part state are passed over.
    for (const auto& [id, cut] : cuts) {
        const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
        if (part && !IsNear(part->ShownBeside(), cut))
            part->ShowBeside(cut);
    }
}

void RepairFeatureMaps(const std::vector<FeatureMapInfo>& there) {
    const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
    const std::vector<FeatureMapInfo> here = maps->GetFeatureMapInfo();
    // A map is the same only if both id and mode agree. One with another mode counts as unwanted
    // and as missing, and so is deleted and spawned anew.
    const auto isIn = [](const std::vector<FeatureMapInfo>& all, const FeatureMapInfo& map) {
        return std::ranges::any_of(all, [&](const FeatureMapInfo& other) {
            return other._Id == map._Id && other._FeatureMapMode == map._FeatureMapMode;
        });
    };
    for (const FeatureMapInfo& map : here) {
        if (!isIn(there, map) && !IsOutdated(RoomActions::FeatureMode, false, "", map._Id))
            maps->DeleteFeatureMap(map._Id);
    }
    // Uses the list from before the deletions, where a map with the old mode still doesn't match,
    // so its replacement is among the missing.
    std::vector<FeatureMapInfo> missing = there;
    std::erase_if(missing, [&](const FeatureMapInfo& map) { return isIn(here, map); });
    maps->SpawnFeatureMapsFromScene(missing);
}

bool AreSame(const std::optional<RoomWorkspace::Isolation>& here,
             const std::optional<RoomWorkspace::Isolation>& there) {
    // Only the ids are compared, in any order. The view from before the isolation is left out, and
    // RepairShownBody sets it in either case.
    return here && there ? AreSame(here->parts, there->parts) && AreSame(here->hidden, there->hidden)
                         : !here && !there;
}

/// While another mode is on.
bool WaitsAlike(const SceneXML& here, const SceneXML& there) {
    // Looks up by id, with keys and pointers that refer into the first scene.
    std::map<std::string_view, const PartStateData*> parts;
    for (const PartStateData& part : here._PartStateData)
        parts.emplace(part._Id, &part);
    const auto isSame = [&](const PartStateData& part) {
        const auto found = parts.find(part._Id);
        return found != parts.end() && found->second->_IsHidden == part._IsHidden &&
               found->second->_IsFaded == part._IsFaded && StandAlike(*found->second, part);
    };
    // False if the body was on when the snapshot was taken. Should FollowFunction have left that
    // mode in the meantime, RepairBody therefore keeps the parts from there in any case. Equal
    // sizes make sure that no extra part here goes unnoticed.
    return here._ModelMode != ModelModes::Model && here._Gender == there._Gender &&
           here._PartStateData.size() == there._PartStateData.size() &&
           std::ranges::all_of(there._PartStateData, isSame);
}

void RepairShownBody(const RoomWorkspace& here, const RoomWorkspace& there) {
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    const Handle<IsolateController> isolation = PartToolsManager::s_IsolateController();
    // Decided before anything changes. A differing isolation is ended first, then sex and parts
    // are put right, and only then is the wanted isolation set, when the parts it names have been
    // asked for.
    const bool isIsolatedAlike = AreSame(here.isolation, there.isolation);
    if (!isIsolatedAlike)
        isolation->Continue({}, {}); // else it would end with its parts
    if (systems->SystemGender() != there.scene._Gender)
        systems->TakeGender(there.scene._Gender);
    RepairParts(there.scene._PartStateData);
    // Follows RepairParts, which has by then removed parts and switched on the systems of missing
    // ones.
    systems->CorrectSubSystemActiveState(there.scene._Gender);
    if (!isIsolatedAlike && there.isolation)
        isolation->Continue(there.isolation->parts, there.isolation->hidden);
    if (there.isolation)
        ModelView::Instance()->SetViewBeforeSingleParts(there.isolation->model, there.isolation->camera,
                                                        there.isolation->lookedAt);
}

void RepairBody(const RoomWorkspace& here, const RoomWorkspace& there) {
    // Asks for the mode as it is now, which FollowFunction may just have changed, and not for the
    // one in the snapshot.
    if (AnatomyModule::Instance()->ModelMode() == ModelModes::Model)
        RepairShownBody(here, there);
    else if (!WaitsAlike(here.scene, there.scene))
        KeepParts(there.scene);
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    // From here on everything applies to a body in sight as well as to one that waits.
    if (systems->MuscleLevel() != there.muscleLevel || !AreSame(systems->LeftOut(), there.leftOut))
        systems->Continue(there.muscleLevel, there.leftOut);
    RegionalManager::Instance()->ContinueSwitching(there.beforeSwitch);
    RepairCuts(here.scene._CutParts, there.scene._CutParts);
    const Handle<AnatomyFadeController> fade = PartToolsManager::s_FadeController();
    // Both lists are handed over together, so a difference in either one sets both.
    if (!AreSame(fade->FadedOthers(), there.scene._FadedOthers) ||
        !AreSame(fade->StandingOut(), there.scene._StandingOut))
        PartToolsManager::s_Instance()->ContinueFadingOthers(there.scene._FadedOthers,
                                                             there.scene._StandingOut);
}

// What tools have left.

void RepairCut(const SceneXML& here, const SceneXML& there) {
    const auto cut = GenericToolsManager::s_Instance()->Find<DissolveController>();
    // Both cuts are brought into the model's space first, so one made with a headset can be
    // compared with one made on a screen.
    if (!cut || AreSame(CutIn(here), CutIn(there)) || IsOutdated(RoomActions::DissolveReset))
        return;
    cut->LoadDissolveFromSave(CutIn(there));
    cut->KeepPulled(there._PulledParts);
}

/// Which marks or lines there are, by their names.
struct Traces {
    // The transparent comparison allows lookups by string_view without making a string.
    std::map<std::string, std::size_t, std::less<>> shown; // with how much there is of each
    std::set<std::string, std::less<>> undone;

    // A tool step names a single trace, while the two clearing steps list several names separated
    // by spaces. Undone names are gathered for marks and lines alike; only the counts are limited
    // to the given key. A missing value reads as an empty text.
    static Traces Of(int key, const StepsBeside& beside) {
        const auto textOf = [](const NetValues& values, const char* name) {
            const auto* text = AllStateactions::Find<std::string>(values, name);
            return text ? *text : "";
        };
        Traces traces;
        for (const auto& [stepKey, values] : beside) {
            if (stepKey == RoomActions::ToolStep.Key())
                traces.undone.insert(textOf(values, "Name"));
            if (stepKey == RoomActions::ClearMarks.Key() || stepKey == RoomActions::PaintClear.Key()) {
                const std::string names = textOf(values, "Names");
                for (const std::string_view name : Split(names, ' '))
                    traces.undone.emplace(name);
            }
            if (stepKey != key)
                continue;
            for (const auto& [name, count] : Tools::TraceNames::Read(textOf(values, "Names")))
                traces.shown.emplace(name, count);
        }
        return traces;
    }
};

/// Takes away what isn't there, or not as much of it as there. What this user has gone on with since stays,
/// and comes back to the others from its beginning. Answers whether anything is missing then.
template <class Tool>
bool KeepSame(Tool& tool, int key, const Traces& there, const Tools::TraceNames::Choice& isBegunSince) {
    std::size_t stayed = 0;
    // A trace stays if at least as much of it is here as there: with 5 there, 8 here stay but 3
    // go, to be loaded again. Undone ones stay if they are undone there too, and so does whatever
    // is being worked on.
    tool.Keep([&](const Tools::TraceNames::Counted& trace, bool isUndone) {
        const auto found = there.shown.find(trace.name);
        const bool isShown = !isUndone && found != there.shown.end() && found->second <= trace.count;
        stayed += isShown;
        return isShown || (isUndone && there.undone.contains(trace.name)) ||
               NetworkManager::Instance()->IsWorkedOn(key, {{"Name", trace.name}});
    });
    // Told again is what the others neither show nor have undone, and this user's own traces of
    // which they have less, such as 5 of 8. What was begun since is left out.
    tool.TellAgain([&](const Tools::TraceNames::Counted& trace) {
        const auto found = there.shown.find(trace.name);
        const bool isLess = found == there.shown.end()
                                ? !there.undone.contains(trace.name)
                                : found->second < trace.count && Tools::TraceNames::IsOwn(trace.name);
        return isLess && !isBegunSince(trace.name);
    });
    // Counts only traces that fully match, not those kept because they are undone or being worked
    // on. With 3 shown there and 2 matched here, one is missing and the caller loads.
    return stayed < there.shown.size();
}

/// Those that come have no names yet, and go where there is one of the same name.
void RepairTraces(const SceneXML& there, const StepsBeside& beside) {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    const int marksKey = Tools::TraceActions::MarkNames.Key(),
              linesKey = Tools::TraceActions::LineNames.Key();
    // A mark is looked up by its name together with number 0, a line by its name alone.
    const auto isMarkNew = [](const std::string& name) {
        return NetworkManager::Instance()->IsNews(RoomActions::SpawnMark.Key(),
                                                  {{"Name", name}, {"Number", std::int32_t(0)}});
    };
    const auto isLineNew = [](const std::string& name) {
        return NetworkManager::Instance()->IsNews(RoomActions::PaintLine.Key(), {{"Name", name}});
    };
    const auto marks = tools->Find<Tools::Spawner>();
    // KeepSame removes and tells again while the condition is evaluated, so this happens whenever
    // the tool is there. Loading follows only if something is missing.
    if (marks && KeepSame(*marks, marksKey, Traces::Of(marksKey, beside), isMarkNew))
        marks->LoadArtifactsFromScene(there._ToolArtifacts, there._ToolArtifactGroups);
    const auto paint = tools->Find<Tools::PaintTool>();
    if (paint && KeepSame(*paint, linesKey, Traces::Of(linesKey, beside), isLineNew))
        paint->CreateLinesFromScene(there._LineData, there._LineViews);
}

// The view.

bool IsViewSame(const SceneXML& here, const SceneXML& there) {
    // Each scene is read in its own mode. Nothing looked at equals an empty list of looks; the
    // looks must come in the same order, but the parts within each may not.
    const auto& [model, camera, lookedAt] = ViewIn(here, here._ModelMode);
    const auto& [modelThere, cameraThere, lookedAtThere] = ViewIn(there, there._ModelMode);
    const LookedAt now = lookedAt.value_or(LookedAt()), nowThere = lookedAtThere.value_or(LookedAt());
    const auto isSame = [](const Look& look, const Look& lookThere) {
        return IsNear(look.thing, lookThere.thing) && AreSame(look.parts, lookThere.parts);
    };
    return IsNear(model, modelThere) && IsNear(camera, cameraThere) &&
           std::ranges::equal(now.looks, nowThere.looks, isSame);
}

/// Glides there, so that nothing is seen of it where the user goes on from another place at once.
void RepairView(const SceneXML& there) {
    constexpr float Duration = 0.3f;
    // Repair has stored the views from there by KeepViews before, so this is the wanted one and
    // not this user's own.
    const KeptView view = ModelView::Instance()->Kept(there._ModelMode); // from there
    const Handle<Engine::Transform> model = AnatomyModule::Instance()->_ModelHolder->Transform();
    Scheduler& routines = model->Scene().Routines(); // also while it is hidden
    const std::optional<std::int32_t> shown = ModelView::ShownModel();
    // Rotation and position are checked one by one: somebody who has only turned the model since
    // keeps his rotation and still follows the position.
    if (!IsOutdated(RoomActions::BodyRotation, Quaternion(), shown))
        routines.Start(LerpFunctions::LerpWorldRotation(model, view.model._Rotation, Duration));
    if (!IsOutdated(RoomActions::BodyPosition, Vector3(0), shown, {}))
        routines.Start(LerpFunctions::LerpWorldPosition(model, view.model._Position, Duration));
    // The scale is taken over only from a scene made with a headset.
    if (there._IsVR)
        routines.Start(LerpFunctions::LerpLocalScale(model, view.model._Scale, Duration));
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        // The shift covers what is left after setting the position. If the eye belongs at 2 m and
        // the camera is still at 2.5 m, it moves by -0.5 m; if it has arrived, by nothing.
        camera->SetCameraPosition(view.Eye());
        camera->Shift(view.Eye() - camera->GetCurrentCameraPosition()); // one may have gone back further
    }
    const LookedAt now = ModelView::Instance()->NowLookedAt().value_or(LookedAt()),
                   wanted = view.lookedAt.value_or(LookedAt());
    if (!std::ranges::equal(now.looks, wanted.looks, [](const Look& one, const Look& other) {
            return IsNear(one.thing, other.thing) && AreSame(one.parts, other.parts);
        }))
        ModelView::Instance()->Continue(wanted);
    PartInSight::Tell(PartInSight::MovedBy::Others);
}

} // namespace

void Repair(const RoomWorkspace& there) {
    // Taken before any change, as the later steps compare against it.
    const RoomWorkspace here = RoomWorkspace::Now();
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    // Handed over before FollowFunction, which can already change the mode.
    if (there.beforeRegions)
        Topographic::Instance()->KeepNext(*there.beforeRegions);
    FollowFunction(here, there);
    // Read only after FollowFunction. The mode now on is repaired in sight, and the other two only
    // have their caches filled.
    const ModelModes shown = module->ModelMode();
    shown == ModelModes::Action ? RepairAction(there.scene) : KeepAction(there.scene);
    shown == ModelModes::Micro ? RepairMicroscopic(there.scene) : KeepMicroscopic(there.scene);
    KeepViews(there.scene);
    RepairBody(here, there);
    // The snapshot's view can be compared only if the mode was the same before, is so now and is
    // so there.
    if (shown == there.scene._ModelMode && shown == here.scene._ModelMode &&
        !IsViewSame(here.scene, there.scene))
        RepairView(there.scene); // else it comes with the mode
    RepairCut(here.scene, there.scene);
    // There may be no manager for notes, and then they are left out.
    if (const auto notes = Tools::ScreenNoteManager::Instance())
        notes->FollowNotes(there.scene._ScreenNoteData);
}

void FinishRepair(const RoomWorkspace& there, const StepsBeside& beside) {
    // Read anew, since the mode may have changed after Repair. Feature maps are repaired only
    // while the body is shown.
    const ModelModes shown = AnatomyModule::Instance()->ModelMode();
    if (shown == ModelModes::Model)
        RepairFeatureMaps(there.scene._FeatureMapInfos);
    // A microscopic model that has just come stands as its author has it.
    if (shown == ModelModes::Micro && shown == there.scene._ModelMode &&
        !IsViewSame(RoomWorkspace::Now().scene, there.scene))
        RepairView(there.scene);
    // Runs in every mode, since KeepSame looks at the tools' own traces and not at the model.
    RepairTraces(there.scene, beside);
    FollowBesideScene(beside);
    PartToolsManager::s_Instance()->TellWhatWasDoneToSelected();
}

} // namespace Brantor::Anatomy::Workspace
