/*
 * Declares a point that the graph creates, fills by Show and reuses for whatever lies at its
 * index.
 */
#pragma once

#include "engine/input/Pointing.h"
#include "engine/ui/Image.h"

// Only declared here, as the graph's header includes this one.
class ColorSchemeGraph;

/// A point of the colour scheme in the graph, which can be pressed and dragged.
class ColorSchemeNode : public Engine::Component,
                        public Engine::PointerEnterHandler,
                        public Engine::PointerExitHandler,
                        public Engine::PointerDownHandler,
                        public Engine::DragHandler {
public:
    RECORD(ColorSchemeNode, _FrontImage, _OutlineImage)

    int _NodeIndex = 0;
    // Has to come before any pointer event, since it sets the graph that those are passed to.
    void Show(ColorSchemeGraph& graph, int index, const Engine::Color& color, bool isSelected);

    void OnPointerEnter(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnDragEnd(const Engine::PointerEvent& event) override;
    bool DragsAtOnce(const Engine::PointerEvent&) const override { return true; }

protected:
    /// The selected one's outline pulses.
    void OnUpdate(float seconds) override;

private:
    // Works from `_Selected` and `_time`, so both have to be up to date before it.
    void PaintOutline();

    Engine::Handle<ColorSchemeGraph> _graph;
    Engine::Handle<Engine::Image> _FrontImage, _OutlineImage;
    bool _Selected = false;
    // Seconds since it was selected; they run only while it stays so.
    float _time = 0;
};
