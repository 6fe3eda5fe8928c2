#pragma once

#include "engine/Json.h"

#include <string>
#include <string_view>

/// The JSON of the tools' saved data: a record's own members come before those of its base, on one line.
class CustomJsonSerializer {
public:
    template <class T> static std::string Serialize(const T& record) {
        return Engine::ToJson(record, {.base = Engine::BaseMembers::Last});
    }
    template <class T> static Engine::Result<T> Deserialize(std::string_view text) {
        return Engine::FromJson<T>(text);
    }
};
