/*
 * Follows a tour through the app on several devices and, at each look, judges only the controls
 * that were absent at the look before. Such a control must lie on the screen and must not be
 * covered by a window that was already there. The paths and windows of one look are kept as the
 * measure for the next, so the looks depend on their order, and a look with nothing before it only
 * takes stock.
 */
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Scrollbar.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Sight.h"
#include "tests/modules/WindowTour.h"

#include <set>

using namespace Engine;

namespace {

/// Looks whether all that a user has just opened can be pressed: nothing of it lies beyond the screen's edge
/// or behind another window.
class ReachTest : public WindowTour, public testing::WithParamInterface<int> {
public:
    // Public because the naming function of the suite reads it from outside the class. The test
    // parameter is an index into it.
    static constexpr Device Devices[] = {Desktop,       Phone,      SidewaysPhone,  Tablet,
                                         UprightTablet, HalfScreen, SmallHalfScreen};

protected:
    ReachTest() : WindowTour(Devices[GetParam()]) {}

    void PrepareFor(const std::string& function) override {
        if (function == "Tools")
            Switch("Systems", true); // the functions before have shown something else
    }
    void Look(const std::string& where) override {
        const Vector2 size = runtime->Screen().Size();
        // One unit of slack on each side: a screen 390 wide counts from -1 to 391.
        const Rect screen{-1, -1, size.x + 2, size.y + 2};
        std::set<std::string> there, windows;
        for (const Transform* root : Scene().Roots()) {
            for (const Handle<Selectable>& control : root->Object().FindAllInChildren<Selectable>()) {
                const SceneObject& object = control->Object();
                const bool isBar = dynamic_cast<const Scrollbar*>(control.Get()); // lists are pulled, too
                if (!control->IsUsable() || isBar || IsCutByList(object))
                    continue;
                const SceneObject& window = WindowOf(object);
                // The slack alone can give a window just outside a width of 1, so less than 2
                // counts as gone. It is not noted either, so its controls are new once it slides
                // back.
                if (AreaOnScreen(window).Intersection(screen).width < 2) // it has slid aside
                    continue;
                windows.insert(window.Name());
                // The path is inserted before anything is decided, so controls that are not judged
                // now are still known at the next look.
                if (_there.contains(*there.insert(Path(object)).first) || _there.empty())
                    continue;
                const Rect area = AreaOnScreen(object), seen = area.Intersection(screen);
                const Handle<SceneObject> cover = ReachOf(object).cover;
                // A button 40 wide that ends at 392 on a screen of 390 keeps 39 and passes; ending
                // at 393 it keeps 38 and fails.
                if (glm::distance(seen.Size(), area.Size()) > 1)
                    Complain(where, object, "lies beyond the screen's edge");
                else if (cover && _windows.contains(WindowOf(*cover).Name()) && !IsQuestion(*cover))
                    Complain(where, object, "lies behind " + Path(*cover));
            }
        }
        // Replaced only after the loop, since each control is compared with the complete last
        // look.
        _there = std::move(there);
        _windows = std::move(windows);
    }

private:
    /// It is answered first.
    static bool IsQuestion(const SceneObject& object) {
        return object.Transform().IsWithin(DialogueUIManager::Instance()->Transform());
    }
    // Climbs to the ancestor directly below the nearest canvas above, or to the root if there is
    // none. An object directly below a canvas is its own window.
    static const SceneObject& WindowOf(const SceneObject& object) {
        const Transform* at = &object.Transform();
        while (at->Parent() && !at->Parent()->Object().Get<Canvas>())
            at = at->Parent();
        return at->Object();
    }
    void Complain(const std::string& where, const SceneObject& object, const std::string& what) {
        // A path is reported once per test, however many looks find it, and the tour goes on after
        // a failure.
        if (_known.insert(Path(object)).second)
            ADD_FAILURE() << where << ": " << Path(object) << " " << what;
    }

    std::set<std::string> _there, _windows; // since the last look
    std::set<std::string> _known;
};

// Range leaves out its end, so the indices stop at the last device.
INSTANTIATE_TEST_SUITE_P(Devices, ReachTest, testing::Range(0, int(std::size(ReachTest::Devices))),
                         [](const auto& which) { return ReachTest::Devices[which.param].name; });

} // namespace

TEST_P(ReachTest, Lobby) { SeeLobby(); }
TEST_P(ReachTest, Anatomy) { SeeAnatomy(); }
TEST_P(ReachTest, Dicom) { SeeDicom(); }
TEST_P(ReachTest, Ultrasound) { SeeUltrasound(); }
TEST_P(ReachTest, Quiz) { SeeQuiz(); }
