/*
 * Keeps the measurements that hands draw in the volume and turns them into JSON and back. A mark,
 * known by its name, begins a pair with both ends at one place, and later places of that mark
 * carry the end along. An end that the user lets go is reported through `OnPointMoved`; one moved
 * by `MovePoint` isn't, so it can't be taken for the user's own move. Loading checks all that was
 * saved before it gives up what is there.
 */
#include "dicom/tools/Distance.h"

#include "dicom/DICOMInfoHolder.h"
#include "dicom/tools/Limits.h"
#include "engine/Scene.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace Engine;

namespace Brantor::Tools {

namespace {

struct DistanceInfo {
    Vector3 _DistanceStartPoint{0}, _DistanceEndPoint{0}, _PairPosition{0};
    Quaternion _PairRotation{1, 0, 0, 0};
    Vector3 _PairScale{1};
    Color _ObjectColor;
    RECORD(DistanceInfo, _DistanceStartPoint, _DistanceEndPoint, _PairPosition, _PairRotation, _PairScale,
           _ObjectColor)

    Vector3 Place(const Vector3& point) const {
        // Scales, then turns, then shifts: with a scale of 2, no turn and a position of (1, 0, 0),
        // the point (0.1, 0, 0) lands at (1.2, 0, 0). Saving leaves these three at their defaults,
        // with which a point stays as it is.
        return _PairPosition + glm::normalize(_PairRotation) * (_PairScale * point);
    }
};
struct DistanceData : ToolInstanceData {
    std::optional<std::vector<DistanceInfo>> _DistancePairs;
    Vector3 _DistanceScale{1};
    float _DistanceScaleModifier = 0;
    RECORD_ON(ToolInstanceData, DistanceData, _DistancePairs, _DistanceScale, _DistanceScaleModifier)
};

} // namespace

Distance::Pair Distance::Find(const std::string& name) const {
    const auto found = std::ranges::find(_pairs, name, [](const Pair& pair) { return pair->Name; });
    return found == _pairs.end() ? nullptr : *found;
}

void Distance::PlaceTool(const Vector3& place, const VolumeMark& mark) {
    if (!IsNear(ToShare(place)))
        return;
    // At the limit a new name is ignored, while marks that already have a pair can still move
    // their end.
    if (const Pair pair = Find(mark.name))
        pair->SetPoints(mark.places == 0 ? place : pair->_StartPoint->Transform().LocalPosition(), place);
    else if (_pairs.size() < VolumeLimits::Distances)
        Add(mark.name, mark.color).SetPoints(place, place);
}

DistanceMeasurement& Distance::Add(const std::string& name, const Color& color) {
    DistanceMeasurement& pair = *_ToolTemplate.Instantiate<DistanceMeasurement>(Scene(), &Transform());
    pair.Initialize(color);
    pair.Name = name;
    for (const Handle<DistancePoint>& point : {pair._StartPoint, pair._EndPoint})
        point->OnLetGo.Add(*this, [this, pair = Handle(&pair), point] {
            // Measured first, so that whoever hears of the move finds the text up to date.
            pair->MeasureDistance();
            OnPointMoved(*pair, *point);
        });
    _pairs.push_back(pair);
    return pair;
}

void Distance::MovePoint(DistanceMeasurement& pair, bool isStart, const Vector3& place) {
    if (!IsNear(ToShare(place)))
        return;
    (isStart ? pair._StartPoint : pair._EndPoint)->Transform().SetLocalPosition(place);
    pair.MeasureDistance();
}

std::vector<std::string*> Distance::Names() {
    std::vector<std::string*> names;
    for (const Pair& pair : _pairs)
        names.push_back(&pair->Name);
    return names;
}

void Distance::GiveUp(const std::string& name) {
    if (const Pair pair = Find(name)) {
        // `pair` is a handle of its own, so it still leads to the object once the list has dropped
        // its entry.
        std::erase(_pairs, pair);
        pair->Object().Destroy();
    }
}

void Distance::Reset() {
    for (const Pair& pair : std::exchange(_pairs, {}))
        pair->Object().Destroy();
}

std::string Distance::SerializeToolData() const {
    // `LoadTool` takes a missing list for damage, so an empty one is put in even without
    // measurements.
    DistanceData data{{"Distance", IsVisible()}, std::vector<DistanceInfo>()};
    data._DistanceScaleModifier = DICOMInfoHolder::instance()->_CurrentDistanceModifier;
    for (const Pair& pair : _pairs) {
        const Engine::Transform &start = pair->_StartPoint->Transform(), &end = pair->_EndPoint->Transform();
        DistanceInfo& info = data._DistancePairs->emplace_back();
        info._DistanceStartPoint = ToShare(start.LocalPosition());
        info._DistanceEndPoint = ToShare(end.LocalPosition());
        info._ObjectColor = pair->ObjectColor();
        data._DistanceScale = ToShare(start.LocalScale());
    }
    return ToJson(data, {.base = BaseMembers::Last});
}

Result<> Distance::LoadTool(const JsonValue& saved) {
    DistanceData data;
    Json::Read(saved, data);
    const auto isSound = [](const DistanceInfo& info) {
        // The length comes first because `Place` normalizes the rotation, which can't be done with
        // a quaternion of zeros.
        return glm::length(info._PairRotation) > 0.5f && IsNear(info.Place(info._DistanceStartPoint)) &&
               IsNear(info.Place(info._DistanceEndPoint));
    };
    if (!data._DistancePairs || data._DistancePairs->size() > VolumeLimits::Distances ||
        !std::ranges::all_of(*data._DistancePairs, isSound))
        return Error("The measurements are damaged.");
    Reset();
    // The list is empty by now, so the names become "0", "1" and so on.
    for (const DistanceInfo& info : *data._DistancePairs)
        Add(std::to_string(_pairs.size()), info._ObjectColor)
            .SetPoints(FromShare(info.Place(info._DistanceStartPoint)),
                       FromShare(info.Place(info._DistanceEndPoint)));
    SetVisible(data._ToolIsVisible);
    return {};
}

} // namespace Brantor::Tools
