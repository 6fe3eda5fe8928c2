#include "ultrasound/UltrasoundVisualization.h"

#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "ultrasound/Cavities.h"
#include "ultrasound/Noise.h"

#include <algorithm>
#include <array>
#include <cmath>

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

/// The last rows, as many as it has.
template <class Pixel> void Write(Texture& texture, const std::vector<Pixel>& pixels) {
    const std::size_t size = std::size_t(texture.Width()) * texture.Height();
    texture.Write(0, 0, texture.Width(), texture.Height(),
                  reinterpret_cast<const std::uint8_t*>(pixels.data() + pixels.size() - size));
}

/// With more of the plane above it.
PlaneArea Raised(PlaneArea area, float heights) {
    area.middle += area.up * (area.halfSize.y * heights);
    area.halfSize.y *= 1 + heights;
    return area;
}

/// Of a part, and of the cavity in it.
template <class Pixel> using Looks = std::array<Pixel, 2>;
using Colors = Looks<std::uint32_t>;

template <class Pixel>
void Paint(const PartPicture& picture, const std::vector<Looks<Pixel>>& parts, Pixel nothing,
           std::vector<Pixel>& pixels) {
    pixels.resize(picture.parts.size());
    for (int y = 0; y < picture.height; ++y) {
        Pixel* row = &pixels[std::size_t(y) * picture.width];
        picture.EachRun(y, [&](int begin, int end, std::uint16_t part) {
            const bool isInside = (part & PartPicture::Inside) != 0;
            std::fill(row + begin, row + end,
                      part == PartPicture::None ? nothing : parts[part & ~PartPicture::Inside][isInside]);
        });
    }
}

/// By a half, a quarter, ...: the rest of a packed colour stays.
std::uint32_t Darker(std::uint32_t color, int halves) {
    const std::uint32_t share = color >> halves & (0xffu >> halves) * 0x010101u;
    return (color & 0xffffff) - share | 0xff000000;
}

/// Borders between parts are darker.
void Outline(const PartPicture& picture, std::vector<std::uint32_t>& pixels) {
    for (int y = 0; y + 1 < picture.height; ++y) {
        const std::uint16_t* part = &picture.parts[std::size_t(y) * picture.width];
        std::uint32_t* pixel = &pixels[std::size_t(y) * picture.width];
        const std::uint16_t* below = part + picture.width;
        for (int first = 0; first + 1 < picture.width; first += 4) {
            const auto four = [first](const std::uint16_t* row) { return PartPicture::FourAt(row + first); };
            if (first + 4 < picture.width && four(part) == four(part + 1) && four(part) == four(below))
                continue;
            for (int x = first; x < std::min(first + 4, picture.width - 1); ++x) {
                if (part[x] != part[x + 1] || part[x] != below[x])
                    pixel[x] = Darker(pixel[x], 1);
            }
        }
    }
}

/// Four packed pixels become one, so that edges are smooth.
void Halve(std::vector<std::uint32_t>& pixels, int width) {
    const auto mean = [](std::uint32_t a, std::uint32_t b) { return (a & b) + ((a ^ b) >> 1 & 0x7f7f7f7f); };
    std::size_t count = 0;
    for (std::size_t row = 0; row < pixels.size(); row += std::size_t(width) * 2) {
        const std::uint32_t *upper = &pixels[row], *lower = upper + width;
        for (int x = 0; x < width; x += 2)
            pixels[count++] = mean(mean(upper[x], lower[x + 1]), mean(upper[x + 1], lower[x]));
    }
    pixels.resize(count);
}

} // namespace

void UltrasoundVisualization::OnCreated() {
    FinalTextureProj = std::make_shared<Texture>(DefaultWidth, DefaultHeight, Texture::Format::Color);
    ClipViewTex = std::make_shared<Texture>(DefaultWidth / 2, DefaultHeight / 2, Texture::Format::Color);
    _noiseTex = std::make_shared<Texture>(NoiseTexSize, NoiseTexSize, Texture::Format::Coverage);
    _lossesTex = std::make_shared<Texture>(SoundLoss::Beams, SoundLoss::Steps, Texture::Format::Color);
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
    SelectionViewTex = std::make_shared<Texture>(OrigWidth, OrigHeight, Texture::Format::Coverage);
    _isSelectionClear = true;
    _passes.SetSizes(OrigWidth, OrigHeight, differenceSize);
    _areas.clear();
}

Camera& UltrasoundVisualization::UtilCamera() const { return *Object().Get<Camera>(); }

void UltrasoundVisualization::SetScanField(const ScanField& field) {
    _field = field;
    _passes.SetScanField(field);
    _areas.clear();
}

void UltrasoundVisualization::SetNoiseOpacity(float power) {
    _passes.NoiseMat.Set("_power", power);
    _isStale = true;
}

void UltrasoundVisualization::SetNoiseOffset(float offset) {
    _passes.NoiseMat.Set("_offsetX", offset);
    _isStale = true;
}

void UltrasoundVisualization::SetAttenuation(float intensity) {
    _passes.ShadowMat.Set("_ShadowIntensity", intensity);
    _isStale = true;
}

void UltrasoundVisualization::UpdateBlit() {
    const PlaneArea shown = AreaOf(UtilCamera());
    std::vector<PlaneArea> areas{Raised(shown, float(RowsAbove()) / float(UtilCamera().Target()->Height()))};
    if (ClipCamera)
        areas.push_back(AreaOf(*ClipCamera));
    const bool haveChanged = _parts.Refresh(), isCutAnew = haveChanged || areas != _areas;
    if (!isCutAnew && !_isStale && !_isNoiseStale)
        return;
    if (std::exchange(_isNoiseStale, false))
        DrawNoise();
    _passes.DrawNoise(_noiseTex);
    if (isCutAnew)
        _section.Cut(_parts.Parts(), areas);
    _passes.DrawGrain();
    if (isCutAnew) {
        DrawSection(areas[0]);
        _passes.DrawEchoes(UtilCamera().Target());
        DrawSelection();
        const int above = RowsAbove();
        Write(*_lossesTex,
              _soundLoss.Follow(
                  {_picture.width, _picture.height - above, _tissues, 2 * shown.halfSize.y, above}, _field));
    }
    _isStale = false;
    _passes.Combine(_lossesTex, SelectionViewTex, FinalTextureProj);
    if (isCutAnew && ClipCamera) // while the device is busy
        DrawClipView(areas[1]);
    _areas = std::move(areas);
    Scene().MarkVisibleChange();
}

int UltrasoundVisualization::RowsAbove() const {
    return int(std::lround(_field.below * float(UtilCamera().Target()->Height())));
}

void UltrasoundVisualization::DrawNoise() {
    // Each pixel shows the noise at a place of its own. Those that were found once serve all pictures.
    constexpr std::size_t Places = 4096;
    std::uniform_real_distribution<float> start(0, 50);
    while (_noise.size() < Places) {
        const float along = scale * float(_noise.size()) / Places;
        const float x = start(_random) + xOrg + along, y = start(_random) + yOrg + along;
        _noise.push_back(std::uint8_t(std::lround(255 * std::clamp(SmoothNoise(x, y), 0.0f, 1.0f))));
    }
    _greys.resize(std::size_t(NoiseTexSize) * NoiseTexSize);
    for (std::uint8_t& grey : _greys)
        grey = _noise[_random() % Places];
    Write(*_noiseTex, _greys);
}

void UltrasoundVisualization::DrawSection(const PlaneArea& area) {
    Texture& target = *UtilCamera().Target();
    _picture.width = target.Width();
    _picture.height = target.Height() + RowsAbove();
    _section.Paint(area, _picture);
    FillCavities(_picture, _parts.Parts());
    std::vector<Colors> tissues;
    for (const ScannedParts::Look& look : _parts.Looks())
        tissues.push_back({look.tissue, look.filling});
    Paint(_picture, tissues, Air.Packed(), _tissues);
    const std::size_t gelRows(GelDepth / (2 * area.halfSize.y) * float(_picture.height));
    for (std::size_t i = 0; i < std::min(_tissues.size(), gelRows * _picture.width); ++i) {
        if (_picture.parts[i] == PartPicture::None)
            _tissues[i] = Gel.Packed();
    }
    Write(target, _tissues);
}

void UltrasoundVisualization::DrawSelection() {
    const auto& looks = _parts.Looks();
    const bool isClear = std::ranges::none_of(looks, &ScannedParts::Look::isPicked);
    if (std::exchange(_isSelectionClear, isClear) && isClear)
        return;
    std::vector<Looks<std::uint8_t>> marks;
    for (const ScannedParts::Look& look : looks) {
        const std::uint8_t mark = look.isPicked ? 255 : 0;
        marks.push_back({mark, mark});
    }
    Paint(_picture, marks, std::uint8_t(0), _greys);
    Write(*SelectionViewTex, _greys);
}

void UltrasoundVisualization::DrawClipView(const PlaneArea& area) {
    _clipPicture.width = ClipViewTex->Width() * 2;
    _clipPicture.height = ClipViewTex->Height() * 2;
    _section.Paint(area, _clipPicture);
    FillCavities(_clipPicture, _parts.Parts());
    std::vector<Colors> colors;
    for (const ScannedParts::Look& look : _parts.Looks())
        colors.push_back({look.color, Darker(look.color, 2)});
    Paint(_clipPicture, colors, Color::Black().Packed(), _pixels);
    Outline(_clipPicture, _pixels);
    Halve(_pixels, _clipPicture.width);
    Write(*ClipViewTex, _pixels);
}

} // namespace Brantor::Ultrasound
