/*
 * Writes the visible interface as a JSON array, front to back. ListInterface passes the canvases,
 * last one first, to a single List, which walks each tree with children before their parent and
 * later siblings before earlier ones. On the way it gathers the areas of solid images, and an
 * element that lies wholly behind one of them is left out. A control gets one entry that includes
 * the texts inside it.
 */
#include "engine/input/script/InterfaceList.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/files/JsonDocument.h"
#include "engine/input/script/ScriptTarget.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Parts.h"
#include "engine/ui/Scrollbar.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

// Opacities are multiplied, so a product just short of 1 still counts: 0.995 is solid, 0.98 isn't.
constexpr float Solid = 0.99f; // opacity

// `value` goes into the JSON without quotes, so it must be a number; when empty it is left out.
struct Entry {
    const char* kind = nullptr; // none: no entry of its own
    std::string text;
    bool on = false, enabled = true;
    std::string value;
};

bool IsClickable(const SceneObject& object) {
    const Handle<PointerHooks> hooks = object.Get<PointerHooks>();
    // Hooks count only while somebody listens for clicks, since they don't implement ClickHandler
    // themselves.
    return (hooks && hooks->OnClicked.Count() > 0) ||
           std::any_of(object.Components().begin(), object.Components().end(),
                       [](const Component* component) {
                           return component->IsActive() && dynamic_cast<const ClickHandler*>(component);
                       });
}

bool IsControl(const SceneObject& object) {
    const Handle<Selectable> selectable = object.Get<Selectable>();
    return (selectable && selectable->IsEnabled()) || IsClickable(object);
}

/// All that can be read in it, but for what belongs to controls inside.
void ReadTexts(const Transform& element, std::string& text) {
    const Handle<Label> label = element.Object().Get<Label>();
    if (label && !label->Text().empty() && SightOf(element.Object()))
        text += (text.empty() ? "" : " ") + label->Text();
    // A control inside is skipped with all below it, since its texts belong to its own entry. A
    // hidden label doesn't stop the search further down.
    for (const Transform* child : element.Children()) {
        if (!IsControl(child->Object()))
            ReadTexts(*child, text);
    }
}

Entry Describe(const SceneObject& object) {
    Entry entry;
    if (const Handle<Selectable> selectable = object.Get<Selectable>())
        entry.enabled = selectable->IsUsable();
    // The particular kinds are asked for before IsControl, which may hold for them too and would
    // make them plain buttons.
    if (const Handle<InputField> field = object.Get<InputField>()) {
        entry.kind = "input";
        if (!field->Text().empty()) // as shown: a password stays one
            entry.text = field->TextLabel() ? field->TextLabel()->Text() : field->Text();
        return entry;
    }
    if (const Handle<Dropdown> dropdown = object.Get<Dropdown>()) {
        entry.kind = "dropdown";
        entry.value = std::to_string(dropdown->Value());
    } else if (const Handle<Toggle> toggle = object.Get<Toggle>()) {
        entry.kind = "toggle";
        entry.on = toggle->IsOn();
    } else if (const Handle<Slider> slider = object.Get<Slider>()) {
        entry.kind = "slider";
        entry.value = ToText(slider->Value());
    } else if (const Handle<Scrollbar> bar = object.Get<Scrollbar>()) {
        entry.kind = "slider";
        entry.value = ToText(bar->Value());
    } else if (IsControl(object)) {
        entry.kind = "button";
    } else if (const Handle<Label> label = object.Get<Label>()) {
        // An empty label has no kind, so Write passes over it.
        entry.kind = label->Text().empty() ? nullptr : "text";
        entry.text = label->Text();
        return entry;
    } else if (FindPart<Graphic>(object, Part::Graphic)) {
        entry.kind = "image";
        return entry;
    }
    if (entry.kind)
        ReadTexts(object.Transform(), entry.text);
    return entry;
}

/// Nothing shines through.
bool IsSolid(const SceneObject& object, const Sight& sight) {
    const Handle<Image> image = object.Get<Image>();
    if (!image || image->Texture() || image->FillAmount() < 1)
        return false;
    const SpriteRef& sprite = image->Sprite();
    if (!sprite)
        return sight.opacity >= Solid;
    // Only a plain shape without rim or softness fills its area. Its own alpha counts as well:
    // 0.995 times 0.99 is about 0.985, which isn't solid.
    return sprite->kind == Sprite::Kind::Shape && sprite->rim == 0 && sprite->soft == 0 &&
           sight.opacity * sprite->color.a >= Solid;
}

class List {
public:
    std::string text;

    /// What is painted last comes first.
    void Add(const Transform& element, bool isPart) {
        const SceneObject& object = element.Object();
        if (!object.IsActive())
            return;
        const bool isControl = IsControl(object);
        // Remembers how many solid areas there were before the children add theirs, so that a
        // control can be checked against the earlier ones alone.
        const std::size_t inFront = _solid.size();
        const std::vector<Transform*>& children = element.Children();
        for (auto child = children.rbegin(); child != children.rend(); ++child) {
            if (!FindPart<Canvas>((*child)->Object(), Part::Canvas)) // it comes by itself
                Add(**child, isPart || isControl);
        }
        const bool isSeenControl = isControl && IsSeen(object);
        std::optional<Sight> sight = SightOf(object);
        // Such a control still gets an entry, with opacity 0 so that it never counts as solid.
        if (!sight && isSeenControl) // nothing is behind its text
            sight = {AreaOnScreen(object), 0};
        if (!sight)
            return;
        // A control isn't hidden by its own parts.
        const auto covers = isControl ? _solid.begin() + std::ptrdiff_t(inFront) : _solid.end();
        // One area must cover the element completely. If two hide it only together, it is still
        // listed.
        if (std::any_of(_solid.begin(), covers,
                        [&](const Rect& front) { return front.Intersection(sight->area) == sight->area; }))
            return;
        // Inside a control only other controls get entries; the rest is part of its text.
        if (isSeenControl || (!isControl && !isPart))
            Write(object, *sight);
        // Added after the children have been handled, so an element never hides its own. Parts
        // without an entry hide things too.
        if (IsSolid(object, *sight))
            _solid.push_back(sight->area);
    }

private:
    void Write(const SceneObject& object, const Sight& sight) {
        const Entry entry = Describe(object);
        if (!entry.kind)
            return;
        const Rect& area = sight.area;
        // Screen coordinates run upwards, but the entry counts from the top: on a screen 1080
        // high, a top edge at 1000 becomes 80.
        const float top = Runtime::Current().Screen().Size().y - area.Top();
        const auto flag = [](bool value) { return value ? "true" : "false"; };
        text += text.empty() ? "" : ",";
        text += "{\"path\":" + JsonQuoted(PathOnCanvas(object)) + ",\"kind\":\"" + entry.kind +
                "\",\"text\":" + JsonQuoted(entry.text) + ",\"rect\":[";
        for (const float number : {area.x, top, area.width})
            text += std::to_string(std::lround(number)) + ",";
        text += std::to_string(std::lround(area.height)) + "],\"on\":" + flag(entry.on) +
                ",\"enabled\":" + flag(entry.enabled);
        text += (entry.value.empty() ? "" : ",\"value\":" + entry.value) + "}";
    }

    std::vector<Rect> _solid; // what lies in front and hides all behind it
};

} // namespace

std::string ListInterface(const Scene& scene) {
    // One list serves all canvases, so solid areas of those handled first also hide elements of
    // later ones. Without canvases the result is "[]".
    List list;
    const std::vector<Handle<Canvas>> canvases = Canvas::All(scene);
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        list.Add((*canvas)->Transform(), false);
    return "[" + list.text + "]";
}

} // namespace Engine
