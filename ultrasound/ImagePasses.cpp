/*
 * Runs the shader passes that turn a section into the final picture, each filling a texture that a
 * later one reads. Noise is blurred into grain, the section becomes echoes, losses become shadow,
 * and Combine joins them with the selection. SetSizes has to come before DrawEchoes, because it
 * creates the texture for the echoes.
 */
#include "ultrasound/ImagePasses.h"

#include "engine/Runtime.h"
#include "engine/drawing/Drawing.h"

#include <utility>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

void Blit(const TextureRef& source, Material& material, const TextureRef& target) {
    material.Set("picture", source);
    Runtime::Current().Drawing().Fill(target, material);
}

} // namespace

ImagePasses::ImagePasses() {
    constexpr int CoarseSide = 256; // of what is blurred anyway
    for (TextureRef* target : {&_noise, &_grain, &_shadow})
        *target = std::make_shared<Texture>(CoarseSide, CoarseSide, Texture::Format::Coverage);
    _grain->SetWrap(Texture::Wrap::Mirror);
    for (const auto& [name, value] :
         {std::pair("radius", 1.0f), {"resolution", 100}, {"hstep", 2}, {"vstep", 0}})
        SimpleBlurMat.Set(name, value);
    // Grain and shadow textures are never replaced, so setting them once is enough. The echoes get
    // a new texture with each SetSizes and are handed over in Combine instead.
    CombineMat.Set("_NoiseTex", _grain);
    CombineMat.Set("_ShadowTex", _shadow);
    SetScanField(ScanField::Curved());
}

void ImagePasses::SetSizes(int width, int height, int differenceSize) {
    _echoes = std::make_shared<Texture>(differenceSize, differenceSize, Texture::Format::Color);
    for (Material* material : {&differenceMat, &CombineMat})
        material->Set("aspect", float(width) / float(height));
}

void ImagePasses::SetScanField(const ScanField& field) {
    // An angle in radians if the field has an apex, otherwise a length.
    const float outermost = field.apex > 0 ? glm::radians(field.halfAngle) : field.halfWidth;
    for (Material* material : {&differenceMat, &CombineMat}) {
        material->Set("apex", field.apex);
        material->Set("field", Vector2(outermost, field.depth));
    }
}

void ImagePasses::DrawNoise(const TextureRef& noise) { Blit(noise, NoiseMat, _noise); }

void ImagePasses::DrawGrain() { Blit(_noise, SimpleBlurMat, _grain); }

void ImagePasses::DrawEchoes(const TextureRef& section) { Blit(section, differenceMat, _echoes); }

void ImagePasses::Combine(const TextureRef& losses, const TextureRef& selection, const TextureRef& result) {
    // The shadow must be drawn first, since the last pass reads it.
    Blit(losses, ShadowMat, _shadow);
    CombineMat.Set("_SelectionTex", selection);
    Blit(_echoes, CombineMat, result);
}

} // namespace Brantor::Ultrasound
