#include "benchmarks/Body.h"
#include "benchmarks/Measure.h"

#include "accounts/settings/PlayerRegistry.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/diagram/DiagramManager.h"
#include "core/app/AppManager.h"
#include "core/app/Components.h"
#include "core/content/LoadedModels.h"
#include "engine/Drawing.h"
#include "engine/Log.h"
#include "engine/Model.h"
#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/script/ScriptSteps.h"
#include "engine/ui/Canvas.h"
#include "tests/KeptContent.h"
#include "ui/services/LoadingUIManager.h"

#include <chrono>
#include <functional>
#include <memory>

#include <malloc.h>

using namespace Engine;
using namespace Brantor;
using Anatomy::AnatomyDataManager;

namespace {

using Clock = std::chrono::steady_clock;

double MillisecondsSince(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

/// Somebody who works with a body, without a network.
class User {
public:
    explicit User(const std::filesystem::path& content) {
        KeepContent(content);
        PlayerRegistry::SetEmail("user@example.org");
        PlayerRegistry::SetPassword("secret");
        AppManager::Create(_runtime.Scene(), {.service = "none"});
        GoToLobby();
    }
    ~User() { Tracked::Dispose(_hands); }

    /// A step as scripts have them, in frames at their usual pace.
    void Do(const std::string& step) {
        const Running running = _routines.Start(_hands->Do(step));
        while (!running.HasEnded()) {
            Frame();
            _routines.BeginFrame(double(_runtime.FrameSeconds()));
            _routines.Advance();
        }
        Require(bool(_hands->Outcome()), step);
    }
    /// From the lobby, until the whole skeleton is there.
    void OpenAnatomy() {
        Do("release");
        const auto isOpen = [] {
            const Handle<Anatomy::AnatomyModule> module = Anatomy::AnatomyModule::Instance();
            return module && module->_InitializationFinished &&
                   !LoadingUIManager::Instance()->Object().IsActive();
        };
        while (!isOpen())
            Frame();
    }
    /// The pointer holds the module's button down then.
    void GoToLobby() {
        if (Anatomy::AnatomyModule::Instance()) {
            Do("click \"Exit\"");
            Do("click \"Yes\"");
        }
        Do("press \"Anatomy\"");
    }
    /// Until all of a system has come, or has gone. As its toggle does it.
    void Show(const std::string& system, bool isShown) {
        bool isDone = false;
        LoadingUIManager::Instance()->EnableLoadingScreen(true);
        SystemsManager::Instance()->EnableSystem(isShown, system, [&] { isDone = true; });
        do
            Frame();
        while (!isDone);
        LoadingUIManager::Instance()->EnableLoadingScreen(false);
    }
    /// Without a pause, while the model moves.
    void DrawAnew(int frames) {
        Transform& model = *AnatomyDataManager::Instance()->_ModelHolder();
        for (int frame = 0; frame < frames; ++frame) {
            model.SetLocalEuler({0, frame % 2 ? 0.0f : 0.5f, 0});
            _runtime.Step(1.0f / 60);
        }
    }
    /// Waits for what still goes on, such as fades.
    void Settle() { Do("sleep 1"); }
    void Frame() {
        const DrawingStatistics& drawing = _runtime.Drawing().Statistics();
        const double drawn = drawing.threadMilliseconds, begin = ThreadMilliseconds();
        _runtime.RunFrame();
        const double work = ThreadMilliseconds() - begin - (drawing.threadMilliseconds - drawn);
        _mostWork = std::max(_mostWork, work);
    }
    /// What `action` has kept the frame loop busy with in a single frame, besides drawing.
    template <class Action> double MostWorkIn(const Action& action) {
        _mostWork = 0;
        action();
        return _mostWork;
    }

private:
    std::filesystem::path _data = [] {
        const auto folder = std::filesystem::temp_directory_path() / "vitrane-bench-anatomy";
        std::filesystem::remove_all(folder);
        return folder;
    }();
    Runtime _runtime{{.data = _data, .headless = true}};
    ScriptSteps* _hands = new ScriptSteps(_runtime);
    Scheduler _routines;
    double _mostWork = 0;
};

/// Without what the heap keeps for later.
double MegabytesHeld() {
    malloc_trim(0);
    return MegabytesInUse();
}

/// From the lobby to the whole skeleton, fades included.
double TimeToOpen(User& user) {
    user.GoToLobby();
    const auto begin = Clock::now();
    user.OpenAnatomy();
    return MillisecondsSince(begin);
}

void MeasureSample() {
    std::unique_ptr<User> user; // only if something here is wanted
    MeasurePart("anatomy: from the lobby to the sample's skeleton", 1000, 5, [&] {
        if (!user)
            user = std::make_unique<User>(FolderOfProgram() / "content");
        return TimeToOpen(*user);
    });
}

/// All names of the body as a tree.
void MeasureDiagram(const std::function<User&()>& user) {
    const auto tree = [&]() -> Diagram::TreeDiagram& {
        user();
        if (Anatomy::AnatomyModule::Instance()->ModelMode() != Anatomy::ModelModes::Diagram) {
            user().Do("click \"Diagram\"");
            user().Do("hover 500,400");
            user().Settle();
        }
        return *DiagramManager::s_Instance()->treeDiagram;
    };
    const auto unfold = [&](bool isUnfolded) {
        for (std::size_t layer = 0; layer < tree().LayerList().size(); ++layer)
            tree().ExpendAll(layer, isUnfolded);
    };
    MeasurePart("diagram: the whole body unfolds", 50, 10, [&] {
        unfold(false);
        user().Frame();
        const double begin = ThreadMilliseconds();
        unfold(true);
        const double unfolding = ThreadMilliseconds() - begin;
        return unfolding + user().MostWorkIn([&] { user().Frame(); });
    });
    const auto paint = [&] {
        Canvas& canvas = *Canvas::Of(tree().Transform());
        canvas.MarkChanged();
        const double begin = ThreadMilliseconds();
        canvas.Painted();
        return ThreadMilliseconds() - begin;
    };
    for (const char* step : {"wheel -7", "drag 500,600 to 500,100"}) { // many nodes come into view
        MeasurePart(std::string("diagram: most work in a frame, ") + step, 16, 10, [&] {
            unfold(true);
            tree().layerContainer->SetLocalScale(Vector3(1));
            return user().MostWorkIn([&] { user().Do(step); }) + paint();
        });
    }
}

void MeasureRealBody() {
    constexpr const char *Bones = "S01", *Arteries = "S04", *Skin = "S15";
    std::unique_ptr<User> made; // only if something here is wanted
    const auto user = [&]() -> User& {
        if (!made) {
            made = std::make_unique<User>(ContentWithBody());
            made->OpenAnatomy();
        }
        return *made;
    };
    const auto forget = [&](const std::string& system) {
        user().Show(system, false);
        LoadedModels::Instance()->Release();
    };
    const auto readOnThisThread = [&] {
        user();
        static const ContentFiles files(ContentWithBody());
        const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
        for (const std::string& id : data->_systemInfos.Find(Arteries)->_PartListIds)
            Require(bool(ReadModel(files.Read(data->_partInfos.Find(id)->_Address))), "Parts can be read");
    };
    MeasurePart("anatomy: from the lobby to the skeleton", 1000, 5, [&] { return TimeToOpen(user()); });
    Weigh("anatomy: opened and left ten times", 5, [&] {
        const auto openAndLeave = [&] {
            user().OpenAnatomy();
            user().GoToLobby();
        };
        user().GoToLobby();
        openAndLeave(); // caches fill
        const double before = MegabytesHeld();
        for (int i = 0; i < 10; ++i)
            openAndLeave();
        const double more = MegabytesHeld() - before;
        user().OpenAnatomy();
        return std::size_t(std::max(more, 0.0) * 1e6);
    });
    Compare(
        "anatomy: arteries against reading them and 4 frames", 1, [&] { forget(Arteries); },
        [&] {
            readOnThisThread();
            user().DrawAnew(4);
        },
        [&] { user().Show(Arteries, true); });
    MeasurePart("anatomy: most work in a frame while arteries come", 16, 5, [&] {
        forget(Arteries);
        return user().MostWorkIn([&] { user().Show(Arteries, true); });
    });
    MeasurePart("anatomy: arteries, read before", 50, 5, [&] {
        user().Show(Arteries, false);
        const auto begin = Clock::now();
        user().Show(Arteries, true);
        return MillisecondsSince(begin);
    });
    Weigh("anatomy: all systems against the empty module", 120, [&] {
        forget(Arteries);
        forget(Bones);
        user().Settle();
        const double before = MegabytesHeld();
        for (const auto& [id, system] : AnatomyDataManager::Instance()->_systemInfos) {
            if (id != Skin) // hides the others
                user().Show(id, true);
        }
        user().Settle();
        return std::size_t((MegabytesHeld() - before) * 1e6);
    });
    const std::string places[] = {"600,250", "600,420"}; // in the trunk and in a leg
    int turn = 0;
    MeasurePart("anatomy: a click selects a part", 16, 10, [&] {
        const std::string place = places[++turn % 2];
        user().Do("hover " + place);
        return user().MostWorkIn([&] { user().Do("click " + place); });
    });
    const auto fadeOthers = [&] {
        user().Do("click \"Fade others\"");
        user().Settle();
    };
    MeasurePart("anatomy: a click fades all others", 50, 10, [&] {
        const double work = user().MostWorkIn(fadeOthers);
        fadeOthers();
        return work;
    });
    Compare(
        "anatomy: glass against the solid body", 2, fadeOthers, [&] { user().DrawAnew(4); },
        [&] { user().DrawAnew(4); });
    MeasureDiagram(user);
}

const Measurements measurements([] {
    Log::SetSink([](Log::Level, const std::string&) {}); // a start writes about itself
    RegisterAllComponents();
    MeasureSample();
    if (IsRealBodyHere())
        MeasureRealBody();
    else
        std::puts("anatomy: skipped, the real body isn't here");
    Log::SetSink({});
});

} // namespace
