#pragma once

#include "accounts/files/CloudRecords.h"
#include "core/scheduling/Manager.h"
#include "dicom/DICOMInformation.h"
#include "dicom/room/KeptScan.h"
#include "dicom/room/RoomScan.h"
#include "engine/Errand.h"
#include "engine/Handle.h"
#include "engine/Result.h"
#include "engine/Routine.h"
#include "multiuser/bus/Arriving.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

/// A member's side of a room with scans: fetches what the host has opened and shows it. The newest counts.
/// What the others do meanwhile waits until it stands, and the host hears when it does, or never will. A host
/// who is back takes over in the same way what the others have gone on with.
class ScanFollowing : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<ScanFollowing> Instance();

    /// For a host who is back and whom nobody answers: what the room showed last. Ends in every case.
    Engine::Routine TakeOver(KeptScan scan);
    /// What is to be shown isn't there yet.
    bool IsBusy() const { return _wish.has_value(); }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override { co_return; }

    /// What the host has opened: a file by its share code, or another view of the present volume.
    struct Wish {
        RoomScan scan = {};
        bool isForOthers = false;
        std::optional<std::int32_t> number = {}; // to be confirmed
        DICOMInformationRef view = {};           // of the present volume
    };
    struct Arrival {
        VolumeDatasetRef volume;
        DICOMInformationRef view; // null: the usual one
        CloudFileContentRef document;
    };

    void FollowHost();
    void Take(Wish wish);
    void Begin(Wish wish);
    Engine::Routine Follow();
    /// Each ends when it's done, or when another wish has come.
    Engine::Routine Show(Wish wish, Engine::Errand::Watch isLast);
    Engine::Routine Fetch(Wish wish, Engine::Errand::Watch isLast,
                          std::shared_ptr<Engine::Result<Arrival>> arrival);
    Engine::Routine Load(Arrival arrival, std::shared_ptr<Engine::Result<>> shown);
    static Engine::Result<Arrival> Read(const CloudFileContentRef& document, bool isScene);
    void Confirm(const Wish& wish) const;
    void ConfirmLeftOut(int key, const NetValues& values);
    void Abandon();
    void WatchHost();

    std::optional<Wish> _wish; // that isn't fulfilled yet
    Engine::Errand _showing;   // what it asks for
    bool _isFollowing = false, _wasHostThere = false;
    std::optional<Arriving> _arriving; // as long as there is one
};
