#pragma once

#include "anatomy/SavedViews.h"
#include "core/scheduling/Manager.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/SceneObject.h"
#include "engine/files/AssetLoad.h"

#include <string>

namespace Brantor::Anatomy {

/// Shows models of tissues in place of the body, one at a time. Their pieces are selected like parts.
class MicroscopicManager : public Engine::Tracked, public Manager {
public:
    template <class T> using ById = Engine::OrderedMap<std::string, T>;

    /// Made on first use; each opening of a module has its own.
    static Engine::Handle<MicroscopicManager> Instance();

    ById<std::string> _RemoteAssetMicroscopic; // addresses of the models, in the order of their list
    ById<Engine::Handle<Engine::SceneObject>> _SpawnedMicroscopicPartsObjects; // pieces of the shown one
    /// The model that is shown, or comes back with the mode; empty for none.
    const std::string& CachedMicroscopicId() const { return _cachedMicroscopic; }

    /// In place of what is shown, or when its mode is next entered. `onComplete` also comes when there is no
    /// such model. Of several requests the last one wins, and the others call nobody back.
    void EnableMicroscopic(const std::string& microscopic, Engine::Action<> onComplete = {});
    /// Where a scene has put the model holder.
    void SpawnMicroFronScene(const std::string& microscopic, bool isDissected,
                             Engine::Action<> onComplete = {});
    /// The scene's model is the one that comes with the mode.
    void CacheMicroFromScene(const std::string& microscopic, bool isDissected);

    // The mode comes and goes, and its model is found again as it was. A reset forgets it.
    void SelectMicroscopicMode(Engine::Action<> onComplete = {});
    void DeleteAndCacheAllMicroscopic();
    void DeleteAndResetCache();

    /// Has a half that can be taken off.
    bool IsDissectable() const { return bool(_DissectMicroHalfObject); }
    bool IsDissected() const { return _isDissected; }
    /// Whether that half is there. New models are whole.
    void EnableDissect(bool status);

    // What a user does. The others in the room see it too, and what they do comes the same way.
    void MicroListener(const std::string& id, Engine::Action<> onComplete = {});
    void TakeHalfOff(bool isOff);

    Engine::Event<const DevelopmentTools::SavedPose&> OnPose;  // from which a model is first seen
    Engine::Event<> OnMicroModeReturning, OnMicroModeSelected; // before and after its model has come back
    Engine::Event<> OnMicroModeLeaving, OnMicroModeCached;     // around the end of its model
    Engine::Event<> OnModelChanged;                            // another one, or none
    Engine::Event<> OnDissected;                               // or whole again
    Engine::Event<const std::string&> OnMicroPartSpawned, OnMicroPartDespawned;
    /// Makes a piece selectable.
    Engine::Action<Engine::SceneObject&, const std::string&> ActionOnNewPart;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    enum class Place { AsAuthored, AsItWas }; // of the model holder and the camera

    void FollowRoom();
    void TakeList(const std::string& text);
    void Choose(const std::string& id, Place place, bool isDissected = false);
    void SpawnMicroscopic(Engine::Action<> onComplete);
    void TakeModel(Engine::SceneObject& model);
    void SetDissect(const Engine::SceneObject& model);
    void TraverseMicroModel(const Engine::Transform& microModel);
    void DeleteAllMicroscopic();

    ById<DevelopmentTools::SavedPose> _microscopicXmlFilesDict; // by model
    Engine::Handle<Engine::SceneObject> _model, _DissectMicroHalfObject;
    std::string _cachedMicroscopic;
    Place _cachedPlace = Place::AsAuthored; // where that one comes back
    bool _isDissected = false;
    Engine::Errand _request; // of a model, until another one or none is shown
};

} // namespace Brantor::Anatomy
