/*
 * Checks which part of a texture an image shows when it has to cover an area of other proportions,
 * by reading the texture coordinates of two opposite painted corners.
 */
#include "engine/ui/Image.h"

#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;

using ImageTest = ToolkitTest;

TEST_F(ImageTest, APictureCoversItsAreaAndKeepsItsProportions) {
    const struct {
        const char* size;
        const char* kept;
        Rect seen; // of the picture, from its upper left
    } cases[] = {
        {"100 100", "1", {0, 0, 1, 1}},
        {"50 100", "1", {0.25f, 0, 0.5f, 1}},   // both sides go
        {"100 25", "1", {0, 0, 1, 0.25f}},      // the lower end goes, not somebody's head
        {"100 50", "0.5", {0, 0.25f, 1, 0.5f}}, // the middle stays
    };
    // A square picture over 50 by 100 shows half its width, from 0.25 to 0.75. Over 100 by 50 it
    // shows half its height, and a kept of 0.5 leaves 0.25 off at either end.
    for (const auto& [size, kept, seen] : cases) {
        AnchoredRect& area = Build("<Object size=\"" + std::string(size) +
                                   "\"><Image covers=\"true\" kept=\"" + kept + "\" radius=\"8\"/></Object>");
        const Handle<Image> image = area.Object().Get<Image>();
        image->SetTexture(std::make_shared<Texture>(64, 64, Texture::Format::Color));
        const auto corner = [&](std::size_t i) { return canvas->Painted().vertices.at(i).uv; };
        EXPECT_EQ(corner(1), seen.Position()) << size;
        EXPECT_EQ(corner(3), Vector2(seen.Right(), seen.Top())) << size;
        image->SetShift({0.5f, 0});
        EXPECT_EQ(corner(1), seen.Position() - Vector2(0.5f, 0)) << size;
        area.Object().Destroy();
    }
}
