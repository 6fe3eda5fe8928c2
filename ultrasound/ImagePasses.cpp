#include "ultrasound/ImagePasses.h"

#include "engine/Drawing.h"
#include "engine/Runtime.h"

#include <cmath>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

constexpr int CoarseSide = 256; // of what is blurred anyway

TextureRef Target(int width, int height) {
    return std::make_shared<Texture>(width, height, Texture::Format::Color);
}
TextureRef CoarseTarget() { return Target(CoarseSide, CoarseSide); }

void Blit(const TextureRef& source, Material& material, const TextureRef& target) {
    material.Set("picture", source);
    Runtime::Current().Drawing().Fill(target, material);
    material.Set("picture", TextureRef());
}

} // namespace

ImagePasses::ImagePasses(int width, int height, int differenceSize)
    : _coarse(CoarseTarget()), _reflections(Target(differenceSize, differenceSize)), _noise(CoarseTarget()),
      _smoothNoise(CoarseTarget()), _speckle(Target(width, height)), _losses(CoarseTarget()),
      _shadow(CoarseTarget()), _smoothShadow(CoarseTarget()), _smoothReflections(Target(width, height)),
      _combined(Target(width, height)) {
    _smoothNoise->SetWrap(Texture::Wrap::Mirror);
    for (Material* material : {&differenceMat, &SpeckleMat, &ShadowMat, &Combine2Mat, &RefBlurMat})
        material->Set("aspect", float(width) / float(height));
    SetScanField(ScanField::Curved());
}

void ImagePasses::SetScanField(const ScanField& field) {
    for (Material* material : {&differenceMat, &SpeckleMat, &ShadowMat, &Combine2Mat, &RefBlurMat})
        material->Set("apex", field.apex);
    const float across = field.apex > 0 ? glm::radians(field.halfAngle) : field.halfWidth;
    Combine2Mat.Set("field", Vector2(across, field.depth));
}

void ImagePasses::SetBlurParameters(float radius, float resolution, float hstep, float vstep) {
    SimpleBlurMat.Set("radius", radius);
    SimpleBlurMat.Set("resolution", resolution);
    SimpleBlurMat.Set("hstep", hstep);
    SimpleBlurMat.Set("vstep", vstep);
}

void ImagePasses::Blits(const Input& input, const TextureRef& result) {
    Blit(input.section, _copy, _coarse);
    differenceMat.Set("_Multi", 1.0f);
    Blit(input.section, differenceMat, _reflections);
    Blit(input.noise, NoiseMat, _noise);
    SetBlurParameters(1, 100, 2, 0);
    Blit(_noise, SimpleBlurMat, _smoothNoise);
    SpeckleMat.Set("_NoiseTex", _smoothNoise);
    Blit(_coarse, SpeckleMat, _speckle);
    differenceMat.Set("_Multi", 0.0f);
    Blit(_coarse, differenceMat, _losses);
    ShadowMat.Set("_Height", input.height);
    Blit(_losses, ShadowMat, _shadow);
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
