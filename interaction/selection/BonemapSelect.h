#pragma once

#include "engine/Component.h"
#include "engine/SceneObject.h"
#include "interaction/hands/PulledPart.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/pointer/IGrabbable.h"
#include "interaction/pointer/IHoverable.h"
#include "interaction/selection/ISelectable.h"

#include <string>

/// A region of a feature map: lets it be pointed at and selected, together with its part, and in VR be held
/// with the whole map. In a multi-selection it stands for its part.
class BonemapSelect : public Engine::Component,
                      public ISelectable,
                      public IFocusable,
                      public IHoverable,
                      public IGrabbable {
public:
    std::string _PartID;
    std::string _SubfeatureId; // the region's key
    std::string _Id;           // of the text with its name

    /// Once the ids are set.
    void Initialize();

    /// Has a name to be read.
    bool IsNamed() const { return !_Id.starts_with("LN"); }

    bool _IsSelected() const override;
    void OnSelect() override;
    void OnDeselect(bool forceDeselect) override;
    void NotifyPivot(bool selected) override;
    void EnableHighlight();
    void DisableHighlight();

    bool _IsFocused() const override { return false; }
    void ToggleFocus(bool) override {}

    bool _IsHovered() const override { return _isHovered; }
    void OnHover(bool isRPC) override;
    void OnHoverEnd() override;

    bool _IsGrabed() const override { return _pulled.IsHeld(); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;
    /// Lets the map glide back to the part's place.
    void ResetPartTransfrom() { _pulled.GoHome(); }

private:
    /// The map as a whole.
    Engine::Transform& Map() const { return *Transform().Parent()->Parent(); }

    bool _isSelected = false, _isHovered = false;
    PulledPart _pulled; // the map
};
