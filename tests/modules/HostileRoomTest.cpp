#include "anatomy/ActionsManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "core/ModuleSwitch.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMLoader.h"
#include "dicom/room/ColorActions.h"
#include "dicom/room/ScanActions.h"
#include "dicom/tools/ToolActions.h"
#include "engine/files/Files.h"
#include "multiuser/avatars/AvatarActions.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/SceneXML.h"
#include "tests/Paths.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/Spawner.h"
#include "ultrasound/SharedPicture.h"
#include "ultrasound/UltrasoundManager.h"

#include <functional>
#include <limits>
#include <random>
#include <set>

using namespace Engine;
using namespace Brantor;
using Anatomy::AnatomyDataManager;

namespace {

/// Somebody whose actions the room brings and who means harm. With `--gtest_shuffle` he has other ideas each
/// time.
class Villain {
public:
    explicit Villain(FakeRoom& room) : _room(room) {
        using namespace RoomActions;
        Learn(Mode, Regional, Merge, Micro, MicroDissect, System, Gender, MuscleLevel, Outline, SearchResult,
              Reset, TopographicSubsystem, TopographicReset, TopographicLines, ShowAction, StopAnimation,
              PlayAnimation, LoopAnimation, BodyPosition, BodyRotation, BodyScale, DragPart, Zoom, ViewFace,
              FocusItem, Select, Deselect, MultiSelect, MultiSelectPart, MultiSelectSelection, HideSelected,
              Isolate, Fade, FadeOther, ResetPartTool, ResetMicroscopic, FeatureMode, MapSelect, MapDeselect,
              MapHighlight, ClinicalList, ClinicalNote, CadaverList, CadaverImage, OpenTool, ToolStep,
              ToolObjectSize, ToolDensity, ToolBrushSize, ToolColor, SpawnMark, ToolShown, ClearMarks,
              PaintShown, PaintLine, PaintPoint, PaintClear, DissolveStart, DissolveLine, DissolveCut,
              DissolveOpen, DissolvePlane, DissolveSystem, DissolveReset, Explode, ExplodeLevel, WebOpen,
              WebAddress, DiagramExpand, DiagramSelect, DicomRenderMode, DicomShadersReset, DicomDensity,
              DicomTissue, DicomSlice(0), DicomSlice(1), DicomSlice(2), DicomSliceReset, DicomCutoffMode,
              DicomCutoffScale, DicomCutoffPosition, DicomCutoffReset, DicomSlicePose, DicomSliceHandReset,
              DicomSliceClosed, DicomCutoffPose, DicomCutoffSwitched, DicomDrag, ProbePose, ProbeType,
              ProbeSetting, ProbeReset, SwitchRights, SwitchMic, MicSwitched, WorkspaceMissed, LoadingScreen,
              ScanActions::Dataset, ScanActions::Scene, ScanActions::Preset, ScanActions::Loaded,
              ColorActions::SchemeChanged, ColorActions::SchemeReset, ColorActions::NodeSelected,
              ColorActions::NodeColored, ToolActions::Activate, ToolActions::Place, ToolActions::Remove,
              ToolActions::SetColor, ToolActions::SizeBrush, ToolActions::WritePin, ToolActions::MovePoint,
              AvatarActions::Shown, AvatarActions::Poses, Ultrasound::SharedPicture);
        for (int key = 0; key < Wire::ReceiverCount * Wire::KeysPerReceiver; key += Wire::KeysPerReceiver)
            _ideas.push_back([key] { return std::pair(key, NetValues()); });
    }
    /// What others have sent, to say it in a damaged form.
    void Overhear(const std::vector<std::pair<int, NetValues>>& sent) {
        for (const auto& action : sent)
            _ideas.push_back([action] { return action; });
    }
    std::vector<std::string> texts = {"",
                                      "+",
                                      "-",
                                      "Max",
                                      "Landmarks",
                                      std::string(100'000, 'W'),
                                      std::string("\0\x1B[2J\n%s%n\xFF", 10),
                                      "../../../etc/passwd",
                                      "file:///etc/passwd",
                                      "\U0001F468\u200D\U0001F469\u202E"};

    void Act() {
        const auto [key, values] = Any(_ideas)();
        std::string message = *Wire::ToMessage({.key = key, .values = values});
        if (Any<int>({0, 1, 2}) == 0) {
            for (int changes = Any<int>({1, 2, 8}); changes > 0; --changes) {
                const std::size_t at =
                    std::uniform_int_distribution<std::size_t>(4, message.size() - 1)(_random);
                message[at] = char(_random());
            }
        }
        _room.Hear(message);
    }

private:
    template <class... Actions> void Learn(const Actions&... actions) {
        (_ideas.push_back([this, actions] { return Invent(actions); }), ...);
    }
    template <class... Values> std::pair<int, NetValues> Invent(const RoomAction<Values...>& action) {
        return {action.Key(), action.Named(Value(std::type_identity<Values>())...)};
    }

    template <class T> const T& Any(const std::vector<T>& choice) {
        return choice[std::uniform_int_distribution<std::size_t>(0, choice.size() - 1)(_random)];
    }
    template <class T> T Any(std::initializer_list<T> choice) { return Any(std::vector<T>(choice)); }

    bool Value(std::type_identity<bool>) { return Any<int>({0, 1}) == 1; }
    std::int32_t Value(std::type_identity<std::int32_t>) {
        constexpr std::int32_t Most = std::numeric_limits<std::int32_t>::max();
        return Any<std::int32_t>({-Most - 1, -1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 16, 1000, Most});
    }
    float Value(std::type_identity<float>) {
        constexpr float Most = 1e7f; // that arrives
        return Any<float>({-Most, -100, -1, -0.1f, -0.0f, 0, 1e-38f, 0.01f, 0.5f, 1, 100, Most});
    }
    std::string Value(std::type_identity<std::string>) { return Any(texts); }
    Vector3 Value(std::type_identity<Vector3>) {
        constexpr std::type_identity<float> One;
        return {Value(One), Value(One), Value(One)};
    }
    Quaternion Value(std::type_identity<Quaternion>) {
        return Any<Quaternion>({{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 0.6f, 0.8f}});
    }
    Color Value(std::type_identity<Color>) {
        constexpr std::type_identity<float> One;
        return {Value(One), Value(One), Value(One), Value(One)};
    }
    DICOMVolumePreset Value(std::type_identity<DICOMVolumePreset>) {
        constexpr std::type_identity<float> One;
        constexpr std::type_identity<Vector3> Place;
        constexpr std::type_identity<Quaternion> Turn;
        return {VolumeRenderMode(Any<int>({0, 1, 7})),
                Value(Place),
                Value(Place),
                Value(Place),
                Value(Turn),
                Value(One),
                Value(One),
                Value(One),
                Value(One),
                Value(Place),
                Value(Turn),
                {}};
    }
    TransferFunctionDatabase::TF1DSerialisationData
    Value(std::type_identity<TransferFunctionDatabase::TF1DSerialisationData>) {
        TransferFunctionDatabase::TF1DSerialisationData colors;
        for (int points = Any<int>({0, 1, 2, 500}); points > 0; --points) {
            colors.colourPoints.push_back({Value(std::type_identity<float>()), Color::White()});
            colors.alphaPoints.push_back({Value(std::type_identity<float>()), Any<float>({-1, 0, 1, 1e6f})});
        }
        return colors;
    }
    DICOMVolumeScene Value(std::type_identity<DICOMVolumeScene>) {
        DICOMVolumeScene scene;
        scene._SlicingEnabled = Any<int>({0, 1}) == 1;
        scene._CutoffEnabled = Any<int>({0, 1}) == 1;
        scene._SliceAngle = SlicingPlaneAngle(Any<int>({0, 1, 2, 3, -1}));
        scene._CutOutMode = CutoutType(Any<int>({0, 1, 2}));
        for (Vector3* place :
             {&scene._SlicingPanelPosition, &scene._CutOutBoxPosition, &scene._CutOutBoxScale})
            *place = Value(std::type_identity<Vector3>());
        return scene;
    }
    Tools::LineData Value(std::type_identity<Tools::LineData>) {
        return {Value(std::type_identity<Color>()), Value(std::type_identity<float>()),
                Value(std::type_identity<std::vector<Vector3>>())};
    }
    template <class T> std::vector<T> Value(std::type_identity<std::vector<T>>) {
        return std::vector<T>(Any<std::size_t>({0, 1, 3, 1000}), Value(std::type_identity<T>()));
    }
    template <class T> std::optional<T> Value(std::type_identity<std::optional<T>>) {
        return Value(std::type_identity<bool>()) ? std::optional(Value(std::type_identity<T>()))
                                                 : std::nullopt;
    }

    FakeRoom& _room;
    std::mt19937 _random{std::uint32_t(testing::UnitTest::GetInstance()->random_seed())};
    std::vector<std::function<std::pair<int, NetValues>()>> _ideas;
};

} // namespace

/// With pictures, since much of what was taken shows its effect only there.
class HostileRoomTest : public BodyInterfaceTest {
protected:
    HostileRoomTest() : BodyInterfaceTest(StartOptions{.size = {320, 180}}) {}

    void OpenVolume(AppOptions options) {
        OpenLobby(std::move(options));
        LobbyManager::Instance()->OpenDICOM();
        ASSERT_TRUE(WaitUntil([] { return ModuleSwitch::Current()._AppModule == AppModule::Dicom; }));
        RunFor(1);
        VolumeDataset dataset;
        dataset.dimX = dataset.dimY = dataset.dimZ = 4;
        dataset.scaleX = dataset.scaleY = dataset.scaleZ = 250;
        dataset.Data.assign(64, 1000);
        DICOMLoader::Instance()->LoadSavedDICOM(*VolumeDataset::Checked(std::move(dataset)));
        RunFor(1);
    }
    void Endure(Villain& villain) {
        constexpr int Actions = 400;
        for (int action = 0; action < Actions; ++action) {
            villain.Act();
            if (action % 4 == 0) // several may come in a frame
                RunFor(action % 80 == 0 ? 1 : 0.05f);
        }
    }
};

TEST(HostileRoom, KnowsEveryAction) {
    const std::filesystem::path root = TestData().parent_path().parent_path();
    const std::string own = *ReadFile(root / "tests/modules/HostileRoomTest.cpp");
    const std::size_t begin = own.find("Learn("), end = own.find(");", begin);
    std::set<std::string> known;
    for (std::size_t i = begin; i < end; ++i) {
        const std::size_t behind = own.find_first_of(" ,():\n", i);
        known.insert(own.substr(i, behind - i));
        i = behind;
    }
    constexpr std::string_view OnlyOverheard[] = {"ChangedParts"}; // what a host sends of himself
    int count = 0;
    for (const auto& folder : std::filesystem::directory_iterator(root)) {
        const std::string name = folder.path().filename().string();
        if (!folder.is_directory() || name == "build" || name == "tests" || name.starts_with("."))
            continue;
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            if (file.path().extension() != ".h" && file.path().extension() != ".cpp")
                continue;
            const std::string text = *ReadFile(file.path());
            constexpr std::string_view Declaration = "constexpr RoomAction<";
            for (std::size_t at = text.find(Declaration); at != text.npos; at = text.find(Declaration, at)) {
                at += Declaration.size();
                for (int open = 1; open > 0; ++at)
                    open += text[at] == '<' ? 1 : text[at] == '>' ? -1 : 0;
                at = text.find_first_not_of(" \n", at);
                const std::string action = text.substr(at, text.find_first_of("({ ", at) - at);
                EXPECT_TRUE(std::ranges::count(OnlyOverheard, action) || known.contains(action))
                    << action << " of " << file.path();
                ++count;
            }
        }
    }
    EXPECT_GT(count, 90);
}

TEST_F(HostileRoomTest, TheAnatomyModuleGoesOn) {
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"late"});
    RunFor(1);
    Villain villain(room);
    villain.Overhear(room.sent);
    room.BecomeMember();
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    for (const char* function : {"Systems", "Regional", "Topographic", "Microscopic", "Actions", "Diagram"})
        villain.texts.emplace_back(function);
    for (const auto& view : RegionalManager::Instance()->_regionalXmlFiles)
        villain.texts.push_back(view.name);
    for (const auto& [id, address] : Anatomy::MicroscopicManager::Instance()->_RemoteAssetMicroscopic)
        villain.texts.push_back(id);
    for (const auto& [id, file] : Anatomy::ActionsManager::Instance()->ActionXmlFiles())
        villain.texts.push_back(id);
    for (const auto& [id, system] : body->_systemInfos)
        villain.texts.insert(villain.texts.end(), {id, id.substr(1) + "000000", system._PartListIds.front()});
    for (const auto& [id, subsystem] : body->_subSystemInfos)
        villain.texts.push_back(id);
    for (const auto& [id, part] : body->_SpawnedParts)
        villain.texts.push_back(id);
    Endure(villain);

    NetworkManager::Instance()->ForgetWaiting(); // what he has said and nobody has done yet
    Anatomy::AnatomyModule::Instance()->ResetAnatomy();
    EXPECT_TRUE(WaitUntil([&] { return body->IsShown("N01710190"); }));
}

TEST_F(HostileRoomTest, WhatWouldFreezeTheProgramIsCutShort) {
    using namespace RoomActions;
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"late"});
    RunFor(1);
    const auto scene = std::ranges::find_if(room.sent, [](const auto& sent) { return sent.first == 5300; });
    ASSERT_NE(scene, room.sent.end());
    NetValues many = scene->second;
    room.BecomeMember();
    const auto say = [&](const auto& action, const auto&... values) {
        room.OnReceived(action.Key(), action.Named(values...));
    };
    const Tools::GenericToolsManager& tools = *Tools::GenericToolsManager::s_Instance();
    const Handle<Tools::PaintTool> paint = tools.Find<Tools::PaintTool>();

    say(OpenTool, 0);
    say(ToolObjectSize, 1e6f);
    for (int i = 0; i < 6000; ++i) {
        say(SpawnMark, Vector3(0, 1, 0), "N01710190", false, std::optional<Vector3>(),
            std::optional<float>());
        say(PaintLine, Vector3(1), 1e6f);
        say(PaintPoint, Vector3(1));
    }
    std::vector<Anatomy::ToolArtifact> marks;
    ASSERT_TRUE(WaitUntil([&] { // they wait for the tool
        marks = tools.Find<Tools::Spawner>()->GetToolArtifacts();
        return marks.size() == 5000;
    }));
    EXPECT_LT(marks[0]._LocalScale.x, 0.1f);
    EXPECT_EQ(paint->GetLines().size(), 2000u);
    EXPECT_LT(paint->GetLines()[0]._LineWidth, 1);
    say(ClearMarks);
    say(PaintClear);

    many["LineData"] = std::vector<Tools::LineData>(3000, {._LinePoints = {Vector3(1)}});
    room.OnReceived(5300, many);
    EXPECT_TRUE(WaitUntil([&] { return paint->GetLines().size() == 2000; }));

    say(LoadingScreen, true, std::string(1'000'000, 'W'));
    EXPECT_TRUE(WaitUntil([] { return IsLoading(); }));
    room.inRoom = false;
    EXPECT_TRUE(WaitUntil([] { return !IsLoading(); }));
}

TEST_F(HostileRoomTest, TheDicomViewerGoesOn) {
    OpenVolume({.service = "none"});
    FakeRoom& room = FakeRoom::EnterAsMaster();
    DICOMColorManager& colors = *DICOMColorManager::Instance();
    colors.AddColorSchemeNode(0.5f, 0.5f);
    colors.SetCurrentColorSchemeNode(1);
    colors.UpdateCurrentNodeColor({1, 0, 0, 1});
    colors.EndMoving(1);
    (void)colors.ResetColorScheme();
    EXPECT_EQ(room.sent.size(), 5u);
    Villain villain(room);
    villain.Overhear(room.sent);
    room.BecomeMember();
    Endure(villain);
}

TEST_F(HostileRoomTest, TheDicomViewerInAHeadsetGoesOn) {
    OpenVolume({.product = ProductType::vr_windows, .service = "none"});
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Villain villain(room);
    room.BecomeMember();
    Endure(villain);
}

TEST_F(HostileRoomTest, TheUltrasoundInAHeadsetGoesOn) {
    OpenLobby({.product = ProductType::vr_windows, .service = "none"});
    LobbyManager::Instance()->OpenUltrasound();
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Ultrasound; }));
    RunFor(1);
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Villain villain(room);
    room.BecomeMember();
    Endure(villain);
}

TEST_F(HostileRoomTest, TheUltrasoundGoesOn) {
    OpenLobby();
    LobbyManager::Instance()->OpenUltrasound();
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Ultrasound; }));
    RunFor(1);
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"late"});
    EXPECT_EQ(room.sent.size(), 8u);
    Villain villain(room);
    villain.Overhear(room.sent);
    room.BecomeMember();
    Endure(villain);

    const Ultrasound::UltrasoundManager& module = *Ultrasound::UltrasoundManager::Instance();
    room.OnReceived(8600, {{"ProbeSetting", 0}, {"Value", 0.08f}});
    EXPECT_TRUE(WaitUntil([&] { // behind all that the villain has said
        return module.CurrentDepth == std::min(0.08f, module.CurrentProbeSettings.MaxDepth);
    })) << module.CurrentDepth;
}
