#include "multiuser/bus/AllStateactions.h"

#include "engine/Log.h"
#include "engine/Runtime.h"

#include <string>

using namespace Engine;

namespace {

/// Begins afresh with each run.
struct Table : Tracked {
    std::vector<AllStateactions::SetNetAction> receivers =
        std::vector<AllStateactions::SetNetAction>(AllStateactions::SetLoadingScreen + 1);
};

} // namespace

std::vector<AllStateactions::SetNetAction>& AllStateactions::ONetList() {
    return Runtime::Current().Single<Table>()->receivers;
}

void AllStateactions::LogRefusal(Receiver receiver) {
    Log::Warning("The room sent an action " + std::to_string(receiver * 100) +
                 " without the values it needs");
}
