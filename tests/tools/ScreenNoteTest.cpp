/*
 * Tests the notes that lie over the body on the screen, with their text, pictures and lines to
 * body parts. A test makes notes through the shared manager, acts on them with pointer, keys,
 * direct calls or messages from a room, lets time run so that changes take effect, and then reads
 * screen areas, saved data or sent messages. Saved and Load carry notes through a scene's XML and
 * back. FakeRoom plays the other members: OnReceived delivers their messages, and its sent list
 * collects what goes out from here. Two derived fixtures open the body as on a phone and on
 * tablets.
 */
#include "tools/notes/ScreenNote.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/Screen.h"
#include "engine/files/Files.h"
#include "engine/files/Xml.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/ScreenNoteManager.h"
#include "tools/SharedNotes.h"
#include "tools/notes/ImageScreenNoteManager.h"
#include "tools/notes/ScreenNoteLinePanel.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/ToastMessageUIManager.h"

#include <filesystem>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

namespace {

struct Notes {
    std::vector<ScreenNoteData> _ScreenNoteData;
    std::vector<ImageNoteData> _SceneImageByteArray;
    RECORD(Notes, _ScreenNoteData, _SceneImageByteArray)
};

// Areas that merely touch or overlap by a sliver do not count. A common area of 50 by 3 gives a
// smaller side of 3 and is no covering, one of 50 by 5 is.
bool IsCovering(const Rect& one, const Rect& other) {
    const Rect common = one.Intersection(other);
    return std::min(common.width, common.height) > 4;
}

const Camera& View() { return *CameraController::s_Instance()->_CameraRef; }

} // namespace

class ScreenNoteTest : public BodyInterfaceTest {
protected:
    ScreenNoteTest() = default;
    // Derived fixtures choose their screen here, in the constructor, because googletest calls
    // SetUp only afterwards and the body is opened there.
    explicit ScreenNoteTest(StartOptions options) : BodyInterfaceTest(std::move(options)) {}
    void SetUp() override {
        OpenBody();
        notes = ScreenNoteManager::Instance();
    }

    // The path starts below the note's own transform and must exist, since the result of Find is
    // used at once.
    Handle<SceneObject> In(const ScreenNote& note, const std::string& path) {
        return note.Transform().Find(path)->Object();
    }
    Vector2 EndOfLine(const ScreenNote& note) {
        return Vector2(note.Transform().Find("Line/End")->Position());
    }
    std::string Title(const ScreenNote& note) {
        return In(note, "Window/Header/Mask/Title")->Get<Label>()->Text();
    }
    // Starts at the handle in the footer, even if the line is already attached elsewhere, and
    // passes a point halfway so that the drag has a real move between press and release. The half
    // second afterwards lets the line settle on a part or return.
    void PullLine(const ScreenNote& note, const Vector2& to) {
        const Vector2 from = MiddleOf(*note.Transform().Find("Window/Footer/Handle"));
        Drag({from, (from + to) / 2.0f, to});
        RunFor(0.5f);
    }
    /// A note's own window lies beside the parts that tests use.
    Handle<ScreenNote> AddNote() {
        const Handle<ScreenNote> note = notes->CreateNewNote();
        note->Transform().SetLocalPosition(Vector3(60, 200, 0));
        RunFor(0.5f);
        return note;
    }
    static void ShowBones(bool areShown) { SystemsManager::Instance()->EnableSystem(areShown, "S01"); }
    /// All that scenes keep, once through their files.
    Notes Saved() {
        // Going through the XML text, and not just copying the structures, makes a field that is
        // lost in writing or reading show up as a difference in the tests.
        const std::string file = ToXml(Notes{notes->GetAllNotesData(), notes->_ImageNoteData()}, "Notes");
        return *FromXml<Notes>(file, "Notes");
    }
    void Load(const Notes& saved) {
        notes->CreateNotesFromScene(saved._ScreenNoteData, saved._SceneImageByteArray);
        RunFor(0.5f);
    }
    std::filesystem::path WritePicture(const std::string& name, std::uint8_t brightness) {
        // Two pixels in one row at four bytes each make the 8 bytes, all with the same value.
        // Different values of brightness thus give different pictures.
        const std::string png = ToPng({2, 1, std::vector<std::uint8_t>(8, brightness)});
        EXPECT_TRUE(WriteFile(Folder() / name, png));
        return Folder() / name;
    }

    const std::string femur = "N01710190";
    Handle<ScreenNoteManager> notes;
};

TEST_F(ScreenNoteTest, ANoteStaysWithItsPart) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    std::string piece; // of a part
    for (const auto& [id, info] : data->_subPartInfos) {
        // Takes the first sub-part that has a place on the screen. PartOnScreen gives no value for
        // the others, and the test needs a place to which it can pull the line.
        if (piece.empty() && PartOnScreen(id))
            piece = id;
    }
    for (const std::string& id : {femur, piece}) {
        SCOPED_TRACE(id);
        const Handle<ScreenNote> note = AddNote();
        const Vector2 place = PartOnScreen(id).value();
        // Cast before the line is pulled, at the very spot where it will end. The hit supplies the
        // collider and the corner of the triangle that the line's end is expected to follow.
        const auto hit = runtime->Single<Picking>()->Cast(View().ScreenToRay(place));
        PullLine(*note, place);
        EXPECT_EQ(note->_AttachedId(), id);
        EXPECT_EQ(Title(*note), Languages::LanguagesController::Instance()->ReturnTranslationofId(id));
        // The end snaps to a corner of the triangle that was hit and not to the pointer, hence the
        // wide tolerance of 40. Below, where the corner itself is the measure, 2 is enough.
        EXPECT_LT(glm::distance(EndOfLine(*note), place), 40) << "the corner of a triangle there";

        Engine::Transform& body = AnatomyModule::Instance()->_ModelHolder->Transform();
        const Quaternion upright = body.LocalRotation();
        for (const float turn : {10, 40}) {
            body.SetLocalRotation(FromEuler({0, turn, 0}));
            Frame();
            // The corner is given in the collider's own space, so converting it after the turn
            // tells where it has moved with the body.
            const Vector3 end = View().WorldToScreen(hit->collider->Transform().PointToWorld(hit->corner));
            EXPECT_LT(glm::distance(EndOfLine(*note), Vector2(end)), 2) << turn;
        }
        body.SetLocalRotation(upright);

        const Vector3 home = body.LocalPosition();
        // Lifts the body out of view. The note fades to an alpha of 0 and must let rays through,
        // or an unseen note would catch clicks meant for what lies behind it.
        body.SetLocalPosition(home + Vector3(0, 20, 0));
        RunFor(0.5f);
        EXPECT_EQ(note->Object().Get<GroupFade>()->Alpha(), 0);
        EXPECT_FALSE(note->Object().Get<GroupFade>()->BlocksRays());
        body.SetLocalPosition(home);
        RunFor(0.5f);
        EXPECT_EQ(note->Object().Get<GroupFade>()->Alpha(), 1);

        ShowBones(false);
        RunFor(2);
        // A hidden system switches the note's object off, which is more than the fading above. The
        // longer waits give the system time to disappear and return.
        EXPECT_FALSE(note->Object().IsActive());
        ShowBones(true);
        RunFor(3);
        EXPECT_TRUE(note->Object().IsActive());
        ClickOn(*note->Transform().Find("Window/Header/Tools/Close"));
        // The handle turns false once the note is gone. As it was the only one, the tool counts as
        // closed, too.
        EXPECT_FALSE(note);
        EXPECT_FALSE(GenericToolsManager::s_Instance()->AnyToolOpen());
        // Hides and shows the system once more without the note, so that whatever still listens to
        // the part has to cope with its absence. It also leaves the bones visible for the next id.
        ShowBones(false);
        RunFor(2);
        ShowBones(true);
        RunFor(3);
    }
}

TEST_F(ScreenNoteTest, ANewNoteTakesWhatIsTyped) {
    const Handle<ScreenNote> note = AddNote();
    // Nothing is clicked before the text arrives, so it can only reach the note if a new one takes
    // the focus by itself.
    runtime->Input().Feed({.kind = InputEvent::Kind::Text, .text = "pulse"});
    Frame();
    EXPECT_EQ(note->GetScreenNoteData()._Text, "pulse");
}

TEST_F(ScreenNoteTest, NobodyWritesMoreThanASceneMayHold) {
    AddNote();
    runtime->Input().Feed(
        {.kind = InputEvent::Kind::Text, .text = std::string(Limits::LettersOfNote + 100, 'W')});
    Frame();
    // Counts from 1 because AddNote has made the first one. After the loop the manager holds
    // exactly Limits::Notes, and the next request yields an empty handle.
    for (std::size_t count = 1; count < Limits::Notes; ++count)
        EXPECT_TRUE(notes->CreateNewNote());
    EXPECT_FALSE(notes->CreateNewNote());
    std::vector<ScreenNoteData> saved = notes->GetAllNotesData();
    EXPECT_EQ(saved.front()._Text.size(), Limits::LettersOfNote);
    // The same limits apply to saved scenes, so data from a full set of notes at its limits must
    // leave Shorten nothing to cut.
    EXPECT_FALSE(Limits::Shorten(saved));
}

TEST_F(ScreenNoteTest, ALineThatEndsNowhereComesBack) {
    const Handle<ScreenNote> note = AddNote();
    const SceneObject& howTo = note->Transform().Find("Window/Footer/Hint")->Object();
    EXPECT_TRUE(howTo.IsActive());
    PullLine(*note, PartOnScreen(femur).value());
    ASSERT_EQ(note->_AttachedId(), femur);
    EXPECT_FALSE(howTo.IsActive());
    // No part lies at this place. Letting go there also undoes the earlier attachment: the id
    // becomes empty, the hint and the plain title return, and the line's end goes back to the
    // handle.
    PullLine(*note, {500, 700});
    EXPECT_EQ(note->_AttachedId(), "");
    EXPECT_TRUE(howTo.IsActive());
    EXPECT_EQ(Title(*note), "Note");
    EXPECT_LT(
        glm::distance(EndOfLine(*note), Vector2(note->Transform().Find("Window/Footer/Handle")->Position())),
        0.01f);
}

TEST_F(ScreenNoteTest, NotesComeBackFromAScene) {
    const Handle<ScreenNote> first = AddNote(), second = AddNote();
    // Greek letters take more than one byte each in UTF-8, so this text shows whether the way
    // through the file keeps them whole.
    In(*first, "Window/Text")->Get<InputField>()->SetText("Μηριαίο οστό: δύο όγκοι");
    PullLine(*second, PartOnScreen(femur).value());
    const std::pair<Handle<ScreenNote>, std::uint8_t> pictures[] = {{first, 10}, {second, 200}};
    for (const auto& [note, brightness] : pictures) {
        // The folders \"10\" and \"200\" allow two different files with the same name. The notes
        // then hold \"scan\" and \"scan 2\", since pictures are matched to notes by name. The
        // ending in capitals has to be accepted as well.
        const std::string folder = std::to_string(brightness);
        notes->_ImageScreenNoteManager()->LoadSelectedImagePath(
            *note, WritePicture(folder + "/scan.PNG", brightness));
        RunFor(0.5f);
    }
    // The first note is saved while minimized, yet the size expected below is 340 by 300: the data
    // keep the size of the opened note.
    In(*first, "Window/Header/Tools/Minimize")->Get<Toggle>()->SetIsOn(true);
    first->Transform().SetLocalPosition(Vector3(60, 80, 0));
    second->Transform().SetLocalPosition(Vector3(60, -240, 0));
    RunFor(0.5f);
    const Notes saved = Saved();
    // Removes the notes first, so that what is found after Load can only come from the saved data.
    GenericToolsManager::s_Instance()->ResetTools();
    EXPECT_TRUE(notes->GetAllNotesData().empty());
    Load(saved);

    const Notes again = Saved();
    EXPECT_EQ(ToXml(again, "Notes"), ToXml(saved, "Notes"));
    ASSERT_EQ(again._ScreenNoteData.size(), 2u);
    EXPECT_EQ(again._ScreenNoteData[0]._Text, "Μηριαίο οστό: δύο όγκοι");
    EXPECT_EQ(again._ScreenNoteData[0]._SizeDelta, Vector2(340, 300));
    EXPECT_EQ(again._ScreenNoteData[1]._PartId, femur);
    ASSERT_EQ(again._SceneImageByteArray.size(), 2u);
    EXPECT_EQ(again._SceneImageByteArray[0]._ImageName, "scan");
    EXPECT_EQ(again._SceneImageByteArray[1]._ImageName, "scan 2");
    for (const Handle<ScreenNote>& note : notes->_ScreenNotes())
        EXPECT_TRUE(note->_ScreenNoteImage->Sprite());
}

TEST_F(ScreenNoteTest, ANoteFromAWiderScreenDoesNotCoverTheSystems) {
    ScreenNoteData data;
    data._LocalPosition = {2000, 0};
    // A place 2000 to the right is beyond the list of systems. The note has to be moved back until
    // its right edge lies close to the left of that list: at most 20 away, with 0.1 allowed for
    // rounding.
    Load({{data}, {}});
    const Rect systems = AreaOnScreen(CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Object()),
               note = AreaOnScreen(notes->_ScreenNotes().front()->Object());
    EXPECT_LE(note.Right(), systems.x + 0.1f);
    EXPECT_GT(note.Right(), systems.x - 20);
}

TEST_F(ScreenNoteTest, ALineLeadsToTheSameSpotAfterTheModelHasTurned) {
    const Engine::Transform& part = AnatomyDataManager::Instance()->SpawnedObject(femur)->Transform();
    notes->CreateNewNoteAndAttachToTransform(part);
    Engine::Transform& model = *AnatomyDataManager::Instance()->_ModelHolder();
    // Multiplying from the left turns the model by 120 degrees about the world's vertical axis, on
    // top of the rotation it already has.
    model.SetRotation(FromEuler({0, 120, 0}) * model.Rotation());
    RunFor(0.5f);
    // Measured after the turn. Loading must find the same place again from data relative to the
    // part, as a stored place in the world would only fit the model as it stood when the note was
    // attached.
    const Vector2 before = EndOfLine(*notes->_ScreenNotes().front());
    Load(Saved());
    EXPECT_LT(glm::distance(EndOfLine(*notes->_ScreenNotes().front()), before), 1);
    ShowBones(false);
    RunFor(1);
    ShowBones(true);
    RunFor(3);
    EXPECT_LT(glm::distance(EndOfLine(*notes->_ScreenNotes().front()), before), 1) << "back in the scene";
}

TEST_F(ScreenNoteTest, ANoteOnATissueWaitsForItsModel) {
    const std::string piece = "MI07001001";
    ScreenNoteData data;
    data._PartId = piece;
    data._Mode = ModelModes::Micro;
    Load({{data}, {}});
    const Handle<ScreenNote> note = notes->_ScreenNotes().front();
    EXPECT_FALSE(note->Object().IsActive());
    // Until this model is there the note exists but stays inactive, as its part has nothing to be
    // attached to.
    MicroscopicManager::Instance()->CacheMicroFromScene("MI07001000", false);
    // Goes to the tissue, back to the body and to the tissue again, so that the note has to
    // appear, vanish and appear a second time.
    for (const ModelModes mode : {ModelModes::Micro, ModelModes::Model, ModelModes::Micro}) {
        AnatomyModule::Instance()->ChangeModelMode(mode);
        RunFor(3);
        EXPECT_EQ(note->Object().IsActive(), mode == ModelModes::Micro);
    }
    EXPECT_EQ(Saved()._ScreenNoteData.front()._PartId, piece);
}

TEST_F(ScreenNoteTest, OthersInTheRoomSeeNotesAsTheyAreWritten) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    RunFor(1);
    Handle<ScreenNote> note = AddNote();
    const auto write = [&](const std::string& text) {
        In(*note, "Window/Text")->Get<InputField>()->SetText(text);
        // Long enough for a change to be sent, so that each call to write leaves its own trace in
        // the room's list.
        RunFor(1.5f);
    };
    write("Look");
    const Vector3 spot(1, 2, 3);
    note->AttachTransform(AnatomyDataManager::Instance()->SpawnedObject(femur)->Transform(), spot);
    write("Look here");
    // Takes the messages out and leaves the list empty. They are played back below as if they came
    // from someone else, which tests sending and receiving against each other.
    const auto sent = std::exchange(room.sent, {});
    ASSERT_GE(sent.size(), 2u);

    notes->CloseAllNotes();
    room.BecomeMember();
    NetworkManager::State().ClientWithPrivileges = true; // who could send something back
    RunFor(1);
    // Closing the notes and changing roles may send messages of their own. They are dropped here,
    // so that the list later shows only what receiving brought about.
    room.sent.clear();
    for (const auto& [key, values] : sent) {
        room.OnReceived(key, values);
        RunFor(1.5f);
    }
    // Several messages about the same note must change one note and not add another each time.
    ASSERT_EQ(notes->_ScreenNotes().size(), 1u);
    EXPECT_EQ(notes->GetAllNotesData()[0]._Text, "Look here");
    EXPECT_EQ(notes->GetAllNotesData()[0]._Hitpos, spot);
    // Received changes are not sent back, even by a member with the right to do so. Otherwise two
    // members could answer each other without end.
    EXPECT_TRUE(room.sent.empty());
    note = notes->_ScreenNotes()[0];
    write("Where?");
    EXPECT_EQ(room.sent.size(), 1u);
}

TEST_F(ScreenNoteTest, WhoOnlyWatchesChangesNothingAlsoLater) {
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Anatomy")});
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    // The notes of the room may only be played in once the workspace has arrived, so the test
    // waits for that and not for a fixed time.
    ASSERT_TRUE(WaitUntil([] { return !NetworkManager::Instance()->IsAwaitingWorkspace(); }));
    const ScreenNoteData theirs{._LocalPosition = {-300, 200}, ._SizeDelta = {340, 116}, ._Text = "Look"};
    const auto hear = [&](const ScreenNoteData& note) {
        room.OnReceived(SharedNotes.Key(), SharedNotes.Named({note}, "b1", {}, {}));
        RunFor(1.5f);
    };
    hear(theirs);
    const Handle<ScreenNote> note = notes->_ScreenNotes().at(0);
    ClickOn(*note->Transform().Find("Window/Text"));
    Feed({.kind = InputEvent::Kind::Text, .text = "out"});
    ClickOn(*note->Transform().Find("Window/Header/Tools/Close"));
    // Without rights neither typing nor the close button has an effect: the handle still holds the
    // note and its text is unchanged.
    ASSERT_TRUE(note);
    EXPECT_EQ(note->GetScreenNoteData()._Text, "Look");

    const Vector2 header = MiddleOf(*note->Transform().Find("Window/Header/Mask"));
    // Moving a note by its header stays possible for someone who only watches, but it counts on
    // this screen alone.
    Drag({header, header + Vector2(50, 50), header + Vector2(100, 80)});
    const Vector3 moved = note->Transform().LocalPosition();
    EXPECT_NE(Vector2(moved), theirs._LocalPosition);
    ScreenNoteData more = theirs;
    more._Text += " here";
    // Brings the longer text together with the old position. The text is taken over, while the
    // note stays where it was dragged to.
    hear(more);
    EXPECT_EQ(note->Transform().LocalPosition(), moved) << "where he has put it";

    room.GiveRights();
    RunFor(1);
    // Gaining rights must not send what was moved before, or the others would see their note jump.
    EXPECT_TRUE(room.sent.empty());
    AddNote();
    RunFor(1);
    EXPECT_EQ(room.sent.size(), 1u) << "the new one";
    // The assignment inside the call also changes more, which now reads \"Look here, please\" and
    // serves as the expected text from here on.
    In(*note, "Window/Text")->Get<InputField>()->SetText(more._Text += ", please");
    RunFor(1);
    ASSERT_EQ(room.sent.size(), 2u);
    const auto sent = AllStateactions::Find<ScreenNoteData>(room.sent[1].second, "ScreenNoteData");
    ASSERT_TRUE(sent);
    EXPECT_EQ(sent->_Text, more._Text);
    // The message carries the position that the room knows, (-300, 200), and not the one to which
    // the note was dragged here.
    EXPECT_EQ(sent->_LocalPosition, theirs._LocalPosition);

    // The rights go before any frame has run, so this text was not sent yet. The note returns to
    // the last text that the room has.
    In(*note, "Window/Text")->Get<InputField>()->SetText("Half a wo");
    room.GiveRights(false);
    EXPECT_EQ(note->GetScreenNoteData()._Text, more._Text) << "the others never had it";
}

TEST_F(ScreenNoteTest, PicturesStayWhileOthersAddAndCloseNotes) {
    const auto write = [this](const Handle<ScreenNote>& note, const std::string& text) {
        In(*note, "Window/Text")->Get<InputField>()->SetText(text);
    };
    write(AddNote(), "First");
    const Handle<ScreenNote> note = AddNote();
    write(note, "With a picture");
    notes->_ImageScreenNoteManager()->LoadSelectedImagePath(*note, WritePicture("femur.png", 100));
    RunFor(0.5f);
    ASSERT_TRUE(note->Picture());
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto receive = [&](const std::string& closed, const std::string& added) {
        // Builds the whole list as another member would send it: the room's present notes, less
        // the closed one, plus a new one. An empty closed removes nothing, as no note here has an
        // empty text.
        std::vector<ScreenNoteData> theirs = notes->NotesForRoom();
        std::erase_if(theirs, [&](const ScreenNoteData& data) { return data._Text == closed; });
        // The name has to differ for each added note. It comes from the closed text, so the first
        // call gives \"b\" and the second \"bFirst\".
        theirs.push_back({._SizeDelta = {300, 100}, ._Text = added, ._Name = "b" + closed});
        room.OnReceived(SharedNotes.Key(), SharedNotes.Named(theirs, NamesOf(theirs), {}, {}));
        RunFor(0.5f);
        std::vector<std::string> seen;
        for (const Handle<ScreenNote>& each : notes->_ScreenNotes())
            seen.push_back(each->GetScreenNoteData()._Text);
        // Sorted because the test asks which notes are there and not in which order.
        std::ranges::sort(seen);
        return seen;
    };
    using Texts = std::vector<std::string>;
    EXPECT_EQ(receive("", "Theirs"), (Texts{"First", "Theirs", "With a picture"}));
    EXPECT_EQ(receive("First", "Theirs, too"), (Texts{"Theirs", "Theirs, too", "With a picture"}));
    // The old handle must still hold. A note built anew from the room's data would have lost its
    // picture, which those data do not carry.
    ASSERT_TRUE(note);
    EXPECT_TRUE(note->Picture());
    EXPECT_EQ(note->GetScreenNoteData()._Text, "With a picture");
}

TEST_F(ScreenNoteTest, APictureStaysHereWhateverOthersDoWithTheirNote) {
    Handle<ScreenNote> note = AddNote();
    const std::string name = note->Name();
    const float height = note->GetScreenNoteData()._SizeDelta.y;
    notes->_ImageScreenNoteManager()->LoadSelectedImagePath(*note, WritePicture("femur.png", 100));
    FakeRoom& room = FakeRoom::EnterAsMaster();
    RunFor(1);
    ScreenNoteData theirs = notes->NotesForRoom().at(0);
    // The height was noted before the picture was loaded. The picture makes the note taller on
    // this screen, while the room still gets the earlier height.
    EXPECT_EQ(theirs._SizeDelta.y, height) << "they have no picture to make room for";
    // Data without a value mean that the note was closed. A name with an ending such as \".Place\"
    // tells which side of the note has changed.
    const auto hear = [&](const std::string& names, const std::optional<ScreenNoteData>& data) {
        room.OnReceived(ChangedNote.Key(), ChangedNote.Named(names, data, {}, {}));
        RunFor(3);
    };
    const auto expectPicture = [&](const char* when) {
        ASSERT_EQ(notes->_ScreenNotes().size(), 1u) << when;
        // Fetched again each time, because a note that was closed and brought back is a new object
        // and the old handle is empty.
        note = notes->_ScreenNotes()[0];
        EXPECT_TRUE(note->IsImageShown() && note->_ScreenNoteImage->Sprite()) << when;
        EXPECT_EQ(note->GetScreenNoteData()._SizeDelta.y, 300) << when;
        EXPECT_EQ(notes->NotesForRoom()[0]._SizeDelta.y, theirs._SizeDelta.y) << when;
    };
    // Others make the note 20 higher. Here the height with the picture stays 300, and the room's
    // value must come back out exactly as it was received.
    theirs._SizeDelta.y += 20;
    hear(name + ".Place", theirs);
    expectPicture("They make it higher");
    hear(name, {});
    EXPECT_TRUE(notes->_ScreenNotes().empty());
    hear(name, theirs);
    expectPicture("They close it and bring it back");
}

TEST_F(ScreenNoteTest, TheBinGivesNotesBack) {
    GenericToolsManager& tools = *GenericToolsManager::s_Instance();
    const auto texts = [this] {
        std::string all;
        for (const Handle<ScreenNote>& note : notes->_ScreenNotes())
            all += note->GetScreenNoteData()._Text + (note->Picture() ? " with a picture. " : ". ");
        return all;
    };
    FakeRoom& room = FakeRoom::EnterAsMaster();
    for (const char* text : {"First", "Second"})
        In(*AddNote(), "Window/Text")->Get<InputField>()->SetText(text);
    notes->_ImageScreenNoteManager()->LoadSelectedImagePath(*notes->_ScreenNotes()[1],
                                                            WritePicture("femur.png", 100));
    RunFor(1);
    // Takes the focus from the note's text field, so that the keys below are meant for the tools
    // and not for the text.
    runtime->Pointing().Focus(nullptr);
    const std::string all = texts(), names = NamesOf(notes->NotesForRoom());
    EXPECT_EQ(all, "First. Second with a picture. ");
    // Clearing both notes is one step, so a single Ctrl+Z below brings both back, in their order
    // and with the picture.
    tools.ClearTool(ToolsIds::ScreenNotes);
    RunFor(1);
    EXPECT_EQ(texts(), "");
    room.sent.clear();
    PressKeys({Key::Control, Key::Z});
    RunFor(1);
    EXPECT_EQ(texts(), all);
    EXPECT_EQ(room.sent.size(), 2u) << "the others get them, too";
    // The names must be the old ones. Under new names the other members could no longer tell which
    // of their pictures belongs to which note.
    EXPECT_EQ(NamesOf(notes->NotesForRoom()), names) << "with which they find their pictures";
    PressKeys({Key::Control, Key::Y});
    EXPECT_EQ(texts(), "");
    PressKeys({Key::Control, Key::Z});
    // A second Ctrl+Z in a row must change nothing, neither doubling the notes nor removing them.
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(texts(), all);
}

TEST_F(ScreenNoteTest, WhatIsNoPictureIsRefused) {
    const Handle<ScreenNote> note = AddNote();
    ASSERT_TRUE(WriteFile(Folder() / "damaged.jpg", "no picture"));
    // The first file holds a proper picture and is refused for its ending alone. The second has a
    // permitted ending but no picture inside, and the third does not exist, yet both get the same
    // answer.
    const std::pair<std::filesystem::path, const char*> cases[] = {
        {WritePicture("right.jpeg", 1), "The file you selected is not type of .jpg or .png "},
        {Folder() / "damaged.jpg", "This picture can’t be shown."},
        {Folder() / "missing.png", "This picture can’t be shown."},
    };
    for (const auto& [file, answer] : cases) {
        notes->_ImageScreenNoteManager()->LoadSelectedImagePath(*note, file);
        RunFor(0.25f);
        EXPECT_EQ(ToastMessageUIManager::Instance()->Object().FindInChildren<Label>()->Text(),
                  Languages::LanguagesController::Instance()->ReturnTranslationofId(answer));
        EXPECT_FALSE(note->Picture());
        EXPECT_FALSE(note->IsImageShown());
    }
}

TEST_F(ScreenNoteTest, NotesMakeRoomForWindowsThatOpenLater) {
    const auto& windows = *CanvasUIReferencesHolder::s_Instance();
    const SceneObject& regional = windows._RegionalPanel->Transform().Find("Window")->Object();
    // Opens the window once just to learn where it appears, then closes it, so that the note can
    // be put exactly there.
    Switch("Regional", true);
    RunFor(3);
    const Vector2 place = AreaOnScreen(regional).Center();
    Switch("Regional", false);
    RunFor(3);
    const Handle<ScreenNote> note = notes->CreateNewNote();
    note->Transform().SetPosition(Vector3(place, 0)); // as the user puts it
    runtime->Pointing().Focus(nullptr);
    RunFor(2);
    const Vector2 home = AreaOnScreen(note->Object()).Position();
    // Both are kept: the area on the screen tells whether the note gives way and returns, the
    // saved place whether giving way leaks into the data.
    const Vector2 saved = note->GetScreenNoteData()._LocalPosition;

    Switch("Regional", true);
    RunFor(3);
    ASSERT_TRUE(IsSeen(regional));
    EXPECT_FALSE(IsCovering(AreaOnScreen(note->Object()), AreaOnScreen(regional)));
    // Giving way is only for the eye. If the data followed, a scene saved now would keep the
    // displaced position for good.
    EXPECT_EQ(note->GetScreenNoteData()._LocalPosition, saved) << "it comes back";
    Switch("Regional", false);
    RunFor(3);
    EXPECT_LT(glm::distance(AreaOnScreen(note->Object()).Position(), home), 0.1f);
}

TEST_F(ScreenNoteTest, ANewNoteIsSeenWithTheOthers) {
    GenericToolsManager& tools = *GenericToolsManager::s_Instance();
    const Handle<ScreenNote> old = AddNote();
    runtime->Pointing().Focus(nullptr); // he clicks elsewhere
    tools.ShowTool(ToolsIds::ScreenNotes, false);
    EXPECT_FALSE(old->Object().IsActive());
    const Handle<ScreenNote> added = AddNote();
    // Adding a note shows the whole tool again, so the hidden one returns with it.
    EXPECT_TRUE(old->Object().IsActive());
    notes->CloseNote(*added);
    // One of two notes is left, which keeps the tool open until it is cleared.
    EXPECT_TRUE(tools.AnyToolOpen());
    tools.ClearTool(ToolsIds::ScreenNotes);
    EXPECT_FALSE(tools.AnyToolOpen());
}

TEST_F(ScreenNoteTest, AHandPullsTheLine) {
    const Handle<ScreenNote> note = AddNote();
    const Ray ray = View().ScreenToRay(PartOnScreen(femur).value());
    // The distance from the camera to the bone along this ray. The hand is placed on the same ray
    // and looks along it, so only its distance from the bone varies.
    const float distance = runtime->Single<Picking>()->Cast(ray)->distance;
    SceneObject& hand = Scene().Create("Hand");
    hand.Transform().SetLocalRotation(LookAlong(ray.direction));
    ScreenNoteLinePanel& handle = *In(*note, "Window/Footer/Handle")->Get<ScreenNoteLinePanel>();
    // The hand reaches the bone from 0.4 but no longer from 0.6, so the limit lies in between. The
    // order matters: the second release also has to detach the line that the first one attached.
    const std::pair<float, std::string> cases[] = {{0.4f, femur}, {0.6f, ""}}; // metres before the bone
    for (const auto& [away, id] : cases) {
        hand.Transform().SetPosition(ray.At(distance - away));
        handle.OnGrab(hand.Transform());
        // One frame between grabbing and letting go lets the line follow the hand to its new
        // place.
        Frame();
        handle.OnGrabRelease();
        EXPECT_EQ(note->_AttachedId(), id) << away;
    }
}

class ScreenNotePhoneTest : public ScreenNoteTest {
protected:
    ScreenNotePhoneTest() : ScreenNoteTest({.size = {1080, 2340}, .dotsPerInch = 420, .drawing = false}) {}
    void SetUp() override {
        OpenBody({.product = ProductType::android, .service = "none"});
        notes = ScreenNoteManager::Instance();
    }
};

// On this phone notes are not shown and cannot be made, but the manager still holds their data. A
// scene that is loaded and saved there, or changed by others in a room, must not lose them.
TEST_F(ScreenNotePhoneTest, APhoneKeepsTheNotesOfAScene) {
    Notes saved;
    saved._ScreenNoteData.push_back({._SizeDelta = {300, 200}, ._Text = "Later", ._ImageName = "scan"});
    // These three bytes are no picture at all, so they only come back unchanged if they are passed
    // on without being decoded.
    saved._SceneImageByteArray.push_back({"scan", {1, 2, 3}});
    Load(saved);
    EXPECT_TRUE(notes->_ScreenNotes().empty());
    EXPECT_FALSE(notes->CreateNewNote());
    EXPECT_EQ(ToXml(Saved(), "Notes"), ToXml(saved, "Notes"));

    FakeRoom& room = FakeRoom::EnterAsMaster();
    const std::string name = notes->NotesForRoom()[0]._Name;
    const auto hear = [&](const std::string& names, const std::optional<ScreenNoteData>& theirs) {
        room.OnReceived(ChangedNote.Key(), ChangedNote.Named(names, theirs, {}, {}));
    };
    // Only the text is named as changed. The size and picture name in this message are just
    // defaults, and the kept ones must survive them.
    hear(name + ".Text", ScreenNoteData{._Text = "Now"});
    hear("b1", ScreenNoteData{._SizeDelta = {300, 100}, ._Text = "Theirs"});
    hear("b2", ScreenNoteData{._SizeDelta = {300, 100}, ._Text = "Closed"});
    // Closes the note added one line before, so that only \"b1\" is left beside the scene's own
    // note.
    hear("b2", {});
    saved._ScreenNoteData[0]._Text = "Now";
    saved._ScreenNoteData.push_back({._SizeDelta = {300, 100}, ._Text = "Theirs", ._IsLoose = false});
    EXPECT_EQ(ToXml(Saved(), "Notes"), ToXml(saved, "Notes"));
    GenericToolsManager::s_Instance()->ResetTools();
    EXPECT_TRUE(notes->GetAllNotesData().empty());
}

/// On tablets of all shapes, whose controls are larger.
class ScreenNoteTabletTest : public ScreenNoteTest, public testing::WithParamInterface<Vector2> {
protected:
    // The parameter can already be read here, because googletest sets it before it constructs the
    // fixture.
    ScreenNoteTabletTest() : ScreenNoteTest({.size = GetParam(), .dotsPerInch = 132, .drawing = false}) {}
    void SetUp() override {
        OpenBody({.product = ProductType::ios, .service = "none"});
        notes = ScreenNoteManager::Instance();
    }
    /// All its buttons can be tapped and lie within its header, which lies beside the list of systems.
    void ExpectInReach(const ScreenNote& note, const std::string& which) {
        const Rect header = AreaOnScreen(*In(note, "Window/Header")),
                   systems = AreaOnScreen(CanvasUIReferencesHolder::s_Instance()->_SystemsPanel->Object());
        // The y of an area grows upwards: y is the lower edge and Top the upper one, so both ends
        // of the header are checked against the screen. The 0.1 absorbs rounding.
        EXPECT_GE(header.x, -0.1f) << which;
        EXPECT_GE(header.y, 0) << which;
        EXPECT_LE(header.Top(), GetParam().y + 0.1f) << which;
        EXPECT_FALSE(IsCovering(header, systems)) << which;
        for (const char* name : {"Colors", "Picture", "Minimize", "Close"}) {
            const Handle<SceneObject> button = In(note, std::string("Window/Header/Tools/") + name);
            const Rect area = AreaOnScreen(*button);
            EXPECT_GE(area.x, header.x) << which << name;
            EXPECT_LE(area.Right(), header.Right()) << which << name;
            const auto hits = runtime->Pointing().HitsAt(area.Center());
            // Ends the helper if nothing is hit, since front must not be called on an empty list.
            ASSERT_FALSE(hits.empty()) << which << name;
            // The first hit may be an icon inside the button, hence the check with IsWithin. A hit
            // outside it would mean that something else covers the button.
            EXPECT_TRUE(hits.front().object->Transform().IsWithin(button->Transform())) << which << name;
        }
    }
};

TEST_P(ScreenNoteTabletTest, AllButtonsStayInReach) {
    for (int count = 0; count < 10; ++count) { // they come to lie anywhere
        const Handle<ScreenNote> note = notes->CreateNewNote();
        RunFor(0.1f);
        ExpectInReach(*note, "a new one");
        notes->CloseNote(*note);
    }
    const std::pair<const char*, ScreenNoteData> cases[] = {
        {"from a larger screen", {._LocalPosition = {1500, -900}, ._SizeDelta = {340, 116}}},
        {"from its other side", {._LocalPosition = {-1500, 900}, ._SizeDelta = {340, 116}}},
        {"wider than this screen", {._LocalPosition = {0, 0}, ._SizeDelta = {2000, 1500}}},
        {"as narrow as mice can make it", {._LocalPosition = {0, 0}, ._SizeDelta = {200, 65}}}};
    for (const auto& [which, data] : cases) {
        Load({{data}, {}});
        ExpectInReach(*notes->_ScreenNotes().front(), which);
        notes->CloseAllNotes();
    }
    const Handle<ScreenNote> note = notes->CreateNewNote();
    RunFor(0.5f);
    const Vector2 corner = MiddleOf(*note->Transform().Find("Window/Footer/Corner"));
    // Pulls the corner 300 to the left, so that the note gets as narrow as it can be made here,
    // and all four buttons must still fit.
    Drag({corner, corner - Vector2(300, 0)});
    RunFor(0.5f);
    ExpectInReach(*note, "made narrow");
    // Swaps width and height. A tablet of 1180 by 820 is then 820 wide, so the header's right edge
    // must not lie beyond the former height.
    runtime->Screen().SetResolution({GetParam().y, GetParam().x}, false);
    RunFor(1);
    EXPECT_LE(AreaOnScreen(*In(*note, "Window/Header")).Right(), GetParam().y) << "the tablet was turned";
}

// Fitting a note to this screen must stay a local matter. If the fitted place were sent, a small
// tablet would move and shrink the note for everyone in the room.
TEST_P(ScreenNoteTabletTest, WhereItFitsOnThisScreenNobodyElseHears) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const ScreenNoteData wide{._LocalPosition = {1500, -900}, ._SizeDelta = {900, 116}, ._Text = "Look"};
    room.OnReceived(ChangedNote.Key(), ChangedNote.Named("b1", wide, {}, {}));
    RunFor(1);
    // Turning the tablet makes the note be fitted a second time, and this must not send anything
    // either.
    runtime->Screen().SetResolution({GetParam().y, GetParam().x}, false);
    RunFor(2);
    EXPECT_TRUE(room.sent.empty());
    In(*notes->_ScreenNotes().at(0), "Window/Text")->Get<InputField>()->SetText("Look here");
    RunFor(1);
    ASSERT_EQ(room.sent.size(), 1u);
    const auto sent = AllStateactions::Find<ScreenNoteData>(room.sent[0].second, "ScreenNoteData");
    // A real change of the text does go out, and with it the place and size as they were received,
    // (1500, -900) and 900 by 116, though the note is shown differently here.
    EXPECT_EQ(sent->_LocalPosition, wide._LocalPosition);
    EXPECT_EQ(sent->_SizeDelta, wide._SizeDelta);
}

// One size is wider than high and the other higher than wide. As the tests also turn the tablet,
// both directions of turning are covered.
INSTANTIATE_TEST_SUITE_P(Sizes, ScreenNoteTabletTest,
                         testing::Values(Vector2(1180, 820), Vector2(768, 1024)));
