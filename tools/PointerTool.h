#pragma once

#include "interaction/pointer/ModelPointer.h"
#include "tools/ToolsIds.h"

namespace Brantor::Tools {

/// What takes the pointer from the model while one of its tools is open. It lies on the tools' template,
/// where the hub finds it.
class PointerTool {
public:
    virtual bool Serves(Anatomy::ToolsIds tool) const = 0;

    /// False for one that works where a hand is, whatever that points at.
    virtual bool IsAimed() const { return true; }

    virtual void PlaceTool(const ModelPointer& pointer) = 0; // it goes down
    virtual void MoveTool(const ModelPointer& pointer) = 0;  // while it is down, with each step
    /// True once it has stayed down for a moment or moved, false when it is let go, wherever that is.
    virtual void ContinueTool(bool isHeld) = 0;
    /// Whether the pointer has begun something that counts only when it is let go.
    virtual bool HasBegun() const { return false; }
    /// What this user or another one has begun ends as if it hadn't been.
    virtual void GiveUp() { ContinueTool(false); }

    // What a tool has left on the model, whether it is open or not.
    virtual bool HasContent(Anatomy::ToolsIds tool) const = 0;
    virtual bool IsContentShown(Anatomy::ToolsIds tool) const = 0;
    virtual void ShowContent(Anatomy::ToolsIds tool, bool isShown) = 0;
    virtual void ClearContent(Anatomy::ToolsIds tool) = 0;
    // By strokes.
    virtual void Undo(Anatomy::ToolsIds) {}
    virtual void Redo(Anatomy::ToolsIds) {}

protected:
    virtual ~PointerTool() = default;
};

} // namespace Brantor::Tools
