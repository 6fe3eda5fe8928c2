/*
 * Owns the engine's parts and drives them: `RunFrame` waits for the pacer and hands the measured
 * seconds to `Step`, which takes the parts through one frame in a fixed order. While a Haste
 * exists, further steps fill the time until the next paced frame. `Quit` only sets a flag; the
 * step that sees it raises `OnQuitting`, after which `Run` hides the window and turns a smaller
 * loop until the farewells are over.
 */
#include "engine/Runtime.h"

#include "engine/Log.h"
#include "engine/Pacer.h"
#include "engine/Process.h"
#include "engine/Screen.h"
#include "engine/Tasks.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Assets.h"
#include "engine/files/Files.h"
#include "engine/files/RemoteAssets.h"
#include "engine/files/Settings.h"
#include "engine/input/Input.h"
#include "engine/input/Pointing.h"
#include "engine/input/ScriptPlayer.h"
#include "engine/network/Requests.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/Headset.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

namespace Engine {

namespace {

Runtime* current = nullptr;

std::filesystem::path PlatformDataFolder(const std::string& name) {
    // An empty variable counts as unset; without HOME as well, the folder lies below the working
    // directory.
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
        return std::filesystem::path(data) / name;
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : ".") / ".local/share" / name;
}

/// A part of the frame that fails must not cost the user the rest of the program.
template <class Part> void Guard(std::string_view whileDoing, const Part& part) {
    try {
        part();
    } catch (...) {
        Log::Exception(whileDoing);
    }
}

class SixtyASecond : public Pacer {
public:
    double Now() const override {
        return std::chrono::duration<double>(Clock::now().time_since_epoch()).count();
    }
    void WaitForFrame() override {
        constexpr std::chrono::nanoseconds Frame(1'000'000'000 / 60);
        std::this_thread::sleep_until(_next);
        // Due at 100 ms and now at 105, the next frame is due at 116.7 and the rhythm holds; now
        // at 150, it is due at once and later ones count from there.
        _next = std::max(_next + Frame, Clock::now()); // after a long frame there is nothing to catch up with
    }
    bool HasTimeBetween() override {
        constexpr std::chrono::milliseconds Pause(1);
        // Sleeps for one millisecond but wants more than two left, so that some time remains for
        // the step and for a sleep that overruns.
        if (Clock::now() + 2 * Pause >= _next)
            return false;
        std::this_thread::sleep_for(Pause);
        return true;
    }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point _next; // long ago: after the start, the second frame needn't wait for its time either
};

Drawing::Device DeviceFor(const StartOptions& options) {
    if (!options.drawing)
        return Drawing::Device::None;
    return options.headless ? Drawing::Device::Offscreen : Drawing::Device::Window;
}

} // namespace

Runtime::Runtime(StartOptions options) : _options(std::move(options)) {
    Require(current == nullptr, "One runtime exists at a time");
    current = this;
    KeepMemoryTogether();
    if (_options.data.empty())
        _options.data = PlatformDataFolder(_options.name);
    if (const Result<> made = MakeOwnFolder(_options.data); !made)
        Log::Error(made.Why());
    _settings = std::make_unique<Engine::Settings>(_options.data / "settings.json");
    _tasks = std::make_unique<Engine::Tasks>();
    _requests = std::make_unique<Engine::Requests>();
    _assets = std::make_unique<Engine::Assets>();
    _remoteAssets = std::make_unique<Engine::RemoteAssets>(_options.data / "content");
    _screen = std::make_unique<Engine::Screen>(_options.size, _options.dotsPerInch);
    // The order follows need: Drawing takes the Screen, and Pointing takes the Scene and the
    // Input.
    _drawing = std::make_unique<Engine::Drawing>(*_screen, DeviceFor(_options), _options.name);
    _input = std::make_unique<Engine::Input>();
    _scene = std::make_unique<Engine::Scene>();
    _pointing = std::make_unique<Engine::Pointing>(*_scene, *_input);
    _headset = std::make_unique<Engine::Headset>(*this);
    SetPacer(nullptr);
    if (!_options.script.empty())
        _player = std::make_unique<ScriptPlayer>(*this, _options.script);
}

Runtime::~Runtime() {
    _player.reset();
    _scene->Clear(); // whoever takes leave may still ask for all the rest
    while (!_singles.empty()) {
        Tracked* last = _singles.back().second;
        _singles.pop_back();
        Tracked::Dispose(last);
    }
    _pacer.reset(); // may be the headset's
    _headset.reset();
    _pointing.reset();
    _scene.reset();
    _requests.reset();
    _tasks.reset();
    _settings.reset();
    // What isn't reset above (input, drawing, screen and both kinds of assets) goes after this
    // body, in reverse order of declaration, when `Current` already throws.
    current = nullptr;
}

Runtime& Runtime::Current() {
    Require(current != nullptr, "The engine runs");
    return *current;
}

bool Runtime::Exists() { return current != nullptr; }

void Runtime::Step(float seconds, Kind kind) {
    constexpr float Longest = 1.0f / 3;
    constexpr double PhysicsSeconds = 0.02;
    // A stall of two seconds counts as a third of one: engine time falls behind the clock instead
    // of leaping.
    _frameSeconds = std::min(seconds, Longest);
    _time += double(_frameSeconds);
    ++_frames;
    _scene->BeginFrame(_frameSeconds);
    _drawing->PumpEvents(*_input);
    if (_player && kind != Kind::Between)
        _player->Update();
    _headset->Update();
    _input->Update(_time);
    _pointing->Update(_time);
    _scene->StartComponents();
    // A first frame of 0.05 s raises this three times and leaves the physics time at 0.06, so a
    // following one of 0.005 s raises none.
    for (; _physicsTime < _time; _physicsTime += PhysicsSeconds)
        OnPhysicsStep();
    _scene->Update(_frameSeconds);
    _requests->Update();
    _tasks->RunPosted();
    _scene->AdvanceRoutines(); // those that waited for one of these go on at once
    _scene->LateUpdate(_frameSeconds);
    Guard("The interface can't be laid out", [this] { Canvas::LayOutAll(*_scene); });
    // Tells whether there has been a picture yet and, compared again below, whether this frame
    // added one.
    const std::uint64_t drawnBefore = _drawing->Statistics().drawnFrames;
    if (IsPictureDue(kind) || drawnBefore == 0) // the first one can't wait
        Guard("The picture can't be drawn", [this] { _drawing->Frame(*_scene); });
    if (kind != Kind::Between)
        _headset->Show(_drawing->Statistics().drawnFrames != drawnBefore);
    _scene->EndFrame();
    _settings->Update(_time);
    if (_quitting && !std::exchange(_farewellSaid, true))
        OnQuitting();
}

void Runtime::SetPacer(std::unique_ptr<Pacer> pacer) {
    _pacer = pacer ? std::move(pacer) : std::make_unique<SixtyASecond>();
    // Pacers may count from different beginnings; a reading kept from the old one would make the
    // next frame's length meaningless.
    _lastFrame = _pacer->Now();
}

void Runtime::RunFrame() {
    const auto step = [this](Kind kind) {
        const double before = std::exchange(_lastFrame, _pacer->Now());
        Step(float(_lastFrame - before), kind);
    };
    _pacer->WaitForFrame();
    step(Kind::Paced);
    // The pacer is asked last because asking may sleep, as it does in SixtyASecond.
    while (_hastes > 0 && !_farewellSaid && _pacer->HasTimeBetween())
        step(Kind::Between);
}

Runtime::Haste::Haste() {
    Runtime& runtime = Current();
    // Only the outermost of nested hastes sets the beginning.
    if (runtime._hastes++ == 0)
        runtime._hasteBegan = runtime._pacer->Now();
}

bool Runtime::IsPictureDue(Kind kind) const {
    constexpr double Moment = 0.05; // seconds
    if (kind == Kind::Drawn || _hastes == 0)
        return true;
    // With haste begun at 10.00 s, paced frames up to 10.05 go without a picture and later ones
    // get theirs; a worn headset gets one in each paced frame. Those in between get none.
    return kind == Kind::Paced && (_headset->Now().isWorn || _pacer->Now() > _hasteBegan + Moment);
}

int Runtime::Run() {
    _lastFrame = _pacer->Now(); // the start itself was no frame
    while (!_farewellSaid)
        RunFrame();
    _drawing->HideWindow();
    while (!HasEnded()) {
        _requests->Update();
        _tasks->RunPosted();
        // No step moves the time any more, so it is counted here; otherwise a farewell that never
        // ends would never reach its limit.
        _time += 0.005;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return _exitCode;
}

void Runtime::Quit(int exitCode) {
    _quitting = true;
    if (_exitCode == 0) // a failure stays one
        _exitCode = exitCode;
}

void Runtime::Restart() {
    _restarting = true;
    Quit();
}

void Runtime::WaitAtQuit(std::function<bool()> ended, float seconds) {
    _farewells.push_back({std::move(ended), _time + double(seconds)});
}

bool Runtime::HasEnded() {
    // One that is over is forgotten at once; past its limit it isn't even asked.
    std::erase_if(_farewells,
                  [this](const Farewell& farewell) { return _time >= farewell.until || farewell.ended(); });
    return _farewellSaid && _farewells.empty();
}

// Types in nameless namespaces of several sources may have the same name, but each has its own copy of it.
Tracked*& Runtime::SingleOf(std::type_index type) {
    for (auto& [known, single] : _singles) {
        if (known.name() == type.name())
            return single;
    }
    // The reference points into the vector, and the next new type may move the entries, so it
    // mustn't be kept.
    return _singles.emplace_back(type, nullptr).second;
}

} // namespace Engine
