#include "engine/input/ScriptPlayer.h"

#include "engine/Runtime.h"
#include "engine/Scheduler.h"
#include "engine/Text.h"
#include "engine/files/Files.h"
#include "engine/input/script/ScriptSteps.h"

#include <array>
#include <cerrno>
#include <cstdio>

#include <poll.h>
#include <unistd.h>

namespace Engine {

namespace {

constexpr std::string_view StandardInput = "-";

/// Hands out lines as they arrive.
class LineSource {
public:
    explicit LineSource(bool isLive) : _isLive(isLive) {}

    void Add(std::string_view text) { _text += text; }
    /// Nothing while none has arrived.
    std::optional<std::string> Next() {
        if (_isLive)
            ReadArrived();
        std::size_t end = _text.find('\n', _at);
        if (end == std::string::npos) {
            if (_isLive || _at >= _text.size())
                return std::nullopt;
            end = _text.size(); // the last line may lack its end
        }
        std::string line = _text.substr(_at, end - _at);
        _at = end + 1;
        ++_number;
        return line;
    }
    bool HasEnded() const { return !_isLive && _at >= _text.size(); }
    int Number() const { return _number; }

private:
    void ReadArrived() {
        std::array<char, 4096> bytes;
        pollfd input{STDIN_FILENO, POLLIN, 0};
        while (_isLive && poll(&input, 1, 0) > 0) {
            const ssize_t count = read(STDIN_FILENO, bytes.data(), bytes.size());
            if (count > 0)
                _text.append(bytes.data(), std::size_t(count));
            else if (count == 0 || errno != EINTR)
                _isLive = false; // whoever wrote has gone
        }
    }

    std::string _text;
    std::size_t _at = 0;
    int _number = 0;
    bool _isLive;
};

} // namespace

struct ScriptPlayer::State {
    State(Runtime& runtime, const std::string& file)
        : runtime(runtime), answersAll(file == StandardInput), lines(answersAll),
          steps(new ScriptSteps(runtime)) {
        runtime.OnQuitting.Add(*steps, [this] { Leave(); });
        if (answersAll)
            return;
        const Result<std::string> text = ReadFile(file);
        if (text)
            lines.Add(*text);
        else
            Break("The script can't be read: " + text.Why());
    }
    ~State() {
        current.Stop();
        Tracked::Dispose(steps);
    }

    /// Ends the run, with the reason as the only line about it.
    void Break(const std::string& why) {
        std::fprintf(stderr, "%s\n", why.c_str());
        isOver = true;
        runtime.Quit(1);
    }

    void Report() { Report(steps->Outcome()); }
    void Report(const Result<std::string>& outcome) {
        if (answersAll) {
            const std::string said =
                outcome ? "ok" + (outcome->empty() ? "" : " " + *outcome) : "failed " + outcome.Why();
            std::printf("%s\n", said.c_str());
        } else if (!outcome) {
            return Break("Line " + std::to_string(lines.Number()) + ", " + step + ": " + outcome.Why());
        } else if (!outcome->empty()) {
            std::printf("%s\n", outcome->c_str());
        }
        std::fflush(stdout);
    }

    /// The program ends, perhaps because of the present step. That one has an answer too, and a script that
    /// isn't through has failed.
    void Leave() {
        constexpr int Frames = 2; // in which a click that closes the program would have come to its end
        for (int frame = 0; frame < Frames; ++frame) {
            routines.BeginFrame(0);
            routines.Advance();
        }
        const Error tooEarly("the program has ended");
        if (std::exchange(isBusy, false))
            current.HasEnded() ? Report() : Report(tooEarly);
        const bool isThrough = isOver || answersAll || steps->HasQuit();
        if (!isThrough && FindNext())
            Report(tooEarly);
    }

    /// False when there is none for now.
    bool FindNext() {
        while (const std::optional<std::string> line = lines.Next()) {
            step = Trimmed(*line);
            if (!step.empty() && !step.starts_with('#'))
                return true;
        }
        return false;
    }

    void Begin() {
        isBusy = true;
        current = routines.Start(steps->Do(step));
    }

    Runtime& runtime;
    const bool answersAll;
    LineSource lines;
    ScriptSteps* steps;
    Scheduler routines;
    Running current;
    std::string step;
    bool isBusy = false, isOver = false;
};

ScriptPlayer::ScriptPlayer(Runtime& runtime, const std::string& file)
    : _state(std::make_unique<State>(runtime, file)) {}
ScriptPlayer::~ScriptPlayer() = default;

void ScriptPlayer::Update() {
    State& state = *_state;
    if (state.runtime.FrameCount() < 2)
        return; // nothing has its place before the first frame's end
    state.steps->CountFrame();
    state.routines.BeginFrame(double(state.runtime.FrameSeconds()));
    state.routines.Advance();
    while (!state.isOver) {
        if (state.isBusy && !state.current.HasEnded())
            return;
        if (std::exchange(state.isBusy, false))
            state.Report();
        else if (state.runtime.IsQuitting() || !state.FindNext())
            break;
        else
            state.Begin();
    }
    // Without a user or a script nobody is left who could go on.
    const bool isAlone = state.answersAll || state.runtime.Options().headless;
    if (!state.isOver && !state.isBusy && state.lines.HasEnded() && isAlone)
        state.runtime.Quit();
}

} // namespace Engine
