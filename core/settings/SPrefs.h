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
    static constexpr const char* FLOAT_SALT = "Pj7WcM4n";
    static constexpr const char* BOOL_SALT = "Hd9KbY3r";

    static void SetString(const std::string& key, const std::string& value);
    static std::string GetString(const std::string& key, const std::string& defaultValue = "");
    static void SetInt(const std::string& key, std::int32_t value);
    static std::int32_t GetInt(const std::string& key, std::int32_t defaultValue = 0);

    static std::int32_t GetIntCustomSalt(const std::string& salt, const std::string& key,
                                         std::int32_t defaultValue);
    static void SetFloat(const std::string& key, float value);
    static float GetFloat(const std::string& key, float defaultValue = 0);
    static void SetBool(const std::string& key, bool value);
    static bool GetBool(const std::string& key, bool defaultValue = false);

    // Of any kind.
    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);

    /// All settings, also those that anybody can read.
    static void DeleteAll();
    /// At once, not within a second. False when not all could be written; that is tried again.
    static bool Save();

private:
    // These take the key with its salt.
    static void SecureSetString(const std::string& key, const std::string& value);
    /// Empty when missing.
    static Engine::Result<std::string> SecureGetString(const std::string& key);
    static bool SecureHasKey(const std::string& key);
    static void SecureDeleteKey(const std::string& key);
};
