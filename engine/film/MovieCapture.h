#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"

#include <filesystem>
#include <memory>

namespace Engine {

class FilmRecording;

/// Records what the cameras show on the screen, without the windows over it, as a film. One that is still
/// being recorded when this goes becomes whole.
class MovieCapture : public Component {
public:
    RECORD(MovieCapture)

    /// Of the next film, in pixels. Zero for the screen's; the picture is fitted in when that changes.
    void SetResolution(const Vector2& size) { _resolution = size; }
    /// From now on, films show all that is around this camera, as headsets do; they begin with what is ahead
    /// in the middle. They are made of six pictures with this edge, which leave out the given layers.
    void SetPanorama(Handle<Camera> eye, int edge, std::uint32_t hiddenLayers);
    /// For smooth edges, as far as the device can.
    void SetSamples(int inPixel) { _samples = inPixel; }
    void SetFolder(std::filesystem::path folder) { _folder = std::move(folder); }

    void StartCapture();
    /// The film appears a moment later.
    void StopCapture();
    bool IsCapturing() const { return _recording != nullptr; }
    /// Of the last film that was begun.
    const std::filesystem::path& File() const { return _file; }

    /// With the file, or why there is none or only its beginning: when it has been stopped, or can't go on.
    Event<const std::filesystem::path&, const Result<>&> OnStopped;

protected:
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;
    void OnDestroyed() override;

private:
    /// With six cameras.
    Material LookAround();

    Vector2 _resolution{0};
    int _samples = 1;
    Handle<Camera> _eye; // of a panorama
    int _edge = 0;
    std::uint32_t _hiddenLayers = 0;
    Handle<SceneObject> _around; // stands where the eye is
    std::filesystem::path _folder, _file;
    std::shared_ptr<FilmRecording> _recording;
    double _told = 0; // how far the film knows of
};

} // namespace Engine
