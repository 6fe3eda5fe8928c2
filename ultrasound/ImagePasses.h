#pragma once

#include "engine/Material.h"
#include "engine/Texture.h"
#include "ultrasound/ScanField.h"

namespace Brantor::Ultrasound {

/// Makes the picture of an ultrasound machine out of a section through the body, by one shader after another.
class ImagePasses {
public:
    ImagePasses(int width, int height, int differenceSize);

    void SetScanField(const ScanField& field);
    void SetBlurParameters(float radius, float resolution, float hstep, float vstep);

    struct Input {
        Engine::TextureRef section; // the tissues, in the colours of `USSystemColor`
        float height;               // of what it shows, in metres
        Engine::TextureRef noise;
        Engine::TextureRef selection; // opaque where something is picked
    };
    void Blits(const Input& input, const Engine::TextureRef& result);

    Engine::Material NoiseMat{"ultrasound_noise"}, ShadowMat{"ultrasound_shadow"};

private:
    Engine::Material differenceMat{"ultrasound_difference"}, SpeckleMat{"ultrasound_speckle"},
        Combine1Mat{"ultrasound_combine1"}, Combine2Mat{"ultrasound_combine2"},
        SimpleBlurMat{"ultrasound_blur"}, RefBlurMat{"ultrasound_reflection"};
    Engine::Material _copy{"compose"};
    Engine::TextureRef _coarse, _reflections, _noise, _smoothNoise, _speckle, _losses, _shadow, _smoothShadow,
        _smoothReflections, _combined;
};

} // namespace Brantor::Ultrasound
