#pragma once

#include "dicom/tools/DistancePoint.h"
#include "engine/ui/Label.h"

#include <string>

namespace Brantor::Tools {

/// Two points in the volume with a line between them, and how far apart they are, in millimetres of what was
/// scanned.
class DistanceMeasurement : public Engine::Component {
public:
    RECORD(DistanceMeasurement, _StartPoint, _EndPoint, _DistanceText)

    Engine::Handle<DistancePoint> _StartPoint, _EndPoint;
    std::string Name; // for others in a room

    void Initialize(const Engine::Color& color);
    const Engine::Color& ObjectColor() const { return _color; }
    /// In the volume's own space, whose units are metres.
    void SetPoints(const Engine::Vector3& start, const Engine::Vector3& end);
    const std::string& DistanceText() const { return _DistanceText->Text(); }
    /// After the points have moved.
    void MeasureDistance();

protected:
    void OnCreated() override;
    void OnLateUpdate(float) override { MeasureDistance(); }

private:
    Engine::Handle<Engine::Label> _DistanceText;
    Engine::Handle<Engine::MeshRenderer> _LineRenderer;
    Engine::Color _color;
};

} // namespace Brantor::Tools
