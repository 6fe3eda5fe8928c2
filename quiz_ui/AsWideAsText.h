#pragma once

#include "core/Platform.h"
#include "engine/AnchoredRect.h"
#include "engine/SceneObject.h"
#include "engine/ui/Label.h"
#include "ui/factory/ElementParts.h"
#include "ui/themes/ThemeManager.h"

/// Makes a button of a menu as wide as its icon and its text need it, in whichever language. On phones, where
/// the text stands below the icon, the width stays.
class AsWideAsText : public Engine::Component {
protected:
    void OnLateUpdate(float) override {
        constexpr float Around = 66; // the icon, and what is free at both ends
        const auto text = Object().FindInChildren<Engine::Label>();
        if (!text || Brantor::Platform::Current()._IsPhone())
            return;
        Engine::AnchoredRect& own = *Engine::AsRect(&Transform());
        const float width = Around + text->PreferredWidth();
        if (width == own.Width())
            return;
        own.SetWidth(width);
        ElementParts::LetScroll(text); // it needn't any more
    }
};

/// For such a button, once it has been made.
inline void KeepPaintedAndWide(UIInfoBase& element) {
    KeepPainted(element);
    element.Object().Add<AsWideAsText>();
}
