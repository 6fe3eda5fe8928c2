#pragma once

#include "engine/Event.h"
#include "engine/SceneObject.h"

/// What can be selected, and what the model can turn around.
class ISelectable {
public:
    virtual bool _IsSelected() const = 0;
    virtual void OnSelect() = 0;
    virtual void WhileSelected() {}
    /// An implementation may refuse one that isn't forced.
    virtual void OnDeselect(bool forceDeselect) = 0;

    /// Tells that it is, or no longer is, what the model turns around.
    virtual void NotifyPivot(bool selected) = 0;
    Engine::Event<Engine::Transform&> OnSelectNotifyPivot, OnDeSelectNotifyPivot;

    Engine::Handle<Engine::SceneObject> Label; // with its name, if it has one

protected:
    virtual ~ISelectable() = default;
};
