/*
 * Tests the sample body, mostly by measuring part meshes from the content-body folder, otherwise
 * by reading catalogues and payloads under content. PlacesOf numbers triangle corners by position,
 * and the counts of pieces and open edges rest on it. VisitMeshes reads the source and hands over
 * meshes whose ids begin in a given way; TreeOf joins such meshes into one tree for casting rays.
 * Where a ray's first hit comes from within, its start is taken to lie inside a part, which holds
 * only for closed surfaces, as PartsAreClosed demands. Lengths are in metres, y points up and z to
 * the front.
 */
#include "anatomy/BodyRecords.h"
#include "authoring/body/AttachedMuscles.h"
#include "authoring/body/BodyActions.h"
#include "authoring/body/BodySource.h"
#include "authoring/body/LooseEnds.h"
#include "authoring/body/Surfaces.h"
#include "core/content/LanguageSources.h"
#include "engine/Text.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Catalogue.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "engine/picking/TriangleTree.h"
#include "tests/Paths.h"
#include "ultrasound/Cavities.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <set>
#include <span>

using Content::BodySource;
using Content::SourceItem;

namespace {

/// Where its triangles' corners lie, three for each: the same number in the same place.
std::vector<std::size_t> PlacesOf(const Engine::Mesh& mesh) {
    // Positions are rounded to a grid of this size, so vertices that were doubled, say for two
    // normals at one spot, count as one. An x of 0.123456 and one of 0.123461 both become 12346.
    constexpr float SamePlace = 1e-5f; // metres
    std::map<std::array<long, 3>, std::size_t> known;
    std::vector<std::size_t> places;
    for (const std::uint32_t corner : mesh.Levels().front().corners) {
        const Engine::Vector3 position = mesh.Vertices()[corner].position / SamePlace;
        const std::array<long, 3> place{std::lround(position.x), std::lround(position.y),
                                        std::lround(position.z)};
        // The size is taken before the insertion, so places are numbered 0, 1, 2 and so on as they
        // first appear; a known place keeps its number. CountPieces relies on there being no gaps.
        places.push_back(known.try_emplace(place, known.size()).first->second);
    }
    return places;
}

/// How many of its triangles' groups touch no other one.
int CountPieces(const Engine::Mesh& mesh) {
    const std::vector<std::size_t> places = PlacesOf(mesh);
    // Needs a mesh with at least one triangle, as there is no greatest number in an empty list.
    // The numbers have no gaps, so the greatest plus one is how many places there are.
    std::vector<std::size_t> next(*std::ranges::max_element(places) +
                                  1); // to the one that stands for its piece
    // At first each place stands for itself, a piece of its own; the triangles then join them.
    std::iota(next.begin(), next.end(), std::size_t(0));
    const auto pieceOf = [&](std::size_t place) {
        // Follows the links to the place that points to itself. On the way each visited link is
        // set to skip one step, which keeps the chains short when the same places are asked for
        // again.
        while (next[place] != place)
            place = next[place] = next[next[place]];
        return place;
    };
    // Two links are enough to join three corners. Triangles 0 1 2, 2 3 4 and 5 6 7 link 0 to 1 to
    // 2 to 3 to 4 and 5 to 6 to 7, so only 4 and 7 still point to themselves: two pieces. Corners
    // already joined link their piece to itself, which changes nothing.
    for (std::size_t i = 0; i + 2 < places.size(); i += 3) {
        next[pieceOf(places[i])] = pieceOf(places[i + 1]);
        next[pieceOf(places[i + 1])] = pieceOf(places[i + 2]);
    }
    int pieces = 0;
    for (std::size_t i = 0; i < next.size(); ++i)
        pieces += next[i] == i;
    return pieces;
}

/// What a muscle's definition tells behind "Origin: ", "Insertion: " or "Nerve: ". Each begins a line.
std::string_view Told(const SourceItem& muscle, std::string_view what) {
    const std::string_view definition = muscle.definition;
    // The text is sought together with the line separator before it, so the same words in the
    // middle of a line don't match. The result is a view into the item's definition and still
    // holds the separator and the label; without a further line it runs to the end.
    const std::size_t first = definition.find("\u2028" + std::string(what));
    return first == definition.npos ? ""
                                    : definition.substr(first, definition.find("\u2028", first + 1) - first);
}

/// "rib" of "Right first rib", "metacarpal" of "Right fifth metacarpal bone".
std::string KindOf(std::string_view bone) {
    std::string_view kind;
    // Whatever follows the first " (" or " of " is dropped, so "Distal phalanx of right thumb" is
    // cut to "Distal phalanx" and gives "phalanx". Without either, the whole name is used. The
    // last word wins, except for "bone" itself.
    for (const std::string_view word :
         Engine::Split(bone.substr(0, std::min(bone.find(" ("), bone.find(" of "))), ' ')) {
        if (word != "bone")
            kind = word;
    }
    return std::string(kind);
}

/// By its kind, or by the landmark where the muscle is: "iliac crest" is the hip bone.
bool IsNamed(std::string_view text, const std::string& bone, const Content::BodyRegion& attachment) {
    // One match is enough. The landmarks come as a list with commas, and an empty entry in it
    // names nothing, so it doesn't count as found.
    return Content::HasWordsOf(text, KindOf(bone)) ||
           std::ranges::any_of(Engine::Split(attachment.on, ','), [&](std::string_view landmark) {
               return !landmark.empty() && Content::HasWordsOf(text, landmark);
           });
}

/// At how many edges a triangle lacks the one that should go on from there.
int CountOpenEdges(const Engine::Mesh& mesh) {
    const std::vector<std::size_t> places = PlacesOf(mesh);
    // Each edge has one entry whatever its direction, with the lower place first. Neighbours in a
    // closed surface run along their common edge in opposite ways, so the sum is 0. A lone
    // triangle 0 1 2 leaves +1, +1 and -1, thus three open edges.
    std::map<std::pair<std::size_t, std::size_t>, int> ways; // there less back again
    for (std::size_t i = 0; i < places.size(); ++i) {
        // The third corner goes back to the first of its triangle: corners 3, 4 and 5 give the
        // edges 3 to 4, 4 to 5 and 5 to 3.
        const std::size_t from = places[i], to = places[i % 3 == 2 ? i - 2 : i + 1];
        // Corners in the same place make an edge without length, which has no neighbour to match
        // and is left out.
        if (from != to)
            ways[std::minmax(from, to)] += from < to ? 1 : -1;
    }
    return int(std::ranges::count_if(ways, [](const auto& edge) { return edge.second != 0; }));
}

/// Those of the parts whose ids begin so.
void VisitMeshes(std::span<const std::string_view> beginnings,
                 const std::function<void(const SourceItem&, const Engine::Mesh&)>& visit) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    // A failed ASSERT leaves only this function, not the test that called it. The test then goes
    // on with what it has gathered so far, so its own checks run on fewer meshes.
    ASSERT_TRUE(body) << body.Why();
    for (const SourceItem& item : body->Items()) {
        // An id may be given in full to get one part, or by its first digits to get a whole group,
        // as "01" does for the bones. Beginnings that fit no part lead to no call and no failure,
        // and the visits follow the order of the source, not that of the beginnings.
        const auto isOfThem = [&](std::string_view ids) { return item.id.starts_with(ids); };
        if (item.mesh.empty() || std::ranges::none_of(beginnings, isOfThem))
            continue;
        const Engine::Result<Engine::MeshRef> mesh =
            Engine::ReadMesh(*Engine::ReadFile(body->MeshFile(item)));
        ASSERT_TRUE(mesh) << item.name << ": " << mesh.Why();
        visit(item, **mesh);
    }
}

/// All of them together.
Engine::TriangleTree TreeOf(std::span<const std::string_view> beginnings) {
    std::vector<Engine::Vector3> positions;
    std::vector<std::uint32_t> corners;
    VisitMeshes(beginnings, [&](const SourceItem&, const Engine::Mesh& mesh) {
        // The corners have to be added before the positions, while the size still counts only the
        // vertices of earlier meshes. After a first mesh of 100 vertices, corner 5 of the second
        // one becomes 105.
        for (const std::uint32_t corner : mesh.Levels().front().corners)
            corners.push_back(corner + std::uint32_t(positions.size()));
        for (const Engine::MeshVertex& vertex : mesh.Vertices())
            positions.push_back(vertex.position);
    });
    return Engine::TriangleTree(positions, corners);
}

/// What programs fetch, by a catalogue's name.
class Built {
public:
    explicit Built(const std::string& catalogue)
        : _catalogue(Engine::FromJson<Engine::Catalogue>(
              *Engine::ReadFile(_folder / ("catalog_" + catalogue + ".json")))) {}

    std::string Asset(const std::string& address) const {
        const auto& entries = _catalogue->entries;
        // An address that the catalogue lacks gives an empty text instead of an error, so callers
        // notice it by what they do with the text. The payload's file is named by the entry's
        // hash, not by its address.
        const auto found = std::ranges::find(entries, address, &Engine::CatalogueEntry::address);
        return found == entries.end() ? "" : *Engine::ReadFile(_folder / "payloads" / found->hash);
    }

private:
    // Has to stay before the catalogue: members are initialized in the order of their declaration,
    // and the catalogue's path is built from this one.
    std::filesystem::path _folder = ProgramFolder() / "content";
    Engine::Result<Engine::Catalogue> _catalogue;
};

} // namespace

TEST(SampleBody, RightPartsFollowFromTheLeftOnes) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const struct {
        const char *id, *name, *latin, *opposite;
    } cases[] = {
        {"01710190", "Right femur", "Femur dextrum", ""},
        {"01720190", "Left femur", "Femur sinistrum", ""},
        {"01610050", "Right ulna", "Ulna dextra", ""},
        {"01710000", "Bones of the right lower limb", "Ossa membri inferioris dextri", ""},
        {"15M00010", "Skin of the male body", "Integumentum corporis masculini", "15F00010"},
    };
    for (const auto& [id, name, latin, opposite] : cases) {
        const SourceItem* item = body->Find(id);
        // The next lines read through this pointer, so a missing part must end the test here.
        ASSERT_TRUE(item) << id;
        EXPECT_EQ(item->name, name);
        EXPECT_EQ(item->latin, latin);
        EXPECT_EQ(item->opposite, opposite);
    }
    for (const SourceItem& item : body->Items()) {
        if (item.mesh.empty())
            continue;
        EXPECT_TRUE(std::filesystem::exists(body->MeshFile(item))) << item.name;
        // Ids that end in 00 stand for groups, as 01710000 does for the bones of the right lower
        // limb. A part with a mesh of its own must not look like one.
        EXPECT_FALSE(item.id.ends_with("00")) << item.name << " would be the group of the parts after it";
    }
}

// A part takes what its neighbours have left of a common shape, and that may be more than one piece.
TEST(SampleBody, BonesAndBroadMusclesHangTogether) {
    constexpr std::string_view Wholes[] = {"01", "03320050", "03320060", "03320130", "0342"};
    VisitMeshes(Wholes, [](const SourceItem& item, const Engine::Mesh& mesh) {
        EXPECT_EQ(CountPieces(mesh), 1) << item.name;
    });
}

// A ligament with an end in the air has all that lies in bones near its other one.
TEST(SampleBody, LigamentsHoldOnToBonesAtBothEnds) {
    constexpr std::string_view Bones[] = {"01"}, Joints[] = {"0251", "0261", "0271"};
    const Engine::TriangleTree skeleton = TreeOf(Bones);
    // Compares each pair of places, and gives 0 for none or for a single one.
    const auto longest = [](const std::vector<Engine::Vector3>& places) {
        float most = 0;
        for (const Engine::Vector3& one : places) {
            for (const Engine::Vector3& other : places)
                most = std::max(most, glm::distance(one, other));
        }
        return most;
    };
    VisitMeshes(Joints, [&](const SourceItem& item, const Engine::Mesh& mesh) {
        std::vector<Engine::Vector3> all, inBones;
        for (const Engine::MeshVertex& vertex : mesh.Vertices()) {
            all.push_back(vertex.position);
            // The direction has length 1 and is oblique to all three axes. If the first bone
            // surface it meets is met from within, the vertex lies inside a bone.
            const auto hit = skeleton.Cast({vertex.position, {0.36f, 0.48f, 0.8f}});
            if (hit && hit->isFromWithin)
                inBones.push_back(vertex.position);
        }
        // Vertices in bone at one end only lie close together and span little. A ligament 5 cm
        // long needs two vertices in bone that are more than 3 cm apart. With none in bone the
        // span is 0, which fails as well.
        EXPECT_GT(longest(inBones), 0.6f * longest(all)) << item.name;
    });
}

TEST(SampleBody, TendonsLieOnTheToes) {
    constexpr std::string_view Phalanges[] = {"017205", "017206"}, Tendons[] = {"03720310", "03720420"};
    const Engine::TriangleTree toes = TreeOf(Phalanges);
    VisitMeshes(Tendons, [&](const SourceItem& item, const Engine::Mesh& mesh) {
        // The first tendon looks for the bones below it, the second for those above it. For the
        // second one, "above" therefore counts the vertices that lie under a toe.
        const Engine::Vector3 toBones(0, item.id == Tendons[0] ? -1 : 1, 0);
        int above = 0, close = 0;
        for (const Engine::MeshVertex& vertex : mesh.Vertices()) {
            const auto hit = toes.Cast({vertex.position, toBones});
            // Vertices with no toe bone in that direction, such as those further up the tendon,
            // count in neither number and can't spoil the share. Close means inside a bone or less
            // than 1 mm from it.
            above += hit.has_value();
            close += hit && (hit->isFromWithin || hit->distance < 0.001f);
        }
        // Makes sure that the share below is taken from enough vertices; with none over the toes
        // it would say nothing about how the tendon lies.
        EXPECT_GT(above, 200) << item.name;
        EXPECT_GT(close, above / 2) << item.name; // others are its upper side, or lie between two bones
    });
}

TEST(SampleBody, BowelShowsNowhereBeforeTheMusclesOfTheBelly) {
    constexpr std::string_view Transversus[] = {"03410040", "03420040"},
                               Bowel[] = {"11431", "11432", "11430110", "11530010"};
    const Engine::TriangleTree muscles = TreeOf(Transversus), bowel = TreeOf(Bowel);
    // Rays start 0.3 in front of the plane z = 0 and go back just as far, so what lies behind that
    // plane is not looked at. The grid has about 130 by 150 rays, 2 mm apart.
    constexpr float Step = 0.002f, Ahead = 0.3f;
    int covered = 0, before = 0;
    for (float x = -0.13f; x < 0.13f; x += Step) {
        for (float y = 0.9f; y < 1.2f; y += Step) {
            const Engine::Ray backwards{{x, y, Ahead}, {0, 0, -1}};
            const auto muscle = muscles.Cast(backwards, Ahead), gut = bowel.Cast(backwards, Ahead);
            covered += muscle && gut;
            // Only rays that meet both can tell which is in front; of these, the shorter distance
            // is nearer to the viewer.
            before += muscle && gut && gut->distance < muscle->distance;
        }
    }
    // Without this, the 0 below would also be reached if the rays missed the muscles or the bowel
    // altogether.
    EXPECT_GT(covered, 1000);
    EXPECT_EQ(before, 0);
}

// Whoever cuts a part, as the ultrasound does, sees what is inside it.
TEST(SampleBody, PartsAreClosed) {
    constexpr std::string_view All[] = {""};
    VisitMeshes(All, [](const SourceItem& item, const Engine::Mesh& mesh) {
        EXPECT_EQ(CountOpenEdges(mesh), 0) << item.name;
    });
}

// A slit between a chamber and its vessel, or in a thin wall, would let the blood of the ultrasound run out.
TEST(SampleBody, HeartAndVesselsCloseAroundTheirBlood) {
    using namespace Brantor::Ultrasound;
    constexpr std::string_view Skin = "15M00010", Shown[] = {Skin, "04", "05", "08"};
    std::vector<CutPart> parts;
    VisitMeshes(Shown, [&](const SourceItem& item, const Engine::Mesh& mesh) {
        // The skin goes in as the envelope around everything, with filling 0, while heart and
        // vessels get filling 1.
        const bool isSkin = item.id == Skin;
        std::vector<Engine::Vector3> positions;
        for (const Engine::MeshVertex& vertex : mesh.Vertices())
            positions.push_back(vertex.position);
        const Engine::TriangleTree triangles(positions, mesh.Levels().front().corners);
        parts.push_back({.mesh = std::make_shared<const WeldedMesh>(triangles),
                         .isEnvelope = isSkin,
                         .filling = isSkin ? 0u : 1u});
    });
    const struct {
        const char* name;
        Engine::Vector3 place;
    } places[] = {
        {"pulmonary trunk", {-0.026f, 1.353f, 0.038f}},
        {"right ventricle, before it", {-0.024f, 1.330f, 0.048f}},
        {"superior vena cava", {0.0165f, 1.350f, 0.0135f}},
        {"right atrium", {0.017f, 1.303f, 0.017f}},
        {"inferior vena cava, in its mouth", {0.0158f, 1.270f, 0.0135f}},
        {"inferior vena cava", {0.0162f, 1.259f, 0.013f}},
        {"aorta", {-0.009f, 1.329f, 0.0235f}},
        {"left atrium", {-0.016f, 1.315f, -0.006f}},
        {"left upper pulmonary vein", {-0.050f, 1.3366f, -0.0183f}},
    };
    // The picture and the area cut out below are both 4 to 3, so a pixel is as wide as it is high.
    constexpr int Cuts = 60, Width = 400, Height = 300;
    for (const auto& [name, place] : places) {
        int closed = 0;
        for (int i = 0; i < Cuts; ++i) { // in all directions
            // Even steps in height, each turned on by the golden angle of about 137.5 degrees,
            // spread the normals evenly over half a sphere. The other half would give the same
            // planes again. The first has up = 0.5 / 60, about 0.008, and so points almost along
            // x.
            const float up = (float(i) + 0.5f) / Cuts, around = 2.39996f * float(i);
            const Engine::Vector3 normal(std::sqrt(1 - up * up) * std::cos(around), up,
                                         std::sqrt(1 - up * up) * std::sin(around));
            // The fixed vector only serves to find some direction within the plane. A normal
            // parallel to it would give a product of length 0, which can't be normalized.
            const Engine::Vector3 right = glm::normalize(glm::cross(normal, Engine::Vector3(0.1f, 0.2f, 1)));
            const PlaneArea area{place, right, glm::cross(normal, right), {0.1f, 0.075f}};
            CrossSection section;
            // The order matters: the section is cut from the parts, then painted into the picture,
            // and only then can the cavities between the painted walls be filled.
            section.Cut(parts, std::span(&area, 1));
            PartPicture picture{Width, Height, {}};
            section.Paint(area, picture);
            FillCavities(picture, parts);
            // The area is centred on the place, so the pixel in the middle shows it: row 150,
            // column 200, thus index 60200.
            const std::uint16_t part = picture.parts[Height / 2 * Width + Width / 2];
            // Counts only if the pixel belongs to a part and is marked as its inside. A place left
            // empty, or one that lies in the wall itself, does not pass.
            closed += part != PartPicture::None && (part & PartPicture::Inside) != 0;
        }
        EXPECT_EQ(closed, Cuts) << name;
    }
}

// While the chest widens, it moves down between lungs and belly.
TEST(SampleBody, NoRibOrLungComesThroughTheDiaphragmWhileItBreathes) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const std::function<void(float)> silent = [](float) {};
    Content::Progress reading(0, 1, body->Items().size(), silent);
    const Engine::Result<Content::BodyShapes> shapes = Content::ReadShapes(*body, reading);
    const Engine::Result<Content::ActionList> list = Content::ActionList::Read();
    ASSERT_TRUE(shapes && list);
    const Content::BodyRig rig(list->limbs, *body, *shapes);
    const auto breathing = std::ranges::find(list->actions, "A09Breathing", &Content::ActionDescription::id);
    ASSERT_NE(breathing, list->actions.end());
    // Tells the two sides of the diaphragm apart: each face that is hit is asked on which side of
    // it this point lies.
    const Engine::Vector3 belly(0, 1.16f, 0.02f);
    for (const float moment : {0.0f, 0.25f, 0.5f}) {
        // Ribs, lungs and diaphragm are posed by the same moves at the same moment, so they are
        // compared as they stand together in the breath.
        const auto posed = [&](const std::string& id) {
            return rig.Posed(*body->Find(id), shapes->at(id), breathing->moves, moment);
        };
        // This is the engine's function for a single mesh, not the one above that gathers parts by
        // their ids.
        const auto diaphragm = Engine::TreeOf(*posed("03330010"));
        for (const char* id : {"01310290", "01320290", "01310210", "01320210", "09310010", "09310030",
                               "09310040", "09320010", "09320030"}) {
            const Engine::MeshRef part = posed(id);
            const std::vector<std::uint32_t>& corners = part->Levels().front().corners;
            int through = 0; // edges that meet the face towards the belly
            // Each triangle's edges are tried from corner to corner. In a closed mesh the
            // neighbour runs along the same edge the other way, so both ends get their turn as the
            // start.
            for (std::size_t i = 0; i < corners.size(); ++i) {
                const Engine::Vector3 from = part->Vertices()[corners[i]].position,
                                      way = part->Vertices()[corners[i % 3 == 2 ? i - 2 : i + 1]].position -
                                            from;
                // The direction is the whole edge, not shortened to length 1, so distances are
                // shares of the edge: 0.5 is its middle, and the limit of 1 ends the ray at the
                // other corner.
                const auto hit = diaphragm->Cast({from, way}, 1);
                // Above 0 if the belly lies on the outer side of the face that was hit. The point
                // of the hit is the start plus the edge times the distance.
                const float side = hit ? glm::dot(hit->outward, belly - from - way * hit->distance) : 0;
                // Counts edges that start on the belly's side of the face they meet. With side at
                // 0.02 the belly is outside the face, and an edge that comes from without starts
                // there too: true differs from false, so it counts. With side below 0, an edge
                // from within counts.
                through += hit && side > 0 != hit->isFromWithin;
            }
            EXPECT_EQ(through, 0) << body->Find(id)->name << " at " << moment;
        }
    }
}

// Students count the ribs from there.
TEST(SampleBody, ShoulderBladeEndsAtTheSeventhRib) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const auto read = [&](const char* id) {
        return *Engine::ReadMesh(*Engine::ReadFile(body->MeshFile(*body->Find(id))));
    };
    const auto height = [](const Engine::MeshVertex& vertex) { return vertex.position.y; };
    const Engine::MeshRef blade = read("01620020"), rib = read("01320170");
    // The lowest vertex of the blade is taken for its lower angle.
    const Engine::Vector3 angle = std::ranges::min_element(blade->Vertices(), {}, height)->position;
    // Start values far outside the body. If no vertex of the rib is within 3 cm of the angle, they
    // stay, and the first check below fails because nothing is higher than 9.995.
    float lower = 10, upper = 0; // of the rib before the blade's lower angle
    for (const Engine::MeshVertex& vertex : rib->Vertices()) {
        if (glm::distance(vertex.position, angle) < 0.03f) {
            lower = std::min(lower, height(vertex));
            upper = std::max(upper, height(vertex));
        }
    }
    // The angle may hang up to 5 mm below the rib: if the rib goes from 1.20 to 1.22 there,
    // heights between 1.195 and 1.22 pass.
    EXPECT_GT(angle.y, lower - 0.005f);
    EXPECT_LT(angle.y, upper);
}

// Where breast, arm and chest meet, there is little room below it.
TEST(SampleBody, NoMuscleComesThroughTheSkin) {
    constexpr std::string_view BelowHead[] = {"032", "033", "034", "035", "036", "037"};
    // Each skin stands beside the sex whose muscles don't belong under it. Muscles of the same
    // sex, and those that have none given, are tested against it.
    const struct {
        const char* other;
        std::string_view skin;
    } bodies[] = {{"Female", "15M00010"}, {"Male", "15F00010"}};
    for (const auto& [other, id] : bodies) {
        const Engine::TriangleTree skin = TreeOf(std::span(&id, 1));
        // From under the skin, a ray in any direction has to meet it. One of the eight, 45 degrees
        // apart and slightly rising, that gets away without a hit shows that the vertex lies
        // outside.
        const auto isSeen = [&](const Engine::MeshVertex& vertex) { // from one of the sides
            for (int i = 0; i < 8; ++i) {
                const float angle = glm::radians(45.0f * float(i));
                if (!skin.Cast({vertex.position, {std::sin(angle), 0.1f, std::cos(angle)}}))
                    return true;
            }
            return false;
        };
        VisitMeshes(BelowHead, [&](const SourceItem& muscle, const Engine::Mesh& mesh) {
            if (muscle.sex != other)
                EXPECT_EQ(std::ranges::count_if(mesh.Vertices(), isSeen), 0) << id << ": " << muscle.name;
        });
    }
}

// Cuts through the neck are told by the vertebra.
TEST(SampleBody, HyoidBoneLiesBeforeTheFourthVertebra) {
    // The vertebra lies between these two discs, so the middle of the hyoid bone has to be lower
    // than that of the upper disc and higher than that of the lower one.
    constexpr std::string_view Hyoid = "01230010", DiscAbove = "02230130", DiscBelow = "02230140";
    std::map<std::string, float> heights;
    VisitMeshes(std::array{Hyoid, DiscAbove, DiscBelow},
                [&](const SourceItem& part, const Engine::Mesh& mesh) {
                    heights[part.id] = mesh.Extent().Center().y;
                });
    EXPECT_LT(heights[std::string(Hyoid)], heights[std::string(DiscAbove)]);
    EXPECT_GT(heights[std::string(Hyoid)], heights[std::string(DiscBelow)]);
}

TEST(SampleBody, NippleLiesBelowTheFourthRib) {
    constexpr std::string_view FourthRib = "01320140", FifthRib = "01320150", Gland = "13320010";
    std::map<std::string, std::vector<Engine::Vector3>> places;
    VisitMeshes(std::array{FourthRib, FifthRib, Gland},
                [&](const SourceItem& part, const Engine::Mesh& mesh) {
                    for (const Engine::MeshVertex& vertex : mesh.Vertices())
                        places[part.id].push_back(vertex.position);
                });
    // The foremost vertex of the gland is taken for the nipple.
    const Engine::Vector3 nipple =
        *std::ranges::max_element(places[std::string(Gland)], {}, &Engine::Vector3::z);
    // Takes the rib's vertex whose x is closest to the nipple's. Those in the back half, with z
    // below 0, get 1, a whole metre, so that a vertex in front, perhaps 0.003 off, wins against
    // them.
    const auto heightOf = [&](std::string_view rib) { // in front, above or below the nipple
        return std::ranges::min_element(places[std::string(rib)], {},
                                        [&](const Engine::Vector3& place) {
                                            return place.z < 0 ? 1 : std::abs(place.x - nipple.x);
                                        })
            ->y;
    };
    EXPECT_LT(nipple.y, heightOf(FourthRib));
    EXPECT_GT(nipple.y, heightOf(FifthRib));
}

// The ring finger has one of them on each side.
TEST(SampleBody, MedianAndUlnarNerveShareTheFingers) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const auto read = [&](const char* id) {
        return *Engine::ReadMesh(*Engine::ReadFile(body->MeshFile(*body->Find(id))));
    };
    // Measures from vertex to vertex, not to the faces between them, so the result also depends on
    // how dense both meshes are.
    const auto reaches = [](const Engine::Mesh& nerve, const Engine::Mesh& bone) {
        constexpr float Near = 0.008f;
        return std::ranges::any_of(nerve.Vertices(), [&](const Engine::MeshVertex& there) {
            return std::ranges::any_of(bone.Vertices(), [&](const Engine::MeshVertex& vertex) {
                return glm::distance(vertex.position, there.position) < Near;
            });
        });
    };
    const Engine::MeshRef median = read("07620040"), ulnar = read("07620050");
    const struct {
        const char* bone;
        bool hasMedian, hasUlnar;
    } fingers[] = {{"01620310", true, false},
                   {"01620340", true, false},
                   {"01620370", true, false},
                   {"01620490", true, true},
                   {"01620430", false, true}};
    // Both answers are tested: where a nerve is not expected, none of its vertices may come within
    // 8 mm of the bone.
    for (const auto& [bone, hasMedian, hasUlnar] : fingers) {
        const Engine::MeshRef mesh = read(bone);
        EXPECT_EQ(reaches(*median, *mesh), hasMedian) << body->Find(bone)->name;
        EXPECT_EQ(reaches(*ulnar, *mesh), hasUlnar) << body->Find(bone)->name;
    }
}

// Beside it, they would still hang together by others.
TEST(SampleBody, BranchesOpenIntoTheirTrunk) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const auto read = [&](const char* id) {
        return *Engine::ReadMesh(*Engine::ReadFile(body->MeshFile(*body->Find(id))));
    };
    constexpr struct {
        const char *branch, *trunk;
    } Joints[] = {{"05720040", "05720010"}, {"05720050", "05720010"}, {"04120130", "04120110"}};
    for (const auto& [branch, trunk] : Joints) {
        const Engine::MeshRef mesh = read(trunk);
        std::vector<Engine::Vector3> positions;
        for (const Engine::MeshVertex& vertex : mesh->Vertices())
            positions.push_back(vertex.position);
        const Engine::TriangleTree tree(positions, mesh->Levels().front().corners);
        // One vertex of the branch inside the trunk is enough. The branch's mesh is held by a
        // temporary that lasts until the end of this statement, so its vertices stay valid
        // throughout the search.
        EXPECT_TRUE(std::ranges::any_of(read(branch)->Vertices(), [&](const Engine::MeshVertex& vertex) {
            const auto hit = tree.Cast({vertex.position, {0.36f, 0.48f, 0.8f}});
            return hit && hit->isFromWithin;
        })) << body->Find(branch)->name;
    }
}

// The vein lies beside it, on the left ventricle's side.
TEST(SampleBody, TheArteryBetweenTheVentriclesIsSeenFromTheFront) {
    constexpr std::string_view Artery = "04330040", Shown[] = {Artery, "05330040", "0831", "0832"};
    std::map<std::string, std::shared_ptr<const Engine::TriangleTree>> parts;
    VisitMeshes(Shown, [&](const SourceItem& item, const Engine::Mesh& mesh) {
        parts[item.id] = Engine::TreeOf(mesh);
    });
    // Gives the id of the foremost part at this point, or an empty text if there is none. Each hit
    // becomes the limit for the parts after it, so a later one replaces it only if it is nearer.
    const auto seenAt = [&](float x, float y) {
        float nearest = 1;
        std::string seen;
        for (const auto& [id, tree] : parts) {
            if (const auto hit = tree->Cast({{x, y, 0.3f}, {0, 0, -1}}, nearest)) {
                nearest = hit->distance;
                seen = id;
            }
        }
        return seen;
    };
    // At each height the view moves sideways by 0.4 mm as long as it shows the heart itself. The
    // first other thing it meets must be the artery; the vein, a gap, or still the heart at -0.08
    // fails.
    for (float y = 1.275f; y < 1.308f; y += 0.004f) {
        float x = -0.045f; // on the right ventricle
        while (x > -0.08f && seenAt(x, y).starts_with("08"))
            x -= 0.0004f;
        EXPECT_EQ(seenAt(x, y), Artery) << "at " << x << ", " << y;
    }
}

TEST(SampleBody, BonesAroundTheNoseHoldAir) {
    const struct {
        std::string_view bone;
        Engine::Vector3 inside;
    } sinuses[] = {
        {"01130020", {0.012f, 1.642f, 0.104f}},
        {"01130040", {0, 1.613f, 0.052f}},
        {"01120040", {-0.030f, 1.589f, 0.081f}},
    };
    constexpr float Widest = 0.03f;
    for (const auto& [bone, inside] : sinuses) {
        VisitMeshes({&bone, 1}, [&](const SourceItem& item, const Engine::Mesh& mesh) {
            const auto tree = Engine::TreeOf(mesh);
            for (int i = 0; i < 6; ++i) {
                Engine::Vector3 way(0);
                // Goes both ways along each axis: i = 0 gives -x, 1 gives +x, 2 gives -y and so on
                // to 5, which gives +z.
                way[i / 2] = i % 2 ? 1.0f : -1.0f;
                // The wall has to be met from without, as the point lies in the hollow and not in
                // the bone's substance, and within 3 cm, so that a gap in the wall is noticed.
                const auto wall = tree->Cast({inside, way}, Widest);
                EXPECT_TRUE(wall && !wall->isFromWithin) << item.name << ", way " << i;
            }
        });
    }
}

// A cut along the middle would show where these are torn.
TEST(SampleBody, FalxAndRoofOfTheSkullAreWholeInTheMiddle) {
    const struct {
        std::string_view part;
        int from, to; // degrees around the brain's middle, from the front upwards
    } arches[] = {{"07130310", -5, 190}, {"01110010", 90, 142}, {"01120010", 90, 142}};
    for (const auto& [part, from, to] : arches) {
        VisitMeshes({&part, 1}, [&](const SourceItem& item, const Engine::Mesh& mesh) {
            const auto tree = Engine::TreeOf(mesh);
            for (int degrees = from; degrees <= to; ++degrees) {
                const float angle = glm::radians(float(degrees));
                // At 0 degrees the ray points to the front, at 90 straight up and at 180 to the
                // back. It runs 0.05 mm beside the middle plane.
                Engine::Ray out{{0.00005f, 1.646f, 0.0235f}, {0, std::sin(angle), std::cos(angle)}};
                int surfaces = 0;
                while (const auto hit = tree->Cast(out)) {
                    // Starts again 0.01 mm behind the face just met; from the face itself, the ray
                    // could meet it once more and the loop might not end.
                    out.origin = out.At(hit->distance + 1e-5f);
                    ++surfaces;
                }
                // One whole sheet is entered once and left once. A tear gives 0, and two layers
                // over each other give 4.
                EXPECT_EQ(surfaces, 2) << item.name << " at " << degrees;
            }
        });
    }
}

// What hangs lower in the skull's middle fossa belongs to the temporal lobe.
TEST(SampleBody, FrontalLobeEndsAboveTheTemporalOne) {
    constexpr std::string_view Frontal[] = {"0712001", "0712002", "0712003", "0712004", "0712005", "0712006"};
    const float underside = 1.63f;
    // The ASSERT leaves only this function, so each gyrus that hangs too low is reported by its
    // first such vertex, and the others are still tested.
    VisitMeshes(Frontal, [&](const SourceItem& gyrus, const Engine::Mesh& mesh) {
        for (const Engine::MeshVertex& vertex : mesh.Vertices())
            ASSERT_GT(vertex.position.y, underside) << gyrus.name;
    });
}

TEST(SampleBody, NoWhiteMatterShowsInTheFurrowsFromAbove) {
    // The white matter needs its own entry, as none of the three beginnings before it includes its
    // id.
    constexpr std::string_view White = "07120310", Cerebrum[] = {"071200", "071201", "071202", White};
    std::vector<std::shared_ptr<const Engine::TriangleTree>> cortex;
    std::shared_ptr<const Engine::TriangleTree> white;
    // A new place in the list is made only for parts other than the white matter, and the tree
    // goes straight into it.
    VisitMeshes(Cerebrum, [&](const SourceItem& item, const Engine::Mesh& mesh) {
        (item.id == White ? white : cortex.emplace_back()) = Engine::TreeOf(mesh);
    });
    for (float x = -0.06f; x < -0.004f; x += 0.0005f) {
        for (float z = -0.07f; z < 0.1f; z += 0.0005f) {
            const Engine::Ray down{{x, 1.8f, z}, {0, -1, 0}};
            // Where the ray meets no white matter there is nothing to hide. Elsewhere one gyrus
            // met before it is enough, whichever it is, so the nearest needn't be found.
            if (const auto hit = white->Cast(down)) {
                ASSERT_TRUE(std::ranges::any_of(
                    cortex, [&](const auto& gyrus) { return gyrus->IsHit(down, hit->distance); }))
                    << "at " << x << ", " << z;
            }
        }
    }
}

TEST(SampleBody, ComesWithAllItsParts) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const Built content("body");
    LoadAnatomyData structure;
    ASSERT_TRUE(structure.LoadXMLFromString(content.Asset("Assets/AnatomyDataInfo.xml")));
    EXPECT_GT(structure._PartInfos.size(), 900u);
    // The structure that programs load must list as many parts as the source has, so none may be
    // lost or doubled on the way without the numbers differing.
    EXPECT_EQ(structure._PartInfos.size(),
              std::size_t(std::ranges::count_if(body->Items(), &SourceItem::IsPart)));
    EXPECT_EQ(structure._SystemInfos.size(), 15u);
    // Ids have an N in front here: the left femur is 01720190 in the source.
    const auto femur = std::ranges::find(structure._PartInfos, "N01720190", &Brantor::Anatomy::PartInfo::_Id);
    ASSERT_NE(femur, structure._PartInfos.end());
    EXPECT_NEAR(femur->_LocalPosition.x, -0.1f, 0.02f); // the scene is left-handed
    // An address that is missing gives an empty text too, so this finds absent lists as well as
    // blank ones.
    for (int layer = 1; layer <= 4; ++layer)
        EXPECT_FALSE(content.Asset("Assets/Musclegroups/Muscle" + std::to_string(layer) + ".txt").empty());
}

TEST(SampleBody, HasNoLooseEnds) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const std::function<void(float)> silent = [](float) {};
    Content::Progress reading(0, 1, body->Items().size(), silent);
    const Engine::Result<Content::BodyShapes> shapes = Content::ReadShapes(*body, reading);
    ASSERT_TRUE(shapes) << shapes.Why();
    // Compared with an empty list instead of only asking whether it is empty, so that a failure
    // prints the loose ends themselves.
    EXPECT_EQ(Content::FindLooseEnds(Content::BodyRegionList::Read()->maps, *body, *shapes),
              std::vector<std::string>());
}

TEST(SampleBody, MusclesTellWhereTheyAreAttached) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    for (const SourceItem& item : body->Items()) {
        // Parts among the muscles whose surface is another one, such as tendons, need not tell
        // these three things.
        const bool isMuscle = item.IsPart() && item.id.starts_with("03") && SurfaceOf(item) == "muscle";
        for (const char* what : {"Origin: ", "Insertion: ", "Nerve: "})
            EXPECT_TRUE(!isMuscle || !Told(item, what).empty()) << item.name << " has no " << what;
    }
    // The maps of bones show the same.
    for (const Content::DividedPart& map : OfAllParts(Content::BodyRegionList::Read()->maps)) {
        for (const Content::BodyRegion& region : map.regions) {
            if (map.kind != "Muscle_Attachments" || region.name.empty())
                continue;
            // A region whose name doesn't end with "(origin)" is taken for an insertion.
            const char* what = region.name.ends_with("(origin)") ? "Origin: " : "Insertion: ";
            for (const SourceItem* muscle : MusclesOf(region, *body)) {
                // The line of the muscle's text that fits the region must name the bone or a
                // landmark on it. For a region on "Left femur", the word "femur" in that line is
                // enough.
                EXPECT_TRUE(SurfaceOf(*muscle) != "muscle" || IsNamed(Told(*muscle, what), map.part, region))
                    << muscle->name << ", " << what << map.part;
            }
        }
    }
}

TEST(SampleBody, HasNamesInEveryLanguageOffered) {
    const auto body = Engine::FromJson<Engine::Catalogue>(
        *Engine::ReadFile(ProgramFolder() / "content" / "catalog_body.json"));
    ASSERT_TRUE(body) << body.Why();
    std::set<std::string> named;
    for (const Engine::CatalogueEntry& entry : body->entries) {
        if (entry.address.starts_with("Assets/Texts/"))
            named.insert(entry.name);
    }
    std::set<std::string> offered;
    const std::string list = Languages::LanguageList("");
    // The lines are views into the list, which is therefore kept in a variable while the loop
    // runs. Of each line, what stands before the asterisk is the language.
    for (const std::string_view line : Engine::Lines(list))
        offered.insert(std::string(Engine::SplitOnce(line, '*').first));
    // Fails both ways: for a language that is offered without texts, and for texts in a language
    // that isn't offered.
    EXPECT_EQ(named, offered);
}

TEST(SampleBody, ShowsABoneAndTheBrainstemEnlarged) {
    const Built content("microscopic");
    const struct {
        const char *id, *name, *directPart;
    } models[] = {{"MI01001000", "OSTEON_MI01001000", "OSTEOCYTES"},
                  {"MI07001000", "CRANIAL_NERVE_NUCLEI_MI07001000", "RIGHT_HALF"}};
    for (const auto& [id, name, directPart] : models) {
        const std::string place = std::string("Assets/Microscopic/") + id;
        const Engine::Result<Engine::ModelRef> model = Engine::ReadModel(content.Asset(place + ".glb"));
        ASSERT_TRUE(model) << id << ": " << model.Why();
        EXPECT_EQ((*model)->name, name);
        // Looks only at the model's direct children, and one counts only if it has a mesh itself
        // and not merely a fitting name.
        EXPECT_TRUE(std::ranges::any_of((*model)->children, [&](const Engine::Model& part) {
            return part.mesh && part.name.find(directPart) != std::string::npos;
        })) << id;
        EXPECT_TRUE(
            Engine::ReadPicture(content.Asset(std::string("Assets/Icons/Microscopic/") + id + ".png")))
            << id;
    }
}

TEST(SampleBody, OffersViewsOfEverySystemWithPictures) {
    const auto body = Engine::FromJson<Engine::Catalogue>(
        *Engine::ReadFile(ProgramFolder() / "content" / "catalog_body.json"));
    ASSERT_TRUE(body) << body.Why();
    std::set<std::string> addresses, systems;
    // All addresses are gathered first, as a view's picture may come after it in the catalogue.
    for (const Engine::CatalogueEntry& entry : body->entries)
        addresses.insert(entry.address);
    std::size_t views = 0;
    for (const Engine::CatalogueEntry& entry : body->entries) {
        if (!entry.address.starts_with("Assets/Regionals/"))
            continue;
        ++views;
        // The first two characters of a view's name tell its system; the set keeps each once, so
        // its size is the number of systems that have a view.
        systems.insert(entry.name.substr(0, 2));
        EXPECT_TRUE(addresses.contains("Assets/Icons/Regional/" + entry.name + ".png")) << entry.name;
    }
    EXPECT_GE(views, 60u);
    EXPECT_EQ(systems.size(), 15u);
}
