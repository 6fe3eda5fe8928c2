#include "accounts/settings/PlayerRegistry.h"
#include "engine/xr/Headset.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "ui/headset/EnvironmentManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/themes/ThemeManager.h"

using namespace Brantor::Anatomy;
using namespace Engine;

namespace {

/// The anatomy module's menu before a user with a headset.
class HeadsetMenuTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        auto worn = std::make_unique<ScriptedHeadset>();
        headset = worn.get();
        runtime->Headset().Add(std::move(worn));
        EnterAnatomy();
        RunFor(2);
        panel = Menu()._Canvas->FindInChildren<LeftPanelVRUIManager>();
        ASSERT_TRUE(panel);
    }
    static Handle<Camera> Eyes() { return Brantor::Session::Current().PlayerCamera(); }
    int Places() {
        int places = 0;
        for (const Engine::Transform* root : Scene().Roots()) {
            const std::string& name = root->Object().Name();
            places += name == "Stars" || name == "BlueRoom" || name == "Hall";
        }
        return places;
    }

    ScriptedHeadset* headset = nullptr;
    Handle<LeftPanelVRUIManager> panel;
};

} // namespace

TEST_F(HeadsetMenuTest, IsPinnedToTheHandAndGoesBackToWhereItStood) {
    const Matrix4 before = panel->Transform().WorldMatrix();
    const Handle<VrUiDrag> header = panel->Object().FindInChildren<VrUiDrag>();
    const Handle<Toggle> pin =
        panel->Transform().Find("Header/Pin")->Parent()->Object().FindInChildren<Toggle>();
    pin->SetIsOn(true);
    Frame();
    const Vector3 inHand = panel->Transform().Position();
    headset->report.HandAt(HandSide::Left).aim.position += Vector3(0, 0.25f, 0);
    Frame();
    Frame();
    EXPECT_LT(glm::distance(panel->Transform().Position(), inHand + Vector3(0, 0.25f, 0)), 1e-3f);
    const Vector3 toEyes = Eyes()->Transform().Position() - panel->Transform().Position();
    EXPECT_LT(glm::dot(panel->Transform().Rotation() * Vector3(0, 0, 1), toEyes), 0) << "seen from behind";
    EXPECT_FALSE(header->IsActive());

    pin->SetIsOn(false);
    Frame();
    EXPECT_EQ(panel->Transform().WorldMatrix(), before);
    EXPECT_TRUE(header->IsActive());
}

TEST_F(HeadsetMenuTest, IsCarriedByItsHeader) {
    const Handle<VrUiDrag> header = panel->Object().FindInChildren<VrUiDrag>();
    SceneObject& hand = Scene().Create("Hand");
    hand.Transform().SetPosition({0.2f, 1, 2});
    const Vector3 offset = hand.Transform().PointToLocal(panel->Transform().Position());
    const Quaternion turn = panel->Transform().Rotation();
    header->OnGrab(hand.Transform());
    hand.Transform().SetRotation(FromEuler({0, 90, 0}));
    Frame();
    EXPECT_LT(glm::distance(hand.Transform().PointToLocal(panel->Transform().Position()), offset), 1e-4f);
    EXPECT_GT(std::abs(glm::dot(panel->Transform().Rotation(), FromEuler({0, 90, 0}) * turn)), 0.9999f);

    header->Object().SetActive(false);
    EXPECT_FALSE(header->_IsGrabed());
    EXPECT_TRUE(hand.Transform().Children().empty());
}

TEST_F(HeadsetMenuTest, TheSurroundingsThatWereChosenLastStay) {
    const Color plain = Eyes()->Background();
    EXPECT_EQ(plain, ThemeManager::Instance()->_CurrentTheme._CameraBackground);
    EXPECT_EQ(PlayerRegistry::GetEnvironmentIndex(), 0);

    for (int press = 0; press < 7; ++press) {
        EnvironmentManager::Instance()->CycleEnvironmets();
        RunFor(0.1f);
    }
    RunFor(3);
    EXPECT_EQ(PlayerRegistry::GetEnvironmentIndex(), 2);
    EXPECT_EQ(Places(), 1);
    EXPECT_FALSE(LoadingUIManager::IsShown());
    EXPECT_EQ(Eyes()->Background(), Color(0, 0, 0, 1));

    for (int press = 0; press < 4; ++press)
        EnvironmentManager::Instance()->CycleEnvironmets();
    RunFor(2);
    EXPECT_EQ(Places(), 0);
    EXPECT_TRUE(runtime->Headset().AreSurroundingsShown());
    EXPECT_EQ(Eyes()->Background().a, 0);
    ThemeManager::Instance()->ApplyTheme();
    EXPECT_EQ(Eyes()->Background().a, 0);

    EnvironmentManager::Instance()->CycleEnvironmets(); // one that comes when the module has gone
    Brantor::ModuleSwitch::Current().Close(Brantor::AppModule::Anatomy);
    WaitForLobby();
    EXPECT_EQ(Places(), 0);
    EXPECT_FALSE(runtime->Headset().AreSurroundingsShown());
}

TEST_F(HeadsetMenuTest, OneWindowAtATimeTakesItsPlace) {
    const auto isSeen = [](const Handle<PanelBase>& window) { return window->IsPanelActive(); };
    const Handle<PanelBase> menu = Menu()._CanvasUIReferencesHolder->_MainMenuPanel,
                            systems = Menu()._CanvasUIReferencesHolder->_SystemsPanel;
    EXPECT_TRUE(isSeen(menu));
    EXPECT_FALSE(isSeen(systems));
    Switch("Systems", true);
    RunFor(1);
    EXPECT_FALSE(isSeen(menu));
    EXPECT_TRUE(isSeen(systems));
    EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::Model);
    Switch("Systems", false);
    RunFor(1);
    EXPECT_TRUE(isSeen(menu));
    EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::None);
}
