/*
 * Answers questions about the device from the product that was set at the start. Only telling
 * phones from tablets needs the screen, whose diagonal is compared with that of the largest phone.
 */
#include "core/Platform.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"

#include <cmath>

namespace Brantor {

using enum ProductType;

namespace {

constexpr float LargestPhone = 6.9f; // inches

} // namespace

Platform& Platform::Current() { return *Engine::Runtime::Current().Single<Platform>(); }

bool Platform::_IsVR() const { return product == vr_android || product == vr_windows || product == vr_webgl; }
bool Platform::_IsDesktop() const { return product == windows || product == mac; }
bool Platform::_IsWebGL() const { return product == webgl; }
bool Platform::_IsWeb() const { return product == webgl || product == vr_webgl; }
bool Platform::_IsMobile() const { return product == android || product == ios; }
bool Platform::_IsTablet() const { return _IsMobile() && IsTablet(LargestPhone); }
bool Platform::_IsPhone() const { return _IsMobile() && !IsTablet(LargestPhone); }
bool Platform::_IsVRStandAlone() const { return product == vr_android; }
// A headset on a computer counts here although it is no desktop; pages in a browser count neither
// here nor as standing alone.
bool Platform::_IsPcBased() const { return _IsDesktop() || product == vr_windows; }
bool Platform::_IsStandAloneBased() const { return _IsMobile() || product == vr_android; }

float Platform::DeviceDiagonalSizeInInches() const {
    const Engine::Screen& screen = Engine::Runtime::Current().Screen();
    // Pixels divided by density give inches for each side: 2400 by 1080 at 400 dots per inch is 6
    // by 2.7, a diagonal of about 6.6, and so a phone.
    return glm::length(screen.Size() / screen.DotsPerInch()); // endless for a screen without a known density
}

bool Platform::IsTablet(float ratio) const { return DeviceDiagonalSizeInInches() > ratio; }

} // namespace Brantor
