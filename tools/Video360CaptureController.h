#pragma once

#include "core/scheduling/Manager.h"
#include "engine/film/MovieCapture.h"
#include "engine/film/VideoPlayer.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Records what the user sees as a video, and plays those that are kept on this device, whoever has recorded
/// them. Browsers have none of it.
class Video360CaptureController : public Engine::Component, public Manager {
public:
    RECORD(Video360CaptureController, _capture, _VideoPlayer)

    /// That of the open module; null while none is open.
    static Engine::Handle<Video360CaptureController> s_Instance();

    Engine::Handle<Engine::MovieCapture> _capture;
    Engine::Handle<Engine::VideoPlayer> _VideoPlayer;

    /// The video is there a moment after its end.
    void ToggleVideoCapture(bool value);
    bool IsRecording() const { return _capture->IsCapturing(); }
    /// Of the video that is being recorded.
    float RecordedSeconds() const;
    Engine::Event<> OnRecordingSwitched;
    /// Why a video couldn't be kept, or ends too early.
    Engine::Event<const std::string&> OnRecordingFailed;

    const std::vector<std::filesystem::path>& _videoFilesPaths() const { return _videos; }
    Engine::Event<const std::filesystem::path&> _CreateVideoItem;
    /// Beside the video.
    static std::filesystem::path ThumbnailOf(std::filesystem::path video);
    /// With its thumbnail.
    Engine::Result<> DeleteVideo(const std::filesystem::path& video);

    void OpenVideoLibrary();
    void CloseVideoLibrary();
    bool IsLibraryOpen() const { return _isLibraryOpen; }
    Engine::Event<> OnLibrarySwitched;

    void SetVideoAndPlay(const std::filesystem::path& video);
    void StopVideo() { _VideoPlayer->Stop(); }
    void ToggleVideoPlay(bool value);
    /// As a share of the whole video.
    void SetVideoTime(float value);
    float VideoTime() const;
    // While the user holds the slider, the video waits.
    void SliderPressDown();
    void SliderPressUp();

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void SetVideoSettings();
    Engine::Routine CheckForRecordedVideos();
    /// Of programs that were killed while they recorded.
    void BringLeftVideos();
    void Enlist(const std::filesystem::path& video);
    void SaveThumbnail(const std::filesystem::path& video);
    void OnCaptureStopped(const std::filesystem::path& video, const Engine::Result<>& result);

    std::filesystem::path _folder;
    std::vector<std::filesystem::path> _videos;
    double _recordingSince = 0;
    bool _isLibraryOpen = false;
    bool _wasPlayingBeforeInteraction = false;
};

} // namespace Brantor::Anatomy
