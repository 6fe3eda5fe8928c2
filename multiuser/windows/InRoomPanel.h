#pragma once

#include "engine/ui/Toggle.h"
#include "ui/windows/InactivableGOPanel.h"

#include <vector>

/// A window that is there as long as one is in a room. Minimised, it has only its header.
class InRoomPanel : public InactivableGOPanel {
public:
    RECORD_ON(InactivableGOPanel, InRoomPanel, _Title, _Minimize, _Opened, _MinimizedWidth, _TitledWidth,
              _InsteadOf, _LeastRoom, _GivesWayTo)

    /// For a window that covers its place.
    void MakeRoom(bool isNeeded);
    /// All of a canvas.
    static void MakeRoom(const Engine::SceneObject& canvas, bool isNeeded);
    bool IsMinimized() const { return _Minimize->IsOn(); }

protected:
    void OnCreated() override;
    /// On entering, and whenever the user's role changes.
    virtual void ShowRoom() {}
    virtual void OnMinimized(bool isMinimized) {}
    /// Also while it is minimised.
    virtual bool IsTitleNeeded() const { return false; }
    /// Or hides it, when that has changed.
    void ShowTitle();

private:
    void FollowRoom();
    void Minimize(bool isMinimized);
    /// With those beside it.
    void MinimizeAll();

    Engine::Handle<Engine::SceneObject> _Title;
    Engine::Handle<Engine::Toggle> _Minimize;
    std::vector<Engine::Handle<Engine::SceneObject>> _Opened; // there unless it is minimised
    float _MinimizedWidth = 0;                                // without the title; 0: as before, with it
    float _TitledWidth = 0;                 // then, while the title is needed all the same; 0: as before
    Engine::Handle<PanelBase> _GivesWayTo;  // opening that one minimises it
    Engine::Handle<InRoomPanel> _InsteadOf; // there is no room for both
    float _LeastRoom = 0;                   // on a narrower canvas it begins minimised
    float _width = 0;                       // as authored
    bool _hasToGo = false;
};
