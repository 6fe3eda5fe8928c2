/*
 * Checks that a member of a shared room ends up seeing the same whether the others' actions arrive
 * in good time or all at once. Actions are built as Received records of key and values and handed
 * to the FakeRoom, as if they came over the network. StateAfter() resets the scene, plays a list
 * with a chosen pause and returns State(), a list of vectors that ExpectSame() compares within a
 * tolerance. Other tests let this program be the host, record what it sends and play that back.
 * Begin() has to come first, as it sets the room that the rest uses.
 */
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/util/Consts.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/pointer/IFocusable.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/DissolveController.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/Spawner.h"

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;
using Brantor::Tools::GenericToolsManager;

namespace {

constexpr const char *Femur = "N01710190", *Humerus = "N01620030", *Artery = "N04720010";

struct Received {
    int key;
    NetValues values;
};

// The types come from the action alone: type_identity_t keeps the values out of the deduction.
// That is what lets callers write {} for a default value, or {0, 0, velocity} for a vector.
template <class... Values>
Received Hear(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
    return {action.Key(), action.Named(values...)};
}

Received Turn(const Vector3& degrees) { return Hear(RoomActions::BodyRotation, FromEuler(degrees), {}); }
Received Move(const Vector3& place) { return Hear(RoomActions::BodyPosition, place, {}, {}); }
Received View(ViewObjectFace side) { return Hear(RoomActions::ViewFace, int(side), {}); }
Received FlyTo(const char* part) { return Hear(RoomActions::FocusItem, part, true); }
Received ZoomBy(float velocity, float way) { return Hear(RoomActions::Zoom, {0, 0, velocity}, way, {}); }
Received Grow(const char* part) {
    return Hear(RoomActions::SpawnMark, Vector3(0), part, true, int(ToolsIds::Growth), "0.maria.a", 0,
                Vector3(0.01f), Vector3(0), 0.002f, Vector3(1));
}

struct Case {
    const char* name;
    std::vector<Received> actions;
};

/// A member who hears late what the others do, and then much at once.
class LateActionsTest : public BodyInterfaceTest {
protected:
    // Goes through the lobby into the anatomy and gives it 3 s to settle before the room is
    // entered, so the first state is read from a model at rest.
    void Begin(ProductType product) {
        OpenLobby({.product = product, .service = "none"});
        EnterAnatomy();
        RunFor(3);
        room = &FakeRoom::Enter();
    }
    /// Where everything stands, as seen from what it belongs to.
    static std::vector<Vector3> State() {
        const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
        // Rotations are kept as turned axes, since a quaternion and its negative are the same turn
        // but would differ as numbers. Two axes are enough to fix the model's rotation.
        std::vector<Vector3> state = {model.Position(), model.Rotation() * Vector3(1, 0, 0),
                                      model.Rotation() * Vector3(0, 1, 0), model.LocalScale()};
        if (const Handle<SceneObject> femur = AnatomyDataManager::Instance()->SpawnedObject(Femur))
            state.insert(state.end(), {femur->Transform().LocalPosition(),
                                       femur->Transform().LocalRotation() * Vector3(1, 0, 0)});
        if (const Handle<CameraController> camera = CameraController::s_Instance())
            state.push_back(camera->Transform().Position());
        const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
        const DissolveSceneState cut = tools->Find<DissolveController>()->GetStateForScene();
        // _EndPos holds angles here, not a place, so it is made into a rotation and the direction
        // of its y axis is kept.
        state.insert(state.end(), {cut._StartPos, FromEuler(cut._EndPos) * Vector3(0, 1, 0)});
        const std::vector<std::string> parts = AnatomyDataManager::Instance()->ShownParts();
        // The number of active parts fills all three coordinates, so that it can go through the
        // same comparison as the places.
        state.push_back(Vector3(std::ranges::count_if(parts, [](const std::string& id) {
            return AnatomyDataManager::Instance()->ShownObject(id)->IsActive();
        })));
        for (const ToolArtifactGroup& group : tools->Find<Tools::Spawner>()->GetToolArtifactsGroups()) {
            // Marks and points of lines add as many entries as there are, so a missing one changes
            // the length of the list, which ExpectSame() looks at first.
            for (const ToolArtifact& mark : group.Group)
                state.push_back(mark._LocalPosition);
        }
        for (const ToolArtifact& mark : tools->Find<Tools::Spawner>()->GetToolArtifacts())
            state.push_back(mark._LocalPosition);
        for (const Tools::LineData& line : tools->Find<Tools::PaintTool>()->GetLines())
            state.insert(state.end(), line._LinePoints.begin(), line._LinePoints.end());
        return state;
    }
    // The reset and the 4 s after it give each run the same start, whatever the run before left
    // behind. A pause of 1 lets an action finish before the next; with 0 the next comes while it
    // is still under way. The last 4 s let everything come to rest before the state is read.
    std::vector<Vector3> StateAfter(const std::vector<Received>& actions, float pause) {
        room->OnReceived(RoomActions::Reset.Key(), RoomActions::Reset.Named(true));
        RunFor(4);
        for (const auto& [key, values] : actions) {
            room->OnReceived(key, values);
            RunFor(pause);
        }
        RunFor(4);
        return State();
    }
    static void ExpectSame(const std::vector<Vector3>& seen, const std::vector<Vector3>& expected,
                           const char* name) {
        // Ends this comparison if the lengths differ, as the loop below would otherwise read past
        // the shorter list.
        ASSERT_EQ(seen.size(), expected.size()) << name;
        for (std::size_t i = 0; i < seen.size(); ++i)
            EXPECT_LT(glm::distance(seen[i], expected[i]), 0.002f * std::max(1.0f, glm::length(expected[i])))
                << name << ", " << i;
    }
    // Plays each case slowly and then without pauses, and expects the same end.
    void ExpectSameAtOnce(const std::vector<Case>& cases) {
        const std::vector<Vector3> start = StateAfter({}, 0);
        for (const auto& [name, actions] : cases) {
            const std::vector<Vector3> inTime = StateAfter(actions, 1);
            // A case that changes nothing would pass the comparison below without showing
            // anything, so it has to differ from the bare reset.
            EXPECT_NE(inTime, start) << name;
            ExpectSame(StateAfter(actions, 0), inTime, name);
        }
    }

    FakeRoom* room = nullptr;
};

} // namespace

// Most cases put an action that depends on where the model stands behind one that moves it. Played
// without pauses, the later one has to count from where the earlier will end, not from where the
// model happens to be on its way.
TEST_F(LateActionsTest, EndAsIfTheyHadComeInTime) {
    using namespace RoomActions;
    Begin(ProductType::windows);
    // The last two cases go into another state and come back, so the view remembered on the way in
    // must be the finished one. The line and its point share "3.maria.a", which ties them
    // together.
    ExpectSameAtOnce({
        {"a mark after a view", {View(ViewObjectFace::Left), Grow(Femur)}},
        {"a mark after a reset", {Move({0.3f, 0, 0}), Turn({0, 90, 0}), Hear(ResetPartTool), Grow(Femur)}},
        {"a mark on a part that moves away",
         {Hear(ExplodeLevel, 3.0f), Hear(Explode, true, {}, {}, {}, {}), Grow(Femur)}},
        {"a cut",
         {Turn({0, 90, 0}), Move({0.2f, 0.1f, 0}), Hear(DissolveCut, {0, 1, 0}, {0, 0.3f, 0}, {}, {})}},
        {"a line",
         {FlyTo(Femur), Hear(PaintLine, {1, 0, 0}, 0.1f, "3.maria.a"),
          Hear(PaintPoint, {10, 20, 900}, "3.maria.a", 0)}},
        {"a flight to a part", {Turn({0, 90, 0}), Move({0.2f, 0.1f, 0}), FlyTo(Femur)}},
        {"a view after a reset", {Turn({0, 45, 0}), Hear(ResetPartTool), View(ViewObjectFace::Back)}},
        {"a turn after a reset",
         {Move({0.2f, 0.1f, 0}), Hear(ResetPartTool), Turn({0, 45, 0}), Move({0.1f, 0, 0})}},
        {"a flight after a reset", {Turn({0, 45, 0}), Hear(ResetPartTool), FlyTo(Femur)}},
        {"zooming before and after a flight",
         {ZoomBy(-1, 0), FlyTo(Femur), ZoomBy(1, -0.1835f), ZoomBy(-2, 0)}},
        {"what was seen before one part alone",
         {Hear(Select, Femur, {}), Turn({0, 90, 0}), ZoomBy(-1, 0), Hear(Isolate, true, Femur),
          FlyTo(Humerus), Hear(Isolate, false, Femur)}},
        {"what was seen before another mode",
         {Turn({0, 90, 0}), FlyTo(Femur), Hear(Mode.WithSubKey(51), "Actions", true), Turn({0, 10, 0}),
          Hear(Mode.WithSubKey(11), "Systems", true)}},
    });
}

// Actions about the body arrive when the member has already gone to another mode, and must show on
// the body once he is back. Both orders are played with full pauses, so it is the order that is
// tested here and not the speed.
TEST_F(LateActionsTest, ChangeTheModelThatTheyAreAbout) {
    using namespace RoomActions;
    Begin(ProductType::windows);
    const Received actions = Hear(Mode.WithSubKey(51), "Actions", true),
                   systems = Hear(Mode.WithSubKey(11), "Systems", true);
    // Sent along with an action to say which model it is about. Turn(), Move() and the other short
    // forms above leave that value at its default.
    const int body = int(ModelModes::Model);
    const Received place = Hear(BodyPosition, {0.2f, 0.1f, 0}, body, {}),
                   turn = Hear(BodyRotation, FromEuler({0, 30, 0}), body),
                   side = Hear(ViewFace, int(ViewObjectFace::Left), body), middle = Hear(ViewFace, 6, body),
                   nearer = Hear(RoomActions::Zoom, {0, 0, -1}, 0.0f, body),
                   again = Hear(RoomActions::Zoom, {0, 0, -2}, -0.1835f, body);
    const auto system = [](bool isOn) { return Hear(System.WithSubKey(4), "S04", isOn, {}); };
    const auto subsystem = [](bool isOn) { return Hear(TopographicSubsystem, "S0406", "6", isOn); };
    // What is in "before" is heard first in both runs; "about" comes before the change of mode in
    // one and after it in the other.
    const struct {
        const char* name;
        std::vector<Received> before, about;
    } cases[] = {
        {"joined by a system around what is seen", {FlyTo(Femur)}, {system(true)}},
        {"with more muscles",
         {Hear(System.WithSubKey(3), "S03", true, {})},
         {Hear(MuscleLevel, "+", 1), Hear(MuscleLevel, "+", 2)}},
        {"with less muscles",
         {Hear(System.WithSubKey(3), "S03", true, {}), Hear(MuscleLevel, "+", 2)},
         {Hear(MuscleLevel, "-", 1)}},
        {"joined by a part of a system", {FlyTo(Femur)}, {subsystem(true)}},
        {"left by the system of what is seen", {system(true), FlyTo(Artery)}, {system(false)}},
        {"turned", {}, {place, turn}},
        {"turned to a side", {turn}, {side}},
        {"turned to a side around a part", {FlyTo(Femur)}, {side}},
        {"brought nearer", {}, {nearer, again}},
        {"brought nearer to a part", {FlyTo(Femur), nearer}, {again}},
        {"brought to the middle", {place, nearer}, {middle}},
        {"a part brought to the middle", {FlyTo(Femur), place, nearer}, {middle}},
    };
    // Brings the model back to the start while this program is still a plain member.
    StateAfter({}, 0);
    // As host the program sends what it does. The list is emptied after that, so it holds nothing
    // but what the focus below causes.
    room->master = NetworkManager::State().isTrueMaster = true;
    room->sent.clear();
    GetFrom<IFocusable>(AnatomyDataManager::Instance()->SpawnedObject(Femur))->ToggleFocus(true);
    // Wraps the host's own messages between the two changes of mode, so that they are heard while
    // "Actions" is on.
    std::vector<Received> flight{actions};
    for (const auto& [key, values] : room->sent)
        flight.push_back({key, values});
    // A plain member again before the messages are played back to him.
    room->master = NetworkManager::State().isTrueMaster = false;
    flight.push_back(systems);
    ExpectSame(StateAfter(flight, 1), StateAfter({FlyTo(Femur), actions, systems}, 1), "flown to");

    // For "turned" the order in time is place, turn, actions, systems, and the late one is
    // actions, place, turn, systems.
    for (const auto& [name, before, about] : cases) {
        std::vector<Received> inTime = before, late = before;
        inTime.insert(inTime.end(), about.begin(), about.end());
        inTime.insert(inTime.end(), {actions, systems});
        late.push_back(actions);
        late.insert(late.end(), about.begin(), about.end());
        late.push_back(systems);
        ExpectSame(StateAfter(late, 1), StateAfter(inTime, 1), name);
    }
}

// A turn recorded in one region is played back in another and then in its own. The region must
// turn around its own middle, without being carried to the place that the recorded one had.
TEST_F(LateActionsTest, TurnAnotherViewWhereItStands) {
    using namespace RoomActions;
    Begin(ProductType::windows);
    room->master = NetworkManager::State().isTrueMaster = true;
    const auto show = [&](const char* view) {
        RegionalManager::Instance()->RegionalsListener(view, false);
        RunFor(3);
    };
    show("03ArmRight");
    room->sent.clear();
    Drag({{640, 360}, {700, 360}, {760, 360}, {800, 360}}, 0.1f);
    RunFor(2);
    // Takes the messages out of the room's list, so that what show() causes below can't mix with
    // them.
    const auto turn = std::exchange(room->sent, {});
    const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    for (const char* view : {"04ArmRight", "03ArmRight"}) {
        show(view);
        // The middle is in the model's own space and differs with the region, so it is read anew
        // for each view and turned into a place in the world before the messages come.
        const Vector3 middle = ModelView::Instance()->Thing()->middle, place = model.PointToWorld(middle);
        const Quaternion before = model.Rotation();
        for (const auto& [key, values] : turn) {
            // Just the turn and the place are played back; whatever else was sent during the drag
            // stays out.
            if (key == BodyRotation.Key() || key == BodyPosition.Key())
                room->OnReceived(key, values);
        }
        RunFor(2);
        // The dot of two rotations is the cosine of half the angle between them, so below 0.99
        // means a turn of more than about 16 degrees. The sign is dropped because opposite
        // quaternions are the same turn.
        EXPECT_LT(std::abs(glm::dot(model.Rotation(), before)), 0.99f) << view;
        EXPECT_LT(glm::distance(model.PointToWorld(middle), place), 0.01f) << view;
    }
}

TEST_F(LateActionsTest, MayComeWhileAViewIsTurnedWhosePartsAreOnTheirWay) {
    Begin(ProductType::windows);
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    for (const char* view : {"01FootAbove", "04ArmRight", "01HandPalm"}) {
        regional->RegionalsListener(view, false);
        // The case is worth something only while parts are still coming, so no time may pass
        // between the request and the turn.
        ASSERT_TRUE(regional->IsSpawning());
        const Quaternion turned = FromEuler({20, 40, 0}) * model->Transform().Rotation();
        // Turns around the point that is right at this moment, although the parts still to come
        // may shift the region's middle.
        model->SmoothTurnAround(model->positionToRotateAround(), turned, 0.1f);
        RunFor(3);
        const Vector3 middle = model->Transform().PointToWorld(ModelView::Instance()->Thing()->middle);
        const Vector3 camera = CameraController::s_Instance()->GetCurrentCameraPosition();
        // Leaves out z: the finished region has to be centred in front of the camera, at whatever
        // distance.
        EXPECT_LT(glm::distance(Vector2(middle), Vector2(camera)), 0.05f) << view;
    }
}

TEST_F(LateActionsTest, EndTheSameInAHeadset) {
    using namespace RoomActions;
    Begin(ProductType::vr_windows);
    // The part is turned by 30 degrees in all cases, and isHeld tells whether it is still in the
    // hand: the second case moves it while held and then lets it go.
    const auto pull = [](const Vector3& place, bool isHeld) {
        return Hear(DragPart, Femur, place, FromEuler({0, 0, 30}), isHeld, {}, {});
    };
    ExpectSameAtOnce({
        {"a part pulled out of a turned model", {Turn({0, 90, 0}), pull({0.5f, 1, 0.2f}, false)}},
        {"a part that turns with the model",
         {pull({0.5f, 1, 0}, true), pull({0.5f, 1, 0.2f}, false), Turn({0, 90, 0}), Move({0, 1.2f, 0})}},
        {"a part that has gone home", {pull({0.5f, 1, 0.2f}, false), Hear(ResetPartTool), Turn({0, 90, 0})}},
        {"a plane", {Turn({0, 90, 0}), Hear(DissolvePlane, true, {0, 1, 0}, FromEuler({0, 0, 30}), {}, {})}},
    });
}

// Here the host acts before his own model has come to rest. Others hear his messages without
// pauses and must end with what he sees himself.
TEST_F(LateActionsTest, EndAsWithAHostWhoDoesNotWaitForHisModel) {
    Begin(ProductType::windows);
    room->master = NetworkManager::State().isTrueMaster = true;
    const Handle<ViewportManager> views = ViewportManager::Instance();
    views->ChangeObjectView(ViewObjectFace::Back);
    RunFor(1);
    // Read when the view from behind has had a second to finish. The first case presses this point
    // just 0.1 s after asking for that view.
    const Vector2 thigh = *PartOnScreen(Femur);
    const struct {
        const char* what;
        std::function<void()> act;
    } cases[] = {
        {"marks it",
         [&] {
             const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
             tools->OpenTool(ToolsIds::Growth);
             views->ChangeObjectView(ViewObjectFace::Back);
             RunFor(0.1f);
             tools->Press(ModelPointer(thigh));
             tools->CloseTool(ToolsIds::Growth);
         }},
        {"turns it",
         [&] {
             // The view, the reset and the drag follow so closely that each begins while the one
             // before may still be moving the model.
             views->ChangeObjectView(ViewObjectFace::Back);
             ModelView::Instance()->ResetModelHolder();
             RunFor(0.1f);
             Drag({{640, 360}, {700, 360}, {760, 360}, {800, 360}}, 0.1f);
         }},
        {"turns a region to which a system comes",
         [&] {
             // The region, the view from below and the new system come 0.2 s apart or less, so the
             // region's parts and its turn overlap.
             RegionalManager::Instance()->RegionalsListener("01Neck", false);
             RunFor(0.2f);
             views->ChangeObjectView(ViewObjectFace::Bottom);
             RunFor(0.2f);
             SystemsManager::Instance()->SystemsListener("S13", true);
         }},
    };
    for (const auto& [what, act] : cases) {
        // Has to come before the list is emptied, or messages caused by the reset could be taken
        // for the host's actions.
        const std::vector<Vector3> start = StateAfter({}, 0);
        room->sent.clear();
        act();
        RunFor(4);
        // Read before the playback, whose reset wipes out what the host has done.
        const std::vector<Vector3> byHost = State();
        EXPECT_NE(byHost, start) << what;
        std::vector<Received> heard;
        for (const auto& [key, values] : std::exchange(room->sent, {}))
            heard.push_back({key, values});
        ExpectSame(StateAfter(heard, 0), byHost, what);
    }
}
