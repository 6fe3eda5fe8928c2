/*
 * Builds a small body out of simple shapes, lets the scan be drawn, and reads the finished texture
 * back to compare the brightness of places in it. The tests then change a colour, a setting or the
 * camera, run on for a moment and measure again. Most checks are ratios between two places at the
 * same depth, so they don't depend on the exact grey of the tissue.
 */
#include "ultrasound/UltrasoundVisualization.h"

#include "engine/Scene.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "tests/SceneTest.h"
#include "tests/ultrasound/Shape.h"
#include "ultrasound/UltrasoundLayers.h"

using namespace Brantor::Ultrasound;
using namespace Engine;

namespace {

// Given to a part as its _CapColor, by which the scan tells one kind of matter from another. A
// test can turn a cyst into gas by setting another of these.
constexpr Color Tissue{0.34f, 0.29f, 0.1f}, Bone{0.12f, 1, 0.9f}, Fluid{0, 0.3f, 0.02f}, Gas{0.2f, 0.05f, 1};

/// A block of tissue below the probe, with a bone on the left and a cyst on the right, 0.08 m deep.
class UltrasoundVisualizationTest : public SceneTest {
protected:
    // The parts have to stand before the scan starts, and the set-up is a routine that needs
    // running time, hence the half second at the end. With a radius of 0.015 at y = -0.08 the
    // balls end at -0.095, so the tests measure their shadows at -0.13.
    UltrasoundVisualizationTest() : SceneTest({.size = {64, 64}}) {
        tasksTakeNoTime = true;
        AddPart(BoxOf({-0.2f, -0.3f, -0.1f}, {0.2f, 0, 0.1f}), Tissue, Layers::Skin);
        Shape ball;
        ball.AddBall(0.015f, 16);
        AddPart(ball, Bone, Layers::Parts).Transform().SetPosition({-0.04f, -0.08f, 0});
        cyst = AddPart(ball, Fluid, Layers::Parts);
        cyst->Transform().SetPosition({0.04f, -0.08f, 0});

        camera = Add<Camera>("UtilCamera");
        // The camera draws no layer by itself; it supplies the place and size of the scan plane.
        // Half a height of 0.1 around y = -0.1 covers 0 down to -0.2.
        camera->SetLayers(0);
        camera->SetOrthographic(true, 0.1f);
        camera->Transform().SetPosition({0, -0.1f, 0});
        probe = camera->Object().Add<UltrasoundVisualization>();
        probe->SetScanField(ScanField::Linear());
        probe->SetNoiseOpacity(0.9f);
        probe->SetAttenuation(1);
        Scene().Routines().Start(probe->InitializeFeature());
        RunFor(0.5f);
    }

    MeshRenderer& AddPart(const Shape& shape, const Color& tissue, int layer) {
        SceneObject& object = Scene().Create("Part");
        object.SetLayer(layer);
        object.Add<MeshCollider>().SetTree(std::make_shared<const TriangleTree>(shape.Tree()));
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.SetColor("_CapColor", tissue);
        return renderer;
    }

    /// The mean around a place in the scan plane: red, green, blue and opacity, 0 to 255.
    Vector4 MeanAt(float x, float y) {
        const Picture picture = runtime->Drawing().Read(probe->FinalTextureProj);
        const Vector2 middle(picture.width / 2 + x / 0.2f * picture.height, -y / 0.2f * picture.height);
        constexpr int Around = 10;
        Vector4 sum(0);
        for (int row = int(middle.y) - Around; row < int(middle.y) + Around; ++row) {
            for (int column = int(middle.x) - Around; column < int(middle.x) + Around; ++column) {
                const std::uint8_t* pixel = &picture.pixels[std::size_t(row * picture.width + column) * 4];
                sum += Vector4(pixel[0], pixel[1], pixel[2], pixel[3]);
            }
        }
        return sum / float(4 * Around * Around);
    }

    Handle<Camera> camera;
    Handle<UltrasoundVisualization> probe;
    Handle<MeshRenderer> cyst;
};

TEST_F(UltrasoundVisualizationTest, ShowsWhatSoundDoesInTheBody) {
    const float usual = MeanAt(0, -0.08f).r;
    EXPECT_GT(usual, 50);
    EXPECT_LT(MeanAt(0.04f, -0.08f).r, 0.1f * usual) << "in fluid";
    EXPECT_LT(MeanAt(-0.04f, -0.13f).r, 0.3f * MeanAt(0, -0.13f).r) << "behind bone";
    EXPECT_GT(MeanAt(0.04f, -0.13f).r, 1.05f * MeanAt(0, -0.13f).r) << "behind fluid";
    // Zero for the mean means that all 400 pixels are fully transparent.
    EXPECT_EQ(MeanAt(0.115f, -0.08f).a, 0) << "beside the scan field";

    probe->SetAttenuation(0);
    RunFor(0.2f);
    EXPECT_NEAR(MeanAt(-0.04f, -0.13f).r / MeanAt(0, -0.13f).r, 1, 0.15f)
        << "behind bone, without attenuation";
}

TEST_F(UltrasoundVisualizationTest, ShadowsReachIntoAPictureBelowWhatCastsThem) {
    // The picture now spans y = -0.1 to -0.3, so the bone, which ends at -0.095, lies just above
    // it. Reading at -0.05 means -0.15 in the body.
    camera->Transform().SetPosition({0, -0.2f, 0});
    ScanField field = ScanField::Linear();
    field.below = 0.5f;
    probe->SetScanField(field);
    RunFor(0.2f);
    EXPECT_LT(MeanAt(-0.04f, -0.05f).r, 0.3f * MeanAt(0, -0.05f).r) << "behind bone";
    EXPECT_GT(MeanAt(0, -0.05f).r, 30) << "beside it";
}

TEST_F(UltrasoundVisualizationTest, GasCastsAGreyShadowThatHidesWhatLiesInIt) {
    cyst->SetColor("_CapColor", Gas);
    RunFor(0.2f);
    const float shadow = MeanAt(0.04f, -0.13f).r;
    EXPECT_GT(shadow, 2 * MeanAt(-0.04f, -0.13f).r) << "behind bone it is black";
    EXPECT_LT(shadow, 0.6f * MeanAt(0, -0.13f).r);

    // Fluid is nearly black when it is lit, so a ball of it inside the shadow would show as a drop
    // in brightness if the gas did not hide it.
    Shape ball;
    ball.AddBall(0.01f, 16);
    AddPart(ball, Fluid, Layers::Parts).Transform().SetPosition({0.04f, -0.13f, 0});
    RunFor(0.2f);
    EXPECT_NEAR(MeanAt(0.04f, -0.13f).r, shadow, 0.15f * shadow);
}

TEST_F(UltrasoundVisualizationTest, TintsThePickedPart) {
    cyst->SetFloat("_USSelected", 1);
    RunFor(0.2f);
    const Vector4 picked = MeanAt(0.04f, -0.08f), other = MeanAt(0, -0.08f);
    EXPECT_GT(picked.g, picked.r + 10);
    // Untouched tissue stays grey, with red and green alike, so the tint is limited to the picked
    // part.
    EXPECT_NEAR(other.g, other.r, 1);
}

TEST_F(UltrasoundVisualizationTest, DrawsOnlyWhenSomethingHasChanged) {
    const auto drawsAfter = [&](const std::function<void()>& change) {
        change();
        // Read after the change, so that only what the scan does in the half second that follows
        // is counted.
        const std::uint64_t before = Scene().VisibleChanges();
        RunFor(0.5f);
        return Scene().VisibleChanges() != before;
    };
    RunFor(0.5f);
    EXPECT_FALSE(drawsAfter([] {}));
    EXPECT_TRUE(drawsAfter([&] { camera->Transform().SetPosition({0.01f, -0.1f, 0}); }));
    // The scan has to come to rest again after one change, or the later checks would pass without
    // their own cause.
    EXPECT_FALSE(drawsAfter([] {}));
    EXPECT_TRUE(drawsAfter([&] { cyst->Object().SetActive(false); }));
    EXPECT_TRUE(drawsAfter([&] { probe->CalcNoise(); }));
    EXPECT_FALSE(drawsAfter([&] { Scene().Create("Elsewhere").Add<MeshRenderer>(); }));
}

} // namespace
