#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/room/RoomCopy.h"
#include "engine/Handle.h"
#include "engine/Routine.h"
#include "multiuser/bus/RoomConnection.h"
#include "multiuser/wire/NetValues.h"

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

/// Tells others in a room which scan it shows. What the host opens comes to all members, and he waits for
/// them, unless he takes the way out; what he has open comes to whoever enters later, and he waits only for
/// one who lacks it. Who has it isn't disturbed. Where the host is away, or back and doesn't know what the
/// room shows, one of the others tells it. Members with rights share their presets, too.
class ScanSharing : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<ScanSharing> Instance();

    // Nothing happens without others, or for whoever isn't the host.
    void NetSendDicomModel(const AssetFile& dataset) { Share(dataset); }
    void NetSendDicomSceneFile(const AssetFile& scene) { Share(scene); }
    /// The host has opened something that the others haven't got yet, so they don't know better.
    bool HasNews() const { return _opened || _phase == Phase::Uploading; }
    /// Somebody doesn't know what is shown here; null: perhaps all others.
    void StartDicomRestore(const Player* player);

    /// Until the next call, the others read that they wait for him.
    static void KeepOthersWaiting(bool wait);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    using Ids = std::set<std::string>; // of players; an empty one stands for all others

    void FollowRoom();
    void Share(const AssetFile& file);
    void BeginServing();
    Engine::Routine Serve();
    Engine::Routine ShareOpened();
    Engine::Routine DicomRestore();
    Engine::Routine TakeOver();
    void KeepPresent() const;
    Engine::Routine KeepViews();
    Engine::Routine UploadResScene();

    using Make = std::function<void(RoomCopy::OnMade, RoomCopy::OnProgress)>;
    /// Into `RoomScan::Latest`, which stays empty when nothing came of it.
    Engine::Routine Upload(std::string name, bool isScene, Make make);
    static bool HasCopyOfPresent();
    std::vector<std::pair<int, NetValues>> PresentScan(bool isForOthers) const;
    void TellWorkspace(const Ids& receivers) const;
    Ids LackingAmong(const Ids& players) const;
    /// Waits until they have what was sent last.
    Engine::Routine DicomSetClientVerification(Ids players, bool isRestore);
    void Cover(const std::string& description);

    std::optional<AssetFile> _opened; // and not shared yet
    Ids _missing;                     // who don't know what is shown here
    Ids _having;                      // who have got the file that was shared last, wherever they are now
    enum class Phase { None, Uploading, Waiting };
    Phase _phase = Phase::None;
    std::int32_t _number = 0; // of that file, to be confirmed
    bool _isServing = false, _hasGivenUp = false;
};
