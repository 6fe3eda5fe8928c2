/*
 * Shows a film on the frame loop's clock while a background task decodes ahead. The setters hand a
 * target time to Film, whose task opens the file, seeks, plays sound as it is decoded and queues
 * up to eight pictures. OnUpdate takes the due one from that queue and writes it into the texture.
 * A mutex guards the queue and the state that both sides share. Until SetSource has given it a
 * film, Play and SetTime do nothing.
 */
#include "engine/film/VideoPlayer.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Tasks.h"
#include "engine/film/FilmReader.h"
#include "engine/film/Sound.h"

#include <deque>
#include <mutex>
#include <optional>

namespace Engine {

/// Reads ahead beside the frame loop, and lets the sound be heard.
class VideoPlayer::Film : public std::enable_shared_from_this<Film> {
public:
    enum class Heard { No, Yes };

    Film(std::filesystem::path file, PlayedSound::Device device) : _file(std::move(file)), _device(device) {}

    // A newer target replaces one not yet taken up, so quick jumps can share one seek. Queued
    // pictures belong to the old place and go; a piece being read meanwhile is dropped by Work,
    // which sees the new target.
    void GoTo(double seconds, Heard heard) {
        const std::lock_guard lock(_mutex);
        _target = {seconds, heard};
        _pictures.clear();
        _hasEnded = false;
        Wake();
    }
    // Only asks: the task lets go of reader and sound, as closing a device here would hold up the
    // frame loop.
    void Close() {
        const std::lock_guard lock(_mutex);
        _isClosed = true;
        Wake();
    }

    struct State {
        std::optional<Engine::Picture> picture; // the latest that is due
        bool isBehind = false;                  // the next one hasn't been read yet
        bool hasEnded = false;
        std::int64_t frameCount = 0;
        double frameRate = 0;
        std::string failure;
    };
    /// Whatever comes first counts as due when it is awaited.
    State At(double time, bool isAwaited) {
        constexpr double Rounding = 1e-3;
        const std::lock_guard lock(_mutex);
        State state{.frameCount = _frameCount, .frameRate = _frameRate, .failure = _failure};
        // Of several due pictures the last wins: at time 0.5 with pictures at 0.467, 0.5 and
        // 0.533, two are popped and the second is returned. When awaited, the first is taken even
        // if it lies later; then the flag falls, so the rest must be due.
        while (!_pictures.empty() && (_pictures.front().time <= time + Rounding || isAwaited)) {
            state.picture = std::move(_pictures.front().picture);
            _pictures.pop_front();
            isAwaited = false;
        }
        state.hasEnded = _hasEnded && _pictures.empty();
        state.isBehind = !_hasEnded && _pictures.empty();
        Wake();
        return state;
    }

private:
    static constexpr std::size_t Ahead = 8; // pictures

    // After closing, work remains until reader and sound are gone. A failure ends the reading for
    // good, even for new targets.
    bool HasWork() const {
        return _isClosed ? _reader || _sound
                         : _failure.empty() && (_target || (!_hasEnded && _pictures.size() < Ahead));
    }
    // Needs the lock. At most one task runs for a film, and the pointer it holds keeps the film
    // alive after the player has dropped it.
    void Wake() {
        if (HasWork() && !std::exchange(_isWorking, true))
            Runtime::Current().Tasks().Run([self = shared_from_this()] { self->Work(); }, {});
    }

    void Work() {
        std::unique_lock lock(_mutex);
        while (HasWork()) {
            const std::optional<Target> target = std::exchange(_target, std::nullopt);
            const bool isClosed = _isClosed;
            lock.unlock();
            Result<std::optional<FilmReader::Piece>> piece(std::nullopt);
            if (isClosed) {
                _sound = nullptr;
                _reader = nullptr;
            } else {
                piece = Read(target);
            }
            lock.lock();
            if (!piece)
                _failure = piece.Why();
            else if (!_target && !_isClosed)
                Take(std::move(*piece));
        }
        // Cleared under the same lock as the last HasWork, so no Wake can fall between and be
        // lost.
        _isWorking = false;
    }
    void Take(std::optional<FilmReader::Piece> piece) {
        _hasEnded = !piece;
        // A piece of sound alone has no width; Read has dealt with it already.
        if (piece && piece->picture.width > 0)
            _pictures.push_back(std::move(*piece));
        _frameCount = _reader->FrameCount();
        _frameRate = _reader->FrameRate();
    }

    struct Target {
        double seconds;
        Heard heard;
    };
    Result<std::optional<FilmReader::Piece>> Read(const std::optional<Target>& target) {
        if (!_reader) {
            Result<std::unique_ptr<FilmReader>> opened = FilmReader::Open(_file);
            if (!opened)
                return Error(opened.Why());
            _reader = std::move(*opened);
        }
        if (target) {
            // What the device still holds belongs to the old place, so the next sound opens a new
            // one.
            _sound = nullptr;
            _heard = target->heard;
            if (const Result<> there = _reader->GoTo(target->seconds); !there)
                return Error(there.Why());
        }
        Result<std::optional<FilmReader::Piece>> piece = _reader->Next();
        if (piece && *piece && !(*piece)->sound.empty() && _heard == Heard::Yes)
            Play(std::move((*piece)->sound));
        return piece;
    }
    /// A device without speakers shows the film in silence.
    void Play(std::vector<std::int16_t> samples) {
        if (_sound)
            return _sound->Add(samples);
        const Result<std::shared_ptr<PlayedSound>> sound =
            PlayedSound::Play({std::move(samples), FilmReader::SoundRate}, _device);
        if (sound)
            _sound = *sound;
        else
            _heard = Heard::No;
    }

    const std::filesystem::path _file;
    const PlayedSound::Device _device;

    std::mutex _mutex;
    std::deque<FilmReader::Piece> _pictures;
    std::optional<Target> _target;
    bool _isWorking = false, _isClosed = false, _hasEnded = false;
    std::int64_t _frameCount = 0;
    double _frameRate = 0;
    std::string _failure;

    // Of whoever works.
    std::unique_ptr<FilmReader> _reader;
    std::shared_ptr<PlayedSound> _sound;
    Heard _heard = Heard::No;
};

void VideoPlayer::SetSource(const std::filesystem::path& file) {
    if (_film)
        _film->Close();
    _source = file;
    _film = nullptr;
    _time = _frameRate = 0;
    _frameCount = 0;
    _isPlaying = _isPrepared = _isAwaited = false;
    if (file.empty())
        return;
    const bool isHeadless = Runtime::Current().Options().headless;
    _film =
        std::make_shared<Film>(file, isHeadless ? PlayedSound::Device::None : PlayedSound::Device::Speakers);
    SetTime(0);
}

void VideoPlayer::SetTime(double seconds) {
    if (!_film)
        return;
    _time = seconds;
    _isAwaited = true;
    _film->GoTo(seconds, _isPlaying ? Film::Heard::Yes : Film::Heard::No);
    ResumeUpdates();
}

void VideoPlayer::Play() {
    if (!_film || std::exchange(_isPlaying, true))
        return;
    // Half a picture before the end counts as the end: of 100 pictures at 25 a second, from 3.98
    // seconds on.
    const bool isAtEnd = _frameCount > 0 && _time * _frameRate >= double(_frameCount) - 0.5;
    SetTime(isAtEnd ? 0 : _time); // its sound begins there
}

void VideoPlayer::Pause() {
    // The jump to the present time is what silences the device.
    if (std::exchange(_isPlaying, false))
        SetTime(_time);
}

void VideoPlayer::Stop() {
    _isPlaying = false;
    SetTime(0);
}

void VideoPlayer::OnDisabled() { Pause(); }

void VideoPlayer::OnDestroyed() { SetSource({}); }

void VideoPlayer::OnUpdate(float seconds) {
    if (!_film)
        return Component::OnUpdate(seconds);
    // The clock stands while the picture of a jump is awaited.
    if (_isPlaying && !_isAwaited)
        _time += double(seconds);
    const Film::State state = _film->At(_time, _isAwaited);
    if (!state.failure.empty()) {
        // The film goes first, so that a listener can set another source at once; the text lives
        // on in the local state.
        SetSource({});
        return OnFailed(state.failure);
    }
    _frameCount = state.frameCount;
    _frameRate = state.frameRate;
    if (state.picture) {
        _isAwaited = false;
        Show(*state.picture);
    } else if (_isPlaying && !_isAwaited && state.isBehind) {
        _time -= double(seconds); // a device that is too slow leaves nothing out
    }
    // Once for a source, and after Show, so that listeners find texture, count and rate in place.
    if (state.picture && !std::exchange(_isPrepared, true))
        OnPrepared();
    // The last picture keeps its full time: of 100 at 25 a second, it is due at 3.96 and the end
    // comes at 4.
    if (_isPlaying && state.hasEnded && _time * _frameRate >= double(_frameCount))
        ReachEnd();
}

void VideoPlayer::ReachEnd() {
    if (_isLooping)
        SetTime(0);
    else
        _isPlaying = false;
    OnEnded();
}

void VideoPlayer::Show(const Engine::Picture& picture) {
    // The event comes before the pixels are written. A picture of the same size reuses the
    // texture, without an event.
    if (!_picture || _picture->Width() != picture.width || _picture->Height() != picture.height) {
        _picture = std::make_shared<Texture>(picture.width, picture.height, Texture::Format::Color);
        OnPictureChanged(_picture);
    }
    _picture->Write(0, 0, picture.width, picture.height, picture.pixels.data());
    Scene().MarkVisibleChange();
}

} // namespace Engine
