#pragma once

#include "engine/Record.h"
#include "engine/ui/Image.h"

/// What else of the anatomy module's canvas others show.
class Referencies : public Engine::Component {
public:
    RECORD(Referencies, _Logo, _BoxSelectionGraphic)

    Engine::Handle<Engine::Image> _Logo;                // leads to the product's site
    Engine::Handle<Engine::Image> _BoxSelectionGraphic; // around what the mouse selects; none on phones
};
