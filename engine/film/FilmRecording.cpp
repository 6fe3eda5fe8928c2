/*
 * Turns pictures and sounds that arrive at irregular times into a film with a steady rate. Add,
 * GoOn and End queue steps with a time; one background task at a time takes them in Work, repeats
 * the last picture until the step's time and mixes the sound for the same stretch. The mutex
 * guards the queue, spare pictures, sounds, clock and result, while the file, the writer and the
 * counts belong to the working task and are used without it.
 */
#include "engine/film/FilmRecording.h"

#include "engine/Log.h"
#include "engine/Tasks.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>

namespace Engine {

namespace {

// The function refers to the file, so the file has to outlive the writer that gets it.
FilmWriter::Storage StorageIn(FileReplacement& file) {
    return [&file](std::int64_t place, std::string_view bytes) { return file.Write(place, bytes); };
}

/// None where no picture has been written.
Result<std::int64_t> Complete(FileReplacement& file) {
    Result<std::int64_t> pictures = FilmWriter::Complete(file.Meanwhile(), StorageIn(file));
    // With no pictures the file isn't moved into place, and the caller learns it from the zero.
    if (!pictures || *pictures == 0)
        return pictures;
    Result<> moved = file.Flush();
    if (moved)
        moved = file.MoveIntoPlace();
    return moved ? pictures : Error(moved.Why());
}

} // namespace

FilmRecording::FilmRecording(Tasks& tasks, std::filesystem::path file, const FilmFormat& format, double begin)
    : _tasks(tasks), _path(std::move(file)), _format(format), _begin(begin), _now(begin),
      _file(std::make_unique<FileReplacement>(_path, Readers::Everybody, Remains::Stay)) {}

void FilmRecording::Add(const std::uint8_t* pixels, double time) {
    Step step{.time = time};
    {
        const std::lock_guard lock(_mutex);
        if (!_spare.empty()) {
            step.picture = std::move(_spare.back());
            _spare.pop_back();
        }
    }
    step.picture.width = _format.width;
    step.picture.height = _format.height;
    step.picture.pixels.resize(std::size_t(_format.width) * _format.height * 4);
    std::memcpy(step.picture.pixels.data(), pixels, step.picture.pixels.size());
    Push(std::move(step));
}

void FilmRecording::GoOn(double time) { Push({.time = time}); }

void FilmRecording::End(double time, Ended ended) { Push({.time = time, .ended = std::move(ended)}); }

void FilmRecording::Push(Step step) {
    // A device that is too slow leaves some pictures out.
    constexpr std::size_t MostMemory = 1 << 26;
    // A picture of 1920 by 1080 has 8294400 bytes, so 8 may wait in 64 MB; very large ones still
    // get 2.
    const std::size_t mostWaiting =
        std::max<std::size_t>(2, MostMemory / (std::size_t(_format.width) * _format.height * 4));
    const std::lock_guard lock(_mutex);
    _now = std::max(_now, step.time);
    if (_waiting.size() >= mostWaiting && !step.ended) {
        // The newest waiting step is stretched to the new time and takes the new picture, if there
        // is one; the replaced picture's memory becomes a spare. A step with `ended` is queued
        // even when there is no room, or its callback would be lost.
        Step& last = _waiting.back();
        last.time = step.time;
        if (step.picture.width > 0)
            std::swap(last.picture, step.picture);
        if (step.picture.width > 0)
            _spare.push_back(std::move(step.picture));
        return;
    }
    _waiting.push_back(std::move(step));
    // One task empties the whole queue, so another is started only when none is working. Its
    // shared pointer keeps this alive until it's done.
    if (!std::exchange(_isWorking, true))
        _tasks.Run([self = shared_from_this()] { self->Work(); }, {}, Tasks::At::Must);
}

bool FilmRecording::HasFailed() const {
    const std::lock_guard lock(_mutex);
    return !_result;
}

void FilmRecording::OnPlayed(const void* source, const Sound& sound) {
    std::vector<std::int16_t> samples = ToRate(sound, FilmWriter::SoundRate).samples;
    const std::lock_guard lock(_mutex);
    // A sound begins no earlier than where the last one of its source ends, so pieces handed over
    // ahead of time follow one another instead of overlapping.
    std::int64_t begin = std::llround((_now - _begin) * FilmWriter::SoundRate);
    for (const Heard& heard : _sounds) {
        if (heard.source == source)
            begin = std::max(begin, heard.begin + std::int64_t(heard.samples.size()));
    }
    _sounds.push_back({source, begin, std::move(samples)});
}

void FilmRecording::OnStopped(const void* source) {
    const std::lock_guard lock(_mutex);
    const std::int64_t now = std::llround((_now - _begin) * FilmWriter::SoundRate);
    for (Heard& heard : _sounds) {
        // Forgetting the source keeps a later sound with the same address from being appended to
        // this one. Samples after now are cut: begun at 48000 and stopped at 60000, 12000 remain
        // at most.
        if (std::exchange(heard.source, heard.source == source ? nullptr : heard.source) == source)
            heard.samples.resize(
                std::min(heard.samples.size(), std::size_t(std::max<std::int64_t>(0, now - heard.begin))));
    }
}

void FilmRecording::Work() {
    std::unique_lock lock(_mutex);
    while (!_waiting.empty()) {
        Step step = std::move(_waiting.front());
        _waiting.pop_front();
        // After a failure the later steps skip Take, so that `ended` still gets the first error.
        Result<> result = _result;
        lock.unlock();
        if (result)
            result = Take(step);
        if (!result)
            KeepBeginning();
        if (!result || step.ended) { // what isn't in its place by now goes
            _film = nullptr;
            _file = nullptr;
        }
        if (step.ended)
            _tasks.Post([result, ended = std::move(step.ended)] { ended(result); });
        lock.lock();
        _result = result;
        if (step.picture.width > 0)
            _spare.push_back(std::move(step.picture));
    }
    _isWorking = false;
}

// Until the first picture comes, steps only pass. That one is put into _seen before writing, so it
// also fills the time since the beginning; each later one is swapped in after writing, because
// until its time the previous one was seen.
Result<> FilmRecording::Take(Step& step) {
    if (!_film && step.picture.width == 0)
        return step.ended ? Error("Nothing has been recorded.") : Result<>();
    if (!_film) {
        if (Result<> begun = Begin(); !begun)
            return begun;
        std::swap(_seen, step.picture);
    }
    Result<> written = WriteUntil(step.time);
    if (step.picture.width > 0)
        std::swap(_seen, step.picture);
    return written && step.ended ? Finish() : written;
}

Result<> FilmRecording::Begin() {
    Result<std::unique_ptr<FilmWriter>> film = FilmWriter::Begin(_format, StorageIn(*_file));
    if (!film)
        return Error(film.Why());
    _film = std::move(*film);
    return {};
}

Result<> FilmRecording::WriteUntil(double time) {
    // Counted from the beginning and not from the last step, so rounding errors don't add up. At
    // 30 a second, 0.5 seconds make 15 pictures; with 12 written, the seen one is added 3 times,
    // and the sound then reaches sample 24000.
    const std::int64_t pictures = std::llround((time - _begin) * _format.rate);
    if (pictures <= _pictures)
        return {};
    if (Result<> added = _film->Add(_seen, int(pictures - _pictures)); !added)
        return added;
    _pictures = pictures;
    const std::int64_t samples = pictures * FilmWriter::SoundRate / _format.rate;
    return _film->AddSound(Mix(std::exchange(_samples, samples), samples));
}

std::vector<std::int16_t> FilmRecording::Mix(std::int64_t begin, std::int64_t end) {
    std::vector<std::int16_t> mixed(std::size_t(end - begin));
    const std::lock_guard lock(_mutex);
    for (const Heard& heard : _sounds) {
        // What lies before `begin` is left out, as that stretch has been written.
        const std::int64_t from = std::max(begin, heard.begin),
                           to = std::min(end, heard.begin + std::int64_t(heard.samples.size()));
        for (std::int64_t i = from; i < to; ++i) {
            constexpr int Loudest = std::numeric_limits<std::int16_t>::max();
            const int sum = mixed[std::size_t(i - begin)] + heard.samples[std::size_t(i - heard.begin)];
            mixed[std::size_t(i - begin)] = std::int16_t(std::clamp(sum, -Loudest, Loudest));
        }
    }
    std::erase_if(_sounds, [end](const Heard& heard) {
        return heard.begin + std::int64_t(heard.samples.size()) <= end;
    });
    return mixed;
}

Result<> FilmRecording::Finish() {
    if (_pictures == 0) { // shorter than one
        if (Result<> added = _film->Add(_seen, 1); !added)
            return added;
    }
    if (Result<> finished = _film->Finish(); !finished)
        return finished;
    const Result<std::int64_t> completed = Complete(*_file);
    return completed ? Result<>() : Error(completed.Why());
}

void FilmRecording::KeepBeginning() {
    // There is nothing to keep when no writer had begun or this was done before. The writer is
    // gone before the file is completed.
    if (!std::exchange(_film, nullptr))
        return;
    if (const Result<std::int64_t> kept = Complete(*_file); !kept)
        _file->Leave(); // there may be room at the next start
}

LeftFilms FinishFilms(const std::filesystem::path& folder) {
    LeftFilms films;
    for (const std::unique_ptr<FileReplacement>& file : FileReplacement::TakeRemains(folder)) {
        const Result<std::int64_t> pictures = Complete(*file);
        if (!pictures) {
            Log::Warning(pictures.Why());
            file->Leave();
        } else {
            (*pictures > 0 ? films.whole : films.empty).push_back(file->File());
        }
    }
    return films;
}

} // namespace Engine
