/*
 * Finds what a script's target refers to and where a pointer can get to it. The constructor sorts
 * the written form into a text in quotes, a pixel or a path of names. Find answers a pixel at
 * once; otherwise it takes the objects that Candidates gathers from the canvases and asks ReachOf
 * about them in turn. The scene is searched anew on each call, so a target can be asked again from
 * frame to frame.
 */
#include "engine/input/script/ScriptTarget.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Parts.h"
#include "engine/ui/Sight.h"

#include <cmath>

namespace Engine {

namespace {

/// A text as one reads it: lines and blanks flow together.
std::string Flowing(std::string_view text) {
    // Leading blanks are dropped and a run of them becomes one, so a label broken over two lines
    // matches the same words written on one.
    std::string flowing;
    for (const char c : text) {
        if (c != ' ' && c != '\n' && c != '\r' && c != '\t')
            flowing += c;
        else if (!flowing.empty() && flowing.back() != ' ')
            flowing += ' ';
    }
    return std::string(Trimmed(flowing));
}

/// Whether the names lead down to the object; others may stand between them.
bool LeadsTo(const std::vector<std::string>& names, const Transform& object) {
    if (object.Object().Name() != names.back())
        return false;
    std::size_t left = names.size() - 1;
    for (const Transform* at = object.Parent(); at && left > 0; at = at->Parent())
        left -= at->Object().Name() == names[left - 1] ? 1 : 0;
    return left == 0;
}

template <class Matches>
void Collect(const Transform& element, const Matches& matches, std::vector<Handle<SceneObject>>& found) {
    if (!element.Object().IsActive())
        return;
    if (matches(element))
        found.push_back(element.Object());
    for (const Transform* child : element.Children()) {
        // Candidates goes through the canvases one by one, so entering a nested one here would
        // list its objects twice.
        if (!FindPart<Canvas>(child->Object(), Part::Canvas)) // it comes by itself
            Collect(*child, matches, found);
    }
}

} // namespace

ScriptTarget::ScriptTarget(std::string_view written) : _written(Trimmed(written)) {
    if (_written.size() >= 2 && _written.starts_with('"') && _written.ends_with('"')) {
        _text = Flowing(std::string_view(_written).substr(1, _written.size() - 2));
        return;
    }
    _pixel = ReadPixel(_written);
    for (std::string_view name : Split(_written, '/'))
        _path.emplace_back(name);
}

std::optional<Vector2> ScriptTarget::ReadPixel(std::string_view written) {
    const auto [x, y] = SplitOnce(Trimmed(written), ',');
    const std::optional<float> left = ParseFloat(Trimmed(x)), top = ParseFloat(Trimmed(y));
    if (!left || !top)
        return std::nullopt;
    // The script counts rows from the top, the engine from the bottom. On a screen 1080 high,
    // "10,0" gives y = 1079, and WritePixel turns that back into 0.
    return Vector2(*left, Runtime::Current().Screen().Size().y - 1 - *top);
}

std::string ScriptTarget::WritePixel(const Vector2& point) {
    const float top = Runtime::Current().Screen().Size().y - 1 - point.y;
    return std::to_string(std::lround(point.x)) + "," + std::to_string(std::lround(top));
}

/// In the front-most canvas first, and there in the order of reading.
std::vector<Handle<SceneObject>> ScriptTarget::Candidates() const {
    const auto matches = [&](const Transform& element) {
        if (_text.empty())
            return LeadsTo(_path, element);
        const Handle<Label> label = element.Object().Get<Label>();
        return label && Flowing(label->Text()) == _text;
    };
    std::vector<Handle<SceneObject>> found;
    const std::vector<Handle<Canvas>> canvases = Canvas::All(Runtime::Current().Scene());
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        Collect((*canvas)->Transform(), matches, found);
    return found;
}

ScriptTarget::Place ScriptTarget::Find() const {
    if (_pixel)
        return {_pixel, {}, true};
    Place place{{}, _written + " isn't there"};
    for (const Handle<SceneObject>& candidate : Candidates()) {
        const Reach reach = ReachOf(*candidate);
        if (reach.point)
            return {reach.point, {}, true};
        // The reason kept is that of the first candidate that is seen but can't be reached; later
        // ones can still replace it with a success.
        if (!reach.isSeen || place.isThere)
            continue;
        place.isThere = true;
        place.why = _written + (reach.cover ? " is covered by " + PathOnCanvas(*reach.cover)
                                            : " lets the pointer through");
    }
    return place;
}

std::string PathOnCanvas(const SceneObject& element) {
    std::string path = element.Name();
    const Transform* at = &element.Transform();
    // The canvas's own name is included, as in "Canvas/Panel/Play". Without a canvas above it, the
    // path starts at the topmost parent.
    while (!FindPart<Canvas>(at->Object(), Part::Canvas) && at->Parent()) {
        at = at->Parent();
        path = at->Object().Name() + "/" + path;
    }
    return path;
}

} // namespace Engine
