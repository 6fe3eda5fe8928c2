#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;

namespace Service {

/// All that the service remembers beside the files themselves. Any thread may use it. Failures throw: the
/// request that met one is answered with status 500. A damaged file is put aside, and what can still be read
/// of it goes into a new one.
class Database {
public:
    using Value = std::variant<std::int64_t, std::string>; // texts and bytes alike
    using Row = std::vector<Value>;

    explicit Database(const std::filesystem::path& file);

    /// One statement; its "?" stand for the values, in order.
    std::vector<Row> Run(std::string_view statement, std::initializer_list<Value> values = {});
    /// Everything that `changes` does happens, or nothing of it.
    void Together(const std::function<void()>& changes);
    /// Whether a change has failed for want of room.
    static bool IsDiskFull(const std::exception& failure);

    /// Values of this installation, by name.
    std::optional<std::string> Fact(const std::string& name);
    void SetFact(const std::string& name, const std::string& value);

private:
    struct Close {
        void operator()(sqlite3* database) const;
    };

    Database() = default;
    void Connect(const std::filesystem::path& file);
    void Open(const std::filesystem::path& file);
    void Renew(const std::filesystem::path& file);
    void TakeFrom(Database& damaged, const std::string& table);
    std::string ColumnsOf(const std::string& table);
    void Each(std::string_view statement, std::span<const Value> values,
              const std::function<void(Row)>& onRow);

    std::recursive_mutex _mutex;
    std::unique_ptr<sqlite3, Close> _database;
};

} // namespace Service
