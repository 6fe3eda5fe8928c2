/*
 * Turns RGBA pictures and 16-bit mono sound into an MP4 film with FFmpeg, H.264 for the pictures
 * and AAC for the sound. BeginFilm sets up an encoder through Open, which adds both tracks before
 * it writes the header; pictures and sound then pass through a frame of their own into Encode,
 * which hands the finished packets to the muxer. The muxer's bytes go through a buffer to Write,
 * and from there to the caller's storage. A failure of the storage is remembered and reported by
 * Check. Finish drains both codecs, so nothing can be added after it.
 */
#include "engine/film/library/FilmLibrary.h"
#include "engine/film/library/Owned.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <string>
#include <thread>
#include <vector>

namespace Engine {

namespace {

Error Failure(const char* what, int code) {
    return Error(std::string("The film can't be written: ") + what + ": " + ReasonOf(code));
}

class Encoder final : public FilmWriter {
public:
    explicit Encoder(Storage storage) : _storage(std::move(storage)) {}

    Result<> Open(const FilmFormat& format);
    Result<> Add(const Picture& picture, int times) override;
    Result<> AddSound(std::span<const std::int16_t> samples) override;
    Result<> Finish() override;

private:
    struct Track {
        Owned<AVCodecContext> codec;
        Owned<AVFrame> frame;
        AVStream* stream = nullptr; // the file's own
    };

    static int Write(void* self, std::uint8_t* bytes, int count);
    static std::int64_t Seek(void* self, std::int64_t place, int whence);

    Result<> OpenFile();
    Result<> OpenPictures(const FilmFormat& format);
    Result<> OpenSound();
    Result<> OpenTrack(Track& track);
    /// Null for the track's end.
    Result<> Encode(Track& track, const AVFrame* frame);
    /// The storage's own reason comes first.
    Result<> Check(const char* what, int code) const;

    Storage _storage;
    std::int64_t _place = 0, _end = 0; // in the file
    // Once set it stays, so that later checks fail with it too.
    std::string _storageFailure;
    // Stands before `_film`, whose `pb` points here, so that it is destroyed after it.
    Owned<AVIOContext> _file;
    Owned<AVFormatContext> _film;
    Track _pictures, _sound;
    Owned<SwsContext> _toVideo;
    // Used again for each packet: av_interleaved_write_frame takes the contents and leaves it
    // blank.
    Owned<AVPacket> _packet{av_packet_alloc()};
    int _samples = 0; // that wait in the sound's frame
};

int Encoder::Write(void* self, std::uint8_t* bytes, int count) {
    auto& encoder = *static_cast<Encoder*>(self);
    const Result<> written =
        encoder._storage(encoder._place, {reinterpret_cast<const char*>(bytes), std::size_t(count)});
    // The library gets only a code back, so the storage's own words are kept for Check.
    if (!written) {
        encoder._storageFailure = written.Why();
        return AVERROR(EIO);
    }
    encoder._place += count;
    // Writing over an earlier part leaves the end alone: 8 bytes at 100 in a file of 5000 keep it
    // at 5000.
    encoder._end = std::max(encoder._end, encoder._place);
    return count;
}

std::int64_t Encoder::Seek(void* self, std::int64_t place, int whence) {
    auto& encoder = *static_cast<Encoder*>(self);
    // AVSEEK_FORCE is a flag that may come along with the rest. AVSEEK_SIZE asks for the length
    // and moves nothing.
    switch (whence & ~AVSEEK_FORCE) {
    case AVSEEK_SIZE:
        return encoder._end;
    case SEEK_SET:
        return encoder._place = place;
    case SEEK_CUR:
        return encoder._place += place;
    case SEEK_END:
        return encoder._place = encoder._end + place;
    default:
        return AVERROR(EINVAL);
    }
}

Result<> Encoder::Check(const char* what, int code) const {
    // Bytes are buffered, so a write can fail during a call that itself returns success.
    if (!_storageFailure.empty())
        return Error(_storageFailure);
    return code < 0 ? Failure(what, code) : Result<>();
}

Result<> Encoder::Open(const FilmFormat& format) {
    Result<> opened = OpenFile();
    if (opened)
        opened = OpenPictures(format);
    if (opened)
        opened = OpenSound();
    if (!opened)
        return opened;
    // Pieces that each tell what they hold, so that a film which nobody ends can be read up to the last one.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "movflags", "delay_moov+default_base_moof+skip_trailer", 0);
    av_dict_set(&options, "frag_duration", "500000", 0); // in microseconds
    av_dict_set(&options, "brand", "isom", 0);           // as it is in the end
    _film->flush_packets = 1;
    // Takes the options it knows out of the dictionary and leaves the rest, which still has to be
    // freed. It may also change the time bases of the streams.
    const int begun = avformat_write_header(_film.get(), &options);
    av_dict_free(&options);
    return Check("its beginning", begun);
}

Result<> Encoder::OpenFile() {
    constexpr int Buffered = 1 << 16;
    AVFormatContext* film = nullptr;
    const int made = avformat_alloc_output_context2(&film, nullptr, "mp4", nullptr);
    _film.reset(film);
    auto* buffer = static_cast<std::uint8_t*>(av_malloc(Buffered));
    if (made < 0 || !buffer)
        return Failure("its file", made);
    // The buffer belongs to the context from here on. The callbacks get `this`, so the encoder
    // must stay where it is in memory.
    _file.reset(avio_alloc_context(buffer, Buffered, 1, this, nullptr, Write, Seek));
    _film->pb = _file.get();
    return {};
}

Result<> Encoder::OpenPictures(const FilmFormat& format) {
    const AVCodec* codec = avcodec_find_encoder_by_name("libx264");
    if (!codec)
        return Error("This device has nothing that writes films.");
    _pictures.codec.reset(avcodec_alloc_context3(codec));
    AVCodecContext& pictures = *_pictures.codec;
    pictures.width = format.width;
    pictures.height = format.height;
    pictures.pix_fmt = AV_PIX_FMT_YUV420P;
    // Time is counted in pictures: at a rate of 30, picture 45 comes at 1.5 seconds.
    pictures.time_base = {1, format.rate};
    pictures.framerate = {format.rate, 1};
    pictures.gop_size = format.rate; // so a second is the longest way to any picture
    pictures.max_b_frames = 0;
    pictures.color_range = AVCOL_RANGE_MPEG;
    pictures.colorspace = AVCOL_SPC_BT709;
    pictures.color_primaries = AVCOL_PRI_BT709;
    pictures.color_trc = AVCOL_TRC_BT709;
    // The rest of the processor belongs to whoever is being filmed.
    pictures.thread_count = std::clamp(int(std::thread::hardware_concurrency()) / 4, 1, 4);
    av_opt_set(pictures.priv_data, "preset", "superfast", 0);
    av_opt_set(pictures.priv_data, "crf", "20", 0);

    AVFrame& frame = *(_pictures.frame = Owned<AVFrame>(av_frame_alloc()));
    frame.format = pictures.pix_fmt;
    frame.width = format.width;
    frame.height = format.height;
    if (const int made = av_frame_get_buffer(&frame, 0); made < 0)
        return Failure("its pictures", made);
    frame.pts = 0;
    _toVideo.reset(sws_getContext(format.width, format.height, AV_PIX_FMT_RGBA, format.width, format.height,
                                  AV_PIX_FMT_YUV420P, SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr,
                                  nullptr));
    if (!_toVideo)
        return Error("A film can't have pictures of this size.");
    constexpr int Full = 1, Usual = 0, One = 1 << 16;
    const int* colors = sws_getCoefficients(SWS_CS_ITU709);
    // RGBA uses all of 0 to 255, the film the narrower video range that `color_range` announces.
    // One is 1.0 in 16.16 fixed point, for contrast and saturation.
    sws_setColorspaceDetails(_toVideo.get(), colors, Full, colors, Usual, 0, One, One);
    return OpenTrack(_pictures);
}

Result<> Encoder::OpenSound() {
    const AVCodec* codec = avcodec_find_encoder(AV_CODEC_ID_AAC);
    if (!codec)
        return Error("This device has nothing that writes a film's sound.");
    _sound.codec.reset(avcodec_alloc_context3(codec));
    AVCodecContext& sound = *_sound.codec;
    sound.sample_fmt = AV_SAMPLE_FMT_FLTP;
    sound.sample_rate = SoundRate;
    sound.ch_layout = AV_CHANNEL_LAYOUT_MONO;
    sound.bit_rate = 96000;
    sound.time_base = {1, SoundRate};
    // Must come before the frame is made, since the codec sets `frame_size` only when it is
    // opened.
    if (const Result<> opened = OpenTrack(_sound); !opened)
        return opened;
    AVFrame& frame = *(_sound.frame = Owned<AVFrame>(av_frame_alloc()));
    frame.format = sound.sample_fmt;
    frame.sample_rate = SoundRate;
    frame.ch_layout = sound.ch_layout;
    frame.nb_samples = sound.frame_size;
    frame.pts = 0;
    const int made = av_frame_get_buffer(&frame, 0);
    return made < 0 ? Failure("its sound", made) : Result<>();
}

Result<> Encoder::OpenTrack(Track& track) {
    AVCodecContext& codec = *track.codec;
    codec.flags |= AV_CODEC_FLAG_GLOBAL_HEADER; // MP4 has it in one place
    if (const int opened = avcodec_open2(&codec, nullptr, nullptr); opened < 0)
        return Failure(codec.codec->long_name, opened);
    track.stream = avformat_new_stream(_film.get(), nullptr);
    track.stream->time_base = codec.time_base;
    track.stream->avg_frame_rate = codec.framerate;
    // Copied after opening, which is when the codec has made its global header.
    return Check("its tracks", avcodec_parameters_from_context(track.stream->codecpar, &codec));
}

Result<> Encoder::Encode(Track& track, const AVFrame* frame) {
    int code = avcodec_send_frame(track.codec.get(), frame);
    // One frame may give no packet or several. EAGAIN says that the codec wants more input first,
    // EOF that it is drained; both are a normal end.
    while (code >= 0) {
        code = avcodec_receive_packet(track.codec.get(), _packet.get());
        if (code == AVERROR(EAGAIN) || code == AVERROR_EOF)
            return {};
        if (code < 0)
            break;
        if (&track == &_pictures)
            _packet->duration = 1; // or the last one has none
        _packet->stream_index = track.stream->index;
        // Codec and stream may count time differently: from 1/30 to 1/15360, picture 45 goes to
        // 23040 and its duration from 1 to 512.
        av_packet_rescale_ts(_packet.get(), track.codec->time_base, track.stream->time_base);
        code = av_interleaved_write_frame(_film.get(), _packet.get());
    }
    return Check("a part of it", code);
}

// Converts the picture once and encodes it at successive times: with `times` at 3 and the frame at
// 10, it is shown at 10, 11 and 12. With 0 nothing is added.
Result<> Encoder::Add(const Picture& picture, int times) {
    AVFrame& frame = *_pictures.frame;
    Require(picture.width >= frame.width && picture.height >= frame.height, "A picture fills the film");
    // The codec may still refer to the buffer of the last picture; the frame then gets a new one
    // instead of overwriting it.
    if (const int own = av_frame_make_writable(&frame); own < 0)
        return Failure("a picture", own);
    const std::uint8_t* pixels = picture.pixels.data();
    const int rowLength = picture.width * 4;
    // A larger picture is cropped, not scaled: only the first rows are read, and `rowLength` steps
    // over what lies beyond the film's width.
    sws_scale(_toVideo.get(), &pixels, &rowLength, 0, frame.height, frame.data, frame.linesize);
    Result<> added;
    for (; times > 0 && added; --times) {
        added = Encode(_pictures, &frame);
        ++frame.pts;
    }
    return added;
}

Result<> Encoder::AddSound(std::span<const std::int16_t> samples) {
    AVFrame& frame = *_sound.frame;
    for (const std::int16_t sample : samples) {
        // The codec can hold the buffer only after a whole frame was sent, so asking at the first
        // sample is enough.
        if (_samples == 0) {
            if (const int own = av_frame_make_writable(&frame); own < 0)
                return Failure("its sound", own);
        }
        // -32768 becomes -1 and 16384 becomes 0.5.
        reinterpret_cast<float*>(frame.data[0])[_samples++] = float(sample) / 32768;
        if (_samples < frame.nb_samples)
            continue;
        if (const Result<> added = Encode(_sound, &frame); !added)
            return added;
        // Moves on by the samples just sent and empties the frame. With 1024 to a frame, 1500
        // samples send one frame and leave 476 waiting.
        frame.pts += std::exchange(_samples, 0);
    }
    return {};
}

Result<> Encoder::Finish() {
    if (_samples > 0) {
        // Only the last frame may be shorter than the codec's frame size.
        _sound.frame->nb_samples = _samples;
        if (const Result<> added = Encode(_sound, _sound.frame.get()); !added)
            return added;
    }
    for (Track* track : {&_pictures, &_sound}) {
        if (const Result<> ended = Encode(*track, nullptr); !ended)
            return ended;
    }
    const int ended = av_write_trailer(_film.get());
    // The last bytes may still be in the buffer. Flushing returns nothing, so its failure shows
    // only in the Check that follows.
    avio_flush(_file.get());
    return Check("its end", ended);
}

} // namespace

Result<std::unique_ptr<FilmWriter>> BeginFilm(const FilmFormat& format, FilmWriter::Storage storage) {
    av_log_set_level(AV_LOG_QUIET); // what goes wrong is returned
    auto encoder = std::make_unique<Encoder>(std::move(storage));
    if (const Result<> opened = encoder->Open(format); !opened)
        return Error(opened.Why());
    return std::unique_ptr<FilmWriter>(std::move(encoder));
}

} // namespace Engine
