/*
 * Times single frames of a headless runtime, with a whole body and with a grid of equal tubes. The
 * body is compared with itself: the same parts are drawn with all levels of their meshes and with
 * the finest alone, so that what the levels save shows as a ratio. Each case makes its change and
 * then steps the runtime once. The four cases of the body share one object, so the meshes, turn
 * and highlight that one leaves behind are what the next begins with.
 */
#include "benchmarks/Body.h"
#include "benchmarks/Measure.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"

#include <cmath>
#include <filesystem>
#include <memory>
#include <vector>

using namespace Engine;

namespace {

/// A closed tube along y with 2 * rings * sides triangles.
MeshRef Tube(int rings, int sides) {
    // The radius follows half a sine wave and is zero at both ends, which closes the tube without
    // caps. 25 rings and 16 sides give 26 * 16 = 416 vertices and 2 * 25 * 16 = 800 triangles.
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
                // The modulo joins the last side to the first: of 16 sides, side 15 with s = 1 is
                // corner 0 of its ring again.
                return std::uint32_t((ring + r) * sides + (side + s) % sides);
            };
            corners.insert(corners.end(), {at(0, 0), at(0, 1), at(1, 0), at(0, 1), at(1, 1), at(1, 0)});
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), corners);
}

/// A whole body before the usual camera, with all levels of its meshes or only the finest.
struct WholeBody {
    Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench", .headless = true}};
    Transform& model = runtime.Scene().Create("Model").Transform();
    std::vector<BodyPart> parts = AddBody(runtime.Scene());
    // Both run parallel to `parts`: entry i belongs to parts[i], which Show relies on.
    std::vector<MeshRef> usual, finest;
    float turned = 0;

    WholeBody() {
        Camera& camera = runtime.Scene().Create("Camera").Add<Camera>();
        camera.SetFieldOfView(20);
        camera.Transform().SetPosition({0, -0.04f, 5.5f});
        camera.Transform().SetLocalEuler({0, 180, 0});
        for (const BodyPart& part : parts) {
            // Under one parent, and still where they were, all parts can be moved by Turn through
            // a single transform.
            part.renderer->Transform().SetParent(&model, KeepPlace::World);
            if (part.system == "S15") // would hide the others
                part.renderer->Object().SetActive(false);
            const Mesh& mesh = *part.renderer->Mesh();
            usual.push_back(part.renderer->Mesh());
            finest.push_back(
                std::make_shared<const Mesh>(mesh.Vertices(), std::vector<Mesh::Level>{mesh.Levels()[0]}));
        }
        for (const std::vector<MeshRef>* meshes : {&usual, &finest}) {
            Show(*meshes);
            for (int frame = 0; frame < 20; ++frame) // all come to the device
                runtime.Step(0.016f);
        }
    }
    void Show(const std::vector<MeshRef>& meshes) {
        for (std::size_t i = 0; i < parts.size(); ++i)
            parts[i].renderer->SetMesh(meshes[i]);
    }
    void Draw() { runtime.Step(0.016f); }
    // Goes 0.5, 0, 0.5 and so on: each call is a real movement, but the body never drifts out of
    // the picture.
    void Turn() { model.SetLocalEuler({0, turned = 0.5f - turned, 0}); }
};

const Measurements ofTheBody([] {
    std::unique_ptr<WholeBody> made; // only if something here is wanted
    const auto body = [&]() -> WholeBody& {
        if (!made)
            made = std::make_unique<WholeBody>();
        return *made;
    };
    const auto drawFinest = [&] {
        body().Show(body().finest);
        body().Draw();
    };
    const auto nothing = [] {};
    Compare("body: at rest against its finest meshes", 0.5, nothing, drawFinest, [&] {
        body().Show(body().usual);
        body().Draw();
    });
    Compare(
        "body: moving against its finest meshes", 0.3,
        [&] {
            // The base leaves the finest meshes in the renderers, and the timed part only turns
            // and draws. So the usual ones are put back here, with a frame of their own, to keep
            // the exchange out of the count.
            body().Show(body().usual);
            body().Draw();
        },
        drawFinest,
        [&] {
            body().Turn();
            body().Draw();
        });
    Measure("body: the interface changes over it", {16, Yardstick::Driver}, [&] {
        body().runtime.Scene().MarkVisibleChange();
        body().Draw();
    });
    float highlight = 0;
    Measure("body: a part is selected", {16, Yardstick::Driver}, [&] {
        // Goes 1, 0, 1 and so on, since setting the same value again would be no change.
        body().parts[0].renderer->SetFloat("_EnableHighlight", highlight = 1 - highlight);
        body().Draw();
    });
});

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
        // Sixteen in a row, 0.06 apart, which is the tube's greatest width; rows are 0.1 apart,
        // its length. The last part, i = 249, is in column 9 of row 15, at x = 0.09 and y = 0.8.
        part.Transform().SetPosition({float(i % 16) * 0.06f - 0.45f, float(i / 16) * 0.1f - 0.7f, 0});
    }
    float turned = 0;
    Measure("meshes: 250 parts of 800 triangles drawn", {60, Yardstick::Driver}, [&] {
        camera.Transform().SetLocalEuler({0, turned = 0.01f - turned, 0});
        runtime.Step(0.016f);
    });
});

} // namespace
