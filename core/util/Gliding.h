#pragma once

#include "engine/Event.h"
#include "engine/Transform.h"

#include <memory>

/// Held by whatever moves something step by step, for as long as it does. Whoever needs the thing at rest has
/// it arrive at once.
class Gliding {
public:
    /// `arrive` goes the rest of the way at once.
    Gliding(const Engine::Transform& thing, Engine::Action<> arrive);
    /// Because somebody needed it. Nothing is left to do.
    bool HasArrived() const { return !_way->arrive; }

    /// For whoever measures this, or leaves something on it: it stands where it would have ended, and so does
    /// all that it is in.
    static void End(const Engine::Transform& thing);
    static void EndAll();
    static bool IsAnyUnderWay();

private:
    struct Way {
        Engine::Handle<const Engine::Transform> thing;
        Engine::Action<> arrive;
    };
    struct UnderWay;

    /// Null ends those of all things.
    static void EndFor(const Engine::Transform* thing);

    std::shared_ptr<Way> _way;
};
