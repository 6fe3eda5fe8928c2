/*
 * Builds views of a small body made of cubes and thin bones, and checks which parts they list, how
 * these are cut, where the camera stands and what the painted picture shows. A test may first
 * change the fixture's source and shapes; Make then hands both, with one description, to
 * MakeRegionalViews. PaintRegionalView draws such a view, and the last two tests try PartBeside
 * and PaintView on their own. Lengths are in metres.
 */
#include "authoring/body/RegionalViews.h"

#include "anatomy/SavedPart.h"
#include "authoring/body/BodyPictures.h"
#include "authoring/body/PartBeside.h"
#include "authoring/body/ViewPainter.h"
#include "engine/files/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Content;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

/// Each side points outwards.
MeshRef CubeAround(const Vector3& center, float size = 0.1f) {
    std::vector<MeshVertex> vertices;
    // The bits of i choose the corner: 5 is binary 101, so it is high in x and z and low in y.
    for (int i = 0; i < 8; ++i)
        vertices.push_back({center + (Vector3(i & 1, i >> 1 & 1, i >> 2) - 0.5f) * size});
    const std::vector<std::uint32_t> corners = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                                                2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
    return std::make_shared<const Mesh>(vertices, corners);
}

/// Stands there, as thin as a finger's bone.
MeshRef BoneOn(const Vector3& foot, float length) {
    // Only the upper four corners rise, so a bone on foot 1 with length 0.3 reaches from 0.995 to
    // 1.305.
    const MeshRef cube = CubeAround(foot, 0.01f);
    std::vector<MeshVertex> vertices = cube->Vertices();
    for (MeshVertex& vertex : vertices)
        vertex.position.y += vertex.position.y > foot.y ? length : 0;
    return std::make_shared<const Mesh>(vertices, cube->Levels().front().corners);
}

/// The body's left is at negative x.
class RegionalViewsTest : public testing::Test {
protected:
    RegionalViewsTest() {
        EXPECT_TRUE(WriteFile(_folder / "meshes/any.glb", "-"));
        EXPECT_TRUE(WriteFile(_folder / "items.tsv", "id\tname\tsex\tmesh\n"
                                                     "01000000\tBones\tBoth\n"
                                                     "01610010\tRight ulna\tBoth\tany.glb\n"
                                                     "01620010\tLeft ulna\tBoth\tany.glb\n"
                                                     "01620020\tLeft humerus\tBoth\tany.glb\n"
                                                     "04000000\tArteries\tBoth\n"
                                                     "04330010\tAorta\tBoth\tany.glb\n"
                                                     "13000000\tReproductive organs\tBoth\n"
                                                     "13530010\tProstate\tMale\tany.glb\n"
                                                     "13530020\tUterus\tFemale\tany.glb\n"));
        Result<BodySource> read = BodySource::Read(_folder.Path());
        EXPECT_TRUE(read) << read.Why();
        source = std::move(*read);
        // The aorta has no shape until a test gives it one. The ulnas lie on either side at the
        // same height, the left one 0.02 further forward.
        shapes = {{"01610010", CubeAround({0.5f, 1, 0})},
                  {"01620010", CubeAround({-0.5f, 1, 0.02f})},
                  {"01620020", CubeAround({-0.5f, 1.4f, 0})},
                  {"13530010", CubeAround({0, 0.9f, 0})},
                  {"13530020", CubeAround({0, 0.95f, 0.01f})}};
    }
    RegionalView Make(const ViewDescription& view) {
        const std::vector<RegionalView> views = MakeRegionalViews({{view}}, source, shapes);
        // When no view is made, an empty one stands for that, so a case can simply expect an empty
        // list of parts.
        return views.empty() ? RegionalView() : views[0];
    }

    BodySource source;
    BodyShapes shapes;

private:
    TemporaryFolder _folder;
};

} // namespace

TEST_F(RegionalViewsTest, HaveTheirPartsWhereTheBodyHasWhatTheyAreAbout) {
    // Ids are beginnings of an id, with a dot for any digit, and several may stand side by side.
    // Names match from the start of a word: uln finds ulna, merus doesn't find humerus. There is
    // no view if one of the choices it is about finds nothing, as in 01E, while an empty choice
    // beside it doesn't matter, as in 01F. What a view is about isn't made glass. Views about
    // organs of one sex have to say which, and a view of one sex needs something that belongs to
    // it.
    const struct {
        ViewDescription view;
        // After the id comes whether the part is glass, then its cut. The four numbers of a cut
        // are a plane, and the side where its sum is positive stays. Depth is measured from the
        // front of the right ulna, z 0.05: a quarter of its 0.1 gives z 0.025, and a negative
        // depth keeps the other side. With a lean of 30 degrees the plane through its middle is
        // 0.5 y - 0.866 z - 0.5. Below 0.1 keeps what is above 0.95 - 0.1 = 0.85.
        Texts parts;
    } cases[] = {
        {{.id = "01A", .about = {{.ids = "01.2"}}}, {"N01620010,False", "N01620020,False"}},
        {{.id = "01B", .about = {{.ids = "01", .names = "uln"}}}, {"N01610010,False", "N01620010,False"}},
        {{.id = "01C", .about = {{.ids = "0161 0162", .without = "left"}}}, {"N01610010,False"}},
        {{.id = "01D", .about = {{.ids = "01", .names = "merus"}}}, {}},
        {{.id = "01E", .about = {{.ids = "0162"}, {.ids = "02"}}}, {}},
        {{.id = "01F", .about = {{.ids = "0161"}}, .beside = {{.ids = "02"}}, .glass = {{.ids = "016"}}},
         {"N01610010,False", "N01620010,True", "N01620020,True"}},
        {{.id = "01G", .about = {{.ids = "0161"}}, .halved = {{.ids = "0162", .names = "ulna"}}},
         {"N01610010,False", "N01620010,False,RightHalf"}},
        {{.id = "01H",
          .about = {{.ids = "0161"}},
          .halved = {{.ids = "0162", .names = "ulna"}},
          .depth = 0.25f},
         {"N01610010,False", "N01620010,False,Cut 0 0 -1 0.025"}},
        {{.id = "01I",
          .about = {{.ids = "0161"}},
          .halved = {{.ids = "0162", .names = "ulna"}},
          .depth = -0.25f},
         {"N01610010,False", "N01620010,False,Cut 0 0 1 -0.025"}},
        {{.id = "01J",
          .about = {{.ids = "0161"}},
          .halved = {{.ids = "0162", .names = "ulna"}},
          .depth = 0.5f,
          .lean = 30},
         {"N01610010,False", "N01620010,False,Cut 0 0.5 -0.866 -0.5"}},
        {{.id = "01K",
          .about = {{.ids = "0161"}},
          .halved = {{.ids = "0162", .names = "ulna"}},
          .below = 0.1f},
         {"N01610010,False", "N01620010,False,Cut 0 1 0 -0.85"}},
        {{.id = "01L", .about = {{.ids = "0161"}}, .capped = {{.ids = "0162", .names = "ulna"}}},
         {"N01610010,False", "N01620010,False,Cut 0 -1 0 1.05"}},
        {{.id = "13A", .about = {{.ids = "13"}}}, {}},
        {{.id = "13B", .sex = "Male", .about = {{.ids = "13"}}}, {"N13530010,False"}},
        {{.id = "13C", .sex = "Female", .about = {{.ids = "13"}}}, {"N13530020,False"}},
        {{.id = "13D", .sex = "Female", .about = {{.ids = "01"}}}, {}},
    };
    for (const auto& [view, parts] : cases)
        EXPECT_EQ(Make(view).content.Parts, parts) << view.id;
}

TEST_F(RegionalViewsTest, ThoseOfBothSexesHaveWhatEachHasInTheOthersPlace) {
    // The urethras name each other as opposites, which the prostate and uterus don't; of these
    // four organs only they appear in a view of both sexes.
    EXPECT_TRUE(source.Add({.id = "12530020",
                            .name = "Male urethra",
                            .sex = "Male",
                            .mesh = "any.glb",
                            .opposite = "12530030"}));
    EXPECT_TRUE(source.Add({.id = "12530030",
                            .name = "Female urethra",
                            .sex = "Female",
                            .mesh = "any.glb",
                            .opposite = "12530020"}));
    const PartChoice organs{.ids = "12 13"};
    EXPECT_EQ(Make({.id = "12A", .about = {{.ids = "0162"}}, .beside = {organs}}).content.Parts,
              (Texts{"N01620010,False", "N01620020,False", "N12530020,False", "N12530030,False"}));
    EXPECT_EQ(Make({.id = "12B", .sex = "Male", .about = {organs}}).content.Parts,
              (Texts{"N13530010,False", "N12530020,False"}));
}

TEST_F(RegionalViewsTest, WhatJoinsTwoBonesComesWithThem) {
    EXPECT_TRUE(source.Add({.id = "02420010", .name = "Left disc", .sex = "Both", .mesh = "any.glb"}));
    // Reaches from 1.05 to 1.35, exactly from the top of the ulna to the bottom of the humerus.
    shapes["02420010"] = CubeAround({-0.5f, 1.2f, 0.01f}, 0.3f); // between ulna and humerus
    const PartChoice discs{.ids = "02"};
    // No view asks for the disc; it comes when both bones it touches are there, and is glass or
    // halved as they are. The second case has the ulna without the humerus and so gets no disc.
    const struct {
        ViewDescription view;
        Texts parts;
    } cases[] = {
        {{.id = "01A", .about = {{.ids = "01.2"}}},
         {"N01620010,False", "N01620020,False", "N02420010,False"}},
        {{.id = "01B", .about = {{.ids = "01", .names = "uln"}}}, {"N01610010,False", "N01620010,False"}},
        {{.id = "01C", .about = {{.ids = "0161"}}, .glass = {{.ids = "0162"}}},
         {"N01610010,False", "N01620010,True", "N01620020,True", "N02420010,True"}},
        {{.id = "01D", .about = {{.ids = "0161"}}, .halved = {{.ids = "0162"}}},
         {"N01610010,False", "N01620010,False,RightHalf", "N01620020,False,RightHalf",
          "N02420010,False,RightHalf"}},
    };
    for (const auto& [view, parts] : cases)
        EXPECT_EQ(MakeRegionalViews({{view}, {discs}}, source, shapes).at(0).content.Parts, parts) << view.id;
}

TEST_F(RegionalViewsTest, ThoseOfTheLeftHaveAFellowOnTheRight) {
    // The side is in the fourth digit of the ids, 2 for left and 1 for right, and in the names.
    // Both have to turn, or the fellow would find no part.
    const ViewDescription left{.id = "01Elbow",
                               .name = "Elbow, left",
                               .latin = "Cubitus lateris sinistri",
                               .from = {30, 10},
                               .about = {{.ids = "01.2 0153", .names = "left ulna"}},
                               .at = {0.25f, 0, 1}};
    const ViewDescription right = *FellowOnRight(left);
    EXPECT_EQ((Texts{right.id, right.name, right.latin}),
              (Texts{"01ElbowRight", "Elbow, right", "Cubitus lateris dextri"}));
    // Seen from the other side at the same height. Along x, 0.25 from one edge becomes 0.25 from
    // the other, which is 0.75.
    EXPECT_EQ(right.from, Vector2(-30, 10));
    EXPECT_EQ(right.at, Vector3(0.75f, 0, 1));
    EXPECT_EQ(Make(left).content.Parts, Texts{"N01620010,False"});
    EXPECT_EQ(Make(right).content.Parts, Texts{"N01610010,False"});
    EXPECT_FALSE(FellowOnRight({.name = "Skull, left side"})) << "which shows both";
}

TEST_F(RegionalViewsTest, LimbsLieAslantAndThoseOfTheRightMirrorThem) {
    shapes["01610010"] = BoneOn({0.5f, 1, 0}, 0.3f);
    shapes["01620010"] = BoneOn({-0.5f, 1, 0}, 0.3f);
    const ViewDescription left{
        .id = "01Arm", .name = "Arm, left", .about = {{.ids = "0162", .names = "ulna"}}};
    const float lean = Make(left).lean.z;
    EXPECT_NE(lean, 0);
    EXPECT_FLOAT_EQ(Make(*FellowOnRight(left)).lean.z, -lean);
}

TEST_F(RegionalViewsTest, StandBetweenTheWindowsAndShowTheirSide) {
    // From holds degrees around the body and degrees above it: 90 around shows the body's left, at
    // negative x, and 90 above looks down on it.
    const struct {
        Vector2 from;
        Vector3 nearest; // in the body, what is turned to the camera
    } cases[] = {{{0, 0}, {0, 0, 1}},   {{90, 0}, {-1, 0, 0}}, {{180, 0}, {0, 0, -1}},
                 {{-90, 0}, {1, 0, 0}}, {{0, 90}, {0, 1, 0}},  {{0, -90}, {0, -1, 0}}};
    for (const auto& [from, nearest] : cases) {
        const auto pose = Make({.id = "01A", .from = from, .about = {{.ids = "01"}}}).content;
        EXPECT_GT((pose.ModelRotation * nearest).z, 0.99f) << from.x << " " << from.y;
        for (const auto& [id, mesh] : shapes) {
            if (!id.starts_with("01"))
                continue;
            for (const MeshVertex& vertex : mesh->Vertices()) {
                const Vector3 world =
                    pose.ModelPosition + pose.ModelRotation * (vertex.position + Vector3(0, BodyOffset, 0));
                const Vector3 way = (world - pose.CameraPosition) / HalfView;
                EXPECT_LT(std::abs(way.x / way.z), 0.6f) << from.x << " " << from.y;
                EXPECT_LT(std::abs(way.y / way.z), 0.9f) << from.x << " " << from.y;
            }
        }
    }
}

TEST_F(RegionalViewsTest, LongBonesBesideAJointEndBeforeWhoeverLooksAlongThem) {
    const ViewDescription joint{.id = "02A",
                                .about = {{.ids = "0161"}},
                                .beside = {{.ids = "0162"}},
                                .around = {{.ids = "0161"}},
                                .height = 0.12f}; // seen from 0.4 m
    // The left ulna now stands where the right one is and reaches up to 1.335. The humerus begins
    // at 1.325, beyond the height of 1.2 at which the ulna is cut off, and is left out.
    shapes["01620010"] = BoneOn({0.5f, 1, 0}, 0.33f);
    shapes["01620020"] = BoneOn({0.5f, 1.33f, 0}, 0.33f);
    const Texts parts = Make(joint).content.Parts;
    ASSERT_EQ(parts.size(), 2u) << "the other bone lies beyond that end";
    const std::optional<Vector4> end = Brantor::Anatomy::SavedPart::Read(parts[1]).cut;
    ASSERT_TRUE(end) << parts[1];
    EXPECT_EQ(Vector3(*end), Vector3(0, -1, 0));
    EXPECT_NEAR(end->w, 1.2f, 0.01f);

    // Ends at 1.205, hardly above where the cut was, and so stays whole.
    shapes["01620010"] = BoneOn({0.5f, 1, 0}, 0.2f);
    EXPECT_EQ(Make(joint).content.Parts[1], "N01620010,False") << "it is short enough";
}

TEST_F(RegionalViewsTest, GreatVesselsEndAtTheScreensEdgeUnlessBonesRunOnWithThem) {
    // Runs from 0.895 to 1.405, far past the prostate, which ends at 0.95.
    shapes["04330010"] = BoneOn({0, 0.9f, 0}, 0.5f);
    ViewDescription organ{.id = "13A", .sex = "Male", .about = {{.ids = "13"}}, .beside = {{.ids = "04"}}};
    const RegionalView view = Make(organ);
    ASSERT_EQ(view.content.Parts.size(), 2u);
    const std::optional<Vector4> end = Brantor::Anatomy::SavedPart::Read(view.content.Parts[1]).cut;
    ASSERT_TRUE(end) << view.content.Parts[1];
    EXPECT_EQ(Vector3(*end), Vector3(0, -1, 0));
    EXPECT_GT(end->w, 0.95f) << "the organ ends there";
    // Half the height the camera sees at its distance, counted from the prostate's middle at 0.9.
    EXPECT_LT(end->w, 0.9f + HalfView * view.content.CameraPosition.z) << "the screen ends there";

    // The aorta still comes last, since parts beside are in the order of the source, where the
    // ulna precedes it.
    organ.beside.push_back({.ids = "0161"});
    EXPECT_EQ(Make(organ).content.Parts.back(), "N04330010,False");
}

TEST_F(RegionalViewsTest, TheRegionFillsThePicture) {
    // The left ulna is a metre away; the picture is framed by the right one alone, which has to
    // cover at least a tenth to nine tenths of its height.
    const RegionalView view = Make({.id = "01A", .about = {{.ids = "0161"}}, .beside = {{.ids = "0162"}}});
    const Picture picture = PaintRegionalView(view, source, shapes, {});
    const auto opacity = [&](float x, float y) {
        const int column = int(x * float(picture.width)), row = int(y * float(picture.height));
        // Four bytes a pixel, of which the last is the opacity.
        return picture.pixels[std::size_t(row * picture.width + column) * 4 + 3];
    };
    EXPECT_EQ(opacity(0.5f, 0.1f), 255);
    EXPECT_EQ(opacity(0.5f, 0.9f), 255);
    EXPECT_EQ(opacity(0.5f, 0.02f), 0);
    EXPECT_EQ(opacity(0.1f, 0.5f), 0);
}

TEST_F(RegionalViewsTest, ALongRegionLiesAslantInItsPicture) {
    // Ulna and humerus together are 0.5 high and only 0.1 wide, so their spread over most of the
    // width shows that they lie aslant.
    const RegionalView view = Make({.id = "01A", .about = {{.ids = "0162"}}});
    const Picture picture = PaintRegionalView(view, source, shapes, {});
    int left = picture.width, right = 0;
    for (int i = 0; i < picture.width * picture.height; ++i) {
        if (picture.pixels[std::size_t(i) * 4 + 3] == 0)
            continue;
        left = std::min(left, i % picture.width);
        right = std::max(right, i % picture.width);
    }
    EXPECT_GT(right - left, picture.width * 3 / 4);
    EXPECT_EQ(view.content.ModelRotation, Quaternion(1, 0, 0, 0)) << "programs show it upright";
}

TEST_F(RegionalViewsTest, WhatRunsOnBeyondThePictureFadesTowardsItsEdge) {
    // Shows a height of 0.03 where the bone has 0.1, so it runs on beyond the picture.
    const RegionalView view = Make({.id = "01A", .about = {{.ids = "0161"}}, .height = 0.03f});
    const Picture picture = PaintRegionalView(view, source, shapes, {});
    const auto opacity = [&](int x, int y) {
        return picture.pixels[std::size_t(y * picture.width + x) * 4 + 3];
    };
    EXPECT_EQ(opacity(picture.width / 2, picture.height / 2), 255);
    EXPECT_EQ(opacity(picture.width / 2, 0), 0);
    EXPECT_EQ(opacity(0, picture.height / 2), 0);
}

TEST(PartBeside, EndsInAFaceThatShowsRimAndCore) {
    const Material surface = *Material::Parse(
        "<Material shader=\"surface\" color=\"#808080\" face=\"#FF0000\" core=\"#0000FF\" rind=\"0.01\"/>");
    const Vector4 median(1, 0, 0, 0);
    // The cube reaches from x -0.04 to 0.06 and the plane keeps x from 0 on, so it is cut: first
    // comes what is left of it, then the face that closes the cut.
    const std::vector<PaintedPart> half = PartBeside(median, {CubeAround({0.01f, 1, 0}), &surface});
    ASSERT_EQ(half.size(), 2u);
    for (const std::uint32_t corner : half[0].mesh->Levels().front().corners)
        EXPECT_GE(half[0].mesh->Vertices()[corner].position.x, 0);
    EXPECT_NEAR(half[1].mesh->Extent().Size().y, 0.1f, 0.001f);
    for (const MeshVertex& vertex : half[1].mesh->Vertices()) {
        // The distance from the nearest edge of the face, whose middle is at height 1 and z 0.
        const float depth = 0.05f - std::max(std::abs(vertex.position.y - 1), std::abs(vertex.position.z));
        // Right at the border of the rind either colour will do. Deeper in is the blue core,
        // nearer to the edge the red face.
        if (std::abs(depth - 0.01f) > 0.001f)
            EXPECT_EQ(vertex.paint[2], depth > 0.01f ? 255 : 0) << depth;
    }
    EXPECT_EQ(PartBeside(median, {CubeAround({0.2f, 1, 0}), &surface}).size(), 1u)
        << "it lies beside the cut";
    EXPECT_TRUE(PartBeside(median, {CubeAround({-0.2f, 1, 0}), &surface}).empty());
    // The plane's normal needn't have length 1: -2 z + 0.02 is 0 at z 0.01, where the face lies,
    // and what is behind stays.
    const Box behind = PartBeside({0, 0, -2, 0.02f}, {CubeAround({0, 1, 0}), &surface})[0].mesh->Extent();
    EXPECT_NEAR(behind.low.z, -0.05f, 1e-4f);
    EXPECT_NEAR(PartBeside({0, 0, -2, 0.02f}, {CubeAround({0, 1, 0}), &surface})[1].mesh->Extent().high.z,
                0.01f, 1e-4f);
}

TEST(ViewPainter, ShowsTheNearestSurfaceAndWhatIsBehindGlass) {
    const Material red =
        *Material::Parse("<Material shader=\"surface\" color=\"#FF0000\" scatter=\"#000000\"/>");
    const Material blue =
        *Material::Parse("<Material shader=\"surface\" color=\"#0000FF\" scatter=\"#000000\"/>");
    const MeshRef before = CubeAround({0, 0, 0.2f}), behind = CubeAround({0, 0, -0.2f});
    // Strongest is the index of the largest of red, green and blue. Red glass lets the blue cube
    // behind it show, so there blue wins.
    const struct {
        bool isGlass;
        int strongest;
    } cases[] = {{false, 0}, {true, 2}};
    for (const auto& [isGlass, strongest] : cases) {
        const Picture picture = PaintView({{behind, &blue}, {before, &red, isGlass}}, {{0, 0, 2}}, 9, 9);
        // Row 4, column 4 of a picture 9 wide, at four bytes a pixel: byte 160.
        const std::uint8_t* middle = &picture.pixels[4 * 9 * 4 + 4 * 4];
        EXPECT_EQ(std::max_element(middle, middle + 3) - middle, strongest);
        EXPECT_EQ(middle[3], 255);
        EXPECT_EQ(picture.pixels[3], 0) << "nothing is in the corner";
    }
}
