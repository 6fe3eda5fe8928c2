/*
 * Lets a scripted headset work with paint, pins and distances in a volume, and checks the marks,
 * the windows at the hand and the messages of a room. A step writes a pose or a button into the
 * headset's report and lets time pass, so that the program can take it in. Places are given in
 * metres of the scan and turned into world positions through the volume, so the expected lengths
 * hold at any size. In the later tests a fake room delivers another user's messages, or rights are
 * taken away and given back.
 */
#include "dicom/DICOMModule.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom/DICOMToolsManager.h"
#include "dicom/documents/SceneDocument.h"
#include "dicom/tools/Distance.h"
#include "dicom/tools/Limits.h"
#include "dicom/tools/Paint.h"
#include "dicom/tools/Pin.h"
#include "dicom/tools/ToolActions.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/panels/VrOnHandUiPanelsController.h"
#include "tests/WearHeadset.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/headset/KeyboardManager.h"

using namespace Brantor::Tools;
using namespace Engine;

namespace {

/// Hands at work in a volume, before a user with a headset.
class ToolsInVolumeTest : public DICOMWindowsTest {
protected:
    // The headset is put on between lobby and viewer, so the viewer opens with it on. The tool
    // list is opened last and gets half a second, because IsSeen accepts a window only when it is
    // fully opaque.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        headset = WearHeadset(*runtime);
        EnterViewer();
        Show();
        OnHand<Toggle>("Bar/Tools").SetIsOn(true);
        RunFor(0.5f);
    }
    template <class T> static T& OnHand(const std::string& path) {
        return FindBelow<T>(*DICOMUIManager::instance()->_DICOMPaintPanel->Transform().Parent()->Parent(),
                            path);
    }
    // Alpha must be exactly 1, so a window still fading counts as not seen. The path has to name
    // the object that carries the GroupFade itself.
    static bool IsSeen(const std::string& path) {
        SceneObject& window = OnHand<AnchoredRect>(path).Object();
        return window.IsActive() && window.Get<GroupFade>()->Alpha() == 1;
    }
    static DICOMToolsManager& Tools() { return *DICOMToolsManager::Instance(); }
    static Engine::Transform& Volume() { return Holder()._Volume->Transform(); }
    /// So many metres from the middle of what was scanned, in the world.
    static Vector3 InScan(const Vector3& metres) {
        // Dividing by the starting scale and not the current one ties the result to the scan. On
        // one axis with a starting scale of 0.5, 0.05 m becomes 0.1 in the volume; if the volume
        // is now scaled to 1, the point lies 0.1 m from its middle in the world.
        return Volume().PointToWorld(metres / Holder()._startingScale);
    }

    void Open(const char* function) {
        Switch(function, true);
        RunFor(0.5f);
    }
    /// The tool works at the hand's tip.
    void Move(const Vector3& tip, HandSide side = HandSide::Right) {
        HandReport& hand = headset->report.HandAt(side);
        const Quaternion turn = LookAlong({0, 0, -1});
        // The hand looks along -z and stands 0.02 behind the wanted tip, since a tool works that
        // far in front of it. The report is in the rig's space, hence FromWorld.
        hand.aim = hand.grip = HeadsetRig::Current()->FromWorld({tip + Vector3(0, 0, 0.02f), turn});
        RunFor(0.1f);
    }
    void Squeeze(float strength, HandSide side = HandSide::Right) {
        // button is a pointer to a member of HandReport, so setting it to the trigger makes the
        // strokes of a test use that instead.
        headset->report.HandAt(side).*button = strength;
        RunFor(0.1f);
    }
    void Drag(const std::vector<Vector3>& tips, HandSide side = HandSide::Right) {
        Move(tips.front(), side);
        Squeeze(1, side);
        for (const Vector3& tip : tips)
            Move(tip, side);
        Squeeze(0, side);
    }
    // From -0.05 to 0.05 along x is 0.1 m, so 100 mm. The place between lies off that line and
    // must not add to the length.
    void Measure100() { Drag({InScan({-0.05f, 0, 0}), InScan({0.02f, 0.01f, 0}), InScan({0.05f, 0, 0})}); }
    /// A hand still holds it there.
    const DistancePoint& TakeEndElsewhere() {
        // Returns with the trigger still held and the end at 0.07, so the caller has to let go.
        // Kept from there, the distance is 0.07 + 0.05 = 0.12 m, or 120 mm. The reference lasts
        // only as long as the pair.
        Open("Distance");
        Measure100();
        const DistancePoint& end = *Tools().GetTool<Distance>()->Pairs().back()->_EndPoint;
        Move(end.Transform().Position());
        headset->report.HandAt(HandSide::Right).trigger = 1;
        RunFor(1);
        EXPECT_TRUE(end._IsGrabed());
        Move(InScan({0.07f, 0, 0}));
        return end;
    }
    static std::string Measured() { return Tools().GetTool<Distance>()->Pairs().back()->DistanceText(); }
    void PlacePin(const Vector3& place, const std::string& text) {
        Open("Pins");
        Move(place);
        Squeeze(1);
        Squeeze(0);
        Pins().back()->SetPinText(text);
    }
    static const std::vector<Handle<PinBehaviour>>& Pins() {
        return Tools().GetTool<Brantor::Tools::Pin>()->Pins();
    }
    void Load(const std::string& tools, const VolumeDatasetRef& volume = Holder()._Volume->_GlobalDataset,
              float enlarged = 1) {
        // The default volume is looked up at each call, so it is the one shown then. enlarged
        // multiplies the starting scale: 2 gives twice that size, whatever size the volume had
        // before.
        const auto view = std::make_shared<DICOMInformation>();
        view->_VolumePreset->_Scale = Holder()._startingScale * enlarged;
        view->_VolumePreset->_VisibleRangeMax = 1;
        view->_VolumeScene._SceneTools = tools;
        DICOMLoader::Instance()->LoadSavedScene(volume, view);
        RunFor(1);
    }
    /// As she tells it; the volume stands elsewhere before her.
    void Anna(FakeRoom& room, ToolType tool, const char* name, int places, const Vector3& place,
              bool isReleased = false) {
        // A release carries only the tool and the name, so places and place count for nothing
        // then. Otherwise place is in metres of the scan, as the lengths show: from -0.01 to 0.01
        // is measured as 20 mm.
        const auto type = std::int32_t(tool);
        const NetValues values =
            isReleased
                ? ToolActions::Release.Named(true, Vector3(9), type, {}, name)
                : ToolActions::Place.Named(tool != ToolType::Pin, Vector3(9), Vector3(0), type, name, places,
                                           place, Quaternion(1, 0, 0, 0), Color(0, 1, 0, 1), 0.002f);
        room.OnReceived(ToolActions::Place.Key(), values, "anna");
        RunFor(0.05f);
    }
    static std::size_t Strokes() { return Tools().GetTool<Paint>()->Transform().Children().size(); }

    ScriptedHeadset* headset = nullptr;
    float HandReport::* button = &HandReport::squeeze; // by which hands use a tool
};

} // namespace

TEST_F(ToolsInVolumeTest, EachWindowIsReallySeen) {
    EXPECT_TRUE(IsSeen("Tools/List"));
    Open("Paint");
    EXPECT_TRUE(IsSeen("Settings/Paint") && IsSeen("Tools/List"));
    OnHand<Button>("Settings/Paint/Header/I0005").Click();
    RunFor(0.5f);
    EXPECT_FALSE(IsSeen("Settings/Paint"));
    EXPECT_EQ(Tools().ActiveTool(), ToolType::None);
    for (const bool isOn : {false, true}) {
        OnHand<Toggle>("Bar/Tools").SetIsOn(isOn);
        RunFor(0.5f);
        EXPECT_EQ(IsSeen("Tools/List"), isOn);
    }
    for (const char* function : {"Pins", "Distance", "Paint"}) {
        Open(function);
        EXPECT_TRUE(IsSeen(std::string("Settings/") + function)) << function;
    }
    Open("Share");
    EXPECT_TRUE(DICOMUIManager::instance()->_ShareToolPanel->IsPanelActive());
    EXPECT_TRUE(IsSeen("Tools/List") && !IsSeen("Settings/Paint"));
}

TEST_F(ToolsInVolumeTest, AHundredMillimetresStayThatAtAnySize) {
    Open("Distance");
    Measure100();
    EXPECT_EQ(Measured(), "100.00 mm");
    for (int i = 0; i < 2; ++i) {
        // InScan follows the size, so at 1.1 times the size the hand also goes 1.1 times as far,
        // and the length must still be that of the scan.
        Volume().SetLocalScale(Volume().LocalScale() * 1.1f);
        RunFor(0.1f);
        EXPECT_EQ(Measured(), "100.00 mm");
    }
    Measure100();
    EXPECT_EQ(Measured(), "100.00 mm");

    // Two pairs are stored here. The third, measured after the empty load, must be gone after the
    // last one: marks are replaced, not added to.
    const std::string saved = Tools().SaveToolData();
    Load("", Holder()._Volume->_GlobalDataset, 2);
    EXPECT_TRUE(Tools().GetTool<Distance>()->Pairs().empty());
    Measure100();
    EXPECT_EQ(Measured(), "100.00 mm");
    Load(saved, MadeVolume([](int, int, int) { return 100.0f; }), 0.5f);
    EXPECT_EQ(Tools().GetTool<Distance>()->Pairs().size(), 2u);
    EXPECT_EQ(Measured(), "100.00 mm");
}

TEST_F(ToolsInVolumeTest, TheTriggerUsesToolsWhereNoMarkIsMeant) {
    button = &HandReport::trigger;
    Open("Distance");
    Measure100();
    EXPECT_EQ(Measured(), "100.00 mm");
    PlacePin(InScan({0.1f, 0, 0}), "Here");
    EXPECT_EQ(Pins().size(), 1u);
    Move(Pins()[0]->Transform().PointToWorld({0, 0.03f, 0})); // its head, which lets one write there
    Squeeze(1);
    Squeeze(0);
    EXPECT_EQ(Pins().size(), 1u);
}

TEST_F(ToolsInVolumeTest, AnotherLookLeavesMarksAndCutsAlone) {
    DICOMModule::Instance()->Switch("Cutoff", true);
    RunFor(0.5f);
    Open("Distance");
    Measure100();
    PlacePin(InScan({0.1f, 0, 0}), "Here");
    const DICOMVolumeScene before = DICOMScenesManager::CaptureView();
    ASSERT_TRUE(before._CutoffEnabled);
    // The assignment below copies the preset itself and not the pointer, so changing the density
    // leaves before as it was.
    const auto look = std::make_shared<DICOMInformation>();
    *look->_VolumePreset = *before._VolumePreset;
    look->_VolumePreset->_Density = 100;
    DICOMLoader::Instance()->LoadSavedPreset(look);
    RunFor(1);
    const DICOMVolumeScene after = DICOMScenesManager::CaptureView();
    EXPECT_EQ(after._VolumePreset->_Density, 100);
    EXPECT_EQ(after._SceneTools, before._SceneTools);
    EXPECT_TRUE(after._CutoffEnabled);
    EXPECT_LT(glm::distance(after._CutOutBoxPosition, before._CutOutBoxPosition), 1e-4f);
}

TEST_F(ToolsInVolumeTest, AHandTakesAnEndElsewhere) {
    const DistancePoint& end = TakeEndElsewhere();
    headset->report.HandAt(HandSide::Right).trigger = 0;
    RunFor(0.1f);
    EXPECT_FALSE(end._IsGrabed());
    EXPECT_EQ(Measured(), "120.00 mm");
}

TEST_F(ToolsInVolumeTest, APinKeepsItsPlaceTextAndSizeToTheEye) {
    const Vector3 place(0.05f, 0.03f, -0.02f);
    PlacePin(InScan(place), "Cyst");
    ASSERT_EQ(Pins().size(), 1u);
    const std::string saved = Tools().SaveToolData();
    // The length of the first column of the world matrix is the pin's scale along x in the world,
    // with the volume's scale in it. It stays the same only if the pin makes up for the volume: at
    // twice the volume's size, half its own.
    const auto size = [] { return glm::length(Vector3(Pins()[0]->Transform().WorldMatrix()[0])); };
    const float before = size();

    Volume().SetLocalScale(Volume().LocalScale() * 2.0f);
    Volume().SetLocalRotation(FromEuler({30, 40, 0}));
    RunFor(0.1f);
    EXPECT_LT(glm::distance(Pins()[0]->Transform().Position(), InScan(place)), 1e-4f);
    EXPECT_NEAR(size(), before, 1e-4f);

    Load(saved, MadeVolume([](int, int, int) { return 100.0f; }), 3);
    ASSERT_EQ(Pins().size(), 1u);
    EXPECT_LT(glm::distance(Pins()[0]->Transform().Position(), InScan(place)), 1e-4f);
    EXPECT_EQ(Pins()[0]->PinText(), "Cyst");

    Show();
    EXPECT_TRUE(Pins().empty()) << "another volume has no marks";
}

TEST_F(ToolsInVolumeTest, WhoSelectsAPinWritesOnIt) {
    PlacePin(InScan({0.1f, 0, 0.05f}), "");
    PinBehaviour& pin = *Pins()[0];
    Move(pin.Transform().PointToWorld({0, 0.03f, 0}));
    headset->report.HandAt(HandSide::Right).trigger = 1;
    RunFor(0.1f);
    headset->report.HandAt(HandSide::Right).trigger = 0;
    RunFor(0.2f);
    EXPECT_TRUE(pin._IsSelected());
    ASSERT_TRUE(KeyboardManager::instance()->Object().IsActive());
    KeyboardManager::instance()->GenerateInput("a");
    RunFor(0.1f);
    EXPECT_EQ(pin.PinText(), "a");
}

TEST_F(ToolsInVolumeTest, WithoutRightsAPinIsOnlyRead) {
    PlacePin(InScan({0.1f, 0, 0.05f}), "Cyst");
    const Vector3 head = Pins()[0]->Transform().PointToWorld({0, 0.03f, 0});
    Move(head);
    const Handle<InputField> field = Pins()[0]->Object().FindInChildren<InputField>();
    ASSERT_TRUE(field);
    const Vector3 text = field->Transform().PointToWorld({0, 0, 0});
    KeyboardManager& keyboard = *KeyboardManager::instance();
    const auto type = [&] {
        keyboard.GenerateInput("a");
        RunFor(0.1f);
        return Pins()[0]->PinText();
    };

    FakeRoom::Enter();
    // The round without rights comes first, while the keyboard is still closed; a keyboard left
    // open would spoil that check.
    for (const bool mayWrite : {false, true}) {
        NetworkManager::State().ClientWithPrivileges = mayWrite;
        for (const Vector3& place : {head, text}) {
            Move(head);
            EXPECT_TRUE(field->IsActive()) << "all read it";
            headset->report.HandAt(HandSide::Right).trigger = 1;
            // No time passes between the trigger and this move, so the press falls on place and
            // not on the head where the hand was.
            Move(place);
            headset->report.HandAt(HandSide::Right).trigger = 0;
            RunFor(0.2f);
            EXPECT_EQ(keyboard.Object().IsActive(), mayWrite) << (place == text ? "its text" : "its head");
            // Closed after the head so that the text has to open it again. After the text it stays
            // open, which the typing below needs.
            if (place == head)
                keyboard.CloseKeyboard();
        }
    }
    EXPECT_EQ(type(), "Cysta");
    NetworkManager::State().ClientWithPrivileges = false; // while he types
    RunFor(0.2f);
    EXPECT_FALSE(keyboard.Object().IsActive());
    // Still one "a": the second one came after the rights were gone.
    EXPECT_EQ(type(), "Cysta");
}

TEST_F(ToolsInVolumeTest, HiddenMarksComeBackAndResetsEndAStroke) {
    Open("Paint");
    std::vector<Vector3> way;
    for (int i = 0; i < 10; ++i)
        way.push_back(InScan({0.01f * float(i), 0, 0}));
    Drag(way);
    Drag(way, HandSide::Left);
    ASSERT_EQ(Strokes(), 2u);
    const Handle<MeshRenderer> line = Tools().GetTool<Paint>()->Object().FindInChildren<MeshRenderer>();
    Toggle& shown = OnHand<Toggle>("Settings/Paint/Header/Shown");
    shown.SetIsOn(false);
    EXPECT_FALSE(line->IsActive());
    Drag(way);
    EXPECT_EQ(Strokes(), 2u) << "nobody would see a new one";
    const std::string hidden = Tools().SaveToolData();
    EXPECT_TRUE(hidden.starts_with("[{\"_Paintings\":")) << "what all tools have comes last";
    shown.SetIsOn(true);
    EXPECT_TRUE(line && line->IsActive());

    // The stored state is hidden while the tool is shown at this point, so both the tool and its
    // toggle must take it from the record.
    Load(hidden);
    EXPECT_EQ(Strokes(), 2u);
    EXPECT_FALSE(shown.IsOn());
    EXPECT_FALSE(Tools().GetTool<Paint>()->IsVisible());
    shown.SetIsOn(true);

    // The stroke is deleted while the hand still squeezes. What the hand does until it lets go
    // must not upset the tool, and the count after the next stroke is read rather than fixed.
    Move(way[0]);
    Squeeze(1);
    Move(way[1]);
    Tools().DeleteToolInstances(ToolType::Paint);
    EXPECT_EQ(Strokes(), 0u);
    Move(way[2]);
    Move(way[3]);
    Squeeze(0);
    Drag(way);
    const std::size_t left = Strokes();
    // Both rounds find all strokes while the question is open; the second also shows that No has
    // kept them.
    for (const char* answer : {"No", "Yes"}) {
        OnHand<Button>("Settings/Paint/Header/DeleteAll").Click();
        RunFor(0.5f);
        EXPECT_EQ(Strokes(), left) << "nothing brings them back";
        Answer(answer);
    }
    EXPECT_EQ(Strokes(), 0u);
    OnHand<Button>("Settings/Paint/Header/DeleteAll").Click();
    RunFor(0.5f);
    EXPECT_FALSE(ButtonWith("Yes")) << "there is nothing to lose";
}

TEST_F(ToolsInVolumeTest, ADamagedRecordLeavesTheOthers) {
    PlacePin(InScan({0, 0, 0}), "Here");
    Open("Distance");
    Measure100();
    const std::string saved = Tools().SaveToolData();
    // saved starts with a bracket, so substr(1) drops it and the three useless records come first
    // in the same list. A reader that stopped at the first of them would lose the pin and the
    // pair.
    Load("[{\"_ID\":\"Paint\"},7,{\"_ID\":\"Nonsense\"}," + saved.substr(1));
    EXPECT_EQ(Pins().size(), 1u);
    EXPECT_EQ(Measured(), "100.00 mm");
    Load("[{\"_ID\":\"Pin\",\"_Pins\":[{\"_PinPosition\":{\"x\":1e30}}]}]");
    EXPECT_EQ(Pins().size(), 1u);
    Load("[{");
    EXPECT_EQ(Pins().size(), 1u);
}

TEST_F(ToolsInVolumeTest, ASavedSceneBringsThemBack) {
    PlacePin(InScan({0, 0, 0.03f}), "Here");
    // Hidden before saving and shown again before loading, so that the hidden state checked below
    // can only come from the file.
    Tools().ToggleToolInstancesVisibility(ToolType::Pin, false);
    bool isSaved = false;
    DICOMScenesManager::Instance()->SaveSceneFile("Marked", {}, [&](const auto&) { isSaved = true; });
    ASSERT_TRUE(WaitUntil([&] { return isSaved; }));
    Show();
    Tools().ToggleToolInstancesVisibility(ToolType::Pin, true);
    DICOMScenesManager::Instance()->LoadSceneFile(
        UserAssetsManager::Instance()->GetLocalAssetFile("Marked", "dicom_sceneVR"));
    RunFor(1);
    ASSERT_EQ(Pins().size(), 1u);
    EXPECT_EQ(Pins()[0]->PinText(), "Here");
    EXPECT_FALSE(Pins()[0]->IsActive());
    EXPECT_FALSE(OnHand<Toggle>("Settings/Pins/Header/Shown").IsOn());
}

TEST_F(ToolsInVolumeTest, ASceneWithMoreThanCanBeShownIsRefused) {
    // Joins count copies into a list: 3 and "{}" give "[{},{},{}]". The first copy is set before
    // the loop, so the list is never empty.
    const auto repeated = [](int count, const std::string& element) {
        std::string list = element;
        for (int i = 1; i < count; ++i)
            list += "," + element;
        return "[" + list + "]";
    };
    const auto exceeded = [](const std::string& marks) {
        return Brantor::Tools::VolumeLimits::AreExceeded("[{\"_ID\":\"Any\"," + marks + "}]");
    };
    // For pins the last allowed and the first refused number stand side by side, 500 and 501. The
    // others are checked only above their limits, and two strokes of 50,001 points make 100,002
    // together.
    EXPECT_FALSE(exceeded("\"_Pins\":" + repeated(500, "{}")));
    EXPECT_TRUE(exceeded("\"_Pins\":" + repeated(501, "{}")));
    EXPECT_TRUE(exceeded("\"_Pins\":[{\"_PinText\":\"" + std::string(1001, 'W') + "\"}]"));
    EXPECT_TRUE(exceeded("\"_DistancePairs\":" + repeated(501, "{}")));
    EXPECT_TRUE(exceeded("\"_Paintings\":" + repeated(2001, "{}")));
    EXPECT_TRUE(
        exceeded("\"_Paintings\":" + repeated(2, "{\"_PaintPoints\":" + repeated(50'001, "{}") + "}")));

    PlacePin(InScan({0, 0, 0}), "Here");
    bool isSaved = false;
    DICOMVolumeScene scene = DICOMScenesManager::CaptureView();
    scene._SceneTools = "[{\"_ID\":\"Pin\",\"_Pins\":" + repeated(501, "{}") + "}]";
    UserAssetsManager::Instance()->AddLocalAssetFile(
        "Full", "dicom_sceneVR",
        {[&](const auto& take) { return SceneDocument::Write(scene, take); }, "{}", {}},
        [&](const AssetFileTaskData&) { isSaved = true; });
    ASSERT_TRUE(WaitUntil([&] { return isSaved; }));
    std::string why;
    DICOMLoader::Instance()->OnFailure.Add([&](const std::string& reason) { why = reason; });
    DICOMScenesManager::Instance()->LoadSceneFile(
        UserAssetsManager::Instance()->GetLocalAssetFile("Full", "dicom_sceneVR"));
    EXPECT_TRUE(WaitUntil([&] { return !why.empty(); }));
    EXPECT_EQ(Pins().size(), 1u) << "all is as before";
}

TEST_F(ToolsInVolumeTest, TwoMeasureAndDrawAtOnceAndEachKeepsHisOwn) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto lengths = [&] {
        std::vector<std::string> texts;
        for (const Distance::Pair& pair : Tools().GetTool<Distance>()->Pairs())
            texts.push_back(pair->DistanceText());
        // Sorted as text, "100.00 mm" comes before "20.00 mm", and the result doesn't depend on
        // whose pair was begun first.
        std::ranges::sort(texts);
        return texts;
    };
    Open("Distance");
    Tools().SetToolColor(ToolType::Distance, {1, 0, 0, 1});
    Move(InScan({-0.05f, 0, 0}));
    Squeeze(1);
    // Own and received places alternate, so both pairs are unfinished at once. The user's goes
    // from -0.05 to 0.05, 100 mm; Anna's from -0.01 to -0.01 + 0.002 * 10 = 0.01, 20 mm. Somebody
    // enters halfway, at i == 5, when no mark is finished.
    for (int i = 0; i <= 10; ++i) {
        Move(InScan({-0.05f + 0.01f * float(i), 0, 0}));
        Anna(room, ToolType::Distance, "a1", i, {0, -0.01f + 0.002f * float(i), 0});
        Anna(room, ToolType::Paint, "a2", i, {0.005f * float(i), 0.05f, 0});
        if (i == 5)
            room.Come({"late"});
    }
    Squeeze(0);
    EXPECT_EQ(lengths(), (std::vector<std::string>{"100.00 mm", "20.00 mm"}));
    const auto& pairs = Tools().GetTool<Distance>()->Pairs();
    EXPECT_NE(pairs[0]->ObjectColor(), pairs[1]->ObjectColor());
    EXPECT_EQ(Tools().ActiveTool(), ToolType::Distance);
    const auto painted = Tools().GetTool<Paint>()->SerializeToolData();

    // The server has put something of hers before all of this: only what it takes away comes anew.
    room.OnTaken(0);
    // Only the messages that place marks are kept, and their number must not grow when her marks
    // are removed.
    std::erase_if(room.sent, [](const auto& sent) { return sent.first != ToolActions::Place.Key(); });
    const std::size_t before = room.sent.size();
    room.OnReceived(ToolActions::Remove.Key(),
                    ToolActions::Remove.Named(true, std::int32_t(ToolType::Distance), false), "anna");
    RunFor(0.1f);
    EXPECT_EQ(lengths(), std::vector<std::string>{"100.00 mm"});
    EXPECT_EQ(Tools().GetTool<Paint>()->SerializeToolData(), painted);
    EXPECT_EQ(room.sent.size(), before) << "nothing goes out twice";
}

TEST_F(ToolsInVolumeTest, WhatCannotBeFinishedWithoutRightsHasNeverBegun) {
    const auto setRights = [this](bool hasThem) {
        NetworkManager::State().ClientWithPrivileges = hasThem;
        RunFor(0.1f);
    };
    const auto marks = [] { return Strokes() + Tools().GetTool<Distance>()->Pairs().size(); };
    FakeRoom::Enter();
    setRights(true);
    for (const char* tool : {"Distance", "Paint"}) {
        Open(tool);
        Move(InScan({0, 0, 0}));
        Squeeze(1);
        Move(InScan({0.02f, 0, 0}));
        Move(InScan({0.05f, 0, 0}));
        EXPECT_EQ(marks(), 1u) << tool;
        setRights(false);
        EXPECT_EQ(marks(), 0u) << tool;
        Squeeze(0);
        setRights(true);
    }

    // A finished pair isn't lost with the rights; the end held at 120 mm goes back to where it
    // was, at 100 mm.
    const DistancePoint& end = TakeEndElsewhere();
    setRights(false);
    EXPECT_FALSE(end._IsGrabed());
    headset->report.HandAt(HandSide::Right).trigger = 0;
    RunFor(0.1f);
    EXPECT_EQ(Measured(), "100.00 mm");
}

TEST_F(ToolsInVolumeTest, OfWhatOthersLeaveUnfinishedNothingStays) {
    FakeRoom& room = FakeRoom::Reach();
    NetworkManager::Instance()->CreateRoom({.RoomName = "Lesson", .RoomHost = "Maria"}, "");
    room.Answer();
    const Player anna{.userId = "anna", .name = "Anna", .mayAct = true};
    const auto pairs = [] { return Tools().GetTool<Distance>()->Pairs().size(); };
    const auto show = [&] {
        room.ShowPlayers();
        RunFor(0.1f);
    };
    const auto begin = [&](const char* distance, const char* line) {
        for (int i = 0; i < 3; ++i) {
            Anna(room, ToolType::Distance, distance, i, {0.01f * float(i), 0, 0});
            Anna(room, ToolType::Paint, line, i, {0.01f * float(i), 0.05f, 0});
        }
    };
    room.Come(anna);
    begin("a1", "a2");
    Anna(room, ToolType::Distance, "a1", 3, {}, true);
    Anna(room, ToolType::Paint, "a2", 3, {}, true);
    begin("a3", "a4");
    // Two finished and two unfinished marks. Once she may no longer act, a3 and a4 go, and a1 and
    // a2 stay.
    EXPECT_EQ(pairs() + Strokes(), 4u);
    room.players.back().mayAct = false;
    show();
    EXPECT_EQ(pairs(), 1u);
    EXPECT_EQ(Strokes(), 1u);

    // Who has only lost his line goes on with it.
    room.players.back().mayAct = true;
    show();
    begin("a5", "a6");
    // Set before she goes, so that her leaving counts as a lost line and a5 and a6 stay: two pairs
    // and two strokes.
    room.room.properties[RoomProperties::Away] = "anna";
    room.Go("anna");
    RunFor(1);
    EXPECT_EQ(pairs() + Strokes(), 4u);
    room.room.properties.erase(RoomProperties::Away);
    room.Come(anna);
    // Goes on with the pair begun at 0, so its length is 0.1 m. It gets no release and is still
    // unfinished when she leaves for good.
    Anna(room, ToolType::Distance, "a5", 3, {0.1f, 0, 0});
    EXPECT_EQ(Measured(), "100.00 mm");
    room.room.properties[RoomProperties::Away] = "anna";
    room.Go("anna");
    room.room.properties.erase(RoomProperties::Away); // for good
    show();
    EXPECT_EQ(pairs(), 1u);
    EXPECT_EQ(Strokes(), 1u);
}

TEST_F(ToolsInVolumeTest, MarksAreKnownByTheirNamesWhateverTheirOrder) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    PlacePin(InScan({0.1f, 0, 0}), "");
    const NetValues own = room.sent.back().second;
    const std::string name = *own.at("Name").As<std::string>();
    NetValues others = own;
    others["Name"] = "other";
    room.OnReceived(ToolActions::Place.Key(), others, "anna");
    const std::string names = Tools().MarkNames(), marks = Tools().SaveToolData();
    // Names stand in sections parted by semicolons, each name followed by a space. Only the
    // section of the pins is filled here, the others are empty.
    EXPECT_EQ(names, ";" + name + " other ;;");

    // Somebody who enters late gets both.
    const auto view = std::make_shared<DICOMInformation>();
    view->_VolumePreset->_Scale = Holder()._startingScale;
    view->_VolumePreset->_VisibleRangeMax = 1;
    view->_VolumeScene._SceneTools = marks;
    view->_VolumeScene._MarkNames = names;
    Tools().ResetTools();
    DICOMLoader::Instance()->LoadSavedPreset(view);
    RunFor(1);
    ASSERT_EQ(Pins().size(), 2u);
    const auto write = [&](const char* text, int index, const std::string& called) {
        room.OnReceived(ToolActions::WritePin.Key(),
                        ToolActions::WritePin.Named(std::int32_t(ToolType::Pin), text, index, called),
                        "anna");
        RunFor(0.1f);
    };
    // Index and name disagree on purpose, and the name decides. "other" is the second pin although
    // 0 is sent, name is the first although 1 is sent, and "gone" matches nothing although index 0
    // exists.
    write("hers", 0, "other");
    write("mine", 1, name);
    write("nobody's", 0, "gone");
    EXPECT_EQ(Pins()[0]->PinText() + " " + Pins()[1]->PinText(), "mine hers");
}

TEST_F(ToolsInVolumeTest, TheRoomWorksWithTheSameTools) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto receive = [&](const auto& action, const NetValues& values) {
        room.OnReceived(action.Key(), values, "anna");
        RunFor(0.1f);
    };
    Open("Pins");
    // Emptied after the tool is opened, so whatever stands there at the later check was sent in
    // answer to received messages.
    room.sent.clear();
    // The same two names serve for strokes, pairs and pins, so a name has to be looked up within
    // its kind.
    for (const char* name : {"a", "b"}) {
        for (int i = 0; i < 3; ++i) {
            const Vector3 place(0.05f * float(i - 1), 0, 0);
            Anna(room, ToolType::Paint, name, i, place);
            Anna(room, ToolType::Distance, name, i, place);
        }
        Anna(room, ToolType::Distance, name, 3, {}, true);
        Anna(room, ToolType::Paint, name, 3, {}, true);
        Anna(room, ToolType::Pin, name, 0, {});
    }
    EXPECT_EQ(Strokes(), 2u);
    EXPECT_EQ(Tools().GetTool<Distance>()->Pairs().size(), 2u);
    EXPECT_EQ(Measured(), "100.00 mm");
    ASSERT_EQ(Pins().size(), 2u);
    const auto pin = std::int32_t(ToolType::Pin), distance = std::int32_t(ToolType::Distance);
    receive(ToolActions::WritePin, ToolActions::WritePin.Named(pin, "Theirs", 0, "a"));
    receive(ToolActions::WritePin, ToolActions::WritePin.Named(pin, "Nobody's", 0, "gone"));
    EXPECT_EQ(Pins()[0]->PinText(), "Theirs");
    // Moves the end of pair "b" to 0.15: from -0.05 that is 0.2 m, or 200 mm. An unknown name
    // changes nothing.
    for (const char* name : {"b", "gone"})
        receive(ToolActions::MovePoint,
                ToolActions::MovePoint.Named(Vector3(9), 1, false, "", name, {0.15f, 0, 0}));
    EXPECT_EQ(Measured(), "200.00 mm");
    // With false as the first value the pins are only hidden; the same message with true deletes,
    // as the pairs show below.
    receive(ToolActions::Remove, ToolActions::Remove.Named(false, pin, false));
    EXPECT_FALSE(OnHand<Toggle>("Settings/Pins/Header/Shown").IsOn());
    EXPECT_EQ(Tools().ActiveTool(), ToolType::Pin) << "his own stays in his hand";
    EXPECT_TRUE(room.sent.empty()) << "nothing goes back";
    receive(ToolActions::Remove, ToolActions::Remove.Named(true, distance, false));
    EXPECT_TRUE(Tools().GetTool<Distance>()->Pairs().empty());
}
