#include "anatomy_ui/SlidingArrow.h"

#include "core/app/AppManager.h"
#include "core/util/LerpFunctions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppManager;
using Brantor::AppUIManager;

MenuToggleInfo& CreateSlidingArrow(AnchoredRect& place, Action<bool> slide, Action<Transform&, bool> point) {
    MenuToggleInfo& arrow =
        *AppUIManager::Instance()
             ->CreateIconToggle(AppManager::Instance()->_UIData->_MenuToggleTemplate, *place.Parent(),
                                "I0004", "", ItemStatus::Active, std::move(slide), place)
             .Get<MenuToggleInfo>();
    arrow._Checkmark->SetEnabled(false); // an arrow isn't chosen
    arrow._ChangeMenuToggleColorOnSetInOnWithoutNotify = nullptr;
    arrow._Toggle->OnValueChanged.Add(arrow, [&arrow, point](bool on) { point(arrow.Transform(), on); });
    return arrow;
}

Routine Slide(Handle<AnchoredRect> window, int axis, float target, float seconds) {
    return LerpFunctions::LerpFloat(window->AnchoredPosition()[axis], target, seconds,
                                    [window, axis](float way) {
                                        if (!window)
                                            return;
                                        Vector2 place = window->AnchoredPosition();
                                        place[axis] = way;
                                        window->SetAnchoredPosition(place);
                                    });
}
