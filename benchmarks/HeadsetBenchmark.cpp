/*
 * Times frames for a headset: the drawing of both eyes against one in a bare Room, and the work of
 * the main thread in anatomy, as a system comes and with the body shown. HeadsetUser puts on a
 * ScriptedHeadset, passes through the lobby into the module, and moves a hand before each frame
 * that it runs itself. Both groups go through WithoutDriver, which may run them in another
 * process.
 */
#include "benchmarks/Body.h"
#include "benchmarks/Measure.h"
#include "benchmarks/User.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/SystemsManager.h"
#include "core/app/Components.h"
#include "core/content/LoadedModels.h"
#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/HandMeshes.h"
#include "engine/xr/Headset.h"
#include "engine/xr/ScriptedHeadset.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;

namespace {

/// As many parts as a whole body has, before a user whose head moves.
class Room {
public:
    Room() {
        const auto material = std::make_shared<const Material>("surface");
        // 50 rows of 40, each 0.02 from the next: part 45 is in column 5 of row 1, at x = -0.3 and
        // y = -0.48. All share one material.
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
        // Each eye has its own half of the target, 640 by 640 pixels. A single eye draws only into
        // the left one, so it covers as many pixels as each of two.
        for (int eye = 0; eye < eyes; ++eye)
            views.push_back({glm::translate(_projection, {0.06f * float(eye), 0, 0}),
                             _target,
                             {0.5f * float(eye), 0, 0.5f, 1}});
        _camera.SetEyes(std::move(views));
        // By turns 0.01 and 0, so that the head has moved in each frame.
        _camera.Transform().SetPosition({_aside = 0.01f - _aside, 0, 0});
        _runtime.Step(0.011f);
    }

private:
    // Before the camera, which is created in its scene.
    Runtime _runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench", .headless = true}};
    Camera& _camera = _runtime.Scene().Create("Head").Add<Camera>();
    const TextureRef _target = std::make_shared<Texture>(1280, 640, Texture::Format::Color);
    const Matrix4 _projection = glm::perspectiveLH_NO(1.6f, 1.0f, 0.05f, 100.0f);
    float _aside = 0;
};

/// Somebody with a headset before the body, whose hand moves over it.
class HeadsetUser : public User {
public:
    HeadsetUser() : User(ContentWithBody(), nullptr, ProductType::vr_webgl) {
        auto worn = std::make_unique<ScriptedHeadset>();
        // Kept before the move, since the headset takes over the object. WorkOfFrame writes its
        // report through this pointer.
        _headset = worn.get();
        Application().Headset().Add(std::move(worn));
        RunUntil([] { return LobbyManager::Instance() && !LoadingUIManager::IsShown(); });
        Settle();
        LobbyManager::Instance()->OpenAnatomy();
        // The module's handle is asked first, as there may be no module yet while it loads.
        RunUntil([] {
            const Handle<AnatomyModule> module = AnatomyModule::Instance();
            return module && module->_InitializationFinished && !LoadingUIManager::IsShown();
        });
        AnatomyModule::Instance()->ChangeModelMode(ModelModes::Model);
    }
    /// Until all of it has come, or has gone. The most that the main thread did in a frame, in milliseconds.
    double Show(const std::string& system, bool isShown) {
        bool isDone = false;
        // The callback alone ends the wait. If it didn't come, the frames would go on without end.
        SystemsManager::Instance()->EnableSystem(isShown, system, [&] { isDone = true; });
        return RunUntil([&] { return isDone; });
    }
    double WorkOfFrame() {
        HandReport& hand = _headset->report.HandAt(HandSide::Right);
        // The turn goes from -5 to -20 + 5 = -15 and back, so the hand never rests. This is done
        // before the clock starts.
        hand.aim = hand.grip = {{0.2f, 1.2f, 0.3f}, FromEuler({0, _turn = -20 - _turn, 0})};
        const double begin = ThreadMilliseconds();
        Application().RunFrame();
        return ThreadMilliseconds() - begin;
    }

private:
    template <class Condition> double RunUntil(const Condition& condition) {
        // Stays 0 if the condition holds at once, as no frame is run then.
        double most = 0;
        while (!condition())
            most = std::max(most, WorkOfFrame());
        return most;
    }

    ScriptedHeadset* _headset = nullptr;
    float _turn = -5; // and -15 by turns
};

void MeasureBody(const std::string& all) {
    constexpr const char *Arteries = "S04", *Skin = "S15"; // which hides the others
    HeadsetUser user;
    user.Show("S01", true);
    MeasurePart(all + ": most work in a frame while arteries come", 11, 5, [&] {
        // Hidden and released outside the time that counts, so that each run brings the arteries
        // anew. Only the last call gives the result.
        user.Show(Arteries, false);
        LoadedModels::Instance()->Release();
        return user.Show(Arteries, true);
    });
    // Goes over systems that are shown already, too, and Show waits for the callback of these as
    // well.
    for (const auto& [id, system] : AnatomyDataManager::Instance()->_systemInfos) {
        if (id != Skin)
            user.Show(id, true);
    }
    user.Settle();
    MeasurePart(all + ": a frame with the whole body, a hand and the menu", 4, 50,
                [&] { return user.WorkOfFrame(); });
}

const Measurements measurements([] {
    constexpr const char* Name = "headset: both eyes against one";
    WithoutDriver(Name, [] {
        Room room;
        // Without these, the first runs would pay for the meshes.
        for (int frame = 0; frame < 20; ++frame) // all meshes come to the device
            room.Draw(2);
        const auto draw = [&room](int eyes) {
            // Holds the number of eyes by value, because the call that made this has returned by
            // the time it runs.
            return [&room, eyes] {
                for (int frame = 0; frame < 5; ++frame)
                    room.Draw(eyes);
            };
        };
        Compare(Name, 1.2, [] {}, draw(1), draw(2));
    });
    // Another process gets this name as its filter, so the names in MeasureBody have to contain
    // it. Otherwise they would be skipped there.
    constexpr const char* Body = "headset in anatomy";
    WithoutDriver(Body, [] {
        Log::SetSink([](Log::Level, const std::string&) {}); // a start writes about itself
        RegisterAllComponents();
        MeasureBody(Body);
        Log::SetSink({});
    });
});

} // namespace
