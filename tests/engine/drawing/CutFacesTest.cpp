/*
 * Draws solids that a plane cuts open and checks the colour of single pixels on the closed cut,
 * and which solid the pointer meets there. Surfaces are built as plain triangles, and Add turns
 * each into a piece with a renderer and a collider below a solid. Seen runs a frame, captures it
 * and names the strongest colour at a point of the world. The outside is blue while cut faces are
 * red or green, so one letter tells which surface is in front.
 */
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "tests/SceneTest.h"

#include <algorithm>

using namespace Engine;

namespace {

constexpr int Size = 200;
constexpr char Red = 'r', Green = 'g', Blue = 'b', Nothing = ' ';
constexpr const char *RimAndCore = R"(face="#FF0000" core="#00FF00" rind="0.2")",
                     *AllRed = R"(face="#FF0000")", *AllGreen = R"(face="#00FF00")";

struct Surface {
    std::vector<Vector3> positions;
    std::vector<std::uint32_t> corners;
    bool goesOnToTheRight = false;
};

/// Six corners a side; the last sides are the left and the right one.
Surface Cube(const Vector3& middle, float halfSize) {
    Surface cube;
    // The bits of i choose the sides in x, y and z: 5 is right, bottom and far, (1, -1, 1) for a
    // half size of 1. The indices below rely on this numbering.
    for (int i = 0; i < 8; ++i)
        cube.positions.push_back(middle + (Vector3(i & 1, i >> 1 & 1, i >> 2) * 2.0f - 1.0f) * halfSize);
    cube.corners = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                    2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
    return cube;
}

/// As wide as a cube of half the size 1, in short pieces along z.
Surface Beam(float back, float front) {
    constexpr std::uint32_t Pieces = 20;
    const Surface cube = Cube({}, 1);
    // The near end comes from the first side of the cube. Its corners 0 to 3 are also the first
    // ring of the beam.
    Surface beam{{}, {cube.corners.begin(), cube.corners.begin() + 6}};
    for (std::uint32_t i = 0; i <= Pieces; ++i) {
        for (std::size_t corner = 0; corner < 4; ++corner)
            beam.positions.emplace_back(Vector2(cube.positions[corner]),
                                        glm::mix(back, front, float(i) / Pieces));
    }
    for (std::uint32_t i = 0; i < Pieces; ++i) {
        // The four long sides of the cube, moved on by one ring of four corners for each piece: 0
        // to 3 are this ring and 4 to 7 the next.
        for (std::size_t corner = 12; corner < cube.corners.size(); ++corner)
            beam.corners.push_back(cube.corners[corner] + 4 * i);
    }
    for (std::size_t corner = 6; corner < 12; ++corner)
        beam.corners.push_back(cube.corners[corner] + 4 * (Pieces - 1));
    return beam;
}

Surface WithHollow(Surface solid, const Surface& hollow) {
    const auto first = std::uint32_t(solid.positions.size());
    solid.positions.insert(solid.positions.end(), hollow.positions.begin(), hollow.positions.end());
    // Reading the list from its end turns the corners of each triangle round, and with that the
    // side it faces. The indices are shifted behind the corners of the solid.
    for (auto corner = hollow.corners.rbegin(); corner != hollow.corners.rend(); ++corner) // faces inwards
        solid.corners.push_back(first + *corner);
    return solid;
}

/// All before the origin is cut away.
class CutFacesTest : public SceneTest {
protected:
    CutFacesTest() : SceneTest({.size = {Size, Size}}) {
        camera->SetGlow(0);
        LookFrom(0);
    }
    /// 0 looks straight on the cut.
    void LookFrom(float degrees) {
        // Turn first: the next line uses the new rotation to put the camera 4 away from the
        // origin, looking at it.
        camera->Transform().SetLocalEuler({0, degrees, 0});
        camera->Transform().SetPosition(camera->Transform().Rotation() * Vector3(0, 0, -4));
    }
    /// Blue outside.
    Handle<MeshRenderer> Add(SceneObject& solid, const Surface& surface, const std::string& face) {
        std::vector<MeshVertex> vertices;
        for (const Vector3& position : surface.positions) {
            vertices.push_back({.position = position});
            // Normal and paint of the corners on the right are all that sets such a surface apart
            // from a plain one. It has to lie around x = 0 for this test to pick the right side.
            if (surface.goesOnToTheRight && position.x > 0) {
                vertices.back().SetNormal({1, 0, 0});
                vertices.back().paint = {244, 237, 226, 255};
            }
        }
        // A child of the solid, because UnderPointer names the parent of what it hits.
        SceneObject& piece = Scene().Create("Piece", &solid.Transform());
        MeshRenderer& renderer = piece.Add<MeshRenderer>();
        renderer.SetMesh(std::make_shared<const Mesh>(std::move(vertices), surface.corners));
        renderer.SetMaterial(std::make_shared<const Material>(*Material::Parse(
            R"(<Material shader="surface" roughness="1" wrap="0.5" color="#0000FF" )" + face + "/>")));
        // The solid is given along with the cut, as several pieces may form one closed body.
        renderer.SetCut(cut, solid);
        MeshCollider& collider = piece.Add<MeshCollider>();
        collider.SetTree(std::make_shared<const TriangleTree>(surface.positions, surface.corners));
        // The collider needs the cut as well, or the pointer would meet what is no longer seen.
        collider.SetCut(cut);
        return renderer;
    }
    /// At a place in the cut.
    char Seen(float x, float behind = 0) {
        Frame();
        return ColorIn(runtime->Drawing().Capture(), {x, 0, behind});
    }
    // The place must lie within the picture, as nothing here checks it.
    char ColorIn(const Picture& picture, const Vector3& there) const {
        const Vector3 place = camera->WorldToScreen(there);
        const std::uint8_t* pixel =
            &picture.pixels[(std::size_t(Size - 1 - int(place.y)) * Size + std::size_t(place.x)) * 4];
        const std::uint8_t most = std::max({pixel[0], pixel[1], pixel[2]});
        // Shading changes how bright a colour is, so the strongest channel decides, and below 20
        // it counts as empty.
        return most < 20 ? Nothing : most == pixel[0] ? Red : most == pixel[1] ? Green : Blue;
    }
    // Null when the ray hits nothing.
    const SceneObject* UnderPointer(float x) {
        const Vector2 pixel(camera->WorldToScreen({x, 0, 0}));
        const auto hit = runtime->Single<Picking>()->Cast(camera->ScreenToRay(pixel));
        return hit ? &hit->collider->Transform().Parent()->Object() : nullptr;
    }

    // What has z above 0 stays, the half turned away from a camera that looks from 0 degrees.
    const CutRef cut = std::make_shared<const Cut>(Cut{{}, {0, 0, 1, 0}});
    // Named in full because the Add of this class hides the one of SceneTest.
    const Handle<Camera> camera = SceneTest::Add<Camera>("Camera");
};

} // namespace

TEST_F(CutFacesTest, ASolidShowsRimCoreAndHollow) {
    const Handle<MeshRenderer> solid =
        Add(Scene().Create("Solid"), WithHollow(Cube({}, 1), Cube({}, 0.3f)), RimAndCore);
    const struct {
        float x;
        // The rim is 0.2 wide along the outside and also around the hollow: red from 0.8 to 1 and
        // from 0.3 to 0.5, green between. At 0 one looks through the opening onto the blue wall of
        // the hollow.
        char seen;
    } places[] = {{0, Blue}, {0.4f, Red}, {0.65f, Green}, {0.9f, Red}, {-0.65f, Green}};
    for (const float degrees : {0.0f, 30.0f, -50.0f}) {
        LookFrom(degrees);
        for (const auto& [x, seen] : places)
            EXPECT_EQ(Seen(x), seen) << x << " from " << degrees;
    }
    LookFrom(0);
    EXPECT_EQ(Seen(1.1f), Nothing);
    LookFrom(180);
    // From behind, the uncut outside is in front.
    EXPECT_EQ(Seen(0.65f), Blue);
    LookFrom(0);
    solid->SetCut(nullptr);
    // Without a cut the near half is back and covers the inside.
    EXPECT_EQ(Seen(0.65f), Blue);
}

TEST_F(CutFacesTest, NoRimLiesWhereTheSolidGoesOnIntoAnother) {
    Surface cube = Cube({}, 1);
    cube.goesOnToTheRight = true;
    Add(Scene().Create("Solid"), cube, RimAndCore);
    // Just 0.05 from the right side, where a plain cube would be red.
    EXPECT_EQ(Seen(0.95f), Green);
    EXPECT_EQ(Seen(1.05f), Nothing);
    EXPECT_EQ(Seen(-0.9f), Red);
}

TEST_F(CutFacesTest, TheRimOfALongSolidIsThinnerAtItsEnds) {
    const std::string face = RimAndCore + std::string(R"( rindAtEnds="0.05")");
    const struct {
        float back, front;
        char seen;
    } beams[] = {{-4, 4, Red}, {-0.4f, 7.6f, Green}, {-7.6f, 0.4f, Green}};
    for (const auto& [back, front, seen] : beams) {
        SceneObject& solid = Scene().Create("Solid");
        Add(solid, Beam(back, front), face);
        EXPECT_EQ(Seen(0.88f), seen) << "from " << back;
        EXPECT_EQ(Seen(0.7f), Green) << "from " << back;
        EXPECT_EQ(Seen(0.98f), Red) << "from " << back;
        // The next beam takes the same place, so this one has to go first.
        solid.Destroy();
    }
}

TEST_F(CutFacesTest, PiecesCloseASolidTogether) {
    SceneObject& solid = Scene().Create("Solid");
    Surface left = Cube({-0.5f, 0, 0}, 0.5f), right = Cube({0.5f, 0, 0}, 0.5f);
    // Takes the right side off the left half, and the next line takes the left side off the right
    // half. Neither is closed by itself, so the cut can be filled only if both are counted as one
    // solid.
    left.corners.resize(30);
    right.corners.erase(right.corners.begin() + 24, right.corners.begin() + 30);
    Add(solid, left, AllRed);
    Add(solid, right, AllRed);
    for (const float x : {-0.9f, -0.1f, 0.1f, 0.9f})
        EXPECT_EQ(Seen(x), Red) << x;
}

TEST_F(CutFacesTest, TwoCutsLeaveACorner) {
    const CutRef corner = std::make_shared<const Cut>(
        Cut{{}, {0, 0, 1, 0}, std::make_shared<const Cut>(Cut{{}, {1, 0, 0, 0}})});
    SceneObject& solid = Scene().Create("Solid");
    const Handle<MeshRenderer> renderer = Add(solid, Cube({}, 1), AllRed);
    renderer->SetCut(corner, solid);
    solid.FindInChildren<MeshCollider>()->SetCut(corner);
    Add(Scene().Create("Behind"), Cube({0, 0, 2.5f}, 1),
        AllGreen); // whole, and seen where the other one is away
    LookFrom(0);
    EXPECT_EQ(Seen(0.5f), Red);
    EXPECT_EQ(UnderPointer(0.5f), &solid);
    // Blue is the front of the cube behind, at z = 1.5, seen through the part that was taken away.
    EXPECT_EQ(Seen(-0.5f), Blue) << "nothing that was counted there is left";
    EXPECT_NE(UnderPointer(-0.5f), &solid);
    // The camera now stands to the left and in front, so the face along x = 0 comes into view too.
    LookFrom(50); // both faces are seen, each up to the other one
    EXPECT_EQ(Seen(0.5f), Red);
    // On the second face, half a unit behind the first.
    EXPECT_EQ(Seen(0, 0.5f), Red);
}

// Both cut faces lie in the same plane, so depth can't decide between them. Drawing and picking
// must choose alike, or a click would select another solid than the one seen.
TEST_F(CutFacesTest, TheSmallerOfTwoInOnePlaceIsSeenAndMeetsThePointer) {
    SceneObject &small = Scene().Create("Small"), &large = Scene().Create("Large");
    Add(large, Cube({}, 1), AllRed);
    Add(small, Cube({}, 0.5f), AllGreen);
    for (const float degrees : {0.0f, 40.0f}) {
        LookFrom(degrees);
        EXPECT_EQ(Seen(0.2f), Green);
        EXPECT_EQ(UnderPointer(0.2f), &small);
        EXPECT_EQ(Seen(0.8f), Red);
        EXPECT_EQ(UnderPointer(0.8f), &large);
    }
}

TEST_F(CutFacesTest, AKeptPictureChangesWithWhatIsSelected) {
    const Handle<MeshRenderer> solid = Add(Scene().Create("Solid"), Cube({}, 1), RimAndCore);
    Add(Scene().Create("Other"), Cube({0, 0, 1.5f}, 1), AllGreen); // beyond the cut
    Frame();
    const Picture before = runtime->Drawing().Capture();
    // Nothing moves and no mesh changes, so this value alone must make the picture be drawn anew.
    solid->SetFloat("_EnableHighlight", 1);
    Frame();
    // The picture of the frame must equal one asked of the camera directly at the same size.
    EXPECT_EQ(runtime->Drawing().Capture().pixels, runtime->Drawing().Capture(*camera, Size, Size).pixels);
    EXPECT_NE(runtime->Drawing().Capture().pixels, before.pixels);
    solid->SetFloat("_EnableHighlight", 0);
    Frame();
    // Switching back must restore the first picture to the last byte.
    EXPECT_EQ(runtime->Drawing().Capture().pixels, before.pixels);
}
