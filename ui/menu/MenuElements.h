#pragma once

#include "engine/ui/Image.h"
#include "ui/windows/UIInfoBase.h"

#include <vector>

/// After another theme has been chosen. Elements that no longer exist are skipped.
inline void Repaint(const std::vector<Engine::Handle<UIInfoBase>>& elements) {
    for (const Engine::Handle<UIInfoBase>& element : elements) {
        if (element)
            element->_OnChangeTheme();
    }
}

/// For fingers: what can be touched is much larger than its icon.
inline void ShowAsTouchIcon(Engine::Image& icon) {
    icon.Area().SetAnchors(Engine::Vector2(0.5f), Engine::Vector2(0.5f));
    icon.Area().SetPivot(Engine::Vector2(0.5f));
    icon.Area().SetAnchoredPosition(Engine::Vector2(0));
    icon.Area().SetSizeDelta(Engine::Vector2(28));
}
