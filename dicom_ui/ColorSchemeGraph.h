#pragma once

#include "dicom/DICOMTransferFunction.h"
#include "dicom_ui/ColorSchemeNode.h"
#include "engine/Event.h"
#include "engine/ui/Label.h"
#include "engine/ui/Line.h"

#include <vector>

/// The volume's colours over the scale of its values, with their points: the further up, the less clear. A
/// frame around it shows all or a part of it.
class ColorSchemeGraph : public Engine::Component,
                         public Engine::PointerDownHandler,
                         public Engine::DragHandler {
public:
    RECORD(ColorSchemeGraph, _picture, _line, _HUValuePanel, _HUValue)

    bool _AddingNodesMode = false, _RemovingNodesMode = false;
    Engine::Event<> OnNodeSelected; // by the user

    /// Follows the volume's colours from now on.
    void Begin();
    /// The nearer both are, both from 0 to 1, the wider it becomes.
    void Zoom(float lower, float upper);

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent&) override {} // a hand that misses a point moves no window

    // For the points.
    void ShowValueOf(int index);
    void HideValue();
    void PressNode(int index, const Engine::PointerEvent& event);
    void DragNode(int index, const Engine::PointerEvent& event);
    void EndDrag(int index);

private:
    void Refresh();
    void ShowNodes(const std::vector<TFControlPoint>& nodes);
    Engine::AnchoredRect& Area() const;
    /// As shares of the graph, from its lower left.
    Engine::Vector2 PlaceOf(const Engine::PointerEvent& event) const;

    Engine::Handle<Engine::Image> _picture; // as wide as the graph, in the frame
    Engine::Handle<Engine::Line> _line;
    Engine::Handle<Engine::SceneObject> _HUValuePanel; // what the point under the pointer stands for
    Engine::Handle<Engine::Label> _HUValue;
    Engine::TextureRef _colors; // what the picture shows
    std::vector<Engine::Handle<ColorSchemeNode>> _nodes;
    Engine::Vector2 _grabbedAt{0}; // from the point's place, in shares
    Engine::Vector2 _startingPosition{0};
    bool _isDragged = false, _hasLeft = false;
};
