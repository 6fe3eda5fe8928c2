#pragma once

/// What shows that the pointer is over it.
class IHoverable {
public:
    virtual bool _IsHovered() const = 0;

    /// The ray has reached it. Asked only while it isn't hovered.
    virtual void OnHover(bool isRPC) = 0;
    virtual void WhileHovered() {}
    /// The ray has left it.
    virtual void OnHoverEnd() = 0;

protected:
    virtual ~IHoverable() = default;
};
