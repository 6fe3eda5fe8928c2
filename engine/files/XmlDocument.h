#pragma once

#include "engine/Result.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// One element of a document that has been read; lives as long as the document. May be none.
class XmlElement {
public:
    XmlElement() = default;
    explicit XmlElement(void* node) : _node(node) {}

    explicit operator bool() const { return _node != nullptr; }
    std::string_view Name() const;
    /// The characters directly inside.
    std::string_view Text() const;
    std::optional<std::string_view> Attribute(std::string_view name) const;
    std::vector<std::pair<std::string_view, std::string_view>> Attributes() const;
    std::vector<XmlElement> Children() const;
    XmlElement Child(std::string_view name) const;
    XmlElement Next() const;
    XmlElement Parent() const;
    std::size_t Offset() const;
    void* Node() const { return _node; }
    friend bool operator==(const XmlElement&, const XmlElement&) = default;

private:
    void* _node = nullptr;
};

class XmlDocument {
public:
    static Result<XmlDocument> Parse(std::string_view text);
    XmlDocument(XmlDocument&&) noexcept;
    XmlDocument& operator=(XmlDocument&&) noexcept;
    ~XmlDocument();

    XmlElement Root() const;
    /// Counted from 1.
    int LineOf(const XmlElement& element) const;

private:
    struct Content;
    explicit XmlDocument(std::unique_ptr<Content> content);
    std::unique_ptr<Content> _content;
};

/// As it stands in a document, between or inside elements.
std::string XmlEscaped(std::string_view text);

} // namespace Engine
