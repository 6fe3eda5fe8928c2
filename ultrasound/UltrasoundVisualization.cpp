#include "ultrasound/UltrasoundVisualization.h"

#include "engine/Scene.h"

namespace Brantor::Ultrasound {

using namespace Engine;

struct UltrasoundVisualization::Passes {
    Material noise{"ultrasound_noise"}, shadow{"ultrasound_shadow"}, blur{"ultrasound_blur"};
};

UltrasoundVisualization::UltrasoundVisualization() : _passes(std::make_unique<Passes>()) {}
UltrasoundVisualization::~UltrasoundVisualization() = default;

void UltrasoundVisualization::OnCreated() {
    for (TextureRef* texture : {&FinalTextureProj, &SelectionViewTex, &ClipViewTex})
        *texture = std::make_shared<Texture>(DefaultWidth, DefaultHeight, Texture::Format::Color);
}

Routine UltrasoundVisualization::InitializeFeature() {
    OrigWidth = DefaultWidth;
    OrigHeight = DefaultHeight;
    CreateOrigTex();
    DynamicNoise = true;
    CalcNoise();
    co_await NextFrame();
}

void UltrasoundVisualization::CalcNoise() {}

void UltrasoundVisualization::CreateOrigTex() {
    Object().Get<Camera>()->SetTarget(
        std::make_shared<Texture>(OrigWidth, OrigHeight, Texture::Format::Color));
}

void UltrasoundVisualization::SetBlurParameters(float radius, float resolution, float hstep, float vstep) {
    _passes->blur.Set("radius", radius);
    _passes->blur.Set("resolution", resolution);
    _passes->blur.Set("hstep", hstep);
    _passes->blur.Set("vstep", vstep);
}

void UltrasoundVisualization::UpdateBlit() {}

void UltrasoundVisualization::SetScanField(const ScanField& field) { _field = field; }
void UltrasoundVisualization::SetNoiseOpacity(float power) { _passes->noise.Set("_power", power); }
void UltrasoundVisualization::SetNoiseOffset(float offset) { _passes->noise.Set("_offsetX", offset); }
void UltrasoundVisualization::SetAttenuation(float intensity) {
    _passes->shadow.Set("_ShadowIntensity", intensity);
}

} // namespace Brantor::Ultrasound
