#pragma once

#include "dicom/tools/PinBehaviour.h"
#include "dicom/tools/VolumeTool.h"
#include "engine/Template.h"

#include <string>
#include <vector>

namespace Brantor::Tools {

/// Marks places in the volume with pins that have a text.
class Pin : public VolumeTool {
public:
    RECORD_ON(VolumeTool, Pin, _ToolTemplate)

    ToolType ToolID() const override { return ToolType::Pin; }
    bool IsContinuous() const override { return false; }
    VolumeMark NewMark() const override;
    void PlaceTool(const Engine::Vector3& place, const VolumeMark& mark) override;
    void Reset() override;
    std::vector<std::string*> Names() override;
    float Thickness() const override { return 0.006f; }
    std::string SerializeToolData() const override;
    Engine::Result<> LoadTool(const Engine::JsonValue& saved) override;

    /// In the order in which they were placed.
    const std::vector<Engine::Handle<PinBehaviour>>& Pins() const { return _pins; }
    /// Null without one.
    Engine::Handle<PinBehaviour> Find(const std::string& name) const;
    Engine::Event<PinBehaviour&, const std::string&> OnTyped;

private:
    PinBehaviour& Add(const std::string& name, const Engine::Color& color);

    Engine::Template _ToolTemplate;
    std::vector<Engine::Handle<PinBehaviour>> _pins;
};

} // namespace Brantor::Tools
