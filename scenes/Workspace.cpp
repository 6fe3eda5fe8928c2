/*
 * Gathers the state of the anatomy workspace into a SceneXML and puts such a scene back. Capture
 * builds on CaptureShown and asks the managers and tools for the rest. Restoring is split into
 * steps that share their state through the managers: Reset clears the workspace, KeepParts caches
 * the scene's parts and ShowParts spawns what is cached, calling back when that is done.
 * PlaceModel then hands over the views of all three modes and applies the one of the current mode.
 */
#include "scenes/Workspace.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SavedPart.h"
#include "anatomy/SystemsManager.h"
#include "core/Platform.h"
#include "core/util/Gliding.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/xr/HandLook.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/Spawner.h"
#include "tools/groups/SystemIndependentMovementManager.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/themes/ThemeManager.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <set>
#include <string_view>
#include <utility>

using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace Brantor::Anatomy::Workspace {

namespace {

/// 100 nanoseconds each, since the first day of year 1, in the user's time.
std::int64_t LocalTicks() {
    using namespace std::chrono;
    // From year 1 to 1970 there are 719,162 days of 86,400 seconds, which makes
    // 621,355,968,000,000,000 ticks at ten million a second.
    constexpr std::int64_t PerSecond = 10'000'000, UntilEpoch = 621'355'968'000'000'000;
    const auto now = system_clock::now();
    const std::time_t seconds = system_clock::to_time_t(now);
    std::tm local{};
    localtime_r(&seconds, &local);
    // Taken from the clock itself and not from the whole seconds above, so that two calls within
    // one second can still differ.
    const auto ticks = duration_cast<nanoseconds>(now.time_since_epoch()).count() / 100;
    // The offset is in seconds east of UTC: one hour, 3,600, adds 36,000,000,000 ticks.
    return UntilEpoch + ticks + local.tm_gmtoff * PerSecond;
}

bool IsVR() { return Platform::Current()._IsVR(); }

/// Now, or as soon as it comes.
bool IsSeen(const PartState& part) {
    // An object that is there answers for itself. The stored flag and the subsystem decide only
    // until there is one.
    const Handle<SceneObject> object = part.ShownObject();
    return object ? object->IsActive()
                  : !part._PartStateData()->_IsHidden && part.GetSubSystemObject()->IsActive();
}

/// In other modes the body waits, and comes back as it was left.
void CaptureParts(SceneXML& scene, Parts parts) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    if (scene._ModelMode == ModelModes::Model) {
        const std::vector<std::string>& hidden = PartToolsManager::s_IsolateController()->Hidden();
        // The views point into the strings of the hidden list, which must not change while the
        // loop uses the set.
        const std::set<std::string_view> comingBack(hidden.begin(), hidden.end());
        for (const std::string& id : data->ShownParts()) {
            const Handle<PartState> part = data->GetPartState(id);
            // Parts hidden by isolating are only away for a time, so they are stored even when
            // just the seen ones are wanted, unless their subsystem is off.
            if (parts == Parts::AlsoHidden || IsSeen(*part) ||
                (comingBack.contains(id) && part->GetSubSystemObject()->IsActive()))
                scene._PartStateData.push_back(*part->_PartStateData());
        }
        return;
    }
    // Here every cached part is taken, hidden or not, whatever the caller asked for.
    for (const std::string& id : data->_CachedParts)
        scene._PartStateData.push_back(*data->GetPartState(id)->_PartStateData());
}

/// Each mode has its own, kept while another one is on.
void CaptureViews(SceneXML& scene) {
    const Handle<ModelView> view = ModelView::Instance();
    const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Handle<CameraController> camera = CameraController::s_Instance();
    // This relies on the order of ModelModes. In Action, the live view goes to Action while Model
    // and Micro get their kept ones; in a mode beyond Micro, the live view is written to all
    // three.
    const bool areKept = scene._ModelMode <= ModelModes::Micro;
    for (const ModelModes mode : {ModelModes::Model, ModelModes::Action, ModelModes::Micro}) {
        const KeptView& kept = view->Kept(mode);
        // The three values are assigned as one tuple, so their order has to match that of ViewIn:
        // model, camera, what is looked at.
        ViewIn(scene, mode) = std::tie(kept.model, kept.camera, kept.lookedAt);
        if (!areKept || scene._ModelMode == mode)
            ViewIn(scene, mode) = std::make_tuple(
                ModelHolderNonVRTransformValues{model.Position(), model.Rotation(), model.LocalScale()},
                camera ? camera->GetCurrentCameraPosition() : Vector3(0), view->NowLookedAt());
    }
}

void CaptureTools(SceneXML& scene) {
    // A tool that isn't found leaves its fields of the scene as they were made, so a scene can be
    // captured with any set of tools.
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    if (const auto explode = tools->Find<Tools::Explode>(); explode && explode->ExplodeEnabled())
        scene._ExplosionLevel = explode->_currentExplodeValue();
    if (const auto cut = tools->Find<DissolveController>()) {
        if (scene._IsVR)
            scene._DissolveVR = cut->GetStateForSceneVR();
        else
            scene._Dissolve = cut->GetStateForScene();
        scene._PulledParts = cut->PulledParts();
    }
    if (const auto marks = tools->Find<Tools::Spawner>()) {
        scene._ToolArtifacts = marks->GetToolArtifacts();
        scene._ToolArtifactGroups = marks->GetToolArtifactsGroups();
    }
    if (const auto paint = tools->Find<Tools::PaintTool>()) {
        scene._LineData = paint->GetLines();
        scene._LineViews = paint->GetLineViews();
    }
    if (const auto notes = Tools::ScreenNoteManager::Instance())
        scene._ScreenNoteData = notes->GetAllNotesData();
}

void CaptureSystemGroups(SceneXML& scene) {
    if (const auto groups = SystemIndependentMovementManager::s_Instance()) {
        scene._SystemGroups = groups->GetCachedGroupInfos();
        // The erase needs at least one entry, so the list of groups must always hold the body.
        scene._SystemGroups.erase(scene._SystemGroups.begin()); // the body itself
    }
}

void CaptureCutParts(SceneXML& scene) {
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_partStates) {
        // Every entry ends with a semicolon, also the last one. KeepParts hands the whole text to
        // SavedPart::ReadAll.
        if (part.ShownBeside())
            scene._CutParts += SavedPart{id, false, part.ShownBeside()}.ToText() + ";";
    }
}

void CaptureFadedOthers(SceneXML& scene) {
    const Handle<AnatomyFadeController> fade = PartToolsManager::s_FadeController();
    if (fade->FadedOthers().empty())
        return;
    scene._FadedOthers = fade->FadedOthers();
    scene._StandingOut = fade->StandingOut();
}

/// What one looked at may have been hidden, so that the scene lacks it: the view stays, and is about all
/// there.
std::optional<LookedAt> LookedAtIn(const SceneXML& scene) {
    // Works on a copy, so the scene keeps what it says. If the last look is at parts a and b and
    // the scene has b, both names stay; if it has neither, the list is emptied and the rest of the
    // look remains.
    std::optional<LookedAt> lookedAt = scene._ModelLookedAt;
    if (lookedAt && !lookedAt->looks.empty()) {
        std::vector<std::string>& parts = lookedAt->looks.back().parts;
        const auto& kept = scene._PartStateData;
        if (std::ranges::none_of(
                kept, [&](const PartStateData& part) { return std::ranges::count(parts, part._Id) > 0; }))
            parts.clear();
    }
    return lookedAt;
}

/// In a scene of the body, only this has hidden any of its parts. Ending it leads to the last look at others,
/// or to the whole body.
void ContinueIsolating(const SceneXML& scene) {
    std::vector<std::string> isolated, hidden;
    // The hidden flag alone tells the two groups apart: a and b shown with c hidden means that a
    // and b were isolated. With nothing hidden there is nothing to continue.
    for (const PartStateData& part : scene._PartStateData)
        (part._IsHidden ? hidden : isolated).push_back(part._Id);
    if (hidden.empty())
        return;
    PartToolsManager::s_IsolateController()->Continue(std::move(isolated), std::move(hidden));
    ModelView::Instance()->SetViewBeforeSingleParts({}, Vector3(0), {});
}

/// In headsets, the user's own eyes would give a picture of wherever he looks.
Handle<Camera> CreateSnapshotCamera() {
    constexpr std::uint32_t HandsAndInterface = 1 << InterfaceLayer | 1 << HandsLayer;
    constexpr float Angle = 54; // has a whole body in it
    constexpr Vector3 FromModel{0, -0.05f, 2};
    constexpr float BodyHeight = 1.75f;
    const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const std::optional<ShownThing>& thing = ModelView::Instance()->Thing();
    // The half size is in the model's own units, so it is doubled and scaled: 0.4 at a scale of 2
    // makes a height of 1.6.
    const float height = thing ? 2 * thing->halfSize.y * model.LocalScale().y : BodyHeight;
    SceneObject& object = Runtime::Current().Scene().Create("SceneSnapshotCameraVR");
    // The distance grows with the height, so that a small thing fills the picture as much as a
    // body does. A body of 1.75 is seen from 2 away, where 54 degrees take in about 2.04; a thing
    // of 0.175 is seen from 0.2.
    object.Transform().SetPosition(model.PointToWorld(thing ? thing->middle : Vector3(0)) +
                                   FromModel * (height / BodyHeight));
    object.Transform().SetLocalEuler({0, 180, 0});
    Camera& camera = object.Add<Camera>();
    camera.SetFieldOfView(Angle);
    camera.SetLayers(~HandsAndInterface);
    camera.SetBackground(ThemeManager::Instance()->_CurrentTheme._CameraBackground);
    return camera;
}

/// Others' scenes may tell anything.
std::optional<Rect> AreaSeenIn(const SceneXML& scene) {
    constexpr float Furthest = 3; // halves of the picture's height, as far as wide screens reach
    if (!scene._SeenArea)
        return std::nullopt;
    // Low (-1, -0.5) and high (1, 0.5) give a size of (2, 1), which passes. Swapped corners give a
    // negative size and are refused, and so is a value that isn't a number, since every comparison
    // with it is false.
    const Vector2 low = scene._SeenArea->low, size = scene._SeenArea->high - low;
    const bool isSound =
        glm::length(low) < Furthest && glm::length(size) < 2 * Furthest && size.x > 0 && size.y > 0;
    return isSound ? std::optional(Rect{low.x, low.y, size.x, size.y}) : std::nullopt;
}

} // namespace

SceneXML CaptureShown(Parts parts) {
    SceneXML scene;
    scene._ModelMode = AnatomyModule::Instance()->ModelMode();
    // CaptureParts chooses by the mode which parts to take, so the mode has to be set before.
    CaptureParts(scene, parts);
    scene._ActionId = ActionsManager::Instance()->_CachedActionId();
    scene._MicroId = MicroscopicManager::Instance()->CachedMicroscopicId();
    return scene;
}

SceneXML Capture(Parts parts) {
    // Movements are brought to their end first, so that the scene doesn't hold a view or a part
    // that is halfway.
    Gliding::EndAll();
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    SceneXML scene = CaptureShown(parts);
    scene._MuscleLevel = systems->MuscleLevel();
    scene._Gender = systems->SystemGender();
    // CaptureTools chooses by this flag which field the cut goes into, so it has to be set before.
    scene._IsVR = IsVR();
    CaptureViews(scene);
    CaptureCutParts(scene);
    CaptureFadedOthers(scene);
    CaptureTools(scene);
    CaptureSystemGroups(scene);
    scene._ActionPausedAt = ActionsManager::Instance()->PausedAt();
    scene._IsMicroDissected = MicroscopicManager::Instance()->IsDissected();
    scene._FeatureMapInfos = FeatureMappingManager::Instance()->GetFeatureMapInfo();
    return scene;
}

std::optional<Picture> TakePicture() {
    constexpr int Side = 256;
    const Handle<CameraController> controller = CameraController::s_Instance();
    // Only one of the two cameras is used: the controller's where there is a controller, else one
    // made for this picture alone.
    const Handle<Camera> own = controller ? nullptr : CreateSnapshotCamera();
    const Handle<Camera> camera = own ? own : controller->_CameraRef;
    std::optional<Picture> picture = HelperFunctions::GetScreenShot(camera, Side, Side);
    // The camera made here goes whether or not there is a picture; the controller's belongs to the
    // user and stays.
    if (own)
        own->Object().Destroy();
    // A picture without any width counts as none, so callers need to check only the optional.
    return picture && picture->width > 0 ? std::move(picture) : std::nullopt;
}

std::string NameByTime(const std::string& beginning) {
    return beginning + "_" + std::to_string(LocalTicks());
}

void Reset() {
    // Held to the end of the function, so that it spans all the resets below.
    const LockNet lock;
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    module->_ResetToolsUI();
    if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
        model->ResetModelHolderTransformValues();
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(false);
    ModelView::Instance()->Continue({});
    AnatomyDataManager::Instance()->DeleteAndClearCachedSpawnedParts(); // with their feature maps
    ActionsManager::Instance()->DeleteAndResetCache();
    MicroscopicManager::Instance()->DeleteAndResetCache();
}

void KeepParts(const SceneXML& scene) {
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    systems->ChangeModelGender(scene._Gender);
    systems->SetMuscleLevel(scene._MuscleLevel);
    // This fills the cached parts, which LeaveOutAllBut below and ShowParts later go by.
    data->CachePartsFromScene(scene._PartStateData);
    for (const SavedPart& cut : SavedPart::ReadAll(scene._CutParts)) {
        // An id without a part here is skipped, and the other cuts are still restored.
        if (const Handle<PartState> part = data->GetPartState(cut.id))
            part->ShowBeside(cut.cut);
    }
    systems->LeaveOutAllBut(data->_CachedParts);
    PartToolsManager::s_Instance()->ContinueFadingOthers(scene._FadedOthers, scene._StandingOut);
}

// KeepParts must have run before, since the parts come from the cache and not from the scene given
// here.
void ShowParts(std::shared_ptr<const SceneXML> scene, const Errand& errand, Action<> onComplete) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : data->_CachedParts) // others may have been switched off
        data->SetSystemActive(data->_partInfos.Find(id)->_SystemId, true);
    // The answer may come after this function has returned, so it holds the scene by its shared
    // pointer. Feature maps and isolating wait for it because they concern parts that have to be
    // there, and onComplete is called after them.
    RegionalManager::Instance()->SpawnCachedParts(errand.Answer([scene, onComplete] {
        const Handle<SystemsManager> systems = SystemsManager::Instance();
        systems->CorrectSubSystemActiveState(scene->_Gender);
        systems->SetSubSystemsOutlineActive(systems->_SkinOutlineIsOn()); // it went with the parts
        FeatureMappingManager::Instance()->SpawnFeatureMapsFromScene(scene->_FeatureMapInfos);
        ContinueIsolating(*scene);
        onComplete();
    }));
}

void PlaceModel(const SceneXML& scene) {
    const Handle<ModelView> view = ModelView::Instance();
    view->SetFullModelView(scene._ModelHolderValues, scene._ModelCameraPosition, LookedAtIn(scene));
    view->SetActionView(scene._ActionHolderValues, scene._ActionCameraPosition, scene._ActionLookedAt);
    view->SetMicroscopicView(scene._MicroHolderValues, scene._MicroCameraPosition, scene._MicroLookedAt);
    const KeptView& shown = view->Kept(AnatomyModule::Instance()->ModelMode());
    Engine::Transform& holder = AnatomyModule::Instance()->_ModelHolder->Transform();
    holder.SetPosition(shown.model._Position);
    holder.SetRotation(shown.model._Rotation);
    // The scale is taken over only from headset to headset; in any other case the holder keeps its
    // own.
    if (scene._IsVR && IsVR())
        holder.SetLocalScale(shown.model._Scale);
    const std::optional<ShownThing> thing = shown.Thing();
    StandsBeforeUser::ShowUser(holder, thing ? thing->middle : Vector3(0));
    // Between a headset and a screen only the model's position and rotation carry over. The
    // camera, what is looked at and the sizes below mean something only on the same kind of
    // device.
    if (scene._IsVR != IsVR())
        return;
    const Handle<CameraController> camera = CameraController::s_Instance();
    const Vector3 eye = camera ? shown.Eye() : Vector3(0);
    if (camera)
        camera->PlaceCamera(eye);
    // Without a stored look, what is seen is measured anew from where the eye is now.
    if (shown.lookedAt)
        view->Continue(*shown.lookedAt);
    else
        view->MeasureNext(eye);
    // A scene that doesn't tell its screen's width is treated like one from a wider screen, so its
    // place in the view isn't taken over below.
    const bool isNarrower =
        !scene._ScreenWidth || Subject::IsNarrower(Runtime::Current().Screen().Size(), *scene._ScreenWidth);
    PartInSight::Tell(isNarrower ? PartInSight::MovedBy::Others : PartInSight::MovedBy::User);
    Subject& subject = *Subject::Current();
    subject.sizeWhenSaved = scene._ViewSize;
    subject.widthWhenSaved = scene._ScreenWidth;
    subject.seenWhenSaved = AreaSeenIn(scene);
    constexpr float Furthest = 3; // others' scenes may tell anything
    // A place 2.9 from the origin is taken, one at 3 is not, and neither is one whose length isn't
    // a number.
    if (!isNarrower && scene._ViewPlace && glm::length(*scene._ViewPlace) < Furthest)
        subject.placeWhenSaved = scene._ViewPlace;
}

} // namespace Brantor::Anatomy::Workspace
