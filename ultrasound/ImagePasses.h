#pragma once

#include "engine/Material.h"
#include "engine/Texture.h"
#include "ultrasound/ScanField.h"

namespace Brantor::Ultrasound {

/// Makes the picture of an ultrasound machine out of a section through the body, by one shader after another.
class ImagePasses {
public:
    ImagePasses();

    /// Of the result, and of a square one for what comes back from borders. Call it first.
    void SetSizes(int width, int height, int differenceSize);
    void SetScanField(const ScanField& field);
    void SetBlurParameters(float radius, float resolution, float hstep, float vstep);

    struct Input {
        Engine::TextureRef section; // the tissues, in the colours of `USSystemColor`
        Engine::TextureRef losses;  // of `SoundLoss`
        Engine::TextureRef noise;
        Engine::TextureRef selection; // opaque where something is picked
    };
    void Blits(const Input& input, const Engine::TextureRef& result);

    Engine::Material NoiseMat{"ultrasound_noise"}, ShadowMat{"ultrasound_shadow"};

private:
    Engine::Material _copy{"compose"}, differenceMat{"ultrasound_difference"},
        SpeckleMat{"ultrasound_speckle"}, Combine1Mat{"ultrasound_combine1"},
        Combine2Mat{"ultrasound_combine2"}, SimpleBlurMat{"ultrasound_blur"},
        RefBlurMat{"ultrasound_reflection"};
    Engine::TextureRef _coarse, _noise, _smoothNoise, _shadow, _smoothShadow; // of what is blurred anyway
    Engine::TextureRef _reflections, _smoothReflections, _speckle, _combined;
};

} // namespace Brantor::Ultrasound
