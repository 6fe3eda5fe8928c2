/*
 * Turns an MP4 file into pieces, each one an RGBA picture or a run of mono 16-bit samples, in the
 * order the codecs yield them. Open picks the tracks and must succeed before the rest is used;
 * Next pulls frames through Decode until one converts to a piece. GoTo seeks to a key frame and
 * sets _from, by which ToPicture and ToSound leave out what comes earlier. Both tracks share one
 * packet and one frame, so a frame must be converted before the next Decode.
 */
#include "engine/film/library/FilmLibrary.h"
#include "engine/film/library/Owned.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>
#include <string>

namespace Engine {

namespace {

Error Failure(const std::filesystem::path& file, int code) {
    return Error(file.filename().string() + " can't be played: " + ReasonOf(code));
}

class Decoder final : public FilmReader {
public:
    explicit Decoder(std::filesystem::path file) : _path(std::move(file)) {}

    Result<> Open();
    Result<std::optional<Piece>> Next() override;
    Result<> GoTo(double seconds) override;

private:
    struct Track {
        Owned<AVCodecContext> codec;
        const AVStream* stream = nullptr; // null where there is none
    };

    Result<> OpenTrack(Track& track, AVMediaType type);
    /// The next frame of either track. Null at the end.
    Result<const Track*> Decode();
    double TimeOf(const Track& track) const;
    std::optional<Piece> ToPicture(double time);
    std::optional<Piece> ToSound(double time);

    std::filesystem::path _path;
    Owned<AVFormatContext> _film;
    Track _pictures, _sound;
    Owned<SwsContext> _toColors;
    Owned<SwrContext> _toSamples;
    Owned<AVPacket> _packet{av_packet_alloc()};
    Owned<AVFrame> _frame{av_frame_alloc()};
    bool _isRead = false; // to the end of the file
    double _from = 0;     // earlier pieces are left out
};

Result<> Decoder::Open() {
    AVFormatContext* film = nullptr;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0); // a film may name other sources
    // The prefix keeps a colon in the path from being read as the end of a protocol's name.
    const int opened =
        avformat_open_input(&film, ("file:" + _path.string()).c_str(), av_find_input_format("mp4"), &options);
    av_dict_free(&options);
    _film.reset(film);
    if (opened < 0)
        return Failure(_path, opened);
    if (const int found = avformat_find_stream_info(film, nullptr); found < 0)
        return Failure(_path, found);
    if (const Result<> pictures = OpenTrack(_pictures, AVMEDIA_TYPE_VIDEO); !pictures)
        return pictures;
    // A failed OpenTrack may leave the stream set, so the whole track is emptied; the loops over
    // both tracks test for a null codec.
    if (!OpenTrack(_sound, AVMEDIA_TYPE_AUDIO))
        _sound = {}; // silent, then
    const AVStream& stream = *_pictures.stream;
    _rate = stream.avg_frame_rate.den > 0 ? av_q2d(stream.avg_frame_rate) : 0;
    const double seconds = stream.duration > 0 ? double(stream.duration) * av_q2d(stream.time_base) : 0;
    // A file that doesn't count its frames gets an estimate: 10 seconds at 25 a second make 250.
    _frames = stream.nb_frames > 0 ? stream.nb_frames : std::llround(seconds * _rate);
    return {};
}

Result<> Decoder::OpenTrack(Track& track, AVMediaType type) {
    const AVCodec* codec = nullptr;
    const int index = av_find_best_stream(_film.get(), type, -1, -1, &codec, 0);
    if (index < 0)
        return Failure(_path, index);
    track.stream = _film->streams[index];
    track.codec.reset(avcodec_alloc_context3(codec));
    track.codec->thread_count = 2;
    track.codec->pkt_timebase = track.stream->time_base;
    int opened = avcodec_parameters_to_context(track.codec.get(), track.stream->codecpar);
    if (opened >= 0)
        opened = avcodec_open2(track.codec.get(), codec, nullptr);
    return opened < 0 ? Failure(_path, opened) : Result<>();
}

Result<const Decoder::Track*> Decoder::Decode() {
    while (true) {
        // Codecs hold frames back, so both are asked for a finished one before another packet is
        // read. The end is reached once the file is read and no codec answers EAGAIN, its call for
        // more input.
        bool hasEnded = _isRead;
        for (const Track* track : {&_pictures, &_sound}) {
            if (!track->codec)
                continue;
            const int received = avcodec_receive_frame(track->codec.get(), _frame.get());
            if (received >= 0)
                return track;
            hasEnded &= received != AVERROR(EAGAIN);
        }
        if (hasEnded)
            return nullptr;
        const int read = av_read_frame(_film.get(), _packet.get());
        if (read < 0 && read != AVERROR_EOF)
            return Failure(_path, read);
        _isRead = read < 0;
        for (const Track* track : {&_pictures, &_sound}) {
            // At the end of the file, null makes a codec give out the frames it still holds.
            if (track->codec && (_isRead || track->stream->index == _packet->stream_index))
                avcodec_send_packet(track->codec.get(), _isRead ? nullptr : _packet.get());
        }
        av_packet_unref(_packet.get());
    }
}

double Decoder::TimeOf(const Track& track) const {
    // Counts from the track's own start: with a time base of 1/12800, a start of 1024 and a stamp
    // of 7424, 6400 ticks make 0.5 seconds.
    const std::int64_t begin = track.stream->start_time == AV_NOPTS_VALUE ? 0 : track.stream->start_time;
    const std::int64_t time = _frame->best_effort_timestamp;
    return time == AV_NOPTS_VALUE ? 0 : double(time - begin) * av_q2d(track.stream->time_base);
}

Result<std::optional<FilmReader::Piece>> Decoder::Next() {
    while (true) {
        const Result<const Track*> decoded = Decode();
        if (!decoded)
            return Error(decoded.Why());
        if (!*decoded)
            return std::optional<Piece>();
        const bool isPicture = *decoded == &_pictures;
        const double time = TimeOf(**decoded);
        if (std::optional<Piece> piece = isPicture ? ToPicture(time) : ToSound(time))
            return piece;
    }
}

std::optional<FilmReader::Piece> Decoder::ToPicture(double time) {
    constexpr double Rounding = 1e-4;
    // Drops a picture that is over by _from: at 25 a second and _from 0.5, the one at 0.44 ends at
    // 0.48 and goes; the one at 0.48 is still showing and stays.
    if (time + (_rate > 0 ? 1 / _rate : 0) < _from + Rounding)
        return std::nullopt;
    constexpr int LongestSide = 4096; // of a texture
    // Shrinks only, both sides alike: 8192 by 4320 becomes 4096 by 2160.
    const double scale = std::min(1.0, double(LongestSide) / std::max(_frame->width, _frame->height));
    Piece piece{.time = time};
    Picture& picture = piece.picture;
    picture.width = std::max(1, int(_frame->width * scale));
    picture.height = std::max(1, int(_frame->height * scale));
    // The call returns the old context or frees it for a new one, so ownership is given up first
    // and taken back after.
    _toColors.reset(sws_getCachedContext(
        _toColors.release(), _frame->width, _frame->height, AVPixelFormat(_frame->format), picture.width,
        picture.height, AV_PIX_FMT_RGBA, SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr, nullptr));
    if (!_toColors)
        return std::nullopt;
    constexpr int One = 1 << 16;
    // From 720 rows on, a film that doesn't name its colours is taken for HD, hence BT.709; the
    // wrong table would shift its hues.
    const bool isLarge = _frame->colorspace == AVCOL_SPC_UNSPECIFIED && _frame->height >= 720;
    const int* colors = sws_getCoefficients(isLarge ? AVCOL_SPC_BT709 : int(_frame->colorspace));
    sws_setColorspaceDetails(_toColors.get(), colors, _frame->color_range == AVCOL_RANGE_JPEG, colors, 1, 0,
                             One, One);
    picture.pixels.resize(std::size_t(picture.width) * picture.height * 4);
    std::uint8_t* pixels = picture.pixels.data();
    const int rowLength = picture.width * 4;
    sws_scale(_toColors.get(), _frame->data, _frame->linesize, 0, _frame->height, &pixels, &rowLength);
    return piece;
}

std::optional<FilmReader::Piece> Decoder::ToSound(double time) {
    // Made from the first frame and kept, because resampling carries samples over from one frame
    // to the next.
    if (!_toSamples) {
        AVChannelLayout one = AV_CHANNEL_LAYOUT_MONO;
        SwrContext* made = nullptr;
        swr_alloc_set_opts2(&made, &one, AV_SAMPLE_FMT_S16, SoundRate, &_frame->ch_layout,
                            AVSampleFormat(_frame->format), _frame->sample_rate, 0, nullptr);
        _toSamples.reset(made);
        if (!made || swr_init(made) < 0)
            return std::nullopt;
    }
    Piece piece{.time = time};
    // An upper bound; the count that swr_convert returns cuts it down.
    piece.sound.resize(std::size_t(std::max(0, swr_get_out_samples(_toSamples.get(), _frame->nb_samples))));
    auto* samples = reinterpret_cast<std::uint8_t*>(piece.sound.data());
    const int count =
        swr_convert(_toSamples.get(), &samples, int(piece.sound.size()),
                    const_cast<const std::uint8_t**>(_frame->extended_data), _frame->nb_samples);
    piece.sound.resize(std::size_t(std::max(0, count)));
    // A run that straddles _from loses its beginning: at 0.98 with _from 1, the first 0.02 seconds
    // go. One wholly before it ends up empty and gives null.
    const auto early = std::ptrdiff_t(std::max(0.0, (_from - time) * SoundRate));
    piece.sound.erase(piece.sound.begin(),
                      piece.sound.begin() + std::min(early, std::ptrdiff_t(piece.sound.size())));
    piece.time = std::max(time, _from);
    return piece.sound.empty() ? std::nullopt : std::optional(std::move(piece));
}

Result<> Decoder::GoTo(double seconds) {
    const double last = _rate > 0 ? double(_frames - 1) / _rate : 0;
    // At most the start of the last picture, 3.96 for 100 at 25 a second, so that a jump beyond
    // the end still finds one.
    _from = std::clamp(seconds, 0.0, std::max(0.0, last));
    const AVStream& stream = *_pictures.stream;
    const std::int64_t begin = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
    // Backward, as decoding has to begin at a key frame, on which the pictures behind it depend.
    const int found =
        av_seek_frame(_film.get(), stream.index, begin + std::llround(_from / av_q2d(stream.time_base)),
                      AVSEEK_FLAG_BACKWARD);
    if (found < 0)
        return Failure(_path, found);
    // Without this the codecs could still give out frames from the old place, and a drained one
    // would take no more packets.
    for (const Track* track : {&_pictures, &_sound}) {
        if (track->codec)
            avcodec_flush_buffers(track->codec.get());
    }
    _isRead = false;
    return {};
}

} // namespace

Result<std::unique_ptr<FilmReader>> OpenFilm(const std::filesystem::path& file) {
    // Holds for the whole process; failures reach the caller as an Error.
    av_log_set_level(AV_LOG_QUIET);
    auto decoder = std::make_unique<Decoder>(file);
    if (const Result<> opened = decoder->Open(); !opened)
        return Error(opened.Why());
    return std::unique_ptr<FilmReader>(std::move(decoder));
}

} // namespace Engine
