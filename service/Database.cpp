#include "service/Database.h"

#include "engine/Log.h"

#include <sqlite3.h>

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace Service {

namespace {

constexpr struct {
    const char *name, *columns;
} Tables[] = {
    {"facts", "name TEXT PRIMARY KEY, value TEXT NOT NULL"},
    {"uses",
     "email TEXT NOT NULL, app_name TEXT NOT NULL, functionality TEXT NOT NULL, uses INTEGER NOT NULL, "
     "PRIMARY KEY (email, app_name, functionality)"},
    {"accounts",
     "id INTEGER PRIMARY KEY, email TEXT NOT NULL UNIQUE, salt BLOB NOT NULL, secret BLOB NOT NULL, "
     "exists_for_good INTEGER NOT NULL"},
    {"account_uses", // by the e-mail without its case
     "email TEXT NOT NULL, id INTEGER NOT NULL UNIQUE, last_use INTEGER NOT NULL, PRIMARY KEY (email, id)"},
    {"new_accounts", "id INTEGER PRIMARY KEY, made_at INTEGER NOT NULL"}, // of strangers
    {"files",
     "id INTEGER PRIMARY KEY, email TEXT NOT NULL, unique_hash TEXT NOT NULL UNIQUE, name TEXT NOT NULL, "
     "thumbnail TEXT NOT NULL, file TEXT NOT NULL, file_type TEXT NOT NULL, "
     "additional_resources TEXT NOT NULL, size INTEGER NOT NULL, created_at TEXT NOT NULL, "
     "updated_at TEXT NOT NULL"},
    {"room_files", "unique_hash TEXT PRIMARY KEY, room TEXT NOT NULL"}, // those that go with a room
    {"rooms", "name TEXT PRIMARY KEY, room TEXT NOT NULL"},
    {"digests", "unique_hash TEXT PRIMARY KEY, sha256 TEXT NOT NULL"}, // of documents
};

struct Failure : std::runtime_error {
    Failure(int code, const std::string& why) : std::runtime_error(why), code(code) {}
    int code;

    /// Others come from the machine, and may be over at the next try.
    bool IsDamage() const {
        constexpr int OfTheMachine[] = {SQLITE_BUSY, SQLITE_LOCKED,   SQLITE_NOMEM, SQLITE_IOERR,
                                        SQLITE_FULL, SQLITE_CANTOPEN, SQLITE_PERM};
        return std::ranges::find(OfTheMachine, code & 0xFF) == std::end(OfTheMachine);
    }
};

struct Finalize {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};

void Bind(sqlite3_stmt* statement, int place, const Database::Value& value) {
    if (const auto* number = std::get_if<std::int64_t>(&value))
        sqlite3_bind_int64(statement, place, *number);
    else
        sqlite3_bind_text64(statement, place, std::get<std::string>(value).data(),
                            std::get<std::string>(value).size(), SQLITE_STATIC, SQLITE_UTF8);
}

Database::Value Column(sqlite3_stmt* statement, int column) {
    if (sqlite3_column_type(statement, column) == SQLITE_INTEGER)
        return sqlite3_column_int64(statement, column);
    const void* bytes = sqlite3_column_blob(statement, column);
    return std::string(static_cast<const char*>(bytes), std::size_t(sqlite3_column_bytes(statement, column)));
}

} // namespace

Database::Database(const std::filesystem::path& file) {
    try {
        Open(file);
    } catch (const Failure& failure) {
        if (!failure.IsDamage())
            throw Failure(failure.code, file.string() + " can\u2019t be used: " + failure.what());
        Renew(file);
    }
}

void Database::Close::operator()(sqlite3* database) const { sqlite3_close(database); }

/// Throws when anything in it isn't as it should be.
void Database::Open(const std::filesystem::path& file) {
    Connect(file);
    std::error_code refused;
    std::filesystem::permissions(
        file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write, refused);
    if (refused)
        throw Failure(SQLITE_PERM, refused.message());
    Run("PRAGMA journal_mode=WAL");
    Run("PRAGMA synchronous=NORMAL"); // still whole after a power cut, though perhaps without the last moment
    for (const auto& [name, columns] : Tables)
        Run("CREATE TABLE IF NOT EXISTS " + std::string(name) + " (" + columns + ")");

    const std::vector<Row> wrong = Run("PRAGMA integrity_check(1)");
    if (wrong != std::vector<Row>{{"ok"}})
        throw Failure(SQLITE_CORRUPT, "it is damaged");
    Database sample;
    sample.Connect(":memory:");
    for (const auto& [name, columns] : Tables) {
        sample.Run("CREATE TABLE " + std::string(name) + " (" + columns + ")");
        Run("SELECT " + sample.ColumnsOf(name) + " FROM " + name + " LIMIT 0");
    }
}

void Database::Connect(const std::filesystem::path& file) {
    sqlite3* database = nullptr;
    const int result = sqlite3_open(file.c_str(), &database);
    _database.reset(database);
    if (result != SQLITE_OK)
        throw Failure(result, sqlite3_errmsg(database));
    constexpr int LongestWait = 5000; // milliseconds, for others who look into the file
    sqlite3_busy_timeout(database, LongestWait);
}

std::string Database::ColumnsOf(const std::string& table) {
    return std::get<std::string>(Run("SELECT group_concat(name) FROM pragma_table_info(?)", {table})[0][0]);
}

/// Whenever this breaks off, the file at its place is the old one or the whole new one.
void Database::Renew(const std::filesystem::path& file) {
    const std::filesystem::path fresh = file.string() + ".new", aside = file.string() + ".damaged";
    std::filesystem::remove(fresh);
    Open(fresh);
    {
        Database damaged;
        damaged.Connect(file);
        for (const auto& [name, columns] : Tables)
            TakeFrom(damaged, name);
    }
    _database.reset(); // so that all stands in the one file
    std::filesystem::copy_file(file, aside, std::filesystem::copy_options::overwrite_existing);
    for (const char* companion : {"-wal", "-shm"})
        std::filesystem::remove(file.string() + companion);
    std::filesystem::rename(fresh, file);
    Open(file);
    Engine::Log::Error("The service's data was damaged; the file is kept as " + aside.string());
}

/// Rows that can be read, from both ends up to the damage.
void Database::TakeFrom(Database& damaged, const std::string& table) {
    const std::string columns = ColumnsOf(table);
    for (const char* direction : {"ASC", "DESC"}) {
        try {
            damaged.Run("PRAGMA writable_schema=ON"); // reads on, whatever else is wrong
            damaged.Each("SELECT " + columns + " FROM " + table + " ORDER BY rowid " + direction, {},
                         [&](const Row& row) {
                             std::string places(row.size() * 2 - 1, ',');
                             for (std::size_t i = 0; i < places.size(); i += 2)
                                 places[i] = '?';
                             Each("INSERT OR IGNORE INTO " + table + " VALUES (" + places + ")", row, {});
                         });
        } catch (const Failure& end) {
            if (!end.IsDamage())
                throw;
        }
    }
}

std::vector<Database::Row> Database::Run(std::string_view statement, std::initializer_list<Value> values) {
    std::vector<Row> rows;
    Each(statement, values, [&](Row row) { rows.push_back(std::move(row)); });
    return rows;
}

void Database::Each(std::string_view statement, std::span<const Value> values,
                    const std::function<void(Row)>& onRow) {
    const std::lock_guard lock(_mutex);
    const auto require = [&](bool fine) {
        if (!fine)
            throw Failure(sqlite3_errcode(_database.get()), sqlite3_errmsg(_database.get()));
    };
    sqlite3_stmt* prepared = nullptr;
    require(sqlite3_prepare_v2(_database.get(), statement.data(), int(statement.size()), &prepared,
                               nullptr) == SQLITE_OK);
    const std::unique_ptr<sqlite3_stmt, Finalize> owned(prepared);
    int place = 0;
    for (const Value& value : values)
        Bind(prepared, ++place, value);

    int result;
    while ((result = sqlite3_step(prepared)) == SQLITE_ROW) {
        Row row;
        for (int column = 0; column < sqlite3_column_count(prepared); ++column)
            row.push_back(Column(prepared, column));
        onRow(std::move(row));
    }
    require(result == SQLITE_DONE);
}

bool Database::IsDiskFull(const std::exception& failure) {
    const auto* own = dynamic_cast<const Failure*>(&failure);
    return own && (own->code & 0xFF) == SQLITE_FULL;
}

void Database::Together(const std::function<void()>& changes) {
    const std::lock_guard lock(_mutex);
    Run("BEGIN IMMEDIATE");
    try {
        changes();
        Run("COMMIT");
    } catch (...) {
        if (sqlite3_get_autocommit(_database.get()) == 0) // some failures have undone all of it already
            sqlite3_exec(_database.get(), "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

std::optional<std::string> Database::Fact(const std::string& name) {
    const std::vector<Row> rows = Run("SELECT value FROM facts WHERE name = ?", {name});
    return rows.empty() ? std::nullopt : std::optional(std::get<std::string>(rows[0][0]));
}

void Database::SetFact(const std::string& name, const std::string& value) {
    if (Fact(name) != value)
        Run("INSERT INTO facts VALUES (?, ?) ON CONFLICT DO UPDATE SET value = excluded.value",
            {name, value});
}

} // namespace Service
