#pragma once

#include "engine/Component.h"
#include "engine/Pointing.h"
#include "engine/Record.h"

namespace Brantor::Tools {

class ScreenNote;

/// A note's handle, from which the user pulls its line to a part.
class ScreenNoteLinePanel : public Engine::Component, public Engine::DragHandler {
public:
    RECORD(ScreenNoteLinePanel, _screenNote)

    void OnDragBegin(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnDragEnd(const Engine::PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }

private:
    Engine::Handle<ScreenNote> _screenNote;
};

} // namespace Brantor::Tools
