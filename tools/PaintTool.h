#pragma once

#include "engine/Component.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"
#include "tools/LineData.h"
#include "tools/PointerTool.h"
#include "tools/TraceSteps.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Brantor::Tools {

/// Draws lines over the view with the pointer. They stay where they are on the screen while the model turns.
/// In a room, several may draw at once.
class PaintTool : public Engine::Component, public PointerTool {
public:
    RECORD(PaintTool, LineTemplate, LineHolder)

    // Hidden ones count, those that were taken back don't.
    bool HasLines() const { return std::ranges::any_of(_strokes, &Stroke::IsThere); }
    /// In the order in which they were drawn, as they lie before the camera now.
    std::vector<LineData> GetLines() const;
    /// Drawn before the camera as it stands now.
    void CreateLinesFromScene(const std::vector<LineData>& lines, const std::vector<std::string>& views = {});
    /// In headsets, what each of these lines was drawn on (`LineOnModel`). Elsewhere they lie over
    /// everything.
    std::vector<std::string> GetLineViews() const;
    /// That which the pointer is drawing stays in any case.
    void Keep(const TraceNames::Stays& stays);
    /// The others in the room have lost some of these, and get all of it.
    void TellAgain(const std::function<bool(const TraceNames::Counted&)>& areLost);

    // Of the steps that are meant, the latest one; that which was taken back last. A new one of the same
    // maker ends that.
    std::string UndoPaint(const TraceNames::Choice& isMeant) { return Switch(true, isMeant); }
    std::string RedoPaint(const TraceNames::Choice& isMeant) { return Switch(false, isMeant); }
    /// For good.
    void ClearPaint();
    /// Whoever draws sees them again.
    void SetPaintActive(bool status);
    bool IsPaintActive() const { return LineHolder->Object().IsSwitchedOn(); }

    bool Serves(Anatomy::ToolsIds tool) const override { return tool == Anatomy::ToolsIds::Paint; }
    void PlaceTool(const ModelPointer& pointer) override;
    void MoveTool(const ModelPointer& pointer) override;
    void ContinueTool(bool isHeld) override;
    bool HasBegun() const override { return !_drawn.empty(); }
    std::string Begun() const override { return _drawn; }
    void GiveUp() override;
    void GiveUpOf(const std::string&, const std::string& name) override { Remove(name); }
    bool HasContent(Anatomy::ToolsIds) const override { return HasLines(); }
    bool IsContentShown(Anatomy::ToolsIds) const override { return IsPaintActive(); }
    void ShowContent(Anatomy::ToolsIds, bool isShown) override { SetPaintActive(isShown); }
    void ClearContent(Anatomy::ToolsIds) override;
    std::string Undo(Anatomy::ToolsIds, const TraceNames::Choice& isMeant) override {
        return UndoPaint(isMeant);
    }
    std::string Redo(Anatomy::ToolsIds, const TraceNames::Choice& isMeant) override {
        return RedoPaint(isMeant);
    }
    std::vector<std::pair<int, NetValues>> BesideScene() const override;

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;
    void OnDestroyed() override;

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
    /// From the space of a line's object, in which its points are kept, into the one in which all others know
    /// them.
    virtual Engine::Matrix4 PlaceOf(const Engine::SceneObject&) const { return Engine::Matrix4(1); }
    /// Below the line's object, where each piece has a child. Says where that lies over the flat picture, as
    /// `Subject` counts.
    virtual std::optional<Engine::Rect> PaintPiece(Engine::Transform& pieces, std::size_t index,
                                                   const LineData& look, std::vector<Engine::Vector3> points);
    const Engine::Handle<Engine::Transform>& Holder() const { return LineHolder; }

    /// Before a line appears that somebody else in the room begins.
    virtual void PrepareForOthers() {}
    /// All that somebody else has drawn, in place of what is here.
    void FollowLines(std::vector<LineData> lines);
    /// Others take nothing out of this user's hand: the line that he is drawing stays.
    void RemoveLines();

private:
    struct Stroke : Trace {
        LineData data;
        Engine::Handle<Engine::SceneObject> object; // switched off while it isn't there
        Engine::Vector3 origin{0};                  // as it was then
        int choice = 0;                             // the `Subject`'s then
        std::optional<Engine::Rect> area;           // over the flat picture
        bool isUntold = false;                      // the others in the room lack some of it
    };

    Stroke* Find(const std::string& name);
    void ForgetUndone(const std::string& name);
    void ForgetIf(const std::function<bool(const Stroke&)>& isMeant);
    std::string Switch(bool isBack, const TraceNames::Choice& isMeant);
    void TakeAway(const std::string& names);
    void ShowWhatIsThere();
    void TellInUse() const;
    void CreateLine(const std::string& name, LineData data);
    void Remove(const std::string& name);
    /// One that isn't there any more, if there is one.
    void RemoveFirst();
    /// To the line of this name.
    void AddPoint(const std::string& name, const Engine::Vector3& point);
    std::size_t CountPoints() const;
    /// For another point, and for so many lines. What isn't there any more makes it.
    bool HasRoom(std::size_t newLines);
    /// As it lies before the camera now.
    LineData Present(const Stroke& stroke) const;
    void ShowAll(Stroke& stroke);
    /// That which begins with this point.
    void ShowPiece(Stroke& stroke, std::size_t begin);
    void FollowRoom();
    void FollowWhole(const std::string& name, const std::vector<LineData>& pieces);
    void SetNames(const std::vector<TraceNames::Counted>& names);
    void SetViews(const std::vector<TraceNames::Counted>& names, const std::string& views);

    Engine::Template LineTemplate; // a piece of a line; covers the holder's square
    Engine::Handle<Engine::Transform> LineHolder;
    std::vector<Stroke> _strokes;
    TraceSteps _steps;
    std::string _drawn;                         // that which the pointer is drawing
    std::optional<Engine::Rect> _drawnByOthers; // over the flat picture
};

} // namespace Brantor::Tools
