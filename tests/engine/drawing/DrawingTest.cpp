/*
 * Draws small scenes through the whole runtime and compares single pixels and counters with what
 * was authored. A test builds cameras, canvases and images with the fixture's helpers, lets a
 * frame run, and then reads the captured picture or the statistics of that frame. Canvases have a
 * scale of 1, so that their units are pixels and expected places can be worked out by hand.
 * Drawing is skipped while nothing visible changes, so the tests change something before they
 * expect a new frame.
 */
#include "engine/drawing/Drawing.h"

#include "engine/AnchoredRect.h"
#include "engine/Pacer.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "engine/ui/Image.h"
#include "tests/SceneTest.h"

#include <array>
#include <cstdlib>
#include <functional>
#include <ostream>

using namespace Engine;

namespace {

constexpr int Width = 160, Height = 120;
constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

struct Pixel {
    std::array<int, 4> channels;
    Pixel(int r, int g, int b, int a = 255) : channels{r, g, b, a} {}
    // Adding a half before the cut rounds to the nearest step: 0.5 becomes 127.5 + 0.5 = 128, not
    // 127.
    explicit Pixel(const Color& color)
        : channels{int(color.r * 255 + 0.5f), int(color.g * 255 + 0.5f), int(color.b * 255 + 0.5f),
                   int(color.a * 255 + 0.5f)} {}
    /// Drivers round in their own ways.
    friend bool operator==(const Pixel& a, const Pixel& b) {
        // Alpha counts as well. An expected pixel that names three channels asks for an alpha of
        // 255, give or take 2.
        for (int i = 0; i < 4; ++i) {
            if (std::abs(a.channels[i] - b.channels[i]) > 2)
                return false;
        }
        return true;
    }
    friend std::ostream& operator<<(std::ostream& out, const Pixel& pixel) {
        for (const int channel : pixel.channels)
            out << channel << ' ';
        return out;
    }
};

/// From the lower left, as everywhere on the screen.
Pixel At(const Picture& picture, int x, int y) {
    // Rows are stored from the top, so the row is turned around: in a picture 120 high, y = 0
    // reads row 119. Neither coordinate is checked, so both have to lie within the picture.
    const std::uint8_t* pixel =
        &picture.pixels[(std::size_t(picture.height - 1 - y) * picture.width + x) * 4];
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

class DrawingTest : public SceneTest {
protected:
    DrawingTest() : SceneTest({.size = {Width, Height}}) {}

    Handle<Canvas> AddCanvas(const char* name, int order = 0) {
        const Handle<Canvas> canvas = Scene().CreateRect(name).Add<Canvas>();
        // One unit is one pixel from here on, which the areas and the probed places in the tests
        // rely on.
        canvas->SetScale(1);
        canvas->SetOrder(order);
        return canvas;
    }
    /// In the canvas's units, from its lower left corner.
    Handle<Image> AddImage(Transform& parent, const Rect& area, const Color& color) {
        SceneObject& object = Scene().CreateRect("Image", &parent);
        Image& image = object.Add<Image>();
        image.SetColor(color);
        AnchoredRect& place = image.Area();
        // With both anchors and the pivot in the parent's lower left corner, the anchored position
        // is the distance from that corner and the size delta is the size itself. Other anchors
        // would make both depend on the parent's size.
        place.SetAnchors(Vector2(0), Vector2(0));
        place.SetPivot(Vector2(0));
        place.SetAnchoredPosition(area.Position());
        place.SetSizeDelta(area.Size());
        return image;
    }
    Handle<Camera> AddCamera(const Color& background) {
        const Handle<Camera> camera = Add<Camera>("Camera");
        camera->SetBackground(background);
        // A glow would brighten the middle and darken the corners, and no pixel could be compared
        // with the plain background any more.
        camera->SetGlow(0);
        return camera;
    }
    Picture Shown() {
        // The capture reads what the last frame left, so a change has to pass through a frame
        // first.
        Frame();
        return runtime->Drawing().Capture();
    }
    std::uint64_t DrawnFrames() const { return runtime->Drawing().Statistics().drawnFrames; }
};

// A radius rounds the corners; a rim above 0 leaves just a band of that width along the edge. Both
// are in pixels on a canvas of scale 1.
SpriteRef Shape(float radius, float rim = 0) {
    auto sprite = std::make_shared<Sprite>();
    sprite->radius = radius;
    sprite->rim = rim;
    return sprite;
}

/// Frames of 1/64 s that nobody waits for.
struct EvenPace : Pacer {
    double time = 0;
    double Now() const override { return time; }
    void WaitForFrame() override { time += 1.0 / 64; }
    bool HasTimeBetween() override { return false; }
};

} // namespace

// Haste holds pictures back for a moment. Three frames of 1/64 s, about 0.05 s, stay undrawn and
// the first one after the haste is drawn; of ten frames in a haste that goes on, the first three
// are missing and seven are shown.
TEST_F(DrawingTest, WhatHasteBringsInAMomentIsShownAtOnceAndWhole) {
    const Handle<Camera> camera = AddCamera(Red);
    RunFor(0.5f);
    runtime->SetPacer(std::make_unique<EvenPace>());
    const auto pictures = [&](int frames) { // while it changes all the time
        const std::uint64_t before = DrawnFrames();
        for (int frame = 0; frame < frames; ++frame) {
            // Red alternates from frame to frame and green depends on the number of frames, so
            // that a call with a single frame changes something too: after three frames the
            // background is (0, 0.3, 0), and the next call makes it (0, 0.1, 0).
            camera->SetBackground({float(frame % 2), float(frames) / 10, 0, 1});
            runtime->RunFrame();
        }
        return DrawnFrames() - before;
    };
    {
        const Runtime::Haste haste;
        EXPECT_EQ(pictures(3), 0u);
    }
    EXPECT_EQ(pictures(1), 1u);
    // Lives until the end of the test, so the ten frames below run within it.
    const Runtime::Haste haste;
    EXPECT_EQ(pictures(10), 7u) << "What takes longer is shown as it comes";
}

// Blending happens on the authored values, without a conversion to linear light: half of white
// over 51, 102, 153 gives 153, 178.5 and 204. The front canvas gets its image first, yet its order
// of 5 puts it over the back one.
TEST_F(DrawingTest, InterfaceColoursAreShownAsAuthored) {
    AddCamera({0.2f, 0.4f, 0.6f, 1});
    const Handle<Canvas> back = AddCanvas("Back"), front = AddCanvas("Front", 5);
    AddImage(front->Transform(), {40, 40, 40, 40}, {1, 1, 1, 0.5f});
    AddImage(back->Transform(), {20, 20, 40, 40}, {0.1f, 0.2f, 0.3f, 1});
    const Handle<Image> round = AddImage(back->Transform(), {100, 20, 40, 40}, Red);
    round->SetSprite(Shape(20));
    const Handle<Image> ring = AddImage(back->Transform(), {100, 70, 40, 40}, Green);
    ring->SetSprite(Shape(8, 4));

    const Picture picture = Shown();
    // Areas include their first pixel and exclude their end: the square from 20 to 60 holds 59 but
    // not 60. The round image has its centre at (120, 40) and a radius of 20, and (103, 23) is
    // about 23 away from it. The ring reaches from 70 to 110 with a rim of 4, so 72 and 109 are on
    // it and 90 is in the hole.
    const struct {
        int x, y;
        Pixel expected;
    } cases[] = {
        {5, 5, {51, 102, 153}},     // the camera's background
        {20, 20, {26, 51, 77}},     // corners are sharp
        {59, 30, {26, 51, 77}},     //
        {60, 30, {51, 102, 153}},   //
        {70, 70, {153, 179, 204}},  // half of white over the background
        {50, 50, {140, 153, 166}},  // and over the canvas behind
        {120, 40, Pixel(Red)},      //
        {103, 23, {51, 102, 153}},  // outside a round corner
        {120, 21, Pixel(Red)},      //
        {120, 72, Pixel(Green)},    // on the rim
        {120, 90, {51, 102, 153}},  // inside it
        {120, 109, Pixel(Green)},   //
        {120, 110, {51, 102, 153}}, //
    };
    for (const auto& [x, y, expected] : cases)
        EXPECT_EQ(At(picture, x, y), expected) << x << ", " << y;
}

TEST_F(DrawingTest, OnlyVisibleChangesAreDrawn) {
    const Handle<Camera> camera = AddCamera(Red);
    const Handle<Image> image = AddImage(AddCanvas("Canvas")->Transform(), {0, 0, 10, 10}, Blue);
    RunFor(0.5f);
    // Counted after half a second, so that frames drawn while the scene starts don't disturb the
    // differences below.
    const std::uint64_t settled = DrawnFrames();
    RunFor(0.5f);
    EXPECT_EQ(DrawnFrames(), settled);

    camera->SetBackground(Green);
    EXPECT_EQ(At(Shown(), 50, 50), Pixel(Green));
    image->SetColor(Red);
    EXPECT_EQ(At(Shown(), 5, 5), Pixel(Red));
    image->Object().SetActive(false);
    EXPECT_EQ(At(Shown(), 5, 5), Pixel(Green));
    // Three changes were made one by one, each followed by a frame. More frames without a change
    // must not add to the count.
    RunFor(0.1f);
    EXPECT_EQ(DrawnFrames(), settled + 3);

    // With a divisor of 2, eight changes in eight frames lead to four pictures, which takes the
    // count from 3 to 7.
    runtime->Screen().SetRefreshDivisor(2);
    for (int i = 0; i < 8; ++i) {
        camera->SetBackground(i % 2 ? Red : Blue);
        Frame();
    }
    EXPECT_EQ(DrawnFrames(), settled + 7);
    // The eighth change, to red, may fall on a frame that isn't drawn. It has to stay pending
    // until the next one that is.
    Frame(); // the last change isn't lost
    EXPECT_EQ(At(runtime->Drawing().Capture(), 50, 50), Pixel(Red));
}

TEST_F(DrawingTest, NothingIsDrawnBehindAFullCover) {
    AddCamera(Green);
    const Handle<Canvas> back = AddCanvas("Back"), middle = AddCanvas("Middle", 1),
                         front = AddCanvas("Front", 2);
    AddImage(back->Transform(), {0, 0, 10, 10}, Red);
    AddImage(front->Transform(), {20, 0, 10, 10}, Blue);
    const Handle<Image> cover = AddImage(middle->Transform(), {0, 0, Width, Height}, Color::White());
    Picture picture = Shown();
    // The cover and the image in front of it make two calls; the camera's background and the red
    // image behind the cover cost nothing.
    EXPECT_EQ(runtime->Drawing().Statistics().drawCalls, 2);
    EXPECT_EQ(At(picture, 5, 5), Pixel(Color::White()));
    EXPECT_EQ(At(picture, 25, 5), Pixel(Blue));

    // Four ways to stop covering everything: being translucent, being one pixel too narrow, having
    // round corners, and being disabled. Disabling comes last because the loop restores colour,
    // sprite and size but doesn't enable the cover again.
    const std::function<void()> openings[] = {
        [&] { cover->SetColor({1, 1, 1, 0.5f}); },
        [&] { cover->Area().SetSizeDelta({Width - 1, Height}); },
        [&] { cover->SetSprite(Shape(30)); },
        [&] { cover->SetEnabled(false); },
    };
    for (const auto& open : openings) {
        open();
        Shown();
        // While the cover is still enabled, something behind it has to come on top of the two
        // calls, so at least three. Once it is disabled its own call may be gone, and the bound is
        // two.
        EXPECT_GE(runtime->Drawing().Statistics().drawCalls, 2 + cover->IsEnabled());
        cover->SetColor(Color::White());
        cover->SetSprite(nullptr);
        cover->Area().SetSizeDelta({Width, Height});
        Shown();
        EXPECT_EQ(runtime->Drawing().Statistics().drawCalls, 2);
    }
}

TEST_F(DrawingTest, PicturesFollowTheScreensSize) {
    AddCamera(Red);
    AddImage(AddCanvas("Canvas")->Transform(), {0, 0, 10, 10}, Blue);
    // A first frame at the old size, so that the new resolution meets a drawing that is already
    // set up for another one.
    Frame();
    runtime->Screen().SetResolution({200, 80}, false);
    const Picture picture = Shown();
    EXPECT_EQ(picture.width, 200);
    EXPECT_EQ(picture.height, 80);
    EXPECT_EQ(At(picture, 9, 9), Pixel(Blue));
    // The last pixel of the new size: it shows that the background reaches the far corner and not
    // just the old 160 by 120.
    EXPECT_EQ(At(picture, 199, 79), Pixel(Red));
}

TEST_F(DrawingTest, CamerasShowTheirLayersInTheirOrder) {
    // A wall of two metres stands three metres in front, to the right and above the middle.
    const Handle<Camera> camera = AddCamera(Blue);
    // The size is half of the visible height: 6 metres on 120 pixels.
    camera->SetOrthographic(true, 3); // 20 pixels for a metre
    RegisterInterfaceComponents();
    // The wall is 200 units of 0.01, so 2 metres wide, with its middle at (2, 1). It reaches from
    // 1 to 3 metres to the right and from 0 to 2 above the middle, which is 20 to 60 and 0 to 40
    // pixels. The probes below lie one pixel inside or outside of these edges.
    const auto wallTemplate = Template::Parse(R"(
        <Object name="Wall" layer="4" size="200 200" position="2 1 3" scale="0.01 0.01 0.01">
            <Canvas space="World"/>
        </Object>)",
                                              "the test");
    ASSERT_TRUE(wallTemplate) << wallTemplate.Why();
    SceneObject& wall = wallTemplate->Instantiate(Scene());
    AddImage(wall.Transform(), {0, 0, 200, 200}, Red);

    Picture picture = Shown();
    EXPECT_EQ(At(picture, Width / 2 + 21, Height / 2 + 1), Pixel(Red));
    EXPECT_EQ(At(picture, Width / 2 + 59, Height / 2 + 39), Pixel(Red));
    EXPECT_EQ(At(picture, Width / 2 + 19, Height / 2 + 20), Pixel(Blue));
    EXPECT_EQ(At(picture, Width / 2 + 40, Height / 2 - 1), Pixel(Blue));

    // Layers are a mask with a bit for each number; clearing bit 4 hides the wall and leaves the
    // background.
    camera->SetLayers(~(1u << 4));
    EXPECT_EQ(At(Shown(), Width / 2 + 40, Height / 2 + 20), Pixel(Blue));

    // What a camera draws into a texture stays off the screen.
    const Handle<Camera> second = AddCamera(Green);
    const auto target = std::make_shared<Texture>(60, 30, Texture::Format::Color);
    second->SetTarget(target);
    second->SetOrthographic(true, 1.5f); // 10 pixels for a metre
    picture = Shown();
    EXPECT_EQ(At(picture, 1, 1), Pixel(Blue));
    const Picture read = runtime->Drawing().Read(target);
    ASSERT_EQ(read.width, 60);
    // At 10 pixels for a metre the wall covers 10 to 30 pixels to the right of the texture's
    // middle and 0 to 20 above it, so 5 below the middle is background.
    EXPECT_EQ(At(read, 30 + 20, 15 + 10), Pixel(Red));
    EXPECT_EQ(At(read, 30 + 20, 15 - 5), Pixel(Green));

    // And it is the right way up where the interface shows it.
    const Handle<Image> image = AddImage(AddCanvas("Canvas")->Transform(), {0, 0, 60, 30}, Color::White());
    image->SetTexture(target);
    picture = Shown();
    EXPECT_EQ(At(picture, 30 + 20, 15 + 10), Pixel(Red));
    EXPECT_EQ(At(picture, 30 + 20, 15 - 5), Pixel(Green));
}

TEST_F(DrawingTest, TheBackdropGlowsInTheMiddle) {
    const Color color{0.11f, 0.15f, 0.2f, 1};
    const Handle<Camera> camera = AddCamera(color);
    camera->SetGlow(1);
    const Picture picture = Shown();
    const auto green = [&](int x, int y) { return At(picture, x, y).channels[1]; };
    // Green is 38 here: the middle has to be above 43 and both corners below 33.
    EXPECT_GT(green(Width / 2, Height / 2), int(color.g * 255) + 5);
    EXPECT_LT(green(0, 0), int(color.g * 255) - 5);
    EXPECT_LT(green(Width - 1, Height - 1), int(color.g * 255) - 5);
}

TEST_F(DrawingTest, TheMipmapLimitHoldsForLoadedTexturesToo) {
    // Columns of black and red, one pixel wide. At full size neighbours differ by 255; a level of
    // half the size averages each pair, and the contrast is gone.
    Picture stripes{64, 64, {}};
    for (int i = 0; i < 64 * 64; ++i)
        stripes.pixels.insert(stripes.pixels.end(), {std::uint8_t(i % 2 ? 255 : 0), 0, 0, 255});
    const Handle<Image> image = AddImage(AddCanvas("Canvas")->Transform(), {0, 0, 64, 64}, Color::White());
    image->SetTexture(std::make_shared<Texture>(stripes));
    const auto contrast = [](const Picture& picture) {
        return std::abs(At(picture, 20, 20).channels[0] - At(picture, 21, 20).channels[0]);
    };
    EXPECT_GT(contrast(Shown()), 250);
    runtime->Screen().SetMipmapLimit(1);
    EXPECT_LT(contrast(Shown()), 5);
    // The texture has been drawn with both limits by now, so going back shows that the full level
    // is still there or is brought back.
    runtime->Screen().SetMipmapLimit(0);
    EXPECT_GT(contrast(Shown()), 250);
}

TEST_F(DrawingTest, TexturesAreWrittenPieceByPiece) {
    const auto texture = std::make_shared<Texture>(20, 10, Texture::Format::Color);
    AddImage(AddCanvas("Canvas")->Transform(), {0, 0, 20, 10}, Color::White())->SetTexture(texture);
    const auto write = [&](int x, int y, int width, int height, const Color& color) {
        // One packed value for each pixel of the piece, without gaps between rows.
        const std::vector<std::uint32_t> pixels(std::size_t(width * height), color.Packed());
        texture->Write(x, y, width, height, reinterpret_cast<const std::uint8_t*>(pixels.data()));
        // The scene is told about the new content, since frames without a visible change aren't
        // drawn.
        Scene().MarkVisibleChange();
    };
    EXPECT_EQ(At(Shown(), 5, 5), Pixel(0, 0, 0)); // clear
    write(0, 0, 20, 2, Red);                      // the upper rows
    // Pieces count rows from the top, whereas At counts from the bottom: rows 5 to 9 of ten are y
    // = 4 to 0, so (16, 2) lies in the green piece. The red rows 0 and 1 are y = 9 and 8.
    write(12, 5, 8, 5, Green);
    Picture picture = Shown();
    EXPECT_EQ(At(picture, 1, 9), Pixel(Red));
    EXPECT_EQ(At(picture, 1, 1), Pixel(0, 0, 0));
    EXPECT_EQ(At(picture, 16, 2), Pixel(Green));
    // Rows 8 and 9 are the lowest two. Blue at half alpha over black shows as 128, and what the
    // earlier pieces wrote elsewhere has to stay.
    write(0, 8, 4, 2, {0, 0, 1, 0.5f});
    picture = Shown();
    EXPECT_EQ(At(picture, 1, 0), Pixel(0, 0, 128));
    EXPECT_EQ(At(picture, 1, 9), Pixel(Red));
    EXPECT_EQ(At(picture, 16, 2), Pixel(Green));
    // 15 + 6 is 21, one column more than the texture has. Such a piece is refused and not cut to
    // fit.
    EXPECT_THROW(write(15, 0, 6, 1, Red), BrokenRequirement);
}

TEST_F(DrawingTest, MaterialsFillTextures) {
    const auto target = std::make_shared<Texture>(8, 8, Texture::Format::Color);
    Material plain("backdrop");
    plain.Set("color", Color{0.2f, 0.4f, 0.6f, 0.5f});
    plain.Set("size", Vector2(8));
    plain.Set("glow", 0.0f);
    // Filling needs neither a scene nor a frame. The alpha of 0.5 arrives as 128, so the
    // material's colour replaces what was there and isn't blended.
    runtime->Drawing().Fill(target, plain);
    EXPECT_EQ(At(runtime->Drawing().Read(target), 3, 3), Pixel(51, 102, 153, 128));

    // A shader that can't be found leaves the former content in the texture and reports an error.
    runtime->Drawing().Fill(target, Material("missing"));
    EXPECT_EQ(At(runtime->Drawing().Read(target), 3, 3), Pixel(51, 102, 153, 128));
    EXPECT_FALSE(TakeErrors().empty());
}
