/*
 * Takes the ultrasound tour on the tablet without looking at the single windows, then checks that
 * the upper edge of "Types" stays below the lower edge of the live picture.
 */
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "tests/modules/WindowTour.h"

using namespace Engine;

class UltrasoundOnTabletTest : public WindowTour {
protected:
    UltrasoundOnTabletTest() : WindowTour(Tablet) {}
    void Look(const std::string&) override {}
};

TEST_F(UltrasoundOnTabletTest, NothingCoversThePicture) {
    SeeUltrasound();
    const Transform& window = Scene().FindComponent<Brantor::Ultrasound::UltrasoundUIManager>()->Transform();
    const Rect picture = AreaOnScreen(FindBelow<AnchoredRect>(window, "Live").Object());
    EXPECT_LT(AreaOnScreen(FindBelow<AnchoredRect>(window, "Types").Object()).Top(), picture.y);
}
