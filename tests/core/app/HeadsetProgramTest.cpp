#include "engine/Scheduler.h"
#include "engine/input/script/ScriptSteps.h"
#include "engine/xr/Headset.h"
#include "tests/ApplicationTest.h"

using namespace Brantor;

namespace {

class HeadsetProgramTest : public ApplicationTest {
protected:
    ~HeadsetProgramTest() override { Engine::Tracked::Dispose(steps); }

    std::string Do(const std::string& step) {
        const Engine::Running running = routines.Start(steps->Do(step));
        EXPECT_TRUE(WaitUntil([&] {
            routines.BeginFrame(1.0 / 64);
            routines.Advance();
            return running.HasEnded();
        }));
        return steps->Outcome() ? *steps->Outcome() : steps->Outcome().Why();
    }

    Engine::Scheduler routines;
    Engine::ScriptSteps* steps = new Engine::ScriptSteps(*runtime);
};

} // namespace

TEST_F(HeadsetProgramTest, TheUserStandsInTheLobbyAndOpensAModuleByHand) {
    OpenLobby({.product = ProductType::vr_windows, .service = "none"});
    EXPECT_EQ(Do("head 0,1.6,0"), "");
    EXPECT_EQ(runtime->Headset().HandsKind(), Engine::HandKind::Controller);
    const Engine::Handle<Engine::Camera> eyes = Session::Current().PlayerCamera();
    EXPECT_EQ(eyes->Eyes().size(), 2u);
    EXPECT_LT(glm::distance(eyes->Transform().Position(), Engine::Vector3(0, 1.6f, 2.8f)), 1e-4f);
    EXPECT_EQ(Do("fingers right open"), "");
    EXPECT_EQ(Do("click \"Anatomy\""), "");
    EXPECT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Anatomy; }));
}
