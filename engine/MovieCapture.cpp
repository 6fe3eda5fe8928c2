#include "engine/MovieCapture.h"

#include "engine/Drawing.h"
#include "engine/FilmRecording.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"

#include <algorithm>
#include <ctime>

namespace Engine {

namespace {

/// By its time, so that files in a list stand in their order.
std::filesystem::path NewFile(const std::filesystem::path& folder) {
    const std::time_t now = std::time(nullptr);
    char name[32];
    std::strftime(name, sizeof name, "%Y-%m-%d %H-%M-%S", std::localtime(&now));
    std::filesystem::path file = folder / (std::string(name) + ".mp4");
    std::error_code unknown; // then writing it tells what is wrong
    for (int another = 2; std::filesystem::exists(file, unknown); ++another)
        file = folder / (name + (" " + std::to_string(another)) + ".mp4");
    return file;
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
    Vector3 ahead = _eye->Transform().Rotation() * Vector3(0, 0, 1);
    ahead.y = 0; // the horizon stays level
    if (!AlmostEqual(ahead, Vector3(0)))
        _around->Transform().SetRotation(LookAlong(ahead));
    Material material("panorama");
    for (const auto& [name, euler] : sides) {
        SceneObject& side = Scene().Create(name, &_around->Transform());
        side.Transform().SetLocalEuler(euler);
        Camera& camera = side.Add<Camera>();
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
    _recording = std::make_shared<FilmRecording>(runtime.Tasks(), NewFile(_folder), format, _told);
    SetSoundListener(_recording);
    const auto take = [film = _recording](const std::uint8_t* pixels, double time) {
        film->Add(pixels, time);
    };
    if (_eye)
        runtime.Drawing().BeginFilm(format.width, format.height, LookAround(), take);
    else
        runtime.Drawing().BeginFilm(format.width, format.height, take);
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
    const std::shared_ptr<FilmRecording> film = std::exchange(_recording, nullptr);
    film->End(runtime.Time(), [self = Handle(this), file = film->File()](const Result<>& result) {
        if (self)
            self->OnStopped(file, result);
    });
}

std::filesystem::path MovieCapture::File() const { return _recording ? _recording->File() : ""; }

void MovieCapture::OnUpdate(float seconds) {
    if (!_recording)
        return Component::OnUpdate(seconds);
    if (_recording->HasFailed())
        return StopCapture();
    constexpr double Seldom = 0.25; // in seconds; while nothing changes, no pictures come
    const double now = Runtime::Current().Time();
    if (now < _told + Seldom)
        return;
    _told = now;
    _recording->GoOn(now - Seldom); // pictures of a moment ago may still be on their way
}

void MovieCapture::OnLateUpdate(float) {
    if (_around && _eye)
        _around->Transform().SetPosition(_eye->Transform().Position());
}

void MovieCapture::OnDestroyed() { StopCapture(); }

} // namespace Engine
