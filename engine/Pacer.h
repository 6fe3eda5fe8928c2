#pragma once

namespace Engine {

/// Says when frames begin: the system's clock, or a headset that wants its pictures in time.
class Pacer {
public:
    virtual ~Pacer() = default;

    /// Seconds. Only differences count.
    virtual double Now() const = 0;
    /// Returns when the next frame that is drawn shall begin.
    virtual void WaitForFrame() = 0;
    /// Rests for a moment, since others need their time too. False when the next drawn frame is due too soon
    /// for another one before it.
    virtual bool HasTimeBetween() = 0;
};

} // namespace Engine
