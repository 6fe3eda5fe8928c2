#pragma once

#include "anatomy/BodyRecords.h"
#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Engine {
class Material;
} // namespace Engine
struct UITheme;

/// Which body systems are shown, of which sex the model is, how many layers of muscles can be seen, and
/// whether the skin's outline is drawn around them.
class SystemsManager : public Engine::Tracked, public Brantor::Manager {
public:
    using Gender = Brantor::Anatomy::Gender;
    using Ids = std::vector<std::string>;

    /// Made on first use; each opening of a module has its own.
    static Engine::Handle<SystemsManager> Instance();

    /// Switched on again before it has gone, or off before it has come, the last wish counts. An unknown
    /// system still completes.
    void EnableSystem(bool status, const std::string& system, Engine::Action<> onComplete = {});
    /// Some of it is in the scene, or on its way there, and may be seen.
    bool IsShown(const std::string& system) const;
    /// All that a model of this sex has of it is in the scene, has been asked for, or can't be had. Also when
    /// it has come back from another mode or a saved scene without what the user had hidden.
    bool IsWhole(const std::string& system) const;
    /// A saved scene has these parts alone. Of a system that lacks few of its own, these were hidden.
    void LeaveOutAllBut(const Ids& parts);
    // For somebody who goes on with it elsewhere.
    Ids LeftOut() const { return {_leftOut.begin(), _leftOut.end()}; }
    void Continue(int muscleLevel, const Ids& leftOut);
    void ChangeModelGender(Gender gender, Engine::Action<> oncomplete = {});
    /// The same for parts that are already those of this sex, or come by themselves.
    void TakeGender(Gender gender);
    Gender SystemGender() const { return _SystemGender; }
    /// While set, systems are only shown and hidden, and nothing is loaded or removed.
    bool _SystemLock = false;

    /// From 0, the deepest layer alone, to 3, all of them.
    int MuscleLevel() const { return _MuscleLevel; }
    void SetMuscleLevel(int muscleLevel);
    void ResetMuscleLevel() { SetMuscleLevel(0); }
    void AddMuscleLevel();
    void RemoveMuscleLevel();
    /// So that all muscles among these can be seen. The level follows, unless they are single ones above the
    /// layers of the whole system.
    void GetHighestIndexofMusclesLevel(const Ids& ids);

    bool _SkinOutlineIsOn() const { return _skinOutlineIsOn; }
    void SetSubSystemsOutlineActive(bool status);

    /// Brings back what users have hidden.
    void UncoverHidden();

    /// While another model is shown here, somebody in the room changes what the body has: by the id of the
    /// system, or of a part of it.
    void KeepForBody(const std::string& id, const Ids& leaving, const Ids& coming);

    // What a user does. The others in the room see it too, and what they do comes the same way.
    void SystemsListener(const std::string& system, bool status);
    static int NumberOf(const std::string& system); // "S12" is 12
    void GenderListener(bool genderstate);
    void OutlineListener(bool status);
    /// Brings the muscles too, if they are away.
    void ChangeMuscleLevel(bool isMore);

    /// Shows the subsystems of one sex and hides those of the other.
    void CorrectSubSystemActiveState(Gender gender);

    Engine::Event<const std::string&> OnSystemGoes, OnSystemShown;
    Engine::Event<const std::string&> OnSystemChosen; // by a user, before it comes
    Engine::Event<> OnSystemSwitched;                 // off, or either way under the lock
    Engine::Event<Gender> OnGenderChosen;             // by a user, before the model changes
    Engine::Event<> OnOutlineSwitched;
    Engine::Event<const std::string&> OnLayerPartHidden; // a muscle above the present layer
    Engine::Action<Gender> ChangeGenderNotifyUI;
    Engine::Action<int> OnMuscleLevelChanged;
    Engine::Action<const std::string&> FeatureMapsOnDisableSystem, FeatureMapsOnEnableSystem;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    static constexpr int Layers = 4;
    using Object = Engine::Handle<Engine::SceneObject>;

    void FollowRoom();
    void SwitchSystem(const std::string& system, bool status, bool isLocked);
    void SwitchHolder(const std::string& system, bool status);
    void BringOrRemove(const Brantor::Anatomy::SystemInfo& system, bool status, Engine::Action<> onComplete);
    void ShowSystem(const Brantor::Anatomy::SystemInfo& system, Engine::Action<> onComplete);
    /// Something else is shown in their place.
    void ForgetParts();
    void ChangeMuscleLevelTo(int level);
    /// For when the body is shown again.
    void SwitchForBody(const Brantor::Anatomy::SystemInfo& system, bool status);
    void HideSystem(const Brantor::Anatomy::SystemInfo& system);
    void FinishShowing(const std::string& systemId);
    /// Hidden parts don't come back with the model.
    void LeaveOutHidden();
    /// Of the present sex.
    bool IsOfModel(const std::string& partId) const;
    bool NeedsOppositeGender(const Brantor::Anatomy::SubSystemInfo& leaving) const;
    /// Parts of several layers belong to the outermost.
    int LayerOf(const std::string& partId) const;
    /// Of the present model.
    Ids MusclesOf(int layer) const;
    void ShowLayer(int layer, bool isShown);
    /// Of the layers up to this one, hidden or not.
    bool IsMostThere(int level) const;
    /// A saved scene brings back only what was seen of the muscles.
    void FetchMissing();
    void HideUpperLayers();
    void FollowSeenMuscles();
    void CreateOutlineHolders();
    Engine::Routine SpawnSkinOutline();
    void ApplyThemeToOutlineMaterial(const UITheme& theme);
    /// They belong to the body, whatever else the model shows.
    void ShowOutlines(bool areShown);

    Gender _SystemGender = Gender::MALE;
    int _MuscleLevel = 0;
    std::array<Ids, Layers> _filter;
    std::shared_ptr<const Engine::Material> _skinmaterial;
    Object _maleSkinOutLine, _femaleSkinOutLine;
    std::map<std::string, Object> subsystemSkinOutLines;
    bool _skinOutlineIsOn = false;
    std::set<std::string> _leftOut;          // parts that don't come back with the others
    int _levelOnBody = 0;                    // of the muscles, when another model took its place
    std::map<std::string, Ids> _keptForBody; // parts that others have brought while another model is shown
};
