#include "service/KeptFiles.h"

#include "engine/files/Cipher.h"

namespace Service {

namespace {

namespace fs = std::filesystem;

constexpr const char* OfRoom = "room-"; // begins the names of parts that go with a room

std::string Text(const Database::Value& value) { return std::get<std::string>(value); }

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
    if (const std::string known = Text(rows[0][1]); !known.empty())
        return Digest{length, known};
    const Engine::Result<std::string> digest = Engine::Sha256OfFile(document);
    if (!digest)
        return std::nullopt;
    const std::string sha256 = Engine::ToHex(*digest);
    _database.Run("INSERT OR REPLACE INTO digests SELECT unique_hash, ? FROM files WHERE unique_hash = ?",
                  {sha256, hash});
    return Digest{length, sha256};
}

bool KeptFiles::Delete(const std::string& hash) const {
    std::vector<Database::Row> rows;
    _database.Together([&] {
        rows = _database.Run(
            "DELETE FROM files WHERE unique_hash = ? RETURNING file, thumbnail, additional_resources",
            {hash});
        for (const char* table : {"room_files", "digests"})
            _database.Run("DELETE FROM " + std::string(table) + " WHERE unique_hash = ?", {hash});
    });
    if (rows.empty())
        return false;
    std::error_code gone; // nobody knows of it any more
    for (const Database::Value& part : rows[0]) {
        if (const std::string name = Text(part); !name.empty())
            fs::remove(_folder / name, gone);
    }
    return true;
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
