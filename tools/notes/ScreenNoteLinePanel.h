#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/input/Pointing.h"
#include "interaction/pointer/IGrabbable.h"

namespace Brantor::Tools {

class ScreenNote;

/// A note's handle, from which the user pulls its line to a part: with the pointer, or in VR with a hand.
class ScreenNoteLinePanel : public Engine::Component, public Engine::DragHandler, public IGrabbable {
public:
    RECORD(ScreenNoteLinePanel, _screenNote)

    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnDragEnd(const Engine::PointerEvent& event) override;
    bool DragsAtOnce(const Engine::PointerEvent&) const override { return true; }

    bool _IsGrabed() const override { return bool(_grabbingController); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;

protected:
    void OnLateUpdate(float seconds) override;

private:
    Engine::Handle<ScreenNote> _screenNote;
    Engine::Handle<Engine::Transform> _grabbingController;
};

} // namespace Brantor::Tools
