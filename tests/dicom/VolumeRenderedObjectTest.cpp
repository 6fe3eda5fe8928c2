/*
 * Draws volumes off screen and judges them by their pixels: orientation, opacity, cuts, colours,
 * surfaces, lighting and slices. A test makes a dataset with Made and Fill, hands it to Show,
 * which runs frames until it is loaded, sets colours by Hounsfield units and takes a Shot. The
 * expected opacities are calculated, not compared with stored pictures. The fixture's camera,
 * target and volume are shared by the helpers, and a changed keyword or property stays until it is
 * set again.
 */
#include "dicom/VolumeRenderedObject.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "tests/SceneTest.h"

#include <algorithm>
#include <cmath>
#include <thread>

using namespace Engine;

namespace {

constexpr int Side = 120;

/// A volume where the module has it, before the module's camera. The head looks at the viewer.
class VolumeRenderedObjectTest : public SceneTest {
protected:
    // The members below are made before this body runs, so they can be used here. The camera
    // stands one unit from the volume and is turned round to face it. With a clear background and
    // no glow, the alpha of a pixel is what the volume has added.
    VolumeRenderedObjectTest() : SceneTest({.size = {Side, Side}}) {
        camera->SetBackground(Color::Clear());
        camera->SetGlow(0);
        camera->SetFieldOfView(14);
        camera->Transform().SetPosition({0, 0, 5.5f});
        camera->Transform().SetLocalEuler({0, 180, 0});
        camera->SetTarget(target);
        volume->Transform().SetPosition({0, 0, 4.5f});
        Turn({-90, 0, 0});
    }

    // Sets the rotation anew instead of adding to it, so the order of turns doesn't matter.
    void Turn(const Vector3& degrees) { volume->Transform().SetLocalEuler(degrees); }

    // The extents are those of the whole volume, not of a voxel: 48 voxels over 48 mm are 1 mm
    // each, 32 over 64 mm are 2 mm each.
    static VolumeDataset Made(int x, int y, int z, const Vector3& millimetres, float value) {
        VolumeDataset made;
        made.dimX = x;
        made.dimY = y;
        made.dimZ = z;
        made.scaleX = millimetres.x;
        made.scaleY = millimetres.y;
        made.scaleZ = millimetres.z;
        made.Data.assign(std::size_t(x) * y * z, value);
        return made;
    }
    // Leaves out the far corner `to`, so marker to marker + 1 is a single voxel. x runs fastest:
    // in a volume of 48 by 40, voxel (1, 2, 3) is at 1 + 48 * (2 + 40 * 3) = 5857.
    static void Fill(VolumeDataset& made, const glm::ivec3& from, const glm::ivec3& to, float value) {
        for (int z = from.z; z < to.z; ++z) {
            for (int y = from.y; y < to.y; ++y) {
                for (int x = from.x; x < to.x; ++x)
                    made.Data[std::size_t(x + made.dimX * (y + made.dimY * z))] = value;
            }
        }
    }

    void Show(VolumeDataset dataset) {
        bool isShown = false;
        // The result comes through the callback in one of the frames below, so no picture may be
        // taken before it.
        volume->InitializeDataset(*VolumeDataset::Checked(std::move(dataset)),
                                  [&](const Result<>& result) { isShown = bool(result); });
        // Ends after 1000 frames, so a volume that fails to load fails the test instead of hanging
        // it.
        for (int frame = 0; frame < 1000 && !isShown; ++frame) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // Leaves just this helper when it fails; the calling test goes on.
        ASSERT_TRUE(isShown);
    }

    /// Opacities by Hounsfield units, with a colour for all.
    struct Node {
        float value, opacity;
        Color color;
    };
    void SetColors(const std::vector<Node>& nodes) {
        const auto function = std::make_shared<DICOMTransferFunction>();
        for (const auto& [value, opacity, color] : nodes) {
            // The fixed range from -1024 to 3071 becomes 0 to 1, whatever the volume contains. 0
            // is at 1024 / 4095 = 0.25.
            const float place = (value + 1024) / 4095;
            function->_ColorAlphaPair.push_back({{place, opacity}, {place, color}});
        }
        volume->ShowTransferFunction(function);
    }

    Picture Shot() { return runtime->Drawing().Capture(*camera, Side, Side); }
    // Four bytes a pixel, with row 0 at the top. The pointer leads into the picture, which has to
    // outlive it.
    static const std::uint8_t* At(const Picture& picture, int x, int y) {
        return &picture.pixels[std::size_t(y * picture.width + x) * 4];
    }
    // A step of the byte is 1 / 255 = 0.004, finer than the tolerance of 0.01 in the tests.
    float MiddleOpacity() { return float(At(Shot(), Side / 2, Side / 2)[3]) / 255; }

    void CutWith(const char* keyword, const Vector3& position, const Vector3& degrees, const Vector3& scale) {
        const Handle<Transform> cutter = Scene().Create("Cutter").Transform();
        // Makes the cutter's place and size shares of the volume, whose edges run from -0.5 to
        // 0.5.
        cutter->SetParent(&volume->Transform());
        cutter->SetLocalPosition(position);
        cutter->SetLocalEuler(degrees);
        cutter->SetLocalScale(scale);
        // Switches the other two off, so that a cut from an earlier case doesn't act as well.
        for (const char* other : {"CUTOUT_PLANE", "CUTOUT_BOX_INCL", "CUTOUT_BOX_EXCL"})
            volume->SetKeyword(other, std::string_view(other) == keyword);
        // Leads from the volume's space through the world into the cutter's. With a scale of 0.5
        // the point at 0.25 comes out at 0.5, the face of the box. A scale of 0 would leave no
        // inverse.
        volume->SetProperty("_CrossSectionMatrix",
                            glm::inverse(cutter->WorldMatrix()) * volume->Transform().WorldMatrix());
    }

    const Handle<Camera> camera = Add<Camera>("Camera");
    const TextureRef target = std::make_shared<Texture>(Side, Side, Texture::Format::Color);
    const Handle<VolumeRenderedObject> volume = Add<VolumeRenderedObject>("Volume");
};

constexpr Color Grey{0.5f, 0.5f, 0.5f, 1};

} // namespace

// A block at the patient's left, at the front and at the crown.
TEST_F(VolumeRenderedObjectTest, APatientIsNeitherTurnedNorMirrored) {
    // The block has high x, low y and high z, so x grows to the patient's left, y to the back and
    // z to the crown.
    VolumeDataset head = Made(48, 40, 32, {48, 40, 64}, -1000);
    Fill(head, {36, 0, 24}, {48, 10, 32}, 1000);
    Show(std::move(head));
    SetColors({{-500, 0, Grey}, {0, 1, Grey}});
    // The volume is small, so a narrower view brings it nearer.
    camera->SetFieldOfView(5);
    // Seen from the front, the patient's left is on the right of the picture. From the top the
    // front of the head points down, so the block is in the lower half.
    const struct {
        const char* side;
        Vector3 degrees;
        bool isRight, isUpper;
    } cases[] = {
        {"front", {-90, 0, 0}, true, true},  {"back", {-90, 180, 0}, false, true},
        {"left", {-90, 0, 90}, false, true}, {"right", {-90, 0, -90}, true, true},
        {"top", {0, 0, 0}, true, false},     {"bottom", {180, 0, 0}, true, true},
    };
    for (const auto& [side, degrees, isRight, isUpper] : cases) {
        Turn(degrees);
        const Picture picture = Shot();
        // Sums up x, y and 1, each weighted by opacity. Divided by the third, the first two give
        // the centre of what is seen.
        Vector3 sum(0);
        for (int y = 0; y < Side; ++y) {
            for (int x = 0; x < Side; ++x)
                sum += Vector3(x, y, 1) * float(At(picture, x, y)[3]);
        }
        // An empty picture would divide by zero below.
        ASSERT_GT(sum.z, 0) << side;
        EXPECT_EQ(sum.x / sum.z > Side / 2, isRight) << side;
        EXPECT_EQ(sum.y / sum.z < Side / 2, isUpper) << side;
    }
}

TEST_F(VolumeRenderedObjectTest, TheDetailLeavesTheOpacityAsItIs) {
    Show(Made(32, 32, 32, Vector3(100), -500));
    SetColors({{-1024, 0.01f, Grey}, {3071, 0.01f, Grey}});
    for (const int detail : {256, 512, 1500}) {
        volume->SetProperty("_Density", detail);
        // The opacity 0.01 holds for a step of 1/512 of the cube's diagonal, √3 edges. Straight
        // through is 512 / √3 = 295.6 such steps, which gives 1 - 0.99^295.6 = 0.949. Taken per
        // actual step it would be 0.774 at 256 and nearly 1 at 1500.
        EXPECT_NEAR(MiddleOpacity(), 1 - std::pow(0.99f, 512 / std::sqrt(3.0f)), 0.01f) << detail;
    }
}

TEST_F(VolumeRenderedObjectTest, ACutTakesAwayJustWhatItShould) {
    Show(Made(32, 32, 32, Vector3(100), -500));
    SetColors({{-1024, 0.01f, Grey}, {3071, 0.01f, Grey}});
    // The view goes along the volume's y axis. A box of 0.5 around y = 0.4 covers 0.15 to 0.65, of
    // which 0.35 lies inside the volume, so 0.65 is left. The kept box of 0.25 tells the two box
    // modes apart, as at 0.5 both leave half.
    const struct {
        const char* keyword;
        Vector3 position, degrees, scale;
        float left; // of the way through the middle
    } cases[] = {
        {"CUTOUT_BOX_EXCL", Vector3(0), Vector3(0), Vector3(0.5f), 0.5f},
        {"CUTOUT_BOX_INCL", Vector3(0), Vector3(0), Vector3(0.5f), 0.5f},
        {"CUTOUT_BOX_INCL", Vector3(0), Vector3(0), Vector3(0.25f), 0.25f},
        {"CUTOUT_BOX_EXCL", {0, 0.4f, 0}, Vector3(0), Vector3(0.5f), 0.65f},
        {"CUTOUT_PLANE", {0, 0.2f, 0}, Vector3(0), Vector3(1), 0.7f},  // removes what is behind
        {"CUTOUT_PLANE", {0, 0.2f, 0}, {180, 0, 0}, Vector3(1), 0.3f}, // what is in front
        {"CUTOUT_PLANE", {0.2f, 0, 0}, {0, 0, -90}, Vector3(1), 1},    // what lies beside the middle
    };
    for (const auto& [keyword, position, degrees, scale, left] : cases) {
        CutWith(keyword, position, degrees, scale);
        // Half the way gives 1 - 0.99^147.8 = 0.774, a quarter gives 0.524.
        EXPECT_NEAR(MiddleOpacity(), 1 - std::pow(0.99f, left * 512 / std::sqrt(3.0f)), 0.01f)
            << keyword << ' ' << left;
    }
}

TEST_F(VolumeRenderedObjectTest, AValueHasItsColorWhateverElseIsInTheVolume) {
    std::vector<Picture> pictures;
    // One corner voxel changes the volume's own range. Scaled by that range, 300 would be at 0.52
    // in one volume and at 0.32 in the other; on the fixed scale it stays at 0.323.
    for (const float highest : {1500.0f, 3071.0f}) {
        VolumeDataset made = Made(24, 24, 24, Vector3(100), -1000);
        Fill(made, glm::ivec3(6), glm::ivec3(18), 300);
        made.Data[0] = highest;
        Show(std::move(made));
        // Red turns to green within 20 units around 300, so a small shift in place changes the
        // colour clearly.
        SetColors(
            {{0, 0, {1, 0, 0, 1}}, {290, 1, {1, 0, 0, 1}}, {310, 1, {0, 1, 0, 1}}, {900, 1, {0, 0, 1, 1}}});
        pictures.push_back(Shot());
    }
    // Taken after both pictures are in the list, as its growth could move them.
    const std::uint8_t *low = At(pictures[0], 60, 60), *high = At(pictures[1], 60, 60);
    // Without this, two empty pictures would count as equal.
    EXPECT_GT(low[0], 60);
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(low[i], high[i], 3);
}

TEST_F(VolumeRenderedObjectTest, WhatIsEmptyIsPassedByWithoutAnyLoss) {
    VolumeDataset made = Made(100, 90, 80, Vector3(100), -1000);
    Fill(made, {7, 8, 9}, {9, 50, 12}, 200); // across the borders of blocks
    Fill(made, {40, 30, 20}, {44, 34, 60}, 1200);
    Fill(made, {70, 10, 50}, {95, 80, 55}, 800);
    Show(std::move(made));
    // The air at -1000 is clear, which leaves large parts of the volume to be passed by.
    SetColors({{-200, 0, Grey}, {200, 0.3f, Grey}, {1200, 0.5f, Grey}});
    volume->Transform().SetLocalEuler({-70, 20, 0});
    const auto expectSame = [this](const char* where) {
        const Picture quick = Shot();
        // Zeros mark no block as empty, so the second picture goes through everything. This map
        // stays in place afterwards.
        const std::vector<std::uint8_t> full(std::size_t(20) * 20 * 20, 0);
        volume->SetProperty("_EmptyBlocks",
                            std::make_shared<Texture3D>(20, 20, 20, Texture3D::Format::R8UI, full));
        const Picture slow = Shot();
        int different = 0, seen = 0;
        // Goes over bytes, not pixels, and so compares colour and opacity alike.
        for (std::size_t i = 0; i < quick.pixels.size(); ++i) {
            different += std::abs(quick.pixels[i] - slow.pixels[i]) > 8;
            seen += slow.pixels[i] > 20;
        }
        EXPECT_GT(seen, 500) << where;
        // Whole numbers: with 1250 bytes seen, 12 may differ.
        EXPECT_LE(different, seen / 100) << where; // steps lie elsewhere by a hair
    };
    expectSame("all");
    // Also brings back the volume's own blocks in place of the zeros from the call before; without
    // them the quick picture would be a slow one too.
    volume->SetProperty("_MinVal", (700.0f + 1024) / 4095); // the blocks follow at once
    expectSame("above 700");
    volume->SetProperty("_MinVal", 0.0f);
    // The two modes are separate switches, so one has to go off when the other comes on.
    volume->SetKeyword("MODE_DVR", false);
    volume->SetKeyword("MODE_SURF", true);
    expectSame("surface");
}

TEST_F(VolumeRenderedObjectTest, ASurfaceIsTheFirstThatTheColorsAndTheRangeShow) {
    // Three cubes in one another: air at -1000, skin at 0 and bone at 1000. A view from any side
    // meets the skin first.
    VolumeDataset head = Made(40, 40, 40, Vector3(100), -1000);
    Fill(head, glm::ivec3(4), glm::ivec3(36), 0);
    Fill(head, glm::ivec3(12), glm::ivec3(28), 1000);
    Show(std::move(head));
    constexpr Color Skin{1, 0, 0, 1}, Bone{0, 0, 1, 1};
    SetColors({{-500, 0, Skin}, {-100, 0.3f, Skin}, {300, 0.3f, Skin}, {500, 0.3f, Bone}, {3071, 1, Bone}});
    volume->SetKeyword("MODE_DVR", false);
    volume->SetKeyword("MODE_SURF", true);
    const Picture whole = Shot();
    EXPECT_EQ(At(whole, 5, 5)[3], 0) << "the box around the head is solid";
    EXPECT_GT(At(whole, 60, 60)[0], 100);
    EXPECT_LT(At(whole, 60, 60)[2], 60);
    // 600 is at 0.397. It hides the skin at 0, and from 500 upwards the colours are pure bone, so
    // no red may remain.
    volume->SetProperty("_MinVal", (600.0f + 1024) / 4095);
    const Picture bone = Shot();
    EXPECT_GT(At(bone, 60, 60)[2], 100);
    EXPECT_LT(At(bone, 60, 60)[0], 60);

    volume->SetProperty("_MinVal", 0.0f);
    // The same opacity of 0.02 for skin and bone. A surface that waited for a fixed, higher
    // opacity would not be found.
    SetColors({{-500, 0, Skin}, {-100, 0.02f, Skin}, {3071, 0.02f, Skin}});
    const Picture clear = Shot();
    EXPECT_EQ(At(clear, 5, 5)[3], 0);
    EXPECT_GT(At(clear, 60, 60)[0], 100) << "a clear scheme has no surface";
}

TEST_F(VolumeRenderedObjectTest, ThinBoneIsLitEvenly) {
    constexpr int Count = 64;
    VolumeDataset made = Made(Count, Count, Count, Vector3(96), 0);
    for (int z = 0; z < Count; ++z) {
        for (int y = 0; y < Count; ++y) {
            for (int x = 0; x < Count; ++x) {
                // The distance from a slanted plane, measured along y. The value falls from 1200
                // on the plane to 0 at 1.2 voxels from it.
                const float away = std::abs(float(y - 32) - 0.5f * float(x - 32) - 0.3f * float(z - 32));
                // The slant makes the highest stored value vary: at x = z = 32 it is 1200, at x =
                // 33 the plane runs between two voxels and both hold 700. The lighting must not
                // show this pattern.
                made.Data[std::size_t(x + Count * (y + Count * z))] = 1200 * std::max(1 - away / 1.2f, 0.0f);
            }
        }
    }
    Show(std::move(made));
    // One grey for all values, so that differences in brightness come from the light.
    SetColors({{150, 0, Grey}, {280, 0.4f, Grey}, {700, 0.85f, Grey}, {3071, 0.95f, Grey}});
    const Picture picture = Shot();
    int darkest = 255, brightest = 0;
    for (int y = 50; y < 70; ++y) {
        for (int x = 50; x < 70; ++x) {
            const std::uint8_t* pixel = At(picture, x, y);
            ASSERT_GT(pixel[3], 200);
            // Divides the opacity out of the colour: 100 at an opacity of 250 is 102. The check
            // above keeps the divisor from being 0.
            darkest = std::min(darkest, pixel[0] * 255 / pixel[3]);
            brightest = std::max(brightest, pixel[0] * 255 / pixel[3]);
        }
    }
    EXPECT_LE(brightest - darkest, 6);
}

TEST_F(VolumeRenderedObjectTest, ASliceShowsEachVoxelWhereItIs) {
    VolumeDataset made = Made(32, 32, 20, {245, 245, 162}, 0);
    const glm::ivec3 marker(22, 9, 13);
    // Sets a single voxel, so a slice that is off by one voxel misses it.
    Fill(made, marker, marker + 1, 1000);
    Show(std::move(made));
    constexpr Color Ground{1, 0, 0, 1}, Marked{0, 1, 0, 1};
    // Ground and marker are equally solid, so what is told apart is the colour.
    SetColors({{0, 0.5f, Ground}, {500, 0.5f, Ground}, {600, 0.5f, Marked}, {3071, 1, Marked}});
    // Otherwise the volume itself would be drawn too, and the pixels would not be those of the
    // slice alone.
    volume->SetVisible(false);
    const auto placeOf = [&](const Vector3& voxel) {
        // The voxel's centre as a share of the volume: 22 of 32 gives 22.5 / 32 = 0.703. x is
        // mirrored, so it ends at -0.203, while z = 13 of 20 gives 0.675 - 0.5 = 0.175.
        const Vector3 share = (voxel + 0.5f) / Vector3(32, 32, 20);
        return volume->Transform().PointToWorld(Vector3(0.5f - share.x, share.y - 0.5f, share.z - 0.5f));
    };
    const Handle<MeshRenderer> panel = Add<MeshRenderer>("Panel");
    // The triangle is listed in both directions, so it can be seen from either side.
    panel->SetMesh(std::make_shared<const Mesh>(
        std::vector<MeshVertex>{{.position = {-1, -1, 0}}, {.position = {1, -1, 0}}, {.position = {0, 1, 0}}},
        std::vector<std::uint32_t>{0, 1, 2, 0, 2, 1}));
    panel->SetMaterial(std::make_shared<const Material>("slice"));
    panel->Transform().SetPosition(placeOf(marker));
    // A tilted panel shows that values are read by the place in the volume and not by the panel's
    // own axes.
    panel->Transform().SetLocalEuler({0, 0, 25});
    volume->AddSlice(*panel);
    Frame();
    const Picture picture = Shot();
    const auto greenAt = [&](const Vector3& voxel) {
        const Vector3 pixel = camera->WorldToScreen(placeOf(voxel));
        // The camera counts rows from the bottom, the picture from the top: 50 becomes 69.
        return int(At(picture, int(pixel.x), Side - 1 - int(pixel.y))[1]);
    };
    EXPECT_GT(greenAt(marker), 200);
    // Neighbours along y are left out, as y is the direction of view and the panel lies at one
    // depth.
    for (const Vector3& away : {Vector3(1, 0, 0), Vector3(-1, 0, 0), Vector3(0, 0, 1), Vector3(0, 0, -1)})
        EXPECT_LT(greenAt(Vector3(marker) + away), 50) << away.x << ' ' << away.z;

    // The slice was added before and must follow the new colours by itself.
    SetColors({{0, 0, Ground}, {500, 0, Ground}, {600, 1, {0, 0, 1, 1}}, {3071, 1, {0, 0, 1, 1}}});
    Frame();
    const Picture recolored = Shot();
    std::size_t seen = 0;
    // Looks at the alpha of each pixel. Just the marker's surroundings may be left of the 14400.
    for (std::size_t i = 0; i < recolored.pixels.size(); i += 4)
        seen += recolored.pixels[i + 3] > 0;
    EXPECT_GT(seen, 0u);
    EXPECT_LT(seen, 100u) << "what is clear hides what is behind";
}

TEST_F(VolumeRenderedObjectTest, OfTwoVolumesTheLastOneIsShown) {
    std::vector<bool> shown;
    const auto note = [&](const Result<>& result) { shown.push_back(bool(result)); };
    // 262144 voxels against 512 in the next one: the first may well be ready later and must not
    // replace the last.
    const VolumeDatasetRef first = *VolumeDataset::Checked(Made(64, 64, 64, Vector3(100), 0));
    // An extent of 0 in z can't give a size, which is why the scale set below has to remain.
    const VolumeDatasetRef last = *VolumeDataset::Checked(Made(8, 8, 8, {100, 200, 0}, 0));
    volume->Transform().SetLocalScale(Vector3(0.3f));
    volume->InitializeDataset(first, note);
    volume->InitializeDataset(last, note);
    // Waits for both answers, as the volume that was overtaken has to report too, with a failure.
    for (int frame = 0; frame < 1000 && shown.size() < 2; ++frame) {
        Frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(std::ranges::count(shown, true), 1);
    EXPECT_EQ(shown.size(), 2u);
    // Compares the objects themselves, not their values.
    EXPECT_EQ(volume->_GlobalDataset, last);
    EXPECT_EQ(volume->Transform().LocalScale(), Vector3(0.3f)) << "without an extent the size stays";
    volume->Clear();
    EXPECT_EQ(volume->_GlobalDataset, nullptr);
    EXPECT_EQ(At(Shot(), 60, 60)[3], 0);
}
