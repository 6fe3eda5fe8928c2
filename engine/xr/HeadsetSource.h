#pragma once

#include "engine/Math.h"
#include "engine/xr/HeadsetReport.h"

#include <memory>

namespace Engine {

class Pacer;

/// Where reports come from and pictures go: a device, a page, or whoever stands in for them. One that throws
/// is given up.
class HeadsetSource {
public:
    virtual ~HeadsetSource() = default;

    /// Asked once a frame, first of all. While it isn't, the next source reports.
    virtual bool IsThere() = 0;
    /// Once a frame, before the input is taken in. What it doesn't touch stays as it was; a new source finds
    /// all but the head as in the beginning.
    virtual void Update(HeadsetReport& report) = 0;

    /// Of the picture for each eye, in pixels. 0: both stand side by side on the screen.
    virtual Vector2 EyeSize() const { return Vector2(0); }
    /// Once the frame is drawn. Both eyes stand side by side in the framebuffer that is bound for reading,
    /// the top row first. An old picture has been shown before.
    enum class Picture { New, Old };
    virtual void Show(Picture picture) {}
    /// Null when the screen's own pace will do. Asked for when it begins to report; the source outlives it.
    virtual std::unique_ptr<Pacer> MakePacer() { return nullptr; }
    /// The user has closed the program there.
    virtual bool HasQuit() const { return false; }

    /// From 0 to 1.
    virtual void Vibrate(HandSide side, float strength, float seconds) {}
    /// Where the picture is transparent.
    virtual void ShowSurroundings(bool shown) {}
};

} // namespace Engine
