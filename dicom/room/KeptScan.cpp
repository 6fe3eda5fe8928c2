/*
 * Remembers on disk which scan a room shows, so that the same user can get it back in the same
 * room. Keep writes it as one wire message in a background task, unless the text equals the last
 * one. OfPresentRoom reads the message and accepts it only if room and user match the present
 * connection. Forget removes the file.
 */
#include "dicom/room/KeptScan.h"

#include "dicom/room/ScanActions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Files.h"

#include <system_error>

using namespace Engine;

namespace {

std::filesystem::path TheFile() { return Runtime::Current().DataFolder() / "rooms" / "scan"; }

/// As it was written last.
struct Written : Tracked {
    std::string message;
};
std::string& LastWritten() { return Runtime::Current().Single<Written>()->message; }

template <class T> T ValueIn(const NetValues& values, const char* name) {
    // A value that isn't found becomes an empty one instead of an error.
    const T* found = AllStateactions::Find<T>(values, name);
    return found ? *found : T();
}

} // namespace

void KeptScan::Keep() const {
    const RoomConnection& room = NetworkManager::Instance()->Connection();
    // The view goes in first, so the entries below replace those of the same name in it.
    NetValues values = view;
    values["Room"] = room.Room().name;
    values["Host"] = room.UserId();
    values["Name"] = name;
    values["UniqueHash"] = file.hash;
    values["IsTemporary"] = file.isTemporary;
    values["IsScene"] = isScene;
    const Result<std::string> message = Wire::ToMessage({.key = ScanActions::Preset.Key(), .values = values});
    if (!message || *message == LastWritten())
        return;
    LastWritten() = *message;
    Runtime::Current().Tasks().Run([text = *message, path = TheFile()] {
        if (const Result<> written = WriteFile(path, text, Readers::Owner); !written)
            Log::Warning(written.Why());
    });
}

std::optional<KeptScan> KeptScan::OfPresentRoom() {
    const Result<std::string> message = ReadFile(TheFile()); // none at first
    const Result<Wire::ActionFrame> kept = message ? Wire::FromMessage(*message) : Error(message.Why());
    if (!kept)
        return std::nullopt;
    const NetValues& values = kept->values;
    const RoomConnection& room = NetworkManager::Instance()->Connection();
    if (ValueIn<std::string>(values, "Room") != room.Room().name ||
        ValueIn<std::string>(values, "Host") != room.UserId())
        return std::nullopt;
    // The whole message serves as the view, including the entries that Keep added; the next Keep
    // sets those anew.
    return KeptScan{{ValueIn<std::string>(values, "UniqueHash"), ValueIn<bool>(values, "IsTemporary")},
                    ValueIn<std::string>(values, "Name"),
                    ValueIn<bool>(values, "IsScene"),
                    values};
}

void KeptScan::Forget() {
    // Otherwise keeping the same scan again would be skipped as already written.
    LastWritten().clear();
    // With an error code, a failed removal doesn't throw.
    std::error_code none;
    std::filesystem::remove(TheFile(), none);
}
