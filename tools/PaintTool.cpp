#include "tools/PaintTool.h"

#include "core/util/Gliding.h"
#include "engine/Log.h"
#include "engine/ui/Line.h"
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Engine;
using Brantor::Anatomy::ToolsIds;

namespace Brantor::Tools {

namespace {

constexpr float Depth = 900;             // where lines lie before the camera
constexpr float WidthOfBrush = 10;       // of a line there
constexpr std::size_t PiecePoints = 100; // only the last piece of a line is painted anew with each point

/// At rest, as the others have it when they see the line.
const Camera& View() {
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    Gliding::End(camera.Transform());
    return camera;
}

float ViewHeight() { return 2 * Depth * std::tan(glm::radians(View().FieldOfView()) / 2); }

Vector3 FarPoint(const ModelPointer& pointer) {
    const Vector3 forward = View().Transform().Rotation() * Vector3(0, 0, 1);
    const Ray ray = pointer.Ray();
    return ray.origin + ray.direction * (Depth / glm::dot(ray.direction, forward));
}

/// As a share of the square in the view's middle that is as high as the view.
Vector2 ShareOf(const Vector3& point) {
    const Vector3 seen = View().Transform().PointToLocal(point);
    return Vector2(seen) * (Depth / seen.z / ViewHeight()) + Vector2(0.5f);
}

} // namespace

void PaintTool::OnStarted() {
    if (const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance())
        tools->OnReset.Add(*this, [this] { // the others reset their own
            RemoveLines();
            LineHolder->Object().SetActive(true);
        });
    FollowRoom();
}

void PaintTool::PlaceTool(const ModelPointer& pointer) {
    if (!IsPaintActive())
        return;
    if (_strokes.size() >= Limits::Lines || CountPoints() >= Limits::LinePoints)
        return Limits::Tell();
    if (const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance())
        tools->SetToolInUse(ToolsIds::Paint);
    const LineData line = NewLine();
    CreateLine(line);
    const Color& color = line._LineColor;
    ShareAction(RoomActions::PaintLine, {color.r, color.g, color.b}, line._LineWidth);
    _isDrawing = true;
    MoveTool(pointer);
}

void PaintTool::ContinueTool(bool isHeld) { _isDrawing = _isDrawing && isHeld; }

void PaintTool::GiveUp() {
    _isDrawing = false;
    if (_strokes.empty())
        return;
    _strokes.back().object->Destroy();
    _strokes.pop_back();
    if (_strokes.empty())
        RemoveLines();
}

void PaintTool::MoveTool(const ModelPointer& pointer) {
    if (!_isDrawing)
        return;
    const Vector3 point = PointAt(pointer);
    const std::vector<Vector3>& before = _strokes.back().data._LinePoints;
    if ((!before.empty() && glm::distance(before.back(), point) < Nearest()) ||
        CountPoints() >= Limits::LinePoints)
        return;
    AddPoint(point);
    ShareAction(RoomActions::PaintPoint, point);
}

LineData PaintTool::NewLine() const {
    const GenericToolsManager& tools = *GenericToolsManager::s_Instance();
    return {tools.ToolColor(ToolsIds::Paint), tools.CurrentToolBrushSize, {}};
}

float PaintTool::Allowed(float brush) const {
    const ToolProfile& paint = GenericToolsManager::s_Instance()->ToolsStartSettings().Paint;
    return std::clamp(brush, paint.MinToolBrushSizeVal, paint.MaxToolBrushSizeVal);
}

Vector3 PaintTool::PointAt(const ModelPointer& pointer) const { return FarPoint(pointer); }

float PaintTool::Nearest() const { return ViewHeight() / 1000; }

Vector3 PaintTool::Origin() const { return View().Transform().Position(); }

void PaintTool::CreateLine(LineData data) {
    for (const Stroke& stroke : _strokes) {
        if (!stroke.object->IsSwitchedOn())
            stroke.object->Destroy(); // no way leads back to it any more
    }
    std::erase_if(_strokes, [](const Stroke& stroke) { return !stroke.object; });
    while (_strokes.size() >= Limits::Lines)
        RemoveFirst();
    SceneObject& object = CreateLineObject();
    Stroke& stroke = _strokes.emplace_back(std::move(data), Handle(object), Origin());
    for (std::size_t begin = 0; begin < stroke.data._LinePoints.size(); begin += PiecePoints)
        ShowPiece(stroke, begin);
}

void PaintTool::RemoveFirst() {
    _strokes.front().object->Destroy();
    _strokes.erase(_strokes.begin());
}

std::size_t PaintTool::CountPoints() const {
    std::size_t points = 0;
    for (const Stroke& stroke : _strokes)
        points += stroke.data._LinePoints.size();
    return points;
}

/// To the last line. For what others draw, the oldest ones make room.
void PaintTool::AddPoint(const Vector3& point) {
    while (CountPoints() >= Limits::LinePoints && _strokes.size() > 1)
        RemoveFirst();
    if (CountPoints() >= Limits::LinePoints)
        return;
    Stroke& stroke = _strokes.back();
    stroke.data._LinePoints.push_back(point);
    ShowPiece(stroke, (stroke.data._LinePoints.size() - 1) / PiecePoints * PiecePoints);
}

void PaintTool::ShowPiece(const Stroke& stroke, std::size_t begin) {
    const std::vector<Vector3>& points = stroke.data._LinePoints;
    const auto from = points.begin() + long(begin == 0 ? 0 : begin - 1);
    const auto to = points.begin() + long(std::min(begin + PiecePoints, points.size()));
    PaintPiece(stroke.object->Transform(), begin / PiecePoints, stroke.data, {from, to});
}

SceneObject& PaintTool::CreateLineObject() { return Scene().CreateRect("Line", LineHolder.Get()); }

void PaintTool::PaintPiece(Engine::Transform& pieces, std::size_t index, const LineData& look,
                           std::vector<Vector3> points) {
    if (pieces.Children().size() <= index)
        LineTemplate.Instantiate(Scene(), &pieces);
    Line& piece = *pieces.Children().back()->Object().Get<Line>();
    std::vector<Vector2> shares;
    for (const Vector3& point : points)
        shares.push_back(ShareOf(point));
    if (shares.size() == 1)
        shares.push_back(shares.front()); // a dot
    piece.SetColor(look._LineColor);
    piece.SetThickness(look._LineWidth * WidthOfBrush / ViewHeight() * piece.Area().Size().y);
    piece.SetPoints(std::move(shares));
}

void PaintTool::UndoPaint() {
    const auto last = std::find_if(_strokes.rbegin(), _strokes.rend(),
                                   [](const Stroke& stroke) { return stroke.object->IsSwitchedOn(); });
    if (last != _strokes.rend() && !_isDrawing)
        last->object->SetActive(false);
}

void PaintTool::RedoPaint() {
    const auto first =
        std::ranges::find_if(_strokes, [](const Stroke& stroke) { return !stroke.object->IsSwitchedOn(); });
    if (first != _strokes.end())
        first->object->SetActive(true);
}

void PaintTool::ClearPaint() {
    RemoveLines();
    ShareAction(RoomActions::PaintClear);
}

void PaintTool::RemoveLines() {
    _isDrawing = false;
    for (const Stroke& stroke : std::exchange(_strokes, {}))
        stroke.object->Destroy();
    if (const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance())
        tools->RemoveToolFromUse(ToolsIds::Paint);
}

void PaintTool::SetPaintActive(bool status) {
    LineHolder->Object().SetActive(status);
    for (const Stroke& stroke : _strokes) {
        if (status)
            stroke.object->SetActive(true);
    }
    ShareAction(RoomActions::PaintShown, status);
}

std::vector<LineData> PaintTool::GetLines() const {
    std::vector<LineData> lines;
    for (const Stroke& stroke : _strokes) {
        if (!stroke.object->IsSwitchedOn())
            continue;
        const Vector3 way = Origin() - stroke.origin;
        LineData& line = lines.emplace_back(stroke.data);
        for (Vector3& point : line._LinePoints)
            point += way;
    }
    return lines;
}

void PaintTool::CreateLinesFromScene(const std::vector<LineData>& lines) {
    const float widest = Allowed(std::numeric_limits<float>::max());
    for (LineData line : lines) {
        line._LineWidth = std::min(line._LineWidth, widest);
        CreateLine(std::move(line));
    }
    if (!lines.empty())
        GenericToolsManager::s_Instance()->SetToolInUse(ToolsIds::Paint);
}

void PaintTool::FollowLines(std::vector<LineData> lines) {
    RemoveLines();
    if (Limits::Shorten(lines))
        Log::Warning("The room sent more lines than can be shown");
    for (const LineData& line : lines)
        CreateLine({line._LineColor, Allowed(line._LineWidth), line._LinePoints});
}

void PaintTool::FollowRoom() {
    FollowAction(*this, RoomActions::PaintLine, [this](const Vector3& color, float brush) {
        PrepareForOthers();
        _isDrawing = false; // both would draw at the same line
        CreateLine({Color{color.x, color.y, color.z, 1}, Allowed(brush), {}});
    });
    FollowAction(*this, RoomActions::PaintPoint, [this](const Vector3& point) {
        if (!_strokes.empty())
            AddPoint(point);
    });
    FollowAction(*this, RoomActions::PaintClear, [this] { ClearPaint(); });
    FollowAction(*this, RoomActions::PaintShown, [](bool status) {
        if (const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance())
            tools->ShowTool(ToolsIds::Paint, status);
    });
}

} // namespace Brantor::Tools
