/*
 * Records films of a running scene and watches them with the film reader. The fixture's camera
 * shows a plain background whose colour changes over time, so a film's pictures tell when they
 * were taken. Capturing starts and stops by call, while the finished file is announced later
 * through an event, for which the tests keep running frames. The tests at the end skip the files
 * in part and take pixels straight from the drawing side, to check edges, the placing of the
 * subject and a panorama.
 */
#include "engine/film/MovieCapture.h"

#include "engine/Screen.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/files/Files.h"
#include "engine/film/FilmReader.h"
#include "engine/film/Sound.h"
#include "tests/SceneTest.h"

#include <cmath>
#include <optional>

using namespace Engine;

namespace {

class MovieCaptureTest : public SceneTest {
protected:
    // Both sides are odd; films come out at 160 x 120.
    MovieCaptureTest() : SceneTest({.size = {161, 121}}) {
        _camera = Add<Camera>("Camera");
        _camera->SetGlow(0);
        _capture = Add<MovieCapture>("Capture");
        _capture->SetFolder(Folder() / "Films");
        // Called when the film is done or has failed, which is what WaitForFilm waits for. An
        // empty reason means success.
        _capture->OnStopped.Add([this](const std::filesystem::path& file, const Result<>& result) {
            _file = file;
            _whyNot = result ? "" : result.Why();
        });
    }

    void Show(const Color& color, float seconds) {
        _camera->SetBackground(color);
        RunFor(seconds);
    }
    // Frames must go on for the event to come. The file isn't reset afterwards, so a test can wait
    // for one film only.
    void WaitForFilm() {
        while (!_file)
            Frame();
    }
    struct Seen {
        int pictures = 0;
        Picture first, last;
        // Samples beyond 5000 either way, half the height of the test's sound, so slight noise
        // from compression doesn't count.
        std::size_t loudSamples = 0;
    };
    static Seen Watch(const std::filesystem::path& file) {
        Seen seen;
        const auto film = FilmReader::Open(file);
        EXPECT_TRUE(film) << film.Why();
        if (!film)
            return seen;
        for (auto piece = (*film)->Next(); piece && *piece; piece = (*film)->Next()) {
            seen.loudSamples += std::size_t(std::ranges::count_if(
                (*piece)->sound, [](std::int16_t sample) { return std::abs(sample) > 5000; }));
            if ((*piece)->picture.width == 0)
                continue;
            // The first picture is copied before the line below moves it away.
            if (seen.pictures++ == 0)
                seen.first = (*piece)->picture;
            seen.last = std::move((*piece)->picture);
        }
        return seen;
    }
    // Counts every entry, so unfinished files left beside a film are noticed as well.
    static int Files(const std::filesystem::path& folder) {
        int files = 0;
        for ([[maybe_unused]] const auto& entry : std::filesystem::directory_iterator(folder))
            ++files;
        return files;
    }

    Handle<Camera> _camera;
    Handle<MovieCapture> _capture;
    std::optional<std::filesystem::path> _file;
    std::string _whyNot;
};

constexpr Color Red{0.8f, 0.1f, 0.1f, 1}, Blue{0.1f, 0.1f, 0.8f, 1};

/// A triangle at this place.
MeshRef FacingTheMiddle(const Vector3& place) {
    // The axis must not be parallel to the place, or the cross product would be zero and couldn't
    // be normalized. Places straight above or below therefore use z instead of y.
    const Vector3 axis = std::abs(place.x) + std::abs(place.z) < 1 ? Vector3(0, 0, 1) : Vector3(0, 1, 0);
    const Vector3 aside = glm::normalize(glm::cross(place, axis)) * 0.7f,
                  up = glm::normalize(glm::cross(place, aside)) * 0.5f;
    // The triangle is 1.4 wide and 1 high and stands square to the line from the origin. In the
    // order 0, 2, 1 the cross product of its edges points back to the origin, so its front is seen
    // from there.
    return std::make_shared<const Mesh>(std::vector<MeshVertex>{{.position = place - aside - up},
                                                                {.position = place + aside - up},
                                                                {.position = place + up}},
                                        std::vector<std::uint32_t>{0, 2, 1});
}

// The upper left pixel is enough, as the whole picture has one colour.
bool IsRed(const Picture& picture) { return !picture.pixels.empty() && picture.pixels[0] > 150; }

} // namespace

TEST_F(MovieCaptureTest, RecordsAsLongAsItLastsWhateverIsDrawnMeanwhile) {
    Show(Red, 0.5f);
    _capture->StartCapture();
    EXPECT_TRUE(_capture->File().string().ends_with(".mp4"));
    Show(Red, 1);
    Show(Blue, 0.5f);
    runtime->Screen().SetResolution({200, 90}, false); // the film's pictures stay as large as they are
    Show(Blue, 0.5f);
    _capture->StopCapture();
    WaitForFilm();
    ASSERT_EQ(_whyNot, "");
    const Seen seen = Watch(*_file);
    // Two seconds at 30 pictures each; the half second before the start isn't among them.
    EXPECT_EQ(seen.pictures, 60);
    EXPECT_EQ(seen.first.width, 160);
    EXPECT_EQ(seen.first.height, 120);
    EXPECT_TRUE(IsRed(seen.first));
    EXPECT_FALSE(IsRed(seen.last));
    // Only the film itself may be left in the folder.
    EXPECT_EQ(Files(Folder() / "Films"), 1);
}

TEST_F(MovieCaptureTest, KeepsFilmsThatFollowAtOnce) {
    for (int films = 0; films < 3; ++films) {
        // Starts again while the film before may still be being finished, so the three need
        // different names and may not disturb each other.
        _capture->StartCapture();
        Show(Red, 0.1f);
        _capture->StopCapture();
    }
    // Ending the program has to wait until all three films are written.
    Restart();
    EXPECT_EQ(Files(Folder() / "Films"), 3);
}

TEST_F(MovieCaptureTest, RecordsWhatIsHeard) {
    _capture->StartCapture();
    Show(Red, 0.5f);
    Sound loud{std::vector<std::int16_t>(4000, 10000), 8000}; // half a second
    // Without a device nothing sounds in the room, but the film must still get it.
    const auto played = PlayedSound::Play(loud, PlayedSound::Device::None);
    ASSERT_TRUE(played) << played.Why();
    Show(Red, 1);
    // Ten pieces of 400 samples at 8000 a second are again half a second. They are handed over at
    // once and have to follow one another; laid over each other they would last only 0.05.
    for (int i = 0; i < 10; ++i) // in pieces, as voices come
        TellListener(this, std::span(loud.samples).first(400), loud.rate);
    Show(Red, 1);
    _capture->StopCapture();
    WaitForFilm();
    // Half a second from the played sound and half from the pieces.
    EXPECT_NEAR(double(Watch(*_file).loudSamples) / FilmReader::SoundRate, 1, 0.1);
}

TEST_F(MovieCaptureTest, LeavesAWholeFilmWhenTheProgramEnds) {
    _capture->StartCapture();
    // Asked before the restart, after which the old component can't be used.
    const std::filesystem::path file = _capture->File();
    Show(Red, 0.5f);
    // The film takes its final name only when it is whole.
    EXPECT_FALSE(std::filesystem::exists(file));
    Restart();
    // Half a second at 30 pictures a second.
    EXPECT_EQ(Watch(file).pictures, 15);
    EXPECT_EQ(Files(Folder() / "Films"), 1);
}

TEST_F(MovieCaptureTest, TellsWhyItStopsByItself) {
    // A file with the folder's name keeps the folder from being made, so the film can't be
    // written. Nobody stops the capture below; it has to end by itself.
    ASSERT_TRUE(WriteFile(Folder() / "Films", "a file where the folder would be"));
    _capture->StartCapture();
    _camera->SetBackground(Red);
    WaitForFilm();
    EXPECT_NE(_whyNot, "");
    EXPECT_FALSE(_capture->IsCapturing());
}

TEST_F(MovieCaptureTest, EdgesAreAsSmoothAsAskedAlsoWhileSomethingMoves) {
    MeshRenderer& mark = Scene().Create("Mark").Add<MeshRenderer>();
    mark.SetMesh(FacingTheMiddle({0, 0, 3}));
    mark.SetMaterial(std::make_shared<const Material>(
        *Material::Parse("<Material shader=\"surface\" roughness=\"1\" color=\"#FF0000\"/>")));
    _camera->SetBackground({0, 0, 0, 1});
    for (const int samples : {4, 1}) {
        std::size_t between = 0; // pixels that are neither red nor black
        runtime->Drawing().BeginFilm(160, 120, samples, [&](const std::uint8_t* pixels, double) {
            // Starts anew for every picture, so the number of the last one is left.
            between = 0;
            for (std::size_t i = 0; i < 160 * 120 * 4; i += 4)
                between += pixels[i] > 20 && pixels[i] < 120;
        });
        for (int frame = 0; frame < 10; ++frame) {
            // The slanting edges cross pixels partly, and as the triangle turns by 3 degrees a
            // frame, smoothing that gathers samples from a picture at rest wouldn't help.
            mark.Transform().SetLocalEuler({0, 0, float(frame) * 3});
            Frame();
        }
        // Has to come before the count goes out of scope, as the callback writes to it.
        runtime->Drawing().EndFilm();
        // Smooth edges must appear with four samples and must be missing with one.
        EXPECT_EQ(between > 20, samples > 1) << between;
    }
}

TEST_F(MovieCaptureTest, ShowsThingsWhereTheyStandWithoutWindowsWhileTheScreenStays) {
    MeshRenderer& mark = Scene().Create("Mark").Add<MeshRenderer>();
    mark.SetMesh(FacingTheMiddle({1, 0, 3}));
    mark.SetMaterial(std::make_shared<const Material>(
        *Material::Parse("<Material shader=\"surface\" roughness=\"1\" color=\"#FF0000\"/>")));
    _camera->SetBackground({0, 0, 0, 1});
    struct Columns {
        // Out of range on purpose, so the first red pixel replaces both.
        int first = 1000, last = -1;
        float Middle() const { return float(first + last) / 2; }
        int Width() const { return last - first; }
    };
    const auto redColumns = [](const std::uint8_t* pixels, int width, int height) {
        Columns red;
        for (int i = 0; i < width * height; ++i) {
            if (pixels[4 * i] > 60)
                red = {std::min(red.first, i % width), std::max(red.last, i % width)};
        }
        return red;
    };
    const auto screen = [&] {
        const Picture picture = runtime->Drawing().Capture();
        return redColumns(picture.pixels.data(), picture.width, picture.height);
    };
    Frame();
    // The width before the camera gets its smaller place is the measure for the films.
    const int width = screen().Width();
    _camera->SetPlace({{0.3f, 0}, 0.4f}); // windows lie at the left
    Frame();
    const Columns beside = screen();
    // Both subjects have their middle at 0.575, from 0.1 + 0.95 / 2 and -0.9 + 2.95 / 2, and are
    // brought to column 80 of 160. Without a subject the thing stays right of the middle, at 80 +
    // 0.575 * 60, about 115. The wide subject must fit 2.95 into 160 pixels, 54 for a unit instead
    // of 60, which makes the thing 0.9 times as large.
    const struct {
        const char* what;
        Rect subject;
        int height;
        float middle, size;
    } cases[] = {{"all there is", {}, 120, 115, 1},
                 {"a thing, in the middle", {0.1f, -0.5f, 0.95f, 1}, 120, 80, 1},
                 {"a wide thing in a narrow film", {-0.9f, -0.5f, 2.95f, 1}, 240, 80, 0.9f}};
    for (const auto& [what, subject, height, middle, size] : cases) {
        Columns filmed;
        _camera->SetSubject(subject);
        runtime->Drawing().BeginFilm(160, height, 1,
                                     [&, height = height](const std::uint8_t* pixels, double) {
                                         filmed = redColumns(pixels, 160, height);
                                     });
        Frame();
        runtime->Drawing().EndFilm();
        EXPECT_NEAR(filmed.Middle(), middle, 3) << what;
        EXPECT_NEAR(filmed.Width(), width * size, 4) << what;
        // Filming with another subject must leave the screen's own picture where it was.
        EXPECT_EQ(screen().first, beside.first) << what;
        EXPECT_EQ(screen().last, beside.last) << what;
    }
}

TEST_F(MovieCaptureTest, APanoramaShowsAllAroundTheViewer) {
    constexpr struct {
        const char* color;
        Vector3 place; // from the viewer, who looks along z
        // Across, the angle around the viewer goes from behind over the left, the front and the
        // right to behind again; down, from above to below. The last mark stands 45 degrees to the
        // left, 0.5 - 45 / 360 = 0.375, and 35.3 degrees up, 0.5 - 35.3 / 180 = 0.304.
        Vector2 seen;  // as shares from the upper left
    } marks[] = {{"#FFFF00", {0, 0, 3}, {0.5f, 0.5f}},     {"#FF0000", {-3, 0, 0}, {0.25f, 0.5f}},
                 {"#00FF00", {3, 0, 0}, {0.75f, 0.5f}},    {"#FFFFFF", {0, 0, -3}, {0.01f, 0.5f}},
                 {"#FF00FF", {0, 3, 0}, {0.3f, 0.01f}},    {"#00FFFF", {0, -3, 0}, {0.7f, 0.99f}},
                 {"#0000FF", {-2, 2, 2}, {0.375f, 0.304f}}};
    // The marks are its children, so their places count from here and turn with it. The camera
    // below takes the same position and the same turn of 30 degrees.
    SceneObject& viewer = Scene().Create("Viewer");
    viewer.Transform().SetPosition({1, 2, 3});
    viewer.Transform().SetLocalEuler({0, 30, 0});
    for (const auto& [color, place, seen] : marks) {
        MeshRenderer& mark = Scene().Create(color, &viewer.Transform()).Add<MeshRenderer>();
        mark.SetMesh(FacingTheMiddle(place));
        mark.SetMaterial(std::make_shared<const Material>(*Material::Parse(
            std::string("<Material shader=\"surface\" roughness=\"1\" color=\"") + color + "\"/>")));
    }
    _camera->SetBackground({0, 0, 0, 1});
    _camera->Transform().SetPosition({1, 2, 3});
    _camera->Transform().SetLocalEuler({20, 30, 0}); // the horizon stays level
    _capture->SetResolution({256, 128});
    // Size and panorama are set before the capture starts.
    _capture->SetPanorama(_camera, 128, 0);
    _capture->StartCapture();
    RunFor(0.2f);
    _capture->StopCapture();
    WaitForFilm();
    const Picture picture = Watch(*_file).last;
    // The offsets below count on this width.
    ASSERT_EQ(picture.width, 256);
    for (const auto& [color, place, seen] : marks) {
        const auto x = std::size_t(seen.x * 256), y = std::size_t(seen.y * 128);
        const std::uint8_t* pixel = &picture.pixels[(y * 256 + x) * 4];
        // Rebuilds the mark's colour from the pixel, with a channel above 60 as FF and otherwise
        // 00, so shading and compression don't matter. A miss gives the background, #000000, or a
        // neighbour's colour.
        std::string found = "#";
        for (int channel = 0; channel < 3; ++channel)
            found += pixel[channel] > 60 ? "FF" : "00";
        EXPECT_EQ(found, color) << int(pixel[0]) << ' ' << int(pixel[1]) << ' ' << int(pixel[2]);
    }
}
