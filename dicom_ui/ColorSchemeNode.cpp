/*
 * Shows one point of the graph and hands the pointer's events on to it with the point's index. It
 * changes no colours of the volume itself.
 */
#include "dicom_ui/ColorSchemeNode.h"

#include "dicom_ui/ColorSchemeGraph.h"
#include "ui/themes/ThemeManager.h"

#include <cmath>

using namespace Engine;

void ColorSchemeNode::Show(ColorSchemeGraph& graph, int index, const Color& color, bool isSelected) {
    _graph = graph;
    _NodeIndex = index;
    _FrontImage->SetColor(color.WithAlpha(1));
    // Only a point that becomes selected starts its pulse anew. Show runs at each redraw, which
    // would otherwise throw the pulse back to its start.
    if (isSelected && !_Selected) {
        _time = 0;
        ResumeUpdates();
    }
    _Selected = isSelected;
    PaintOutline();
}

void ColorSchemeNode::PaintOutline() {
    const UITheme& theme = ThemeManager::Instance()->_CurrentTheme;
    // At 0, 0.25, 0.5 and 0.75 seconds this is 0, 0.25, 0.5 and 0.25, so the outline goes at most
    // halfway to the selection colour.
    const float share = 0.5f - std::abs(std::fmod(_time, 1.0f) - 0.5f); // to a half and back, once a second
    _OutlineImage->SetColor(_Selected ? Mix(theme._ButtonColors.pressed, theme._SelectionColor, share)
                                      : theme._FontColor);
}

void ColorSchemeNode::OnUpdate(float seconds) {
    if (!_Selected)
        return Component::OnUpdate(seconds);
    _time += seconds;
    PaintOutline();
}

void ColorSchemeNode::OnPointerEnter(const PointerEvent&) { _graph->ShowValueOf(_NodeIndex); }
void ColorSchemeNode::OnPointerExit(const PointerEvent&) { _graph->HideValue(); }
void ColorSchemeNode::OnPointerDown(const PointerEvent& event) { _graph->PressNode(_NodeIndex, event); }
void ColorSchemeNode::OnDrag(const PointerEvent& event) { _graph->DragNode(_NodeIndex, event); }
void ColorSchemeNode::OnDragEnd(const PointerEvent&) { _graph->EndDrag(_NodeIndex); }
