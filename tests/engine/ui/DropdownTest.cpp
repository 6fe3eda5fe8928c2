/*
 * Opens a dropdown by pointer, keys and code and checks the choice, the caption and what is told
 * to listeners. The fixture builds a masked field with a list and one inactive entry, then records
 * the changes told. A test acts on the field and compares its state with that record, so both a
 * missing and a doubled notification show up.
 */
#include "engine/ui/Dropdown.h"

#include "engine/ui/Toggle.h"
#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;

namespace {

/// A field 200 wide and 40 high at the canvas's lower left, with a list that wants 120.
class DropdownTest : public ToolkitTest {
protected:
    DropdownTest() {
        Build(R"(
            <Object name="Field" anchors="0 0" pivot="0 0" size="200 40">
                <Image/><RectMask/>
                <Dropdown list="List" entry="List/Entries/Entry" caption="Caption" entryLabel="List/Entries/Entry/Text">
                    <options text="One"/><options text="Two"/><options text="Three"/>
                </Dropdown>
                <Object name="Caption" fill="0"><Label takesRays="false"/></Object>
                <Object name="List" anchors="0 0 1 0" pivot="0.5 1" size="0 120">
                    <Image/><ScrollView content="Entries"/>
                    <Object name="Entries" anchors="0 1 1 1" pivot="0.5 1" size="0 0">
                        <VerticalLayout expandsWidth="true" controlsHeight="false"/><SizeFitter vertical="Preferred"/>
                        <Object name="Entry" active="false" size="0 40">
                            <Image/><Toggle/><Object name="Text" fill="0"><Label takesRays="false"/></Object>
                        </Object>
                    </Object>
                </Object>
            </Object>)");
        field = Find<Dropdown>("Field");
        // Adds the digits of the values told, one after another, so "2" means a single call with
        // 2.
        field->OnValueChanged.Add([this](int value) { chosen += std::to_string(value); });
    }
    std::string CaptionText() { return field->Caption()->Text(); }

    Handle<Dropdown> field;
    std::string chosen;
};

} // namespace

TEST_F(DropdownTest, OpensOverEverythingWhereThereIsRoomAndTakesAChoice) {
    EXPECT_EQ(CaptionText(), "One");
    // Changed on the entry that serves as the pattern, before opening, so the entries shown must
    // take it over.
    field->EntryLabel()->SetColor(Color::Black());
    Click({100, 20});
    ASSERT_TRUE(field->IsOpen());
    // It opens upwards here, outside the field's mask: entries lie at 44 to 164, the first on top.
    const std::vector<Pointing::Hit> hits = Canvas::All(Scene()).back()->HitsAt(Vector2(100, 100));
    ASSERT_FALSE(hits.empty());
    EXPECT_EQ(hits.front().object->Name(), "Entry");
    EXPECT_EQ(hits.front().object->FindInChildren<Label>()->BaseColor(), Color::Black());
    Click({100, 100});
    EXPECT_FALSE(field->IsOpen());
    EXPECT_EQ(CaptionText(), "Two");
    EXPECT_EQ(chosen, "1");
    // Counted after one full round, so the second round has to clear away whatever it created,
    // even when it is closed by a click elsewhere.
    const std::size_t objects = Scene().ObjectCount();
    Click({100, 20});
    Click({600, 600});
    EXPECT_FALSE(field->IsOpen());
    Frame();
    EXPECT_EQ(Scene().ObjectCount(), objects);
}

TEST_F(DropdownTest, KeysChooseToo) {
    Click({100, 20});
    // Going down twice from "One" reaches value 2, and just the Enter key tells it.
    PressKeys({Key::Down});
    PressKeys({Key::Down});
    PressKeys({Key::Enter});
    EXPECT_EQ(chosen, "2");
    bool isFree = false;
    runtime->Pointing().OnFreeKey.Add([&](const InputEvent&) { isFree = true; });
    Click({100, 20});
    PressKeys({Key::Escape}); // isn't for the window around it
    EXPECT_FALSE(field->IsOpen() || isFree);
    PressKeys({Key::Escape});
    EXPECT_TRUE(isFree);
}

TEST_F(DropdownTest, CodeChangesValueAndOptions) {
    // Setting the same value again tells nothing, and the quiet setter changes the caption alone.
    field->SetValue(2);
    field->SetValue(2);
    field->SetValueWithoutNotify(1);
    EXPECT_EQ(chosen, "2");
    EXPECT_EQ(CaptionText(), "Two");
    // Value 1 no longer exists among the new options, so it falls back to 0. Without options the
    // list refuses to open.
    field->SetOptions({{"Only"}});
    EXPECT_EQ(CaptionText(), "Only");
    EXPECT_EQ(field->Value(), 0);
    field->SetOptions({});
    field->Open();
    EXPECT_FALSE(field->IsOpen());
    EXPECT_EQ(CaptionText(), "");
}
