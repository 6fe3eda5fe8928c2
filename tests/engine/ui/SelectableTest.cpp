/*
 * Calls a button's pointer and focus events by hand and reads the tint they leave on its image,
 * with time passing only in pass(). An expected color is the state's color times the multiplier,
 * here 2.
 */
#include "engine/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Selectable, ShowsItsStateOnTheTargetAndAClickLeavesNoTrace) {
    Scene scene;
    SceneObject& object = scene.CreateRect("Button");
    const Handle<Image> image = object.Add<Image>();
    const Handle<Button> button = object.Add<Button>();
    ColorStates colors;
    colors.highlighted = {0.5f, 0, 0, 1};
    colors.pressed = {0, 1, 0, 1};
    colors.selected = {0, 0, 1, 1};
    colors.multiplier = 2;
    colors.fade = 0.5f;
    button->SetColors(colors);
    const Color normal = image->Tint(), highlighted{1, 0, 0, 2};
    EXPECT_EQ(normal, (Color{2, 2, 2, 2}));
    const auto pass = [&](float seconds) {
        scene.StartComponents();
        scene.Update(seconds);
        scene.LateUpdate(seconds);
    };
    pass(1); // with nothing to fade it sleeps

    button->OnPointerEnter({});
    pass(0.25f);
    // Half of the 0.5 s are over: between {2, 2, 2, 2} and {1, 0, 0, 2} that is {1.5, 1, 1, 2}.
    EXPECT_EQ(image->Tint(), Mix(normal, highlighted, 0.5f));
    pass(0.25f);
    EXPECT_EQ(image->Tint(), highlighted);
    // Focus told with false leaves the tint normal once the pointer has gone; with true, below,
    // the selected color stays.
    button->OnFocused(false);
    button->OnPointerDown({});
    EXPECT_EQ(image->Tint(), (Color{0, 2, 0, 2})); // at once
    button->OnPointerUp({});
    button->OnPointerExit({});
    pass(1);
    EXPECT_EQ(image->Tint(), normal);

    button->OnFocused(true);
    pass(1);
    EXPECT_EQ(image->Tint(), (Color{0, 0, 2, 2}));
    // No time passes after this, so the tint has to return without a fade.
    object.SetActive(false);
    EXPECT_EQ(image->Tint(), normal);
}
