/*
 * Checks how objects are made from XML text: values and references, messages for mistakes, and
 * templates that build on others. Parse turns text into a template, Check reports wrong values,
 * and Instantiate makes the objects. A wrong value doesn't make Parse fail, broken XML does. Card
 * has a member of each kind that needs different treatment: references, a template, a list and a
 * number.
 */
#include "engine/Template.h"

#include "engine/files/Assets.h"
#include "engine/ui/Image.h"
#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;

namespace {

struct Card : Component {
    Handle<SceneObject> _title;
    Handle<Engine::Transform> _above;
    Template _row;
    std::vector<Vector2> _places;
    float _size = 1;
    // Attributes in the text go by these names without the underscore, such as title for _title.
    RECORD(Card, _title, _above, _row, _places, _size)

    std::string seenWhenCreated;
    // Notes what _title was at this moment, since looking later wouldn't tell whether it was set
    // before the hook or after.
    void OnCreated() override { seenWhenCreated = _title ? _title->Name() : "nothing"; }
};

using TemplateTest = ToolkitTest;

} // namespace

TEST_F(TemplateTest, ValuesAndReferencesAreThereWhenAComponentIsCreated) {
    RegisterComponents<Card>();
    const auto card = Template::Parse(R"(
        <Object name="Window" position="1 2 3" rotation="0 90 0" tag="card" layer="5">
            <Object name="Card">
                <Card title="Head/Title" above=".." row="Row" size="2.5">
                    <places value="1 2"/><places value="3 4"/>
                </Card>
                <Object name="Head"><Object name="Title" active="false"/></Object>
                <Object name="Row" template="true"><Card size="7"/></Object>
            </Object>
        </Object>)",
                                      "test");
    ASSERT_TRUE(card) << card.Why();
    EXPECT_TRUE(card->Check(Scene()));
    const SceneObject& first = card->Instantiate(Scene());
    // The second one is examined below, because references that wrongly led into the first copy
    // would go unnoticed there.
    const SceneObject& second = card->Instantiate(Scene());
    EXPECT_EQ(first.Transform().LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(first.Tag() + std::to_string(first.Layer()), "card5");
    // The Card in Row can't be met here: an object marked as a template is not made along with the
    // rest, but kept for _row.
    const Handle<Card> made = second.FindInChildren<Card>();
    EXPECT_EQ(made->seenWhenCreated, "Title");
    EXPECT_EQ(made->_title, &second.Transform().Find("Card/Head/Title")->Object());
    EXPECT_EQ(made->_above, &second.Transform());
    EXPECT_EQ(made->_places, (std::vector<Vector2>{{1, 2}, {3, 4}}));
    EXPECT_EQ(made->_size, 2.5f);
    EXPECT_EQ(made->_row.Instantiate<Card>(Scene())->_size, 7);
}

TEST_F(TemplateTest, AWrongValueIsNamedWithItsLineAndLeavesTheRest) {
    RegisterComponents<Card>();
    const struct {
        const char* line;
        const char* message;
    } cases[] = {
        {R"(<Object active="yes"/>)", "active: \"yes\" is neither true nor false"},
        {R"(<Object layer="32"/>)", "layer: \"32\" is no number from 0 to 31"},
        {R"(<Object position="1 2"/>)", "position: \"1 2\" is too few numbers, or none"},
        {R"(<Object place="1 2"/>)", "\"place\" is no value of an object"},
        {R"(<Object use="NoSuch"/>)", "there is no template \"NoSuch\""},
        {R"(<NoSuch/>)", "\"NoSuch\" is no kind of component"},
        {R"(<Card size="2,5"/>)", "size: \"2,5\" is no number"},
        {R"(<Card colour="red"/>)", "\"colour\" is no member of Card"},
        {R"(<Card title="Nowhere"/>)", "title: \"Nowhere\" is no object from here"},
        {R"(<Object template="true"><Card size="big"/></Object>)", "size: \"big\" is no number"},
    };
    for (const auto& [line, message] : cases) {
        // The wrong line is the second of three, hence "test:2:" in each message. The Image on the
        // third shows that what follows is still made.
        const auto broken = Template::Parse("<Object>\n" + std::string(line) + "\n<Image/></Object>", "test");
        ASSERT_TRUE(broken) << line;
        EXPECT_FALSE(broken->Check(Scene()));
        EXPECT_EQ(TakeErrors().back(), "test:2: " + std::string(message));
        EXPECT_TRUE(broken->Instantiate(Scene()).FindInChildren<Image>(Inactive::Include));
        // Instantiate may report the same mistake again, and that must not be left for the next
        // case.
        TakeErrors();
    }
    // An element that isn't closed is no XML, so Parse itself fails. The first 12 characters are
    // compared, because the rest is the parser's wording.
    EXPECT_EQ(Template::Parse("<Object>\n<Image></Object>", "test").Why().substr(0, 12), "test: line 2");
}

TEST_F(TemplateTest, WhatUsesAnotherChangesItAndAddsToIt) {
    const auto card = Template::Parse(R"(
        <Object name="Card" use="../../tests/data/templates/Card">
            <Image color="#FF0000"/>
            <Object name="Title" size="200 40"><Image radius="8"/></Object>
            <Object name="Line"/><Object name="Line"/>
        </Object>)",
                                      "test");
    ASSERT_TRUE(card) << card.Why();
    const SceneObject& object = card->Instantiate(Scene());
    // Still one Image: the one in the text changes the one from the template used instead of
    // adding another.
    EXPECT_EQ(object.GetAll<Image>().size(), 1u);
    EXPECT_EQ(object.Get<Image>()->BaseColor(), (Color{1, 0, 0, 1}));
    // The text above says nothing about rays, so its Image must not reset this.
    EXPECT_FALSE(object.Get<Image>()->TakesRays());
    // Title and the two called Line. Objects of one name within the same text stay apart.
    ASSERT_EQ(object.Transform().Children().size(), 3u);
    EXPECT_EQ(AsRect(object.Transform().Children()[0])->Size(), Vector2(200, 40));
    EXPECT_EQ(object.Transform().Children()[0]->Object().GetAll<Image>().size(), 1u);
}

TEST_F(TemplateTest, OneThatUsesItselfEnds) {
    const Template twice = runtime->Assets().Template("../../tests/data/templates/UsesItself");
    // The circle is cut and reported, and what could be read can still be made.
    EXPECT_EQ(twice.Instantiate(Scene()).Transform().Children().size(), 2u);
    EXPECT_EQ(TakeErrors().size(), 2u);
}
