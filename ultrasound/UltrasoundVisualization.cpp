/*
 * Makes the probe's picture and a coloured view of the same section. Setters only note what is out
 * of date, and UpdateBlit, called by a loop about ten times a second, does the work. _isCutStale
 * asks for a new section of the body with the sound's losses, _isStale only for the last pass over
 * the finished textures. DrawSection leaves its result in _picture, from which DrawClipView and
 * PartAt read afterwards. InitializeFeature starts the loop, once the camera has a target.
 */
#include "ultrasound/UltrasoundVisualization.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Drawing.h"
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
const std::uint32_t Gel = Color(0, 0.24f, 0).Packed(), Air = Color(0, 0.24f, 1).Packed();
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
            // None is asked for first, since it is no index into the parts. The bit Inside picks
            // the second look, that of the cavity. The buffer keeps its old pixels, so the runs
            // have to cover the whole row.
            std::fill(row + begin, row + end,
                      part == PartPicture::None ? nothing : parts[part & ~PartPicture::Inside][isInside]);
        });
    }
}

/// By a half, a quarter, ...: the rest of a packed colour stays.
std::uint32_t Darker(std::uint32_t color, int halves) {
    // All three channels at once. The mask drops the bits that the shift has brought over from the
    // next channel; as no share is larger than its channel, the subtraction borrows nothing. With
    // halves = 2, 0x80 becomes 0x80 - 0x20 = 0x60.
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
            // Skips four pixels at once where none differs from its right or lower neighbour,
            // which is so nearly everywhere. The comparison reads one pixel beyond the four, so
            // the last ones of a row go the slow way.
            if (first + 4 < picture.width && four(part) == four(part + 1) && four(part) == four(below))
                continue;
            for (int x = first; x < std::min(first + 4, picture.width - 1); ++x) {
                // Compares parts and not colours, so pixels that are already darker don't count as
                // borders. A cavity differs from its part by the bit Inside and gets an outline
                // too.
                if (part[x] != part[x + 1] || part[x] != below[x])
                    pixel[x] = Darker(pixel[x], 1);
            }
        }
    }
}

/// Four packed pixels become one, so that edges are smooth.
void Halve(std::vector<std::uint32_t>& pixels, int width) {
    // The mean of each channel without overflow: the common bits, and half of those that differ. 5
    // and 3 give 1 + 6 / 2 = 4. The mask removes what the shift carries into the neighbouring
    // channel.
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
    _soundTex = std::make_shared<Texture>(SoundLoss::Beams, SoundLoss::Steps, Texture::Format::Color);
    _material.Set("grain", _noiseTex);
    _material.Set("sound", _soundTex);
    _material.Set("aspect", float(DefaultWidth) / float(DefaultHeight));
    SetScanField(_field);
    CalcNoise();
    // Only the last pass is run again; section and sound are still in their textures.
    Runtime::Current().Drawing().OnTakenBack.Add(*this, [this] { _isStale = true; });
}

// To be called once, since each call starts another loop.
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
    // The new target is empty until a section has been written into it.
    _isCutStale = true;
}

// Reads the section painted last. Its rows count from the top and include those above the picture:
// with 100 above and 300 shown, y = 0.25 leads to row 100 + 225 = 325. The borders x = 1 and y = 0
// are left out because they would lead past the end. An envelope isn't an organ and counts as
// nothing.
Handle<SceneObject> UltrasoundVisualization::PartAt(const Vector2& place) const {
    const int above = RowsAbove(), height = _picture.height - above;
    if (_picture.parts.empty() || place.x < 0 || place.x >= 1 || place.y <= 0 || place.y > 1)
        return nullptr;
    const int x = int(place.x * float(_picture.width)), y = above + int((1 - place.y) * float(height));
    const std::uint16_t found = _picture.parts[std::size_t(y) * _picture.width + x];
    const std::size_t part = found & ~PartPicture::Inside;
    const bool isOrgan = found != PartPicture::None && part < _parts.Parts().size();
    return isOrgan && !_parts.Parts()[part].isEnvelope ? _parts.ObjectOf(part) : nullptr;
}

Camera& UltrasoundVisualization::UtilCamera() const { return *Object().Get<Camera>(); }

void UltrasoundVisualization::SetScanField(const ScanField& field) {
    _field = field;
    // The material gets an angle in radians for a fan and a half width for a straight field; the
    // apex tells it which.
    const float outermost = field.apex > 0 ? glm::radians(field.halfAngle) : field.halfWidth;
    _material.Set("apex", field.apex);
    _material.Set("field", Vector2(outermost, field.depth));
    // The field decides how many rows lie above the picture and how the sound runs, so the last
    // pass alone wouldn't do.
    _isCutStale = true;
}

void UltrasoundVisualization::SetNoiseOpacity(float power) {
    _material.Set("_power", power);
    _isStale = true;
}

void UltrasoundVisualization::SetNoiseOffset(float offset) {
    _material.Set("_offsetX", offset);
    _isStale = true;
}

void UltrasoundVisualization::SetAttenuation(float intensity) {
    _attenuation = intensity;
    // The attenuation goes into the sound's losses, which are worked out with the section.
    _isCutStale = true;
}

void UltrasoundVisualization::UpdateBlit() {
    const PlaneArea shown = AreaOf(UtilCamera());
    const bool haveChanged = _parts.Refresh();
    // The exchange stands first, so that the flag is cleared in any case; behind another true
    // condition it would be left set and cause a second cut.
    const bool isCutAnew = std::exchange(_isCutStale, false) || haveChanged || shown != _area;
    if (!isCutAnew && !_isStale)
        return;
    if (isCutAnew)
        DrawSection(shown);
    Runtime::Current().Drawing().Fill(FinalTextureProj, _material);
    // Needs the _picture that DrawSection has just painted.
    if (isCutAnew) // while the device is busy
        DrawClipView();
    _area = shown;
    _isStale = false;
    Scene().MarkVisibleChange();
}

int UltrasoundVisualization::RowsAbove() const {
    // Always an even number, because Halve joins rows in pairs: 0.25 of 300 rows are 75, which
    // become 2 * 38 = 76.
    return 2 * int(std::lround(_field.below * float(UtilCamera().Target()->Height()) / 2));
}

void UltrasoundVisualization::CalcNoise() {
    // Each pixel shows the noise at a place of its own, and a little of its neighbours' to both sides.
    constexpr std::size_t Places = 4096;
    constexpr float Shares[] = {0.046f, 0.249f, 0.41f, 0.249f, 0.046f};
    std::uniform_real_distribution<float> start(0, 50);
    std::vector<float> noise;
    while (noise.size() < Places) {
        const float along = scale * float(noise.size()) / Places;
        const float x = start(_random) + xOrg + along, y = start(_random) + yOrg + along;
        noise.push_back(255 * std::clamp(SmoothNoise(x, y), 0.0f, 1.0f));
    }
    std::vector<std::uint8_t> greys;
    std::vector<float> row(NoiseTexSize);
    for (int y = 0; y < NoiseTexSize; ++y) {
        std::ranges::generate(row, [&] { return noise[_random() % Places]; });
        for (int x = 0; x < NoiseTexSize; ++x) {
            // Begins at a half so that the cast rounds. The shares add up to 1, so the sum stays
            // at 255.5 or less and fits into a byte. The row wraps around at its end, so the
            // texture has no seam from side to side.
            float sum = 0.5f;
            for (int i = 0; i < 5; ++i)
                sum += Shares[i] * row[(x + i) % NoiseTexSize];
            greys.push_back(std::uint8_t(sum));
        }
    }
    Write(*_noiseTex, greys);
    _isStale = true;
}

void UltrasoundVisualization::DrawSection(const PlaneArea& shown) {
    Texture& target = *UtilCamera().Target();
    const int above = RowsAbove();
    // The section also takes in what lies between the probe's face and a picture that was moved
    // down, as the sound has to cross it first.
    const PlaneArea area = Raised(shown, float(above) / float(target.Height()));
    _section.Cut(_parts.Parts(), std::span(&area, 1));
    _picture.width = target.Width();
    _picture.height = target.Height() + above;
    _section.Paint(area, _picture);
    FillCavities(_picture, _parts.Parts());
    std::vector<Colors> tissues;
    // Looks() has to follow the order of Parts(), for Paint uses the part's number as the index.
    for (const ScannedParts::Look& look : _parts.Looks())
        tissues.push_back({look.tissue, look.filling});
    Paint(_picture, tissues, Air, _tissues);
    // Counted from the probe's face: at a half height of 0.1 and 400 rows, 0.015 / 0.2 * 400 are
    // about 30 rows. Only empty pixels there become gel; deeper ones stay air.
    const std::size_t gelRows(GelDepth / (2 * area.halfSize.y) * float(_picture.height));
    for (std::size_t i = 0; i < std::min(_tissues.size(), gelRows * _picture.width); ++i) {
        if (_picture.parts[i] == PartPicture::None)
            _tissues[i] = Gel;
    }
    // Has to come before MarkPicked, which overwrites the blue that is read here.
    Write(*_soundTex,
          _soundLoss.Follow({_picture.width, target.Height(), _tissues, 2 * shown.halfSize.y, above}, _field,
                            _attenuation));
    MarkPicked();
    Write(target, _tissues);
    _material.Set("section", UtilCamera().Target());
}

/// In blue, where the sound has found what a tissue takes away.
void UltrasoundVisualization::MarkPicked() {
    const auto& looks = _parts.Looks();
    const bool isAnyPicked = std::ranges::any_of(looks, &ScannedParts::Look::isPicked);
    // With nothing picked the blue is left as the tissues have it, and the 0 tells the material
    // so.
    _material.Set("picked", isAnyPicked ? 0.5f : 0.0f);
    bool isSeen = false;
    for (std::size_t i = 0; i < _tissues.size() && isAnyPicked; ++i) {
        const std::uint16_t part = _picture.parts[i];
        const bool isPicked = part != PartPicture::None && looks[part & ~PartPicture::Inside].isPicked;
        _tissues[i] = (_tissues[i] & 0xff00ffff) | (isPicked ? 0xff0000 : 0);
        isSeen |= isPicked;
    }
    // Raised only when it changes, not with each new section.
    if (std::exchange(_isPickedSeen, isSeen) != isSeen)
        OnPickedSeen(isSeen);
}

void UltrasoundVisualization::DrawClipView() {
    std::vector<Colors> colors;
    for (const ScannedParts::Look& look : _parts.Looks())
        colors.push_back({look.color, Darker(look.color, 2)});
    Paint(_picture, colors, Color::Black().Packed(), _pixels);
    // Outlined at full size and halved afterwards, so that the borders are smoothed too.
    Outline(_picture, _pixels);
    Halve(_pixels, _picture.width);
    // The view has half the default size, so the target must have the default size for the rows to
    // fit.
    Write(*ClipViewTex, _pixels);
}

} // namespace Brantor::Ultrasound
