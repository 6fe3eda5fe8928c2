#pragma once

#include "tools/ToolsIds.h"

namespace Brantor::Tools {

/// What takes the pointer from the model while one of its tools is open. It lies on the tools' template,
/// where the hub finds it.
class PointerTool {
public:
    virtual bool Serves(Anatomy::ToolsIds tool) const = 0;
    virtual void OnToolOpened() {}
    virtual void OnToolClosed() {}

    virtual void PlaceTool() = 0; // the pointer goes down
    /// True once it has stayed down for a moment or moved, false when it is let go, wherever that is.
    virtual void ContinueTool(bool isHeld) = 0;
    /// Takes away all that the open tool has left.
    virtual void ClearTool() = 0;
    // By strokes.
    virtual void UndoTool() {}
    virtual void RedoTool() {}

protected:
    virtual ~PointerTool() = default;
};

} // namespace Brantor::Tools
