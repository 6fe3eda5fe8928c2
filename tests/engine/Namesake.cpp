#include "engine/Runtime.h"

using namespace Engine;

namespace {

struct Namesake : Tracked {};

} // namespace

/// For the test of managers that share a name.
Handle<Tracked> NamesakeElsewhere() { return Runtime::Current().Single<Namesake>(); }
