/*
 * Checks that what one member of a room does reaches the others once and in order, and that what
 * comes from them is shown here without being sent back. A fake room stands in for the network:
 * tests feed it actions by key and named values, and read what this side has sent as short texts.
 * Sent() empties that record, so a test that cares about one step calls it beforehand to drop what
 * came earlier. The parameterised fixtures repeat the long sequences for several devices and for a
 * member without the rights of a host.
 */
#include "multiuser/bus/RoomActions.h"
#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/views/SystemsUIManager.h"
#include "core/AppModule.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/diagram/DiagramManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "interaction/selection/ISelectable.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <sstream>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

// Tries bool, then integer, then string. Other types, such as vectors, rotations and floats,
// become "…", so the expected texts show that they were sent but not their value.
std::string Shown(const NetValue& value) {
    if (const bool* flag = value.As<bool>())
        return *flag ? "on" : "off";
    if (const std::int32_t* number = value.As<std::int32_t>())
        return std::to_string(*number);
    const std::string* text = value.As<std::string>();
    return text ? *text : "…";
}

/// The anatomy module with the skeleton and all modes in its menu, as the host of a room.
class RoomActionsTest : public BodyInterfaceTest {
protected:
    explicit RoomActionsTest(StartOptions options = {.drawing = false})
        : BodyInterfaceTest(std::move(options)) {}
    void SetUp() override { OpenBody({.service = "none"}); }
    void OpenBody(AppOptions options) {
        OpenLobby(std::move(options));
        // The menu data is changed between lobby and body, so that the module finds its functions
        // active when it is entered.
        UIInitializationSettings data = UIData();
        for (FunctionData& function : data._ButtonFunctionsPC)
            function._FunctionStatus = ItemStatus::Active;
        SetUIData(std::move(data));
        EnterAnatomy();
        RunFor(3);
        // The room is entered after the body has had three seconds to come up, so the tests begin
        // with the starting state in place.
        room = &FakeRoom::EnterAsMaster();
    }

    // type_identity_t keeps the values out of template deduction: the action alone fixes the
    // types. A literal such as "Systems" or an empty {} is then converted to what the action
    // expects.
    template <class... Values>
    void Hear(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        room->OnReceived(action.Key(), action.Named(values...), "maria");
        RunFor(1);
    }
    static bool IsShown(const std::string& system) {
        return AnatomyDataManager::Instance()->_SpawnedSystems.contains(system);
    }
    Toggle& Mode(const char* name) { return **ModelUIManager::s_Instance()->_LeftPanelToggles.Find(name); }
    Toggle& System(const char* id) {
        return *(*SystemsUIManager::Instance()->_SystemToggles().Find(id))->_Toggle;
    }
    // Looks the window up at each call instead of keeping a reference to it.
    PartToolsPanel& Window() { return *PartToolsUIManager::s_Instance()->PartToolsPanel(); }
    /// The one with this text.
    static Toggle& ToggleIn(SceneObject& window, const std::string& text) {
        // Toggles in closed windows and folded sections are searched too, since a test may need
        // one before it is visible. If no label has the text, the exception names it.
        for (const Handle<Toggle>& toggle : window.FindAllInChildren<Toggle>(Inactive::Include)) {
            const Handle<Label> label = toggle->Object().FindInChildren<Label>(Inactive::Include);
            if (label && label->Text() == text)
                return *toggle;
        }
        throw std::runtime_error("No toggle " + text);
    }
    Toggle& Tool(const std::string& text) { return ToggleIn(Window().Transform().Object(), text); }
    // Takes whichever part comes first in the container, so tests must not depend on a particular
    // one. It returns an empty string if no id begins that way.
    static std::string FirstOf(const std::string& beginning) {
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            if (id.starts_with(beginning))
                return id;
        }
        return "";
    }
    static std::string Selected() { return PartToolsManager::s_SelectionController()->_SelectedPartId(); }
    static Handle<SceneObject> Part(const std::string& id) {
        return AnatomyDataManager::Instance()->SpawnedObject(id);
    }
    // Goes through the part's own ISelectable and lets one frame pass before the callers look at
    // what was sent. The part must be spawned.
    void Select(const std::string& id) {
        Part(id)->Get<ISelectable>()->OnSelect();
        Frame();
    }

    // Lets no frame pass, so that a test can have several actions arrive at once. Hear() does the
    // same for a typed action and then waits a second.
    void Receive(int key, NetValues values) { room->OnReceived(key, values); }
    /// What the others have got since the last time: the key and the values by their names.
    Texts Sent() {
        Texts actions;
        // Taking the record away is what makes the next call start with an empty one.
        for (const auto& [key, values] : std::exchange(room->sent, {})) {
            if (key == RoomActions::WorkspaceMissed.Key())
                continue; // nobody has told it here
            std::ostringstream action;
            action << key;
            // The values follow the iteration of the named values, which the expected texts show
            // sorted by name: Parts comes before Status, hence "4300 N01710190 on".
            for (const auto& [name, value] : values) {
                if (name != "Order")
                    action << ' ' << Shown(value);
            }
            // Order is left out of the text because it would differ with each run of steps, but it
            // must grow strictly. The last one is kept in the fixture, so the rule also holds from
            // one call to the next.
            const int order = *values.at("Order").As<std::int32_t>();
            EXPECT_GT(order, std::exchange(lastOrder, order));
            actions.push_back(action.str());
        }
        return actions;
    }

    static constexpr const char *Femur = "N01710190", *LeftFemur = "N01720190";
    FakeRoom* room = nullptr;
    int lastOrder = 0;
};

// A Host may change what the room shows, a Watcher just follows.
enum class Role { Host, Watcher };

// A device to run the tests on. Density and role have defaults, so most rows give the name, the
// product and the size.
struct DeviceCase {
    const char* name;
    ProductType product;
    Vector2 size;
    float dotsPerInch = 96;
    Role role = Role::Host;
};
// GoogleTest finds this by its name and uses it to print the parameter in place of the raw bytes.
void PrintTo(const DeviceCase& device, std::ostream* out) { *out << device.name; }

class RoomActionsOnDevice : public RoomActionsTest, public testing::WithParamInterface<DeviceCase> {
protected:
    RoomActionsOnDevice()
        : RoomActionsTest(
              {.size = GetParam().size, .dotsPerInch = GetParam().dotsPerInch, .drawing = false}) {}
    void SetUp() override {
        OpenBody({.product = GetParam().product, .service = "none"});
        // OpenBody has entered the room as its host. A watcher then joins a room described by
        // somebody else, and the fake room has to answer before the test goes on.
        if (GetParam().role == Role::Watcher) {
            NetworkManager::Instance()->JoinRoom(FakeRoom::Described("Hand"), "");
            room->Answer();
        }
    }
};

/// In a class.
class FollowingTheRoom : public RoomActionsOnDevice {
protected:
    static AnatomyDataManager& Body() { return *AnatomyDataManager::Instance(); }
    static PartReading& Reading() { return *PartToolsManager::s_Reading(); }
    // Takes a pointer to a member, so that a step can name its window and the window is looked up
    // when the step is checked.
    static Handle<PanelBase> WindowOf(Handle<PanelBase> CanvasUIReferencesHolder::* window) {
        return (*CanvasUIReferencesHolder::s_Instance()).*window;
    }
    /// A function of the menu that decides what the model shows, with its toggle and its window, unless the
    /// room has taken that away.
    bool IsOn(const char* function, Handle<PanelBase> CanvasUIReferencesHolder::* window) {
        // The inequality is an exclusive or: without ActiveException the window must be open, with
        // it the window must be closed.
        return AnatomyModule::Instance()->Function() == function && Mode(function).IsOn() &&
               WindowOf(window)->IsPanelActive() != WindowOf(window)->ActiveException;
    }
    static bool IsHidden(const std::string& id) { return !Part(id)->IsActive(); }
    static bool IsFaded(const std::string& id) { return Body().GetPartState(id)->_Fade(); }
    static bool IsNodeUnfolded(const char* name) {
        // An unknown node counts as folded.
        const Diagram::Data* node = DiagramManager::s_Instance()->Find(name);
        return node && node->expend;
    }

    // One action from the room: its key and values as they arrive, the sign that it has taken
    // effect, and a name for the failure message.
    struct Step {
        const char* what;
        int key;
        NetValues values;
        std::function<bool()> isSeen;
    };
    // Receives the steps one after the other on the same model, so a step may rely on the ones
    // before it and reordering them can break it. After each step the effect must show, nothing
    // may have been sent back, and the loading screen must be gone. Key 10000 is excepted from the
    // last rule because that action switches the loading screen itself.
    void Follow(const std::vector<Step>& steps) {
        for (const auto& [what, key, values, isSeen] : steps) {
            Receive(key, values);
            RunFor(1);
            EXPECT_TRUE(WaitUntil(isSeen)) << what;
            EXPECT_EQ(Sent(), Texts()) << what;
            // After an action from others, the check for the user's own changes has to be back at
            // its normal answer: true for the host, false for a watcher.
            EXPECT_EQ(NetworkManager::Instance()->CheckNet(), GetParam().role == Role::Host)
                << "the user's next change after " << what;
            EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive() && key != 10000) << what;
        }
    }
};

} // namespace

TEST_P(RoomActionsOnDevice, TheUsersNextChangeIsSharedAfterThoseOfOthers) {
    // Counts the windows below the canvas, so that one created by mistake is noticed whatever it
    // is.
    const auto windows = [] { return CanvasUIReferencesHolder::s_Instance()->Transform().Children().size(); };
    const std::size_t count = windows();
    // Closing a photograph that isn't open, with an index at the start, below it and far beyond
    // the end, must not create a window.
    for (const int index : {0, -1, 99})
        Receive(8300, {{"Status", false}, {"CadaverIndex", index}, {"CadaverImageID", ""}});
    Receive(304, {{"System", "S04"}, {"Value", true}});
    Receive(1200, {{"MuscleLevel", "+"}, {"Level", 1}});
    Receive(500, {{"Position", Vector3(0.1f, 0, 0)}});
    RunFor(2);
    EXPECT_EQ(windows(), count);
    EXPECT_TRUE(IsShown("S04"));
    EXPECT_EQ(Sent(), Texts());
    CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->SetPanelActive(true, true); // closed in headsets
    RunFor(0.5f);
    // S04 is on because of the room, so the user's press switches it off. This one change has to
    // be sent, although the actions received just before were not.
    System("S04").OnSubmit();
    EXPECT_EQ(Sent(), Texts{"304 S04 off"});
}

using Windows = CanvasUIReferencesHolder;

TEST_P(FollowingTheRoom, TheWholeBody) {
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    // Takes an existing view from the data, so the test needs no fixed name.
    const std::string view = regional->_regionalXmlFiles.front().name;
    const Handle<Topographic> topographic = Topographic::Instance();
    // The systems are tried first, then the search, which spawns parts that the missing skeleton
    // has taken away. Regional views and regions follow, and the reset at the end has to undo what
    // they have left.
    Follow({
        {"a system", 304, {{"System", "S04"}, {"Value", true}}, [&] { return System("S04").IsOn(); }},
        {"without it", 304, {{"System", "S04"}, {"Value", false}}, [&] { return !IsShown("S04"); }},
        {"muscles", 1200, {{"MuscleLevel", "+"}, {"Level", 1}}, [&] { return systems->MuscleLevel() == 1; }},
        {"outline", 7100, {{"Status", true}}, [&] { return systems->_SkinOutlineIsOn(); }},
        {"a woman", 700, {{"GenderState", false}}, [&] { return systems->SystemGender() == Gender::FEMALE; }},
        {"a man", 700, {{"GenderState", true}}, [&] { return systems->SystemGender() == Gender::MALE; }},
        {"no skeleton", 301, {{"System", "S01"}, {"Value", false}}, [&] { return !IsShown("S01"); }},
        {"what the host has found",
         1300,
         {{"SearchPartID", "01710190"}, {"IsPart", true}},
         [&] { return Part(Femur) && Selected() == Femur; }},
        {"a group that he has found",
         1300,
         {{"SearchPartID", "01720000"}, {"IsPart", false}},
         [&] { return Part(LeftFemur) && Body()._SpawnedParts.Size() > 20; }},
        {"regional views",
         31,
         {{"Mode", "Regional"}, {"Value", true}},
         [&] { // whoever may act himself keeps his own window
             // Key 31 leads a watcher to the regional window, while the host stays with the
             // systems window that he had.
             return GetParam().role == Role::Host ? IsOn("Systems", &Windows::_SystemsPanel)
                                                  : IsOn("Regional", &Windows::_RegionalPanel);
         }},
        {"a view",
         100,
         {{"XmlName", view}, {"CategoryID", "S01"}, {"Merged", false}},
         [&] { return regional->_CurrentTextAssetName == view; }},
        {"merging", 800, {{"RegionalMerge", true}}, [&] { return regional->IsMergeOn(); }},
        {"regions",
         21,
         {{"Mode", "Topographic"}, {"Value", true}},
         [&] { return IsOn("Topographic", &Windows::_TopographicPanel); }},
        {"a subsystem",
         1500,
         {{"id", "S1104"}, {"panelid", "4"}, {"Status", true}},
         [&] { return Body()._SpawnedSubSystems.contains("S1104"); }},
        {"lines", 1700, {{"Status", true}}, [&] { return topographic->_LinesIsOn(); }},
        {"as it was", 1600, {}, [&] { return !Body()._SpawnedSubSystems.contains("S1104"); }},
        {"a reset",
         1100,
         {{"Reset", true}},
         [&] {
             // One reset has to bring back three things: the systems window, the skeleton and
             // merging switched off.
             return IsOn("Systems", &Windows::_SystemsPanel) && IsShown("S01") && !regional->IsMergeOn();
         }},
    });
}

TEST_P(FollowingTheRoom, TheModelInTheirHands) {
    const Handle<Engine::Transform> model = AnatomyModule::Instance()->_ModelHolder->Transform();
    // A smaller z is nearer to the model: the zoom by -5 has to bring it below the value at the
    // start.
    const auto cameraZ = [] { return CameraController::s_Instance()->GetCurrentCameraPosition().z; };
    const float home = cameraZ();
    const Vector3 place(0.1f, 0.2f, 0);
    // The model is moved, turned, zoomed and focused before 7500 puts it back, so that step has
    // something to undo in both the position and the selection. The loading screen comes last: its
    // end leaves a message with an Ok button.
    Follow({
        {"moved", 500, {{"Position", place}}, [&] { return AlmostEqual(model->Position(), place); }},
        {"turned",
         600,
         {{"Rotation", FromEuler({0, 90, 0})}},
         [&] { return AlmostEqual(model->LocalEuler(), Vector3(0, 90, 0)); }},
        {"zoomed", 1000, {{"ZoomVelocity", Vector3(0, 0, -5)}}, [&] { return cameraZ() < home; }},
        {"selected", 900, {{"SelectItem", Femur}}, [&] { return Selected() == Femur; }},
        {"focused", 7000, {{"PartID", Femur}, {"Status", true}}, [&] { return cameraZ() < 3; }},
        {"put back",
         7500,
         {},
         [&] { return AlmostEqual(model->Position(), Vector3(0)) && Selected().empty(); }},
        {"waiting",
         10000,
         {{"LoadScreenEnabled", true}, {"Message", "Wait For Tutor..."}},
         [] { return LoadingUIManager::Instance()->Object().IsActive(); }},
        {"ready",
         10000,
         {{"LoadScreenEnabled", false}, {"Message", "Here it is"}},
         [&] { return !LoadingUIManager::Instance()->Object().IsActive() && ButtonWith("Ok"); }},
    });
}

TEST_P(FollowingTheRoom, TheSelectedParts) {
    const PartToolsManager& tools = *PartToolsManager::s_Instance();
    const SelectedList& list = PartToolsManager::s_SelectionController()->list;
    // The list maps an id to whether the part is pointed out. Membership is tested first, because
    // the lookup is dereferenced after it.
    const auto isPointedOut = [&] { return list.Parts().contains(Femur) && *list.Parts().Find(Femur); };
    const Handle<PanelBase> window = WindowOf(&Windows::_PartToolsPanel);
    const Handle<PanelBase> picture = WindowOf(&Windows::_CadaverFullScreenPanel);
    const auto& maps = FeatureMappingManager::Instance()->featureMapObjects();
    const Handle<FeatureMapSelection> region = FeatureMapSelection::Instance();
    // Each tool is switched on and off again, so that the next one starts from a plain selected
    // part. The tools act on the parts named in the action and need the selection of the first
    // step for their toggles to be shown. Later steps go through notes, photographs and landmarks
    // and end with a multi-selection. Action 6300 arrives twice for the same part: the first
    // points it out, the second takes that back.
    Follow({
        {"selected",
         900,
         {{"SelectItem", Femur}},
         [&] { return Selected() == Femur && window->IsPanelActive(); }},
        {"hidden",
         4300,
         {{"Status", true}, {"Parts", Femur}},
         [&] { return IsHidden(Femur) && Tool("Hide").IsOn(); }},
        {"shown",
         4300,
         {{"Status", false}, {"Parts", Femur}},
         [&] { return !IsHidden(Femur) && !Tool("Hide").IsOn(); }},
        {"faded",
         4500,
         {{"Status", true}, {"Parts", Femur}},
         [&] { return IsFaded(Femur) && Tool("Fade").IsOn(); }},
        {"solid", 4500, {{"Status", false}, {"Parts", Femur}}, [&] { return !tools.AreSelectedFaded(); }},
        {"others faded",
         4600,
         {{"Status", true}, {"Parts", Femur}},
         [&] { return IsFaded(LeftFemur) && !IsFaded(Femur) && Tool("Fade others").IsOn(); }},
        {"others solid", 4600, {{"Status", false}, {"Parts", Femur}}, [&] { return !IsFaded(LeftFemur); }},
        {"isolated",
         4400,
         {{"Status", true}, {"Parts", Femur}},
         [&] { return IsHidden(LeftFemur) && Tool("Isolate").IsOn(); }},
        {"no longer",
         4400,
         {{"Status", false}, {"Parts", Femur}},
         [&] { return !IsHidden(LeftFemur) && !Tool("Isolate").IsOn(); }},
        {"notes", 8000, {{"Status", true}}, [&] { return Window()._ClinicalScrollView->IsActive(); }},
        {"a note",
         8100,
         {{"ClinicalIndex", 2}},
         [&] {
             // ClinicalIndex counts from one: 2 unfolds Notes()[1], and the row that has to appear
             // for it is the one at index 4 of the holder.
             const auto& rows = Window()._ClinicalButtonHolder->Children(); // below the heading
             return Reading().clinical.Notes()[1].isUnfolded && rows[4]->Object().IsActive();
         }},
        {"photographs", 8200, {{"Status", true}}, [&] { return Window()._CadaverScrollView->IsActive(); }},
        {"a photograph",
         8300,
         {{"Status", true}, {"CadaverImageID", "C01KneeRight"}},
         [&] { return picture->IsPanelActive(); }},
        {"closed",
         8300,
         {{"Status", false}, {"CadaverImageID", ""}},
         [&] { return !picture->IsPanelActive() && !Tool("Cadaver").IsOn() && !Reading().Open(); }},
        {"landmarks",
         4700,
         {{"Status", true}, {"featuremode", "Landmarks"}, {"Parts", Femur}},
         [&] { return maps.contains(Femur) && Window()._BonemapScrollview->IsActive(); }},
        {"a region",
         5000,
         {{"MapID", "N01L0102R"}},
         [&] { return region->_SelectedSubfeatureId() == "N01L0102R"; }},
        {"without them",
         4700,
         {{"Status", false}, {"featuremode", "Landmarks"}, {"Parts", Femur}},
         [&] { return maps.IsEmpty(); }},
        {"let go", 6400, {{"DeSelectPartID", Femur}}, [&] { return Selected().empty(); }},
        {"several", 1400, {{"Status", true}}, [] { return SelectionController::s_MultiSelectionEnabled(); }},
        {"one of them", 6200, {{"PartId", Femur}}, [&] { return list.Parts().contains(Femur); }},
        {"selected too", 900, {{"SelectItem", Femur}}, [&] { return Selected() == Femur; }},
        {"pointed out", 6300, {{"PartId", Femur}}, isPointedOut},
        {"no longer", 6300, {{"PartId", Femur}}, [&] { return !isPointedOut(); }},
        {"none", 1400, {{"Status", false}}, [&] { return list.Parts().IsEmpty(); }},
    });
}

TEST_P(FollowingTheRoom, WhatIsShownInPlaceOfTheBody) {
    const Handle<MicroscopicManager> microscopic = MicroscopicManager::Instance();
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    // A model or an action is chosen after its mode has been opened. The diagram is unfolded from
    // the top down, from the skeletal system to the middle bones of the head, before the bone in
    // it is chosen. The last step has to bring the body back with its parts.
    Follow({
        {"microscopic models",
         41,
         {{"Mode", "Microscopic"}, {"Value", true}},
         [&] { return IsOn("Microscopic", &Windows::_MicroPanel); }},
        {"the brainstem", 400, {{"MicroName", "MI07001000"}}, [&] { return microscopic->IsDissectable(); }},
        {"half of it", 7200, {{"Status", true}}, [&] { return microscopic->IsDissected(); }},
        {"actions",
         51,
         {{"Mode", "Actions"}, {"Value", true}},
         [&] { return IsOn("Actions", &Windows::_ActionsPanel); }},
        {"an elbow", 200, {{"ActionID", "A03Elbow"}}, [&] { return actions->IsPlaying(); }},
        {"once", 6700, {{"Status", false}}, [&] { return !actions->IsLooping(); }},
        {"resting", 6600, {{"Status", false}}, [&] { return !actions->IsPlaying(); }},
        {"at its beginning", 6500, {}, [&] { return actions->GetActionTime() == 0; }},
        {"the diagram",
         11,
         {{"Mode", "Diagram"}, {"Value", true}},
         [&] { return IsOn("Diagram", &Windows::_DiagramPanel); }},
        {"unfolded", 5500, {{"item", "Skeletal system"}}, [] { return IsNodeUnfolded("Skeletal system"); }},
        {"further",
         5500,
         {{"item", "Bones of the head"}},
         [] { return IsNodeUnfolded("Bones of the head"); }},
        {"and further",
         5500,
         {{"item", "Middle bones of the head"}},
         [] { return IsNodeUnfolded("Middle bones of the head"); }},
        {"a bone", 5600, {{"item", "Mandible"}}, [] { return Body()._SpawnedParts.contains("N01130010"); }},
        {"the body",
         11,
         {{"Mode", "Systems"}, {"Value", true}},
         [&] { return IsOn("Systems", &Windows::_SystemsPanel) && Part(Femur); }},
    });
}

constexpr Vector2 Phone(390, 844);
// The phone appears twice, the second time as a watcher, which is the one case here that joins
// somebody else's room.
INSTANTIATE_TEST_SUITE_P(All, FollowingTheRoom,
                         testing::Values(DeviceCase{"desktop", ProductType::windows, {1280, 720}},
                                         DeviceCase{"tablet", ProductType::ios, {1280, 720}},
                                         DeviceCase{"phone", ProductType::android, Phone, 160},
                                         DeviceCase{"phone of a student", ProductType::android, Phone, 160,
                                                    Role::Watcher}));

// A small phone, a tablet and a headset, where the systems window is closed at first. The test
// opens it for all three.
INSTANTIATE_TEST_SUITE_P(All, RoomActionsOnDevice,
                         testing::Values(DeviceCase{"phone", ProductType::android, {300, 500}},
                                         DeviceCase{"tablet", ProductType::ios, {1280, 720}},
                                         DeviceCase{"headset", ProductType::vr_windows, {1280, 720}}));

TEST_F(RoomActionsTest, WhoChoosesWhatOthersHaveOpenedBesideHisToolsSeesIt) {
    // The user's own window is open before the others change the mode. It must stay in front, so
    // theirs remains closed.
    Mode("Tools").SetIsOn(true);
    RunFor(1);
    Receive(41, {{"Mode", "Topographic"}, {"Value", true}});
    RunFor(1);
    const PanelBase& regions = *Windows::s_Instance()->_TopographicPanel;
    EXPECT_FALSE(regions.IsPanelActive());
    // Drops what was sent so far, so that the next check sees this one press alone.
    Sent();
    Mode("Topographic").OnSubmit();
    RunFor(1);
    EXPECT_TRUE(regions.IsPanelActive() && Mode("Topographic").IsOn());
    // The regions are already the mode of the room. The press opens the window here and must not
    // switch the mode off or send it again.
    EXPECT_EQ(Sent(), Texts()) << "nobody loses the regions";
}

TEST_F(RoomActionsTest, ModesAreSharedAndFollowTheOthers) {
    Mode("Regional").OnSubmit();
    // The last digit of the key is the new state: 30 switches Regional off and 31 on. Systems and
    // Diagram share 10 and 11 and are told apart by the name. The old mode is switched off before
    // the new one goes on.
    EXPECT_EQ(Sent(), (Texts{"10 Systems off", "31 Regional on"}));
    Mode("Regional").OnSubmit();
    // Pressing the active mode again switches it off, and one action is enough for that.
    EXPECT_EQ(Sent(), Texts{"30 Regional off"});
    Mode("Systems").OnSubmit();
    EXPECT_EQ(Sent(), Texts{"11 Systems on"});

    Receive(11, {{"Mode", "Diagram"}, {"Value", true}});
    EXPECT_TRUE(Mode("Diagram").IsOn() && !Mode("Systems").IsOn());
    EXPECT_EQ(Sent(), Texts());
    Mode("Systems").OnSubmit();
    // Leaving the diagram also sends the rotation, the position and the view between the end of
    // the old mode and the start of the new one, so that the others see the body from the same
    // place.
    EXPECT_EQ(Sent(), (Texts{"10 Diagram off", "600 0 …", "500 0 …", "7001 … on 0 ", "11 Systems on"}));
    EXPECT_TRUE(ModelUIManager::s_Instance()->_LeftPanelButtons.Find("Reset")->Get()->IsInteractable());

    // Entries of the menu that are no modes, an empty name and an unknown one must neither change
    // the mode nor leave a loading screen behind.
    for (const char* other : {"Scenes", "Menu", "Views", "Tools", "Network", "", "Nothing"})
        Receive(11, {{"Mode", other}, {"Value", true}});
    EXPECT_TRUE(Mode("Systems").IsOn() && !Mode("Menu").IsOn());
    RunFor(1);
    EXPECT_EQ(Sent(), Texts());
    EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
}

TEST_F(RoomActionsTest, WhoseWindowWasClosedBringsTheBodyAloneToAll) {
    Mode("Systems").OnSubmit();
    // The body alone means model mode with no function chosen and the systems toggle off.
    const auto expectBodyAlone = [&](const char* whose) {
        RunFor(1);
        EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::Model) << whose;
        EXPECT_EQ(AnatomyModule::Instance()->Function(), "") << whose;
        EXPECT_FALSE(Mode("Systems").IsOn()) << whose;
    };
    Mode("Microscopic").OnSubmit();
    RunFor(1);
    Sent();
    // The second press closes the window that the first has opened. That brings back the body
    // without opening the systems window.
    Mode("Microscopic").OnSubmit();
    expectBodyAlone("his own");
    // The first "on" is the additional value that distinguishes this action from the plain "11
    // Systems on".
    EXPECT_EQ(Sent().back(), "11 on Systems on");
    Mode("Microscopic").OnSubmit();
    RunFor(1);
    // The same end, this time because another member has closed his window.
    Hear(RoomActions::ModeAlone.WithSubKey(11), "Systems", true);
    expectBodyAlone("somebody else's");
    Mode("Systems").OnSubmit();
    // Here the user has the systems window open himself, and the same action must not close it.
    Hear(RoomActions::ModeAlone.WithSubKey(11), "Systems", true);
    EXPECT_TRUE(Mode("Systems").IsOn()) << "where he works";
}

TEST_F(RoomActionsTest, WhatEndsWithTheBodyEndsForWhoIsBackThere) {
    Mode("Diagram").OnSubmit();
    // Leaving the body sends action 90 between the two modes.
    EXPECT_EQ(Sent(), (Texts{"10 Systems off", "90 on", "11 Diagram on"}));
    Mode("Systems").OnSubmit();
    RunFor(1);
    // The empty braces give the default for the last value of the action.
    Hear(RoomActions::Select, Femur, {});
    Hear(RoomActions::Isolate, true, Femur);
    EXPECT_FALSE(Part(LeftFemur)->IsActive());
    // The mode here stays with the body; still, the selection and the isolation have to end.
    Hear(RoomActions::BodyLeft);
    EXPECT_EQ(Selected(), "");
    EXPECT_TRUE(Part(LeftFemur)->IsActive());
}

// Both actions arrive in the same frame, so S04 is switched off before its parts can have come.
// Parts that arrive later must not bring it back.
TEST_F(RoomActionsTest, ASystemThatComesAndGoesAtOnceIsGone) {
    Receive(304, {{"System", "S04"}, {"Value", true}});
    Receive(304, {{"System", "S04"}, {"Value", false}});
    // No system has this id; it must not keep the loading screen open.
    Receive(301, {{"System", "S99"}, {"Value", true}});
    RunFor(3);
    EXPECT_FALSE(IsShown("S04") || System("S04").IsOn());
    EXPECT_TRUE(IsShown("S01"));
    EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
    EXPECT_EQ(Sent(), Texts());
    System("S04").OnSubmit();
    // The next press switches S04 on, which shows that the toggle did not keep the state of the
    // first action.
    EXPECT_EQ(Sent(), Texts{"304 S04 on"});
}

TEST_F(RoomActionsTest, PartsThatComeAfterTheModeHasChangedStayAway) {
    // The mode changes while the parts of S04 are still on their way. They must not appear in the
    // diagram, but S04 counts as switched on and comes with the skeleton once the body is back.
    Receive(304, {{"System", "S04"}, {"Value", true}});
    Receive(11, {{"Mode", "Diagram"}, {"Value", true}});
    RunFor(2);
    EXPECT_TRUE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty());
    Receive(11, {{"Mode", "Systems"}, {"Value", true}});
    ASSERT_TRUE(WaitUntil([] { return IsShown("S01") && IsShown("S04"); }));
    EXPECT_EQ(Sent(), Texts());
}

TEST_F(RoomActionsTest, WhatAUserDoesIsSharedOnceAndInOrder) {
    SceneObject& systems = CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Object();
    // The returned function outlives this call, so it copies the text instead of referring to it.
    const auto switchTool = [&](const char* text) { return [=, this] { Tool(text).OnSubmit(); }; };
    // Each row continues from the state that the row before has left, and names what the others
    // must get, in order. Several rows send two actions because one tool ends another: fading the
    // others ends the fade of the part, and the photographs close the notes. Selecting the same
    // part again sends nothing.
    const struct {
        const char* what;
        std::function<void()> act;
        Texts sent;
    } steps[] = {
        {"more muscles",
         [&] { ClickAt(MiddleOf(*systems.Transform().Find("Scroll/Content/Muscles/Levels/More"))); },
         {"303 S03 on", "1200 1 +"}},
        {"outline", [&] { ToggleIn(systems, "Outline").OnSubmit(); }, {"7100 on"}},
        {"a part", [&] { Select(Femur); }, {"900 N01710190"}},
        {"the same again", [&] { Select(Femur); }, {}},
        {"Delete", [&] { PressKeys({Key::Delete}); }, {"4300 N01710190 on"}},
        {"shown again", switchTool("Hide"), {"4300 N01710190 off"}},
        {"hidden", switchTool("Hide"), {"4300 N01710190 on"}},
        {"another part", [&] { Select(LeftFemur); }, {"900 N01720190"}},
        {"hidden too", switchTool("Hide"), {"4300 N01720190 on"}},
        {"and shown", switchTool("Hide"), {"4300 N01720190 off"}},
        {"faded", switchTool("Fade"), {"4500 N01720190 on"}},
        {"others faded", switchTool("Fade others"), {"4500 N01720190 off", "4600 N01720190 on"}},
        {"others solid", switchTool("Fade others"), {"4600 N01720190 off"}},
        {"notes", switchTool("Clinical"), {"8000 on"}},
        {"photographs", switchTool("Cadaver"), {"8000 off", "8200 on"}},
        {"the other sex", [&] { ToggleIn(systems, "Male").OnSubmit(); }, {"700 off"}},
        {"reset", ClickReset, {"1100 on", "700 off"}},
    };
    for (const auto& [what, act, sent] : steps) {
        act();
        // The wait comes before the check, so an action that is sent late or twice also counts
        // against the row.
        RunFor(1);
        EXPECT_EQ(Sent(), sent) << what;
    }
}

TEST_F(RoomActionsTest, EachClickOnAPartIsSharedOnce) {
    // Both places are looked up before the first click, while nothing is selected and the view is
    // still untouched.
    const std::optional<Vector2> first = PartOnScreen(Femur), second = PartOnScreen(LeftFemur);
    ASSERT_TRUE(first && second);
    ClickAt(*first);
    EXPECT_EQ(Sent(), Texts{"900 N01710190"});
    ClickAt(*second);
    EXPECT_EQ(Sent(), Texts{"900 N01720190"});
    EXPECT_TRUE(Part(LeftFemur)->Get<ISelectable>()->_IsSelected());
    EXPECT_FALSE(Part(Femur)->Get<ISelectable>()->_IsSelected());
    // A place beside the model: a click there lets the part go, and the others are told which one.
    ClickAt({640, 20});
    EXPECT_EQ(Sent(), Texts{"6400 N01720190"});
    EXPECT_EQ(Selected(), "");
}

TEST_F(RoomActionsTest, IsolatingEndsWithTheSystemOfThePart) {
    System("S04").OnSubmit();
    ASSERT_TRUE(WaitUntil([] { return IsShown("S04"); }));
    const std::string artery = FirstOf("N04");
    // The second round repeats this with the systems locked, which must not keep the isolation
    // alive.
    for (const bool isLocked : {false, true}) {
        SystemsManager::Instance()->_SystemLock = isLocked;
        Select(Femur);
        Sent();
        Tool("Isolate").OnSubmit();
        // Isolating is sent first; the two actions after it carry the view, with the focus on the
        // part at the end.
        EXPECT_EQ(Sent(), (Texts{"4400 N01710190 on", "7001 … on … … 0 N01710190 … …", "7000 N01710190 on"}));
        EXPECT_FALSE(Part(artery)->IsActive());
        System("S01").OnSubmit();
        // With the lock on, the action has one more value in front. Both forms must come without a
        // separate action that ends the isolation.
        EXPECT_EQ(Sent(), Texts{isLocked ? "301 on S01 off" : "301 S01 off"});
        // The artery belongs to another system and was hidden by the isolation alone, so it has to
        // return when the isolated part goes.
        EXPECT_TRUE(Part(artery)->IsActive());
        EXPECT_FALSE(Tool("Isolate").IsOn());
        // Brings the skeleton back, so that the second round can select the same part again.
        System("S01").SetIsOn(true);
        ASSERT_TRUE(WaitUntil([] { return IsShown("S01"); }));
        RunFor(1);
    }
}

TEST_F(RoomActionsTest, ASubpartClosesTheNotesOnce) {
    // Takes a subpart and its parent from the data instead of fixed ids.
    const auto& [subpart, info] = *AnatomyDataManager::Instance()->_subPartInfos.begin();
    ASSERT_TRUE(Part(subpart));
    Select(info._ParentPartId);
    Tool("Clinical").OnSubmit();
    EXPECT_EQ(Sent().back(), "8000 on");
    Select(subpart);
    // The notes belong to the parent. They are closed before the subpart is selected, and the
    // closing is sent just once.
    EXPECT_EQ(Sent(), (Texts{"8000 off", "900 " + subpart}));
    EXPECT_FALSE(Window().PartTogglesHolder->IsActive());
}

TEST_F(RoomActionsTest, NothingStaysSelectedWhenSeveralNoLongerCanBe) {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    // The second round leaves out the action that allows several parts, as for a member who has
    // missed it. Switching it off must still clear the selection.
    for (const bool hasHeard : {true, false}) { // that they could be
        if (hasHeard)
            Hear(RoomActions::MultiSelect, true);
        Hear(RoomActions::Select, "N01710190", true);
        EXPECT_TRUE(selection->AreAnyPartsSelected());
        Hear(RoomActions::MultiSelect, false);
        EXPECT_FALSE(selection->AreAnyPartsSelected()) << hasHeard;
    }
}

TEST_F(RoomActionsTest, SeveralPartsAreHiddenByOneActionHereAndThere) {
    const Texts parts{Femur, LeftFemur, "N01110130"};
    // Counts the inactive ones among the three parts.
    const auto hidden = [&] {
        return std::ranges::count_if(parts, [](const std::string& id) { return !Part(id)->IsActive(); });
    };
    // Control pressed twice switches the multi-selection on, and this is sent as a single action.
    PressKeys({Key::Control});
    PressKeys({Key::Control});
    EXPECT_EQ(Sent(), Texts{"1400 on"});
    for (const std::string& id : parts)
        Select(id);
    Sent();
    // While a text is being entered, Delete must not reach the parts.
    runtime->Screen().BeginTextEntry({});
    PressKeys({Key::Delete});
    EXPECT_EQ(hidden(), 0) << "it belongs to the text";
    runtime->Screen().EndTextEntry();
    PressKeys({Key::Delete});
    // One action has the ids in the order of selection with spaces between them, instead of one
    // action per part.
    const std::string all = parts[0] + " " + parts[1] + " " + parts[2];
    EXPECT_EQ(Sent(), Texts{"4300 " + all + " on"});
    EXPECT_EQ(hidden(), 3);

    Receive(4300, {{"Status", false}, {"Parts", all}});
    EXPECT_EQ(hidden(), 0);
    // From here on the same is done from the side of a member: ending the multi-selection clears
    // it, then each part is added and selected by actions from the room.
    Receive(1400, {{"Status", false}});
    EXPECT_EQ(Selected(), "");
    Receive(1400, {{"Status", true}});
    for (const std::string& id : parts) {
        Receive(6200, {{"PartId", id}});
        Receive(900, {{"SelectItem", id}});
    }
    Receive(4300, {{"Status", true}, {"Parts", all}});
    EXPECT_EQ(hidden(), 3);
    // Pointing a part out makes it focused here, also while it is hidden.
    Receive(6300, {{"PartId", Femur}});
    EXPECT_TRUE(Part(Femur)->Get<IFocusable>()->_IsFocused());
    RunFor(1);
    EXPECT_EQ(Sent(), Texts());
}

TEST_F(RoomActionsTest, AResetReleasesTheLock) {
    Toggle& lock = ToggleIn(CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Object(), "Lock");
    // The first round resets from the room, the second by the user's own click. The model has to
    // end up the same, and only the second may send anything.
    for (const bool isOwn : {false, true}) {
        Receive(304, {{"System", "S04"}, {"Value", true}});
        RunFor(1);
        EXPECT_TRUE(IsShown("S04"));
        // Gives the reset a muscle layer to take back as well as a system and the lock.
        SystemsManager::Instance()->SetMuscleLevel(1);
        lock.OnSubmit();
        if (isOwn)
            ClickReset();
        else
            Receive(1100, {{"Reset", true}});
        RunFor(3);
        EXPECT_TRUE(IsShown("S01"));
        EXPECT_FALSE(IsShown("S04"));
        EXPECT_FALSE(lock.IsOn());
        // The system can be switched again, which it could not if the lock were still in force.
        EXPECT_TRUE(System("S04").IsInteractable());
        EXPECT_EQ(SystemsManager::Instance()->MuscleLevel(), 0) << "members go on from the same layer";
        EXPECT_EQ(Sent(), (isOwn ? Texts{"1100 on", "700 on"} : Texts()));
    }
}

TEST_F(RoomActionsTest, WhatAReplayBringsLaterIsNotSent) {
    const auto& parts = AnatomyDataManager::Instance()->_partInfos;
    // Needs a part with a counterpart in the other sex. The id comes from the data, and one system
    // is left out of the search.
    const auto male = std::ranges::find_if(parts, [](const auto& part) {
        return part.second._Gender == Gender::MALE && !part.second._OppositeGenderId.empty() &&
               part.second._SystemId != "S15";
    });
    ASSERT_NE(male, parts.end());
    const auto& [id, info] = *male;
    System(info._SystemId.c_str()).OnSubmit();
    // The part has to be there before it can be selected.
    ASSERT_TRUE(WaitUntil([&] { return Part(id); }));
    Select(id);
    Sent();
    Receive(700, {{"GenderState", false}});
    // The selection passes to the counterpart when that part has come, well after the action
    // itself was received. A change at that time must still count as the room's and not as the
    // user's.
    ASSERT_TRUE(WaitUntil([&] { return Selected() == info._OppositeGenderId; }));
    EXPECT_EQ(Sent(), Texts());
}

TEST_F(RoomActionsTest, ThoseWithoutRightsSendNothing) {
    // Both signs of the host's rights are taken away, the one in the network state and the one of
    // the fake room.
    NetworkManager::State().isTrueMaster = false;
    room->master = false;
    const auto areFree = [&] {
        return ModelUIManager::s_Instance()->_LeftPanelButtons.Find("Reset")->Get()->IsUsable();
    };
    Select(Femur);
    System("S04").OnSubmit();
    ASSERT_TRUE(WaitUntil([] { return IsShown("S04"); }));
    // Neither the reset nor the click beside the model may have an effect: S04 stays and the femur
    // remains selected.
    ClickReset();
    ClickAt({640, 20}); // beside the model
    EXPECT_TRUE(IsShown("S04"));
    EXPECT_EQ(Selected(), Femur);
    NetworkManager::Instance()->JoinRoom(FakeRoom::Described("Hand"), "");
    room->Answer();
    RunFor(11); // the host never tells what the room shows
    // Rights are taken, given and taken again. The reset button must be locked in the diagram in
    // all three rounds, and with the body it follows the rights.
    for (const bool isPrivileged : {false, true, false}) {
        room->GiveRights(isPrivileged);
        Receive(11, {{"Mode", "Diagram"}, {"Value", true}});
        EXPECT_FALSE(areFree());
        Receive(11, {{"Mode", "Systems"}, {"Value", true}});
        EXPECT_EQ(areFree(), isPrivileged);
        RunFor(1);
    }
    // Nothing has emptied the record in this test, so this covers it from the beginning.
    EXPECT_EQ(Sent(), Texts());
}

TEST_F(RoomActionsTest, NonsenseChangesNothing) {
    // Puts the pose of the model, the camera, the number of active parts, the selection and the
    // muscle layer into one text. A value that is not a number would show there as well.
    const auto state = [&] {
        std::ostringstream text;
        const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
        for (const Vector3& vector : {model.Position(), model.LocalEuler(),
                                      CameraController::s_Instance()->GetCurrentCameraPosition()})
            text << vector.x << ' ' << vector.y << ' ' << vector.z << '\n';
        text << std::ranges::count_if(AnatomyDataManager::Instance()->_SpawnedParts,
                                      [](const auto& part) { return part.second->_PartObject->IsActive(); });
        text << ' ' << Selected() << ' ' << SystemsManager::Instance()->MuscleLevel();
        return text.str();
    };
    Select(Femur);
    Tool("Clinical").OnSubmit();
    RunFor(1);
    Sent();
    const std::string before = state();
    const float none = std::numeric_limits<float>::quiet_NaN();
    // Unknown ids, values of the wrong type, indexes out of range, vectors that are not numbers, a
    // rotation of length zero and a misspelled name. Each row is checked on its own, so a failure
    // names the key.
    const std::pair<int, NetValues> actions[] = {
        {900, {{"SelectItem", "N99"}}},
        {900, {{"SelectItem", 7}}},
        {6400, {{"DeSelectPartID", ""}}},
        {6200, {{"PartId", "N99"}}},
        {6300, {{"PartId", LeftFemur}}},
        {7000, {{"PartID", "N99"}, {"Status", true}}},
        {8100, {{"ClinicalIndex", -1}}},
        {8100, {{"ClinicalIndex", 1}}},
        {8100, {{"ClinicalIndex", 99}}},
        {8300, {{"Status", true}, {"CadaverImageID", "C9"}}},
        {500, {{"Position", Vector3(none)}}},
        {600, {{"Rotation", Quaternion(0, 0, 0, 0)}}},
        {1000, {{"ZoomVelocity", Vector3(0, 0, none)}}},
        {4300, {{"status", true}}},
        {1200, {{"MuscleLevel", true}}},
    };
    for (const auto& [key, values] : actions) {
        Receive(key, values);
        RunFor(0.5f);
        EXPECT_EQ(state(), before) << key;
    }
    // Sends keys from 0 to 10000 in steps of 100 without values, whether or not there is such an
    // action. The two left out do something without values and would change the state.
    for (int key = 0; key <= 10000; key += 100) {
        if (key != 1100 && key != 7500) // these need no values
            Receive(key, {});
    }
    RunFor(0.5f);
    EXPECT_EQ(state(), before);
    EXPECT_EQ(Sent(), Texts());
}

TEST_F(RoomActionsTest, ActionsThatComeWhileTheModuleClosesOrOpensDoNoHarm) {
    // Switches that contradict each other, such as both modes or the multi-selection on and off,
    // come within one frame, and a reset is among them in each round.
    const std::pair<int, NetValues> actions[] = {
        {11, {{"Mode", "Diagram"}, {"Value", true}}},
        {11, {{"Mode", "Systems"}, {"Value", true}}},
        {304, {{"System", "S04"}, {"Value", true}}},
        {700, {{"GenderState", false}}},
        {900, {{"SelectItem", Femur}}},
        {1000, {{"ZoomVelocity", Vector3(0, 0, -1)}}},
        {1100, {}},
        {1200, {{"MuscleLevel", "+"}, {"Level", 1}}},
        {1400, {{"Status", true}}},
        {1400, {{"Status", false}}},
        {4300, {{"Status", true}, {"Parts", Femur}}},
        {4400, {{"Status", true}, {"Parts", Femur}}},
        {4600, {{"Status", true}, {"Parts", Femur}}},
        {6200, {{"PartId", Femur}}},
        {7100, {{"Status", true}}},
        {7500, {}},
        {8000, {{"Status", true}}},
        {8200, {{"Status", true}}},
    };
    // All actions arrive in each frame: 18 of them over 100 frames while the module closes and
    // over 200 frames while it opens, 5400 in all.
    const auto receiveAllFor = [&](int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            for (const auto& [key, values] : actions)
                Receive(key, values);
            Frame();
        }
    };
    Select(Femur);
    app->Close(AppModule::Anatomy);
    receiveAllFor(100);
    RunFor(3);
    // Actions that arrive during the closing must not bring the module back.
    EXPECT_EQ(modules.back(), AppModule::Lobby);
    LobbyManager::Instance()->OpenAnatomy();
    receiveAllFor(200);
    RunFor(3);
    EXPECT_EQ(modules.back(), AppModule::Anatomy);
    RunFor(30); // hundreds of resets take their time
    EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
}

TEST_F(RoomActionsTest, AClickMeansThePartThatItsWindowShowed) {
    SelectionController::Select(Femur);
    RunFor(1);
    // The selection changes one frame before the tap, too late for the user to have seen it. The
    // tap was meant for the femur and must not hide the other part.
    room->OnReceived(900, {{"SelectItem", LeftFemur}}, "maria");
    Frame();
    const Vector2 hide = AreaOnScreen(Tool("Hide").Object()).Center();
    Tap(hide);
    EXPECT_FALSE(PartToolsManager::s_Instance()->AreSelectedHidden())
        << "somebody has selected it just before";
    RunFor(1);
    // The same tap counts after a second, when the window has shown the new part long enough.
    Tap(hide);
    EXPECT_TRUE(PartToolsManager::s_Instance()->AreSelectedHidden());
}

TEST_F(RoomActionsTest, MembersHideTheSameParts) {
    // Sorted, so that two states compare equal whatever order the parts were spawned in.
    const auto hidden = [] {
        Texts ids;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            if (!part->_PartObject->IsActive())
                ids.push_back(id);
        }
        std::ranges::sort(ids);
        return ids;
    };
    // Looked up once at the start and used in both rounds, which works because the reset at the
    // end of a round brings the view back.
    const Vector2 femur = *PartOnScreen(Femur), left = *PartOnScreen(LeftFemur);
    const auto drawBox = [&] {
        using Kind = InputEvent::Kind;
        // Control stays down from before the pointer moves until after the button is released.
        runtime->Input().Feed({.kind = Kind::KeyDown, .key = Key::Control});
        Frame();
        // The box is drawn beyond its final corner, to (640, 100), and then shrinks to (630, 150).
        // Half a second at each place lets parts enter the box and leave it again.
        const std::pair<Kind, Vector2> steps[] = {{Kind::PointerMoved, {560, 500}},
                                                  {Kind::ButtonDown, {560, 500}},
                                                  {Kind::PointerMoved, {640, 100}},
                                                  {Kind::PointerMoved, {630, 150}}};
        for (const auto& [kind, place] : steps) {
            runtime->Input().Feed({.kind = kind, .position = place});
            RunFor(0.5f);
        }
        runtime->Input().Feed({.kind = Kind::ButtonUp, .position = {630, 150}});
        runtime->Input().Feed({.kind = Kind::KeyUp, .key = Key::Control});
        Frame();
    };
    for (const bool isBox : {false, true}) {
        PressKeys({Key::Control});
        // Femur, left femur, femur: with several allowed, the second click on the femur lets it
        // go, and the left one remains.
        for (const Vector2& place : {femur, left, femur})
            ClickAt(place);
        if (isBox)
            drawBox();
        PressKeys({Key::Delete});
        const Texts byHost = hidden();
        // Without the box exactly the left femur is hidden. With it the result must differ, or the
        // box would have added nothing to the test.
        EXPECT_EQ(byHost == Texts{LeftFemur}, !isBox);
        EXPECT_GE(byHost.size(), 1u);

        // Keeps the actions as they were sent, to feed them back later as another member would
        // receive them.
        const auto actions = std::exchange(room->sent, {});
        ClickReset();
        RunFor(3);
        // The replay has to start without a multi-selection, since the recorded actions switch it
        // on themselves.
        PartToolsManager::s_Instance()->ToggleMultiSelection(false);
        ASSERT_EQ(hidden(), Texts());
        for (const auto& [key, values] : actions)
            Receive(key, values);
        RunFor(1);
        // The parts hidden by the actions alone must be the same as those hidden by the host's
        // clicks.
        EXPECT_EQ(hidden(), byHost);
        ClickReset();
        RunFor(3);
        PartToolsManager::s_Instance()->ToggleMultiSelection(false);
        // The clean-up has sent actions too; they must not be mixed with those of the second
        // round.
        room->sent.clear();
    }
}

// Here the second id is a piece of the first. Hiding and releasing the piece must leave the whole
// part visible.
TEST_F(RoomActionsTest, MembersLoseAPieceAndKeepItsPart) {
    constexpr const char *Mandible = "N01130010", *Chin = "N01130011";
    Receive(900, {{"SelectItem", Mandible}});
    Receive(900, {{"SelectItem", Chin}});
    EXPECT_EQ(Selected(), Chin);
    Receive(4300, {{"Status", true}, {"Parts", Chin}});
    EXPECT_FALSE(Part(Chin)->IsActive());
    EXPECT_TRUE(Part(Mandible)->IsActive());
    Receive(6400, {{"DeSelectPartID", Chin}});
    // Letting the piece go must not pass the selection back to the part that was selected before
    // it.
    EXPECT_EQ(Selected(), "");
}
