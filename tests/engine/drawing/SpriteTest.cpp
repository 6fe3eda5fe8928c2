/*
 * Reads sprite documents and checks the reasons given for bad ones, then draws the icons of the
 * interface's own document. The first test pins each message with its line, the second relies on
 * reading having refused bad paths and measures what is drawn on a small grid.
 */
#include "engine/drawing/Sprite.h"
#include "engine/files/Assets.h"
#include "engine/text/FontChoice.h"
#include "engine/text/IconPath.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

using namespace Engine;

TEST(Sprites, ABadDocumentIsRefusedWithItsLine) {
    // Numbers in a path may touch: "h1.5.5-2" is 1.5, 0.5 and -2, as a second point or a minus
    // begins a new one. "M1 2L3" lacks a y, and "L3 4" doesn't begin with a move.
    const struct {
        const char* line;
        const char* why; // empty: accepted
    } cases[] = {
        {R"(<Icon name="I0096" glyph="magnify"/>)", ""},
        {R"(<Icon name="I0101" path="M12 2h1.5.5-2v-3L4,4z" stroke="2"/>)", ""},
        {R"(<Shape name="row" radius="8" color="#FF000080"/>)", ""},
        {R"(<Shape name="row" radius="wide"/>)", "line 2: radius: \"wide\" is no number"},
        {R"(<Shape radius="8"/>)", "line 2: A sprite has a name"},
        {R"(<Blob name="row"/>)", "line 2: \"Blob\" is no kind of sprite"},
        {R"(<Icon name="I0096"/>)", "line 2: An icon has either a glyph or a path"},
        {R"(<Icon name="I0101" path="M1 2L3"/>)", "line 2: Not the data of a path: M1 2L3"},
        {R"(<Icon name="I0101" path="L3 4"/>)", "line 2: Not the data of a path: L3 4"},
    };
    for (const auto& [line, why] : cases) {
        const auto sprites = ReadSprites("<Sprites>\n" + std::string(line) + "\n</Sprites>");
        EXPECT_EQ(sprites ? "" : sprites.Why(), why) << line;
    }
}

TEST(Sprites, EveryIconOfTheInterfaceIsDrawn) {
    const auto sprites = ReadSprites(Assets().Document("sprites.xml").value_or(""));
    ASSERT_TRUE(sprites) << sprites.Why();
    int icons = 0;
    std::set<std::string> names;
    for (const SpriteRef& sprite : *sprites) {
        EXPECT_TRUE(names.insert(sprite->name).second) << sprite->name << " is there twice";
        if (sprite->kind != Sprite::Kind::Icon)
            continue;
        ++icons;
        constexpr int Pixels = 24;
        const Font& font = FontOf(IconFont);
        // A path goes before a glyph. It is used without asking whether it parses, since
        // ReadSprites refuses a sprite whose path doesn't.
        const Coverage drawn = sprite->path.empty()
                                   ? font.DrawIcon(font.GlyphNamed(sprite->glyph), Pixels)
                                   : IconPath::Parse(sprite->path)->Draw(sprite->stroke, Pixels);
        // The longer side needs at least 9 of the 24 pixels, which an empty or tiny drawing fails.
        EXPECT_GT(std::max(drawn.width, drawn.height), Pixels / 3) << sprite->name;
        // The top is counted upwards from the bottom of the grid, so the drawing reaches from top
        // - height to top.
        EXPECT_TRUE(drawn.left >= 0 && drawn.left + drawn.width <= Pixels && drawn.top <= Pixels &&
                    drawn.top - drawn.height >= 0)
            << sprite->name << " leaves its grid";
        // Glyph 0 stands for a missing one and may still draw something, so the size alone
        // wouldn't reveal a wrong name. Icons with a path pass by the 1.
        EXPECT_NE(sprite->path.empty() ? font.GlyphNamed(sprite->glyph) : 1, 0u) << sprite->name;
    }
    EXPECT_GT(icons, 88);
}
