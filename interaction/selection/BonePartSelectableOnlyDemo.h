#pragma once

#include "anatomy/PartState.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/pointer/IHoverable.h"
#include "interaction/selection/SelectablePart.h"

/// Lets a part on a flat screen be pointed at, selected and flown to.
class BonePartSelectableOnlyDemo : public Engine::Component,
                                   public Brantor::Anatomy::SelectablePart,
                                   public IHoverable,
                                   public IFocusable {
public:
    RECORD(BonePartSelectableOnlyDemo)

    void Initialize(const std::string& id, Engine::Handle<Brantor::Anatomy::PartState> partState);

    void NotifyPivot(bool selected) override;

    bool _IsHovered() const override { return _isHovered; }
    void OnHover(bool isRPC) override;
    void OnHoverEnd() override;

    bool _IsFocused() const override { return _isFocused; }
    void ToggleFocus(bool value) override;

protected:
    void OnDestroyed() override;

private:
    void LightUp(bool isOn) override { Mark("_EnableHighlight", isOn); }
    /// With its subparts, which are drawn by themselves.
    void Mark(const char* mark, bool isOn);
    /// With it, all that are selected together.
    void FlyThere() const;

    Engine::Handle<Brantor::Anatomy::PartState> _partState;
    bool _isHovered = false, _isFocused = false;
};
