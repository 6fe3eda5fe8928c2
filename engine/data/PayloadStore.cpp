/*
 * Fetches content by its hash and keeps it as files, with one routine at a time for a hash. `Get`
 * hands out a part whose `ended` happens when that routine is through; `Obtain` first looks for a
 * sound file on the disk and turns to `Fetch` if there is none. A hash moves from `_onTheirWay` to
 * `_sound` on success and is in neither after a failure, so that a later `Get` tries again.
 */
#include "engine/data/PayloadStore.h"

#include "engine/Cipher.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Requests.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/Tasks.h"

namespace Engine {

namespace {

constexpr int MostDownloads = 6;
constexpr int Tries = 2;

} // namespace

std::shared_ptr<const AssetLoad::Part> PayloadStore::Get(const Payload& payload) {
    if (const auto known = _onTheirWay.find(payload.hash); known != _onTheirWay.end())
        return known->second;
    const auto part = std::make_shared<Part>();
    if (_sound.contains(payload.hash)) {
        part->ended.Happen();
        return part;
    }
    // Entered before the routine starts, since `Obtain` erases the entry at its end.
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

Routine PayloadStore::Obtain(std::shared_ptr<Part> part, Payload payload) {
    const std::filesystem::path file = FileOf(payload);
    // Shared, because the task works on copies of what it captures and the result has to come back
    // here.
    const auto isSound = std::make_shared<bool>(false);
    std::error_code missing;
    if (std::filesystem::file_size(file, missing) == std::uintmax_t(payload.size) && !missing)
        co_await Runtime::Current().Tasks().Run([=] { *isSound = bool(Check(file, payload)); });
    if (!*isSound) {
        part->total = payload.size;
        // No await may come between this and the count, or several waiting routines could pass for
        // one free place.
        co_await Until([this] { return _downloads < MostDownloads; });
        ++_downloads;
        co_await Fetch(part, payload);
        --_downloads;
    }
    if (part->why.empty())
        _sound.insert(payload.hash);
    // Goes before `ended` happens, so whoever asks again after a failure gets a new part instead
    // of this one.
    _onTheirWay.erase(payload.hash);
    part->ended.Happen();
}

Routine PayloadStore::Fetch(std::shared_ptr<Part> part, Payload payload) {
    for (int attempt = 0; attempt < Tries; ++attempt) {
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
        // What is left for a second try is an error that came with a status from 1 to 399, such as
        // 200.
        const bool wasRefused = sent->reply.status == 0 || sent->reply.status >= 400;
        if (part->why.empty() || part->cantBeKept || wasRefused) // and then it would be the same again
            break;
    }
    // Logs the first of several failures in a row; a success clears `_fails`, and the next failure
    // is logged again.
    if (!part->why.empty() && !std::exchange(_fails, true))
        Log::Error("Content can't be fetched from " + payload.address + ": " + part->why);
    _fails = !part->why.empty();
}

void PayloadStore::KeepOnly(const std::set<std::string>& hashes) {
    std::error_code missing; // a folder that isn't there holds nothing
    // Gathered first and removed afterwards, since a directory iterator promises nothing about
    // files that go while it runs.
    std::vector<std::filesystem::path> others;
    for (const auto& entry : std::filesystem::directory_iterator(_folder, missing)) {
        if (!hashes.contains(entry.path().filename().string()))
            others.push_back(entry.path());
    }
    for (const std::filesystem::path& file : others)
        std::filesystem::remove(file, missing);
}

} // namespace Engine
