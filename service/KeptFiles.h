#pragma once

#include "engine/Record.h"
#include "service/Database.h"

#include <filesystem>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <vector>

namespace Service {

/// Users' files: what the database knows of them, and their parts in the folder. Some are copies for a room,
/// which their owner doesn't see among his files.
class KeptFiles {
public:
    KeptFiles(Database& database, std::filesystem::path folder)
        : _database(database), _folder(std::move(folder)) {}

    const std::filesystem::path& Folder() const { return _folder; }
    /// Nobody finds it by trying.
    static std::string SecretName();
    /// The name of a part. `room` is empty for a file that stays.
    static std::string NewPart(const std::string& room);

    struct Digest {
        std::int64_t length = 0;
        std::string sha256; // as hexadecimal digits
        RECORD(Digest, length, sha256)
    };
    /// Of the document. Its digest is empty while that isn't known.
    std::optional<Digest> DigestOf(const std::string& hash) const;
    /// Works out those of documents that are kept without one, as older versions did. May take minutes.
    void AddDigests(const std::stop_token& end) const;
    /// False when there is none.
    bool Delete(const std::string& hash) const;
    /// The same in two steps, for whoever changes more together with it: its parts lie there until the
    /// second.
    std::vector<std::string> Forget(const std::string& hash) const;
    void RemoveParts(const std::vector<std::string>& parts) const;

    /// Older versions took several files of one name and type from a user. The newest keeps it, the others
    /// are "Knee (2)" and so on from now on.
    void TellNamesApart() const;

    /// For which copies are kept.
    std::set<std::string> Rooms() const;
    void DeleteCopiesFor(const std::string& room) const;
    /// Parts of such copies that belong to none, since the service was killed in between.
    void DeleteLostParts() const;

private:
    std::vector<std::string> PartsOf(const std::string& hash) const;

    Database& _database;
    std::filesystem::path _folder;
};

} // namespace Service
