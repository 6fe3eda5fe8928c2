/*
 * Switches a tool's toggle on and off and checks which objects are shown. At first the toggle
 * opens and closes the options panel, and the listener is called once, at the closing. After
 * SetChildTogglesToChangeStatusInsteadOfPanel, switching off leaves the options open and hides the
 * other tool, until ResetToolStatus turns both around.
 */
#include "ui/windows/ToolToggleWithOptions.h"

#include "engine/Template.h"
#include "engine/ui/Components.h"
#include "tests/SceneTest.h"

using namespace Engine;

TEST_F(SceneTest, AToolsToggleOpensItsOptionsOrShowsOtherToolsInstead) {
    // Both registrations come before the markup is read, as it names these components.
    RegisterInterfaceComponents();
    RegisterComponents<ToolToggleWithOptions>();
    const auto document = Template::Parse(R"(
        <Object name="Tool" rect="true">
            <ToolToggleWithOptions OptionsHolder="Options"/>
            <Object name="Toggle"><Toggle/></Object>
            <Object name="Options"/>
            <Object name="Other"/>
        </Object>)",
                                          "test");
    SceneObject& object = document->Instantiate(Scene());
    const Handle<ToolToggleWithOptions> tool = object.Get<ToolToggleWithOptions>();
    const Handle<Toggle> toggle = object.FindInChildren<Toggle>();
    SceneObject& options = object.Transform().Find("Options")->Object();
    SceneObject& other = object.Transform().Find("Other")->Object();
    int closed = 0;
    tool->AssignToggle(toggle, {});
    tool->AddListenerToToggleSetOptionsPanelStatus([&] { ++closed; });
    toggle->SetIsOn(true);
    EXPECT_TRUE(options.IsActive());
    toggle->SetIsOn(false);
    EXPECT_FALSE(options.IsActive());
    EXPECT_EQ(closed, 1);

    // The function is asked whether the other objects are to change instead of the panel; here the
    // answer is yes.
    tool->SetChildTogglesToChangeStatusInsteadOfPanel({other}, [] { return true; });
    toggle->SetIsOn(true);
    toggle->SetIsOn(false);
    EXPECT_TRUE(options.IsActive());
    EXPECT_FALSE(other.IsActive());
    tool->ResetToolStatus();
    EXPECT_FALSE(options.IsActive());
    EXPECT_TRUE(other.IsActive());
}
