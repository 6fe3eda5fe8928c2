/*
 * Turns XML text into templates and copies them into a scene as objects with components. A
 * template is a pointer to one element plus a share in its document, so one that stands inside
 * another can be handed out by itself. Copying runs in two passes: the first goes down the
 * elements, makes sleeping objects and components and queues what each component was given; the
 * second sets those values in the order of the queue. Waking comes after both. Mistakes in the
 * content are logged with their line while the copying goes on.
 */
#include "engine/Template.h"

#include "engine/AnchoredRect.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/files/Assets.h"

#include <algorithm>
#include <utility>

namespace Engine {

// Templates keep bare element pointers, so the document has to outlive them. shared_from_this lets
// the builder make further owners from a plain reference, which needs a document made by
// make_shared, as in Parse.
struct Template::Document : std::enable_shared_from_this<Document> {
    Document(XmlDocument xml, std::string where) : xml(std::move(xml)), where(std::move(where)) {}
    XmlDocument xml;
    std::string where;
};

namespace {

// "rect" carries no value that is applied; it only asks for an AnchoredRect.
constexpr std::string_view RectValues[] = {"anchors", "pivot", "at", "size", "fill", "rect"};

bool HasRectValues(const XmlElement& element) {
    return std::any_of(std::begin(RectValues), std::end(RectValues),
                       [&](std::string_view name) { return element.Attribute(name).has_value(); });
}

// Follows a path such as "../Door/Handle" through the live objects: up to the parent, then to
// Door, then to Handle. An empty path gives the start itself, and a step that leads nowhere gives
// null.
SceneObject* Walk(SceneObject* from, std::string_view path) {
    Transform* at = &from->Transform();
    while (at && !path.empty()) {
        const auto [step, rest] = SplitOnce(path, '/');
        if (step == "..")
            at = at->Parent();
        else if (step != ".")
            at = at->Find(step).Get();
        path = rest;
    }
    return at ? &at->Object() : nullptr;
}

} // namespace

/// Makes one copy: all objects with their components first, then the values, since these may refer to any of
/// them.
class TemplateBuilder {
public:
    TemplateBuilder(Scene& scene) : _scene(scene) {}

    SceneObject& Build(const Template& source, Transform* parent) {
        SceneObject& object = BuildUsed(source, parent);
        // By now the objects of the whole copy exist, so a component may refer to one that stands
        // later in the document.
        for (const Pending& pending : _pending)
            SetValues(pending);
        return object;
    }

    static Template At(std::shared_ptr<const Template::Document> document, const XmlElement& element) {
        Template found;
        found._document = std::move(document);
        found._element = element.Node();
        return found;
    }

    bool HasFailed() const { return _failed; }
    /// Those that stand inside the document, to be copied by others.
    const std::vector<Template>& Inner() const { return _inner; }

private:
    // Counted over one whole build. An element with "use" counts twice, for itself and for the
    // root of the template that it copies, in number as in depth.
    static constexpr int MostObjects = 100'000, Deepest = 200;

    struct Pending {
        const Template::Document* document;
        XmlElement element; // of the component
        Component* component;
        const ComponentType* type;
    };

    // Resolves the names in one component's values. The reference into _pending holds because
    // nothing more is queued once Build sets values.
    class Names final : public TemplateNames {
    public:
        explicit Names(const Pending& pending) : _pending(pending) {}
        SpriteRef FindSprite(std::string_view name) const override {
            return Runtime::Current().Assets().Sprite(std::string(name));
        }
        Template FindTemplate(std::string_view name) const override;
        SceneObject* FindObject(std::string_view path) const override {
            return Walk(&_pending.component->Object(), path);
        }

    private:
        const Pending& _pending;
    };

    // Marks the build as failed but doesn't stop it, so that one run can report several mistakes.
    void Fail(const Template::Document& document, const XmlElement& element, const std::string& why) {
        _failed = true;
        Log::Error(document.where + ":" + std::to_string(document.xml.LineOf(element)) + ": " + why);
    }

    SceneObject& BuildUsed(const Template& used, Transform* parent) {
        // While an element is on this stack, a "use" that leads back to it is refused. The size of
        // the stack also tells Complete whether it is in the template first asked for or in one
        // used by it.
        _inUse.push_back(used._element);
        SceneObject& object =
            BuildObject(*used._document, XmlElement(const_cast<void*>(used._element)), parent);
        _inUse.pop_back();
        return object;
    }

    // Gives an object in any case: when the template to use is missing, uses itself or a limit is
    // passed, a new object takes its place.
    SceneObject& BuildObject(const Template::Document& document, const XmlElement& element,
                             Transform* parent) {
        SceneObject* object = nullptr;
        // Past a limit, objects get neither values nor children, which ends the descent. The
        // exchange logs this once and not again for the objects that follow.
        const bool isTooMuch =
            ++_depth > Deepest || ++_objects > MostObjects; // templates that use others add up
        if (isTooMuch && !std::exchange(_isTooLarge, true))
            Fail(document, element, "too many objects, or too deep in each other");
        if (const auto name = element.Attribute("use"); name && !isTooMuch) {
            // If A uses B and a child of B uses A, _inUse holds A and B when that child is
            // reached. A is found there, and the child becomes a new object instead of an endless
            // copy.
            const Template used = Runtime::Current().Assets().Template(std::string(*name));
            if (!used)
                Fail(document, element, "there is no template \"" + std::string(*name) + "\"");
            else if (std::find(_inUse.begin(), _inUse.end(), used._element) != _inUse.end())
                Fail(document, element, "\"" + std::string(*name) + "\" uses itself");
            else
                object = &BuildUsed(used, parent);
        }
        if (!object) {
            const bool rect = HasRectValues(element) || dynamic_cast<AnchoredRect*>(parent);
            object = &_scene.CreateAsleep(
                "", rect ? std::make_unique<AnchoredRect>() : std::make_unique<Transform>(), parent);
        }
        if (!isTooMuch)
            Complete(document, element, *object);
        --_depth;
        return *object;
    }

    /// Gives an object what an element says. What it has already, from the template that it uses, is changed.
    void Complete(const Template::Document& document, const XmlElement& element, SceneObject& object) {
        ApplyObjectValues(document, element, object);
        // Taken before the loop, so that children added by it are not matched. Without a used
        // template, two siblings named "Leg" thus become two objects. A child without a name
        // matches nothing and is new as well.
        const std::vector<Transform*> used = object.Transform().Children();
        // Marks where this element's own components begin in the queue. Searching only before it
        // lets an element change a component of the used template, while two of a kind in a new
        // object stay two.
        const std::size_t usedValues = _pending.size();
        for (const XmlElement& child : element.Children()) {
            if (child.Name() == "Object") {
                const auto same = std::find_if(used.begin(), used.end(), [&](const Transform* transform) {
                    return !child.Attribute("use") && transform->Object().Name() == child.Attribute("name");
                });
                if (child.Attribute("template") == "true") {
                    // Templates inside used ones are left out. An inner template isn't entered
                    // either, so those nested in it turn up when it is copied itself.
                    if (_inUse.size() == 1)
                        _inner.push_back(At(document.shared_from_this(), child));
                } else if (same != used.end()) {
                    Complete(document, child, (*same)->Object());
                } else {
                    BuildObject(document, child, &object.Transform());
                }
            } else if (const ComponentType* type = FindComponentType(child.Name())) {
                Component* component = FindUsed(object, *type, usedValues);
                if (!component) {
                    std::unique_ptr<Component> made = type->Make();
                    component = made.get();
                    object.Attach(std::move(made));
                }
                // A component from the used template is queued a second time, so its template's
                // values are set first and these after them.
                _pending.push_back({&document, child, component, type});
            } else {
                Fail(document, child, "\"" + std::string(child.Name()) + "\" is no kind of component");
            }
        }
    }

    /// Among the first `count` that wait for values.
    Component* FindUsed(const SceneObject& object, const ComponentType& type, std::size_t count) const {
        for (std::size_t i = 0; i < count; ++i) {
            if (_pending[i].type == &type && &_pending[i].component->Object() == &object)
                return _pending[i].component;
        }
        return nullptr;
    }

    void ApplyObjectValues(const Template::Document& document, const XmlElement& element,
                           SceneObject& object) {
        // Null for an object with a plain Transform; "at", "size" and "fill" then fall through to
        // the last branch and are reported.
        auto* rect = dynamic_cast<AnchoredRect*>(&object.Transform());
        // Reads up to `most` numbers and repeats the last one for the rest: a scale of "2" gives
        // 2, 2, 2 and "1 3" gives 1, 3, 3. Too few are reported, yet the result still has `most`
        // entries, zeros if none was read, so callers can index it.
        const auto numbers = [&](std::string_view name, std::string_view text, int least, int most) {
            std::vector<float> read(std::size_t(most), 0.0f);
            const int count = Authored::ReadNumbers(text, read.data(), most);
            if (count < least)
                Fail(document, element,
                     std::string(name) + ": \"" + std::string(text) + "\" is too few numbers, or none");
            read.resize(std::size_t(std::max(count, 0)));
            read.resize(std::size_t(most), read.empty() ? 0 : read.back());
            return std::pair(std::move(read), count);
        };
        // Anchors and pivot come first: the others are measured from them.
        if (const auto text = element.Attribute("anchors"); text && rect) {
            const auto [v, count] = numbers("anchors", *text, 2, 4);
            rect->SetAnchors({v[0], v[1]}, count == 4 ? Vector2(v[2], v[3]) : Vector2(v[0], v[1]));
        }
        if (const auto text = element.Attribute("pivot"); text && rect) {
            const auto [v, count] = numbers("pivot", *text, 2, 2);
            rect->SetPivot({v[0], v[1]});
        }
        for (const auto& [name, text] : element.Attributes()) {
            if (name == "name") {
                object.SetName(std::string(text));
            } else if (name == "tag") {
                object.SetTag(std::string(text));
            } else if (name == "active") {
                if (text != "true" && text != "false")
                    Fail(document, element,
                         "active: \"" + std::string(text) + "\" is neither true nor false");
                object.SetActive(text != "false");
            } else if (name == "layer") {
                // Text that is no number becomes -1 and fails the same test as a number out of
                // range; the layer then stays as it was.
                const int layer = ParseInt(text).value_or(-1);
                if (layer >= 0 && layer < 32)
                    object.SetLayer(layer);
                else
                    Fail(document, element, "layer: \"" + std::string(text) + "\" is no number from 0 to 31");
            } else if (name == "position") {
                const auto [v, count] = numbers(name, text, 3, 3);
                object.Transform().SetLocalPosition({v[0], v[1], v[2]});
            } else if (name == "rotation") {
                const auto [v, count] = numbers(name, text, 3, 3);
                object.Transform().SetLocalEuler({v[0], v[1], v[2]});
            } else if (name == "scale") {
                const auto [v, count] = numbers(name, text, 1, 3);
                object.Transform().SetLocalScale({v[0], v[1], v[2]});
            } else if (name == "at" && rect) {
                const auto [v, count] = numbers(name, text, 2, 2);
                rect->SetAnchoredPosition({v[0], v[1]});
            } else if (name == "size" && rect) {
                const auto [v, count] = numbers(name, text, 2, 2);
                rect->SetSizeDelta({v[0], v[1]});
            } else if (name == "fill" && rect) {
                const auto [v, count] = numbers(name, text, 1, 4);
                // Without anchors of its own the object spans its parent, and the numbers are
                // insets. "10 20" is filled up to 10, 20, 20, 20, so the minimum offset is 10, 20
                // and the maximum one -20, -20, negated to point inwards.
                if (!element.Attribute("anchors"))
                    rect->SetAnchors({0, 0}, {1, 1});
                rect->SetOffsetMin({v[0], v[1]});
                rect->SetOffsetMax({-v[2], -v[3]});
            } else if (name != "use" && name != "template" && name != "anchors" && name != "pivot" &&
                       name != "rect") {
                Fail(document, element, "\"" + std::string(name) + "\" is no value of an object");
            }
        }
    }

    void SetValues(const Pending& pending) {
        const Names names(pending);
        const auto set = [&](const XmlElement& where, std::string_view member, const AuthoredValue& value) {
            const std::string wrong = pending.type->Set(*pending.component, member, value, names);
            if (!wrong.empty())
                Fail(*pending.document, where, wrong);
        };
        for (const auto& [member, text] : pending.element.Attributes())
            set(pending.element, member, {text, {}});
        // A child element names the member by its tag and is passed along itself, so that more
        // than text can be read from it. Its "value" attribute goes before its text.
        for (const XmlElement& part : pending.element.Children())
            set(part, part.Name(), {part.Attribute("value").value_or(part.Text()), part});
    }

    Scene& _scene;
    std::vector<Pending> _pending;
    std::vector<const void*>
        _inUse; // elements of the templates that are being copied, each in the one before
    std::vector<Template> _inner;
    int _objects = 0, _depth = 0;
    bool _isTooLarge = false, _failed = false;
};

// Goes by elements and not by live objects, because an element marked as a template isn't copied
// along with the rest. "." and ".." have no special meaning here. A match in the document hides a
// template of that name in the assets.
Template TemplateBuilder::Names::FindTemplate(std::string_view name) const {
    // An object of this document, seen from the component's object, else another document.
    const auto walk = [](const auto& self, const XmlElement& from, std::string_view path) -> XmlElement {
        const auto [step, rest] = SplitOnce(path, '/');
        for (const XmlElement& child : from.Children()) {
            // The first child of that name decides: later namesakes aren't tried if the rest of
            // the path leads nowhere.
            if (child.Name() == "Object" && child.Attribute("name") == step)
                return rest.empty() ? child : self(self, child, rest);
        }
        return {};
    };
    const XmlElement object = _pending.element.Parent();
    if (const XmlElement found = walk(walk, object, name)) {
        // The document lives as long as the assets or a template of it.
        return At(_pending.document->shared_from_this(), found);
    }
    return Runtime::Current().Assets().Template(std::string(name));
}

Result<Template> Template::Parse(std::string_view text, std::string_view where) {
    Result<XmlDocument> xml = XmlDocument::Parse(text);
    if (!xml)
        return Error(std::string(where) + ": " + xml.Why());
    // Taken before the document is moved below. It stays valid, because the move hands on a
    // pointer and leaves the nodes where they are.
    const XmlElement root = xml->Root();
    if (!root || root.Name() != "Object")
        return Error(std::string(where) + ": a template begins with <Object>");
    return TemplateBuilder::At(std::make_shared<const Document>(std::move(*xml), std::string(where)), root);
}

std::string Template::Name() const {
    return _document ? std::string(XmlElement(const_cast<void*>(_element)).Attribute("name").value_or(""))
                     : "";
}

SceneObject& Template::Instantiate(Scene& scene, Transform* parent) const {
    Require(_document != nullptr, "Only a template that exists is instantiated");
    SceneObject& object = TemplateBuilder(scene).Build(*this, parent);
    scene.WakeUp(object);
    return object;
}

// Makes a real copy to find the mistakes and destroys it without waking it. Inner templates aren't
// part of that copy, so each gets a check of its own, and so on inwards.
bool Template::Check(Scene& scene) const {
    TemplateBuilder builder(scene);
    builder.Build(*this, nullptr).Destroy();
    bool isSound = !builder.HasFailed();
    // The inner check stands before the && so that it runs, and logs, even after an earlier
    // failure.
    for (const Template& inner : builder.Inner())
        isSound = inner.Check(scene) && isSound;
    return isSound;
}

} // namespace Engine
