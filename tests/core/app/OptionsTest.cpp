#include "core/app/Options.h"

#include "engine/files/Files.h"

#include <gtest/gtest.h>

using namespace Engine;
using Brantor::Options;

TEST(OptionsTest, ABodyOfOnesOwnKeepsItsDataApart) {
    const std::filesystem::path body = std::filesystem::path(testing::TempDir()) / "own-body";
    EXPECT_FALSE(Options::Parse({"--body", body.string()})); // there is none
    std::filesystem::create_directories(body);
    ASSERT_TRUE(WriteFile(body / "items.tsv", "id\tname\n"));
    const Result<Options> options = Options::Parse({"--data", "/somewhere", "--body", body.string()});
    ASSERT_TRUE(options) << options.Why();
    EXPECT_EQ(options->application.body, body.string());
    EXPECT_EQ(options->engine.data, "/somewhere/body");
    std::filesystem::remove_all(body);
}
