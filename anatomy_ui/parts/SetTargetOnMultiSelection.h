#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "ui/windows/ItemToggleInfo.h"

#include <string>

/// Leads from a row of the selected parts to its part on the model, as long as the row can be seen. It covers
/// the canvas, below all windows.
class SetTargetOnMultiSelection : public Engine::Component {
public:
    RECORD(SetTargetOnMultiSelection, UILine, _TargetRect)

    Engine::Handle<Engine::AnchoredRect> UILine;      // begins at its left end; may be missing
    Engine::Handle<Engine::AnchoredRect> _TargetRect; // lies on the part

    std::string partToFocus;
    Engine::Handle<ItemToggleInfo> buttonToFocus;

    void SetLinesOnObject();

protected:
    void OnLateUpdate(float seconds) override;

private:
    bool IsRowInView() const;
    void ShowLinesOnModel(const Engine::Vector2& target);
};
