/*
 * Brings what the host opens to the room, and gives the room's present scan to those who lack it.
 * Share and StartDicomRestore only note work in _opened and _missing; one Serve routine works it
 * off, opened files before missing workspaces. Both ways upload where there is no usable copy,
 * send the file and its view, and wait until the members concerned have confirmed the current
 * _number. After each wait the state is checked anew, since the host may have opened something
 * else, given up or lost the others. Beside this, KeepViews stores the present view, with which a
 * host whose program has begun anew can go on.
 */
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
#include "dicom/room/RoomScan.h"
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
    // The count includes the user himself, so there is somebody to serve only from 2 on.
    return Network().CheckIfRoom() && Network().Connection().IsConnected() &&
           NetworkManager::State().isTrueMaster && Network().PlayerCount() > 1;
}

/// Else another workspace than the room's would go to somebody.
bool ShowsWhatRoomDoes() { return !ScanFollowing::Instance()->IsBusy() && !Network().IsAwaitingWorkspace(); }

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

NetValues PresentView() {
    const DICOMVolumeScene scene = DICOMScenesManager::CaptureView();
    const DICOMVolumePreset& preset = *scene._VolumePreset;
    const Handle<DICOMModule> module = DICOMModule::Instance();
    // The empty value is the number: the file's own action carries that, and the view that follows
    // it isn't confirmed separately.
    return ScanActions::Preset.Named(preset, preset.serializedTransferFunction, true, scene._SceneTools,
                                     scene, module->IsOn("Slicing"), module->IsOn("Cutoff"), {},
                                     scene._MarkNames, scene._SlicePlaces);
}

void KeepWaiting(const std::set<std::string>& players, bool wait) {
    if (!NetworkManager::State().isTrueMaster)
        return;
    const std::optional<std::string> message = wait ? std::optional<std::string>(WaitForTutor) : std::nullopt;
    for (const std::string& userId : players) {
        const Player player{.userId = userId};
        SendActionTo(&player, RoomActions::LoadingScreen, wait, message);
    }
}

void Tell(const char* text) { DialogueUIManager::Instance()->OpenOkDialogue(text); }

// Holds the flag for as long as DicomRestore runs, whichever way it is left. A copy is forbidden
// because its end would clear the flag too early.
struct Restoring {
    Restoring() { NetworkManager::State().DicomRestorePending = true; }
    ~Restoring() {
        // The routine may be destroyed together with the runtime, and then there is no state left
        // to write to.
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
        // What has come from the room or is being taken over must not be sent out again, or it
        // would go back and forth.
        const bool isRoomsOwn = NetworkManager::SentFromNet() || LockNet::IsLocked();
        // A volume shown with a view of its own is left out here; scenes are shared through
        // OnSceneShown below.
        if (!isRoomsOwn && !information && volume &&
            DICOMLibraryManager::Instance()->HasLocalFile(volume->DatasetName))
            NetSendDicomModel(UserAssetsManager::Instance()->GetLocalAssetFile(
                volume->DatasetName, std::string(Consts::DICOM_FILE_TYPE)));
    });
    const Handle<DICOMScenesManager> scenes = DICOMScenesManager::Instance();
    scenes->OnSceneShown.Add(*this, [this](const AssetFile& scene) { NetSendDicomSceneFile(scene); });
    scenes->OnPresetShown.Add(*this, [](const DICOMInformationRef& view) {
        const DICOMVolumePreset& preset = *view->_VolumePreset;
        // With false for a whole view, the members take over only the preset and its colours and
        // keep the rest of their view.
        ShareAction(ScanActions::Preset, preset, preset.serializedTransferFunction, false, {}, {}, {}, {}, {},
                    {}, {});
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
        // Whoever has gone can't confirm any more, so the host must not wait for him.
        std::erase_if(NetworkManager::State().DicomChecksNeeded,
                      [others = Others()](const std::string& id) { return !others.contains(id); });
    });
    FollowAction(*this, ScanActions::Loaded,
                 [this](const std::string&, std::int32_t number, const std::string& userId) {
                     // Each upload has its own number. When it has gone from 4 to 5, a late
                     // confirmation of 4 says nothing about the new file.
                     if (number != _number)
                         return;
                     // Remembered beyond the present wait: LackingAmong leaves him out when the
                     // same copy is sent again.
                     _having.insert(userId);
                     NetworkManager::State().DicomChecksNeeded.erase(userId);
                 });
}

// The empty id stands for everybody, as in _missing and LackingAmong.
void ScanSharing::KeepOthersWaiting(bool wait) { KeepWaiting({""}, wait); }

void ScanSharing::Share(const AssetFile& file) {
    if (!NetworkManager::State().isTrueMaster || !Network().CheckIfRoom())
        return;
    // A file that is still waiting here is replaced, and a running ShareOpened or DicomRestore
    // gives way to it after its next wait.
    _opened = file;
    BeginServing();
}

void ScanSharing::StartDicomRestore(const Player* player) {
    const Ids missing{player ? player->userId : ""};
    // A member who isn't the host uploads nothing and waits for nobody. He passes on what he
    // shows, but only if that is what the room shows.
    if (!NetworkManager::State().isTrueMaster) {
        if (ShowsWhatRoomDoes())
            TellWorkspace(missing);
        return;
    }
    // In this phase the copy is already up, so he can be told at once instead of after the others
    // have confirmed.
    if (_phase == Phase::Waiting && player && ShowsWhatRoomDoes()) {
        // He gets the same, and counts from now on.
        NetworkManager::State().DicomChecksNeeded.merge(LackingAmong(missing));
        return TellWorkspace(missing);
    }
    _missing.insert(missing.begin(), missing.end());
    // The others got their waiting screen when the upload began; he has come later and needs it
    // too.
    if (_phase == Phase::Uploading)
        KeepWaiting(missing, true);
    BeginServing();
}

void ScanSharing::BeginServing() {
    // A Serve that is running finds the new work in its loop, so uploads and waits never run side
    // by side.
    if (!std::exchange(_isServing, true))
        CoroutineInvoker::Instance()->Start(Serve());
}

Routine ScanSharing::Serve() {
    const Handle<ScanSharing> self = this;
    co_await NextFrame(); // whoever has opened something closes the loading screen first
    co_await Until([self] { return !self || !Network().Connection().IsReturning(); });
    while (self && IsHostOfOthers() && (_opened || !_missing.empty())) {
        // Cleared for each turn: giving up ends the work under way, not that which comes after it.
        _hasGivenUp = false;
        co_await (_opened ? ShareOpened() : DicomRestore());
    }
    if (!self)
        co_return;
    _isServing = false;
    // Work may be left when the user is no longer the host or nobody else is there. It is dropped,
    // so that a later Serve doesn't begin with it.
    _missing.clear();
    _opened.reset();
}

/// With the view that the host has of it by then.
Routine ScanSharing::ShareOpened() {
    const Handle<ScanSharing> self = this;
    // Taken out, so that an _opened found after the upload can only be something newer.
    const AssetFile file = *std::exchange(_opened, {});
    const bool isScene = file._FileType != Consts::DICOM_FILE_TYPE;
    // Everybody lacks a newly opened file. Upload shows its waiting screen to those named here.
    _missing = {""};
    Cover(isScene ? "Uploading Scene.." : "Uploading Model...");
    co_await Upload(file._Name, isScene, [file](RoomCopy::OnMade onMade, RoomCopy::OnProgress onProgress) {
        RoomCopy::Make(file, std::move(onMade), std::move(onProgress));
    });
    if (!self || _opened)
        co_return;
    _missing.clear();
    // Upload clears the record and sets it only on success, so nothing is sent after a failure,
    // nor when another volume has been opened here meanwhile.
    if (!RoomScan::Present())
        co_return;
    for (auto& [key, values] : PresentScan(false))
        SendAction(key, std::move(values));
    KeepPresent();
    // All others are waited for, without LackingAmong: Upload has emptied _having, and nobody can
    // have confirmed yet.
    co_await DicomSetClientVerification(Others(), false);
}

Routine ScanSharing::DicomRestore() {
    const Handle<ScanSharing> self = this;
    // Stands before the first wait, so the flag covers the whole restoring, including each early
    // return.
    const Restoring pending;
    co_await Until([self] { // what is being opened has its own loading screen
        return !self || self->_opened || !IsHostOfOthers() ||
               (!LoadingUIManager::IsShown() && ShowsWhatRoomDoes());
    });
    if (!self || _opened || !IsHostOfOthers())
        co_return;
    // An empty screen may only mean that the host's program has begun anew, so what was kept is
    // tried before the members are told.
    if (!PresentVolume())
        co_await TakeOver();
    if (!self || _opened)
        co_return;
    // Only a permanent copy is looked up again, as the user can remove or replace it in his cloud.
    // After the refresh HasCopyOfPresent judges by the new list.
    if (HasCopyOfPresent() && !RoomScan::Present()->file.isTemporary) {
        const Moment known;
        UserAssetsManager::Instance()->RefreshCloud(
            [known] { known.Happen(); }); // it may have gone from there
        co_await known;
    }
    if (!self || _opened)
        co_return;
    // A volume without a usable copy, such as one whose file was replaced in the cloud, goes up as
    // a temporary scene.
    if (PresentVolume() && !HasCopyOfPresent())
        co_await UploadResScene();
    if (!self || _opened || !ShowsWhatRoomDoes()) // any more: it begins anew
        co_return;
    // Emptied only now. If the routine returned earlier, the names are still there, and Serve
    // begins anew with them.
    const Ids missing = std::exchange(_missing, {});
    // Worked out before anything is sent. Without a present scan there is no file to confirm, and
    // nobody is waited for.
    const Ids lacking = RoomScan::Present() ? LackingAmong(missing) : Ids();
    // All who asked are told, even those who have the file: it is marked as being for others, so
    // who shows it already doesn't load it again.
    TellWorkspace(missing);
    KeepPresent();
    if (!lacking.empty())
        co_await DicomSetClientVerification(lacking, true);
}

/// The host's program has begun anew, and nobody has told him what the room shows.
Routine ScanSharing::TakeOver() {
    if (const std::optional<KeptScan> kept = KeptScan::OfPresentRoom())
        co_await ScanFollowing::Instance()->TakeOver(*kept);
}

ScanSharing::Ids ScanSharing::LackingAmong(const Ids& players) const {
    // With others a, b and c, of whom b has confirmed, {a, b} gives {a}, and {""} gives {a, c}. An
    // id that is no longer in the room drops out.
    Ids lacking = Others();
    std::erase_if(lacking, [&](const std::string& id) {
        return _having.contains(id) || !(players.contains(id) || players.contains(""));
    });
    return lacking;
}

void ScanSharing::TellWorkspace(const Ids& receivers) const {
    WorkspaceActions actions;
    DICOMModule::Instance()->AddFunctions(actions); // before the view, which knows what is cut
    // Without a present scan only the module's functions are sent.
    if (RoomScan::Present()) {
        for (auto& [key, values] : PresentScan(true))
            actions.Add(key, std::move(values));
    }
    for (const std::string& userId : receivers)
        actions.SendTo({.userId = userId});
}

/// With the view that all have of it.
void ScanSharing::KeepPresent() const {
    // Only a copy that can still be fetched is worth keeping. HasCopyOfPresent also makes sure
    // that Present() isn't null below.
    if (IsHostOfOthers() && HasCopyOfPresent())
        KeptScan{RoomScan::Present()->file, RoomScan::Present()->name, RoomScan::Present()->isScene,
                 PresentView()}
            .Keep();
}

Routine ScanSharing::KeepViews() {
    // In seconds. A host who comes back thus finds a view about that old, or older if something
    // was gliding when his program ended.
    constexpr float Interval = 2;
    const Handle<ScanSharing> self = this;
    while (self) {
        if (!Gliding::IsAnyUnderWay()) // it would arrive at once
            KeepPresent();
        co_await Seconds(Interval);
    }
}

Routine ScanSharing::UploadResScene() {
    Cover("Uploading Scene..");
    VolumeDatasetMetaData metaData{._IsVR = Brantor::Platform::Current()._IsVR()};
    if (const std::optional<Picture> picture = DICOMManipulation::Instance()->GetTextureFromScreenshot())
        metaData.SetThumbnail(*picture);
    const auto make = [metaData](RoomCopy::OnMade onMade, RoomCopy::OnProgress onProgress) {
        DICOMScenesManager::Instance()->SaveRestoreScene(metaData, [=](const AssetFileTaskData& saved) {
            // A scene that couldn't be saved is reported like a failed upload, so Upload has just
            // one outcome to handle.
            if (!saved._AssetFile)
                return onMade(Error(saved._Message));
            const AssetFile scene = *saved._AssetFile;
            // The saved file is only a step on the way to the room's copy and is deleted here
            // whether the upload succeeded or not.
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
    std::optional<RoomScan>& scan = RoomScan::Latest();
    // The former temporary copy is given up before the new one is made; a permanent one belongs to
    // the user's cloud and stays.
    if (scan && scan->file.isTemporary)
        UserAssetsManager::Instance()->DeleteTempCloudFile(scan->file.hash);
    // From here until the upload succeeds Present() is null, so nobody is sent the old copy. The
    // new number makes confirmations of it count for nothing.
    scan.reset();
    _having.clear();
    ++_number;
    _phase = Phase::Uploading;
    KeepWaiting(_missing, true);
    // Shared with both callbacks, which may be called after this routine has stopped waiting.
    struct Outcome {
        std::optional<Result<RoomCopy>> made;
        bool comesTooLate = false;
    };
    const auto outcome = std::make_shared<Outcome>();
    // Noted before the upload. If another volume is opened meanwhile, Present() sees that the copy
    // isn't of the one shown.
    const std::weak_ptr<const VolumeDataset> volume = PresentVolume();
    const auto take = [outcome](const Result<RoomCopy>& made) {
        // Nobody would learn of a temporary copy that arrives after the waiting has ended, so it
        // is deleted at once.
        if (outcome->comesTooLate && made && made->isTemporary)
            UserAssetsManager::Instance()->DeleteTempCloudFile(made->hash);
        outcome->made = made;
    };
    make(take, [outcome](float share) {
        if (!outcome->comesTooLate)
            LoadingUIManager::Instance()->LoadingPercent(share);
    });
    // Ends with an outcome, good or bad, or without one when the host gives up or has nobody left
    // to serve.
    co_await Until([=] { return !self || outcome->made || self->_hasGivenUp || !IsHostOfOthers(); });
    outcome->comesTooLate = !outcome->made;
    if (!self)
        co_return;
    _phase = Phase::None;
    Uncover();
    // The outer value says that an answer has come, the inner one that it is a copy and not an
    // error.
    if (outcome->made && *outcome->made) {
        RoomScan::Latest() = {**outcome->made, name, isScene, Network().Connection().Room().name, volume};
        co_return;
    }
    // No file will follow, so the members are released from their waiting screen.
    KeepWaiting(_missing, false);
    // If the host gave up himself, there is no answer and he needs no message, unless all the
    // others have left.
    if (outcome->made) {
        Log::Warning("Nothing could be sent to the room: " + outcome->made->Why());
        Tell("Something Went Wrong With Upload...");
    } else if (HasBeenLeft()) {
        Tell("All clients disconnected");
    }
}

bool ScanSharing::HasCopyOfPresent() {
    const RoomScan* scan = RoomScan::Present();
    if (!scan || scan->file.isTemporary)
        return scan != nullptr;
    const std::string type =
        scan->isScene ? DICOMScenesManager::SceneFileType() : std::string(Consts::DICOM_FILE_TYPE);
    const std::optional<FileData> kept = FilesOfType(type).InCloud(scan->name);
    // The name alone doesn't prove it: a file saved anew under the same name has another hash, and
    // the room's share code no longer stands for it.
    return kept && kept->unique_hash == scan->file.hash;
}

/// The file, and the view that one has of it here.
std::vector<std::pair<int, NetValues>> ScanSharing::PresentScan(bool isForOthers) const {
    // There must be a present scan; the callers check that first. The file stands before the view,
    // which applies to the volume that it brings.
    const RoomScan& scan = *RoomScan::Present();
    const auto& [hash, isTemporary] = scan.file;
    // Only the host counts confirmations. When another member passes the file on, it goes without
    // a number and isn't confirmed.
    const ScanActions::Number number =
        NetworkManager::State().isTrueMaster ? std::optional(_number) : std::nullopt;
    return {scan.isScene
                ? std::pair(ScanActions::Scene.Key(),
                            ScanActions::Scene.Named(scan.name, hash, number, isForOthers, isTemporary))
                : std::pair(ScanActions::Dataset.Key(),
                            ScanActions::Dataset.Named(ScanActions::CloudFile, scan.name, hash, number,
                                                       isForOthers, isTemporary)),
            {ScanActions::Preset.Key(), PresentView()}};
}

Routine ScanSharing::DicomSetClientVerification(Ids players, bool isRestore) {
    const Handle<ScanSharing> self = this;
    const auto needed = [] { return &NetworkManager::State().DicomChecksNeeded; };
    *needed() = std::move(players);
    // The last member may have left during the upload; waiting would then make no sense.
    if (Others().empty()) {
        needed()->clear();
        Uncover();
        if (isRestore)
            Tell("No clients in the room");
        co_return;
    }
    _phase = Phase::Waiting;
    Cover("Syncing Clients...");
    // The Loaded handler and departing players shorten the list while this waits; giving up or
    // losing the others ends it as well.
    co_await Until([self] {
        return !self || NetworkManager::State().AllDicomClientsChecked() || self->_hasGivenUp ||
               !IsHostOfOthers();
    });
    if (!self)
        co_return;
    _phase = Phase::None;
    // After giving up some names may still be in the list, and they must not count in a later
    // wait.
    needed()->clear();
    Uncover();
    if (HasBeenLeft())
        Tell("All clients disconnected");
}

void ScanSharing::Cover(const std::string& description) {
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) {
        screen.LoadingPercent(0);
        screen.OpenLoadingScreen(false, "", description);
        // The way out only sets a flag, which the waiting routine sees in its own condition, so
        // the cleaning up stays in one place. The handle covers the case that this object is gone
        // by then.
        screen.OfferWayOut([self = Handle(this)] {
            if (self)
                self->_hasGivenUp = true;
        });
    });
}
