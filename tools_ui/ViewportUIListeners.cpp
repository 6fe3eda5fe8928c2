#include "tools_ui/ViewportUIListeners.h"

#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/LerpFunctions.h"
#include "engine/ui/Canvas.h"
#include "interaction/CameraController.h"
#include "multiuser/bus/RoomActions.h"
#include "tools_ui/ViewportPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowDragger.h"

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Platform;

struct ViewportUIListeners::Button {
    ViewportPanel::Rect ViewportPanel::* place;
    const char* icon;
    int view; // as rooms call it
};

namespace {

constexpr int Middle = 6;
const Quaternion Straight(1, 0, 0, 0);

Handle<ViewportUIListeners> s_instance;

} // namespace

const ViewportUIListeners::Button ViewportUIListeners::Buttons[] = {
    {&ViewportPanel::FrontButton, "I0085", int(ViewObjectFace::Front)},
    {&ViewportPanel::BackButton, "I0088", int(ViewObjectFace::Back)},
    {&ViewportPanel::LeftButton, "I0089", int(ViewObjectFace::Left)},
    {&ViewportPanel::RightButton, "I0087", int(ViewObjectFace::Right)},
    {&ViewportPanel::TopButton, "I0090", int(ViewObjectFace::Top)},
    {&ViewportPanel::BottomButton, "I0086", int(ViewObjectFace::Bottom)},
    {&ViewportPanel::CenterButton, "I0008", Middle},
};

Handle<ViewportUIListeners> ViewportUIListeners::instance() { return s_instance; }

void ViewportUIListeners::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

void ViewportUIListeners::SetTarget(Engine::Transform& target, const Faces& faces,
                                    Handle<Engine::Transform> within) {
    _TargetObject = target;
    _targetObjectFaces = faces;
    _within = within;
}

Routine ViewportUIListeners::Begin() {
    const ViewportPanel& window = *Object().Get<ViewportPanel>();
    for (const auto& [place, icon, view] : Buttons) {
        const auto press = [this, view] {
            AnalyticsManager::RegisterEntry("Viewport Interaction");
            Show(view);
            ShareAction(RoomActions::ViewFace, view);
        };
        const ViewportPanel::Rect& at = window.*place;
        AppUIManager::Instance()->CreateMenuButton(UIData()._MenuButtonTemplate, *at->Parent(), icon, "",
                                                   ItemStatus::Active, press, at, KeepPainted);
    }
    FollowAction(*this, RoomActions::ViewFace, [this](int view) { Show(view); });
    if (!Platform::Current()._IsVR())
        Object().Add<WindowDragger>().InitializeOnSelf(Canvas::Of(Transform())->Object().Get<AnchoredRect>(),
                                                       !Platform::Current()._IsPhone());
    co_await NextFrame();
}

Routine ViewportUIListeners::End() {
    Destroy();
    co_return;
}

void ViewportUIListeners::Show(int view) {
    if (view >= Middle)
        ResetObjectPositionAndZoom();
    else
        ChangeObjectView(ViewObjectFace(view));
}

void ViewportUIListeners::ChangeObjectView(ViewObjectFace face) {
    const auto found = _targetObjectFaces.find(face);
    if (found == _targetObjectFaces.end())
        return;
    for (const Running& turn : _turns)
        turn.Stop();
    _turns = {Start(LerpFunctions::LerpLocalRotation(_TargetObject, FromEuler(found->second),
                                                     Consts::LERPING_SPEED)),
              Start(LerpFunctions::LerpLocalRotation(_within, Straight, Consts::LERPING_SPEED))};
}

void ViewportUIListeners::ResetObjectPositionAndZoom() {
    for (const Running& move : _moves)
        move.Stop();
    _moves = {Start(LerpFunctions::LerpLocalPosition(_TargetObject, Vector3(0), Consts::LERPING_SPEED)),
              Start(LerpFunctions::LerpLocalPosition(_within, Vector3(0), Consts::LERPING_SPEED))};
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(true);
}
