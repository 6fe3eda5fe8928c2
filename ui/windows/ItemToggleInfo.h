#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/UIInfoBase.h"

/// A toggle in a list, or one that is only a text.
class ItemToggleInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, ItemToggleInfo, _Background, _Checkmark, _FavouriteFileButtonPosition, _Toggle,
              _Label, _LabelText)

    Engine::Handle<Engine::Image> _Background, _Checkmark;
    Engine::Handle<Engine::AnchoredRect> _FavouriteFileButtonPosition;
    Engine::Handle<Engine::Toggle> _Toggle;
    Engine::Handle<Engine::SceneObject> _Label; // the panel behind the text
    Engine::Handle<Engine::Label> _LabelText;
    Engine::Action<bool> _ChangeItemToggleSecondarySprite, _ChangeItemToggleLabel,
        _ChangeItemToggleColorOnSetInOnWithoutNotify;

    /// Shows a state that came from elsewhere; the toggle's function doesn't run.
    void SetIsOnWithoutNotify(bool status);
};
