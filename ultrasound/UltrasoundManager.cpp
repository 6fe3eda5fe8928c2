/*
 * Holds the state of the ultrasound module: the probe with its type, depth, noise and attenuation,
 * the body's colours and the saved places. CreateProbe has to run before anything that touches
 * Probe; it also subscribes to the room's actions and to arriving parts. Changes from here and
 * from the room take the same path: a method applies the value, raises an event for whoever shows
 * it and shares a room action. RestoreClient turns the same state into an ordered list of actions
 * for a latecomer. A change of gender leaves an action in _settle, which lays probe and cloth on
 * the skin once that is there.
 */
#include "ultrasound/UltrasoundManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/SystemsManager.h"
#include "core/ModuleSwitch.h"
#include "core/util/Gliding.h"
#include "engine/Cause.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "multiuser/bus/WorkspaceActions.h"
#include "ultrasound/BedLift.h"
#include "ultrasound/DrapedCloth.h"
#include "ultrasound/ProbeCable.h"
#include "ultrasound/ProbeHand.h"
#include "ultrasound/ScanRectangle.h"
#include "ultrasound/UltrasoundLayers.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::PartState;

namespace Brantor::Ultrasound {

namespace {

Handle<UltrasoundManager> s_instance;

// The probe's cameras stand below an object of this scale, in whose units their heights count.
constexpr float UnitsInMetre = 3.6f;
// Both in metres. A linear picture is 0.06 high whatever the depth is; the rest of its reach is
// seen by sliding.
constexpr float AuthoredDepth = 0.1f, LinearHalfHeight = 0.03f;

bool IsMale() { return SystemsManager::Instance()->SystemGender() == Anatomy::Gender::MALE; }

bool IsLeftOut(const std::string& systemId) { return systemId == "S02" || systemId == "S07"; }

/// In universal time, so that it doesn't depend on where the user is.
std::string IdOf(std::chrono::system_clock::time_point time) {
    const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    const auto sinceStart = std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch());
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::gmtime(&seconds));
    // The added 1000 keeps leading zeros: 7 ms become "1007" and, without the first digit, "007".
    const std::string fraction = std::to_string(1000 + sinceStart.count() % 1000).substr(1);
    return "Pos_" + std::string(text) + "." + fraction;
}

} // namespace

Handle<UltrasoundManager> UltrasoundManager::Instance() { return s_instance; }

void UltrasoundManager::OnCreated() {
    s_instance = this;
    _ProbePositions.emplace("SavedProbePositions");
}

BedLift& UltrasoundManager::Bed() const { return *Object().Get<BedLift>(); }

// The camera's height is read before anything has moved the camera, because every later place is
// counted from it. The room is followed last, when Probe is there for the actions that arrive.
void UltrasoundManager::CreateProbe(Engine::Transform& body) {
    SceneObject& probe = ProbeTemplate.Instantiate(Scene(), &Transform());
    probe.Transform().SetLocalPosition(ProbeStartPos);
    probe.Transform().SetLocalEuler(ProbeStartRot);
    Probe = probe.Get<UltraProbeController>();
    Probe->ShowType(std::nullopt);
    _cameraHeight = Probe->USCamera->Transform().LocalPosition().z;
    if (const Handle<ProbeHand> hand = probe.Get<ProbeHand>())
        hand->LieOn(body);
    if (const Handle<ProbeCable> cable = Object().FindInChildren<ProbeCable>())
        cable->Follow(probe.Transform());
    FollowRoom();
    FollowSkin();
}

void UltrasoundManager::FollowRoom() {
    // The number comes from another program, so it is looked up among the probes of this one
    // before it is cast. An unknown type changes nothing here.
    FollowAction(*this, RoomActions::ProbeType, [this](std::int32_t type) {
        const bool isKnown = std::ranges::any_of(USProbeSettings.Probes, [type](const USProbeSet& set) {
            return std::int32_t(set.Probe) == type;
        });
        if (isKnown && type == std::int32_t(CurrentProbeSettings.Probe))
            ApplyDefaults(); // whoever has chosen it begins with them
        else if (isKnown)
            LoadProbe(USProbesIDs(type));
    });
    FollowAction(*this, RoomActions::ProbeSetting, [this](std::int32_t setting, float value) {
        if (setting == RoomActions::LinearPlace)
            return ChangeLinearCamSlide(value);
        const USProbeSet& now = CurrentProbeSettings;
        // The rows have to stand in the order of the numbers of ProbeSettings, as the same number
        // picks the row and the setting. LinearPlace is no such number and is dealt with before.
        const std::pair<float, float> ranges[] = {{now.MinDepth, now.MaxDepth},
                                                  {now.MinNoiseOpacity, now.MaxNoiseOpacity},
                                                  {now.MinShadowIntensity, now.MaxShadowIntensity}};
        // Clamped to the ranges of the probe that is loaded here, so a type has to arrive before
        // its settings.
        if (setting >= 0 && setting < std::int32_t(std::size(ranges)))
            Change(ProbeSettings(setting), std::clamp(value, ranges[setting].first, ranges[setting].second));
    });
    FollowAction(*this, RoomActions::ProbeReset, [this] { ResetProbeSettings(); });
    FollowAction(*this, RoomActions::Gender, [this](bool isMale) {
        // ChangeModelGender replaces the body and shares the change, so a message that says what
        // is already true ends here.
        if (isMale != IsMale())
            ChangeModelGender(isMale);
    });
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->TakeWorkspaces(*this);
    // The player is copied, since the routine goes on after the event's pointer may have ended.
    network->OnWorkspaceMissed.Add(*this, [this](const Player* player) {
        Start(Restore(player ? std::optional(*player) : std::nullopt));
    });
}

/// As soon as this program knows itself what the room shows.
Routine UltrasoundManager::Restore(std::optional<Player> player) {
    co_await Until([] { return !NetworkManager::Instance()->IsAwaitingWorkspace(); });
    // Stored only after the wait. Nothing suspends between this and RestoreClient, which takes it
    // out again, so two waiting routines can't swap their players.
    NetworkManager::State().PlayerToRestore = std::move(player);
    RestoreClient();
}

Routine UltrasoundManager::SpawnUSBody() {
    // The ids are copied first, so that no iterator into _systemInfos is held while the loop waits
    // for a system.
    std::vector<std::string> systems;
    for (const auto& [id, info] : AnatomyDataManager::Instance()->_systemInfos) {
        if (!IsLeftOut(id))
            systems.push_back(id);
    }
    for (const std::string& id : systems) {
        // Asked before each system, so that leaving the module ends the loop after the system
        // under way.
        if (ModuleSwitch::Current().IsLeaving())
            co_return;
        co_await SpawnSystem(id);
    }
}

// The id is taken by value because the routine outlives the call. Both lambdas hold copies of the
// Moment, and the wait relies on these sharing one state.
Routine UltrasoundManager::SpawnSystem(std::string id) {
    const Moment shown;
    SystemsManager::Instance()->EnableSystem(true, id, [shown] { shown.Happen(); });
    co_await Until([shown] { return shown.HasHappened(); });
}

void UltrasoundManager::AssignPartSelectionScript(SceneObject& part, PartState& state) {
    const bool isSkin = part.Name().find("N15") != std::string::npos;
    const std::string& system = state._PartInfo()._SystemId;
    // The first entry whose key occurs anywhere in the system's id wins, so a short key covers
    // several systems: "S1" would fit "S10" as well as "S15". The order of SystemsColors therefore
    // matters.
    const auto color = std::ranges::find_if(SystemsColors, [&](const USSystemColor& one) {
        return system.find(one.System) != std::string::npos;
    });
    // Inactive pieces are included, so that they have the right layer and colours when they are
    // shown later. A part without an entry still gets its layer and cut, and keeps its colours.
    for (const Handle<MeshRenderer>& renderer : part.FindAllInChildren<MeshRenderer>(Inactive::Include)) {
        renderer->Object().SetLayer(isSkin ? Layers::Skin : Layers::Parts);
        renderer->SetCut(nullptr, part); // its subparts are open where they meet
        if (color == SystemsColors.end())
            continue;
        renderer->SetColor("_CapColor", color->CapColor);
        renderer->SetColor("_Within", color->Within);
    }
}

void UltrasoundManager::ChangeShader() {
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
        AssignPartSelectionScript(*part->_PartObject, *part);
}

void UltrasoundManager::ChangeCapColor(const USSystemColor& color) {
    // Here the key has to be equal, while parts look for it within their system's id. A new entry
    // goes to the end, behind all that might fit the same parts.
    const auto known = std::ranges::find(SystemsColors, color.System, &USSystemColor::System);
    if (known == SystemsColors.end())
        SystemsColors.push_back(color);
    else
        *known = color;
    ChangeShader();
}

void UltrasoundManager::ChangeSystemsColors() {
    constexpr float MaxAcImpendance = 5;
    for (USSystemColor& color : SystemsColors)
        color.CalcUSCColor(MaxAcImpendance);
    ChangeShader();
}

std::vector<std::shared_ptr<const Material>> UltrasoundManager::GetMaterialsFromInstantiatedParts() {
    std::vector<std::shared_ptr<const Material>> materials;
    // What has no renderer or no material is left out, so a place in the result can't be matched
    // with the place of a part.
    const auto take = [&materials](const Handle<SceneObject>& object) {
        if (const auto renderer = GetFrom<MeshRenderer>(object); renderer && renderer->Material())
            materials.push_back(renderer->Material());
    };
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    for (const auto& [systemId, system] : body->_SpawnedSystems) {
        for (const std::string& id : system->_PartIds) {
            const Handle<PartState> part = body->GetPartState(id);
            take(part->_PartObject);
            for (const Handle<SceneObject>& subpart : part->_SubPartsObjects)
                take(subpart);
        }
    }
    return materials;
}

/// Whoever changes it tells the others where the probe lies on the new skin: those who only watch can't set
/// it down by themselves.
void UltrasoundManager::ChangeModelGender(bool isMale) {
    // Runs when the probe has settled, which may be long after this call; the handle is asked
    // again because the probe may be gone by then.
    const Action<> share = Cause::Kept([probe = Probe] {
        if (probe)
            probe->SharePose();
    });
    // The argument is evaluated before the call, so the probe's guidances are counted before the
    // body changes. The action also stays in _settle for a skin that comes later, when FollowSkin
    // runs it again.
    SystemsManager::Instance()->ChangeModelGender(isMale ? Anatomy::Gender::MALE : Anatomy::Gender::FEMALE,
                                                  _settle = SettlingFromNow(share));
    OnGenderChanged(isMale);
    ShareAction(RoomActions::Gender, isMale);
}

void UltrasoundManager::Settle() {
    // Replaces an action left by a change of gender, and with it the sharing of the pose. From now
    // on FollowSkin also has something to run.
    _settle = SettlingFromNow({});
    _settle();
}

Action<> UltrasoundManager::SettlingFromNow(Action<> onEnd) {
    // Guidances() is remembered now and compared when the action runs. If it was 4 and is 5 by
    // then, the probe has been guided meanwhile and stays where it is, but the cloth falls all the
    // same. The action can run more than once, so onEnd is handed on as a copy.
    return [self = Handle(this), onEnd = std::move(onEnd), before = Probe->Guidances()] {
        if (!self)
            return;
        if (self->Probe->Guidances() == before) // else somebody has it on this skin already
            self->SettleProbe(onEnd);
        self->SettleCloth();
    };
}

/// It may come long after everything else, when the connection was broken.
void UltrasoundManager::FollowSkin() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->OnPartSpawned.Add(*this, [this, data](const std::string& id) {
        // Both lookups are dereferenced: a part and its subsystem have to be in the tables before
        // the part is announced.
        const Anatomy::PartInfo& part = *data->_partInfos.Find(id);
        const Anatomy::Gender sex = data->_subSystemInfos.Find(part._SubSystemId)->_Gender; // hair has none
        // Without _settle nobody has asked for settling yet. Comparing the sex keeps out hair, and
        // a skin that belongs to the gender shown before.
        if (!_settle || part._SystemId != "S15" || sex != SystemsManager::Instance()->SystemGender())
            return;
        Probe->OnTakenAway(); // from where it waited without a skin
        _settle();
    });
}

void UltrasoundManager::SettleProbe(Action<> onEnd) {
    // onEnd is given to the hand; a probe without one never calls it.
    if (const Handle<ProbeHand> hand = Probe->Object().Get<ProbeHand>())
        hand->Settle(std::move(onEnd));
}

void UltrasoundManager::SettleCloth() {
    if (const Handle<DrapedCloth> cloth = Object().FindInChildren<DrapedCloth>())
        cloth->Fall();
}

// The pointer leads into USProbeSettings and holds as long as that list isn't changed. It is null
// for a type that isn't in the list.
const USProbeSet* UltrasoundManager::SettingsOf(USProbesIDs type) const {
    const auto found = std::ranges::find(USProbeSettings.Probes, type, &USProbeSet::Probe);
    return found == USProbeSettings.Probes.end() ? nullptr : &*found;
}

// CurrentProbeSettings has to be replaced before ApplyDefaults, which takes from it both the
// values and the way to place the camera. Listeners get OnProbeLoaded first, so they know the new
// ranges when the values arrive. For a type without settings no probe is shown, and the former
// settings go on.
void UltrasoundManager::LoadProbe(USProbesIDs type) {
    Probe->ShowType(std::nullopt);
    UltrasoundVisualization& picture = Probe->Visualization();
    if (const USProbeSet* settings = SettingsOf(type)) {
        CurrentProbeSettings = *settings;
        Probe->ShowType(type);
        // For a linear probe this is set once more by ApplyDefaults, as its field also says how
        // far the picture has been moved down.
        picture.SetScanField(FieldOf(type));
        OnProbeLoaded(*settings);
    }
    picture.OrigWidth = picture.DefaultWidth;
    picture.OrigHeight = picture.DefaultHeight;
    picture.CreateOrigTex();
    ApplyDefaults();
    ShareAction(RoomActions::ProbeType, std::int32_t(type));
}

// The room gets one action instead of three values; each program takes the defaults of the probe
// it has loaded.
void UltrasoundManager::ResetProbeSettings() {
    ApplyDefaults();
    ShareAction(RoomActions::ProbeReset);
}

void UltrasoundManager::ApplyDefaults() {
    Apply(ProbeSettings::Depth, CurrentProbeSettings.DefaultDepth);
    Apply(ProbeSettings::Noise, CurrentProbeSettings.DefaultNoiseOpacity);
    Apply(ProbeSettings::Attenuation, CurrentProbeSettings.DefaultShadowIntensity);
}

// Applied before it is shared, so that listeners here have heard of the value when it goes out.
void UltrasoundManager::Change(ProbeSettings setting, float value) {
    Apply(setting, value);
    ShareAction(RoomActions::ProbeSetting, std::int32_t(setting), value);
}

// Sets and announces without telling the room, so that ApplyDefaults can use it three times under
// a single action. The value is taken as it is: what the room sends has been clamped in
// FollowRoom.
void UltrasoundManager::Apply(ProbeSettings setting, float value) {
    UltrasoundVisualization& picture = Probe->Visualization();
    if (setting == ProbeSettings::Depth) {
        ApplyDepth(CurrentDepth = value);
    } else if (setting == ProbeSettings::Noise) {
        picture.SetNoiseOpacity(_noise = value);
    } else {
        picture.SetAttenuation(_attenuation = value);
    }
    OnSettingChanged(setting, value);
}

/// Where the cameras stand follows from type and depth alone, so that everybody in a room sees the same.
void UltrasoundManager::ApplyDepth(float depth) {
    if (CurrentProbeSettings.Probe == USProbesIDs::Linear)
        return ChangeDepthLinear(depth);
    // The upper edge stays at the probe's face while the picture grows downwards. At a depth of
    // 0.15 the camera goes down by 3.6 * 0.05 = 0.18 and sees 3.6 * 0.15 = 0.54 upwards, which
    // ends 0.36 above _cameraHeight, just as at 0.1.
    PlaceCamera(_cameraHeight - UnitsInMetre * (depth - AuthoredDepth), depth);
    const bool isCurved = CurrentProbeSettings.Probe == USProbesIDs::Curved;
    // At a depth of 0.1 the curved rectangle has scale 1 and the cardiac one 0.667.
    ScaleRectangle(isCurved ? Probe->CurvedRectangle : Probe->CardiacRectangle,
                   depth * (isCurved ? 10 : 6.67f));
}

void UltrasoundManager::ScaleRectangle(const Handle<SceneObject>& rectangle, float scale) {
    rectangle->Transform().SetLocalScale({scale, scale, 1});
}

void UltrasoundManager::PlaceCamera(float height, float halfHeight) {
    Vector3 place = Probe->USCamera->Transform().LocalPosition();
    place.z = height;
    Probe->USCamera->Transform().SetLocalPosition(place);
    Probe->USCamera->SetOrthographic(true, halfHeight);
}

/// The picture keeps its height. It begins at the probe's face and can be moved down to the depth.
void UltrasoundManager::ChangeDepthLinear(float depth) {
    const float highest = HighestLinearPlace();
    const float lowest = LowestLinearPlace(depth);
    Probe->LinearDepthRectangle->Transform().SetLocalScale(
        2 * UnitsInMetre * Vector3(LinearHalfHeight, depth, LinearHalfHeight));
    // A new depth puts the picture back to the top, so a place of the slide holds only until the
    // next change of depth.
    PlaceLinearPicture(highest);
    OnLinearReach(lowest, highest);
}

/// Where the picture begins at the probe's face.
float UltrasoundManager::HighestLinearPlace() const {
    // 3.6 * 0.07 = 0.252 above _cameraHeight. With the half height of 0.03 the upper edge is again
    // 0.36 above it, as for the other types.
    return _cameraHeight + UnitsInMetre * (AuthoredDepth - LinearHalfHeight);
}

float UltrasoundManager::LowestLinearPlace(float depth) const {
    // With a MinDepth of 0.03 and a depth of 0.05 the slide reaches 2 * 3.6 * 0.02 = 0.144 down;
    // at MinDepth it has no room at all. The absolute value keeps the lowest place from rising
    // above the highest, which std::clamp needs.
    return HighestLinearPlace() - 2 * UnitsInMetre * std::abs(CurrentProbeSettings.MinDepth - depth);
}

void UltrasoundManager::ChangeLinearCamSlide(float place) {
    if (CurrentProbeSettings.Probe != USProbesIDs::Linear)
        return;
    // Clamped here for the room and the windows alike; events and room get the clamped place.
    PlaceLinearPicture(std::clamp(place, LowestLinearPlace(CurrentDepth), HighestLinearPlace()));
    OnLinearMoved(_linearPlace);
    ShareAction(RoomActions::ProbeSetting, RoomActions::LinearPlace, _linearPlace);
}

void UltrasoundManager::PlaceLinearPicture(float place) {
    _linearPlace = place;
    PlaceCamera(place, LinearHalfHeight);
    ScanField field = ScanField::Linear();
    // How many picture heights lie between the probe's face and the upper edge. A place 0.144
    // below the highest is 0.04 m, and so 0.04 / 0.06 = 0.67 heights. The visualization needs this
    // to let the sound pass what lies above the picture.
    field.below = (HighestLinearPlace() - place) / UnitsInMetre / (2 * LinearHalfHeight);
    Probe->Visualization().SetScanField(field);
    Vector3 frame = Probe->LinearRectangle->Transform().LocalPosition();
    // The frame stands at the upper edge of what the camera sees, 3.6 * 0.03 = 0.108 above the
    // camera.
    frame.z = place + UnitsInMetre * LinearHalfHeight;
    Probe->LinearRectangle->Transform().SetLocalPosition(frame);
}

Result<> UltrasoundManager::SaveProbePosition(const std::string& name) {
    auto time = std::chrono::system_clock::now();
    const auto isTaken = [&] {
        return std::ranges::any_of(ProbePositions(),
                                   [id = IdOf(time)](const Position& one) { return one->PosID == id; });
    };
    // The id is the key for removal, so it has to be unique. Two places saved within one
    // millisecond get different ones, as the time moves on until it is free.
    while (isTaken())
        time += std::chrono::milliseconds(1);
    // Stored through ToFirst and read back through FromFirst in LoadProbePosition; the two have to
    // undo each other, whatever the bed has done in between.
    const auto position = std::make_shared<ProbePosition>(
        ProbePosition{IdOf(time), name, Bed().ToFirst(Probe->Transform().Position())});
    const Result<> saved = _ProbePositions->AddElement(position);
    OnPositionSaved(position);
    return saved;
}

void UltrasoundManager::LoadProbePosition(const ProbePosition& position) {
    const Handle<ProbeHand> hand = Probe->Object().Get<ProbeHand>();
    // Only the place is saved. How the probe is turned there is asked from the hand anew, which
    // must exist.
    const Vector3 place = Bed().FromFirst(position.Position);
    Probe->PlaceAt(place, hand->UprightAt(place));
}

Result<> UltrasoundManager::RemoveProbePosition(const std::string& id) {
    const auto found =
        std::ranges::find(ProbePositions(), id, [](const Position& one) { return one->PosID; });
    // The shared pointer is copied, so that the entry lives on while the list drops it. An unknown
    // id changes nothing.
    return found == ProbePositions().end() ? Result<>() : _ProbePositions->RemoveElement(Position(*found));
}

Result<> UltrasoundManager::ClearAllProbePositions() { return _ProbePositions->RemoveAllElements(); }

/// In this order: each of the first ones changes what the next ones say.
void UltrasoundManager::RestoreClient() {
    if (!NetworkManager::Instance()->CheckIfRoom())
        return;
    // Ended first, so that the poses read below aren't those of a movement still under way.
    Gliding::EndAll();
    WorkspaceActions actions;
    actions.Add(RoomActions::Gender, IsMale());
    // Comes before the settings, because a receiver sets all three to their defaults on it, even
    // when it has that type already.
    actions.Add(RoomActions::ProbeType, std::int32_t(CurrentProbeSettings.Probe));
    actions.Add(RoomActions::BodyPosition, Bed().BodyPosition(), {}, {});
    actions.Add(RoomActions::BodyRotation, Bed().BodyRotation(), {});
    actions.Add(RoomActions::ProbePose.Key(), Probe->Pose());
    const std::pair<ProbeSettings, float> settings[] = {{ProbeSettings::Depth, CurrentDepth},
                                                        {ProbeSettings::Noise, _noise},
                                                        {ProbeSettings::Attenuation, _attenuation}};
    for (const auto& [setting, value] : settings)
        actions.Add(RoomActions::ProbeSetting, std::int32_t(setting), value);
    // Sent after the depth, which puts the picture at its highest place. That is why the highest
    // itself needn't be sent. The comparison may be exact, as PlaceLinearPicture has stored the
    // result of the same function.
    if (CurrentProbeSettings.Probe == USProbesIDs::Linear && _linearPlace != HighestLinearPlace())
        actions.Add(RoomActions::ProbeSetting, RoomActions::LinearPlace, _linearPlace);
    // Taken out, so that the next call without a player speaks to all again instead of to this
    // one.
    const std::optional<Player> joined = std::exchange(NetworkManager::State().PlayerToRestore, std::nullopt);
    actions.SendTo(joined.value_or(Player()));
    OnClientRestored(joined ? &*joined : nullptr);
}

} // namespace Brantor::Ultrasound
