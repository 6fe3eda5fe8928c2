/*
 * Declares the tool that draws lines. Drawing, taking back, saving and loading all work on
 * `_strokes`, whereas the brush values concern marks yet to be made: a stroke keeps the width and
 * colour with which it began, so a change of the brush leaves it alone.
 */
#pragma once

#include "dicom/tools/VolumeTool.h"
#include "engine/SceneObject.h"
#include "ui/windows/AdjustToolSettingsLayout.h"

#include <string>
#include <vector>

namespace Brantor::Tools {

/// Draws lines into the volume.
class Paint : public VolumeTool {
public:
    RECORD_ON(VolumeTool, Paint, _ToolBrushSizeVal, _MinToolBrushSizeVal, _MaxToolBrushSizeVal)

    ToolType ToolID() const override { return ToolType::Paint; }
    VolumeMark NewMark() const override;
    void PlaceTool(const Engine::Vector3& place, const VolumeMark& mark) override;
    void GiveUp(const std::string& name) override;
    void Reset() override;
    std::vector<std::string*> Names() override;
    float Thickness() const override;
    std::string SerializeToolData() const override;
    Engine::Result<> LoadTool(const Engine::JsonValue& saved) override;

    static constexpr float Thickest = 1; // of lines, in metres
    // Not in metres; `Thickness` turns it into them, so that 0.2 stands for 0.02 m.
    float BrushSize() const { return _ToolBrushSizeVal; }
    ValueSteps BrushSteps() const;
    void AdjustBrushSize(int steps);

private:
    struct Stroke {
        Engine::Handle<Engine::SceneObject> object;
        std::string name;
        Engine::Color color;
        // In the measure of the volume, with its enlargement already divided out.
        float width = 0;
        std::int32_t first = 0; // of the places of the mark; the others were taken away
        // The place that began a drawn line isn't among them.
        std::vector<Engine::Vector3> points = {};
    };

    Stroke& Begin(const VolumeMark& mark);
    void AddPoint(Stroke& stroke, const Engine::Vector3& point);
    /// The one that begins with this point.
    void ShowPiece(const Stroke& stroke, std::size_t begin);

    float _ToolBrushSizeVal = 0, _MinToolBrushSizeVal = 0, _MaxToolBrushSizeVal = 0;
    // Oldest first, which is also the order in which they give way at the limit.
    std::vector<Stroke> _strokes;
};

} // namespace Brantor::Tools
