#include "accounts/web/LocalService.h"

#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/Text.h"
#include "engine/files/Files.h"

#include <algorithm>
#include <vector>

using namespace Engine;

Result<> LocalService::Join() {
    // Waits while an earlier service is about to leave.
    _presence.emplace(_folder / "programs.lock", FileLock::Kind::Shared);
    const FileLock oneStartsIt(_folder / "start.lock", FileLock::Kind::Alone);
    const bool runs = Runs();
    if (runs && !_trial.empty())
        Log::Error("The local service runs already, so it takes no trial.");
    return Take(runs ? ReadFile(_folder / "address") : Start());
}

void LocalService::LookAfter() {
    const FileLock oneStartsIt(_folder / "start.lock", FileLock::Kind::Alone);
    const bool runs = Runs();
    const Clock::time_point now = Clock::now();
    if (runs && now > _mayStart + LongestPause)
        _pause = ShortestPause;
    if (!runs && now < _mayStart)
        return;
    if (!runs) {
        Log::Warning("The local service has died, and is started again.");
        _mayStart = now + _pause;
        _pause = std::min(2 * _pause, LongestPause);
    }
    if (const Result<> taken = Take(runs ? ReadFile(_folder / "address") : Start()); !taken)
        Log::Warning(taken.Why());
}

/// Only while nobody else can start it, since a look is in its way.
bool LocalService::Runs() const { return !FileLock::Try(_folder / "service.lock", FileLock::Kind::Alone); }

Result<std::string> LocalService::Start() const {
    std::vector<std::string> arguments = {"--data", _folder.string()};
    if (!_trial.empty())
        arguments.insert(arguments.end(), {"--trial", std::filesystem::absolute(_trial).string()});
    return StartProgram(FolderOfProgram() / "vitrane-service", arguments);
}

Result<> LocalService::Take(const Result<std::string>& address) {
    if (!address || !address->starts_with("http://")) {
        // Mostly there is no place for its data; otherwise it says itself what is wrong.
        constexpr std::size_t MostAtFirst = 256 * 1024; // bytes that it writes before it answers
        const Result<> room = FileReplacement(_folder / "room").Append(std::string(MostAtFirst, ' '));
        return Error(!room ? room.Why() : address ? *address : address.Why());
    }
    std::error_code gone; // then it has died again
    const auto begin = std::filesystem::last_write_time(_folder / "address", gone);
    if (_lives == 0 || begin != _begin)
        ++_lives;
    _begin = begin;
    _address = Trimmed(*address);
    return {};
}
