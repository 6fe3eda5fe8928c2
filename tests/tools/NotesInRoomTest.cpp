/*
 * Plays one user of a shared room against a model of what everybody else sees, and checks that
 * both end with the same notes. What the user does lands in the sent list of the fake room and
 * reaches the model only when Serve is called, while Hear gives a message of the others to the
 * model and the user at once. The tests thus decide whose change comes first in the server's
 * order. Told turns either side into text for comparison, which makes sense only after everything
 * sent has been served.
 */
#include "tools/notes/NotesInRoom.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/Text.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/PartOnScreen.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/ScreenNoteManager.h"
#include "tools/ToolWindows.h"
#include "tools/notes/ScreenNote.h"

#include <functional>
#include <map>
#include <random>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

namespace {

constexpr const char* Femur = "N01710190";

/// The notes of everybody who only follows, in the server's order.
struct OthersNotes {
    std::map<std::string, ScreenNoteData, std::less<>> all;

    // Applies one message as a plain follower would. A reset empties the list, and keys other than
    // the one for changed notes are passed over.
    void Take(int key, const NetValues& values) {
        if (key == RoomActions::Reset.Key())
            all.clear();
        if (key != ChangedNote.Key())
            return;
        const auto data = AllStateactions::Find<ScreenNoteData>(values, "ScreenNoteData");
        // One message may name several notes, divided by spaces, each with or without a side:
        // "b1.Text b2" changes the text of b1 and replaces b2 as a whole.
        for (const std::string_view entry : Split(*AllStateactions::Find<std::string>(values, "Name"), ' ')) {
            const auto [name, side] = SplitOnce(entry, '.');
            const auto known = all.find(name);
            // No data means that the note was closed. With data, a name that is not known takes
            // the whole note even if only a side was named, so a change that arrives after a
            // closing brings the note back. The name is taken from the message, since the data may
            // carry none.
            if (!data)
                all.erase(std::string(name));
            else if (known == all.end() || side.empty())
                all.insert_or_assign(std::string(name), *data).first->second._Name = name;
            else
                CopySide(FromName<NoteSide>(side).value(), *data, known->second);
        }
    }
    // The map is sorted by name, so the text does not depend on the order in which notes were
    // made.
    std::string Told() const {
        std::string told;
        for (const auto& [name, note] : all)
            told += Tell(note);
        return told;
    }
    // Of the position only x counts, and size and spot on the part are left out; differences in
    // those do not show in Told.
    static std::string Tell(const ScreenNoteData& note) {
        return note._Name + " \"" + note._Text + "\" " + std::to_string(note._ColorIndex) + " " +
               ToText(note._LocalPosition.x) + " " + note._PartId + "\n";
    }
};

} // namespace

/// A teacher, and others who may write, too. What he sends reaches the server when the test says so.
class NotesInRoomTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenBody();
        room = &FakeRoom::EnterAsMaster();
        // The pupil may act as well, so what comes from that id counts as allowed.
        room->players = {{FakeRoom::Self}, {.userId = "pupil", .mayAct = true}};
        notes = ScreenNoteManager::Instance();
        RunFor(1);
        // Whatever was sent on entering is served now, so each test starts with nothing on its
        // way.
        Serve();
    }

    // One event for each letter with a tenth of a second between them, as if typed by hand. An
    // empty string does nothing, which some cases below rely on.
    void Write(const std::string& letters) {
        for (const char letter : letters) {
            runtime->Input().Feed({.kind = InputEvent::Kind::Text, .text = std::string(1, letter)});
            RunFor(0.1f);
        }
    }
    // The types are taken from the action alone because type_identity_t keeps the values out of
    // deduction; that is why callers can write {} for one. What this user has sent but the test
    // has not served yet comes after this message in the server's order.
    template <class... Values>
    void Hear(const RoomAction<Values...>& action, const std::type_identity_t<Values>&... values) {
        others.Take(action.Key(), action.Named(values...));
        room->OnReceived(action.Key(), action.Named(values...), "pupil");
    }
    /// All that this user has sent comes before what he hears next.
    void Serve() {
        // Goes on where the last call stopped, so no message reaches the others twice. Only then
        // is the user told that his actions were taken, which lets him know that his changes have
        // their place in the order.
        for (; served < room->sent.size(); ++served)
            others.Take(room->sent[served].first, room->sent[served].second);
        room->OnTaken(room->actionsSent);
    }
    // Uses the same type as the others' side, so both are sorted and written in the same way.
    std::string Told() {
        OthersNotes here;
        for (const ScreenNoteData& note : notes->NotesForRoom())
            here.all[note._Name] = note;
        return here.Told();
    }
    // A new note has the keyboard, so the letters go into it.
    Handle<ScreenNote> Open(const std::string& text) {
        const Handle<ScreenNote> note = notes->CreateNewNote();
        Write(text);
        return note;
    }
    static ScreenNoteData Saying(const std::string& text) {
        return {._LocalPosition = {-200, 100}, ._SizeDelta = {340, 116}, ._Text = text};
    }

    FakeRoom* room = nullptr;
    OthersNotes others;
    // How many entries of the sent list have already reached the others.
    std::size_t served = 0;
    Handle<ScreenNoteManager> notes;
};

TEST_F(NotesInRoomTest, WhoeverWritesGoesOnWhateverOthersDo) {
    using namespace RoomActions;
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"add a note", [&] { Hear(ChangedNote, "b1", Saying("Theirs"), {}, {}); }},
        {"change it", [&] { Hear(ChangedNote, "b1.Text", Saying("Still theirs"), {}, {}); }},
        {"close it", [&] { Hear(ChangedNote, "b1", {}, {}, {}); }},
        {"turn to something else", [&] { Hear(BodyPosition, Vector3(0, 20, 0), {}, {}); }},
        {"hide all notes", [&] { Hear(ToolShown, false, int(ToolsIds::ScreenNotes)); }},
        {"switch the part off", [&] { Hear(RoomActions::System, "S01", false, {}); }},
        {"begin anew", [&] { Hear(Reset, true); }},
        {"send their workspace",
         [&] {
             // Somebody coming late makes this user send his workspace. The same message is then
             // handed back as if the pupil had sent it, while the note is still being written.
             room->Come({"late"});
             RunFor(0.1f);
             const auto scene = std::ranges::find(room->sent, 5300, &std::pair<int, NetValues>::first);
             ASSERT_NE(scene, room->sent.end());
             room->OnReceived(5300, scene->second, "pupil");
         }},
    };
    for (const auto& [what, act] : cases) {
        const Handle<ScreenNote> note = Open("the");
        note->AttachTransform(AnatomyDataManager::Instance()->SpawnedObject(Femur)->Transform());
        // Long enough for the first word to be sent before the others act.
        RunFor(0.6f);
        act();
        Write(" longest");
        RunFor(2);
        Write(" bone");
        RunFor(2);
        // The handle turns false when its note is gone, so this has to be settled before the note
        // is used below.
        ASSERT_TRUE(note) << what;
        EXPECT_TRUE(note->IsTyping() && note->Object().IsActive()) << what;
        EXPECT_EQ(note->GetScreenNoteData()._Text, "the longest bone") << what;
        Serve();
        EXPECT_EQ(Told(), others.Told()) << what;
        EXPECT_TRUE(others.all.contains(note->Name())) << what;
        // The close and the reset leave both sides without notes for the next case.
        notes->CloseNote(*note);
        Hear(Reset, true);
        RunFor(3);
    }
}

TEST_F(NotesInRoomTest, TheLaterOneOfTwoInANoteHoldsForAll) {
    // The cases differ in whether his "knee" is served before the others act and whether he types
    // on afterwards. Unserved, it comes later and wins over "hip"; served, it loses. If he goes on
    // typing, his own text counts again: "knee" and "s" make "knees", even after a closing.
    const struct {
        const char* what;
        bool isServed;      // before the others act
        const char* theirs; // null: they close it
        const char* thenTyped;
        const char* inTheEnd;
    } cases[] = {
        {"he was later", false, "hip", "", "knee"},
        {"they were later", true, "hip", "", "hip"},
        {"he goes on", true, "hip", "s", "knees"},
        {"closed before he wrote", false, nullptr, "", "knee"},
        {"closed after that", true, nullptr, "", nullptr},
        {"closed while he writes", true, nullptr, "s", "knees"},
    };
    for (const auto& [what, isServed, theirs, thenTyped, inTheEnd] : cases) {
        const Handle<ScreenNote> note = Open("knee");
        const std::string name = note->Name();
        RunFor(0.6f);
        if (isServed)
            Serve();
        if (theirs)
            Hear(ChangedNote, name + ".Text", Saying(theirs), {}, {});
        else
            Hear(ChangedNote, name, {}, {}, {});
        RunFor(0.3f);
        // Whatever has arrived, the note he is writing in stays visible for now; who was later is
        // settled below.
        EXPECT_EQ(note->Object().IsActive(), true) << what << ": under his hand nothing changes";
        Write(thenTyped);
        RunFor(3);
        Serve();
        EXPECT_EQ(Told(), others.Told()) << what;
        EXPECT_EQ(bool(note), bool(inTheEnd)) << what;
        // A failed expectation does not end the test, so both have to be checked before the note
        // and the text are used.
        if (note && inTheEnd) {
            EXPECT_EQ(note->GetScreenNoteData()._Text, inTheEnd) << what;
            notes->CloseNote(*note);
        }
        RunFor(1);
        Serve();
    }
}

TEST_F(NotesInRoomTest, OneMovesItWhileAnotherOneWrites) {
    const Handle<ScreenNote> note = Open("lon");
    RunFor(0.6f);
    Serve();
    // This letter is sent but not yet served when the others move the note, so their copy still
    // says "lon". As they name only the place, their old text must replace neither his "long" nor
    // what he types next.
    Write("g");
    RunFor(0.6f);
    ScreenNoteData moved = Saying("lon"); // as they had it
    moved._LocalPosition = {-300, 150};
    Hear(ChangedNote, note->Name() + ".Place", moved, {}, {});
    Write("est");
    RunFor(1);
    Serve();
    EXPECT_EQ(note->GetScreenNoteData()._Text, "longest");
    EXPECT_EQ(note->GetScreenNoteData()._LocalPosition, moved._LocalPosition);
    EXPECT_EQ(Told(), others.Told());
}

TEST_F(NotesInRoomTest, ANoteThatOthersCloseComesBackAsItWasWhenHeMovedItFirst) {
    Hear(ChangedNote, "b1", Saying("Theirs"), {}, {});
    // Twice the others change the colour and he moves the note, to x 20 and then x 30, and neither
    // move is served yet.
    for (const std::uint8_t color : {std::uint8_t(2), std::uint8_t(3)}) {
        ScreenNoteData colored = Saying("Theirs");
        colored._ColorIndex = color;
        Hear(ChangedNote, "b1.Color", colored, {}, {});
        notes->_ScreenNotes().front()->Transform().SetLocalPosition(Vector3(10 * color, 20, 0));
        RunFor(0.6f);
    }
    // In the server's order the closing comes before both moves. The first of them then finds no
    // b1 and brings the whole note back as it was at that time, with colour 2. If the second names
    // only the place, colour 3 stays lost for the others, and he has to end with the same.
    Hear(ChangedNote, "b1", {}, {}, {});
    RunFor(0.3f);
    Serve();
    RunFor(3);
    EXPECT_FALSE(others.all.empty());
    EXPECT_EQ(Told(), others.Told());
}

TEST_F(NotesInRoomTest, AllEndWithTheSameNotes) {
    // The seed comes from gtest, so the same seed repeats the same steps.
    std::mt19937 random{std::uint32_t(testing::UnitTest::GetInstance()->random_seed())};
    // Gives 0 to count - 1, and 0 for an empty count; any(4) == 0 thus holds once in four times.
    const auto any = [&random](int count) {
        return std::uniform_int_distribution(0, std::max(count - 1, 0))(random);
    };
    int made = 0;
    // Mostly a note that the server knows, otherwise a new name from b1001 on, as is needed when
    // there are none.
    const auto anyName = [&]() -> std::string {
        if (others.all.empty() || any(4) == 0)
            return "b" + std::to_string(++made + 1000);
        return std::next(others.all.begin(), any(int(others.all.size())))->first;
    };
    // Opens a note, closes one, moves one or types up to seven equal letters into one. Each choice
    // falls only if the ones before it did not.
    const auto actHere = [&] {
        const std::vector<Handle<ScreenNote>> all = notes->_ScreenNotes();
        if (all.empty() || any(4) == 0)
            return void(Open("a"));
        ScreenNote& note = *all[std::size_t(any(int(all.size())))];
        if (any(6) == 0)
            return notes->CloseNote(note);
        if (any(3) == 0)
            return note.Transform().SetLocalPosition(Vector3(any(300), any(200), 0));
        note.BeginTyping();
        Write(std::string(std::size_t(any(8)), char('a' + any(26))));
    };
    const auto actThere = [&] {
        const std::string name = anyName();
        const NoteSide side =
            std::array{NoteSide::Place, NoteSide::Text, NoteSide::Color}[std::size_t(any(3))];
        // The others start from the state the server knows, so this user's unserved changes are
        // missing from it. All three sides get new values, but for a known note only the named one
        // is sent as changed.
        ScreenNoteData note = others.all.contains(name) ? others.all[name] : Saying("new");
        note._LocalPosition.x = float(any(300));
        note._Text = "theirs " + std::to_string(any(100));
        note._ColorIndex = std::uint8_t(any(4));
        if (any(12) == 0)
            Hear(RoomActions::Reset, true);
        else if (any(5) == 0)
            Hear(ChangedNote, name, {}, {}, {});
        else
            Hear(ChangedNote, others.all.contains(name) ? name + "." + std::string(NameOf(side)) : name, note,
                 {}, {});
    };
    for (int lesson = 0; lesson < 12; ++lesson) {
        std::string steps;
        for (int step = 0; step < 12; ++step) {
            const int who = any(3);
            // The letters are printed if a lesson fails: h for a step here, t for one of the
            // others, S for serving.
            steps += "htS"[who];
            who == 0 ? actHere() : who == 1 ? actThere() : Serve();
            // Up to 0.7 seconds, so the next step falls sometimes before and sometimes after a
            // change has been sent.
            RunFor(float(any(8)) / 10);
        }
        // Serving may make the user send more, so this goes on until a round adds nothing. With 5
        // messages and a sixth as the answer, the second round starts at 6, and the loop ends if
        // it is still 6 afterwards. The notes are kept for the next lesson.
        for (std::size_t sent = 0; sent != room->sent.size();) {
            sent = room->sent.size();
            Serve();
            RunFor(4);
        }
        ASSERT_EQ(Told(), others.Told()) << lesson << " " << steps;
    }
}

TEST_F(NotesInRoomTest, WhoComesLateKnowsTheirNamesAndSpots) {
    const Handle<ScreenNote> note = Open("Look");
    const std::string name = note->Name();
    const Vector3 spot(1, 2, 3), elsewhere(3, 2, 1);
    note->AttachTransform(AnatomyDataManager::Instance()->SpawnedObject(Femur)->Transform(), spot);
    room->Come({"late"});
    RunFor(1);
    // A copy, as the list in the room may grow while its messages are played back.
    const auto sent = room->sent;
    Serve();
    GenericToolsManager::s_Instance()->ResetTools(); // nobody hears of it
    room->BecomeMember();
    // Now the same user plays the one who came late. Messages about single notes are left out, so
    // the note, its name and its spot have to come from what was sent for the newcomer.
    for (const auto& [key, values] : sent) {
        if (key != ChangedNote.Key())
            room->OnReceived(key, values, "maria");
    }
    RunFor(4);
    ASSERT_EQ(notes->_ScreenNotes().size(), 1u);
    EXPECT_EQ(notes->GetAllNotesData()[0]._Hitpos, spot);
    // Finds the note only if its name has travelled along.
    room->OnReceived(ChangedNote.Key(), ChangedNote.Named(name + ".Text", Saying("Look here"), {}, {}),
                     "maria");
    RunFor(1);
    std::vector<ScreenNoteData> all = notes->GetAllNotesData();
    EXPECT_EQ(all.at(0)._Text, "Look here");
    SetSpot(all[0], elsewhere);
    // A shared list has to move the spot of a note that is already there, too.
    room->OnReceived(SharedNotes.Key(), SharedNotes.Named(all, name, SpotsOf(all), {}), "maria");
    RunFor(1);
    EXPECT_EQ(notes->GetAllNotesData().at(0)._Hitpos, elsewhere);
}

TEST_F(NotesInRoomTest, WhatNobodyHasGotGoesWithTheRights) {
    const auto texts = [&] {
        std::vector<std::string> all;
        for (const ScreenNoteData& note : notes->GetAllNotesData())
            all.push_back(note._Text);
        // Sorted, because only the texts matter here and not their order; "+" comes before the
        // letters.
        std::ranges::sort(all);
        return all;
    };
    using Texts = std::vector<std::string>;
    // He becomes a member in a room with another host and gets the right to write, and the test
    // goes on only after the workspace has arrived.
    room->BecomeMember();
    room->room.properties[RoomProperties::HostId] = "maria";
    NetworkManager::Instance()->JoinRoom(room->room, "");
    room->Answer();
    room->GiveRights();
    ASSERT_TRUE(WaitUntil([] { return !NetworkManager::Instance()->IsAwaitingWorkspace(); }));
    Hear(ChangedNote, "b1", Saying("one"), {}, {});
    Hear(ChangedNote, "b2", Saying("two"), {}, {});
    const std::size_t sent = room->sent.size();
    notes->_ScreenNotes()[1]->BeginTyping();
    Write("+");
    // Waits until the "+" is sent. The closing and the new note that follow get hardly any time,
    // so they are still his alone when the rights end.
    ASSERT_TRUE(WaitUntil([&] { return room->sent.size() > sent; }));
    notes->CloseNote(*notes->_ScreenNotes()[0]);
    notes->CreateNewNote();
    Write("n");
    EXPECT_EQ(texts(), (Texts{"+two", "n"}));
    room->GiveRights(false);
    // The sent "+" stays for now, while the note he closed is back and the one he made is gone.
    EXPECT_EQ(texts(), (Texts{"+two", "one"}));

    // What was on its way when they ended, the host takes back.
    ScreenNoteData one = Saying("one"), three = Saying("three");
    one._Name = "b1";
    three._Name = "b3";
    // The host's list has neither b2 nor its "+", so b2 goes and b3 comes.
    Hear(SharedNotes, {one, three}, NamesOf({one, three}), {}, {});
    EXPECT_EQ(texts(), (Texts{"one", "three"}));
}

TEST_F(NotesInRoomTest, ThereIsRoomForOneMoreOfEachWhoMayWrite) {
    // Ends when a new note is refused, which happens one short of the limit. That last place is
    // kept for a note that somebody else makes at the same moment; the one after that is turned
    // away.
    while (notes->CreateNewNote())
        ;
    EXPECT_EQ(notes->_ScreenNotes().size(), Limits::Notes - 1);
    Hear(ChangedNote, "b1", Saying("Made at the same moment"), {}, {});
    EXPECT_EQ(notes->_ScreenNotes().size(), Limits::Notes);
    Hear(ChangedNote, "b2", Saying("No honest program sends this"), {}, {});
    EXPECT_EQ(notes->_ScreenNotes().size(), Limits::Notes);
}

TEST_F(NotesInRoomTest, WhatOthersWriteCoversNoWindowOfOnesOwn) {
    const SceneObject& window =
        CanvasUIReferencesHolder::s_Instance()->_RegionalPanel->Transform().Find("Window")->Object();
    Switch("Regional", true);
    RunFor(3);
    const Rect area = AreaOnScreen(window);
    const Handle<Transform> holder = ToolWindows::Instance()->_ScreenNotesHolder;
    ScreenNoteData theirs = Saying("Here");
    // Aims at the middle of the window, given in the holder's local coordinates like the positions
    // in the data.
    theirs._LocalPosition = Vector2(holder->PointToLocal(Vector3(area.Center(), 0)));
    Hear(ChangedNote, "b1", theirs, {}, {});
    RunFor(2);
    const Rect common = AreaOnScreen(notes->_ScreenNotes()[0]->Object()).Intersection(area);
    // Edges may touch, so a common width or height of zero is still fine.
    EXPECT_LE(std::min(common.width, common.height), 0);
    Serve();
    // Stepping aside is a matter of this screen only: what he tells the room still has their
    // position.
    EXPECT_EQ(Told(), others.Told()) << "they have it where it was";
}
