/*
 * Feeds the program with room messages that are odd, damaged or far too large, and checks that it
 * goes on working. Villain invents values for the known actions, repeats overheard ones, damages
 * some of the encoded messages and passes them to a FakeRoom. The longer tests enter as master so
 * that the program sends its own state, let the villain overhear it, and then become a member
 * before the messages come in. Two further tests send chosen oversized messages and check the
 * limits on what is kept. Another two check that the villain's list of actions covers what the
 * modules listen to.
 */
#include "anatomy/ActionsManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "core/ModuleSwitch.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMLoader.h"
#include "dicom/room/ColorActions.h"
#include "dicom/room/ScanActions.h"
#include "dicom/tools/ToolActions.h"
#include "multiuser/avatars/AvatarActions.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/SharedNotes.h"
#include "tools/Spawner.h"
#include "tools/TraceActions.h"
#include "ultrasound/SharedPicture.h"
#include "ultrasound/UltrasoundManager.h"

#include <functional>
#include <limits>
#include <random>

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
        // An action that a module listens to has to be in this list, or among those overheard in
        // ExpectToKnowAllModules, otherwise the tests that compare the two fail.
        Learn(Mode, ModeAlone, Regional, Merge, Micro, MicroDissect, System, Gender, MuscleLevel, Outline,
              SearchResult, Reset, TopographicSubsystem, TopographicReset, TopographicLines, ShowAction,
              StopAnimation, PlayAnimation, LoopAnimation, BodyLeft, BodyPosition, BodyRotation, BodyScale,
              DragPart, Zoom, ViewFace, FocusItem, Flight, Select, Deselect, MultiSelect, MultiSelectPart,
              MultiSelectSelection, HideSelected, HidePart, Isolate, Fade, FadeOther, ResetPartTool,
              ResetMicroscopic, FeatureMode, MapSelect, MapDeselect, MapHighlight, ClinicalList, ClinicalNote,
              CadaverList, CadaverImage, OpenTool, ToolStep, ToolInHand, ToolObjectSize, ToolDensity,
              ToolBrushSize, ToolColor, SpawnMark, ToolShown, ClearMarks, PaintShown, PaintLine, PaintPoint,
              PaintClear, DissolveStart, DissolveLine, DissolveCut, DissolveOpen, DissolvePlane,
              DissolveSystem, DissolveReset, Explode, ExplodeLevel, WebOpen, WebAddress, DiagramExpand,
              DiagramSelect, DicomRenderMode, DicomShadersReset, DicomDensity, DicomTissue, DicomSlice(0),
              DicomSlice(1), DicomSlice(2), DicomSliceReset, DicomCutoffMode, DicomCutoffScale,
              DicomCutoffPosition, DicomCutoffReset, DicomSlicePose, DicomSliceHandReset, DicomSliceClosed,
              DicomCutoffPose, DicomCutoffSwitched, DicomDrag, ProbePose, ProbeType, ProbeSetting, ProbeReset,
              SwitchRights, SwitchMic, MicSwitched, WorkspaceMissed, LoadingScreen, ScanActions::Dataset,
              ScanActions::Scene, ScanActions::Preset, ScanActions::Loaded, ColorActions::SchemeChanged,
              ColorActions::SchemeReset, ColorActions::NodeSelected, ColorActions::NodeColored,
              ToolActions::Place, ToolActions::Release, ToolActions::Remove, ToolActions::SetColor,
              ToolActions::SizeBrush, ToolActions::WritePin, ToolActions::MovePoint, AvatarActions::Shown,
              AvatarActions::Poses, Ultrasound::SharedPicture, Tools::SharedNotes, Tools::ChangedNote,
              Tools::TraceActions::WholeLine, Tools::TraceActions::LineNames, Tools::TraceActions::MarkNames);
        // One message without any values for every receiver, under the first key of its range: 0,
        // then KeysPerReceiver, then twice that.
        for (int key = 0; key < Wire::ReceiverCount * Wire::KeysPerReceiver; key += Wire::KeysPerReceiver)
            _ideas.push_back([key] { return std::pair(key, NetValues()); });
    }
    /// What others have sent, to say it in a damaged form.
    void Overhear(const std::vector<std::pair<int, NetValues>>& sent) {
        // Each action is copied into its idea, so it stays the same when the room sends more or
        // clears its list.
        for (const auto& action : sent)
            _ideas.push_back([action] { return action; });
    }
    // The tests add names that exist in the opened body, since an unknown name is probably turned
    // down early and reaches little code. The list is read at the moment a value is invented, so
    // later additions count for ideas that were learned before.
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

    bool Knows(AllStateactions::Receiver receiver, const RoomFunction& function) const {
        return std::ranges::count(_known, std::pair(receiver, function)) > 0;
    }

    // One step: pick an idea, encode it, perhaps damage the bytes, and let the room hear it. The
    // values thus take the way through the decoder, unlike in the tests that call OnReceived with
    // finished values.
    void Act() {
        const auto [key, values] = Any(_ideas)();
        const Result<std::string> sound = Wire::ToMessage({.key = key, .values = values});
        if (!sound)
            return; // nobody could send it
        std::string message = *sound;
        // One message in three is damaged, at 1, 2 or 8 places. The others arrive whole, so that
        // their values get past the decoder to the code behind it.
        if (Any<int>({0, 1, 2}) == 0) {
            for (int changes = Any<int>({1, 2, 8}); changes > 0; --changes) {
                const std::size_t at =
                    std::uniform_int_distribution<std::size_t>(4, message.size() - 1)(_random);
                // The low eight bits of the number are used. They can happen to equal the old
                // byte, and a place can be drawn twice, so fewer bytes may change than were
                // counted.
                message[at] = char(_random());
            }
        }
        _room.Hear(message);
    }

private:
    // Notes each action twice: its receiver and function for Knows, and an idea that invents new
    // values each time it is picked. The ideas hold a pointer to this object, so a Villain must
    // not be copied or moved once it has learned.
    template <class... Actions> void Learn(const Actions&... actions) {
        (_known.emplace_back(actions.receiver, actions.function), ...);
        (_ideas.push_back([this, actions] { return Invent(actions); }), ...);
    }
    template <class... Values> std::pair<int, NetValues> Invent(const RoomAction<Values...>& action) {
        // The type of each parameter picks an overload of Value by an empty tag, so an action with
        // a new type of parameter does not compile until there is a Value for it. Vectors and
        // optionals are put together from the overload of their element.
        return {action.Key(), action.Named(Value(std::type_identity<Values>())...)};
    }

    template <class T> const T& Any(const std::vector<T>& choice) {
        // The choice must not be empty: size() - 1 would wrap around to the largest number and the
        // index would lie outside.
        return choice[std::uniform_int_distribution<std::size_t>(0, choice.size() - 1)(_random)];
    }
    // Returns a copy, because the vector made here is gone after the call and a reference into it
    // would dangle.
    template <class T> T Any(std::initializer_list<T> choice) { return Any(std::vector<T>(choice)); }

    bool Value(std::type_identity<bool>) { return Any<int>({0, 1}) == 1; }
    std::int32_t Value(std::type_identity<std::int32_t>) {
        constexpr std::int32_t Most = std::numeric_limits<std::int32_t>::max();
        // The least value is written as -Most - 1, that is -2147483647 - 1, which stays in range.
        // The small numbers are likely to be valid indices and modes, those at both ends to be
        // none.
        return Any<std::int32_t>({-Most - 1, -1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 16, 1000, Most});
    }
    float Value(std::type_identity<float>) {
        constexpr float Most = 1e7f; // that arrives
        // Besides the large ones there are the two zeros and 1e-38, which lies below the smallest
        // normal float and can turn into infinity when something is divided by it.
        return Any<float>({-Most, -100, -1, -0.1f, -0.0f, 0, 1e-38f, 0.01f, 0.5f, 1, 100, Most});
    }
    std::string Value(std::type_identity<std::string>) { return Any(texts); }
    Vector3 Value(std::type_identity<Vector3>) {
        constexpr std::type_identity<float> One;
        return {Value(One), Value(One), Value(One)};
    }
    Quaternion Value(std::type_identity<Quaternion>) {
        // All three have length 1, the last since 0.36 + 0.64 = 1. What they try is unusual turns,
        // not broken ones.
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
        // Both lists get the same number of points, possibly none. Their positions are drawn
        // freely, so they are neither sorted nor kept between 0 and 1.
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
    Tools::ScreenNoteData Value(std::type_identity<Tools::ScreenNoteData>) {
        constexpr std::type_identity<float> One;
        return {{Value(One), Value(One)},
                {Value(One), Value(One)},
                Any(texts),
                std::uint8_t(Any<int>({0, 1, 255})),
                Any(texts),
                Anatomy::ModelModes(Any<int>({0, 1, 2, 99}))};
    }
    template <class T> std::vector<T> Value(std::type_identity<std::vector<T>>) {
        // One element is invented and then repeated, so large lists cost few draws. Lists within
        // lists multiply: 1000 lines of 1000 points each are a million points in one message.
        return std::vector<T>(Any<std::size_t>({0, 1, 3, 1000}), Value(std::type_identity<T>()));
    }
    template <class T> std::optional<T> Value(std::type_identity<std::optional<T>>) {
        return Value(std::type_identity<bool>()) ? std::optional(Value(std::type_identity<T>()))
                                                 : std::nullopt;
    }

    // Held by reference, so the room has to outlive the villain.
    FakeRoom& _room;
    // Within one seed the draws follow the same sequence, so a failure can be met again by running
    // with the seed it had.
    std::mt19937 _random{std::uint32_t(testing::UnitTest::GetInstance()->random_seed())};
    // Functions rather than finished messages: an action that is picked twice comes with different
    // values.
    std::vector<std::function<std::pair<int, NetValues>()>> _ideas;
    std::vector<std::pair<AllStateactions::Receiver, RoomFunction>> _known;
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
        // 4 * 4 * 4 = 64 values, as many as the dimensions demand. All are equal, so this volume
        // has no range of values at all.
        dataset.Data.assign(64, 1000);
        DICOMLoader::Instance()->LoadSavedDICOM(*VolumeDataset::Checked(std::move(dataset)));
        RunFor(1);
    }
    /// From the lobby.
    void ExpectToKnowAllModules() {
        using All = AllStateactions;
        // What a host sends of himself, which the villain overhears.
        const std::pair<All::Receiver, RoomFunction> overheard[] = {{All::SetSceneData, {}},
                                                                    {All::SetChangedPartStateData, {}}};
        FakeRoom room;
        // This villain never acts here; he is only asked what he knows.
        const Villain villain(room);
        const struct {
            AppModule module;
            void (LobbyManager::*open)();
        } cases[] = {{AppModule::Anatomy, &LobbyManager::OpenAnatomy},
                     {AppModule::Dicom, &LobbyManager::OpenDICOM},
                     {AppModule::Ultrasound, &LobbyManager::OpenUltrasound}};
        for (const auto& [module, open] : cases) {
            (*LobbyManager::Instance().*open)();
            // The functions are read after the module has opened, because it binds its own on the
            // way.
            ASSERT_TRUE(WaitUntil([&] { return modules.back() == module; }));
            RunFor(1);
            const std::vector<std::pair<All::Receiver, RoomFunction>> bound = All::Bound();
            // A list that is nearly empty would let the loop below pass without having compared
            // anything.
            EXPECT_GT(bound.size(), 10u);
            for (const auto& [receiver, function] : bound)
                EXPECT_TRUE(villain.Knows(receiver, function) ||
                            std::ranges::count(overheard, std::pair(receiver, function)) > 0)
                    << receiver << " " << function.name << " in module " << int(module);
            // The next module is opened from the lobby again, so this one has to be gone first.
            ModuleSwitch::Current().Close(module);
            WaitForLobby();
        }
    }
    void Endure(Villain& villain) {
        constexpr int Actions = 400;
        // After the first action, four come in before time runs again. Of the 400 actions 100 are
        // followed by time: 5 of them by a second, for what needs longer, and 95 by 0.05 seconds,
        // together 9.75 seconds. Nothing is compared here; the tests that want to know more look
        // at the state afterwards.
        for (int action = 0; action < Actions; ++action) {
            villain.Act();
            if (action % 4 == 0) // several may come in a frame
                RunFor(action % 80 == 0 ? 1 : 0.05f);
        }
    }
};

TEST_F(HostileRoomTest, KnowsEveryAction) {
    OpenLobby({.service = "none"});
    ExpectToKnowAllModules();
}

TEST_F(HostileRoomTest, KnowsEveryActionInHeadsets) {
    OpenLobby({.product = ProductType::vr_windows, .service = "none"});
    ExpectToKnowAllModules();
}

TEST_F(HostileRoomTest, TheAnatomyModuleGoesOn) {
    OpenBody();
    // The order matters: as master the program sends its scene to whoever comes, which fills
    // room.sent. The villain overhears that, and only then does the program become a member, who
    // takes the scene from others.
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
    // For each system its id, a text in the form of a part's id, and its first part: S01 also
    // gives 01000000. The list of parts must not be empty, since front() is taken.
    for (const auto& [id, system] : body->_systemInfos)
        villain.texts.insert(villain.texts.end(), {id, id.substr(1) + "000000", system._PartListIds.front()});
    for (const auto& [id, subsystem] : body->_subSystemInfos)
        villain.texts.push_back(id);
    for (const auto& [id, part] : body->_SpawnedParts)
        villain.texts.push_back(id);
    Endure(villain);

    NetworkManager::Instance()->ForgetWaiting(); // what he has said and nobody has done yet
    Anatomy::AnatomyModule::Instance()->ResetAnatomy();
    // After all that was said, a reset must still bring back the femur, which shows that the
    // module can be used and not just that it runs.
    EXPECT_TRUE(WaitUntil([&] { return body->IsShown("N01710190"); }));
}

TEST_F(HostileRoomTest, WhatWouldFreezeTheProgramIsCutShort) {
    using namespace RoomActions;
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"late"});
    RunFor(1);
    // The scene that went to the newcomer serves as a pattern. It is complete and valid, so what
    // is changed in it below is all that is unusual about it.
    const auto scene = std::ranges::find_if(room.sent, [](const auto& sent) { return sent.first == 5300; });
    ASSERT_NE(scene, room.sent.end());
    NetValues many = scene->second;
    many["Behind"] = 0;
    room.BecomeMember();
    // Hands finished values to the room, without encoding them, so thousands of actions cost
    // little here.
    const auto say = [&](const auto& action, const auto&... values) {
        room.OnReceived(action.Key(), action.Named(values...));
    };
    const Tools::GenericToolsManager& tools = *Tools::GenericToolsManager::s_Instance();
    const Handle<Tools::PaintTool> paint = tools.Find<Tools::PaintTool>();

    std::string marked = "0.b.0";
    // 6000 is above both limits expected below, 5000 marks and 2000 lines. Every mark and line has
    // its own name, such as 0.a.7 and 3.a.7, so none replaces another. The scale and the width of
    // 1e6 are to be cut down as well.
    for (int i = 0; i < 6000; ++i) {
        const std::string mark = "0.a." + std::to_string(i), line = "3.a." + std::to_string(i);
        say(SpawnMark, Vector3(0, 1, 0), "N01710190", false, 0, mark, 0, Vector3(0), Vector3(0), 1e6f,
            Vector3(1));
        say(PaintLine, Vector3(1), 1e6f, line);
        say(PaintPoint, Vector3(1), line, 0);
        marked += " " + mark;
    }
    std::vector<Anatomy::ToolArtifact> marks;
    ASSERT_TRUE(WaitUntil([&] { // they wait for the tool
        marks = tools.Find<Tools::Spawner>()->GetToolArtifacts();
        // Waits for exactly 5000, so the last 1000 must have been turned down.
        return marks.size() == 5000;
    }));
    EXPECT_LT(marks[0]._LocalScale.x, 0.1f);
    EXPECT_EQ(paint->GetLines().size(), 2000u);
    EXPECT_LT(paint->GetLines()[0]._LineWidth, 1);
    // Removes all marks by one long list of names, which begins with one that was not given to any
    // of them. The lines go too, so the next check starts without those from above.
    say(ClearMarks, 0, marked);
    say(PaintClear, std::nullopt);

    // The same limit by another way: 3000 lines of one point each within one scene instead of one
    // by one. Their names follow in a message of their own, in the form 3.b.0:1 3.b.1:1 and so on.
    const std::vector<Tools::LineData> dots(3000, {._LinePoints = {Vector3(1)}});
    std::string names;
    for (std::size_t i = 0; i < dots.size(); ++i)
        names += "3.b." + std::to_string(i) + ":1 ";
    many["LineData"] = dots;
    many["Behind"] = 1;
    room.OnReceived(5300, many);
    say(Tools::TraceActions::LineNames, names, std::nullopt);
    EXPECT_TRUE(WaitUntil([&] { return paint->GetLines().size() == 2000; }));

    // A text of a million letters must neither keep the loading screen from appearing nor from
    // going away once the room has been left.
    say(LoadingScreen, true, std::string(1'000'000, 'W'));
    EXPECT_TRUE(WaitUntil([] { return IsLoading(); }));
    room.inRoom = false;
    EXPECT_TRUE(WaitUntil([] { return !IsLoading(); }));
}

TEST_F(HostileRoomTest, OneMessageStopsNobody) {
    using namespace Anatomy;
    using Tools::LineData, Tools::ScreenNoteData, Tools::ToolsUISceneElement;
    namespace Limits = Tools::Limits;
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.Come({"late"});
    RunFor(1);
    const auto sent = std::ranges::find_if(room.sent, [](const auto& sent) { return sent.first == 5300; });
    ASSERT_NE(sent, room.sent.end());
    NetValues whole = sent->second;
    std::string many;
    // The numbers from 0 to 499999 with a space behind each, which makes 3,388,890 characters in
    // one text.
    for (int name = 0; name < 500'000; ++name)
        many += std::to_string(name) + " ";
    whole["Behind"] = 0;
    // This goes into the pattern itself, so each case made from a scene carries the long list of
    // names in addition to its own member.
    whole["NoteNames"] = many;
    room.BecomeMember();
    using Messages = std::vector<std::pair<int, NetValues>>;
    // Copies the whole scene and exchanges one member, so that what goes wrong in a case can be
    // laid to that member.
    const auto scene = [&whole](const char* member, NetValue value) {
        NetValues values = whole;
        values[member] = std::move(value);
        return Messages{{5300, values}};
    };
    const auto notes = [](std::size_t count, std::size_t letters) {
        // Count and length are separate, so that many empty notes and fewer long ones can be
        // tried: 200 notes of 30,000 letters are 6 million letters.
        const ScreenNoteData note{._SizeDelta = {200, 100}, ._Text = std::string(letters, 'W')};
        return std::vector<ScreenNoteData>(count, note);
    };
    const auto shared = [&many](const std::vector<ScreenNoteData>& notes) {
        return Messages{{Tools::SharedNotes.Key(), Tools::SharedNotes.Named(notes, many, {}, many)}};
    };
    const auto changed = [&notes](const std::string& names, std::size_t letters) {
        const ScreenNoteData note = notes(1, letters).front();
        return Messages{{Tools::ChangedNote.Key(), Tools::ChangedNote.Named(names, note, {}, {})}};
    };
    const ToolArtifact mark{._PoolType = int(ToolsIds::Spur), ._PartId = "N01710190"};
    const LineData dot{._LinePoints = {Vector3(1)}};
    const FeatureMapInfo map{"N01710190", "", FeatureMapModes::Landmarks};
    std::string cuts;
    // Whole entries are added until the length is reached, so the text ends with a complete one
    // and is slightly longer than 5 million at most.
    while (cuts.size() < 5'000'000)
        cuts += SavedPart{"N01710190", false, Vector4(1, 0, 0, 0)}.ToText() + ";";
    PartStateData part;
    part._Id = "N01710190";
    const NetValues parts{{"ChangedParts", std::vector(50'000, part)}, {"StartChanged", true}};
    const struct {
        const char* what;
        Messages messages;
    } cases[] = {
        {"parts", {{5400, parts}, scene("ChangedPartsCount", 50'000).front()}},
        {"notes", shared(notes(100'000, 0))},
        {"long notes", shared(notes(200, 30'000))},
        {"one long note", changed("b1", 30'000)},
        {"names of notes", changed(many, 4000)},
        {"notes of a scene", scene("ScreenNoteData", notes(100'000, 0))},
        {"long notes of a scene", scene("ScreenNoteData", notes(200, 30'000))},
        {"maps", scene("FeatureMapInfos", std::vector(50'000, map))},
        {"marks", scene("ToolArtifacts", std::vector(50'000, mark))},
        {"strokes", scene("ToolArtifactsGroups", std::vector(100'000, ToolArtifactGroup{{mark}}))},
        {"empty strokes", scene("ToolArtifactsGroups", std::vector(100'000, ToolArtifactGroup()))},
        {"lines", scene("LineData", std::vector(100'000, dot))},
        {"a long line", scene("LineData", std::vector{LineData{._LinePoints = {500'000, Vector3(1)}}})},
        {"tools", scene("ToolsUISceneElements", std::vector(100'000, ToolsUISceneElement()))},
        {"parts that are cut", scene("CutParts", cuts)},
    };
    const Tools::GenericToolsManager& tools = *Tools::GenericToolsManager::s_Instance();
    const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    float place = 0;
    for (const auto& [what, messages] : cases) {
        for (const auto& [key, values] : messages) {
            // A message that could not be encoded would never reach anybody, and its case would
            // prove nothing.
            ASSERT_TRUE(Wire::ToMessage({.key = key, .values = values})) << what;
            room.OnReceived(key, values);
        }
        // The model is moved by a message behind the large one, so its arrival shows that the
        // large one has been dealt with. Each case goes 0.01 further, 0.01, 0.02 and so on, far
        // more than the tolerance of 0.0001, so the place of the last case cannot pass for the new
        // one.
        const Vector3 next(0, 1, place += 0.01f);
        room.OnReceived(RoomActions::BodyPosition.Key(), RoomActions::BodyPosition.Named(next, {}, {}));
        const auto hasMoved = [&] { return glm::distance(model.Position(), next) < 1e-4f; };
        // Counts frames instead of time, so a slow frame does not use up the patience. After 640
        // the case has failed.
        for (int frame = 0; frame < 640 && !hasMoved(); ++frame) // however long they take here
            Frame();
        EXPECT_TRUE(hasMoved()) << what;
        EXPECT_LE(Tools::ScreenNoteManager::Instance()->_ScreenNotes().size(), Limits::Notes) << what;
        // Single marks and strokes share one limit, hence the sum. Nothing is cleared between the
        // cases, so what earlier ones left counts as well.
        EXPECT_LE(tools.Find<Tools::Spawner>()->GetToolArtifacts().size() +
                      tools.Find<Tools::Spawner>()->GetToolArtifactsGroups().size(),
                  Limits::Marks)
            << what;
        EXPECT_LE(tools.Find<Tools::PaintTool>()->GetLines().size(), Limits::Lines) << what;
        // And whoever saves this can open it.
        EXPECT_TRUE(ReadScene(ToSceneDocument(WorkSpaceSceneManager::Instance()->SaveSceneData()))) << what;
    }
}

TEST_F(HostileRoomTest, TheDicomViewerGoesOn) {
    OpenVolume({.service = "none"});
    FakeRoom& room = FakeRoom::EnterAsMaster();
    DICOMColorManager& colors = *DICOMColorManager::Instance();
    // These changes are made as master so that they are sent. The five calls are expected to leave
    // five messages, which gives the villain valid color actions to repeat and damage.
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
    // Nothing is overheard here: the villain has just what he invents, and the program listens as
    // a member.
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
    // What a newcomer is told about the module. If that changes, this number has to change too.
    EXPECT_EQ(room.sent.size(), 9u);
    Villain villain(room);
    villain.Overhear(room.sent);
    room.BecomeMember();
    Endure(villain);

    const Ultrasound::UltrasoundManager& module = *Ultrasound::UltrasoundManager::Instance();
    // A plain, valid message after everything else. It can take effect only if the module still
    // listens.
    room.OnReceived(8600, {{"ProbeSetting", 0}, {"Value", 0.08f}});
    EXPECT_TRUE(WaitUntil([&] { // behind all that the villain has said
        // The villain may have chosen another probe, whose greatest depth is smaller: with 0.05
        // the depth ends at 0.05, with 0.2 at the 0.08 that was sent.
        return module.CurrentDepth == std::min(0.08f, module.CurrentProbeSettings.MaxDepth);
    })) << module.CurrentDepth;
}
