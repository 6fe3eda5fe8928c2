/*
 * Makes thumbnails from a camera and from Base64 text, and asks whether the pointer is over the
 * interface.
 */
#include "core/util/HelperFunctions.h"
#include "engine/files/Cipher.h"
#include "engine/input/Input.h"
#include "tests/ApplicationTest.h"

using namespace Engine;

TEST_F(ApplicationTest, AThumbnailComesFromACameraAndFromASavedText) {
    Camera& camera = Scene().Create("Camera").Add<Camera>();
    EXPECT_FALSE(HelperFunctions::GetScreenShot(nullptr, 8, 8));
    EXPECT_TRUE(HelperFunctions::GetScreenShot(camera, 8, 8));

    // One red and one green pixel, four bytes each.
    const Picture picture{2, 1, {255, 0, 0, 255, 0, 255, 0, 255}};
    const SpriteRef thumbnail = HelperFunctions::CreateThumbnail(ToBase64(ToPng(picture)));
    ASSERT_TRUE(thumbnail);
    EXPECT_EQ(thumbnail->size, Vector2(2, 1));
    EXPECT_FALSE(HelperFunctions::CreateThumbnail(""));
    EXPECT_FALSE(HelperFunctions::CreateThumbnail("bm8gcGljdHVyZQ=="));
    // Three of the calls above give nothing, but just two errors are logged.
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(ApplicationTest, ThePointerIsOverTheInterfaceOnlyWhereSomethingTakesIt) {
    OpenAndWait();
    const auto at = [this](float x, float y) {
        // The event is fed and a frame passed before asking, so that the answer is for the new
        // place.
        runtime->Input().Feed({.position = {x, y}});
        Frame();
        return HelperFunctions::IsPointerOverUIElement();
    };
    EXPECT_TRUE(at(1000, 360));
    EXPECT_FALSE(at(100, 360));
}
