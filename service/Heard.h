#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Service {

/// Remembers for a while that something was said, but not what.
class Heard {
public:
    Heard();
    void Add(const std::string& text);
    /// Whether it was said so long ago or earlier, whatever came since.
    bool Has(const std::string& text, std::chrono::seconds ago = {}) const;
    /// Whoever still says the same after this time means it; who tries many things has gone on.
    static constexpr std::chrono::seconds Persistence{5};

private:
    using Clock = std::chrono::steady_clock;
    std::uint64_t DigestOf(const std::string& text) const;

    static constexpr std::size_t Most = 250'000; // then the earlier ones are forgotten
    std::string _secret;
    mutable std::mutex _mutex;
    std::unordered_map<std::uint64_t, Clock::time_point> _digests, _earlier;
};

} // namespace Service
