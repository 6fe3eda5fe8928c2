/*
 * Finds each frame what the mouse ray hits, and shows its translated name in a label beside the
 * pointer. Nothing happens until CreateLabelAndAssignOnCanvas has made the label. After that,
 * CheckRaycast decides on text and visibility, and FollowPointer places the label only while it is
 * active.
 */
#include "interaction/parts/LabelControllerPC.h"

#include "core/input/InputManager.h"
#include "engine/AnchoredRect.h"
#include "engine/ui/Canvas.h"
#include "interaction/pointer/Vit_InteractorController.h"
#include "interaction/selection/BonePartSelectableOnlyDemo.h"
#include "interaction/selection/BonemapSelect.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"

#include <utility>

using namespace Engine;
using Brantor::Input::InputManager;

namespace {

/// The id of the name that belongs to it; empty for none.
std::string NameIdOf(const SceneObject& object) {
    // Objects with this prefix stay unnamed, even if they have one of the components below.
    if (object.Name().starts_with("LN"))
        return {};
    if (const auto part = object.Get<BonePartSelectableOnlyDemo>())
        return part->_Id();
    const auto region = object.Get<BonemapSelect>();
    return region ? region->_Id : std::string();
}

} // namespace

void LabelControllerPC::CreateLabelAndAssignOnCanvas(Engine::Transform& parent) {
    _labelPanel = _LabelTemplate.Instantiate<LabelPanel>(Scene(), &parent);
    _labelPanel->Transform().SetSiblingIndex(0);
    const Handle<ThemeManager> themes = ThemeManager::Instance();
    themes->AddPanelToThemeCategory("Anatomy", _labelPanel);
    _labelPanel->IntializeUITheme(themes->_CurrentTheme);
    // A new label has no text yet, so the next name must count as a change.
    _shownId.clear();
}

void LabelControllerPC::OnLateUpdate(float) {
    if (!_labelPanel)
        return;
    CheckRaycast();
    if (_labelPanel->IsPanelActive())
        FollowPointer();
}

void LabelControllerPC::CheckRaycast() {
    const auto& hit = Vit_InteractorController::s_MouseRayHit();
    const bool isOnModel = Vit_InteractorController::_CanInteract() && hit && hit->collider &&
                           !Vit_InteractorController::s_IsMouseOverInterface();
    const std::string id = isOnModel ? NameIdOf(hit->collider->Object()) : std::string();
    const bool isNamed = !id.empty();
    // The id is remembered in any case, but the text changes only for another name. When the mouse
    // leaves, the old text stays in the label while it closes.
    if (std::exchange(_shownId, id) != id && isNamed)
        _labelPanel->_LabelText->SetText(Languages::Translated(id));
    if (isNamed != _labelPanel->IsPanelActive())
        _labelPanel->SetPanelActive(isNamed, false);
}

void LabelControllerPC::FollowPointer() {
    AnchoredRect& label = *AsRect(&_labelPanel->Transform());
    const float scale = _labelPanel->Object().FindInParents<Canvas>()->Scale();
    const Vector2 half = label.Size() / 2.0f, room = label.ParentRect()->Size();
    // From pixels to canvas units: pointer (400, 360), offset (0, 60) and scale 2 give (200, 150).
    const Vector2 wanted = (InputManager::s_PointerPos() - MouseOffset) / scale;
    // All of it stays readable, also at the feet.
    label.SetAnchoredPosition(glm::clamp(wanted, half, glm::max(room - half, half)));
}
