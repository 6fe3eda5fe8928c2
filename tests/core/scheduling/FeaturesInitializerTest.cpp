/*
 * Checks that a player's features start and stop in the order listed for the module in force. A
 * template gives the player one list for anatomy and another for Dicom; each case sets the module,
 * runs both routines of the initializer and compares what the features wrote. They share one
 * trace, so its letters show the order and its dots show who waited for whom.
 */
#include "core/scheduling/FeaturesInitializer.h"
#include "core/AppModule.h"
#include "core/Components.h"
#include "core/ModuleSwitch.h"
#include "engine/Template.h"
#include "tests/SceneTest.h"

using namespace Engine;
using Brantor::AppModule;

namespace {

std::string trace;

/// Writes its object's name when it starts and, a frame later, an end.
struct Interactor : Component, Brantor::Scheduling::Coroutines::IFeature {
    RECORD(Interactor)
    Routine InitializeFeature(Action<>, Action<>, Action<>) override {
        trace += Object().Name();
        // The frame between name and dot tells one after the other from both at once: had b not
        // waited for a, the trace would be "ab.." instead of "a.b.".
        co_await NextFrame();
        trace += '.';
    }
    Routine DestroyFeature(Action<>, Action<>, Action<>) override {
        trace += "-" + Object().Name();
        co_return;
    }
};

} // namespace

TEST_F(SceneTest, APlayersFeaturesStartOneAfterTheOtherForTheCurrentModule) {
    RegisterCoreComponents();
    RegisterComponents<Interactor>();
    const auto player = Template::Parse(R"(
        <Object name="Player">
            <FeaturesInitializer>
                <anatomyFeatures><features value="a"/><features value="b"/></anatomyFeatures>
                <dicomFeatures><features value="a"/><features value="wrong"/><features value="b"/></dicomFeatures>
            </FeaturesInitializer>
            <Object name="a"><Interactor/></Object>
            <Object name="b"><Interactor/></Object>
            <Object name="wrong"/>
        </Object>)",
                                        "player");
    ASSERT_TRUE(player) << player.Why();
    const auto features = player->Instantiate<FeaturesInitializer>(Scene());

    // The Dicom list names an object without a feature between a and b. The run ends there, so b
    // is neither started nor stopped.
    const struct {
        AppModule module;
        const char *started, *stopped;
        std::vector<std::string> errors;
    } cases[] = {
        {AppModule::Anatomy, "a.b.", "-a-b", {}},
        {AppModule::Dicom,
         "a.",
         "-a",
         {"Object Given In Dicom Features Does Not Implement IFeature",
          "Objects Given In Dicom Features Do Not Implement IFeature"}},
        {AppModule::Quiz, "", "", {}},
        {AppModule::Ultrasound, "", "", {}},
    };
    for (const auto& [module, started, stopped, complaints] : cases) {
        Brantor::ModuleSwitch::Current()._AppModule = module;
        trace.clear();
        Scene().Routines().Start(features->InitializeFeature());
        for (int i = 0; i < 4; ++i)
            Frame();
        EXPECT_EQ(trace, started);
        trace.clear();
        // No frame is needed before comparing: Start runs a routine up to its first wait, and an
        // Interactor doesn't wait here.
        Scene().Routines().Start(features->DestroyFeature());
        EXPECT_EQ(trace, stopped);
        EXPECT_EQ(TakeErrors(), complaints);
    }
}
