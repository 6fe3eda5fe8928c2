#include "authoring/body/ViewPainter.h"

#include "authoring/body/Occlusion.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Content {

namespace {

constexpr float HalfView = 0.17632698f; // the tangent of 10 degrees
constexpr int SamplesAcross = 2;        // of a pixel

// As in shaders/surface.frag.
constexpr Vector3 KeyDirection(-0.5499f, 0.6198f, 0.5599f), KeyColor(0.9200f, 0.8169f, 0.6997f);
constexpr Vector3 FillDirection(0.7814f, 0.0601f, 0.6211f), FillColor(0.0993f, 0.1217f, 0.1509f);
constexpr Vector3 RimDirection(0.5495f, 0.5495f, -0.6294f), RimColor(0.5716f, 0.6859f, 0.8500f);
constexpr Vector3 SkyColor(0.1407f, 0.1703f, 0.2095f), GroundColor(0.0397f, 0.0276f, 0.0228f);
// Of faded parts.
constexpr float GlassAlpha = 0.06f, GlassEdge = 0.32f, GlassEdgePower = 2.5f;

float Saturate(float value) { return std::clamp(value, 0.0f, 1.0f); }

struct Look {
    Vector3 color{0.7f}, scatter{0.7f}; // linear
    float warmth = 0, wrap = 0;
};

Vector3 ToLinear(const Vector3& authored) { return glm::pow(authored, Vector3(2.2f)); }

Look LookOf(const Material* material) {
    Look look;
    if (!material)
        return look;
    const auto color = [&](const char* name, Vector3& value) {
        const auto found = material->Values().find(name);
        if (found != material->Values().end() && std::holds_alternative<Vector4>(found->second))
            value = ToLinear(Vector3(std::get<Vector4>(found->second)));
    };
    const auto number = [&](const char* name, float& value) {
        const auto found = material->Values().find(name);
        if (found != material->Values().end() && std::holds_alternative<float>(found->second))
            value = std::get<float>(found->second);
    };
    color("color", look.color);
    color("scatter", look.scatter);
    number("warmth", look.warmth);
    number("wrap", look.wrap);
    return look;
}

/// All in the camera's space.
Vector3 Shade(const Look& look, const Vector3& normal, const Vector3& viewer, float light) {
    const float key = glm::dot(normal, KeyDirection), day = Saturate((key + look.wrap) / (1 + look.wrap));
    const float band = std::exp(-9 * key * key) * look.warmth;
    const float fill = Saturate((glm::dot(normal, FillDirection) + 0.4f) / 1.4f);
    const Vector3 around = glm::mix(GroundColor, SkyColor, normal.y * 0.5f + 0.5f);
    const float edge = 1 - Saturate(glm::dot(normal, viewer));
    return look.color * (KeyColor * (day * glm::mix(0.45f, 1.0f, light)) +
                         FillColor * (fill * glm::mix(0.3f, 1.0f, light)) + around * light) +
           look.scatter * KeyColor * (band * 0.16f * light) +
           RimColor * (edge * edge * edge * Saturate(glm::dot(normal, RimDirection) * 0.6f + 0.5f));
}

bool IsGlass(const PaintedPart& part) {
    return part.isGlass || (part.surface && part.surface->Pass() == DrawingPass::Glass);
}

/// Either the solid parts or the glass ones.
class Layer {
public:
    Layer(const std::vector<PaintedPart>& parts, bool isGlass) : _tree(TreeOf(Chosen(parts, isGlass))) {
        for (const PaintedPart& part : parts) {
            if (IsGlass(part) != isGlass)
                continue;
            const std::vector<std::uint32_t>& corners = part.mesh->Levels().front().corners;
            _parts.push_back({part.mesh.get(), LookOf(part.surface), _triangles});
            _triangles += std::uint32_t(corners.size() / 3);
        }
    }

    struct Hit {
        float distance;
        Vector3 normal; // in the camera's space, towards the viewer
        float light;
        const Look* look;
    };

    std::optional<Hit> Cast(const Ray& ray) const {
        const auto hit = _tree.Cast(ray);
        if (!hit)
            return std::nullopt;
        const auto part = std::ranges::upper_bound(_parts, hit->triangle, {}, &Placed::first) - 1;
        const std::uint32_t* corners =
            &part->mesh->Levels().front().corners[(hit->triangle - part->first) * std::size_t(3)];
        Vector3 normal(0);
        float light = 0;
        for (int i = 0; i < 3; ++i) {
            const MeshVertex& vertex = part->mesh->Vertices()[corners[i]];
            normal += hit->weights[i] * vertex.Normal();
            light += hit->weights[i] * float(vertex.occlusion) / 255;
        }
        if (glm::dot(normal, ray.direction) > 0)
            normal = -normal;
        const float length = std::max(glm::length(normal), 1e-6f);
        return Hit{hit->distance, Vector3(-normal.x, normal.y, normal.z) / length, light, &part->look};
    }

private:
    struct Placed {
        const Mesh* mesh;
        Look look;
        std::uint32_t first; // of its triangles
    };

    static std::vector<MeshRef> Chosen(const std::vector<PaintedPart>& parts, bool isGlass) {
        std::vector<MeshRef> meshes;
        for (const PaintedPart& part : parts) {
            if (IsGlass(part) == isGlass)
                meshes.push_back(part.mesh);
        }
        return meshes;
    }

    TriangleTree _tree;
    std::vector<Placed> _parts;
    std::uint32_t _triangles = 0;
};

/// Linear, multiplied with its opacity.
Vector4 Sample(const Layer& solid, const Layer& glass, const Ray& ray) {
    const Vector3 viewer(ray.direction.x, -ray.direction.y, -ray.direction.z);
    Vector4 result(0);
    const auto behind = solid.Cast(ray);
    if (behind)
        result =
            Vector4(glm::clamp(Shade(*behind->look, behind->normal, viewer, behind->light), 0.0f, 1.0f), 1);
    const auto before = glass.Cast(ray);
    if (before && (!behind || before->distance < behind->distance)) {
        const float edge = 1 - Saturate(glm::dot(before->normal, viewer));
        const float alpha = GlassAlpha + GlassEdge * std::pow(edge, GlassEdgePower);
        const Vector3 color = glm::clamp(Shade(*before->look, before->normal, viewer, 1), 0.0f, 1.0f);
        result = Vector4(color * alpha, alpha) + result * (1 - alpha);
    }
    return result;
}

} // namespace

Picture PaintView(const std::vector<PaintedPart>& parts, const Vector3& eye, int size) {
    const Layer solid(parts, false), glass(parts, true);
    Picture picture{size, size, std::vector<std::uint8_t>(std::size_t(size) * std::size_t(size) * 4)};
    const int across = size * SamplesAcross;
    const auto at = [&](int sample) { return (2 * (float(sample) + 0.5f) / float(across) - 1) * HalfView; };
    std::uint8_t* pixel = picture.pixels.data();
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x, pixel += 4) {
            Vector4 sum(0);
            for (int i = 0; i < SamplesAcross * SamplesAcross; ++i) {
                const float right = at(x * SamplesAcross + i % SamplesAcross);
                const float down = at(y * SamplesAcross + i / SamplesAcross);
                sum += Sample(solid, glass, {eye, glm::normalize(Vector3(-right, -down, -1))});
            }
            if (sum.w <= 0)
                continue;
            const Vector3 color = glm::pow(Vector3(sum) / sum.w, Vector3(1 / 2.2f));
            for (int channel = 0; channel < 3; ++channel)
                pixel[channel] = std::uint8_t(std::lround(255 * Saturate(color[channel])));
            pixel[3] = std::uint8_t(std::lround(255 * sum.w / (SamplesAcross * SamplesAcross)));
        }
    }
    return picture;
}

} // namespace Content
