/*
 * Packs and unpacks gzip data, using several threads where the data allows it. GzipParts packs its
 * parts independently and joins them into one stream; GunzipStream cuts such a stream at the marks
 * between parts, unpacks the sections ahead of the reader through InOrder and adds up their
 * checksums. A mark can also turn up by chance inside packed data, so a section that doesn't end
 * cleanly sends the reader to PlainReader, which starts from the first byte and skips what was
 * already given out. Gzipped and Gunzipped do the whole job in memory.
 */
#include "engine/files/Gzip.h"

#include "engine/files/data/InOrder.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

namespace Engine {

namespace {

// zlib reads the format from this number: a negative one means raw deflate data, and 16 added
// means a gzip header and trailer.
constexpr int LargestWindow = 15, WithoutHeader = -LargestWindow, WithGzipHeader = LargestWindow + 16;
constexpr std::string_view Header("\x1f\x8b\x08\0\0\0\0\0\0\xff", 10); // no name, no time
// Such an empty block, which ends on a whole byte, follows what can be unpacked on its own.
constexpr std::string_view SectionEnd("\0\0\xff\xff", 4);

/// Hands the bytes over in pieces that the library can count.
void Feed(z_stream& stream, std::string_view& bytes) {
    // Bytes that the library hasn't used yet must stay in place, or they'd be skipped.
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

/// `end` is how the library closes what it has got.
void Pack(std::string_view bytes, int level, int window, int end, std::string& packed) {
    constexpr int UsualMemory = 8;
    z_stream stream{};
    Require(deflateInit2(&stream, level, Z_DEFLATED, window, UsualMemory, Z_DEFAULT_STRATEGY) == Z_OK,
            "There is memory to compress");
    packed.clear();
    // Runs at least once, so that empty input is closed as well, and again while the room was
    // filled to the brim, since more output may be waiting.
    do {
        Feed(stream, bytes);
        MakeRoom(stream, packed);
        // Feed has already taken the piece off `bytes`, so empty means that the library holds the
        // last one.
        deflate(&stream, bytes.empty() ? end : Z_NO_FLUSH);
        packed.resize(packed.size() - stream.avail_out);
    } while (!bytes.empty() || stream.avail_out == 0);
    deflateEnd(&stream);
}

/// What a stream says of all its bytes, so that damage shows.
struct Sum {
    std::uint32_t checksum = 0, size = 0;

    static Sum Of(std::string_view bytes) {
        return {std::uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size())),
                std::uint32_t(bytes.size())};
    }
    void Append(const Sum& next) {
        // Joins two checksums without seeing the bytes again. It needs the length of the second
        // part, and the parts have to come in order.
        checksum = std::uint32_t(crc32_combine(checksum, next.checksum, z_off_t(next.size)));
        size += next.size;
    }
    std::string Bytes() const {
        std::string bytes;
        // Lowest byte first, as gzip wants it: a size of 258 becomes 2, 1, 0, 0.
        for (const std::uint32_t number : {checksum, size}) {
            for (int shift = 0; shift < 32; shift += 8)
                bytes += char(number >> shift);
        }
        return bytes;
    }
};

const Error Damaged("The packed file is damaged");

struct Section {
    std::string bytes;
    Sum sum;
    bool isWhole = false;
    std::optional<std::string_view> afterStream; // behind the last one
};

void UnpackSection(std::string_view packed, Section& section) {
    constexpr int AfterBlock = 128;        // and at a whole byte
    constexpr std::size_t Most = 64 << 20; // what grows beyond that is read piece by piece
    z_stream stream{};
    Require(inflateInit2(&stream, WithoutHeader) == Z_OK, "There is memory to unpack");
    section.bytes.clear();
    section.afterStream.reset();
    int state = Z_OK, place = 0;
    for (std::string_view rest = packed; state == Z_OK && section.bytes.size() < Most;) {
        place = stream.data_type; // a call that finds no more bytes forgets it
        Feed(stream, rest);
        MakeRoom(stream, section.bytes);
        state = inflate(&stream, Z_NO_FLUSH);
        section.bytes.resize(section.bytes.size() - stream.avail_out);
    }
    // The input left over begins right behind the final block, where the checksum and the length
    // are expected.
    if (state == Z_STREAM_END)
        section.afterStream = packed.substr(packed.size() - stream.avail_in);
    // Whole means that the stream ended here, or that the input ran out exactly between two
    // blocks. Stopping at `Most` with more to come leaves Z_OK and so counts as not whole.
    section.isWhole = state == Z_STREAM_END || (state == Z_BUF_ERROR && place == AfterBlock);
    section.sum = Sum::Of(section.bytes);
    inflateEnd(&stream);
}

/// At places where sections may end; the bytes there can also mean something else.
std::vector<std::string_view> Sections(std::string_view packed) {
    constexpr std::size_t Enough = 512 * 1024; // handing over less costs more than it gains
    constexpr int MostParts = 4;               // of which each may be huge when it's unpacked
    std::vector<std::string_view> sections;
    // Data with another header gets no sections at all and is read plainly.
    if (!packed.starts_with(Header))
        return sections;
    packed.remove_prefix(Header.size());
    std::size_t end = 0;
    int parts = 0;
    while ((end = packed.find(SectionEnd, end)) != packed.npos) {
        end += SectionEnd.size();
        // A cut comes at the fourth mark or at the first one that ends 512 KiB or more into the
        // section, whichever is earlier. Marks before that stay inside their section.
        if (++parts < MostParts && end < Enough)
            continue;
        sections.push_back(packed.substr(0, end));
        packed.remove_prefix(std::exchange(end, 0));
        parts = 0;
    }
    // What follows the last cut. Without a cut it's the only section, and State then reads
    // plainly.
    sections.push_back(packed);
    return sections;
}

/// Unpacks from the first byte to the last.
class PlainReader {
public:
    explicit PlainReader(std::string_view packed) : _rest(packed) {
        Require(inflateInit2(&_stream, WithGzipHeader) == Z_OK, "There is memory to unpack");
    }
    ~PlainReader() { inflateEnd(&_stream); }
    PlainReader(const PlainReader&) = delete;
    PlainReader& operator=(const PlainReader&) = delete;

    // Fills the room, as far as uInt can count it, unless the stream ends first. Input that stops
    // too early gives Z_BUF_ERROR and counts as damage.
    Result<std::size_t> Read(char* to, std::size_t room) {
        const std::size_t count = std::min<std::size_t>(room, std::numeric_limits<uInt>::max());
        _stream.next_out = reinterpret_cast<Bytef*>(to);
        _stream.avail_out = uInt(count);
        while (_state == Z_OK && _stream.avail_out > 0) {
            Feed(_stream, _rest);
            _state = inflate(&_stream, Z_NO_FLUSH);
        }
        if (_state != Z_OK && _state != Z_STREAM_END)
            return Damaged;
        return count - _stream.avail_out;
    }

private:
    z_stream _stream{};
    std::string_view _rest;
    int _state = Z_OK;
};

} // namespace

std::string Gzipped(std::string_view bytes) {
    std::string packed;
    Pack(bytes, Z_DEFAULT_COMPRESSION, WithGzipHeader, Z_FINISH, packed);
    return packed;
}

Result<> GzipParts(std::size_t count, const std::function<void(std::size_t, std::string&)>& make,
                   const std::function<Result<>(std::string_view)>& take) {
    constexpr int QuickAndSmall = 4; // text of numbers gains little from more
    constexpr std::string_view EmptyLastBlock("\x03\0", 2);
    struct Part {
        std::string bytes, packed;
        Sum sum;
    };
    // `make` runs on the threads of InOrder, possibly for several numbers at once, while `take` is
    // called on the caller's thread in the order of the parts.
    InOrder<Part> parts(count, [&](std::size_t number, Part& part) {
        part.bytes.clear();
        make(number, part.bytes);
        // A full flush ends on a whole byte and makes later data independent of earlier data, so
        // parts packed separately can stand one behind the other.
        Pack(part.bytes, QuickAndSmall, WithoutHeader, Z_FULL_FLUSH, part.packed);
        part.sum = Sum::Of(part.bytes);
    });
    Sum all;
    Result<> taken = take(Header);
    while (taken && parts.HasMore()) {
        const Part& part = parts.Next();
        all.Append(part.sum);
        taken = take(part.packed);
    }
    // No part closes the stream, so an empty last block does, followed by the sums of all parts.
    // With a count of 0, this and the header still make a complete file.
    return taken ? take(std::string(EmptyLastBlock) + all.Bytes()) : taken;
}

struct GunzipStream::State {
    // Fewer than two sections leave InOrder without work, and PlainReader takes over at once.
    explicit State(std::string_view packed)
        : packed(packed), found(Sections(packed)),
          sections(found.size() > 1 ? found.size() : 0,
                   [this](std::size_t i, Section& unpacked) { UnpackSection(found[i], unpacked); }) {
        if (!sections.HasMore())
            plain.emplace(packed);
    }

    Result<std::size_t> Read(char* to, std::size_t room);
    Result<> NextSection();
    Result<> ReadPlainlyFromHere();

    const std::string_view packed;
    const std::vector<std::string_view> found;
    // Has to stand behind `found`: its threads read that list as soon as they start, and they are
    // joined before the list goes away.
    InOrder<Section> sections;
    // Points into the value that InOrder lent out, so it's valid until Next is called again.
    std::string_view text; // of the present one, as far as it hasn't been read
    bool isLast = false;   // of them
    std::uint64_t readOfAll = 0;
    Sum sum;
    std::optional<PlainReader> plain; // where sections can't be unpacked on their own
};

Result<std::size_t> GunzipStream::State::Read(char* to, std::size_t room) {
    std::size_t read = 0;
    while (read < room && !plain) {
        const std::size_t count = std::min(room - read, text.size());
        std::copy_n(text.data(), count, to + read);
        text.remove_prefix(count);
        read += count;
        readOfAll += count;
        if (!text.empty())
            break;
        if (isLast)
            return read;
        // The present text is used up here. This call may set `plain`, which ends the loop and
        // leaves the rest of the room to PlainReader.
        if (const Result<> next = NextSection(); !next)
            return Error(next.Why());
    }
    if (!plain)
        return read;
    const Result<std::size_t> rest = plain->Read(to + read, room - read);
    return rest ? read + *rest : rest;
}

Result<> GunzipStream::State::NextSection() {
    if (!sections.HasMore())
        return Damaged; // cut off
    const Section& section = sections.Next();
    if (!section.isWhole)
        return ReadPlainlyFromHere();
    text = section.bytes;
    sum.Append(section.sum);
    isLast = section.afterStream.has_value();
    // The trailer is compared as soon as the last section is fetched, before its bytes are handed
    // out.
    return isLast && !section.afterStream->starts_with(sum.Bytes()) ? Result<>(Damaged) : Result<>();
}

// Unpacks from the start once more and drops the `readOfAll` bytes that were already given out:
// 600 KiB go in steps of 256, 256 and 88.
Result<> GunzipStream::State::ReadPlainlyFromHere() {
    plain.emplace(packed);
    std::string skipped(256 * 1024, '\0');
    while (readOfAll > 0) {
        const std::size_t count = std::size_t(std::min<std::uint64_t>(readOfAll, skipped.size()));
        const Result<std::size_t> read = plain->Read(skipped.data(), count);
        if (!read || *read < count)
            return Damaged;
        readOfAll -= count;
    }
    return {};
}

// The work of the threads holds the address of State, so it lives on the heap, where moving the
// stream doesn't move it.
GunzipStream::GunzipStream(std::string_view bytes) : _state(std::make_unique<State>(bytes)) {}
GunzipStream::~GunzipStream() = default;
GunzipStream::GunzipStream(GunzipStream&&) noexcept = default;

Result<std::size_t> GunzipStream::Read(char* to, std::size_t room) { return _state->Read(to, room); }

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
        // Checked piece by piece, so a file that unpacks to far more than `most` is given up after
        // at most one piece too many.
        if (result.size() > most)
            return Error("The packed file grows too large");
        // A full piece can't tell whether more follows: 512 KiB take three reads, the last of
        // which gives 0.
        if (*read < Piece)
            return result;
    }
}

} // namespace Engine
