/*
 * Checks how command line options are read, and compares the help text of the run script with the
 * options named in the source.
 */
#include "core/app/Options.h"

#include "engine/files/Files.h"
#include "tests/Paths.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <set>

using namespace Engine;
using Brantor::Options;

TEST(OptionsTest, ABodyOfOnesOwnKeepsItsDataApart) {
    const std::filesystem::path body = std::filesystem::path(testing::TempDir()) / "own-body";
    // The folder has to exist, so the same option is refused here and accepted after the folder is
    // made.
    EXPECT_FALSE(Options::Parse({"--body", body.string()})); // there is none
    std::filesystem::create_directories(body);
    ASSERT_TRUE(WriteFile(body / "items.tsv", "id\tname\n"));
    const Result<Options> options = Options::Parse({"--data", "/somewhere", "--body", body.string()});
    ASSERT_TRUE(options) << options.Why();
    EXPECT_EQ(options->application.body, body.string());
    // With a body given, the data folder "/somewhere" becomes "/somewhere/body".
    EXPECT_EQ(options->engine.data, "/somewhere/body");
    std::filesystem::remove_all(body);
}

TEST(OptionsTest, HelpListsThemAll) {
    const std::filesystem::path root = TestData().parent_path().parent_path();
    std::FILE* const run = ::popen(("'" + (root / "run").string() + "' --help").c_str(), "r");
    ASSERT_TRUE(run);
    std::string help(20'000, ' ');
    // Shortens the buffer to the bytes that were read.
    help.resize(std::fread(help.data(), 1, help.size(), run));
    EXPECT_EQ(::pclose(run), 0);
    const std::string code = *ReadFile(root / "core/app/Options.cpp");
    std::set<std::string> known;
    // Collects quoted texts that begin with two dashes: from "--data" in quotes it takes the six
    // characters between them.
    for (std::size_t at = code.find("\"--"); at != code.npos; at = code.find("\"--", at + 1))
        known.insert(code.substr(at + 1, code.find('"', at + 1) - at - 1));
    EXPECT_GT(known.size(), 10u);
    // The space behind the name keeps a longer option from standing in for a shorter one that it
    // begins with.
    for (const std::string& option : known)
        EXPECT_NE(help.find(option + " "), help.npos) << option;
}
