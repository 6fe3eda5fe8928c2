/*
 * Checks how AssetFile writes and reads its document, metadata and resources, and which names
 * FileFolders accepts or makes. The helper Save() puts the same version number into the parts, so
 * a mixture of two saves shows up as unequal numbers. The first test kills a saving child process
 * again and again; the others try the longest name, reading as bytes or records, and the
 * conversion of foreign names.
 */
#include "accounts/files/AssetFile.h"
#include "accounts/files/FileFolders.h"
#include "engine/Text.h"
#include "engine/files/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

using namespace Engine;

namespace {

/// Each part tells the version. Every second one has no resources.
Result<> Save(const AssetFile& file, int version) {
    const std::string text = std::to_string(version);
    const auto document = [&](const AssetFileContent::Take& take) { return take(text); };
    return file.Write({document, text, version % 2 == 1 ? std::optional(text) : std::nullopt});
}

struct Note {
    std::string text;
    RECORD(Note, text)
};

// Reads the number back from the document alone; text that is no number counts as 0.
int SavedVersion(const AssetFile& file) { return ParseInt(*ReadFile(file._FilePath)).value_or(0); }

} // namespace

TEST(AssetFile, AKilledProgramLeavesTheOldVersionOrTheNewOne) {
    const auto folder =
        std::filesystem::temp_directory_path() / ("vitrane-saves-" + std::to_string(::getpid()));
    const AssetFile file = AssetFile::In(folder, "Scene", "anatomy_scene");
    ASSERT_TRUE(Save(file, 0));
    // The pause before the kill grows by 97 µs a round, from 0 to 49 * 97 = 4753 µs, so that the
    // kills fall at different moments of a save. Each round goes on from the version that the last
    // one left.
    for (int round = 0; round < 50; ++round) {
        const int before = SavedVersion(file);
        const pid_t program = ::fork();
        if (program == 0) {
            // The child saves one version after another until it is killed or a save fails. It
            // must leave through _exit, or it would run the rest of the test as well.
            for (int version = before + 1; Save(file, version);)
                ++version;
            ::_exit(1);
        }
        // Waits for the child's first finished save, so that there is a new version to find. A
        // child that ended by itself also ends the wait.
        while (SavedVersion(file) == before && ::waitpid(program, nullptr, WNOHANG) == 0)
            ::usleep(100);
        ::usleep(useconds_t(round * 97)); // into one of the next ones
        ::kill(program, SIGKILL);
        ::waitpid(program, nullptr, 0);

        const std::vector<AssetFile> found = FileFolders::List(folder, "anatomy_scene");
        ASSERT_EQ(found.size(), 1u);
        const int version = SavedVersion(file);
        // At least one new version was seen before the kill, and it must not have been lost to an
        // older one.
        ASSERT_GT(version, before);
        EXPECT_EQ(*found[0].GetMetaDataString(), std::to_string(version));
        ASSERT_EQ(found[0]._ResoursesPath.has_value(), version % 2 == 1);
        if (found[0]._ResoursesPath)
            EXPECT_EQ(*ReadFile(*found[0]._ResoursesPath), std::to_string(version));
    }
    // A kill may leave a save half done, so its remains are cleared before the files are counted.
    RemoveUnfinishedFiles(folder);
    EXPECT_LE(std::distance(std::filesystem::directory_iterator(folder), {}), 3) << "nothing else is left";
    std::filesystem::remove_all(folder);
}

TEST(AssetFile, CanBeWrittenUnderTheLongestName) {
    const TemporaryFolder folder;
    std::string name;
    // Grows until one more letter would be refused, which leaves the longest name that is
    // accepted.
    while (FileFolders::IsName(name + "x"))
        name += "x";
    ASSERT_GE(name.size(), 200u);
    // Goes from no resources to some and back to none, so writing over an earlier save is tried
    // both ways.
    for (const int version : {0, 1, 2}) {
        const Result<> saved = Save(AssetFile::In(folder.Path(), name, "anatomy_scene"), version);
        ASSERT_TRUE(saved) << saved.Why();
        const std::vector<AssetFile> found = FileFolders::List(folder.Path(), "anatomy_scene");
        ASSERT_EQ(found.size(), 1u);
        EXPECT_EQ(SavedVersion(found[0]), version);
    }
}

TEST(AssetFile, GivesItsPartsAsBytesOrRecords) {
    const TemporaryFolder folder;
    const AssetFile plain = AssetFile::In(folder.Path(), "Plain", "anatomy_scene");
    ASSERT_TRUE(Save(plain, 2));
    const auto document = [](const AssetFileContent::Take& take) {
        return take("<Note><text>a</text></Note>");
    };
    // Here the metadata is plain text and the resources are a record without its field, for the
    // XML checks below.
    ASSERT_TRUE(AssetFile::In(folder.Path(), "Rich", "anatomy_scene").Write({document, "b", "<Note/>"}));
    const AssetFile rich = AssetFile::In(folder.Path(), "Rich", "anatomy_scene");

    EXPECT_EQ(*plain.GetFileBytes(), "2");
    EXPECT_FALSE(plain.GetResoursesBytes());
    EXPECT_TRUE(plain.ToString().ends_with(",\n resourses path:  NA"));
    EXPECT_EQ(rich.GetFileXML<Note>()->text, "a");
    EXPECT_FALSE(rich.GetMetaDataXML<Note>());
    Note note{"kept"};
    // Without resources the call fails and leaves the caller's record as it was; the later success
    // overwrites "kept" with the empty text.
    EXPECT_FALSE(plain.TryGetResoursesXML(note));
    EXPECT_EQ(note.text, "kept");
    EXPECT_TRUE(rich.TryGetResoursesXML(note));
    EXPECT_EQ(note.text, "");
}

TEST(FileFolders, WhatWasNamedElsewhereGetsANameThatAFileCanHave) {
    std::string greek;
    // An alpha takes two bytes in UTF-8, so this makes 254 bytes.
    for (int letter = 0; letter < 127; ++letter)
        greek += "α";
    // The two long cases show a limit of 219 bytes that splits no letter: 109 alphas make 218
    // bytes and a 110th would not fit, while a leading "x" brings them to exactly 219.
    const struct {
        std::string name, file;
    } cases[] = {{"Knee 1.2", "Knee 1.2"},
                 {greek, greek.substr(0, 218)},
                 {"x" + greek, ("x" + greek).substr(0, 219)},
                 {"a\\b\n", "a_b_"},
                 {"scan.res", "scan.res_"}};
    for (const auto& [name, file] : cases) {
        EXPECT_EQ(FileFolders::NameFor(name), file);
        EXPECT_TRUE(FileFolders::IsName(file)) << file;
    }
}
