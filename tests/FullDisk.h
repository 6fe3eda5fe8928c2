#pragma once

#include "tests/TemporaryFolder.h"

#include <fstream>
#include <string>

#include <sys/mount.h>

/// A small disk of its own, as long as it lasts. Only who may mount one has it.
class FullDisk {
public:
    explicit FullDisk(int kilobytes) {
        const std::string size = "size=" + std::to_string(kilobytes) + "k";
        _isThere = ::mount("tmpfs", _folder.Path().c_str(), "tmpfs", 0, size.c_str()) == 0;
    }
    ~FullDisk() {
        if (_isThere)
            ::umount2(_folder.Path().c_str(), MNT_DETACH);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

    explicit operator bool() const { return _isThere; }
    std::filesystem::path operator/(const std::filesystem::path& name) const { return _folder / name; }

    /// Takes all that is left.
    void Fill() const {
        std::ofstream file(_folder / "filling", std::ios::binary);
        while (file.write(std::string(4096, ' ').data(), 4096).flush()) {
        }
    }
    void MakeRoom() const { std::filesystem::remove(_folder / "filling"); }

private:
    TemporaryFolder _folder;
    bool _isThere;
};
