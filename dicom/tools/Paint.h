#pragma once

#include "dicom/tools/VolumeTool.h"
#include "engine/SceneObject.h"
#include "ui/windows/AdjustToolSettingsLayout.h"

#include <array>
#include <vector>

namespace Brantor::Tools {

/// Draws lines into the volume.
class Paint : public VolumeTool {
public:
    RECORD_ON(VolumeTool, Paint, _ToolBrushSizeVal, _MinToolBrushSizeVal, _MaxToolBrushSizeVal)

    ToolType ToolID() const override { return ToolType::Paint; }
    void PlaceTool(const Engine::Vector3& position, Author author) override;
    void ReleaseTool(Author author) override { _drawn[std::size_t(author)] = nullptr; }
    void Reset() override;
    float Thickness() const override;
    std::string SerializeToolData() const override;
    Engine::Result<> LoadTool(const Engine::JsonValue& saved) override;

    float BrushSize() const { return _ToolBrushSizeVal; }
    ValueSteps BrushSteps() const;
    void AdjustBrushSize(int steps);

private:
    struct Stroke {
        Engine::Handle<Engine::SceneObject> object;
        Engine::Color color;
        float width = 0;
        std::vector<Engine::Vector3> points;
    };

    Stroke& Begin(const Engine::Color& color, float width);
    void AddPoint(Stroke& stroke, const Engine::Vector3& point);
    /// The one that begins with this point.
    void ShowPiece(const Stroke& stroke, std::size_t begin);

    float _ToolBrushSizeVal = 0, _MinToolBrushSizeVal = 0, _MaxToolBrushSizeVal = 0;
    std::vector<Stroke> _strokes;
    std::array<Engine::Handle<Engine::SceneObject>, 2> _drawn; // by each author
};

} // namespace Brantor::Tools
