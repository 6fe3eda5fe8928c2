/*
 * Compares drawn pictures with kept ones, pixel by pixel. ExpectPicture() loads the kept one, lets
 * Difference() count the pixels that stand out, and on failure writes the new picture out as PNG.
 */
#include "tests/PictureMatch.h"

#include "tests/Paths.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <iterator>

using namespace Engine;

namespace {

// An unreadable file gives an empty picture, which Difference() then rates as wholly different by
// its size.
Picture Kept(const std::string& name) {
    std::ifstream file(TestData() / "pictures" / (name + ".png"), std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    const Result<Picture> picture = ReadPicture(bytes);
    return picture ? *picture : Picture();
}

} // namespace

double Difference(const Picture& a, const Picture& b) {
    if (a.width != b.width || a.height != b.height || a.pixels.empty())
        return 1;
    std::size_t different = 0;
    for (std::size_t i = 0; i < a.pixels.size(); i += 4) {
        int distance = 0;
        for (std::size_t channel = 0; channel < 3; ++channel)
            distance += std::abs(a.pixels[i + channel] - b.pixels[i + channel]);
        // The sum over three channels decides: 16 off in each makes 48 and still counts as equal,
        // 17 in one of them makes 49 and doesn't. The fourth value of a pixel is left out.
        different += distance > 48;
    }
    return double(different) * 4 / double(a.pixels.size());
}

float MeanDifference(const Picture& a, const Picture& b) {
    EXPECT_FALSE(a.pixels.empty());
    float sum = 0;
    for (std::size_t i = 0; i < a.pixels.size(); ++i)
        sum += float(std::abs(a.pixels[i] - b.pixels.at(i)));
    return sum / float(a.pixels.size());
}

void ExpectPicture(const Picture& picture, const std::string& name) {
    // In a picture of 100 by 100 pixels, 10 different ones give 0.001 and still pass.
    const double difference = Difference(picture, Kept(name));
    if (difference <= 0.001)
        return;
    const auto file = std::filesystem::temp_directory_path() / (name + ".png");
    std::ofstream(file, std::ios::binary) << ToPng(picture);
    ADD_FAILURE() << difference * 100 << " % of " << name << " look different; see " << file;
}
