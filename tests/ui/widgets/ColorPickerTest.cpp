/*
 * Checks that the picker's three sliders, its colour strips and colours set from outside agree
 * with each other. Colours are compared as eight hex digits, red first and alpha last, which hides
 * rounding below one step of 255.
 */
#include "ui/widgets/ColorPicker.h"

#include "tests/ui/InterfaceTest.h"

using namespace Engine;
using Brantor::Tools::ColorPicker;

namespace {

std::string Hex(const Color& color) {
    char text[9];
    // Red is the lowest byte of the packed value, so the bytes are swapped to print it first:
    // opaque blue is packed as ffff0000 and printed as 0000ffff. The buffer holds eight digits and
    // the terminator.
    std::snprintf(text, sizeof text, "%08x", __builtin_bswap32(color.Packed()));
    return text;
}

/// Of the strip's lowest row.
std::string Pixel(const Image& strip, int column) {
    // Four bytes make a pixel, and all rows but the last are skipped.
    const std::uint8_t* pixel = strip.Texture()->Written() +
                                4 * ((ColorPicker::TextureHeight - 1) * ColorPicker::TextureWidth + column);
    return Hex({float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, float(pixel[3]) / 255});
}

class ColorPickerTest : public InterfaceTest {
protected:
    ColorPicker& Make() {
        return *runtime->Assets()
                    .Template("ColorPicker")
                    .Instantiate<ColorPicker>(Scene(), &canvas->Transform());
    }
};

} // namespace

TEST_F(ColorPickerTest, SlidersChooseAndStripsShowWhatCanBeReached) {
    ColorPicker& picker = Make();
    const auto strip = [&](const char* name) { return picker.Transform().Find(name)->Object().Get<Image>(); };
    const auto slider = [&](const char* name) {
        return picker.Transform().Find(name)->Object().Get<Slider>();
    };
    std::vector<std::string> chosen;
    picker.OnColorChosen.Add([&](const Color& color) { chosen.push_back(Hex(color)); });

    EXPECT_EQ(Hex(picker.CurrentColor), "ff0000ff");
    EXPECT_EQ(Pixel(*strip("Saturation"), 0), "ffffffff");
    EXPECT_EQ(Pixel(*strip("Brightness"), 0), "000000ff");
    EXPECT_EQ(Pixel(*strip("Hue"), 120), "00ff00ff");

    slider("Hue")->SetValue(240);
    // Saturation runs to 360 like the hue, so 180 is one half and turns 0000ff into 8080ff. The
    // brightness strip at column 180 then shows half of that, 404080.
    slider("Saturation")->SetValue(180);
    EXPECT_EQ(std::exchange(chosen, {}), (std::vector<std::string>{"0000ffff", "8080ffff"}));
    EXPECT_EQ(Pixel(*strip("Brightness"), 180), "404080ff");

    // The given alpha is dropped: 0.6 * 255 = 153 is 99 in hex, and the result is opaque.
    picker.SetColorExternal({0, 0.6f, 0.6f, 0.3f});
    EXPECT_EQ(Hex(picker.CurrentColor), "009999ff");
    EXPECT_NEAR(slider("Hue")->Value(), 180, 0.01f);
    EXPECT_TRUE(chosen.empty()) << "whoever shows a colour doesn't choose it";
}

TEST_F(ColorPickerTest, EveryColorComesBack) {
    ColorPicker& picker = Make();
    for (const char* hex :
         {"000000", "ffffff", "7f7f7f", "ff0001", "fe00ff", "123456", "c08040", "40c080", "8040c0"}) {
        const int rgb = std::stoi(hex, nullptr, 16);
        picker.SetColorExternal(
            {float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1});
        EXPECT_EQ(Hex(picker.CurrentColor), std::string(hex) + "ff");
    }
    // Grey has no hue of its own. Both values must become 0 and not keep those of the violet set
    // last in the loop.
    picker.SetColorExternal({0.5f, 0.5f, 0.5f, 1});
    EXPECT_EQ(picker.HueValue, 0);
    EXPECT_EQ(picker.SatValue, 0);
}
