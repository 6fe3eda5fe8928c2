#pragma once

#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/InactivableGOPanel.h"

/// A window at the left, on phones at the right, that slides out of sight and back.
class SidePanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, SidePanel, _Shadow)

    Engine::Handle<Engine::SceneObject> _Shadow; // would be left in sight

    /// Slides the window in. Without an arrow, as in VR, it always stays where it is.
    void CreateArrow(Engine::AnchoredRect& place, Engine::AnchoredRect& window);
    void ShowWindow(bool isShown = true);
    bool IsShown() const { return !_arrow || _arrow->IsWindowShown(); }
    /// Out of sight for a window that needs its place, and back.
    void MakeRoom(bool isNeeded);
    /// Also when it was left out of sight.
    void OpenPanel(bool OpenObject) override;

private:
    Engine::Handle<SlidingArrow> _arrow;
};
