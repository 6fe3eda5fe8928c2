#include "service/Installation.h"

#include "engine/Text.h"
#include "engine/files/Cipher.h"

#include <algorithm>
#include <cstdint>
#include <string_view>

namespace Service {

namespace {

constexpr std::string_view User = "vitrane:";
constexpr std::size_t PasswordLength = 16;
constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
constexpr int LastPort = 65535;

std::string RandomText(std::size_t length) {
    constexpr std::size_t Even =
        256 / Letters.size() * Letters.size(); // beyond it some letters came too often
    std::string text;
    while (text.size() < length) {
        for (const char byte : Engine::RandomBytes(length - text.size())) {
            if (std::uint8_t(byte) < Even)
                text += Letters[std::uint8_t(byte) % Letters.size()];
        }
    }
    return text;
}

/// Other letters would mean something else within an address.
bool IsCredential(std::string_view text) {
    return text.size() == User.size() + PasswordLength && text.starts_with(User) &&
           text.find_first_not_of(Letters, User.size()) == text.npos;
}

} // namespace

std::string Installation::Credential() {
    std::string credential = _database.Fact("credential").value_or("");
    if (!IsCredential(credential)) {
        credential = std::string(User) + RandomText(PasswordLength);
        _database.SetFact("credential", credential);
    }
    return credential;
}

int Installation::Port() {
    const int port = Engine::ParseInt(_database.Fact("port").value_or("")).value_or(0);
    return port > 0 && port <= LastPort ? port : 0;
}

void Installation::SetPort(int port) { _database.SetFact("port", std::to_string(port)); }

} // namespace Service
