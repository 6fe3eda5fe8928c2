#pragma once

#include "engine/files/Files.h"
#include "engine/film/FilmWriter.h"
#include "engine/film/Sound.h"

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace Engine {

class Tasks;

/// A film of pictures that come at any time. Beside the frame loop they become a steady stream, in which each
/// is seen until the next one, with the sound that is played meanwhile. The file appears when it is whole, or
/// ends where it couldn't go on.
class FilmRecording : public std::enable_shared_from_this<FilmRecording>, public SoundListener {
public:
    using Ended = std::function<void(const Result<>&)>;

    /// `begin` is the time with which it starts. From now on, the file's place is taken.
    FilmRecording(Tasks& tasks, std::filesystem::path file, const FilmFormat& format, double begin);

    const std::filesystem::path& File() const { return _path; }
    /// Rows from the top, as large as the film.
    void Add(const std::uint8_t* pixels, double time);
    /// What was seen last is seen until now.
    void GoOn(double time);
    /// `ended` comes on the main thread, in a later frame. When the program ends before, the film still
    /// becomes whole; when it is killed, `FinishFilms` does the rest.
    void End(double time, Ended ended);
    /// Then there is no use in going on.
    bool HasFailed() const;

    void OnPlayed(const void* source, const Sound& sound) override;
    void OnStopped(const void* source) override;

private:
    struct Step {
        double time = 0;
        Picture picture; // if there is a new one
        Ended ended;     // with the last one
    };
    struct Heard {
        const void* source;
        std::int64_t begin; // in samples of the film
        std::vector<std::int16_t> samples;
    };

    void Push(Step step);
    // Beside the frame loop, by one thread at a time.
    void Work();
    Result<> Take(Step& step);
    Result<> Begin();
    Result<> WriteUntil(double time);
    Result<> Finish();
    /// After a failure, what came before it.
    void KeepBeginning();
    std::vector<std::int16_t> Mix(std::int64_t begin, std::int64_t end);

    Tasks& _tasks;
    const std::filesystem::path _path;
    const FilmFormat _format;
    const double _begin;

    mutable std::mutex _mutex;
    std::deque<Step> _waiting;
    std::vector<Picture> _spare; // their memory serves the next ones
    std::vector<Heard> _sounds;
    double _now;
    bool _isWorking = false;
    Result<> _result;

    // Of whoever works.
    std::unique_ptr<FileReplacement> _file;
    std::unique_ptr<FilmWriter> _film;
    Picture _seen;
    std::int64_t _pictures = 0, _samples = 0; // in the film so far
};

/// What has become of films whose programs were killed while they recorded. Those without a picture are gone.
struct LeftFilms {
    std::vector<std::filesystem::path> whole, empty;
};
/// Takes a while. Films that are still being recorded stay as they are, whichever program does it.
LeftFilms FinishFilms(const std::filesystem::path& folder);

} // namespace Engine
