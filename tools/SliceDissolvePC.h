#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Line.h"
#include "tools/DissolveController.h"
#include "tools/PointerTool.h"

#include <map>
#include <optional>
#include <string>

namespace Brantor::Anatomy {

/// Draws a straight line over the view, along which the body is cut when the pointer is let go.
class SliceDissolvePC : public Engine::Component, public Tools::PointerTool {
public:
    RECORD(SliceDissolvePC, _Canvas, _Line)

    bool Serves(ToolsIds tool) const override { return tool == ToolsIds::Dissolve; }
    void PlaceTool(const ModelPointer& pointer) override;
    void MoveTool(const ModelPointer& pointer) override;
    void ContinueTool(bool isHeld) override;
    bool HasBegun() const override { return _isPainting; }
    void GiveUp() override;
    void CallOff() override;
    void GiveUpOf(const std::string& userId, const std::string&) override;
    bool HasContent(ToolsIds) const override;
    bool IsContentShown(ToolsIds) const override;
    void ShowContent(ToolsIds, bool isShown) override;
    void ClearContent(ToolsIds) override;
    // That alone is a step: each cut takes the place of the one before.
    std::string Undo(ToolsIds, const Tools::TraceNames::Choice&) override;
    std::string Redo(ToolsIds tool, const Tools::TraceNames::Choice&) override;

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;

private:
    void ShowLine(const Engine::Vector3& from, const Engine::Vector3& to);
    void HideLine();
    void ShareCut() const;
    /// He has cut, or won't.
    void EndLineOf(const std::string& userId);
    void FollowRoom();

    Engine::Handle<Engine::Canvas> _Canvas;
    Engine::Handle<Engine::Line> _Line;                // a square of 1000 units in the canvas's middle
    std::optional<DissolveController::Plane> _cleared; // by this user, since the last cut
    bool _isPainting = false;
    Engine::Vector3 _mouseWorldStartPos{0}, _thisFrameWorldMousePos{0};
    Engine::Vector3 _eye{0};                                // or the hand, from which the pointer's ray comes
    std::map<std::string, Engine::Vector3> _startsOfOthers; // who draw one now, by their ids
};

} // namespace Brantor::Anatomy
