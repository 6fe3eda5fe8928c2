#pragma once

#include "dicom/tools/ToolType.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Result.h"
#include "engine/SceneObject.h"
#include "engine/files/Json.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Brantor::Tools {

/// What a saved scene holds of a tool.
struct ToolInstanceData {
    std::string _ID;
    bool _ToolIsVisible = true;
    RECORD(ToolInstanceData, _ID, _ToolIsVisible)
};

/// What somebody makes with a tool, as he wants it. Several in a room may each be making one.
struct VolumeMark {
    std::string name;        // nothing else there has it
    std::int32_t places = 0; // that it has taken so far
    Engine::Color color;
    float width = 0;                         // of a line
    Engine::Quaternion rotation{1, 0, 0, 0}; // of a pin
};

/// A tool for a scanned volume. What it leaves there lies below its object and goes with the volume. A unit
/// in this space is a metre of what was scanned, however large that is shown.
class VolumeTool : public Engine::Component {
public:
    RECORD(VolumeTool, _ToolColorVal)

    virtual ToolType ToolID() const = 0;
    /// Whether it goes on for as long as a hand holds it; else each press leaves something.
    virtual bool IsContinuous() const { return true; }

    /// How the next one will look that the user makes.
    virtual VolumeMark NewMark() const;
    /// A continuous tool begins a mark at its first place and follows with the others. One that it has taken
    /// already changes nothing.
    virtual void PlaceTool(const Engine::Vector3& place, const VolumeMark& mark) = 0;
    /// Takes away what somebody has begun and can't finish.
    virtual void GiveUp(const std::string&) {}
    /// Takes away all that it has left.
    virtual void Reset() = 0;
    /// Of what it has left, in the order of scenes, to read or change.
    virtual std::vector<std::string*> Names() = 0;

    /// What comes next has it.
    const Engine::Color& ToolColor() const { return _ToolColorVal; }
    void ChangeColor(const Engine::Color& color) { _ToolColorVal = color; }
    /// How thick what it leaves is, in metres.
    virtual float Thickness() const = 0;

    bool IsVisible() const { return Object().IsSwitchedOn(); }
    void SetVisible(bool isVisible) { Object().SetActive(isVisible); }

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
