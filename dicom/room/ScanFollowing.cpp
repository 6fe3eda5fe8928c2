/*
 * Turns the host's messages about files and views into wishes, and fulfils the newest one.
 * Messages reach Begin, files by way of Take, which sets _wish and starts _showing anew; a single
 * Follow routine then lets Show fetch, read and load it, and confirms it to the host. When a newer
 * wish replaces _wish, the watch of the older one runs out, and its steps stop at their next
 * check. The routines may outlive this object, so they hold a handle to it and look at that after
 * waiting.
 */
#include "dicom/room/ScanFollowing.h"

#include "accounts/files/FileFolders.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMModule.h"
#include "dicom/documents/DatasetDocument.h"
#include "dicom/documents/SceneDocument.h"
#include "dicom/room/ScanActions.h"
#include "dicom/room/ScanSharing.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

constexpr const char *NotFetched = "QX0370", *NotRead = "QX0346";

/// It goes into an address.
bool IsShareCode(const std::string& hash) {
    constexpr std::size_t Longest = 200;
    const auto isPlain = [](char letter) {
        return (letter >= '0' && letter <= '9') || (letter >= 'a' && letter <= 'z') ||
               (letter >= 'A' && letter <= 'Z');
    };
    // From 1 to 200 ASCII letters or digits: "aB3" passes, while "", "a/b" and "a.b" don't.
    return !hash.empty() && hash.size() <= Longest && std::ranges::all_of(hash, isPlain);
}

bool IsVolumeShown() {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    return holder && holder->IsDICOM_Visible();
}

void Uncover() {
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
}

} // namespace

Handle<ScanFollowing> ScanFollowing::Instance() { return Runtime::Current().Single<ScanFollowing>(); }

Routine ScanFollowing::Begin() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // Without a role, whatever was on its way is dropped, so that its result isn't recorded for a
    // room that has been left.
    network->OnRoleChanged.Add(*this, [this] {
        if (!NetworkManager::Instance()->Role())
            Abandon();
    });
    network->_OnJoinedRoom.Add(*this, [this] { WatchHost(); });
    network->OnPlayersChanged.Add(*this, [this] { WatchHost(); });
    network->TakeWorkspaces(*this);
    network->OnLeftOut.Add(*this, [this](int key, const NetValues& values) { ConfirmLeftOut(key, values); });
    FollowHost();
    co_return;
}

void ScanFollowing::FollowHost() {
    using ScanActions::Flag, ScanActions::Number;
    using std::optional, std::string;
    FollowAction(
        *this, ScanActions::Dataset,
        [this](std::int32_t type, const string& name, const string& hash, const Number& number,
               const Flag& isForOthers, const Flag& isTemporary) {
            // Another type is passed over without a confirmation.
            if (type == ScanActions::CloudFile)
                Take({{{hash, isTemporary.value_or(false)}, name}, isForOthers.value_or(false), number});
        });
    FollowAction(*this, ScanActions::Scene,
                 [this](const optional<string>& name, const string& hash, const Number& number,
                        const Flag& isForOthers, const Flag& isTemporary) {
                     // The flags are optional: a sender who leaves them out is taken to mean a
                     // permanent file that is for this member too.
                     Take({{{hash, isTemporary.value_or(false)}, name.value_or(""), true},
                           isForOthers.value_or(false),
                           number});
                 });
    FollowAction(*this, ScanActions::Preset,
                 [this](const DICOMVolumePreset& preset,
                        const TransferFunctionDatabase::TF1DSerialisationData& colors, bool isWholeView,
                        const optional<string>& tools, const optional<DICOMVolumeScene>& scene,
                        const Flag& isSlicing, const Flag& isCuttingOff, const Number& number,
                        const optional<string>& markNames, const optional<Vector3>& slicePlaces) {
                     // Only a whole view is dropped here; a plain preset is still taken, since it
                     // changes nothing but the look of the volume.
                     if (isWholeView && ScanSharing::Instance()->HasNews())
                         return;
                     const auto view = std::make_shared<DICOMInformation>();
                     *view->_VolumePreset = preset;
                     view->_VolumePreset->serializedTransferFunction = colors;
                     if (isWholeView && scene) {
                         view->_VolumeScene = *scene;
                         // Both members share one preset object from here on, so the colours set
                         // above hold for the scene as well.
                         view->_VolumeScene._VolumePreset = view->_VolumePreset;
                         view->_VolumeScene._SceneTools = tools.value_or("");
                         view->_VolumeScene._MarkNames = markNames.value_or("");
                         view->_VolumeScene._SlicePlaces = slicePlaces;
                         // These two are switched at once, before the view itself has been loaded
                         // by Follow.
                         DICOMModule::Instance()->Follow("Slicing", isSlicing.value_or(false));
                         DICOMModule::Instance()->Follow("Cutoff", isCuttingOff.value_or(false));
                     }
                     // Checked before Begin, so that an unsound view can't push out a wish that is
                     // on its way.
                     if (view->_VolumeScene.IsSound())
                         Begin({.number = number, .view = view});
                 });
}

void ScanFollowing::Take(Wish wish) {
    if (!IsShareCode(wish.scan.file.hash) || ScanSharing::Instance()->HasNews())
        return;
    // The download goes on, and only the number changes: if the file was asked for with 3 and
    // comes again with 4, Follow confirms 4 at its end, which is the one that the host now waits
    // for.
    if (_wish && _wish->scan.file.hash == wish.scan.file.hash) // it is on its way
        _wish->number = wish.number;
    else
        Begin(std::move(wish));
}

void ScanFollowing::Begin(Wish wish) {
    _wish = std::move(wish);
    _arriving.emplace();
    // Replacing the errand is what ends the watches handed out for the former wish. _wish is set
    // before, so Follow finds the new one as soon as it comes round.
    _showing = Errand(*this);
    // A Follow that is still running takes up the new wish in its loop; a second one beside it
    // would load the same wish twice.
    if (!std::exchange(_isFollowing, true))
        CoroutineInvoker::Instance()->Start(Follow());
}

Routine ScanFollowing::TakeOver(KeptScan scan) {
    const Handle<ScanFollowing> self = this;
    // Held until the routine ends, through both loads: ScanSharing asks IsLocked() when a volume
    // is shown, and would otherwise share this one as newly opened.
    const LockNet nothingGoesBack;
    const auto ended = [self] { return !self || !self->_isFollowing; };
    if (!IsShareCode(scan.file.hash))
        co_return;
    Begin({.scan = {scan.file, scan.name, scan.isScene}});
    co_await Until(ended);
    // The file may not have come or not have been readable. Then there is no volume to which the
    // kept view could apply.
    if (!self || !IsVolumeShown())
        co_return;
    // The kept values go the way of a Preset action, which begins a second wish; hence the second
    // wait.
    NetworkManager::Instance()->MirrorStep(ScanActions::Preset.Key(), scan.view);
    co_await Until(ended);
}

Routine ScanFollowing::Follow() {
    const Handle<ScanFollowing> self = this;
    while (_wish) {
        // Taken before Show starts, so it belongs to this wish and runs out when Begin or Abandon
        // touches the errand.
        const Errand::Watch isLast = _showing.Watched();
        co_await Show(*_wish, isLast);
        if (!self)
            co_return;
        // Either a newer wish is there and the loop takes it, or Abandon has emptied _wish and the
        // loop ends.
        if (!isLast)
            continue;
        // _wish can't be empty here, since Abandon ends the errand before it clears the wish. It
        // is read again rather than before Show, because Take or ConfirmLeftOut may have changed
        // its number meanwhile.
        const Wish done = *std::exchange(_wish, {});
        if (!done.view)
            Uncover();
        // This is reached after a failed fetch or load too, so that the host doesn't wait for
        // someone who will never have it.
        Confirm(done);
        _arriving.reset();
    }
    _isFollowing = false;
}

Routine ScanFollowing::Show(Wish wish, Errand::Watch isLast) {
    const Handle<ScanFollowing> self = this;
    // Begins as an error, so that only an outcome reported by the loader can count as shown.
    const auto shown = std::make_shared<Result<>>(Error(""));
    const RoomScan* present = RoomScan::Present();
    // Nothing needs to be fetched for a view, or for the file that is already shown. When it comes
    // only for others, what is here stays as it is; otherwise the volume goes back to the view
    // with which it was opened.
    if (wish.view || (present && present->file.hash == wish.scan.file.hash)) {
        if (!wish.isForOthers && IsVolumeShown())
            co_await Load({.view = wish.view ? wish.view : present->view}, shown);
        co_return;
    }
    const auto arrival = std::make_shared<Result<Arrival>>(Error(NotFetched));
    co_await Fetch(wish, isLast, arrival);
    if (!isLast)
        co_return;
    if (!*arrival) {
        Uncover();
        if (!NetworkManager::Instance()->HasHostLeft()) // else the user knows
            DialogueUIManager::Instance()->OpenOkDialogue(arrival->Why());
        co_return;
    }
    co_await Load(**arrival, shown);
    // Only a volume that has really been shown is recorded. After a failure Latest() keeps its
    // former value.
    if (!self || !*shown)
        co_return;
    RoomScan scan = wish.scan;
    // Room and volume are what RoomScan::Present compares later; without them it would never
    // recognise this scan.
    scan.room = NetworkManager::Instance()->Connection().Room().name;
    scan.volume = (*arrival)->volume;
    scan.view = (*arrival)->view;
    RoomScan::Latest() = std::move(scan);
}

Routine ScanFollowing::Fetch(Wish wish, Errand::Watch isLast, std::shared_ptr<Result<Arrival>> arrival) {
    LoadingUIManager::Instance()->OpenLoadingScreen(false, "",
                                                    wish.scan.isScene ? "Downloading Scene.." : "");
    const Moment ended;
    // Shared with the callback, which may still come when this routine has given up waiting and is
    // gone.
    const auto document = std::make_shared<Result<CloudFileContentRef>>(Error(NotFetched));
    UserAssetsManager::Instance()->StreamFileFromHash(wish.scan.file.hash,
                                                      [=](const Result<CloudFileContentRef>& content) {
                                                          *document = content;
                                                          ended.Happen();
                                                      });
    // A newer wish ends the waiting, not the download: its content then lands in a result that
    // nobody reads.
    co_await Until([=] { return !isLast || ended.HasHappened(); });
    if (!isLast || !*document)
        co_return;
    LoadingUIManager::Instance()->Cover("QX0340");
    *arrival = Error(NotRead);
    // Reading runs as a task. The wait for it isn't cut short by a newer wish; Show looks at the
    // watch afterwards and drops the arrival.
    const Moment read =
        Runtime::Current().Tasks().Run([=] { *arrival = Read(**document, wish.scan.isScene); });
    co_await read;
}

Result<ScanFollowing::Arrival> ScanFollowing::Read(const CloudFileContentRef& document, bool isScene) {
    // The reason goes to the log, while the user is shown only the general code.
    const auto refuse = [](const std::string& why) {
        Log::Warning("The room's volume can't be read: " + why);
        return Error(NotRead);
    };
    if (isScene) {
        const Result<DICOMInformationRef> view = SceneDocument::Read(document->file);
        if (!view)
            return refuse(view.Why());
        // Taken out of the scene, so that the view which RoomScan keeps doesn't hold on to the
        // volume; RoomScan itself refers to it only weakly.
        VolumeDatasetRef volume = std::exchange((*view)->_VolumeScene._VolumeDataset, nullptr);
        return Arrival{std::move(volume), *view, nullptr};
    }
    Result<VolumeDataset> dataset = DatasetDocument::Read(document->file);
    if (!dataset)
        return refuse(dataset.Why());
    // The name comes out of the file, and Load keeps the dataset under it. One that can't serve as
    // a file name is replaced, and this has to happen before the dataset is moved away below.
    if (!FileFolders::IsName(dataset->DatasetName))
        dataset->DatasetName = "DICOM";
    const Result<VolumeDatasetRef> volume = VolumeDataset::Checked(std::move(*dataset));
    if (!volume)
        return refuse(volume.Why());
    // Only a dataset carries its document along; for a scene it is null, so Load keeps no file of
    // it.
    return Arrival{*volume, nullptr, document};
}

/// A dataset is kept as it has come, which is quicker than to pack it again.
Routine ScanFollowing::Load(Arrival arrival, std::shared_ptr<Result<>> shown) {
    const Handle<ScanFollowing> self = this;
    if (arrival.document) {
        const Moment kept;
        DICOMLibraryManager::Instance()->Keep(arrival.volume->DatasetName, arrival.document,
                                              [kept] { kept.Happen(); });
        // Waits until the library is done with the file, so that the volume is shown only after
        // that.
        co_await kept;
        if (!self)
            co_return;
    }
    const Moment ended;
    const auto end = [=](const Result<>& outcome) {
        *shown = outcome;
        ended.Happen();
    };
    const Handle<DICOMLoader> loader = DICOMLoader::Instance();
    // No volume means a view for the present one; a volume with a view is a scene; a volume alone
    // opens in the usual view.
    if (!arrival.volume)
        loader->LoadSavedPreset(arrival.view, end);
    else if (arrival.view)
        loader->LoadSavedScene(arrival.volume, arrival.view, end);
    else
        loader->LoadSavedDICOM(arrival.volume, end);
    // A load that has begun is waited for even when a newer wish has come, so two loads of this
    // routine never overlap.
    co_await Until([=] { return !self || ended.HasHappened(); });
}

void ScanFollowing::Confirm(const Wish& wish) const {
    const Player host{.userId = std::string(Wire::MasterClient)};
    // A wish without a number, such as a taken-over scan, needs no answer. The receiver is whoever
    // is host at that time, not a certain user.
    if (wish.number)
        SendActionTo(&host, ScanActions::Loaded, NetworkManager::Instance()->PlayerName(), *wish.number, "");
}

/// A host who was away doesn't know that somebody else has told it, and waits.
void ScanFollowing::ConfirmLeftOut(int key, const NetValues& values) {
    const auto* number = AllStateactions::Find<std::int32_t>(values, "Number");
    if (!number || (key != ScanActions::Dataset.Key() && key != ScanActions::Scene.Key()))
        return;
    // While something is on its way the answer is put off: the number goes to the wish, and Follow
    // confirms it when the volume stands.
    if (_wish) {
        _wish->number = *number;
        return;
    }
    Uncover();
    Confirm({.number = *number});
}

void ScanFollowing::Abandon() {
    // Ended first, so that a running Show finds its watch run out and doesn't record or report
    // anything for the dropped wish.
    _showing.End();
    _arriving.reset();
    _wasHostThere = false;
    if (std::exchange(_wish, {}))
        Uncover();
}

/// What he has begun to send begins anew when he is back.
void ScanFollowing::WatchHost() {
    const bool isThere = NetworkManager::Instance()->IsHostThere();
    // Only the change from present to away uncovers the screen. If he was away already, a further
    // change among the players does nothing.
    if (std::exchange(_wasHostThere, isThere) && !isThere)
        Uncover();
}
