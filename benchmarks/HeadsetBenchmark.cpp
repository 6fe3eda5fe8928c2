#include "benchmarks/Measure.h"

#include "engine/Runtime.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/HandMeshes.h"

#include <glm/gtc/matrix_transform.hpp>

#include <filesystem>
#include <memory>
#include <vector>

using namespace Engine;

namespace {

/// As many parts as a whole body has, before a user whose head moves.
class Room {
public:
    Room() {
        const auto material = std::make_shared<const Material>("surface");
        for (int i = 0; i < 2000; ++i) {
            MeshRenderer& part = _runtime.Scene().Create("Part").Add<MeshRenderer>();
            part.SetMesh(DotMesh());
            part.SetMaterial(material);
            part.Transform().SetPosition({float(i % 40) * 0.02f - 0.4f, float(i / 40) * 0.02f - 0.5f, 1});
            part.Transform().SetLocalScale(Vector3(0.01f));
        }
    }
    void Draw(int eyes) {
        std::vector<CameraView> views;
        for (int eye = 0; eye < eyes; ++eye)
            views.push_back({glm::translate(_projection, {0.06f * float(eye), 0, 0}),
                             _target,
                             {0.5f * float(eye), 0, 0.5f, 1}});
        _camera.SetEyes(std::move(views));
        _camera.Transform().SetPosition({_aside = 0.01f - _aside, 0, 0});
        _runtime.Step(0.011f);
    }

private:
    Runtime _runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench", .headless = true}};
    Camera& _camera = _runtime.Scene().Create("Head").Add<Camera>();
    const TextureRef _target = std::make_shared<Texture>(1280, 640, Texture::Format::Color);
    const Matrix4 _projection = glm::perspectiveLH_NO(1.6f, 1.0f, 0.05f, 100.0f);
    float _aside = 0;
};

const Measurements measurements([] {
    constexpr const char* Name = "headset: both eyes against one";
    WithoutDriver(Name, [] {
        Room room;
        for (int frame = 0; frame < 20; ++frame) // all meshes come to the device
            room.Draw(2);
        const auto draw = [&room](int eyes) {
            return [&room, eyes] {
                for (int frame = 0; frame < 5; ++frame)
                    room.Draw(eyes);
            };
        };
        Compare(Name, 1.2, [] {}, draw(1), draw(2));
    });
});

} // namespace
