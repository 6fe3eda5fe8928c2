/*
 * Writes JSON by joining text, with no tree in between: each Value becomes its finished text when
 * it is constructed, Add appends a member after a comma, and Text closes the braces around them.
 */
#pragma once

#include "engine/Text.h"
#include "engine/files/JsonDocument.h"

#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>

namespace Engine {

/// An object of JSON, written at once: `JsonObject{{"x", 1}, {"text", name}}`.
class JsonObject {
public:
    struct Value {
        std::string text;
        // Without this overload a literal would become a bool, since a pointer converts to that
        // before it converts to std::string.
        Value(const char* value) : text(JsonQuoted(value)) {}
        Value(const std::string& value) : text(JsonQuoted(value)) {}
        Value(bool value) : text(value ? "true" : "false") {}
        Value(const JsonObject& value) : text(value.Text()) {}
        template <std::integral T> Value(T value) : text(std::to_string(value)) {}
        template <std::floating_point T> Value(T value) : text(ToText(value)) {}
        Value(std::initializer_list<Value> values) {
            // {"a", "b"} gives ["a","b"]: text is empty just before the first value. No values at
            // all give [].
            for (const Value& value : values)
                text += (text.empty() ? "[" : ",") + value.text;
            text += text.empty() ? "[]" : "]";
        }
    };
    struct Member {
        const char* name;
        Value value;
    };

    JsonObject() = default;
    JsonObject(std::initializer_list<Member> members) {
        for (const Member& member : members)
            Add(member);
    }
    void Add(const Member& member) {
        _members += (_members.empty() ? "" : ",") + JsonQuoted(member.name) + ":" + member.value.text;
    }
    std::string Text() const { return "{" + _members + "}"; }

private:
    std::string _members;
};

/// Of an object that was read; empty where there is no such text.
inline std::string TextOf(const JsonValue& values, std::string_view name) {
    const auto found = values.Find(name);
    // A member of another kind counts as missing, so a number gives an empty text.
    return found && found->GetKind() == JsonValue::Kind::Text ? found->Text() : "";
}

} // namespace Engine
