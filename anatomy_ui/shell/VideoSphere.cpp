/*
 * Shows the film on a sphere that is kept around the user's eyes. OnUpdate() follows whether the
 * library is open: Open() puts away the model, the drawn lines and the current window and lets the
 * sphere grow, and Close() brings them back while it shrinks. What Open() stores, the model's mode
 * and the hidden window, is what Close() restores, so the two have to alternate, which _isOpen
 * ensures.
 */
#include "anatomy_ui/shell/VideoSphere.h"

#include "anatomy/CoverUntilDone.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/util/LerpFunctions.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/Video360CaptureController.h"
#include "ui/headset/EnvironmentManager.h"

#include <array>
#include <cmath>
#include <numbers>
#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

/// Seen from its middle, also when it is turned inside out.
MeshRef Sphere() {
    constexpr std::uint32_t Rings = 24, Sectors = 48;
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    for (std::uint32_t ring = 0; ring <= Rings; ++ring) {
        for (std::uint32_t sector = 0; sector <= Sectors; ++sector) {
            // Ring 0 is the top pole, and the angle aside starts at z and turns towards x: a
            // quarter of the sectors gives x = 1 at the equator.
            const float down = Pi * float(ring) / Rings, aside = 2 * Pi * float(sector) / Sectors;
            const Vector3 place{std::sin(down) * std::sin(aside), std::cos(down),
                                std::sin(down) * std::cos(aside)};
            vertices.emplace_back().position = place;
            vertices.back().SetNormal(-place);
            // The last ring and sector close the grid and have no face beyond them.
            if (ring == Rings || sector == Sectors)
                continue;
            // Each ring has 49 vertices, as the last one repeats the first one's place. Sector 2
            // of ring 1 is therefore 51, and the one below it 100.
            const std::uint32_t here = ring * (Sectors + 1) + sector, below = here + Sectors + 1;
            // Every triangle is added in both windings, so one of them faces the middle whether or
            // not the scale is negative.
            for (const auto& [a, b, c] : {std::array{here, below, here + 1}, {here + 1, below, below + 1}})
                corners.insert(corners.end(), {a, b, c, a, c, b});
        }
    }
    return std::make_shared<Mesh>(std::move(vertices), std::move(corners));
}

Video360CaptureController* Videos() { return Video360CaptureController::s_Instance().Get(); }

/// What was drawn in the air, nearer than the film. Whether the user shows it stays his own choice.
void ShowLines(bool areShown) {
    const Handle<Brantor::Tools::GenericToolsManager> tools =
        Brantor::Tools::GenericToolsManager::s_Instance();
    if (const auto paint = tools ? tools->Find<Brantor::Tools::PaintTool>() : nullptr)
        paint->Object().SetActive(areShown);
}

// Not zero, since a transform scaled to zero can't be inverted.
constexpr float Smallest = 0.001f;

// Starts from the current scale, so it can take over from a growth that was stopped halfway. The
// handle is checked at each step because the sphere may be gone by then.
Routine GrowTo(Handle<Transform> sphere, float size, float seconds) {
    return LerpFunctions::LerpVector3(sphere->LocalScale(), Vector3(size), seconds,
                                      [sphere](const Vector3& scale) {
                                          if (sphere)
                                              sphere->SetLocalScale(scale);
                                      });
}

} // namespace

void VideoSphere::OnCreated() {
    Transform().SetLocalScale(Vector3(Smallest));
    _sphere = Object().Add<MeshRenderer>();
    _sphere->SetMesh(Sphere());
    _sphere->SetMaterial(std::make_shared<const Material>("film_around"));
    _sphere->SetEnabled(false);
}

void VideoSphere::OnUpdate(float) {
    const bool isWanted = Videos() && Videos()->IsLibraryOpen();
    // Open() and Close() run only in the frame in which the state changes.
    if (std::exchange(_isOpen, isWanted) != isWanted)
        isWanted ? Open() : Close();
    if (!_isOpen)
        return;
    // Videos() isn't null here, as _isOpen has just been set from it.
    const VideoPlayer& player = *Videos()->_VideoPlayer;
    const bool isShown = !player.Source().empty() && player.IsPrepared();
    if (isShown)
        _sphere->SetProperty("film", player.Picture());
    _sphere->SetFloat("shown", isShown ? 1 : 0);
    _sphere->SetFloat("time", float(player.Time())); // the same texture has another picture then
}

void VideoSphere::OnLateUpdate(float) {
    // Only the position follows the head; if the rotation did too, the user couldn't look around.
    // It goes on while the sphere shrinks, until it is disabled.
    if (const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera(); eyes && _sphere->IsEnabled())
        Transform().SetPosition(eyes->Transform().Position());
}

void VideoSphere::Open() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    // Has to be read before the mode is changed in the next line.
    _lastModelMode = module->ModelMode();
    module->ChangeModelMode(ModelModes::None);
    EnvironmentManager::Instance()->DisableEnvironmentOnVideoLoading(false);
    ShowLines(false);
    _hiddenWindow = ModelUIManager::s_Instance()->_CurrentActivePanelVR;
    if (_hiddenWindow)
        _hiddenWindow->ClosePanel(false);

    const bool isStandalone = Brantor::Platform::Current()._IsVRStandAlone();
    const Vector3 ahead = Transform().Parent()->Rotation() * Vector3(0, 0, 1);
    // The parent's direction as a share of a full turn: one that points along x gives 0.25.
    _sphere->SetFloat("ahead", std::atan2(ahead.x, ahead.z) / (2 * Pi));
    _sphere->SetEnabled(true);
    Transform().SetRotation(FromEuler({0, isStandalone ? 90.0f : 0.0f, 0}));
    // A shrinking still under way would otherwise disable the sphere after it has been opened
    // again.
    _growth.Stop();
    // The negative size turns the sphere inside out, which mirrors the picture.
    _growth = Start(GrowTo(Transform(), isStandalone ? -15.0f : 15.0f, 2));
}

void VideoSphere::Close() {
    EnvironmentManager::Instance()->DisableEnvironmentOnVideoLoading(true);
    ShowLines(true);
    AnatomyModule::Instance()->ChangeModelMode(_lastModelMode, CoverUntilDone());
    if (_hiddenWindow)
        _hiddenWindow->SetPanelActive(true, false);
    _growth.Stop();
    _growth = Start(Shrink());
}

Routine VideoSphere::Shrink() {
    co_await GrowTo(Transform(), Smallest, 0.5f);
    // Only after the shrinking, so that the film is seen until the end.
    _sphere->SetEnabled(false);
}
