#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/UIInfoBase.h"

/// A button of the anatomy main menu. They appear one after another.
class AnatomyButtonInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, AnatomyButtonInfo, _Background, _Button, _Label, _LabelText)

    Engine::Handle<Engine::Image> _Background;
    Engine::Handle<Engine::Button> _Button;
    Engine::Handle<Engine::SceneObject> _Label;
    Engine::Handle<Engine::Label> _LabelText;
    int _num = 0; // its place among the others

    /// Fades in, `num` tenths of a second from now, and again whenever the button is shown again.
    void StartLerp(int num);

protected:
    void OnEnabled() override;

private:
    Engine::Routine FadeIn(float delay);

    bool _fadesIn = false;
};
