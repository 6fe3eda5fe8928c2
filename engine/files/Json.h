#pragma once

#include "engine/Record.h"
#include "engine/Result.h"

#include <string>
#include <string_view>

namespace Engine {

struct JsonStyle {
    BaseMembers base = BaseMembers::First;
    int indent = -1; // -1: one line
};

// Records, lists, maps with text keys, optionals, enumerations (as their numbers), texts, numbers and flags.

template <class T> std::string ToJson(const T& value, const JsonStyle& style = {});

/// Unknown keys are skipped. A value of another kind leaves the member at its default, except that numbers
/// are also read from texts and written to them; so one odd field doesn't cost the whole reply.
template <class T> Result<T> FromJson(std::string_view text);

} // namespace Engine

#include "engine/files/data/JsonOfRecords.h"
