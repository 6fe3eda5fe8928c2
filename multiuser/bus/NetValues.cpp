/*
 * Tells whether a NetValue can be used, by visiting the kind it holds: numbers are checked, lists
 * element by element.
 */
#include "multiuser/bus/NetValues.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

// Kinds that hold no numbers are always sound.
template <class T> bool IsSoundValue(const T&) { return true; }

bool IsSoundValue(float number) { return std::isfinite(number); }

bool IsSoundValue(const Vector3& vector) { return IsFinite(vector); }

// A length of 1.005 passes, 1.02 doesn't. NaN fails as well, because comparisons with it are
// false.
bool IsSoundValue(const Quaternion& rotation) {
    constexpr float Rounding = 0.01f;
    return std::abs(glm::length(rotation) - 1) < Rounding;
}

template <class T> bool IsSoundValue(const std::vector<T>& values) {
    return std::ranges::all_of(values, [](const T& value) { return IsSoundValue(value); });
}

} // namespace

bool NetValue::IsSound() const {
    return std::visit([](const auto& value) { return IsSoundValue(value); }, _value);
}
