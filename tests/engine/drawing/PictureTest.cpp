/*
 * Builds small pictures in memory, or loads photos from the test data, and checks reading, writing
 * and scaling pixel by pixel. Painted and At share one layout, rows one after the other with four
 * bytes a pixel, and the code under test has to keep to it. Damaged data is made by cutting or
 * changing good bytes, and reading it must end in a reason or in a picture whose size is right.
 */
#include "engine/drawing/Picture.h"

#include "engine/files/Files.h"
#include "tests/Paths.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>

using namespace Engine;

namespace {

using Pixel = std::array<int, 4>;

Pixel At(const Picture& picture, int x, int y) {
    const std::uint8_t* pixel = &picture.pixels[std::size_t(y * picture.width + x) * 4];
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

bool AreClose(const Pixel& a, const Pixel& b, int tolerance) {
    return std::equal(a.begin(), a.end(), b.begin(),
                      [tolerance](int x, int y) { return std::abs(x - y) <= tolerance; });
}

/// `paint` gives the pixel at a column and row.
template <class Paint> Picture Painted(int width, int height, const Paint& paint) {
    Picture picture{width, height, {}};
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // Values are cut to their low eight bits, so a paint function may exceed 255: 39 * 39
            // = 1521 is stored as 241.
            for (const int channel : Pixel(paint(x, y)))
                picture.pixels.push_back(std::uint8_t(channel));
        }
    }
    return picture;
}

std::string PhotoBytes(const char* name) {
    // A file that can't be read gives no bytes. ReadPicture refuses these, so the test of the
    // photos stops there with a reason.
    const Result<std::string> bytes = ReadFile(TestData() / "pictures" / name);
    return bytes ? *bytes : "";
}

} // namespace

TEST(Picture, ComesBackFromPngAsItWas) {
    // The first round is opaque throughout, the second has one opaque column among faint ones. The
    // colours of faint pixels have to come back exactly too, so they mustn't be multiplied by the
    // opacity on the way.
    for (const int opacity : {255, 40}) {
        const Picture picture = Painted(
            5, 3, [opacity](int x, int y) { return Pixel{x * 50, y * 100, 7, x == 2 ? 255 : opacity}; });
        const Result<Picture> read = ReadPicture(ToPng(picture));
        ASSERT_TRUE(read) << read.Why();
        EXPECT_EQ(read->width, 5);
        EXPECT_EQ(read->pixels, picture.pixels);
    }
}

TEST(Picture, ReadsPhotosAlsoInPrintersColours) {
    for (const char* name : {"halves.jpg", "printed.jpg"}) {
        const Result<Picture> photo = ReadPicture(PhotoBytes(name));
        ASSERT_TRUE(photo) << name << photo.Why();
        EXPECT_EQ(photo->width, 16);
        EXPECT_EQ(photo->height, 8);
        // The two pixels are near opposite corners, away from where the colours meet, and the
        // tolerance allows for what JPEG loses.
        EXPECT_TRUE(AreClose(At(*photo, 1, 1), {200, 20, 20, 255}, 6)) << name;
        EXPECT_TRUE(AreClose(At(*photo, 14, 6), {20, 20, 200, 255}, 6)) << name;
    }
}

TEST(Picture, RefusesWhatIsDamaged) {
    const std::string png = ToPng(Painted(40, 40, [](int x, int y) { return Pixel{x * y, x, y, 255}; }));
    const std::string photo = PhotoBytes("halves.jpg");
    std::string huge = png;
    // Width and height follow the 8 bytes of the signature and the 8 of the first chunk's length
    // and type. Each becomes 65536, which would take 16 GiB of pixels. The length of 8 is given
    // because the string contains zeros.
    huge.replace(16, 8, std::string("\0\1\0\0\0\1\0\0", 8)); // its size, with a check sum that no longer fits
    const std::string cases[] = {"",
                                 "GIF89a",
                                 png.substr(0, 4),
                                 png.substr(0, 30),
                                 png.substr(0, png.size() / 2),
                                 huge,
                                 photo.substr(0, 2),
                                 photo.substr(0, photo.size() / 2),
                                 photo.substr(0, photo.size() - 12)};
    // The cuts fall into different parts: 4 bytes end inside a PNG's signature, 30 inside the
    // check sum of its first chunk, and half the data inside the picture. A photo that lacks just
    // its last 12 bytes is refused as well, not filled up.
    for (const std::string& bytes : cases) {
        const Result<Picture> read = ReadPicture(bytes);
        ASSERT_FALSE(read) << bytes.size();
        EXPECT_FALSE(read.Why().empty());
    }
    for (std::string bytes : {png, photo}) { // whatever comes out of these, it comes out
        for (std::size_t i = 0; i < bytes.size(); ++i) {
            std::string changed = bytes;
            // XOR with a value that isn't zero changes the byte whatever it was. One byte is
            // changed at a time, and both a refusal and a picture are accepted.
            changed[i] = char(changed[i] ^ 0x55);
            if (const Result<Picture> read = ReadPicture(changed))
                EXPECT_EQ(read->pixels.size(), std::size_t(read->width) * read->height * 4);
        }
    }
}

TEST(Picture, ScalingAveragesWhatAPixelCovers) {
    const Picture board = Painted(
        64, 64, [](int x, int y) { return (x + y) % 2 ? Pixel{255, 255, 255, 255} : Pixel{0, 0, 0, 255}; });
    // Each new pixel covers 8 by 16 old ones, half of them white, which averages 127.5. Picking
    // single pixels would give 0 or 255.
    const Picture small = Scaled(board, 8, 4);
    EXPECT_EQ(small.width, 8);
    EXPECT_EQ(small.height, 4);
    EXPECT_TRUE(AreClose(At(small, 3, 2), {128, 128, 128, 255}, 3));

    // A colour that nobody can see doesn't run into its neighbours.
    const Picture half =
        Painted(8, 8, [](int x, int) { return x < 4 ? Pixel{200, 100, 0, 255} : Pixel{0, 0, 255, 0}; });
    const Picture mixed = Scaled(half, 2, 1);
    // The opacity is compared with itself, so just the colour is checked: no blue may come in from
    // the clear half.
    EXPECT_EQ(At(mixed, 0, 0), (Pixel{200, 100, 0, At(mixed, 0, 0)[3]}));
    const Picture large = Scaled(half, 80, 80);
    EXPECT_EQ(At(large, 2, 79), (Pixel{200, 100, 0, 255}));
    EXPECT_EQ(At(large, 79, 0)[3], 0);
    // Across the seam at 40, blue may appear only where the opacity is below 8. This needs colours
    // weighted by their opacity.
    for (int x = 0; x < 80; ++x)
        EXPECT_TRUE(At(large, x, 40)[3] < 8 || At(large, x, 40)[2] == 0) << x;
}
