#pragma once

#include "engine/Record.h"
#include "engine/ui/Image.h"

/// What else lies on the anatomy module's canvas: the logo, and the frame around what the mouse selects.
class Referencies : public Engine::Component {
public:
    RECORD(Referencies, _Logo, _BoxSelectionGraphic)

    Engine::Handle<Engine::Image> _Logo;                // leads to the product's site
    Engine::Handle<Engine::Image> _BoxSelectionGraphic; // none on phones

protected:
    void OnStarted() override;

private:
    void ShowLogo();
    void ShowSelectionBox();
};
