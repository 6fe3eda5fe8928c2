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

    /// Of what exists in several forms, the present device's. Where there are two, phones have that of other
    /// screens.
    template <class T> const T& FormOf(const T& screen, const T& phone, const T& headset) const {
        return _IsVR() ? headset : _IsPhone() ? phone : screen;
    }
    template <class T> const T& FormOf(const T& screen, const T& headset) const {
        return FormOf(screen, screen, headset);
    }
    /// Whoever opens a window there wants it closed once it has led to something.
    bool WindowsCoverModel() const { return _IsPhone(); }
    /// There is room beside them, and a pointer that can take hold of them.
    bool WindowsCanBeDragged() const { return !_IsPhone() && !_IsVR(); }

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
