/*
 * Keeps the first component created as the shared instance; one created while it stands destroys
 * itself.
 */
#include "tools/ToolWindows.h"

using namespace Engine;

namespace {

Handle<ToolWindows> s_instance;

} // namespace

Handle<ToolWindows> ToolWindows::Instance() { return s_instance; }

void ToolWindows::OnCreated() {
    if (s_instance)
        Destroy();
    else
        s_instance = this;
}
