#pragma once

#include "engine/drawing/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"

namespace Brantor::Tools {

/// Three strips with sliders over them choose a colour by hue, saturation and brightness. The strips show
/// what can be reached from the present choice.
class ColorPicker : public Engine::Component {
public:
    RECORD(ColorPicker, CurrentColorImg, Hueimg, SatImg, BrightImg)

    static constexpr int TextureWidth = 360; // also the end of each slider
    static constexpr int TextureHeight = 30;

    /// The user has moved a slider. Colours that are set by code raise nothing.
    Engine::Event<const Engine::Color&> OnColorChosen;

    float HueValue = 0, SatValue = TextureWidth, BrightValue = TextureWidth;
    Engine::Color CurrentColor{1, 0, 0, 1};

    /// After one of the three values has been written.
    void RefreshColor();
    /// Its opacity isn't kept.
    void SetColorExternal(const Engine::Color& color);

protected:
    void OnCreated() override;

private:
    using Picture = Engine::Handle<Engine::Image>;

    /// Follows the slider on the strip's object.
    void Follow(const Picture& strip, float ColorPicker::* value);
    void Show(const Picture& strip, float value) const;
    void GenerateHueTexture();
    void GenerateSatTexture();
    void GenerateBrightTexture();

    Picture CurrentColorImg; // may be left out
    Picture Hueimg, SatImg, BrightImg;
    Engine::TextureRef Huetexture, SatTexture, BrightTexture;
};

/// All from 0 to 1.
Engine::Color FromHsv(const Engine::Vector3& hsv);
/// The hue of a grey is 0.
Engine::Vector3 ToHsv(const Engine::Color& color);

} // namespace Brantor::Tools
