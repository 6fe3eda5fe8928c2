/*
 * Checks how meshes are drawn and read from files. The scene tests put balls before a camera at z
 * = -4 and look at pixels in the middle row, or at the number of draw calls, which tells what was
 * drawn anew and what was taken from a kept picture. Several of them compare such a kept picture
 * with one drawn from scratch. The file tests build a tiny binary glTF model in memory, damage it
 * in various ways and pass it to the readers without a runtime.
 */
#include "engine/drawing/Mesh.h"

#include "engine/Template.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "engine/ui/Image.h"
#include "engine/xr/HeadsetRig.h"
#include "tests/SceneTest.h"

#include <glm/gtc/matrix_transform.hpp>

#include <algorithm>
#include <cstdlib>
#include <cstring>

using namespace Engine;

namespace {

constexpr int Size = 100;

/// A ball of radius 1, without normals.
MeshRef Ball(std::array<std::uint8_t, 4> paint = {}) {
    // 17 rings of 32 vertices make 544, where both poles are 32 vertices in one place. 16 bands of
    // 32 squares with two triangles each make 1024 triangles.
    constexpr int Rings = 16, Sides = 32;
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    for (int ring = 0; ring <= Rings; ++ring) {
        for (int side = 0; side < Sides; ++side) {
            const float down = 3.14159265f * float(ring) / Rings, around = 6.2831853f * float(side) / Sides;
            vertices.push_back({.position = {std::sin(down) * std::cos(around), std::cos(down),
                                             std::sin(down) * std::sin(around)},
                                .paint = paint});
            // The last ring closes the band above it and has none below; starting triangles here
            // would name vertices that don't exist.
            if (ring == Rings)
                continue;
            const auto at = [&](int r, int s) {
                // The side wraps around, so that side 31 is joined to side 0 of the same ring.
                return std::uint32_t((ring + r) * Sides + (side + s) % Sides);
            };
            corners.insert(corners.end(), {at(0, 0), at(0, 1), at(1, 0), at(0, 1), at(1, 1), at(1, 0)});
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), corners);
}

class MeshTest : public SceneTest {
protected:
    MeshTest() : SceneTest({.size = {Size, Size}}) {}

    Handle<MeshRenderer> AddBall(const Vector3& position, const char* color) {
        const Handle<MeshRenderer> ball = Add<MeshRenderer>("Ball");
        ball->SetMesh(Ball());
        // The parsed result is used without a check, so the colour has to be one that the
        // material's text can hold, such as #FF0000.
        ball->SetMaterial(std::make_shared<const Material>(*Material::Parse(
            std::string(
                "<Material shader=\"surface\" roughness=\"0.6\" specular=\"0.04\" wrap=\"0.1\" color=\"") +
            color + "\"/>")));
        ball->Transform().SetPosition(position);
        return ball;
    }
    /// With these layers, into a texture or on the screen.
    Handle<Camera> AddCamera(std::uint32_t layers, const TextureRef& target) {
        const Handle<Camera> camera = AddCamera();
        camera->SetLayers(layers);
        camera->SetTarget(target);
        return camera;
    }
    Handle<Camera> AddCamera() {
        const Handle<Camera> camera = Add<Camera>("Camera");
        // Without a glow the empty background is black, and the tests compare it with exactly 0.
        camera->SetGlow(0);
        // The camera looks along +z, so a smaller z is nearer. A unit ball at the origin starts 3
        // metres away, and anything below -4 is behind the camera.
        camera->Transform().SetPosition({0, 0, -4});
        return camera;
    }
    Picture Shown() {
        Frame();
        return runtime->Drawing().Capture();
    }
    std::size_t DrawCalls() {
        // Forces a frame although nothing may have changed. A count of 0 then means that the kept
        // picture was enough, not that the count is left over from an earlier frame.
        Scene().MarkVisibleChange();
        Frame();
        return runtime->Drawing().Statistics().drawCalls;
    }
    /// Of what is kept from a picture that is drawn anew. The order decides how edges are rounded.
    int Difference(Camera& camera) {
        // The first capture reads what the last frame left on the screen; the second has the
        // camera draw everything again. Both have to be Size by Size, as one index runs through
        // both.
        const Picture kept = runtime->Drawing().Capture();
        const Picture whole = runtime->Drawing().Capture(camera, Size, Size);
        int largest = 0;
        for (std::size_t i = 0; i < kept.pixels.size(); ++i)
            largest = std::max(largest, std::abs(kept.pixels[i] - whole.pixels[i]));
        return largest;
    }
};

/// For a volume as dense as this number says.
std::shared_ptr<const Material> Fog(std::uint8_t density) {
    // This material belongs to the volume pass, and its shader is found by a path relative to the
    // shaders' place.
    Material fog("../tests/data/shaders/fog", DrawingPass::Volume);
    fog.Set("color", Color{1, 1, 1, 1});
    // A single value fills the whole volume, so the density is the same everywhere in it.
    fog.Set("values", std::make_shared<Texture3D>(1, 1, 1, Texture3D::Format::R8, std::vector{density}));
    return std::make_shared<const Material>(std::move(fog));
}

/// From the upper left.
Vector3 At(const Picture& picture, int x, int y) {
    // Rows are read as they are stored, without turning them around, and alpha is left out.
    const std::uint8_t* pixel = &picture.pixels[(std::size_t(y) * picture.width + x) * 4];
    return {pixel[0], pixel[1], pixel[2]};
}

/// One triangle in a binary glTF file, with a coarser level of the same corners.
std::string ModelFile(std::uint8_t lastCorner, const std::string& nodes = R"([{"mesh":0}])",
                      const std::string& levels = R"([{"indices":1,"error":0.5}])") {
    // Three corners of three floats, 36 bytes. They lie to the right of x = 0, so that mirroring
    // shows in the extent.
    const float positions[] = {1, 0, 0, 2, 0, 0, 1, 3, 0};
    std::string data(reinterpret_cast<const char*>(positions), sizeof positions);
    // First the three indices of the triangle and a byte of padding, then three occlusion values
    // at a distance of 4 bytes. With the positions this makes 36 + 4 + 12 = 52 bytes, the length
    // that the JSON states.
    data += std::string{0, 1, char(lastCorner), 0, 10, 0, 0, 0, 20, 0, 0, 0, 30, 0, 0, 0};
    // The coarser level uses accessor 1, the same indices as the mesh itself. Callers replace the
    // nodes or the levels with text of their own to make unsound files.
    std::string json = R"({"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0]}],"nodes":)" + nodes +
                       R"(,
        "buffers":[{"byteLength":52}],"bufferViews":[{"buffer":0,"byteLength":36},
        {"buffer":0,"byteOffset":36,"byteLength":4},{"buffer":0,"byteOffset":40,"byteLength":12,"byteStride":4}],
        "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3","min":[1,0,0],"max":[2,3,0]},
        {"bufferView":1,"componentType":5121,"count":3,"type":"SCALAR"},
        {"bufferView":2,"componentType":5121,"count":3,"type":"SCALAR"}],
        "meshes":[{"extras":{"levels":)" +
                       levels + R"(},
        "primitives":[{"attributes":{"POSITION":0,"_OCCLUSION":2},"indices":1}]}]})";
    // Chunks have to end at a multiple of 4 bytes, and JSON is padded with spaces: 601 bytes would
    // become 604.
    json.resize((json.size() + 3) / 4 * 4, ' ');
    const auto number = [](std::size_t value) {
        const auto bytes = std::uint32_t(value);
        return std::string(reinterpret_cast<const char*>(&bytes), 4);
    };
    // The whole length counts 12 bytes of file header and 8 for each of the two chunk headers, 28
    // in all. The length of 4 is given with BIN because its last byte is zero, where a plain C
    // string would end.
    return "glTF" + number(2) + number(28 + json.size() + data.size()) + number(json.size()) + "JSON" + json +
           number(data.size()) + std::string("BIN\0", 4) + data;
}

} // namespace

TEST_F(MeshTest, TheNearerMeshHidesTheOtherAndLightComesFromTheUpperLeft) {
    const Handle<Camera> camera = AddCamera();
    const Handle<MeshRenderer> red = AddBall({0, 0, 0}, "#FF0000");
    AddBall({0, 0, 3}, "#00FF00");
    const auto target = std::make_shared<Texture>(Size, Size, Texture::Format::Color);
    const auto check = [](const Picture& picture) {
        EXPECT_GT(At(picture, 50, 50).r, 150);
        EXPECT_LT(At(picture, 50, 50).g, 100);
        // Both places are on the red ball, one up and to the left of the middle, the other down
        // and to the right.
        EXPECT_GT(At(picture, 42, 42).r, At(picture, 60, 60).r + 20);
        EXPECT_EQ(At(picture, 5, 5), Vector3(0));
    };
    check(Shown());
    // A capture of one's own takes another path than the screen and has to look the same.
    check(runtime->Drawing().Capture(*camera, Size, Size));

    // Now the green ball at 3 is the nearer one. It was added later and the red one moved, so
    // neither order of creation nor an old depth may decide.
    red->Transform().SetPosition({0, 0, 6});
    EXPECT_GT(At(Shown(), 50, 50).g, 150);
}

TEST_F(MeshTest, OnlyWhatACameraCanSeeIsDrawn) {
    const Handle<Camera> camera = AddCamera();
    const Handle<MeshRenderer> ball = AddBall({0, 0, 0}, "#FFFFFF");
    const auto drawn = [this] {
        Frame();
        return runtime->Drawing().Statistics().drawCalls;
    };
    EXPECT_EQ(drawn(), 1);
    // To the right, below, and behind the camera: at z = -6 the ball reaches from -7 to -5, while
    // the camera is at -4.
    for (const Vector3& outside : {Vector3(9, 0, 0), Vector3(0, -9, 0), Vector3(0, 0, -6)}) {
        ball->Transform().SetPosition(outside);
        EXPECT_EQ(drawn(), 0);
    }
    ball->Transform().SetPosition({0, 0, 0});
    EXPECT_EQ(drawn(), 1);
    // Objects are on layer 0 unless told otherwise, so this mask leaves out just the ball's bit.
    camera->SetLayers(~1u);
    EXPECT_EQ(drawn(), 0);
    camera->SetLayers(1);
    EXPECT_EQ(drawn(), 1);
    ball->Object().SetActive(false);
    EXPECT_EQ(drawn(), 0);
}

TEST_F(MeshTest, ARendererLooksSelectedOrLikeGlassByItself) {
    AddCamera();
    const Handle<MeshRenderer> red = AddBall({0, 0, 0}, "#FF0000"), green = AddBall({0, 0, 3}, "#00FF00");
    const Vector3 usual = At(Shown(), 50, 50);

    // The property belongs to the renderer and not to the material, so the material can be
    // exchanged without losing it.
    red->SetFloat("_EnableHighlight", 1);
    const Vector3 selected = At(Shown(), 50, 50);
    EXPECT_GT(selected.g, selected.r + 40);
    red->SetMaterial(green->Material());
    EXPECT_GT(At(Shown(), 50, 50).b, 80); // still selected
    // Makes another ball just for its red material. It lies at z = -9, behind the camera, and
    // doesn't show.
    red->SetMaterial(AddBall({0, 0, -9}, "#FF0000")->Material());
    red->ClearProperty("_EnableHighlight");
    // Equal and not merely similar: clearing the property must leave no trace of the highlight.
    EXPECT_EQ(At(Shown(), 50, 50), usual);

    // Glass lets through what is behind it, but not the glass behind it.
    red->SetFloat("_Fade", 1);
    red->SetColor("_FadeColor", {1, 1, 1, 0.06f});
    // The green ball shines through strongly, while a little of the red one remains.
    const Vector3 through = At(Shown(), 50, 50);
    EXPECT_GT(through.g, 130);
    EXPECT_GT(through.r, 8);
    green->SetFloat("_Fade", 1);
    green->SetColor("_FadeColor", {1, 1, 1, 0.06f});
    // Once the green ball is glass too, the red glass in front no longer shows it.
    EXPECT_LT(At(Shown(), 50, 50).g, 30);
    red->ClearProperties();
    EXPECT_EQ(At(Shown(), 50, 50), usual);
}

TEST_F(MeshTest, WhatHoldsIsKept) {
    const Handle<Camera> camera = AddCamera();
    const Handle<MeshRenderer> left = AddBall({-0.6f, 0, 0}, "#FF0000"),
                               right = AddBall({0.6f, 0, 1}, "#00FF00");
    EXPECT_EQ(DrawCalls(), 2);
    // The frame is drawn, but both balls come from the kept picture.
    EXPECT_EQ(DrawCalls(), 0);
    right->SetFloat("_EnableHighlight", 1);
    // The left ball is untouched and stays as it was kept; just the changed one costs a call.
    EXPECT_EQ(DrawCalls(), 1);
    EXPECT_LE(Difference(*camera), 8);
    AddBall({0, 0.5f, 0.5f}, "#0000FF"); // behind the left one, before the right one
    // The new ball lies between the two in depth and is added to the kept picture with its depth,
    // so neither of the old ones is drawn again.
    EXPECT_EQ(DrawCalls(), 1);
    EXPECT_LE(Difference(*camera), 8);
    left->Object().SetActive(false);
    // Removing something uncovers what was behind it, which a kept picture doesn't hold. The two
    // balls that remain are drawn again, and the left one's former place has to be black.
    EXPECT_EQ(DrawCalls(), 2);
    EXPECT_EQ(At(runtime->Drawing().Capture(), 20, 60), Vector3(0));
}

TEST_F(MeshTest, SomethingClearCostsNothingElsewhere) {
    const Handle<Camera> camera = AddCamera();
    const Handle<MeshRenderer> left = AddBall({-1, 0, 1}, "#FF0000"), right = AddBall({1, 0, 1}, "#00FF00"),
                               glass = AddBall({-0.6f, 0, -0.6f}, "#FFFFFF");
    // The glass has a radius of 0.2 and stands before the left ball, away from the right one.
    glass->Transform().SetLocalScale(Vector3(0.2f));
    glass->SetFloat("_Fade", 1);
    glass->SetColor("_FadeColor", {1, 1, 1, 0.3f});
    DrawCalls();
    EXPECT_EQ(DrawCalls(), 0);
    right->SetFloat("_EnableHighlight", 1);
    // The right ball isn't behind the glass, so its change is one call and the glass isn't drawn
    // again.
    EXPECT_EQ(DrawCalls(), 1);
    EXPECT_LE(Difference(*camera), 8);

    left->SetFloat("_EnableHighlight", 1); // is seen through it
    // The change behind the glass needs the glass again as well. The bound leaves room for how
    // that is done but not for drawing everything many times.
    EXPECT_LT(DrawCalls(), 5);
    EXPECT_LE(Difference(*camera), 8);
    // A small ball between the glass and the left ball: the glass has to be blended over it and
    // not over the picture from before.
    AddBall({-0.7f, 0.1f, 0}, "#0000FF")->Transform().SetLocalScale(Vector3(0.2f));
    DrawCalls();
    EXPECT_LE(Difference(*camera), 8);
    glass->SetColor("_FadeColor", {1, 0, 1, 0.6f});
    DrawCalls();
    EXPECT_LE(Difference(*camera), 8);
    // Glass becomes solid again and moves from what is blended to what is kept.
    glass->ClearProperties();
    DrawCalls();
    EXPECT_LE(Difference(*camera), 8);
}

TEST_F(MeshTest, EachCameraKeepsItsOwnPicture) {
    // Numbers of layers, used as a shift for a camera's mask and as they are for an object.
    constexpr int Red = 1, Green = 2;
    const auto target = std::make_shared<Texture>(Size / 2, Size / 2, Texture::Format::Color);
    AddCamera(1 << Red, nullptr);
    AddCamera(1 << Green, target);
    AddCamera(1 << 3, std::make_shared<Texture>(8, 8, Texture::Format::Color)); // sees nothing
    const Handle<MeshRenderer> red = AddBall({0, 0, 0}, "#FF0000"), green = AddBall({0, 0, 0}, "#00FF00");
    red->Object().SetLayer(Red);
    green->Object().SetLayer(Green);
    const auto drawn = [this] {
        Scene().MarkVisibleChange();
        Frame();
        return runtime->Drawing().Statistics().drawCalls;
    };
    // Both balls are in the same place, but each is seen by one camera, and the third camera adds
    // nothing.
    EXPECT_EQ(drawn(), 2);
    EXPECT_EQ(drawn(), 0);
    EXPECT_GT(At(runtime->Drawing().Capture(), 50, 50).r, 150);
    EXPECT_LT(At(runtime->Drawing().Capture(), 50, 50).g, 100);
    // The target has half the size, so its middle is at 25.
    EXPECT_GT(At(runtime->Drawing().Read(target), 25, 25).g, 150);
    EXPECT_LT(At(runtime->Drawing().Read(target), 25, 25).r, 100);

    green->Transform().SetPosition({0.5f, 0, 0});
    // Just the picture in the texture is drawn again; the screen's camera doesn't see the green
    // ball.
    EXPECT_EQ(drawn(), 1);
    EXPECT_GT(At(runtime->Drawing().Capture(), 50, 50).r, 150);
}

TEST_F(MeshTest, TwoEyesSeeFromPlacesOfTheirOwn) {
    const Handle<Camera> head = AddCamera();
    std::vector<CameraView> eyes;
    for (const float aside : {-0.5f, 0.5f}) // wide apart, so that few pixels tell
        eyes.push_back({glm::perspectiveLH_NO(glm::radians(60.0f), 1.0f, 0.05f, 100.0f) *
                            glm::translate(Matrix4(1), Vector3(-aside, 0, 0)),
                        std::make_shared<Texture>(Size, Size, Texture::Format::Color)});
    head->SetEyes(eyes);
    const Handle<MeshRenderer> near = AddBall({0, 0, 0}, "#FF0000");
    AddBall({2.6f, 0, 0}, "#00FF00")->Transform().SetLocalScale(Vector3(0.5f)); // the right one sees it
    const auto drawn = [this] {
        Scene().MarkVisibleChange();
        Frame();
        return runtime->Drawing().Statistics().drawCalls;
    };
    const auto seen = [&](int eye, int x) { return At(runtime->Drawing().Read(eyes[eye].target), x, 50); };
    EXPECT_EQ(drawn(), 4);
    // At a distance of 4 metres 60 degrees show 2.31 metres to each side, about 21.7 pixels for a
    // metre. The red ball's middle is at pixel 61 for the left eye and at 39 for the right one, so
    // 78 and 22 tell the eyes apart. The green ball is at 95 for the right eye and out of the left
    // one's view.
    EXPECT_GT(seen(0, 78).r, 50);
    EXPECT_LT(seen(0, 22).r, 50);
    EXPECT_GT(seen(1, 22).r, 50);
    EXPECT_GT(seen(1, 95).g, 50);
    EXPECT_LT(seen(0, 95).g, 50);

    EXPECT_EQ(drawn(), 0);
    near->SetFloat("_EnableHover", 1);
    // One ball changed, and it is drawn again for each of the two eyes.
    EXPECT_EQ(drawn(), 2);

    // What is pointed at in the first picture lies there in the world, as seen by that eye.
    const Vector3 place = near->Transform().Position(), pixel = head->WorldToScreen(place);
    EXPECT_GT(pixel.x, 55);
    const Ray ray = head->ScreenToRay(Vector2(pixel));
    EXPECT_LT(glm::distance(ray.origin, head->Transform().PointToWorld({-0.5f, 0, 0})), 1e-4f);
    EXPECT_LT(glm::distance(ray.At(glm::distance(ray.origin, place)), place), 1e-3f);

    // Without eyes the camera draws to the screen again.
    head->SetEyes({});
    EXPECT_GT(At(Shown(), 50, 50).r, 150);
}

TEST_F(MeshTest, OnlyWhatIsSolidHidesAWindowInTheRoom) {
    // The templates below name a Canvas, so the interface's components are registered before they
    // are parsed.
    RegisterInterfaceComponents();
    SceneObject& user = Scene().Create("User");
    user.Add<HeadsetRig>();
    const Handle<Camera> eyes = AddCamera();
    eyes->Transform().SetParent(&user.Transform());
    // 400 units of 0.005 make a window of 2 metres at z = 0, behind the balls at -2.
    const Handle<Canvas> window =
        Template::Parse(
            R"(<Object name="Window" size="400 400" scale="0.005"><Canvas space="World"/></Object>)",
            "the test")
            ->Instantiate<Canvas>(Scene());
    SceneObject& area = Scene().CreateRect("Area", &window->Transform());
    AsRect(&area.Transform())->SetSize({400, 400});
    area.Add<Image>().SetColor({0, 0, 1, 1});
    const auto isSeen = [this](int x) { return At(Shown(), x, 50).b > 200; };
    const Handle<MeshRenderer> left = AddBall({-0.4f, 0, -2}, "#FF0000"),
                               right = AddBall({0.4f, 0, -2}, "#FF0000");
    for (const Handle<MeshRenderer>& ball : {left, right})
        ball->Transform().SetLocalScale(Vector3(0.3f));
    // Pixels of the middle row that the left and the right ball cover; 50 lies in the gap between
    // them.
    constexpr int Left = 33, Right = 67;
    EXPECT_TRUE(!isSeen(Left) && isSeen(50) && !isSeen(Right));

    left->SetFloat("_Fade", 1); // in the kept picture
    left->SetColor("_FadeColor", {1, 1, 1, 0.3f});
    EXPECT_TRUE(isSeen(Left) && !isSeen(Right));
    // A highlight changes how the ball looks but not that it is solid, so it goes on hiding the
    // window.
    right->SetFloat("_EnableHighlight", 1);
    EXPECT_TRUE(isSeen(Left) && !isSeen(Right));
    const Handle<MeshRenderer> behind = AddBall({-0.3f, 0, -1}, "#00FF00"); // the glass, before the window
    behind->Transform().SetLocalScale(Vector3(0.3f));
    EXPECT_TRUE(!isSeen(Left) && !isSeen(Right));
    // Gone before the next steps, which expect the window to be seen through the left glass again.
    behind->Object().Destroy();

    SceneObject& scan = Scene().Create("Scan");
    // Being moved under another object alone changes nothing; the ball keeps its place and still
    // hides the window.
    right->Transform().SetParent(&scan.Transform(), KeepPlace::World);
    EXPECT_TRUE(isSeen(Left) && !isSeen(Right));
    const Handle<MeshRenderer> volume = AddBall({0.4f, 0, -2}, "#FFFFFF"); // in which the right one lies now
    volume->SetMaterial(Fog(200));
    volume->Transform().SetParent(&scan.Transform(), KeepPlace::World);
    // The ball under the same parent as a volume no longer hides the window, and neither does the
    // volume, dense as it is. Without the ball, this stays so.
    EXPECT_TRUE(isSeen(Right));
    right->Object().Destroy();
    EXPECT_TRUE(isSeen(Left) && isSeen(Right));
}

TEST_F(MeshTest, OnlyHandsAreBeforeADialogueInTheRoom) {
    RegisterInterfaceComponents();
    SceneObject& user = Scene().Create("User");
    user.Add<HeadsetRig>();
    AddCamera()->Transform().SetParent(&user.Transform());
    const auto addWindow = [this](const char* canvas, float size, const Color& color) {
        const std::string text =
            std::string("<Object name=\"Window\" size=\"100 100\">") + canvas + "<Image/></Object>";
        const Handle<Canvas> window = Template::Parse(text, "the test")->Instantiate<Canvas>(Scene());
        // A canvas of 100 units is scaled to the given size in metres: size 2 gives a scale of
        // 0.02.
        window->Transform().SetLocalScale(Vector3(size / 100));
        window->Object().Get<Image>()->SetColor(color);
        return window;
    };
    const Handle<Canvas> dialogue = addWindow(R"(<Canvas space="World" order="99"/>)", 2, {0, 0, 1, 1});
    const Handle<MeshRenderer> hand = AddBall({-0.4f, 0, -1.5f}, "#00FF00"),
                               body = AddBall({0, 0, -2}, "#FF0000"); // around the hand
    hand->Transform().SetLocalScale(Vector3(0.2f));
    // The headset's user is the parent, which sets this ball apart from the body. Its place in the
    // world is kept, so the camera sees it where it was put.
    hand->Transform().SetParent(&user.Transform(), KeepPlace::World);
    const auto at = [this](int x) { return At(Shown(), x, 50); };
    constexpr int Left = 33, Right = 67;
    // The body reaches from x = -1 to 1 and lies nearer than the dialogue, yet blue shows in the
    // middle and on the right. The hand comes through, although the body encloses it.
    EXPECT_GT(at(Left).g, 100);
    EXPECT_GT(at(50).b, 200);
    EXPECT_GT(at(Right).b, 200);

    const Handle<Canvas> onHand = addWindow(R"(<Canvas space="World"/>)", 0.2f, {1, 1, 1, 1});
    // The hand's front is at -1.5 - 0.2 = -1.7, so this canvas floats just before it. As a child
    // of the hand it is shown over the dialogue as well.
    onHand->Transform().SetPosition({-0.4f, 0, -1.75f});
    onHand->Transform().SetParent(&hand->Transform(), KeepPlace::World);
    EXPECT_GT(at(Left).r, 200);

    // The canvas goes along with its parent, so neither of them may show here. That red stays low
    // also proves that the body is still covered.
    hand->Transform().SetPosition({-0.4f, 0, 1}); // behind the dialogue
    EXPECT_LT(at(Left).r, 50);
    dialogue->Object().SetActive(false);
    // The body was hidden by the dialogue alone and appears as soon as that is gone.
    EXPECT_GT(at(Right).r, 100);
}

TEST_F(MeshTest, EyesThatShareAPictureSeeWhatEachWouldSeeAlone) {
    const Handle<Camera> head = AddCamera();
    const Handle<MeshRenderer> solid = AddBall({-1.2f, 0.6f, 0}, "#FF0000"),
                               glass = AddBall({0.5f, 0.8f, -0.5f}, "#00FF00"),
                               cut = AddBall({0.9f, -0.8f, 0}, "#0000FF"),
                               fog = AddBall({-0.8f, -0.8f, 0}, "#FFFFFF");
    // The four balls take different ways through the drawing: an outline under the pointer, glass,
    // a cut and a volume. Any of them could go wrong by itself when two eyes share a target.
    solid->SetFloat("_EnableHover", 1);
    head->SetOutline({1, 1, 0, 1});
    glass->SetFloat("_EnableFade", 1);
    glass->SetColor("_FadeColor", {1, 0, 1, 0.5f});
    cut->SetCut(std::make_shared<const Cut>(cut->Transform(), Vector4(0.3f, 0, 1, 0)));
    fog->SetMaterial(Fog(90));

    const auto both = std::make_shared<Texture>(2 * Size, Size, Texture::Format::Color);
    std::vector<CameraView> apart, together;
    for (const float side : {0.0f, 1.0f}) {
        const Matrix4 projection = glm::perspectiveLH_NO(glm::radians(60.0f), 1.0f, 0.05f, 100.0f) *
                                   glm::translate(Matrix4(1), Vector3(0.3f - 0.6f * side, 0, 0));
        apart.push_back({projection, std::make_shared<Texture>(Size, Size, Texture::Format::Color)});
        // The area is given in parts of the texture: the left eye has x from 0 to 0.5, the right
        // one from 0.5 to 1. With a width of 200 both get the same 100 by 100 pixels as alone.
        together.push_back({projection, both, {side / 2, 0, 0.5f, 1}});
    }
    head->SetEyes(apart);
    // Both ways get time to come to rest, so that finished pictures are compared.
    RunFor(0.5f);
    const Picture alone[] = {runtime->Drawing().Read(apart[0].target),
                             runtime->Drawing().Read(apart[1].target)};
    head->SetEyes(together);
    RunFor(0.5f);
    const Picture shared = runtime->Drawing().Read(both);
    int different = 0;
    for (int eye = 0; eye < 2; ++eye) {
        for (int i = 0; i < Size * Size; ++i)
            different += glm::distance(At(alone[eye], i % Size, i / Size),
                                       At(shared, i % Size + eye * Size, i / Size)) > 20;
    }
    EXPECT_LT(different, 20); // edges are rounded in another way
    // Guards the comparison itself: if both eyes were drawn from one place, the halves would agree
    // here.
    EXPECT_GT(glm::distance(At(shared, 25, 40), At(shared, 25 + Size, 40)), 20); // they stand apart
}

TEST_F(MeshTest, APictureOfACameraChangesNothingOnTheScreen) {
    const Handle<Camera> camera = AddCamera();
    AddBall({0, 0, 0}, "#FF0000");
    Frame();
    const std::uint64_t frames = runtime->Drawing().Statistics().drawnFrames;
    // Another size than the screen's, so a capture that used the screen's kept picture would spoil
    // it.
    EXPECT_GT(At(runtime->Drawing().Capture(*camera, 30, 20), 15, 10).r, 150);
    Frame();
    // The capture isn't a visible change, so the next frame has nothing to draw.
    EXPECT_EQ(runtime->Drawing().Statistics().drawnFrames, frames);
    Scene().MarkVisibleChange();
    Frame();
    // This time a frame is forced, and the ball still comes from the picture kept before the
    // capture.
    EXPECT_EQ(runtime->Drawing().Statistics().drawCalls, 0);
}

TEST_F(MeshTest, ManyMeshesComeOneAfterAnotherWhateverOtherCamerasSee) {
    const auto target = std::make_shared<Texture>(Size, Size, Texture::Format::Color);
    AddCamera(1, target);
    AddCamera(2, std::make_shared<Texture>(8, 8, Texture::Format::Color));
    for (const float x : {-1.5f, 0.0f, 1.5f}) {
        const Handle<MeshRenderer> ball = AddBall({x, 0, 0}, "#FF0000");
        std::vector<MeshVertex> vertices = ball->Mesh()->Vertices();
        // The added vertices repeat the last one and no triangle uses them. They make the mesh
        // heavy to bring to the device without changing how it looks.
        vertices.resize(500000, vertices.back()); // more than a frame takes
        ball->SetMesh(std::make_shared<const Mesh>(std::move(vertices), ball->Mesh()->Levels()));
        ball->Transform().SetLocalScale(Vector3(0.5f));
    }
    Frame();
    // Three heavy meshes are waiting and the first frame shows one. The others follow in later
    // frames, without a further change to the scene.
    EXPECT_EQ(runtime->Drawing().Statistics().drawCalls, 1);
    RunFor(0.5f);
    const Picture picture = runtime->Drawing().Read(target);
    for (const int x : {18, 50, 82})
        EXPECT_GT(At(picture, x, 50).r, 150) << x;
}

TEST_F(MeshTest, AnOutlineShowsWhatIsUnderThePointer) {
    AddCamera()->SetOutline({0, 0, 1, 1});
    const Handle<MeshRenderer> larger = AddBall({0, 0, -1.5f}, "#FF0000"); // leaves nothing behind
    larger->SetFloat("_EnableHover", 1);
    // The outlined ball has to be drawn once before it is destroyed, or there would be nothing
    // that could be left behind.
    Frame();
    larger->Object().Destroy();
    const Handle<MeshRenderer> ball = AddBall({0, 0, 0}, "#FF0000");
    const Picture without = Shown();
    int edge = 50;
    // Walks to the right from the middle to the first black pixel, just outside of the ball, where
    // the outline is expected.
    while (At(without, edge, 50) != Vector3(0))
        ++edge;
    ball->SetFloat("_EnableHover", 1);
    const Handle<MeshRenderer> around = AddBall({0, 0, 0}, "#FF0000"); // one sees through it
    around->Transform().SetLocalScale(Vector3(1.2f));
    // The shell is a fifth larger than the ball and hides neither it nor its outline; it just
    // makes the ball's middle a little brighter.
    around->SetMaterial(std::make_shared<const Material>("outline", DrawingPass::Outline));
    const Picture with = Shown();
    EXPECT_GT(At(with, edge, 50).b, 200);
    // The outline may cover the pixels edge to edge + 2; beyond that the background is untouched,
    // even within the shell.
    for (int x = edge + 3; x < Size; ++x)
        EXPECT_EQ(At(with, x, 50), Vector3(0)) << x;
    EXPECT_GT(At(with, 50, 50).r, At(without, 50, 50).r + 5);
    ball->SetFloat("_EnableHover", 0);
    around->Object().Destroy();
    // With the pointer away and the shell gone, the picture is the same to the last bit as before.
    EXPECT_EQ(Shown().pixels, without.pixels);
}

TEST_F(MeshTest, MovementIsCoarserAndRestIsNot) {
    const Handle<Camera> camera = AddCamera();
    const Handle<MeshRenderer> ball = AddBall({0, 0, 0}, "#FF0000");
    std::vector<Mesh::Level> levels = ball->Mesh()->Levels();
    levels.push_back(
        {{levels[0].corners.begin(), levels[0].corners.end() - 300}, 0.012f}); // a third of a pixel
    ball->SetMesh(std::make_shared<const Mesh>(ball->Mesh()->Vertices(), levels));
    const auto triangles = [this] {
        Frame();
        return runtime->Drawing().Statistics().triangles;
    };
    const std::size_t all = triangles();
    camera->Transform().SetLocalEuler({0, 1, 0});
    // A turned camera makes this frame one of movement, in which an error below a pixel is
    // accepted.
    EXPECT_EQ(triangles(), all - 100);
    // A fresh capture during movement uses the same level as the screen, so both are equal.
    EXPECT_EQ(runtime->Drawing().Capture().pixels, runtime->Drawing().Capture(*camera, Size, Size).pixels);
    camera->Transform().SetLocalEuler({0, 2, 0});
    EXPECT_EQ(triangles(), all - 100);
    for (int frame = 0; frame < 10; ++frame)
        Frame();
    // After some frames without movement the finest level is drawn by itself.
    EXPECT_EQ(triangles(), all);
    const auto isAtRest = [this] {
        const std::uint64_t frames = runtime->Drawing().Statistics().drawnFrames;
        Frame();
        return runtime->Drawing().Statistics().drawnFrames == frames;
    };
    EXPECT_TRUE(isAtRest());
    camera->Transform().SetLocalEuler({0, 3, 0});
    Frame();
    // Disabled right after a movement, while the finer picture is still due. Nobody is left to
    // draw it, and waiting for it must not keep frames coming.
    camera->SetEnabled(false);
    Frame();
    EXPECT_TRUE(isAtRest());
}

TEST_F(MeshTest, PaintCoversTheMaterialsColor) {
    AddCamera();
    // The paint's alpha of 255 covers the red of the material completely; the default paint of
    // zeros in the other tests lets it through.
    AddBall({0, 0, 0}, "#FF0000")->SetMesh(Ball({0, 255, 0, 255}));
    const Vector3 middle = At(Shown(), 50, 50);
    EXPECT_LT(middle.r, 100);
    EXPECT_GT(middle.g, 150);
}

TEST(MeshFileTest, AModelIsMirroredAndFacesOutwards) {
    const Result<MeshRef> mesh = ReadMesh(ModelFile(2));
    ASSERT_TRUE(mesh) << mesh.Why();
    // The file's x from 1 to 2 becomes -2 to -1, while y and z stay.
    EXPECT_EQ((*mesh)->Extent().low, Vector3(-2, 0, 0));
    EXPECT_EQ((*mesh)->Extent().high, Vector3(-1, 3, 0));
    // The file has no normals, so this one comes from the triangle. Mirroring alone would turn the
    // order of its corners around and make it point to -z.
    EXPECT_EQ((*mesh)->Vertices()[0].Normal(), Vector3(0, 0, 1));
    EXPECT_EQ((*mesh)->Vertices()[2].occlusion, 30);
    // The coarser level has an error of 0.5: a tolerance of 0.4 refuses it and 0.6 takes it.
    EXPECT_EQ((*mesh)->LevelWithin(0.4f), 0u);
    EXPECT_EQ((*mesh)->LevelWithin(0.6f), 1u);
}

TEST(MeshFileTest, DamagedModelsAreRefused) {
    // Three corners are numbered 0 to 2, so 3 is the first number beyond them.
    EXPECT_FALSE(ReadMesh(ModelFile(3))); // a corner that there isn't
    const std::string whole = ModelFile(2);
    EXPECT_FALSE(ReadMesh(whole.substr(0, whole.size() - 20)));
    EXPECT_FALSE(ReadMesh(""));
    std::string tooLong = whole; // its data end behind the file
    // The data chunk's length stands 8 bytes before the 52 bytes of data. Its lowest byte becomes
    // 60 instead of 52, which points 8 bytes past the end.
    tooLong[whole.size() - 52 - 8] = 60;
    EXPECT_FALSE(ReadMesh(tooLong));
    std::string empty = whole;
    const std::string length = R"("byteLength":52)";
    // The space keeps the text at the same length, so the chunks stay sound and just the buffer's
    // stated length is wrong.
    EXPECT_FALSE(ReadMesh(empty.replace(empty.find(length), length.size(), R"("byteLength": 0)")));
}

TEST(MeshFileTest, NoModelEndsTheProgram) {
    const auto repeated = [](const std::string& text, int times) {
        std::string all;
        for (int i = 0; i < times; ++i)
            all += text;
        return all;
    };
    std::string chain = "[";
    // Node i - 1 has node i as its child, which gives a chain of 5000 nodes with the mesh in the
    // last one. Following it by recursion could exhaust the stack.
    for (int i = 1; i < 5000; ++i)
        chain += R"({"children":[)" + std::to_string(i) + "]},";
    const std::string level = R"([{"indices":1,"error":0.5}])";
    // Several nodes may share a mesh, as in the first case. The others are refused: brackets
    // nested too deeply, a level that is no object, a node that is its own child, a child named
    // twice, and a chain that is too long.
    const struct {
        std::string nodes, levels;
        bool isSound;
    } cases[] = {
        {R"([{"mesh":0,"children":[1,2]},{"mesh":0},{"mesh":0}])", level, true},
        {R"([{"mesh":0}])", repeated("[", 20'000) + repeated("]", 20'000), false},
        {R"([{"mesh":0}])", "[7]", false},
        {R"([{"mesh":0,"children":[0]}])", level, false},
        {R"([{"children":[1,1]},{"mesh":0}])", level, false},
        {chain + R"({"mesh":0}])", level, false},
    };
    for (const auto& [nodes, levels, isSound] : cases)
        EXPECT_EQ(bool(ReadModel(ModelFile(2, nodes, levels))), isSound) << nodes.substr(0, 80);
}

TEST(MeshFileTest, EveryDirectionMakesANormal) {
    // Squaring 1e30 overflows a float and squaring 1e-30 gives 0, so a plain division by the
    // length would fail for both. Even the smallest float above 0 has a direction; a zero vector,
    // infinity or NaN gives a zero normal. For (3e38, 3e38) the length itself is beyond the
    // largest float.
    const struct {
        Vector3 direction, normal;
    } cases[] = {
        {{0, 0, 5}, {0, 0, 1}},        {{1e30f, 0, 0}, {1, 0, 0}},
        {{0, -1e-30f, 0}, {0, -1, 0}}, {{0, 0, 0}, {0, 0, 0}},
        {{INFINITY, 0, 1}, {0, 0, 0}}, {{0, NAN, 1}, {0, 0, 0}},
        {{1e-45f, 0, 0}, {1, 0, 0}},   {{3e38f, 3e38f, 0}, {0.7071f, 0.7071f, 0}},
    };
    for (const auto& [direction, normal] : cases) {
        MeshVertex vertex;
        vertex.SetNormal(direction);
        EXPECT_LT(glm::distance(vertex.Normal(), normal), 1e-4f) << direction.x << " " << direction.y;
    }
}

TEST_F(MeshTest, AllIsBackWithADeviceThatWasTakenAway) {
    // Announced before anything is drawn, so that the device's content can be brought back later.
    runtime->Drawing().ExpectLoss();
    AddCamera();
    AddBall({0, 0, 0}, "#FF0000");
    const Handle<Canvas> canvas = Scene().CreateRect("Canvas").Add<Canvas>();
    Image& image = Scene().CreateRect("Image", &canvas->Transform()).Add<Image>();
    // A texture, a sprite and a mesh are all on the device, so each kind has to return. The
    // picture holds one green and one blue pixel.
    image.SetSprite(std::make_shared<const Sprite>(
        std::make_shared<Texture>(Picture{2, 1, {0, 255, 0, 255, 0, 0, 255, 255}})));
    image.Area().SetSize({10, 10});
    const Picture before = Shown();
    // Makes sure that the picture isn't one plain colour, for which the last comparison would
    // prove little.
    EXPECT_NE(At(before, 50, 50), At(before, 70, 50));

    runtime->Drawing().Lose();
    // While the device is gone, a frame still runs without harm and the capture has no pixels.
    EXPECT_TRUE(Shown().pixels.empty());
    runtime->Drawing().TakeBack();
    // Nothing in the scene was set again, so the content comes from what the engine kept, equal in
    // every pixel.
    EXPECT_EQ(Shown().pixels, before.pixels);
}
