#pragma once

#include "engine/Result.h"

#include <cstddef>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

std::string ToBase64(std::string_view bytes);
/// Blanks and line ends are skipped.
Result<std::string> FromBase64(std::string_view text);
std::string ToHex(std::string_view bytes);

/// The digests as bytes.
std::string Sha1(std::string_view bytes);
std::string Sha256(std::string_view bytes);
Result<std::string> Sha256OfFile(const std::filesystem::path& file);
/// Of bytes that come piece by piece.
class Sha256Sum {
public:
    Sha256Sum();
    ~Sha256Sum();
    void Add(std::string_view bytes);
    /// Once, at the end.
    std::string Take();

private:
    struct State;
    std::unique_ptr<State> _state;
};
std::string RandomBytes(std::size_t count);
/// Takes so long, and so much memory, that trying out many passwords doesn't pay.
std::string SlowHash(std::string_view secret, std::string_view salt);

/// AES in ECB mode with PKCS#7; the key has 16, 24 or 32 bytes.
Result<std::string> EncryptAes(std::string_view bytes, std::string_view key);
Result<std::string> DecryptAes(std::string_view bytes, std::string_view key);

} // namespace Engine
