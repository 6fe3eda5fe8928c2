#pragma once

#include "dicom/tools/ToolType.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Result.h"
#include "engine/SceneObject.h"
#include "engine/files/Json.h"

#include <string>

namespace Brantor::Tools {

/// What a saved scene holds of a tool.
struct ToolInstanceData {
    std::string _ID;
    bool _ToolIsVisible = true;
    RECORD(ToolInstanceData, _ID, _ToolIsVisible)
};

/// Who works with a tool: the user, or somebody else in the room. Both may at once.
enum class Author { User, Room };

/// A tool for a scanned volume. What it leaves there lies below its object and goes with the volume. A unit
/// in this space is a metre of what was scanned, however large that is shown.
class VolumeTool : public Engine::Component {
public:
    RECORD(VolumeTool, _ToolColorVal)

    virtual ToolType ToolID() const = 0;
    /// Whether it goes on for as long as a hand holds it; else each press leaves something.
    virtual bool IsContinuous() const { return true; }

    /// `position` is in the world. A continuous tool begins with the first call and follows with the others.
    virtual void PlaceTool(const Engine::Vector3& position, Author author) = 0;
    virtual void ReleaseTool(Author) {}
    /// Takes away all that it has left.
    virtual void Reset() = 0;

    /// What comes next has it.
    const Engine::Color& ToolColor() const { return _ToolColorVal; }
    void ChangeColor(const Engine::Color& color) { _ToolColorVal = color; }
    /// How thick what it leaves is, in metres.
    virtual float Thickness() const = 0;

    bool IsVisible() const { return Object().IsSwitchedOn(); }
    void SetVisible(bool isVisible);

    /// An object with `ToolInstanceData` and what else the tool needs.
    virtual std::string SerializeToolData() const = 0;
    /// Replaces what is there; a damaged one changes nothing.
    virtual Engine::Result<> LoadTool(const Engine::JsonValue& saved) = 0;

protected:
    /// How large the volume is shown, compared with what was scanned.
    float Enlargement() const;
    /// Scenes count in shares of the volume's sides, from its middle.
    Engine::Vector3 ToShare(const Engine::Vector3& place) const;
    Engine::Vector3 FromShare(const Engine::Vector3& share) const;
    /// A scene's or somebody else's: a number, and in the volume or near it.
    static bool IsNear(const Engine::Vector3& share);

    Engine::Color _ToolColorVal;
};

} // namespace Brantor::Tools
