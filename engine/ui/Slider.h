#pragma once

#include "engine/ui/Selectable.h"

namespace Engine {

enum class Direction { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
ENUMERATION(Direction, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

class Slider : public Selectable, public DragHandler {
public:
    RECORD_ON(Selectable, Slider, _min, _max, _value, _wholeNumbers, _direction, _handle, _filled)

    Event<float> OnValueChanged;

    float Value() const { return _value; }
    void SetValue(float value);
    void SetValueWithoutNotify(float value);
    float Min() const { return _min; }
    float Max() const { return _max; }
    void SetRange(float min, float max);
    void SetWholeNumbers(bool whole) { _wholeNumbers = whole; }

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    bool OnKey(const InputEvent& event) override;

protected:
    void OnCreated() override;

private:
    void Set(float value, bool notify);
    void MoveTo(const PointerEvent& event);
    void ShowValue();

    float _min = 0, _max = 1, _value = 0;
    bool _wholeNumbers = false;
    Direction _direction = Direction::LeftToRight;
    Handle<AnchoredRect> _handle, _filled; // their anchors follow the value
};

} // namespace Engine
