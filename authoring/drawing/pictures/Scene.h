#pragma once

#include "authoring/drawing/shapes/Mesh.h"

#include <memory>
#include <optional>

namespace Drawing {

/// What a surface looks like. Light goes a little way into living tissue, and comes out again tinted.
struct Material {
    vec3 color{0.7f}, scattered{0.8f, 0.4f, 0.2f};
    float roughness = 0.55f;
    float wrap = 0.15f;  // how far light reaches around into the shadow
    float warmth = 0.4f; // how strongly the shadow's edge is tinted
    float bumps = 0.010f, spots = 0.10f;
    float grain = 3; // bumps and spots a centimetre
    vec3 glow{0};
    /// What the colour is multiplied by. A muscle's points may tell where they lie across its fibres, as of a
    /// part.
    std::function<vec3(vec3 p, float acrossFibres)> stain;
};

struct Hit {
    float distance;
    vec3 point, normal;
    vec3 face;  // the normal of the triangle itself
    vec4 paint; // what lies on the material's colour, and how much of it shows
    float acrossFibres;
    const Material& material;
};

/// Meshes that rays can meet.
class Scene {
public:
    Scene();
    ~Scene();
    Scene(Scene&&) noexcept;

    /// `paint` and `fibres` are as a part has them, or empty.
    void Add(Mesh mesh, Material material, std::vector<vec4> paint = {}, std::vector<float> fibres = {});
    /// After the last mesh, before the first ray.
    void Close();

    std::optional<Hit> Cast(vec3 from, vec3 direction) const;
    bool IsBlocked(vec3 from, vec3 direction) const;

private:
    struct Contents;
    std::unique_ptr<Contents> _contents;
};

} // namespace Drawing
