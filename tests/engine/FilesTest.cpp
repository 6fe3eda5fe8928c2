/*
 * Writes and reads real files in a temporary folder, checking content, permissions, leftovers and
 * the refusal of paths that cannot be read or replaced.
 */
#include "engine/Files.h"

#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;
namespace fs = std::filesystem;

TEST(Files, ReplacesAFileAsAWhole) {
    const TemporaryFolder folder;
    const fs::path file = folder / "new/folder/work.bin";
    const std::string large(100000, '\0');
    // The order matters: an empty text after "first" shows that old bytes don't survive a shorter
    // write.
    for (const std::string& content : {std::string("first"), std::string(), large}) {
        ASSERT_TRUE(WriteFile(file, content, Readers::Owner));
        EXPECT_EQ(*ReadFile(file), content);
    }
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1)
        << "nothing is left beside it";
}

TEST(Files, TellWhatIsWrong) {
    const TemporaryFolder folder;
    EXPECT_FALSE(ReadFile(folder / "missing"));
    EXPECT_FALSE(ReadFile(folder.Path()));
    fs::create_directory(folder / "taken");
    EXPECT_FALSE(WriteFile(folder / "taken", "text"));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 1);
    // Files under /proc report a size of 0, so reading has to go on to the end. The expected text
    // is the name of the running test program.
    EXPECT_EQ(*ReadFile("/proc/self/comm"), "vitrane-tests\n") << "a file that doesn't tell its size";
}
