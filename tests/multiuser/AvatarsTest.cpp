/*
 * Plays the avatars of a shared room from both sides. Messages of others go in through Hear,
 * ShowOther and MoveOther and are judged by the avatars they leave in the scene; what this user's
 * program sends is read back with Said. FakeRoom stands between the two and carries the messages,
 * and the frames run by RunFor let avatars move and poses be sent.
 */
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "multiuser/avatars/AvatarActions.h"
#include "multiuser/avatars/AvatarController.h"
#include "tests/WearHeadset.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"

#include <algorithm>

using namespace Engine;
using namespace AvatarActions;

namespace {

const Player Tom{.userId = "tom", .name = "Tom"};

/// Somebody with a headset, who joins Maria's room.
class AvatarsTest : public BodyInterfaceTest {
protected:
    // The headset is put on before the anatomy opens, and the room is joined last. Answer
    // completes the join and puts Maria first in the list of players, with this user behind her.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        headset = WearHeadset(*runtime);
        EnterAnatomy();
        service = &FakeRoom::Reach({FakeRoom::Described("Lesson")});
        NetworkManager::Instance()->JoinRoom(service->rooms[0], "");
        service->Answer();
    }
    const AvatarController& Avatars() const { return *AvatarController::Current(); }
    Handle<NetAvatar> AvatarOf(const std::string& userId) const {
        // Null for a user without an avatar, which tests use to see that somebody is gone.
        const auto found = Avatars().AllNetAvatars().find(userId);
        return found == Avatars().AllNetAvatars().end() ? nullptr : found->second;
    }
    /// Parts that can be seen.
    int PartsOf(const std::string& userId) const {
        // Tells two cases apart: -1 means there is no avatar at all, 0 that there is one with
        // nothing to see.
        const Handle<NetAvatar> avatar = AvatarOf(userId);
        return avatar ? int(std::ranges::count_if(avatar->AvatarObjects,
                                                  [](const auto& part) { return part->Object().IsActive(); }))
                      : -1;
    }
    Vector3 HeadOf(const std::string& userId) const {
        // Needs an avatar for this user, so tests show or move somebody before they ask.
        return AvatarOf(userId)->AvatarObjects[AvatarController::Headset]->Position();
    }
    void Hear(const auto& action, const std::string& sender, const auto&... values) {
        service->OnReceived(action.Key(), action.Named(values...), sender);
    }
    void ShowOther(const std::string& userId, bool visible) {
        Hear(Shown, userId, "AvatarBun", userId, visible);
    }
    void MoveOther(const std::string& userId, const Vector3& head) {
        // Three places and three rotations, the head last, as in the poses this user sends. The
        // other two lie 0.2 to either side of it on each axis.
        Hear(Poses, userId, userId, std::vector{head - Vector3(0.2f), head + Vector3(0.2f), head},
             std::vector(3, Quaternion(1, 0, 0, 0)));
    }
    /// What has been said since the last time.
    std::vector<NetValues> Said(int key) {
        std::vector<NetValues> said;
        // Empties the whole record, also of messages with other keys. What is needed of them has
        // to be asked for first.
        for (const auto& [sent, values] : std::exchange(service->sent, {})) {
            if (sent == key)
                said.push_back(values);
        }
        return said;
    }

    ScriptedHeadset* headset = nullptr;
    FakeRoom* service = nullptr;
};

} // namespace

TEST_F(AvatarsTest, AHeadGlidesToWhereItsUserIs) {
    ShowOther("maria", true);
    // She is shown, but no pose has come yet, so the avatar exists without a visible part.
    EXPECT_EQ(PartsOf("maria"), 0) << "nobody knows where she is";
    MoveOther("maria", {1, 1.6f, 0});
    RunFor(0.02f);
    EXPECT_EQ(PartsOf("maria"), 3);
    EXPECT_EQ(HeadOf("maria"), Vector3(1, 1.6f, 0));

    MoveOther("maria", {2, 1.6f, 0});
    float longest = 0;
    // The head has one metre to go and must arrive within 0.35 seconds. A jump would make a single
    // step of 1, so the limit of 0.2 proves that it glides.
    for (float time = 0; time < 0.35f; time += 1 / 60.0f) {
        const Vector3 before = HeadOf("maria");
        RunFor(1 / 60.0f);
        longest = std::max(longest, glm::distance(before, HeadOf("maria")));
    }
    EXPECT_EQ(HeadOf("maria"), Vector3(2, 1.6f, 0));
    EXPECT_LT(longest, 0.2f);

    // One place and no rotation, where three of each are usual. Hiding her must still work after
    // that.
    Hear(Poses, "maria", "maria", std::vector<Vector3>{Vector3(0)}, std::vector<Quaternion>());
    ShowOther("maria", false);
    RunFor(0.5f);
    EXPECT_EQ(PartsOf("maria"), 0);
}

TEST_F(AvatarsTest, NothingIsDrawnForSomebodyAtRest) {
    ShowOther("maria", true);
    const auto rest = [this] {
        Hear(Poses, "maria", "maria",
             std::vector{Vector3(0.1f, 1.1f, 0.3f), Vector3(0.7f), Vector3(0.3f, 1.6f, 0.7f)},
             std::vector(3, FromEuler({11, 33, 5})));
        RunFor(0.35f);
    };
    rest();
    const Transform& head = *AvatarOf("maria")->AvatarObjects[AvatarController::Headset];
    // Counts how often the position has been set. The same pose once more must leave the count
    // alone, even after the time a glide takes.
    const int moves = head.TimesSet().position;
    rest();
    EXPECT_EQ(head.TimesSet().position, moves);
}

TEST_F(AvatarsTest, WhoIsHiddenOrGoneIsNotSeen) {
    service->Come(Tom);
    service->Come({"eva", "Eva"});
    ShowOther("tom", false);
    MoveOther("tom", {1, 1.6f, 0});
    RunFor(0.5f);
    EXPECT_FALSE(AvatarOf("tom")->Object().IsActive()) << "he has never been shown";
    // Somebody who isn't among the players gets no avatar, even when a message asks for it.
    ShowOther("nobody", true);
    EXPECT_FALSE(AvatarOf("nobody"));

    for (const char* user : {"maria", "tom", "eva"})
        ShowOther(user, true);
    // Taken straight from the list instead of through Go, so no single departure is told and the
    // new list alone must clear the avatars.
    std::erase_if(service->players, [](const Player& player) { return player.userId != FakeRoom::Self; });
    service->ShowPlayers(); // all of them at once
    EXPECT_TRUE(Avatars().AllNetAvatars().empty());
}

TEST_F(AvatarsTest, NewNamesForTheSameHeadMakeNoNewOne) {
    // Both made-up names lead to the same head, so the first avatar stays. The handle turns false
    // only when another head replaces it.
    Hear(Shown, "maria", "nonsense", "maria", true);
    const Handle<NetAvatar> first = AvatarOf("maria");
    Hear(Shown, "maria", "more of it", "maria", true);
    RunFor(0.1f);
    EXPECT_TRUE(first);
    ShowOther("maria", true); // but another head does
    RunFor(0.1f);
    EXPECT_TRUE(!first && AvatarOf("maria"));
}

TEST_F(AvatarsTest, RightsShowAMemberAlsoToNewcomers) {
    RunFor(1);
    EXPECT_TRUE(Said(Shown.Key()).empty());
    service->GiveRights();
    std::vector<NetValues> said = Said(Shown.Key());
    ASSERT_EQ(said.size(), 1u);
    EXPECT_TRUE(*said[0]["AvatarVisible"].As<bool>());

    // A newcomer has missed the earlier message, so it is sent again when he enters.
    service->Come(Tom);
    EXPECT_EQ(Said(Shown.Key()).size(), 1u);

    headset->report.head = {{0.5f, 1.7f, 0}, {1, 0, 0, 0}};
    RunFor(1);
    said = Said(Poses.Key());
    ASSERT_GE(said.size(), 3u);
    const auto* places = said.back()["ObjPositions"].As<std::vector<Vector3>>();
    ASSERT_EQ(places->size(), 3u);
    // The headset reports in its own space, while the others are sent places in the world.
    EXPECT_LT(glm::distance(places->back(), HeadsetRig::Current()->InWorld(headset->report.head).position),
              1e-4f);

    service->GiveRights(false);
    // This also drops the poses sent so far, so the last check sees only those sent without
    // rights.
    said = Said(Shown.Key());
    ASSERT_EQ(said.size(), 1u);
    EXPECT_FALSE(*said[0]["AvatarVisible"].As<bool>());
    RunFor(1);
    EXPECT_TRUE(Said(Poses.Key()).empty());

    service->GiveRights();
    // Only clears the record; the result isn't needed.
    Said(0);
    service->Go("maria"); // the host
    EXPECT_FALSE(Avatars().AvatarVisible());
}

TEST_F(AvatarsTest, NobodyStandsWithinSomebodyElse) {
    // The place before anybody else claims one, to which leaving the room must lead back.
    const Vector3 own = HeadsetRig::Current()->Transform().Position();
    EXPECT_EQ(service->properties["Place"], "0") << "Maria's program tells no place";
    // Maria now claims place 0, which this user holds, so he has to move on to 1. She is at index
    // 0 because Answer puts the host first.
    service->players[0].properties["Place"] = "0";
    service->ShowPlayers();
    EXPECT_EQ(service->properties["Place"], "1");
    const Vector3 beside = HeadsetRig::Current()->Transform().Position();
    EXPECT_GT(glm::distance(own, beside), 1);
    EXPECT_NEAR(glm::length(own), glm::length(beside), 1e-3f) << "as far from the body";

    NetworkManager::Instance()->LeaveRoom();
    EXPECT_LT(glm::distance(HeadsetRig::Current()->Transform().Position(), own), 1e-4f);
}
