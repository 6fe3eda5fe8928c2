#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "ultrasound/CrossSection.h"
#include "ultrasound/ScanField.h"
#include "ultrasound/ScannedParts.h"
#include "ultrasound/SoundLoss.h"

#include <random>
#include <vector>

namespace Brantor::Ultrasound {

/// Makes the picture of a probe. It stands on the object of the probe's camera, which is orthographic: the
/// scan plane lies where that camera stands, and its picture's upper edge on the probe's face or, as the scan
/// field tells, below it. Ten times a second it cuts all parts in this plane and follows the sound through
/// them, if anything has changed.
///
/// It cuts what is in the layers of `UltrasoundLayers.h`. Each part's renderer brings "_CapColor", as
/// `USSystemColor` has it, and "_USSelected" 1 for the one that is picked; a material whose tissue differs
/// from its system's has "_Sound". The camera itself draws nothing: it has no layers and doesn't clear.
class UltrasoundVisualization : public Engine::Component {
public:
    RECORD(UltrasoundVisualization, DefaultWidth, DefaultHeight, NoiseTexSize, xOrg, yOrg, scale)

    /// To be shown, always the same ones: the picture, which is clear outside the scan field, and the same
    /// area in the colours of the body.
    Engine::TextureRef FinalTextureProj, ClipViewTex;

    int DefaultWidth = 592, DefaultHeight = 444, OrigWidth = 0, OrigHeight = 0;
    int NoiseTexSize = 256;
    float xOrg = 0, yOrg = 0, scale = 1;
    bool DynamicNoise = false; // on as soon as pictures come

    /// From then on pictures come.
    Engine::Routine InitializeFeature();
    /// Another noise, from the next picture on.
    void CalcNoise();
    /// Gives the camera a new picture of the present size.
    void CreateOrigTex();
    /// One picture, if anything has changed.
    void UpdateBlit();

    /// What lies at a share of the picture, from the lower left; null for tissue between the organs.
    Engine::Handle<Engine::SceneObject> PartAt(const Engine::Vector2& place) const;
    /// Whether the picked part is in the picture, when it has come in or gone.
    Engine::Event<bool> OnPickedSeen;

    void SetScanField(const ScanField& field);
    void SetNoiseOpacity(float power); // "_power"
    void SetNoiseOffset(float offset); // "_offsetX"
    void SetAttenuation(float intensity);

protected:
    void OnCreated() override;

private:
    Engine::Routine UpdateAgainAndAgain();
    Engine::Camera& UtilCamera() const;
    /// Between the probe and the picture: an even number, as the clip view joins pairs of rows.
    int RowsAbove() const;
    void DrawSection(const PlaneArea& area);
    void MarkPicked();
    void DrawClipView();

    Engine::Material _material{"ultrasound"};
    ScanField _field = ScanField::Curved();
    float _attenuation = 0;
    ScannedParts _parts;
    CrossSection _section;
    SoundLoss _soundLoss;
    PlaneArea _area; // of the last picture
    bool _isStale = true, _isCutStale = true, _isPickedSeen = false;
    Engine::TextureRef _noiseTex, _soundTex;
    std::mt19937 _random;
    // What pictures are made in; large ones are slow to come by.
    PartPicture _picture; // begins at the probe
    std::vector<std::uint32_t> _tissues, _pixels;
};

} // namespace Brantor::Ultrasound
