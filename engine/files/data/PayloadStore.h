#pragma once

#include "engine/Result.h"
#include "engine/files/AssetLoad.h"

#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>

namespace Engine {

struct Reply;

/// A file of a catalogue's content: how it has to be, and who serves it.
struct Payload {
    std::string hash;
    std::int64_t size = 0;
    std::string address;
};

/// Keeps payloads in a folder, each under its hash. What is missing or damaged there is fetched, a few at a
/// time. When the connection breaks or the disk is full, that
/// either fails or waits.
class PayloadStore {
public:
    using Part = AssetLoad::Part;

    explicit PayloadStore(std::filesystem::path folder) : _folder(std::move(folder)) {}

    /// Makes sure that it lies on the disk and is sound. Has ended already when that was found out before.
    std::shared_ptr<const Part> Get(const Payload& payload);
    /// For background tasks. A damaged file is gone afterwards.
    static Result<> Check(const std::filesystem::path& file, const Payload& payload);
    /// It turned out to be damaged after all.
    void Doubt(const Payload& payload) { _sound.erase(payload.hash); }

    std::filesystem::path FileOf(const Payload& payload) const { return _folder / payload.hash; }
    void SetPatient(bool isPatient) { _isPatient = isPatient; }
    void SetOffline(bool isOffline) { _isOffline = isOffline; }
    bool IsOffline() const { return _isOffline; }
    bool IsInterrupted() const { return _interrupted > 0; }
    /// What came last; empty when the disk takes it.
    const std::string& WhyNotKept() const { return _whyNotKept; }
    void GiveUp() { _givenUp += IsInterrupted() ? 1 : 0; }
    void SetWaived(bool isWaived);
    bool IsWaived() const { return _isWaived || _isOffline; }
    int Waived() const { return _waived; }

    /// All others go from the disk.
    void KeepOnly(const std::set<std::string>& hashes);

private:
    Routine Obtain(std::shared_ptr<Part> part, Payload payload);
    Routine Fetch(std::shared_ptr<Part> part, Payload payload, int givenUp);
    bool IsWorthAnotherTry(const Reply& reply, int tries) const;
    Routine SeekConnection(Payload payload);
    bool HasRoomFor(const Payload& payload) const;
    void Report(const Payload& payload, const std::string& why);

    std::filesystem::path _folder;
    std::map<std::string, std::shared_ptr<const Part>> _onTheirWay; // by hash
    std::set<std::string> _sound;                                   // hashes of those checked in this run
    int _downloads = 0;
    bool _isPatient = false;
    bool _isOffline = false; // until somebody answers
    std::string _sought;     // the hash of what is asked for meanwhile, again and again
    std::string _whyNotKept;
    int _interrupted = 0; // downloads that wait for the connection, or for room on the disk
    int _givenUp = 0;     // times; what was asked for before the last one waits no longer
    bool _isWaived = false;
    int _waivedBefore = 0; // the value of `_givenUp` that the user has brought about
    int _waived = 0;       // payloads
    bool _fails = false;   // told once, until it works again
};

} // namespace Engine
