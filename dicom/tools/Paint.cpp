/*
 * Draws lines as strokes, each with a scene object whose children are tubes for pieces of the
 * line. The name of a mark finds its stroke: the first call begins it, and later ones add points
 * and renew the last piece. The limits hold for all strokes together: a new line pushes out the
 * oldest, while points beyond the limit are left out. Loading checks everything first, then fills
 * the strokes and builds their pieces in order.
 */
#include "dicom/tools/Paint.h"

#include "dicom/tools/Limits.h"
#include "engine/Scene.h"
#include "tools/marks/TubeMesh.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace Engine;

namespace Brantor::Tools {

namespace {

constexpr float WidthOfBrush = 0.1f;     // of a line, in metres
constexpr std::size_t PiecePoints = 100; // only the last piece is made anew with each point

struct PaintInfo {
    Color _PaintColor;
    float _BrushSize = 0;
    std::vector<Vector3> _PaintPoints;
    RECORD(PaintInfo, _PaintColor, _BrushSize, _PaintPoints)
};
struct PaintData : ToolInstanceData {
    std::optional<std::vector<PaintInfo>> _Paintings;
    std::optional<Color> _SelectedColor;
    RECORD_ON(ToolInstanceData, PaintData, _Paintings, _SelectedColor)
};

} // namespace

float Paint::Thickness() const { return _ToolBrushSizeVal * WidthOfBrush; }

ValueSteps Paint::BrushSteps() const {
    return {_MinToolBrushSizeVal, _MaxToolBrushSizeVal, UIData()._PaintToolsStep};
}

void Paint::AdjustBrushSize(int steps) {
    // Counts in whole steps and clamps them to the range from 0 to `count`, so the brush doesn't
    // go past either end.
    const ValueSteps all = BrushSteps();
    _ToolBrushSizeVal = all.At(std::clamp(all.StepOf(_ToolBrushSizeVal) + steps, 0, all.count));
}

VolumeMark Paint::NewMark() const {
    VolumeMark mark = VolumeTool::NewMark();
    // The width in the world becomes one in the volume: 0.02 m at an enlargement of 4 is 0.005, so
    // the line comes out as thick as the brush.
    mark.width = Thickness() / Enlargement();
    return mark;
}

/// The first place only begins the line.
void Paint::PlaceTool(const Vector3& place, const VolumeMark& mark) {
    const auto stroke = std::ranges::find(_strokes, mark.name, &Stroke::name);
    // `places` less `first` tells how many points the stroke should have by now, so a mark that
    // comes twice adds one point. Begun at 5, a 6 gives 1 > 0 and adds; another 6 gives 1 > 1 and
    // doesn't. The numbers are signed because `places` may be lower than `first`.
    if (stroke == _strokes.end())
        Begin(mark);
    else if (std::int64_t(mark.places) - stroke->first > std::int64_t(stroke->points.size()))
        AddPoint(*stroke, place);
}

// The reference holds until `_strokes` changes again, so it has to be used before the next stroke
// begins.
Paint::Stroke& Paint::Begin(const VolumeMark& mark) {
    if (_strokes.size() >= VolumeLimits::Lines) {
        _strokes.front().object->Destroy();
        _strokes.erase(_strokes.begin());
    }
    return _strokes.emplace_back(Scene().Create("Stroke", &Transform()), mark.name, mark.color, mark.width,
                                 mark.places);
}

void Paint::AddPoint(Stroke& stroke, const Vector3& point) {
    std::size_t points = 0;
    for (const Stroke& other : _strokes)
        points += other.points.size();
    if (points >= VolumeLimits::LinePoints || !IsNear(ToShare(point)))
        return;
    stroke.points.push_back(point);
    // Rounds down to where the last piece begins: with 100 points that is 0, with 101 it is 100.
    ShowPiece(stroke, (stroke.points.size() - 1) / PiecePoints * PiecePoints);
}

// Pieces have to be shown from the first one on: a new one is appended, and one that exists is
// taken to be the last child.
void Paint::ShowPiece(const Stroke& stroke, std::size_t begin) {
    // Starts with the last point of the piece before, or there would be a gap between them: the
    // piece at 100 takes the points 99 to 199.
    const auto from = stroke.points.begin() + long(begin == 0 ? 0 : begin - 1);
    const auto to = stroke.points.begin() + long(std::min(begin + PiecePoints, stroke.points.size()));
    MeshRef line = MakeTube(std::vector(from, to), stroke.width / 2);
    Engine::Transform& pieces = stroke.object->Transform();
    if (pieces.Children().size() <= begin / PiecePoints)
        AddShape(pieces, "Piece", std::move(line), stroke.color);
    else
        pieces.Children().back()->Object().Get<MeshRenderer>()->SetMesh(std::move(line));
}

std::vector<std::string*> Paint::Names() {
    // These lead into the elements of `_strokes`, so they hold until a stroke is added or removed.
    std::vector<std::string*> names;
    for (Stroke& stroke : _strokes)
        names.push_back(&stroke.name);
    return names;
}

void Paint::GiveUp(const std::string& name) {
    const auto stroke = std::ranges::find(_strokes, name, &Stroke::name);
    if (stroke == _strokes.end())
        return;
    stroke->object->Destroy();
    _strokes.erase(stroke);
}

void Paint::Reset() {
    // The list is emptied first, so nothing that runs while the objects go can find their strokes.
    for (const Stroke& stroke : std::exchange(_strokes, {}))
        stroke.object->Destroy();
}

std::string Paint::SerializeToolData() const {
    PaintData data{{"Paint", IsVisible()}, std::vector<PaintInfo>(), _ToolColorVal};
    for (const Stroke& stroke : _strokes) {
        PaintInfo& info = data._Paintings->emplace_back(stroke.color, stroke.width);
        for (const Vector3& point : stroke.points)
            info._PaintPoints.push_back(ToShare(point));
    }
    return ToJson(data, {.base = BaseMembers::Last});
}

Result<> Paint::LoadTool(const JsonValue& saved) {
    PaintData data;
    Json::Read(saved, data);
    const auto isSound = [](const PaintInfo& info) {
        // A width that is not a number fails these comparisons, too, and is turned down.
        return info._BrushSize > 0 && info._BrushSize < Thickest &&
               std::ranges::all_of(info._PaintPoints, IsNear);
    };
    std::size_t points = 0;
    for (const PaintInfo& info : data._Paintings.value_or(std::vector<PaintInfo>()))
        points += info._PaintPoints.size();
    if (!data._Paintings || data._Paintings->size() > VolumeLimits::Lines ||
        points > VolumeLimits::LinePoints || !std::ranges::all_of(*data._Paintings, isSound))
        return Error("The lines are damaged.");
    // Not before the checks, so that damaged data leaves the present lines alone.
    Reset();
    for (const PaintInfo& info : *data._Paintings) {
        Stroke& stroke = Begin(
            {.name = std::to_string(_strokes.size()), .color = info._PaintColor, .width = info._BrushSize});
        // Goes past `AddPoint`, which would renew the last piece with each point: 250 points take
        // three meshes this way instead of 250. The limit on points has been checked above.
        for (const Vector3& share : info._PaintPoints)
            stroke.points.push_back(FromShare(share));
        for (std::size_t begin = 0; begin < stroke.points.size(); begin += PiecePoints)
            ShowPiece(stroke, begin);
    }
    SetVisible(data._ToolIsVisible);
    return {};
}

} // namespace Brantor::Tools
