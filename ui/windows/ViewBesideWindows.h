#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Camera.h"
#include "engine/Record.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// Moves what the camera shows aside, so that a whole body in its middle, or a volume, isn't covered by an
/// open window. Beside columns from which the user chooses what is shown, it stands in the middle of the
/// rest, and above the cards on a phone.
class ViewBesideWindows : public Engine::Component {
public:
    RECORD(ViewBesideWindows, _Windows, _Columns, _Beside, _GivesWay, _Below, _Trunk)

protected:
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override;

private:
    struct Gap {
        float left, right;
    };

    void Follow(const Engine::Handle<PanelBase>& window);
    bool IsAtLeft(const Engine::Rect& window) const;
    Gap GapBetweenColumns() const;
    float PlaceIn(const Gap& gap) const;
    float PlaceBesideList();
    float ShareBelow() const;

    std::vector<Engine::Handle<PanelBase>> _Windows; // the first that is open counts
    std::vector<Engine::Handle<Engine::AnchoredRect>> _Columns;
    Engine::Handle<Engine::AnchoredRect> _Beside; // where windows beside the menu begin
    Engine::Handle<PanelBase> _GivesWay; // a list at the right edge, which slides away for want of room
    std::vector<Engine::Handle<Engine::AnchoredRect>> _Below;
    float _Trunk = 0.05f; // half of what no window may cover, in heights of the screen
    Engine::Handle<PanelBase> _followed;
    Engine::Vector2 _place{0};
    bool _isDragged = false; // one that the user has put somewhere may cover what it likes
    bool _needsList = false; // its place
    Engine::Handle<Engine::Camera> _camera;
};
