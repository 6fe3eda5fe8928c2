/*
 * Parses JSON with nlohmann::json and lets callers walk through the tree by way of JsonValue. A
 * JsonDocument owns the tree; the values that Root, At, Find and EachMember hand out are mere
 * pointers into it and must not outlive it. GetKind tells which reader fits, since the library
 * throws when, say, a list is read as a number. Parse turns the library's exceptions into an
 * Error.
 */
#include "engine/files/JsonDocument.h"

#include <nlohmann/json.hpp>

namespace Engine {

namespace {

// Keeps the order of the keys.
using Node = nlohmann::ordered_json;

const Node& NodeAt(const void* node) { return *static_cast<const Node*>(node); }

} // namespace

struct JsonDocument::Content {
    Node root;
};

JsonValue::Kind JsonValue::GetKind() const {
    switch (NodeAt(_node).type()) {
    case Node::value_t::boolean:
        return Kind::Flag;
    case Node::value_t::number_integer:
    case Node::value_t::number_unsigned:
        return Kind::Integer;
    case Node::value_t::number_float:
        return Kind::Decimal;
    case Node::value_t::string:
        return Kind::Text;
    case Node::value_t::array:
        return Kind::List;
    case Node::value_t::object:
        return Kind::Object;
    default:
        return Kind::Null;
    }
}

bool JsonValue::Flag() const { return NodeAt(_node).get<bool>(); }

std::int64_t JsonValue::Integer() const {
    if (GetKind() == Kind::Integer)
        return NodeAt(_node).get<std::int64_t>();
    const double decimal = Decimal();
    // Cuts off the fraction, so 3.9 gives 3. What lies beyond about 9e18 either way gives 0, and
    // so does NaN, for which both comparisons fail.
    return decimal > -9e18 && decimal < 9e18 ? std::int64_t(decimal) : 0;
}

double JsonValue::Decimal() const { return NodeAt(_node).get<double>(); }
const std::string& JsonValue::Text() const { return NodeAt(_node).get_ref<const std::string&>(); }
std::size_t JsonValue::Size() const { return NodeAt(_node).size(); }
JsonValue JsonValue::At(std::size_t index) const { return JsonValue(&NodeAt(_node).at(index)); }

std::optional<JsonValue> JsonValue::Find(std::string_view key) const {
    const Node& node = NodeAt(_node);
    // Asking something other than an object finds nothing instead of throwing.
    if (!node.is_object())
        return std::nullopt;
    const auto found = node.find(std::string(key));
    return found == node.end() ? std::nullopt : std::optional(JsonValue(&*found));
}

void JsonValue::EachMember(const std::function<void(const std::string&, JsonValue)>& visit) const {
    for (const auto& [key, value] : NodeAt(_node).items())
        visit(key, JsonValue(&value));
}

Result<JsonDocument> JsonDocument::Parse(std::string_view text) {
    // Comes before the parsing, so no tree is built for such a text.
    if (NestsTooDeep(text))
        return Error("The document is nested too deep");
    try {
        return JsonDocument(std::make_unique<Content>(Node::parse(text)));
    } catch (const nlohmann::json::exception& failure) {
        return Error(failure.what());
    }
}

// The tree is on the heap, so moving a document leaves the values that point into it valid.
JsonDocument::JsonDocument(std::unique_ptr<Content> content) : _content(std::move(content)) {}
JsonDocument::JsonDocument(JsonDocument&&) noexcept = default;
JsonDocument& JsonDocument::operator=(JsonDocument&&) noexcept = default;
JsonDocument::~JsonDocument() = default;
JsonValue JsonDocument::Root() const { return JsonValue(&_content->root); }

// Counts open brackets outside texts: 200 levels pass and 201 don't. Whether the brackets match
// isn't checked here; the parser finds that out.
bool NestsTooDeep(std::string_view json) {
    constexpr int Most = 200;
    int depth = 0;
    bool isInText = false;
    for (std::size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (c == '"')
            isInText = !isInText;
        else if (isInText)
            i += c == '\\'; // what follows doesn't end the text
        else if (c == '[' || c == '{')
            depth += 1;
        else if (c == ']' || c == '}')
            depth -= 1;
        if (depth > Most)
            return true;
    }
    return false;
}

std::string JsonQuoted(std::string_view text) {
    // Bytes that are no UTF-8 become the replacement character instead of an exception.
    return nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

} // namespace Engine
