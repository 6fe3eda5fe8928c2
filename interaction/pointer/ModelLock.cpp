/*
 * Counts how many locks name each control, so that one is free again only when its last lock has
 * gone.
 */
#include "interaction/pointer/ModelLock.h"

#include "engine/Runtime.h"

#include <array>

using namespace Engine;

namespace {

struct Locks : Tracked {
    std::array<int, int(ModelControl::Zoom) + 1> held{}; // how many name each control
};

Locks& TheLocks() { return *Runtime::Current().Single<Locks>(); }

} // namespace

ModelLock::ModelLock(std::initializer_list<ModelControl> controls) {
    // A control named twice sets the same bit and counts once.
    for (const ModelControl control : controls)
        _held |= 1u << int(control);
    Count(1);
}

ModelLock::~ModelLock() {
    // A lock may outlive the runtime, and the counts live there.
    if (_held != 0 && Runtime::Exists())
        Count(-1);
}

void ModelLock::Count(int change) const {
    auto& held = TheLocks().held;
    for (std::size_t control = 0; control < held.size(); ++control)
        held[control] += change * int(_held >> control & 1);
}

bool ModelLock::IsLocked(ModelControl control) { return TheLocks().held[std::size_t(control)] > 0; }
