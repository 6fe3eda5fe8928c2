#pragma once

#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Result.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Texture.h"
#include "engine/drawing/Texture3D.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace Engine {

class Camera;
class Input;
class Material;
class Scene;
class Screen;
class Window;

struct DrawingStatistics {
    int drawCalls = 0;
    std::size_t triangles = 0;
    std::size_t pixels = 0;  // of the last picture of meshes: fewer than are shown while they move
    double milliseconds = 0; // of the last drawn frame, until it was handed over to the screen
    std::uint64_t drawnFrames = 0;
    double threadMilliseconds = 0; // processor time that all of them have taken of the frame loop
};

/// The graphics device: OpenGL ES 3.0, in a window or without one.
class Drawing {
public:
    /// Without a device nothing is drawn, and everything else works.
    enum class Device { None, Window, Offscreen };
    Drawing(Screen& screen, Device device, const std::string& title);
    ~Drawing();

    /// Browsers take the device from pages that nobody looks at, and give it back without all that it had. So
    /// from now on there are copies of that. To be called before anything is drawn.
    void ExpectLoss() { BeginAnew(Copies::Keep); }
    /// Until `TakeBack` nothing is drawn.
    void Lose();
    void TakeBack();
    /// It lacks what shaders have made, and all volumes.
    Event<> OnTakenBack;

    /// Passes on what the window has been told since the last call. Nothing without one.
    void PumpEvents(Input& input);
    /// Draws the scene's cameras and then its overlay canvases, when something visible has changed, and shows
    /// it.
    void Frame(Scene& scene);
    /// Compiles what the first picture with meshes needs, a part of it at a time: call it behind a loading
    /// screen, once a frame, for as long as it says that there is more.
    bool WarmUp();
    /// Compiles what a material needs, so that its first picture doesn't take longer than the others.
    void WarmUp(const Material& material);
    /// Takes the window from the screen, until something is drawn again.
    void HideWindow();
    /// The screen as the user sees it. Empty without a device, as is what `Read` returns.
    Picture Capture();
    /// What a camera sees now, in a picture of this size, and in its middle.
    Picture Capture(const Camera& camera, int width, int height);
    /// What the first of a headset's eyes sees, by the layers that the camera shows now.
    Picture CaptureEye(const Camera& camera);
    /// What a texture holds that is drawn into.
    Picture Read(const TextureRef& target);
    /// For others that copy it from there, the top row first.
    void BindForReading(const TextureRef& target);
    /// Whether the screen decides how fast pictures follow each other. Not while a headset does.
    void FollowScreen(bool follows);
    /// Gets the rows from the top, four bytes a pixel, and the time of the picture.
    using TakePicture = std::function<void(const std::uint8_t* pixels, double time)>;
    /// From now on `take` gets what the cameras show on the screen, without what lies over it and as large as
    /// there is room without that, each time it has been drawn anew. It comes some frames later, so that
    /// nobody waits for the device. The cameras draw with so many samples a pixel meanwhile; devices know one
    /// and four.
    void BeginFilm(int width, int height, int samples, TakePicture take);
    /// The same of what a material's shader makes of its values, once all cameras have drawn.
    void BeginFilm(int width, int height, int samples, const Material& material, TakePicture take);
    /// Once all of it has come.
    void EndFilm();
    /// Brings it to the device before it is first drawn, or tells why that can't be.
    Result<> Upload(const Texture3DRef& texture);
    /// How many values the device takes along each side of a volume.
    int LongestVolume() const;
    /// Covers a texture with what a material's shader makes of its values. It is clear where the shader's own
    /// triangle doesn't reach.
    void Fill(const TextureRef& target, const Material& material);

    const DrawingStatistics& Statistics() const { return _statistics; }

private:
    struct State;
    enum class Copies { Drop, Keep }; // of what has reached the device
    void BeginAnew(Copies copies);

    Screen& _screen;
    DrawingStatistics _statistics;
    std::unique_ptr<Window> _window;
    std::unique_ptr<State> _state; // null without a device
};

} // namespace Engine
