#pragma once

#include "anatomy/BodyRecords.h"
#include "anatomy/RegionalView.h"
#include "anatomy/SubSystemState.h"
#include "core/persistence/SimpleXmlList.h"
#include "core/scheduling/Manager.h"
#include "engine/files/AssetLoad.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {
class AnatomyModule;
class FadeController;
} // namespace Brantor::Anatomy

/// Brings parts of the body into the scene, for everybody, and shows regional views: an author's choice of
/// parts, some of them faded, with a pose of the model and a place for the camera. Lives for the whole run.
class RegionalManager : public Engine::Tracked, public Brantor::Manager {
public:
    enum class RegionalMode {
        NewOnSysystems, // what isn't asked for goes
        MergeOnSystems,
    };
    using Gender = Brantor::Anatomy::Gender;
    using Ids = std::vector<std::string>;
    using SubSystems = std::vector<Engine::Handle<Brantor::Anatomy::SubSystemState>>;
    /// Gets the part's place among those that had to come.
    using OnPart = Engine::Action<Engine::SceneObject&, const Brantor::Anatomy::PartInfo&, int>;

    static Engine::Handle<RegionalManager> Instance();

    /// Begins at once, and completes on a later frame even when all parts are there already, also when others
    /// have been asked for meanwhile: who only wants to hear of the last holds an `Errand`. Parts that are
    /// despawned meanwhile don't appear. When the module closes meanwhile, nothing is called any more. When
    /// the connection breaks, it completes with what has come; the rest follows by itself, and then `onRest`.
    void SpawnRegional(RegionalMode regionalMode, const Ids& partIds, Engine::Action<> onComplete = {},
                       OnPart onPartInstantiated = {},
                       Engine::Action<const std::string&> conditionToFadeIn = {},
                       Engine::Action<> onRest = {});
    /// The same beside what is shown, for parts that nobody has chosen now.
    void SpawnMissing(const Ids& partIds) { SpawnParts(RegionalMode::MergeOnSystems, partIds, {}); }
    /// Other parts are still to come: after `OnFinishedSpawning`, these have been asked for beside the ones
    /// that are there.
    bool IsSpawning() const { return _underWay > 0; }
    /// What the full model showed when it was left.
    void SpawnCachedParts(Engine::Action<> onComplete = {});
    /// Undoes what the user did to hide or fade them, also for those that come later.
    void Uncover(const Ids& partIds);
    /// Replaces the parts of these subsystems by all that the other sex has in their place. Back again, that
    /// is what was seen before.
    void SpawnWholeOppositeGender(const SubSystems& subsystemids, Gender gender,
                                  Engine::Action<> oncomplete = {});

    // For somebody who goes on with it elsewhere.
    Ids SeenBeforeSwitch() const;
    void ContinueSwitching(const Ids& seenBefore);

    std::vector<Engine::TextAsset> _regionalXmlFiles; // the views
    void EnableRegional(const Engine::TextAsset& textAsset, Engine::Action<> onComplete = {});
    /// In place of what is shown. Completes also for an unknown name.
    void SpawnNewRegionalById(const std::string& regionalId, Engine::Action<> onComplete = {});
    void SpawnRegionalFromTextAsset(Engine::TextAsset textAsset, Engine::Action<> onComplete = {});
    std::string _CurrentTextAssetName;

    void SetRegionalSpawnMode(bool status);
    bool IsMergeOn() const { return _regionalMode == RegionalMode::MergeOnSystems; }
    void ResetRegional();

    // What a user does. The others in the room see it too, and what they do comes the same way.
    /// A view goes by the name of its document; merged, it is added to what is shown.
    void RegionalsListener(const std::string& xmlName, bool isMerged);
    void MergeListener(bool status);
    Engine::Event<> OnMergeSwitched; // by whomever

    void SetRegionalFavoriteStatus(const std::string& id, bool status);
    bool IsRegionalFavorite(const std::string& id) const;
    const Ids& _ReadFavorites() const;

    void ChangeRegionalGenderMode(Gender gender) { _regionalGender = gender; }

    Engine::Event<Gender> OnChangeGender;               // to that of a view
    Engine::Event<bool> OnSameGender;                   // after every spawn; true for a merged one
    Engine::Event<Gender> OnSpawnRegionalFromTextAsset; // the view's, or that of the new parts
    Engine::Event<> OnPartBundleSpawn;
    Engine::Event<bool> OnFinishedSpawning;
    /// What somebody has chosen to see is there, in place of all else or beside it. Comes after the others,
    /// and tells at last whether it is a view.
    Engine::Event<const Ids&, RegionalMode, bool> OnChosenShown;
    Engine::Event<const Engine::Running&> OnPartsDelayed; // by a broken connection, until their arrival ends
    Engine::Event<> OnPartsMissing;                       // not all that was asked for could be fetched
    Engine::Event<Gender> OnViewOpens;     // before anything of a view, which has this one, is shown
    Engine::Event<Gender> OnGenderSpawned; // instead of the other one
    Engine::Event<> OnUncovered;
    Engine::Event<const Brantor::DevelopmentTools::SavedPose&> OnPose;
    Engine::Event<> ResetRegionalforVR;
    Engine::Action<Gender> SetRegionalGenderMode; // while a module is open
    Engine::Event<> OpenRegionalMobile;           // a view was chosen, which a window may cover
    Engine::Event<> OnReset;

    Engine::Handle<Brantor::Anatomy::FadeController> fadeController; // for views; none shows them solid

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Spawning;

    void FollowRoom(const Brantor::Anatomy::AnatomyModule& module);

    void SpawnParts(RegionalMode regionalMode, const Ids& partIds, Engine::Action<> onComplete,
                    OnPart onPartInstantiated = {}, Engine::Action<const std::string&> conditionToFadeIn = {},
                    Engine::Action<> onRest = {});

    Engine::Routine Spawn(std::shared_ptr<Spawning> spawning);
    static Engine::Routine Fetch(std::shared_ptr<Spawning> spawning);
    void UpdateFadeAndActiveSubsystems(const Brantor::Anatomy::RegionalView& view, Gender gender);

    std::map<std::string, std::size_t> _regionalXmlFilesDictionary; // places in the list
    std::map<std::string, Ids> _seenBeforeSwitch;                   // by subsystem, until another view comes
    int _underWay = 0;                                              // spawnings that haven't completed
    RegionalMode _regionalMode = RegionalMode::NewOnSysystems;
    Gender _regionalGender = Gender::MALE;
    std::optional<Brantor::Utilities::Files::SimpleXmlList<std::string>> _favoriteRegionals;
};
