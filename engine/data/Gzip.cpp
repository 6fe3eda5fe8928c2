#include "engine/Gzip.h"

#include <zlib.h>

#include <algorithm>
#include <limits>

namespace Engine {

namespace {

constexpr int GzipWindow = 15 + 16; // the largest window, with a gzip header around it
constexpr std::size_t Piece = 256 * 1024;

/// Hands the bytes over in pieces that the library can count.
void Feed(z_stream& stream, std::string_view& bytes) {
    if (stream.avail_in > 0)
        return;
    const std::size_t count = std::min<std::size_t>(bytes.size(), std::numeric_limits<uInt>::max());
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(count);
    bytes.remove_prefix(count);
}

/// Room for one more piece behind what is there.
void MakeRoom(z_stream& stream, std::string& result) {
    const std::size_t used = result.size();
    result.resize(used + Piece);
    stream.next_out = reinterpret_cast<Bytef*>(result.data() + used);
    stream.avail_out = uInt(Piece);
}

} // namespace

std::string Gzipped(std::string_view bytes) {
    z_stream stream{};
    Require(deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GzipWindow, 8, Z_DEFAULT_STRATEGY) ==
                Z_OK,
            "There is memory to compress");
    std::string result;
    int state = Z_OK;
    while (state != Z_STREAM_END) {
        Feed(stream, bytes);
        MakeRoom(stream, result);
        state = deflate(&stream, bytes.empty() ? Z_FINISH : Z_NO_FLUSH);
        result.resize(result.size() - stream.avail_out);
    }
    deflateEnd(&stream);
    return result;
}

Result<std::string> Gunzipped(std::string_view bytes, std::uint64_t most) {
    z_stream stream{};
    if (inflateInit2(&stream, GzipWindow) != Z_OK)
        return Error("There is no memory to unpack");
    std::string result;
    int state = Z_OK;
    while (state == Z_OK && result.size() <= most) {
        Feed(stream, bytes);
        if (stream.avail_in == 0)
            break; // cut off
        MakeRoom(stream, result);
        state = inflate(&stream, Z_NO_FLUSH);
        result.resize(result.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    if (result.size() > most)
        return Error("The packed file grows too large");
    if (state != Z_STREAM_END)
        return Error("The packed file is damaged");
    return result;
}

} // namespace Engine
