#pragma once

#include "engine/Handle.h"
#include "engine/Routine.h"

#include <string>
#include <vector>

namespace Brantor {

/// While the connection is broken, tells again and again what the body still lacks.
class MissingParts : public Engine::Tracked {
public:
    static Engine::Handle<MissingParts> Instance();

    /// Several arrivals may be waited for at once.
    void TellUntil(Engine::Running arrival);

private:
    bool HaveAllCome();
    Engine::Routine Tell();

    std::vector<Engine::Running> _arrivals;
    Engine::Running _telling;
};

} // namespace Brantor
