#pragma once

#include "core/AppModule.h"
#include "engine/Handle.h"

namespace Brantor {

/// The kind of device that the program runs as. One for the whole run, which the start fills in before
/// anything asks.
class Platform : public Engine::Tracked {
public:
    static Platform& Current();

    ProductType product = ProductType::windows;

    bool _IsVR() const;
    bool _IsDesktop() const;
    bool _IsWebGL() const;
    bool _IsWeb() const;
    bool _IsMobile() const;
    /// The screen is measured at every call.
    bool _IsTablet() const;
    bool _IsPhone() const;
    bool _IsVRStandAlone() const;
    bool _IsPcBased() const;
    bool _IsStandAloneBased() const;

    float DeviceDiagonalSizeInInches() const;
    bool IsTablet(float ratio) const;
};

} // namespace Brantor
