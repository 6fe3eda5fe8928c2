#pragma once

#include "engine/Transform.h"

/// What a hand or its controller can hold.
class IGrabbable {
public:
    virtual bool _IsGrabed() const = 0;

    /// `controller` is what holds it from now on.
    virtual void OnGrab(Engine::Transform& controller) = 0;
    virtual void WhileGrabbed() {}
    virtual void OnGrabRelease() = 0;

protected:
    virtual ~IGrabbable() = default;
};
