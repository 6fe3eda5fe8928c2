#pragma once

#include "dicom/room/RoomCopy.h"
#include "multiuser/wire/NetValues.h"

#include <optional>
#include <string>

/// What a room shows, as its host's program keeps it: when that is killed, he goes on with it.
struct KeptScan {
    RoomCopy file;
    std::string name;
    bool isScene = false;
    NetValues view; // those of `ScanActions::Preset`

    /// For the present room, in place of the last one. Beside the frame loop, unless it's the same.
    void Keep() const;
    /// None if another room was the last.
    static std::optional<KeptScan> OfPresentRoom();
    static void Forget();
};
