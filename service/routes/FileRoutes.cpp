#include "service/routes/FileRoutes.h"

#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Json.h"
#include "service/Content.h"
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

constexpr std::int64_t MostOccupied = 2 * 1024 * 1024; // KiB, as programs count, too

constexpr const char* Columns =
    "id, unique_hash, name, thumbnail, file, file_type, additional_resources, created_at, updated_at";

std::int64_t Number(const Database::Value& value) { return std::get<std::int64_t>(value); }
std::string Text(const Database::Value& value) { return std::get<std::string>(value); }

File ToFile(const Database::Row& row) {
    return {Number(row[0]), Text(row[1]), Text(row[2]), Text(row[3]), Text(row[4]),
            Text(row[5]),   Text(row[6]), Text(row[7]), Text(row[8])};
}

/// Nobody finds it by trying.
std::string SecretName() { return Engine::ToHex(Engine::RandomBytes(16)); }

/// Moves what has come to a place of its own, and away again when the answer fails.
class Keeping {
public:
    explicit Keeping(fs::path folder) : _folder(std::move(folder)) { fs::create_directories(_folder); }
    ~Keeping() {
        std::error_code gone; // it is useless there, but harmless
        for (const fs::path& part : _parts)
            fs::remove(part, gone);
    }
    /// Its new name.
    std::string Keep(const fs::path& part) {
        const std::string name = SecretName();
        _size += std::int64_t(fs::file_size(part));
        fs::rename(part, _folder / name);
        _parts.push_back(_folder / name);
        return name;
    }
    std::int64_t Size() const { return _size; }
    void Succeed() { _parts.clear(); }

private:
    fs::path _folder;
    std::vector<fs::path> _parts;
    std::int64_t _size = 0;
};

class Files {
public:
    Files(Database& database, fs::path folder) : _database(database), _folder(std::move(folder)) {}

    /// The newest come first to a page, and stand there in the order in which they came.
    Answer List(const Question& question) const {
        const std::string& email = question.names[0];
        const std::int64_t page = std::max<std::int64_t>(NumberIn(question, "page", 1), 1);
        const std::int64_t size = std::clamp<std::int64_t>(NumberIn(question, "per_page", 100), 1, 1000);
        const std::int64_t total =
            Number(_database.Run("SELECT count(*) FROM files WHERE email = ?", {email})[0][0]);
        Found<Page> found;
        for (const auto& row :
             _database.Run("SELECT " + std::string(Columns) +
                               " FROM (SELECT * FROM files WHERE email = ? ORDER BY id DESC LIMIT ? OFFSET ?)"
                               " ORDER BY id",
                           {email, size, (std::min(page, total + 1) - 1) * size}))
            found.data.data.push_back(ToFile(row));
        found.data.current_page = page;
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
        if (name == question.texts.end() || type == question.texts.end() || file == question.files.end() ||
            thumbnail == question.files.end() || question.names[0].empty() || name->second.empty())
            return {"A file has a name, a type, a content and a thumbnail.", "text/plain", 400};

        std::int64_t size = 0;
        for (const auto& [part, path] : question.files)
            size += std::int64_t(fs::file_size(path));
        if (OccupiedBy(question.names[0]) + size / 1024 > MostOccupied)
            return {"The account has no room for the file.", "text/plain", 413};

        Keeping keeping(_folder);
        Uploaded taken{.unique_hash = SecretName(),
                       .file_path = keeping.Keep(file->second),
                       .name = name->second,
                       .thumbnail = keeping.Keep(thumbnail->second)};
        if (resources != question.files.end())
            taken.additional_resources_path = keeping.Keep(resources->second);
        taken.id = Number(_database.Run(
            "INSERT INTO files (email, unique_hash, name, thumbnail, file, file_type, additional_resources, "
            "size, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, datetime('now'), datetime('now')) "
            "RETURNING id",
            {question.names[0], taken.unique_hash, taken.name, taken.thumbnail, taken.file_path, type->second,
             taken.additional_resources_path, keeping.Size()})[0][0]);
        keeping.Succeed();
        taken.occupied_size = OccupiedBy(question.names[0]);
        return {Engine::ToJson(Taken{.data = taken})};
    }

    Answer View(const Question& question) const {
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

    Answer Delete(const Question& question) const {
        const auto rows = _database.Run(
            "DELETE FROM files WHERE unique_hash = ? RETURNING email, file, thumbnail, additional_resources",
            {question.names[0]});
        if (rows.empty())
            return NotFound();
        std::error_code gone; // nobody knows of it any more
        for (int part = 1; part <= 3; ++part) {
            if (const std::string name = Text(rows[0][std::size_t(part)]); !name.empty())
                fs::remove(_folder / name, gone);
        }
        return {Engine::ToJson(Deleted{.occupied_size = OccupiedBy(Text(rows[0][0]))})};
    }

    bool IsOwner(const Question& question) const {
        return IsAccountKey(_database, question.names[0], question.accountKey);
    }
    /// Of a file. Nobody may do more to one that isn't there than to ask.
    bool IsOwnerOfFile(const Question& question) const {
        const auto rows = _database.Run("SELECT email FROM files WHERE unique_hash = ?", {question.names[0]});
        return rows.empty() || IsAccountKey(_database, Text(rows[0][0]), question.accountKey);
    }

    Answer Give(const Question& question) const {
        const std::optional<fs::path> part = FindIn(_folder, question.names[0]);
        return part ? Answer{.type = "application/octet-stream", .file = *part} : NotFound();
    }

private:
    static std::int64_t NumberIn(const Question& question, const std::string& name, std::int64_t otherwise) {
        const auto found = question.query.find(name);
        return found == question.query.end() ? otherwise
                                             : Engine::ParseInt(found->second).value_or(otherwise);
    }
    /// In KiB.
    std::int64_t OccupiedBy(const std::string& email) const {
        return Number(_database.Run(
            "SELECT (coalesce(sum(size), 0) + 1023) / 1024 FROM files WHERE email = ?", {email})[0][0]);
    }

    Database& _database;
    fs::path _folder;
};

} // namespace

void AddFileRoutes(Router& router, Database& database, const fs::path& folder) {
    const Files files(database, folder);
    const auto by = [files](auto member) {
        return [files, member](const Question& question) { return (files.*member)(question); };
    };
    const std::string path = "/api/nuvelta/files/";
    router.Add("GET", path + "*/", Asker::Application, by(&Files::List), by(&Files::IsOwner));
    router.Add("POST", path + "*", Asker::Application, by(&Files::Take), by(&Files::IsOwner));
    router.Add("GET", path + "*/view", Asker::Application, by(&Files::View));
    router.Add("DELETE", path + "*", Asker::Application, by(&Files::Delete), by(&Files::IsOwnerOfFile));
    router.Add("GET", "/files/nuvelta_files/*", Asker::Anybody, by(&Files::Give));
}

} // namespace Service
