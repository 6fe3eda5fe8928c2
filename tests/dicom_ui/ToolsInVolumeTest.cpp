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
    static bool IsSeen(const std::string& path) {
        SceneObject& window = OnHand<AnchoredRect>(path).Object();
        return window.IsActive() && window.Get<GroupFade>()->Alpha() == 1;
    }
    static DICOMToolsManager& Tools() { return *DICOMToolsManager::Instance(); }
    static Engine::Transform& Volume() { return Holder()._Volume->Transform(); }
    /// So many metres from the middle of what was scanned, in the world.
    static Vector3 InScan(const Vector3& metres) {
        return Volume().PointToWorld(metres / Holder()._startingScale);
    }

    void Open(const char* function) {
        Switch(function, true);
        RunFor(0.5f);
    }
    /// The tool works 12 cm before the hand.
    void Move(const Vector3& tip, HandSide side = HandSide::Right) {
        HandReport& hand = headset->report.HandAt(side);
        const Quaternion turn = LookAlong({0, 0, -1});
        hand.aim = hand.grip = HeadsetRig::Current()->FromWorld({tip + Vector3(0, 0, 0.12f), turn});
        RunFor(0.1f);
    }
    void Squeeze(float strength, HandSide side = HandSide::Right) {
        headset->report.HandAt(side).squeeze = strength;
        RunFor(0.1f);
    }
    void Drag(const std::vector<Vector3>& tips, HandSide side = HandSide::Right) {
        Move(tips.front(), side);
        Squeeze(1, side);
        for (const Vector3& tip : tips)
            Move(tip, side);
        Squeeze(0, side);
    }
    void Measure100() { Drag({InScan({-0.05f, 0, 0}), InScan({0.02f, 0.01f, 0}), InScan({0.05f, 0, 0})}); }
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
        const auto view = std::make_shared<DICOMInformation>();
        view->_VolumePreset->_Scale = Holder()._startingScale * enlarged;
        view->_VolumePreset->_VisibleRangeMax = 1;
        view->_VolumeScene._SceneTools = tools;
        DICOMLoader::Instance()->LoadSavedScene(volume, view);
        RunFor(1);
    }
    static std::size_t Strokes() { return Tools().GetTool<Paint>()->Transform().Children().size(); }

    ScriptedHeadset* headset = nullptr;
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
        Volume().SetLocalScale(Volume().LocalScale() * 1.1f);
        RunFor(0.1f);
        EXPECT_EQ(Measured(), "100.00 mm");
    }
    Measure100();
    EXPECT_EQ(Measured(), "100.00 mm");

    const std::string saved = Tools().SaveToolData();
    Load("", Holder()._Volume->_GlobalDataset, 2);
    EXPECT_TRUE(Tools().GetTool<Distance>()->Pairs().empty());
    Measure100();
    EXPECT_EQ(Measured(), "100.00 mm");
    Load(saved, MadeVolume([](int, int, int) { return 100.0f; }), 0.5f);
    EXPECT_EQ(Tools().GetTool<Distance>()->Pairs().size(), 2u);
    EXPECT_EQ(Measured(), "100.00 mm");
}

TEST_F(ToolsInVolumeTest, AHandTakesAnEndElsewhere) {
    Open("Distance");
    Measure100();
    DistancePoint& end = *Tools().GetTool<Distance>()->Pairs().back()->_EndPoint;
    Move(end.Transform().Position());
    headset->report.HandAt(HandSide::Right).trigger = 1;
    RunFor(1);
    ASSERT_TRUE(end._IsGrabed());
    Move(InScan({0.07f, 0, 0}));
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
    for (const bool mayWrite : {false, true}) {
        NetworkManager::State().ClientWithPrivileges = mayWrite;
        for (const Vector3& place : {head, text}) {
            Move(head);
            EXPECT_TRUE(field->IsActive()) << "all read it";
            headset->report.HandAt(HandSide::Right).trigger = 1;
            Move(place);
            headset->report.HandAt(HandSide::Right).trigger = 0;
            RunFor(0.2f);
            EXPECT_EQ(keyboard.Object().IsActive(), mayWrite) << (place == text ? "its text" : "its head");
            if (place == head)
                keyboard.CloseKeyboard();
        }
    }
    EXPECT_EQ(type(), "Cysta");
    NetworkManager::State().ClientWithPrivileges = false; // while he types
    RunFor(0.2f);
    EXPECT_FALSE(keyboard.Object().IsActive());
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

    Load(hidden);
    EXPECT_EQ(Strokes(), 2u);
    EXPECT_FALSE(shown.IsOn());
    EXPECT_FALSE(Tools().GetTool<Paint>()->IsVisible());
    shown.SetIsOn(true);

    Move(way[0]);
    Squeeze(1);
    Move(way[1]);
    Tools().DeleteToolInstances(ToolType::Paint);
    EXPECT_EQ(Strokes(), 0u);
    Move(way[2]);
    Move(way[3]);
    Squeeze(0);
    EXPECT_LE(Strokes(), 1u);
    OnHand<Button>("Settings/Paint/Header/DeleteAll").Click();
    RunFor(0.1f);
    EXPECT_EQ(Strokes(), 0u);
}

TEST_F(ToolsInVolumeTest, ADamagedRecordLeavesTheOthers) {
    PlacePin(InScan({0, 0, 0}), "Here");
    Open("Distance");
    Measure100();
    const std::string saved = Tools().SaveToolData();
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
    const auto repeated = [](int count, const std::string& element) {
        std::string list = element;
        for (int i = 1; i < count; ++i)
            list += "," + element;
        return "[" + list + "]";
    };
    const auto exceeded = [](const std::string& marks) {
        return Brantor::Tools::VolumeLimits::AreExceeded("[{\"_ID\":\"Any\"," + marks + "}]");
    };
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

TEST_F(ToolsInVolumeTest, TheRoomWorksWithTheSameTools) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Open("Paint");
    room.sent.clear();
    Open("Pins");
    std::vector<std::pair<int, int>> switched;
    for (const auto& [key, values] : room.sent) {
        if (key == ToolActions::Activate.Key())
            switched.emplace_back(*values.at("ToolType").As<std::int32_t>(),
                                  *values.at("FuncID").As<std::int32_t>());
    }
    EXPECT_EQ(switched, (std::vector<std::pair<int, int>>{{13, 8}, {11, 9}}));

    const auto receive = [&](const auto& action, const auto&... values) {
        room.OnReceived(action.Key(), action.Named(values...));
        RunFor(0.1f);
    };
    const auto paint = std::int32_t(ToolType::Paint), pin = std::int32_t(ToolType::Pin),
               distance = std::int32_t(ToolType::Distance);
    room.sent.clear();
    for (const float x : {-0.05f, 0.0f, 0.05f}) {
        receive(ToolActions::Place, true, false, InScan({x, 0, 0}), Vector3(0), paint, std::nullopt);
        receive(ToolActions::Place, true, false, InScan({x, 0, 0}), Vector3(0), distance, std::nullopt);
    }
    receive(ToolActions::Place, true, true, InScan({0.05f, 0, 0}), std::nullopt, distance, "100.00 mm");
    receive(ToolActions::Place, false, false, InScan({0, 0, 0}), Vector3(0), pin, std::nullopt);
    EXPECT_EQ(Strokes(), 1u);
    EXPECT_EQ(Measured(), "100.00 mm");
    ASSERT_EQ(Pins().size(), 1u);
    receive(ToolActions::WritePin, pin, "Theirs", 0);
    receive(ToolActions::WritePin, pin, "Nobody's", 7);
    EXPECT_EQ(Pins()[0]->PinText(), "Theirs");
    receive(ToolActions::MovePoint, InScan({0.15f, 0, 0}), 0, false, "");
    receive(ToolActions::MovePoint, InScan({0.15f, 0, 0}), 2, false, "");
    EXPECT_EQ(Measured(), "200.00 mm");
    receive(ToolActions::SetColor, pin, Color{0, 0, 1, 1});
    EXPECT_EQ(Tools().GetTool<Brantor::Tools::Pin>()->ToolColor(), (Color{0, 0, 1, 1}));
    const float size = Tools().GetTool<Paint>()->BrushSize();
    receive(ToolActions::SizeBrush, 1, paint, std::nullopt);
    EXPECT_GT(Tools().GetTool<Paint>()->BrushSize(), size);
    receive(ToolActions::Remove, false, pin, false);
    EXPECT_FALSE(OnHand<Toggle>("Settings/Pins/Header/Shown").IsOn());
    receive(ToolActions::Activate, paint, 8);
    EXPECT_TRUE(IsSeen("Settings/Paint") || Tools().ActiveTool() == ToolType::Paint);
    EXPECT_TRUE(room.sent.empty()) << "nothing goes back";
    receive(ToolActions::Remove, true, distance, false);
    EXPECT_TRUE(Tools().GetTool<Distance>()->Pairs().empty());
}
