/*
 * Records the screen, or a panorama around a camera, by joining three sources: Drawing hands over
 * pictures, the sound listener hears what is played, and OnUpdate reports passing time while
 * nothing is drawn. StartCapture creates one FilmRecording and connects it to them; StopCapture
 * disconnects them and then ends it, and the result comes back later through OnStopped. A set
 * _recording means that a film is running, so both calls do nothing when repeated.
 */
#include "engine/film/MovieCapture.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"
#include "engine/drawing/Drawing.h"
#include "engine/film/FilmRecording.h"

#include <algorithm>
#include <ctime>

namespace Engine {

namespace {

/// Also when there is only a part of it, or its thumbnail.
bool IsTaken(const std::filesystem::path& folder, const std::string& name) {
    std::error_code missing; // then nothing is
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        // The dot keeps a name with "_2" from matching a file with "_20".
        if (entry.path().filename().string().starts_with(name + "."))
            return true;
    }
    return false;
}

/// By its time, so that files in a list stand in their order.
std::filesystem::path NewFile(const std::filesystem::path& folder) {
    const std::time_t now = std::time(nullptr);
    char minute[32];
    std::strftime(minute, sizeof minute, "%Y-%m-%d %H-%M", std::localtime(&now));
    std::string name = minute;
    for (int another = 2; IsTaken(folder, name); ++another)
        name = minute + ("_" + std::to_string(another));
    return folder / (name + ".mp4");
}

/// Films have even numbers of pixels.
int Even(float size) { return std::max(2, int(size) / 2 * 2); }

} // namespace

void MovieCapture::SetPanorama(Handle<Camera> eye, int edge, std::uint32_t hiddenLayers) {
    _eye = eye;
    _edge = edge;
    _hiddenLayers = hiddenLayers;
}

Material MovieCapture::LookAround() {
    constexpr struct {
        const char* name;
        Vector3 euler;
    } sides[] = {{"ahead", {0, 0, 0}},  {"right", {0, 90, 0}},  {"behind", {0, 180, 0}},
                 {"left", {0, 270, 0}}, {"above", {-90, 0, 0}}, {"below", {90, 0, 0}}};
    _around = Scene().Create("Panorama");
    // Only the eye's direction along the ground counts. When it looks straight up or down nothing
    // is left of it, and the panorama keeps its first rotation.
    Vector3 ahead = _eye->Transform().Rotation() * Vector3(0, 0, 1);
    ahead.y = 0; // the horizon stays level
    if (!AlmostEqual(ahead, Vector3(0)))
        _around->Transform().SetRotation(LookAlong(ahead));
    Material material("panorama");
    for (const auto& [name, euler] : sides) {
        SceneObject& side = Scene().Create(name, &_around->Transform());
        side.Transform().SetLocalEuler(euler);
        Camera& camera = side.Add<Camera>();
        // Six square views of 90 degrees meet without gaps.
        camera.SetFieldOfView(90);
        camera.SetGlow(0); // it would show where they meet
        camera.SetBackground(_eye->Background());
        camera.SetLayers(_eye->Layers() & ~_hiddenLayers);
        const auto picture = std::make_shared<Texture>(_edge, _edge, Texture::Format::Color);
        camera.SetTarget(picture);
        material.Set(name, picture);
    }
    return material;
}

void MovieCapture::StartCapture() {
    if (_recording)
        return;
    Runtime& runtime = Runtime::Current();
    const Vector2 size = _resolution == Vector2(0) ? runtime.Screen().Size() : _resolution;
    const FilmFormat format{.width = Even(size.x), .height = Even(size.y)};
    _told = runtime.Time();
    _file = NewFile(_folder);
    _recording = std::make_shared<FilmRecording>(runtime.Tasks(), _file, format, _told);
    SetSoundListener(_recording);
    const auto take = [film = _recording](const std::uint8_t* pixels, double time) {
        film->Add(pixels, time);
    };
    if (_eye)
        runtime.Drawing().BeginFilm(format.width, format.height, _samples, LookAround(), take);
    else
        runtime.Drawing().BeginFilm(format.width, format.height, _samples, take);
    ResumeUpdates();
}

void MovieCapture::StopCapture() {
    if (!_recording)
        return;
    Runtime& runtime = Runtime::Current();
    runtime.Drawing().EndFilm();
    if (_around)
        _around->Destroy();
    SetSoundListener(nullptr);
    // Taken out before End, so IsCapturing is false at once and a new film can begin while this
    // one is finished. The handle tells whether this component still exists when the result comes.
    const std::shared_ptr<FilmRecording> film = std::exchange(_recording, nullptr);
    film->End(runtime.Time(), [self = Handle(this), file = film->File()](const Result<>& result) {
        if (self)
            self->OnStopped(file, result);
    });
}

void MovieCapture::OnUpdate(float seconds) {
    if (!_recording)
        return Component::OnUpdate(seconds);
    // A failed recording is stopped too, so that its error reaches OnStopped.
    if (_recording->HasFailed())
        return StopCapture();
    constexpr double Seldom = 0.25; // in seconds; while nothing changes, no pictures come
    const double now = Runtime::Current().Time();
    if (now < _told + Seldom)
        return;
    _told = now;
    // At 10.25 the film is told of 10.0 only. Time once written can't be changed, so a picture
    // from 10.1 that arrived after it would be shown too late.
    _recording->GoOn(now - Seldom); // pictures of a moment ago may still be on their way
}

void MovieCapture::OnLateUpdate(float) {
    // Only the position follows; turning the eye during a film doesn't turn the panorama.
    if (_around && _eye)
        _around->Transform().SetPosition(_eye->Transform().Position());
}

void MovieCapture::OnDestroyed() { StopCapture(); }

} // namespace Engine
