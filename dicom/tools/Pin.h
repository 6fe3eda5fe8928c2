#pragma once

#include "dicom/tools/PinBehaviour.h"
#include "dicom/tools/VolumeTool.h"
#include "engine/Template.h"

#include <vector>

namespace Brantor::Tools {

/// Marks places in the volume with pins that have a text.
class Pin : public VolumeTool {
public:
    RECORD_ON(VolumeTool, Pin, _ToolTemplate)

    ToolType ToolID() const override { return ToolType::Pin; }
    bool IsContinuous() const override { return false; }
    void PlaceTool(const Engine::Vector3& position, Author author) override;
    void Reset() override;
    float Thickness() const override { return 0.006f; }
    std::string SerializeToolData() const override;
    Engine::Result<> LoadTool(const Engine::JsonValue& saved) override;

    /// Rooms count them in the order in which they were placed.
    const std::vector<Engine::Handle<PinBehaviour>>& Pins() const { return _pins; }
    void SetPinText(std::int32_t index, const std::string& text);
    Engine::Event<std::int32_t, const std::string&> OnTyped;

private:
    PinBehaviour& Add(const Engine::Color& color);

    Engine::Template _ToolTemplate;
    std::vector<Engine::Handle<PinBehaviour>> _pins;
};

} // namespace Brantor::Tools
