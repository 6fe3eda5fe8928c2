/*
 * Runs the versions script in a small throwaway git repository and checks which number it writes
 * for Thai. SetUp lays out the project and commits it with version 7, Do runs an author's shell
 * commands there, Build runs the script, and Version and Log read what was left behind. The steps
 * of the first test share one repository, so each number follows from the steps before it.
 */
#include "engine/Text.h"
#include "engine/files/Files.h"
#include "tests/Paths.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace {

/// A small project under version control, with one language that all its authors change.
class LanguageVersionsTest : public testing::Test {
protected:
    void SetUp() override {
        if (std::system("git --version >/dev/null 2>&1") != 0)
            GTEST_SKIP() << "needs git";
        const auto project = TestData() / "../..";
        std::filesystem::create_directories(_folder / "content/languages");
        std::filesystem::create_directories(_folder / "content/quiz");
        std::filesystem::create_directories(_folder / "scripts");
        for (const char* file : {"scripts/language-versions.sh", ".gitattributes"})
            std::filesystem::copy(project / file, _folder / file);
        // Eight lines keep the later changes to b and h far enough apart for git to merge them.
        ASSERT_TRUE(Do("printf '%s\\n' '<Languages>' '<Language name=\"Thai\" quiz=\"1\"/>' '</Languages>' "
                       ">content/languages/list.xml; printf '%s\\n' a b c d e f g h >$texts;"
                       "echo 'Thai\t7\t-' >content/languages/versions.tsv;"
                       "git init -qb main; git add -A; git commit -qm 'As it was'"));
    }
    /// Commands of an author, in the project's folder.
    bool Do(const std::string& commands) {
        // A failing command ends the subshell through set -e, and the colon keeps the brackets
        // valid when there are no commands. Git gets its names here and no settings of the
        // machine, so results don't depend on who runs the tests. Each call overwrites the log.
        return std::system(("cd " + _folder.Path().string() +
                            "; export GIT_CONFIG_GLOBAL=/dev/null GIT_CONFIG_NOSYSTEM=1"
                            " GIT_AUTHOR_NAME=a GIT_AUTHOR_EMAIL=a GIT_COMMITTER_NAME=a "
                            "GIT_COMMITTER_EMAIL=a texts=content/languages/00-Thai.xml; set -e; (:; " +
                            commands + ") >log 2>&1")
                               .c_str()) == 0;
    }
    /// As each build does.
    bool Build() { return Do("scripts/language-versions.sh"); }
    // Takes the highest of Thai's lines, in case there is more than one: 13 and 14 give 14.
    int Version() {
        int version = 0;
        const auto lines = Engine::ReadFile(_folder / "content/languages/versions.tsv");
        for (const std::string_view line : Engine::Lines(*lines)) {
            if (line.starts_with("Thai\t"))
                version = std::max(version, Engine::ParseInt(Engine::Split(line, '\t')[1]).value_or(0));
        }
        return version;
    }
    std::string Log() { return *Engine::ReadFile(_folder / "log"); }

private:
    TemporaryFolder _folder;
};

} // namespace

TEST_F(LanguageVersionsTest, GrowWithEachChangeWhateverBecomesOfIt) {
    // Each build adds one to the highest version so far if something changed. On the branch the
    // script runs twice, from 12 to 14, while main goes from 12 to 13; the merge counts on from
    // the higher one, 14, to 15. The last step puts the versions file of the commit before back,
    // and the build has to come to 15 again.
    const struct {
        const char *what, *commands;
        int version;
    } steps[] = {
        {"not known yet", "", 8},
        {"nothing new", "git commit -qam Versions", 8},
        {"a text", "sed -i s/a/A/ $texts", 9},
        {"another one before the commit", "sed -i s/A/AA/ $texts", 10},
        {"questions", "git commit -qam Texts; echo 1 >content/quiz/Thai.tsv", 11},
        {"taken back", "git add -A; git commit -qm Questions; git revert --no-edit HEAD", 12},
        {"on a branch",
         "git commit -qam Back; git checkout -qb other; sed -i s/h/H/ $texts; scripts/language-versions.sh;"
         "sed -i s/H/HH/ $texts",
         14},
        {"meanwhile on the main one", "git commit -qam Other; git checkout -q main; sed -i s/b/B/ $texts",
         13},
        {"merged", "git commit -qam Main; git merge -q other", 15},
        {"settled by hand", "git commit -qam Merged; git checkout HEAD~1 content/languages/versions.tsv", 15},
    };
    for (const auto& [what, commands, version] : steps) {
        ASSERT_TRUE(Do(commands)) << what << ": " << Log();
        ASSERT_TRUE(Build()) << what << ": " << Log();
        EXPECT_EQ(Version(), version) << what;
    }
}

TEST_F(LanguageVersionsTest, StayWithinWhatProgramsKnow) {
    // Leaves room for exactly one more version; the change after that must make the script fail
    // instead of counting on.
    ASSERT_TRUE(Do("echo 'Thai\t32766\t-' >content/languages/versions.tsv"));
    ASSERT_TRUE(Build());
    EXPECT_EQ(Version(), 32767);
    ASSERT_TRUE(Do("echo more >>$texts"));
    EXPECT_FALSE(Build());
    EXPECT_NE(Log().find("Thai can't have another version"), std::string::npos) << Log();
}
