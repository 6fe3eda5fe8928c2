/*
 * Builds the label and the close button at the places that the window's layout offers, then makes
 * the window movable where the platform permits it, and returns the label's ItemTextInfo to the
 * caller.
 */
#include "ui/windows/WindowHeader.h"

#include "core/Platform.h"
#include "engine/ui/Canvas.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowDragger.h"

using namespace Engine;
using namespace Brantor;

ItemTextInfo& SetUpHeader(PanelBase& window, const WindowHeader& places, const std::string& titleId,
                          Action<> onClose, const std::string& closeIcon) {
    AppUIManager& elements = *AppUIManager::Instance();
    SceneObject& title =
        elements.CreateTextLabel(UIData()._LabelTemplate, *places.title->Parent(), titleId,
                                 UIData()._HeaderTextSettings, places.title, titleId, KeepPainted, true);
    elements.CreateIconButton(UIData()._MenuButtonTemplate, *places.close->Parent(), closeIcon, "",
                              ItemStatus::Active, std::move(onClose), places.close, KeepPainted);
    // The dragger sits on the window's own object and gets the rectangle of its canvas, so the
    // window must already be under a canvas here.
    if (Platform::Current().WindowsCanBeDragged())
        window.Object().Add<WindowDragger>().InitializeOnSelf(
            Canvas::Of(window.Transform())->Object().Get<AnchoredRect>(), true);
    return *title.Get<ItemTextInfo>();
}
