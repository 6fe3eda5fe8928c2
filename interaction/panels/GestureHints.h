#pragma once

#include "core/AppModule.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "interaction/hands/GesturesController.h"
#include "ui/headset/GestureUIController.h"

/// On the player: shows above bare hands what their thumbs do to the model.
class GestureHints : public Engine::Component {
public:
    RECORD(GestureHints, _left, _right)

protected:
    void OnStarted() override;

private:
    void FollowModule(Brantor::AppModule module);

    Engine::Handle<GestureUIController> _left, _right;
};
