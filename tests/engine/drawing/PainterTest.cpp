/*
 * Records what a painter puts into a list of vertices, indices and batches, and judges the result
 * by its geometry, without a screen. The fixture owns the list, each test opens a painter on it,
 * and the helpers measure the extent and area of what was recorded. A painter appends, so a test
 * either clears the list between cases or reckons with what is already there. Batches show what
 * could be joined: a change of texture begins a new one, and a batch also carries the clip that
 * its geometry couldn't be cut to.
 */
#include "engine/drawing/Painter.h"
#include "tests/SceneTest.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

class PainterTest : public SceneTest {
protected:
    /// What the vertices of one thing cover, in the canvas's space.
    Rect Bounds(std::size_t first = 0, std::size_t count = std::size_t(-1)) const {
        // Without vertices these stay infinite, so a caller that may have painted nothing has to
        // ask for that first.
        Vector2 low(INFINITY), high(-INFINITY);
        // The count is capped before it is added to the start. With the default count, a start of
        // 4 would otherwise wrap around to an end of 3.
        for (std::size_t i = first;
             i < std::min(list.vertices.size(), first + std::min(count, list.vertices.size())); ++i) {
            low = glm::min(low, Vector2(list.vertices[i].position));
            high = glm::max(high, Vector2(list.vertices[i].position));
        }
        return {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    float PaintedArea() const {
        float area = 0;
        for (std::size_t i = 0; i < list.indices.size(); i += 3) {
            const auto corner = [&](std::size_t k) {
                return Vector2(list.vertices[list.indices[i + k]].position);
            };
            const Vector2 a = corner(1) - corner(0), b = corner(2) - corner(0);
            // Half the cross product is a triangle's area, and taking it without its sign makes
            // the winding irrelevant. Triangles that overlap count twice.
            area += std::abs(a.x * b.y - a.y * b.x) / 2;
        }
        return area;
    }

    PaintList list;
    const Color white;
};

Sprite Shape(float radius, float rim = 0, float soft = 0) {
    Sprite sprite;
    sprite.radius = radius;
    sprite.rim = rim;
    sprite.soft = soft;
    return sprite;
}

Sprite Icon(std::string glyph) {
    Sprite sprite;
    sprite.kind = Sprite::Kind::Icon;
    sprite.glyph = std::move(glyph);
    return sprite;
}

} // namespace

TEST_F(PainterTest, ShapesIconsAndTextsShareABatch) {
    Painter painter(list, 0.7f);
    // The rows go down to 880 while the clip ends at 600, so the last ones lie outside. Pushing
    // and popping a clip for every row mustn't split the batch either.
    for (int row = 0; row < 20; ++row) {
        const Rect area{10, 44.0f * float(row), 200, 44};
        painter.PushClip({0, 0, 300, 600});
        painter.Draw(Shape(8), area, white);
        painter.Draw(Icon("magnify"), {20, area.y + 10, 24, 24}, white);
        painter.Draw(LayOutText("Ανατομία, part " + std::to_string(row), {}), {60, area.Top()}, white);
        painter.Fill({10, area.y, 200, 1}, white);
        painter.PopClip();
    }
    EXPECT_EQ(list.batches.size(), 1u);
    EXPECT_EQ(list.batches.at(0).count, list.indices.size());

    const auto picture = std::make_shared<Texture>(4, 4, Texture::Format::Color);
    // A picture has a texture of its own, and the fill after it has to go back to the shared one:
    // 1 + 1 + 1 batches.
    painter.Draw(picture, {0, 0, 10, 10}, white);
    painter.Fill({0, 0, 10, 10}, white);
    EXPECT_EQ(list.batches.size(), 3u);
}

TEST_F(PainterTest, EdgesStandOnWholePixels) {
    // Areas are in canvas units at 0.7 pixels each. It is the edges that are rounded: 10 to 54
    // becomes 7 to 37.8, thus 7 to 38, which is 31 pixels high.
    const struct {
        Rect area;
        Rect pixels;
    } cases[] = {
        {{10, 10, 100, 44}, {7, 7, 70, 31}},
        {{10.4f, 10, 1, 1}, {7, 7, 1, 1}},    // a thin line stays a line
        {{10.5f, 0, 0.5f, 10}, {7, 0, 1, 7}}, // however thin
    };
    for (const auto& [area, pixels] : cases) {
        for (const float origin : {0.0f, 0.5f}) { // of a canvas that is an odd number of pixels wide
            list.Clear();
            Painter painter(list, 0.7f, {origin, 0});
            // The space is moved back by as much as the origin moves forward, so the same pixels
            // are expected for both origins. Bounds are in canvas units, and therefore the origin
            // is added again below.
            painter.SetSpace(glm::translate(Matrix4(1), {-origin / 0.7f, 0, 0}));
            painter.Fill(area, white);
            EXPECT_NEAR(Bounds().x * 0.7f + origin, pixels.x, 0.001f);
            EXPECT_NEAR(Bounds().y * 0.7f, pixels.y, 0.001f);
            EXPECT_NEAR(Bounds().width * 0.7f, pixels.width, 0.001f);
            EXPECT_NEAR(Bounds().height * 0.7f, pixels.height, 0.001f);
        }
    }
}

TEST_F(PainterTest, ClipsCutWhatIsUprightAndHoldForWhatIsTurned) {
    Painter painter(list, 1);
    painter.PushClip({0, 0, 100, 100});
    // Clips intersect, which leaves 50 to 100 in both directions. The first area below still
    // overlaps that from 90 on, the second ends at 40.
    painter.PushClip({50, 50, 100, 100});
    EXPECT_TRUE(painter.IsVisible({90, 90, 50, 50}));
    EXPECT_FALSE(painter.IsVisible({0, 0, 40, 40}));

    painter.Draw(Shape(8), {40, 40, 20, 20}, white);
    EXPECT_EQ(Bounds(), (Rect{50, 50, 10, 10}));
    // The shape reaches from 40 to 60, so the corner left by the cut at 50 is its middle. Measured
    // from the middle of the cut piece, the rounding would be wrong.
    EXPECT_EQ(list.vertices.at(0).fromCenter, Vector2(0)) << "the shape itself stays whole";
    painter.Fill({0, 0, 50, 50}, white);
    painter.Draw(LayOutText("text", {}), {0, 40}, white);
    EXPECT_EQ(list.vertices.size(), 4u) << "nothing is painted outside";
    EXPECT_FALSE(list.batches.at(0).clips);

    // Turned by 0.5 about (60, 60), the small square stays between 50 and 100. The long one
    // reaches x = 60 + 60 * cos 0.5, about 113, and as its edges no longer run along the clip, the
    // batch has to carry the clip.
    painter.SetSpace(glm::rotate(glm::translate(Matrix4(1), {60, 60, 0}), 0.5f, {0, 0, 1}));
    painter.Fill({0, 0, 10, 10}, white);
    EXPECT_FALSE(list.batches.back().clips) << "it lies inside";
    painter.Fill({0, 0, 60, 10}, white);
    EXPECT_TRUE(list.batches.back().clips);
    EXPECT_EQ(list.batches.back().clip, (Rect{50, 50, 50, 50}));

    painter.PopClip();
    painter.PopClip();
    painter.Fill({-500, 0, 10, 10}, white);
    EXPECT_FALSE(list.batches.back().clips);
}

TEST_F(PainterTest, OnlyTheShownPartIsPainted) {
    Painter painter(list, 1);
    const Rect area{0, 0, 100, 40};
    // The last rectangle is the shown part in shares of the area: a quarter of 100 is 25.
    painter.Draw(Shape(4), area, white, SpriteFit::Sliced, 1, {0, 0, 0.25f, 1});
    EXPECT_EQ(Bounds(), (Rect{0, 0, 25, 40}));
    for (const float share : {0.0f, 0.1f, 0.25f, 0.5f, 0.8f, 1.0f, 7.0f}) {
        list.Clear();
        const Rect square{0, 0, 100, 100};
        painter.DrawRadial(Shape(0), square, white, share);
        // From a square a wedge cuts the same share only at whole eighths, nearly the same between them.
        EXPECT_NEAR(PaintedArea(), 10000 * std::min(share, 1.0f), 300) << share;
        // The wedge starts on the vertical middle line and fills the right half first, so its left
        // edge stays at 50 up to a share of one half. A share of 0 paints nothing and counts as
        // 50.
        const bool reachesLeft = share > 0.5f;
        EXPECT_EQ(list.vertices.empty() ? 50 : Bounds().x, reachesLeft ? 0 : 50) << share;
    }
}

TEST_F(PainterTest, NothingUnseenIsPaintedAndOddValuesDoNoHarm) {
    Painter painter(list, 1);
    painter.Fill({0, 0, 10, 10}, Color::Clear());
    painter.Fill({0, 0, 0, 10}, white);
    painter.Draw(Icon("magnify"), {0, 0, 0, 0}, white);
    painter.Draw(LayOutText("text", {.size = 0}), {0, 0}, white);
    painter.DrawRadial(Shape(0), {0, 0, 10, 10}, white, NAN);
    // A space of zeros folds everything into one point and has no inverse. It is put back before
    // the opacity is tried, so that the opacity alone has to stop the last text.
    painter.SetSpace(Matrix4(0));
    painter.Draw(Shape(8), {0, 0, 10, 10}, white);
    painter.SetSpace(Matrix4(1));
    painter.SetOpacity(0);
    painter.Draw(LayOutText("text", {}), {0, 0}, white);
    EXPECT_TRUE(list.vertices.empty());

    painter.SetOpacity(0.5f);
    painter.Fill({0, 0, 10, 10}, white);
    // The opacity is in the highest byte: half of 255, rounded up, is 128 or 0x80.
    EXPECT_EQ(list.vertices.at(0).color, 0x80FFFFFFu);
    painter.Draw(LayOutText("enormous", {.size = 5000}), {0, 0}, white);
    painter.Draw(Icon("magnify"), {0, 0, 5000, 5000}, white);
    // The icon is painted last and as four vertices, so these measure it without the text before
    // it.
    EXPECT_NEAR(Bounds(list.vertices.size() - 4).width, 5000 * 373 / 512, 20);
}

TEST_F(PainterTest, TextsStayWholeWhenTheGlyphsOfManySizesComeAndGo) {
    Painter painter(list, 1);
    const TextLayout text = LayOutText("Right femur", {});
    painter.Draw(text, {0, 100}, white);
    const TextureRef first = list.batches.at(0).texture;
    // Twenty large sizes, from 100 to 252, need more room for glyphs than one page has.
    for (int size = 100; size < 256; size += 8)
        painter.Draw(LayOutText("The quick brown fox jumps over it", {.size = float(size)}), {0, 0}, white);
    // What was painted earlier must keep the page its glyphs are on, even after a new one was
    // begun.
    EXPECT_EQ(list.batches.at(0).texture, first);
    painter.Draw(text, {0, 100}, white);
    EXPECT_NE(list.batches.back().texture, first) << "the page was begun anew";
}
