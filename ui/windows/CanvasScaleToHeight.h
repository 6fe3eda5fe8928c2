#pragma once

#include "engine/ui/Canvas.h"

/// Makes a canvas's elements larger on higher screens, within limits.
class CanvasScaleToHeight : public Engine::Component {
public:
    RECORD(CanvasScaleToHeight)

    void SetCanvasScale();
    float _CanvasScaleFactor() const { return _canvas->Scale(); }

protected:
    void OnCreated() override;

private:
    Engine::Handle<Engine::Canvas> _canvas;
};
