#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/drawing/Painter.h"

namespace Engine {

/// Whatever can be seen on a canvas.
class Graphic : public Component {
public:
    RECORD(Graphic, _color, _takesRays)

    const Color& BaseColor() const { return _color; }
    void SetColor(const Color& color);
    /// Multiplied into the colour; states of buttons come this way.
    const Color& Tint() const { return _tint; }
    void SetTint(const Color& tint);
    Color ShownColor() const { return _color * _tint; }
    bool TakesRays() const { return _takesRays; }
    void SetTakesRays(bool takes) { _takesRays = takes; }
    AnchoredRect& Area() const;

    virtual void Paint(Painter& painter) const = 0;
    /// What it would like to have, for layouts; 0 without a wish. Axis 0 is the width; heights are asked for
    /// when widths are final.
    virtual float PreferredAlong(int axis) const { return 0; }
    Vector2 PreferredSize() const { return {PreferredAlong(0), PreferredAlong(1)}; }

protected:
    /// The canvas paints again, and asks the layouts around it again when the size may differ.
    void MarkChanged(News news = News::Look);

private:
    Color _color, _tint;
    bool _takesRays = true;
};

} // namespace Engine
