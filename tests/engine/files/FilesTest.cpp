/*
 * Writes, reads and cleans up files in temporary folders and checks what is left on the disk
 * afterwards. A replacement is collected in a file beside its destination and takes that name only
 * when it is moved into place, so several tests count the folder's entries to find leftovers.
 * Others imitate a killed program by writing files with the names it would have left.
 */
#include "engine/files/Files.h"

#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;
namespace fs = std::filesystem;

TEST(Files, ReplacesAFileAsAWhole) {
    const TemporaryFolder folder;
    // Neither folder exists yet; writing has to make them.
    const fs::path file = folder / "new/folder/work.bin";
    const std::string large(100000, '\0');
    // The later contents replace an existing file, once with nothing at all.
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
    // The failed write must not leave its unfinished file beside the folder.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 1);
    // The system gives such files the size 0, so they must be read until nothing more comes. The
    // content is the running program's name, so renaming the test program breaks this line.
    EXPECT_EQ(*ReadFile("/proc/self/comm"), "vitrane-tests\n") << "a file that doesn't tell its size";
}

TEST(Files, WhatAKilledProgramLeftGoes) {
    const TemporaryFolder folder;
    // Only the first has the twelve hexadecimal digits between name and ending that mark an
    // unfinished file.
    const fs::path left = folder / "scenes/work.bin.0123456789ab.new", own = folder / "scenes/my.new";
    ASSERT_TRUE(WriteFile(left, "half"));
    ASSERT_TRUE(WriteFile(own, "a user's file"));
    {
        FileReplacement running(folder / "scenes/work.bin");
        ASSERT_TRUE(running.Append("wh"));
        // Cleaning up while a replacement is still being written must spare its file, or the next
        // steps would fail.
        RemoveUnfinishedFiles(folder.Path());
        ASSERT_TRUE(running.Append("ole"));
        ASSERT_TRUE(running.MoveIntoPlace());
        // Never moved into place, so its content goes with it at the end of the block and "whole"
        // stays.
        FileReplacement dropped(folder / "scenes/work.bin");
        ASSERT_TRUE(dropped.Append("other"));
    }
    EXPECT_EQ(*ReadFile(folder / "scenes/work.bin"), "whole");
    EXPECT_TRUE(fs::exists(own));
    EXPECT_EQ(std::distance(fs::directory_iterator(left.parent_path()), {}), 2);
}

TEST(Files, WhatStaysOfAKilledProgramIsTakenOnce) {
    const TemporaryFolder folder;
    ASSERT_TRUE(WriteFile(folder / "film.mp4.0123456789ab.begun", "half"));
    // Work that is to stay after a crash ends in ".begun", which the removal below passes over.
    // This one is still in use, so it may not be taken either.
    FileReplacement running(folder / "film.mp4", Readers::Everybody, Remains::Stay);
    RemoveUnfinishedFiles(folder.Path());
    const auto taken = FileReplacement::TakeRemains(folder.Path());
    ASSERT_EQ(taken.size(), 1u);
    EXPECT_TRUE(FileReplacement::TakeRemains(folder.Path()).empty()) << "others may look at the same time";
    ASSERT_TRUE(taken.front()->MoveIntoPlace());
    EXPECT_EQ(*ReadFile(folder / "film.mp4"), "half");
}

TEST(Files, OnlyAFullDiskIsCalledFull) {
    const FullDisk disk(64);
    if (!disk)
        GTEST_SKIP() << "Only root can mount a disk";
    disk.Fill();
    EXPECT_EQ(WriteFile(disk / "new", "text").Why(), NoRoom);
    // This fails too, but for another reason than a lack of room.
    EXPECT_NE(WriteFile("/proc/new", "text").Why(), NoRoom);
    disk.MakeRoom();
    EXPECT_TRUE(WriteFile(disk / "new", "text"));
}

TEST(Files, AnOwnFolderIsClosedToOthers) {
    const TemporaryFolder folder;
    fs::create_directory(folder / "old");
    // An existing folder that others can read must be closed as well.
    fs::permissions(folder / "old", fs::perms(0755));
    for (const char* name : {"old", "new/folder"}) {
        ASSERT_TRUE(MakeOwnFolder(folder / name));
        EXPECT_EQ(fs::status(folder / name).permissions(), fs::perms::owner_all) << name;
    }
    ASSERT_TRUE(WriteFile(folder / "file", ""));
    EXPECT_FALSE(MakeOwnFolder(folder / "file"));
    EXPECT_FALSE(MakeOwnFolder(folder / "file/below"));
}
