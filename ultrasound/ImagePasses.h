#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "ultrasound/ScanField.h"

namespace Brantor::Ultrasound {

/// Makes the picture of an ultrasound machine out of a section through the body, by one shader after another.
/// There is a call for each step, in this order: the device draws one while the next one's input is made.
class ImagePasses {
public:
    ImagePasses();

    /// Of the result, and of a square one for what comes back from borders. Call it first.
    void SetSizes(int width, int height, int differenceSize);
    void SetScanField(const ScanField& field);

    void DrawNoise(const Engine::TextureRef& noise);
    void DrawGrain();
    /// Of the tissues, in the colours of `USSystemColor`.
    void DrawEchoes(const Engine::TextureRef& section);
    /// With what `SoundLoss` found. The selection is 1 where something is picked.
    void Combine(const Engine::TextureRef& losses, const Engine::TextureRef& selection,
                 const Engine::TextureRef& result);

    Engine::Material NoiseMat{"ultrasound_noise"}, ShadowMat{"ultrasound_shadow"};

private:
    Engine::Material differenceMat{"ultrasound_difference"}, SimpleBlurMat{"ultrasound_blur"},
        CombineMat{"ultrasound_combine"};
    Engine::TextureRef _noise, _grain, _echoes, _shadow;
};

} // namespace Brantor::Ultrasound
