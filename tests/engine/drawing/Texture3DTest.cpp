/*
 * Draws volume textures through shaders and compares the pixels read back with expected ones. A
 * shared fixture puts scaled cubes into a scene of 200 x 200 pixels. Some tests fill a target
 * directly with a material, one watches the memory while volumes are uploaded and dropped, and the
 * last two point a camera at a cube drawn in the volume pass and run frames. A material must hold
 * its volume before it is drawn, and the camera its target before the frame whose picture is read.
 */
#include "engine/drawing/Texture3D.h"

#include "engine/Process.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "tests/PictureMatch.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

constexpr int Size = 200;
// The paths are relative, so the tests must run from a folder that lies beside "tests".
constexpr const char *Fog = "../tests/data/shaders/fog", *Values = "../tests/data/shaders/values";
using Bytes = std::vector<std::uint8_t>;

/// From 0 to 1.
MeshRef Cube() {
    std::vector<MeshVertex> vertices;
    // The three bits of i are x, y and z: corner 5, binary 101, is (1, 0, 1). The index list below
    // relies on this numbering.
    for (int i = 0; i < 8; ++i)
        vertices.push_back({.position = Vector3(i & 1, i >> 1 & 1, i >> 2)});
    // Two triangles a side, twelve in all. The corners are ordered so that the cross product of a
    // triangle's first two edges points out of the cube; another order would turn that side inside
    // out.
    const std::vector<std::uint32_t> corners = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                                                2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
    return std::make_shared<const Mesh>(std::move(vertices), corners);
}

class Texture3DTest : public SceneTest {
protected:
    Texture3DTest() : SceneTest({.size = {Size, Size}}) {}

    // Since the mesh runs from 0 to 1, the position is the cube's lowest corner and not its
    // middle: corner -1 with size 2 spans -1 to 1.
    Handle<MeshRenderer> AddCube(const Vector3& corner, float size, Material material) {
        const Handle<MeshRenderer> cube = Add<MeshRenderer>("Cube");
        cube->SetMesh(Cube());
        cube->SetMaterial(std::make_shared<const Material>(std::move(material)));
        cube->Transform().SetPosition(corner);
        cube->Transform().SetLocalScale(Vector3(size));
        return cube;
    }
    Handle<MeshRenderer> AddSolid(const Vector3& corner, float size, const Color& color) {
        Material material("surface");
        material.Set("color", color);
        material.Set("roughness", 0.6f);
        material.Set("wrap", 1.0f);
        return AddCube(corner, size, std::move(material));
    }
};

} // namespace

TEST_F(Texture3DTest, ShadersReadEachFormat) {
    constexpr std::uint8_t Half = 0x38; // the upper byte of 0.5 in a half float, and 0x3C that of 1
    const struct {
        Texture3D::Format format;
        Bytes values;                // two along the width
        // Neighbouring values blend in the middle, 0 and 200 to 100, except for whole numbers,
        // where one of the two is seen unchanged. Formats with fewer channels leave the others at
        // 0, and floats come back times 255, so 0.5 is seen as 128.
        std::array<Vector3, 3> seen; // on the left, in the middle, on the right
    } cases[] = {
        {Texture3D::Format::R8, {0, 200}, {{{0, 0, 0}, {100, 0, 0}, {200, 0, 0}}}},
        {Texture3D::Format::R8UI, {7, 200}, {{{7, 0, 0}, {200, 0, 0}, {200, 0, 0}}}},
        {Texture3D::Format::R16F, {0, Half, 0, 0x3C}, {{{128, 0, 0}, {191, 0, 0}, {255, 0, 0}}}},
        {Texture3D::Format::RGBA8,
         {0, 10, 20, 0, 100, 110, 120, 0},
         {{{0, 10, 20}, {50, 60, 70}, {100, 110, 120}}}},
        {Texture3D::Format::RGBA16F,
         {0, 0, 0, Half, 0, 0x3C, 0, 0, 0, 0, 0, Half, 0, 0, 0, 0},
         {{{0, 128, 255}, {0, 128, 128}, {0, 128, 0}}}},
    };
    const auto target = std::make_shared<Texture>(64, 1, Texture::Format::Color);
    for (const auto& [format, values, seen] : cases) {
        Material material(Values);
        material.Set("values", std::make_shared<Texture3D>(2, 1, 1, format, values));
        // Textures of whole numbers can't be filtered and need another sampler type, so the shader
        // has to be switched to that variant.
        if (format == Texture3D::Format::R8UI)
            material.EnableKeyword("WHOLE_NUMBERS");
        runtime->Drawing().Fill(target, material);
        const Picture picture = runtime->Drawing().Read(target);
        for (std::size_t i = 0; i < 3; ++i) {
            // The target is one row high, so a place times 4 bytes is the offset. Pixel 32 has its
            // centre at 32.5 / 64, just right of the middle, where a blend of 0 and 200 gives
            // about 103; the tolerance takes that in.
            const std::uint8_t* pixel = &picture.pixels[std::array{0, 32, 63}[i] * std::size_t(4)];
            const Vector3 difference = glm::abs(Vector3(pixel[0], pixel[1], pixel[2]) - seen[i]);
            EXPECT_LE(std::max({difference.r, difference.g, difference.b}), 5)
                << "format " << int(format) << ", place " << i;
        }
    }
}

TEST_F(Texture3DTest, WhatTheDeviceCantTakeIsRefused) {
    const auto make = [](int depth) {
        return std::make_shared<Texture3D>(1, 1, depth, Texture3D::Format::R8, Bytes(std::size_t(depth)));
    };
    EXPECT_TRUE(runtime->Drawing().Upload(make(256)));
    // At one byte a value this is just 1 MB, so it is the length that is refused and not the
    // memory needed.
    const Texture3DRef longest = make(1 << 20);
    const Result<> uploaded = runtime->Drawing().Upload(longest);
    ASSERT_FALSE(uploaded);
    EXPECT_NE(uploaded.Why().find("1 x 1 x 1048576"), std::string::npos) << uploaded.Why();

    Material material(Values);
    // A new texture, so the refusal comes from filling and not from the upload above.
    material.Set("values", make(1 << 20));
    const auto target = std::make_shared<Texture>(1, 1, Texture::Format::Color);
    for (int i = 0; i < 3; ++i)
        runtime->Drawing().Fill(target, material);
    // Three fills leave one error: a volume that can't be uploaded isn't reported again for every
    // picture.
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(Texture3DTest, WhatNobodyHoldsIsFreed) {
    // The only reference to the texture ends with the statement, so nothing but the drawing side
    // could keep its 256 * 256 * 256 bytes, 16 MB, alive.
    const auto upload = [this] {
        constexpr int Side = 256;
        const Result<> uploaded = runtime->Drawing().Upload(std::make_shared<Texture3D>(
            Side, Side, Side, Texture3D::Format::R8, Bytes(std::size_t(Side) * Side * Side, 1)));
        EXPECT_TRUE(uploaded);
    };
    // One upload comes before the measurement, so what is set up once doesn't count as growth.
    upload();
    const double before = MegabytesInUse();
    for (int i = 0; i < 20; ++i)
        upload();
    // The margin lets about six of the twenty volumes still wait to be freed.
    EXPECT_LT(MegabytesInUse(), before + 100); // all would be 320
}

TEST_F(Texture3DTest, AVolumeEndsAtWhatIsSolidAndCoversWhatIsBehind) {
    const Handle<Camera> camera = Add<Camera>("Camera");
    camera->SetGlow(0);
    camera->SetFieldOfView(30);
    camera->Transform().SetPosition({0, 2, -6});
    camera->Transform().SetLocalEuler({18, 0, 0});
    Material fog(Fog, DrawingPass::Volume);
    fog.Set("color", Color{1, 1, 1, 1});
    // Dense below, clear above.
    fog.Set("values", std::make_shared<Texture3D>(1, 2, 1, Texture3D::Format::R8, Bytes{255, 0}));
    AddCube({-1, -1, -1}, 2, std::move(fog));
    // It reaches from z -1.4 to -0.6 while the fog begins at -1, so the fog has to start at the
    // cube's surface in some pixels and end there in others.
    AddSolid({-0.8f, -0.6f, -1.4f}, 0.8f, {1, 0, 0, 1}); // half inside
    AddSolid({0.1f, -0.6f, 1.5f}, 0.8f, {0, 1, 0, 1});   // behind

    const auto target = std::make_shared<Texture>(Size, Size, Texture::Format::Color);
    camera->SetTarget(target);
    Frame();
    const Picture still = runtime->Drawing().Read(target);
    ExpectPicture(still, "fog");

    // The turn makes the camera count as moved but shifts the picture by only 0.01 / 30 * 200,
    // less than a tenth of a pixel, so both pictures can be compared place by place.
    camera->Transform().SetLocalEuler({18, 0.01f, 0});
    Frame();
    const Picture moving = runtime->Drawing().Read(target); // its edges may be rough
    const struct {
        int x, y;
    } places[] = {{70, 150}, {75, 108}, {125, 68}, {125, 90}, {130, 150}, {60, 85}, {10, 10}};
    for (const auto& [x, y] : places) {
        for (std::size_t i = 0; i < 4; ++i) {
            const std::size_t at = std::size_t(y * Size + x) * 4 + i;
            EXPECT_NEAR(still.pixels[at], moving.pixels[at], 6) << x << ' ' << y;
        }
    }
}

TEST_F(Texture3DTest, AVolumeAtRestBecomesTheMeanOfSeveralPicturesAndIsThenLeftAlone) {
    const Handle<Camera> camera = Add<Camera>("Camera");
    const auto target = std::make_shared<Texture>(Size, Size, Texture::Format::Color);
    camera->SetTarget(target);
    AddCube({-1, -1, -1}, 2, Material("../tests/data/shaders/start", DrawingPass::Volume));
    const auto middleOf = [](const Picture& picture) {
        return int(picture.pixels[std::size_t(Size / 2 * Size + Size / 2) * 4]);
    };
    const auto drawnFrames = [this] { return runtime->Drawing().Statistics().drawnFrames; };
    // The eight starts 0, 1/8 to 7/8 have the mean 7/16, which is 111 of 255.
    constexpr int Mean = 255 * 7 / 16;       // of all starts from 0 to 7/8
    for (const float place : {0.0f, 0.1f}) { // the second time after a movement
        camera->Transform().SetPosition({place, 0, -3});
        Frame();
        // The first picture after a movement uses start 0 alone, so the earlier mean must have
        // been dropped.
        EXPECT_EQ(middleOf(runtime->Drawing().Read(target)), 0);
        // A capture can't wait for later frames and has to hold the finished mean at once.
        EXPECT_NEAR(middleOf(runtime->Drawing().Capture(*camera, Size, Size)), Mean, 2);
        for (int frame = 0; frame < 30; ++frame)
            Frame();
        EXPECT_NEAR(middleOf(runtime->Drawing().Read(target)), Mean, 2);
        // Thirty frames are more than the mean needs; from here on, frames of a scene at rest must
        // not be drawn again.
        const std::uint64_t drawn = drawnFrames();
        for (int frame = 0; frame < 5; ++frame)
            Frame();
        EXPECT_EQ(drawnFrames(), drawn);
    }
}
