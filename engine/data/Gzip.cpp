/*
 * Packs and unpacks gzip data with zlib. `Gzipped` makes a stream in one go, while `GzipParts` has
 * several threads pack parts as raw deflate and joins them between one header and one trailer, so
 * that they read as a single stream. `GunzipStream` unpacks into whatever room the caller gives,
 * and `Gunzipped` repeats that up to a limit. Both directions take their input through `Feed`, as
 * zlib's counters may be narrower than `std::size_t`.
 */
#include "engine/Gzip.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <condition_variable>
#include <limits>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

namespace Engine {

namespace {

constexpr int LargestWindow = 15;
constexpr int WithGzipHeader = 16; // added to the window's size
constexpr int MemoryLevel = 8;

/// Hands the bytes over in pieces that the library can count.
void Feed(z_stream& stream, std::string_view& bytes) {
    // Input that zlib hasn't used up must stay where it is, so the next piece waits until the last
    // is gone.
    if (stream.avail_in > 0)
        return;
    const std::size_t count = std::min<std::size_t>(bytes.size(), std::numeric_limits<uInt>::max());
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(count);
    bytes.remove_prefix(count);
}

/// Room for one more piece behind what is there.
void MakeRoom(z_stream& stream, std::string& result) {
    constexpr std::size_t Piece = 256 * 1024;
    const std::size_t used = result.size();
    result.resize(used + Piece);
    stream.next_out = reinterpret_cast<Bytef*>(result.data() + used);
    stream.avail_out = uInt(Piece);
}

class Packer {
public:
    // A negative window makes zlib write raw deflate, with neither header nor trailer.
    Packer(int level, int window) {
        const int state = deflateInit2(&_stream, level, Z_DEFLATED, window, MemoryLevel, Z_DEFAULT_STRATEGY);
        Require(state == Z_OK, "There is memory to compress");
    }
    ~Packer() { deflateEnd(&_stream); }
    Packer(const Packer&) = delete;
    Packer& operator=(const Packer&) = delete;

    /// `end` is how the library closes what it has got.
    std::string Pack(std::string_view bytes, int end) {
        deflateReset(&_stream);
        std::string packed;
        int state = Z_OK;
        // With `Z_FINISH` zlib itself says when it is done. With another flush, a completely
        // filled output may mean that more is pending, so it goes round again until some room is
        // left over.
        do {
            Feed(_stream, bytes);
            MakeRoom(_stream, packed);
            state = deflate(&_stream, bytes.empty() ? end : Z_NO_FLUSH);
            // Cuts off the room zlib left unused: if 262,000 of the 262,144 new bytes are free,
            // 144 stay.
            packed.resize(packed.size() - _stream.avail_out);
        } while (end == Z_FINISH ? state != Z_STREAM_END : !bytes.empty() || _stream.avail_out == 0);
        return packed;
    }

private:
    z_stream _stream{};
};

// Lowest byte first: 0x01020304 becomes 04 03 02 01.
std::string LittleEndian(std::uint32_t number) {
    std::string bytes;
    for (int shift = 0; shift < 32; shift += 8)
        bytes += char(number >> shift);
    return bytes;
}

/// Parts that several threads pack, each of which hands its own on when its turn comes.
class PartsInOrder {
public:
    PartsInOrder(std::size_t count, const std::function<std::string(std::size_t)>& make,
                 const std::function<Result<>(std::string_view)>& take)
        : _count(count), _make(make), _take(take) {}

    Result<> Run() {
        constexpr std::string_view Header("\x1f\x8b\x08\0\0\0\0\0\0\xff", 10);
        constexpr std::string_view EmptyLastBlock("\x03\0", 2);
        _taken = _take(Header);
        if (_taken)
            PackAll();
        // The other threads have been joined by now, so the shared fields can be read without the
        // lock.
        if (_failure)
            std::rethrow_exception(_failure);
        if (_taken)
            _taken = _take(std::string(EmptyLastBlock) + LittleEndian(_checksum) + LittleEndian(_size));
        return _taken;
    }

private:
    void PackAll() {
        const std::size_t most = std::max(std::thread::hardware_concurrency(), 1u);
        std::vector<std::thread> others;
        // The calling thread works too, hence the start at 1: with 8 cores and 3 parts, two more
        // threads begin.
        for (std::size_t i = 1; i < std::min(most, _count); ++i)
            others.emplace_back([this] { Work(); });
        Work();
        for (std::thread& other : others)
            other.join();
    }

    void Work() {
        try {
            constexpr int QuickAndSmall = 4; // text of numbers gains little from more
            Packer packer(QuickAndSmall, -LargestWindow);
            while (const auto part = Next()) {
                const std::string bytes = _make(*part);
                // A full flush also makes the packer forget earlier data, so no part refers back
                // into another, and it leaves the stream open for the next part.
                const std::string packed = packer.Pack(bytes, Z_FULL_FLUSH); // ends on a whole byte
                const auto checksum =
                    std::uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
                HandOn(*part, packed, checksum, bytes.size());
            }
        } catch (...) {
            const std::lock_guard lock(_mutex);
            _failure = std::current_exception();
            // Without this, threads waiting for the turn of the failed part would sleep forever,
            // and `PackAll` would never finish joining them.
            _turn.notify_all();
        }
    }
    bool HasFailed() const { return _failure || !_taken; }
    std::optional<std::size_t> Next() {
        const std::lock_guard lock(_mutex);
        // Parts are given out in ascending order, so whatever part a thread waits for in `HandOn`
        // is already with another thread.
        return HasFailed() || _next == _count ? std::nullopt : std::optional(_next++);
    }
    void HandOn(std::size_t part, std::string_view packed, std::uint32_t checksum, std::size_t size) {
        std::unique_lock lock(_mutex);
        // Part 2 waits here until 0 and 1 are handed on. The lock is held during `_take`, so its
        // calls come singly and in order, though from different threads.
        _turn.wait(lock, [&] { return _handedOn == part || HasFailed(); });
        if (HasFailed())
            return;
        _taken = _take(packed);
        // Gives the checksum of both stretches joined, from their two checksums and the length of
        // the second, without reading the bytes again.
        _checksum = std::uint32_t(crc32_combine(_checksum, checksum, z_off_t(size)));
        _size += std::uint32_t(size); // what the format keeps of it
        ++_handedOn;
        _turn.notify_all();
    }

    const std::size_t _count;
    const std::function<std::string(std::size_t)>& _make;
    const std::function<Result<>(std::string_view)>& _take;

    std::mutex _mutex;
    std::condition_variable _turn;
    std::size_t _next = 0, _handedOn = 0;
    std::uint32_t _checksum = 0, _size = 0;
    Result<> _taken;
    std::exception_ptr _failure;
};

} // namespace

std::string Gzipped(std::string_view bytes) {
    return Packer(Z_DEFAULT_COMPRESSION, LargestWindow + WithGzipHeader).Pack(bytes, Z_FINISH);
}

Result<> GzipParts(std::size_t count, const std::function<std::string(std::size_t)>& make,
                   const std::function<Result<>(std::string_view)>& take) {
    return PartsInOrder(count, make, take).Run();
}

// zlib's own state points back to its `z_stream`, so this lives on the heap and keeps its address
// when the `GunzipStream` moves. `rest` only views the packed bytes, which must outlive it.
struct GunzipStream::State {
    explicit State(std::string_view bytes) : rest(bytes) {
        Require(inflateInit2(&stream, LargestWindow + WithGzipHeader) == Z_OK, "There is memory to unpack");
    }
    ~State() { inflateEnd(&stream); }

    z_stream stream{};
    std::string_view rest;
    int last = Z_OK;
};

GunzipStream::GunzipStream(std::string_view bytes) : _state(std::make_unique<State>(bytes)) {}
GunzipStream::~GunzipStream() = default;
GunzipStream::GunzipStream(GunzipStream&&) noexcept = default;

Result<std::size_t> GunzipStream::Read(char* to, std::size_t room) {
    z_stream& stream = _state->stream;
    const std::size_t count = std::min<std::size_t>(room, std::numeric_limits<uInt>::max());
    stream.next_out = reinterpret_cast<Bytef*>(to);
    stream.avail_out = uInt(count);
    // Input that is cut off ends this too: with nothing left to feed, `inflate` gives
    // `Z_BUF_ERROR`, which is reported as damage. After the proper end, further calls return 0.
    while (_state->last == Z_OK && stream.avail_out > 0) {
        Feed(stream, _state->rest);
        _state->last = inflate(&stream, Z_NO_FLUSH);
    }
    if (_state->last != Z_OK && _state->last != Z_STREAM_END)
        return Error("The packed file is damaged");
    return count - stream.avail_out;
}

Result<std::string> Gunzipped(std::string_view bytes, std::uint64_t most) {
    constexpr std::size_t Piece = 256 * 1024;
    GunzipStream stream(bytes);
    std::string result;
    while (true) {
        const std::size_t used = result.size();
        result.resize(used + Piece);
        const Result<std::size_t> read = stream.Read(result.data() + used, Piece);
        if (!read)
            return Error(read.Why());
        result.resize(used + *read);
        // Checked after each piece, so the result goes past `most` by one piece at the utmost
        // before it is given up.
        if (result.size() > most)
            return Error("The packed file grows too large");
        // `Read` fills its room unless the stream has ended. A result of exactly 256 KiB therefore
        // takes a second read, which gives 0.
        if (*read < Piece)
            return result;
    }
}

} // namespace Engine
