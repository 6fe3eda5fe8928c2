#pragma once

#include "engine/ui/Slider.h"

/// A slider with two handles, which choose a range. Its filled part moves both of them. A handle that is set
/// by code may pass the other one.
class SliderRange : public Engine::Slidable {
public:
    RECORD_ON(Selectable, SliderRange, m_FillRect, m_HandleRect, m_HandleMaxRect, m_Direction, m_MinValue,
              m_MaxValue, m_WholeNumbers, m_Value, m_ValueMax)

    /// The part that a drag moves.
    enum class Handle { None, Min, Max, Drag };

    Engine::Event<float> onValueChanged, onValueMaxChanged; // the low value, and the high one

    float value() const { return m_Value; }
    float valueMax() const { return m_ValueMax; }
    float minValue() const { return m_MinValue; }
    float maxValue() const { return m_MaxValue; }
    /// Their places between both bounds, from 0 to 1.
    float normalizedValue() const { return PlaceOf(m_Value); }
    float normalizedValueMax() const { return PlaceOf(m_ValueMax); }

    void SetNormalizedValue(float place) { Set(ValueAt(place)); }
    void SetNormalizedValueMax(float place) { SetMax(ValueAt(place)); }

    /// Values beyond the bounds are moved there, with their events.
    void SetBounds(float minimum, float maximum);
    void SetMinValue(float minimum) { SetBounds(minimum, m_MaxValue); }
    void SetMaxValue(float maximum) { SetBounds(m_MinValue, maximum); }
    bool wholeNumbers() const { return m_WholeNumbers; }
    void SetWholeNumbers(bool wholeNumbers);
    /// What a key changes the low value by.
    float stepSize() const { return m_WholeNumbers ? 1 : (m_MaxValue - m_MinValue) / 10; }

    Engine::Direction direction() const { return m_Direction; }
    /// `includeRectLayouts`: the slider and all that is in it turn along.
    void SetDirection(Engine::Direction direction, bool includeRectLayouts = false);

    using Rect = Engine::Handle<Engine::AnchoredRect>;
    const Rect& fillRect() const { return m_FillRect; }
    const Rect& handleRect() const { return m_HandleRect; }
    const Rect& handleMaxRect() const { return m_HandleMaxRect; }
    void SetFillRect(Rect rect);
    void SetHandleRect(Rect rect);
    void SetHandleMaxRect(Rect rect);

    void Set(float input, bool sendCallback = true);
    void SetMax(float input, bool sendCallback = true);
    void SetMinValueWithoutNotify(float input) { Set(input, false); }
    void SetMaxValueWithoutNotify(float input) { SetMax(input, false); }
    /// Whole numbers lie nearest; halves go to the even one.
    float ClampValue(float input) const;

    bool OnKey(const Engine::InputEvent& event) override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    int Axis() const override { return AxisOf(m_Direction); }
    void Take(const Engine::PointerEvent& event) override;
    void Follow(const Engine::PointerEvent& event) override;

private:
    float PlaceOf(float value) const;
    float ValueAt(float place) const;
    void UpdateVisuals();
    void SelectOnTrack(float place, const Engine::PointerEvent& event);
    void MoveRange(float middle);
    /// Takes hold of a part, where the pointer is on it.
    void Grab(Handle part, const Rect& rect, const Engine::Vector2& offset);
    bool GrabHandle(Handle part, const Rect& rect, const Engine::PointerEvent& event);

    Rect m_FillRect, m_HandleRect, m_HandleMaxRect; // both handles in one parent, which is the track
    Engine::Direction m_Direction = Engine::Direction::LeftToRight;
    float m_MinValue = 0, m_MaxValue = 1, m_Value = 0, m_ValueMax = 0;
    bool m_WholeNumbers = false;
    Handle m_SelectedHandle = Handle::None;
    Engine::Vector2 m_Offset{0}; // from the pivot of the part that was grabbed
};
