#pragma once

#include "engine/Record.h"
#include "multiuser/wire/WireForm.h"

#include <cstdint>
#include <string>

namespace Brantor::Anatomy {

/// Parts that nobody has touched, and whose ids follow each other.
struct PartDataCons {
    std::string StartC;      // the first one
    std::int32_t offset = 0; // to the last one
    RECORD(PartDataCons, StartC, offset)
    WIRE_FORM_OF(PartDataCons, 248, 0, offset)
    static constexpr auto WirePartId = &PartDataCons::StartC;
};

} // namespace Brantor::Anatomy
