#include "engine/files/Cipher.h"

#include "engine/Require.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <fstream>
#include <memory>

namespace Engine {

namespace {

constexpr std::string_view Base64Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string Digest(std::string_view bytes, const EVP_MD* kind) {
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned length = 0;
    const int done = EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(digest.data()),
                                &length, kind, nullptr);
    Require(done == 1, "A digest can be made of any bytes");
    digest.resize(length);
    return digest;
}

const EVP_CIPHER* AesFor(std::size_t keySize) {
    switch (keySize) {
    case 16:
        return EVP_aes_128_ecb();
    case 24:
        return EVP_aes_192_ecb();
    case 32:
        return EVP_aes_256_ecb();
    default:
        return nullptr;
    }
}

enum class Direction { Decrypt = 0, Encrypt = 1 };

Result<std::string> Aes(std::string_view bytes, std::string_view key, Direction direction) {
    const EVP_CIPHER* kind = AesFor(key.size());
    if (!kind)
        return Error("A key needs 16, 24 or 32 bytes.");

    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 EVP_CIPHER_CTX_free);
    const Error damaged("The content is damaged or belongs to another key.");
    if (!EVP_CipherInit_ex(cipher.get(), kind, nullptr, reinterpret_cast<const unsigned char*>(key.data()),
                           nullptr, int(direction)))
        return damaged;

    constexpr std::size_t blockSize = 16;
    std::string out(bytes.size() + blockSize, '\0');
    std::size_t length = 0;
    const auto end = [&] { return reinterpret_cast<unsigned char*>(out.data() + length); };
    int written = 0;
    while (!bytes.empty()) {
        const std::string_view piece = bytes.substr(0, 1 << 30); // the library counts in int
        if (!EVP_CipherUpdate(cipher.get(), end(), &written,
                              reinterpret_cast<const unsigned char*>(piece.data()), int(piece.size())))
            return damaged;
        length += std::size_t(written);
        bytes.remove_prefix(piece.size());
    }
    if (!EVP_CipherFinal_ex(cipher.get(), end(), &written))
        return damaged;
    out.resize(length + std::size_t(written));
    return out;
}

} // namespace

std::string ToBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        std::uint32_t group = 0;
        for (std::size_t k = 0; k < 3; ++k)
            group = group << 8 | (i + k < bytes.size() ? std::uint8_t(bytes[i + k]) : 0);
        for (std::size_t k = 0; k < 4; ++k)
            text += i + k <= bytes.size() ? Base64Letters[group >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

Result<std::string> FromBase64(std::string_view text) {
    static const auto values = [] {
        std::array<std::int8_t, 256> table;
        table.fill(-1);
        for (std::size_t i = 0; i < Base64Letters.size(); ++i)
            table[std::uint8_t(Base64Letters[i])] = std::int8_t(i);
        return table;
    }();

    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t group = 0;
    std::size_t letters = 0, padding = 0;
    for (const char letter : text) {
        if (letter == ' ' || letter == '\t' || letter == '\r' || letter == '\n')
            continue;
        const int value = values[std::uint8_t(letter)];
        if (letter == '=')
            ++padding;
        else if (value < 0 || padding > 0)
            return Error("The text is no Base64.");
        group = group << 6 | std::uint32_t(std::max(value, 0));
        if (++letters % 4 == 0) {
            for (const int shift : {16, 8, 0})
                bytes += char(group >> shift);
            group = 0;
        }
    }
    if (letters % 4 != 0 || padding > 2)
        return Error("The Base64 text is cut off.");
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string ToHex(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const char byte : bytes) {
        text += "0123456789abcdef"[std::uint8_t(byte) >> 4];
        text += "0123456789abcdef"[std::uint8_t(byte) & 15];
    }
    return text;
}

std::string Sha1(std::string_view bytes) { return Digest(bytes, EVP_sha1()); }
std::string Sha256(std::string_view bytes) { return Digest(bytes, EVP_sha256()); }

struct Sha256Sum::State {
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

Sha256Sum::Sha256Sum() : _state(std::make_unique<State>()) {
    Require(EVP_DigestInit_ex(_state->context.get(), EVP_sha256(), nullptr) == 1,
            "A digest can be made of any bytes");
}
Sha256Sum::~Sha256Sum() = default;

void Sha256Sum::Add(std::string_view bytes) {
    EVP_DigestUpdate(_state->context.get(), bytes.data(), bytes.size());
}

std::string Sha256Sum::Take() {
    std::string digest(std::size_t(EVP_MD_size(EVP_sha256())), '\0');
    EVP_DigestFinal_ex(_state->context.get(), reinterpret_cast<unsigned char*>(digest.data()), nullptr);
    return digest;
}

Result<std::string> Sha256OfFile(const std::filesystem::path& file) {
    Sha256Sum sum;
    std::ifstream source(file, std::ios::binary);
    std::string piece(256 * 1024, '\0');
    while (source) {
        source.read(piece.data(), std::streamsize(piece.size()));
        sum.Add({piece.data(), std::size_t(source.gcount())});
    }
    if (!source.eof())
        return Error(file.string() + " can't be read.");
    return sum.Take();
}

std::string RandomBytes(std::size_t count) {
    std::string bytes(count, '\0');
    Require(RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), int(count)) == 1,
            "The system gives random bytes");
    return bytes;
}

Result<std::string> EncryptAes(std::string_view bytes, std::string_view key) {
    return Aes(bytes, key, Direction::Encrypt);
}

Result<std::string> DecryptAes(std::string_view bytes, std::string_view key) {
    return Aes(bytes, key, Direction::Decrypt);
}

std::string SlowHash(std::string_view secret, std::string_view salt) {
    std::string hash(32, '\0');
    constexpr std::uint64_t Work = 1 << 14, Block = 8, Lanes = 1, Memory = 32 << 20;
    const int made = EVP_PBE_scrypt(
        secret.data(), secret.size(), reinterpret_cast<const unsigned char*>(salt.data()), salt.size(), Work,
        Block, Lanes, Memory, reinterpret_cast<unsigned char*>(hash.data()), hash.size());
    Require(made == 1, "A password can be hashed");
    return hash;
}

} // namespace Engine
