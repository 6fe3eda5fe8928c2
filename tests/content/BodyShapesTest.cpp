#include "authoring/drawing/body/Body.h"
#include "authoring/drawing/body/CranialNerves.h"
#include "authoring/drawing/body/Gyri.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/body/HandSkin.h"
#include "authoring/drawing/body/LowerBrain.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Nerves.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/SkullBase.h"
#include "authoring/drawing/body/Vessels.h"
#include "authoring/drawing/body/Viscera.h"

#include <gtest/gtest.h>

#include <set>

using namespace Drawing;

namespace {

/// Edges without a neighbour that runs the other way: there is a hole, or a triangle is turned over.
int CountOpenEdges(const Mesh& mesh) {
    std::set<std::pair<unsigned, unsigned>> edges;
    for (const glm::uvec3& t : mesh.triangles)
        edges.insert({{t.x, t.y}, {t.y, t.z}, {t.z, t.x}});
    return int(std::ranges::count_if(
        edges, [&](const auto& edge) { return !edges.contains({edge.second, edge.first}); }));
}

/// Negative when the mesh is inside out.
float Volume(const Mesh& mesh) {
    const vec3 middle = mesh.points.front();
    float sum = 0;
    for (const glm::uvec3& t : mesh.triangles) {
        const vec3 a = mesh.points[t.x] - middle, b = mesh.points[t.y] - middle,
                   c = mesh.points[t.z] - middle;
        sum += dot(a, cross(b, c)) / 6;
    }
    return sum;
}

} // namespace

TEST(BodyShapes, AreClosedAndFaceOutwards) {
    constexpr float Coarse = 0.3f;
    Parts parts = MakeBody(Coarse);
    Append(parts, MakeNerves(Coarse));
    Append(parts, MakeHand(Coarse));
    Append(parts, MakeMuscles(Coarse));
    Append(parts, MakeViscera(Coarse));
    parts.push_back({MakeHandSkin(Coarse), {}, "skin of the hand"});
    parts.push_back({MakeSkin(1), {}, "skin"});
    for (const Part& part : parts) {
        ASSERT_FALSE(part.mesh.points.empty()) << part.id;
        EXPECT_EQ(CountOpenEdges(part.mesh), 0) << part.id;
        EXPECT_GT(Volume(part.mesh), 0) << part.id;
    }
}

TEST(BodyShapes, OrgansStayBelowTheSkin) {
    constexpr struct {
        const char* id; // or its beginning
        Sex sex;
    } OfOneSex[] = {{"133", Sex::Female},      {"1352002", Sex::Female}, {"1352003", Sex::Female},
                    {"1353002", Sex::Female},  {"1353003", Sex::Female}, {"1353004", Sex::Female},
                    {"12530030", Sex::Female}, {"13", Sex::Male},        {"12530020", Sex::Male}};
    for (const Part& part : MakeViscera(0.3f)) {
        const std::string& id = part.id;
        if (id.starts_with("14") ||
            id[3] == '1') // the eyes look out, and on the right there is as much room as on the left
            continue;
        const auto own =
            std::ranges::find_if(OfOneSex, [&](const auto& one) { return id.starts_with(one.id); });
        for (const Sex sex : {Sex::Male, Sex::Female}) {
            if (own != std::end(OfOneSex) && own->sex != sex)
                continue;
            float highest = -1e9f;
            for (const vec3& point : part.mesh.points)
                highest = std::max(highest, Skin(point, sex));
            EXPECT_LT(highest, 0) << id << (sex == Sex::Male ? " in a man" : " in a woman");
        }
    }
}

TEST(BodyShapes, TheBrainLiesInTheSkullAndItsNervesUnderTheSkin) {
    constexpr float GreatOpening = -5.6f; // below it the stem has left the skull
    Parts brain = MakeGyri(0.3f);
    Append(brain, MakeLowerBrain(0.3f));
    for (const Part& part : brain) {
        float outermost = -1;
        for (const vec3& point : part.mesh.points) {
            if (const vec3 p = point - HeadAt; p.y > GreatOpening)
                outermost = max(outermost, BrainRoom(p));
        }
        EXPECT_LT(outermost, 0) << part.id;
    }
    for (const Part& nerve : MakeCranialNerves()) {
        float outermost = -1;
        for (const vec3& point : nerve.mesh.points)
            outermost = max(outermost, max(Skin(point, Sex::Male), Skin(point, Sex::Female)));
        EXPECT_LT(outermost, 0) << nerve.id;
    }
}

TEST(BodyShapes, VesselsRunBesideBones) {
    constexpr float Deepest = 0.25f; // they lie closely on them
    constexpr std::string_view OfFaceAndLimbs[] = {"04120090", "05120030", "0462", "0472", "0562", "0572"};
    for (const Part& part : MakeVessels()) {
        if (std::ranges::none_of(OfFaceAndLimbs, [&](auto start) { return part.id.starts_with(start); }))
            continue;
        float nearest = 1;
        for (const vec3& point : part.mesh.points)
            nearest = min(nearest, FromBones(point));
        EXPECT_GT(nearest, -Deepest) << part.id;
    }
}
