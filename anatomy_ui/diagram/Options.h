#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Record.h"

#include <string>
#include <vector>

namespace Diagram {

/// How the tree on the same object looks, and who hears of its selection.
class Options : public Engine::Component {
public:
    RECORD(Options, layerWidth, zoomRate, childrenOffset, showStatus, showCheckbox, itemHighlightColor,
           statusColor)
    using ItemEvent = Engine::Event<const std::string&>; // with the node's linked id

    float layerWidth = 400;   // of a column
    float zoomRate = 0.3f;    // for a whole unit of the wheel's axis
    float childrenOffset = 0; // of a list's rows, for each level
    bool showStatus = true, showCheckbox = false;
    Engine::Color itemHighlightColor{55 / 255.0f, 180 / 255.0f, 1, 1};
    std::vector<Engine::Color> statusColor{{124 / 255.0f, 181 / 255.0f, 236 / 255.0f, 1},
                                           {175 / 255.0f, 155 / 255.0f, 1, 1},
                                           {144 / 255.0f, 237 / 255.0f, 125 / 255.0f, 1}};

    ItemEvent itemSelectEvent, itemDeselectEvent;
};

} // namespace Diagram
