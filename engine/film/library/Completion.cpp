#include "engine/film/library/FilmLibrary.h"
#include "engine/film/library/Owned.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/intreadwrite.h>
}

#include <algorithm>
#include <array>
#include <fstream>
#include <string>

namespace Engine {

namespace {

constexpr int HeaderSize = 8, LongHeaderSize = 16; // of a box: its length and its name
using Header = std::array<std::uint8_t, LongHeaderSize>;

std::string_view BytesOf(const Header& header, int count) {
    return {reinterpret_cast<const char*>(header.data()), std::size_t(count)};
}

/// The index that makes one film of all pieces, for players that know no pieces. It goes behind the last
/// sample, over whatever a program left there when it was killed, and all before becomes plain data.
///
/// The library writes it, as if it copied the film to where it lies already: only what comes behind the
/// samples reaches the file.
class Index {
public:
    Index(const std::filesystem::path& file, const FilmWriter::Storage& storage, std::int64_t length)
        : _path(file), _storage(storage), _length(length) {}

    /// Leaves out what lies beyond `most`.
    Result<> Write(std::int64_t most);
    std::int64_t Pictures() const { return _pictures; }
    std::int64_t End() const { return _end; }
    /// Behind the samples, as far as that is known after a failure.
    std::int64_t Size() const { return _indexEnd - _end; }

private:
    static int Take(void* self, std::uint8_t* bytes, int count);
    static std::int64_t Seek(void* self, std::int64_t place, int whence);

    Result<bool> Open();
    Result<> Begin();
    Result<> AddSamples(std::int64_t most);
    Result<> Join();
    Result<> Check(int code) const;

    const std::filesystem::path& _path;
    const FilmWriter::Storage& _storage;
    const std::int64_t _length; // of the file as it was
    Owned<AVFormatContext> _pieces, _film;
    Owned<AVIOContext> _file;
    std::int64_t _place = 0;
    std::int64_t _end = 0, _indexEnd = 0;
    std::int64_t _pictures = 0;
    Result<> _stored;
    bool _isBehindSamples = false;
};

int Index::Take(void* self, std::uint8_t* bytes, int count) {
    auto& index = *static_cast<Index*>(self);
    if (index._isBehindSamples && index._place >= index._end) {
        index._indexEnd = std::max(index._indexEnd, index._place + count);
        if (index._stored) // otherwise only its size counts
            index._stored =
                index._storage(index._place, {reinterpret_cast<const char*>(bytes), std::size_t(count)});
    }
    index._place += count;
    return count;
}

std::int64_t Index::Seek(void* self, std::int64_t place, int whence) {
    auto& index = *static_cast<Index*>(self);
    if ((whence & ~AVSEEK_FORCE) != SEEK_SET)
        return AVERROR(EINVAL);
    return index._place = place;
}

Result<> Index::Check(int code) const {
    if (!_stored)
        return _stored;
    return code < 0 ? Error("The film can't be completed: " + ReasonOf(code)) : Result<>();
}

/// False when there is nothing to be seen in it yet.
Result<bool> Index::Open() {
    AVFormatContext* pieces = nullptr;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0); // a film may name other sources
    int code = avformat_open_input(&pieces, ("file:" + _path.string()).c_str(), av_find_input_format("mp4"),
                                   &options);
    av_dict_free(&options);
    _pieces.reset(pieces);
    if (code >= 0)
        code = avformat_find_stream_info(pieces, nullptr);
    if (code == AVERROR_INVALIDDATA || code == AVERROR_EOF)
        return false;
    if (const Result<> opened = Check(code); !opened)
        return Error(opened.Why());
    const int pictures = av_find_best_stream(pieces, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    return pictures >= 0 && pieces->streams[pictures]->codecpar->width > 0;
}

Result<> Index::Begin() {
    AVFormatContext* film = nullptr;
    int code = avformat_alloc_output_context2(&film, nullptr, "mp4", nullptr);
    _film.reset(film);
    constexpr int Buffered = 1 << 16;
    auto* buffer = static_cast<std::uint8_t*>(av_malloc(Buffered));
    if (code < 0 || !buffer)
        return Check(code < 0 ? code : AVERROR(ENOMEM));
    _file.reset(avio_alloc_context(buffer, Buffered, 1, this, nullptr, Take, Seek));
    film->pb = _file.get();
    for (unsigned i = 0; i < _pieces->nb_streams && code >= 0; ++i) {
        const AVStream& source = *_pieces->streams[i];
        AVStream* track = avformat_new_stream(film, nullptr);
        track->time_base = source.time_base;
        track->avg_frame_rate = source.avg_frame_rate;
        code = avcodec_parameters_copy(track->codecpar, source.codecpar);
    }
    return Check(code < 0 ? code : avformat_write_header(film, nullptr));
}

Result<> Index::AddSamples(std::int64_t most) {
    const Owned<AVPacket> packet(av_packet_alloc());
    int code = 0;
    while (code >= 0 && av_read_frame(_pieces.get(), packet.get()) >= 0) { // the last one may be broken
        const std::int64_t end = packet->pos + packet->size;
        if (packet->pos >= 0 && end <= most && (packet->flags & AV_PKT_FLAG_CORRUPT) == 0) {
            const AVStream &source = *_pieces->streams[packet->stream_index],
                           &track = *_film->streams[packet->stream_index];
            _pictures += source.codecpar->codec_type == AVMEDIA_TYPE_VIDEO ? 1 : 0;
            _end = std::max(_end, end);
            av_packet_rescale_ts(packet.get(), source.time_base, track.time_base);
            avio_seek(_file.get(), packet->pos, SEEK_SET); // the index says where it lies
            code = av_write_frame(_film.get(), packet.get());
        }
        av_packet_unref(packet.get());
    }
    return Check(code);
}

/// With this one write, the index counts.
Result<> Index::Join() {
    Header header{};
    std::ifstream file(_path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(header.data()), HeaderSize))
        return Error(_path.string() + " can't be read");
    const std::int64_t begin = AV_RB32(header.data()); // behind the box that says what kind of file it is
    AV_WB32(header.data(), 1);                         // its length follows the name
    std::copy_n("mdat", 4, header.data() + 4);
    AV_WB64(header.data() + HeaderSize, std::uint64_t(_end - begin));
    return _storage(begin, BytesOf(header, LongHeaderSize));
}

Result<> Index::Write(std::int64_t most) {
    const Result<bool> hasPieces = Open();
    if (!hasPieces)
        return Error(hasPieces.Why());
    if (!*hasPieces)
        return {};
    Result<> written = Begin();
    if (written)
        written = AddSamples(most);
    if (!written || _pictures == 0)
        return written;
    avio_seek(_file.get(), _end, SEEK_SET);
    _isBehindSamples = true;
    const int ended = av_write_trailer(_film.get());
    avio_flush(_file.get());
    written = Check(ended);
    if (written && _indexEnd < _length) { // what is left there is nothing
        Header rest{};
        AV_WB32(rest.data(), std::uint32_t(std::max<std::int64_t>(HeaderSize, _length - _indexEnd)));
        std::copy_n("free", 4, rest.data() + 4);
        written = _storage(_indexEnd, BytesOf(rest, HeaderSize));
    }
    return written ? Join() : written;
}

} // namespace

Result<std::int64_t> CompleteFilm(const std::filesystem::path& file, const FilmWriter::Storage& storage) {
    av_log_set_level(AV_LOG_QUIET); // what goes wrong is returned
    std::error_code missing;
    const auto length = std::int64_t(std::filesystem::file_size(file, missing));
    if (missing)
        return Error(file.string() + " can't be read: " + missing.message());
    Index index(file, storage, length);
    const Result<> written = index.Write(length);
    if (written)
        return index.Pictures();
    // On a full disk, the last moments give their room.
    Index shorter(file, storage, length);
    const std::int64_t room = index.Size() + HeaderSize;
    if (index.Size() <= 0 || index.End() <= room || !shorter.Write(std::min(index.End(), length - room)))
        return Error(written.Why());
    return shorter.Pictures();
}

} // namespace Engine
