#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/Runtime.h"

#include <span>
#include <string>
#include <vector>

namespace Brantor {

/// The kinds of build that differ in their windows.
namespace Builds {
enum Build : unsigned { Desktop = 1, Phone = 2, Tablet = 4, Web = 8, Vr = 16, VrWeb = 32 };
constexpr unsigned AllFlat = Desktop | Phone | Tablet | Web, NotWeb = Desktop | Phone | Tablet | Vr,
                   All = AllFlat | Vr | VrWeb;
Build Present();
} // namespace Builds

/// A row in the table of a module's windows. One without routines keeps the place of windows that don't exist
/// yet.
struct WindowManager {
    using Step = Engine::Routine (*)();

    const char* name;
    unsigned builds; // that have it
    int stop;        // its place among the stops
    Step start = nullptr, end = nullptr;
    const char* next = nullptr; // what the loading screen says once it has started; null: what it said before
};

/// Each opening of a module has managers of its own.
template <class T> Engine::Routine StartNew() {
    Engine::Runtime::Current().Drop<T>();
    return Engine::Runtime::Current().Single<T>()->InitializeFeature();
}
template <class T> Engine::Routine StopOne() {
    return Engine::Runtime::Current().Single<T>()->DestroyFeature();
}
/// The settings window belongs to the module whose canvas it is on.
Engine::Routine StartSettings(std::string module, Engine::Handle<Engine::AnchoredRect> canvas);
Engine::Routine StopSettings();

/// Those that this build has, in the order in which they start.
std::vector<WindowManager> ManagersOfBuild(std::span<const WindowManager> all);
/// One after another. One that fails doesn't keep the others from starting.
Engine::Routine StartManagers(std::vector<WindowManager> managers,
                              Engine::Action<const WindowManager&> onStarted = {});
Engine::Routine StopManagers(std::vector<WindowManager> managers);

} // namespace Brantor
