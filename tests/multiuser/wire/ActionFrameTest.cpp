/*
 * Packs action frames with ToMessage, reads them back with FromMessage, and asks MaySend who may
 * send which action. One sample frame with a value of every kind used here serves both the round
 * trip and the damage tests, which cut it, change its bytes and lengthen it. Small records
 * declared here stand in for real ones, so that the rules for wire forms are tested apart from the
 * program's own data.
 */
#include "multiuser/wire/ActionFrame.h"

#include <gtest/gtest.h>

#include <limits>
#include <optional>

using namespace Engine;
using Wire::ActionFrame;
using Wire::FromMessage;
using Wire::ToMessage;

namespace {

struct Tack {
    float size = 0;
    std::string text;
    RECORD(Tack, size, text)
    WIRE_FORM(240, 0)
};
// Needle has the fields of Tack but 241 where Tack has 240, so a Tack value can be asked for a
// record that differs in little more than that number.
struct Needle : Tack {
    WIRE_FORM_OF(Needle, 241, 0, size)
};
struct Pointing {
    int* somewhere = nullptr;
};
// A breach of these rules stops the build instead of failing a test: a NetValue can be made from a
// record with a wire form or from a list of such records, but not from a pointer, a double or a
// record without a form.
static_assert(std::is_constructible_v<NetValue, Tack> &&
              std::is_constructible_v<NetValue, std::vector<Tack>>);
static_assert(!std::is_constructible_v<NetValue, Pointing>);
static_assert(!std::is_constructible_v<NetValue, std::vector<Pointing>>);
static_assert(!std::is_constructible_v<NetValue, int*> && !std::is_constructible_v<NetValue, double>);

// Both have length 1, which FromMessage demands of rotations; the doubled Turns[1] further down
// has length 2 and is refused.
const std::vector<Quaternion> Turns{{1, 0, 0, 0}, {0, 1, 0, 0}};

ActionFrame Sample() {
    return {.key = 5300,
            .values = {{"None", nullptr},
                       {"Flag", true},
                       {"Whole", -7},
                       {"Float", 0.5f},
                       {"Text", "Μηριαίο οστό"},
                       {"Place", Vector3(1, 2, 3)},
                       {"Turn", Turns[1]},
                       {"Places", std::vector{Vector3(1), Vector3(2)}},
                       {"Turns", Turns},
                       {"Tack", Tack{2, "here"}},
                       {"Pins", std::vector<Tack>{{1, "a"}, {2, "b"}}},
                       {"Color", Color{1, 0, 0, 0.5f}}},
            .to = "7",
            .sender = "somebody else"};
}

// As() holds nothing when the kind differs and the dereference doesn't check for that, so T has to
// be the kind that was stored under the name.
template <class T> T Get(const NetValues& values, const char* name) { return *values.at(name).As<T>(); }

} // namespace

TEST(ActionFrame, EachValueArrivesAsItsKindAlsoOverAServerThatKnowsNoRecords) {
    // Packing what was read covers a second journey: a server that knows neither Tack nor its form
    // must still be able to write in the sender and pass the values on undamaged.
    Result<ActionFrame> passed = FromMessage(*ToMessage(Sample()));
    ASSERT_TRUE(passed) << passed.Why();
    passed->sender = "3";
    const Result<ActionFrame> frame = FromMessage(*ToMessage(*passed));
    ASSERT_TRUE(frame) << frame.Why();
    EXPECT_EQ(frame->key, 5300);
    // Joined, the receiver "7" and the sender "3" give "73", so one comparison covers both.
    EXPECT_EQ(frame->to + frame->sender, "73");
    const NetValues& values = frame->values;
    EXPECT_EQ(values.size(), Sample().values.size());
    EXPECT_EQ(Get<bool>(values, "Flag"), true);
    EXPECT_EQ(Get<std::int32_t>(values, "Whole"), -7);
    EXPECT_EQ(Get<float>(values, "Float"), 0.5f);
    EXPECT_EQ(Get<std::string>(values, "Text"), "Μηριαίο οστό");
    EXPECT_EQ(Get<Vector3>(values, "Place"), Vector3(1, 2, 3));
    EXPECT_EQ(Get<Quaternion>(values, "Turn"), Turns[1]);
    EXPECT_EQ(Get<std::vector<Vector3>>(values, "Places")[1], Vector3(2));
    EXPECT_EQ(Get<std::vector<Quaternion>>(values, "Turns"), Turns);
    EXPECT_EQ(Get<Tack>(values, "Tack").text, "here");
    EXPECT_EQ(Get<std::vector<Tack>>(values, "Pins")[1].text, "b");
    EXPECT_EQ(Get<Color>(values, "Color"), (Color{1, 0, 0, 0.5f}));

    // Another kind gives nothing rather than a conversion: a bool isn't read as a number, a single
    // record isn't read as a list, and a list isn't read as its first record.
    EXPECT_FALSE(values.at("Flag").As<std::int32_t>() || values.at("None").As<bool>());
    EXPECT_FALSE(values.at("Tack").As<Needle>() || values.at("Pins").As<Tack>());
    EXPECT_FALSE(values.at("Tack").As<std::vector<Tack>>() || values.at("Pins").As<std::vector<Needle>>());
}

TEST(ActionFrame, ADamagedOneIsDroppedWhole) {
    const std::string whole = *ToMessage(Sample());
    // Each length from 0 up to one byte short of the whole has to be refused.
    for (std::size_t kept = 0; kept < whole.size(); ++kept) {
        const std::vector<char> cut(whole.begin(), whole.begin() + long(kept)); // without a byte behind it
        EXPECT_FALSE(FromMessage({cut.data(), cut.size()})) << kept;
    }
    // Whatever else a byte becomes: an error or a frame, and never more than came.
    for (std::size_t at = 0; at < whole.size(); ++at) {
        // Where the new byte equals the old one the frame is still whole, and some changes merely
        // alter a value, so success is allowed here.
        for (const char other : {'\x00', '\x7F', '\xFF'}) {
            std::string changed = whole;
            changed[at] = other;
            if (const Result<ActionFrame> frame = FromMessage(changed)) {
                // Records are unpacked when they are asked for, so each value is asked, whatever
                // its kind, to send damaged payloads through that step too.
                for (const auto& [name, value] : frame->values)
                    (void)value.As<std::vector<Tack>>();
            }
        }
    }
    const float none = std::numeric_limits<float>::quiet_NaN();
    // ToMessage packs these frames without complaint and the loop below dereferences its result;
    // the refusal has to come from FromMessage, which can't rely on the sender having checked.
    const struct {
        const char* what;
        ActionFrame frame;
    } cases[] = {
        {"a key without a receiver", {.key = 10100}},
        {"no key", {.key = -1}},
        {"no number", {.key = 500, .values = {{"Position", Vector3(0, none, 0)}}}},
        {"nowhere in this world", {.key = 500, .values = {{"Position", Vector3(0, 1e30f, 0)}}}},
        {"no rotation", {.key = 600, .values = {{"Rotation", Quaternion(0, 0, 0, 0)}}}},
        {"one of them is none", {.key = 600, .values = {{"Turns", std::vector{Turns[0], 2.0f * Turns[1]}}}}},
    };
    for (const auto& [what, frame] : cases)
        EXPECT_FALSE(FromMessage(*ToMessage(frame))) << what;
    // Bytes left over after a complete frame spoil it as well. The size limit holds in both
    // directions: a text of LargestFrame bytes leaves no room for the rest of its frame, so it
    // isn't packed, and a message one byte over the limit isn't read.
    EXPECT_FALSE(FromMessage(whole + "more"));
    EXPECT_FALSE(ToMessage({.values = {{"Text", std::string(Wire::LargestFrame, 'a')}}}));
    EXPECT_FALSE(FromMessage(std::string(Wire::LargestFrame + 1, '\0')));
}

TEST(ActionFrame, WhoMaySendWhat) {
    using enum Wire::Role;
    // The receiver counts as much as the key: 9400 may be sent by all three roles to MasterClient,
    // by the host alone to "7", and by nobody with an empty receiver. A neighbouring key gains
    // nothing by being close: 7700 is open to everyone here and 7701 to no one. In each row, what
    // a lower role may do the higher ones may too.
    const struct {
        int key;
        std::string_view to;
        bool member, withRights, host;
    } cases[] = {
        {900, "", false, true, true},
        {5300, "7", false, true, true},
        {9000, "", false, false, true},
        {9100, "", false, true, true},
        {9300, "", false, false, true},
        {10000, "", false, false, true},
        {6000, "7", false, false, true},
        {6001, "7", false, false, true}, // replayed as 6000 is
        {6800, "7", false, false, true},
        {6900, "", false, false, true},
        {9400, Wire::MasterClient, true, true, true},
        {9401, Wire::MasterClient, false, false, false},
        {9400, "", false, false, false},
        {9400, "7", false, false, true}, // he has been away
        {7600, "", true, true, true},
        {7700, "", true, true, true},
        {7701, "", false, false, false},
        {-1, "", false, false, false},
        {10100, "", false, false, false},
    };
    for (const auto& [key, to, member, withRights, host] : cases) {
        EXPECT_EQ(Wire::MaySend(Member, key, to), member) << key << to;
        EXPECT_EQ(Wire::MaySend(MemberWithRights, key, to), withRights) << key << to;
        EXPECT_EQ(Wire::MaySend(Host, key, to), host) << key << to;
    }
}
