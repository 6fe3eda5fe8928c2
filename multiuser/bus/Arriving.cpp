#include "multiuser/bus/Arriving.h"

#include "engine/Runtime.h"

using namespace Engine;

namespace {

/// Begins afresh with each run.
struct Arrivals : Tracked {
    int count = 0;
};

int& Count() { return Runtime::Current().Single<Arrivals>()->count; }

} // namespace

Arriving::Arriving() { ++Count(); }

Arriving::~Arriving() {
    if (Runtime::Exists())
        --Count();
}

bool Arriving::IsAnything() { return Count() > 0; }
