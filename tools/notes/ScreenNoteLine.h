#pragma once

#include "engine/AnchoredRect.h"
#include "engine/input/Aim.h"
#include "engine/ui/Image.h"
#include "engine/ui/Line.h"

#include <vector>

namespace Brantor::Tools {

/// Leads from a note to its part, or to the pointer that pulls it there. Its rectangle measures one unit.
class ScreenNoteLine : public Engine::Component {
public:
    RECORD(ScreenNoteLine, _uiLineRenderer, _linePointImage, _Handle, _LineRendererPos)

    void SetLinePosition(const Engine::Aim& aim);
    /// Pulls it back to its handle.
    void ResetLinePosition();
    /// It starts at the corner that is nearest to its end. After the note has changed.
    void SetLinerendererInitialPosition();
    void SetColor(const Engine::Color& color);

private:
    Engine::Handle<Engine::Line> _uiLineRenderer;
    Engine::Handle<Engine::Image> _linePointImage; // at its end
    Engine::Handle<Engine::Image> _Handle;
    std::vector<Engine::Handle<Engine::AnchoredRect>> _LineRendererPos; // the note's corners
    bool _isOut = false;
};

} // namespace Brantor::Tools
