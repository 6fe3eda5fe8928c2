#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "ui/windows/ItemToggleInfo.h"

/// Makes a toggle that is only a text look like a switch: a knob in a track beside the text.
class SwitchPicture : public Engine::Component {
public:
    RECORD(SwitchPicture, _text, _on, _knob)

    void LieOver(ItemToggleInfo& toggle);

private:
    void Show(bool on);

    Engine::Handle<Engine::AnchoredRect> _text; // where the toggle's text goes
    Engine::Handle<Engine::SceneObject> _on;    // only there while it is on
    Engine::Handle<Engine::AnchoredRect> _knob; // authored at the left end
};
