#pragma once

#include "engine/Record.h"
#include "engine/Result.h"

#include <string>
#include <string_view>
#include <utility>

namespace Engine {

struct XmlStyle {
    BaseMembers base = BaseMembers::First;
    bool declaration = true;
    int indent = 2;
    bool namesSchemas = false; // the root carries the namespaces of XML Schema
};

// A member is an element of its name. A list is wrapped: one element of the member's name that holds one for
// each item, named after the item's type ("string", "int", "float", "boolean", "ArrayOfString", or the
// record's name). `Flat<std::vector<T>>` instead repeats the member's own element for each item. Enumerations
// stand by name.

template <class T> struct Flat : T {
    using T::T;
    Flat() = default;
    Flat(T list) : T(std::move(list)) {}
};

template <class T> std::string ToXml(const T& value, std::string_view rootName, const XmlStyle& style = {});

/// Unknown elements are skipped; a value that can't be read refuses the document.
template <class T> Result<T> FromXml(std::string_view text, std::string_view rootName);

} // namespace Engine

#include "engine/files/data/XmlOfRecords.h"
