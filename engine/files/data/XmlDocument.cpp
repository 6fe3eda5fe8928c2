/*
 * Wraps pugixml so that XML is read through small element handles. Parsing keeps a copy of the
 * text next to the tree, since line numbers are counted from it. Elements are bare pointers into
 * the tree, and the names and texts they give are views into it, so both end with the document. An
 * element without a node answers with empty values, which lets a loop step from sibling to sibling
 * until one converts to false.
 */
#include "engine/files/XmlDocument.h"

#include "engine/files/XmlText.h"

#include <pugixml.hpp>

#include <algorithm>

namespace Engine {

namespace {

// A text may consist of blanks alone.
constexpr unsigned Parsing = pugi::parse_default | pugi::parse_ws_pcdata_single;

pugi::xml_node PugiNode(const XmlElement& element) {
    return pugi::xml_node(static_cast<pugi::xml_node_struct*>(element.Node()));
}

// Steps over comments, text and other nodes to the next element. The parent of the root is the
// document node, which has no siblings, so asking for it gives an empty element.
XmlElement ElementFrom(pugi::xml_node node) {
    while (node && node.type() != pugi::node_element)
        node = node.next_sibling();
    return XmlElement(node.internal_object());
}

// Gathers the pieces at any depth in the document's order, where Text gives just the first: "a",
// then a child with "c", then "d" make "acd".
void AddTexts(const pugi::xml_node& node, std::string& text) {
    for (const pugi::xml_node child : node) {
        if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata)
            text += child.value();
        AddTexts(child, text);
    }
}

/// Whoever reads elements goes down into them, and deeper ones could exhaust the stack.
struct DepthLimit final : pugi::xml_tree_walker {
    static constexpr int Most = 200;
    // The root has depth 0, so 200 levels pass, with text nodes counted as levels too. Returning
    // false ends the walk and makes traverse return false.
    bool for_each(pugi::xml_node&) override { return depth() < Most; }
};

int LineAt(std::string_view text, std::size_t offset) {
    return 1 + int(std::count(text.begin(), text.begin() + std::min(offset, text.size()), '\n'));
}

} // namespace

struct XmlDocument::Content {
    std::string text;
    pugi::xml_document document;
};

std::string_view XmlElement::Name() const { return PugiNode(*this).name(); }
std::string_view XmlElement::Text() const { return PugiNode(*this).text().get(); }

std::optional<std::string_view> XmlElement::Attribute(std::string_view name) const {
    for (const pugi::xml_attribute attribute : PugiNode(*this).attributes()) {
        if (name == attribute.name())
            return attribute.value();
    }
    return std::nullopt;
}

std::vector<std::pair<std::string_view, std::string_view>> XmlElement::Attributes() const {
    std::vector<std::pair<std::string_view, std::string_view>> all;
    for (const pugi::xml_attribute attribute : PugiNode(*this).attributes())
        all.emplace_back(attribute.name(), attribute.value());
    return all;
}

std::vector<XmlElement> XmlElement::Children() const {
    std::vector<XmlElement> all;
    for (XmlElement child = ElementFrom(PugiNode(*this).first_child()); child; child = child.Next())
        all.push_back(child);
    return all;
}

XmlElement XmlElement::Child(std::string_view name) const {
    XmlElement child = ElementFrom(PugiNode(*this).first_child());
    while (child && child.Name() != name)
        child = child.Next();
    return child;
}

XmlElement XmlElement::Next() const { return ElementFrom(PugiNode(*this).next_sibling()); }
XmlElement XmlElement::Parent() const { return ElementFrom(PugiNode(*this).parent()); }
std::size_t XmlElement::Offset() const {
    return std::size_t(std::max<std::ptrdiff_t>(0, PugiNode(*this).offset_debug()));
}

Result<XmlDocument> XmlDocument::Parse(std::string_view text) {
    auto content = std::make_unique<Content>();
    content->text = text;
    // With the encoding fixed to UTF-8 nothing is converted, so pugixml's offsets are also offsets
    // in the text that LineOf counts in.
    const pugi::xml_parse_result result = content->document.load_buffer(
        content->text.data(), content->text.size(), Parsing, pugi::encoding_utf8);
    if (!result)
        return Error("line " + std::to_string(LineAt(text, std::size_t(result.offset))) + ": " +
                     result.description());
    DepthLimit limit;
    if (!content->document.traverse(limit))
        return Error("the elements are nested too deep");
    return XmlDocument(std::move(content));
}

XmlDocument::XmlDocument(std::unique_ptr<Content> content) : _content(std::move(content)) {}
// Defined here, where Content is complete. A move passes on the pointer, so elements taken before
// it stay valid.
XmlDocument::XmlDocument(XmlDocument&&) noexcept = default;
XmlDocument& XmlDocument::operator=(XmlDocument&&) noexcept = default;
XmlDocument::~XmlDocument() = default;

XmlElement XmlDocument::Root() const { return ElementFrom(_content->document.first_child()); }
int XmlDocument::LineOf(const XmlElement& element) const { return LineAt(_content->text, element.Offset()); }

std::string WholeText(const XmlElement& element) {
    std::string text;
    AddTexts(PugiNode(element), text);
    return text;
}

std::string XmlEscaped(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        switch (c) {
        case '&':
            escaped += "&amp;";
            break;
        case '<':
            escaped += "&lt;";
            break;
        case '>':
            escaped += "&gt;";
            break;
        case '"':
            escaped += "&quot;";
            break;
        case '\r': // a bare one would be read as a line's end
            escaped += "&#13;";
            break;
        default: // XML has no place for other controls
            // The cast keeps the bytes of UTF-8 letters, which are negative where char is signed.
            // The other controls are dropped, so they don't come back on reading.
            if (static_cast<unsigned char>(c) >= ' ' || c == '\n' || c == '\t')
                escaped += c;
        }
    }
    return escaped;
}

} // namespace Engine
