#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Transform.h"

namespace Brantor::Ultrasound {

/// Leads from the end of the probe over the bed's edge, wherever the probe is.
class ProbeCable : public Engine::Component {
public:
    RECORD(ProbeCable, color)

    void Follow(const Engine::Transform& probe) { _probe = probe; }

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Color color;
    Engine::Handle<const Engine::Transform> _probe;
    Engine::Matrix4 _drawnFor{0};
};

} // namespace Brantor::Ultrasound
