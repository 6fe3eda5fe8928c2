/*
 * Presses the side buttons of a viewport window and checks where two nested transforms end up,
 * first alone and then in a room. A side is shown by turning the holder, while the volume inside
 * it goes back to no rotation; the middle button moves both to the origin and leaves the holder's
 * turn alone. The tests disturb the transforms before a press, so that a right result has to come
 * from that press, and look only after RunFor has given the move time to end.
 */
#include "tools_ui/ViewportUIListeners.h"

#include "engine/ui/Button.h"
#include "interaction/camera/ViewportManager.h"
#include "tests/multiuser/FakeRoom.h"
#include "tests/ui/InterfaceTest.h"
#include "tools_ui/Components.h"
#include "tools_ui/ViewportPanel.h"

using namespace Engine;

namespace {

/// The window with the sides, over a holder and a volume that the user has turned and moved in it.
class ViewportTest : public InterfaceTest {
protected:
    ViewportTest() {
        RegisterToolsUiComponents();
        // The volume is a child of the holder, so its position and rotation are local to it and a
        // turn of the holder carries it along.
        holder = Scene().Create("Holder").Transform();
        volume = Scene().Create("Volume", &*holder).Transform();
        runtime->Assets().Template("ViewportWindow").Instantiate(Scene(), &canvas->Transform());
        holder->Object().Add<ViewportManager>().Initialize(Consts::DICOM_OBJECT_FACES, volume);
        views = ViewportUIListeners::instance();
        Run(views->InitializeFeature());
        views->Object().Get<ViewportPanel>()->OpenPanel(false);
    }
    void Disturb() {
        for (const Handle<Transform>& each : {holder, volume}) {
            each->SetLocalPosition({0.3f, 0.1f, -0.2f});
            each->SetLocalEuler({40, 70, 10});
        }
    }
    void Press(const char* icon) {
        views->Transform().Find(std::string("Buttons/") + icon)->Object().Get<Button>()->Click();
    }
    // The dot product of two unit quaternions is the cosine of half the angle between them, so
    // 0.99999 lets about half a degree pass. The absolute value is needed because q and -q are the
    // same rotation.
    static bool IsTurned(const Transform& object, const Vector3& degrees) {
        return std::abs(glm::dot(object.LocalRotation(), FromEuler(degrees))) > 0.99999f;
    }

    Handle<Transform> holder, volume;
    Handle<ViewportUIListeners> views;
};

} // namespace

TEST_F(ViewportTest, EachSideIsSeenHoweverTheVolumeWasTurned) {
    const struct {
        const char* icon;
        Vector3 degrees;
    } sides[] = {{"I0085", {-90, 0, 0}},   {"I0088", {-90, 180, 0}}, {"I0089", {-90, 0, 90}},
                 {"I0087", {-90, 0, -90}}, {"I0090", {0, 0, 0}},     {"I0086", {180, 0, 0}}};
    for (const auto& [icon, degrees] : sides) {
        Disturb();
        Press("I0087"); // the one pressed last wins
        // Shorter than the 0.5 s that a turn is given to finish, so the second press can meet the
        // first turn still under way.
        RunFor(0.1f);
        Press(icon);
        RunFor(0.5f);
        EXPECT_TRUE(IsTurned(*holder, degrees)) << icon;
        EXPECT_TRUE(IsTurned(*volume, {0, 0, 0})) << icon;
        EXPECT_EQ(holder->LocalPosition(), Vector3(0.3f, 0.1f, -0.2f)) << icon;
    }
}

TEST_F(ViewportTest, TheMiddleLeavesTheSide) {
    Disturb();
    Press("I0008");
    RunFor(0.5f);
    EXPECT_EQ(holder->LocalPosition(), Vector3(0));
    EXPECT_EQ(volume->LocalPosition(), Vector3(0));
    // The turn from Disturb has to survive: the middle resets positions, not the holder's
    // rotation.
    EXPECT_TRUE(IsTurned(*holder, {40, 70, 10}));
}

TEST_F(ViewportTest, ARoomSeesTheSameSide) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Press("I0090");
    Press("I0008");
    ASSERT_EQ(room.sent.size(), 2u);
    EXPECT_EQ(room.sent[0].first, 5900);
    EXPECT_EQ(*room.sent[0].second.at("ViewFace").As<std::int32_t>(), 0);
    EXPECT_EQ(*room.sent[1].second.at("ViewFace").As<std::int32_t>(), 6);

    RunFor(0.5f);
    // 5 has to turn the holder as I0088 does, 7 has to bring it to the origin as the middle does,
    // and -3 has to do neither. Disturb before each message keeps the result of the one before
    // from counting.
    for (const int view : {5, -3, 7}) {
        Disturb();
        room.OnReceived(5900, {{"ViewFace", NetValue(view)}, {"Order", NetValue(view + 20)}});
        RunFor(0.5f);
        EXPECT_EQ(IsTurned(*holder, {-90, 180, 0}), view == 5);
        EXPECT_EQ(holder->LocalPosition() == Vector3(0), view == 7);
    }
    EXPECT_EQ(room.sent.size(), 2u) << "nothing is sent back";
}
