/*
 * Sends records through JSON and XML and back, using a few small types whose members are listed by
 * macros. Most checks compare a value, or its text written again, with what went in; the rest feed
 * in odd or broken documents. JSON keeps a member's initial value where it can't use what it
 * finds, whereas XML refuses a number it can't read. Both refuse documents nested too deeply.
 */
#include "engine/files/Json.h"
#include "engine/files/Xml.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>
#include <map>

using namespace Engine;

namespace {

enum class Side { Left, Right };
ENUMERATION(Side, Left, Right)

struct Base {
    std::string _ID = "id";
    RECORD(Base, _ID)
};

// The initial values are part of the tests: expected texts spell them out, and a number that can't
// be restored falls back to them. The macro lists just the members added here; those of Base come
// in through the base type.
struct Mark : Base {
    float size = 2;
    Side side = Side::Right;
    std::vector<std::string> names{"a", "b"};
    std::optional<int> count;
    Vector3 at{1, 0.5f, 0};
    RECORD_ON(Base, Mark, size, side, names, count, at)
};

// Flat makes the list's elements repeat under the member's own name, without a wrapper around
// them, while an ordinary list such as names gets one.
struct FlatList {
    Flat<std::vector<Mark>> Elements;
    RECORD(FlatList, Elements)
};

// The initial values 7 and "none" differ from the values in the replies, so a member left alone
// can be told from one that was read.
struct Reply {
    int last_page_url = 7;
    std::string code = "none";
    std::vector<Base> data;
    RECORD(Reply, last_page_url, code, data)
};

} // namespace

TEST(Json, WritesBaseMembersWhereTheFormatWantsThem) {
    EXPECT_EQ(
        ToJson(Mark()),
        R"({"_ID":"id","size":2.0,"side":1,"names":["a","b"],"count":null,"at":{"x":1.0,"y":0.5,"z":0.0}})");
    // Written first, as by default, the key starts at offset 1.
    EXPECT_EQ(ToJson(Mark(), {.base = BaseMembers::Last}).find("\"_ID\"") > 20, true);
    const Result<Mark> back = FromJson<Mark>(ToJson(Mark()));
    ASSERT_TRUE(back);
    EXPECT_EQ(ToJson(*back), ToJson(Mark()));
}

TEST(Json, WritesNumbersTheSameInEveryLanguage) {
    const std::string text = ToJson(Mark());
    std::setlocale(LC_ALL, "de_DE.UTF-8"); // has no effect where it isn't installed
    EXPECT_EQ(ToJson(Mark()), text);
    const Result<Mark> back = FromJson<Mark>(text);
    // The locale belongs to the whole process, so it is reset before ASSERT_TRUE, which leaves the
    // test on failure. German writes 0,5 for 0.5, which would break both directions if numbers
    // followed the locale.
    std::setlocale(LC_ALL, "C");
    ASSERT_TRUE(back);
    EXPECT_EQ(back->at.y, 0.5f);
}

TEST(Json, OneOddValueDoesNotCostTheReply) {
    // A quoted "3" is read as 3 and a bare 200 as "200". 99999999999 doesn't fit an int, so the
    // url stays 7. A list at the root, a missing brace or an empty text refuses the whole reply.
    const struct {
        const char* text;
        int url;
        const char* code;
        int items; // -1: refused
    } cases[] = {
        {R"({"last_page_url":3,"code":"200","data":[{"_ID":"x"}],"more":1})", 3, "200", 1},
        {R"({"last_page_url":"3","code":200,"data":[]})", 3, "200", 0},
        {R"({"last_page_url":"http://x","code":null,"data":{"a":1}})", 7, "none", 0},
        {R"({"last_page_url":99999999999})", 7, "none", 0},
        {R"([1,2])", 0, "", -1},
        {R"({"last_page_url":3)", 0, "", -1},
        {"", 0, "", -1},
    };
    for (const auto& [text, url, code, items] : cases) {
        const Result<Reply> reply = FromJson<Reply>(text);
        ASSERT_EQ(bool(reply), items >= 0) << text;
        if (!reply)
            continue;
        EXPECT_EQ(reply->last_page_url, url) << text;
        EXPECT_EQ(reply->code, code) << text;
        EXPECT_EQ(int(reply->data.size()), items) << text;
    }
}

TEST(Xml, ListsAreWrappedOrFlatAndReadBack) {
    FlatList list;
    list.Elements.resize(2);
    list.Elements[1].names = {"<&>"};
    const std::string text = ToXml(list, "DataListOfMark");
    EXPECT_EQ(text.substr(0, text.find("<size>")), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                                                   "<DataListOfMark>\n"
                                                   "  <Elements>\n"
                                                   "    <_ID>id</_ID>\n    ");
    EXPECT_NE(text.find("<names>\n      <string>a</string>"), std::string::npos);
    // XML writes an enumerator by name, whereas JSON writes its number, 1.
    EXPECT_NE(text.find("<side>Right</side>"), std::string::npos);
    const Result<FlatList> back = FromXml<FlatList>(text, "DataListOfMark");
    ASSERT_TRUE(back) << back.Why();
    EXPECT_EQ(ToXml(*back, "DataListOfMark"), text);
    EXPECT_FALSE(FromXml<FlatList>("<DataListOfMark><Elements><size>big</size></Elements></DataListOfMark>",
                                   "DataListOfMark"));
    EXPECT_FALSE(FromXml<FlatList>("<html></html>", "DataListOfMark"));
}

TEST(Record, ANumberThatIsNoneCostsNothingElse) {
    Mark mark;
    mark.size = NAN;
    mark.at.y = INFINITY;
    mark.names = {"kept"};
    // Both formats go through the same checks: size returns as 2 and y as 0.5, their initial
    // values, while names keeps what was set.
    for (const Result<Mark>& back :
         {FromJson<Mark>(ToJson(mark)), FromXml<Mark>(ToXml(mark, "Mark"), "Mark")}) {
        ASSERT_TRUE(back) << back.Why();
        EXPECT_EQ(back->size, 2);
        EXPECT_EQ(back->at, Vector3(1, 0.5f, 0));
        EXPECT_EQ(back->names, mark.names);
    }
}

TEST(Record, EveryTextComesBackAsItWas) {
    Mark mark;
    // These are hard on XML in particular: parsers turn \r\n and \r into \n, blanks may be
    // dropped, and a literal "&#13;" becomes a carriage return unless its ampersand is escaped.
    mark.names = {"", " ", "\n", " a ", "a\r\nb\r", "\t<&>\"'", "\u2028 \U0001F600", "]]>", "&#13;"};
    for (const Result<Mark>& back :
         {FromJson<Mark>(ToJson(mark)), FromXml<Mark>(ToXml(mark, "Mark"), "Mark")}) {
        ASSERT_TRUE(back) << back.Why();
        EXPECT_EQ(back->names, mark.names);
    }
}

TEST(Record, DocumentsThatNestWithoutEndAreRefused) {
    const auto nested = [](int depth, const std::string& open, const std::string& close) {
        std::string text;
        for (int i = 0; i < depth; ++i)
            text += open;
        for (int i = 0; i < depth; ++i)
            text += close;
        return text;
    };
    // The limit lies somewhere between 100 and 100,000 levels; a parser that recurses without one
    // could run out of stack.
    const std::string lists = nested(100'000, "[", "]");
    EXPECT_FALSE(JsonDocument::Parse(lists));
    EXPECT_TRUE(JsonDocument::Parse(nested(100, "[", "]")));
    // Brackets inside a string don't nest. The escaped quote in front of them must not be taken
    // for the string's end, or they would be counted.
    EXPECT_TRUE(JsonDocument::Parse("[\"\\\"" + lists + "\"]")); // a text
    EXPECT_FALSE(XmlDocument::Parse(nested(100'000, "<a>", "</a>")));
    EXPECT_TRUE(XmlDocument::Parse(nested(100, "<a>", "</a>")));
}
