/*
 * Times how long a ray takes to find its way among many small meshes, and what the search trees
 * behind that cost in time and memory. One made-up body of spheres serves all cases and is built
 * when the first of them runs. The rays are cast through the runtime's Picking, first with nothing
 * changed between them, then after a change of the view and after a part has moved. The trees are
 * also built anew from the kept shapes.
 */
#include "benchmarks/Measure.h"

#include "engine/Runtime.h"
#include "engine/picking/MeshCollider.h"
#include "engine/picking/Picking.h"

#include <cmath>
#include <filesystem>
#include <memory>
#include <numbers>
#include <random>
#include <vector>

using namespace Engine;

namespace {

struct Shape {
    std::vector<Vector3> positions;
    std::vector<std::uint32_t> indices;
};

/// About four times `rings` squared triangles.
Shape Sphere(int rings, float radius) {
    Shape shape;
    // Each ring has sides + 1 vertices, the last in the same place as the first, so that the
    // indices below need no wrapping. For 8 rings that is 9 * 17 = 153 vertices and 2 * 8 * 16 =
    // 256 triangles, some of them without area at the poles.
    const int sides = rings * 2;
    for (int ring = 0; ring <= rings; ++ring) {
        for (int side = 0; side <= sides; ++side) {
            const float down = std::numbers::pi_v<float> * float(ring) / float(rings);
            const float around = 2 * std::numbers::pi_v<float> * float(side) / float(sides);
            shape.positions.push_back(radius * Vector3(std::sin(down) * std::cos(around), std::cos(down),
                                                       std::sin(down) * std::sin(around)));
        }
    }
    for (int ring = 0; ring < rings; ++ring) {
        for (int side = 0; side < sides; ++side) {
            const auto at = std::uint32_t(ring * (sides + 1) + side), below = at + std::uint32_t(sides) + 1;
            shape.indices.insert(shape.indices.end(), {at, at + 1, below, at + 1, below + 1, below});
        }
    }
    return shape;
}

/// 2,200 spheres of several sizes and 1.8 million triangles, standing like a body of 1.74 m.
struct Body {
    Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench",
                     .headless = true,
                     .drawing = false}};
    std::vector<Shape> shapes;
    std::vector<Handle<MeshCollider>> parts;
    std::vector<Ray> rays;
    Handle<Picking> picking = runtime.Single<Picking>();

    Body() {
        // A fixed seed gives the same body and rays at each start, so results can be compared.
        // Another call of `between` anywhere shifts all that follow.
        std::mt19937 random(1);
        const auto between = [&](float low, float high) {
            return std::uniform_real_distribution<float>(low, high)(random);
        };
        // Four times the squared rings are 256, 400, 576, 1,024 and 1,764 triangles, together
        // 4,020. Each size comes 440 times, which makes 1,768,800.
        const struct {
            int rings;
            float radius;
        } sizes[] = {{8, 0.008f}, {10, 0.015f}, {12, 0.02f}, {16, 0.04f}, {21, 0.07f}};
        for (int i = 0; i < 2200; ++i) {
            const auto& [rings, radius] = sizes[i % 5];
            shapes.push_back(Sphere(rings, radius * between(0.7f, 1.3f)));
            SceneObject& object = runtime.Scene().Create("Part");
            const float height = between(-0.8f, 0.8f), width = height < 0 ? 0.16f : 0.22f;
            object.Transform().SetPosition({between(-width, width), height, between(-0.1f, 0.1f)});
            object.Transform().SetLocalEuler({between(0, 360), between(0, 360), 0});
            object.Transform().SetLocalScale({1, between(1, 3), 1});
            parts.push_back(object.Add<MeshCollider>());
            parts.back()->SetTree(
                std::make_shared<TriangleTree>(shapes.back().positions, shapes.back().indices));
        }
        const Vector3 eye{0, -0.04f, 5.5f};
        // Each ray aims at a point of the plane z = 0, in a rectangle 0.5 wide and 1.74 high. The
        // direction isn't normalized: it is the whole way from the eye to that point.
        for (int i = 0; i < 10000; ++i)
            rays.push_back({eye, Vector3(between(-0.25f, 0.25f), between(-0.87f, 0.87f), 0) - eye});
    }
};

const Measurements measurements([] {
    std::unique_ptr<Body> made; // only if something here is wanted
    const auto body = [&]() -> Body& {
        if (!made)
            made = std::make_unique<Body>();
        return *made;
    };
    // The first run also builds the body. That is one of 10,000, which a figure for 99 of 100
    // leaves out.
    MeasureEach("picking: a ray among 1.8 million triangles", 0.02, 10000,
                [&](int i) { body().picking->Cast(body().rays[std::size_t(i)]); });
    int turn = 0;
    Measure("picking: a ray after the camera has moved", 0.1, [&] {
        body().runtime.Scene().MarkVisibleChange();
        body().picking->Cast(body().rays[std::size_t(++turn)]);
    });
    Measure("picking: a ray after a part has moved", 1, [&] {
        // Puts the part at height 0 and 1 by turns, so that it has really moved before each ray.
        body().parts[0]->Transform().SetPosition({0, float(++turn % 2), 0});
        body().picking->Cast(body().rays[0]);
    });
    Measure("picking: trees for 1.8 million triangles", 1000, [&] {
        // Each tree is a temporary, so its destruction is counted as well.
        for (const Shape& shape : body().shapes)
            TriangleTree(shape.positions, shape.indices);
    });
    Weigh("picking: trees for 1.8 million triangles", 40, [&] {
        std::size_t bytes = 0;
        // Each part was given a tree of its own, so none is counted twice.
        for (const Handle<MeshCollider>& part : body().parts)
            bytes += part->Tree()->Bytes();
        return bytes;
    });
});

} // namespace
