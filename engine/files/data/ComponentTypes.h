/*
 * Turns what an author wrote in XML into members of C++ records, choosing the conversion at
 * compile time from the member's type. ComponentType::Set, as TypeOf implements it, and
 * ReadDocument both go through ReadMember, which finds a member by name and hands it to Read; Read
 * calls ReadMember again for the parts of nested records. TemplateNames resolves what isn't plain
 * text: sprites, templates and objects. Failures travel back as text, where an empty string means
 * success. Reading stops at the first one, and by then earlier members may already have changed.
 */
#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Text.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/XmlDocument.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

namespace Engine {

/// What the names in a document stand for: nothing, where it holds plain values only.
class TemplateNames {
public:
    virtual ~TemplateNames() = default;
    // Null makes Authored::Read refuse the value.
    virtual SpriteRef FindSprite(std::string_view name) const { return nullptr; }
    virtual Template FindTemplate(std::string_view name) const { return {}; }
    /// The object at the end of a path that begins at the component's object.
    virtual SceneObject* FindObject(std::string_view path) const { return nullptr; }
};

/// A value as an author wrote it: a text, or an element with parts.
struct AuthoredValue {
    // A view into the document, which has to outlive this value. An attribute brings a text alone;
    // a child element brings both.
    std::string_view text;
    XmlElement element;
};

/// Makes one kind of component and sets its members by name.
class ComponentType {
public:
    virtual ~ComponentType() = default;
    virtual std::unique_ptr<Component> Make() const = 0;
    /// Returns what is wrong, or nothing.
    virtual std::string Set(Component& component, std::string_view member, const AuthoredValue& value,
                            const TemplateNames& names) const = 0;
};

/// Null for an unknown name.
const ComponentType* FindComponentType(std::string_view name);

namespace Authored {

template <class T> constexpr bool IsList = false;
template <class T> constexpr bool IsList<std::vector<T>> = true;
template <class T> constexpr bool IsOptional = false;
template <class T> constexpr bool IsOptional<std::optional<T>> = true;
template <class T> constexpr bool IsHandle = false;
template <class T> constexpr bool IsHandle<Handle<T>> = true;
// Declared without a body, so that asking for the target of something that is no handle fails to
// compile.
template <class T> struct HandleTarget;
template <class T> struct HandleTarget<Handle<T>> {
    using Type = T;
};

/// The attribute that names the document which one builds on.
constexpr std::string_view BaseDocument = "base";

/// Up to `count` numbers, separated by blanks. How many were there, or -1.
int ReadNumbers(std::string_view text, float* numbers, int count);
std::optional<Color> ReadColor(std::string_view text);
// A member `_speed` can be written as "speed" or "_speed"; a member `speed` is found by "speed"
// alone.
inline bool IsSameName(std::string_view member, std::string_view written) {
    return member == written || (member.starts_with('_') && member.substr(1) == written);
}

template <class T>
std::string ReadMember(T& record, std::string_view name, const AuthoredValue& value,
                       const TemplateNames& names);

// Converts one value into `target` and returns what is wrong, or an empty string. The order of the
// branches matters: bool and the character types are integral too, so they have to come before the
// whole numbers.
template <class T> std::string Read(T& target, const AuthoredValue& value, const TemplateNames& names) {
    const std::string_view text = value.text;
    const auto refused = [&](const char* kind) { return "\"" + std::string(text) + "\" is " + kind; };
    if constexpr (std::is_same_v<T, std::string>) {
        target = text;
    } else if constexpr (std::is_same_v<T, bool>) {
        if (text != "true" && text != "false")
            return refused("neither true nor false");
        target = text == "true";
    } else if constexpr (std::is_enum_v<T>) {
        const std::optional<T> named = FromName<T>(text);
        if (!named)
            return refused("none of the names that can stand here");
        target = *named;
    } else if constexpr (std::is_same_v<T, char32_t> || std::is_same_v<T, char>) {
        const std::u32string points = ToCodePoints(text);
        // One code point, not one byte, and it has to fit: a code point of 233 suits char32_t, but
        // not a char that ends at 127.
        if (points.size() != 1 || points[0] > char32_t(std::numeric_limits<T>::max()))
            return refused("no single character");
        target = T(points[0]);
    } else if constexpr (std::is_floating_point_v<T>) {
        const auto number = ParseDouble(text);
        if (!number)
            return refused("no number");
        target = T(*number);
    } else if constexpr (std::is_integral_v<T>) {
        const auto number = ParseLong(text);
        // 300 parses but doesn't fit into 8 unsigned bits, so it's refused there instead of being
        // cut to 44.
        if (!number || !std::in_range<T>(*number))
            return refused("no whole number");
        target = T(*number);
    } else if constexpr (std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> ||
                         std::is_same_v<T, Vector4>) {
        // The numbers go straight into the target, whose components therefore have to lie one
        // behind the other. Too few and too many are both refused: for a Vector2, "1" returns 1
        // and "1 2 3" returns -1.
        if (ReadNumbers(text, &target[0], T::length()) != T::length())
            return refused("not as many numbers as are needed");
    } else if constexpr (std::is_same_v<T, Color>) {
        const std::optional<Color> color = ReadColor(text);
        if (!color)
            return refused("no colour");
        target = *color;
    } else if constexpr (std::is_same_v<T, SpriteRef>) {
        target = names.FindSprite(text);
        if (!target)
            return refused("no sprite");
    } else if constexpr (std::is_same_v<T, Template>) {
        target = names.FindTemplate(text);
        if (!target)
            return refused("no template");
    } else if constexpr (IsHandle<T>) {
        SceneObject* object = names.FindObject(text);
        if (!object)
            return refused("no object from here");
        // A handle to an object takes the object itself; other handles take a component of it,
        // which may be missing.
        if constexpr (std::is_same_v<T, Handle<SceneObject>>)
            target = object;
        else
            target = object->Get<typename HandleTarget<T>::Type>();
        if (!target)
            return refused("an object without the wanted component");
    } else if constexpr (IsList<T>) {
        // A call adds one item, so an author repeats the element to fill a list, and items that
        // were there before stay.
        typename T::value_type item{};
        if (std::string wrong = Read(item, value, names); !wrong.empty())
            return wrong;
        target.push_back(std::move(item));
    } else if constexpr (IsOptional<T>) {
        // Whatever the optional held is replaced before the new value is read, so a refused value
        // leaves it filled, not empty.
        return Read(target.emplace(), value, names);
    } else {
        static_assert(IsRecord<T>, "Templates know no values of this type");
        if (!value.element)
            return refused("no record: write it as an element");
        // An attribute has no element to pass on, so a record inside this one has to be written as
        // a child.
        for (const auto& [name, part] : value.element.Attributes()) {
            // It names another document rather than a member, so it isn't looked up here.
            if (name == BaseDocument)
                continue;
            if (std::string wrong = ReadMember(target, name, {part, {}}, names); !wrong.empty())
                return wrong;
        }
        for (const XmlElement& part : value.element.Children()) {
            // A child can carry its plain value in the attribute "value" or as its text; the
            // attribute wins. The element goes along for members that are records.
            const std::string_view plain = part.Attribute("value").value_or(part.Text());
            if (std::string wrong = ReadMember(target, part.Name(), {plain, part}, names); !wrong.empty())
                return wrong;
        }
    }
    return {};
}

template <class T>
std::string ReadMember(T& record, std::string_view name, const AuthoredValue& value,
                       const TemplateNames& names) {
    std::string wrong;
    bool found = false;
    EachMember<T>([&](std::string_view member, auto pointer) {
        // The first match wins: where both `_size` and `size` exist, the one visited later is left
        // alone.
        if (!found && IsSameName(member, name)) {
            found = true;
            wrong = Read(record.*pointer, value, names);
        }
    });
    if (!found)
        return "\"" + std::string(name) + "\" is no member of " + std::string(T::RecordName);
    // Each level puts its name in front, so a bad number deep inside reads like this: size: width:
    // "x" is no number.
    return wrong.empty() ? wrong : std::string(name) + ": " + wrong;
}

/// A document whose root is the record. Plain values only.
template <class T> Result<T> ReadDocument(std::string_view text) {
    // Has to stay alive while the value is filled, since the texts handed on are views.
    const Result<XmlDocument> document = XmlDocument::Parse(text);
    if (!document)
        return Error(document.Why());
    T value{};
    // Puts the line of the element before the message. For an attribute, that is the line of the
    // root.
    const auto read = [&](const XmlElement& where, std::string_view name, const AuthoredValue& part) {
        const std::string wrong = ReadMember(value, name, part, TemplateNames());
        return wrong.empty() ? wrong : "line " + std::to_string(document->LineOf(where)) + ": " + wrong;
    };
    const XmlElement root = document->Root();
    for (const auto& [name, part] : root.Attributes()) {
        if (const std::string wrong = read(root, name, {part, {}}); !wrong.empty())
            return Error(wrong);
    }
    for (const XmlElement& part : root.Children()) {
        const std::string_view plain = part.Attribute("value").value_or(part.Text());
        if (const std::string wrong = read(part, part.Name(), {plain, part}); !wrong.empty())
            return Error(wrong);
    }
    return value;
}

template <class T> class TypeOf final : public ComponentType {
public:
    static_assert(IsRecord<T>, "A component for templates has a member table of its own");
    std::unique_ptr<Component> Make() const override { return std::make_unique<T>(); }
    std::string Set(Component& component, std::string_view member, const AuthoredValue& value,
                    const TemplateNames& names) const override {
        // The cast is unchecked: the component has to be a T, such as Make returns.
        return ReadMember(static_cast<T&>(component), member, value, names);
    }
};

} // namespace Authored

// Registers the listed types in turn under their RecordName, which is therefore the name that
// FindComponentType expects.
template <class... Types> void RegisterComponents() {
    (RegisterComponentType(Types::RecordName, std::make_unique<Authored::TypeOf<Types>>()), ...);
}

} // namespace Engine
