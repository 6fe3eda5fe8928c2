#pragma once

#include "engine/ui/Slidable.h"

namespace Engine {

enum class Direction { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
ENUMERATION(Direction, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

/// 0: along x, 1: along y.
inline int AxisOf(Direction direction) { return direction >= Direction::BottomToTop ? 1 : 0; }
/// A share of the way from the left or the bottom becomes one along the direction, and back.
float AlongDirection(Direction direction, float share);
/// Stretches an element between two shares of its parent's length and over its whole breadth.
void SetSpan(AnchoredRect& element, int axis, float from, float to);

class Slider : public Slidable {
public:
    RECORD_ON(Selectable, Slider, _min, _max, _value, _wholeNumbers, _direction, _handle, _filled)

    Event<float> OnValueChanged;

    float Value() const { return _value; }
    void SetValue(float value) { Set(value, true); }
    void SetValueWithoutNotify(float value) { Set(value, false); }
    float Min() const { return _min; }
    float Max() const { return _max; }
    void SetRange(float min, float max);
    /// In one step: nobody hears of a value in between.
    void SetRange(float min, float max, float value);
    /// The same, to show what was changed elsewhere.
    void SetRangeWithoutNotify(float min, float max, float value);
    void SetWholeNumbers(bool whole);

    bool OnKey(const InputEvent& event) override;

protected:
    void OnCreated() override;
    int Axis() const override { return AxisOf(_direction); }
    void Take(const PointerEvent& event) override;
    void Follow(const PointerEvent& event) override;

private:
    void Set(float value, bool notify);
    /// Where the value stands between both ends.
    float Share() const;
    /// What the handle moves in: its parent, or the slider itself.
    AnchoredRect& Track() const;
    void ShowValue();

    float _min = 0, _max = 1, _value = 0;
    bool _wholeNumbers = false;
    Direction _direction = Direction::LeftToRight;
    Handle<AnchoredRect> _handle, _filled; // their anchors follow the value
    Vector2 _grabbedAt{0};                 // from the handle's middle, in the track's space
};

} // namespace Engine
