#pragma once

#include "interaction/pointer/ModelPointer.h"
#include "multiuser/wire/NetValues.h"
#include "tools/ToolsIds.h"
#include "tools/TraceNames.h"

#include <string>
#include <utility>
#include <vector>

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
    /// Its name in a room, if it has one.
    virtual std::string Begun() const { return {}; }
    /// What it has left already since the pointer went down, by its name for `Undo`.
    virtual std::string Left() const { return Begun(); }
    /// It ends as if it hadn't been.
    virtual void GiveUp() { ContinueTool(false); }
    /// The same for all in the room, as its user goes on with something else.
    virtual void CallOff() { GiveUp(); }
    /// The same with what somebody else has begun, by his id and, where it has a name, by that.
    virtual void GiveUpOf(const std::string&, const std::string&) {}

    // What a tool has left on the model, whether it is open or not.
    virtual bool HasContent(Anatomy::ToolsIds tool) const = 0;
    virtual bool IsContentShown(Anatomy::ToolsIds tool) const = 0;
    virtual void ShowContent(Anatomy::ToolsIds tool, bool isShown) = 0;
    virtual void ClearContent(Anatomy::ToolsIds tool) = 0; // a step, too, where there are some
    // Of the steps that are meant, the latest one, or that which was taken back last. They answer with its
    // name; empty where there was none.
    virtual std::string Undo(Anatomy::ToolsIds, const TraceNames::Choice&) { return {}; }
    virtual std::string Redo(Anatomy::ToolsIds, const TraceNames::Choice&) { return {}; }

    /// For somebody who comes late: what no scene tells of all that, as actions behind the scene.
    virtual std::vector<std::pair<int, NetValues>> BesideScene() const { return {}; }

protected:
    virtual ~PointerTool() = default;
};

} // namespace Brantor::Tools
