#include "content/body/BodySource.h"
#include "tests/Paths.h"

#include <gtest/gtest.h>

using Content::BodySource;
using Content::SourceItem;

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
        if (!item.mesh.empty())
            EXPECT_TRUE(std::filesystem::exists(body->MeshFile(item))) << item.name;
    }
}
