#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/input/Aim.h"

#include <functional>

namespace Engine {

/// Fades, disables and opens to the pointer all that is below it. These multiply down the tree.
class GroupFade : public Component {
public:
    RECORD(GroupFade, _alpha, _interactable, _blocksRays)

    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha);
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    /// Off: the pointer goes through everything below.
    bool BlocksRays() const { return _blocksRays; }
    void SetBlocksRays(bool blocks) { _blocksRays = blocks; }
    /// The pointer goes through where this holds, too.
    std::function<bool(const Aim&)> IsOpenAt;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowUsable();

    float _alpha = 1;
    bool _interactable = true;
    bool _blocksRays = true;
};

} // namespace Engine
