#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Image.h"

/// A round mark that tells by colour and sign whether an answer is right.
class RightOrWrong : public Engine::Component {
public:
    RECORD(RightOrWrong, _Circle, _Sign, _Right, _Wrong, _Row)

    void Show(bool isRight) {
        const Engine::Color color = isRight ? Engine::Color{0, 1, 0, 1} : Engine::Color{1, 0, 0, 1};
        _Circle->SetColor(color);
        _Sign->SetSprite(isRight ? _Right : _Wrong);
        _Sign->SetColor(isRight ? Engine::Color{0, 0, 0, 0.85f} : Engine::Color::White());
        if (_Row)
            _Row->SetColor(color.WithAlpha(0.2f));
        SetShown(true);
    }
    void Hide() { SetShown(false); }

private:
    void SetShown(bool isShown) {
        _Circle->Object().SetActive(isShown);
        if (_Row)
            _Row->Object().SetActive(isShown);
    }

    Engine::Handle<Engine::Image> _Circle, _Sign;
    Engine::Handle<Engine::Image> _Row; // what it belongs to, which takes on a little of the colour
    Engine::SpriteRef _Right, _Wrong;
};
