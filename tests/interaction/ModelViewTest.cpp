/*
 * Checks, on the running app, where camera and model stand after views, isolation, focus, search
 * and drags. A test opens the body, drives the managers as the interface would, lets time run so
 * that flights can end, and compares the outcome with what it noted before. The helpers work on
 * the app's singletons, so a turned model or an isolated part lasts into the next step until it is
 * undone or reset. For the picture itself the tests ask ModelInSight: a free near 1 counts as seen
 * whole, a high size as seen large.
 */
#include "interaction/camera/ModelView.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/selection/FoundParts.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

constexpr const char *Scapula = "N01610020", *Humerus = "N01610030", *Rhomboids = "N03310060";

class ModelViewTest : public BodyInterfaceTest {
protected:
    static Handle<SceneObject> Part(const char* id) {
        return AnatomyDataManager::Instance()->SpawnedObject(id);
    }
    // Follows the part in the world, so it changes when the model is moved or turned. The part
    // must have been spawned, as the handle is dereferenced.
    static Vector3 PlaceOf(const char* id) { return BoundsOf(*Part(id)).Center(); }
    static Vector3 Camera() { return CameraController::s_Instance()->GetCurrentCameraPosition(); }
    static Engine::Transform& Model() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    // Isolate(true) takes no id and works on the selection, so the part has to be selected first.
    // The second afterwards lets the camera arrive before a test notes its place.
    void Isolate(const char* id) {
        SelectionController::Select(id);
        PartToolsManager::s_Instance()->Isolate(true);
        RunFor(1);
    }
    void View(ViewObjectFace side) {
        ViewportManager::Instance()->ChangeObjectView(side);
        RunFor(1);
    }
    void Centre() {
        ViewportManager::Instance()->ResetObjectPositionAndZoom();
        RunFor(1);
    }
    /// As a hand does.
    void MoveAndComeCloser() {
        // The shift stays in the picture's plane. The camera then keeps its x and y and only its z
        // shrinks, from 1 to 0.7 for instance, since a smaller z is closer to the model.
        Model().SetPosition(Model().Position() + Vector3(0.1f, 0.05f, 0));
        CameraController::s_Instance()->PlaceCamera(Camera() * Vector3(1, 1, 0.7f));
    }
};

} // namespace

// Changing the side must move the model so that the middle of the shown thing stays where it was,
// while the camera doesn't move at all. For the whole body that means the model's position stays
// zero.
TEST_F(ModelViewTest, ASideTurnsTheModelAroundWhatOneLooksAt) {
    OpenBody();
    View(ViewObjectFace::Back);
    EXPECT_EQ(Model().Position(), Vector3(0)) << "the whole body turns in its place";
    View(ViewObjectFace::Front);
    // Ways to come to look at something smaller than the whole body. They are functions because
    // they may run only in their turn, after the reset that ends the round before.
    const std::pair<const char*, std::function<void()>> looks[] = {
        {"isolated", [this] { Isolate(Scapula); }},
        {"focused", [] { GetFrom<IFocusable>(Part(Scapula))->ToggleFocus(true); }},
        {"a region", [] { RegionalManager::Instance()->RegionalsListener("01ShoulderRight", false); }},
        {"a region before a whole skeleton",
         [] { RegionalManager::Instance()->RegionalsListener("03BackOuter", false); }},
    };
    for (const auto& [what, look] : looks) {
        look();
        RunFor(3);
        // Noted once, before the turns. The middle is in the model's own coordinates, so
        // PointToWorld gives its present place after each turn, and a stale pivot would show as a
        // distance.
        const std::optional<ShownThing> thing = ModelView::Instance()->Thing();
        ASSERT_TRUE(thing) << what;
        const Vector3 place = Model().PointToWorld(thing->middle), camera = Camera();
        for (const ViewObjectFace side : {ViewObjectFace::Back, ViewObjectFace::Top, ViewObjectFace::Left}) {
            View(side);
            EXPECT_LT(glm::distance(Model().PointToWorld(thing->middle), place), 0.001f) << what;
            EXPECT_EQ(Camera(), camera) << what;
        }
        // Without this the next look would start from a turned model that still shows the former
        // part.
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
    }
}

// Centring depends on how a part is shown: around a focused part the whole body returns to its
// start, but an isolated part returns to the place it got when it was isolated.
TEST_F(ModelViewTest, CentreBringsBackWhatIsShownAlone) {
    OpenBody();
    const Vector3 start = Camera();
    GetFrom<IFocusable>(Part(Scapula))->ToggleFocus(true);
    RunFor(1);
    View(ViewObjectFace::Back);
    Centre();
    EXPECT_EQ(Camera(), start) << "around a part that is only focused, the whole body is shown";
    EXPECT_EQ(Model().Position(), Vector3(0));
    // The second half has to begin from the front again, as it notes the place of the shoulder
    // blade before turning it.
    View(ViewObjectFace::Front);

    Isolate(Scapula);
    // Taken after isolating, because that has moved the camera away from start. Centring must lead
    // back to this place and not to the one of the whole body.
    const Vector3 place = PlaceOf(Scapula), camera = Camera();
    View(ViewObjectFace::Right);
    MoveAndComeCloser();
    Centre();
    EXPECT_EQ(Camera(), camera);
    EXPECT_LT(glm::distance(PlaceOf(Scapula), place), 0.01f);
}

// Where the camera ends may not depend on which models were there when the view was chosen.
TEST_F(ModelViewTest, AViewIsSeenInTheSameWayWhateverWasShownBefore) {
    const struct {
        const char *before, *view;
    } cases[] = {{"01FootInside", "01Skeleton"}, {"13Female", "13MaleSide"}};
    // Opens a view and gives the camera's place once it rests. Tasks take real time only for the
    // first tenth of a second, and the three seconds after it are for the flight.
    const auto open = [this](const char* view) {
        tasksTakeNoTime = false; // a change of sex ends before its models have come
        RegionalManager::Instance()->RegionalsListener(view, false);
        RunFor(0.1f);
        tasksTakeNoTime = true;
        RunFor(3);
        return CameraController::s_Instance()->_CameraRef->Place();
    };
    OpenBody();
    SwitchTo("Regional");
    for (const auto& [before, view] : cases) {
        open(before);
        // The first opening follows another view, the second follows the view itself, when its
        // models are already there. Both must end in the same place.
        const ViewPlace place = open(view);
        EXPECT_EQ(place, open(view)) << view << " when all of it is there";
        View(ViewObjectFace::Top);
        EXPECT_GT(ModelInSight::Measure().value_or(ModelInSight()).free, 0.97f) << view << " from above";
    }
}

// Adding a second view to one already open must fit both into the picture without making them
// small.
TEST_F(ModelViewTest, AMergedViewIsSeenWholeAndLargeBesideTheOneBefore) {
    const std::pair<const char*, const char*> cases[] = {
        {"01ShoulderRight", "01SkullFront"}, {"01SkullFront", "01ThoracicCage"}, {"01FootInside", "02Knee"}};
    OpenBody();
    SwitchTo("Regional");
    for (const auto& [view, merged] : cases) {
        // The first pass opens a view alone, which also ends the merging of the case before; the
        // second adds to it. So 01ShoulderRight is opened unmerged, then 01SkullFront is merged
        // into it.
        for (const bool isMerged : {false, true}) {
            RegionalManager::Instance()->MergeListener(isMerged);
            RegionalManager::Instance()->RegionalsListener(isMerged ? merged : view, isMerged);
            RunFor(3);
        }
        const ModelInSight seen = ModelInSight::Measure().value_or(ModelInSight());
        // The two limits belong together: a tiny model far away would pass the first alone, and
        // one that runs over the edges could pass the second.
        EXPECT_GT(seen.free, 0.98f) << merged << " beside " << view;
        EXPECT_GT(seen.size, 0.78f) << merged << " beside " << view;
    }
}

// The cranial view is opened first so that its parts are still around when the muscle is searched
// for. They may neither cover the muscle's picture nor make it small.
TEST_F(ModelViewTest, AMuscleIsSeenLargeWithNervesThatAreSeenFromBelow) {
    constexpr const char* Trapezius = "N03320050";
    OpenBody();
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("07Cranial", false);
    RunFor(3);
    SwitchTo("Systems");
    // The search takes ids without their leading letter, so N03320050 is passed as 03320050.
    FoundParts::Instance()->SearchListener(std::string(Trapezius).substr(1), true);
    RunFor(4);
    const ModelInSight seen = ModelInSight::Measure().value_or(ModelInSight());
    EXPECT_GT(seen.free, 0.98f);
    EXPECT_GT(seen.size, 0.6f);
}

// When the eye is inside the body, a newly shown system could stand between it and what it looks
// at. The part between must exist yet not be on screen, the looked-at part must stay visible, and
// the wheel must still bring the camera closer to it.
TEST_F(ModelViewTest, ASystemThatComesHidesNothingFromAnEyeWithinTheBody) {
    constexpr const char *BasilarArtery = "N04130010", *Aorta = "N04330010", *Sphenoid = "N01130040";
    const struct {
        const char *view, *system, *seen, *between;
    } cases[] = {{"07BrainBelow", "IS04", BasilarArtery, Aorta}, {"01SkullBase", "IS04", Sphenoid, Aorta}};
    OpenBody();
    for (const auto& [view, system, seen, between] : cases) {
        SwitchTo("Regional");
        RegionalManager::Instance()->RegionalsListener(view, false);
        RunFor(3);
        SwitchTo("Systems");
        Find<Toggle>("Systems/Scroll/Content/" + std::string(system)).SetIsOn(true);
        RunFor(3);
        // Needed for the next check to mean anything, since a part that was never spawned isn't on
        // screen either.
        ASSERT_TRUE(Part(between)) << view;
        EXPECT_FALSE(PartOnScreen(between)) << view;
        const std::optional<Vector2> place = PartOnScreen(seen);
        ASSERT_TRUE(place) << view;
        const float before = Camera().z;
        // The pointer goes to the part first, as the wheel event carries only the amount of
        // scrolling in its position and no place.
        Feed({.kind = InputEvent::Kind::PointerMoved, .position = *place});
        Feed({.kind = InputEvent::Kind::Wheel, .position = {0, 1}});
        RunFor(1);
        EXPECT_LT(Camera().z, before) << view;
    }
}

// After the small view of the jaw, S01 must bring the camera back to where the whole is seen,
// while S04 must leave it exactly where it was.
TEST_F(ModelViewTest, ASystemIsSeenWholeWhenOnlyAPieceOfItWasShown) {
    const std::pair<const char*, bool> cases[] = {{"S01", true}, {"S04", false}}; // others join the view
    OpenBody();
    const ModelInSight atStart = ModelInSight::Measure().value_or(ModelInSight());
    for (const auto& [system, isSeenWhole] : cases) {
        SwitchTo("Regional");
        RegionalManager::Instance()->RegionalsListener("01Jaw", false);
        RunFor(2);
        const Vector3 before = Camera();
        SwitchTo("Systems");
        SystemsManager::Instance()->SystemsListener(system, true);
        RunFor(3);
        // One line covers both cases: for S01 the camera must differ from before, for S04 it must
        // be equal to it.
        EXPECT_EQ(Camera() == before, !isSeenWhole) << system;
        if (isSeenWhole)
            EXPECT_NEAR(ModelInSight::Measure()->free, atStart.free, 0.02f) << system;
    }
}

// A muscle that was found close by is looked at from several sides. The part expected on each side
// has to be visible, and the camera may leave its near place only for the view from below.
TEST_F(ModelViewTest, AFoundMuscleIsSeenFromOutsideOfTheBodyWhicheverSideOneChooses) {
    constexpr const char *Infraspinatus = "N03310090", *Deltoid = "N03620010", *Gluteus = "N03520020";
    OpenBody();
    ::SystemsManager::Instance()->SystemsListener("S03", true);
    RunFor(5);
    FoundParts::Instance()->_focusCamera = true;
    FoundParts::Instance()->SearchListener(std::string(Infraspinatus).substr(1), true);
    RunFor(4);
    // Steps up from whatever level the search has left, so that the test doesn't depend on that
    // level.
    while (::SystemsManager::Instance()->MuscleLevel() < 3)
        ::SystemsManager::Instance()->ChangeMuscleLevel(true);
    RunFor(4);
    // Noted only after the levels have settled, because the cases compare the camera with it
    // exactly.
    const Vector3 near = Camera();
    const struct {
        ViewObjectFace side;
        const char* seen;
        bool isNear;
    } cases[] = {{ViewObjectFace::Back, Infraspinatus, true},
                 {ViewObjectFace::Left, Deltoid, true},
                 {ViewObjectFace::Bottom, Gluteus, false},
                 {ViewObjectFace::Back, Infraspinatus, true}};
    // The order matters: the last case repeats the first after the view from below, and so proves
    // that the camera comes back to the near place.
    for (const auto& [side, seen, isNear] : cases) {
        View(side);
        EXPECT_TRUE(PartOnScreen(seen)) << int(side);
        EXPECT_EQ(Camera() == near, isNear) << int(side);
    }
}

// Each case names the part to find, one that must stay visible through the turns, and one that
// must stay out of the picture. The valve is both found and whole, and gets eight turns 45 degrees
// apart, to show that nothing covers it from any of them.
TEST_F(ModelViewTest, WhileAFoundPartIsTurnedItsLimbStaysWholeAndWithinTheTrunkNothingHidesIt) {
    constexpr const char *CruciateLigament = "N02720040", *Patella = "N01720290", *Tibia = "N01720210",
                         *OtherTibia = "N01710210", *MitralValve = "N08320030", *Lacrimal = "N01120060",
                         *Zygomatic = "N01120030";
    const struct {
        const char *found, *whole, *unseen;
        std::vector<float> turns; // in degrees
    } cases[] = {{CruciateLigament, Patella, MitralValve, {0, -40, 40}},
                 {CruciateLigament, Tibia, OtherTibia, {-90}},
                 {Lacrimal, Zygomatic, MitralValve, {60}},
                 {MitralValve, MitralValve, Patella, {0, 45, 90, 135, 180, 225, 270, 315}}};
    OpenBody();
    FoundParts::Instance()->_focusCamera = true;
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    for (const auto& [found, whole, unseen, turns] : cases) {
        // A turn left over from the case before would add to the ones tested here, so each case
        // begins with a reset and the same system.
        AnatomyModule::Instance()->ResetForAll();
        ::SystemsManager::Instance()->SystemsListener("S08", true);
        RunFor(5);
        FoundParts::Instance()->SearchListener(std::string(found).substr(1), true);
        RunFor(7);
        for (const float turn : turns) {
            // The turn takes 0.1 s and half a second runs, so it has ended before the checks look
            // at the picture.
            model->SmoothTurnAround(model->positionToRotateAround(), FromEuler({0, turn, 0}), 0.1f);
            RunFor(0.5f);
            // The z at which the ray through pixel 0, 0 starts. The eye is on the side of greater
            // z, so the part's foremost point must have a smaller z, or the picture would cut into
            // the part.
            const float nearest = CameraController::s_Instance()->_CameraRef->ScreenToRay({}).origin.z;
            EXPECT_GT(nearest, BoundsOf(*Part(whole)).high.z) << found << " turned by " << turn;
            EXPECT_TRUE(PartOnScreen(whole)) << found << " turned by " << turn;
            EXPECT_FALSE(PartOnScreen(unseen)) << found << " turned by " << turn;
        }
    }
}

// A view may show just a piece of a long bone. Isolating must keep that piece large, and ending
// the isolation must bring back the very same camera.
TEST_F(ModelViewTest, WhatAViewShowsOfABoneStaysLargeWhenItIsIsolated) {
    constexpr const char *LeftHumerus = "N01620030", *LeftFemur = "N01720190";
    constexpr float Half = 0.45f, Most = 0.75f; // of what would fit
    const struct {
        const char *view, *bone;
        float least;
    } cases[] = {
        {"02Elbow", LeftHumerus, Most}, {"02Shoulder", LeftHumerus, Most}, {"02Knee", LeftFemur, Half}};
    OpenBody();
    SwitchTo("Regional");
    for (const auto& [view, bone, least] : cases) {
        RegionalManager::Instance()->RegionalsListener(view, false);
        RunFor(3);
        SelectionController::Select(bone);
        RunFor(1);
        // Taken after the selection has settled and before the isolation, so that the comparison
        // below concerns the isolation alone.
        const ViewPlace place = CameraController::s_Instance()->_CameraRef->Place();
        const Vector3 camera = Camera();
        Isolate(bone);
        // Measured for this bone only, by passing its id.
        const ModelInSight isolated = ModelInSight::Measure({{bone}}).value_or(ModelInSight());
        EXPECT_GT(isolated.free, 0.97f) << view;
        EXPECT_GT(isolated.size, least) << view;
        PartToolsManager::s_Instance()->Isolate(false);
        RunFor(1);
        EXPECT_EQ(Camera(), camera) << view;
        EXPECT_EQ(CameraController::s_Instance()->_CameraRef->Place(), place) << view;
    }
    // In contrast to the views above, a search must show the femur in its full length.
    FoundParts::Instance()->SearchListener(std::string(LeftFemur).substr(1), true);
    RunFor(4);
    EXPECT_GT(ModelInSight::Measure({{LeftFemur}}).value_or(ModelInSight()).free, 0.97f) << "found whole";
}

// Leaving an isolated part through another mode must undo the isolation, so that Systems shows the
// body from the starting place again.
TEST_F(ModelViewTest, TheBodyComesBackFromAnotherModeAsBeforeItsPartWasIsolated) {
    OpenBody();
    const Vector3 start = Camera();
    for (const char* mode : {"Microscopic", "Actions", "Diagram"}) {
        Isolate(Scapula);
        // Guards the later comparison: had isolating not moved the camera, finding it at start
        // would prove nothing.
        EXPECT_NE(Camera(), start);
        SwitchTo(mode);
        SwitchTo("Systems");
        EXPECT_EQ(Camera(), start) << mode;
        // This bone isn't the isolated one, so it can be active only when the others are shown
        // again.
        EXPECT_TRUE(Part(Humerus)->IsActive()) << mode;
    }
}

// The pivot is read while the found part is still on its way, and must already be the place where
// it comes to rest, not the place of the shoulder blade isolated before.
TEST_F(ModelViewTest, AfterASecondPartWasFoundTheModelTurnsAroundItsPlace) {
    OpenBody();
    Isolate(Scapula);
    FoundParts::Instance()->SearchListener(std::string(Rhomboids).substr(1), true);
    RunFor(1); // it still hangs before the eyes
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    const Vector3 middle = model->positionToRotateAround();
    RunFor(3);
    EXPECT_LT(glm::distance(middle, PlaceOf(Rhomboids)), 0.01f);
}

// Drags the model about in three situations: in a region, with a focused part, and after the hand
// has moved it. Each time a noted point has to stay near the middle of the picture, though the
// finger presses elsewhere.
TEST_F(ModelViewTest, WhoeverTurnsTheModelKeepsInSightWhatHeLooksAt) {
    constexpr float Seen = 0.8f; // of the picture's half
    // Distance from the picture's middle, counted in half heights. In a picture of 800 by 600, a
    // place at pixel 400, 510 is 210 away from the middle, which gives 210 / 300 = 0.7 and passes.
    const auto aside = [](const Vector3& place) {
        const Engine::Camera& camera = *CameraController::s_Instance()->_CameraRef;
        const Vector2 half = camera.PixelSize() / 2.0f, pixel(camera.WorldToScreen(place));
        return glm::distance(pixel, half) / half.y;
    };
    // Three drags from the same pixel, so the later ones start on a model that is already turned.
    // From 450, 60 the first one goes through 450, 160 to 450, 260.
    const auto turn = [this](const Vector2& from) {
        for (const Vector2& way : {Vector2(0, 200), Vector2(150, 0), Vector2(0, 200)})
            Drag({from, from + way / 2.0f, from + way}, 0.2f);
    };
    OpenBody();
    RegionalManager::Instance()->RegionalsListener("01Knee", false);
    RunFor(3);
    // A copy, so it stays as it was while the drags go on. Its middle is local to the model and
    // therefore turns with it.
    const ShownThing knee = *ModelView::Instance()->Thing();
    const std::optional<Vector2> tibia = PartOnScreen("01720220");
    ASSERT_TRUE(tibia);
    turn(*tibia);
    EXPECT_LT(aside(Model().PointToWorld(knee.middle)), Seen) << "the tibia's middle is far below";

    AnatomyModule::Instance()->ResetForAll();
    RunFor(2);
    GetFrom<IFocusable>(Part(Scapula))->ToggleFocus(true);
    RunFor(3);
    const std::optional<Vector2> sternum = PartOnScreen("N01330010");
    ASSERT_TRUE(sternum);
    turn(*sternum);
    EXPECT_LT(aside(PlaceOf(Scapula)), Seen) << "whichever part he presses";

    AnatomyModule::Instance()->ResetForAll();
    RunFor(2);
    // Brings the upper arm to x = 0 and y = 0 and leaves its depth alone. With the arm at 0.2,
    // 1.3, 0.05 the model goes to -0.2, -1.3, 0. This relies on the reset having put the model
    // back to zero.
    Model().SetPosition(-PlaceOf(Humerus) * Vector3(1, 1, 0));
    CameraController::s_Instance()->PlaceCamera(Camera() * Vector3(1, 1, 0.2f));
    // Kept in the model's coordinates after the move, so the same spot of the arm can be found
    // again once the model is turned.
    const Vector3 arm = Model().PointToLocal(PlaceOf(Humerus));
    turn({450, 60});
    EXPECT_LT(aside(Model().PointToWorld(arm)), Seen) << "the body's middle is far beside";
}
