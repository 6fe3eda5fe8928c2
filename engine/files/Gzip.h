#pragma once

#include "engine/Result.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

std::string Gzipped(std::string_view bytes);
/// An error for damaged bytes, and for those that grow beyond `most`.
Result<std::string> Gunzipped(std::string_view bytes, std::uint64_t most = std::uint64_t(4) << 30);

/// Packs what doesn't fit into memory at once: `make` writes parts 0 to `count` - 1 into empty texts, on
/// several threads, and `take` gets one stream of all of them in their order, piece by piece. Waits for the
/// end.
Result<> GzipParts(std::size_t count, const std::function<void(std::size_t part, std::string& bytes)>& make,
                   const std::function<Result<>(std::string_view)>& take);

/// Unpacks bytes, which it doesn't copy, piece by piece. Several threads help with what was packed in parts.
class GunzipStream {
public:
    explicit GunzipStream(std::string_view bytes);
    ~GunzipStream();
    GunzipStream(GunzipStream&&) noexcept;

    /// Fills the room and tells how much of it; less than all, or nothing, only at the end. Damage may show
    /// there alone, so a reader goes on until then.
    Result<std::size_t> Read(char* to, std::size_t room);

private:
    struct State;
    std::unique_ptr<State> _state;
};

} // namespace Engine
