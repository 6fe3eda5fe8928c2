/*
 * Measures how long the anatomy module works and how much memory it holds, by driving the
 * application as somebody at the screen would. AnatomyUser starts an operation and then runs
 * frames until a callback or the loading window says that it is over. The measurements are lambdas
 * that share one lazily made user for the sample and another for the real body. Each may run
 * without those before it, so it brings about the state it needs, and most put back what they
 * changed. Preparation stays outside the measured part.
 */
#include "benchmarks/Body.h"
#include "benchmarks/Measure.h"
#include "benchmarks/User.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/CoverUntilDone.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SavedViews.h"
#include "anatomy/SearchManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "anatomy_ui/views/TopographicUIManager.h"
#include "core/app/Components.h"
#include "core/content/LoadedModels.h"
#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/drawing/Model.h"
#include "engine/files/Xml.h"
#include "engine/input/Input.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"

#include <memory>

#include <malloc.h>

using namespace Engine;
using namespace Brantor;
using Anatomy::AnatomyDataManager;
using Anatomy::WorkSpaceSceneManager;

namespace {

/// Somebody who works with a body.
class AnatomyUser : public User {
public:
    explicit AnatomyUser(const std::filesystem::path& content) : User(content) { GoToLobby(); }

    /// From the lobby, until the whole skeleton is there.
    void OpenAnatomy() {
        // Ends the press that GoToLobby began, so GoToLobby has to come first. Opening is split
        // this way so that only what follows the release is timed.
        Do("release");
        // The instance may still be null in the first frames. Waiting for the loading window as
        // well makes the fade part of opening.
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
        // Without a module there is nothing to leave, as when the constructor calls this; the
        // button is pressed in either case.
        if (Anatomy::AnatomyModule::Instance()) {
            Do("click \"Exit\"");
            Do("click \"Yes\"");
        }
        Do("press \"Anatomy\"");
    }
    /// Until all of a system has come, or has gone. As its toggle does it.
    void Show(const std::string& system, bool isShown) {
        // The callback refers to this local, so the function mustn't return before it was called.
        // The loop sees to that and runs at least one frame, even if the callback comes at once.
        bool isDone = false;
        SystemsManager::Instance()->EnableSystem(isShown, system,
                                                 Anatomy::CoverUntilDone([&] { isDone = true; }));
        do
            Frame();
        while (!isDone);
    }
    /// Until a regional view with these parts stands, in place of all others. As its thumbnail does it.
    void Show(const std::vector<std::string>& parts) {
        DevelopmentTools::Precon view;
        for (const std::string& id : parts)
            view.Parts.push_back(id + ",False");
        // The view keeps the camera where it is now, so that no flight to another place is mixed
        // into the work.
        view.CameraPosition = CameraController::s_Instance()->GetCurrentCameraPosition();
        bool isDone = false;
        RegionalManager::Instance()->EnableRegional({"01000000", ToXml(view, "Status")},
                                                    Anatomy::CoverUntilDone([&] { isDone = true; }));
        do
            Frame();
        while (!isDone);
    }
    void Save(const std::string& scene) { Scenes().SaveAsScene(scene, WorkSpaceSceneManager::SaveAs::Over); }
    /// Until all of it is there.
    void Load(const std::string& scene) {
        bool isDone = false;
        // There are two answers: the returned one tells whether the scene exists, the callback
        // when loading is over.
        Require(Scenes().LoadScene(scene, [&](const Result<>&) { isDone = true; }), "There is such a scene");
        do
            Frame();
        while (!isDone);
    }
    /// Until a region has all its body systems, or none. As its toggles in the topographic window do it.
    void ShowRegion(const std::string& region, bool isShown) {
        // The region's toggles are keyed by subsystem, and each is passed on with the region. The
        // region must be in the dictionary, as the result of Find is used unchecked.
        const auto& regions = Anatomy::TopographicUIManager::Instance()->_topographicPanelDict;
        for (const auto& [subsystem, toggle] : (*regions.Find(region))->Toggles)
            Anatomy::Topographic::Instance()->TopographicListener(subsystem, region, isShown);
        // No callback is given here, so the loading window is the sign. The first frame runs
        // before it is looked at.
        do
            Frame();
        while (LoadingUIManager::Instance()->Object().IsSwitchedOn());
    }
    /// Without a pause, while the model moves.
    void DrawAnew(int frames) {
        // The model swings between 0.5 and 0 degrees, so that no frame shows it as the one before
        // did. An even number of frames leaves it at 0.
        Transform& model = *AnatomyDataManager::Instance()->_ModelHolder();
        for (int frame = 0; frame < frames; ++frame) {
            model.SetLocalEuler({0, frame % 2 ? 0.0f : 0.5f, 0});
            Application().Step(1.0f / 60);
        }
    }

private:
    static WorkSpaceSceneManager& Scenes() { return *WorkSpaceSceneManager::Instance(); }
};

/// What isn't given back. The process has more, and how much is chance: blocks that are in use keep free ones
/// between them from the system.
double MegabytesHeld() {
    // Large blocks get a mapping of their own, which uordblks doesn't contain, so hblkhd is added
    // to it.
    const struct mallinfo2 heap = mallinfo2();
    return double(heap.uordblks + heap.hblkhd) / 1e6;
}

/// From the lobby to the whole skeleton, fades included.
double TimeToOpen(AnatomyUser& user) {
    // Leaving comes before the clock starts, so a user whose module is open can be passed in.
    // Afterwards the module is open again.
    user.GoToLobby();
    const double begin = Milliseconds(Yardstick::Driver);
    user.OpenAnatomy();
    return Milliseconds(Yardstick::Driver) - begin;
}

void MeasureSample() {
    std::unique_ptr<AnatomyUser> user; // only if something here is wanted
    MeasurePart("anatomy: from the lobby to the sample's skeleton", {1000, Yardstick::Driver}, 5, [&] {
        if (!user)
            user = std::make_unique<AnatomyUser>(FolderOfProgram() / "content");
        return TimeToOpen(*user);
    });
    // The average of this thread's time per frame. It doesn't make a user, so the caller has to.
    const auto workOfFrame = [&](int frames) {
        const double before = ThreadMilliseconds();
        user->DrawAnew(frames);
        return (ThreadMilliseconds() - before) / frames;
    };
    MeasurePart("anatomy: what recording adds to a frame's work", 3, 10, [&] {
        // If the measurement above was run, the user exists and has the module open; otherwise
        // both are done here.
        if (!user) {
            user = std::make_unique<AnatomyUser>(FolderOfProgram() / "content");
            user->OpenAnatomy();
        }
        const Handle<Tools::GenericToolsManager> tools = Tools::GenericToolsManager::s_Instance();
        // The usual work is taken anew in each run, right before the recording, so that both
        // halves see the same scene. Settling at the end keeps the recording's aftermath out of
        // the next run.
        const double usual = workOfFrame(60);
        tools->ToggleRecording(true);
        const double recorded = workOfFrame(60);
        tools->ToggleRecording(false);
        user->Settle();
        return recorded - usual;
    });
}

void MeasureRealBody() {
    constexpr const char *Bones = "S01", *Arteries = "S04", *Skin = "S15";
    std::unique_ptr<AnatomyUser> made; // only if something here is wanted
    // Makes the user and opens the module on the first call. Some lambdas call it just for that,
    // because the managers they ask next exist only once the module is open.
    const auto user = [&]() -> AnatomyUser& {
        if (!made) {
            made = std::make_unique<AnatomyUser>(ContentWithBody());
            made->OpenAnatomy();
        }
        return *made;
    };
    // Hiding alone leaves the models loaded, which "arteries, read before" relies on. Releasing
    // them makes the next Show read them again.
    const auto forget = [&](const std::string& system) {
        user().Show(system, false);
        LoadedModels::Instance()->Release();
    };
    const auto partsOf = [&](const char* system) -> const std::vector<std::string>& {
        user();
        return AnatomyDataManager::Instance()->_systemInfos.Find(system)->_PartListIds;
    };
    // The yardstick for loading: the same files are read and decoded one after another and the
    // result is dropped. The files object is static, so it is set up once. Part addresses come
    // from the data manager, so the module must be open.
    const auto readOnThisThread = [&](const std::vector<std::string>& parts) {
        static const ContentFiles files(ContentWithBody());
        for (const std::string& id : parts) {
            const std::string& address = AnatomyDataManager::Instance()->_partInfos.Find(id)->_Address;
            Require(bool(ReadModel(files.Read(address))), "Parts can be read");
        }
    };
    const auto partsOfView = [&] { // from several systems, as in most views
        std::vector<std::string> parts;
        // The first 100 of each of three systems, which must have as many. Both iterators belong
        // to one list only because partsOf returns a reference; with copies they would come from
        // two.
        for (const char* system : {Bones, "S03", Arteries})
            parts.insert(parts.end(), partsOf(system).begin(), partsOf(system).begin() + 100);
        return parts;
    };
    MeasurePart("anatomy: from the lobby to the skeleton", {1000, Yardstick::Driver}, 5,
                [&] { return TimeToOpen(user()); });
    Weigh("anatomy: opened and left ten times", 2, [&] {
        const auto openAndLeave = [&] {
            user().OpenAnatomy();
            user().GoToLobby();
        };
        // The user may have just been made with the module open, so it is left first. One round
        // before the first reading keeps what is loaded once and kept from counting as growth.
        user().GoToLobby();
        openAndLeave(); // caches fill
        const double before = MegabytesHeld();
        for (int i = 0; i < 10; ++i)
            openAndLeave();
        const double more = MegabytesHeld() - before;
        // Later measurements expect an open module. The growth is cut off at 0, since a negative
        // double can't be converted to std::size_t.
        user().OpenAnatomy();
        return std::size_t(std::max(more, 0.0) * 1e6);
    });
    // Show runs frames while it waits, so the other side draws some too, besides reading the same
    // parts.
    Compare(
        "anatomy: arteries against reading them and 4 frames", 1, [&] { forget(Arteries); },
        [&] {
            readOnThisThread(partsOf(Arteries));
            user().DrawAnew(4);
        },
        [&] { user().Show(Arteries, true); }, Yardstick::Thread);
    Compare(
        "anatomy: a view of 300 parts against reading them", 1.2,
        [&] {
            // One part of a system that the view doesn't use takes the place of the 300, so that
            // releasing makes the view read them all again.
            user().Show({partsOf("S05").front()});
            LoadedModels::Instance()->Release();
        },
        [&] { readOnThisThread(partsOfView()); }, [&] { user().Show(partsOfView()); }, Yardstick::Thread);
    // A region's parts are those whose subsystem id ends with it: "3" takes the ids with 3 as
    // their last character. Parts of the female body alone are left out.
    const auto partsOfRegion = [&](const std::string& region) {
        user();
        std::vector<std::string> parts;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_partInfos) {
            if (part._SubSystemId.ends_with(region) && part._Gender != Anatomy::Gender::FEMALE)
                parts.push_back(id);
        }
        return parts;
    };
    constexpr const char* Thorax = "3";
    Compare(
        "anatomy: a region with all its systems against reading them", 1,
        [&] {
            user().ShowRegion(Thorax, false);
            LoadedModels::Instance()->Release();
        },
        [&] { readOnThisThread(partsOfRegion(Thorax)); }, [&] { user().ShowRegion(Thorax, true); },
        Yardstick::Thread);
    // Forgetting stays outside MostWorkIn, so that hiding the arteries can't be the frame that
    // counts.
    MeasurePart("anatomy: most work in a frame while arteries come", 16, 5, [&] {
        forget(Arteries);
        return user().MostWorkIn([&] { user().Show(Arteries, true); });
    });
    // Here they are hidden but not released, so what is timed is bringing back models that are
    // still loaded.
    MeasurePart("anatomy: arteries, read before", {50, Yardstick::Driver}, 5, [&] {
        user().Show(Arteries, false);
        const double begin = Milliseconds(Yardstick::Driver);
        user().Show(Arteries, true);
        return Milliseconds(Yardstick::Driver) - begin;
    });
    Weigh("anatomy: all systems against the empty module", 120, [&] {
        forget(Arteries);
        forget(Bones);
        // Settling before both readings keeps passing work out of the difference.
        user().Settle();
        const double before = MegabytesHeld();
        for (const auto& [id, system] : AnatomyDataManager::Instance()->_systemInfos) {
            if (id != Skin) // hides the others
                user().Show(id, true);
        }
        user().Settle();
        return std::size_t((MegabytesHeld() - before) * 1e6);
    });
    // Systems that are there already are skipped, so this costs little when repeated and still
    // gives the same body to a measurement that is run alone.
    const auto showAll = [&] {
        user();
        for (const auto& [id, system] : AnatomyDataManager::Instance()->_systemInfos) {
            if (id != Skin && !AnatomyDataManager::Instance()->_SpawnedSystems.Find(id))
                user().Show(id, true);
        }
    };
    const std::string places[] = {"600,250", "600,420"}; // in the trunk and in a leg
    // Counts on through several measurements. For the clicks it alternates the places, the leg
    // first, so that a click doesn't meet the part that the last run selected.
    int turn = 0;
    MeasurePart("anatomy: a click selects a part", 16, 10, [&] {
        showAll();
        const std::string place = places[++turn % 2];
        // The pointer gets there beforehand, so that its arrival isn't counted as work of the
        // click.
        user().Do("hover " + place);
        return user().MostWorkIn([&] { user().Do("click " + place); });
    });
    MeasurePart("anatomy: what a part takes that the room selects, beyond a click", 1, 10, [&] {
        showAll();
        const std::string place = places[++turn % 2], other = places[(turn + 1) % 2];
        const auto click = [&](const std::string& where) {
            user().Do("hover " + where);
            return user().MostWorkIn([&] { user().Do("click " + where); });
        };
        user().Do("sleep 0.4"); // or it would be the second click of a double one
        // Selecting the other part first makes the click on `place` a real change. The same is
        // done again before the room's message, so that both cases start alike.
        click(other);
        const double own = click(place);
        const std::string part = Anatomy::PartToolsManager::s_SelectionController()->_SelectedPartId();
        Require(!part.empty(), "A part was clicked");
        click(other);
        FakeRoom& room = FakeRoom::Enter();
        const double others = user().MostWorkIn([&] {
            // The message is handed in as if it had come from the room. Settling runs the frames
            // in which it takes effect, and the check below makes sure that it did.
            room.OnReceived(RoomActions::Select.Key(), RoomActions::Select.Named(part, {}));
            user().Settle();
        });
        Require(Anatomy::PartToolsManager::s_SelectionController()->_SelectedPartId() == part, "It came");
        room.Leave();
        return std::max(others - own, 0.0);
    });
    // The joiner's arrival is what sets off the sending, so the body is complete and the room
    // entered before the work is counted. Without the check, a run that sends nothing would look
    // fast.
    MeasurePart("scenes: work of sending the whole body to a late joiner", 50, 5, [&] {
        showAll();
        FakeRoom& room = FakeRoom::EnterAsMaster();
        const double work = user().MostWorkIn([&] {
            room.Come({"late"});
            user().Settle();
        });
        Require(!room.sent.empty(), "It was sent");
        room.BecomeMember();
        room.Leave();
        return work;
    });
    const struct {
        int language;
        const char *letters, *last; // of "left", which half of the body is
    } searches[] = {{0, "le", "f"}, {6, "li", "n"}, {14, "αρ", "ι"}};
    MeasurePart("anatomy: a letter's list, also in German and Greek", 16, 9, [&] {
        // `turn` goes on from the clicks, so the first language varies; run alone, it begins with
        // searches[1].
        const auto& [language, letters, last] = searches[std::size_t(++turn) % std::size(searches)];
        user();
        const Handle<Languages::LanguagesController> languages = Languages::LanguagesController::Instance();
        languages->SetPrimaryLanguageByIndex(language);
        // Selecting the old text lets the new letters replace it. They are typed and settled
        // beforehand, so that only the last letter's list is measured, such as "lef" after "le".
        user().Do("click Search/InputField");
        user().Do("key ctrl+a");
        user().Do("type " + std::string(letters));
        user().Settle();
        const double work = user().MostWorkIn([&] { user().Do("type " + std::string(last)); });
        // A short list would be cheap and prove little, so more than 100 results are demanded.
        // Then the first language returns, as later steps click buttons by their English captions.
        Require(SearchManager::Instance()->Search(std::string(letters) + last).size() > 100, "It is long");
        languages->SetPrimaryLanguageByIndex(0);
        return work;
    });
    // One button switches the fading on and off, so a second call undoes the first. The
    // measurement below does that outside the measured part.
    const auto fadeOthers = [&] {
        user().Do("click \"Fade others\"");
        user().Settle();
    };
    MeasurePart("anatomy: a click fades all others", 50, 10, [&] {
        const double work = user().MostWorkIn(fadeOthers);
        fadeOthers();
        return work;
    });
    // Both sides draw the same four frames. What differs is the state, which fadeOthers flips
    // whenever it is called.
    Compare(
        "anatomy: glass against the solid body", 2, fadeOthers, [&] { user().DrawAnew(4); },
        [&] { user().DrawAnew(4); });
    std::vector<std::string> thousand;
    const auto saveThousand = [&] {
        // Only the first call chooses the parts, shows them and shifts each by 0.001 so that it
        // differs from its original place. Later calls just save, over the same scene.
        if (thousand.empty()) {
            user();
            for (const auto& [id, part] : AnatomyDataManager::Instance()->_partInfos) {
                if (part._Gender == Anatomy::Gender::SHARED && part._SystemId != Skin &&
                    thousand.size() < 1000)
                    thousand.push_back(id);
            }
            user().Show(thousand);
            for (const std::string& id : thousand)
                AnatomyDataManager::Instance()->GetPartState(id)->_PartStateData()->_LocalPositon.x += 0.001f;
        }
        user().Save("Thousand");
    };
    MeasurePart("scenes: work of saving 1,000 changed parts", 50, 10, [&] {
        // The first call may have the parts to prepare, so it isn't timed; the second one only
        // saves. What saving leaves to the following frames is added as the most work in one of
        // them.
        saveThousand();
        user().Settle();
        const double begin = ThreadMilliseconds();
        saveThousand();
        const double work = ThreadMilliseconds() - begin;
        return work + user().MostWorkIn([&] { user().Settle(); });
    });
    Compare(
        "scenes: restoring 1,000 parts against reading them", 1.2,
        [&] {
            // Run alone, this comparison has no scene yet, which the empty list tells. The
            // thousand parts then give way to a single one and are released, so that loading has
            // to read them.
            if (thousand.empty())
                saveThousand();
            user().Show({partsOf("S05").front()});
            user().Settle();
            LoadedModels::Instance()->Release();
        },
        [&] { readOnThisThread(thousand); }, [&] { user().Load("Thousand"); }, Yardstick::Thread);
    const auto open = [&](Anatomy::ToolsIds tool, bool isOn) {
        Runtime& application = user().Application();
        showAll();
        application.Single<Tools::ToolsUIManager>()->GetUITool(tool)->ToggleTool(isOn);
    };
    MeasurePart("anatomy: what a line of 2,000 points adds to a frame", 1, 5, [&] {
        open(Anatomy::ToolsIds::Paint, true);
        user().Do("press 600,200");
        // Feeds many pointer moves into one frame, each to another place than the last: move 100
        // goes to (620, 300).
        const auto draw = [&](int points) {
            for (int i = 0; i < points; ++i) {
                const Vector2 place(600 + i % 80, 200 + i % 300);
                user().Application().Input().Feed(
                    {.kind = InputEvent::Kind::PointerMoved, .position = place});
            }
            user().Frame();
        };
        // Frames with one and two moves alternate, ending at (600, 200) and (601, 201), so the
        // pointer moves in each. That adds 30 points, few against the 2,000 between the two
        // readings, whose difference is the cost of length.
        const auto drawOn = [&] {
            for (int i = 0; i < 20; ++i)
                draw(i % 2 + 1);
        };
        const double atFirst = user().MostWorkIn(drawOn);
        draw(2000);
        const double work = user().MostWorkIn(drawOn) - atFirst;
        // The line is ended and cleared before the tool is closed, so that the next run begins
        // with none.
        user().Do("release");
        Tools::GenericToolsManager::s_Instance()->ClearTool(Anatomy::ToolsIds::Paint);
        open(Anatomy::ToolsIds::Paint, false);
        return work;
    });
    // The level is set as the slider would set it, and settling covers the whole movement. Closing
    // the tool and settling again brings the parts together for the next run.
    MeasurePart("anatomy: most work in a frame while the parts spread", 16, 10, [&] {
        open(Anatomy::ToolsIds::Explode, true);
        const double work = user().MostWorkIn([&] {
            Tools::GenericToolsManager::s_Instance()->Find<Tools::Explode>()->UpdateExplosionLevelFromUI(
                0.5f);
            user().Settle();
        });
        open(Anatomy::ToolsIds::Explode, false);
        user().Settle();
        return work;
    });
    bool isCut = false;
    Compare(
        "anatomy: a body that is cut open against the whole one", 1.2,
        [&] {
            showAll();
            const auto cuts = Tools::GenericToolsManager::s_Instance()->Find<Anatomy::DissolveController>();
            // The cut is made once, through the model's position, and then only shown or hidden.
            // Each call of this preparation flips it, while both sides draw the same four frames.
            if (!cuts->_IsActive())
                cuts->Cut(AnatomyDataManager::Instance()->_ModelHolder()->Position(), {0, -1, 0.2f});
            cuts->SetVisible(isCut = !isCut);
        },
        [&] { user().DrawAnew(4); }, [&] { user().DrawAnew(4); });
    bool isPlaying = false;
    MeasurePart("anatomy: most work in a frame of a playing action", 2, 10, [&] {
        // The action is started in the first run and goes on through the others. Ten frames pass
        // before measuring, so that its start isn't counted.
        if (!std::exchange(isPlaying, true)) {
            user().Do("click \"Actions\"");
            user().Settle();
            Anatomy::ActionsManager::Instance()->EnableAction("A03Walking");
            while (!Anatomy::ActionsManager::Instance()->IsPlaying())
                user().Frame();
            user().DrawAnew(10);
        }
        return user().MostWorkIn([&] {
            for (int frame = 0; frame < 10; ++frame)
                user().Frame();
        });
    });
    int switches = 0;
    MeasurePart("anatomy: most work in a frame while thumbnails of views come", 16, 10, [&] {
        if (switches == 0)
            user().Do("click \"Regional\"");
        // Odd runs choose the muscles and even ones the skeleton, so each click changes the list
        // and has thumbnails to bring. The window itself is opened once, before the first.
        const std::string system = ++switches % 2 ? "Muscular" : "Skeletal";
        return user().MostWorkIn([&] {
            user().Do("click \"" + system + "\"");
            user().Settle();
        });
    });
}

// A global whose constructor takes the function, so nothing has to call it by name. Components are
// registered before a user is made, and the log is silent until the end, when an empty sink
// replaces the mute one.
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
