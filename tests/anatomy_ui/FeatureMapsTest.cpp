/*
 * Drives the window of a selected part through the feature maps of bones: which kinds a bone
 * offers, how a press shows one or takes it away, and what a map then does to selection, camera,
 * window and room. Bones are selected by id or by a click at their place on the screen, and
 * entries of the window are pressed by their visible text. The row of kinds is read back as a list
 * of strings, so one comparison covers order, availability and the shown kind. Changes that load
 * or move need time to pass before they are checked.
 */
#include "anatomy_ui/parts/FeatureMappingUIManager.h"

#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Toggle.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/camera/ShownThing.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools_ui/ToolsUIManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;
using Texts = std::vector<std::string>;

/// The maps of bones in the window of the selected part.
class FeatureMapsTest : public BodyInterfaceTest {
protected:
    void SetUp() override { OpenBody(); }

    ::PartToolsPanel& Window() { return *PartToolsUIManager::s_Instance()->PartToolsPanel(); }
    // Goes past the pointer and selects by id. The frame belongs to it, because callers read the
    // window directly afterwards.
    void Select(const std::string& id) {
        SelectionController::Select(id);
        Frame();
    }
    /// The kinds of maps on offer; those that this part lacks in brackets, the one that is shown with a "*".
    Texts Modes() {
        Texts modes;
        for (const Handle<Toggle>& toggle : Window().Transform().Object().FindAllInChildren<Toggle>()) {
            if (toggle->Object().Name() != "MapMode")
                continue;
            const std::string name = toggle->Object().FindInChildren<Label>()->Text();
            // Whether the toggle can be used is asked first, so a kind in brackets gets no star
            // even if its toggle is on. A part without maps yields an empty list.
            modes.push_back(!toggle->IsInteractable() ? "(" + name + ")"
                            : toggle->IsOn()          ? name + "*"
                                                      : name);
        }
        return modes;
    }
    // Presses the first element whose first label reads exactly this text, then lets half a second
    // pass. The handler is called directly, without a pointer, so an entry that is scrolled away
    // or covered can be pressed too. A text that is not there counts as a failure, but the test
    // runs on.
    void Click(const std::string& text) {
        for (const Handle<ClickHandler>& element :
             Window().Transform().Object().FindAllInChildren<ClickHandler>()) {
            // The search is for an interface, so the way to the scene object leads through a cast
            // to the component. Being a cast to a reference, it throws if a handler is no
            // component.
            SceneObject& object = dynamic_cast<Component&>(*element).Object();
            const Handle<Label> label = object.FindInChildren<Label>();
            if (label && label->Text() == text) {
                element->OnClick({});
                return RunFor(0.5f);
            }
        }
        ADD_FAILURE() << "Nothing says " << text;
    }
    // Null means that the part has no map at present; the tests use this as the sign that a map
    // has gone.
    const FeatureMap* MapOf(const std::string& id) {
        return FeatureMappingManager::Instance()->featureMapObjects().Find(id);
    }

    static constexpr const char *Femur = "N01710190", *LeftFemur = "N01720190";
};

TEST_F(FeatureMapsTest, ABoneOffersTheMapsThatItHas) {
    Select(Femur);
    EXPECT_EQ(Modes(), (Texts{"Landmarks", "Surfaces", "Attachments"}));
    Click("Attachments");
    EXPECT_EQ(Modes(), (Texts{"Landmarks", "Surfaces", "Attachments*"}));
    // Pressing another kind replaces the shown one, so the star moves and there is no need to
    // switch the first one off.
    Click("Landmarks");
    EXPECT_EQ(Modes(), (Texts{"Landmarks*", "Surfaces", "Attachments"}));
    ASSERT_TRUE(MapOf(Femur));
    EXPECT_EQ(MapOf(Femur)->featureMode, FeatureMapModes::Landmarks);
    EXPECT_TRUE(Window()._BonemapScrollview->IsActive());

    Click("Neck of femur");
    EXPECT_EQ(FeatureMapSelection::Instance()->_SelectedSubfeatureId(), "N01L0102R");
    Select("N01130070");
    EXPECT_EQ(Modes(), (Texts{"Landmarks", "(Surfaces)", "(Attachments)"})) << "the vomer";
    EXPECT_FALSE(Window()._BonemapScrollview->IsActive());
    // The femur kept its map while another bone was selected, so the star is back without a press.
    Select(Femur);
    EXPECT_EQ(Modes(), (Texts{"Landmarks*", "Surfaces", "Attachments"}));
    // Pressing the kind that is already shown takes the map away.
    Click("Landmarks");
    EXPECT_FALSE(MapOf(Femur));

    bool isComplete = false;
    // The arteries belong to a system that is not there yet; the callback tells when its parts can
    // be searched for.
    SystemsManager::Instance()->EnableSystem(true, "S04", [&] { isComplete = true; });
    ASSERT_TRUE(WaitUntil([&] { return isComplete; }));
    const auto& spawned = AnatomyDataManager::Instance()->_SpawnedParts;
    Select(
        std::ranges::find_if(spawned, [](const auto& part) { return part.first.starts_with("N04"); })->first);
    EXPECT_EQ(Modes(), Texts()) << "an artery";
}

// From a mapped bone the path leads up to its group. The map goes on the way, and a kind that is
// chosen for the group falls on its bones together.
TEST_F(FeatureMapsTest, SeveralPartsTakeTheSameKindAndAGroupIsSeenAsItIs) {
    Select(Femur);
    Click("Landmarks");
    // The button is looked for below the whole canvas, while Click searches the part's window
    // alone.
    for (const Handle<Button>& group : Menu()._Canvas->FindAllInChildren<Button>()) {
        const Handle<Label> label = group->Object().FindInChildren<Label>();
        if (label && label->Text() == "Bones of the lower limb") { // in the path
            group->Click();
            break;
        }
    }
    RunFor(1);
    EXPECT_FALSE(MapOf(Femur));

    EXPECT_EQ(Modes(), (Texts{"Landmarks", "Surfaces", "Attachments"}));
    Click("Surfaces");
    RunFor(2);
    EXPECT_EQ(Modes(), (Texts{"Landmarks", "Surfaces*", "Attachments"}));
    EXPECT_TRUE(MapOf(Femur) && MapOf(LeftFemur));
    EXPECT_TRUE(Window()._BonemapScrollview->IsActive());
    Click("Surfaces");
    // The second press must free each bone of the group and not just the two femurs, hence the
    // look at the whole collection.
    EXPECT_TRUE(FeatureMappingManager::Instance()->featureMapObjects().IsEmpty());
    EXPECT_TRUE(Window().MultiselectScrollView->IsActive());
}

TEST_F(FeatureMapsTest, MappedBonesAreSelectedAgainAndFreedTogether) {
    // Both places are read once, before any map is there. The later clicks reuse them, which works
    // as long as the bones stay where they are on the screen.
    const Vector2 right = PartOnScreen(Femur).value(), left = PartOnScreen(LeftFemur).value();
    // Switching off and on again drops what was selected and leaves multiple selection on,
    // whatever it was before.
    const auto startAnew = [] {
        for (const bool isOn : {false, true})
            PartToolsManager::s_Instance()->SwitchMultiSelection(isOn);
    };
    startAnew();
    ClickAt(right);
    ClickAt(left);
    Click("Landmarks");
    RunFor(2);
    startAnew();
    // The maps must outlive the selection, or the clicks below would not meet mapped bones.
    ASSERT_TRUE(MapOf(Femur) && MapOf(LeftFemur) && FeatureMapSelection::SelectedParts().empty());

    // The first two clicks give right and left, the third takes the right one out, and the fourth
    // adds it at the end. That leaves left before right, the order that is compared below.
    for (const Vector2& place : {right, left, right, right}) // out again, and in
        ClickAt(place);
    EXPECT_EQ(FeatureMapSelection::SelectedParts(), (Texts{LeftFemur, Femur}));
    EXPECT_EQ(Modes(), (Texts{"Landmarks*", "Surfaces", "Attachments"}));
    Click("Landmarks");
    EXPECT_TRUE(FeatureMappingManager::Instance()->featureMapObjects().IsEmpty());
}

// The entry of a landmark names a muscle that is attached there. Pressing it changes the kind of
// map and chooses the muscle's region in one step.
TEST_F(FeatureMapsTest, ALandmarkLeadsToWhatIsAttachedThere) {
    Select(Femur);
    Click("Landmarks");
    Click("Greater trochanter");
    Click("Piriformis (insertion)");
    EXPECT_EQ(Modes(), (Texts{"Landmarks", "Surfaces", "Attachments*"}));
    EXPECT_TRUE(FeatureMapSelection::Instance()->_SelectedSubfeatureId().starts_with("N01A0103R"));
}

TEST_F(FeatureMapsTest, AChosenRegionComesBeforeTheEyes) {
    const Engine::Transform& body = AnatomyModule::Instance()->_ModelHolder->Transform();
    // The height of the bone in pixels, between the upper and the lower corner of its box. It
    // grows as the camera comes nearer.
    const auto sizeOfFemur = [] {
        const Camera& camera = *CameraController::s_Instance()->_CameraRef;
        const Box box = BoundsOf(*AnatomyDataManager::Instance()->SpawnedObject(Femur));
        return camera.WorldToScreen(box.high).y - camera.WorldToScreen(box.low).y;
    };
    Select(Femur);
    Click("Attachments");
    const float before = sizeOfFemur();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    // The first region returns at the end, so the body has to turn to its back and round again;
    // the two regions behind follow each other without a turn to the front between them.
    const struct {
        const char* region;
        bool isInFront;
    } cases[] = {{"Vastus intermedius (origin)", true},
                 {"Gastrocnemius (origin)", false},
                 {"Biceps femoris (origin)", false},
                 {"Vastus intermedius (origin)", true}};
    for (const auto& [region, isInFront] : cases) {
        Click(region);
        RunFor(1);
        // The body's own z axis points out of its front and the camera stands on the positive z
        // side, so a positive z means that the front is seen.
        EXPECT_EQ((body.Rotation() * Vector3(0, 0, 1)).z > 0, isInFront) << region;
    }
    EXPECT_GT(sizeOfFemur(), 1.5f * before);
    Quaternion there(1, 0, 0, 0); // where the others see it
    // Later rotations overwrite earlier ones, so what remains is where the others end up.
    for (const auto& [key, values] : room.sent) {
        if (key == RoomActions::BodyRotation.Key())
            there = *AllStateactions::Find<Quaternion>(values, "Rotation");
    }
    // A quaternion and its negative are the same turn, hence the absolute value. The product is
    // the cosine of half the angle between both, so 0.999 allows about 5 degrees.
    EXPECT_GT(std::abs(glm::dot(there, body.Rotation())), 0.999f);
}

TEST_F(FeatureMapsTest, ARegionBeyondThePictureOfAViewComesIntoIt) {
    RegionalManager::Instance()->RegionalsListener("02HipRight", false);
    RunFor(3);
    Select(Femur);
    Click("Attachments");
    // Looks at the height alone: the lower corner must be above the bottom of the screen and the
    // upper one below its top.
    const auto isWholeSeen = [] {
        const Box femur = BoundsOf(*AnatomyDataManager::Instance()->SpawnedObject(Femur));
        const Camera& camera = *CameraController::s_Instance()->_CameraRef;
        return camera.WorldToScreen(femur.low).y > 0 &&
               camera.WorldToScreen(femur.high).y < Runtime::Current().Screen().Size().y;
    };
    // Makes sure that the view of the hip does cut the femur off; otherwise the checks after it
    // would prove nothing.
    EXPECT_FALSE(isWholeSeen());
    Click("Gastrocnemius (origin)");
    RunFor(1);
    EXPECT_TRUE(isWholeSeen());
    PartToolsManager::s_Instance()->Isolate(true);
    RunFor(1);
    EXPECT_TRUE(isWholeSeen());
}

TEST_F(FeatureMapsTest, ABoneOfSeveralPiecesStaysInItsPlaceWhileItTurnsToARegion) {
    constexpr const char* Mandible = "N01130010"; // its rami are pieces of their own
    const auto middle = [&] { return Outlines::Of({Mandible}).Bounds().Center(); };
    Select(Mandible);
    Click("Landmarks");
    const Vector3 before = middle();
    const Quaternion turn = AnatomyDataManager::Instance()->_ModelHolder()->Rotation();
    Click("Ramus of mandible");
    RunFor(1);
    // As the cosine of half the angle, 0.95 stands for about 36 degrees, so the body has clearly
    // turned.
    EXPECT_LT(glm::dot(turn, AnatomyDataManager::Instance()->_ModelHolder()->Rotation()), 0.95f);
    // A turn about any other point than the middle of the bone would carry it away, so the body
    // has to be shifted along with the turn.
    EXPECT_LT(glm::distance(middle(), before), 0.01f);
}

TEST_F(FeatureMapsTest, TheListEndsAboveTheEdgeOfTheScreen) {
    const auto area = [&] { return AreaOnScreen(Window().Transform().Object()); };
    UITool& explode = *runtime->Single<ToolsUIManager>()->GetUITool(ToolsIds::Explode);
    Select(Femur);
    Click("Attachments");
    const float height = area().height;
    explode.ToggleTool(true); // its window stands above this one
    RunFor(1);
    EXPECT_LT(area().height, height);
    // Heights on the screen count from below, so a positive y keeps the lower end of the window in
    // sight.
    EXPECT_GT(area().y, 0);
    explode.ToggleTool(false);
    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(1);
    Select(Femur); // else it stands where it has opened
    RunFor(1);
    EXPECT_NEAR(area().height, height, 1);
}

// Maps go through the room in both directions: a received one is shown but not sent on, while one
// chosen here is sent.
TEST_F(FeatureMapsTest, OthersInTheRoomSeeTheSameMap) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto receive = [&](bool status, const char* mode, const char* parts = Femur) {
        room.OnReceived(4700, {{"Status", status}, {"featuremode", mode}, {"Parts", parts}});
        RunFor(0.5f);
    };
    receive(true, "Landmarks", ""); // nothing was selected there
    receive(false, "Landmarks", "");
    Select(Femur);
    // Drops what entering and selecting may have sent, so that the later check for an empty list
    // speaks of the received messages alone.
    room.sent.clear();
    // The blanks around the name must not keep the kind from being recognised.
    receive(true, " Surfaces ");
    ASSERT_TRUE(MapOf(Femur));
    EXPECT_EQ(Modes(), (Texts{"Landmarks", "Surfaces*", "Attachments"}));
    receive(true, "Segments"); // there are none, so it changes nothing
    EXPECT_TRUE(MapOf(Femur));
    receive(false, "Surfaces");
    EXPECT_FALSE(MapOf(Femur));
    EXPECT_TRUE(room.sent.empty());

    Click("Landmarks");
    Click("Surfaces");
    Texts sent;
    // Messages are not filtered by key, so one of another sort would fail the test as well. A
    // change of kind is sent as two: the old one off, then the new one on.
    for (const auto& [key, values] : room.sent)
        sent.push_back(std::to_string(key) + (*values.at("Status").As<bool>() ? " on " : " off ") +
                       *values.at("featuremode").As<std::string>());
    EXPECT_EQ(sent, (Texts{"4700 on Landmarks", "4700 off Landmarks", "4700 on Surfaces"}));
}
