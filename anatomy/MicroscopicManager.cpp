/*
 * Loads tissue models and keeps a choice, made of an id, a place and the dissected state, that
 * outlives the model itself. Requests from the user, the room or a scene first store that choice.
 * Spawning then removes the shown model, ends the pending request and loads the chosen one, which
 * is placed, dissected if need be and registered piece by piece. Leaving the mode deletes the
 * model but keeps the choice, so entering again loads the same one.
 */
#include "anatomy/MicroscopicManager.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/ContentLists.h"
#include "anatomy/CoverUntilDone.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LateContent.h"

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

Handle<MicroscopicManager> MicroscopicManager::Instance() {
    return Runtime::Current().Single<MicroscopicManager>();
}

Routine MicroscopicManager::Begin() {
    co_await RemoteContentLoader::LoadAsset<std::string>("Assets/AddressablesMicro.xml",
                                                         [this](const std::string& text) { TakeList(text); });
    std::vector<TextAsset> poses;
    co_await RemoteContentLoader::LoadAssetsByLabels<TextAsset>(
        {"microscopicxml"}, [&](const auto& lists) { poses = lists.front(); });
    for (const TextAsset& file : poses) {
        LoadMicroscopicPositions pose;
        // The file's name must equal the model's id, since TakeModel looks the pose up by that. A
        // file that can't be read is left out, and its model is placed like one without a pose.
        if (const Result<> read = pose.LoadMicrosscopicPositionsXml(file.text); !read)
            Log::Error("The pose of " + file.name + ": " + read.Why());
        else
            _microscopicXmlFilesDict.Add(file.name, pose);
    }
    // Comes last, so that the addresses and poses have been loaded before a model named by the
    // room is looked up.
    FollowRoom();
}

void MicroscopicManager::FollowRoom() {
    FollowAction(*this, RoomActions::Micro, [this](const std::string& id) { MicroListener(id); });
    FollowAction(*this, RoomActions::MicroDissect, [this](bool isOff) { TakeHalfOff(isOff); });
}

void MicroscopicManager::MicroListener(const std::string& id, Action<> onComplete) {
    EnableMicroscopic(id, CoverUntilDone(std::move(onComplete)));
    ShareAction(RoomActions::Micro, id);
}

void MicroscopicManager::TakeHalfOff(bool isOff) {
    // The two flags run opposite ways: taking the half off passes false, which deactivates it and
    // sets _isDissected to true.
    EnableDissect(!isOff);
    OnDissected();
    ShareAction(RoomActions::MicroDissect, isOff);
}

Routine MicroscopicManager::End() {
    DeleteAllMicroscopic();
    Runtime::Current().Drop<MicroscopicManager>();
    co_await NextFrame();
}

void MicroscopicManager::TakeList(const std::string& text) {
    LoadDataFromXml list;
    if (const Result<> read = list.LoadXMLFromString(text); !read)
        return Log::Error("The list of microscopic models: " + read.Why());
    for (const std::string& entry : list.HolderPaths) {
        if (const std::optional<RemoteAssetItem> model = AddressIn(entry))
            _RemoteAssetMicroscopic.Add(model->_Id, model->_Address);
    }
}

void MicroscopicManager::Choose(const std::string& id, Place place, bool isDissected) {
    _cachedMicroscopic = id;
    _cachedPlace = place;
    _isDissected = isDissected;
}

void MicroscopicManager::EnableMicroscopic(const std::string& microscopic, Action<> onComplete) {
    // Stored before the mode is checked: outside the microscopic mode nothing is loaded now, and
    // SelectMicroscopicMode picks the choice up later.
    Choose(microscopic, Place::AsAuthored);
    if (AnatomyModule::Instance()->ModelMode() == ModelModes::Micro)
        SpawnMicroscopic(std::move(onComplete));
    else
        onComplete();
}

void MicroscopicManager::SpawnMicroFronScene(const std::string& microscopic, bool isDissected,
                                             Action<> onComplete) {
    CacheMicroFromScene(microscopic, isDissected);
    SpawnMicroscopic(std::move(onComplete));
}

void MicroscopicManager::CacheMicroFromScene(const std::string& microscopic, bool isDissected) {
    Choose(microscopic, Place::AsItWas, isDissected);
}

void MicroscopicManager::SpawnMicroscopic(Action<> onComplete) {
    // This also ends the previous request, so it has to come before the new one is made.
    DeleteAllMicroscopic();
    _request = Errand(*this);
    const auto take = [=, this, isWanted = _request.Watched(), arriving = Arriving()](SceneObject& model) {
        // A model that arrives after its request has ended is destroyed at once, and its
        // onComplete is not called.
        if (!isWanted)
            return model.Destroy();
        TakeModel(model);
        onComplete();
    };
    const int waived = Runtime::Current().RemoteAssets().Waived();
    const auto giveUp = _request.Answer([=, this](const std::string& address) {
        // While the model may still come, the choice is kept and the later spawn gets an empty
        // callback, because onComplete is already called below. Otherwise the choice is forgotten,
        // so the mode won't ask for that model again.
        const bool isComing = LateContent::Instance()->Bring({address}, waived, _request.Watched(),
                                                             [this] { SpawnMicroscopic({}); });
        if (!isComing) {
            LateContent::TellThatItLacks();
            DeleteAndResetCache();
        }
        onComplete();
    });
    // An id that the list lacks takes the same path as a failed load, with the id standing in for
    // the address.
    if (const std::string* address = _RemoteAssetMicroscopic.Find(_cachedMicroscopic))
        CoroutineInvoker::Instance()->Start(RemoteContentLoader::InstatiateObject(*address, take, giveUp));
    else
        giveUp(_cachedMicroscopic);
}

void MicroscopicManager::TakeModel(SceneObject& model) {
    model.Transform().SetParent(&AnatomyModule::Instance()->_ModelHolder->Transform());
    // There are three cases: without a pose the model goes to the holder's origin, unrotated. With
    // one, a newly chosen model announces its pose, and a returning one leaves the holder as it
    // stands.
    const DevelopmentTools::SavedPose* pose = _microscopicXmlFilesDict.Find(_cachedMicroscopic);
    if (!pose) {
        model.Transform().SetLocalPosition(Vector3(0));
        model.Transform().SetLocalRotation(Quaternion(1, 0, 0, 0));
    } else if (_cachedPlace == Place::AsAuthored) {
        OnPose(*pose);
    }
    _model = model;
    _cachedPlace = Place::AsItWas; // from now on
    // The half must be found before EnableDissect can switch it, and the pieces are registered
    // before OnModelChanged, so listeners find them in the dictionary.
    SetDissect(model);
    EnableDissect(!_isDissected);
    TraverseMicroModel(model.Transform());
    OnModelChanged();
}

void MicroscopicManager::SetDissect(const SceneObject& model) {
    // Other models return here without a half, which makes IsDissectable false for them. Just the
    // direct children are searched, and the last match counts.
    if (model.Name().find("CRANIAL_NERVE_NUCLEI_MI07001000") == std::string::npos)
        return;
    for (const Engine::Transform* child : model.Transform().Children()) {
        if (child->Object().Name().find("RIGHT_HALF") != std::string::npos)
            _DissectMicroHalfObject = child->Object();
    }
}

// Goes depth first, so children are registered before their parent; the root itself is not. A
// piece named "LEFT_CORTEX_MI07001001" gets the id "MI07001001".
void MicroscopicManager::TraverseMicroModel(const Engine::Transform& microModel) {
    for (const Engine::Transform* child : microModel.Children()) {
        TraverseMicroModel(*child);
        SceneObject& piece = child->Object();
        const std::string id = piece.Name().substr(piece.Name().rfind('_') + 1); // all of it without a "_"
        // Objects without a renderer are passed over, though their children have been visited.
        // Where an id repeats, the piece reached first keeps it and the others raise no event.
        if (!piece.Get<MeshRenderer>() || !_SpawnedMicroscopicPartsObjects.Add(id, piece).second)
            continue;
        ActionOnNewPart(piece, id);
        OnMicroPartSpawned(id);
    }
}

void MicroscopicManager::DeleteAllMicroscopic() {
    // Ended even when no model is shown, or one still loading would appear after the deletion.
    _request.End();
    if (!_model)
        return;
    // Listeners are told while the pieces still exist and can be found by id. The choice and the
    // dissected state stay untouched, which lets the model come back as it was.
    for (const auto& [id, piece] : _SpawnedMicroscopicPartsObjects)
        OnMicroPartDespawned(id);
    _SpawnedMicroscopicPartsObjects.Clear();
    _model->Destroy();
    _DissectMicroHalfObject = nullptr;
    OnModelChanged();
}

void MicroscopicManager::SelectMicroscopicMode(Action<> onComplete) {
    const auto end = [self = Handle(this), onComplete] {
        self->OnMicroModeSelected();
        onComplete();
    };
    if (_cachedMicroscopic.empty())
        return end();
    // True for a model that has been shown before or was set by a scene, but not for one newly
    // chosen, whose view comes from its pose.
    if (_cachedPlace == Place::AsItWas)
        OnMicroModeReturning();
    SpawnMicroscopic(end);
}

void MicroscopicManager::DeleteAndCacheAllMicroscopic() {
    OnMicroModeLeaving();
    DeleteAllMicroscopic();
    OnMicroModeCached();
}

void MicroscopicManager::DeleteAndResetCache() {
    DeleteAllMicroscopic();
    Choose("", Place::AsAuthored);
    // Raised again because the deletion raises it while the old id is still cached, and not at all
    // when no model was shown.
    OnModelChanged();
}

void MicroscopicManager::EnableDissect(bool status) {
    // Kept even when there is no half to switch, so the state can be applied to a model that loads
    // later.
    _isDissected = !status;
    if (_DissectMicroHalfObject)
        _DissectMicroHalfObject->SetActive(status);
}

} // namespace Brantor::Anatomy
