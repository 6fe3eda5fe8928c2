#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>

namespace Engine {

/// Texts and numbers that outlive the run. Kept in one file that only its owner may read, written within a
/// second of a change and at the end, beside the old one and then moved into its place. Two programs may
/// share it.
class Settings {
public:
    explicit Settings(std::filesystem::path file);
    ~Settings();

    bool Has(const std::string& key) const;
    std::optional<std::string> Text(const std::string& key) const;
    std::optional<std::int32_t> Number(const std::string& key) const;
    std::optional<float> Decimal(const std::string& key) const;
    void Set(const std::string& key, std::string value);
    void Set(const std::string& key, std::int32_t value);
    void Set(const std::string& key, float value);
    void Remove(const std::string& key);
    void RemoveAll();

    /// Called every frame; writes when a change is old enough.
    void Update(double time);
    /// False when not all could be written; that is tried again.
    bool Save();
    /// As long as that fails; otherwise empty.
    const std::string& WhyNotSaved() const;

    /// Where the settings of earlier runs are now, when they were found damaged at the start.
    const std::optional<std::filesystem::path>& Damaged() const;

private:
    struct Store;
    std::unique_ptr<Store> _store;
};

} // namespace Engine
