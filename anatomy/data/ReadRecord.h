#pragma once

#include "engine/files/Xml.h"

#include <string_view>
#include <utility>

namespace Brantor::Anatomy {

/// Takes all members from the document, or none of them if it is refused.
template <class T> Engine::Result<> ReadRecord(T& record, std::string_view text, std::string_view rootName) {
    Engine::Result<T> read = Engine::FromXml<T>(text, rootName);
    if (!read)
        return Engine::Error(read.Why());
    record = std::move(*read);
    return {};
}

} // namespace Brantor::Anatomy
