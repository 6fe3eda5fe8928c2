#include "core/settings/SPrefs.h"

#include "core/settings/Cryptor.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Settings.h"

using namespace Engine;

namespace {

Settings& Store() { return Runtime::Current().Settings(); }

} // namespace

void SPrefs::SetString(const std::string& key, const std::string& value) {
    SecureSetString(STRING_SALT + key, value);
}

std::string SPrefs::GetString(const std::string& key, const std::string& defaultValue) {
    if (!SecureHasKey(STRING_SALT + key))
        return defaultValue;
    const Result<std::string> text = SecureGetString(STRING_SALT + key);
    return text ? *text : defaultValue;
}

void SPrefs::SetInt(const std::string& key, std::int32_t value) {
    SecureSetString(INT_SALT + key, std::to_string(value));
}

std::int32_t SPrefs::GetInt(const std::string& key, std::int32_t defaultValue) {
    const Result<std::string> text = SecureGetString(INT_SALT + key);
    return text ? ParseInt(*text).value_or(defaultValue) : defaultValue;
}

bool SPrefs::HasKey(const std::string& key) {
    return SecureHasKey(STRING_SALT + key) || SecureHasKey(INT_SALT + key);
}

void SPrefs::SecureSetString(const std::string& key, const std::string& value) {
    Store().Set(Cryptor::Hash(key), Cryptor::Encrypt(value));
}

Result<std::string> SPrefs::SecureGetString(const std::string& key) {
    return Cryptor::Decrypt(Store().Text(Cryptor::Hash(key)).value_or(""));
}

bool SPrefs::SecureHasKey(const std::string& key) { return Store().Has(Cryptor::Hash(key)); }
