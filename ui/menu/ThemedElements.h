#pragma once

#include "ui/windows/UIInfoBase.h"

#include <vector>

/// After another theme has been chosen. Elements that no longer exist are skipped.
inline void Repaint(const std::vector<Engine::Handle<UIInfoBase>>& elements) {
    for (const Engine::Handle<UIInfoBase>& element : elements) {
        if (element)
            element->_OnChangeTheme();
    }
}
