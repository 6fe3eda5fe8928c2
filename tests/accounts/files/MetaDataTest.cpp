/*
 * Turns metadata into JSON and back: data and picture size have to survive, and metadata without a
 * picture has no sprite.
 */
#include "accounts/files/MetaData.h"
#include "engine/files/Json.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, MetaDataKeepsItsPicture) {
    // Four bytes a pixel: 20 * 10 * 4 = 800.
    const Picture picture{.width = 20, .height = 10, .pixels = std::vector<std::uint8_t>(800, 200)};
    const MetaData<std::string> written("Knee", picture, "left");
    const auto read = FromJson<MetaData<std::string>>(ToJson(written));
    ASSERT_TRUE(read) << read.Why();
    EXPECT_EQ(read->_Data, "left");
    ASSERT_TRUE(read->GetSprite());
    EXPECT_EQ(read->GetSprite()->size, Vector2(20, 10));
    EXPECT_FALSE(MetaData<std::string>().GetSprite());
}
