#pragma once

#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Scene.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

namespace Engine {

class Assets;
class Drawing;
class Headset;
class Input;
class Pacer;
class Pointing;
class RemoteAssets;
class Requests;
class Screen;
class ScriptPlayer;
class Settings;
class Tasks;

/// How the engine starts. What the application makes of the rest of its options is its own business.
struct StartOptions {
    std::string name = "vitrane"; // of the window and of the data folder
    std::filesystem::path data;   // empty: the platform's own data folder for `name`
    Vector2 size{1280, 720};      // in pixels
    float dotsPerInch = 96;
    bool headless = false; // no window, the same pictures
    bool drawing = true;   // off: a scene without pictures, for tests of behaviour
    std::string script;    // a file of user's steps; "-" reads them from standard input
};

/// All that the engine offers, and the frame loop. One exists at a time; the application's single instances,
/// which are reached statically, reach the engine through `Current`.
class Runtime {
public:
    explicit Runtime(StartOptions options = {});
    ~Runtime();
    static Runtime& Current();
    static bool Exists();

    const StartOptions& Options() const { return _options; }
    const std::filesystem::path& DataFolder() const { return _options.data; }

    Engine::Scene& Scene() { return *_scene; }
    Engine::Assets& Assets() { return *_assets; }
    Engine::Drawing& Drawing() { return *_drawing; }
    Engine::Headset& Headset() { return *_headset; }
    Engine::Input& Input() { return *_input; }
    Engine::Pointing& Pointing() { return *_pointing; }
    Engine::RemoteAssets& RemoteAssets() { return *_remoteAssets; }
    Engine::Requests& Requests() { return *_requests; }
    Engine::Screen& Screen() { return *_screen; }
    Engine::Settings& Settings() { return *_settings; }
    Engine::Tasks& Tasks() { return *_tasks; }

    /// Of a frame. What a paced one shows may wait for a moment while there is haste.
    enum class Kind { Drawn, Paced, Between };
    /// One frame: input, start hooks, updates, routines, ended tasks and requests, late updates, layout,
    /// drawing, the frame's end. At most a third of a second passes in it.
    void Step(float seconds, Kind kind = Kind::Drawn);
    /// Frames until `Quit`; returns the process's exit code.
    int Run();
    /// One of these, when it is due, and those that go by behind it in haste.
    void RunFrame();
    /// From now on. Null brings back the sixty frames a second with which it starts.
    void SetPacer(std::unique_ptr<Pacer> pacer);

    /// As long as one exists, more frames go by between those that are drawn: for work of many short steps
    /// that keeps the user waiting. Scripts don't count them. What is done in a moment is shown at its end,
    /// without a picture before it.
    class Haste {
    public:
        Haste();
        Haste(const Haste&) = delete;
        ~Haste() { --Current()._hastes; }
    };
    bool IsInHaste() const { return _hastes > 0; }

    /// Fifty times a second, however long frames take; before their updates.
    Event<> OnPhysicsStep;

    /// Since the start, as the frames count it.
    double Time() const { return _time; }
    float FrameSeconds() const { return _frameSeconds; }
    std::uint64_t FrameCount() const { return _frames; }

    /// Also what the window's close button does. The frame in progress still ends.
    void Quit(int exitCode = 0);
    bool IsQuitting() const { return _quitting; }
    /// Quits, and whoever runs the program shall start it again once all of this is gone.
    void Restart();
    bool ShallRestart() const { return _restarting && _exitCode == 0; }
    /// Raised once, while everything still stands.
    Event<> OnQuitting;
    /// Keeps the loop turning at quit, without a window, until `ended` says so, but no longer than `seconds`.
    void WaitAtQuit(std::function<bool()> ended, float seconds);
    /// Nobody waits any more.
    bool HasEnded();

    /// The one manager of its kind, made on first use, gone with the runtime or after `Drop`.
    template <class T> Handle<T> Single() {
        if (!SingleOf(typeid(T))) {
            Tracked* made = new T; // may ask for others
            SingleOf(typeid(T)) = made;
        }
        return static_cast<T*>(SingleOf(typeid(T)));
    }
    template <class T> void Drop() { Tracked::Dispose(std::exchange(SingleOf(typeid(T)), nullptr)); }

private:
    struct Farewell {
        std::function<bool()> ended;
        double until;
    };

    Tracked*& SingleOf(std::type_index type);
    bool IsPictureDue(Kind kind) const;

    StartOptions _options;
    std::unique_ptr<Engine::Settings> _settings;
    std::unique_ptr<Engine::Tasks> _tasks;
    std::unique_ptr<Engine::Requests> _requests;
    std::unique_ptr<Engine::Assets> _assets;
    std::unique_ptr<Engine::RemoteAssets> _remoteAssets;
    std::unique_ptr<Engine::Screen> _screen;
    std::unique_ptr<Engine::Drawing> _drawing;
    std::unique_ptr<Engine::Input> _input;
    std::unique_ptr<Engine::Scene> _scene;
    std::unique_ptr<Engine::Pointing> _pointing;
    std::unique_ptr<Engine::Headset> _headset;
    std::unique_ptr<ScriptPlayer> _player;                      // none without a script
    std::vector<std::pair<std::type_index, Tracked*>> _singles; // in the order in which they were made
    std::vector<Farewell> _farewells;
    double _time = 0, _physicsTime = 0;
    float _frameSeconds = 0;
    std::uint64_t _frames = 0;
    std::unique_ptr<Pacer> _pacer;
    double _lastFrame = 0; // on the pacer's clock
    double _hasteBegan = 0;
    int _hastes = 0;
    int _exitCode = 0;
    bool _quitting = false, _restarting = false;
    bool _farewellSaid = false;
};

} // namespace Engine
