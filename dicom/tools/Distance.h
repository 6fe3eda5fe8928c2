#pragma once

#include "dicom/tools/DistanceMeasurement.h"
#include "dicom/tools/VolumeTool.h"
#include "engine/Template.h"

#include <array>
#include <vector>

namespace Brantor::Tools {

/// Measures from where a hand closes to where it opens.
class Distance : public VolumeTool {
public:
    RECORD_ON(VolumeTool, Distance, _ToolTemplate)
    using Pair = Engine::Handle<DistanceMeasurement>;

    ToolType ToolID() const override { return ToolType::Distance; }
    void PlaceTool(const Engine::Vector3& position, Author author) override;
    void ReleaseTool(Author author) override { _drawn[std::size_t(author)] = nullptr; }
    void Reset() override;
    float Thickness() const override { return 0.008f; }
    std::string SerializeToolData() const override;
    Engine::Result<> LoadTool(const Engine::JsonValue& saved) override;

    /// Rooms count them in the order in which they were drawn.
    const std::vector<Pair>& Pairs() const { return _pairs; }
    /// The user has taken an end elsewhere.
    Engine::Event<std::int32_t, const DistancePoint&> OnPointMoved;
    /// Somebody else has; the position is in the world.
    void MovePoint(std::int32_t pair, bool isStart, const Engine::Vector3& position);

private:
    DistanceMeasurement& Add(const Engine::Color& color);

    Engine::Template _ToolTemplate;
    std::vector<Pair> _pairs;
    std::array<Pair, 2> _drawn; // by each author
};

} // namespace Brantor::Tools
