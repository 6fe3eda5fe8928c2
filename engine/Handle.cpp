/*
 * Ends lives apart from memory: handles read a shared `Life` that outlasts the object while one of
 * them holds it, and pins delay the delete.
 */
#include "engine/Handle.h"

namespace Engine {

Tracked::Tracked() : _life(new Life) {}

Tracked::~Tracked() {
    _life->alive = false;
    if (_life->holders.fetch_sub(1, std::memory_order_acq_rel) == 1)
        delete _life;
}

void Tracked::Dispose(Tracked* object) {
    if (!object || object->_disposed)
        return;
    // Before the delete, so handles answer "none" already while destructors run.
    object->EndLife();
    if (object->_pins > 0)
        object->_disposed = true;
    else
        delete object;
}

Pin::Pin(const Tracked& object) : _object(const_cast<Tracked*>(&object)) { ++_object->_pins; }

Pin::~Pin() {
    if (_object && --_object->_pins == 0 && _object->_disposed)
        delete _object;
}

} // namespace Engine
