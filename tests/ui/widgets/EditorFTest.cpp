/*
 * Checks that EditorFButton gives the regional toggle the state of the favourites toggle, and
 * clicks its own button just when favourites are on.
 */
#include "tests/ui/InterfaceTest.h"
#include "ui/widgets/EditorFButton.h"
#include "ui/widgets/EditorFToggle.h"

using namespace Engine;

TEST_F(InterfaceTest, FavouritesThatAreOnBringTheRegionalViews) {
    const auto addToggle = [&](const char* name) {
        SceneObject& object = Scene().CreateRect(name);
        object.Add<Toggle>();
        object.Add<EditorFToggle>();
        return Handle(object);
    };
    const Handle<SceneObject> regional = addToggle("Regional"), favourites = addToggle("Favourites");
    SceneObject& object = Scene().CreateRect("Button");
    int clicks = 0;
    object.Add<Button>().OnClicked.Add([&] { ++clicks; });
    EditorFButton& button = object.Add<EditorFButton>();
    button.RegionalTG = regional;
    button.FavoritesTG = favourites;
    Frame();

    // Off comes first because the clicks add up: the count is 0 after the first round and 1 after
    // the second, matching isOn both times.
    for (const bool isOn : {false, true}) {
        favourites->Get<Toggle>()->SetIsOn(isOn);
        button.CheckFavorites();
        EXPECT_EQ(regional->Get<Toggle>()->IsOn(), isOn);
        EXPECT_EQ(clicks, isOn);
    }
}
