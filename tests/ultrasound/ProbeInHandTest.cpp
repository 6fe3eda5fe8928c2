/*
 * Plays a user with a headset against the running application: a test writes poses, triggers,
 * grips and sticks into a scripted headset's report and lets time run, so that the application can
 * react. The right hand holds the probe and the left one mostly clicks in the windows. Results are
 * read from the module, its windows and the messages that a FakeRoom has collected; messages given
 * to its OnReceived stand for those of other users. A change of the report needs a RunFor after
 * it, which the hand helpers bring with them.
 */
#include "anatomy/AnatomyDataManager.h"
#include "engine/Box.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Cipher.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "tests/ApplicationTest.h"
#include "tests/HitsAlong.h"
#include "tests/WearHeadset.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/languages/LanguagesController.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/menu/MenuUIController.h"
#include "ultrasound/BedLift.h"
#include "ultrasound/PicturePaint.h"
#include "ultrasound/SharedPicture.h"
#include "ultrasound/Skin.h"
#include "ultrasound/UltrasoundLayers.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound/UltrasoundSelection.h"
#include "ultrasound_ui/UltrasoundUIManager.h"
#include "ultrasound_ui/UltrasoundUITools.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <vector>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Ultrasound;
using Brantor::Anatomy::AnatomyDataManager;

namespace {

/// Somebody with a headset stands beside the bed, the right hand for the probe, the left one for the windows.
class ProbeInHandTest : public ApplicationTest {
protected:
    explicit ProbeInHandTest(StartOptions options = {.drawing = false})
        : ApplicationTest(std::move(options)) {}

    void SetUp() override {
        OpenLobby({.product = ProductType::vr_windows, .service = "none"});
        headset = WearHeadset(*runtime);
        LobbyManager::Instance()->OpenUltrasound();
        ASSERT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Ultrasound; }));
        RunFor(2);
    }
    static UltrasoundManager& Module() { return *UltrasoundManager::Instance(); }
    static Transform& Probe() { return Module().Probe->Transform(); }
    UltrasoundUIManager& Window() { return *Scene().FindComponent<UltrasoundUIManager>(); }
    const std::string& Name() { return Window().OrganSelectionText->Text(); }

    // The report is in the rig's own space, so the world pose is converted with the rig as it
    // stands now. Aim and grip get the same pose: the hand points where it holds.
    void Move(HandSide side, const Vector3& place, const Quaternion& turn) {
        HandReport& hand = headset->report.HandAt(side);
        hand.aim = hand.grip = HeadsetRig::Current()->FromWorld({place, turn});
        RunFor(0.05f);
    }
    void Squeeze(float strength) {
        headset->report.HandAt(HandSide::Right).squeeze = strength;
        RunFor(0.1f);
    }
    void Pull(float strength, HandSide side = HandSide::Left) {
        headset->report.HandAt(side).trigger = strength;
        RunFor(0.05f);
    }
    void PointAt(const Image& picture, const Vector2& share) { PointAt(picture.Area(), share); }
    // A share of (0.5, 0.5) is the middle of the area; beyond 0 to 1 it points beside it, as a
    // drawing test does with 1.2. The hand is placed anew from the head each time: 0.2 m to its
    // side, 0.3 m down, 0.1 m ahead.
    void PointAt(const AnchoredRect& area, const Vector2& share, HandSide side = HandSide::Left) {
        const Rect rect = area.LocalRect();
        const Vector3 there = area.PointToWorld(Vector3(rect.Position() + share * rect.Size(), 0));
        const HeadsetRig& user = *HeadsetRig::Current();
        const Pose stands{user.InWorld(headset->report.head).position, user.Looks()};
        const Vector3 hand = stands * Vector3(side == HandSide::Left ? -0.2f : 0.2f, -0.3f, 0.1f);
        Move(side, hand, LookAlong(glm::normalize(there - hand)));
    }
    /// Straight down, or leaning towards the head; turned about itself by `roll` degrees.
    void Hold(const Vector3& above, float lean = 0, float roll = 0) {
        // The columns say where the hand's axes go: its z, along which it points, goes to -y. They
        // form a right-handed set, as quat_cast needs a pure rotation.
        const Quaternion down =
            glm::quat_cast(glm::mat3(Vector3(0, 0, 1), Vector3(-1, 0, 0), Vector3(0, -1, 0)));
        // Read from the right: the roll turns the hand about its own z, then it is pointed down,
        // then it leans about the world's x. A lean of 90 degrees would point it at -z, towards
        // the head.
        Move(HandSide::Right, above,
             glm::angleAxis(glm::radians(lean), Vector3(1, 0, 0)) * down *
                 glm::angleAxis(glm::radians(roll), Vector3(0, 0, 1)));
        RunFor(0.25f); // a picture comes
    }
    /// Where a part lies in the picture: as its mesh says, not the picture. Nothing where it doesn't.
    static std::optional<Vector2> Find(const SceneObject& part) {
        // Samples 59 by 59 places of the picture's plane and asks the meshes at each, then takes
        // the place with the most neighbours, so that a click there keeps off the rim.
        const Camera& camera = *Module().Probe->USCamera;
        const Vector2 size = camera.PixelSize(), half = Vector2(size.x / size.y, 1) * camera.HalfHeight();
        const Quaternion turn = camera.Transform().Rotation();
        const Vector3 normal = turn * Vector3(0, 0, 1);
        constexpr unsigned Organs = 1u << Layers::Parts | 1u << Layers::PickedPart;
        enum class Side { None, Within, Cavity }; // hollow parts have a surface inside
        // Hits on other parts are passed over; the first one on this part decides. If its surface
        // faces along the ray, the ray leaves the part and so began within it; if it faces against
        // the ray, the ray began outside the substance.
        const auto meets = [&part](const Ray& ray) {
            for (const PickHit& hit : HitsAlong(ray, Organs, 0.4f)) {
                const Handle<MeshRenderer> piece = hit.collider->Object().Get<MeshRenderer>();
                if (piece && &piece->Solid() == &part)
                    return glm::dot(hit.outward, ray.direction) > 0 ? Side::Within : Side::Cavity;
            }
            return Side::None;
        };
        // The substance is preferred unless the hollow has more than four times as many places:
        // with 10 within, 40 in the cavity still give the wall, 41 the cavity.
        std::vector<Vector2> within, cavity;
        constexpr int Steps = 60;
        for (int y = 1; y < Steps; ++y) {
            for (int x = 1; x < Steps; ++x) {
                const Vector2 share = Vector2(x, y) / float(Steps);
                const Vector3 place =
                    camera.Transform().Position() + turn * Vector3((share * 2.0f - 1.0f) * half, 0);
                const Side side = meets({place, normal});
                // Both rays, to either side of the plane, have to agree. A place in front of the
                // whole part drops out, since the ray that leads away finds nothing.
                if (side != Side::None && side == meets({place, -normal}))
                    (side == Side::Within ? within : cavity).push_back(share);
            }
        }
        // A vessel's wall is thin.
        const std::vector<Vector2>& places = within.size() * 4 >= cavity.size() ? within : cavity;
        const auto around = [&places](const Vector2& share) {
            return std::ranges::count_if(
                places, [&share](const Vector2& other) { return glm::distance(share, other) < 0.06f; });
        };
        return places.empty() ? std::nullopt : std::optional(*std::ranges::max_element(places, {}, around));
    }

    ScriptedHeadset* headset = nullptr;
};

class DrawingOnPictureTest : public ProbeInHandTest {
protected:
    DrawingOnPictureTest() : ProbeInHandTest({.size = {400, 200}}) {}

    UltrasoundUITools& Tools() { return *Window().UltrasoundUIToolsPanel; }
    // The hand is on the first point before the trigger is pulled, so the line begins there and
    // not where the hand was last. The way must not be empty, as its first point is read.
    void Draw(std::initializer_list<Vector2> way) {
        const Image& picture = *Tools().paintTool->Object().Get<Image>();
        PointAt(picture, *way.begin());
        Pull(1);
        for (const Vector2& share : way)
            PointAt(picture, share);
        Pull(0);
    }
};

} // namespace

TEST_F(ProbeInHandTest, OrgansAreReachedAndNamed) {
    // The hand comes within reach of the resting probe first; the squeeze then takes it, and it
    // stays held for all stations.
    Hold(Probe().Position() + Vector3(0, 0.12f, 0));
    Squeeze(1);
    const struct {
        const char* station;
        USProbesIDs probe;
        const char* aim; // the part above whose middle the probe is held
        Vector3 beside;  // that, in metres; x to the patient's right, z to the feet
        bool isAimed;    // it leans towards that middle
        float roll;      // degrees
        std::vector<const char*> seen;
    } stations[] = {
        {"aorta", USProbesIDs::Curved, "N12420010", {-0.06f, 0, 0.02f}, false, 0, {"N04330010"}},
        {"liver and kidney",
         USProbesIDs::Curved,
         "N12410010",
         {0.018f, 0, -0.03f},
         false,
         90,
         {"N11430010", "N12410030"}},
        {"gallbladder", USProbesIDs::Curved, "N11430060", {0, 0, 0}, false, 0, {"N11430060"}},
        {"bladder", USProbesIDs::Curved, "N12530010", {0, 0, 0}, false, 0, {"N12530010"}},
        {"heart from below", USProbesIDs::Cardiac, "N08320020", {0, 0, 0.1f}, true, 0, {"N08320020"}},
        {"thyroid", USProbesIDs::Linear, "N10230010", {0, 0, 0}, false, 0, {"N10230010"}},
        {"carotid", USProbesIDs::Linear, "N10230010", {0.02f, 0, 0}, false, 0, {"N04210010"}},
        {"femoral vessels",
         USProbesIDs::Linear,
         "N04710010",
         {0, 0, -0.13f},
         false,
         0,
         {"N04710010", "N05710010"}},
    };
    for (const auto& [station, probe, aim, beside, isAimed, roll, seen] : stations) {
        SCOPED_TRACE(station);
        Module().LoadProbe(probe);
        // The greatest depth is the loaded probe's own, so it is read after LoadProbe.
        Module().ChangeDepth(Module().CurrentProbeSettings.MaxDepth);
        const Handle<SceneObject> target = AnatomyDataManager::Instance()->SpawnedObject(aim);
        ASSERT_TRUE(target);
        const Vector3 middle = BoundsOf(*target).Center() + beside;
        const auto skin = Skin::Under({{middle.x, 2, middle.z}, {0, -1, 0}});
        ASSERT_TRUE(skin);
        // `middle` was shifted by `beside` above; taking that off again gives the part's real
        // middle, so this leads from the skin to the part.
        const Vector3 way = middle - beside - skin->point;
        // For the heart the probe stands 0.1 m nearer to the feet: if the part's middle were 0.1 m
        // below the skin, `way` would be (0, -0.1, -0.1) and the lean 45 degrees towards the head.
        const float lean = isAimed ? std::atan2(-way.z, -way.y) : 0;
        Hold(skin->point + 0.1f * Vector3(0, std::cos(lean), std::sin(lean)), glm::degrees(lean), roll);
        for (const char* id : seen) {
            const Handle<SceneObject> part = AnatomyDataManager::Instance()->SpawnedObject(id);
            const std::optional<Vector2> place = Find(*part);
            ASSERT_TRUE(place) << id << " isn't in the picture";
            PointAt(*Window().Usview, *place);
            Pull(1);
            Pull(0);
            EXPECT_EQ(Name(), Languages::LanguagesController::Instance()->ReturnTranslationofId(id));
            // A lookup that hands back the id itself could pass the comparison above; this catches
            // it.
            EXPECT_NE(Name(), id);
        }
    }
}

TEST_F(ProbeInHandTest, WindowsOpenWhereTheUserLooks) {
    const struct {
        const char* function;
        const PanelBase& window;
    } rows[] = {{"Network", *Window()._NetworkPanel}, {"Settings", *MenuUIController::Instance()}};
    for (const auto& [function, window] : rows) {
        for (const float yaw : {120.0f, -70.0f}) {
            headset->report.head.rotation = FromEuler({0, yaw, 0});
            RunFor(0.1f);
            Window().Switch(function, true);
            RunFor(0.5f);
            // In the camera's own space x is to the side and z ahead, so the window has to be
            // straight in front and more than half a metre away, whatever the yaw. Its height
            // isn't checked.
            const Vector3 fromEyes = Session::Current().PlayerCamera()->Transform().PointToLocal(
                window.Transform().Parent()->Position());
            EXPECT_NEAR(fromEyes.x, 0, 0.01f) << function;
            EXPECT_GT(fromEyes.z, 0.5f) << function;
            Window().Switch(function, false);
        }
    }
}

TEST_F(ProbeInHandTest, ItsOwnButtonClosesWhatOpensFromEveryPlace) {
    constexpr float Standing = 1.6f, Sitting = 1.15f;
    const struct {
        AnchoredRect& button;
        const PanelBase& window;
    } rows[] = {{*Window().SettingsRect, *MenuUIController::Instance()},
                {*Window().NetworkTgglRect, *Window()._NetworkPanel}};
    for (const Vector2& place :
         {Vector2(0.66f, -0.2f), Vector2(-0.66f, -0.2f), Vector2(-1, 0.3f), Vector2(0.8f, -0.8f),
          Vector2(1.5f, 0.5f), Vector2(0.3f, 1.3f), Vector2(1.2f, -1.2f), Vector2(-1.2f, 1.2f)}) {
        for (const float height : {Standing, Sitting}) {
            const Vector3 eyes(place.x, height, place.y);
            for (const auto& [button, window] : rows) {
                const auto look = [&] {
                    headset->report.head = HeadsetRig::Current()->FromWorld(
                        {eyes, LookAlong(button.PointToWorld({button.LocalRect().Center(), 0}) - eyes)});
                };
                look();
                RunFor(1); // the windows turn to him
                // The button may have moved with its window in the second before, so the head is
                // aimed again.
                look();
                for (const HandSide side : HandSides) {
                    // Each hand opens and then closes, so the window is closed again for the next
                    // one. A missed click would turn the following expectations round as well.
                    for (const bool isOpen : {true, false}) {
                        PointAt(button, Vector2(0.5f), side);
                        Pull(1, side);
                        Pull(0, side);
                        RunFor(0.5f);
                        EXPECT_EQ(window.IsPanelActive(), isOpen)
                            << button.Object().Name() << " from " << place.x << " " << place.y << " "
                            << height << (side == HandSide::Left ? " left" : " right");
                    }
                }
            }
        }
    }
}

TEST_F(ProbeInHandTest, SkinStopsItAndItReturnsThere) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Vector3 start = Probe().Position();
    Hold(start + Vector3(0, 0.11f, 0));
    Squeeze(1);
    // The hand sinks by up to 0.08 m, which would take a freely held probe as far into the body;
    // its height may differ by 0.02 m at most from where it began.
    for (const float depth : {0.0f, 0.04f, 0.08f}) {
        Hold(start + Vector3(0, 0.11f - depth, -0.02f));
        EXPECT_NEAR(Probe().Position().y, start.y, 0.02f) << depth;
    }
    const Vector3 rested = Probe().Position();
    Hold(start + Vector3(0, 0.4f, 0.1f));
    EXPECT_GT(Probe().Position().y, start.y + 0.2f);
    // Let go in the air, it goes back to where it last lay on the skin, and the last message has
    // to tell the room that place.
    Squeeze(0);
    RunFor(1);
    EXPECT_LT(glm::distance(Probe().Position(), rested), 0.01f);
    EXPECT_EQ(room.sent.back().first, 8400);
    EXPECT_LT(glm::distance(*room.sent.back().second.at("ProbePos").As<Vector3>(), rested), 0.01f);
}

TEST_F(ProbeInHandTest, TheBedCarriesBodyAndProbe) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const BedLift& bed = *Module().Object().Get<BedLift>();
    const Transform& body = *AnatomyDataManager::Instance()->_ModelHolder();
    const Vector3 rested = Probe().Position(), onBody = body.PointToLocal(rested);
    ASSERT_TRUE(Module().SaveProbePosition("Here"));
    const auto push = [this](HandSide side, float up) {
        headset->report.HandAt(side).stick = {0, up};
        RunFor(3);
        headset->report.HandAt(side).stick = {};
        RunFor(0.5f);
    };
    push(HandSide::Left, 1);
    EXPECT_NEAR(Probe().Position().y - rested.y, 0.1f, 0.005f);
    // Searches from the newest message back. One with the key must have been sent, since the
    // result is read unchecked. The reference points into room.sent, so it must not be kept while
    // more is sent.
    const auto lastOf = [&room](int key) -> const NetValues& {
        const auto newestFirst = room.sent | std::views::reverse;
        return std::ranges::find(newestFirst, key, [](const auto& one) { return one.first; })->second;
    };
    EXPECT_LT(glm::distance(*lastOf(8400).at("ProbePos").As<Vector3>(), Probe().Position()), 0.001f);
    push(HandSide::Right, -1);
    EXPECT_NEAR(bed.Tilt(), -15, 0.01f) << "the head is up";
    EXPECT_LT(glm::distance(body.PointToLocal(Probe().Position()), onBody), 0.001f);
    const auto skin = Skin::Near(Probe().Position(), Probe().Rotation() * Vector3(0, 0, 1), 0.02f);
    EXPECT_TRUE(skin) << "it lies on it";

    // Elsewhere on the body, and then back by what was saved before.
    Module().Probe->PlaceAt(Probe().Position() + Vector3(0, 0, 0.1f), Probe().Rotation());
    // The place was saved before the bed moved and is loaded with the bed tilted, so it matches
    // just if it was kept relative to the body.
    Module().LoadProbePosition(*Module().ProbePositions().back());
    EXPECT_LT(glm::distance(body.PointToLocal(Probe().Position()), onBody), 0.001f);

    // Copied out, as the next push sends more. It holds the tilt of -15 degrees, which the room
    // hands back after the bed was tilted to 15.
    const Quaternion turn = *lastOf(600).at("Rotation").As<Quaternion>();
    push(HandSide::Right, 1);
    EXPECT_NEAR(bed.Tilt(), 15, 0.01f);
    room.OnReceived(600, {{"Rotation", turn}, {"Order", 1}});
    RunFor(1);
    EXPECT_NEAR(bed.Tilt(), -15, 0.1f);
}

TEST_F(ProbeInHandTest, APickIsSharedAndFollowed) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const char* aorta = "N04330010";
    const std::optional<Vector2> place = Find(*AnatomyDataManager::Instance()->SpawnedObject(aorta));
    ASSERT_TRUE(place);
    PointAt(*Window().ClipView, *place);
    Pull(1);
    Pull(0);
    ASSERT_FALSE(room.sent.empty());
    EXPECT_EQ(room.sent.back().first, 900);
    EXPECT_EQ(*room.sent.back().second.at("SelectItem").As<std::string>(), aorta);

    room.OnReceived(900, {{"SelectItem", "N11430010"}, {"Order", 1}});
    RunFor(0.1f);
    EXPECT_EQ(Module().Object().Get<UltrasoundSelection>()->SelectedId(), "N11430010");
    EXPECT_EQ(Name(), "Point at an organ") << "it isn't in the picture";

    room.BecomeMember(); // and only watches
    // The first place is on the aorta, the second in the corner: a member's click changes the
    // selection at neither.
    for (const Vector2& elsewhere : {*place, Vector2(0.01f)}) {
        PointAt(*Window().ClipView, elsewhere);
        Pull(1);
        Pull(0);
        EXPECT_EQ(Module().Object().Get<UltrasoundSelection>()->SelectedId(), "N11430010");
    }
}

TEST_F(DrawingOnPictureTest, LinesAreDrawnOnTheFrozenPicture) {
    UltrasoundUITools& tools = Tools();
    tools.OpenToolsUI(true);
    RunFor(1);
    Draw({{0.2f, 0.4f}, {0.3f, 0.5f}, {0.4f, 0.6f}});
    ASSERT_EQ(tools.paintTool->GetLines().size(), 1u);
    const Tools::LineData line = tools.paintTool->GetLines()[0];
    EXPECT_EQ(line._LineWidth, 20);
    EXPECT_LT(glm::distance(Vector2(line._LinePoints.back()), {0.4f, 0.6f}), 0.01f);

    // The way leads back into the picture with the trigger still held, but the line isn't taken up
    // again: its last point stays (0.8, 0.5).
    Draw({{0.8f, 0.5f}, {1.2f, 0.5f}, {0.5f, 0.5f}}); // beside the picture it ends
    ASSERT_EQ(tools.paintTool->GetLines().size(), 2u);
    EXPECT_LT(glm::distance(Vector2(tools.paintTool->GetLines()[1]._LinePoints.back()), {0.8f, 0.5f}), 0.01f);

    tools.OpenToolsUI(true); // again
    EXPECT_EQ(tools.paintTool->GetLines().size(), 2u);

    Picture copy{100, 100, std::vector<std::uint8_t>(40000)};
    tools.paintTool->DrawOnto(copy);
    // The share (0.3, 0.5) is column 30 of row 50. The other pixel, in row 30, is 0.2 of the
    // height away from the line.
    EXPECT_GT(copy.pixels[(50 * 100 + 30) * 4], 30) << "on the line, from the upper left";
    EXPECT_EQ(copy.pixels[(30 * 100 + 30) * 4], 0);

    tools.OpenToolsUI(false);
    EXPECT_FALSE(tools.paintTool->HasLines());
}

TEST_F(DrawingOnPictureTest, OfTwoPicturesAtOnceTheLaterOneStays) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Picture other{2, 1, std::vector<std::uint8_t>(8, 255)};
    const std::vector<Tools::LineData> lines(3, {Color::White(), 20, {Vector3(0.5f, 0.5f, 0)}});
    // In the first round the room hasn't yet taken the own lines when the other picture comes, so
    // the own picture is the later one and stays with its one line. In the second it has, so the
    // picture of two pixels and its three lines replace it.
    for (const bool isOwnLater : {true, false}) {
        Tools().OpenToolsUI(true);
        RunFor(1);
        const std::vector<std::uint8_t> frozen = Tools().paintTool->Frozen()->pixels;
        // Settles what was sent up to the opening, so that just the drawing is still open.
        room.OnTaken(room.actionsSent);
        Draw({{0.2f, 0.4f}, {0.4f, 0.6f}});
        RunFor(1);
        if (!isOwnLater)
            room.OnTaken(room.actionsSent);
        room.OnReceived(SharedPicture.Key(), SharedPicture.Named(true, ToBase64(ToPng(other)), lines),
                        "anna");
        RunFor(1);
        EXPECT_TRUE(Tools().paintTool->Frozen()->pixels == (isOwnLater ? frozen : other.pixels));
        EXPECT_EQ(Tools().paintTool->GetLines().size(), isOwnLater ? 1u : 3u);
        Tools().OpenToolsUI(false);
        RunFor(1);
    }
}

TEST_F(DrawingOnPictureTest, ARoomSeesThePictureOnWhichItsHostDraws) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    UltrasoundUITools& tools = Tools();
    // `isOpen` is what others see: a frozen picture is not shown to them until something is drawn
    // on it, and then it stays open until the host closes.
    const struct {
        const char* what;
        std::function<void()> act;
        bool isOpen; // at the others
        std::size_t lines;
    } steps[] = {
        {"freezes", [&] { tools.OpenToolsUI(true); }, false, 0},
        {"draws",
         [&] {
             Module().LoadProbe(USProbesIDs::Linear); // which the frozen picture doesn't show
             Draw({{0.2f, 0.4f}, {0.4f, 0.6f}});
         },
         true, 1},
        {"lets somebody in", [&] { room.Come({"late"}); }, true, 1},
        {"clears all", [&] { tools.paintTool->ClearPaint(); }, true, 0},
        {"closes", [&] { tools.OpenToolsUI(false); }, false, 0},
    };
    std::vector<std::vector<std::pair<int, NetValues>>> sent;
    std::vector<std::uint8_t> frozen;
    // The messages are sorted by the step that caused them: the exchange leaves the room's list
    // empty for the next one. The picture is remembered after the first step, to compare with what
    // the members get.
    for (const auto& step : steps) {
        step.act();
        RunFor(1);
        sent.push_back(std::exchange(room.sent, {}));
        if (sent.size() == 1)
            frozen = tools.paintTool->Frozen()->pixels;
    }

    // The same application now plays the other side and receives what it has sent itself as host.
    room.BecomeMember();
    const auto follow = [&](std::size_t step) {
        for (const auto& [key, values] : sent[step])
            room.OnReceived(key, values);
        RunFor(1);
        EXPECT_EQ(tools.IsPanelActive(), steps[step].isOpen) << "the host " << steps[step].what;
        EXPECT_EQ(tools.paintTool->GetLines().size(), steps[step].lines) << steps[step].what;
        if (steps[step].isOpen)
            EXPECT_TRUE(tools.paintTool->Frozen()->pixels == frozen) << steps[step].what;
    };
    for (std::size_t step = 0; step < std::size(steps); ++step)
        follow(step);

    // The messages of this one step have to suffice: the tools were closed by the last step, and
    // picture and line come back from them alone.
    follow(2); // as the one who comes then
    Draw({{0.3f, 0.4f}, {0.5f, 0.6f}});
    // A member can neither add a line nor close the picture. Once the room has ended, the same
    // call closes it.
    tools.OpenToolsUI(false);
    EXPECT_TRUE(tools.IsPanelActive()) << "it is the host's";
    EXPECT_EQ(tools.paintTool->GetLines().size(), 1u);
    room.End();
    tools.OpenToolsUI(false);
    EXPECT_FALSE(tools.IsPanelActive());
}
