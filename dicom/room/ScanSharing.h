#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/VolumeDataset.h"
#include "dicom/room/RoomCopy.h"
#include "engine/Handle.h"
#include "engine/Routine.h"
#include "multiuser/bus/RoomConnection.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

/// The host's side of a room with scans: what he opens comes to all members, and what he has open to whoever
/// comes later. Meanwhile he waits for them, unless he takes the way out. Members with rights share their
/// presets, too.
class ScanSharing : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<ScanSharing> Instance();

    // Nothing happens without others, or for whoever isn't the host.
    void NetSendDicomModel(const AssetFile& dataset) { Share(dataset); }
    void NetSendDicomSceneFile(const AssetFile& scene) { Share(scene); }
    /// Somebody lacks what the host has open; null: perhaps everybody.
    void StartDicomRestore(const Player* player);

    /// Until the next call, the others read that they wait for him.
    static void KeepOthersWaiting(bool wait);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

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
    /// Into `_copy`, which stays empty when nothing came of it.
    Engine::Routine Upload(std::string name, bool isScene, Make make);
    bool HasCopyOfPresent() const;
    Engine::Routine ShareCopy(bool isForOthers);
    void SendCopy(const Player* to, bool isForOthers) const;
    /// The values of `ScanActions::Preset` for all of it.
    NetValues PresentView() const;
    /// Waits for all who are there now.
    Engine::Routine DicomSetClientVerification(bool isRestore);
    void Cover(const std::string& description);

    /// Of the volume that is shown, where the others can fetch it.
    struct Copy {
        RoomCopy file;
        std::string name, room;
        bool isScene;
        std::weak_ptr<const VolumeDataset> volume;
    };
    std::optional<Copy> _copy;
    std::optional<AssetFile> _opened; // and not shared yet
    bool _isMissed = false;           // somebody lacks what the host has open
    enum class Phase { None, Uploading, Waiting };
    Phase _phase = Phase::None; // of the copy
    std::int32_t _number = 0;   // of what has to be confirmed
    bool _isServing = false, _hasGivenUp = false;
    bool _isTakingOver = false; // what the room shows already
};
