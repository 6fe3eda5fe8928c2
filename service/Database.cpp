#include "service/Database.h"

#include <sqlite3.h>

#include <memory>
#include <stdexcept>

namespace Service {

namespace {

constexpr const char* Tables[] = {
    "CREATE TABLE IF NOT EXISTS facts (name TEXT PRIMARY KEY, value TEXT NOT NULL)",
    ("CREATE TABLE IF NOT EXISTS uses (email TEXT NOT NULL, app_name TEXT NOT NULL, "
     "functionality TEXT NOT NULL, uses INTEGER NOT NULL, PRIMARY KEY (email, app_name, functionality))"),
    ("CREATE TABLE IF NOT EXISTS accounts (id INTEGER PRIMARY KEY, email TEXT NOT NULL UNIQUE, "
     "salt BLOB NOT NULL, secret BLOB NOT NULL, exists_for_good INTEGER NOT NULL)"),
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
    if (sqlite3_open(file.c_str(), &_database) != SQLITE_OK) {
        const std::string why = sqlite3_errmsg(_database);
        sqlite3_close(_database);
        throw std::runtime_error(file.string() + " can't be opened: " + why);
    }
    std::filesystem::permissions(file,
                                 std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    Run("PRAGMA journal_mode=WAL");
    Run("PRAGMA synchronous=NORMAL"); // still whole after a power cut, though perhaps without the last moment
    for (const char* table : Tables)
        Run(table);
}

Database::~Database() { sqlite3_close(_database); }

std::vector<Database::Row> Database::Run(std::string_view statement, std::initializer_list<Value> values) {
    const std::lock_guard lock(_mutex);
    const auto require = [&](bool fine) {
        if (!fine)
            throw std::runtime_error("The database says: " + std::string(sqlite3_errmsg(_database)));
    };
    sqlite3_stmt* prepared = nullptr;
    require(sqlite3_prepare_v2(_database, statement.data(), int(statement.size()), &prepared, nullptr) ==
            SQLITE_OK);
    const std::unique_ptr<sqlite3_stmt, Finalize> owned(prepared);
    int place = 0;
    for (const Value& value : values)
        Bind(prepared, ++place, value);

    std::vector<Row> rows;
    int result;
    while ((result = sqlite3_step(prepared)) == SQLITE_ROW) {
        Row& row = rows.emplace_back();
        for (int column = 0; column < sqlite3_column_count(prepared); ++column)
            row.push_back(Column(prepared, column));
    }
    require(result == SQLITE_DONE);
    return rows;
}

void Database::Together(const std::function<void()>& changes) {
    const std::lock_guard lock(_mutex);
    Run("BEGIN IMMEDIATE");
    try {
        changes();
        Run("COMMIT");
    } catch (...) {
        Run("ROLLBACK");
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
