#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

#include <optional>
#include <vector>

/// Lets an element over the height of its canvas end above windows that come from below, and begin below
/// those that hang from above. What stands beside it doesn't matter. A list for which they leave too little
/// slides away.
class BetweenWindows : public Engine::Component {
public:
    RECORD(BetweenWindows, _Above, _Below, _Gap, _List)

    /// What one sees of a window, with the controls that react around it, in the space of `element`.
    static std::optional<Engine::Rect> SeenOn(const Engine::AnchoredRect& element,
                                              const Engine::SceneObject& window);

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    using Windows = std::vector<Engine::Handle<Engine::AnchoredRect>>;

    Windows _Above, _Below;
    float _Gap = 12;
    Engine::Handle<Engine::SceneObject> _List;
    bool _hasRoom = true;
    float _bottom = 0, _top = 0; // as authored
};
