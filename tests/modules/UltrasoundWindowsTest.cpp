/*
 * Checks the layout of the ultrasound window on six screens, after the tour has opened it. One
 * test fills the list of saved positions and compares areas on the screen, the other works out
 * where the echo of each probe begins and keeps the section out of it. Look is empty, since only
 * the final state matters here.
 */
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Sight.h"
#include "tests/OutOfReach.h"
#include "tests/modules/WindowTour.h"
#include "ultrasound/ScanRectangle.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound_ui/UltrasoundProbePositionsPanel.h"

using namespace Engine;
using namespace Brantor::Ultrasound;

namespace {

/// The window with the picture, beside or below the bed.
class UltrasoundWindowsTest : public WindowTour, public testing::WithParamInterface<int> {
public:
    // The upright tablet is described here anew: as large as the tour's, but with another product
    // and 132 dots per inch instead of 96.
    static constexpr Device Devices[] = {
        Tablet,     {"UprightTablet", Brantor::ProductType::ios, {768, 1024}, 132},
        Phone,      SidewaysPhone,
        HalfScreen, SmallHalfScreen};

protected:
    UltrasoundWindowsTest() : WindowTour(Devices[GetParam()]) {}
    void Look(const std::string&) override {}
    const Transform& Window() {
        return Scene().FindComponent<Brantor::Ultrasound::UltrasoundUIManager>()->Transform();
    }
    Rect AreaOf(const char* element) {
        return AreaOnScreen(FindBelow<AnchoredRect>(Window(), element).Object());
    }
};

INSTANTIATE_TEST_SUITE_P(Devices, UltrasoundWindowsTest,
                         testing::Range(0, int(std::size(UltrasoundWindowsTest::Devices))),
                         [](const auto& which) { return UltrasoundWindowsTest::Devices[which.param].name; });

} // namespace

TEST_P(UltrasoundWindowsTest, NothingCoversThePictureOrTheSavedPositions) {
    SeeUltrasound();
    // Six entries fill the list before anything is measured.
    for (const char* name : {"Liver", "Heart", "Left kidney", "Spleen", "Aorta", "Bladder"})
        ASSERT_TRUE(UltrasoundManager::Instance()->SaveProbePosition(name));
    RunFor(1);
    const Transform& positions =
        Scene().FindComponent<Brantor::Ultrasound::UltrasoundProbePositionsPanel>()->Transform();
    std::vector<Rect> others{AreaOnScreen(positions.Object())};
    for (const char* element : {"Header", "Types", "Depth", "Noise", "Attenuation", "Buttons"})
        others.push_back(AreaOf(element));
    for (const Rect& other : others) {
        const Rect common = AreaOf("Live").Intersection(other);
        // Areas may touch. A common strip of 300 by 0.5 passes, one of 300 by 2 does not.
        EXPECT_LT(std::min(common.width, common.height), 1);
    }
    ASSERT_TRUE(SightOf(positions.Object()));
    for (const Handle<Selectable>& control : positions.Object().FindAllInChildren<Selectable>())
        EXPECT_EQ(WhatCovers(control->Object()), "");
}

TEST_P(UltrasoundWindowsTest, TheSectionLeavesTheEchoFree) {
    SeeUltrasound();
    for (const USProbesIDs type : {USProbesIDs::Linear, USProbesIDs::Curved, USProbesIDs::Cardiac}) {
        UltrasoundManager::Instance()->LoadProbe(type);
        RunFor(0.1f);
        const ScanField field = FieldOf(type);
        const Rect live = AreaOf("Live"), section = AreaOf("Clip");
        const Image& picture = FindBelow<Image>(Window(), "Live/Picture");
        // The picture is the largest one of 4 to 3 that fits: an area of 400 by 400 gives a height
        // of 300. With its centre at 200 and the section's lower edge at 230, lowest is (200 + 150
        // - 230) / 300 = 0.4 of the height. A fan widens with depth, so it is measured at that
        // edge, where it comes closest to the section.
        const float height = std::min(live.height, live.width * 3 / 4),
                    lowest = (live.Center().y + height / 2 - section.y) / height,
                    half = type == USProbesIDs::Linear
                               ? field.halfWidth
                               : (field.apex + lowest) * std::tan(glm::radians(field.halfAngle));
        // Shift counts in picture widths and half in heights, hence the 4 / 3.
        const float left = live.Center().x + height * (picture.Shift().x * 4 / 3 - half);
        const Rect common = live.Intersection(section);
        // The section may lie outside the live area or end left of the echo, with one unit to
        // spare.
        EXPECT_TRUE(common.width < 1 || common.height < 1 || section.Right() < left + 1) << int(type);
    }
}
