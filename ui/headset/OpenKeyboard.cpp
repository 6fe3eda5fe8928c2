/*
 * Watches its field in each frame and ties the shared keyboard to it while it is edited. The first
 * frame without editing unlocks the other canvases again; disabling or destroying the component
 * does so too. The groups locked here are remembered, so that those which were locked already stay
 * so.
 */
#include "ui/headset/OpenKeyboard.h"

#include "engine/Scene.h"
#include "engine/ui/Canvas.h"
#include "ui/headset/KeyboardManager.h"

#include <utility>

using namespace Engine;

void OpenKeyboard::OnStarted() {
    // Null on devices without a keyboard in the air, where the updates then do nothing.
    Keyboard = KeyboardManager::instance();
    _field = Object().Get<InputField>();
}

void OpenKeyboard::OnUpdate(float) {
    if (!Keyboard || !_field)
        return;
    if (_field->IsEditing())
        Open();
    else if (std::exchange(KeyOpened, false)) {
        UnlockCanvases();
        TakeKeyboard();
    }
}

void OpenKeyboard::Open() {
    Keyboard->Object().SetActive(true);
    TakeKeyboard();
    // Runs once per editing, since the flag is set for fields of other kinds as well. It has to
    // follow TakeKeyboard, or the text of the former target would be cleared.
    if (!std::exchange(KeyOpened, true) && _field->Kind() == InputKind::Password)
        Keyboard->Clear(); // nobody sees what stands there
    // Repeated in each frame, so canvases that appear later are locked too. Groups already locked
    // are skipped and can't enter the list twice.
    LockCanvases();
}

void OpenKeyboard::TakeKeyboard() {
    Keyboard->TargetinputText = _field;
    Keyboard->TargetPage = nullptr;
}

void OpenKeyboard::LockCanvases() {
    for (const Handle<Canvas>& canvas : Canvas::All(Scene())) {
        const Handle<GroupFade> group = canvas->Object().Get<GroupFade>();
        const bool isFields =
            _field->Transform().IsWithin(canvas->Transform()); // else it would lose the focus
        if (!group || !group->IsInteractable() || isFields ||
            canvas->Object().Name() == Keyboard->Object().Name())
            continue;
        group->SetInteractable(false);
        _locked.push_back(group);
    }
}

void OpenKeyboard::UnlockCanvases() {
    // Takes the list away first, so a second call finds nothing to unlock. Groups may have gone
    // with their canvas in the meantime.
    for (const Handle<GroupFade>& group : std::exchange(_locked, {})) {
        if (group)
            group->SetInteractable(true);
    }
}
