#include "dicom/room/ScanSharing.h"

#include "accounts/files/FilesOfType.h"
#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/Consts.h"
#include "core/util/Gliding.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMModule.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom/DICOMToolsManager.h"
#include "dicom/room/KeptScan.h"
#include "dicom/room/ScanActions.h"
#include "dicom/room/ScanFollowing.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "multiuser/bus/RoomProperties.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

constexpr const char* WaitForTutor = "Wait For Tutor...";

NetworkManager& Network() { return *NetworkManager::Instance(); }

bool IsHostOfOthers() {
    return Network().CheckIfRoom() && Network().Connection().IsConnected() &&
           NetworkManager::State().isTrueMaster && Network().PlayerCount() > 1;
}

/// For good: others may have lost the connection for a moment, with the host or without him.
bool HasBeenLeft() {
    return Network().CheckIfRoom() && Network().Connection().IsConnected() && Network().PlayerCount() == 1 &&
           RoomProperties::Of(Network().Connection().Room(), RoomProperties::Away).empty();
}

std::set<std::string> Others() {
    std::set<std::string> others;
    for (const Player& player : Network().Connection().Players())
        others.insert(player.userId);
    others.erase(Network().Connection().UserId());
    return others;
}

VolumeDatasetRef PresentVolume() {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    return holder && holder->IsDICOM_Visible() ? holder->_Volume->_GlobalDataset : nullptr;
}

void Uncover() {
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
}

void Tell(const char* text) { DialogueUIManager::Instance()->OpenOkDialogue(text); }

struct Restoring {
    Restoring() { NetworkManager::State().DicomRestorePending = true; }
    ~Restoring() {
        if (Runtime::Exists())
            NetworkManager::State().DicomRestorePending = false;
    }
    Restoring(const Restoring&) = delete;
};

} // namespace

Handle<ScanSharing> ScanSharing::Instance() { return Runtime::Current().Single<ScanSharing>(); }

Routine ScanSharing::Begin() {
    DICOMLoader::Instance()->OnShown.Add(*this, [this](const DICOMInformationRef& information) {
        const VolumeDatasetRef volume = PresentVolume();
        if (!_isTakingOver && !information && volume &&
            DICOMLibraryManager::Instance()->HasLocalFile(volume->DatasetName))
            NetSendDicomModel(UserAssetsManager::Instance()->GetLocalAssetFile(
                volume->DatasetName, std::string(Consts::DICOM_FILE_TYPE)));
    });
    const Handle<DICOMScenesManager> scenes = DICOMScenesManager::Instance();
    scenes->OnSceneShown.Add(*this, [this](const AssetFile& scene) { NetSendDicomSceneFile(scene); });
    scenes->OnPresetShown.Add(*this, [](const DICOMInformationRef& view) {
        const DICOMVolumePreset& preset = *view->_VolumePreset;
        ShareAction(ScanActions::Preset, preset, preset.serializedTransferFunction, false, {}, {}, {}, {},
                    {});
    });
    FollowRoom();
    CoroutineInvoker::Instance()->Start(KeepViews());
    co_return;
}

/// The room's copies stay as long as the room: its host may come back.
Routine ScanSharing::End() {
    NetworkManager::State().DicomChecksNeeded.clear();
    co_return;
}

void ScanSharing::FollowRoom() {
    Network()._OnJoinedRoom.Add(*this, [] {
        if (HasBeenLeft()) // or it is new, and another one of this name has shown something
            KeptScan::Forget();
    });
    Network().OnWorkspaceMissed.Add(*this, [this](const Player* player) { StartDicomRestore(player); });
    Network().OnPlayersChanged.Add(*this, [] {
        std::erase_if(NetworkManager::State().DicomChecksNeeded,
                      [others = Others()](const std::string& id) { return !others.contains(id); });
    });
    FollowAction(*this, ScanActions::Loaded,
                 [this](const std::string&, std::int32_t number, const std::string& userId) {
                     if (number == _number)
                         NetworkManager::State().DicomChecksNeeded.erase(userId);
                 });
}

void ScanSharing::KeepOthersWaiting(bool wait) {
    if (!NetworkManager::State().isTrueMaster)
        return;
    const std::optional<std::string> message = wait ? std::optional<std::string>(WaitForTutor) : std::nullopt;
    SendActionTo(nullptr, RoomActions::LoadingScreen, wait, message);
}

void ScanSharing::Share(const AssetFile& file) {
    if (!IsHostOfOthers())
        return;
    _opened = file;
    BeginServing();
}

void ScanSharing::StartDicomRestore(const Player* player) {
    if (_phase == Phase::Waiting && player) { // he gets the same, and counts from now on
        NetworkManager::State().DicomChecksNeeded.insert(player->userId);
        DICOMModule::Instance()->ShareFunctions(player);
        DICOMToolsManager::Instance()->ShareSettings(player);
        return SendCopy(player, true);
    }
    _isMissed = true;
    if (_phase == Phase::Uploading)
        KeepOthersWaiting(true);
    BeginServing();
}

void ScanSharing::BeginServing() {
    if (!std::exchange(_isServing, true))
        CoroutineInvoker::Instance()->Start(Serve());
}

Routine ScanSharing::Serve() {
    const Handle<ScanSharing> self = this;
    co_await NextFrame(); // whoever has opened something closes the loading screen first
    while (self && IsHostOfOthers() && (_opened || _isMissed)) {
        _hasGivenUp = false;
        co_await (_opened ? ShareOpened() : DicomRestore());
    }
    if (!self)
        co_return;
    _isServing = _isMissed = false;
    _opened.reset();
}

Routine ScanSharing::ShareOpened() {
    const Handle<ScanSharing> self = this;
    const AssetFile file = *std::exchange(_opened, {});
    const bool isScene = file._FileType != Consts::DICOM_FILE_TYPE;
    Cover(isScene ? "Uploading Scene.." : "Uploading Model...");
    co_await Upload(file._Name, isScene, [file](RoomCopy::OnMade onMade, RoomCopy::OnProgress onProgress) {
        RoomCopy::Make(file, std::move(onMade), std::move(onProgress));
    });
    if (!self || !_copy || _opened)
        co_return;
    co_await ShareCopy(false);
}

/// Whoever comes while the others are waited for gets it, too.
Routine ScanSharing::ShareCopy(bool isForOthers) {
    const Handle<ScanSharing> self = this;
    ++_number;
    SendCopy(nullptr, isForOthers);
    KeepPresent();
    _isMissed = false;
    _phase = Phase::Waiting;
    co_await DicomSetClientVerification(isForOthers);
    if (self)
        _phase = Phase::None;
}

Routine ScanSharing::DicomRestore() {
    const Handle<ScanSharing> self = this;
    const Restoring pending;
    // What is being opened has its own loading screen.
    co_await Until(
        [self] { return !self || self->_opened || !LoadingUIManager::IsShown() || !IsHostOfOthers(); });
    if (!self || _opened)
        co_return;
    if (!PresentVolume())
        co_await TakeOver();
    if (!self || _opened)
        co_return;
    _isMissed = false;
    DICOMModule::Instance()->ShareFunctions(nullptr);
    DICOMToolsManager::Instance()->ShareSettings(nullptr);
    if (!PresentVolume())
        co_return;
    Cover("");
    if (!HasCopyOfPresent())
        co_await UploadResScene();
    if (!self)
        co_return;
    if (!_copy || _opened)
        co_return Uncover();
    co_await ShareCopy(true);
    if (!self || _hasGivenUp || !IsHostOfOthers())
        co_return;
    ++_number;
    SendAction(ScanActions::Preset.Key(), PresentView());
    co_await DicomSetClientVerification(false);
}

/// The host's program has begun anew, and the others still see what he had open.
Routine ScanSharing::TakeOver() {
    const Handle<ScanSharing> self = this;
    const std::optional<KeptScan> kept = KeptScan::OfPresentRoom();
    if (!kept)
        co_return;
    _isTakingOver = true;
    co_await ScanFollowing::Instance()->TakeOver(*kept);
    if (!self)
        co_return;
    _isTakingOver = false;
    if (const VolumeDatasetRef volume = PresentVolume())
        _copy = {kept->file, kept->name, Network().Connection().Room().name, kept->isScene, volume};
}

/// With the view that all have of it.
void ScanSharing::KeepPresent() const {
    if (IsHostOfOthers() && PresentVolume() && HasCopyOfPresent())
        KeptScan{_copy->file, _copy->name, _copy->isScene, PresentView()}.Keep();
}

Routine ScanSharing::KeepViews() {
    constexpr float Interval = 2;
    const Handle<ScanSharing> self = this;
    while (self) {
        if (!Gliding::IsAnyUnderWay()) // it would arrive at once
            KeepPresent();
        co_await Seconds(Interval);
    }
}

Routine ScanSharing::UploadResScene() {
    const Handle<ScanSharing> self = this;
    Cover("Uploading Scene..");
    VolumeDatasetMetaData metaData{._IsVR = Brantor::Platform::Current()._IsVR()};
    if (const std::optional<Picture> picture = DICOMManipulation::Instance()->GetTextureFromScreenshot())
        metaData.SetThumbnail(*picture);
    const auto make = [metaData](RoomCopy::OnMade onMade, RoomCopy::OnProgress onProgress) {
        DICOMScenesManager::Instance()->SaveRestoreScene(metaData, [=](const AssetFileTaskData& saved) {
            if (!saved._AssetFile)
                return onMade(Error(saved._Message));
            const AssetFile scene = *saved._AssetFile;
            RoomCopy::MakeTemporary(
                scene,
                [=](const Result<RoomCopy>& made) {
                    (void)FilesOfType(scene._FileType).DeleteHere(scene._Name); // the next one replaces it
                    onMade(made);
                },
                onProgress);
        });
    };
    co_await Upload("", true, make);
}

Routine ScanSharing::Upload(std::string name, bool isScene, Make make) {
    const Handle<ScanSharing> self = this;
    if (_copy && _copy->file.isTemporary)
        UserAssetsManager::Instance()->DeleteTempCloudFile(_copy->file.hash);
    _copy.reset();
    _phase = Phase::Uploading;
    KeepOthersWaiting(true);
    struct Outcome {
        std::optional<Result<RoomCopy>> made;
        bool comesTooLate = false;
    };
    const auto outcome = std::make_shared<Outcome>();
    const std::weak_ptr<const VolumeDataset> volume = PresentVolume();
    const auto take = [outcome](const Result<RoomCopy>& made) {
        if (outcome->comesTooLate && made && made->isTemporary)
            UserAssetsManager::Instance()->DeleteTempCloudFile(made->hash);
        outcome->made = made;
    };
    make(take, [outcome](float share) {
        if (!outcome->comesTooLate)
            LoadingUIManager::Instance()->LoadingPercent(share);
    });
    co_await Until([=] { return !self || outcome->made || self->_hasGivenUp || !IsHostOfOthers(); });
    outcome->comesTooLate = !outcome->made;
    if (!self)
        co_return;
    _phase = Phase::None;
    Uncover();
    if (outcome->made && *outcome->made) {
        _copy = {**outcome->made, name, Network().Connection().Room().name, isScene, volume};
        co_return;
    }
    KeepOthersWaiting(false);
    if (outcome->made) {
        Log::Warning("Nothing could be sent to the room: " + outcome->made->Why());
        Tell("Something Went Wrong With Upload...");
    } else if (HasBeenLeft()) {
        Tell("All clients disconnected");
    }
}

bool ScanSharing::HasCopyOfPresent() const {
    if (!_copy || _copy->volume.lock() != PresentVolume() ||
        _copy->room != Network().Connection().Room().name)
        return false;
    if (_copy->file.isTemporary)
        return true;
    const std::string type =
        _copy->isScene ? DICOMScenesManager::SceneFileType() : std::string(Consts::DICOM_FILE_TYPE);
    const std::optional<FileData> kept = FilesOfType(type).InCloud(_copy->name);
    return kept && kept->unique_hash == _copy->file.hash;
}

void ScanSharing::SendCopy(const Player* to, bool isForOthers) const {
    const auto& [file, name, room, isScene, volume] = *_copy;
    if (isScene)
        SendActionTo(to, ScanActions::Scene, name, file.hash, _number, isForOthers);
    else
        SendActionTo(to, ScanActions::Dataset, ScanActions::CloudFile, name, file.hash, _number, isForOthers);
}

NetValues ScanSharing::PresentView() const {
    const DICOMVolumeScene scene = DICOMScenesManager::CaptureView();
    const DICOMVolumePreset& preset = *scene._VolumePreset;
    const Handle<DICOMModule> module = DICOMModule::Instance();
    return ScanActions::Preset.Named(preset, preset.serializedTransferFunction, true, scene._SceneTools,
                                     scene, module->IsOn("Slicing"), module->IsOn("Cutoff"), _number);
}

Routine ScanSharing::DicomSetClientVerification(bool isRestore) {
    const Handle<ScanSharing> self = this;
    const auto needed = [] { return &NetworkManager::State().DicomChecksNeeded; };
    *needed() = Others();
    if (needed()->empty()) {
        Uncover();
        if (isRestore)
            Tell("No clients in the room");
        co_return;
    }
    Cover("Syncing Clients...");
    co_await Until([self] {
        return !self || NetworkManager::State().AllDicomClientsChecked() || self->_hasGivenUp ||
               !IsHostOfOthers();
    });
    if (!self)
        co_return;
    needed()->clear();
    Uncover();
    if (HasBeenLeft())
        Tell("All clients disconnected");
}

void ScanSharing::Cover(const std::string& description) {
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) {
        screen.LoadingPercent(0);
        screen.OpenLoadingScreen(false, "", description);
        screen.OfferWayOut([self = Handle(this)] {
            if (self)
                self->_hasGivenUp = true;
        });
    });
}
