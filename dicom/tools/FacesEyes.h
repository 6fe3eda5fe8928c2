#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

namespace Brantor::Tools {

/// Keeps a canvas above what it belongs to, turned to the user's eyes and as large to them from wherever they
/// look.
class FacesEyes : public Engine::Component {
public:
    RECORD(FacesEyes, _above)

protected:
    void OnEnabled() override { Place(); }
    void OnLateUpdate(float) override { Place(); }

private:
    void Place();

    float _above = 0; // in metres, from a metre away
};

} // namespace Brantor::Tools
