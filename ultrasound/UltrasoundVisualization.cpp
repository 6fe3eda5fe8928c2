#include "ultrasound/UltrasoundVisualization.h"

#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "ultrasound/Noise.h"

#include <algorithm>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

constexpr float FirstAfter = 0.02f, Interval = 0.1f; // seconds

/// What isn't part of the body. Gel fills the gap between the probe and the skin. Air lets nothing through,
/// and has no border that would shine where the gel ends.
constexpr Color Gel{0, 0.24f, 0}, Air{0, 0.24f, 1};
constexpr float GelDepth = 0.015f; // metres

PlaneArea AreaOf(const Camera& camera) {
    const Quaternion rotation = camera.Transform().Rotation();
    const Vector2 size = camera.PixelSize();
    return {camera.Transform().Position(), rotation * Vector3(1, 0, 0), rotation * Vector3(0, 1, 0),
            Vector2(size.x / size.y, 1) * camera.HalfHeight()};
}

void Write(Texture& texture, const std::vector<std::uint32_t>& pixels) {
    texture.Write(0, 0, texture.Width(), texture.Height(),
                  reinterpret_cast<const std::uint8_t*>(pixels.data()));
}

/// Borders between parts are darker.
std::vector<std::uint32_t> Outlined(const PartPicture& picture, std::vector<std::uint32_t> pixels) {
    const auto darker = [](std::uint32_t color) { return (color >> 1 & 0x7f7f7f) | 0xff000000; };
    for (int y = 0; y + 1 < picture.height; ++y) {
        const std::uint16_t* part = &picture.parts[std::size_t(y) * picture.width];
        std::uint32_t* pixel = &pixels[std::size_t(y) * picture.width];
        for (int x = 0; x + 1 < picture.width; ++x) {
            if (part[x] != part[x + 1] || part[x] != part[x + picture.width])
                pixel[x] = darker(pixel[x]);
        }
    }
    return pixels;
}

} // namespace

void UltrasoundVisualization::OnCreated() {
    for (TextureRef* texture : {&FinalTextureProj, &SelectionViewTex, &ClipViewTex})
        *texture = std::make_shared<Texture>(DefaultWidth, DefaultHeight, Texture::Format::Color);
    _noiseTex = std::make_shared<Texture>(NoiseTexSize, NoiseTexSize, Texture::Format::Color);
    _noiseTex->SetWrap(Texture::Wrap::Mirror);
    _passes = std::make_unique<ImagePasses>(DefaultWidth, DefaultHeight, differenceSize);
}

Routine UltrasoundVisualization::InitializeFeature() {
    OrigWidth = DefaultWidth;
    OrigHeight = DefaultHeight;
    CreateOrigTex();
    DynamicNoise = true;
    Start(UpdateAgainAndAgain());
    co_await NextFrame();
}

Routine UltrasoundVisualization::UpdateAgainAndAgain() {
    co_await Seconds(FirstAfter);
    while (true) {
        UpdateBlit();
        co_await Seconds(Interval);
    }
}

void UltrasoundVisualization::CreateOrigTex() {
    UtilCamera().SetTarget(std::make_shared<Texture>(OrigWidth, OrigHeight, Texture::Format::Color));
    _areas.clear();
}

Camera& UltrasoundVisualization::UtilCamera() const { return *Object().Get<Camera>(); }

void UltrasoundVisualization::SetBlurParameters(float radius, float resolution, float hstep, float vstep) {
    _passes->SetBlurParameters(radius, resolution, hstep, vstep);
}

void UltrasoundVisualization::SetScanField(const ScanField& field) {
    _passes->SetScanField(field);
    _isStale = true;
}

void UltrasoundVisualization::SetNoiseOpacity(float power) {
    _passes->NoiseMat.Set("_power", power);
    _isStale = true;
}

void UltrasoundVisualization::SetNoiseOffset(float offset) {
    _passes->NoiseMat.Set("_offsetX", offset);
    _isStale = true;
}

void UltrasoundVisualization::SetAttenuation(float intensity) {
    _passes->ShadowMat.Set("_ShadowIntensity", intensity);
    _isStale = true;
}

void UltrasoundVisualization::UpdateBlit() {
    std::vector<PlaneArea> areas{AreaOf(UtilCamera())};
    if (ClipCamera)
        areas.push_back(AreaOf(*ClipCamera));
    const bool haveChanged = _parts.Refresh(), isCutAnew = haveChanged || areas != _areas;
    if (!isCutAnew && !_isStale && !_isNoiseStale)
        return;
    if (isCutAnew) {
        _section.Cut(_parts.Parts(), areas);
        DrawSection(areas[0]);
        if (ClipCamera)
            DrawClipView(areas[1]);
        _areas = std::move(areas);
    }
    if (std::exchange(_isNoiseStale, false))
        DrawNoise();
    _isStale = false;
    _passes->Blits({UtilCamera().Target(), 2 * _areas[0].halfSize.y, _noiseTex, SelectionViewTex},
                   FinalTextureProj);
    Scene().MarkVisibleChange();
}

void UltrasoundVisualization::DrawNoise() {
    std::uniform_real_distribution<float> start(0, 50);
    std::vector<std::uint32_t> pixels;
    pixels.reserve(std::size_t(NoiseTexSize) * NoiseTexSize);
    const float step = scale / float(NoiseTexSize);
    for (int row = 0; row < NoiseTexSize; ++row) {
        for (int column = 0; column < NoiseTexSize; ++column) {
            const float x = start(_random) + xOrg + float(column) * step;
            const float y = start(_random) + yOrg + float(row) * step;
            const float grey = std::clamp(SmoothNoise(x, y), 0.0f, 1.0f);
            pixels.push_back(std::uint32_t(grey * 255 + 0.5f) * 0x010101u | 0xff000000u);
        }
    }
    Write(*_noiseTex, pixels);
}

void UltrasoundVisualization::DrawSection(const PlaneArea& area) {
    Texture& target = *UtilCamera().Target();
    PartPicture picture{target.Width(), target.Height(), {}};
    _section.Paint(area, picture);
    std::vector<std::uint32_t> tissues, picked;
    for (const ScannedParts::Look& look : _parts.Looks())
        tissues.push_back(look.tissue.Packed());
    const int gelRows = int(GelDepth / (2 * area.halfSize.y) * float(picture.height));
    std::vector<std::uint32_t> pixels(picture.parts.size());
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        const std::uint16_t part = picture.parts[i];
        pixels[i] = part != PartPicture::None          ? tissues[part]
                    : int(i) / picture.width < gelRows ? Gel.Packed()
                                                       : Air.Packed();
    }
    Write(target, pixels);
    for (std::size_t i = 0; i < pixels.size(); ++i)
        pixels[i] =
            picture.parts[i] != PartPicture::None && _parts.Looks()[picture.parts[i]].isPicked ? ~0u : 0;
    Write(*SelectionViewTex, pixels);
}

void UltrasoundVisualization::DrawClipView(const PlaneArea& area) {
    PartPicture picture{ClipViewTex->Width(), ClipViewTex->Height(), {}};
    _section.Paint(area, picture);
    std::vector<std::uint32_t> pixels(picture.parts.size(), Color::Black().Packed());
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        if (picture.parts[i] != PartPicture::None)
            pixels[i] = _parts.Looks()[picture.parts[i]].color.Packed();
    }
    Write(*ClipViewTex, Outlined(picture, std::move(pixels)));
}

} // namespace Brantor::Ultrasound
