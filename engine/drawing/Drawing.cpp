/*
 * Draws scenes into a window or a texture, and reads pictures and films from them. `Frame` decides
 * whether anything needs drawing and calls the scene's `Draw`, which goes through the cameras,
 * takes the film's picture and lays overlay canvases on top. For a camera, views with a common
 * target are drawn together: background, meshes, then canvases. What belongs to the device is held
 * by `State`, which can be lost and begun anew, so methods test for it first. Drawing steps leave
 * other targets bound, which is why `Begin` is called again after them.
 */
#include "engine/drawing/Drawing.h"

#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"
#include "engine/Window.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/DrawingPace.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/device/DeviceTextures.h"
#include "engine/drawing/device/DrawnMeshes.h"
#include "engine/drawing/device/FilmedView.h"
#include "engine/drawing/device/PaintedLists.h"
#include "engine/drawing/device/Shaders.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"

#include <GLES3/gl3.h>
#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <chrono>
#include <span>

namespace Engine {

namespace {

/// Textures have their first row at the top, windows at the bottom.
Matrix4 ToTarget(const Texture* target, const Matrix4& projection) {
    return target ? glm::scale(Matrix4(1), Vector3(1, -1, 1)) * projection : projection;
}

/// Nothing shines through a screen.
Picture Opaque(Picture picture) {
    for (std::size_t i = 3; i < picture.pixels.size(); i += 4)
        picture.pixels[i] = 255;
    return picture;
}

bool Shows(const Camera& camera, const Canvas& canvas) {
    // Shifts first, then takes the lowest bit: a mask of 5 shows layers 0 and 2. Overlay canvases
    // never pass; the scene's `Draw` puts them on top by itself.
    return (camera.Layers() >> canvas.Object().Layer() & 1) != 0 &&
           (canvas.Space() == CanvasSpace::World ||
            (canvas.Space() == CanvasSpace::Camera && canvas.EventCamera() == &camera));
}

/// Where the user stands among windows and models, either hides what is behind it, and hands are before what
/// they point at; only what is clear hides no window. On a screen windows lie over everything.
bool IsInRoom(const Canvas& canvas, const Camera& camera) {
    // Without a rig nothing is in a room, and windows are then drawn with no regard to depth. A
    // canvas fixed to a camera counts only if that camera has eyes.
    const Handle<HeadsetRig> rig = HeadsetRig::Current();
    return rig && camera.Transform().IsWithin(rig->Transform()) &&
           (canvas.Space() == CanvasSpace::World || !camera.Eyes().empty());
}

/// In a room, the user sees whole what he has to answer or to type on: dialogues, the keyboard, the loading
/// screen. Only his hands are before it.
bool IsBeforeModels(const Camera& camera, Canvas& canvas) {
    // The painted list is asked for last, when the cheaper tests have passed. A canvas that has
    // painted nothing doesn't count and so causes no second pass.
    return canvas.Order() >= Canvas::BeforeModels && Shows(camera, canvas) && IsInRoom(canvas, camera) &&
           !canvas.Painted().indices.empty();
}

/// As the user's hands, and what lies on them.
bool IsOfUser(const Component& thing) {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    return user && thing.Transform().IsWithin(user->Transform());
}

/// Whether nothing behind an overlay can be seen on a screen of this size.
bool Covers(Canvas& overlay, const Vector2& size) {
    const Rect& cover = overlay.Painted().cover;
    const Matrix4& toScreen = overlay.Transform().WorldMatrix();
    // Two opposite corners are enough as long as the canvas isn't turned. On a screen of 1920 by
    // 1080, the lower one has to be below 0.01 and the upper one beyond 1919.99 and 1079.99.
    const Vector2 low = toScreen * Vector4(cover.x, cover.y, 0, 1);
    const Vector2 high = toScreen * Vector4(cover.Right(), cover.Top(), 0, 1);
    constexpr float Rounding = 0.01f;
    return glm::all(glm::lessThan(low, Vector2(Rounding))) &&
           glm::all(glm::greaterThan(high, size - Rounding));
}

} // namespace

// All that lives and dies with the device, and what is remembered from frame to frame. `lists` and
// the entries of `drawn` are built from members above them, so the order of declaration matters.
struct Drawing::State {
    State(Screen& screen, Window& window, Copies copies)
        : screen(screen), window(window), textures(copies == Copies::Keep), meshes(copies == Copies::Keep) {}

    // `Yes` comes from `Frame` alone; a capture draws the scene without adding a picture to the
    // film.
    enum class Film { No, Yes };
    /// Into a texture, or into the window itself.
    void Draw(Scene& scene, Texture* target, Effort effort, DrawingStatistics& statistics,
              Film films = Film::No);
    /// All its views together. `screenTarget` stands for the screen, where nothing may be seen of them.
    enum class ForScreen { Draw, Skip };
    void Draw(const Camera& camera, ForScreen forScreen, Texture* screenTarget,
              const std::vector<Handle<Canvas>>& canvases, Effort effort, DrawingStatistics& statistics);
    /// Those that have a target in common.
    void Draw(const Camera& camera, std::span<const CameraView> views, std::vector<SeenMesh> seen,
              DrawnMeshes& drawn, Texture* target, const std::vector<Handle<Canvas>>& canvases, Effort effort,
              DrawingStatistics& statistics);
    /// Over what the target shows: meshes, and windows among them.
    void DrawOver(const Camera& camera, std::span<const CameraView> views, std::vector<SeenMesh> seen,
                  DrawnMeshes& drawn, Texture* target, const std::vector<Handle<Canvas>>& canvases,
                  Effort effort, DrawingStatistics& statistics);
    /// What the camera shows otherwise is kept.
    void DrawAside(const Camera& camera, const CameraView& view);
    /// What the cameras of the screen show, without the place that windows need there.
    void DrawFilm(std::span<const Camera* const> cameras, const std::vector<Handle<Canvas>>& canvases,
                  Effort effort, DrawingStatistics& statistics);
    bool IsOnScreen(const Camera& camera) const { return !camera.Target() && camera.Eyes().empty(); }
    /// Then it needn't be drawn again for the film.
    bool LooksAsInFilm(const Camera& camera) const;
    void DrawBackground(const Camera& camera, const CameraView& view);
    void DrawCanvases(const Camera& camera, const CameraView& view, Texture* target,
                      const std::vector<Handle<Canvas>>& canvases, unsigned depths,
                      DrawingStatistics& statistics);
    /// What one of its views has shown so far.
    DrawnMeshes& DrawnBy(const Camera& camera, std::size_t view);
    void FreeReleased();
    // Then `Frame` goes on drawing although nothing changes, until the meshes have all they lack.
    bool IsUnfinished() const {
        return std::ranges::any_of(drawn,
                                   [](const DrawnByCamera& one) { return one.meshes->IsUnfinished(); });
    }
    void Begin(Texture* target);
    void Mirror(const CameraView& eye, Texture* screenTarget);
    static void SeeOnly(const CameraView& view, const Texture* target);
    void Fill(const Material& material);
    Picture Read(Texture& target);

    Screen& screen;
    Window& window;
    DeviceTextures textures;
    Shaders shaders;
    PaintedLists lists{shaders, textures};
    DeviceMeshes meshes;
    // Stand where an eye's index stands otherwise, so they have to be higher than any index that
    // occurs.
    static constexpr std::size_t FilmView = 99, HandsView = 98;
    struct DrawnByCamera {
        Handle<const Camera> camera;
        std::size_t view; // of its own, or one of these
        std::unique_ptr<DrawnMeshes> meshes;
    };
    std::vector<DrawnByCamera> drawn;
    // Stays null while a window is shown, which tells `Capture` that it has to draw once more.
    TextureRef picture; // instead of a window's
    std::unique_ptr<FilmedView> film;
    Samples filmSamples = Samples::Four;
    std::unique_ptr<const Material> filmMaterial; // null: it shows what the cameras do
    TextureRef filmPicture;                       // where the screen shows something else
    Vector2 drawnSize{0};
    int drawnMipmapLimit = 0;
    // A new state has shown nothing yet, so its first frame is due without any change in the
    // scene.
    bool changed = true;
    std::size_t warmKinds = 0; // of meshes
    int refreshes = 0;         // since the last drawn frame
    DrawingPace pace;
};

// Without a device there is neither a window nor a state, and the methods that need one do nothing
// or return something empty.
Drawing::Drawing(Screen& screen, Device device, const std::string& title) : _screen(screen) {
    if (device == Device::None)
        return;
    _window = std::make_unique<Window>(
        screen, device == Device::Window ? Window::Kind::Shown : Window::Kind::Offscreen, title);
    BeginAnew(Copies::Drop);
}

Drawing::~Drawing() = default;

void Drawing::BeginAnew(Copies copies) {
    if (_window)
        _state = std::make_unique<State>(_screen, *_window, copies);
}

// The window stays, but nothing is drawn until `TakeBack`. What was set on the old state, such as
// a film, has to be set again.
void Drawing::Lose() { _state = nullptr; }

void Drawing::TakeBack() {
    // The state has to be there before others are told, so that they can fill it again at once.
    BeginAnew(Copies::Keep);
    OnTakenBack();
}

void Drawing::PumpEvents(Input& input) {
    if (_window)
        _window->PumpEvents(input);
}

// Collects reasons to draw in `changed`, which outlasts the refreshes that are skipped, and draws
// if there is one or if meshes are unfinished. After a change it draws quickly; frames that follow
// without one make the picture better.
void Drawing::Frame(Scene& scene) {
    if (!_state)
        return;
    State& state = *_state;
    if (state.film)
        state.film->Deliver();
    const Vector2 size = state.screen.Size();
    const int mipmapLimit = state.screen.MipmapLimit();
    // `|=` evaluates its right side in any case, so both flags are taken even if the first was
    // set. One left standing would cause another frame.
    state.changed |= scene.TakeVisibleChange();
    state.changed |= state.window.TakeExposed();
    state.changed |= size != state.drawnSize || mipmapLimit != state.drawnMipmapLimit;
    const Effort effort = state.changed ? Effort::Quick : Effort::Better;
    if (state.window.IsShown())
        state.pace.Follow(state.changed);
    // Counts refreshes even when there is nothing to draw. With a divisor of 2, a moving scene is
    // drawn at every second refresh, while a change after a long rest is drawn at once, since the
    // count is far beyond 2 by then.
    if (++state.refreshes < state.screen.RefreshDivisor() || (!state.changed && !state.IsUnfinished()))
        return;
    if (_statistics.drawnFrames == 0 && Camera::All(scene).empty() && Canvas::All(scene).empty())
        return; // a window appears with something to see
    state.refreshes = 0;
    state.changed = false;
    state.drawnSize = size;
    state.drawnMipmapLimit = mipmapLimit;

    const auto begin = std::chrono::steady_clock::now();
    _statistics.drawCalls = 0;
    _statistics.triangles = 0;
    // Painted ahead of drawing, so that the changes this causes are taken below; otherwise each
    // frame would call for the next.
    for (const Handle<Canvas>& canvas : Canvas::All(scene))
        canvas->Painted();
    scene.TakeVisibleChange(); // painting settles layouts, which counts as one
    const double threadBegin = ThreadMilliseconds();
    if (state.window.IsShown()) {
        state.Draw(scene, nullptr, effort, _statistics, State::Film::Yes);
    } else {
        // Kept from frame to frame for `Capture`, and replaced when the screen has another size.
        if (!state.picture || Vector2(state.picture->Width(), state.picture->Height()) != size)
            state.picture = std::make_shared<Texture>(int(size.x), int(size.y), Texture::Format::Color);
        state.Draw(scene, state.picture.get(), effort, _statistics, State::Film::Yes);
        glFinish(); // as showing it would
    }
    // Measured before the window shows the picture, so waiting for the display isn't part of it.
    // This is the last frame's time, whereas the thread's milliseconds and the frames add up.
    _statistics.milliseconds =
        std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
    _statistics.threadMilliseconds += ThreadMilliseconds() - threadBegin;
    ++_statistics.drawnFrames;
    if (state.window.IsShown())
        state.window.Show();
}

// Draws one kind at each call and tells whether more are left, so the work can be spread over
// several frames: three calls return true, true and false, and later ones false at once.
bool Drawing::WarmUp() {
    constexpr std::pair<const char*, DrawingPass> Kinds[] = {
        {"surface", DrawingPass::Solid}, {"surface", DrawingPass::Glass}, {"outline", DrawingPass::Outline}};
    if (!_state || _state->warmKinds == std::size(Kinds))
        return false;
    const auto& [shader, pass] = Kinds[_state->warmKinds++];
    WarmUp(Material(shader, pass));
    return _state->warmKinds < std::size(Kinds);
}

// Draws a triangle three metres before a camera in a scene of its own, so that shaders and memory
// are ready before the first real picture. When that scene ends, the camera's entry in `drawn`
// loses its camera and is free for the next one.
void Drawing::WarmUp(const Material& material) {
    if (!_state)
        return;
    Scene scene; // shown nowhere
    Camera& camera = scene.Create("Camera").Add<Camera>();
    const Vector2& size = _state->screen.Size(); // then its memory is there too
    camera.SetTarget(std::make_shared<Texture>(int(size.x), int(size.y), Texture::Format::Color));
    MeshRenderer& renderer = scene.Create("Triangle").Add<MeshRenderer>();
    renderer.SetMesh(std::make_shared<const Mesh>(
        std::vector<MeshVertex>{{.position = {-1, 0, 3}}, {.position = {0, 1, 3}}, {.position = {1, 0, 3}}},
        std::vector<std::uint32_t>{0, 1, 2}));
    renderer.SetMaterial(std::make_shared<const Material>(material));
    renderer.SetFloat("_EnableHover", 1);
    DrawingStatistics ignored;
    // Drawing meshes starts with this here as well, as the scene's `Draw` isn't called, which does
    // it otherwise.
    _state->meshes.Begin(Effort::Quick);
    for (const float place : {0.0f, 0.1f}) { // at rest and moving
        camera.Transform().SetPosition({place, 0, 0});
        _state->Draw(camera, State::ForScreen::Draw, nullptr, {}, Effort::Quick, ignored);
    }
    // Waits for the device, so that the cost falls here and not on the next frame.
    glFinish();
}

void Drawing::HideWindow() {
    if (_window)
        _window->Hide();
}

// Finds what belongs to this camera and view, else takes over an entry whose camera is gone, else
// adds one. The reference outlives a growing `drawn`, since the entries hold their meshes by
// pointer, but not the removal of its entry.
DrawnMeshes& Drawing::State::DrawnBy(const Camera& camera, std::size_t view) {
    auto found = std::ranges::find_if(
        drawn, [&](const DrawnByCamera& one) { return one.camera.Get() == &camera && one.view == view; });
    if (found != drawn.end())
        return *found->meshes;
    // The memory of one that is gone serves the next.
    found = std::ranges::find(drawn, nullptr, [](const DrawnByCamera& one) { return one.camera.Get(); });
    if (found == drawn.end())
        found = drawn.insert(found, {{}, 0, std::make_unique<DrawnMeshes>(shaders, textures, meshes)});
    found->camera = camera;
    found->view = view;
    // What the former owner showed must not count as this camera's last picture.
    found->meshes->Forget();
    return *found->meshes;
}

void Drawing::State::FreeReleased() {
    textures.FreeReleased();
    meshes.FreeReleased();
    // Begins as true if a camera still uses an entry, and then all abandoned ones go. If none
    // does, the first abandoned one is passed over and kept for the next camera: of three, one
    // remains.
    bool hasSpare = // beside one in use it would be the most that a phone's device holds
        std::ranges::any_of(drawn, [](const DrawnByCamera& one) { return bool(one.camera); });
    std::erase_if(drawn,
                  [&](const DrawnByCamera& one) { return !one.camera && std::exchange(hasSpare, true); });
}

// The order counts: released memory goes first, then meshes and views begin their frame, cameras
// draw, the film reads its picture, and overlay canvases come last, so that they aren't in the
// film.
void Drawing::State::Draw(Scene& scene, Texture* target, Effort effort, DrawingStatistics& statistics,
                          Film films) {
    FreeReleased();
    meshes.Begin(effort, Runtime::Current().Headset().Now().isWorn ? DeviceMeshes::For::Headset
                                                                   : DeviceMeshes::For::Screen);
    const std::vector<const Camera*> cameras = Camera::All(scene);
    const bool isFilmed = film && films == Film::Yes;
    // One camera whose picture in the film would differ from that on the screen is enough to draw
    // the film separately. Otherwise it is read from the screen's picture, which saves drawing all
    // twice.
    const bool isFilmedAside =
        isFilmed && !filmMaterial &&
        std::ranges::any_of(cameras, [this](const Camera* camera) { return !LooksAsInFilm(*camera); });
    for (const DrawnByCamera& one : drawn) {
        // The film's samples go to the entries for `FilmView` if the film is drawn aside, and to
        // all the others if it isn't.
        const bool isForFilm = isFilmed && isFilmedAside == (one.view == FilmView);
        one.meshes->BeginFrame(pace.Density(), isForFilm ? std::optional(filmSamples) : std::nullopt);
    }
    textures.SetMipmapLimit(screen.MipmapLimit());
    const std::vector<Handle<Canvas>> canvases = Canvas::All(scene);
    const Vector2 size = screen.Size();
    // From the first overlay canvas on, the rest of the list is taken for overlays, so this relies
    // on `Canvas::All` putting them last.
    auto overlay = std::ranges::find(canvases, CanvasSpace::Overlay,
                                     [](const Handle<Canvas>& canvas) { return canvas->Space(); });
    bool isCovered = false;
    // The last one that covers the screen wins, as it hides those before it: if the second of
    // three does, the second and third are drawn.
    for (auto canvas = overlay; canvas != canvases.end(); ++canvas) {
        if (Covers(**canvas, size)) {
            overlay = canvas;
            isCovered = true;
        }
    }

    Begin(target);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    // Cameras needn't draw for a screen that is covered, unless the film may need that picture.
    // Those with targets of their own draw in any case.
    const ForScreen forScreen = isCovered && (!isFilmed || isFilmedAside) ? ForScreen::Skip : ForScreen::Draw;
    for (const Camera* camera : cameras)
        Draw(*camera, forScreen, target, canvases, effort, statistics);
    if (isFilmedAside || (isFilmed && filmMaterial)) {
        Begin(filmPicture.get());
        if (filmMaterial)
            Fill(*filmMaterial);
        else
            DrawFilm(cameras, canvases, effort, statistics);
        // Bound again, because drawing the cameras may have left another target bound, and the
        // film reads what is bound.
        Begin(filmPicture.get());
        film->Read({filmPicture->Width(), filmPicture->Height()}, FilmedView::FirstRow::Top,
                   Runtime::Current().Time());
    } else if (isFilmed) {
        // Read here, while the overlay canvases are still missing from the picture.
        Begin(target);
        film->Read(size, target ? FilmedView::FirstRow::Top : FilmedView::FirstRow::Bottom,
                   Runtime::Current().Time());
    }

    Begin(target);
    // Takes pixels from the lower left to the range from -1 to 1: on a screen 800 wide, 0 becomes
    // -1, 400 becomes 0 and 800 becomes 1.
    const Matrix4 fromPixels = ToTarget(target, glm::ortho(0.0f, size.x, 0.0f, size.y));
    for (; overlay != canvases.end(); ++overlay)
        lists.Draw((*overlay)->Painted(), fromPixels * (*overlay)->Transform().WorldMatrix(), 0, statistics);
    lists.EndFrame();
}

// Compares the projections column by column. A screen of 1920 by 1080 and a film of 1280 by 720
// have the same shape, so without a subject or a shifted place they agree. Cameras that aren't on
// the screen count as alike, since the film leaves them out. Needs `filmPicture`, which is there
// as long as the film is.
bool Drawing::State::LooksAsInFilm(const Camera& camera) const {
    constexpr float Hardly = 0.01f;
    const Matrix4 screen = camera.ProjectionMatrix(), seen = camera.PictureView(filmPicture).projection;
    for (int column = 0; column < 4; ++column) {
        if (IsOnScreen(camera) && glm::distance(screen[column], seen[column]) > Hardly)
            return false;
    }
    return true;
}

void Drawing::State::DrawFilm(std::span<const Camera* const> cameras,
                              const std::vector<Handle<Canvas>>& canvases, Effort effort,
                              DrawingStatistics& statistics) {
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    for (const Camera* camera : cameras) {
        if (!IsOnScreen(*camera))
            continue;
        // Drawn under `FilmView`, so that what the camera has shown on the screen isn't mixed with
        // what it shows here.
        const CameraView view = camera->PictureView(filmPicture);
        Draw(*camera, {&view, 1}, MeshesSeenBy(*camera, {&view, 1}), DrawnBy(*camera, FilmView),
             filmPicture.get(), canvases, effort, statistics);
    }
}

void Drawing::State::Draw(const Camera& camera, ForScreen forScreen, Texture* screenTarget,
                          const std::vector<Handle<Canvas>>& canvases, Effort effort,
                          DrawingStatistics& statistics) {
    const std::vector<CameraView> views = camera.Views();
    const auto isShown = [&](const CameraView& view) { return view.target || forScreen == ForScreen::Draw; };
    // Leaves before the meshes are gathered, which would be for nothing.
    if (std::ranges::none_of(views, isShown))
        return;
    std::vector<SeenMesh> seen = MeshesSeenBy(camera, views); // they are alike but for the place
    // Goes through runs of neighbouring views with the same target. Two eyes that share a texture
    // are one run; with a texture each they are two, remembered under 0 and 1. The meshes are
    // copied for each run but the last, which takes them.
    for (auto first = views.begin(), end = first; first != views.end(); first = end) {
        end = std::find_if(first, views.end(),
                           [&](const CameraView& view) { return view.target != first->target; });
        if (isShown(*first))
            Draw(camera, {first, end}, end == views.end() ? std::move(seen) : seen,
                 DrawnBy(camera, std::size_t(first - views.begin())),
                 first->target ? first->target.get() : screenTarget, canvases, effort, statistics);
    }
    // With a target, the eye's picture isn't on the screen yet. An eye without one has drawn there
    // itself.
    if (!camera.Eyes().empty() && views.front().target && forScreen == ForScreen::Draw)
        Mirror(views.front(), screenTarget);
}

void Drawing::State::Draw(const Camera& camera, std::span<const CameraView> views, std::vector<SeenMesh> seen,
                          DrawnMeshes& drawn, Texture* target, const std::vector<Handle<Canvas>>& canvases,
                          Effort effort, DrawingStatistics& statistics) {
    Begin(target);
    for (const CameraView& view : views) {
        SeeOnly(view, target);
        DrawBackground(camera, view);
    }
    // `SeeOnly` may have left it on for the last view, and it would cut off what is drawn next.
    glDisable(GL_SCISSOR_TEST);
    const auto isBeforeModels = [&](const Handle<Canvas>& canvas) { return IsBeforeModels(camera, *canvas); };
    // Usually one pass is enough. Otherwise the first one draws all meshes with the windows among
    // them, and the second draws the windows that come before models, and the user's hands once
    // more over them.
    if (std::ranges::none_of(canvases, isBeforeModels)) {
        // `drawn` as a parameter is another entry than the one removed here, so it stays valid.
        std::erase_if(this->drawn, [&camera](const DrawnByCamera& one) { // its memory is large
            return one.camera.Get() == &camera && one.view == HandsView;
        });
        return DrawOver(camera, views, std::move(seen), drawn, target, canvases, effort, statistics);
    }
    // Copied before the first pass takes `seen` for itself.
    std::vector<SeenMesh> hands = seen;
    std::erase_if(hands, [](const SeenMesh& one) { return !IsOfUser(*one.renderer); });
    std::vector<Handle<Canvas>> amongModels, beforeModels;
    // What lies on the user's hands goes with them into the second pass, or a dialogue would be
    // drawn over it.
    for (const Handle<Canvas>& canvas : canvases)
        (isBeforeModels(canvas) || IsOfUser(*canvas) ? beforeModels : amongModels).push_back(canvas);
    DrawOver(camera, views, std::move(seen), drawn, target, amongModels, effort, statistics);
    DrawOver(camera, views, std::move(hands), DrawnBy(camera, HandsView), target, beforeModels, Effort::Whole,
             statistics);
}

void Drawing::State::DrawOver(const Camera& camera, std::span<const CameraView> views,
                              std::vector<SeenMesh> seen, DrawnMeshes& drawn, Texture* target,
                              const std::vector<Handle<Canvas>>& canvases, Effort effort,
                              DrawingStatistics& statistics) {
    const auto isAmongMeshes = [&](const Handle<Canvas>& canvas) {
        return Shows(camera, *canvas) && IsInRoom(*canvas, camera);
    };
    const auto windows = std::ranges::any_of(canvases, isAmongMeshes) ? DrawnMeshes::Windows::Among
                                                                      : DrawnMeshes::Windows::Before;
    unsigned depths = 0;
    // The meshes are drawn elsewhere first and then composed onto the target, which therefore has
    // to be bound again. If there was nothing to draw, `depths` stays 0 and no canvas is hidden by
    // meshes.
    if (drawn.Draw(std::move(seen), views, camera.Background(), target != nullptr, windows, effort,
                   statistics)) {
        depths = drawn.SolidDepths();
        Begin(target);
        drawn.Compose(camera.Outline());
    }
    for (const CameraView& view : views) {
        SeeOnly(view, target);
        DrawCanvases(camera, view, target, canvases, depths, statistics);
    }
    glDisable(GL_SCISSOR_TEST);
}

// A camera that doesn't clear draws over what earlier ones left. Clearing heeds the scissor but
// not the viewport, so `SeeOnly` has to come before this.
void Drawing::State::DrawBackground(const Camera& camera, const CameraView& view) {
    if (camera.Clears() && camera.Glow() == 0) {
        const Color color = camera.Background();
        // Colours are kept multiplied by their opacity: full red at half opacity becomes 0.5, 0,
        // 0, 0.5.
        glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
        glClear(GL_COLOR_BUFFER_BIT);
    } else if (camera.Clears()) {
        Material backdrop("backdrop");
        backdrop.Set("color", camera.Background());
        backdrop.Set("glow", camera.Glow());
        backdrop.Set("size", view.PixelSize());
        Fill(backdrop);
    }
}

void Drawing::State::DrawCanvases(const Camera& camera, const CameraView& view, Texture* target,
                                  const std::vector<Handle<Canvas>>& canvases, unsigned depths,
                                  DrawingStatistics& statistics) {
    const Matrix4 toCamera = camera.ViewMatrix();
    const Matrix4 toTarget = ToTarget(target, view.projection) * toCamera;
    std::vector<Canvas*> shown;
    for (const Handle<Canvas>& canvas : canvases) {
        if (Shows(camera, *canvas))
            shown.push_back(canvas.Get());
    }
    const auto distance = [&toCamera](const Canvas* canvas) {
        return (toCamera * Vector4(canvas->Surface().Transform().Position(), 1)).z;
    };
    // By order, then from far to near, so that nearer windows cover farther ones. Being stable,
    // the sort leaves equal ones as `Canvas::All` has them.
    std::ranges::stable_sort(shown, [&distance](const Canvas* a, const Canvas* b) {
        return a->Order() != b->Order() ? a->Order() < b->Order() : distance(a) > distance(b);
    });
    for (Canvas* canvas : shown)
        lists.Draw(canvas->Painted(), toTarget * canvas->Transform().WorldMatrix(),
                   IsInRoom(*canvas, camera) ? depths : 0, statistics);
}

// Null stands for the window, of which all is seen again, whatever part an eye had before.
void Drawing::State::Begin(Texture* target) {
    if (target)
        return textures.BindAsTarget(*target);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, int(screen.Size().x), int(screen.Size().y));
}

/// What a headset shows, as large as the screen can show it without gaps.
void Drawing::State::Mirror(const CameraView& eye, Texture* screenTarget) {
    const Rect pixels = eye.Pixels(), seen = pixels.WithAspect(screen.Size());
    // Counts from the first row, which is at the top: in a target 1000 high, a part from 100 to
    // 700 above the lower edge begins at row 300 and ends at 900.
    const float top = eye.TargetSize().y - seen.Top(), bottom = top + seen.height; // of its rows
    Begin(screenTarget);
    GLint shown = 0;
    // Remembers what stands for the screen, since binding the eye's texture replaces it.
    // Afterwards the eye is bound for reading and the screen for drawing, as the copy needs them.
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &shown);
    Begin(eye.target.get());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, GLuint(shown));
    const int width = int(screen.Size().x), height = int(screen.Size().y);
    // A window counts its rows from below, so there the first row goes to `height` and the picture
    // is turned over; a texture takes it as it is.
    glBlitFramebuffer(int(seen.x), int(top), int(seen.Right()), int(bottom), 0, screenTarget ? 0 : height,
                      width, screenTarget ? height : 0, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

/// The rest of the bound target, which the other eye has, stays as it is.
void Drawing::State::SeeOnly(const CameraView& view, const Texture* target) {
    const Rect pixels = view.Pixels();
    // For a texture it is counted from the top, as its first row is there.
    const float low = target ? view.TargetSize().y - pixels.Top() : pixels.y;
    glViewport(int(pixels.x), int(low), int(pixels.width), int(pixels.height));
    // A view that fills its target needs no scissor, and none is set. After any other view the
    // scissor stays on until the caller turns it off.
    if (pixels.Size() == view.TargetSize())
        return;
    glEnable(GL_SCISSOR_TEST);
    glScissor(int(pixels.x), int(low), int(pixels.width), int(pixels.height));
}

// One triangle covers the viewport. No vertex array is bound, so the shader has to find the
// corners by itself. If the material can't be used, the target stays as it was.
void Drawing::State::Fill(const Material& material) {
    if (!shaders.Use(material, textures))
        return;
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_BLEND);
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

Picture Drawing::State::Read(Texture& target) {
    Picture picture{target.Width(), target.Height(), {}};
    // Four bytes for each pixel; the cast comes first, so that the product isn't computed as an
    // int.
    picture.pixels.resize(std::size_t(picture.width) * picture.height * 4);
    textures.BindAsTarget(target);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    return picture;
}

Picture Drawing::Capture() {
    if (!_state || _statistics.drawnFrames == 0)
        return {};
    State& state = *_state;
    TextureRef shown = state.picture;
    const Vector2& size = state.screen.Size();
    if (!shown) // a window gives its picture away, so it is drawn once more
        shown = std::make_shared<Texture>(int(size.x), int(size.y), Texture::Format::Color);
    // A kept picture will do if it is finished. Otherwise all is drawn with full effort, without a
    // film and without counting in the statistics.
    if (!state.picture || state.IsUnfinished()) {
        DrawingStatistics ignored;
        state.Draw(Runtime::Current().Scene(), shown.get(), Effort::Whole, ignored);
    }
    return Opaque(state.Read(*shown));
}

Picture Drawing::CaptureEye(const Camera& camera) {
    if (!_state || camera.Eyes().empty())
        return {};
    const CameraView& eye = camera.Eyes().front();
    const Vector2 size = eye.PixelSize();
    const auto target = std::make_shared<Texture>(int(size.x), int(size.y), Texture::Format::Color);
    // Without a share, the eye's picture fills a target of its own, even if it has only half of
    // the headset's.
    _state->DrawAside(camera, {.projection = eye.projection, .target = target});
    return Opaque(_state->Read(*target));
}

Picture Drawing::Capture(const Camera& camera, int width, int height) {
    if (!_state)
        return {};
    const auto target = std::make_shared<Texture>(width, height, Texture::Format::Color);
    _state->DrawAside(camera, camera.PictureView(target));
    // Keeps the opacity, unlike the captures above, so a clear background stays clear.
    return Read(target);
}

void Drawing::State::DrawAside(const Camera& camera, const CameraView& view) {
    // A change that the screen hasn't shown yet is noted first, because the last line throws away
    // whatever is marked by then.
    changed |= camera.Scene().TakeVisibleChange();
    DrawingStatistics ignored;
    // Its own, so that the entry with what the camera has shown in its usual place isn't touched.
    DrawnMeshes drawn(shaders, textures, meshes);
    meshes.Begin(Effort::Whole);
    Draw(camera, {&view, 1}, MeshesSeenBy(camera, {&view, 1}), drawn, view.target.get(),
         Canvas::All(Runtime::Current().Scene()), Effort::Whole, ignored);
    camera.Scene().TakeVisibleChange(); // all is as it was
}

Picture Drawing::Read(const TextureRef& target) {
    if (!_state || !target)
        return {};
    Picture picture = _state->Read(*target);
    for (std::size_t i = 0; i < picture.pixels.size(); i += 4) {
        const unsigned opacity = picture.pixels[i + 3];
        // Nothing to undo at 255, and at 0 it would be a division by zero.
        if (opacity == 0 || opacity == 255)
            continue;
        for (std::size_t channel = i; channel < i + 3; ++channel) // drawn colours are multiplied by it
            picture.pixels[channel] =
                std::uint8_t(std::min(255u, (picture.pixels[channel] * 255 + opacity / 2) / opacity));
    }
    return picture;
}

void Drawing::BindForReading(const TextureRef& target) {
    if (_state && target)
        _state->textures.BindAsTarget(*target);
}

void Drawing::FollowScreen(bool follows) {
    if (_window)
        _window->FollowScreen(follows);
}

void Drawing::BeginFilm(int width, int height, int samples, TakePicture take) {
    if (!_state)
        return;
    _state->film = std::make_unique<FilmedView>(width, height, std::move(take));
    // There are just two choices: 2 and 8 both become four samples.
    _state->filmSamples = samples > 1 ? Samples::Four : Samples::One;
    // Made even if the film is read from the screen, since its size tells whether the two look
    // alike.
    _state->filmPicture = std::make_shared<Texture>(width, height, Texture::Format::Color);
    _state->changed = true; // it begins with what is seen now
}

void Drawing::BeginFilm(int width, int height, int samples, const Material& material, TakePicture take) {
    BeginFilm(width, height, samples, std::move(take));
    if (_state)
        _state->filmMaterial = std::make_unique<const Material>(material);
}

void Drawing::EndFilm() {
    if (!_state || !_state->film)
        return;
    // Pictures still under way are handed over before the film goes.
    _state->film->DeliverAll();
    _state->film = nullptr;
    _state->filmMaterial = nullptr;
    _state->filmPicture = nullptr;
    // Frees the meshes' memory for the film, which the cameras would hold on to as long as they
    // exist.
    std::erase_if(_state->drawn, [](const auto& one) { return one.view == State::FilmView; });
}

Result<> Drawing::Upload(const Texture3DRef& texture) {
    // Without a device this counts as a success, so that callers go on as usual.
    return _state ? _state->textures.Upload(*texture) : Result<>();
}

int Drawing::LongestVolume() const { return _state ? _state->textures.LongestVolume() : 2048; }

// The target must not be null; unlike in `Read`, that isn't tested.
void Drawing::Fill(const TextureRef& target, const Material& material) {
    if (!_state)
        return;
    _state->textures.BindAsTarget(*target);
    _state->Fill(material);
    glFlush(); // the device draws while others go on
}

} // namespace Engine
