#include "authoring/body/ViewPainter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>

using namespace Engine;

namespace Content {

namespace {

constexpr int SamplesAcross = 2; // of a pixel
constexpr float Nearest = 0.02f; // what is closer to the eye doesn't show

// As in shaders/light.glsl.
constexpr Vector3 KeyDirection(-0.5499f, 0.6198f, 0.5599f), KeyColor(0.9200f, 0.8169f, 0.6997f);
constexpr Vector3 FillDirection(0.7814f, 0.0601f, 0.6211f), FillColor(0.0993f, 0.1217f, 0.1509f);
constexpr Vector3 RimDirection(0.5495f, 0.5495f, -0.6294f), RimColor(0.5716f, 0.6859f, 0.8500f);
constexpr Vector3 SkyColor(0.1407f, 0.1703f, 0.2095f), GroundColor(0.0397f, 0.0276f, 0.0228f);
// As in shaders/surface.frag.
constexpr Vector3 TendonColor(0.867f, 0.824f, 0.749f);
constexpr float FadedOpacity = 0.06f;

float Saturate(float value) { return std::clamp(value, 0.0f, 1.0f); }

Vector3 ToLinear(const Vector3& authored) {
    return authored * (authored * (authored * 0.305306011f + 0.682171111f) + 0.012522878f);
}

float ToAuthored(float linear) {
    return linear < 0.0031308f ? linear * 12.92f : 1.055f * std::pow(linear, 1 / 2.4f) - 0.055f;
}

/// What of a material shows at this size: neither fibres nor spots do.
struct Look {
    explicit Look(const PaintedPart& part) : isGlass(part.isGlass) {
        if (!part.surface)
            return;
        const auto read = [&](const char* name, auto& value) {
            if (const auto* set = part.surface->Find<std::decay_t<decltype(value)>>(name))
                value = *set;
        };
        read("color", color);
        read("scatter", scatter);
        read("roughness", roughness);
        read("specular", specular);
        read("warmth", warmth);
        read("wrap", wrap);
        read("blood", blood);
        read("tendonEnds", tendonEnds);
        read("smoothness", smoothness);
        read("spokes", spokes);
        read("lobules", lobules);
        if (part.surface->Pass() == DrawingPass::Glass && !isGlass) {
            Vector4 faded(1);
            read("_FadeColor", faded);
            opacity = faded.a;
            isGlass = true;
        }
    }

    bool isGlass;
    Vector4 color{0.7f}, scatter{0.7f}; // as authored
    float roughness = 0.5f, specular = 0.04f, warmth = 0, wrap = 0, blood = 0, tendonEnds = 0, smoothness = 0,
          spokes = 0, lobules = 0;
    float opacity = FadedOpacity; // of glass that one looks straight through
};

/// The highlight of a rough surface.
float Highlight(const Look& look, float painted, const Vector3& normal, const Vector3& viewer) {
    const Vector3 halfway = glm::normalize(KeyDirection + viewer);
    const float toLight = Saturate(glm::dot(normal, KeyDirection)),
                toViewer = Saturate(glm::dot(normal, viewer));
    const float across = Saturate(glm::dot(normal, halfway));
    const float roughness = look.roughness - look.smoothness * painted;
    const float a = roughness * roughness, spread = across * across * (a * a - 1) + 1, k = a / 2;
    const float shadowing = 4 * (toLight * (1 - k) + k) * (toViewer * (1 - k) + k);
    const float thrownBack =
        look.specular + (1 - look.specular) * std::pow(1 - Saturate(glm::dot(viewer, halfway)), 5.0f);
    return a * a / (spread * spread) * thrownBack * toLight / shadowing;
}

/// A dark edge, a warm ring around the pupil, and fibres between them.
Vector3 IrisColor(const Vector3& own, const Vector2& fromPupil, float spokes) {
    const float apart = glm::length(fromPupil) / spokes, angle = std::atan2(fromPupil.y, fromPupil.x);
    const float strand = 0.5f * std::sin(31 * angle + 3 * std::sin(5 * angle)) + 0.4f * std::sin(53 * angle);
    const Vector3 color = glm::mix(Vector3(0.56f, 0.47f, 0.31f), own * (1 + 0.25f * strand),
                                   glm::smoothstep(0.36f, 0.60f, apart + 0.04f * strand));
    return color * glm::mix(1.0f, 0.4f, glm::smoothstep(0.80f, 0.98f, apart)) *
           glm::mix(0.4f, 1.0f, glm::smoothstep(0.31f, 0.38f, apart));
}

float Random(Vector3 cell) {
    cell = glm::fract(cell * 0.1031f);
    cell += glm::dot(cell, Vector3(cell.z, cell.y, cell.x) + 31.32f);
    return glm::fract((cell.x + cell.y) * cell.z);
}

/// 1 where lobules of a lung meet, which are a unit wide.
float LobuleBorder(const Vector3& at) {
    const Vector3 first = glm::floor(at - 0.5f);
    float near = 9, next = 9;
    for (int i = 0; i < 8; ++i) {
        const Vector3 cell = first + Vector3(i & 1, i >> 1 & 1, i >> 2);
        const Vector3 way =
            cell + 0.15f + 0.7f * Vector3(Random(cell), Random(cell + 17.0f), Random(cell + 43.0f)) - at;
        const float away = glm::dot(way, way);
        next = std::min(next, std::max(near, away));
        near = std::min(near, away);
    }
    return 1 - glm::smoothstep(0.0f, 0.16f, std::sqrt(next) - std::sqrt(near));
}

/// Light from behind makes edges shine. What of it falls on a face that is seen aslant keeps the tissue's
/// colour, or red ones would look grey there.
Vector3 LightFromBehind(const Vector3& color, const Vector3& normal, float edge) {
    const Vector3 own = color / std::max({color.r, color.g, color.b, 0.001f});
    const float grazing = edge * edge * edge;
    return RimColor * glm::mix(own, Vector3(1), grazing * grazing) *
           (grazing * Saturate(glm::dot(normal, RimDirection) * 0.6f + 0.5f));
}

/// `along` is how far along its part a point lies; the colour of `paint` counts as much as it covers. All
/// directions are the camera's.
Vector4 Shade(const Look& look, const Vector4& paint, const Vector3& normal, const Vector3& viewer,
              float light, float along) {
    Vector3 own(look.color);
    if (look.tendonEnds > 0 && paint.a == 0) {
        const float end = std::min(along, 1 - along);
        own = glm::mix(own, TendonColor, 0.8f * (1 - glm::smoothstep(0.0f, 0.5f * look.tendonEnds, end)));
    }
    own = own * (1 - paint.a) + Vector3(paint);
    const Vector3 albedo =
        ToLinear(own) * glm::mix(Vector3(1), Vector3(0.95f, 0.62f, 0.52f), look.blood * (1 - light));
    const float key = glm::dot(normal, KeyDirection);
    const Vector3 reach = look.wrap + look.blood * Vector3(0.16f, 0, -0.08f);
    const Vector3 day = glm::clamp((key + reach) / (1.0f + reach), Vector3(0), Vector3(1));
    const float band = std::exp(-9 * key * key) * look.warmth;
    const float fill = Saturate((glm::dot(normal, FillDirection) + 0.4f) / 1.4f);
    const Vector3 around = glm::mix(GroundColor, SkyColor, normal.y * 0.5f + 0.5f);
    const float edge = 1 - Saturate(glm::dot(normal, viewer));
    const Vector3 linear = albedo * (KeyColor * (day * glm::mix(0.45f, 1.0f, light)) +
                                     FillColor * (fill * glm::mix(0.3f, 1.0f, light)) + around * light) +
                           ToLinear(Vector3(look.scatter)) * KeyColor * (band * 0.16f * light) +
                           KeyColor * (Highlight(look, paint.a, normal, viewer) * light) +
                           LightFromBehind(ToLinear(own), normal, edge) * (light * light * light);
    Vector3 shown;
    for (int i = 0; i < 3; ++i)
        shown[i] = ToAuthored(Saturate(linear[i]));
    if (!look.isGlass)
        return Vector4(shown, 1);
    const float rim = edge * edge * std::sqrt(edge);
    const float opacity = glm::mix(look.opacity, 1.0f, 0.28f * rim);
    shown = glm::mix(shown, glm::mix(own, Vector3(1), 0.3f + 0.7f * rim), 1 - look.opacity);
    return Vector4(shown * opacity, opacity);
}

/// A point of a triangle.
struct Sample {
    float nearness = 0; // 0: nothing is there
    std::uint32_t part = 0, corner = 0;
    float second = 0, third = 0; // how much of it is of these corners
};

/// The nearest samples of either the solid parts or the glass ones.
class Layer {
public:
    Layer(int width, int height) : _width(width), _height(height) {}

    /// Corners have their place among the samples, and their nearness.
    void Add(const std::array<Vector3, 3>& corners, std::uint32_t part, std::uint32_t corner) {
        const auto& [a, b, c] = corners;
        const Vector2 toB = Vector2(b) - Vector2(a), toC = Vector2(c) - Vector2(a);
        const float area = toB.x * toC.y - toB.y * toC.x;
        if (!(area > 0)) // it turns its back
            return;
        _samples.resize(std::size_t(_width) * std::size_t(_height));
        const auto [left, right] = std::minmax({a.x, b.x, c.x});
        const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
        const int endX = int(std::min(std::ceil(right - 0.5f), float(_width)));
        const int endY = int(std::min(std::ceil(bottom - 0.5f), float(_height)));
        for (int y = int(std::max(std::ceil(top - 0.5f), 0.0f)); y < endY; ++y) {
            for (int x = int(std::max(std::ceil(left - 0.5f), 0.0f)); x < endX; ++x) {
                const Vector2 at = Vector2(float(x) + 0.5f, float(y) + 0.5f) - Vector2(a);
                const float second = (at.x * toC.y - at.y * toC.x) / area;
                const float third = (toB.x * at.y - toB.y * at.x) / area, first = 1 - second - third;
                if (std::min({first, second, third}) < 0)
                    continue;
                const float nearness = first * a.z + second * b.z + third * c.z;
                Sample& sample = _samples[std::size_t(y) * std::size_t(_width) + std::size_t(x)];
                if (nearness > sample.nearness)
                    sample = {nearness, part, corner, second * b.z / nearness, third * c.z / nearness};
            }
        }
    }

    Sample At(int x, int y) const {
        return _samples.empty() ? Sample() : _samples[std::size_t(y) * std::size_t(_width) + std::size_t(x)];
    }

private:
    int _width, _height;
    std::vector<Sample> _samples; // none as long as the layer is empty
};

class Painting {
public:
    Painting(const std::vector<PaintedPart>& parts, const PictureCamera& camera, int width, int height)
        : _parts(parts), _camera(camera), _width(width * SamplesAcross), _height(height * SamplesAcross),
          _solid(_width, _height), _glass(_width, _height) {
        for (const PaintedPart& part : parts) {
            _looks.emplace_back(part);
            _along.push_back(_looks.back().tendonEnds > 0 ? part.mesh->Along() : Vector4(0));
            Add(part, std::uint32_t(_looks.size() - 1));
        }
    }

    /// Multiplied with its opacity.
    Vector4 ColorAt(int x, int y) const {
        const Sample solid = _solid.At(x, y), glass = _glass.At(x, y);
        const Vector4 behind = solid.nearness > 0 ? ColorOf(solid, x, y) : Vector4(0);
        if (glass.nearness <= solid.nearness)
            return behind;
        const Vector4 before = ColorOf(glass, x, y);
        return before + behind * (1 - before.a);
    }

private:
    void Add(const PaintedPart& part, std::uint32_t number) {
        std::vector<Vector3> places;
        places.reserve(part.mesh->Vertices().size());
        for (const MeshVertex& vertex : part.mesh->Vertices()) {
            const Vector3 way = _camera.turn * vertex.position - _camera.eye; // z goes to the eye
            const Vector2 at =
                (Vector2(-way.x, way.y) / -way.z - _camera.area.Position()) / _camera.area.Size();
            const bool isBefore = -way.z > Nearest;
            places.emplace_back(at.x * float(_width), (1 - at.y) * float(_height), isBefore ? -1 / way.z : 0);
        }
        Layer& layer = _looks[number].isGlass ? _glass : _solid;
        const std::vector<std::uint32_t>& corners = part.mesh->Levels().front().corners;
        for (std::uint32_t i = 0; i + 2 < corners.size(); i += 3) {
            const std::array<Vector3, 3> own{places[corners[i]], places[corners[i + 1]],
                                             places[corners[i + 2]]};
            if (std::min({own[0].z, own[1].z, own[2].z}) > 0)
                layer.Add(own, number, i);
        }
    }

    Vector4 ColorOf(const Sample& sample, int x, int y) const {
        const Mesh& mesh = *_parts[sample.part].mesh;
        const std::uint32_t* corners = &mesh.Levels().front().corners[sample.corner];
        const float weights[] = {1 - sample.second - sample.third, sample.second, sample.third};
        Vector3 outward(0), place(0);
        Vector4 paint(0);
        float light = 0;
        for (int i = 0; i < 3; ++i) {
            const MeshVertex& vertex = mesh.Vertices()[corners[i]];
            outward += weights[i] * vertex.Normal();
            place += weights[i] * vertex.position;
            light += weights[i] * float(vertex.occlusion) / 255;
            const auto [red, green, blue, cover] = vertex.paint;
            paint += weights[i] * float(cover) / 255 * Vector4(Vector3(red, green, blue) / 255.0f, 1);
        }
        const Look& look = _looks[sample.part];
        if (look.spokes > 0 && paint.a == 0)
            paint = Vector4(
                IrisColor(Vector3(look.color), Vector2(place - mesh.Extent().Center()), look.spokes), 1);
        if (look.lobules > 0) {
            const float border = LobuleBorder((place - mesh.Extent().Center()) * look.lobules);
            paint = Vector4(Vector3(look.color) * (1.0f - Vector3(0.08f, 0.10f, 0.07f) * border), 1);
        }
        const Vector3 turned = _camera.turn * outward;
        const Vector3 normal = Vector3(-turned.x, turned.y, turned.z) / std::max(glm::length(turned), 1e-6f);
        const Vector2 at =
            _camera.area.Position() + _camera.area.Size() * Vector2((float(x) + 0.5f) / float(_width),
                                                                    1 - (float(y) + 0.5f) / float(_height));
        const Vector4& along = _along[sample.part];
        return Shade(look, paint, normal, glm::normalize(Vector3(-at, 1)), light,
                     glm::dot(place, Vector3(along)) - along.w);
    }

    const std::vector<PaintedPart>& _parts;
    const PictureCamera& _camera;
    int _width, _height; // in samples
    Layer _solid, _glass;
    std::vector<Look> _looks;
    std::vector<Vector4> _along;
};

} // namespace

Rect ThumbnailAround(const Rect& area) {
    constexpr float Aspect = float(ThumbnailWidth) / ThumbnailHeight, Margin = 0.04f;
    const float height = std::max(area.height, area.width / Aspect) / (1 - 2 * Margin);
    const Vector2 size(height * Aspect, height), corner = area.Center() - size / 2.0f;
    return {corner.x, corner.y, size.x, size.y};
}

Picture PaintView(const std::vector<PaintedPart>& parts, const PictureCamera& camera, int width, int height) {
    const Painting painting(parts, camera, width, height);
    Picture picture{width, height, std::vector<std::uint8_t>(std::size_t(width) * std::size_t(height) * 4)};
    std::uint8_t* pixel = picture.pixels.data();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x, pixel += 4) {
            Vector4 sum(0);
            for (int i = 0; i < SamplesAcross * SamplesAcross; ++i)
                sum += painting.ColorAt(x * SamplesAcross + i % SamplesAcross,
                                        y * SamplesAcross + i / SamplesAcross);
            if (sum.a <= 0)
                continue;
            for (int channel = 0; channel < 3; ++channel)
                pixel[channel] = std::uint8_t(std::lround(255 * Saturate(sum[channel] / sum.a)));
            pixel[3] = std::uint8_t(std::lround(255 * sum.a / (SamplesAcross * SamplesAcross)));
        }
    }
    return picture;
}

} // namespace Content
