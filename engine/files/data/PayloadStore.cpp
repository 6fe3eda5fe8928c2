/*
 * Makes sure that payloads lie sound on the disk, and fetches those that don't. Get starts one
 * Obtain routine per hash, which checks the file in the background or waits for a free place and
 * lets Fetch download it. Fetch tries again, waits or gives up, depending on the reply and on the
 * counters and flags that all downloads share. While offline, SeekConnection keeps asking for one
 * payload on behalf of the rest.
 */
#include "engine/files/data/PayloadStore.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/Tasks.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/network/Requests.h"

namespace Engine {

namespace {

constexpr int MostDownloads = 6;
constexpr int Tries = 2;
constexpr double Pause = 2; // seconds until an interrupted download is tried again

/// Whatever it says.
bool IsAnswer(const Reply& reply) { return !reply.isBroken && reply.status > 0 && reply.status < 500; }

} // namespace

// Those who ask for a hash that is on its way share its Part, so no file is fetched twice at once.
std::shared_ptr<const AssetLoad::Part> PayloadStore::Get(const Payload& payload) {
    if (const auto known = _onTheirWay.find(payload.hash); known != _onTheirWay.end())
        return known->second;
    const auto part = std::make_shared<Part>();
    if (_sound.contains(payload.hash)) {
        part->ended.Happen();
        return part;
    }
    // Entered before the routine starts, because Obtain takes the entry out again when it ends.
    _onTheirWay[payload.hash] = part;
    Runtime::Current().Scene().Routines().Start(Obtain(part, payload));
    return part;
}

Result<> PayloadStore::Check(const std::filesystem::path& file, const Payload& payload) {
    const Result<std::string> hash = Sha256OfFile(file);
    if (!hash)
        return Error(hash.Why());
    if (ToHex(*hash) == payload.hash)
        return {};
    std::error_code stays; // then it is found damaged again
    std::filesystem::remove(file, stays);
    return Error(file.string() + " was damaged.");
}

void PayloadStore::SetWaived(bool isWaived) {
    _isWaived = isWaived;
    if (!isWaived)
        return;
    GiveUp();
    // Fetches that began with a lower count were ended by the user and count as waived. If GiveUp
    // raises it from 3 to 4, those begun at 3 do, and those begun at 4 don't.
    _waivedBefore = _givenUp;
}

Routine PayloadStore::Obtain(std::shared_ptr<Part> part, Payload payload) {
    const std::filesystem::path file = FileOf(payload);
    const auto isSound = std::make_shared<bool>(false);
    std::error_code missing;
    // Comparing sizes first spares hashing a file that is missing or incomplete.
    if (std::filesystem::file_size(file, missing) == std::uintmax_t(payload.size) && !missing)
        co_await Runtime::Current().Tasks().Run([=] { *isSound = bool(Check(file, payload)); });
    if (!*isSound) {
        part->total = payload.size;
        // Noted before waiting for a place. If the count changes meanwhile, Fetch doesn't enter
        // its loop and the part ends as given up.
        const int givenUp = _givenUp;
        co_await Until([=, this] { return _downloads < MostDownloads || givenUp != _givenUp; });
        ++_downloads;
        co_await Fetch(part, payload, givenUp);
        --_downloads;
    }
    if (part->why.empty())
        _sound.insert(payload.hash);
    // A failed payload leaves the map too, so the next Get starts afresh.
    _onTheirWay.erase(payload.hash);
    part->ended.Happen();
}

Routine PayloadStore::Fetch(std::shared_ptr<Part> part, Payload payload, int givenUp) {
    bool isInterrupted = false;
    part->why = "It was given up.";
    // While one payload is asked for to find the connection, the others fail at once instead of
    // trying themselves.
    const auto isHopeless = [&] { return _isOffline && !_sought.empty() && _sought != payload.hash; };
    for (int tries = 1; givenUp == _givenUp && !isHopeless(); ++tries) {
        const auto sent =
            Runtime::Current().Requests().Send({.address = payload.address,
                                                .file = FileOf(payload),
                                                .sha256 = payload.hash,
                                                .largest = std::uint64_t(payload.size),
                                                .onProgress = [part](std::uint64_t received, auto) {
                                                    part->received = std::int64_t(received);
                                                }});
        co_await sent->ended;
        part->why = sent->reply.error;
        part->cantBeKept = sent->reply.cantBeKept;
        _whyNotKept = part->cantBeKept ? part->why : "";
        _isOffline = _isOffline && !IsAnswer(sent->reply);
        if (!IsWorthAnotherTry(sent->reply, tries))
            break;
        // The first retry follows at once; from the second failure on, a patient store pauses
        // before each.
        if (tries < Tries)
            continue;
        // Counts a download once, however often it is interrupted.
        _interrupted += std::exchange(isInterrupted, true) ? 0 : 1;
        Report(payload, part->why);
        // A lost connection costs one pause per try. A full disk is looked at after each pause,
        // and nothing is sent until there is room.
        do {
            co_await Until([=, this, until = Runtime::Current().Time() + Pause] {
                return Runtime::Current().Time() >= until || givenUp != _givenUp;
            });
        } while (part->cantBeKept && !HasRoomFor(payload) && givenUp == _givenUp);
    }
    _interrupted -= isInterrupted ? 1 : 0;
    if (part->why.empty()) {
        _fails = false;
        co_return;
    }
    _waived += IsWaived() || givenUp < _waivedBefore ? 1 : 0;
    Report(payload, part->why);
    if (_isOffline && _sought.empty())
        Runtime::Current().Scene().Routines().Start(SeekConnection(payload));
}

/// Where nobody answers, each question may take seconds, so one is asked for all.
Routine PayloadStore::SeekConnection(Payload payload) {
    // Set before the first Get, so that Fetch lets this hash through and refuses others.
    _sought = payload.hash;
    while (_isOffline) {
        co_await Seconds(float(Pause));
        const std::shared_ptr<const Part> part = Get(payload);
        co_await part->ended;
        _isOffline = _isOffline && !part->why.empty(); // another program may have fetched it
    }
    _sought.clear();
}

// A patient store goes on after a broken connection, a status from 500 up, or a full disk.
// Otherwise 404 ends it at once, while a failure under status 200 gets a second try.
bool PayloadStore::IsWorthAnotherTry(const Reply& reply, int tries) const {
    const bool isPatient = _isPatient && !IsWaived();
    if (reply.cantBeKept)
        return isPatient && reply.error == NoRoom;
    if (reply)
        return false;
    if (isPatient && (reply.isBroken || reply.status >= 500))
        return true;
    const bool wasRefused = reply.status == 0 || reply.status >= 400; // and would be again
    return !wasRefused && tries < Tries;
}

bool PayloadStore::HasRoomFor(const Payload& payload) const {
    std::error_code unknown; // then writing tells
    const std::filesystem::space_info disk = std::filesystem::space(_folder, unknown);
    return unknown || disk.available > std::uintmax_t(payload.size);
}

void PayloadStore::Report(const Payload& payload, const std::string& why) {
    if (!std::exchange(_fails, true))
        Log::Error("Content can't be fetched from " + payload.address + ": " + why);
}

void PayloadStore::KeepOnly(const std::set<std::string>& hashes) {
    std::error_code missing; // a folder that isn't there holds nothing
    // Collected first, as deleting while iterating over a folder leaves open which entries still
    // turn up.
    std::vector<std::filesystem::path> others;
    for (const auto& entry : std::filesystem::directory_iterator(_folder, missing)) {
        if (!hashes.contains(entry.path().filename().string()))
            others.push_back(entry.path());
    }
    for (const std::filesystem::path& file : others)
        std::filesystem::remove(file, missing);
}

} // namespace Engine
