#pragma once

#include "engine/Event.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

class PartState;

/// Hides all but some parts and flies there, and brings everything back as it was.
class IsolateController : public Engine::Tracked {
public:
    Engine::Event<PartState&> OnItemHide, OnItemUnHide;
    Engine::Event<bool> OnSwitched; // whether it isolates now

    using Ids = std::vector<std::string>;
    /// Other parts than before take their place.
    void Isolate(const Ids& parts, bool value);
    /// It ends when none of the isolated parts is shown any more, or a view or another mode replaces what is
    /// shown, and leaves hidden what was hidden for another reason meanwhile.
    void FollowModel();

    // For somebody who goes on with it elsewhere. Without parts, nothing is isolated any more, and all stays
    // as it is.
    bool IsIsolating() const { return _isIsolating; }
    const std::vector<std::string>& Isolated() const { return _isolated; }
    const std::vector<std::string>& Hidden() const { return _hidden; }
    void Continue(std::vector<std::string> isolated, std::vector<std::string> hidden);

private:
    void EndForView();
    void EndWithoutParts();
    void Begin(const Ids& parts);
    void End();
    void HideOthers();
    void ShowHidden();

    bool _isIsolating = false;
    std::vector<std::string> _isolated;
    std::vector<std::string> _hidden; // by this, so what was hidden before stays so
};

} // namespace Brantor::Anatomy
