#pragma once

#include "engine/Event.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// What the table of names tells about the selected part. Windows follow it.
class SelectedItem : public Engine::Tracked {
public:
    /// After the selection has changed.
    void Refresh();

    std::vector<std::string> PathIds; // items, from the selected part's system down to the part
    /// The same as ids of parts and groups, each once.
    std::vector<std::string> PathWithPart() const;

    Engine::Event<> OnGone;  // no single part is selected any more, or another one
    Engine::Event<> OnShown; // the path is that of the selected part

private:
    std::string _itemId;
};

} // namespace Brantor::Anatomy
