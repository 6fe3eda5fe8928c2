#pragma once

#include "core/AppModule.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "interaction/hands/GesturesController.h"
#include "ui/headset/GestureUIController.h"

/// On the player: shows above bare hands what their thumbs do to the model.
class GestureHints : public Engine::Component {
public:
    RECORD(GestureHints, _left, _right, _leftDICOM, _rightDICOM)

protected:
    void OnStarted() override;
    void OnLateUpdate(float seconds) override;

private:
    void FollowModule(Brantor::AppModule module);

    void Follow(const Engine::Handle<GestureUIController>& left,
                const Engine::Handle<GestureUIController>& right);

    Engine::Handle<GestureUIController> _left, _right, _leftDICOM, _rightDICOM; // the module has other hands
};
