#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Brings what was found by searching before the user's eyes.
class FoundParts : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;

    /// Each opening of the module has its own.
    static Engine::Handle<FoundParts> Instance();

    bool _focusCamera = false; // it flies to what was found

    /// Parts in their usual places. A single one is selected, and when it had to come, it shows itself in
    /// front of the camera first. Several are marked for a while: they may have been there already.
    void DisplayPartsOnSearch(const Ids& ids);

    /// What a user chooses: a group or a part, by its id in the table of names. The others in the room see it
    /// too, and what they do comes the same way.
    void SearchListener(const std::string& SearchPartID, bool isPart);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Running _focusing, _marking;
};

} // namespace Brantor::Anatomy
