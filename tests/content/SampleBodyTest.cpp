#include "anatomy/BodyRecords.h"
#include "authoring/body/BodySource.h"
#include "authoring/body/LooseEnds.h"
#include "core/content/LanguageSources.h"
#include "engine/Text.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Catalogue.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "tests/Paths.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>

using Content::BodySource;
using Content::SourceItem;

namespace {

/// How many of its triangles' groups touch no other one.
int CountPieces(const Engine::Mesh& mesh) {
    constexpr float SamePlace = 1e-5f; // metres
    const std::vector<std::uint32_t>& corners = mesh.Levels().front().corners;
    std::map<std::array<long, 3>, std::size_t> places;
    std::vector<std::size_t> next; // towards the place that stands for its piece
    const auto pieceOf = [&](std::uint32_t corner) {
        const Engine::Vector3 position = mesh.Vertices()[corner].position / SamePlace;
        const auto [found, isNew] = places.try_emplace(
            {std::lround(position.x), std::lround(position.y), std::lround(position.z)}, next.size());
        if (isNew)
            next.push_back(found->second);
        std::size_t piece = found->second;
        while (next[piece] != piece)
            piece = next[piece] = next[next[piece]];
        return piece;
    };
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        next[pieceOf(corners[i])] = pieceOf(corners[i + 1]);
        next[pieceOf(corners[i + 1])] = pieceOf(corners[i + 2]);
    }
    int pieces = 0;
    for (std::size_t i = 0; i < next.size(); ++i)
        pieces += next[i] == i;
    return pieces;
}

/// What programs fetch, by a catalogue's name.
class Built {
public:
    explicit Built(const std::string& catalogue)
        : _catalogue(Engine::FromJson<Engine::Catalogue>(
              *Engine::ReadFile(_folder / ("catalog_" + catalogue + ".json")))) {}

    std::string Asset(const std::string& address) const {
        const auto& entries = _catalogue->entries;
        const auto found = std::ranges::find(entries, address, &Engine::CatalogueEntry::address);
        return found == entries.end() ? "" : *Engine::ReadFile(_folder / "payloads" / found->hash);
    }

private:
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
        ASSERT_TRUE(item) << id;
        EXPECT_EQ(item->name, name);
        EXPECT_EQ(item->latin, latin);
        EXPECT_EQ(item->opposite, opposite);
    }
    for (const SourceItem& item : body->Items()) {
        if (item.mesh.empty())
            continue;
        EXPECT_TRUE(std::filesystem::exists(body->MeshFile(item))) << item.name;
        EXPECT_FALSE(item.id.ends_with("00")) << item.name << " would be the group of the parts after it";
    }
}

// A part takes what its neighbours have left of a common shape, and that may be more than one piece.
TEST(SampleBody, BonesAndBroadMusclesHangTogether) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const std::string_view wholes[] = {"01", "03320050", "03320060", "03320130", "0342"};
    for (const SourceItem& item : body->Items()) {
        const auto isOfThem = [&](std::string_view ids) { return item.id.starts_with(ids); };
        if (std::ranges::none_of(wholes, isOfThem) || item.mesh.empty())
            continue;
        const Engine::Result<Engine::MeshRef> mesh =
            Engine::ReadMesh(*Engine::ReadFile(body->MeshFile(item)));
        ASSERT_TRUE(mesh) << item.name << ": " << mesh.Why();
        EXPECT_EQ(CountPieces(**mesh), 1) << item.name;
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
    const Engine::Vector3 angle = std::ranges::min_element(blade->Vertices(), {}, height)->position;
    float lower = 10, upper = 0; // of the rib before the blade's lower angle
    for (const Engine::MeshVertex& vertex : rib->Vertices()) {
        if (glm::distance(vertex.position, angle) < 0.03f) {
            lower = std::min(lower, height(vertex));
            upper = std::max(upper, height(vertex));
        }
    }
    EXPECT_GT(angle.y, lower - 0.005f);
    EXPECT_LT(angle.y, upper);
}

TEST(SampleBody, ComesWithAllItsParts) {
    const Engine::Result<BodySource> body = BodySource::Read(ProgramFolder() / "content-body");
    ASSERT_TRUE(body) << body.Why();
    const Built content("body");
    LoadAnatomyData structure;
    ASSERT_TRUE(structure.LoadXMLFromString(content.Asset("Assets/AnatomyDataInfo.xml")));
    EXPECT_GT(structure._PartInfos.size(), 900u);
    EXPECT_EQ(structure._PartInfos.size(),
              std::size_t(std::ranges::count_if(body->Items(), &SourceItem::IsPart)));
    EXPECT_EQ(structure._SystemInfos.size(), 15u);
    const auto femur = std::ranges::find(structure._PartInfos, "N01720190", &Brantor::Anatomy::PartInfo::_Id);
    ASSERT_NE(femur, structure._PartInfos.end());
    EXPECT_NEAR(femur->_LocalPosition.x, -0.1f, 0.02f); // the scene is left-handed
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
    EXPECT_EQ(Content::FindLooseEnds(Content::BodyRegionList::Read()->maps, *body, *shapes),
              std::vector<std::string>());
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
    for (const std::string_view line : Engine::Lines(list))
        offered.insert(std::string(Engine::SplitOnce(line, '*').first));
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
    for (const Engine::CatalogueEntry& entry : body->entries)
        addresses.insert(entry.address);
    std::size_t views = 0;
    for (const Engine::CatalogueEntry& entry : body->entries) {
        if (!entry.address.starts_with("Assets/Regionals/"))
            continue;
        ++views;
        systems.insert(entry.name.substr(0, 2));
        EXPECT_TRUE(addresses.contains("Assets/Icons/Regional/" + entry.name + ".png")) << entry.name;
    }
    EXPECT_GE(views, 60u);
    EXPECT_EQ(systems.size(), 15u);
}
