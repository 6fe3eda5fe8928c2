/*
 * Puts the buttons of the viewport window in place and turns presses on them into calls to the
 * ViewportManager. Begin walks the Buttons table, creates one button per row and, outside VR,
 * makes the window draggable. OnCreated keeps a single instance, which instance() hands out.
 */
#include "tools_ui/ViewportUIListeners.h"

#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "engine/ui/Canvas.h"
#include "interaction/camera/ViewportManager.h"
#include "tools_ui/ViewportPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowDragger.h"

#include <optional>

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Platform;

namespace {

// The place is a pointer to a member, so the table can be constant and is applied to the actual
// window in Begin. A new button needs a row here and a place in ViewportPanel.
constexpr struct {
    ViewportPanel::Rect ViewportPanel::* place;
    const char* icon;
    std::optional<ViewObjectFace> face; // none brings it to the middle
} Buttons[] = {
    {&ViewportPanel::FrontButton, "I0085", ViewObjectFace::Front},
    {&ViewportPanel::BackButton, "I0088", ViewObjectFace::Back},
    {&ViewportPanel::LeftButton, "I0089", ViewObjectFace::Left},
    {&ViewportPanel::RightButton, "I0087", ViewObjectFace::Right},
    {&ViewportPanel::TopButton, "I0090", ViewObjectFace::Top},
    {&ViewportPanel::BottomButton, "I0086", ViewObjectFace::Bottom},
    {&ViewportPanel::CenterButton, "I0008", std::nullopt},
};

Handle<ViewportUIListeners> s_instance;

} // namespace

Handle<ViewportUIListeners> ViewportUIListeners::instance() { return s_instance; }

void ViewportUIListeners::OnCreated() {
    // A second instance destroys itself and leaves the first one registered.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine ViewportUIListeners::Begin() {
    const ViewportPanel& window = *Object().Get<ViewportPanel>();
    for (const auto& [place, icon, face] : Buttons) {
        // Captures a copy of the face and looks up the manager at each press, so nothing from this
        // loop has to outlive it.
        const auto press = [face] {
            AnalyticsManager::RegisterEntry("Viewport Interaction");
            const Handle<ViewportManager> view = ViewportManager::Instance();
            if (face)
                view->ChangeObjectView(*face);
            else
                view->ResetObjectPositionAndZoom();
        };
        const ViewportPanel::Rect& at = window.*place;
        // The button becomes a sibling of its place, under the same parent.
        AppUIManager::Instance()->CreateMenuButton(UIData()._MenuButtonTemplate, *at->Parent(), icon, "",
                                                   ItemStatus::Active, press, at, KeepPainted);
    }
    // Needs a canvas above this window, whose rectangle is given to the dragger. The flag after it
    // is false on a phone and true elsewhere.
    if (!Platform::Current()._IsVR())
        Object().Add<WindowDragger>().InitializeOnSelf(Canvas::Of(Transform())->Object().Get<AnchoredRect>(),
                                                       !Platform::Current()._IsPhone());
    co_await NextFrame();
}

Routine ViewportUIListeners::End() {
    Destroy();
    co_return;
}
