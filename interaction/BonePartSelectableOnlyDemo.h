/*
 * Declares a component that other code can drive through three separate interfaces for selecting,
 * hovering and focusing, without knowing the class. Each interface has its own flag, and the flags
 * are changed independently.
 */
#pragma once

#include "anatomy/PartState.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "interaction/IFocusable.h"
#include "interaction/IHoverable.h"
#include "interaction/ISelectable.h"

#include <string>

/// Lets a part on a flat screen be pointed at, selected and flown to.
class BonePartSelectableOnlyDemo : public Engine::Component,
                                   public ISelectable,
                                   public IHoverable,
                                   public IFocusable {
public:
    RECORD(BonePartSelectableOnlyDemo)

    bool _IsSubPart = false;

    void Initialize(const std::string& id, Engine::Handle<Brantor::Anatomy::PartState> partState);
    const std::string& _Id() const { return _id; }

    bool _IsSelected() const override { return _isSelected; }
    void OnSelect() override;
    // Without `forceDeselect` this works only while multi-selection is on.
    void OnDeselect(bool forceDeselect) override;
    void NotifyPivot(bool selected) override;

    bool _IsHovered() const override { return _isHovered; }
    // The argument makes no difference here: the hover is shown either way.
    void OnHover(bool isRPC) override;
    void OnHoverEnd() override;

    bool _IsFocused() const override { return _isFocused; }
    void ToggleFocus(bool value) override;

protected:
    void OnDestroyed() override;

private:
    void Show(const char* mark, bool isOn);
    // World position for the camera, based on this part alone or, in multi-selection, on all
    // selected parts.
    Engine::Vector3 CalculateCameraFocusPosition() const;

    std::string _id;
    Engine::Handle<Brantor::Anatomy::PartState> _partState;
    bool _isSelected = false, _isHovered = false, _isFocused = false;
};
