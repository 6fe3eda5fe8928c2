/*
 * Checks a list that keeps itself in an XML file and writes it with each change. The tests change
 * a list and then compare the file's bytes or open a second list on the same file, since what
 * counts is what the next start would read. Besides plain changes they cover a full disk, damaged
 * files, records compared by identity and two lists that share one file.
 */
#include "core/persistence/SimpleXmlList.h"
#include "tests/FullDisk.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;
using Brantor::Utilities::Files::SimpleXmlList;

namespace {

struct ProbePosition {
    std::string _Name;
    float depth = 0;
    RECORD(ProbePosition, _Name, depth)
};

// Gives the reason as text if the file can't be read, so that a failed comparison shows why.
std::string Content(const std::filesystem::path& file) {
    const Result<std::string> text = ReadFile(file);
    return text ? *text : text.Why();
}

// Stops before the end of the opening tag, because an empty list closes it with " />" and a filled
// one with ">". The first three bytes are the UTF-8 byte order mark.
constexpr const char* Head = "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                             "<DataListOfString xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\" "
                             "xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\"";

} // namespace

TEST(SimpleXmlList, TheFileFollowsEveryChange) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "new folder" / "Categories";
    SimpleXmlList<std::string> list("Categories", folder / "new folder");
    // Opening a list is enough to create its folder and an empty file.
    EXPECT_EQ(Content(file), std::string(Head) + " />");
    ASSERT_TRUE(list.AddElements({"a", "b"}));
    std::filesystem::remove(file);
    ASSERT_TRUE(list.RemoveElement("unknown")); // writes it all the same
    EXPECT_EQ(Content(file),
              std::string(Head) +
                  ">\n  <Elements>a</Elements>\n  <Elements>b</Elements>\n</DataListOfString>");
    ASSERT_TRUE(list.RemoveElement("a"));
    ASSERT_TRUE(list.AddElement(" "));
    // XML 1.0 doesn't allow the character 1, so it is dropped. A carriage return has to survive,
    // though a reader would turn a bare one into a line feed.
    ASSERT_TRUE(list.AddElement("<\x01&\r>"));
    EXPECT_EQ(SimpleXmlList<std::string>("Categories", folder / "new folder")._List(),
              (std::vector<std::string>{"b", " ", "<&\r>"}));
}

TEST(SimpleXmlList, WhatAFullDiskRefusedComesWithTheNextChange) {
    const FullDisk disk(64);
    if (!disk)
        GTEST_SKIP() << "Only root can mount a disk";
    using List = SimpleXmlList<std::string>;
    List list("List", disk / "");
    ASSERT_TRUE(list.AddElement("old"));
    disk.Fill();
    // A refused change still holds in memory. So "a" stays, "b" comes and goes, "old" is gone, and
    // the write for "c" brings the file to "a" and "c".
    EXPECT_EQ(list.AddElement("a").Why(), Engine::NoRoom);
    EXPECT_FALSE(list.AddElement("b"));
    EXPECT_FALSE(list.RemoveElement("b"));
    EXPECT_FALSE(list.RemoveElement("old"));
    disk.MakeRoom();
    ASSERT_TRUE(list.AddElement("c"));
    EXPECT_EQ(List("List", disk / "")._List(), (std::vector<std::string>{"a", "c"}));
}

TEST(SimpleXmlList, ReadsFilesOfOtherSystemsAndPutsDamagedOnesAside) {
    const TemporaryFolder folder;
    // Line ends of the other kind and a root without the namespaces have to be accepted.
    ASSERT_TRUE(WriteFile(folder / "List",
                          "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n"
                          "<DataListOfString>\r\n  <Elements>a</Elements>\r\n</DataListOfString>\r\n"));
    EXPECT_EQ(SimpleXmlList<std::string>("List", folder.Path())._List(), std::vector<std::string>{"a"});

    ASSERT_TRUE(WriteFile(folder / "List", "<DataListOfString><Elem"));
    int errors = 0;
    Log::SetSink([&](Log::Level, const std::string&) { ++errors; });
    EXPECT_TRUE(SimpleXmlList<std::string>("List", folder.Path())._List().empty());
    // A second damaged file must not overwrite the one put aside before, so it gets a number.
    ASSERT_TRUE(WriteFile(folder / "List", "<Data"));
    SimpleXmlList<std::string> list("List", folder.Path());
    // Must come before errors goes out of scope, as the sink holds a reference to it.
    Log::SetSink({});
    EXPECT_EQ(errors, 2);
    EXPECT_EQ(Content(folder / "List.damaged"), "<DataListOfString><Elem");
    EXPECT_EQ(Content(folder / "List.damaged2"), "<Data");
    EXPECT_TRUE(list.AddElement("new"));
}

TEST(SimpleXmlList, RemovesTheSameRecordNotAnEqualOne) {
    const TemporaryFolder folder;
    SimpleXmlList<ProbePosition> list("SavedProbePositions", folder.Path());
    const auto record = std::make_shared<ProbePosition>(ProbePosition{"liver", 0.5f});
    ASSERT_TRUE(list.AddElement(record));
    // An equal copy isn't the record that was added. The call succeeds, but the record stays in
    // the file until the very same pointer is given.
    ASSERT_TRUE(list.RemoveElement(std::make_shared<ProbePosition>(*record)));
    EXPECT_EQ(SimpleXmlList<ProbePosition>("SavedProbePositions", folder.Path())._List().at(0)->depth, 0.5f);
    ASSERT_TRUE(list.RemoveElement(record));
    EXPECT_TRUE(list._List().empty());
}

TEST(SimpleXmlList, OfTwoProgramsLoseNothing) {
    const TemporaryFolder folder;
    using List = SimpleXmlList<std::string>;
    // Both lists are opened while the file is empty, so each later learns of the other's elements
    // only through the file. A change has to be merged into what stands there, not written over
    // it.
    List first("List", folder.Path()), second("List", folder.Path());
    ASSERT_TRUE(first.AddElement("bone"));
    ASSERT_TRUE(second.AddElement("liver"));
    ASSERT_TRUE(second.AddElement("heart"));
    ASSERT_TRUE(first.AddElement("skin"));
    ASSERT_TRUE(second.RemoveElement("liver"));
    EXPECT_EQ(List("List", folder.Path())._List(), (std::vector<std::string>{"bone", "heart", "skin"}));
    // The second list's "heart" is not among what the first one shows, so it stays in the file.
    ASSERT_TRUE(first.RemoveAllElements()); // of what its user sees
    EXPECT_EQ(List("List", folder.Path())._List(), std::vector<std::string>{"heart"});
}
