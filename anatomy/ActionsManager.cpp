/*
 * Shows one action at a time on the anatomy model: it spawns the parts that the action lists,
 * binds them to the bones of a common rig and lets the rig's limbs play the movements. Begin has
 * to finish first, for it loads the lists, the addresses and the rig. Show then leads through
 * Spawn, Load and BringRest, and a newer request makes the older routines give up at their next
 * check. Playback walks _animationClips, the names of the movements now set on the rig.
 * SwitchPlaying, SwitchLooping and Stop also tell the room.
 */
#include "anatomy/ActionsManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/ListedIds.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LateContent.h"
#include "ui/services/NotSaved.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

constexpr const char* HeartClip = "S08_HEART";
// The first nine characters of a part's file name are its id in the older lists.
constexpr std::size_t PartIdLength = 9;
/// Before the end, so that what isn't repeated rests where it began.
constexpr double StopPoint = 0.95;

/// "S08_HEART" of "Assets/Animations2021/A08Beat/S08_HEART@A08Beat.anim".
std::string ClipOf(const std::string& address) {
    // Without a slash rfind gives npos, and npos + 1 is 0, so the whole address counts as the
    // name.
    const std::string name = address.substr(address.rfind('/') + 1);
    return name.substr(0, name.find('@'));
}

/// The folder that is `above` levels above a file; empty when it lies less deep.
std::string FolderOf(const std::string& address, std::size_t above) {
    // For "Models/A/B/part.prefab", 1 gives "B" and 2 gives "A".
    const std::vector<std::string_view> names = Split(address, '/');
    return names.size() > above ? std::string(names[names.size() - 1 - above]) : "";
}

/// The end of one is 1, not the beginning of the next.
float ShareOf(double time) {
    // The time counts whole rounds too: 2.3 gives 0.3, 2 gives 1, and 0 stays 0.
    return float(time > 0 && time == std::floor(time) ? 1 : time - std::floor(time));
}

} // namespace

Handle<ActionsManager> ActionsManager::Instance() { return Runtime::Current().Single<ActionsManager>(); }

// The four loads run side by side. What depends on more than one of them waits until all have
// ended.
Routine ActionsManager::Begin() {
    std::vector<Routine> loads;
    loads.push_back(LoadPartsAndBones());
    loads.push_back(
        RemoteContentLoader::LoadAssetsByLabels<TextAsset>({"xmlanimations"}, [this](const auto& lists) {
            for (const TextAsset& file : lists.front())
                _actionXMLsDict.Add(file.name, file.text);
        }));
    loads.push_back(
        RemoteContentLoader::InstatiateObject("Assets/Animations2021/3D_Vitrane_Animations_urp.prefab",
                                              [this](SceneObject& rig) { TakeRig(rig); }));
    loads.push_back(RemoteContentLoader::LoadAssetAddressesByLabels(
        {"animationclip"}, [this](const auto& lists) { _animationClipsAddresses = lists.front(); }));
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(loads));
    // Needs both the rig and the bone lines, which come from different loads.
    co_await BindBones();
    _favoriteActions.emplace("FavoriteActions");
    // Comes last, so that an action shown by the room finds the lists and the rig in place.
    FollowRoom();
}

void ActionsManager::FollowRoom() {
    FollowAction(*this, RoomActions::ShowAction, [this](const std::string& id) { ActionsListener(id); });
    FollowAction(*this, RoomActions::StopAnimation, [this] { StopAnimation(true); });
    // The time is set before the state. Both are also remembered, in _firstSecond and _isHeld, so
    // they count even when the movements are still on their way: the play step of Show applies
    // them.
    FollowAction(*this, RoomActions::PlayAnimation, [this](bool status, std::optional<float> time) {
        if (time)
            GoTo(*time);
        PlayPauseAnimation(status);
    });
    FollowAction(*this, RoomActions::LoopAnimation, [this](bool status) { LoopAnimation(status); });
}

void ActionsManager::ActionsListener(const std::string& ActionID, Action<> onComplete) {
    ShareAction(RoomActions::ShowAction, ActionID);
    EnableAction(ActionID, CoverUntilDone(std::move(onComplete)));
}

void ActionsManager::SwitchPlaying(bool isPlaying) {
    PlayPauseAnimation(isPlaying);
    // Shares seconds rather than a share of the clip, the same measure that GoTo takes on the
    // other side.
    ShareAction(RoomActions::PlayAnimation, isPlaying, PlayedSeconds());
}

void ActionsManager::SwitchLooping(bool isLooping) {
    LoopAnimation(isLooping);
    ShareAction(RoomActions::LoopAnimation, isLooping);
}

void ActionsManager::Stop() {
    StopAnimation(true);
    ShareAction(RoomActions::StopAnimation);
}

Routine ActionsManager::End() {
    // Before the rig goes, because ForgetMovements still reaches the players on its limbs.
    DeleteParts();
    if (_animationRig)
        _animationRig->Destroy();
    // May end this object, so no member is touched after it.
    Runtime::Current().Drop<ActionsManager>();
    co_await NextFrame();
}

// One after the other, unlike the loads in Begin: TakeBones looks up the parts that TakeParts
// adds.
Routine ActionsManager::LoadPartsAndBones() {
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/AddressablesAnimationsPath.xml", [this](const std::string& text) { TakeParts(text); });
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/AddressablesAnimations.xml", [this](const std::string& text) { TakeBones(text); });
}

void ActionsManager::TakeParts(const std::string& text) {
    LoadDataFromXml list;
    if (const Result<> read = list.LoadXMLFromString(text); !read)
        return Log::Error("The parts of actions: " + read.Why());
    for (const std::string& entry : list.HolderPaths) {
        // An entry in which no address is found is skipped, and the others still count.
        if (const std::optional<RemoteAssetItem> part = AddressIn(entry))
            _ActionParts.Add(part->_Id, ActionPart{*part});
    }
}

void ActionsManager::TakeBones(const std::string& text) {
    LoadAnimDataFromXml list;
    if (const Result<> read = list.LoadXMLFromString(text); !read)
        return Log::Error("The bones of actions: " + read.Why());
    // Kept as raw lines, because the rig that holds the bones may not have come yet; BindBones
    // reads them later.
    _idsAndBoneNames = std::move(list.HolderPaths);
    for (const AnimInfo& info : list.AnimHolderPositions) {
        // Positions for parts that the first list doesn't name are passed over.
        ActionPart* part = _ActionParts.Find(info.id);
        if (!part)
            continue;
        part->_Position = info._AnimPosition;
        part->_EulerAngles = info._AnimRotation;
    }
}

void ActionsManager::TakeRig(SceneObject& rig) {
    _animationRig = rig;
    rig.Transform().SetParent(&AnatomyModule::Instance()->_ModelHolder->Transform());
    rig.Transform().SetLocalPosition(AnatomyModule::_ModelOffset);
    // Only direct children of the rig are looked at. The name of a limb is the key by which Load
    // finds its player, so it must equal the clip's name as ClipOf gives it.
    for (const Engine::Transform* limb : rig.Transform().Children()) {
        if (const Handle<MovementPlayer> player = limb->Object().Get<MovementPlayer>())
            _actionAnimators.Add(limb->Object().Name(), player);
    }
}

Routine ActionsManager::BindBones() {
    constexpr std::size_t LinesInFrame = 50;
    // The rig is checked in each round, since it may be destroyed while the routine waits for a
    // frame.
    for (std::size_t line = 0; _animationRig && line < _idsAndBoneNames.size(); ++line) {
        // A line holds an id, the index of the root bone and then the bones' names:
        // "P1;1;Hip;Knee" binds P1 to Hip and Knee with Knee as its root.
        const std::vector<std::string_view> fields = Split(_idsAndBoneNames[line], ';');
        const std::string id(fields[0]);
        const std::optional<int> root = fields.size() > 2 ? ParseInt(fields[1]) : std::nullopt;
        std::vector<Handle<Engine::Transform>> bones;
        for (std::size_t i = 2; i < fields.size(); ++i)
            bones.push_back(_animationRig->Transform().Find(fields[i]));
        // One missing bone or a root outside the list refuses the whole line. The part then stays
        // unbound, since bones are matched to the mesh by position and a gap would shift them.
        if (!root || *root < 0 || std::size_t(*root) >= bones.size() ||
            std::ranges::find(bones, nullptr) != bones.end()) {
            Log::Error("The rig lacks bones of " + id);
            continue;
        }
        // Adds the part if the list of addresses lacks it. Such a part can't be spawned by itself,
        // but TakePart may find it as the name of a child and bind it.
        ActionPart& part = _ActionParts[id];
        part._Id = id;
        part._rootBone = std::size_t(*root);
        part._bones = std::move(bones);
        if (line % LinesInFrame == 0)
            co_await NextFrame();
    }
}

// Tries the newer format first, which has a pose. If that can't be read or lists no parts, the
// older one is tried, which gives only paths. Nothing is returned for an unknown action or when
// both fail.
std::optional<ActionsManager::Content> ActionsManager::Read(const std::string& action) const {
    const std::string* text = _actionXMLsDict.Find(action);
    if (!text)
        return std::nullopt;
    Content content;
    DevelopmentTools::Precon view;
    const Result<> read = view.LoadXMLFromTextAsset(*text);
    if (read && !view.Parts.empty()) {
        content.parts = view.Parts;
        content.pose = view;
    } else {
        LoadXmlAnimations older;
        if (const Result<> found = older.LoadXMLFromTextAsset(*text); !found) {
            Log::Error("The action " + action + ": " + found.Why());
            return std::nullopt;
        }
        // Cuts the folders off and keeps the id: "x/y/ABCDEFGHI_left" gives "ABCDEFGHI".
        for (const std::string& path : older.AllChildsItemsNames)
            content.parts.push_back(path.substr(path.rfind('/') + 1).substr(0, PartIdLength));
    }
    // Leaves only parts with a known address, so Show, Spawn and BringRest can look them up
    // without checking again.
    std::erase_if(content.parts, [&](const std::string& id) {
        const ActionPart* part = _ActionParts.Find(id);
        return !part || part->_Address.empty();
    });
    return content;
}

void ActionsManager::EnableAction(const std::string& action, Action<> onComplete, Action<> onActionReady) {
    if (!_actionXMLsDict.contains(action)) // of a friend with newer content, or a star from before
        return onComplete();
    // Remembered before the mode is checked, so an action chosen in another mode is shown by
    // SelectActionMode later.
    _cachedAction = action;
    _cachedPlace = Place::AsAuthored;
    if (AnatomyModule::Instance()->ModelMode() != ModelModes::Action)
        return onComplete();
    Show(action, Place::AsAuthored, std::move(onComplete), std::move(onActionReady));
}

// Changes from what is shown now to the action. Parts that both have stay, the others are
// destroyed, and the missing ones are spawned. AsAuthored starts afresh with the action's pose;
// AsItWas keeps the view and a pause.
void ActionsManager::Show(const std::string& action, Place place, Action<> onComplete,
                          Action<> onActionReady) {
    const std::optional<Content> content = Read(action);
    // Replacing the request is what stops the routines of the former action: they hold its watch
    // and check it after waiting.
    _request = Errand(*this);
    // Must come before _firstSecond is settled, for it stores there how far the old movements had
    // played.
    ForgetMovements();
    _isHeld = _isHeld && place == Place::AsItWas;
    // Only a pause keeps its place: held at 3.2 seconds it goes on from 3.2, while an action that
    // was playing starts again from 0.
    _firstSecond = _isHeld ? _firstSecond : 0;
    if (!content)
        return onComplete();
    OnPlayingSwitched(!_isHeld);
    _cachedPlace = Place::AsItWas; // from now on
    if (content->pose && place == Place::AsAuthored)
        OnPose(*content->pose);
    Ids missing = content->parts, unwanted;
    std::erase_if(missing, [&](const std::string& id) { return PartExists(id); });
    // The ids are collected first, since erasing from the container during this loop would disturb
    // it.
    for (const auto& [id, object] : _spawnedActionPartsObjects) {
        if (!IsListed(content->parts, id))
            unwanted.push_back(id);
    }
    for (const std::string& id : unwanted) {
        (*_spawnedActionPartsObjects.Find(id))->Destroy();
        _spawnedActionPartsObjects.Erase(id);
    }
    // Holds a handle to this object and sets the time before the speed, so that playing starts
    // from the right place.
    const Action<> play = [self = Handle(this), onActionReady] {
        self->GoTo(self->_firstSecond);
        self->PlayPauseAnimation(!self->_isHeld);
        self->OnActionSpawned();
        onActionReady();
    };
    const Errand::Watch isWanted = _request.Watched();
    // The waived count is read now, before parts and movements are asked for, and goes to
    // BringRest with the action.
    const Action<> playAll = [=, this, waived = Runtime::Current().RemoteAssets().Waived()] {
        play();
        BringRest(action, waived);
    };
    // onComplete comes as soon as the parts stand, without waiting for the movements. These load
    // afterwards, and onActionReady follows once they play.
    CoroutineInvoker::Instance()->RunFeature(Spawn(isWanted, std::move(missing), [=, this] {
        onComplete();
        const Running coming = CoroutineInvoker::Instance()->Start(Load(isWanted, action, playAll));
        LateContent::Instance()->TellWhile([=] { return isWanted && !coming.HasEnded(); });
    }));
}

// Adds a single part that can be selected. An unknown part, one without an address or one already
// there completes at once.
void ActionsManager::SpawnActionPart(const std::string& partId, Action<> onComplete) {
    const ActionPart* part = _ActionParts.Find(partId);
    if (!part || part->_Address.empty() || PartExists(partId))
        return onComplete();
    // A request under way is shared, because a new one would cancel the action that is still
    // coming.
    if (!_request.IsUnderWay())
        _request = Errand(*this);
    CoroutineInvoker::Instance()->RunFeature(
        Spawn(_request.Watched(), {partId}, std::move(onComplete), Use::Selected));
}

void ActionsManager::BringRest(const std::string& action, int waived) {
    // Show has read the same action before it asked for this, so there is content here.
    const std::optional<Content> content = Read(action);
    std::vector<std::string> missing;
    // Parts and movements that still aren't there after loading are gathered by address.
    for (const std::string& id : content->parts) {
        if (!PartExists(id))
            missing.push_back(_ActionParts.Find(id)->_Address);
    }
    for (const std::string& address : MovementsOf(action)) {
        if (!IsListed(_animationClips, ClipOf(address)))
            missing.push_back(address);
    }
    // Shows the action again once the rest has come. What already stands is kept, and only the
    // gaps are filled.
    const auto show = [this, action] { Show(action, Place::AsItWas, {}, {}); };
    if (!missing.empty() &&
        !LateContent::Instance()->Bring(std::move(missing), waived, _request.Watched(), show))
        LateContent::TellThatItLacks();
}

// Every id must be in _ActionParts, because the entries are copied without a check. If the request
// is replaced meanwhile, neither OnPartsChanged nor onComplete is called.
Routine ActionsManager::Spawn(Errand::Watch isWanted, Ids parts, Action<> onComplete, Use use) {
    const Arriving models;
    std::map<std::string, ActionPart> wanted; // ours may go before they come
    for (const std::string& id : parts)
        wanted.emplace(id, *_ActionParts.Find(id)).first->second.isSelectable = use == Use::Selected;
    co_await RemoteContentLoader::InstatiateListOfObjectsFromDictinary(
        parts, std::move(wanted), [](const auto& all, const std::string& id) { return all.at(id)._Address; },
        [this, isWanted](SceneObject& object, const ActionPart& part, int) {
            // A part can arrive after its request has ended, or twice when two callers asked for
            // it; the surplus object is destroyed.
            if (!isWanted || PartExists(part._Id))
                return object.Destroy();
            TakePart(object, part);
        },
        {}, ShowProgress);
    if (!isWanted)
        co_return;
    OnPartsChanged();
    onComplete();
}

void ActionsManager::TakePart(SceneObject& object, const ActionPart& part) {
    object.Transform().SetParent(&HolderFor(part._Address));
    const Handle<MeshRenderer> renderer = object.Get<MeshRenderer>();
    const Handle<MeshCollider> collider = object.Get<MeshCollider>();
    if (collider && !part.isSelectable)
        collider->Destroy(); // nothing is selected while it moves
    // A part to be selected needs something to be hit by, so one without a collider gets it from
    // its own mesh.
    if (!collider && renderer && part.isSelectable)
        object.Add<MeshCollider>().SetTree(TreeOf(*renderer->Mesh()));
    // A mesh with a skin is placed by its bones, so its own position and angles are zero; adding
    // the listed ones would move it twice.
    const bool isMoved = renderer && !renderer->Mesh()->Skin().rests.empty();
    object.Transform().SetLocalPosition(isMoved ? Vector3(0) : part._Position);
    object.Transform().SetLocalEuler(isMoved ? Vector3(0) : part._EulerAngles);
    Follow(object, part);
    // Children are bound too if the text before the first underscore is a known id: "P1_left" is
    // looked up as "P1".
    for (const Engine::Transform* child : object.Transform().Children()) {
        const std::string& name = child->Object().Name();
        if (const ActionPart* subpart = _ActionParts.Find(name.substr(0, name.find('_'))))
            Follow(child->Object(), *subpart);
    }
    // Registered before ActionOnNewPart, so that its listeners already find the part.
    _spawnedActionPartsObjects.Add(part._Id, object);
    if (part.isSelectable)
        ActionOnNewPart(object, part._Id);
}

void ActionsManager::Follow(SceneObject& object, const ActionPart& part) const {
    const Handle<MeshRenderer> renderer = object.Get<MeshRenderer>();
    // The bones must match the mesh's rests in number. A mesh with 3 rests and a part with 2 bones
    // is left as it is.
    if (renderer && !part._bones.empty() && renderer->Mesh()->Skin().rests.size() == part._bones.size())
        renderer->SetBones(part._bones, part._rootBone);
}

// Finds or makes the two levels above a part, named after its folders: "Models/A/B/part.prefab"
// goes to B below A below the model.
Engine::Transform& ActionsManager::HolderFor(const std::string& address) {
    const auto find = [](auto& holders, const std::string& name, Engine::Transform& parent) -> auto& {
        // Adding an empty entry tells whether the name is new, and only then is an object created
        // for it.
        const auto [entry, isNew] = holders.Add(name, nullptr);
        if (isNew)
            holders[name] = parent.Scene().Create(name, &parent);
        return holders[name]->Transform();
    };
    Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    Engine::Transform& system = find(_spawnedActionSystemObjects, FolderOf(address, 2), model);
    system.SetLocalPosition(AnatomyModule::_ModelOffset);
    const std::string name = FolderOf(address, 1);
    Engine::Transform& subsystem = find(_spawnedActionSubsystemObjects, name, system);
    constexpr std::size_t SubsystemIdLength = 5;
    // The first five characters of the folder's name are the key. Without an entry the subsystem
    // stays where it was created.
    if (const SubSystemInfo* info =
            AnatomyDataManager::Instance()->_subSystemInfos.Find(name.substr(0, SubsystemIdLength)))
        subsystem.SetLocalPosition(info->_LocalPosition);
    return subsystem;
}

std::vector<std::string> ActionsManager::MovementsOf(const std::string& action) const {
    std::vector<std::string> addresses = _animationClipsAddresses;
    // The action's id may stand anywhere in the address, in a folder as well as in the file's
    // name.
    std::erase_if(addresses,
                  [&](const std::string& address) { return address.find(action) == std::string::npos; });
    return addresses;
}

Routine ActionsManager::Load(Errand::Watch isWanted, std::string action, Action<> play) {
    const Arriving movements;
    const std::vector<std::string> all = MovementsOf(action);
    for (const std::string& address : all) {
        // Loaded one by one, which keeps the order of the addresses. The captured references stay
        // valid because the routine waits here.
        co_await RemoteContentLoader::LoadAsset<MovementRef>(address, [&](const MovementRef& movement) {
            if (!isWanted)
                return;
            const std::string clip = ClipOf(address);
            const Handle<MovementPlayer>* player = _actionAnimators.Find(clip);
            // A clip without a player is never added, so each name in _animationClips has one. The
            // playback methods rely on this when they look players up without a check.
            if (!player || !*player)
                return Log::Error("The rig has nothing that plays " + address);
            (*player)->SetMovement(movement);
            _animationClips.push_back(clip);
            // Overwritten by each clip, so the last one loaded sets the time for PlayedSeconds and
            // GetActionTime, whatever its length.
            _longestClipIndex = clip;
        });
        if (!isWanted)
            co_return;
    }
    play();
}

// The middle of the box around all parts, not the mean of their centers, so many small parts don't
// pull it aside. Without parts it is the origin.
Vector3 ActionsManager::FindCenter() const {
    Box all;
    for (const auto& [id, part] : _spawnedActionPartsObjects)
        all.Add(BoundsOf(*part));
    return all.IsEmpty() ? Vector3(0) : all.Center();
}

// Puts all clips at 0, 1/8 and so on up to 7/8, calls look at each, and then restores their times.
// look must not change the list of clips, because the times are restored by index.
void ActionsManager::VisitMoments(const Action<>& look) {
    constexpr int Moments = 8;
    std::vector<double> times;
    for (const std::string& clip : _animationClips)
        times.push_back((*_actionAnimators.Find(clip))->Time());
    for (int moment = 0; moment < Moments; ++moment) {
        for (const std::string& clip : _animationClips)
            (*_actionAnimators.Find(clip))->SetTime(double(moment) / Moments);
        look();
    }
    for (std::size_t i = 0; i < times.size(); ++i)
        (*_actionAnimators.Find(_animationClips[i]))->SetTime(times[i]);
}

// While the heart's clip is loaded it runs at 4.8 and the others at 0.8; without it they run at 1.
float ActionsManager::SpeedOf(const std::string& clip) const {
    constexpr float HeartSpeed = 4.8f, SpeedBesideHeart = 0.8f;
    return clip == HeartClip ? HeartSpeed : IsListed(_animationClips, HeartClip) ? SpeedBesideHeart : 1;
}

void ActionsManager::PlayPauseAnimation(bool play) {
    // The wish is kept even when no movement is there yet, while _isPlaying is true only if
    // something can move.
    _isHeld = !play;
    _isPlaying = play && !_animationClips.empty();
    for (const std::string& clip : _animationClips)
        (*_actionAnimators.Find(clip))->SetSpeed(play ? SpeedOf(clip) : 0);
    OnPlayingSwitched(play);
}

// A false status is ignored here and in PauseAnimation, not taken for the opposite.
void ActionsManager::PlayAnimation(bool status) {
    if (status)
        PlayPauseAnimation(true);
}

void ActionsManager::PauseAnimation(bool status) {
    if (status)
        PlayPauseAnimation(false);
}

// Pauses and goes back to the beginning; the parts and movements stay.
void ActionsManager::StopAnimation(bool status) {
    if (status)
        SetTimes(0);
}

// Takes a share of the clip, so 0.5 puts each clip at its own middle. Values outside 0 to 1 change
// nothing.
void ActionsManager::SetToTime(float time) {
    if (time >= 0 && time <= 1)
        SetTimes(double(time));
}

void ActionsManager::SetTimes(double time) {
    PlayPauseAnimation(false);
    for (const std::string& clip : _animationClips)
        (*_actionAnimators.Find(clip))->SetTime(time);
    // GetActionTime answers from this while nothing plays, so it must follow the clips.
    _lastTime = time;
    _firstSecond = 0;
}

float ActionsManager::PlayedSeconds() const {
    const Handle<MovementPlayer>* player = _actionAnimators.Find(_longestClipIndex);
    if (!player || !*player || !(*player)->Movement())
        return _firstSecond;
    return float((*player)->Time()) * (*player)->Movement()->seconds / SpeedOf(_longestClipIndex);
}

// The reverse of PlayedSeconds: 2.5 seconds at speed 0.8 in a clip of 4 seconds is a time of 0.5.
// Clips of other lengths or speeds get other times for the same second, which keeps them in step.
void ActionsManager::GoTo(float playedSeconds) {
    constexpr float Longest = 100'000;
    _firstSecond = std::clamp(playedSeconds, 0.0f, Longest);
    for (const std::string& clip : _animationClips) {
        MovementPlayer& player = **_actionAnimators.Find(clip);
        player.SetTime(double(_firstSecond * SpeedOf(clip) / player.Movement()->seconds));
        _lastTime = player.Time(); // the last one tells it
    }
}

// Besides telling the time it ends an action that isn't repeated, so it has to be called regularly
// while one plays.
float ActionsManager::GetActionTime() {
    const Handle<MovementPlayer>* player = _actionAnimators.Find(_longestClipIndex);
    if (!_isPlaying || !player || !*player)
        return ShareOf(_lastTime);
    const double before = std::exchange(_lastTime, (*player)->Time());
    // Counts the stop points passed. From 0.90 to 0.96 the count goes from 0 to 1 and the action
    // stops; one resumed at 0.97 already has 1 and plays on until 1.95.
    const auto endsBy = [](double time) { return std::floor(time + 1 - StopPoint); };
    if (_isLooping || endsBy(_lastTime) <= endsBy(before)) // a slow frame may go far beyond
        return ShareOf(_lastTime);
    // Stops before telling the listeners, so they find the action at rest, and the time given back
    // is 0.
    StopAnimation(true);
    OnActionStopped();
    return ShareOf(_lastTime);
}

void ActionsManager::SelectActionMode(Action<> onComplete) {
    const auto end = [self = Handle(this), onComplete] {
        self->OnActionModeSelected();
        onComplete();
    };
    // Skipped for an action chosen in another mode and not shown yet, since Show brings the pose
    // that belongs to it.
    if (_cachedPlace == Place::AsItWas || _cachedAction.empty())
        OnActionModeReturning();
    if (_cachedAction.empty())
        return end();
    Show(_cachedAction, _cachedPlace, end, {});
}

void ActionsManager::CacheActions() {
    // The parts stay here; DeleteAndCacheActions removes them between the same two calls.
    OnActionModeLeaving();
    OnActionModeCached();
}

void ActionsManager::DeleteActions(bool deleteExisting) {
    if (AnatomyModule::Instance()->ModelMode() != ModelModes::Action)
        return;
    // Without deleting, the parts stay and only lose their movements.
    if (deleteExisting)
        DeleteParts();
    else
        ForgetMovements();
}

void ActionsManager::DeleteAndCacheActions() {
    // Called while the parts still stand, so that listeners can look at them before they go.
    OnActionModeLeaving();
    DeleteParts();
    OnActionModeCached();
}

void ActionsManager::DeleteAndResetCache() {
    DeleteParts();
    // Unlike the other ways of deleting, this forgets the chosen action and the pause, so
    // SelectActionMode then has nothing to show.
    _cachedAction.clear();
    _cachedPlace = Place::AsAuthored;
    _isHeld = false;
    OnReset();
}

void ActionsManager::ForgetMovements() {
    // Read before the clips are taken away, since it depends on the player and its movement.
    _firstSecond = PlayedSeconds();
    for (const std::string& clip : _animationClips)
        (*_actionAnimators.Find(clip))->SetMovement(nullptr);
    _animationClips.clear();
    // With no clip named, PlayedSeconds falls back to _firstSecond, so calling this twice doesn't
    // lose the place.
    _longestClipIndex.clear();
    _isPlaying = false;
    _lastTime = 0;
}

void ActionsManager::DeleteParts() {
    // Ended first, so that a part still on its way is destroyed on arrival and not added to the
    // emptied lists.
    _request.End();
    ForgetMovements();
    for (const auto& [name, system] : _spawnedActionSystemObjects)
        system->Destroy(); // with all that is below
    // The entries are gone with their systems, so all three lists are emptied together.
    _spawnedActionPartsObjects.Clear();
    _spawnedActionSubsystemObjects.Clear();
    _spawnedActionSystemObjects.Clear();
}

// Shows a saved action without applying its authored pose. With pausedAt it rests at that second;
// without it, it plays from the beginning.
void ActionsManager::SpawnActionFromScene(const std::string& action, std::optional<float> pausedAt,
                                          Action<> onComplete) {
    if (!_actionXMLsDict.contains(action))
        return onComplete();
    CacheActionFromScene(action, pausedAt);
    Show(action, Place::AsItWas, std::move(onComplete), {});
}

void ActionsManager::CacheActionFromScene(const std::string& action, std::optional<float> pausedAt) {
    if (!_actionXMLsDict.contains(action))
        return;
    // Before GoTo, so that no old clip is moved and only _firstSecond takes the saved place; Show
    // reads it from there.
    ForgetMovements();
    _cachedAction = action;
    _cachedPlace = Place::AsItWas;
    _isHeld = pausedAt.has_value();
    GoTo(pausedAt.value_or(0));
}

// Needs Begin to have created _favoriteActions. A change that can't be written is told to the
// user.
void ActionsManager::SetActionsFavoriteStatus(const std::string& action, bool status) {
    const Result<> written =
        status ? _favoriteActions->AddElement(action) : _favoriteActions->RemoveElement(action);
    if (!written)
        NotSaved::Tell(written.Why());
}

bool ActionsManager::IsActionFavorite(const std::string& action) const {
    return IsListed(_ActionsFavoriteIds(), action);
}

} // namespace Brantor::Anatomy
