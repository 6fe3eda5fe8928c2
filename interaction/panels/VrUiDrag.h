#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/input/Pointing.h"
#include "interaction/pointer/IGrabbable.h"

/// By this element a hand takes a window that stands in the world, and carries it elsewhere.
class VrUiDrag : public Engine::Component,
                 public IGrabbable,
                 public Engine::PointerDownHandler,
                 public Engine::PointerUpHandler,
                 public Engine::DragHandler {
public:
    RECORD(VrUiDrag, _objectToMove, _setOnTop)

    Engine::Handle<Engine::Transform> _objectToMove; // its own when left out
    bool _setOnTop = false;

    bool _IsGrabed() const override { return _isGrabed; }
    void OnGrab(Engine::Transform& controller) override;
    void WhileGrabbed() override;
    void OnGrabRelease() override;

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override { OnGrabRelease(); }
    void OnDrag(const Engine::PointerEvent& event) override {} // nor does the window slide on its canvas

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override { OnGrabRelease(); }
    void OnDestroyed() override { OnGrabRelease(); }

private:
    bool _isGrabed = false;
    Engine::Handle<Engine::SceneObject> _dummyObj; // in the hand, where the window would be
};
