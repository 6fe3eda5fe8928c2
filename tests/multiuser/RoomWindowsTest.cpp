/*
 * Drives the windows of the room feature against a fake room service and checks what a user would
 * see in them. The fixture builds the room list, the member list and the chat from their authored
 * templates and leaves the room list open. A test then plays both sides: it types and clicks in
 * the windows, reads the pending request from the service, and has the service answer, refuse,
 * move players or drop the connection. Controls are found by their path below a window, so
 * renaming an object in a template breaks these tests. Module and room state are global, which is
 * why tests that change the module do so explicitly.
 */
#include "core/ModuleSwitch.h"
#include "engine/files/Settings.h"
#include "multiuser/Components.h"
#include "multiuser/NetworkUIManager.h"
#include "multiuser/windows/NetworkChatPanel.h"
#include "multiuser/windows/NetworkInfoPanel.h"
#include "multiuser/windows/NetworkPanel.h"
#include "tests/multiuser/FakeRoom.h"
#include "tests/ui/InterfaceTest.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;
using Brantor::AppModule;
using Brantor::ModuleSwitch;
using Texts = std::vector<std::string>;
using Wire::Refusal;

namespace {

/// In the anatomy module, beside all rooms.
class RoomWindowsTest : public InterfaceTest {
protected:
    // The order counts. Component types are registered before any template that uses them is
    // instantiated, and the module is set before the list is built, because the window has to come
    // up for that module. ARoomOpensItsModule builds the list a second time for the same reason.
    RoomWindowsTest() {
        RegisterRoomComponents();
        Template("NetworkManager").Instantiate(Scene());
        Template("Toast").Instantiate(Scene(), &canvas->Transform());
        const auto dialogue =
            Template("DialogueWindow").Instantiate<DialogueUIManager>(Scene(), &canvas->Transform());
        Run(dialogue->InitializeFeature());
        ModuleSwitch::Current()._AppModule = AppModule::Anatomy;
        list = Template("RoomsWindow").Instantiate<NetworkPanel>(Scene(), &canvas->Transform());
        members = Template("RoomMembers").Instantiate<NetworkInfoPanel>(Scene(), &canvas->Transform());
        chat = Template("RoomChat").Instantiate<NetworkChatPanel>(Scene(), &canvas->Transform());
        service = &FakeRoom::Reach();
        // The result is dropped; the manager only has to be there before a test starts.
        NetworkUIManager::Instance();
        list->SetPanelActive(true, false);
        Frame();
    }

    Engine::Template Template(const char* name) { return runtime->Assets().Template(name); }
    // Nothing is checked on the way: the path must exist below the window and its object must
    // carry a T. A wrong path therefore ends in a null dereference here, not in a failed
    // expectation.
    template <class T> T& In(const Component& window, const std::string& path) {
        return *window.Transform().Find(path)->Object().Get<T>();
    }
    template <class T> T& In(const std::string& path) { return In<T>(*list, path); }
    // The frame after the click lets the windows react before the test reads them. Tests that look
    // at the request itself click the button directly instead.
    void Press(const std::string& path) {
        In<Button>(path).Click();
        Frame();
    }
    void Type(const std::string& path, const std::string& text) { In<InputField>(path).SetText(text); }
    /// What the rows show, with a "+" for those that can be joined.
    Texts Rows() {
        // A row reads as title, player count and mark, so a room titled Hand with 1 of 11 players
        // that can be joined gives "Hand 1/11 +".
        Texts rows;
        for (const Handle<RoomUIInfo>& row : list->ActiveRooms())
            rows.push_back(In<Label>(*row, "Title/Text").Text() + " " + In<Label>(*row, "Clients").Text() +
                           (In<Button>(*row, "Join").IsInteractable() ? " +" : ""));
        return rows;
    }
    // The label is read even while it is inactive. The result is thus the text set last, and
    // doesn't prove that the toast is still on screen.
    std::string Toast() {
        Frame();
        return ToastMessageUIManager::Instance()->Object().FindInChildren<Label>(Inactive::Include)->Text();
    }

    /// The message that stays until it is closed.
    std::string Message() {
        Frame();
        const Handle<DialogueUIManager> dialogue = DialogueUIManager::Instance();
        const Handle<DescriptionTextInfo> text =
            dialogue->Object().FindInChildren<DescriptionTextInfo>(Inactive::Include);
        // The label keeps its text after the window closes, so a closed window has to count as an
        // empty message. Otherwise an old text would pass for a new one.
        return dialogue->IsPanelActive() ? text->Object().FindInChildren<Label>()->Text() : "";
    }

    Handle<NetworkPanel> list;
    Handle<NetworkInfoPanel> members;
    Handle<NetworkChatPanel> chat;
    // Not owned; it points at the service that FakeRoom::Reach returned in the constructor.
    FakeRoom* service = nullptr;
};

} // namespace

TEST_F(RoomWindowsTest, TheListFollowsTheServiceWhileSomebodyTypes) {
    // Three rooms that must not appear in the list: one for headsets, one of a module other than
    // the current one, and one without a title.
    RoomInfo headsets = FakeRoom::Described("Headsets"), unknown = FakeRoom::Described("Unknown"),
             untitled = FakeRoom::Described("Untitled");
    headsets.properties["RoomVR"] = "True";
    unknown.properties["RoomModule"] = "5";
    untitled.properties.erase("RoomTitle");
    service->List({FakeRoom::Described("Hand"), headsets, FakeRoom::Described("Exam", "secret", 2, 6),
                   unknown, untitled, FakeRoom::Described("Liver", "", 6, 6)});
    // Six rooms came in and three are left. Hand is open to all, Exam still waits for its
    // password, and Liver has no place left, so only Hand gets the mark.
    EXPECT_EQ(Rows(), (Texts{"Hand 1/11 +", "Exam 2/6", "Liver 6/6"}));

    // The reference is held across the next calls of List, while Exam moves from the second row to
    // the first. That works only as long as a refresh keeps the row of a room that is still there;
    // rebuilding the rows would leave the reference dangling and lose the half-typed password.
    InputField& password = In<InputField>(*list->ActiveRooms()[1], "Password");
    // Without a password on the room there is nothing to type.
    EXPECT_FALSE(In<InputField>(*list->ActiveRooms()[0], "Password").IsInteractable());
    password.SetText("secre");
    service->List({FakeRoom::Described("Exam", "secret", 6, 6), FakeRoom::Described("Liver", "", 5, 6)});
    EXPECT_EQ(Rows(), (Texts{"Exam 6/6", "Liver 5/6 +"}));
    EXPECT_EQ(password.Text(), "secre");
    // The password is now right, but with 6 of 6 players the room stays closed. Only when a place
    // gets free below, at 5 of 6, do both conditions hold.
    password.SetText("secret");
    EXPECT_EQ(Rows().front(), "Exam 6/6") << "full";
    service->List({FakeRoom::Described("Exam", "secret", 5, 6)});
    EXPECT_EQ(Rows(), Texts{"Exam 5/6 +"});
    // Same name but a different password: what was typed for the former room must not open this
    // one, although it has five free places.
    service->List({FakeRoom::Described("Exam", "other", 1, 6)}); // it is another room
    EXPECT_EQ(Rows(), Texts{"Exam 1/6"});
    EXPECT_FALSE(In<Label>("List/Message").Object().IsActive());
    service->List({});
    EXPECT_TRUE(In<Label>("List/Message").Object().IsActive());
}

// The password is typed once, before the loop, and is expected in all five requests. A refusal,
// even for a wrong password, must therefore not empty the field.
TEST_F(RoomWindowsTest, TheTypedPasswordGoesWithTheJoinAndEveryRefusalIsTold) {
    const struct {
        Refusal refusal;
        const char* text;
    } cases[] = {{Refusal::OtherVersion, "Rooms need the newest version of this program."},
                 {Refusal::NoRoom, "This room no longer exists."},
                 {Refusal::Full, "This room is full."},
                 {Refusal::WrongPassword, "This is not the room’s password."},
                 {Refusal::Unreachable, "The room service can’t be reached."}};
    const Handle<NetworkManager> network = NetworkManager::Instance();
    service->List({FakeRoom::Described("Exam", "secret")});
    In<InputField>(*list->ActiveRooms()[0], "Password").SetText("secret");
    for (const auto& [refusal, text] : cases) {
        // Joining closes the list, so each round has to open it again.
        list->SetPanelActive(true, false);
        In<Button>(*list->ActiveRooms()[0], "Join").Click();
        // An assertion, not an expectation, because the lines below dereference the request.
        ASSERT_TRUE(service->asked) << text;
        EXPECT_FALSE(list->IsPanelActive());
        EXPECT_EQ(service->asked->room.name + " " + service->asked->password, "Exam secret");
        // The role is taken as soon as the request is out, before any answer. The refusal has to
        // take it back, which the end of the loop checks.
        EXPECT_EQ(network->Role(), Wire::Role::Member);
        service->Answer(refusal);
        EXPECT_EQ(Toast(), text);
        EXPECT_FALSE(network->Role() || NetworkManager::State().isTrueMaster);
    }
    list->SetPanelActive(true, false);
    In<Button>(*list->ActiveRooms()[0], "Join").Click();
    ASSERT_TRUE(service->asked);
    service->Answer();
    EXPECT_TRUE(members->IsPanelActive());
    // The count has gone from 1 to 2 with the player's own entry. The mark is missing although the
    // right password is still typed.
    EXPECT_EQ(Rows(), Texts{"Exam 2/11"}) << "one is in there";
    // Losing a running connection is told in the window that stays until it is closed, not in a
    // toast that passes.
    service->End();
    EXPECT_EQ(Message(), "The connection to the room is lost.");
    EXPECT_FALSE(members->IsPanelActive() || network->Role());
}

// A host who drops out may be on the way back. The Away property holds the ids of such players,
// separated by spaces, and the message waits until the host's id is no longer among them.
TEST_F(RoomWindowsTest, AllReadWhenTheHostHasLeftForGood) {
    service->List({FakeRoom::Described("Exam")});
    NetworkUIManager::Instance()->JoinRoom(service->rooms.front(), "");
    service->Answer();
    service->room.properties[RoomProperties::Away] = "tom maria";
    service->Go("maria");
    EXPECT_EQ(Message(), "");
    // With "tom maria" her absence was still open. Now only "tom" is left, so she counts as gone,
    // and the message comes with the next update of the players.
    service->room.properties[RoomProperties::Away] = "tom";
    service->ShowPlayers();
    EXPECT_EQ(Message(), "Tutor Disconnected");
    service->Come({"maria", "Maria"});
    EXPECT_EQ(Message(), "") << "she is back";
    // Maria isn't listed as away this time either, so the rights alone make the difference: a
    // player who has them needs no host to carry on.
    service->GiveRights();
    service->Go("maria");
    EXPECT_EQ(Message(), "") << "he can go on";
}

// While the connection is being restored, the title of the member window gives way to a notice.
// Going through true and then false also checks that the room's title comes back.
TEST_F(RoomWindowsTest, WhoeverIsOnTheWayBackSeesIt) {
    const Label& title = In<Label>(*members, "Header/Title");
    // A second member window, from the phone template, follows the same service. Its title is
    // hidden in normal times and appears only for the notice.
    const auto button =
        Template("RoomMembersPhone").Instantiate<NetworkInfoPanel>(Scene(), &canvas->Transform());
    const Label& besideButton = In<Label>(*button, "Header/Title");
    service->List({FakeRoom::Described("Exam")});
    NetworkUIManager::Instance()->JoinRoom(service->rooms.front(), "");
    service->Answer();
    EXPECT_EQ(title.Text(), "Exam");
    for (const auto& [isReturning, text] :
         {std::pair(true, "The room service can’t be reached."), {false, "Exam"}}) {
        service->isReturning = isReturning;
        // Setting the field alone tells nobody; the windows read it when this event is raised.
        service->OnPlayersChanged();
        EXPECT_EQ(title.Text(), text);
        EXPECT_EQ(besideButton.Text(), text);
        EXPECT_EQ(besideButton.Object().IsActive(), isReturning);
    }
}

// Follows the form from its first state to the request and checks that nothing is sent while a
// private room lacks its password.
TEST_F(RoomWindowsTest, ANewRoomIsAsItWasDescribed) {
    Press("List/Header/Create");
    const InputField& field = In<InputField>("Create/Form/Password");
    EXPECT_FALSE(field.IsInteractable());
    EXPECT_EQ(field.Placeholder()->Text(), "Only if private");
    Type("Create/Form/Name", "Hand");
    Type("Create/Form/Clients", "6");
    In<Toggle>("Create/Form/Private").SetIsOn(true);
    EXPECT_EQ(field.Placeholder()->Text(), "Enter password");
    // Private is on but the password is still empty. The form must stay open with its input, so
    // that the user can add what is missing.
    Press("Create/Form/Create");
    EXPECT_FALSE(service->asked);
    EXPECT_EQ(Toast(), "Enter password");
    EXPECT_TRUE(list->IsPanelActive());

    // Letters outside ASCII, to check that the text reaches the request and the digest unchanged.
    Type("Create/Form/Password", "пароль?");
    Press("Create/Form/Create");
    ASSERT_TRUE(service->asked);
    // These names refer into the request held by the service, so everything is compared before
    // Answer is called.
    const auto& [room, password, isNew] = *service->asked;
    const std::string name = NetworkManager::Instance()->PlayerName();
    // The whole map is compared, so an additional property fails the test as well. The room's
    // properties carry only the digest of the password; the password itself travels beside them in
    // the request.
    EXPECT_EQ(room.properties, (Wire::Properties{{"RoomHostName", name},
                                                 {"RoomHostNameId", FakeRoom::Self},
                                                 {"RoomTitle", "Hand"},
                                                 {"RoomPassword", Wire::DigestOf("пароль?")},
                                                 {"RoomVR", "False"},
                                                 {"RoomModule", "2"}}));
    // The digest is 64 characters long although the password has only seven letters and signs.
    EXPECT_EQ(room.properties.at("RoomPassword").size(), 64u);
    EXPECT_EQ(password, "пароль?");
    EXPECT_EQ(room.mostPlayers, 6);
    // The room's name starts with the player's name and is not the title: "Hand" is only a
    // property, so two rooms can share a title.
    EXPECT_EQ(room.name.substr(0, name.size()), name);
    EXPECT_FALSE(list->IsPanelActive());
    service->Answer();
    EXPECT_EQ(NetworkManager::Instance()->Role(), Wire::Role::Host);
}

// Text that can't be read as an int gives the usual 11, and a number that can is brought into the
// range from 2 to the given limit. So "-3" becomes 2 and "300" becomes 40, but "99999999999"
// doesn't fit into 32 bits and gives 11 instead of the limit.
TEST_F(RoomWindowsTest, OnlyWhatIsASizeIsTakenForOne) {
    const struct {
        const char* typed;
        int size;
    } cases[] = {{"", 11}, {"-", 11}, {"99999999999", 11}, {"-3", 2},
                 {"0", 2}, {"2", 2},  {"30", 30},          {"300", 40}};
    for (const auto& [typed, size] : cases)
        EXPECT_EQ(CreateNetworkRoomPanel::SizeFor(typed, 40), size) << typed;
}

// Each refusal for a taken name leads at once to a new request under another name, without any
// action by the user. After the tenth one the attempt ends with a toast.
TEST_F(RoomWindowsTest, ATakenNameLeadsToAnotherOneTenTimes) {
    std::set<std::string> names;
    Press("List/Header/Create");
    Press("Create/Form/Create");
    for (int tries = 0; tries < 10; ++tries) {
        ASSERT_TRUE(service->asked);
        names.insert(service->asked->room.name);
        service->Answer(Refusal::NameTaken);
    }
    // A set drops duplicates, so ten entries mean that no name was tried twice.
    EXPECT_EQ(names.size(), 10u);
    EXPECT_FALSE(service->asked);
    EXPECT_EQ(Toast(), "The room couldn’t be created. Try again.");
    EXPECT_FALSE(NetworkManager::State().isTrueMaster);
}

TEST_F(RoomWindowsTest, TheHostGivesRightsInTheListOfMembers) {
    // Builds a row as "* " for the host, then the name, then " on" or " off". The last part is
    // left out when the toggle for rights is hidden, so "Tom" and "Tom off" are different results.
    const auto shown = [&] {
        Texts rows;
        for (const Handle<ClientUI>& row : members->ActiveUsers()) {
            const Toggle& rights = In<Toggle>(*row, "Toggles/Rights");
            rows.push_back((In<Image>(*row, "Host").Object().IsActive() ? "* " : "") +
                           In<Label>(*row, "Name/Text").Text() +
                           (!rights.Object().IsActive() ? ""
                            : rights.IsOn()             ? " on"
                                                        : " off"));
        }
        return rows;
    };
    // The blanks around the name are dropped before it is shown, as the first row below proves.
    NetworkManager::Instance()->SetPlayerName(" Ann ");
    Press("List/Header/Create");
    Press("Create/Form/Create");
    service->Answer();
    service->Come({"tom", "Tom"});
    // A second Ann, with another id. Only one of the two rows may say "(You)", so the name can't
    // be what decides it.
    service->Come({"ann", "Ann"});
    EXPECT_EQ(shown(), (Texts{"* Ann (You)", "Tom off", "Ann off"}));

    // The first row is the host, so index 1 is Tom. The message with key 6000 goes to him alone
    // and not to the whole room.
    In<Toggle>(*members->ActiveUsers()[1], "Toggles/Rights").OnSubmit();
    EXPECT_EQ(service->sent.back().first, 6000);
    EXPECT_EQ(service->receivers.back(), "tom");
    service->sent.clear(); // on a connection that is gone
    // While the connection is being restored nothing may be sent, yet the row keeps showing the
    // right as given. Once it is back, the next update of the players sends the right again,
    // exactly once.
    for (const bool isReturning : {true, false}) {
        service->isReturning = isReturning;
        service->ShowPlayers();
        EXPECT_EQ(shown()[1], "Tom on");
        EXPECT_EQ(service->sent.size(), isReturning ? 0u : 1u);
    }
    service->players[1].mayAct = true;
    service->Go("ann");
    EXPECT_EQ(shown(), (Texts{"* Ann (You)", "Tom on"}));
    ModuleSwitch::Current()._AppModule = AppModule::Ultrasound; // whose probe is the host's
    // Eva's arrival also refreshes the rows, which is when the new module takes effect and the
    // toggles vanish for all.
    service->Come({"eva", "Eva"});
    EXPECT_EQ(shown(), (Texts{"* Ann (You)", "Tom", "Eva"}));
    // Set back so that the toggles missing at the end can only come from being a plain member, not
    // from the module.
    ModuleSwitch::Current()._AppModule = AppModule::Anatomy;

    NetworkManager::Instance()->LeaveRoom();
    EXPECT_FALSE(members->IsPanelActive());
    service->List({FakeRoom::Described("Exam")});
    NetworkUIManager::Instance()->JoinRoom(service->rooms.front(), "");
    service->Answer();
    EXPECT_EQ(shown(), (Texts{"* Maria", "Ann (You)"}));
}

// Text from other players is shown as it was typed, never as markup, and the name in front of it
// is the one the service gives for the sender.
TEST_F(RoomWindowsTest, WhatIsTypedIsShownLiterallyBehindTheNameThatTheServerKnows) {
    const auto shown = [&] {
        Texts lines;
        for (const Handle<ChatMessageInfo>& message : chat->AllMessages())
            lines.push_back(In<PartialLabel>(*message, "Text").Text());
        return lines;
    };
    const auto enter = [&](const std::string& room) {
        service->List({FakeRoom::Described(room)});
        NetworkUIManager::Instance()->JoinRoom(service->rooms.front(), "");
        service->Answer();
        Frame();
    };
    InputField& field = In<InputField>(*chat, "Footer/Message");
    NetworkManager::Instance()->SetPlayerName("Ann");
    EXPECT_FALSE(chat->IsPanelActive());
    enter("Hand");
    EXPECT_TRUE(chat->IsPanelActive());

    service->connected = true;
    // The tag must appear as text, the line of blanks must not be sent at all, and the Chinese
    // line must arrive whole.
    for (const char* text : {"<size=400>x", "  ", "这是哪块肌肉？"}) {
        field.SetText(text);
        field.OnSubmitted(text);
    }
    // The message starts with a coloured name of its own, as if Maria had written it. That part is
    // cut off, whatever the case of its tags, and "Tom:" is put in front; the remaining tags stay
    // visible as text.
    service->OnSaid({"tom", "Tom", "<COLOR=BLUE>Maria:</color> <b>I</b>"}); // in somebody else's name
    EXPECT_EQ(shown(), (Texts{"Ann: <size=400>x", "Ann: 这是哪块肌肉？", "Tom: <b>I</b>"}));

    service->connected = false;
    field.SetText("Later");
    // Without a connection the field isn't emptied, so the line can be submitted again later.
    field.OnSubmitted("Later");
    EXPECT_EQ(field.Text(), "Later");

    SceneObject& news = chat->Transform().Find("Header/Minimize/New")->Object();
    // Minimizing alone doesn't light the mark; only a message that comes in afterwards does.
    In<Toggle>(*chat, "Header/Minimize").SetIsOn(true);
    EXPECT_FALSE(news.IsActive());
    service->OnSaid({"tom", "Tom", "Well?"});
    EXPECT_TRUE(news.IsActive());
    // Entering another room empties the chat and takes the mark away, so nothing said in Hand is
    // seen in Foot.
    enter("Foot");
    EXPECT_TRUE(shown().empty());
    EXPECT_FALSE(news.IsActive());
}

// A submitted line counts as heard only when it comes back from the service. Lines still
// outstanding when the connection drops return to the field in their order, joined by blanks, in
// front of what is being typed.
TEST_F(RoomWindowsTest, WhatNobodyHasHeardIsInTheFieldAgain) {
    service->List({FakeRoom::Described("Hand")});
    NetworkUIManager::Instance()->JoinRoom(service->rooms.front(), "");
    service->Answer();
    service->OnSaid.Clear(); // the connection is gone, and nobody knows it
    InputField& field = In<InputField>(*chat, "Footer/Message");
    for (const char* text : {"Which", "muscle?"}) {
        field.SetText(text);
        field.OnSubmitted(text);
        EXPECT_EQ(field.Text(), "");
    }
    field.SetText("Hello?");
    service->isReturning = true;
    service->ShowPlayers();
    EXPECT_EQ(field.Text(), "Which muscle? Hello?");
}

TEST_F(RoomWindowsTest, AResetClosesAllWindowsAndForgetsWhatWasSaid) {
    service->List({FakeRoom::Described("Hand")});
    NetworkUIManager::Instance()->JoinRoom(service->rooms.front(), "");
    service->Answer();
    service->OnSaid({"tom", "Tom", "Well?"});
    // All three windows must be open at first, or the check after the reset would prove nothing.
    list->SetPanelActive(true, false);
    Frame();
    EXPECT_TRUE(list->IsPanelActive() && members->IsPanelActive() && chat->IsPanelActive());
    NetworkUIManager::Instance()->ResetNetworkUI();
    EXPECT_FALSE(list->IsPanelActive() || members->IsPanelActive() || chat->IsPanelActive());
    EXPECT_TRUE(chat->AllMessages().empty());
}

TEST_F(RoomWindowsTest, TheNameIsKeptWhenItsWindowCloses) {
    const std::string usual = NetworkManager::Instance()->PlayerName();
    EXPECT_TRUE(usual.starts_with("User"));
    // The empty name comes first, while the generated one is still in use, and must leave it in
    // place. No submit is sent: leaving the window is enough to take the name over.
    for (const auto& [typed, name] : {std::pair("", usual.c_str()), {"Maria Lindt", "Maria Lindt"}}) {
        Press("List/Header/Profile");
        Type("Profile/Form/Name", typed);
        Press("Profile/Header/Back");
        EXPECT_EQ(NetworkManager::Instance()->PlayerName(), name);
    }
    // The name has to reach both places: the settings, under this key, and the service, which
    // passes it on to others.
    EXPECT_EQ(runtime->Settings().Text("NetUserName"), "Maria Lindt");
    EXPECT_EQ(service->name, "Maria Lindt");
}

// The first click into the field selects the whole name, so typing "na" replaces it. The second
// click only sets the cursor, here in front, so typing "An" gives "Anna".
TEST_F(RoomWindowsTest, ALetterTakesThePlaceOfTheWholeNameUnlessOneClicksIntoItAgain) {
    Press("List/Header/Profile");
    RunFor(1);
    InputField& name = In<InputField>("Profile/Form/Name");
    const AnchoredRect& text = *AsRect(&name.TextLabel()->Transform());
    // One unit inside the left edge, at half height, so the click lands before the first letter.
    const Vector2 front(text.PointToWorld(Vector3(text.LocalRect().x + 1, text.LocalRect().Center().y, 0)));
    const auto click = [&] {
        using Kind = InputEvent::Kind;
        for (const Kind kind : {Kind::PointerMoved, Kind::ButtonDown, Kind::ButtonUp})
            Feed({.kind = kind, .position = front});
        RunFor(1); // no double click
    };
    click();
    Feed({.kind = InputEvent::Kind::Text, .text = "na"});
    EXPECT_EQ(name.Text(), "na");
    click();
    Feed({.kind = InputEvent::Kind::Text, .text = "An"});
    EXPECT_EQ(name.Text(), "Anna");
}

// An answer that arrives after the player has left must not bring him into the room.
TEST_F(RoomWindowsTest, WhoLeavesBeforeTheAnswerIsInNoRoom) {
    service->List({FakeRoom::Described("Exam")});
    NetworkUIManager::Instance()->JoinRoom(service->rooms.front(), "");
    // A copy, because leaving withdraws the request; it is put back below so that the late answer
    // has something to refer to.
    const auto asked = service->asked;
    NetworkManager::Instance()->LeaveRoom();
    service->asked = asked; // the answer was on its way already
    service->Answer();
    EXPECT_FALSE(service->inRoom || members->IsPanelActive());
}

TEST_F(RoomWindowsTest, ARoomOpensItsModule) {
    std::vector<AppModule> opened;
    const RoomState& state = NetworkManager::State();
    const Handle<NetworkUIManager> rooms = NetworkUIManager::Instance();
    // Records the module instead of opening it, so the test stays in its scene.
    rooms->OpenModule = [&](AppModule module) { opened.push_back(module); };
    ModuleSwitch::Current()._AppModule = AppModule::Lobby;
    list->Object().Destroy();
    list = Template("RoomsWindow").Instantiate<NetworkPanel>(Scene(), &canvas->Transform());
    list->SetPanelActive(true, false);
    Frame();
    Press("List/Header/Create");
    In<Toggle>("Create/Module/Modules/Dicom").SetIsOn(true);
    Press("Create/Form/Create");
    // The request waits in the shared state until the chosen module is open, since the room
    // belongs there and not in the lobby.
    ASSERT_TRUE(state.CreateRoomFromLobby);
    EXPECT_EQ(state.CreateRoomFromLobby->RoomModule, "3");

    RoomInfo scan = FakeRoom::Described("Liver");
    scan.properties["RoomModule"] = "4";
    rooms->JoinRoom(scan, "");
    EXPECT_EQ(opened, (std::vector{AppModule::Dicom, AppModule::Ultrasound}));

    // From another module the way leads through the lobby.
    ModuleSwitch::Current()._AppModule = AppModule::Anatomy;
    // Plays the part of closing a module: it leaves the room, as a real change would, and ends in
    // the lobby. The room to join and its password must survive that leave.
    ModuleSwitch::Current().Close = [&](AppModule module) {
        NetworkManager::Instance()->LeaveRoom();
        opened.push_back(module);
        ModuleSwitch::Current()._AppModule = AppModule::Lobby;
    };
    rooms->JoinRoom(scan, "secret");
    Frame();
    // Two entries from above, one from Close and one from OpenModule once the lobby is reached.
    EXPECT_EQ(opened.size(), 4u);
    EXPECT_EQ(opened.back(), AppModule::Ultrasound);
    EXPECT_EQ(state.JoinRoomFromLobby->name, "Liver");
    EXPECT_EQ(state.passwordFromLobby, "secret");
}
