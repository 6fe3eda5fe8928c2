/*
 * Checks how the application comes up: which module is first, how long the loading screen and
 * messages stay, what is asked of the service and in which order, and where a user's data goes.
 * Most tests open the application with options, let frames run until a condition holds or a time
 * has passed, and then read the managers' state. The last one repeats the same start for a table
 * of devices that differ in product, size and density.
 */
#include "accounts/settings/PlayerRegistry.h"
#include "core/AppModule.h"
#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "engine/Screen.h"
#include "engine/drawing/Camera.h"
#include "engine/files/Settings.h"
#include "engine/ui/GroupFade.h"
#include "tests/ApplicationTest.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

#include <algorithm>
#include <filesystem>

using namespace Engine;
using namespace Brantor;
using Modules = std::vector<AppModule>;

using StartTest = ApplicationTest;

namespace {

StartOptions Device(float width, float height, float dotsPerInch) {
    return {.size = {width, height}, .dotsPerInch = dotsPerInch, .drawing = false};
}

// On Linux this folder has a link for each open descriptor of the process, and for a socket the
// link's target begins with "socket:". A link that can't be read gives an empty path and isn't
// counted, instead of throwing.
std::ptrdiff_t OpenSockets() {
    const std::filesystem::directory_iterator files("/proc/self/fd");
    return std::count_if(begin(files), end(files), [](const std::filesystem::directory_entry& file) {
        std::error_code ignored; // the folder lists itself, too
        return read_symlink(file.path(), ignored).string().starts_with("socket:");
    });
}

} // namespace

TEST_F(StartTest, TheLoadingScreenStaysUntilTheServiceHasAnswered) {
    Open({.service = "", .trial = (Folder() / "trial.json").string()});
    // The late answer leaves time to see the state in between: loading screen up, no Internet yet.
    SetTrial(R"({"/api/dynamic-settings/list": {"delay": 1}})");
    ASSERT_TRUE(WaitUntil(
        [] { return LoadingUIManager::Instance() && LoadingUIManager::Instance()->Object().IsActive(); }));
    EXPECT_FALSE(Session::Current().Internet);
    ASSERT_TRUE(WaitUntil([&] {
        // Stands inside the condition so that it is checked at each poll and not just at the end:
        // until the first module is there, the loading screen may not go.
        EXPECT_TRUE(!modules.empty() || LoadingUIManager::Instance()->Object().IsActive());
        return !modules.empty();
    }));
    EXPECT_TRUE(Session::Current().Internet);
    const std::string asked = Recorded();
    // Places in the record stand for the order of requests: settings, then links, then language
    // versions. If the settings or the links were never asked for, their place is npos, which is
    // smaller than nothing, and a comparison fails.
    EXPECT_LT(asked.find("/api/dynamic-settings/list"), asked.find("/api/dynamic-links/list"));
    EXPECT_LT(asked.find("/api/dynamic-links/list"), asked.find("Test_Lang_Versions.txt"));
    EXPECT_EQ(modules, Modules{AppModule::Login});
    EXPECT_EQ(ModuleSwitch::Current()._AppModule, AppModule::Login);
    ASSERT_TRUE(WaitUntil([] { return !LoadingUIManager::Instance()->Object().IsActive(); }));
    const Handle<GroupFade> cover = ScreenTransitionUIManager::Instance()->Object().Get<GroupFade>();
    ASSERT_TRUE(WaitUntil([&] { return cover->Alpha() == 0; }));
    EXPECT_FALSE(cover->BlocksRays());
    EXPECT_FALSE(ToastMessageUIManager::Instance()->Object().IsActive()); // there is nothing to say
}

TEST_F(StartTest, WithoutAServiceNewsOfItStandForFiveSeconds) {
    Open();
    ASSERT_TRUE(WaitUntil([] {
        return ToastMessageUIManager::Instance() && ToastMessageUIManager::Instance()->Object().IsActive();
    }));
    EXPECT_EQ(modules, Modules{AppModule::Login});
    // 4.9 seconds and then 0.2 more look at the message just before and just after its five
    // seconds.
    RunFor(4.9f);
    EXPECT_TRUE(ToastMessageUIManager::Instance()->Object().IsActive());
    RunFor(0.2f);
    EXPECT_FALSE(ToastMessageUIManager::Instance()->Object().IsActive());
}

TEST_F(StartTest, WhereTheServiceCantKeepItsDataTheCauseIsNamed) {
    KeepBuiltContent();
    // A folder in the place of the database file: it can't be opened as a file, so the service has
    // nowhere to keep its data.
    std::filesystem::create_directories(Folder() / "service/service.db");
    OpenAndWait({});
    const Handle<DialogueUIManager> dialogue = DialogueUIManager::Instance();
    // Needs both an open dialogue and the text in one of its labels, since labels can keep their
    // text while the dialogue is closed.
    const auto isNamed = [&] {
        const auto labels = dialogue->Object().FindAllInChildren<Label>();
        return dialogue->_IsActive() && std::ranges::any_of(labels, [](const Handle<Label>& label) {
                   return label->Text().find("service.db can\u2019t be used") != std::string::npos;
               });
    };
    EXPECT_TRUE(isNamed());
    EXPECT_FALSE(ToastMessageUIManager::Instance()->Object().IsActive()) << "no network is missing";
    // Closes the first message, so that the one found after the attempt to sign in is a new one.
    Answer("Ok");
    LoginManager::Instance()->Email = "me@example.org"; // unknown here
    LoginManager::Instance()->Login();
    RunFor(1);
    EXPECT_TRUE(isNamed());
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(StartTest, NothingWaitsForANetworkThatIsNotThere) {
    // Taken before opening, because the process may already hold sockets; what counts is that none
    // are added.
    const std::ptrdiff_t sockets = OpenSockets();
    Open();
    RunFor(0.5f);
    EXPECT_EQ(modules, Modules{AppModule::Login});
    RunFor(5); // rooms connect later than everything else
    EXPECT_EQ(OpenSockets(), sockets);
}

TEST_F(StartTest, AnnouncedContentIsAnUpdateUntilItHasCome) {
    PlayerRegistry::SetBundlesCount(0);
    Open();
    // The cases run in this order on one application. "x" is no number and "0" is nothing new, so
    // neither is an update. "12" is one, and still is the second time, because the number is not
    // kept before the update has ended.
    const struct {
        const char* announced;
        bool updates;
    } cases[] = {{"x", false}, {"0", false}, {"12", true}, {"12", true}};
    for (const auto& [announced, updates] : cases) {
        app->CheckIfBundlesNeedUpdate(announced);
        EXPECT_EQ(PlayerRegistry::GetBundlesBuildNumber(), 0) << announced;
        EXPECT_EQ(app->_bundlesNeedUpdate, updates) << announced;
    }
    app->EndContentUpdate();
    EXPECT_EQ(PlayerRegistry::GetBundlesBuildNumber(), 12);
}

TEST_F(StartTest, EachUserHasAFolderThatStaysInItsPlace) {
    Open();
    std::filesystem::create_directories(Folder() /
                                        "c_d@example.org"); // from before folders told whose they are
    const struct {
        const char* name;
        const char* folder; // its beginning; others have digits behind it
        // Whether the path must equal the folder's name or merely begin with it.
        bool isWhole;
    } cases[] = {
        {"", "User", true},
        {"a/b@example.org", "a_b@example.org", true},
        {"a_b@example.org", "a_b@example.org-", false},
        {"a/b@example.org", "a_b@example.org", true},
        {"c/d@example.org", "c_d@example.org", true},
        {"User", "User-", false},
        {"service", "service-", false},
        {"content", "content-", false},
        {"settings.json", "settings.json-", false},
        {".", "_", true},
        {"..", "__", true},
        {"...", "...", true},
    };
    std::map<std::string, std::string> folders;
    for (const auto& [name, folder, isWhole] : cases) {
        Session::Current().InitializeUserPath(name);
        const std::string path = Session::Current()._UserPath, expected = (Folder() / folder).string();
        EXPECT_TRUE(isWhole ? path == expected : path.starts_with(expected)) << path;
        EXPECT_TRUE(std::filesystem::is_directory(path)) << path;
        // Remembers the first name seen for a path. A second name with the same path fails here,
        // while the same name coming again passes.
        EXPECT_EQ(folders.try_emplace(path, name).first->second, name);
    }
}

struct DeviceCase {
    const char* name;
    ProductType product;
    float width, height, dotsPerInch;
    Orientation orientation;
    AppModule first;
    bool dialogueBelongsToCamera;
};
// GoogleTest finds this by its name and uses it to print the case, in place of the bytes of the
// struct.
void PrintTo(const DeviceCase& device, std::ostream* out) { *out << device.name; }

class StartOnDevice : public ApplicationTest, public testing::WithParamInterface<DeviceCase> {
protected:
    // GetParam is static, so it can be used here although the parameter's base class is
    // constructed after ApplicationTest.
    StartOnDevice() : ApplicationTest(Device(GetParam().width, GetParam().height, GetParam().dotsPerInch)) {}
};

TEST_P(StartOnDevice, ComesUpInItsOwnForm) {
    const DeviceCase& device = GetParam();
    OpenAndWait({.product = device.product, .service = "none"});
    EXPECT_EQ(modules, Modules{device.first});
    EXPECT_EQ(runtime->Screen().FixedOrientation(), device.orientation);
    const Transform* canvas = DialogueUIManager::Instance()->Transform().Parent();
    // True only if the canvas has a parent and that parent carries a camera; a canvas at the top
    // of the scene counts as not belonging to one.
    EXPECT_EQ(canvas->Parent() && canvas->Parent()->Object().Get<Camera>(), device.dialogueBelongsToCamera);
    // Compares two truths: on the web there must already be a user's folder, since it starts in
    // the lobby without signing in; elsewhere the path is still empty.
    EXPECT_EQ(Session::Current()._UserPath.empty(), !Platform::Current()._IsWeb());
}

// Phone and tablet differ by size in inches: 1080 by 1920 at 420 dots is about 5.2 inches across
// the diagonal, 2560 by 1600 at 300 about 10. With a density of 0 no inches can be worked out, and
// the device is expected to come up like the tablet.
INSTANTIATE_TEST_SUITE_P(All, StartOnDevice,
                         testing::Values(DeviceCase{"desktop", ProductType::windows, 1280, 720, 96,
                                                    Orientation::Any, AppModule::Login, false},
                                         DeviceCase{"phone", ProductType::android, 1080, 1920, 420,
                                                    Orientation::Portrait, AppModule::Login, true},
                                         DeviceCase{"tablet", ProductType::ios, 2560, 1600, 300,
                                                    Orientation::Landscape, AppModule::Login, false},
                                         DeviceCase{"density unknown", ProductType::android, 800, 600, 0,
                                                    Orientation::Landscape, AppModule::Login, false},
                                         DeviceCase{"headset", ProductType::vr_windows, 1280, 720, 96,
                                                    Orientation::Any, AppModule::Login, true},
                                         DeviceCase{"web", ProductType::webgl, 1280, 720, 96,
                                                    Orientation::Any, AppModule::Lobby, false}));
