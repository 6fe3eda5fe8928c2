/*
 * Counts the living Arriving objects of a run in one shared number, so that IsAnything holds until
 * the last is destroyed.
 */
#include "multiuser/bus/Arriving.h"

#include "engine/Runtime.h"

using namespace Engine;

namespace {

/// Begins afresh with each run.
struct Arrivals : Tracked {
    std::shared_ptr<int> count = std::make_shared<int>(0);
};

const std::shared_ptr<int>& Count() { return Runtime::Current().Single<Arrivals>()->count; }

} // namespace

Arriving::Arriving() : _count(Count()) { ++*_count; }

bool Arriving::IsAnything() { return *Count() > 0; }
