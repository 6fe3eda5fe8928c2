#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <string>
#include <string_view>

/// Enciphers what is stored on the device, under one key that the kind of build decides.
class Cryptor {
public:
    // Settings of the build. Programs that read each other's stored values need the same ones.
    static const std::string_view ENCRYPTION_KEY_NONVR;
    static const std::string_view ENCRYPTION_KEY_VR;

    /// Comes before anything protected is read.
    static void SetIsVR(bool isVR);

    /// SHA-1 as 40 lower-case hexadecimal digits.
    static std::string Hash(std::string_view value);
    static std::string GetSha1Hash(std::string_view strToEncrypt) { return Hash(strToEncrypt); }

    // AES in ECB mode with PKCS#7, as Base64. Empty texts stay empty.
    static std::string Encrypt(std::string_view value);
    static Engine::Result<std::string> Decrypt(std::string_view value);

    // The same for empty ones, too.
    static std::string GetEncryptedString(std::string_view toEncrypt);
    static Engine::Result<std::string> GetDecryptedString(std::string_view toDecrypt);

    // With a key of one's own, of 16, 24 or 32 bytes.
    static Engine::Result<std::string> GetEncryptedString(std::string_view toEncrypt, std::string_view key);
    static Engine::Result<std::string> GetEncryptedBytes(std::string_view toEncryptArray,
                                                         std::string_view keyArray);
    static Engine::Result<std::string> GetDecryptedBytes(std::string_view toDecryptArray,
                                                         std::string_view keyArray);

    // Files hold bytes as they are, and texts as Base64.
    static Engine::Result<> EncryptAndSaveBytesToFile(std::string_view content,
                                                      const std::filesystem::path& path);
    static Engine::Result<std::string> GetDecryptedBytesFromFile(const std::filesystem::path& path);
    static Engine::Result<> EncryptAndSaveStringToFile(std::string_view content,
                                                       const std::filesystem::path& path);
    static Engine::Result<std::string> GetDecryptedStringFromFile(const std::filesystem::path& path);

    /// At most 64 characters of the Base64 alphabet. Whoever makes a file's name of them has to replace "/"
    /// and "+".
    static std::string GetRandomString(int length);
};
