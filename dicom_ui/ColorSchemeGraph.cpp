/*
 * Shows the current transfer function as a picture with a line and points that the user can add,
 * move and remove. The pointer's actions only ask DICOMColorManager for changes, and its events
 * lead to Refresh, which draws everything anew from its state. A drag runs through PressNode,
 * DragNode and EndDrag, which share the place where it began and the flags for its course. Begin
 * has to come first, as it makes the texture and listens to the manager.
 */
#include "dicom_ui/ColorSchemeGraph.h"

#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom_ui/ColorSchemePicture.h"
#include "engine/ui/Image.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

DICOMColorManager& Colors() { return *DICOMColorManager::Instance(); }

// Values lie along x and alpha along y, both used as shares of the graph.
Vector2 PlaceOf(const TFControlPoint& node) {
    return {node.alphaPoint.dataValue, node.alphaPoint.alphaValue};
}

} // namespace

void ColorSchemeGraph::Begin() {
    using namespace ColorSchemePicture;
    _colors = std::make_shared<Texture>(GraphWidth, GraphHeight, Texture::Format::Color);
    Colors().OnColorsChanged.Add(*this, [this] { Refresh(); });
    Colors().SelectNewNode.Add(*this, [this] { Refresh(); });
    HideValue();
    Refresh();
}

AnchoredRect& ColorSchemeGraph::Area() const { return static_cast<AnchoredRect&>(Transform()); }

void ColorSchemeGraph::Refresh() {
    const TransferFunctionRef function = Colors()._CurrentTransferFunction();
    // Without a function the picture is switched off, but the points are still brought up to date
    // below.
    _picture->SetEnabled(function != nullptr);
    if (function) {
        ColorSchemePicture::DrawGraph(*function, *_colors);
        _picture->SetTexture(_colors);
        Scene().MarkVisibleChange(); // the texture is the same one
    }
    ShowNodes(Colors()._ColorSchemeNodes());
}

void ColorSchemeGraph::ShowNodes(const std::vector<TFControlPoint>& nodes) {
    // Points are reused by index, and only the surplus at the end is destroyed, so a redraw in the
    // middle of a drag keeps the pressed one if its index still exists.
    for (; _nodes.size() > nodes.size(); _nodes.pop_back())
        _nodes.back()->Object().Destroy();
    while (_nodes.size() < nodes.size())
        _nodes.push_back(UIData()._DICOMNodeTemplate.Instantiate<ColorSchemeNode>(Scene(), &Transform()));
    std::vector<Vector2> points;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const Vector2 place = ::PlaceOf(nodes[i]);
        AnchoredRect& rect = static_cast<AnchoredRect&>(_nodes[i]->Transform());
        // Both anchors lie at the point's share, so it stays right when Zoom changes the graph's
        // width.
        rect.SetAnchors(place, place);
        rect.SetAnchoredPosition(Vector2(0));
        _nodes[i]->Show(*this, int(i), nodes[i].colorPoint.colourValue, int(i) == Colors()._CurrentNodeIndex);
        points.push_back(place);
    }
    // With points at (0.2, 0.1) and (0.8, 0.6) the line also gets (0, 0.1) and (1, 0.6).
    if (!points.empty()) { // their ends hold to both sides
        points.insert(points.begin(), {0, points.front().y});
        points.push_back({1, points.back().y});
    }
    _line->SetPoints(std::move(points));
}

void ColorSchemeGraph::Zoom(float lower, float upper) {
    constexpr float Hidden = 9; // of its width, in frames, when nothing is left between both
    // From 0 to 1 the graph fills the frame. From 0.25 to 0.75 its anchors are -2.25 and 3.25, so
    // it is 5.5 frames wide and the frame shows its middle.
    for (AnchoredRect* area : {&Area(), &_picture->Area()})
        area->SetAnchors({-Hidden * lower, 0}, {1 + Hidden * (1 - upper), 1});
}

Vector2 ColorSchemeGraph::PlaceOf(const PointerEvent& event) const {
    const Rect area = Area().LocalRect();
    const std::optional<Vector2> point = event.PointOn(Area());
    // A pointer that misses the graph's plane counts as its lower left. The least size of 1
    // prevents a division by zero.
    return point ? (*point - area.Position()) / glm::max(area.Size(), Vector2(1)) : Vector2(0);
}

void ColorSchemeGraph::OnPointerDown(const PointerEvent& event) {
    // A press on a point hits that point's object, so only one on the graph itself adds another.
    if (!_AddingNodesMode || event.hit.Get() != &Object())
        return;
    const Vector2 place = PlaceOf(event);
    Colors().AddColorSchemeNode(place.x, place.y);
}

void ColorSchemeGraph::ShowValueOf(int index) {
    const std::vector<TFControlPoint> nodes = Colors()._ColorSchemeNodes();
    // The caller's index may be older than the list, which can have become shorter.
    if (index >= int(nodes.size()))
        return;
    const float value =
        DICOMInfoHolder::instance()->Scale().ValueAt(nodes[std::size_t(index)].colorPoint.dataValue);
    _HUValue->SetText(std::to_string(int(std::nearbyint(value))));
    _HUValuePanel->SetActive(true);
}

void ColorSchemeGraph::HideValue() {
    // The pointer may slip off a point while dragging it, and its value has to stay in sight then.
    if (!_isDragged)
        _HUValuePanel->SetActive(false);
}

void ColorSchemeGraph::PressNode(int index, const PointerEvent& event) {
    if (!Colors().MayMoveNodes())
        return;
    if (_RemovingNodesMode) {
        // Otherwise the panel could go on showing the value of a point that is gone.
        HideValue();
        if (const Result<> removed = Colors().RemoveColorSchemeNode(index); !removed)
            DialogueUIManager::Instance()->OpenOkDialogue(removed.Why());
        return;
    }
    _startingPosition = ::PlaceOf(Colors()._ColorSchemeNodes().at(std::size_t(index)));
    // Keeps the point from jumping to the pointer: pressed at 0.52 with its place at 0.5, it goes
    // to 0.6 when the pointer reaches 0.62.
    _grabbedAt = PlaceOf(event) - _startingPosition;
    _hasLeft = false;
    Colors().SetCurrentColorSchemeNode(index);
    OnNodeSelected();
}

void ColorSchemeGraph::DragNode(int index, const PointerEvent& event) {
    // Once the drag has left all windows, the rest of it is ignored until PressNode clears the
    // flag.
    if (_hasLeft || !Colors().MayMoveNodes())
        return;
    _isDragged = true;
    _hasLeft = !event.hit; // beside all windows it goes back
    Vector2 place = _hasLeft ? _startingPosition : PlaceOf(event) - _grabbedAt;
    // It stays in the part that is seen.
    const Rect frame = Area().ParentRect()->LocalRect();
    // The frame's edges are brought into the graph's space and then into shares. With the graph
    // 5.5 frames wide from -2.25, a point can go from about 0.41 to 0.59.
    const Vector3 left = Area().PointToLocal(Area().ParentRect()->PointToWorld({frame.x, 0, 0}));
    const Vector3 right = Area().PointToLocal(Area().ParentRect()->PointToWorld({frame.Right(), 0, 0}));
    const Rect area = Area().LocalRect();
    place.x = std::clamp(place.x, (left.x - area.x) / area.width, (right.x - area.x) / area.width);
    Colors().MoveColorSchemeNode(index, place.x, place.y);
    // Comes after the move, as it reads the value from the manager's list.
    ShowValueOf(index);
}

void ColorSchemeGraph::EndDrag(int index) {
    // Has to be cleared first, or HideValue would leave the panel open.
    _isDragged = false;
    HideValue();
    Colors().EndMoving(index);
}
