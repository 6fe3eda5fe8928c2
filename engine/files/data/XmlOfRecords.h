/*
 * Writes records as XML and reads them back, choosing the form of a value by its type at compile
 * time. Element and Read have the same branches in the same order, so a change to one has to be
 * matched in the other. Both walk a record with EachMember, whose member names are the names of
 * the elements. Reading passes over elements that no member is named after, and the first value
 * that can't be read comes back as the name of its element, from which FromXml makes an error.
 */
#pragma once

#include "engine/Math.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/XmlDocument.h"

#include <cmath>
#include <optional>
#include <type_traits>
#include <vector>

namespace Engine::Xml {

template <class T> constexpr bool IsList = false;
template <class T> constexpr bool IsList<std::vector<T>> = true;
// A Flat list has no element of its own: its items stand directly in the record, each under the
// member's name.
template <class T> constexpr bool IsFlat = false;
template <class T> constexpr bool IsFlat<Flat<std::vector<T>>> = true;
template <class T> constexpr bool IsOptional = false;
template <class T> constexpr bool IsOptional<std::optional<T>> = true;

/// The name of a list's item.
template <class T> std::string TypeName() {
    if constexpr (std::is_same_v<T, std::string>) {
        return "string";
    } else if constexpr (std::is_same_v<T, bool>) {
        // Comes before the integers, since bool counts as integral too.
        return "boolean";
    } else if constexpr (std::is_same_v<T, float>) {
        return "float";
    } else if constexpr (std::is_same_v<T, double>) {
        return "double";
    } else if constexpr (std::is_integral_v<T>) {
        return "int";
    } else if constexpr (IsList<T>) {
        // A list of lists of float has items named "ArrayOfFloat", and a list of those is an
        // "ArrayOfArrayOfFloat".
        std::string item = TypeName<typename T::value_type>();
        if (item[0] >= 'a' && item[0] <= 'z')
            item[0] = char(item[0] - 'a' + 'A');
        return "ArrayOf" + item;
    } else if constexpr (std::is_same_v<T, Vector3>) {
        return "Vector3";
    } else {
        return std::string(T::RecordName);
    }
}

struct Writer {
    std::string text;
    XmlStyle style;
    int depth = 0;

    // A negative indent puts the elements on one line. An empty text gets no break, so output
    // without a declaration doesn't begin with one.
    void NewLine() {
        if (style.indent >= 0 && !text.empty())
            text += "\n" + std::string(std::size_t(depth * style.indent), ' ');
    }

    /// Opened for its attributes and content.
    std::string Tag(std::string_view name) const {
        // The closing bracket is left to the caller, who may end the tag as an empty element
        // instead. Depth 0 is the root, where the namespaces belong.
        constexpr std::string_view Schemas = " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
                                             " xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\"";
        return "<" + std::string(name) + std::string(depth == 0 && style.namesSchemas ? Schemas : "");
    }

    template <class T> void Element(std::string_view name, const T& value) {
        if constexpr (IsOptional<T>) {
            if (value)
                Element(name, *value);
        } else if constexpr (IsFlat<T>) {
            for (const auto& item : value)
                Element(name, item);
        } else if constexpr (std::is_same_v<T, std::vector<std::uint8_t>>) {
            // Bytes would match IsList as well; their branch comes first so that they become one
            // base64 text and not an element for each byte.
            Element(name, ToBase64({reinterpret_cast<const char*>(value.data()), value.size()}));
        } else if constexpr (IsList<T>) {
            // The cast turns a proxy, such as a vector of bool may hand out, into the item's real
            // type, by which Element chooses its branch.
            Group(name, [&] {
                for (const auto& item : value)
                    Element(TypeName<typename T::value_type>(),
                            static_cast<const typename T::value_type&>(item));
            });
        } else if constexpr (IsRecord<T>) {
            Group(name, [&] { Members(value); });
        } else if constexpr (std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> ||
                             std::is_same_v<T, Quaternion>) {
            Group(name, [&] {
                for (int i = 0; i < T::length(); ++i)
                    Element(std::string(1, "xyzw"[i]), value[i]);
                if constexpr (std::is_same_v<T, Quaternion>)
                    Element("eulerAngles", ToEuler(value)); // for people; nobody reads it back
            });
        } else if constexpr (std::is_same_v<T, Color>) {
            Group(name, [&] {
                Element("r", value.r), Element("g", value.g), Element("b", value.b), Element("a", value.a);
            });
        } else {
            NewLine();
            const std::string content = Plain(value);
            text += Tag(name) +
                    (content.empty() ? " />" : ">" + XmlEscaped(content) + "</" + std::string(name) + ">");
        }
    }

    // The place of the base members is known at run time but is a template argument of EachMember,
    // hence the two branches. Reading goes by name, so it takes either order.
    template <class T> void Members(const T& record) {
        const auto write = [&](std::string_view name, auto member) { Element(name, record.*member); };
        if (style.base == BaseMembers::First)
            EachMember<T, BaseMembers::First>(write);
        else
            EachMember<T, BaseMembers::Last>(write);
    }

    template <class Content> void Group(std::string_view name, Content&& content) {
        NewLine();
        const std::string tag = Tag(name);
        text += tag + ">";
        const std::size_t begin = text.size();
        ++depth;
        content();
        --depth;
        if (text.size() == begin) { // nothing inside
            // Replaces the closing bracket written just before `begin`, which turns the opened tag
            // into an empty element.
            text.replace(begin - 1, 1, " />");
            return;
        }
        NewLine();
        text += "</" + std::string(name) + ">";
    }

    // Infinities become "NaN" too. ReadPlain accepts that text without touching the value, so a
    // number that isn't finite doesn't come back.
    template <class T> static std::string Plain(const T& value) {
        if constexpr (std::is_same_v<T, std::string>)
            return value;
        else if constexpr (std::is_same_v<T, bool>)
            return value ? "true" : "false";
        else if constexpr (std::is_floating_point_v<T>)
            return std::isfinite(value) ? ToText(value) : "NaN";
        else if constexpr (std::is_enum_v<T>)
            return std::string(NameOf(value));
        else
            return std::to_string(value);
    }
};

/// False when the text is no such value.
template <class T> bool ReadPlain(std::string_view text, T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        // Text keeps its blanks; the other kinds are trimmed first.
        value = text;
        return true;
    } else {
        text = Trimmed(text);
        if (std::is_floating_point_v<T> && (text == "NaN" || text == "INF" || text == "-INF"))
            return true; // no number to go on with, but none that would cost the document either
        // The value changes only if the text could be read. Integers also have to fit: "300" for
        // an unsigned 8-bit type gives false and isn't cut to 44.
        std::optional<T> read;
        if constexpr (std::is_same_v<T, bool>) {
            if (text == "true" || text == "1")
                read = true;
            else if (text == "false" || text == "0")
                read = false;
        } else if constexpr (std::is_same_v<T, float>) {
            read = ParseFloat(text);
        } else if constexpr (std::is_same_v<T, double>) {
            read = ParseDouble(text);
        } else if constexpr (std::is_enum_v<T>) {
            read = FromName<T>(text);
        } else if (const auto number = ParseLong(text); number && std::in_range<T>(*number)) {
            read = T(*number);
        }
        if (read)
            value = *read;
        return bool(read);
    }
}

/// Returns what is wrong, or nothing.
template <class T> std::string Read(const XmlElement& element, T& value) {
    if constexpr (IsOptional<T>) {
        return Read(element, value.emplace());
    } else if constexpr (IsFlat<T>) {
        // Runs once for each element of the member's name, so the items add up in the document's
        // order.
        return Read(element, value.emplace_back());
    } else if constexpr (std::is_same_v<T, std::vector<std::uint8_t>>) {
        const Result<std::string> bytes = FromBase64(element.Text());
        if (!bytes)
            return std::string(element.Name());
        value.assign(bytes->begin(), bytes->end());
        return {};
    } else if constexpr (IsList<T>) {
        // Starts anew, so if a list has two elements the later one counts. Children that aren't
        // named like an item are skipped.
        value.clear();
        const std::string name = TypeName<typename T::value_type>();
        for (const XmlElement& item : element.Children()) {
            if (item.Name() != name)
                continue;
            typename T::value_type read{};
            if (std::string wrong = Read(item, read); !wrong.empty())
                return wrong;
            value.push_back(std::move(read));
        }
        return {};
    } else if constexpr (IsRecord<T>) {
        std::string wrong;
        // Looks for the member that a child is named after. After the first mistake nothing more
        // is read, so `wrong` keeps the name from there.
        const auto read = [&](const XmlElement& child) {
            EachMember<T>([&](std::string_view name, auto member) {
                if (wrong.empty() && name == child.Name())
                    wrong = Read(child, value.*member);
            });
        };
        for (const XmlElement& child : element.Children())
            read(child);
        return wrong;
    } else if constexpr (std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> ||
                         std::is_same_v<T, Quaternion>) {
        // A missing part leaves its number as it was. A bad one is reported under the name of the
        // whole value, not as "x".
        for (int i = 0; i < T::length(); ++i) {
            const XmlElement part = element.Child(std::string(1, "xyzw"[i]));
            if (part && !ReadPlain(part.Text(), value[i]))
                return std::string(element.Name());
        }
        return {};
    } else if constexpr (std::is_same_v<T, Color>) {
        float* const channels[] = {&value.r, &value.g, &value.b, &value.a};
        for (int i = 0; i < 4; ++i) {
            const XmlElement part = element.Child(std::string(1, "rgba"[i]));
            if (part && !ReadPlain(part.Text(), *channels[i]))
                return std::string(element.Name());
        }
        return {};
    } else {
        return ReadPlain(element.Text(), value) ? std::string() : std::string(element.Name());
    }
}

} // namespace Engine::Xml

namespace Engine {

template <class T> std::string ToXml(const T& value, std::string_view rootName, const XmlStyle& style) {
    // With a declaration the text isn't empty, so NewLine puts the root on a line of its own
    // unless the indent is negative.
    Xml::Writer writer{.text = style.declaration ? "<?xml version=\"1.0\" encoding=\"utf-8\"?>" : "",
                       .style = style};
    writer.Element(rootName, value);
    return std::move(writer.text);
}

template <class T> Result<T> FromXml(std::string_view text, std::string_view rootName) {
    const Result<XmlDocument> document = XmlDocument::Parse(text);
    if (!document)
        return Error(document.Why());
    const XmlElement root = document->Root();
    if (!root || root.Name() != rootName)
        return Error("The document's root isn't \"" + std::string(rootName) + "\"");
    // Begins with the defaults of T, which stay for whatever the text leaves out. After a mistake
    // the half-filled value is dropped and the caller gets just the error.
    T value{};
    if (const std::string wrong = Xml::Read(root, value); !wrong.empty())
        return Error("The value of \"" + wrong + "\" can't be read");
    return value;
}

} // namespace Engine
