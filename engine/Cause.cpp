#include "engine/Cause.h"

namespace Engine {

Cause::Ref& Cause::ThePresent() {
    thread_local Ref present; // other threads have none
    return present;
}

} // namespace Engine
