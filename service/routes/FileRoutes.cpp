/*
 * Takes in users' files, lists, shows and deletes them, and gives out their parts. The database
 * holds what is told of a file, while its content, thumbnail and additional resources lie in a
 * folder under names made here. Take moves the parts there through Keeping, writes the rows, and
 * only then removes the parts of a file that was replaced. Files sent to a room are copies, marked
 * by a row in room_files, and count neither in lists nor in the occupied size. AddFileRoutes ties
 * the methods of Files to paths and to the checks of who may ask.
 */
#include "service/routes/FileRoutes.h"

#include "engine/Text.h"
#include "engine/files/Json.h"
#include "service/Content.h"
#include "service/KeptFiles.h"
#include "service/Storage.h"
#include "service/routes/AccountRoutes.h"

#include <algorithm>

namespace Service {

namespace {

namespace fs = std::filesystem;

/// What all answers tell of a file. Its parts are named by their paths.
struct File {
    std::int64_t id = 0;
    std::string unique_hash, name, thumbnail, file, file_type, additional_resources, created_at, updated_at;
    RECORD(File, id, unique_hash, name, thumbnail, file, file_type, additional_resources, created_at,
           updated_at)
};

struct OwnedFile : File {
    // The size is in bytes and covers all parts of the file. The user_id stays 0 when the owner's
    // e-mail has no account.
    std::int64_t user_id = 0, size = 0;
    RECORD_ON(File, OwnedFile, user_id, size)
};

struct Page {
    std::int64_t current_page = 1;
    std::vector<File> data;
    std::string first_page_url;
    std::int64_t from = 1, last_page = 1;
    std::int64_t last_page_url = 1; // programs expect a number
    std::string next_page_url, path;
    std::int64_t per_page = 0;
    std::string prev_page_url;
    std::int64_t to = 0, total = 0, occupied_size = 0;
    RECORD(Page, current_page, data, first_page_url, from, last_page, last_page_url, next_page_url, path,
           per_page, prev_page_url, to, total, occupied_size)
};

template <class T> struct Found {
    std::int64_t status = 200;
    std::string message;
    T data;
    RECORD(Found, status, message, data)
};

struct Uploaded {
    std::int64_t id = 0;
    std::string unique_hash, file_path, additional_resources_path, name, thumbnail;
    // In KiB, of all the user's lasting files and not of this one alone.
    std::int64_t occupied_size = 0;
    RECORD(Uploaded, id, unique_hash, file_path, additional_resources_path, name, thumbnail, occupied_size)
};

struct Taken {
    std::string status = "success";
    std::int64_t code = 200;
    Uploaded data;
    RECORD(Taken, status, code, data)
};

struct Deleted {
    std::int64_t status = 200;
    std::string message;
    std::int64_t occupied_size = 0;
    RECORD(Deleted, status, message, occupied_size)
};

constexpr std::size_t LongestName = 255;   // bytes, as in any file system
constexpr std::int64_t MostForRooms = 500; // copies of one user

// ToFile reads these by position, so a change of order here needs the same change there. View adds
// two more, which become 9 and 10.
constexpr const char* Columns =
    "id, unique_hash, name, thumbnail, file, file_type, additional_resources, created_at, updated_at";

/// What belongs to a user; copies for rooms don't count.
const std::string Lasting =
    "files WHERE email = ? AND unique_hash NOT IN (SELECT unique_hash FROM room_files)";

// Throws when the column holds another type, null included. View therefore reads the owner's id
// with get_if.
std::int64_t Number(const Database::Value& value) { return std::get<std::int64_t>(value); }
std::string Text(const Database::Value& value) { return std::get<std::string>(value); }

File ToFile(const Database::Row& row) {
    return {Number(row[0]), Text(row[1]), Text(row[2]), Text(row[3]), Text(row[4]),
            Text(row[5]),   Text(row[6]), Text(row[7]), Text(row[8])};
}

/// Moves what has come to a place of its own, and away again when the answer fails.
class Keeping {
public:
    /// `room` is empty for a file that stays.
    Keeping(fs::path folder, std::string room) : _folder(std::move(folder)), _room(std::move(room)) {
        fs::create_directories(_folder);
    }
    // Whatever is still listed goes, also when an exception ends the upload. After Succeed the
    // list is empty and the files stay. With an error code, remove doesn't throw for a file that
    // can't be removed.
    ~Keeping() {
        std::error_code gone; // it is useless there, but harmless
        for (const fs::path& part : _parts)
            fs::remove(part, gone);
    }
    /// Its new name.
    std::string Keep(const fs::path& part) {
        const std::string name = KeptFiles::NewPart(_room);
        // Measured before the move, since afterwards nothing lies at the old path.
        _size += std::int64_t(fs::file_size(part));
        // Nothing is copied, so what has come must lie on the same file system as the folder;
        // between two of them rename fails.
        fs::rename(part, _folder / name);
        _parts.push_back(_folder / name);
        return name;
    }
    std::int64_t Size() const { return _size; }
    // Only to be called when the rows that name the parts are written. Before that, the parts
    // belong to nobody and should go.
    void Succeed() { _parts.clear(); }

private:
    fs::path _folder;
    std::string _room;
    std::vector<fs::path> _parts;
    std::int64_t _size = 0;
};

class Files {
public:
    Files(Database& database, fs::path folder, IsRoomOpen isRoomOpen)
        : _database(database), _kept(database, std::move(folder)), _isRoomOpen(std::move(isRoomOpen)) {}

    /// The newest come first to a page, and stand there in the order in which they came.
    Answer List(const Question& question) const {
        // Files stand under the e-mail as the account spells it, so another use of capitals in the
        // request finds the same ones.
        const std::string email = EmailOfAccount(_database, question.names[0]);
        const std::int64_t page = std::max<std::int64_t>(NumberIn(question, "page", 1), 1);
        const std::int64_t size = std::clamp<std::int64_t>(NumberIn(question, "per_page", 100), 1, 1000);
        const std::int64_t total = Number(_database.Run("SELECT count(*) FROM " + Lasting, {email})[0][0]);
        Found<Page> found;
        // The inner query picks the newest, the outer one turns them round. With ids 1 to 5 and
        // two to a page, page 1 has 4 and 5, page 2 has 2 and 3, and page 3 has 1. The page is cut
        // to total + 1, which is past the end anyway, so that a huge number doesn't overflow the
        // product. The e-mail comes first, as the ? in Lasting precedes the others.
        for (const auto& row : _database.Run("SELECT " + std::string(Columns) + " FROM (SELECT * FROM " +
                                                 Lasting + " ORDER BY id DESC LIMIT ? OFFSET ?) ORDER BY id",
                                             {email, size, (std::min(page, total + 1) - 1) * size}))
            found.data.data.push_back(ToFile(row));
        found.data.current_page = page;
        // Rounded up: 201 files at 100 a page give (201 + 99) / 100 = 3. Without files there is
        // still one page.
        found.data.last_page = std::max<std::int64_t>((total + size - 1) / size, 1);
        found.data.per_page = size;
        found.data.to = std::int64_t(found.data.data.size());
        found.data.total = total;
        found.data.occupied_size = OccupiedBy(email);
        return {Engine::ToJson(found)};
    }

    Answer Take(const Question& question) const {
        const auto name = question.texts.find("name"), type = question.texts.find("file_type");
        const auto file = question.files.find("file"), thumbnail = question.files.find("thumbnail"),
                   resources = question.files.find("additional_resources");
        // The iterators are compared with end() before name->second is read, so the name's length
        // has to be tested last.
        if (name == question.texts.end() || type == question.texts.end() || file == question.files.end() ||
            thumbnail == question.files.end() || question.names[0].empty() || name->second.empty())
            return {"A file has a name, a type, a content and a thumbnail.", "text/plain", 400};
        if (std::max(name->second.size(), type->second.size()) > LongestName)
            return {"The name of a file and that of its type have 255 bytes at most.", "text/plain", 400};

        const std::string email = EmailOfAccount(_database, question.names[0]);
        // Only the path with a room has a second name.
        const bool isForRoom = question.names.size() > 1;
        const std::string room = isForRoom ? question.names[1] : "";
        if (isForRoom && !_isRoomOpen(room))
            return {"There is no such room.", "text/plain", 404};
        if (isForRoom && CopiesOf(email) >= MostForRooms)
            return {"The account has no room for the file.", "text/plain", 413};

        // From here on, each way out before Succeed takes the moved parts away again, so all
        // checks that need no parts stand above.
        Keeping keeping(_kept.Folder(), room);
        Uploaded taken{.unique_hash = KeptFiles::SecretName(),
                       .file_path = keeping.Keep(file->second),
                       .name = name->second,
                       .thumbnail = keeping.Keep(thumbnail->second)};
        // These are optional; without them the path stays empty.
        if (resources != question.files.end())
            taken.additional_resources_path = keeping.Keep(resources->second);
        std::vector<std::string> replaced; // parts
        bool isNameTaken = false;
        // Finding the old file, forgetting it and adding the new one belong in one step: what
        // HashOf finds must still hold when the old rows go.
        _database.Together([&] {
            // A copy for a room replaces nothing, so the empty hash skips both the check and
            // Forget.
            const std::string other = isForRoom ? "" : HashOf(email, taken.name, type->second);
            isNameTaken = !other.empty() && !MayReplace(question, other);
            // Leaves only the lambda, with nothing written; the answer 409 follows below.
            if (isNameTaken)
                return;
            // Takes away the rows but gives back the names of the parts, which are removed only at
            // the end. If the insert below fails, the old file's parts still lie there.
            if (!other.empty())
                replaced = _kept.Forget(other);
            taken.id = Number(_database.Run(
                "INSERT INTO files (email, unique_hash, name, thumbnail, file, file_type, "
                "additional_resources, size, created_at, updated_at) "
                "VALUES (?, ?, ?, ?, ?, ?, ?, ?, datetime('now'), datetime('now')) RETURNING id",
                {email, taken.unique_hash, taken.name, taken.thumbnail, taken.file_path, type->second,
                 taken.additional_resources_path, keeping.Size()})[0][0]);
            // The digest is that of the content alone. at() throws when the request came without
            // one, and Keeping then removes the parts.
            _database.Run("INSERT INTO digests VALUES (?, ?)",
                          {taken.unique_hash, question.digests.at("file")});
            // This row is what keeps the copy out of Lasting, and so out of lists and the occupied
            // size.
            if (isForRoom)
                _database.Run("INSERT INTO room_files VALUES (?, ?)", {taken.unique_hash, room});
        });
        if (isNameTaken)
            return {"The account has another file of this name.", "text/plain", 409};
        keeping.Succeed();
        _kept.RemoveParts(replaced);
        // Asked after the writing, so a new lasting file is included and a replaced one no longer
        // counts.
        taken.occupied_size = OccupiedBy(email);
        return {Engine::ToJson(Taken{.data = taken})};
    }

    Answer View(const Question& question) const {
        // Asks by hash alone, so it finds copies for rooms as well as lasting files.
        const auto rows =
            _database.Run("SELECT " + std::string(Columns) +
                              ", (SELECT id FROM accounts WHERE accounts.email = files.email), size"
                              " FROM files WHERE unique_hash = ?",
                          {question.names[0]});
        if (rows.empty())
            return NotFound();
        Found<OwnedFile> found;
        static_cast<File&>(found.data) = ToFile(rows[0]);
        if (const auto* owner = std::get_if<std::int64_t>(&rows[0][9])) // without an account there is none
            found.data.user_id = *owner;
        found.data.size = Number(rows[0][10]);
        return {Engine::ToJson(found)};
    }

    /// For whoever wants to know whether he has the same document.
    Answer TellDigest(const Question& question) const {
        const std::optional<KeptFiles::Digest> digest = _kept.DigestOf(question.names[0]);
        if (!digest)
            return NotFound();
        // A file that is there but has no digest yet is told apart from a missing one, so the
        // asker can tell that another try may help.
        if (digest->sha256.empty())
            return {"The file's digest isn't known yet.", "text/plain", 503};
        return {Engine::ToJson(Found<KeptFiles::Digest>{.data = *digest})};
    }

    Answer Delete(const Question& question) const {
        // Read before the deletion: afterwards no row would tell whose occupied size to give.
        const std::string email = OwnerOf(question.names[0]);
        if (!_kept.Delete(question.names[0]))
            return NotFound();
        return {Engine::ToJson(Deleted{.occupied_size = OccupiedBy(email)})};
    }

    bool IsOwner(const Question& question) const {
        return IsAccountKey(_database, question.names[0], question.accountKey);
    }
    /// Of a file. Nobody may do more to one that isn't there than to ask.
    bool IsOwnerOfFile(const Question& question) const {
        const std::string email = OwnerOf(question.names[0]);
        // A hash without a file passes, so that Delete can answer with NotFound().
        return email.empty() || IsAccountKey(_database, email, question.accountKey);
    }

    Answer Give(const Question& question) const {
        // Serves all kinds of parts alike: content, thumbnail and additional resources are each
        // fetched under their own name.
        const std::optional<fs::path> part = FindIn(_kept.Folder(), question.names[0]);
        return part ? Answer{.type = "application/octet-stream", .file = *part} : NotFound();
    }

private:
    static std::int64_t NumberIn(const Question& question, const std::string& name, std::int64_t otherwise) {
        const auto found = question.query.find(name);
        // A number that can't be parsed counts as left out.
        return found == question.query.end() ? otherwise
                                             : Engine::ParseInt(found->second).value_or(otherwise);
    }
    /// Of the user's file with this name. Empty without one.
    std::string HashOf(const std::string& email, const std::string& name, const std::string& type) const {
        // Looks among lasting files only, and the newest counts if several have this name and
        // type.
        const auto rows = _database.Run("SELECT unique_hash FROM " + Lasting +
                                            " AND name = ? AND file_type = ? ORDER BY id DESC",
                                        {email, name, type});
        return rows.empty() ? "" : Text(rows[0][0]);
    }
    /// Who sends a file names the one that he knows and gives up for it. By now there may be a newer one.
    static bool MayReplace(const Question& question, const std::string& hash) {
        // Someone who knows file A while the account already has B in its place sends A's hash,
        // which isn't B's, and is refused. Leaving `replaces` out is refused too, so a file isn't
        // overwritten unawares.
        const auto replaced = question.texts.find("replaces");
        return replaced != question.texts.end() && replaced->second == hash;
    }
    /// Empty when there is no such file.
    std::string OwnerOf(const std::string& hash) const {
        const auto rows = _database.Run("SELECT email FROM files WHERE unique_hash = ?", {hash});
        return rows.empty() ? "" : Text(rows[0][0]);
    }
    /// In KiB.
    std::int64_t OccupiedBy(const std::string& email) const {
        // Rounded up: 1 byte makes 1 KiB, 1024 still 1, and 1025 make 2. Without files sum() is
        // null, which coalesce turns into 0.
        return Number(
            _database.Run("SELECT (coalesce(sum(size), 0) + 1023) / 1024 FROM " + Lasting, {email})[0][0]);
    }
    // Counts just what Lasting leaves out, for the limit in Take.
    std::int64_t CopiesOf(const std::string& email) const {
        return Number(_database.Run(
            "SELECT count(*) FROM files JOIN room_files USING (unique_hash) WHERE email = ?", {email})[0][0]);
    }

    Database& _database;
    KeptFiles _kept;
    IsRoomOpen _isRoomOpen;
};

} // namespace

void AddFileRoutes(Router& router, Database& database, const fs::path& folder, IsRoomOpen isRoomOpen) {
    const Files files(database, folder, std::move(isRoomOpen));
    // Makes a handler of any method that takes a question, for answers and checks alike. Each
    // handler has its own copy of `files`, and all refer to the same database, which has to
    // outlive the router's use of them.
    const auto by = [files](auto member) {
        return [files, member](const Question& question) { return (files.*member)(question); };
    };
    // Shared by both upload routes, so that they reckon with the same Storage.
    const auto storage = std::make_shared<Storage>(database, DiskOf(folder.parent_path()));
    const auto space = [storage, &database](const Question& question) {
        // The second value tells a copy for a room from a lasting file, by the same sign as in
        // Take.
        return storage->SpaceFor({EmailOfAccount(database, question.names[0]), question.names.size() > 1});
    };
    const std::string path = "/api/nuvelta/files/";
    router.Add("GET", path + "*/", Asker::Application, by(&Files::List), by(&Files::IsOwner));
    router.Add("POST", path + "*", Asker::Application, by(&Files::Take), by(&Files::IsOwner), space);
    router.Add("POST", path + "*/rooms/*", Asker::Application, by(&Files::Take), by(&Files::IsOwner), space);
    // Browsers, in which nobody has signed in, ask these too: who knows a file's code may have it.
    router.Add("GET", path + "*/digest", Asker::Page, by(&Files::TellDigest));
    router.Add("GET", path + "*/view", Asker::Page, by(&Files::View));
    // The name in this path is a file's hash and not an e-mail, so the owner has to be looked up
    // first; IsOwner would take the hash for an address.
    router.Add("DELETE", path + "*", Asker::Application, by(&Files::Delete), by(&Files::IsOwnerOfFile));
    router.Add("GET", "/files/nuvelta_files/*", Asker::Anybody, by(&Files::Give));
}

} // namespace Service
