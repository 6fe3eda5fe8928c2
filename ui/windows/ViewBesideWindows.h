#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/drawing/Camera.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// Moves what the camera shows aside, so that a whole body in its middle, or a volume, isn't covered by an
/// open window. Beside columns from which the user chooses what is shown, it stands in the middle of the
/// rest, and above the cards on a phone, or beside them when that is held sideways.
class ViewBesideWindows : public Engine::Component {
public:
    RECORD(ViewBesideWindows, _Windows, _Columns, _BeyondColumns, _Menus, _Beside, _BesideHead, _GivesWay,
           _Below, _Cards, _Above, _BelowUpright, _Trunk, _HalfWidth, _Height)

    /// What should stay free of a body in its place, in screen pixels, the most important first.
    std::vector<Engine::Rect> Body() const;

protected:
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override;

private:
    struct Gap {
        float left, right;
    };

    using Elements = std::vector<Engine::Handle<Engine::AnchoredRect>>;

    void Follow(const Engine::Handle<PanelBase>& window);
    bool IsAtLeft(const Engine::Rect& window) const;
    void Narrow(Gap& gap, const Elements& columns) const;
    Gap GapBetweenColumns() const;
    /// The right edge of the menus.
    float MenuEdge() const;
    bool IsFollowedAtLeft() const;
    float PlaceIn(const Gap& gap);
    /// Further to the left, if the window beside the head would cover the body.
    float PlaceBesideHead(float place) const;
    bool HasRoomBesideList(float left) const;
    float PlaceBesideList(Gap gap);
    /// The window that is followed.
    bool StandsBelow() const;
    float ShareBelow() const;
    float ShareAbove() const;
    float ShareIn(const Gap& gap) const;
    void ShowBetween();

    std::vector<Engine::Handle<PanelBase>> _Windows; // the first that is open counts
    Elements _Columns;
    Elements _BeyondColumns; // these count only beside a column at the left, and where the body has room left
    Elements _Menus; // at the left edge; the body stands in the middle of the screen unless they cover it
    Engine::Handle<Engine::AnchoredRect> _Beside;     // where windows beside the menu begin
    Engine::Handle<Engine::AnchoredRect> _BesideHead; // belongs to the list at the right edge
    Engine::Handle<PanelBase> _GivesWay; // a list at the right edge, which slides away for want of room
    Elements _Below, _Cards;             // these stand beside the view on a screen that is wider than high
    Elements _Above;                     // these count only on one that is higher than wide
    Engine::Handle<Engine::AnchoredRect> _BelowUpright; // around windows that are below it on an upright one
    // Of what is seen, in heights of the screen.
    float _Trunk = 0.075f;    // half of what no window may cover
    float _HalfWidth = 0.21f; // of a body, also with the arms
    float _Height = 1;
    Engine::Handle<PanelBase> _followed;
    Engine::Vector2 _place{0};
    bool _isDragged = false;   // one that the user has put somewhere may cover what it likes
    bool _needsList = false;   // its place
    float _bodyAt = 0;         // its middle, where it is on its way to
    bool _isAboveBody = false; // the one that is followed, where beside it there is less room
    // On their ways.
    float _coveredBelow = 0, _coveredAbove = 0, _shrunken = 1;
    Engine::Handle<Engine::Camera> _camera;
};
