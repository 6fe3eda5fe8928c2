#pragma once

#include "dicom/tools/DistanceMeasurement.h"
#include "dicom/tools/VolumeTool.h"
#include "engine/Template.h"

#include <string>
#include <vector>

namespace Brantor::Tools {

/// Measures from where a hand closes to where it opens.
class Distance : public VolumeTool {
public:
    RECORD_ON(VolumeTool, Distance, _ToolTemplate)
    using Pair = Engine::Handle<DistanceMeasurement>;

    ToolType ToolID() const override { return ToolType::Distance; }
    void PlaceTool(const Engine::Vector3& place, const VolumeMark& mark) override;
    void GiveUp(const std::string& name) override;
    void Reset() override;
    std::vector<std::string*> Names() override;
    float Thickness() const override { return 0.008f; }
    std::string SerializeToolData() const override;
    Engine::Result<> LoadTool(const Engine::JsonValue& saved) override;

    /// In the order in which they were drawn.
    const std::vector<Pair>& Pairs() const { return _pairs; }
    /// Null without one.
    Pair Find(const std::string& name) const;
    /// The user has taken an end elsewhere.
    Engine::Event<DistanceMeasurement&, const DistancePoint&> OnPointMoved;
    /// Somebody else has.
    void MovePoint(DistanceMeasurement& pair, bool isStart, const Engine::Vector3& place);

private:
    DistanceMeasurement& Add(const std::string& name, const Engine::Color& color);

    Engine::Template _ToolTemplate;
    std::vector<Pair> _pairs;
};

} // namespace Brantor::Tools
