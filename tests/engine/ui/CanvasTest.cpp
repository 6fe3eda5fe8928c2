/*
 * Checks how a canvas chooses its scale, finds the elements under a pixel and decides when to
 * paint again. The tests change the screen or the scene, run a frame and then read the canvas,
 * because its scale, size and painted result are looked at as that frame left them. Places are
 * given in canvas units from the middle, with y upwards, and are turned into pixels where hits are
 * tested.
 */
#include "engine/ui/Canvas.h"

#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/Components.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

class CanvasTest : public SceneTest {
protected:
    // Has to come before a test parses a template that names a Canvas.
    CanvasTest() { RegisterInterfaceComponents(); }
    Handle<Canvas> AddCanvas() { return Scene().CreateRect("Canvas").Add<Canvas>(); }
    static Vector2 SizeOf(const Canvas& canvas) { return AsRect(&canvas.Transform())->Size(); }
    /// 40 x 20 units, 100 to the right of the canvas's middle and 50 above it.
    Handle<Image> AddImage(const Canvas& canvas) {
        const Handle<Image> image = Scene().CreateRect("Image", &canvas.Transform()).Add<Image>();
        image->Area().SetAnchoredPosition({100, 50});
        image->Area().SetSize({40, 20});
        return image;
    }
};

} // namespace

TEST_F(CanvasTest, UnitsFollowTheScreen) {
    const Handle<Canvas> canvas = AddCanvas();
    // The units are the screen divided by the scale, rounded: 640 / 0.7 is 914.3 and 360 / 0.7 is
    // 514.3. Rounding both sides can put the size off by up to 0.71, hence the tolerance of 0.8.
    const struct {
        Vector2 screen;
        float scale;
        Vector2 units;
    } cases[] = {
        {{640, 360}, 0.7f, {914, 514}},      {{1280, 720}, 0.7f, {1829, 1029}},
        {{1920, 1080}, 0.98f, {1959, 1102}}, {{3840, 2160}, 1.8f, {2133, 1200}},
        {{390, 844}, 0.744f, {524, 1134}},
    };
    for (const auto& [screen, scale, units] : cases) {
        runtime->Screen().SetResolution(screen, false);
        Frame();
        EXPECT_NEAR(canvas->Scale(), scale, 1e-5f);
        EXPECT_LT(glm::distance(SizeOf(*canvas), units), 0.8f) << screen.y;
    }
}

TEST_F(CanvasTest, WindowsSideBySideFitOnAnUprightScreen) {
    const auto document =
        Template::Parse(R"(<Object name="Canvas" rect="true"><Canvas reference="1140 0"/></Object>)", "test");
    const Handle<Canvas> canvas = document->Instantiate<Canvas>(Scene());
    // The reference asks for 1140 units of width. A screen 1200 wide gets 1200 / 1140, about 1.05.
    // At 1920 the width would allow 1.68, but the scale stays at the usual 0.98, and at 390 it
    // would take 0.34, but 0.7 is kept.
    const std::pair<Vector2, float> cases[] = {
        {{1920, 1080}, 0.98f}, {{1200, 1920}, 1200 / 1140.0f}, {{390, 844}, 0.7f}};
    for (const auto& [screen, scale] : cases) {
        runtime->Screen().SetResolution(screen, false);
        Frame();
        EXPECT_NEAR(canvas->Scale(), scale, 1e-5f) << screen.x;
    }
}

TEST_F(CanvasTest, TheUserEnlargesWhatHasRoom) {
    const Handle<Canvas> canvas = AddCanvas();
    runtime->Screen().SetResolution({1920, 1080}, false);
    // An enlargement of 1.5 makes 0.98 into 1.47. One of 5 would make it 4.9, but the scale stops
    // where 510 units of height are left, at 1080 / 510 or about 2.12. The last step shows that
    // the canvas also shrinks back.
    for (const auto& [enlargement, scale] :
         {std::pair(1.5f, 1.47f), std::pair(5.0f, 1080 / 510.0f), std::pair(1.0f, 0.98f)}) {
        runtime->Screen().TakeDensity(96 * enlargement, enlargement);
        Frame();
        EXPECT_NEAR(canvas->Scale(), scale, 1e-5f);
        EXPECT_NEAR(SizeOf(*canvas).y, 1080 / scale, 0.8f);
    }
}

TEST_F(CanvasTest, ElementsAreHitWhereTheyAreSeen) {
    const Handle<Camera> camera = Add<Camera>("Camera");
    camera->Transform().SetPosition({1, 2, 3});
    camera->Transform().SetLocalEuler({10, 60, 0});
    for (const char* settings :
         {R"(space="Overlay")", R"(space="Camera" distance="2")", R"(space="World")"}) {
        const auto document = Template::Parse(
            std::string("<Object name=\"Canvas\" size=\"400 300\"><Canvas ") + settings + "/></Object>",
            "test");
        const Handle<Canvas> canvas = document->Instantiate<Canvas>(Scene());
        // In the world the canvas has to be placed by hand. At 0.002 its 400 units are 0.8 metres
        // wide, and it is turned against the camera so that hits have to allow for perspective.
        if (canvas->Space() == CanvasSpace::World) { // two metres before the camera, turned a little
            canvas->Transform().SetPosition(camera->Transform().PointToWorld({0, 0, 2}));
            canvas->Transform().SetLocalEuler({0, 45, 10});
            canvas->Transform().SetLocalScale(Vector3(0.002f));
        }
        const Handle<Image> image = AddImage(*canvas);
        Frame();
        // Without an event camera the canvas's world places are pixels already; otherwise the
        // camera projects them.
        const auto pixelOf = [&](const Vector2& point) {
            const Vector3 inWorld = canvas->Transform().PointToWorld({point, 0});
            return Vector2(canvas->EventCamera() ? camera->WorldToScreen(inWorld) : inWorld);
        };
        // The image reaches 20 to each side and 10 up and down, so these are its middle and two
        // places one unit inside opposite corners. Hits report them from the image's middle, not
        // the canvas's.
        for (const Vector2& place : {Vector2(-19, -9), Vector2(0, 0), Vector2(19, 9)}) {
            const Vector2 pixel = pixelOf(Vector2(100, 50) + place);
            const std::vector<Pointing::Hit> hits = canvas->HitsAt(pixel);
            ASSERT_EQ(hits.size(), 1u) << settings;
            EXPECT_LT(glm::distance(hits[0].position, place), 0.05f) << settings;
            EXPECT_LT(glm::distance(*PointOn(image->Area(), pixel), place), 0.05f) << settings;
        }
        // 25 to the right of the image's middle is 5 past its end, and the bare canvas doesn't
        // count as a hit.
        EXPECT_TRUE(canvas->HitsAt(pixelOf({125, 50})).empty()) << settings;
        canvas->Object().Destroy();
    }
}

TEST_F(CanvasTest, IsPaintedAnewOnlyWhenItLooksDifferent) {
    const Handle<Canvas> canvas = AddCanvas();
    const Handle<Image> image = AddImage(*canvas);
    const Handle<GroupFade> fade = canvas->Object().Add<GroupFade>();
    SceneObject& part = Scene().CreateRect("Part", &canvas->Transform());
    const Handle<Canvas> inner = part.Add<Canvas>();
    const Handle<Image> onInner = AddImage(*inner);
    // Runs a frame and names the canvases whose revision differs from the one seen by the previous
    // call. Calls whose result is dropped matter too, as they move the mark that the next call
    // compares with.
    const auto painted = [&] {
        static std::uint64_t last[2];
        Frame();
        std::string which;
        for (const auto& [name, revision, before] :
             {std::tuple("outer ", canvas->Painted().revision, &last[0]),
              std::tuple("inner ", inner->Painted().revision, &last[1])}) {
            if (std::exchange(*before, revision) != revision)
                which += name;
        }
        return which;
    };
    EXPECT_EQ(painted(), "outer inner ");
    EXPECT_EQ(painted(), "");
    image->SetColor(Color::Black());
    EXPECT_EQ(painted(), "outer ");
    // The fade sits on the outer canvas but also reaches the canvas inside it, so both are painted
    // again.
    fade->SetAlpha(0.5f);
    EXPECT_EQ(painted(), "outer inner ");

    fade->SetAlpha(0);
    painted();
    // Both changes happen while nothing can be seen. They have to show up once the fade is lifted,
    // even if no painting was done for them at the time.
    image->Area().SetAnchoredPosition({0, 0}); // unseen changes aren't lost
    onInner->Object().SetActive(false);
    fade->SetAlpha(1);
    EXPECT_EQ(painted(), "outer inner ");
    image->Area().SetAnchoredPosition({5, 0});
    // Asks for the outer canvas alone and leaves open whether the inner one is painted too.
    EXPECT_NE(painted().find("outer"), std::string::npos);
    onInner->SetColor(Color::Black());
    EXPECT_EQ(painted(), "");
    onInner->Object().SetActive(true);
    EXPECT_NE(painted().find("inner"), std::string::npos);
}

TEST_F(CanvasTest, OneOutsideARectangleLeavesTheOthersAlone) {
    Scene().Create("Plain").Add<Canvas>();
    const std::vector<std::string> errors = TakeErrors();
    const Handle<Canvas> canvas = AddCanvas();
    AddImage(*canvas);
    Frame();
    EXPECT_FALSE(errors.empty());
    EXPECT_EQ(Canvas::All(Scene()), std::vector{canvas});
    // One image is two triangles, which make six indices.
    EXPECT_EQ(canvas->Painted().indices.size(), 6u);
}
