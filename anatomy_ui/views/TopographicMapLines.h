#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/ui/Line.h"

#include <optional>
#include <vector>

/// Leads from a region's title to that region of the model, as long as both can be seen. It covers the
/// canvas, below all windows.
class TopographicMapLines : public Engine::Component {
public:
    RECORD(TopographicMapLines, UILine, _Target)

    Engine::Handle<Engine::Line> UILine;          // over the whole canvas
    Engine::Handle<Engine::AnchoredRect> _Target; // lies on the model

    Engine::Handle<Engine::AnchoredRect> _Panel1; // the title, at whose edge it begins
    /// Parts in the middle of the region: of a pair, as arms are, one on each side. The nearest one is shown.
    std::vector<Engine::Handle<Engine::SceneObject>> parts;

protected:
    void OnLateUpdate(float seconds) override;

private:
    // All in pixels.
    std::optional<Engine::Vector2> FindTarget(const Engine::Vector2& start) const;
    void ShowLinesOnModel(const Engine::Rect& title, const Engine::Vector2& target);
};
