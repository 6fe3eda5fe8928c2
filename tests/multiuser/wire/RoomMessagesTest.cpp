/*
 * Sends one sample of each room message through ToMessage and ReadRoomMessage and compares the
 * bytes of a second packing with those of the first. Messages that are cut short or lengthened
 * must be refused, and room messages and action frames must not be taken for each other.
 */
#include "multiuser/wire/RoomMessages.h"

#include "multiuser/wire/ActionFrame.h"

#include <gtest/gtest.h>

using namespace Wire;

namespace {

// The test compares the number of samples with the number of alternatives in RoomMessage, so a new
// alternative needs a sample here. The 70'000 wouldn't fit into 16 bits.
const std::vector<RoomMessage> Samples{
    Hello{"Brantor Vitrane", "id", "proof"},
    AboutMe{"Мария", {{"MicIsOn", "True"}}},
    CreateRoom{{"Maria12", {{"RoomTitle", "Hand"}, {"RoomVR", "False"}}, 0, 11}, "secret"},
    JoinRoom{"Maria12", "secret", 7},
    LeaveRoom{},
    Welcome{"id", "proof"},
    Answer{Refusal::Full},
    RoomList{{{"a", {}, 1, 2}, {"b", {{"RoomTitle", ""}}, 3, 11}}},
    PresentRoom{
        {"a", {}, 2, 11}, {{"id", "Maria", {}, true, true}, {"other", "Tom", {{"MicIsOn", "False"}}}}, "id"},
    Incomplete{},
    OtherServers{{"https://10.0.0.2:7443#print", ""}},
    Say{"<size=400>x"},
    Said{"id", "Мария", "一", 8},
    HelloVoice{"id", "proof", "Maria12"},
    Taken{3},
    Passed{{{"id", 3}, {"other", 70'000}}, true}};

} // namespace

TEST(RoomMessagesTest, EachComesAsItWentAndInPiecesNotAtAll) {
    ASSERT_EQ(Samples.size(), std::variant_size_v<RoomMessage>);
    for (const RoomMessage& sample : Samples) {
        const std::string bytes = ToMessage(sample);
        const auto read = ReadRoomMessage(bytes);
        ASSERT_TRUE(read) << sample.index();
        EXPECT_EQ(read->index(), sample.index());
        EXPECT_EQ(ToMessage(*read), bytes);
        EXPECT_FALSE(IsAction(bytes));
        // Size 0 is included, so even a message without fields, such as LeaveRoom, needs at least
        // a byte.
        for (std::size_t size = 0; size < bytes.size(); ++size)
            EXPECT_FALSE(ReadRoomMessage(bytes.substr(0, size))) << sample.index() << " cut at " << size;
        EXPECT_FALSE(ReadRoomMessage(bytes + '\0')) << sample.index();
    }
}

TEST(RoomMessagesTest, NothingElseIsTakenForOne) {
    const std::string action = *ToMessage(ActionFrame{.key = 300});
    EXPECT_TRUE(IsAction(action));
    EXPECT_FALSE(ReadRoomMessage(action));
    // The length is given because the literal contains zero bytes; without it the string would end
    // after the first byte.
    EXPECT_FALSE(ReadRoomMessage(std::string("\x80\0\0\0", 4)));
}
