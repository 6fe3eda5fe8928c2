#pragma once

#include "engine/Camera.h"
#include "engine/Component.h"
#include "engine/Material.h"
#include "engine/Record.h"
#include "engine/Texture.h"
#include "ultrasound/ScanField.h"

#include <memory>

namespace Brantor::Ultrasound {

/// Makes the picture of a probe. It stands on the object of the probe's camera, which is orthographic: the
/// scan plane lies where that camera stands, and its picture's upper edge on the probe's face. Ten times a
/// second it cuts all parts in this plane and follows the sound through them, if anything has changed.
///
/// It cuts what is in the layers of `UltrasoundLayers.h`. Each part's renderer brings "_CapColor", as
/// `USSystemColor` has it, and "_USSelected" 1 for the one that is picked; its material's "_Color" is the
/// colour in the clip view. The camera itself draws nothing: it has no layers and doesn't clear.
class UltrasoundVisualization : public Engine::Component {
public:
    RECORD(UltrasoundVisualization, DefaultWidth, DefaultHeight, differenceSize, NoiseTexSize, xOrg, yOrg,
           scale, ClipCamera)
    UltrasoundVisualization();
    ~UltrasoundVisualization() override;

    /// To be shown. These stay the same; they are clear outside the scan field.
    Engine::TextureRef FinalTextureProj;
    Engine::TextureRef SelectionViewTex; // what is picked
    /// The same plane in the colours of the body, as wide as `ClipCamera` sees it.
    Engine::TextureRef ClipViewTex;

    int DefaultWidth = 640, DefaultHeight = 480, OrigWidth = 0, OrigHeight = 0;
    int differenceSize = 1024, NoiseTexSize = 128;
    float xOrg = 0, yOrg = 0, scale = 1;
    Engine::Handle<Engine::Camera> ClipCamera; // orthographic; only its place and size count
    bool DynamicNoise = false;                 // on as soon as pictures come

    /// From then on pictures come.
    Engine::Routine InitializeFeature();
    void CalcNoise();
    /// Gives the camera a new picture of the present size.
    void CreateOrigTex();
    void SetBlurParameters(float radius, float resolution, float hstep, float vstep);
    /// One picture, if anything has changed.
    void UpdateBlit();

    void SetScanField(const ScanField& field);
    void SetNoiseOpacity(float power);    // "_power"
    void SetNoiseOffset(float offset);    // "_offsetX"
    void SetAttenuation(float intensity); // "_ShadowIntensity"

protected:
    void OnCreated() override;

private:
    struct Passes;

    ScanField _field = ScanField::Curved();
    std::unique_ptr<Passes> _passes;
};

} // namespace Brantor::Ultrasound
