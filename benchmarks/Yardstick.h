#pragma once

/// Fixed work beside which a measurement stands: what slows that down does the same to this.
enum class Yardstick {
    Thread, // the work of one thread; its time stands still while others have the processor
    Driver, // pictures, and whatever else goes on in several threads
    Clock,  // waiting, which takes as long on every machine
};

/// On the clock that suits the kind.
double Milliseconds(Yardstick kind);

/// How many times as long as on a quiet machine everything takes at the moment. Works for about
/// `milliseconds` to find out.
double Slowness(Yardstick kind, double milliseconds = 0);
