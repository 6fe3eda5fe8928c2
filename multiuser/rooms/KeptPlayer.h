#pragma once

#include "engine/files/FileLock.h"
#include "multiuser/wire/RoomMessages.h"

#include <filesystem>
#include <optional>

/// Who this program is to the room server, which remembers him for a while. It outlives the program, so a
/// host is the host again after a crash; but of several programs over one folder, each is somebody of its
/// own.
class KeptPlayer {
public:
    explicit KeptPlayer(const std::filesystem::path& folder);

    /// His id with its proof; both are empty at first.
    const Wire::Welcome& Known() const { return _known; }
    void Keep(const Wire::Welcome& given);

private:
    std::filesystem::path _file;
    std::optional<Engine::FileLock> _lock;
    Wire::Welcome _known;
};
