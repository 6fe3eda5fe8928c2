#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "tests/OutOfReach.h"
#include "tests/modules/WindowTour.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound_ui/UltrasoundProbePositionsPanel.h"

using namespace Engine;
using Brantor::Ultrasound::UltrasoundManager;

namespace {

/// The window with the picture, beside or below the bed.
class UltrasoundWindowsTest : public WindowTour, public testing::WithParamInterface<int> {
public:
    static constexpr Device Devices[] = {
        Tablet, {"UprightTablet", Brantor::ProductType::ios, {768, 1024}, 132}, Phone, SidewaysPhone};

protected:
    UltrasoundWindowsTest() : WindowTour(Devices[GetParam()]) {}
    void Look(const std::string&) override {}
    Rect AreaOf(const char* element) {
        const Transform& window =
            Scene().FindComponent<Brantor::Ultrasound::UltrasoundUIManager>()->Transform();
        return AreaOnScreen(FindBelow<AnchoredRect>(window, element).Object());
    }
};

INSTANTIATE_TEST_SUITE_P(Devices, UltrasoundWindowsTest,
                         testing::Range(0, int(std::size(UltrasoundWindowsTest::Devices))),
                         [](const auto& which) { return UltrasoundWindowsTest::Devices[which.param].name; });

} // namespace

TEST_P(UltrasoundWindowsTest, NothingCoversThePictureOrTheSavedPositions) {
    SeeUltrasound();
    for (const char* name : {"Liver", "Heart", "Left kidney", "Spleen", "Aorta", "Bladder"})
        ASSERT_TRUE(UltrasoundManager::Instance()->SaveProbePosition(name));
    RunFor(1);
    const Transform& positions =
        Scene().FindComponent<Brantor::Ultrasound::UltrasoundProbePositionsPanel>()->Transform();
    for (const Rect& other : {AreaOf("Types"), AreaOnScreen(positions.Object())}) {
        const Rect common = AreaOf("Live").Intersection(other);
        EXPECT_LT(std::min(common.width, common.height), 1);
    }
    ASSERT_TRUE(SightOf(positions.Object()));
    for (const Handle<Selectable>& control : positions.Object().FindAllInChildren<Selectable>())
        EXPECT_EQ(WhatCovers(control->Object()), "");
}
