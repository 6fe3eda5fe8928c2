/*
 * Draws lines with the pointer, keeps them as strokes and has the others in a room see the same. A
 * press makes a named stroke, moves add points to it, and each step is painted at once and then
 * shared; what couldn't be shared is marked and sent whole by a later update. Actions from the
 * room go through the same methods for making, extending and removing strokes. Undone or cleared
 * lines stay in the list, hidden, until they are forgotten or their room is needed. Many methods
 * erase from that list, so a pointer into it must be looked up again afterwards.
 */
#include "tools/PaintTool.h"

#include "core/util/Gliding.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/ui/Line.h"
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/LineOnModel.h"
#include "tools/TraceActions.h"
#include "ui/windows/FreeView.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <cmath>
#include <iterator>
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

// In world units at that depth: a field of view of 60 degrees gives 2 * 900 * tan(30°), about
// 1039.
float ViewHeight() { return 2 * Depth * std::tan(glm::radians(View().FieldOfView()) / 2); }

Vector3 FarPoint(const ModelPointer& pointer) {
    const Vector3 forward = View().Transform().Rotation() * Vector3(0, 0, 1);
    const Ray ray = pointer.Ray();
    // Dividing by the cosine puts the points on a plane and not on a sphere: a ray 60 degrees off
    // the view's direction has to go 1800 far to be 900 deep.
    return ray.origin + ray.direction * (Depth / glm::dot(ray.direction, forward));
}

/// As a share of the square in the view's middle that is as high as the view.
Vector2 ShareOf(const Vector3& point) {
    const Vector3 seen = View().Transform().PointToLocal(point);
    // With a view 1000 high, a point at (250, 0, 900) before the camera comes to 250 / 1000 + 0.5,
    // so its share is (0.75, 0.5).
    return Vector2(seen) * (Depth / seen.z / ViewHeight()) + Vector2(0.5f);
}

Vector3 Through(const Matrix4& way, const Vector3& point) { return Vector3(way * Vector4(point, 1)); }

LineData Through(const Matrix4& way, LineData line) {
    for (Vector3& point : line._LinePoints)
        point = Through(way, point);
    // The length of the first column is the scale along x, so the width grows and shrinks together
    // with the points.
    line._LineWidth *= glm::length(Vector3(way[0]));
    return line;
}

void Add(std::optional<Rect>& area, const std::optional<Rect>& other) {
    area = area && other ? BoundsOf({*area, *other}) : other ? other : area;
}

/// They meet in one point.
void Join(LineData& line, const LineData& rest) {
    // The first point of the rest is left out, as it repeats the last one here. Five points halved
    // by LineData::Halves make three and three, and joined again they are five.
    if (!rest._LinePoints.empty())
        line._LinePoints.insert(line._LinePoints.end(), rest._LinePoints.begin() + 1, rest._LinePoints.end());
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

void PaintTool::OnDestroyed() {
    // The area lives in the subject, which would otherwise go on reporting lines that are no
    // longer there.
    if (_drawnByOthers)
        Subject::Current()->drawn.reset();
}

void PaintTool::PlaceTool(const ModelPointer& pointer) {
    // Asked before anything is made, so a refused press leaves no empty line behind.
    if (!HasRoom(1))
        return Limits::Tell();
    if (!IsPaintActive())
        GenericToolsManager::s_Instance()->ShowTool(ToolsIds::Paint, true);
    const LineData line = NewLine();
    const Color& color = line._LineColor;
    _drawn = TraceNames::New(ToolsIds::Paint);
    // A new line ends the way forward: what this user has undone can't be brought back after it.
    ForgetUndone(_drawn);
    CreateLine(_drawn, line);
    // CreateLine has put the new stroke at the end. If the room can't be told now, OnUpdate sends
    // the line as a whole.
    _strokes.back().isUntold =
        !ShareAction(RoomActions::PaintLine, {color.r, color.g, color.b}, line._LineWidth, _drawn);
    // Sets the first point, so that a press without any movement still leaves a dot.
    MoveTool(pointer);
}

void PaintTool::ContinueTool(bool isHeld) {
    // Only the name is let go. The stroke stays, and later moves no longer find a line to extend.
    if (!isHeld)
        _drawn.clear();
}

void PaintTool::GiveUp() { Remove(std::exchange(_drawn, "")); }

void PaintTool::MoveTool(const ModelPointer& pointer) {
    // HasRoom may erase strokes, so the line is looked up after it and not before.
    const Stroke* line = HasRoom(0) ? Find(_drawn) : nullptr;
    if (!line)
        return;
    const Vector3 point = PointAt(pointer);
    const std::vector<Vector3>& before = line->data._LinePoints;
    // Stored points are in the space of the line's object and have to be brought into the world
    // before they are compared. Tiny movements add nothing.
    if (!before.empty() && glm::distance(Through(PlaceOf(*line->object), before.back()), point) < Nearest())
        return;
    // Taken before AddPoint, which changes this list and may shift the strokes. Receivers use the
    // number to pass over points they already have.
    const int index = int(before.size());
    AddPoint(_drawn, point);
    if (!ShareAction(RoomActions::PaintPoint, point, _drawn, index))
        Find(_drawn)->isUntold = true;
}

/// What couldn't be told at its time, or what somebody else has taken away in the middle of it. Who has no
/// rights draws for himself.
void PaintTool::OnUpdate(float) {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    std::optional<Rect> drawn; // on what is shown now
    for (Stroke& stroke : _strokes) {
        // Counts what others have drawn, for a user without rights, and only lines made for the
        // choice that is shown now.
        if (stroke.IsThere() && IsPaintActive() && stroke.choice == Subject::Current()->choice &&
            !network->IsEntitled() && !TraceNames::IsOwn(stroke.name))
            Add(drawn, stroke.area);
        // Without rights the mark is dropped and nothing is sent. If sending fails, the mark stays
        // and the next update tries again. Hidden lines wait until they are back.
        if (stroke.isUntold && stroke.IsThere() &&
            (!network->IsEntitled() ||
             ShareAction(TraceActions::WholeLine, stroke.name, std::vector{Present(stroke)})))
            stroke.isUntold = false;
    }
    // The subject is written to only when the area has changed.
    if (std::exchange(_drawnByOthers, drawn) != drawn)
        Subject::Current()->drawn = drawn;
}

LineData PaintTool::NewLine() const {
    const GenericToolsManager& tools = *GenericToolsManager::s_Instance();
    return {tools.ToolColor(ToolsIds::Paint), tools.CurrentToolBrushSize, {}};
}

float PaintTool::Allowed(float brush) const {
    const ToolProfile& paint = GenericToolsManager::s_Instance()->ToolsStartSettings().Paint;
    // Widths from the room pass through here too, so a message can't bring a line thinner or wider
    // than the tool allows.
    return std::clamp(brush, paint.MinToolBrushSizeVal, paint.MaxToolBrushSizeVal);
}

Vector3 PaintTool::PointAt(const ModelPointer& pointer) const { return FarPoint(pointer); }

float PaintTool::Nearest() const { return ViewHeight() / 1000; }

Vector3 PaintTool::Origin() const { return View().Transform().Position(); }

PaintTool::Stroke* PaintTool::Find(const std::string& name) {
    const auto found = std::ranges::find(_strokes, name, &Stroke::name);
    // Lines from a scene or the room may have no name yet, so an empty name must not match the
    // first of them. The pointer holds only until the list changes.
    return name.empty() || found == _strokes.end() ? nullptr : &*found;
}

/// No way leads back to them any more, once their maker has begun this line.
void PaintTool::ForgetUndone(const std::string& name) {
    const auto isForgotten = [&name](const Step& step) {
        // The named line itself is spared, because the same name can arrive again for a line that
        // is already known.
        return step.isUndone && step.name != name && TraceNames::HaveSameMaker(step.name, name);
    };
    ForgetIf(isForgotten);
    // These lines are visible again because their removal was undone. They stay, but lose that
    // step, so it can't be repeated.
    for (Stroke& stroke : _strokes) {
        if (isForgotten(stroke.removal))
            stroke.removal = {};
    }
}

void PaintTool::ForgetIf(const std::function<bool(const Stroke&)>& isMeant) {
    std::erase_if(_strokes, [&](const Stroke& stroke) {
        const bool isForgotten = isMeant(stroke);
        if (isForgotten)
            stroke.object->Destroy();
        return isForgotten;
    });
}

void PaintTool::CreateLine(const std::string& name, LineData data) {
    // Leaves at least one free place before the new line is added, at the cost of older ones.
    while (_strokes.size() >= Limits::Lines)
        RemoveFirst();
    SceneObject& object = CreateLineObject();
    const Step made{name, false, _steps.Next()};
    // Callers give points in the world; the stroke keeps them in the space of its object.
    data = Through(glm::inverse(PlaceOf(object)), std::move(data));
    ShowAll(_strokes.emplace_back(Trace{made, {}}, std::move(data), Handle(object), Origin(),
                                  Subject::Current()->choice));
    TellInUse();
}

void PaintTool::Remove(const std::string& name) {
    const Stroke* stroke = Find(name);
    if (!stroke)
        return;
    stroke->object->Destroy();
    _strokes.erase(_strokes.begin() + (stroke - _strokes.data()));
    TellInUse();
}

void PaintTool::RemoveFirst() {
    // A line that is hidden goes first, and the oldest visible one only if there is none. The list
    // must not be empty here.
    const auto gone = std::ranges::find(_strokes, false, &Stroke::IsThere);
    const auto first = gone == _strokes.end() ? _strokes.begin() : gone;
    first->object->Destroy();
    _strokes.erase(first);
}

bool PaintTool::HasRoom(std::size_t newLines) {
    const auto isFull = [&] {
        return _strokes.size() + newLines > Limits::Lines || CountPoints() >= Limits::LinePoints;
    };
    // For the user's own drawing only hidden lines are given up. With 2000 lines, one of them
    // undone, that one goes and a new line fits; with 2000 visible ones the answer is no.
    while (isFull() && !std::ranges::all_of(_strokes, &Stroke::IsThere))
        RemoveFirst();
    return !isFull();
}

std::size_t PaintTool::CountPoints() const {
    std::size_t points = 0;
    // Hidden lines count as well, since they still take up memory and may come back.
    for (const Stroke& stroke : _strokes)
        points += stroke.data._LinePoints.size();
    return points;
}

/// For what others draw, the oldest ones make room.
void PaintTool::AddPoint(const std::string& name, const Vector3& point) {
    // One line is left standing, even if it alone has reached the limit; then the point is dropped
    // below.
    while (CountPoints() >= Limits::LinePoints && _strokes.size() > 1)
        RemoveFirst();
    // Looked up only now, as the line may have been among those that made room.
    Stroke* stroke = Find(name);
    if (!stroke || CountPoints() >= Limits::LinePoints)
        return;
    stroke->data._LinePoints.push_back(Through(glm::inverse(PlaceOf(*stroke->object)), point));
    // Finds where the last piece begins: the 100th point still gives 99 / 100 * 100 = 0, the 101st
    // opens a new piece at 100.
    ShowPiece(*stroke, (stroke->data._LinePoints.size() - 1) / PiecePoints * PiecePoints);
}

void PaintTool::ShowAll(Stroke& stroke) {
    for (std::size_t begin = 0; begin < stroke.data._LinePoints.size(); begin += PiecePoints)
        ShowPiece(stroke, begin);
}

void PaintTool::ShowPiece(Stroke& stroke, std::size_t begin) {
    const std::vector<Vector3>& points = stroke.data._LinePoints;
    // Starts one point early, so that there is no gap to the piece before: with 150 points the
    // second piece runs from index 99 to 149.
    const auto from = points.begin() + long(begin == 0 ? 0 : begin - 1);
    const auto to = points.begin() + long(std::min(begin + PiecePoints, points.size()));
    Add(stroke.area, PaintPiece(stroke.object->Transform(), begin / PiecePoints, stroke.data, {from, to}));
}

SceneObject& PaintTool::CreateLineObject() { return Scene().CreateRect("Line", LineHolder.Get()); }

std::optional<Rect> PaintTool::PaintPiece(Engine::Transform& pieces, std::size_t index, const LineData& look,
                                          std::vector<Vector3> points) {
    constexpr float Furthest = 3; // as wide screens reach: others may tell anything
    // Pieces have to be painted in order, because below it is always the last child that gets the
    // points. A whole line can therefore be painted only on an object without pieces.
    if (pieces.Children().size() <= index)
        LineTemplate.Instantiate(Scene(), &pieces);
    Line& piece = *pieces.Children().back()->Object().Get<Line>();
    std::vector<Vector2> shares;
    Vector2 low(Furthest), high(-Furthest);
    for (const Vector3& point : points) {
        // Areas run from -1 to 1 over the square, so a share of 0.75 becomes 0.5. The limits start
        // the wrong way round, so that the first point sets both.
        shares.push_back(ShareOf(point));
        const Vector2 place = glm::clamp(2.0f * shares.back() - 1.0f, -Furthest, Furthest);
        low = glm::min(low, place);
        high = glm::max(high, place);
    }
    if (shares.size() == 1)
        shares.push_back(shares.front()); // a dot
    // Of the view's height. Areas count halves of that, so the line reaches as far to each side.
    const float thickness = look._LineWidth * WidthOfBrush / ViewHeight();
    piece.SetColor(look._LineColor);
    // A share of the height, turned into the units of the piece's own area.
    piece.SetThickness(thickness * piece.Area().Size().y);
    piece.SetPoints(std::move(shares));
    low -= thickness;
    high += thickness;
    return Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

std::string PaintTool::Switch(bool isBack, const TraceNames::Choice& isMeant) {
    std::string name = _steps.Switch(TraceSteps::Of(_strokes), isBack, isMeant);
    ShowWhatIsThere();
    return name;
}

void PaintTool::ShowWhatIsThere() {
    // Lines that are undone keep their object and are only switched off, so bringing them back
    // needs no new painting.
    for (const Stroke& stroke : _strokes)
        stroke.object->SetActive(stroke.IsThere());
    TellInUse();
}

void PaintTool::TellInUse() const {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    if (tools && HasLines())
        tools->SetToolInUse(ToolsIds::Paint);
    else if (tools)
        tools->RemoveToolFromUse(ToolsIds::Paint);
}

void PaintTool::ClearContent(ToolsIds) {
    // The names are settled before anything changes, and the others get the same text, so that the
    // same lines go everywhere.
    const std::string names = TraceSteps::NamesToRemove(TraceSteps::Of(_strokes), ToolsIds::Paint);
    _drawn.clear();
    TakeAway(names);
    ShareAction(RoomActions::PaintClear, names);
}

void PaintTool::TakeAway(const std::string& names) {
    // The first name is enough here, since it only serves to tell whose undone steps are to be
    // forgotten.
    ForgetUndone(std::string(SplitOnce(names, ' ').first));
    _steps.Remove(TraceSteps::Of(_strokes), ToolsIds::Paint, names);
    ShowWhatIsThere();
}

void PaintTool::ClearPaint() {
    RemoveLines();
    // Without names the others forget the lines altogether, and there is no way back as there is
    // after ClearContent.
    ShareAction(RoomActions::PaintClear, {});
}

void PaintTool::RemoveLines() {
    // When the order comes from the room, the line that this user is just drawing survives it.
    const std::string inHand = NetworkManager::SentFromNet() ? _drawn : "";
    ForgetIf([&](const Stroke& stroke) { return inHand.empty() || stroke.name != inHand; });
    // Only the line in hand can be left here. The others have removed it, so it has to be told
    // once more as a whole.
    for (Stroke& stroke : _strokes)
        stroke.isUntold = true;
    if (_strokes.empty())
        _drawn.clear();
    TellInUse();
}

void PaintTool::SetPaintActive(bool status) {
    // The holder is switched and not the lines, so undone ones stay hidden when the rest is shown
    // again.
    LineHolder->Object().SetActive(status);
    ShareAction(RoomActions::PaintShown, status);
}

LineData PaintTool::Present(const Stroke& stroke) const {
    // Moves the line along with the origin: if that was at x = 0 when the line was made and is at
    // x = 5 now, each point goes 5 further along x.
    const Vector3 way = Origin() - stroke.origin;
    LineData line = Through(PlaceOf(*stroke.object), stroke.data);
    for (Vector3& point : line._LinePoints)
        point += way;
    return line;
}

std::vector<LineData> PaintTool::GetLines() const {
    std::vector<LineData> lines;
    for (const Stroke& stroke : _strokes) {
        if (stroke.IsThere())
            lines.push_back(Present(stroke));
    }
    return lines;
}

// Goes through the strokes in the same order as GetLines, because CreateLinesFromScene matches
// lines and views by their position.
std::vector<std::string> PaintTool::GetLineViews() const {
    std::vector<std::string> views;
    for (const Stroke& stroke : _strokes) {
        const Handle<LineOnModel> line = stroke.object->Get<LineOnModel>();
        if (line && stroke.IsThere())
            views.push_back(line->View());
    }
    return views;
}

std::vector<std::pair<int, NetValues>> PaintTool::BesideScene() const {
    std::vector<std::pair<int, NetValues>> steps;
    std::vector<TraceNames::Counted> names;
    for (const Stroke& stroke : _strokes) {
        // Visible lines are in GetLines already, so name and number of points are enough. Hidden
        // ones are missing there and are sent whole.
        if (stroke.IsThere())
            names.push_back({stroke.name, stroke.data._LinePoints.size()});
        else
            steps.emplace_back(TraceActions::WholeLine.Key(),
                               TraceActions::WholeLine.Named(stroke.name, {Present(stroke)}));
    }
    std::string views;
    // Each view is preceded by its separator, as in ";Model;Action 7", which is why SetViews
    // starts at the second entry.
    for (const std::string& view : GetLineViews())
        views += ";" + view;
    if (!names.empty())
        steps.emplace_back(
            TraceActions::LineNames.Key(),
            TraceActions::LineNames.Named(TraceNames::ToText(names),
                                          views.empty() ? std::nullopt : std::optional(std::move(views))));
    // The steps come last, when the lines they speak of have arrived and have their names.
    std::ranges::move(TraceSteps::BesideScene(TraceSteps::Of(_strokes), ToolsIds::Paint),
                      std::back_inserter(steps));
    return steps;
}

void PaintTool::CreateLinesFromScene(const std::vector<LineData>& lines,
                                     const std::vector<std::string>& views) {
    const float widest = Allowed(std::numeric_limits<float>::max());
    for (std::size_t i = 0; i < lines.size(); ++i) {
        LineData line = lines[i];
        line._LineWidth = std::min(line._LineWidth, widest);
        // A scene from the room leaves the lines nameless until SetNames gives them the names they
        // have there. One opened here gets new names.
        CreateLine(NetworkManager::SentFromNet() ? "" : TraceNames::New(ToolsIds::Paint), std::move(line));
        const Handle<LineOnModel> made = _strokes.back().object->Get<LineOnModel>();
        if (made && i < views.size())
            made->SetView(views[i]);
    }
}

void PaintTool::Keep(const TraceNames::Stays& stays) {
    ForgetIf([&](const Stroke& stroke) {
        // The line in hand is kept whatever the caller says, or the user's next movement would
        // find nothing to extend.
        const bool isInHand = !_drawn.empty() && stroke.name == _drawn;
        return !isInHand && !stays({stroke.name, stroke.data._LinePoints.size()}, !stroke.IsThere());
    });
    TellInUse();
}

void PaintTool::TellAgain(const std::function<bool(const TraceNames::Counted&)>& areLost) {
    // Adds marks and takes none away, so lines that were already waiting to be sent go on waiting.
    for (Stroke& stroke : _strokes)
        stroke.isUntold |= areLost({stroke.name, stroke.data._LinePoints.size()});
}

void PaintTool::FollowLines(std::vector<LineData> lines) {
    RemoveLines();
    // Shortened before the lines are made, because CreateLine would drop the oldest to make room,
    // while here the first ones are to stay.
    if (Limits::Shorten(lines))
        Log::Warning("The room sent more lines than can be shown");
    for (const LineData& line : lines)
        CreateLine("", {line._LineColor, Allowed(line._LineWidth), line._LinePoints});
}

void PaintTool::FollowWhole(const std::string& told, const std::vector<LineData>& pieces) {
    if (pieces.empty())
        return;
    const std::string name = TraceNames::Of(ToolsIds::Paint, told);
    LineData line = pieces.front();
    std::for_each(pieces.begin() + 1, pieces.end(), [&](const LineData& piece) { Join(line, piece); });
    line._LineWidth = Allowed(line._LineWidth);
    if (line._LinePoints.size() > Limits::LinePoints)
        line._LinePoints.resize(Limits::LinePoints);
    PrepareForOthers();
    // Of two versions of a line the longer one wins, as lines only grow. A message that comes
    // twice or late changes nothing.
    if (const Stroke* known = Find(name)) {
        if (known->data._LinePoints.size() >= line._LinePoints.size())
            return;
        known->object->Destroy();
        _strokes.erase(_strokes.begin() + (known - _strokes.data()));
    }
    // Ends at the latest with an empty list, as the line itself has been cut to the limit. With
    // 99,990 points there and 30 coming, lines go until at most 99,970 are left.
    while (!_strokes.empty() && CountPoints() + line._LinePoints.size() > Limits::LinePoints)
        RemoveFirst();
    CreateLine(name, std::move(line));
}

void PaintTool::SetNames(const std::vector<TraceNames::Counted>& names) {
    std::vector<Stroke> nameless;
    std::ranges::copy_if(_strokes, std::back_inserter(nameless), &std::string::empty, &Stroke::name);
    // The nameless ones are taken out and put back one by one, so that Find sees only lines that
    // have a name.
    std::erase_if(_strokes, [](const Stroke& stroke) { return stroke.name.empty(); });
    auto next = nameless.begin();
    for (const auto& [name, points] : names) {
        if (next == nameless.end())
            return;
        Stroke line = std::move(*next++);
        const std::size_t first = line.data._LinePoints.size();
        // The number of points tells where a line ends: for 250 points, pieces of 200 and 51 are
        // joined, as they share one, and the next name starts with the piece after them.
        for (; next != nameless.end() && line.data._LinePoints.size() < points; ++next) {
            Join(line.data, next->data); // long ones come in pieces
            next->object->Destroy();
        }
        const bool isOneObject = line.data._LinePoints.size() == first;
        // A line that is already known by this name is kept, and its copy is dropped together with
        // the pieces it used up.
        if (Find(name) || !isOneObject)
            line.object->Destroy();
        if (Find(name))
            continue;
        // The old object shows just the first piece, so a joined line is painted from the
        // beginning on a new one.
        if (!isOneObject)
            line.object = CreateLineObject();
        line.name = name;
        _strokes.push_back(line);
        if (!isOneObject)
            ShowAll(_strokes.back());
    }
    // Lines for which no name has come stay, still nameless, behind the named ones.
    std::move(next, nameless.end(), std::back_inserter(_strokes));
}

void PaintTool::SetViews(const std::vector<TraceNames::Counted>& names, const std::string& views) {
    const std::vector<std::string_view> each = Split(views, ';'); // the first one is empty
    // Stops at the shorter list. The views are shifted by one: ";Model;Action 7" gives "", "Model"
    // and "Action 7", so the first name takes the second entry.
    for (std::size_t i = 0; i < names.size() && i + 1 < each.size(); ++i) {
        const Stroke* stroke = Find(names[i].name);
        if (const Handle<LineOnModel> line = stroke ? stroke->object->Get<LineOnModel>() : nullptr)
            line->SetView(std::string(each[i + 1]));
    }
}

void PaintTool::FollowRoom() {
    using std::optional, std::string;
    FollowAction(*this, RoomActions::PaintLine,
                 [this](const Vector3& color, float brush, const string& told) {
                     const string name = TraceNames::Of(ToolsIds::Paint, told);
                     PrepareForOthers();
                     ForgetUndone(name);
                     // The line may have come whole before this message, and then it must not be
                     // made twice.
                     if (!Find(name))
                         CreateLine(name, {Color{color.x, color.y, color.z, 1}, Allowed(brush), {}});
                 });
    FollowAction(*this, RoomActions::PaintPoint, [this](const Vector3& point, const string& name, int index) {
        const Stroke* line = Find(name);
        // Passes over points that came with a whole line: if 10 are there, the one with index 7 is
        // dropped and the one with index 10 is added.
        if (line && index >= int(line->data._LinePoints.size()))
            AddPoint(name, point);
    });
    FollowAction(*this, TraceActions::WholeLine,
                 [this](const string& name, const std::vector<LineData>& line) { FollowWhole(name, line); });
    FollowAction(*this, TraceActions::LineNames, [this](const string& told, const optional<string>& views) {
        const std::vector<TraceNames::Counted> names = TraceNames::Read(told);
        SetNames(names);
        if (views)
            SetViews(names, *views);
    });
    FollowAction(*this, RoomActions::PaintClear,
                 [this](const optional<string>& names) { names ? TakeAway(*names) : RemoveLines(); });
    FollowAction(*this, RoomActions::PaintShown, [](bool status) {
        if (const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance())
            tools->ShowTool(ToolsIds::Paint, status);
    });
}

} // namespace Brantor::Tools
