/*
 * Checks that two people who act at the same moment end up seeing the same body. Each case runs
 * twice in one fake room: first as the user, whose own step is mirrored before the other's action
 * is heard, then as an onlooker, who hears the other's action and after it whatever the first run
 * left in room->sent. Each run ends in a text of what is seen, and the two texts must match. The
 * user's run has to come first, because the onlooker's run replays what it sent.
 */
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/BesideScene.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>

using namespace Brantor::Anatomy;
using namespace Engine;

/// The user and somebody else act at the same moment, and the server puts the other one first.
class TwoAtOnceTest : public BodyInterfaceTest {
protected:
    using Action = std::pair<int, NetValues>;

    TwoAtOnceTest() : BodyInterfaceTest(StartOptions{.drawing = false}) {}

    // type_identity_t keeps the values out of template deduction, so the action alone fixes their
    // types. That is what lets the cases pass plain literals and {}.
    template <class... Values>
    static Action Of(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        return {action.Key(), action.Named(values...)};
    }
    void Hear(Action action) {
        // Raised before use and not set back between runs, so the first action heard gets 1 and
        // each later one a higher number.
        action.second["Order"] = ++order;
        room->OnReceived(action.first, action.second);
    }
    /// What is seen after both. `own` is null for the others, who have got what the user has sent.
    std::string SeenAfter(const Action* own, const Action& theirs) {
        room->OnTaken(room->actionsSent);
        Hear(Of(RoomActions::Reset, true));
        RunFor(1.5f);
        if (own) {
            room->sent.clear();
            NetworkManager::Instance()->MirrorStep(own->first, own->second);
        }
        Hear(theirs);
        // With an own action nothing is replayed and room->sent stays filled for the next call.
        // Without one, the exchange takes that list and leaves an empty one behind.
        for (const Action& sent : own ? std::vector<Action>() : std::exchange(room->sent, {}))
            Hear(sent);
        RunFor(2);
        return Seen();
    }
    static std::string Seen() {
        std::ostringstream seen;
        std::vector<PartStateData> parts = WorkSpaceSceneManager::Instance()->SaveSceneData()._PartStateData;
        // Sorted by id, so that two runs which list the same parts in a different order still give
        // the same text.
        std::ranges::sort(parts, {}, &PartStateData::_Id);
        for (const PartStateData& part : parts)
            seen << part._Id << (part._IsHidden ? "-" : "") << (part._IsFaded ? "~" : "")
                 << (part._IsFeatureMap ? "#" : "") << " ";
        for (const auto& [key, values] : ActionsBesideScene()) {
            const auto* id = AllStateactions::Find<std::string>(values, "PartID");
            seen << key << (id ? *id : "") << " ";
        }
        const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
        // Taken relative to the model, so moving camera and model together by the same amount
        // changes nothing here.
        const Vector3 camera = CameraController::s_Instance()->GetCurrentCameraPosition() - model.Position();
        for (const Vector3& view : {camera, model.Rotation() * Vector3(1, 0, 0)}) {
            // Rounding after the factor 20 leaves steps of 0.05: 0.12 becomes 2.4 and is written
            // as 2.
            for (int axis = 0; axis < 3; ++axis)
                seen << std::lround(view[axis] * 20) << " ";
        }
        return seen.str();
    }

    FakeRoom* room = nullptr;
    int order = 0;
};

TEST_F(TwoAtOnceTest, BothSeeTheSame) {
    using namespace RoomActions;
    OpenBody();
    room = &FakeRoom::Enter();
    NetworkManager::State().ClientWithPrivileges = true;
    const std::string femur = "N01710190", left = "N01720190";
    const Action front = Of(ViewFace, 1, 0), alone = Of(Isolate, true, femur),
                 place = Of(BodyPosition, Vector3(0.2f, 0.1f, 0), 0, {}),
                 turn = Of(BodyRotation, Quaternion(0.8f, 0, 0.6f, 0), 0),
                 noBones = Of(System, "S01", false, {}), lockedBones = Of(System, "S01", true, true),
                 vessels = Of(System, "S04", true, {});
    const struct {
        const char* what;
        Action theirs, own;
    } cases[] = {
        {"moved, and seen from a side", place, front},
        {"come near to, and seen from a side", Of(FocusItem, femur, true), front},
        {"turned, and alone", turn, alone},
        {"a side, and alone", front, alone},
        {"a system goes, and is shown under the lock", noBones, lockedBones},
        {"one comes, and is shown under the lock", vessels, Of(System, "S04", true, true)},
        {"a part fades, and its system is shown under the lock", Of(Fade, true, femur), lockedBones},
        {"a part is hidden, and its system is shown under the lock", Of(HideSelected, true, left),
         lockedBones},
        {"a region joins, and a part is come near to", Of(Regional, "01SkullFront", "S01", true),
         Of(FocusItem, femur, true)},
    };
    for (const auto& [what, theirs, own] : cases) {
        const std::string here = SeenAfter(&own, theirs);
        // If the user's step had sent nothing, the second run would have nothing to replay and the
        // comparison would be pointless.
        ASSERT_FALSE(room->sent.empty()) << what;
        EXPECT_EQ(SeenAfter(nullptr, theirs), here) << what;
    }
}
