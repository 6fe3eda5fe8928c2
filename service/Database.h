#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;

namespace Service {

/// All that the service remembers beside the files themselves. Any thread may use it. Failures throw: the
/// request that met one is answered with status 500.
class Database {
public:
    using Value = std::variant<std::int64_t, std::string>; // texts and bytes alike
    using Row = std::vector<Value>;

    explicit Database(const std::filesystem::path& file);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    /// One statement; its "?" stand for the values, in order.
    std::vector<Row> Run(std::string_view statement, std::initializer_list<Value> values = {});
    /// Everything that `changes` does happens, or nothing of it.
    void Together(const std::function<void()>& changes);

    /// Values of this installation, by name.
    std::optional<std::string> Fact(const std::string& name);
    void SetFact(const std::string& name, const std::string& value);

private:
    std::recursive_mutex _mutex;
    sqlite3* _database = nullptr;
};

} // namespace Service
