/*
 * Checks a menu that is put together from two sides: the handlers that a module registers and the
 * list of functions from the data. The fixture registers the handlers first, and each test then
 * creates the elements from a list of its own. Handlers write a line into a shared record when
 * they run, so a test can compare both what ran and in which order. The elements themselves are
 * read back from the canvas.
 */
#include "ui/menu/FunctionMenu.h"

#include "multiuser/bus/NetworkManager.h"
#include "tests/multiuser/FakeRoom.h"
#include "tests/ui/InterfaceTest.h"
#include "ui/windows/MenuDivider.h"

using namespace Brantor;
using namespace Engine;
using Texts = std::vector<std::string>;

class FunctionMenuTest : public InterfaceTest {
protected:
    FunctionMenuTest() {
        const Handle<ToggleGroup> group = canvas->Add<ToggleGroup>();
        // Both toggles share a group, so switching one on switches the other off. The id is
        // captured by value, as the loop's variable is gone when the handler runs.
        for (const char* id : {"Systems", "Regional"})
            menu.AddToggle(
                id, [this, id](bool on) { done.push_back(id + std::string(on ? " on" : " off")); }, group);
        // The last argument is the name under which the toggle is kept: the data speaks of
        // Library, the menu finds it as Books.
        menu.AddToggle("Library", [this](bool) { done.push_back("Library"); }, {}, "Books");
        menu.AddButton("Reset", [this] { done.push_back("Reset"); });
        menu.AddExit(AppModule::Anatomy);
    }
    void Create(const std::vector<FunctionData>& functions) {
        AnchoredRect& place = Placeholder({0, 0}, {188, 44});
        // The two names at the end are the functions after which a divider follows.
        menu.CreateFunctionsMenu(
            functions, [&](const FunctionData&) { return FunctionMenu::Place{canvas->Transform(), place}; },
            {"Regional", "Reset"});
    }
    /// The elements' icons in their order, and a line for each divider.
    Texts Shown() {
        Texts shown;
        for (const Transform* element : canvas->Transform().Children()) {
            if (element->Object().Get<MenuDivider>())
                shown.push_back("-");
            else if (element->Object().Get<UIInfoBase>())
                shown.push_back(element->Object().Name());
        }
        return shown;
    }
    // Find gives a pointer to a handle, hence the two steps; the name has to be in the menu.
    Toggle& ToggleOf(const char* name) { return **menu._LeftPanelToggles.Find(name); }

    FunctionMenu menu;
    Texts done;
};

TEST_F(FunctionMenuTest, ItHasWhatTheDataListsAndTheModuleDoes) {
    Create({{"Regional", "I0007", "", "", ItemType::Toggle, ItemStatus::Missing},
            {"Systems", "I0003"},
            {"Search", "I0041"},
            {"Regional", "I0007"},
            {"Reset", "I0055", "", "", ItemType::Toggle}, // a button's function can't be switched
            {"Library", "I0127", "", "", ItemType::Toggle, ItemStatus::Inactive},
            {"Reset", "I0055", "", "", ItemType::Button},
            {"Exit", "I0015", "I0034", "QX0034", ItemType::Button}});
    // Five of the eight entries remain. The first Regional is marked as missing, Search has no
    // handler, and the first Reset asks for a toggle where a button is registered. Library is
    // inactive but still shown.
    EXPECT_EQ(Shown(), (Texts{"I0003", "I0007", "-", "I0127", "I0055", "-", "I0015"}));

    ToggleOf("Systems").OnSubmit();
    ToggleOf("Regional").OnSubmit();
    ToggleOf("Books").OnSubmit();
    (*menu._LeftPanelButtons.Find("Reset"))->Click();
    // Regional switches Systems off before its own handler runs. Books is inactive, so submitting
    // it leaves no line.
    EXPECT_EQ(done, (Texts{"Systems on", "Systems off", "Regional on", "Reset"}));
}

TEST_F(FunctionMenuTest, WhatComesFromElsewhereTakesTheTogglesWay) {
    Create({{"Systems", "I0003"}});
    EXPECT_TRUE(menu.Switch("Systems", true));
    // The toggle is on already, so this succeeds without running the handler again.
    EXPECT_TRUE(menu.Switch("Systems", true));
    EXPECT_FALSE(menu.Switch("Regional", true));
    // Regional has a handler but no element here: switching it fails, while the trigger calls the
    // handler directly. Search has neither, and nothing happens.
    menu.TriggerMenuToggleListener("Regional", true);
    menu.TriggerMenuToggleListener("Search", true);
    EXPECT_TRUE(ToggleOf("Systems").IsOn());
    EXPECT_EQ(done, (Texts{"Systems on", "Regional on"}));
}

TEST_F(FunctionMenuTest, WhoCameForARoomLeavesTheRoom) {
    // Has to be set before the menu is created, where it makes the exit take its second icon,
    // I0034 instead of I0015.
    NetworkManager::State().JoinRoomFromLobby = RoomInfo{};
    Create({{"Exit", "I0015", "I0034", "QX0034", ItemType::Button}});
    EXPECT_EQ(Shown(), Texts{"I0034"});
    const Handle<Label> label = canvas->FindInChildren<Label>();
    EXPECT_EQ(label->Text(), "Leave room");

    FakeRoom& room = FakeRoom::Reach({});
    NetworkManager::Instance()->JoinRoom(RoomInfo{.name = "Hand1"}, "");
    EXPECT_EQ(label->Text(), "Leave room");
    room.Answer(Wire::Refusal::Full);
    // While the answer is awaited the label stays; once the room refuses there is none to leave,
    // and the button becomes a plain exit.
    EXPECT_EQ(label->Text(), "Exit");
}
