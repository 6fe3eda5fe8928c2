#include "engine/ui/Slider.h"

#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;
using Values = std::vector<float>;

TEST_F(ToolkitTest, ASliderFollowsPointerAndKeys) {
    Build(R"(
        <Object name="Slider" anchors="0 0" pivot="0 0" size="200 20">
            <Image/><Slider max="10" wholeNumbers="true" handle="Handle" filled="Filled"/>
            <Object name="Filled"><Image/></Object>
            <Object name="Handle" size="20 0"><Image/></Object>
        </Object>)");
    const Handle<Slider> slider = Find<Slider>("Slider");
    Values values;
    slider->OnValueChanged.Add([&](float value) { values.push_back(value); });

    Press({100, 10});
    MoveTo({141, 10});
    MoveTo({500, 10});
    Release({500, 10});
    EXPECT_EQ(std::exchange(values, {}), (Values{5, 7, 10}));

    slider->SetValue(5);
    slider->SetValue(5.2f);
    slider->SetValueWithoutNotify(6);
    EXPECT_EQ(std::exchange(values, {}), (Values{5}));
    EXPECT_EQ(Find<AnchoredRect>("Slider/Filled")->AnchorMax().x, 0.6f);

    Press({125, 10}); // beside the handle's middle, which is at 120
    EXPECT_EQ(slider->Value(), 6);
    MoveTo({146, 10});
    Release({146, 10});
    EXPECT_EQ(std::exchange(values, {}), (Values{7}));

    PressKeys({Key::Left});
    slider->SetRange(0, 4);
    EXPECT_EQ(std::exchange(values, {}), (Values{6, 4}));
    slider->SetInteractable(false);
    Click({10, 10});
    EXPECT_EQ(slider->Value(), 4);
}
