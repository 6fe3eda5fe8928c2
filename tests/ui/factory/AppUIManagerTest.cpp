/*
 * Makes elements through the factory and checks what reaches them: icons, sizes, callbacks,
 * permitted text and the fade at the start. The factory hands the info of a new element to a
 * callback, and tests that look at it later keep a handle from there. Calls of the click callbacks
 * are counted, which tells a click from a state that was set by code.
 */
#include "engine/ui/Layout.h"
#include "tests/ui/InterfaceTest.h"

using namespace Engine;

namespace {

class FactoryTest : public InterfaceTest {
protected:
    Transform& Window() { return canvas->Transform(); }
    // Goes through OnSubmit instead of setting the state, so that an inactive or missing toggle
    // can refuse.
    static void Click(Toggle& toggle) { toggle.OnSubmit(); }

    Handle<ItemButtonInfo> button;
    Handle<MenuToggleInfo> toggle;
};

void ExpectNear(const Vector2& is, const Vector2& wanted) {
    EXPECT_NEAR(is.x, wanted.x, 1e-3f);
    EXPECT_NEAR(is.y, wanted.y, 1e-3f);
}

} // namespace

TEST_F(FactoryTest, UnknownIconsHaveOneThatStandsForThem) {
    // No name at all gives no sprite, whereas a name that isn't found, the empty one included,
    // gives I0026.
    EXPECT_EQ(Factory().GetWhiteIcon(std::nullopt), nullptr);
    EXPECT_EQ(Factory().GetWhiteIcon("I0096")->name, "I0096");
    EXPECT_EQ(Factory().GetWhiteIcon("I9999")->name, "I0026");
    EXPECT_EQ(Factory().GetWhiteIcon("")->name, "I0026");
}

TEST_F(FactoryTest, ElementsTakeTheirPlaceholdersSizes) {
    Factory().CreateItemButton(Data()._ItemButtonTemplate, Window(), "IS01", "S01", {},
                               &Placeholder({0, 0}, {200, 160}), [&](ItemButtonInfo& info) {
                                   button = info; // placed after this
                               });
    // The sizes are shares of the 200 x 160 placeholder: the label is 40 high, a quarter of it,
    // and the mask starts above the label at the same 40. 28 x 22.4 is 0.14 of each side.
    ExpectNear(button->_Background->Area().Size(), {200, 160});
    EXPECT_FLOAT_EQ(button->_Label->Get<AnchoredRect>()->Height(), 40);
    EXPECT_FLOAT_EQ(button->_Mask->Area().OffsetMin().y, 40);
    ExpectNear(button->_ButtonPosition->Size(), {28, 22.4f});
    const auto badges = button->_BadgesLayout->Object().Get<VerticalLayout>();
    EXPECT_EQ(badges->Edges(), (Padding{.left = 35, .top = 2}));
    EXPECT_FLOAT_EQ(badges->Spacing(), 2.24f);

    Factory().CreateMenuButton(Data()._MenuButtonTemplate, Window(), "I0120", "", ItemStatus::Active, {},
                               &Placeholder({0, 0}, {60, 60}), [](MenuButtonInfo& info) {
                                   // 8.4 is 0.14 of 60. The upper offsets are negative because
                                   // they count from the upper right corner, so the icon is inset
                                   // equally on all sides.
                                   ExpectNear(info._Icon->Area().OffsetMin(), {8.4f, 8.4f});
                                   ExpectNear(info._Icon->Area().OffsetMax(), {-8.4f, -8.4f});
                               });
    Factory().CreateDropdownItem(Data()._DropdownTemplate, Window(), {{"1"}, {"2"}, {"3"}, {"4"}}, {}, {},
                                 [](DropdownInfo& info) {
                                     const float entry = info._Item->Get<AnchoredRect>()->Height();
                                     // Four entries and 20 more, so the open list grows with the
                                     // number of options.
                                     EXPECT_FLOAT_EQ(info._Template->Area().Height(), 4 * entry + 20);
                                 });
}

TEST_F(FactoryTest, AMenuTogglesStatusDecidesWhatItDoes) {
    const struct {
        ItemStatus status;
        int calls;
        const char* icon;
    } cases[] = {
        {ItemStatus::Active, 1, "I0037"},
        {ItemStatus::Inactive, 0, "I0029"}, // it can't be clicked
        {ItemStatus::Missing, 0, "I0029"},
    };
    for (const auto& [status, calls, icon] : cases) {
        int called = 0;
        // I0029 is the icon while the toggle is off and I0037, the last argument, the one while it
        // is on. A refused click therefore shows in the icon as well as in the count.
        Factory().CreateMenuToggle(
            Data()._MenuToggleTemplate, Window(), "I0029", "Lock", status, [&](bool) { ++called; }, {},
            [&](MenuToggleInfo& info) { toggle = info; }, {}, "I0037");
        Click(*toggle->_Toggle);
        EXPECT_EQ(called, calls) << NameOf(status);
        EXPECT_EQ(toggle->_Icon->Sprite()->name, icon) << NameOf(status);
        // Has to show the state even on a toggle that can't be clicked, and without calling back,
        // so the count stays as the click left it.
        toggle->SetIsOnWithoutNotify(true); // as a room action shows it
        EXPECT_EQ(called, calls);
        EXPECT_EQ(toggle->_Icon->Sprite()->name, "I0037");
    }
}

TEST_F(FactoryTest, AListsToggleShowsItsStateAlsoWhenOthersSetIt) {
    Handle<ItemToggleInfo> item;
    int called = 0;
    Factory().CreateItemToggle(
        Data()._ItemToggleTemplate, Window(), "I0029", "Left as it is", [&](bool) { ++called; },
        &Placeholder({0, 0}, {80, 60}), [&](ItemToggleInfo& info) { item = info; }, {}, "I0037");
    EXPECT_EQ(item->_LabelText->Text(), "Left as it is");
    ExpectNear(item->_Background->Area().Size(), {80, 60});
    const auto picture = [&] { return item->_Background->Sprite()->name; };
    const Color off = item->_Background->BaseColor();
    Click(*item->_Toggle);
    // In a list's toggle the first icon stands for on and the last argument for off, the other way
    // round than in the menu toggle above.
    EXPECT_EQ(picture(), "I0029");
    EXPECT_NE(item->_Background->BaseColor(), off);
    item->SetIsOnWithoutNotify(false);
    EXPECT_EQ(picture(), "I0037");
    // The click made the one call; setting the state back added none.
    EXPECT_EQ(called, 1);
}

TEST_F(FactoryTest, AFieldDropsCharactersThatCantEndAName) {
    Handle<InputField> field;
    std::string typed;
    Factory().CreateInputfieldItem(
        Data()._InputfieldTemplate, Window(), "", [&](const std::string& text) { typed = text; }, {},
        [&](InputFieldInfo& info) { field = info._InputField; }, {}, false, true);
    // Characters go from the end for as long as one there is not permitted: "a?:" loses two and
    // "?" loses everything. A slash in the middle and a dot at the end stay.
    for (const auto& [entered, kept] :
         {std::pair("a/", "a"), {"a/b", "a/b"}, {"a?:", "a"}, {"1.", "1."}, {"?", ""}}) {
        field->SetText(entered);
        EXPECT_EQ(field->Text(), kept);
        // The callback gets the text as it was entered, not as the field keeps it, so whoever
        // needs the shortened name has to read the field.
        EXPECT_EQ(typed, entered);
    }
}

TEST_F(FactoryTest, AnatomyButtonsAppearOneAfterAnotherAndAgain) {
    // A small template with just the parts this test needs. In AnatomyButtonInfo "." names the
    // object itself and "Text" the child that carries the label.
    const auto source = Template::Parse(R"(
        <Object name="Button" size="100 40">
            <Image/><Button/>
            <AnatomyButtonInfo Button="." Label="Text" LabelText="Text"/>
            <Object name="Text"><Label/></Object>
        </Object>)",
                                        "test");
    SceneObject& button = Factory().CreateAnatomyButton(*source, Window(), "S01", {}, {}, {}, 3);
    const Handle<GroupFade> fade = button.Get<GroupFade>();
    // With 3 as the last argument the fade has not begun after 0.25 s, is about half way after 0.8
    // s and has ended after 1.4 s.
    RunFor(0.25f);
    EXPECT_EQ(fade->Alpha(), 0);
    RunFor(0.55f);
    EXPECT_NEAR(fade->Alpha(), 0.5f, 0.05f);
    RunFor(0.6f);
    EXPECT_EQ(fade->Alpha(), 1);
    // Switching off and on may start the fade anew; 1.5 s is longer than the 1.4 s above, so it
    // has to be over by the check.
    button.SetActive(false);
    button.SetActive(true);
    RunFor(1.5f);
    EXPECT_EQ(fade->Alpha(), 1);
}
