#include "benchmarks/Body.h"
#include "benchmarks/Measure.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Tasks.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "ultrasound/UltrasoundLayers.h"
#include "ultrasound/UltrasoundVisualization.h"

#include <filesystem>
#include <memory>

using namespace Brantor::Ultrasound;
using namespace Engine;

namespace {

/// A whole body with a probe above its navel.
struct Examination {
    Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench", .headless = true}};
    Camera& camera = runtime.Scene().Create("UtilCamera").Add<Camera>();
    UltrasoundVisualization& probe = camera.Object().Add<UltrasoundVisualization>();
    float moved = 0;
    Material shown{"compose"};
    TextureRef pixel = std::make_shared<Texture>(1, 1, Texture::Format::Color);

    Examination() {
        for (const BodyPart& part : AddBody(runtime.Scene())) {
            SceneObject& object = part.renderer->Object();
            object.SetLayer(part.system == "S15" ? Layers::Skin : Layers::Parts);
            object.Add<MeshCollider>().SetTree(TreeOf(*part.renderer->Mesh()));
        }
        camera.SetLayers(0);
        camera.SetOrthographic(true, 0.1f);
        camera.Transform().SetRotation({0.7071f, 0.7071f, 0, 0}); // from the front, across the body
        probe.OrigWidth = probe.DefaultWidth;
        probe.OrigHeight = probe.DefaultHeight;
        probe.CreateOrigTex();
        probe.SetNoiseOpacity(0.9f);
        probe.SetAttenuation(1);
        do { // until all parts are prepared
            runtime.Tasks().RunPosted();
            Move();
        } while (!runtime.Tasks().IsIdle());
    }
    void Move() {
        camera.Transform().SetPosition({0, 0.2f + (moved = 0.001f - moved), 0.03f});
        probe.SetNoiseOffset(moved * 9000);
        probe.UpdateBlit();
        shown.Set("picture", probe.FinalTextureProj);
        runtime.Drawing().Fill(pixel, shown);
        runtime.Drawing().Read(pixel); // waits until all has been drawn
    }
};

const Measurements measurements([] {
    std::unique_ptr<Examination> made; // only if something here is wanted
    const auto examination = [&]() -> Examination& {
        if (!made)
            made = std::make_unique<Examination>();
        return *made;
    };
    Measure("ultrasound: a picture of the body while the probe moves", {6, Yardstick::Driver},
            [&] { examination().Move(); });
    Measure("ultrasound: nothing has changed", 0.05, [&] { examination().probe.UpdateBlit(); });
});

} // namespace
