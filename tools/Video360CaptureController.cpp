/*
 * Records videos, keeps the list of those on disk and drives the player that shows them. Begin
 * reads the settings, which give the folder, then has the videos there listed and unfinished films
 * completed. ToggleVideoCapture starts and stops `_capture`, whose OnStopped event leads to
 * OnCaptureStopped, where the file enters the list. A thumbnail lies beside its video under the
 * same name with another ending, so code that removes a video removes that too. The remaining
 * methods open the library panel and move the player.
 */
#include "tools/Video360CaptureController.h"

#include "core/Platform.h"
#include "core/Session.h"
#include "core/util/HelperFunctions.h"
#include "core/util/VideoRecorderSettings.h"
#include "engine/HostPage.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Assets.h"
#include "engine/files/Files.h"
#include "engine/film/FilmRecording.h"
#include "engine/xr/HandLook.h"
#include "interaction/camera/CameraController.h"
#include "tools/ToolWindows.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

Handle<Video360CaptureController> s_instance;

// A mask with one bit for each layer, left out of panoramas and of thumbnails in VR.
constexpr std::uint32_t HandsAndInterface = 1 << InterfaceLayer | 1 << HandsLayer;

constexpr std::string_view VideoEnding = ".mp4";

std::vector<std::filesystem::path> VideosIn(const std::filesystem::path& folder) {
    RemoveUnfinishedFiles(folder); // of programs that were killed
    std::vector<std::filesystem::path> videos;
    std::error_code missing; // before the first video
    // With the error code, a folder that can't be opened gives an empty list instead of an
    // exception.
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        if (entry.path().extension() == VideoEnding)
            videos.push_back(entry.path());
    }
    std::ranges::sort(videos);
    return videos;
}

} // namespace

Handle<Video360CaptureController> Video360CaptureController::s_Instance() { return s_instance; }

void Video360CaptureController::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine Video360CaptureController::Begin() {
    if (Platform::Current()._IsWeb() || IsInPage())
        co_return;
    // Must come before the search for videos, since it sets `_folder`.
    SetVideoSettings();
    _capture->OnStopped.Add(*this, [this](const std::filesystem::path& video, const Result<>& result) {
        OnCaptureStopped(video, result);
    });
    co_await CheckForRecordedVideos();
}

Routine Video360CaptureController::End() {
    // Does nothing unless a recording is running.
    ToggleVideoCapture(false);
    co_return;
}

void Video360CaptureController::SetVideoSettings() {
    const Platform& platform = Platform::Current();
    const auto settings = Runtime::Current().Assets().Read<VideoRecorderSettings>(
        platform._IsVRStandAlone() ? "data/VideoRecorderSettingsStandalone.xml"
                                   : "data/VideoRecorderSettings.xml");
    if (!settings)
        return Log::Error(settings.Why());
    // Generic because it is used with the settings of each kind of device; it also sets `_folder`,
    // which the search and the finishing of films use.
    const auto apply = [this](const auto& recorder) {
        _capture->SetResolution(recorder.VideoResolution);
        _capture->SetSamples(recorder.AntiAliasing);
        _folder = Runtime::Current().DataFolder() / recorder.CaptureDirectory;
    };
    if (platform._IsVR()) {
        apply(settings->_VR360RecorderSettings);
        _capture->SetPanorama(Session::Current().PlayerCamera(),
                              settings->_VR360RecorderSettings.CubemapResolution, HandsAndInterface);
    } else if (platform._IsPhone())
        apply(settings->_MobileRecorderSettings);
    else
        apply(settings->_PCRecorderSettings);
    _capture->SetFolder(_folder);
}

Routine Video360CaptureController::CheckForRecordedVideos() {
    const auto videos = std::make_shared<std::vector<std::filesystem::path>>();
    // The task works on its own copy of the folder and on a shared list, so it doesn't touch the
    // component from another thread.
    co_await Runtime::Current().Tasks().Run([videos, folder = _folder] { *videos = VideosIn(folder); });
    // Replaces the whole list, so films are brought in only afterwards; enlisted earlier, they
    // would be lost here.
    _videos = std::move(*videos);
    BringLeftVideos();
}

void Video360CaptureController::BringLeftVideos() {
    const auto films = std::make_shared<LeftFilms>();
    const auto finish = [films, folder = _folder] {
        *films = FinishFilms(folder);
        std::error_code missing; // somebody has deleted it
        // A film without content leaves no video, so its thumbnail would stay behind alone.
        for (const std::filesystem::path& film : films->empty)
            std::filesystem::remove(ThumbnailOf(film), missing);
    };
    // The handle is tested before each film, as the component may be gone by the time the task
    // ends.
    Runtime::Current().Tasks().Run(finish, [films, self = Handle(this)](std::exception_ptr) {
        for (const std::filesystem::path& film : films->whole) {
            if (self)
                self->Enlist(film);
        }
    });
}

void Video360CaptureController::Enlist(const std::filesystem::path& video) {
    _videos.push_back(video);
    _CreateVideoItem(video);
}

void Video360CaptureController::ToggleVideoCapture(bool value) {
    // Asking for the state that already holds raises no event.
    if (value == IsRecording())
        return;
    if (value) {
        _capture->StartCapture();
        _recordingSince = Runtime::Current().Time();
        // Comes after the start, because the thumbnail takes its name from the file being
        // captured.
        SaveThumbnail(_capture->File());
    } else {
        _capture->StopCapture();
    }
    OnRecordingSwitched();
}

float Video360CaptureController::RecordedSeconds() const {
    return IsRecording() ? float(Runtime::Current().Time() - _recordingSince) : 0;
}

// Works on its own copy of the path: "a.mp4" gives "a.png", and the caller's path stays.
std::filesystem::path Video360CaptureController::ThumbnailOf(std::filesystem::path video) {
    return video.replace_extension(".png");
}

void Video360CaptureController::SaveThumbnail(const std::filesystem::path& video) {
    constexpr int Side = 256;
    const Handle<Camera> camera = Session::Current().PlayerCamera();
    if (!camera)
        return;
    const std::uint32_t layers = camera->Layers();
    if (Platform::Current()._IsVR()) // where they stand in the world
        camera->SetLayers(layers & ~HandsAndInterface);
    // The camera's layers are changed for this one shot and put back before any return that
    // follows.
    const std::optional<Picture> picture = HelperFunctions::GetScreenShot(camera, Side, Side);
    camera->SetLayers(layers);
    if (!picture || picture->width == 0)
        return;
    // The picture and path are copied into the task, which may run after this method has returned.
    Runtime::Current().Tasks().Run(
        [picture = *picture, file = ThumbnailOf(video)] {
            if (const Result<> written = WriteFile(file, ToPng(picture)); !written)
                Log::Warning(written.Why()); // the video itself tells the user, if it has the same trouble
        },
        {}, Tasks::At::Must);
}

void Video360CaptureController::OnCaptureStopped(const std::filesystem::path& video, const Result<>& result) {
    std::error_code missing;
    // The thumbnail was requested at the start, so without a video it has to be removed again.
    if (std::filesystem::exists(video, missing)) // also one that ends too early
        Enlist(video);
    else
        std::filesystem::remove(ThumbnailOf(video), missing);
    if (result)
        return;
    // A capture that ends on its own didn't pass through ToggleVideoCapture, so listeners are told
    // here, before they get the reason.
    OnRecordingSwitched(); // by itself
    OnRecordingFailed(result.Why());
}

Result<> Video360CaptureController::DeleteVideo(const std::filesystem::path& video) {
    // The player drops the file before it is deleted, so that it doesn't go on using it.
    if (_VideoPlayer->Source() == video)
        _VideoPlayer->SetSource({});
    std::error_code failure; // none for a file that has gone already
    std::filesystem::remove(video, failure);
    // Returns before the thumbnail and the list are touched, so a video that couldn't be deleted
    // stays listed with its picture.
    if (failure)
        return Error(video.filename().string() + " can't be deleted: " + failure.message());
    std::filesystem::remove(ThumbnailOf(video), failure);
    std::erase(_videos, video);
    return {};
}

void Video360CaptureController::OpenVideoLibrary() {
    const Handle<PanelBase> window = ToolWindows::Instance()->_VideoPlayerPanel;
    // The window is tested first, so the flag stays false where the canvas has none;
    // CloseVideoLibrary then returns early and never reaches the missing panel.
    if (!window || std::exchange(_isLibraryOpen, true))
        return;
    // Moves the window to the last place among its siblings: with 5 children that is index 4.
    window->Transform().SetSiblingIndex(int(window->Transform().Parent()->Children().size()) - 1);
    window->SetPanelActive(true, false);
    OnLibrarySwitched();
}

void Video360CaptureController::CloseVideoLibrary() {
    // The flag is cleared at once, so a second call neither pauses the player nor raises the event
    // again.
    if (!std::exchange(_isLibraryOpen, false))
        return;
    ToggleVideoPlay(false);
    ToolWindows::Instance()->_VideoPlayerPanel->SetPanelActive(false, false);
    OnLibrarySwitched();
}

void Video360CaptureController::SetVideoAndPlay(const std::filesystem::path& video) {
    _VideoPlayer->SetSource(video);
    _VideoPlayer->Play();
}

void Video360CaptureController::ToggleVideoPlay(bool value) {
    if (value)
        _VideoPlayer->Play();
    else
        _VideoPlayer->Pause();
}

// The value is a share of the whole length: 0.5 of 300 frames at 30 a second is 5 seconds. Without
// frames or a rate there is no length, and the call does nothing.
void Video360CaptureController::SetVideoTime(float value) {
    const double rate = _VideoPlayer->FrameRate();
    if (_VideoPlayer->FrameCount() > 0 && rate > 0)
        _VideoPlayer->SetTime(double(value) * double(_VideoPlayer->FrameCount()) / rate);
}

// The reverse of SetVideoTime: 5 seconds at 30 frames a second, out of 300, give 0.5. The test for
// frames avoids a division by zero.
float Video360CaptureController::VideoTime() const {
    const std::int64_t frames = _VideoPlayer->FrameCount();
    return frames > 0 ? float(_VideoPlayer->Time() * _VideoPlayer->FrameRate() / double(frames)) : 0;
}

// Remembers whether the video ran, then holds it while the slider is dragged.
void Video360CaptureController::SliderPressDown() {
    _wasPlayingBeforeInteraction = _VideoPlayer->IsPlaying();
    _VideoPlayer->Pause();
}

void Video360CaptureController::SliderPressUp() {
    // Reading the flag also clears it, so a release without a new press doesn't start a video that
    // was paused since.
    if (std::exchange(_wasPlayingBeforeInteraction, false))
        _VideoPlayer->Play();
}

} // namespace Brantor::Anatomy
