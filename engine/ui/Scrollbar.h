#pragma once

#include "engine/ui/Slider.h"

namespace Engine {

class Scrollbar : public Selectable, public DragHandler {
public:
    RECORD_ON(Selectable, Scrollbar, _value, _shown, _direction, _handle)

    Event<float> OnValueChanged;

    /// 0 at the direction's start.
    float Value() const { return _value; }
    void SetValue(float value) { Set(value, true); }
    void SetValueWithoutNotify(float value) { Set(value, false); }
    /// The handle's share of the bar.
    void SetShown(float share);
    Handle<AnchoredRect> HandleArea() const { return _handle; }

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

protected:
    void OnCreated() override;

private:
    void Set(float value, bool notify);
    void ShowValue();
    /// The pointer's share of the way along the bar.
    std::optional<float> ShareAt(const PointerEvent& event) const;

    float _value = 0, _shown = 1;
    Direction _direction = Direction::BottomToTop;
    Handle<AnchoredRect> _handle;
    float _grabbedAt = 0; // a share of the bar, from the handle's start
};

} // namespace Engine
