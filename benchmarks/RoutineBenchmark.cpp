/*
 * Times one frame of a scheduler in which 10,000 routines wait, half for a time and half for a
 * condition that stays false.
 */
#include "benchmarks/Measure.h"

#include "engine/Scheduler.h"

using namespace Engine;

namespace {

Routine Sleeps() { co_await Seconds(1e6f); }
Routine Watches(const bool* open) {
    co_await Until([open] { return *open; });
}

const Measurements measurements([] {
    Scheduler scheduler;
    const bool open = false;
    for (int i = 0; i < 5000; ++i) {
        scheduler.Start(Sleeps());
        scheduler.Start(Watches(&open));
    }
    Measure("routines: a frame with 10,000 that wait", 0.5, [&] {
        // At 0.01 s a frame, Sleeps would need a hundred million frames to wake.
        scheduler.BeginFrame(0.01);
        scheduler.Advance();
        scheduler.EndFrame();
    });
});

} // namespace
