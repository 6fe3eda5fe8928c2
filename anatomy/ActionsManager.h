#pragma once

#include "anatomy/ActionLists.h"
#include "anatomy/ContentLists.h"
#include "anatomy/SavedViews.h"
#include "core/persistence/SimpleXmlList.h"
#include "core/scheduling/Manager.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Movement.h"
#include "engine/files/AssetLoad.h"

#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A part that can move. Without an address it only has bones, for a mesh within another part.
struct ActionPart : RemoteAssetItem {
    std::size_t _rootBone = 0; // among these
    std::vector<Engine::Handle<Engine::Transform>> _bones;
    Engine::Vector3 _Position{0}, _EulerAngles{0}; // of one that stands still, in its subsystem's holder
    bool isSelectable = false;                     // others are only watched
};

/// Shows parts of the body in motion, one action at a time. All actions share a rig of bones, whose limbs
/// play a movement each.
class ActionsManager : public Engine::Tracked, public Manager {
public:
    using DataHolderCategories = ::DataHolderCategories;
    using ExportsAnimationsCameraPosition = ::ExportsAnimationsCameraPosition;
    using Ids = std::vector<std::string>;
    template <class T> using ById = Engine::OrderedMap<std::string, T>;

    /// Made on first use; each opening of a module has its own.
    static Engine::Handle<ActionsManager> Instance();

    /// The actions' documents, by their ids.
    const ById<std::string>& ActionXmlFiles() const { return _actionXMLsDict; }
    const ById<ActionPart>& ActionParts() const { return _ActionParts; }
    const ById<Engine::Handle<Engine::SceneObject>>& _SpawnedActionPartsObjects() const {
        return _spawnedActionPartsObjects;
    }
    /// The action that is shown, or comes back with the mode; empty for none.
    const std::string& _CachedActionId() const { return _cachedAction; }

    /// In place of what is shown. `onComplete` comes when its parts are there, `onActionReady` when it begins
    /// to play. Of several requests the last one wins, and the others call nobody back.
    void EnableAction(const std::string& action, Engine::Action<> onComplete = {},
                      Engine::Action<> onActionReady = {});
    /// Beside the others, and the user can select it.
    void SpawnActionPart(const std::string& partId, Engine::Action<> onComplete = {});
    bool PartExists(const std::string& partId) const { return _spawnedActionPartsObjects.contains(partId); }
    /// Of all parts' holders.
    Engine::Vector3 FindCenter() const;
    /// Has the parts stand as at moments throughout the movement, one after another, and then again as
    /// before.
    void VisitMoments(const Engine::Action<>& look);

    // Times are shares of the action's length.
    /// Also while its movements are on their way.
    void PlayPauseAnimation(bool play);
    void PlayAnimation(bool status);
    void PauseAnimation(bool status);
    void StopAnimation(bool status);
    void SetToTime(float time);
    /// Asked in every frame while something shows it, as an action that isn't repeated ends here.
    float GetActionTime();
    void LoopAnimation(bool status) { _isLooping = status; }
    bool IsLooping() const { return _isLooping; }
    bool IsPlaying() const { return _isPlaying; }
    /// By somebody, also before it has begun.
    bool IsPaused() const { return _isHeld; }
    /// Without pauses, since its beginning.
    float PlayedSeconds() const;
    /// None for one that plays, or for none. It comes back like this with its mode.
    std::optional<float> PausedAt() const {
        return _isHeld && !_cachedAction.empty() ? std::optional(PlayedSeconds()) : std::nullopt;
    }

    // What a user does. The others in the room see it too.
    void ActionsListener(const std::string& ActionID, Engine::Action<> onComplete = {});
    void SwitchPlaying(bool isPlaying);
    void SwitchLooping(bool isLooping);
    void Stop();

    // The mode comes and goes, and its action is found again as it was. A reset forgets it.
    void SelectActionMode(Engine::Action<> onComplete = {});
    void CacheActions();
    /// What moves, and its parts too if these shall go. Only in this mode.
    void DeleteActions(bool deleteExisting);
    void DeleteAndCacheActions();
    void DeleteAndResetCache();

    /// Where a scene has put the model holder.
    void SpawnActionFromScene(const std::string& action, std::optional<float> pausedAt,
                              Engine::Action<> onComplete = {});
    /// The scene's action is the one that comes with the mode.
    void CacheActionFromScene(const std::string& action, std::optional<float> pausedAt);

    void SetActionsFavoriteStatus(const std::string& action, bool status);
    bool IsActionFavorite(const std::string& action) const;
    const Ids& _ActionsFavoriteIds() const { return _favoriteActions->_List(); }

    Engine::Event<> OnActionSpawned;       // it begins to play
    Engine::Event<> OnActionStopped;       // as it has come to its end
    Engine::Event<bool> OnPlayingSwitched; // also of one that hasn't begun
    Engine::Event<> OnActionModeSelected, OnActionModeCached;
    Engine::Event<> OnActionModeLeaving, OnActionModeReturning; // before the parts go, and before they come
    Engine::Event<const DevelopmentTools::SavedPose&> OnPose;   // from which an action is first seen
    Engine::Event<> OnPartsChanged;                             // other ones, or none
    Engine::Event<> OnReset;
    /// Makes a part selectable.
    Engine::Action<Engine::SceneObject&, const std::string&> ActionOnNewPart;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    enum class Place { AsAuthored, AsItWas };
    enum class Use { Watched, Selected };
    struct Content {
        Ids parts;
        std::optional<DevelopmentTools::SavedPose> pose; // older documents have none
    };

    void FollowRoom();
    void TakeParts(const std::string& text);
    void TakeBones(const std::string& text);
    void TakeRig(Engine::SceneObject& rig);
    Engine::Routine LoadPartsAndBones();
    Engine::Routine BindBones();
    std::optional<Content> Read(const std::string& action) const;

    void Show(const std::string& action, Place place, Engine::Action<> onComplete,
              Engine::Action<> onActionReady);
    Engine::Routine Spawn(Engine::Errand::Watch isWanted, Ids parts, Engine::Action<> onComplete,
                          Use use = Use::Watched);
    Engine::Routine Load(Engine::Errand::Watch isWanted, std::string action, Engine::Action<> play);
    /// Their addresses.
    std::vector<std::string> MovementsOf(const std::string& action) const;
    /// What hasn't come. `waived` is what `RemoteAssets::Waived` has said before.
    void BringRest(const std::string& action, int waived);
    void TakePart(Engine::SceneObject& object, const ActionPart& part);
    Engine::Transform& HolderFor(const std::string& address);
    void Follow(Engine::SceneObject& object, const ActionPart& part) const;
    float SpeedOf(const std::string& clip) const;
    void SetTimes(double time);
    void GoTo(float playedSeconds);
    void DeleteParts();
    void ForgetMovements();

    ById<ActionPart> _ActionParts;
    ById<std::string> _actionXMLsDict;
    Engine::Handle<Engine::SceneObject> _animationRig;
    ById<Engine::Handle<Engine::MovementPlayer>> _actionAnimators; // by clip
    Ids _animationClipsAddresses;
    Ids _animationClips; // of the action that is shown, by their names
    Ids _idsAndBoneNames;
    ById<Engine::Handle<Engine::SceneObject>> _spawnedActionPartsObjects, _spawnedActionSystemObjects,
        _spawnedActionSubsystemObjects;
    std::string _longestClipIndex; // the clip that tells the time
    std::string _cachedAction;
    Place _cachedPlace = Place::AsAuthored; // where that one comes back
    bool _isPlaying = false, _isLooping = true;
    // How it begins once its movements are there. What plays begins anew.
    bool _isHeld = false;
    float _firstSecond = 0;
    double _lastTime = 0;
    Engine::Errand _request; // of an action, until another one or none is shown
    std::optional<Brantor::Utilities::Files::SimpleXmlList<std::string>> _favoriteActions;
};

} // namespace Brantor::Anatomy
