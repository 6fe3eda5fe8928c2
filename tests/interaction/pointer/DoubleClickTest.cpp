/*
 * Checks double clicks whose first click changes what lies under the pointer, and a drag on a part
 * in front of the camera. The tests measure a part's place on the screen beforehand and click
 * there twice, even if the view has moved, a note has closed or a card has come up in between.
 * They then compare the selection and the camera's distance with what they were.
 */
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/Screen.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FoundParts.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/ScreenNoteManager.h"
#include "tools/notes/ScreenNote.h"

using namespace Engine;
using namespace Brantor::Anatomy;
using namespace Brantor::Tools;

namespace {

constexpr const char *Femur = "N01710190", *Talus = "N01710310";

// A smaller value means a nearer camera, so the tests prove a flight to a part by a drop of more
// than 0.1.
float Distance() { return CameraController::s_Instance()->GetCurrentCameraPosition().z; }

std::string Selected() { return PartToolsManager::s_SelectionController()->_SelectedPartId(); }

} // namespace

/// The view moves after the first click, or a window comes or goes.
class DoubleClickTest : public BodyInterfaceTest {
protected:
    using BodyInterfaceTest::BodyInterfaceTest;

    // The second tap comes 0.2 seconds later at the same place, whatever is there by then. The two
    // seconds after it give the camera time to arrive.
    void DoubleClickAt(const Vector2& place) {
        Tap(place);
        RunFor(0.2f);
        Tap(place);
        RunFor(2);
    }
};

TEST_F(DoubleClickTest, FliesToThePartThatTheFirstClickHasMet) {
    OpenBody();
    Switch("Tools", true);
    RunFor(1);
    const Vector2 place = PartOnScreen(Femur).value();
    const float before = Distance();
    DoubleClickAt(place);
    EXPECT_EQ(Selected(), Femur);
    EXPECT_LT(Distance(), before - 0.1f);
    // Had the part stayed within 20 of the place, the second click could have hit it without
    // remembering the first.
    EXPECT_GT(glm::distance(PartOnScreen(Femur).value(), place), 20) << "else the test shows nothing";
}

TEST_F(DoubleClickTest, OnWhatClosesANoteMeansNothingBehindIt) {
    OpenBody();
    const Handle<ScreenNote> note = ScreenNoteManager::Instance()->CreateNewNote();
    RunFor(0.5f);
    const Vector2 place = PartOnScreen(Femur).value();
    // The offset from the close button to the part. With the button at (300, 50) and the part at
    // (200, 400) it is (-100, 350), which puts the button right over the part.
    const Vector2 way = place - MiddleOf(*note->Transform().Find("Window/Header/Tools/Close"));
    note->Transform().SetPosition(note->Transform().Position() + Vector3(way, 0));
    RunFor(0.5f);
    DoubleClickAt(place);
    EXPECT_FALSE(note);
    EXPECT_EQ(Selected(), "");
    // A later single tap does select the part, which shows that it was within reach and that only
    // the double click was kept from it.
    Tap(place);
    RunFor(1);
    EXPECT_EQ(Selected(), Femur);
}

TEST_F(DoubleClickTest, ADragOnAPartThatHangsBeforeTheEyesKeepsTheBodyInSight) {
    constexpr const char* Biceps = "N03620020";
    OpenBody();
    const Vector2 femur = PartOnScreen(Femur).value();
    // The search takes the id without its leading letter, here 03620020.
    FoundParts::Instance()->SearchListener(std::string(Biceps).substr(1), true);
    ASSERT_TRUE(WaitUntil([] { return bool(AnatomyDataManager::Instance()->SpawnedObject(Biceps)); }));
    RunFor(0.2f);
    const Vector2 middle = Runtime::Current().Screen().Size() / 2.0f;
    Drag({middle, middle + Vector2(60, 0), middle + Vector2(120, 0)});
    RunFor(3);
    // If the part has left the screen, (0, 0) stands in for its place, so the distance grows large
    // and the check fails instead of reading an empty value.
    EXPECT_LT(glm::distance(PartOnScreen(Femur).value_or(Vector2(0)), femur), 100);
}

class DoubleTapOnPhoneTest : public DoubleClickTest {
protected:
    DoubleTapOnPhoneTest() : DoubleClickTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}
};

TEST_F(DoubleTapOnPhoneTest, WorksNoButtonOfTheCardThatComesUnderTheFinger) {
    OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    const Vector2 place = PartOnScreen(Talus).value();
    const float before = Distance();
    DoubleClickAt(place);
    // The panel must cover the place, or the second tap couldn't have met one of its buttons. The
    // part being active afterwards shows that the tap didn't hide it.
    ASSERT_TRUE(
        AreaOnScreen(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel->Object()).Contains(place))
        << "else the test shows nothing";
    EXPECT_EQ(Selected(), Talus);
    EXPECT_TRUE(AnatomyDataManager::Instance()->SpawnedObject(Talus)->IsActive());
    EXPECT_LT(Distance(), before - 0.1f);
}
