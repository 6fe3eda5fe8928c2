/*
 * Fixed screens for tests, each with a product, a size and a density that go together.
 */
#pragma once

#include "core/Platform.h"
#include "engine/Math.h"

#include <ostream>

/// What a class looks at.
namespace Devices {

struct Device {
    const char* name;
    Brantor::ProductType product;
    Engine::Vector2 size;
    float dotsPerInch;

    // GoogleTest finds this by the type of its argument and shows the name in place of the bytes.
    friend void PrintTo(const Device& device, std::ostream* out) { *out << device.name; }
};
inline constexpr Device Desktop{"Desktop", Brantor::ProductType::windows, {1280, 720}, 96},
    Tablet{"Tablet", Brantor::ProductType::ios, {1024, 768}, 132},
    UprightTablet{"UprightTablet", Brantor::ProductType::ios, {768, 1024}, 132},
    Phone{"Phone", Brantor::ProductType::android, {390, 844}, 160};

} // namespace Devices
