#include "service/Heard.h"

#include "engine/files/Cipher.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

namespace Service {

Heard::Heard() : _secret(Engine::RandomBytes(32)) {}

std::uint64_t Heard::DigestOf(const std::string& text) const {
    std::uint64_t digest;
    std::memcpy(&digest, Engine::Sha256(_secret + text).data(), sizeof digest);
    return digest;
}

void Heard::Add(const std::string& text) {
    const std::lock_guard lock(_mutex);
    if (_digests.size() == Most)
        _earlier = std::exchange(_digests, {});
    _digests.try_emplace(DigestOf(text), Clock::now());
}

bool Heard::Has(const std::string& text, std::chrono::seconds ago) const {
    const std::uint64_t digest = DigestOf(text);
    const std::lock_guard lock(_mutex);
    const Clock::time_point latest = Clock::now() - ago;
    return std::ranges::any_of(std::array{&_digests, &_earlier}, [&](const auto* heard) {
        const auto found = heard->find(digest);
        return found != heard->end() && found->second <= latest;
    });
}

} // namespace Service
