/*
 * Draws the same interface at several scales and compares the pictures block by block. Each
 * picture comes from a runtime of its own, which opens a list and focuses a field before it is
 * captured. Mean colours of blocks 20 units wide and high are compared rather than pixels, since
 * the pictures differ in size.
 */
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Files.h"
#include "engine/ui/Dropdown.h"
#include "tests/Paths.h"
#include "tests/TemporaryFolder.h"
#include "tests/engine/ui/ToolkitTest.h"

#include <cmath>

using namespace Engine;

namespace {

constexpr int Width = 960, Height = 560, Block = 20; // canvas units

/// One of each element, with one field edited and one list open.
Picture Elements(float scale) {
    // Declared before the runtime and therefore destroyed after it, so the folder is still there
    // while the runtime shuts down.
    const TemporaryFolder data;
    Runtime runtime({.data = data.Path(), .size = Vector2(Width, Height) * scale, .headless = true});
    RegisterInterfaceComponents();
    Canvas& canvas = runtime.Scene().CreateRect("Canvas").Add<Canvas>();
    canvas.SetScale(scale);
    runtime.Scene().Create("Camera").Add<Camera>().SetBackground({0.1f, 0.15f, 0.2f, 1});
    const auto elements = Template::Parse(*ReadFile(TestData() / "interface/elements.xml"), "elements.xml");
    const Transform& window = elements->Instantiate(runtime.Scene(), &canvas.Transform()).Transform();
    // The first step lets the interface settle before the list is opened and the field focused;
    // the second brings both into the picture.
    runtime.Step(0.1f);
    window.Find("Fields/Dropdown")->Object().Get<Dropdown>()->Open();
    runtime.Pointing().Focus(window.Find("Fields/Edited")->Object());
    runtime.Step(0.1f);
    return runtime.Drawing().Capture();
}

/// The mean colour of a block, with red, green and blue from 0 to 255.
Vector3 MeanOf(const Picture& picture, int column, int row) {
    // Pixels to a block: 20 at scale 1, 14 at scale 0.7 and 40 at scale 2.
    const float scale = float(picture.width) / Width * Block;
    Vector3 sum{0};
    float count = 0;
    // Both ends are rounded in the same way, so neighbouring blocks meet without sharing or
    // skipping pixels.
    for (int y = int(std::lround(float(row) * scale)); y < int(std::lround(float(row + 1) * scale)); ++y) {
        for (int x = int(std::lround(float(column) * scale)); x < int(std::lround(float(column + 1) * scale));
             ++x) {
            // Four bytes make a pixel, and the fourth isn't compared.
            const std::uint8_t* pixel = &picture.pixels[std::size_t(y * picture.width + x) * 4];
            sum += Vector3(pixel[0], pixel[1], pixel[2]);
            ++count;
        }
    }
    return sum / count;
}

} // namespace

TEST(Elements, LookAlikeAtEveryScale) {
    constexpr float Most = 25; // lines of text move by parts of a pixel
    const Picture usual = Elements(1);
    for (const float scale : {0.7f, 2.0f}) {
        const Picture scaled = Elements(scale);
        for (int row = 0; row < Height / Block; ++row) {
            for (int column = 0; column < Width / Block; ++column)
                EXPECT_LT(glm::distance(MeanOf(usual, column, row), MeanOf(scaled, column, row)), Most)
                    << "at " << column * Block << ", " << row * Block << " from the top left, scale "
                    << scale;
        }
    }
}
