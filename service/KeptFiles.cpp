#include "service/KeptFiles.h"

#include "engine/Text.h"
#include "engine/files/Cipher.h"

#include <fstream>

namespace Service {

namespace {

namespace fs = std::filesystem;

constexpr const char* OfRoom = "room-"; // begins the names of parts that go with a room

std::string Text(const Database::Value& value) { return std::get<std::string>(value); }

/// None for a file that can't be read, or when it was stopped.
std::optional<std::string> ReadDigest(const fs::path& file, const std::stop_token& end) {
    Engine::Sha256Sum sum;
    std::ifstream source(file, std::ios::binary);
    std::string piece(256 * 1024, '\0');
    while (source && !end.stop_requested()) {
        source.read(piece.data(), std::streamsize(piece.size()));
        sum.Add({piece.data(), std::size_t(source.gcount())});
    }
    return source.eof() ? std::optional(Engine::ToHex(sum.Take())) : std::nullopt;
}

} // namespace

std::string KeptFiles::SecretName() { return Engine::ToHex(Engine::RandomBytes(16)); }
std::string KeptFiles::NewPart(const std::string& room) {
    return (room.empty() ? "" : OfRoom) + SecretName();
}

std::optional<KeptFiles::Digest> KeptFiles::DigestOf(const std::string& hash) const {
    const auto rows = _database.Run("SELECT file, coalesce(sha256, '') FROM files LEFT JOIN digests "
                                    "USING (unique_hash) WHERE unique_hash = ?",
                                    {hash});
    if (rows.empty())
        return std::nullopt;
    const fs::path document = _folder / Text(rows[0][0]);
    std::error_code missing;
    const auto length = std::int64_t(fs::file_size(document, missing));
    if (missing)
        return std::nullopt;
    return Digest{length, Text(rows[0][1])};
}

void KeptFiles::AddDigests(const std::stop_token& end) const {
    for (const Database::Row& row : _database.Run("SELECT unique_hash, file FROM files WHERE unique_hash NOT "
                                                  "IN (SELECT unique_hash FROM digests)")) {
        const std::optional<std::string> digest = ReadDigest(_folder / Text(row[1]), end);
        if (end.stop_requested())
            return;
        if (digest)
            _database.Run(
                "INSERT OR IGNORE INTO digests SELECT unique_hash, ? FROM files WHERE unique_hash = ?",
                {*digest, Text(row[0])});
    }
}

bool KeptFiles::Delete(const std::string& hash) const {
    const std::vector<std::string> parts = PartsOf(hash);
    const auto forget = [&] { _database.Together([&] { Forget(hash); }); };
    if (parts.empty())
        return false;
    try {
        forget();
    } catch (const std::exception& failure) {
        if (!Database::IsDiskFull(failure))
            throw;
        RemoveParts(parts); // which makes the room that forgetting them takes
        forget();
    }
    RemoveParts(parts);
    return true;
}

std::vector<std::string> KeptFiles::Forget(const std::string& hash) const {
    std::vector<std::string> parts = PartsOf(hash);
    for (const char* table : {"files", "room_files", "digests"})
        _database.Run("DELETE FROM " + std::string(table) + " WHERE unique_hash = ?", {hash});
    return parts;
}

void KeptFiles::TellNamesApart() const {
    const auto isTaken = [&](const Database::Row& file, const std::string& name) {
        return !_database
                    .Run("SELECT 1 FROM files WHERE email = ? AND file_type = ? AND name = ?",
                         {file[1], file[2], name})
                    .empty();
    };
    for (const Database::Row& file :
         _database.Run("WITH lasting AS (SELECT * FROM files WHERE unique_hash NOT IN (SELECT unique_hash "
                       "FROM room_files)) "
                       "SELECT unique_hash, email, file_type, name FROM lasting WHERE id NOT IN "
                       "(SELECT max(id) FROM lasting GROUP BY email, file_type, name) ORDER BY id DESC")) {
        std::string name;
        for (int number = 2; name.empty() || isTaken(file, name); ++number) {
            constexpr std::size_t Longest = 200; // bytes that leave room for the number, on any device
            name =
                std::string(Engine::Shortened(Text(file[3]), Longest)) + " (" + std::to_string(number) + ")";
        }
        _database.Run("UPDATE files SET name = ? WHERE unique_hash = ?", {name, file[0]});
    }
}

/// Empty where there is no such file.
std::vector<std::string> KeptFiles::PartsOf(const std::string& hash) const {
    std::vector<std::string> parts;
    for (const Database::Row& row : _database.Run(
             "SELECT file, thumbnail, additional_resources FROM files WHERE unique_hash = ?", {hash})) {
        for (const Database::Value& part : row)
            parts.push_back(Text(part));
    }
    return parts;
}

void KeptFiles::RemoveParts(const std::vector<std::string>& parts) const {
    std::error_code gone; // nobody knows of it any more
    for (const std::string& name : parts) {
        if (!name.empty())
            fs::remove(_folder / name, gone);
    }
}

std::set<std::string> KeptFiles::Rooms() const {
    std::set<std::string> rooms;
    for (const Database::Row& row : _database.Run("SELECT DISTINCT room FROM room_files"))
        rooms.insert(Text(row[0]));
    return rooms;
}

void KeptFiles::DeleteCopiesFor(const std::string& room) const {
    for (const Database::Row& row :
         _database.Run("SELECT unique_hash FROM room_files WHERE room = ?", {room}))
        Delete(Text(row[0]));
}

void KeptFiles::DeleteLostParts() const {
    std::error_code missing; // then nothing was kept yet
    for (const fs::directory_entry& entry : fs::directory_iterator(_folder, missing)) {
        const std::string name = entry.path().filename();
        if (name.starts_with(OfRoom) &&
            _database.Run("SELECT 1 FROM files WHERE ? IN (file, thumbnail, additional_resources)", {name})
                .empty())
            fs::remove(entry.path(), missing);
    }
}

} // namespace Service
