#include "authoring/body/BodyRegions.h"
#include "engine/Text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

using namespace Content;

TEST(BodyRegions, AlikePartsHaveRegionsOfTheirOwnOnBothSides) {
    DividedPart map{.part = "Right second rib",
                    .kind = "Landmarks",
                    .regions = {{.id = "N01L4201", .name = "Head of rib", .at = {0.25f, 1, 0}},
                                {.id = "LNL42000", .surface = "bone"}},
                    .alike = {{"Right third rib", "43"}}};
    const std::vector<DividedPart> all = OfAllParts({map});
    ASSERT_EQ(all.size(), 4u);
    EXPECT_EQ(all[1].part, "Left second rib");
    EXPECT_EQ(all[1].regions[0].at.x, 0.75f);
    EXPECT_EQ(all[3].part, "Left third rib");
    EXPECT_EQ(all[3].regions[0].id, "N01L4301");
    EXPECT_EQ(all[3].regions[1].id, "LNL43000");
}

TEST(BodyRegions, ALandmarkTellsWhatIsAttachedThere) {
    const std::vector<DividedPart> maps = OfAllParts(
        {{.part = "Right femur",
          .kind = "Landmarks",
          .regions = {{.id = "N01L0102", .name = "Neck of femur"},
                      {.id = "N01L0103", .name = "Greater trochanter"},
                      {.id = "N01L0103"},
                      {.id = "LNL01000"}}},
         {.part = "Right femur",
          .kind = "Muscle_Attachments",
          .regions = {
              {.id = "N01A0101", .name = "Gluteus medius", .on = "Greater trochanter"},
              {.id = "N01A0107", .name = "Vastus lateralis", .on = "Linea aspera, Greater trochanter"}}}});
    for (const DividedPart& map : maps)
        EXPECT_EQ(RegionsOf(map, maps),
                  map.kind == "Landmarks" ? "N01L0102 N01L0103:N01A0101:N01A0107" : "N01A0101 N01A0107")
            << map.part;
}

TEST(BodyRegions, AttachmentsLieOnLandmarksThatTheirPartHas) {
    const Engine::Result<BodyRegionList> list = BodyRegionList::Read();
    ASSERT_TRUE(list) << list.Why();
    const std::vector<DividedPart> maps = OfAllParts(list->maps);
    for (const DividedPart& map : maps) {
        for (const BodyRegion& attachment : map.regions) {
            for (const std::string_view landmark : Engine::Split(attachment.on, ',')) {
                const auto shows = [&](const DividedPart& other) {
                    return other.part == map.part && other.kind == "Landmarks" &&
                           std::ranges::find(other.regions, Engine::Trimmed(landmark), &BodyRegion::name) !=
                               other.regions.end();
                };
                EXPECT_TRUE(attachment.on.empty() || std::ranges::any_of(maps, shows))
                    << map.part << ", " << attachment.name << ": " << landmark;
            }
        }
    }
}

// Maps of several bones may be shown together; a region is selected by its id.
TEST(BodyRegions, NoTwoPartsShareARegion) {
    const Engine::Result<BodyRegionList> list = BodyRegionList::Read();
    ASSERT_TRUE(list) << list.Why();
    std::map<std::string, std::string> owners;
    for (const DividedPart& map : OfAllParts(list->maps)) {
        const char side = map.part.starts_with("Left ") ? 'L' : 'R';
        for (const BodyRegion& region : map.regions) {
            const auto [owner, isNew] = owners.emplace(region.id + side, map.part);
            EXPECT_EQ(owner->second, map.part) << region.id;
        }
    }
}
