/*
 * Turns C++ values into JSON text and back, choosing the form at compile time from the type.
 * ToJson runs a Writer, whose Value calls itself through Group and Member for whatever lies inside
 * a list, map, vector, colour or record. FromJson parses the text and lets Read fill a fresh value
 * in the same recursive way. Records are read by the members of the type, not by the keys of the
 * document: a missing member keeps the value it had, and unknown keys are passed over.
 */
#pragma once

#include "engine/Math.h"
#include "engine/Text.h"
#include "engine/files/JsonDocument.h"

#include <cmath>
#include <map>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine::Json {

template <class T> constexpr bool IsList = false;
template <class T> constexpr bool IsList<std::vector<T>> = true;
template <class T> constexpr bool IsMap = false;
template <class T> constexpr bool IsMap<std::map<std::string, T>> = true;
template <class T> constexpr bool IsOptional = false;
template <class T> constexpr bool IsOptional<std::optional<T>> = true;
template <class T>
constexpr bool IsVector = std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> ||
                          std::is_same_v<T, Vector4> || std::is_same_v<T, Quaternion>;

struct Writer {
    std::string text;
    JsonStyle style;
    int depth = 0;

    void NewLine() {
        // A negative indent keeps the text on one line; 0 breaks lines without indenting them.
        if (style.indent >= 0)
            text += "\n" + std::string(std::size_t(depth * style.indent), ' ');
    }

    /// `visit` calls its argument before each item.
    template <class Visit> void Group(char open, char close, Visit&& visit) {
        text += open;
        ++depth;
        // Still true after the visit means that there were no items, which gives [] without a line
        // break. With an indent of 2, a list of 1 and 2 takes four lines: the bracket, "  1,", "
        // 2" and the closing bracket.
        bool first = true;
        visit([&] {
            if (!std::exchange(first, false))
                text += ',';
            NewLine();
        });
        --depth;
        // The depth has gone down by now, so the closing bracket lines up with the line that
        // opened it.
        if (!first)
            NewLine();
        text += close;
    }

    template <class T> void Member(std::string_view key, const T& value) {
        text += JsonQuoted(key);
        text += style.indent >= 0 ? ": " : ":";
        Value(value);
    }

    template <class T> void Value(const T& value) {
        // bool has to be asked for before the whole numbers, which it would also pass as, and
        // would then be written as 1 or 0.
        if constexpr (std::is_same_v<T, bool>) {
            text += value ? "true" : "false";
        } else if constexpr (std::is_enum_v<T>) {
            text += std::to_string(std::int64_t(value));
        } else if constexpr (std::is_floating_point_v<T>) {
            const std::string number =
                std::isfinite(value) ? ToText(value) : "null"; // JSON has no word for it
            text += number;
            // Keeps a decimal recognisable as one: a plain 2 becomes 2.0, while a point or an
            // exponent is left alone. The n in the search spares "null".
            if (number.find_first_of(".en") == std::string::npos)
                text += ".0";
        } else if constexpr (std::is_integral_v<T>) {
            text += std::to_string(value);
        } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
            text += JsonQuoted(value);
        } else if constexpr (IsOptional<T>) {
            if (value)
                Value(*value);
            else
                text += "null";
        } else if constexpr (IsList<T>) {
            Group('[', ']', [&](auto&& next) {
                for (const auto& item : value) {
                    next();
                    // An item of std::vector<bool> can be a proxy; the cast makes Value see a
                    // plain bool.
                    Value(static_cast<const typename T::value_type&>(item));
                }
            });
        } else if constexpr (IsMap<T>) {
            Group('{', '}', [&](auto&& next) {
                for (const auto& [key, item] : value) {
                    next();
                    Member(key, item);
                }
            });
        } else if constexpr (IsVector<T>) {
            Group('{', '}', [&](auto&& next) {
                for (int i = 0; i < T::length(); ++i) {
                    next();
                    Member(std::string_view("xyzw").substr(std::size_t(i), 1), value[i]);
                }
            });
        } else if constexpr (std::is_same_v<T, Color>) {
            Group('{', '}', [&](auto&& next) {
                next(), Member("r", value.r), next(), Member("g", value.g), next(), Member("b", value.b),
                    next(), Member("a", value.a);
            });
        } else {
            Group('{', '}', [&](auto&& next) {
                const auto write = [&](std::string_view name, auto member) {
                    next();
                    Member(name, value.*member);
                };
                // The order is a template argument but the style is known at run time, so both
                // variants are compiled and one is picked here.
                if (style.base == BaseMembers::First)
                    Engine::EachMember<T, BaseMembers::First>(write);
                else
                    Engine::EachMember<T, BaseMembers::Last>(write);
            });
        }
    }
};

/// Leaves `value` as it is where the document has another kind.
template <class T> void Read(const JsonValue& json, T& value) {
    using Kind = JsonValue::Kind;
    const Kind kind = json.GetKind();
    if constexpr (std::is_same_v<T, bool>) {
        if (kind == Kind::Flag)
            value = json.Flag();
    } else if constexpr (std::is_enum_v<T>) {
        if (kind == Kind::Integer)
            value = T(json.Integer());
    } else if constexpr (std::is_integral_v<T>) {
        // A decimal loses its fraction and a text is parsed: 2.7 gives 2 and "12" gives 12. 300
        // doesn't fit an 8-bit member, so there the old value stays.
        std::optional<std::int64_t> number;
        if (kind == Kind::Integer || kind == Kind::Decimal)
            number = json.Integer();
        else if (kind == Kind::Text)
            number = ParseLong(json.Text());
        if (number && std::in_range<T>(*number))
            value = T(*number);
    } else if constexpr (std::is_floating_point_v<T>) {
        if (kind == Kind::Integer || kind == Kind::Decimal)
            value = T(json.Decimal());
        else if (kind == Kind::Text)
            value = T(ParseDouble(json.Text()).value_or(value));
    } else if constexpr (std::is_same_v<T, std::string>) {
        if (kind == Kind::Text)
            value = json.Text();
        else if (kind == Kind::Integer)
            value = std::to_string(json.Integer());
        else if (kind == Kind::Decimal)
            value = ToText(json.Decimal());
    } else if constexpr (IsOptional<T>) {
        // Null empties the optional. Anything else fills it first, so a value of the wrong kind
        // leaves it holding a default, not empty.
        if (kind == Kind::Null)
            value.reset();
        else
            Read(json, value.emplace());
    } else if constexpr (IsList<T>) {
        if (kind != Kind::List)
            return;
        // A list is replaced as a whole, while the map below keeps entries that the document
        // doesn't mention.
        value.clear();
        for (std::size_t i = 0; i < json.Size(); ++i) {
            // An item of the wrong kind stays in the list with its default value, so the places of
            // the others don't shift.
            typename T::value_type item{};
            Read(json.At(i), item);
            value.push_back(std::move(item));
        }
    } else if constexpr (IsMap<T>) {
        if (kind == Kind::Object)
            json.EachMember([&](const std::string& key, const JsonValue& item) { Read(item, value[key]); });
    } else if constexpr (IsVector<T>) {
        // Components are read one by one and missing ones stay: (1, 1, 1) with a document that has
        // a y of 2 alone becomes (1, 2, 1).
        for (int i = 0; i < T::length(); ++i) {
            if (const auto part = json.Find(std::string_view("xyzw").substr(std::size_t(i), 1)))
                Read(*part, value[i]);
        }
    } else if constexpr (std::is_same_v<T, Color>) {
        float* const channels[] = {&value.r, &value.g, &value.b, &value.a};
        for (std::size_t i = 0; i < 4; ++i) {
            if (const auto part = json.Find(std::string_view("rgba").substr(i, 1)))
                Read(*part, *channels[i]);
        }
    } else {
        Engine::EachMember<T>([&](std::string_view name, auto member) {
            if (const auto part = json.Find(name))
                Read(*part, value.*member);
        });
    }
}

} // namespace Engine::Json

namespace Engine {

template <class T> std::string ToJson(const T& value, const JsonStyle& style) {
    Json::Writer writer{.style = style};
    writer.Value(value);
    // A member of a local isn't moved by itself, so without std::move the whole text would be
    // copied.
    return std::move(writer.text);
}

template <class T> Result<T> FromJson(std::string_view text) {
    const Result<JsonDocument> document = JsonDocument::Parse(text);
    if (!document)
        return Error(document.Why());
    // Read would pass over such a root in silence and leave a default record, so it's caught here.
    // For types that are no records, a root of the wrong kind does give the default.
    if (IsRecord<T> && document->Root().GetKind() != JsonValue::Kind::Object)
        return Error("The document is of another kind.");
    T value{};
    Json::Read(document->Root(), value);
    return value;
}

} // namespace Engine
