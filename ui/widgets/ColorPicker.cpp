/*
 * Keeps hue, saturation and brightness as slider values from 0 to 360 and derives the colour and
 * the strips' pictures from them. A moved slider writes its value, refreshes and then raises the
 * event; a colour set by code takes the same way without the event. The two conversions at the end
 * work with shares from 0 to 1, so values are divided or multiplied by `TextureWidth` in between.
 */
#include "ui/widgets/ColorPicker.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace Engine;

namespace Brantor::Tools {

namespace {

TextureRef CreateStrip() {
    return std::make_shared<Texture>(ColorPicker::TextureWidth, ColorPicker::TextureHeight,
                                     Texture::Format::Color);
}

/// Each column in the colour of its share of the way.
template <class ColorAt> void Fill(const TextureRef& texture, const Handle<Image>& strip, ColorAt colorAt) {
    constexpr int Width = ColorPicker::TextureWidth, Height = ColorPicker::TextureHeight;
    std::array<std::uint32_t, Width * Height> pixels;
    // The last column stands for 359/360, so the hue strip doesn't end with the very red it begins
    // with.
    for (int column = 0; column < Width; ++column)
        pixels[column] = colorAt(float(column) / Width).Packed();
    // All rows are alike, so the colours are computed for the first one and copied down.
    for (int row = 1; row < Height; ++row)
        std::copy_n(pixels.begin(), Width, pixels.begin() + row * Width);
    texture->Write(0, 0, Width, Height, reinterpret_cast<const std::uint8_t*>(pixels.data()));
    strip->SetTexture(texture);
}

} // namespace

// The textures have to exist before the generators below write into them. The hue strip depends on
// none of the values and is drawn just this once.
void ColorPicker::OnCreated() {
    Huetexture = CreateStrip();
    SatTexture = CreateStrip();
    BrightTexture = CreateStrip();
    Follow(Hueimg, &ColorPicker::HueValue);
    Follow(SatImg, &ColorPicker::SatValue);
    Follow(BrightImg, &ColorPicker::BrightValue);
    GenerateHueTexture();
    RefreshColor();
}

void ColorPicker::Follow(const Picture& strip, float ColorPicker::* value) {
    // Before the handler is added, and silently: the start value is no choice of the user.
    Show(strip, this->*value);
    strip->Object().Get<Slider>()->OnValueChanged.Add(*this, [this, value](float chosen) {
        this->*value = chosen;
        RefreshColor();
        OnColorChosen(CurrentColor);
    });
}

void ColorPicker::Show(const Picture& strip, float value) const {
    strip->Object().Get<Slider>()->SetValueWithoutNotify(value);
}

// The saturation and brightness strips each depend on the other two values, so both are drawn
// again after any change.
void ColorPicker::RefreshColor() {
    GenerateSatTexture();
    GenerateBrightTexture();
    // With the values 180, 360, 360 this is FromHsv({0.5, 1, 1}), which is cyan.
    CurrentColor = FromHsv(Vector3(HueValue, SatValue, BrightValue) / float(TextureWidth));
    if (CurrentColorImg)
        CurrentColorImg->SetColor(CurrentColor);
}

// A grey sets the hue slider to 0, since `ToHsv` finds no hue in it.
void ColorPicker::SetColorExternal(const Color& color) {
    const Vector3 hsv = ToHsv(color) * float(TextureWidth);
    HueValue = hsv.x;
    SatValue = hsv.y;
    BrightValue = hsv.z;
    Show(Hueimg, HueValue);
    Show(SatImg, SatValue);
    Show(BrightImg, BrightValue);
    RefreshColor();
}

void ColorPicker::GenerateHueTexture() {
    Fill(Huetexture, Hueimg, [](float share) { return FromHsv({share, 1, 1}); });
}

void ColorPicker::GenerateSatTexture() {
    Fill(SatTexture, SatImg, [this](float share) {
        return FromHsv({HueValue / TextureWidth, share, BrightValue / TextureWidth});
    });
}

void ColorPicker::GenerateBrightTexture() {
    Fill(BrightTexture, BrightImg,
         [this](float share) { return FromHsv({HueValue / TextureWidth, SatValue / TextureWidth, share}); });
}

Color FromHsv(const Vector3& hsv) {
    // How strong red, green and blue are in the pure hue; they lie a third of the circle apart.
    const auto channel = [&](float middle) {
        // The shorter way around the circle: hue 0.9 is 0.1 away from red at 0, not 0.9.
        const float away = std::abs(hsv.x - middle), around = std::min(away, 1 - away);
        // Full up to a sixth of the circle from the channel's middle, nothing from a third on, and
        // a ramp between. Hue 0.25 gives red 0.5, green 1 and blue 0.
        const float pure = std::clamp(2 - 6 * around, 0.0f, 1.0f);
        return hsv.z * (1 - hsv.y + hsv.y * pure);
    };
    return {channel(0), channel(1 / 3.0f), channel(2 / 3.0f), 1};
}

Vector3 ToHsv(const Color& color) {
    const float highest = std::max({color.r, color.g, color.b});
    const float range = highest - std::min({color.r, color.g, color.b});
    // Black ends here as well, so neither `range` nor `highest` is 0 in the divisions below.
    if (range <= 0)
        return {0, 0, highest};
    const float sixths = highest == color.r   ? (color.g - color.b) / range
                         : highest == color.g ? 2 + (color.b - color.r) / range
                                              : 4 + (color.r - color.g) / range;
    // Hues between magenta and red come out negative and are brought round: {1, 0, 0.5} has -0.5
    // sixths, which becomes about 0.917.
    return {sixths < 0 ? 1 + sixths / 6 : sixths / 6, range / highest, highest};
}

} // namespace Brantor::Tools
