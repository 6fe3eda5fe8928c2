#pragma once

#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/InactivableGOPanel.h"

/// A window at the left, on phones at the right, that slides out of sight and back, also for others that need
/// its place.
class SidePanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, SidePanel, _Shadow)

    Engine::Handle<Engine::SceneObject> _Shadow; // would be left in sight

    /// Slides the window in. Without an arrow, as in VR, it always stays where it is.
    void CreateArrow(Engine::AnchoredRect& place, Engine::AnchoredRect& window);
    void ShowWindow(bool isShown = true);
    /// Its arrow alone comes into sight.
    void OpenBeyondEdge();
    /// To what has just been chosen in it, where that has hardly any room beside it. The user brings it back.
    void GiveWay();
    bool IsShown() const { return !_arrow || _arrow->IsWindowShown(); }
    /// Also when it was left out of sight.
    void OpenPanel(bool OpenObject) override;

    /// What slides.
    const Engine::Handle<Engine::AnchoredRect>& Window() const { return _window; }

private:
    Engine::Handle<SlidingArrow> _arrow;
    Engine::Handle<Engine::AnchoredRect> _window;
};
