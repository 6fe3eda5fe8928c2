#pragma once

#include "core/input/InputManager.h"
#include "engine/Component.h"
#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/input/Hand.h"

#include <array>
#include <optional>
#include <vector>

namespace Brantor::Tools {

/// Lets both hands use the active tool for the volume by closing around their grips, or by their triggers
/// where these have nothing else to take. A ball before each shows where it works.
class ToolHands : public Engine::Component {
public:
    RECORD(ToolHands)

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;
    void OnDestroyed() override;

private:
    void Press(Engine::HandSide side);
    void Pull(Engine::HandSide side); // the trigger
    void Open(Engine::HandSide side);
    void Release(Engine::HandSide side);
    /// Where that hand works; nothing while it can't.
    static std::optional<Engine::Vector3> TipOf(Engine::HandSide side);

    std::vector<Input::ActionHolder> _actions;
    std::array<Engine::Handle<Engine::MeshRenderer>, 2> _tips;
    std::optional<Engine::HandSide> _closed; // uses the tool
    bool _goesOn = false;                    // the tool, as long as it is
    Engine::Vector3 _last{0};                // where it was then, or when it last did something
    float _heldFor = 0;
    bool _hasBegun = false;
};

} // namespace Brantor::Tools
