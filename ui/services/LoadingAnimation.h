#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Image.h"

/// A picture that fills again and again, so that one sees the program work.
class LoadingAnimation : public Engine::Component {
public:
    RECORD(LoadingAnimation, norm)

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    int norm = 300; // frames until it is full
    Engine::Handle<Engine::Image> image;
    unsigned timer = 0;
};
