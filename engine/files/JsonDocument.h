#pragma once

#include "engine/Result.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// One value of a document that has been read; lives as long as the document.
class JsonValue {
public:
    enum class Kind { Null, Flag, Integer, Decimal, Text, List, Object };

    explicit JsonValue(const void* node) : _node(node) {}
    Kind GetKind() const;
    bool Flag() const;
    /// Also of a decimal, cut.
    std::int64_t Integer() const;
    double Decimal() const;
    const std::string& Text() const;
    std::size_t Size() const;
    JsonValue At(std::size_t index) const;
    std::optional<JsonValue> Find(std::string_view key) const;
    void EachMember(const std::function<void(const std::string& key, JsonValue value)>& visit) const;

private:
    const void* _node;
};

class JsonDocument {
public:
    static Result<JsonDocument> Parse(std::string_view text);
    JsonDocument(JsonDocument&&) noexcept;
    JsonDocument& operator=(JsonDocument&&) noexcept;
    ~JsonDocument();
    JsonValue Root() const;

private:
    struct Content;
    explicit JsonDocument(std::unique_ptr<Content> content);
    std::unique_ptr<Content> _content;
};

/// Whether lists and objects lie so deep in each other that reading them could exhaust the stack. Documents
/// like that are refused.
bool NestsTooDeep(std::string_view json);

/// In quotes, with escapes.
std::string JsonQuoted(std::string_view text);

} // namespace Engine
