#include "tests/modules/WindowTour.h"

using namespace Brantor;

namespace {

/// Opens everything on the devices that no other tour visits. An error in the log, as of something that can't
/// start there, fails the test.
class EveryProductTest : public WindowTour, public testing::WithParamInterface<int> {
public:
    static constexpr Device Devices[] = {
        {"StandaloneHeadset", ProductType::vr_android, {1800, 900}, 96},
        {"PageInHeadset", ProductType::vr_webgl, {1800, 900}, 96},
        {"Page", ProductType::webgl, {1280, 720}, 96},
        {"Mac", ProductType::mac, {1280, 720}, 96},
        {"iOS", ProductType::ios, {1180, 820}, 132},
    };

protected:
    EveryProductTest() : WindowTour(Devices[GetParam()]) {}

    void Look(const std::string&) override {}
};

INSTANTIATE_TEST_SUITE_P(Devices, EveryProductTest,
                         testing::Range(0, int(std::size(EveryProductTest::Devices))),
                         [](const auto& which) { return EveryProductTest::Devices[which.param].name; });

} // namespace

TEST_P(EveryProductTest, Lobby) { SeeLobby(); }
TEST_P(EveryProductTest, Anatomy) { SeeAnatomy(); }
TEST_P(EveryProductTest, Dicom) { SeeDicom(); }
TEST_P(EveryProductTest, Ultrasound) { SeeUltrasound(); }
TEST_P(EveryProductTest, Quiz) { SeeQuiz(); }
