#include "ultrasound/ImagePasses.h"

#include "engine/Drawing.h"
#include "engine/Runtime.h"

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

TextureRef Target(int width, int height) {
    return std::make_shared<Texture>(width, height, Texture::Format::Color);
}

void Blit(const TextureRef& source, Material& material, const TextureRef& target) {
    material.Set("picture", source);
    Runtime::Current().Drawing().Fill(target, material);
}

} // namespace

ImagePasses::ImagePasses() {
    constexpr int CoarseSide = 256;
    for (TextureRef* target : {&_coarse, &_noise, &_smoothNoise, &_shadow, &_smoothShadow})
        *target = Target(CoarseSide, CoarseSide);
    _smoothNoise->SetWrap(Texture::Wrap::Mirror);
    SetScanField(ScanField::Curved());
}

void ImagePasses::SetSizes(int width, int height, int differenceSize) {
    _reflections = Target(differenceSize, differenceSize);
    for (TextureRef* target : {&_smoothReflections, &_speckle, &_combined})
        *target = Target(width, height);
    for (Material* material : {&differenceMat, &SpeckleMat, &Combine2Mat, &RefBlurMat})
        material->Set("aspect", float(width) / float(height));
}

void ImagePasses::SetScanField(const ScanField& field) {
    for (Material* material : {&differenceMat, &SpeckleMat, &Combine2Mat, &RefBlurMat})
        material->Set("apex", field.apex);
    const float outermost = field.apex > 0 ? glm::radians(field.halfAngle) : field.halfWidth;
    Combine2Mat.Set("field", Vector2(outermost, field.depth));
}

void ImagePasses::SetBlurParameters(float radius, float resolution, float hstep, float vstep) {
    SimpleBlurMat.Set("radius", radius);
    SimpleBlurMat.Set("resolution", resolution);
    SimpleBlurMat.Set("hstep", hstep);
    SimpleBlurMat.Set("vstep", vstep);
}

void ImagePasses::Blits(const Input& input, const TextureRef& result) {
    Blit(input.section, _copy, _coarse);
    Blit(input.section, differenceMat, _reflections);

    Blit(input.noise, NoiseMat, _noise);
    SetBlurParameters(1, 100, 2, 0);
    Blit(_noise, SimpleBlurMat, _smoothNoise);
    SpeckleMat.Set("_NoiseTex", _smoothNoise);
    Blit(_coarse, SpeckleMat, _speckle);

    Blit(input.losses, ShadowMat, _shadow);
    SetBlurParameters(1, 100, 1, 1);
    Blit(_shadow, SimpleBlurMat, _smoothShadow);

    Blit(_reflections, RefBlurMat, _smoothReflections);
    Combine1Mat.Set("_ReflectionTex", _smoothReflections);
    Blit(_speckle, Combine1Mat, _combined);
    Combine2Mat.Set("_ShadowTex", _smoothShadow);
    Combine2Mat.Set("_SelectionTex", input.selection);
    Blit(_combined, Combine2Mat, result);
}

} // namespace Brantor::Ultrasound
