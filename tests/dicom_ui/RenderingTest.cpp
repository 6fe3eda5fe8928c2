/*
 * Checks that the controls of the Shaders window, their labels and the look of the shown volume
 * agree, whichever of them changes first. Changes come from the sliders, from messages of a room
 * or from a saved look, and the tests read back both the texts and the preset. The tissue slider
 * works in shares from 0 to 1, while its labels show the same places on a range from -1024 to
 * 3071.
 */
#include "dicom/DICOMShaderManager.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/widgets/SliderRange.h"

using namespace Engine;
using Texts = std::vector<std::string>;

class DICOMRenderingTest : public DICOMWindowsTest {
protected:
    static Texts Shown() {
        return {Find<Label>("Shaders/DensityValue").Text(), Find<Label>("Shaders/Lowest").Text(),
                Find<Label>("Shaders/Highest").Text()};
    }
    static SliderRange& Tissues() { return Find<SliderRange>("Shaders/Tissue"); }
    static Slider& Detail() { return Find<Slider>("Shaders/Density"); }
    static const DICOMVolumePreset& Look() { return *Holder()._GlobalInfo->_VolumePreset; }
    static bool IsOn(const char* mode) { return Find<Toggle>(std::string("Shaders/") + mode).IsOn(); }
};

TEST_F(DICOMRenderingTest, TissuesAreChosenInHounsfieldUnits) {
    OpenViewer();
    Show();
    EXPECT_EQ(Shown(), (Texts{"512", "-1024", "3071"}));
    // A label shows -1024 + 4095 times the share without its fraction: 0.25 gives -0.25 and so 0,
    // 0.5 gives 1023.5 and so 1023. With the ends crossed at 0.6 and 0.5 the labels keep both
    // values, but the look gets them in order and 0.01 wider at either end, 0.49 to 0.61.
    const struct {
        float low, high;
        const char *lowText, *highText;
        float appliedLow, appliedHigh;
    } cases[] = {
        {0.25f, 0.5f, "0", "1023", 0.25f, 0.5f},
        {0.5f, 0.8f, "1023", "2252", 0.5f, 0.8f},
        {0.6f, 0.5f, "1433", "1023", 0.49f, 0.61f}, // never nothing
        {0, 1, "-1024", "3071", 0, 1},
    };
    for (const auto& [low, high, lowText, highText, appliedLow, appliedHigh] : cases) {
        Tissues().Set(low);
        Tissues().SetMax(high);
        EXPECT_EQ(Shown(), (Texts{"512", lowText, highText}));
        EXPECT_NEAR(Look()._VisibleRangeMin, appliedLow, 0.0001f);
        EXPECT_NEAR(Look()._VisibleRangeMax, appliedHigh, 0.0001f);
    }
}

TEST_F(DICOMRenderingTest, TheRoomSeesTheSameAndAResetBringsTheUsualLook) {
    OpenViewer();
    Show();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto receive = [&](NetValues values) {
        static int order = 100;
        // Raised for each message, so that none comes with an Order already used.
        values["Order"] = NetValue(++order);
        room.OnReceived(8900, values);
        RunFor(0.1f);
    };
    receive({{"ShadersFunction", NetValue(0)}, {"VolumeRenderMode", NetValue(1)}});
    EXPECT_EQ(Look()._RenderMode, VolumeRenderMode::IsosurfaceRendering);
    EXPECT_TRUE(IsOn("I0107"));
    receive({{"ShadersFunction", NetValue(2)}, {"QualityValue", NetValue(800.0f)}});
    receive({{"ShadersFunction", NetValue(3)},
             {"Layer", NetValue(std::string("Max"))},
             {"Value", NetValue(0.5f)}});
    EXPECT_EQ(Shown(), (Texts{"800", "-1024", "1023"}));
    receive({{"ShadersFunction", NetValue(1)}});
    EXPECT_EQ(Look()._RenderMode, VolumeRenderMode::DirectVolumeRendering);
    EXPECT_TRUE(IsOn("I0106"));
    EXPECT_EQ(Shown(), (Texts{"512", "-1024", "3071"}));
    // None of the received changes is sent on, though they moved the controls; the next step shows
    // that a user's own move is.
    EXPECT_TRUE(room.sent.empty());

    Detail().SetValue(3000);
    ASSERT_EQ(room.sent.size(), 1u);
    EXPECT_EQ(*room.sent[0].second.at("QualityValue").As<float>(), 3000);
}

TEST_F(DICOMRenderingTest, ASavedLookMovesTheControls) {
    OpenViewer();
    const auto saved = std::make_shared<DICOMInformation>();
    DICOMVolumePreset& look = *saved->_VolumePreset;
    look._RenderMode = VolumeRenderMode::IsosurfaceRendering;
    look._Density = 700.9f;
    look._VisibleRangeMin = 0.25f;
    look._VisibleRangeMax = 1;
    DICOMLoader::Instance()->LoadSavedScene(MadeVolume([](int x, int, int) { return float(x) - 1000; }),
                                            saved);
    RunFor(1);
    EXPECT_EQ(Shown(), (Texts{"700", "0", "3071"}));
    EXPECT_TRUE(IsOn("I0107"));
    // The fraction of 700.9 is dropped in the look as well, so that label and preset agree.
    EXPECT_EQ(Look()._Density, 700);
    EXPECT_EQ(Look()._RenderMode, VolumeRenderMode::IsosurfaceRendering)
        << "so the next view saved has it too";
}
