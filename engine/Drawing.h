#pragma once

#include "engine/Math.h"
#include "engine/Picture.h"
#include "engine/Texture.h"

#include <memory>
#include <vector>

namespace Engine {

class Camera;
class Input;
struct PaintList;
class Scene;
class Screen;

struct DrawingStatistics {
    int drawCalls = 0;
    std::size_t triangles = 0;
    double milliseconds = 0; // of the last drawn frame
    std::uint64_t drawnFrames = 0;
};

/// The graphics device: OpenGL ES 3.0, in a window or without one.
class Drawing {
public:
    /// Without a device nothing is drawn, and everything else works.
    enum class Device { None, Window, Offscreen };
    Drawing(Screen& screen, Device device, const std::string& title);
    ~Drawing();

    /// Passes on what the window has been told since the last call. Nothing without one.
    void PumpEvents(Input& input);
    /// Draws the scene's cameras and then its overlay canvases, when something visible has changed, and shows
    /// it.
    void Frame(Scene& scene);
    /// The screen as the user sees it.
    Picture Capture();
    /// What a texture holds that a camera draws into.
    Picture Read(const TextureRef& target);

    const DrawingStatistics& Statistics() const;

    /// The window, for those who turn its events into input. Null without one.
    void* NativeWindow() const;

private:
    struct State;
    std::unique_ptr<State> _state;
};

} // namespace Engine
