/*
 * Checks that the choice between Chinese ways of writing changes the glyph of a shared character,
 * even in an inactive label.
 */
#include "engine/ui/Label.h"
#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;

using LabelTest = ToolkitTest;

TEST_F(LabelTest, WritesSharedCharactersAsTheInterfacesChineseDoes) {
    Build(R"(<Object name="Tool" size="100 30"><Label text="角"/></Object>)");
    Label& label = *Find<Label>("Tool");
    label.Object().SetActive(false); // a window that isn't open now
    const auto glyph = [&label] {
        const TextLayout::Glyph& first = label.Layout().glyphs.at(0);
        return std::pair(first.font, first.index);
    };
    const auto simplified = glyph();

    Label::WriteTraditionalChinese(true);
    EXPECT_NE(glyph(), simplified);

    // The setting applies to labels in general, so this also restores it for later tests.
    Label::WriteTraditionalChinese(false);
    EXPECT_EQ(glyph(), simplified);
}
