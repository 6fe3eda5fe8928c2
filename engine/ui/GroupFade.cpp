/*
 * Passes changes of a group's opacity and usability on to what lies below it.
 */
#include "engine/ui/GroupFade.h"

#include "engine/Scene.h"
#include "engine/ui/Selectable.h"

#include <algorithm>

namespace Engine {

void GroupFade::SetAlpha(float alpha) {
    // Clamped before comparing, so 2 on a fully opaque group changes nothing.
    alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (alpha == _alpha)
        return;
    _alpha = alpha;
    Transform().Announce(News::Look);
    Scene().MarkVisibleChange();
}

void GroupFade::SetInteractable(bool interactable) {
    if (interactable == _interactable)
        return;
    _interactable = interactable;
    ShowUsable();
}

void GroupFade::OnEnabled() { ShowUsable(); }
void GroupFade::OnDisabled() { ShowUsable(); }

// Also runs on enabling and disabling, so that the selectables below update when the group comes
// or goes.
void GroupFade::ShowUsable() {
    for (const Handle<Selectable>& selectable : Object().FindAllInChildren<Selectable>())
        selectable->Refresh();
}

} // namespace Engine
