/*
 * Enciphers and deciphers texts and files with AES, by default under the one key that is selected
 * for the running program. Texts pass through the byte functions and then Base64, and come back in
 * the reverse order; files of bytes skip Base64. When deciphering, a failure of any step is handed
 * to the caller as the Result.
 */
#include "core/settings/Cryptor.h"

#include "engine/Runtime.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"

#include <algorithm>

using namespace Engine;

// The 33 includes the terminating zero. Functions below that use the selected key dereference the
// result of enciphering unchecked, and rely on 32 bytes being a length that AES takes.
static_assert(sizeof(SETTINGS_KEY_NONVR) == 33 && sizeof(SETTINGS_KEY_VR) == 33, "Keys have 32 characters");
const std::string_view Cryptor::ENCRYPTION_KEY_NONVR = SETTINGS_KEY_NONVR;
const std::string_view Cryptor::ENCRYPTION_KEY_VR = SETTINGS_KEY_VR;

namespace {

// Kept by the runtime; the non-VR key applies until SetIsVR is called.
struct SelectedKey : Tracked {
    std::string_view text = Cryptor::ENCRYPTION_KEY_NONVR;
};

std::string_view& _selectedEncryptionKey() { return Runtime::Current().Single<SelectedKey>()->text; }

} // namespace

void Cryptor::SetIsVR(bool isVR) {
    _selectedEncryptionKey() = isVR ? ENCRYPTION_KEY_VR : ENCRYPTION_KEY_NONVR;
}

std::string Cryptor::Hash(std::string_view value) { return ToHex(Sha1(value)); }

std::string Cryptor::Encrypt(std::string_view value) {
    return value.empty() ? std::string() : GetEncryptedString(value);
}

Result<std::string> Cryptor::Decrypt(std::string_view value) {
    return value.empty() ? std::string() : GetDecryptedString(value);
}

// Even an empty text gives a full block of padding: 16 bytes, or 24 Base64 characters. Encrypt
// returns early to avoid that.
std::string Cryptor::GetEncryptedString(std::string_view toEncrypt) {
    return *GetEncryptedString(toEncrypt, _selectedEncryptionKey());
}

Result<std::string> Cryptor::GetDecryptedString(std::string_view toDecrypt) {
    const Result<std::string> secret = FromBase64(toDecrypt);
    return secret ? GetDecryptedBytes(*secret, _selectedEncryptionKey()) : secret;
}

Result<std::string> Cryptor::GetEncryptedString(std::string_view toEncrypt, std::string_view key) {
    const Result<std::string> secret = GetEncryptedBytes(toEncrypt, key);
    return secret ? ToBase64(*secret) : secret;
}

Result<std::string> Cryptor::GetEncryptedBytes(std::string_view toEncryptArray, std::string_view keyArray) {
    return EncryptAes(toEncryptArray, keyArray);
}

Result<std::string> Cryptor::GetDecryptedBytes(std::string_view toDecryptArray, std::string_view keyArray) {
    return DecryptAes(toDecryptArray, keyArray);
}

Result<> Cryptor::EncryptAndSaveBytesToFile(std::string_view content, const std::filesystem::path& path) {
    return WriteFile(path, *GetEncryptedBytes(content, _selectedEncryptionKey()), Readers::Owner);
}

Result<std::string> Cryptor::GetDecryptedBytesFromFile(const std::filesystem::path& path) {
    const Result<std::string> secret = ReadFile(path);
    return secret ? GetDecryptedBytes(*secret, _selectedEncryptionKey()) : secret;
}

Result<> Cryptor::EncryptAndSaveStringToFile(std::string_view content, const std::filesystem::path& path) {
    return WriteFile(path, GetEncryptedString(content), Readers::Owner);
}

Result<std::string> Cryptor::GetDecryptedStringFromFile(const std::filesystem::path& path) {
    const Result<std::string> secret = ReadFile(path);
    // Not Decrypt, because the writer enciphers empty texts, too.
    return secret ? GetDecryptedString(*secret) : secret;
}

std::string Cryptor::GetRandomString(int length) {
    constexpr int most = 64;
    // 64 bytes give 88 characters, of which the last two are "=". The first 64 stand for 48 whole
    // bytes, so no "=" gets in. Clamping before the cast makes 0 of -1, not a huge size.
    return ToBase64(RandomBytes(most)).substr(0, std::size_t(std::clamp(length, 0, most)));
}
