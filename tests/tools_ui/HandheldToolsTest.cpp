/*
 * Tries the tools interface on two handheld screens, one of phone size and one of tablet size, and
 * checks that what is shown can be reached there and which tools stay active together. The fixture
 * takes size and density from the test parameter, opens the body for the Android product and
 * switches the tools on before each test. The tests act through the Use helpers, which switch
 * something and then let the program run for a while, so that expectations meet the interface
 * after the change and not in the middle of it.
 */
#include "engine/ui/Sight.h"
#include "tests/OutOfReach.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools_ui/ToolsUIManager.h"
#include "tools_ui/WebViewController.h"

#include <cstdlib>

using namespace Brantor::Tools;
using namespace Engine;
using Brantor::Anatomy::ToolsIds;

namespace {

struct Device {
    const char* name;
    Vector2 size;
    float dotsPerInch;
};

} // namespace

/// The tools of phones and tablets, on their screens.
class HandheldToolsTest : public BodyInterfaceTest, public testing::WithParamInterface<Device> {
protected:
    HandheldToolsTest()
        : BodyInterfaceTest(
              {.size = GetParam().size, .dotsPerInch = GetParam().dotsPerInch, .drawing = false}) {}
    void SetUp() override {
        ::setenv("PATH", Folder().c_str(), 1); // pages of the web would take a browser
        OpenBody({.product = Brantor::ProductType::android, .service = "none"});
        Use("Tools", true);
    }
    void TearDown() override { ::setenv("PATH", _path.c_str(), 1); }

    void Use(const char* function, bool isOn) {
        Switch(function, isOn);
        RunFor(1);
    }
    void Use(ToolsIds tool, bool isOn) {
        Tool(tool).ToggleTool(isOn);
        RunFor(1);
    }
    UITool& Tool(ToolsIds tool) { return *runtime->Single<ToolsUIManager>()->GetUITool(tool); }

private:
    // Read while the fixture is constructed, thus before SetUp replaces PATH, so that TearDown can
    // put the old value back for later tests in the same process.
    const std::string _path = std::getenv("PATH");
};

INSTANTIATE_TEST_SUITE_P(Devices, HandheldToolsTest,
                         testing::Values(Device{"Phone", {1080, 2340}, 420},
                                         Device{"Tablet", {2560, 1600}, 280}),
                         [](const auto& device) { return device.param.name; });

TEST_P(HandheldToolsTest, PagesOfTheWebAndAllThatStandsBesideThemCanBeReached) {
    for (const ToolsIds tool : {ToolsIds::none, ToolsIds::Growth, ToolsIds::Dissolve, ToolsIds::Paint,
                                ToolsIds::Explode, ToolsIds::Record}) {
        // The first round turns no other tool on, so the pages are tried alone. No tool but the
        // pages is turned off between rounds, so each round starts from whatever the device has
        // let stay active.
        if (tool != ToolsIds::none)
            Use(tool, true);
        for (const bool isOpen : {true, false}) {
            Use(ToolsIds::Web, isOpen);
            EXPECT_EQ(bool(Scene().FindComponent<WebViewController>()), isOpen);
            EXPECT_EQ(OutOfReach(Scene()), "") << int(tool) << (isOpen ? " with" : " without") << " pages";
        }
    }
    Use(ToolsIds::Web, true);
    Use(ToolsIds::Share, true);
    EXPECT_EQ(OutOfReach(Scene()), "") << "share";
    Use("Views", true);
    EXPECT_EQ(OutOfReach(Scene()), "") << "views";
    Use("Topographic", true);
    EXPECT_TRUE(IsSeen(Scene().FindComponent<WebViewController>()->Object()));
}

TEST_P(HandheldToolsTest, APhoneHasOneToolAtATimeAndPagesStay) {
    // Asked of the platform and not of the parameter. The last three expectations turn on it:
    // beside Record a tablet keeps Growth active with its options and settings in sight, while a
    // phone gives all three up.
    const bool isPhone = Brantor::Platform::Current()._IsPhone();
    const auto showsOptions = [this](ToolsIds tool) {
        return IsSeen(Tool(tool)._mainToggle->_OptionsHolder->Object());
    };
    const SceneObject& settings = CanvasUIReferencesHolder::s_Instance()->_GenericToolsPanel->Object();
    Use(ToolsIds::Web, true);
    Use(ToolsIds::Growth, true);
    Tool(ToolsIds::Growth).ToggleSettings(true); // phones have them open
    RunFor(1);
    EXPECT_TRUE(IsSeen(settings));
    Use(ToolsIds::Record, true);
    EXPECT_TRUE(showsOptions(ToolsIds::Record));
    EXPECT_TRUE(Tool(ToolsIds::Web)._IsActive());
    EXPECT_EQ(Tool(ToolsIds::Growth)._IsActive(), !isPhone);
    EXPECT_EQ(showsOptions(ToolsIds::Growth), !isPhone);
    EXPECT_EQ(IsSeen(settings), !isPhone);
}
