#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <string>

/// Stored settings that nobody can read in the file: their names are digests, and their values enciphered.
/// Each kind of value has keys of its own. Reading never fails; what can't be read counts as missing.
class SPrefs {
public:
    static constexpr const char* STRING_SALT = "KomTdWsv";
    static constexpr const char* INT_SALT = "Vq2LxT8e";

    static void SetString(const std::string& key, const std::string& value);
    static std::string GetString(const std::string& key, const std::string& defaultValue = "");
    static void SetInt(const std::string& key, std::int32_t value);
    static std::int32_t GetInt(const std::string& key, std::int32_t defaultValue = 0);

    /// Of either kind.
    static bool HasKey(const std::string& key);

private:
    // These take the key with its salt.
    static void SecureSetString(const std::string& key, const std::string& value);
    /// Empty when missing.
    static Engine::Result<std::string> SecureGetString(const std::string& key);
    static bool SecureHasKey(const std::string& key);
};
