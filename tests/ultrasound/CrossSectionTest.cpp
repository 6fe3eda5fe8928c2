/*
 * Builds small meshes by hand, cuts them with a plane and checks which part the picture shows at
 * chosen places. Cut runs a CrossSection over the parts and paints a PartPicture, where a pixel
 * holds the index of a part in the list, None, or an index with the Inside bit added. PartAt turns
 * metres on the plane into a pixel, so expectations are written as places. Where FillCavities is
 * tested, it runs after Cut on the same picture and the same list, since the indices refer to that
 * list.
 */
#include "ultrasound/CrossSection.h"
#include "tests/ultrasound/Shape.h"
#include "ultrasound/Cavities.h"

#include <glm/gtc/matrix_transform.hpp>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Brantor::Ultrasound;
using namespace Engine;

namespace {

CutPart PartOf(const Shape& shape, const Matrix4& toWorld = Matrix4(1)) {
    return {std::make_shared<const WeldedMesh>(shape.Tree()), toWorld};
}

/// From the front, as wide and high as 0.2 m.
constexpr PlaneArea Area{.halfSize = {0.1f, 0.1f}};

// The picture goes in without pixels and the tests index it afterwards, so Paint has to give it
// width times height of them.
PartPicture Cut(const std::vector<CutPart>& parts, const PlaneArea& area = Area, int size = 200) {
    CrossSection section;
    section.Cut(parts, std::span(&area, 1));
    PartPicture picture{size, size, {}};
    section.Paint(area, picture);
    return picture;
}

/// As it is seen at a place of the plane, in metres.
int PartAt(const PartPicture& picture, float x, float y) {
    // One pixel is 1 mm here, which holds just for the default area at 200 pixels: x = 0.05, y =
    // 0.08 is about column 150, row 20, counted from the top. There is no range check, so x and y
    // must stay within 0.1.
    const int column = int((x + 0.1f) * 1000), row = int((0.1f - y) * 1000);
    const std::uint16_t part = picture.parts[std::size_t(row * picture.width + column)];
    // The Inside bit is left in the number, so a filled place doesn't equal the plain index.
    return part == PartPicture::None ? -1 : part;
}

TEST(CrossSection, ABallIsCutInACircle) {
    Shape ball;
    ball.AddBall(0.05f, 64);
    // The ball's middle is 0.03 m off the plane, so the circle's radius is sqrt(0.05² - 0.03²) =
    // 0.04 m and its area pi * 0.0016.
    const PartPicture picture = Cut({PartOf(ball, glm::translate(Matrix4(1), {0, 0, 0.03f}))}, Area, 1000);
    const float pixel = 0.2f / 1000;
    const float area = float(std::ranges::count(picture.parts, 0)) * pixel * pixel;
    EXPECT_NEAR(area / (std::numbers::pi * 0.0016), 1, 0.01);
}

// Vessels have few sides, and rings only where they bend.
TEST(CrossSection, APipeOfFewSidesIsCutRound) {
    constexpr float Radius = 0.02f, Pixel = 0.2f / 1000;
    for (const int sides : {4, 6, 10}) {
        Shape pipe;
        // The modulo makes the last side end at exactly the corner where the first began, which
        // closes the ring.
        const auto at = [&](int side, float end) {
            const float angle = 2 * std::numbers::pi_v<float> * float(side % sides) / float(sides);
            return Vector3(Radius * std::cos(angle), Radius * std::sin(angle), end);
        };
        for (int i = 0; i < sides; ++i) {
            for (const auto& [from, to] : {std::pair(-0.07f, -0.06f), {-0.06f, 0.03f}, {0.03f, 0.05f}}) {
                pipe.Add(at(i, from), at(i + 1, from), at(i + 1, to));
                pipe.Add(at(i, from), at(i + 1, to), at(i, to));
            }
            // The two ends list their corners in opposite order, so that both face outwards.
            pipe.Add({0, 0, -0.07f}, at(i + 1, -0.07f), at(i, -0.07f));
            pipe.Add({0, 0, 0.05f}, at(i, 0.05f), at(i + 1, 0.05f));
        }
        for (const float tilt : {0.0f, 0.6f}) {
            const Matrix4 turned = glm::rotate(Matrix4(1), tilt, {1, 0.3f, 0});
            const PartPicture picture = Cut({PartOf(pipe, turned)}, Area, 1000);
            const float area = float(std::ranges::count(picture.parts, 0)) * Pixel * Pixel;
            // The axis of the turn lies in the plane, so a slanted cut is an ellipse, longer by 1
            // / cos(tilt): at 0.6 about 1.21 times the circle.
            const float round = std::numbers::pi_v<float> * Radius * Radius / std::cos(tilt);
            // Flat sides would fail this: a square with its corners on the circle has 64 % of its
            // area, ten sides 94 %.
            EXPECT_NEAR(area / round, 1, 0.04) << sides << " sides, tilted by " << tilt;
        }
    }
}

TEST(CrossSection, ShowsWhatLiesAtAPlace) {
    Shape hollow = BoxOf(Vector3(-0.06f), Vector3(0.06f));
    hollow.AddBox(Vector3(-0.03f), Vector3(0.03f), true);
    Shape sharingAnEdge = BoxOf({-0.05f, -0.05f, -0.05f}, {0, 0, 0.05f});
    sharingAnEdge.AddBox({0, 0, -0.05f}, {0.05f, 0.05f, 0.05f});
    Shape overlapping = BoxOf({-0.05f, -0.05f, -0.05f}, {0.02f, 0.05f, 0.05f});
    overlapping.AddBox({-0.02f, -0.05f, -0.05f}, {0.05f, 0.05f, 0.05f});
    Shape open = BoxOf(Vector3(-0.05f), Vector3(0.05f));
    open.positions.resize(open.positions.size() - 3);       // a triangle of the right side is missing
    // AddBox writes six sides of two triangles, the left one fifth and the right one last, so the
    // left starts at corner 24.
    constexpr std::ptrdiff_t Side = 6, LeftSide = 4 * Side; // corners
    Shape leftHalf = BoxOf({-0.05f, -0.05f, -0.05f}, {0, 0.05f, 0.05f});
    leftHalf.positions.erase(leftHalf.positions.end() - Side, leftHalf.positions.end());
    Shape rightHalf = BoxOf({0, -0.05f, -0.05f}, {0.05f, 0.05f, 0.05f});
    rightHalf.positions.erase(rightHalf.positions.begin() + LeftSide,
                              rightHalf.positions.begin() + LeftSide + Side);
    // Its pixels count for the part before it in the list: the table expects 0 at x = 0.03, not 1.
    CutPart furtherPiece = PartOf(rightHalf);
    furtherPiece.isFurtherPiece = true;
    const Shape large = BoxOf(Vector3(-0.05f), Vector3(0.05f)),
                small = BoxOf(Vector3(-0.01f), Vector3(0.01f));
    CutPart skin = PartOf(small);
    skin.isEnvelope = true;

    // Parts are numbered by their place in the list, and -1 is nothing. The small box wins over a
    // larger one both as index 0 and as index 2, but not once it is an envelope.
    const struct {
        const char* name;
        std::vector<CutPart> parts;
        struct {
            float x, y;
            int part;
        } places[4];
    } cases[] = {
        {"a cavity", {PartOf(hollow)}, {{0, 0, -1}, {0.045f, 0, 0}, {-0.045f, 0.02f, 0}, {0, 0.08f, -1}}},
        {"a small part in a large one",
         {PartOf(small), PartOf(large)},
         {{0, 0, 0}, {0.03f, 0, 1}, {0, -0.03f, 1}, {0.07f, 0, -1}}},
        {"the skin lies below", {skin, PartOf(large)}, {{0, 0, 1}, {0.03f, 0, 1}, {0, 0, 1}, {0.07f, 0, -1}}},
        {"two boxes that share an edge",
         {PartOf(sharingAnEdge)},
         {{-0.02f, -0.02f, 0}, {0.02f, 0.02f, 0}, {-0.02f, 0.02f, -1}, {0.02f, -0.02f, -1}}},
        {"pieces that overlap",
         {PartOf(overlapping)},
         {{0, 0, 0}, {-0.04f, 0, 0}, {0.04f, 0, 0}, {0, 0.07f, -1}}},
        {"pieces that are open where they meet",
         {PartOf(leftHalf), furtherPiece, PartOf(small)},
         {{0, 0, 2}, {-0.03f, 0.02f, 0}, {0.03f, 0.02f, 0}, {0.07f, 0, -1}}},
        {"an open mesh", {PartOf(open)}, {{0, 0.04f, 0}, {0, 0, 0}, {0, -0.04f, 0}, {0.08f, 0, -1}}},
        {"one beyond the picture's edges",
         {PartOf(BoxOf({-1, 0, -1}, {0.05f, 1, 1}))},
         {{-0.09f, 0.09f, 0}, {0, 0.01f, 0}, {0.07f, 0.05f, -1}, {0, -0.01f, -1}}},
    };
    for (const auto& [name, parts, places] : cases) {
        const PartPicture picture = Cut(parts);
        for (const auto& [x, y, part] : places)
            EXPECT_EQ(PartAt(picture, x, y), part) << name << " at " << x << ", " << y;
    }
}

TEST(CrossSection, HollowPartsAreFilled) {
    CutPart skin = PartOf(BoxOf(Vector3(-0.09f), Vector3(0.09f)));
    skin.isEnvelope = true;
    // A tube of four walls, with a slit of 3 mm in one of them.
    Shape tube = BoxOf({-0.03f, -0.03f, -0.1f}, {-0.02f, 0.03f, 0.1f});
    tube.AddBox({0.02f, -0.03f, -0.1f}, {0.03f, 0.03f, 0.1f});
    tube.AddBox({-0.02f, 0.02f, -0.1f}, {0.02f, 0.03f, 0.1f});
    // This wall ends at 0.017 where the right one begins at 0.02: about three pixels are open,
    // through which the inside touches the outside.
    tube.AddBox({-0.02f, -0.03f, -0.1f}, {0.017f, -0.02f, 0.1f});
    // Without a filling the inside stays what surrounds the tube, here the skin.
    for (const std::uint32_t filling : {0u, 0xff102030u}) {
        CutPart vessel = PartOf(tube);
        vessel.filling = filling;
        const std::vector<CutPart> parts{skin, vessel, PartOf(BoxOf(Vector3(-0.005f), Vector3(0.005f)))};
        PartPicture picture = Cut(parts);
        FillCavities(picture, parts);
        EXPECT_EQ(PartAt(picture, 0.01f, 0.01f), filling ? 1 | PartPicture::Inside : 0) << "in the tube";
        EXPECT_EQ(PartAt(picture, 0, 0), 2) << "what lies in it";
        EXPECT_EQ(PartAt(picture, 0.025f, 0), 1) << "its wall";
        EXPECT_EQ(PartAt(picture, 0.05f, 0), 0) << "beside it";
    }
}

TEST(CrossSection, ChambersAreFilledUpToTheirValves) {
    CutPart flesh = PartOf(BoxOf(Vector3(-0.2f), Vector3(0.2f))); // beyond the picture's edges
    flesh.isEnvelope = true;
    // A low chamber, and an artery that goes on above it.
    Shape chamber = BoxOf({-0.04f, -0.02f, -0.1f}, {0.04f, -0.01f, 0.1f});
    chamber.AddBox({-0.04f, -0.01f, -0.1f}, {-0.03f, 0, 0.1f});
    chamber.AddBox({0.03f, -0.01f, -0.1f}, {0.04f, 0, 0.1f});
    // It has neither floor nor roof: below it is open to the chamber, above it leaves the picture,
    // which ends at 0.1.
    Shape artery = BoxOf({-0.04f, 0, -0.1f}, {-0.03f, 0.11f, 0.1f});
    artery.AddBox({0.03f, 0, -0.1f}, {0.04f, 0.11f, 0.1f});
    // The plate shuts the chamber off at y = 0; the three boxes on it enclose a space of their
    // own, 16 mm wide and 20 mm high.
    Shape leaflets = BoxOf({-0.03f, -0.002f, -0.1f}, {0.03f, 0, 0.1f});
    leaflets.AddBox({-0.01f, 0, -0.1f}, {-0.008f, 0.02f, 0.1f});
    leaflets.AddBox({0.008f, 0, -0.1f}, {0.01f, 0.02f, 0.1f});
    leaflets.AddBox({-0.01f, 0.02f, -0.1f}, {0.01f, 0.022f, 0.1f});
    std::vector<CutPart> parts{flesh, PartOf(chamber), PartOf(artery), PartOf(leaflets)};
    parts[1].filling = parts[3].filling = 0xff102030;
    parts[2].filling = 0xff102031;
    parts[3].isInCavity = true;
    PartPicture picture = Cut(parts);
    FillCavities(picture, parts);
    EXPECT_EQ(PartAt(picture, 0, -0.006f), 1 | PartPicture::Inside) << "below the valve";
    EXPECT_EQ(PartAt(picture, 0, 0.05f), 2 | PartPicture::Inside) << "above it";
    EXPECT_EQ(PartAt(picture, 0, 0.01f), 3 | PartPicture::Inside) << "between its leaflets";
    EXPECT_EQ(PartAt(picture, 0, -0.001f), 3) << "a leaflet";
    for (const float x : {-0.07f, 0.07f})
        EXPECT_EQ(PartAt(picture, x, 0.05f), 0) << "between the artery and the edge";
}

TEST(CrossSection, NothingLargerReachesIntoAVessel) {
    Shape vessel = BoxOf(Vector3(-0.02f), Vector3(0.02f));
    vessel.AddBox(Vector3(-0.015f), Vector3(0.015f), true);
    std::vector<CutPart> parts{PartOf(vessel), PartOf(BoxOf({0, -0.08f, -0.05f}, {0.08f, 0.08f, 0.05f})),
                               PartOf(BoxOf(Vector3(-0.004f), Vector3(0.004f)))};
    parts[0].filling = 0xff102030;
    PartPicture picture = Cut(parts);
    FillCavities(picture, parts); // leaves it as it is
    // This place is in the vessel's hollow and in the larger box at once; the vessel has it.
    EXPECT_EQ(PartAt(picture, 0.01f, 0), 0 | PartPicture::Inside);
    EXPECT_EQ(PartAt(picture, 0.018f, 0), 0) << "its wall";
    EXPECT_EQ(PartAt(picture, 0.05f, 0), 1) << "the larger one";
    EXPECT_EQ(PartAt(picture, 0, 0), 2) << "what lies in it";
}

TEST(CrossSection, APartLooksTheSameWhereverItIsCut) {
    Shape shape;
    shape.AddBall(0.05f, 16);
    shape.AddBox(Vector3(-0.07f, -0.02f, -0.03f), Vector3(-0.04f, 0.06f, 0.02f));
    PlaneArea area = Area;
    area.middle = {0.01f, 0, 0.0123f};
    const PartPicture before = Cut({PartOf(shape)}, area);

    const Matrix4 moved = glm::rotate(glm::translate(Matrix4(1), {0.3f, 1.2f, -0.4f}), 2.0f, {0.6f, 0.8f, 0});
    // Points take 1 as the fourth component and directions 0, so that right and up are turned but
    // not shifted. The half size stays, as the matrix doesn't scale.
    const PlaneArea there{moved * Vector4(area.middle, 1), moved * Vector4(area.right, 0),
                          moved * Vector4(area.up, 0), area.halfSize};
    const PartPicture after = Cut({PartOf(shape, moved)}, there);
    int different = 0; // a pixel on the edge may fall to either side
    for (std::size_t i = 0; i < before.parts.size(); ++i)
        different += before.parts[i] != after.parts[i];
    EXPECT_LE(different, 4);
    // Two empty pictures would be equal too. The ball alone gives at most about 7400 pixels, so
    // the box has to be there as well.
    EXPECT_GT(std::ranges::count(before.parts, 0), 8000);
}

} // namespace
