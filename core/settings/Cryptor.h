#pragma once

#include "engine/Result.h"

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

    // AES in ECB mode with PKCS#7, as Base64. Empty texts stay empty.
    static std::string Encrypt(std::string_view value);
    static Engine::Result<std::string> Decrypt(std::string_view value);

    /// At most 64 characters of the Base64 alphabet. Whoever makes a file's name of them has to replace "/"
    /// and "+".
    static std::string GetRandomString(int length);
};
