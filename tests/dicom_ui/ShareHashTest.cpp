/*
 * Checks that pasting a code decides whether it can be used: with text in the clipboard the other
 * button can be clicked, with an empty one it can't, and closing turns off the toggle. The window
 * is built from a small template and handed to the manager before its setup runs.
 */
#include "dicom_ui/ShareHashUIManager.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"

using namespace Engine;

TEST_F(DICOMWindowsTest, AShareCodeCanBePasted) {
    OpenViewer();
    const Template window = *Template::Parse(R"(
        <Object name="Codes" size="400 200">
            <Toggle isOn="true"/>
            <SharePanel _WindowTitleRect="Title" _DownloadButtonRect="Get" _PasteButtonRect="Put"
                        _CloseShareButtonPosition="Close" _HashInputfieldRect="Code"/>
            <Object name="Title" size="100 20"/><Object name="Get" size="20 20"/><Object name="Put" size="20 20"/>
            <Object name="Close" size="20 20"/><Object name="Code" size="100 20"/>
        </Object>)",
                                             "codes");
    SceneObject& panel = window.Instantiate(Scene(), &DICOMUIManager::instance()->Transform());
    const Handle<ShareHashUIManager> manager = runtime->Single<ShareHashUIManager>();
    manager->_sharePanel = panel.Get<SharePanel>();
    manager->_sharePanelToggleToClose = panel.Get<Toggle>();
    // The panel and the toggle must be set before this. The routine needs the time given below,
    // and only then are buttons looked for in the template's plain rectangles.
    Scene().Routines().Start(manager->InitializeFeature());
    RunFor(0.1f);

    Button &get = Find<Button>("Codes/I0132"), &paste = Find<Button>("Codes/I0050");
    EXPECT_FALSE(get.IsInteractable());
    runtime->Screen().SetClipboard("abc");
    paste.Click();
    EXPECT_TRUE(get.IsInteractable());
    runtime->Screen().SetClipboard("");
    paste.Click();
    EXPECT_FALSE(get.IsInteractable());
    Find<Button>("Codes/I0120").Click();
    EXPECT_FALSE(manager->_sharePanelToggleToClose->IsOn());
}
