#pragma once

/// What the camera can be brought to.
class IFocusable {
public:
    virtual bool _IsFocused() const = 0;
    virtual void ToggleFocus(bool value) = 0;

protected:
    virtual ~IFocusable() = default;
};
