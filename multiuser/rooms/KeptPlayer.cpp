/*
 * Finds a numbered file for this program's identity, reads it once and writes it again when the
 * identity changes. The lock comes before the reading and is held as long as this object, so no
 * two programs share a file.
 */
#include "multiuser/rooms/KeptPlayer.h"

#include "engine/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"

#include <string>

using namespace Engine;

KeptPlayer::KeptPlayer(const std::filesystem::path& folder) {
    constexpr int MostPrograms = 100;
    // With two other programs running, this one gets player3. When all 100 are taken, the identity
    // lives in memory only.
    for (int number = 1; !_lock && number <= MostPrograms; ++number) {
        const std::string name = "player" + std::to_string(number);
        _file = folder / (name + ".json");
        _lock = FileLock::Try(folder / (name + ".lock"), FileLock::Kind::Alone);
    }
    if (!_lock)
        return;
    const Result<std::string> text = ReadFile(_file); // none at first
    if (const Result<Wire::Welcome> kept = FromJson<Wire::Welcome>(text ? *text : "{}"))
        _known = *kept;
}

void KeptPlayer::Keep(const Wire::Welcome& given) {
    if (given.userId == _known.userId && given.proof == _known.proof)
        return;
    _known = given;
    if (!_lock)
        return;
    // At once: a program that ends now must be the same player when it comes back.
    if (const Result<> written = WriteFile(_file, ToJson(given), Readers::Owner); !written)
        Log::Warning(written.Why());
}
