/*
 * Finds controls that are too small or too close together for a finger. Look collects what reacts
 * to a tap, measures by hit tests how far it really reacts, and compares sizes and gaps with the
 * least allowed. Measuring by hits instead of by layout counts a larger hit area and leaves out
 * what something else covers. Hits are found in pixels, while the limits are in canvas units, so
 * measured lengths are divided by the scale of the canvas.
 */
#include "engine/Screen.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Sight.h"
#include "tests/modules/WindowTour.h"

#include <algorithm>
#include <cmath>
#include <set>

using namespace Engine;

namespace {

/// Measures where fingers can tap, in all windows.
class FingersTest : public WindowTour, public testing::WithParamInterface<int> {
public:
    static constexpr Device Devices[] = {Phone, SidewaysPhone, Tablet};

protected:
    FingersTest() : WindowTour(Devices[GetParam()]) {}

    void Look(const std::string& where) override {
        // Canvas units: 40 pixels, and 6 between, on a phone with 390 x 844 of them.
        constexpr float Least = 53.7f, LeastGap = 8;
        // Edges are found by half pixels.
        const float unit = Scene().FindComponent<Canvas>()->Scale();
        std::vector<Target> targets;
        for (const Transform* root : Scene().Roots())
            Collect(*root, targets);
        for (const Target& target : targets) {
            const Vector2 size = target.area.Size() / unit;
            // Each of the two edges may be half a pixel short, together one pixel. At 2 pixels per
            // unit that is 0.5, so 53.2 units still pass.
            if (std::min(size.x, size.y) < Least - 1 / unit)
                Complain(where, *target.object, "is " + Rounded(size.x) + " x " + Rounded(size.y));
        }
        for (std::size_t i = 0; i < targets.size(); ++i) {
            // With k below i each pair is compared once and nothing with itself.
            for (std::size_t k = 0; k < i; ++k) {
                const float gap = Gap(targets[i].area, targets[k].area) / unit;
                if (gap < LeastGap - 0.5f / unit && !AreNested(*targets[i].object, *targets[k].object))
                    Complain(where, *targets[i].object, Rounded(gap) + " beside " + Path(*targets[k].object));
            }
        }
    }

private:
    struct Target {
        const SceneObject* object;
        Rect area; // that reacts, in pixels
    };

    static bool Reacts(const SceneObject& object) {
        const Handle<PointerHooks> hooks = object.Get<PointerHooks>();
        const Handle<Selectable> selectable = object.Get<Selectable>();
        // A control that is switched off does not count, unless something else listens for clicks
        // on the same object.
        return (selectable && selectable->IsUsable()) || (hooks && hooks->OnClicked.Count() > 0);
    }
    /// What a tap there is for.
    const SceneObject* At(const Vector2& pixel) const {
        const auto hits = runtime->Pointing().HitsAt(pixel);
        if (hits.empty())
            return nullptr;
        // The hit is often a label or an icon within a button, so the search climbs to the nearest
        // parent that reacts. Only the foremost hit counts: what lies behind it gets no tap.
        for (const Transform* at = &hits.front().object->Transform(); at; at = at->Parent()) {
            if (Reacts(at->Object()))
                return &at->Object();
        }
        return nullptr;
    }
    void Collect(const Transform& element, std::vector<Target>& targets) const {
        const SceneObject& object = element.Object();
        if (!object.IsActive())
            return;
        if (Reacts(object)) {
            const Rect area = AreaOnScreen(object);
            // A width of 0 means that none of the tried points reached the object, for instance
            // because a window covers it.
            if (const Rect reacting = Measure(object, area); reacting.width > 0 && !IsCutByList(object))
                targets.push_back({&object, reacting});
        }
        // The children are visited even if the element itself reacts, as a row can hold buttons of
        // its own.
        for (const Transform* child : element.Children())
            Collect(*child, targets);
    }
    /// From one of its points outwards, the one with the most room around.
    Rect Measure(const SceneObject& object, const Rect& area) const {
        const Vector2 screen = runtime->Screen().Size();
        const Rect whole{0, 0, screen.x, screen.y};
        Rect best;
        // Fifteen points are tried, the middle first, because a part of the area may be covered or
        // belong to a child that reacts by itself.
        for (const float y : {0.5f, 0.2f, 0.8f}) {
            for (const float x : {0.5f, 0.1f, 0.9f, 0.3f, 0.7f}) {
                const Vector2 from = area.Position() + area.Size() * Vector2(x, y);
                if (At(from) != &object)
                    continue;
                const auto reach = [&](const Vector2& direction) {
                    Vector2 to = from;
                    // Steps of 4 pixels come near the edge quickly and steps of 0.5 then find it.
                    // From 100 with an edge at 110.7 the first go to 108, the second to 110.5. The
                    // check against the screen ends the walk at its border.
                    for (const float step : {4.0f, 0.5f}) {
                        while (whole.Contains(to + direction * step) && At(to + direction * step) == &object)
                            to += direction * step;
                    }
                    return to;
                };
                const float left = reach({-1, 0}).x, right = reach({1, 0}).x;
                const float low = reach({0, -1}).y, high = reach({0, 1}).y;
                const Rect found{left, low, right - left, high - low};
                // The shorter side decides, and a later point has to win by more than 0.1, so
                // equal results keep the first.
                if (std::min(found.width, found.height) > std::min(best.width, best.height) + 0.1f)
                    best = found;
                // More than 100 pixels in both directions is enough room, and the other points
                // need not be tried.
                if (std::min(best.width, best.height) > 100)
                    return best;
            }
        }
        return best;
    }
    static float Gap(const Rect& a, const Rect& b) {
        // Below zero the two overlap along that axis. Areas from 0 to 40 and from 50 to 90 in one
        // row give 10 in x and a negative number in y, so the larger, 10, is the gap. Where both
        // are positive, the two lie diagonally and the larger still counts.
        const float x = std::max(a.x, b.x) - std::min(a.x + a.width, b.x + b.width);
        const float y = std::max(a.y, b.y) - std::min(a.y + a.height, b.y + b.height);
        return std::max(x, y);
    }
    static bool AreNested(const SceneObject& a, const SceneObject& b) {
        // A button within a row, or one area fully inside another, has no gap by design, whichever
        // of the two is the parent.
        const Rect first = AreaOnScreen(a), second = AreaOnScreen(b), common = first.Intersection(second);
        return a.Transform().IsWithin(b.Transform()) || b.Transform().IsWithin(a.Transform()) ||
               common == first || common == second;
    }
    static std::string Rounded(float number) { return std::to_string(int(std::lround(number))); }
    void Complain(const std::string& where, const SceneObject& object, const std::string& what) {
        // The text of the complaint belongs to the key, so the same control is reported again if
        // its measured size or its neighbor differs.
        if (_known.insert(Path(object) + what).second)
            ADD_FAILURE() << where << ": " << Path(object) << " " << what;
    }

    std::set<std::string> _known;
};

INSTANTIATE_TEST_SUITE_P(Devices, FingersTest, testing::Range(0, int(std::size(FingersTest::Devices))),
                         [](const auto& which) { return FingersTest::Devices[which.param].name; });

} // namespace

TEST_P(FingersTest, SignIn) { SeeSignIn(); }
TEST_P(FingersTest, Lobby) { SeeLobby(); }
TEST_P(FingersTest, Anatomy) { SeeAnatomy(); }
TEST_P(FingersTest, Dicom) { SeeDicom(); }
TEST_P(FingersTest, Ultrasound) { SeeUltrasound(); }
TEST_P(FingersTest, Quiz) { SeeQuiz(); }
