/*
 * Finds the element that a key leads to. NextByKeys gathers the usable elements of all canvases,
 * puts them in order, by place for arrows or in turn for Tab, and takes the first that can be
 * reached. Scroll views around it are then moved to show it. The present element's own navigation
 * can forbid an arrow before anything is gathered.
 */
#include "engine/ui/KeyNavigation.h"

#include "engine/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Parts.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Sight.h"

#include <algorithm>

namespace Engine {

namespace {

/// What a scroll view hides counts as reachable with the view itself.
bool IsReachable(const SceneObject& element) {
    if (ReachOf(element).point)
        return true;
    // An element that has a sight but no free point stays unreachable. Only one without a sight is
    // judged by a scroll view above it.
    const Handle<ScrollView> view = SightOf(element) ? nullptr : element.FindInParents<ScrollView>();
    return view && element.IsActive() && ReachOf(view->Object()).point;
}

// Adds parents before their children and siblings in their order, which becomes the order of Tab.
// An inactive element cuts off everything below it. Nested canvases are left out because
// NextByKeys visits each canvas itself, and their elements would be listed twice.
void Collect(const Transform& element, std::vector<Handle<Selectable>>& all) {
    if (!element.Object().IsActive())
        return;
    const Handle<Selectable> selectable = element.Object().Get<Selectable>();
    if (selectable && selectable->IsEnabled() && selectable->Navigation() != Navigation::none &&
        selectable->IsUsable())
        all.push_back(selectable);
    for (const Transform* child : element.Children()) {
        if (!FindPart<Canvas>(child->Object(), Part::Canvas)) // it comes by itself
            Collect(*child, all);
    }
}

// Only arrows can be forbidden; Tab leads away from an element whatever its navigation.
bool Allows(Navigation navigation, KeyStep step) {
    switch (step) {
    case KeyStep::Left:
    case KeyStep::Right:
        return navigation == Navigation::automatic || navigation == Navigation::horizontal;
    case KeyStep::Up:
    case KeyStep::Down:
        return navigation == Navigation::automatic || navigation == Navigation::vertical;
    default:
        return true;
    }
}

// For arrows only: the table has four entries in the order of KeyStep, and Next or Previous would
// read past its end. Up is positive y.
Vector2 DirectionOf(KeyStep step) {
    constexpr Vector2 Directions[] = {{-1, 0}, {1, 0}, {0, 1}, {0, -1}};
    return Directions[int(step)];
}

/// Those in that direction; near ones and those straight ahead come first.
std::vector<Handle<Selectable>> Ahead(const std::vector<Handle<Selectable>>& all, const SceneObject& from,
                                      KeyStep step) {
    const Vector2 direction = DirectionOf(step), start = AreaOnScreen(from).Center();
    std::vector<std::pair<float, Handle<Selectable>>> scored;
    for (const Handle<Selectable>& one : all) {
        const Vector2 way = AreaOnScreen(one->Object()).Center() - start;
        const float ahead = glm::dot(way, direction);
        // At least one unit ahead, which also keeps the division below from meeting a zero length.
        if (&one->Object() != &from && ahead >= 1)
            scored.emplace_back(ahead / glm::dot(way, way), one);
    }
    std::stable_sort(scored.begin(), scored.end(),
                     [](const auto& a, const auto& b) { return a.first > b.first; });
    std::vector<Handle<Selectable>> sorted;
    for (auto& [score, one] : scored)
        sorted.push_back(std::move(one));
    return sorted;
}

/// All others, beginning behind (or before) the present one.
std::vector<Handle<Selectable>> InTurn(std::vector<Handle<Selectable>> all, const Handle<SceneObject>& from,
                                       KeyStep step) {
    if (step == KeyStep::Previous)
        std::reverse(all.begin(), all.end());
    const auto present = std::find_if(all.begin(), all.end(),
                                      [&](const Handle<Selectable>& one) { return from == &one->Object(); });
    if (present != all.end()) {
        // Brings the present one to the front and drops it, so the rest follows in a circle: from
        // C in A B C D, Next gives D A B, and Previous, reversed before, gives B A D. If it isn't
        // listed, the order begins at the front.
        std::rotate(all.begin(), present, all.end());
        all.erase(all.begin());
    }
    return all;
}

} // namespace

std::optional<KeyStep> StepOf(Key key, bool shift) {
    switch (key) {
    case Key::Left:
        return KeyStep::Left;
    case Key::Right:
        return KeyStep::Right;
    case Key::Up:
        return KeyStep::Up;
    case Key::Down:
        return KeyStep::Down;
    case Key::Tab:
        return shift ? KeyStep::Previous : KeyStep::Next;
    default:
        return std::nullopt;
    }
}

Handle<Selectable> NextByKeys(const Scene& scene, const Handle<SceneObject>& from, KeyStep step) {
    const Handle<Selectable> present = from ? from->Get<Selectable>() : nullptr;
    if (present && !Allows(present->Navigation(), step))
        return nullptr;
    std::vector<Handle<Selectable>> all;
    const std::vector<Handle<Canvas>> canvases = Canvas::All(scene);
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        Collect((*canvas)->Transform(), all);
    if (step == KeyStep::Next || step == KeyStep::Previous)
        all = InTurn(std::move(all), from, step);
    else
        all = from ? Ahead(all, *from, step) : std::vector<Handle<Selectable>>();
    const auto found = std::find_if(all.begin(), all.end(),
                                    [](const Handle<Selectable>& one) { return IsReachable(one->Object()); });
    if (found == all.end())
        return nullptr;
    const Handle<Selectable> next = *found;
    // Goes up through all parents, so with nested views the inner one moves first and then those
    // around it. The cast needs the element's transform to be an AnchoredRect.
    for (const Transform* at = next->Transform().Parent(); at; at = at->Parent()) {
        if (const Handle<ScrollView> view = at->Object().Get<ScrollView>())
            view->Show(static_cast<const AnchoredRect&>(next->Transform()));
    }
    return next;
}

} // namespace Engine
