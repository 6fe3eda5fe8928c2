/*
 * Stores each setting as an enciphered text under the digest of its salted key. The public
 * functions put the salt of their kind before the key and turn values into text; the private ones
 * hash that name, encipher or decipher the value, and use the runtime's settings. One key can thus
 * hold a string and a number side by side.
 */
#include "core/settings/SPrefs.h"

#include "core/settings/Cryptor.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Settings.h"

#include <algorithm>

using namespace Engine;

namespace {

// HasKey and DeleteKey go through this list, so a new kind of value has to be added here as well.
constexpr const char* Salts[] = {SPrefs::STRING_SALT, SPrefs::INT_SALT, SPrefs::FLOAT_SALT,
                                 SPrefs::BOOL_SALT};

Settings& Store() { return Runtime::Current().Settings(); }

} // namespace

void SPrefs::SetString(const std::string& key, const std::string& value) {
    SecureSetString(STRING_SALT + key, value);
}

std::string SPrefs::GetString(const std::string& key, const std::string& defaultValue) {
    // A missing value and a stored empty text both read as "", so presence is checked first: a
    // stored "" is returned and not replaced by the default.
    if (!SecureHasKey(STRING_SALT + key))
        return defaultValue;
    const Result<std::string> text = SecureGetString(STRING_SALT + key);
    return text ? *text : defaultValue;
}

void SPrefs::SetInt(const std::string& key, std::int32_t value) {
    SecureSetString(INT_SALT + key, std::to_string(value));
}

std::int32_t SPrefs::GetInt(const std::string& key, std::int32_t defaultValue) {
    return GetIntCustomSalt(INT_SALT, key, defaultValue);
}

std::int32_t SPrefs::GetIntCustomSalt(const std::string& salt, const std::string& key,
                                      std::int32_t defaultValue) {
    const Result<std::string> text = SecureGetString(salt + key);
    return text ? ParseInt(*text).value_or(defaultValue) : defaultValue;
}

void SPrefs::SetFloat(const std::string& key, float value) {
    SecureSetString(FLOAT_SALT + key, ToText(value));
}

float SPrefs::GetFloat(const std::string& key, float defaultValue) {
    const Result<std::string> text = SecureGetString(FLOAT_SALT + key);
    return text ? ParseFloat(*text).value_or(defaultValue) : defaultValue;
}

void SPrefs::SetBool(const std::string& key, bool value) {
    SecureSetString(BOOL_SALT + key, value ? "1" : "0");
}

bool SPrefs::GetBool(const std::string& key, bool defaultValue) {
    // SetBool writes "1" or "0", so the value reads as an integer; a default of true passes
    // through as 1.
    return GetIntCustomSalt(BOOL_SALT, key, defaultValue) != 0;
}

bool SPrefs::HasKey(const std::string& key) {
    return std::ranges::any_of(Salts, [&](const char* salt) { return SecureHasKey(salt + key); });
}

void SPrefs::DeleteKey(const std::string& key) {
    for (const char* salt : Salts)
        SecureDeleteKey(salt + key);
}

void SPrefs::DeleteAll() { Store().RemoveAll(); }
bool SPrefs::Save() { return Store().Save(); }

void SPrefs::SecureSetString(const std::string& key, const std::string& value) {
    Store().Set(Cryptor::Hash(key), Cryptor::Encrypt(value));
}

Result<std::string> SPrefs::SecureGetString(const std::string& key) {
    // A missing value becomes "", which Decrypt returns as a success. An error therefore means
    // that a stored value couldn't be deciphered.
    return Cryptor::Decrypt(Store().Text(Cryptor::Hash(key)).value_or(""));
}

// Looks at the name alone, so it is true even for a value that can't be deciphered.
bool SPrefs::SecureHasKey(const std::string& key) { return Store().Has(Cryptor::Hash(key)); }
void SPrefs::SecureDeleteKey(const std::string& key) { Store().Remove(Cryptor::Hash(key)); }
