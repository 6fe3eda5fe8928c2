#pragma once

#include "core/Platform.h"
#include "engine/AnchoredRect.h"
#include "engine/SceneObject.h"
#include "engine/ui/Label.h"

/// Makes a button of a menu as wide as its icon and its text need it, in whichever language. On phones, where
/// the text stands below the icon, the width stays.
class AsWideAsText : public Engine::Component {
protected:
    void OnLateUpdate(float) override {
        constexpr float Around = 66; // the icon, and what is free at both ends
        if (const auto text = Object().FindInChildren<Engine::Label>();
            text && !Brantor::Platform::Current()._IsPhone())
            Engine::AsRect(&Transform())->SetWidth(Around + text->PreferredWidth());
    }
};
