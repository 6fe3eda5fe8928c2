#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// Makes a window smaller as a whole where its canvas has too little room for its width beside others.
class FitsWidth : public Engine::Component {
public:
    RECORD(FitsWidth, _beside, _fellows)

protected:
    void OnLateUpdate(float seconds) override;

private:
    float _beside = 0; // what others and the edges take of the canvas's width
    int _fellows = 1;  // as wide as this one, which share the rest
};
