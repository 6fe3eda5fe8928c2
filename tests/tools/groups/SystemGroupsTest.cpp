/*
 * Checks how a user with a headset pulls the systems of the body apart into groups and brings them
 * together again. Carry plays a hand that takes a handle, a group's tile or a bone, moves it and
 * lets it go. The manager regroups on release, while systems and handles still glide, so the tests
 * compare the arrangement at once and positions only after some seconds. All of them rest on the
 * manager's list of groups, where the body's own group, the master, comes first. Further tests
 * follow the groups through rooms, cuts, kept arrangements, scenes and the closing of the module.
 */
#include "anatomy/SystemsManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "interaction/selection/BonePartDemo.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/WearHeadset.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "tools/SliceDissolveVR.h"
#include "tools/groups/SystemIndependentMovementGroupUI.h"
#include "tools/groups/SystemIndependentMovementManager.h"

using namespace Brantor::Anatomy;
using namespace Engine;
using Group = SystemIndependentMovementGroupComponent;
using SystemHandle = SystemIndependentMovementUIComponent;
using Ids = std::vector<std::string>;

namespace {

/// Three systems of the body before a user with a headset.
class SystemGroupsTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        // The headset is put on in the lobby, so it is there before the module is entered.
        headset = WearHeadset(*runtime);
        EnterAnatomy();
        AnatomyModule::Instance()->ChangeModelMode(ModelModes::Model);
        for (const char* system : {"S01", "S08", "S12"})
            SystemsManager::Instance()->EnableSystem(true, system);
        // Both are needed: the three systems must be spawned and nothing may still be loading.
        ASSERT_TRUE(WaitUntil([] { return Body()._SpawnedSystems.Size() == 3 && !IsLoading(); }));
        RunFor(2);
        // A plain object of the scene, independent of the headset's reports, so a test can grab
        // without aiming.
        hand = Scene().Create("Hand").Transform();
    }
    static AnatomyDataManager& Body() { return *AnatomyDataManager::Instance(); }
    static SystemIndependentMovementManager& Groups() {
        return *SystemIndependentMovementManager::s_Instance();
    }
    static Engine::Transform& System(const std::string& id) {
        return Body()._systemStates.Find(id)->_Object->Transform();
    }
    // Searches all groups by the object's name. A system that is switched off still has its handle
    // in a group and is found; an unknown name throws, as there is nothing to refer to.
    static SystemHandle& HandleOf(const std::string& id) {
        for (const Handle<Group>& group : Groups()._SystemGroups) {
            for (const Handle<SystemHandle>& handle : group->_SystemsInGroup) {
                if (handle->Object().Name() == id)
                    return *handle;
            }
        }
        throw std::runtime_error("In no group: " + id);
    }
    // Skips handles whose system isn't spawned and sorts the rest, so a comparison doesn't depend
    // on who joined first.
    static Ids SystemsOf(const Group& group) {
        Ids ids;
        for (const Handle<SystemHandle>& handle : group._SystemsInGroup) {
            if (handle->IsSystemSpawned())
                ids.push_back(handle->Object().Name());
        }
        std::ranges::sort(ids);
        return ids;
    }
    // The groups themselves aren't sorted: their order, the master first and the newest last, is
    // part of what is compared.
    static std::vector<Ids> Arrangement() {
        std::vector<Ids> groups;
        for (const Handle<Group>& group : Groups()._SystemGroups)
            groups.push_back(SystemsOf(*group));
        return groups;
    }
    // Home is a fixed offset within the model, so it goes along when the model is moved.
    static float DistanceFromHome(const std::string& id) {
        return glm::distance(
            System(id).Position(),
            AnatomyModule::Instance()->_ModelHolder->Transform().PointToWorld(AnatomyModule::_ModelOffset));
    }
    /// Takes it, carries it along, and lets it go.
    void Carry(IGrabbable& thing, const Vector3& way) {
        thing.OnGrab(*hand);
        // The held thing gets some frames at the old place and again at the new one before it is
        // let go.
        RunFor(0.1f);
        // The hand isn't put back afterwards. Only the way counts, so the next call can start from
        // wherever it is.
        hand->SetPosition(hand->Position() + way);
        RunFor(0.1f);
        thing.OnGrabRelease();
    }
    static CutRef CutOf(const std::string& system) {
        const auto& parts = Body()._systemStates.Find(system)->_PartIds;
        // The first part stands for the whole system.
        return Body().SpawnedObject(parts.front())->FindInChildren<MeshRenderer>()->Cut();
    }
    void LeaveModule() {
        Brantor::ModuleSwitch::Current().Close(Brantor::AppModule::Anatomy);
        // As an assertion in a helper, this leaves only the helper and not the test that called
        // it.
        ASSERT_TRUE(WaitUntil([] { return !AnatomyModule::Instance(); }));
    }

    ScriptedHeadset* headset = nullptr;
    Handle<Engine::Transform> hand;
};

} // namespace

TEST_F(SystemGroupsTest, ASystemFoundsAGroupAndComesBack) {
    EXPECT_EQ(Arrangement(), (std::vector<Ids>{{"S01", "S08", "S12"}}));
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    // The regrouping is done on release, without waiting for any movement.
    EXPECT_EQ(Arrangement(), (std::vector<Ids>{{"S01", "S12"}, {"S08"}}));
    // A new group is added at the end.
    Group& founded = *Groups()._SystemGroups.back();
    EXPECT_EQ(founded.Object().Name(), "SystemGroup 1");
    EXPECT_TRUE(founded._IsSelected && !Groups().Master()._IsSelected);
    RunFor(3);
    // The system stands as far from home as its handle was carried.
    EXPECT_NEAR(DistanceFromHome("S08"), 1.2f, 0.01f);
    EXPECT_NEAR(HandleOf("S08").Transform().Position().x, 1.2f, 0.02f); // in front of it

    // Near to it, another one joins; dropped in between, one goes to the nearest.
    Carry(HandleOf("S12"), {0.8f, 0, 0});
    // Carried by 0.8, it is about 0.4 from the group at 1.2 and 0.8 from the master at 0, so it
    // joins the former.
    EXPECT_EQ(Arrangement(), (std::vector<Ids>{{"S01"}, {"S08", "S12"}}));
    RunFor(3);
    // Systems of one group share one place, so the body fits together within it.
    EXPECT_NEAR(glm::distance(System("S08").Position(), System("S12").Position()), 0, 0.01f);

    // The reference above is of no use once the group is gone, whereas a handle then turns false
    // and can still be asked.
    const Handle<Group> second = founded;
    // The tile ends at 1.2 - 0.8 = 0.4 from the body, near enough for the whole group to return.
    Carry(*founded.GroupHandle(), {-0.8f, 0, 0});
    EXPECT_EQ(Arrangement(), (std::vector<Ids>{{"S01", "S08", "S12"}}));
    EXPECT_FALSE(second);
    RunFor(6);
    for (const char* system : {"S01", "S08", "S12"})
        EXPECT_LT(DistanceFromHome(system), 0.01f) << system;
}

TEST_F(SystemGroupsTest, AHandleHardlyMovedLeavesAllAsItWas) {
    Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    // A tenth is too little to found a group, so the system remains a child of the model.
    Carry(HandleOf("S01"), {0.1f, 0, 0});
    EXPECT_TRUE(System("S01").IsWithin(model));
    RunFor(3);
    EXPECT_LT(DistanceFromHome("S01"), 0.01f);

    // Also one whose system stands far from the group's middle.
    System("S01").SetPosition(System("S01").Position() + Vector3(2, 0, 0));
    SystemHandle& handle = HandleOf("S01");
    handle.Transform().SetPosition(handle._AssignedUIPositionInGroup->Position());
    Carry(handle, {0.1f, 0, 0});
    EXPECT_TRUE(System("S01").IsWithin(model));
    RunFor(4);
    EXPECT_LT(DistanceFromHome("S01"), 0.01f);
    EXPECT_EQ(Groups()._SystemGroups.size(), 1u);
}

TEST_F(SystemGroupsTest, OthersInARoomSeeTheBodyWhole) {
    Carry(HandleOf("S01"), {1.2f, 0, 0});
    RunFor(3);
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto lastPlace = [&](int key, const char* name) {
        const auto sent =
            std::ranges::find(room.sent.rbegin(), room.sent.rend(), key, &std::pair<int, NetValues>::first);
        // If nothing was sent, -9 on every axis is far from all places expected here, so the
        // comparison fails instead of reading past the end.
        return sent == room.sent.rend() ? Vector3(-9) : *sent->second[name].As<Vector3>();
    };
    BonePartDemo& femur = *Body().SpawnedObject("N01710190")->Get<BonePartDemo>();
    const Vector3 inGroup = femur.Transform().Position();
    Carry(femur, {0, 0, 0.5f});
    // The others are told the place as in a whole body: the group's 1.2 is taken off and the
    // hand's way added. A bone at x = 1.3 would be told as being at 0.1.
    EXPECT_LT(glm::distance(lastPlace(7400, "PartPos"), inGroup + Vector3(-1.2f, 0, 0.5f)), 0.02f);

    // And the body follows the hand that carries it by its tile.
    const Vector3 before = AnatomyModule::Instance()->_ModelHolder->Transform().Position();
    // The master's tile carries the model itself, so its new position must be sent.
    Carry(*Groups().Master().GroupHandle(), {-0.3f, 0, 0});
    EXPECT_LT(glm::distance(lastPlace(500, "Position"), before + Vector3(-0.3f, 0, 0)), 0.01f);
}

TEST_F(SystemGroupsTest, WithoutRightsTheBodyIsWholeAndHasNoHandles) {
    FakeRoom& service = FakeRoom::Reach({FakeRoom::Described("Hand")});
    // The group is made before the room is joined, so there is something to be undone.
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    RunFor(3);
    NetworkManager::Instance()->JoinRoom(service.rooms.front(), "");
    RunFor(0.1f);
    // Asking to join changes nothing yet; only the answer below makes the body whole.
    EXPECT_EQ(Groups()._SystemGroups.size(), 2u) << "he may be refused";
    service.Answer();
    // A tenth of a second is enough here, so the system must jump home and not glide. The handles
    // are hidden and the hand is empty.
    const auto expectWhole = [this] {
        RunFor(0.1f);
        EXPECT_EQ(Arrangement(), (std::vector<Ids>{{"S01", "S08", "S12"}}));
        EXPECT_LT(DistanceFromHome("S08"), 0.01f);
        EXPECT_FALSE(HandleOf("S08").IsActive() || Groups().Master().GroupHandle()->IsActive());
        EXPECT_TRUE(hand->Children().empty());
    };
    expectWhole();
    // A system that goes and comes back while the user has no rights must not bring its handle
    // along.
    SystemsManager::Instance()->EnableSystem(false, "S08"); // the host does
    RunFor(1);
    SystemsManager::Instance()->EnableSystem(true, "S08");
    RunFor(2);
    expectWhole();

    // A system's handle and the tile of the master are let go on different paths, so each is held
    // once. The casts give the list one common type.
    for (IGrabbable* held : {static_cast<IGrabbable*>(&HandleOf("S08")),
                             static_cast<IGrabbable*>(Groups().Master().GroupHandle().Get())}) {
        service.GiveRights();
        RunFor(0.1f);
        EXPECT_TRUE(HandleOf("S08").IsActive() && Groups().Master().GroupHandle()->IsActive());
        held->OnGrab(*hand);
        hand->SetPosition(hand->Position() + Vector3(1, 0, 0));
        RunFor(0.1f);
        // The rights end while the thing is held a whole unit away.
        service.GiveRights(false);
        expectWhole();
    }
}

TEST_F(SystemGroupsTest, AGroupsButtonSendsAllHome) {
    // The second one is carried the same way and therefore joins the group that the first has
    // founded.
    for (const char* system : {"S08", "S12"})
        Carry(HandleOf(system), {1.2f, 0, 0});
    RunFor(4);
    const Handle<Group> group = Groups()._SystemGroups.back();
    ASSERT_EQ(SystemsOf(*group), (Ids{"S08", "S12"}));
    // The button is found by its path below the tile, so renaming either object breaks this line.
    group->GroupHandle()->Transform().Find("Buttons/ResetGroup")->Object().Get<Button>()->Click();
    // The group vanishes with the click, while its systems still need seconds to get home.
    EXPECT_FALSE(group);
    RunFor(6);
    EXPECT_LT(DistanceFromHome("S08"), 0.01f);
    EXPECT_LT(DistanceFromHome("S12"), 0.01f);
}

TEST_F(SystemGroupsTest, TheModuleClosesWhateverIsOnItsWayOrHeld) {
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    // In the opposite direction, so there are two groups beside the master.
    Carry(HandleOf("S12"), {-1.2f, 0, 0});
    // Short enough that both are still on their way when the hand takes them.
    RunFor(0.2f);
    HandleOf("S08").OnGrab(*hand); // while it glides
    Groups()._SystemGroups.back()->GroupHandle()->OnGrab(*hand);
    LeaveModule();
    // The hand belongs to the scene and outlives the module, so a thing left in it would show
    // here.
    EXPECT_TRUE(hand->Children().empty());
    // The groups' names begin like this, as in "SystemGroup 1", and they would stand at the root
    // of the scene.
    for (const Engine::Transform* root : Scene().Roots())
        EXPECT_FALSE(root->Object().Name().starts_with("SystemGroup")) << root->Object().Name();
}

TEST_F(SystemGroupsTest, ASystemThatIsSwitchedOffReturnsToTheBody) {
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    RunFor(3);
    SystemsManager::Instance()->EnableSystem(false, "S08");
    RunFor(1);
    // The group that has lost its only system is gone, not left empty.
    EXPECT_EQ(Arrangement(), (std::vector<Ids>{{"S01", "S12"}}));
    // The handle outlives the switching off: it goes to the master and is merely inactive.
    EXPECT_EQ(HandleOf("S08")._assignedGroup, &Groups().Master());
    EXPECT_FALSE(HandleOf("S08").IsActive());
    // Much stricter than after a glide, because the system must stand exactly at home when it is
    // shown again.
    EXPECT_LT(DistanceFromHome("S08"), 1e-4f);

    SystemsManager::Instance()->EnableSystem(true, "S08");
    RunFor(2);
    SystemHandle& handle = HandleOf("S08");
    EXPECT_TRUE(handle.IsActive());
    handle.OnGrab(*hand); // out of a hand, too
    hand->SetPosition(hand->Position() + Vector3(1, 0, 0));
    RunFor(0.1f);
    // Switching off has to end the grab by itself, for nobody calls OnGrabRelease here.
    SystemsManager::Instance()->EnableSystem(false, "S08");
    RunFor(1);
    EXPECT_FALSE(handle._IsGrabed());
    EXPECT_TRUE(hand->Children().empty());
    EXPECT_LT(DistanceFromHome("S08"), 1e-4f);
}

TEST_F(SystemGroupsTest, ACutConcernsItsOwnGroup) {
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    RunFor(3);
    const Handle<Group> group = Groups()._SystemGroups.back();
    // The plane goes through the middle of the group that holds S08 alone.
    group->_GroupDissolve->Cuts()->Cut(group->Transform().Position(), {0, 1, 0});
    EXPECT_TRUE(CutOf("S08"));
    EXPECT_FALSE(CutOf("S01") || CutOf("S12"));

    Groups().Master()._GroupDissolve->Cuts()->Cut({0, 1, 0}, {0, -1, 0});
    EXPECT_TRUE(CutOf("S01") && CutOf("S12"));
    // Each group has a cut of its own, so the two references must differ even though both systems
    // are cut.
    EXPECT_NE(CutOf("S01"), CutOf("S08"));

    Carry(HandleOf("S12"), {1.2f, 0, 0}); // and gets that of the others there
    // The cut belongs to the group: on changing over, the system drops that of the master and
    // shares the new one.
    EXPECT_EQ(CutOf("S12"), CutOf("S08"));
    // Clearing the tool reaches the cuts of all groups, not only those of the selected one.
    Brantor::Tools::GenericToolsManager::s_Instance()->ClearTool(ToolsIds::Dissolve);
    EXPECT_FALSE(CutOf("S01") || CutOf("S08") || CutOf("S12"));
}

TEST_F(SystemGroupsTest, SticksMoveTheChosenGroupAloneAndItsHandlesStay) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    // Founding the group also selects it, which is what makes the sticks act on it.
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    RunFor(3);
    const Engine::Transform& group = Groups()._SystemGroups.back()->Transform();
    const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Vector3 handle = HandleOf("S08").Transform().Position();
    const Quaternion lying = HandleOf("S08").Transform().Parent()->Rotation();
    // Taken after the carrying, so that only what the sticks cause would be counted.
    const std::size_t sent = room.sent.size();
    // The right stick is pushed for one second and the left for half a second. Between them they
    // must turn and enlarge the group.
    headset->report.HandAt(HandSide::Right).stick = {1, 0};
    RunFor(1);
    headset->report.HandAt(HandSide::Right).stick = {0, 0};
    headset->report.HandAt(HandSide::Left).stick = {1, 0};
    RunFor(0.5f);
    headset->report.HandAt(HandSide::Left).stick = {0, 0};
    RunFor(0.5f);
    // The remainder lies between -180 and 180, so 350 degrees count as -10 and a nearly full turn
    // isn't mistaken for a large one.
    EXPECT_GT(std::abs(std::remainder(ToEuler(group.Rotation()).y, 360.0f)), 30);
    EXPECT_GT(group.LocalScale().x, 1.05f);
    // Compared exactly, since the model must not have been touched at all.
    EXPECT_EQ(model.Rotation(), Quaternion(1, 0, 0, 0));
    EXPECT_EQ(model.LocalScale(), Vector3(1));
    EXPECT_NEAR(glm::distance(HandleOf("S08").Transform().Position(), handle), 0, 0.25f);
    // The group has turned, but the parent of its handles must lie as before.
    EXPECT_GT(std::abs(glm::dot(HandleOf("S08").Transform().Parent()->Rotation(), lying)), 0.9999f);
    EXPECT_EQ(room.sent.size(), sent); // the others' bodies stay whole
}

TEST_F(SystemGroupsTest, PlacesFillFromTheFrontAndCloseUp) {
    const Group& master = Groups().Master();
    Ids points;
    // The size of the literal counts its closing zero, 13 + 1 = 14, so the character between name
    // and number is skipped too.
    for (const SystemUiPosition& slot : master._SystemUiPositions)
        points.push_back(slot.UiPosition->Object().Name().substr(sizeof("PointOnCircle")));
    // The slots go from the front to both sides in turn: point 1, then 2 and 15 next to it, and 8
    // and 9 last at the back.
    EXPECT_EQ(points, (Ids{"1", "2", "15", "3", "14", "4", "13", "5", "12", "6", "11", "7", "10", "8", "9"}));
    const Vector3 front = master._SystemUiPositions[0].UiPosition->Position();
    EXPECT_NEAR(glm::distance(front, {0, 0, Groups()._radius}), 0, 1e-4f); // towards the user, on the floor

    // A free slot gives an empty name.
    const auto at = [&](std::size_t slot) {
        const Handle<SceneObject>& handle = master._SystemUiPositions[slot].SystemUI;
        return handle ? handle->Name() : "";
    };
    const std::string second = at(1), third = at(2), fourth = at(3);
    // S02 isn't switched on, yet it has a slot: the places are given to the handles of absent
    // systems as well.
    ASSERT_EQ(second, "S02");
    Groups().RemoveSystemFromGroup(HandleOf(second).Object(), Groups().Master(), true);
    // The gap closes along its own side of the circle. Slots 1 and 3 are points 2 and 3, so the
    // fourth handle moves up, while the third at point 15 stays.
    EXPECT_EQ((Ids{at(1), at(2)}), (Ids{fourth, third}));
}

TEST_F(SystemGroupsTest, AHandleIsCoveredNeitherByThatOfTheGroupNorByTheBody) {
    const Group& master = Groups().Master();
    const Engine::Transform& tile = master.GroupHandle()->Transform();
    // The tile must stay nearer to the user than the front handle, and the gap must grow with the
    // body: 0.2, 0.34 and 0.6.
    for (const float scale : {1.0f, 1.7f, 3.0f}) {
        AnatomyModule::Instance()->_ModelHolder->Transform().SetLocalScale(Vector3(scale));
        RunFor(3);
        const Vector3 front = HandleOf("S01").Transform().Position();
        EXPECT_GT(tile.Position().z - front.z, 0.2f * scale) << scale;
    }
    // The second half is measured at the usual size again.
    AnatomyModule::Instance()->_ModelHolder->Transform().SetLocalScale(Vector3(1));
    Carry(HandleOf("S01"), {1.2f, 0, 0});
    RunFor(3);
    // Sends the group home directly, without carrying its tile.
    Groups()._SystemGroups.back()->GroupHandle()->MoveSystemsToMasterGroup();
    RunFor(6);
    // A handle that comes back must take a place in front again and not end inside the body.
    EXPECT_GT(HandleOf("S01").Transform().Position().z, 0.1f) << "before the legs";
}

TEST_F(SystemGroupsTest, AnArrangementCanBeKept) {
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    RunFor(3);
    Carry(HandleOf("S12"), {-1.2f, 0, 0});
    RunFor(3);
    // Gives the group a size of its own, so that more than its place has to be kept.
    Groups()._SystemGroups[1]->Transform().SetLocalScale(Vector3(1.5f));
    const std::vector<Ids> arrangement = Arrangement();
    const Vector3 place = System("S08").Position();
    Groups().GroupInfoCacheSave();
    // The tile goes from 1.2 back to 0, which merges the group into the master and leaves two of
    // the three.
    Carry(*Groups()._SystemGroups[1]->GroupHandle(), {-1.2f, 0, 0});
    EXPECT_EQ(Groups()._SystemGroups.size(), 2u);
    Groups().GroupInfoCacheLoad();
    // Loading restores the groups at once; the place of S08 is compared only after the glide.
    EXPECT_EQ(Arrangement(), arrangement);
    RunFor(6);
    EXPECT_NEAR(glm::distance(System("S08").Position(), place), 0, 0.02f);
    EXPECT_TRUE(Groups().Master()._IsSelected);
}

TEST_F(SystemGroupsTest, ASceneBringsSystemsBackToWhereTheyStood) {
    Carry(HandleOf("S08"), {1.2f, 0, 0});
    RunFor(3);
    Engine::Transform& group = Groups()._SystemGroups.back()->Transform();
    group.SetLocalScale(Vector3(1.3f));
    // Tilted and turned, so that a scene which kept only the position would fail.
    group.SetLocalEuler({40, 60, 0});
    RunFor(1);
    const std::vector<Ids> arrangement = Arrangement();
    const auto pose = [](const Engine::Transform& thing) { return Pose{thing.Position(), thing.Rotation()}; };
    const Pose organs = pose(System("S08")), bones = pose(System("S01")),
               handle = pose(HandleOf("S08").Transform());
    const Handle<WorkSpaceSceneManager> scenes = WorkSpaceSceneManager::Instance();
    scenes->SaveAsScene("Apart", WorkSpaceSceneManager::SaveAs::New, {});
    RunFor(0.5f);
    // With all systems off, the groups dissolve. Otherwise those left over could pass for restored
    // ones.
    for (const char* system : {"S01", "S08", "S12"})
        SystemsManager::Instance()->EnableSystem(false, system);
    RunFor(1);
    ASSERT_EQ(Groups()._SystemGroups.size(), 1u);

    // Loading only begins with the call, and its result comes later. The callback refers to this
    // variable, so the test waits for it here.
    bool isThere = false;
    ASSERT_TRUE(scenes->LoadScene("Apart", [&](const Result<>& result) { isThere = bool(result); }));
    ASSERT_TRUE(WaitUntil([&] { return isThere; }));
    EXPECT_EQ(Arrangement(), arrangement);
    const auto expectNear = [&](const Engine::Transform& thing, const Pose& expected, float tolerance) {
        EXPECT_LT(glm::distance(thing.Position(), expected.position), tolerance) << thing.Object().Name();
        // The dot product is the cosine of half the angle, so 0.999 allows about five degrees.
        EXPECT_GT(std::abs(glm::dot(thing.Rotation(), expected.rotation)), 0.999f) << thing.Object().Name();
    };
    // Systems must stand in place as soon as the scene is loaded, without a glide.
    expectNear(System("S08"), organs, 1e-3f);
    expectNear(System("S01"), bones, 1e-3f);
    RunFor(3);
    // The handles glide, so they get three seconds and a wider tolerance.
    expectNear(HandleOf("S08").Transform(), handle, 0.03f); // on the floor
}

TEST_F(SystemGroupsTest, AHandTakesAHandleByItsRay) {
    // The ray starts 1.2 above the floor and 1.6 in front of the body.
    const Vector3 handle = HandleOf("S01").Transform().Position(), eye(0, 1.2f, 1.6f);
    const auto aimAt = [&](const Vector3& target) {
        HandReport& right = headset->report.HandAt(HandSide::Right);
        // The report is in the headset's own space, so the pose in the world is converted first.
        right.aim = HeadsetRig::Current()->FromWorld({eye, LookAlong(target - eye)});
        right.grip = right.aim;
        RunFor(0.1f);
    };
    aimAt(handle);
    // Stays pressed until after the second aim, so the handle is carried by the ray alone.
    headset->report.HandAt(HandSide::Right).trigger = 1;
    RunFor(1);
    ASSERT_TRUE(HandleOf("S01")._IsGrabed());
    aimAt(handle + Vector3(0.9f, 0, 0));
    headset->report.HandAt(HandSide::Right).trigger = 0;
    RunFor(0.1f);
    // The new group comes last although it holds S01, since the master is listed first.
    EXPECT_EQ(Arrangement(), (std::vector<Ids>{{"S08", "S12"}, {"S01"}}));
}

TEST_F(SystemGroupsTest, TheUltrasoundModuleHasNone) {
    // The module has to be closed and the lobby reached before another one can be opened from
    // there.
    LeaveModule();
    WaitForLobby();
    LobbyManager::Instance()->OpenUltrasound();
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == Brantor::AppModule::Ultrasound; }));
    RunFor(1);
    // Neither the manager nor a single handle may exist, so code shared with this module must not
    // count on them.
    EXPECT_FALSE(SystemIndependentMovementManager::s_Instance());
    EXPECT_FALSE(Scene().FindComponent<SystemHandle>());
}
