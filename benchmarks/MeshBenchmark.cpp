#include "benchmarks/Measure.h"

#include "engine/Camera.h"
#include "engine/Drawing.h"
#include "engine/Material.h"
#include "engine/MeshRenderer.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"

#include <cmath>
#include <filesystem>

using namespace Engine;

namespace {

/// A closed tube along y with 2 * rings * sides triangles.
MeshRef Tube(int rings, int sides) {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    for (int ring = 0; ring <= rings; ++ring) {
        for (int side = 0; side < sides; ++side) {
            const float around = 6.2831853f * float(side) / float(sides), up = float(ring) / float(rings);
            const float radius = 0.03f * std::sin(3.14159265f * up);
            vertices.push_back(
                {.position = {radius * std::cos(around), -0.1f * up, radius * std::sin(around)}});
            if (ring == rings)
                continue;
            const auto at = [&](int r, int s) {
                return std::uint32_t((ring + r) * sides + (side + s) % sides);
            };
            corners.insert(corners.end(), {at(0, 0), at(0, 1), at(1, 0), at(0, 1), at(1, 1), at(1, 0)});
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::vector<Mesh::Level>{{corners, 0}});
}

const Measurements measurements([] {
    Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench", .headless = true}};
    Scene& scene = runtime.Scene();
    Camera& camera = scene.Create("Camera").Add<Camera>();
    camera.SetFieldOfView(20);
    camera.Transform().SetPosition({0, 0, -5.5f});
    const MeshRef tube = Tube(25, 16);
    const auto material = std::make_shared<const Material>(*Material::Parse(
        R"(<Material shader="surface" color="#DDD0B6" roughness="0.58" specular="0.04" wrap="0.12"/>)"));
    for (int i = 0; i < 250; ++i) {
        MeshRenderer& part = scene.Create("Part").Add<MeshRenderer>();
        part.SetMesh(tube);
        part.SetMaterial(material);
        part.Transform().SetPosition({float(i % 16) * 0.06f - 0.45f, float(i / 16) * 0.1f - 0.7f, 0});
    }
    float turned = 0;
    Measure("meshes: 250 parts of 800 triangles drawn", 60, [&] {
        camera.Transform().SetLocalEuler({0, turned = 0.01f - turned, 0});
        runtime.Step(0.016f);
    });
});

} // namespace
