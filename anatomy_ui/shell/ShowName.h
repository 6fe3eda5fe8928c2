#pragma once

#include "engine/ui/Label.h"

#include <string>

namespace Brantor::Anatomy {

struct NameSize {
    int largest, smallest;
};
/// Of the names in both of the user's languages, where a part is told about.
constexpr NameSize PrimaryNameSize{22, 18}, SecondaryNameSize{16, 15};

/// One that is too long for its line is written smaller, and in two lines if that isn't enough.
void ShowName(Engine::Label& label, const std::string& name, const NameSize& size);

} // namespace Brantor::Anatomy
