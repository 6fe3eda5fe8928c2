#include "benchmarks/Measure.h"

#include "dicom/SeriesImport.h"
#include "dicom/VolumeRenderedObject.h"
#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"

#include <cmath>
#include <filesystem>
#include <memory>

using namespace Engine;

namespace {

/// Skin, a skull with holes, and what fills it.
VolumeDatasetRef MadeHead() {
    constexpr int Side = 256;
    VolumeDataset head;
    head.dimX = head.dimY = head.dimZ = Side;
    head.scaleX = head.scaleY = head.scaleZ = 245;
    head.Data.reserve(std::size_t(Side) * Side * Side);
    for (int z = 0; z < Side; ++z) {
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x) {
                const Vector3 place = Vector3(x, y, z) / float(Side) * 2.0f - 1.0f;
                const float out = glm::length(place * Vector3(1.5f, 1.2f, 1.1f));
                const float folds = std::sin(place.x * 23) * std::sin(place.y * 19) * std::sin(place.z * 21);
                const bool isBone = out > 0.82f && out < 0.9f && folds < 0.6f;
                head.Data.push_back(out > 0.97f ? -1000 : isBone ? 1100 + 300 * folds : 40 + 60 * folds);
            }
        }
    }
    return *VolumeDataset::Checked(std::move(head));
}

struct Shown {
    Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench",
                     .size = {640, 360},
                     .headless = true}};
    VolumeRenderedObject& volume = runtime.Scene().Create("Volume").Add<VolumeRenderedObject>();
    MeshRenderer& renderer = *volume.Object().Get<MeshRenderer>();

    explicit Shown(VolumeDatasetRef head) {
        Camera& camera = runtime.Scene().Create("Camera").Add<Camera>();
        camera.SetFieldOfView(20);
        camera.Transform().SetPosition({0, 0, 5.5f});
        camera.Transform().SetLocalEuler({0, 180, 0});
        volume.Transform().SetPosition({0, 0, 4.5f});
        volume.Transform().SetLocalEuler({-90, 0, 0});
        bool isDone = false;
        volume.InitializeDataset(std::move(head), [&](const Result<>&) { isDone = true; });
        while (!isDone)
            runtime.Step(0.016f);
    }
    /// As good as it gets. Another material has the whole picture drawn again.
    void Draw() {
        renderer.SetMaterial(std::make_shared<const Material>(*renderer.Material()));
        runtime.Step(0.016f);
    }
    void Turn() {
        volume.Transform().SetLocalEuler({-90, 0, volume.Transform().LocalEuler().z > 1 ? 0.0f : 2.0f});
        runtime.Step(0.016f);
    }
    /// Rays go all the way through the volume, in single steps.
    void SetPlain(bool isPlain) {
        if (isPlain) {
            const std::size_t blocks = 32;
            renderer.SetProperty("_EmptyBlocks", std::make_shared<Texture3D>(
                                                     32, 32, 32, Texture3D::Format::R8UI,
                                                     std::vector<std::uint8_t>(blocks * blocks * blocks)));
            renderer.SetProperty("_EndOpacity", 2.0f);
        } else {
            renderer.ClearProperty("_EndOpacity");
            volume.ShowTransferFunction(volume.transferFunction);
        }
    }
};

void MeasureVolume(const std::string& name, VolumeDatasetRef (*make)()) {
    std::unique_ptr<Shown> made; // only if something here is wanted
    const auto shown = [&]() -> Shown& {
        if (!made)
            made = std::make_unique<Shown>(make());
        return *made;
    };
    Measure(name + ": drawn at 640x360", {15, Yardstick::Driver}, [&] { shown().Draw(); });
    Measure(name + ": drawn while it turns", {8, Yardstick::Driver}, [&] { shown().Turn(); });
    Measure(name + ": another colour", {15, Yardstick::Driver}, [&] {
        TFControlPoint& node = shown().volume.transferFunction->_ColorAlphaPair[2];
        node.colorPoint.colourValue.r = 1 - node.colorPoint.colourValue.r;
        shown().volume.ShowTransferFunction(shown().volume.transferFunction);
        shown().runtime.Step(0.016f);
    });
    Compare(
        name + ": against rays in single steps to their ends", 1 / 3.0, [] {},
        [&] {
            shown().SetPlain(true);
            shown().Draw();
        },
        [&] {
            shown().SetPlain(false);
            shown().Draw();
        });
}

const std::filesystem::path ScannedHead = "../shared/ct-head"; // beside the project, on some machines

VolumeDatasetRef ReadHead() {
    Tasks tasks;
    Result<VolumeDatasetRef> head = Error("Not read");
    bool isRead = false;
    tasks.Run([&] { head = ImportSeries(ScannedHead, tasks); }, [&](std::exception_ptr) { isRead = true; });
    while (!isRead)
        tasks.RunPosted();
    return *head;
}

const Measurements measurements([] {
    MeasureVolume("volume: a made head", MadeHead);
    if (std::filesystem::exists(ScannedHead))
        MeasureVolume("volume: a scanned head", ReadHead);
});

} // namespace
