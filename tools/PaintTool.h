#pragma once

#include "engine/Component.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"
#include "tools/LineData.h"
#include "tools/PointerTool.h"

#include <vector>

namespace Brantor::Tools {

/// Draws lines over the view with the pointer. They stay where they are on the screen while the model turns.
class PaintTool : public Engine::Component, public PointerTool {
public:
    RECORD(PaintTool, LineTemplate, LineHolder)

    bool HasLines() const { return !_strokes.empty(); }
    /// In the order in which they were drawn, as they lie before the camera now. Hidden ones count, those
    /// that were taken back don't.
    std::vector<LineData> GetLines() const;
    /// Drawn before the camera as it stands now.
    void CreateLinesFromScene(const std::vector<LineData>& lines);

    // The latest of those that are there; the first of those that were taken back. A new line ends that.
    void UndoPaint();
    void RedoPaint();
    void ClearPaint();
    /// Showing them brings back what was taken back, too. Nothing is drawn while they are hidden.
    void SetPaintActive(bool status);
    bool IsPaintActive() const { return LineHolder->Object().IsSwitchedOn(); }

    bool Serves(Anatomy::ToolsIds tool) const override { return tool == Anatomy::ToolsIds::Paint; }
    void PlaceTool(const ModelPointer& pointer) override;
    void MoveTool(const ModelPointer& pointer) override;
    void ContinueTool(bool isHeld) override;
    bool HasBegun() const override { return _isDrawing; }
    void GiveUp() override;
    bool HasContent(Anatomy::ToolsIds) const override { return HasLines(); }
    bool IsContentShown(Anatomy::ToolsIds) const override { return IsPaintActive(); }
    void ShowContent(Anatomy::ToolsIds, bool isShown) override { SetPaintActive(isShown); }
    void ClearContent(Anatomy::ToolsIds) override { ClearPaint(); }
    void Undo(Anatomy::ToolsIds) override { UndoPaint(); }
    void Redo(Anatomy::ToolsIds) override { RedoPaint(); }

protected:
    void OnStarted() override;

    /// One that begins now, without points.
    virtual LineData NewLine() const;
    /// The nearest width that a brush may have here.
    virtual float Allowed(float brush) const;
    virtual Engine::Vector3 PointAt(const ModelPointer& pointer) const;
    /// Two points of a line aren't nearer to each other.
    virtual float Nearest() const;
    /// What lines keep their place to: where the camera is.
    virtual Engine::Vector3 Origin() const;
    virtual Engine::SceneObject& CreateLineObject();
    /// Below the line's object, where each piece has a child.
    virtual void PaintPiece(Engine::Transform& pieces, std::size_t index, const LineData& look,
                            std::vector<Engine::Vector3> points);
    const Engine::Handle<Engine::Transform>& Holder() const { return LineHolder; }

    /// Before a line appears that somebody else in the room begins.
    virtual void PrepareForOthers() {}
    /// All that somebody else has drawn, in place of what is here.
    void FollowLines(std::vector<LineData> lines);
    void RemoveLines();

private:
    struct Stroke {
        LineData data;
        Engine::Handle<Engine::SceneObject> object;
        Engine::Vector3 origin{0}; // as it was then
    };

    void CreateLine(LineData data);
    void AddPoint(const Engine::Vector3& point);
    void RemoveFirst();
    std::size_t CountPoints() const;
    /// That which begins with this point.
    void ShowPiece(const Stroke& stroke, std::size_t begin);
    void FollowRoom();

    Engine::Template LineTemplate; // a piece of a line; covers the holder's square
    Engine::Handle<Engine::Transform> LineHolder;
    std::vector<Stroke> _strokes;
    bool _isDrawing = false;
};

} // namespace Brantor::Tools
