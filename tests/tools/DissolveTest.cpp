/*
 * Cuts the body with the dissolve tool and checks what is left of it. The first two tests drag
 * lines across the screen and probe single pixels with a picking ray; the last cuts directly at a
 * given height, then chooses parts and looks at both the controller and the messages sent to the
 * room. The fixture opens the body before the tool, so each test starts with the tool ready.
 */
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/picking/Picking.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/selection/FoundParts.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/DissolveController.h"
#include "tools/GenericToolsManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

class DissolveTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenBody();
        tools = GenericToolsManager::s_Instance();
        tools->OpenTool(ToolsIds::Dissolve);
    }
    // Tells whether the ray through this pixel meets anything at all, not whether it meets a
    // particular part.
    bool IsHit(const Vector2& pixel) {
        const Ray ray = CameraController::s_Instance()->_CameraRef->ScreenToRay(pixel);
        return runtime->Single<Picking>()->Cast(ray).has_value();
    }

    Handle<GenericToolsManager> tools;
};

TEST_F(DissolveTest, WhatLiesToTheLeftOfTheLineGoes) {
    const Vector2 head = PartOnScreen("N01130020").value();
    const Vector2 right = PartOnScreen("N01710190").value(), left = PartOnScreen("N01720190").value();
    // The lines cross midway in height between the head and the right-hand part. To the right, for
    // instance, runs from x 560 to 720 at that height, so the head above is on its left and goes.
    const Vector2 middle(640, (head.y + right.y) / 2), up(0, 60), aside(80, 0);
    const struct {
        const char* line;
        Vector2 from, to;
        bool head, right, left; // what is still there
    } cases[] = {
        {"to the right", middle - aside, middle + aside, false, true, true},
        {"to the left", middle + aside, middle - aside, true, false, false},
        {"upwards", middle - up, middle + up, true, false, true},
        {"slanting", middle - aside - up, middle + aside + up, false, true, true},
        {"none: a click", middle, middle, true, true, true},
    };
    for (const auto& [line, from, to, hasHead, hasRight, hasLeft] : cases) { // each over the whole body
        Drag({from, to}, 0.5f);
        // The upward line runs through the head itself, so there the probe moves 6 pixels to the
        // side that stays. Comparing the pointers is enough, because line is bound to the entries
        // of this very table.
        EXPECT_EQ(IsHit(head + Vector2(line == cases[2].line ? 6 : 0, 0)), hasHead) << line;
        EXPECT_EQ(IsHit(right), hasRight) << line;
        EXPECT_EQ(IsHit(left), hasLeft) << line;
    }

    Drag({middle - aside, middle + aside}, 0.5f);
    EXPECT_FALSE(IsHit(head));
    // The message arrives as if from another member, and the head coming back shows that the cut
    // made here has been dropped.
    FakeRoom::EnterAsMaster().OnReceived(RoomActions::DissolveStart.Key(),
                                         RoomActions::DissolveStart.Named(Vector3(0)));
    EXPECT_TRUE(IsHit(head)) << "somebody else begins a line";
}

TEST_F(DissolveTest, ChosenSystemsStayWhole) {
    const Vector2 head = PartOnScreen("N01130020").value();
    Drag({{500, 360}, {760, 360}}, 0.5f);
    EXPECT_FALSE(IsHit(head));
    const Handle<DissolveController> cut = tools->Find<DissolveController>();
    // Taking the system out brings the head back although the cut itself is still there.
    cut->SetSystemSlicable("S01", false);
    EXPECT_TRUE(IsHit(head));
    cut->SetSystemSlicable("S01", true);
    tools->ShowTool(ToolsIds::Dissolve, false);
    EXPECT_TRUE(IsHit(head));
    // The head vanishes again without a new drag, so hiding the tool had kept the cut and S01 can
    // be sliced once more. ResetTools, below, is what ends it.
    tools->ShowTool(ToolsIds::Dissolve, true);
    EXPECT_FALSE(IsHit(head));
    tools->ResetTools();
    EXPECT_TRUE(IsHit(head));
}

TEST_F(DissolveTest, ACutEndsWhenItLeavesLittleOfWhatOneChooses) {
    const struct {
        const char* what;
        void (*choose)();
        bool remains;
    } cases[] = {
        {"a view of the skull", [] { RegionalManager::Instance()->RegionalsListener("01SkullFront", false); },
         false},
        {"a view of the neck", [] { RegionalManager::Instance()->RegionalsListener("03Neck", false); },
         false},
        {"a view of the shoulder, of which a stump is left",
         [] { RegionalManager::Instance()->RegionalsListener("01Shoulder", false); }, false},
        {"a view of the spine, of which the lower half is left",
         [] { RegionalManager::Instance()->RegionalsListener("01Spine", false); }, false},
        {"a view of the shoulder beside what is there",
         [] {
             // Merging has to be on before the region is chosen. The same shoulder ends the cut
             // when shown alone, but not when it joins what is there.
             RegionalManager::Instance()->MergeListener(true);
             RegionalManager::Instance()->RegionalsListener("01Shoulder", true);
         },
         true},
        {"a view of a knee", [] { RegionalManager::Instance()->RegionalsListener("02Knee", false); }, true},
        {"a bone of the skull", [] { FoundParts::Instance()->SearchListener("01130020", true); }, false},
        {"the arteries", [] { SystemsManager::Instance()->SystemsListener("S04", true); }, true},
    };
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Handle<DissolveController> cut = tools->Find<DissolveController>();
    for (const auto& [what, choose, remains] : cases) {
        // An earlier case may have left merging on, which would change what the next choice shows.
        RegionalManager::Instance()->MergeListener(false);
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
        cut->Cut({0, 0.3f, 0}, {0, -1, 0}); // what is below stays
        // Forgets what the reset and the cut have sent, so that only messages caused by the choice
        // are judged.
        room.sent.clear();
        choose();
        RunFor(4);
        EXPECT_EQ(cut->_IsActive(), remains) << what;
        const auto isReset = [](const auto& sent) { return sent.first == RoomActions::DissolveReset.Key(); };
        // Others must be told exactly when the cut ends: the knee keeps it, so no reset may be
        // sent, while the neck ends it and needs at least one.
        EXPECT_EQ(std::ranges::none_of(room.sent, isReset), remains) << what << ", for the others";
    }
}
