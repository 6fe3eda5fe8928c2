#pragma once

#include "interaction/selection/ISelectable.h"

#include <string>

namespace Brantor::Anatomy {

/// A part or subpart of a model as the selection sees it. Whether it is selected is the business of
/// `SelectionController`; the part only lights up.
class SelectablePart : public ISelectable {
public:
    bool _IsSubPart = false;
    const std::string& _Id() const { return _id; }

    bool _IsSelected() const override { return _isSelected; }
    void OnSelect() override;
    void OnDeselect(bool forceDeselect) override;

protected:
    virtual void LightUp(bool isOn) = 0;
    /// Comes before the end of its object.
    void LeaveSelection();

    std::string _id;

private:
    friend class SelectionController;
    void Show(bool isSelected);

    bool _isSelected = false;
};

} // namespace Brantor::Anatomy
