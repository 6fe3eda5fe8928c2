/*
 * Reads the interface settings of five kinds of device and checks that the icons and texts named
 * by their menus exist, so a misspelt id fails here.
 */
#include "tests/ui/InterfaceTest.h"

using namespace Engine;

TEST_F(InterfaceTest, EveryDevicesMenusHaveTheirIconsAndTexts) {
    // Labels are looked up in the default language; other translations aren't checked.
    const auto& texts = *Languages::LanguagesController::Instance()->_DefaultLanguage->Translations();
    for (const char* device : {"Desktop", "VR", "Web", "Phone", "Tablet"}) {
        const auto data = runtime->Assets().Read<UIInitializationSettings>(std::string("data/interface/") +
                                                                           device + ".xml");
        // This must end the test, because data is dereferenced below.
        ASSERT_TRUE(data) << data.Why();
        EXPECT_EQ(data->_UIThemes.size(), 5u);
        for (const auto* menu :
             {&data->_ButtonFunctionsPC, &data->_ButtonFunctionsVR, &data->_SystemFunctions,
              &data->_AdditionalSystemFunctions, &data->_DICOMButtonFunctions}) {
            EXPECT_FALSE(menu->empty());
            for (const FunctionData& function : *menu) {
                // An empty id is allowed and means that the function has no such icon; the same
                // holds for an empty label.
                for (const std::string& icon : {function._IconID, function._SecondaryIconID})
                    EXPECT_TRUE(icon.empty() || runtime->Assets().Sprite(icon)) << device << ": " << icon;
                EXPECT_TRUE(function._Label.empty() || texts.contains(function._Label)) << function._Label;
            }
        }
    }
}
