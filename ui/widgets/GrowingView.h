#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

#include <algorithm>

/// A list's view, as high as its content; from some height on it scrolls.
class GrowingView : public Engine::Component {
public:
    RECORD(GrowingView, _Content, _Highest)

protected:
    void OnLateUpdate(float) override {
        Engine::AsRect(&Transform())->SetHeight(std::min(_Content->Height(), _Highest));
    }

private:
    Engine::Handle<Engine::AnchoredRect> _Content;
    float _Highest = 0;
};
