#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/Routine.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/MenuToggleInfo.h"

/// The handle of a window that slides beyond the edge of its canvas and back. Its arrow points to where a
/// click will send the window.
class SlidingArrow : public Engine::Component {
public:
    RECORD(SlidingArrow)

    Engine::Event<bool> OnSwitched; // whether the window comes or goes
    Engine::Event<> OnBroughtBack;  // by the user

    /// On the object around `place`, which is the arrow's own and stands at the side of the window that stays
    /// in sight. The window is out of sight at first.
    static SlidingArrow& Create(Engine::AnchoredRect& place, Engine::AnchoredRect& window, float seconds);
    void ShowWindow(bool isShown = true);
    /// For the user, as a click on it does.
    void BringBack() { _toggle->IsOn() ? Wish() : _toggle->SetIsOn(true); }
    /// What a pointer meets of it.
    const Engine::SceneObject& Reach() const { return _toggle->Object(); }
    bool IsWindowShown() const { return _toggle->IsOn(); }
    bool SlidesSideways() const { return Axis() == 0; }
    /// It is shown because the user wants it: another number each time he has said so. Else 0.
    int LastWish() const { return _wish; }
    /// It is still seen, but takes no place any more.
    bool IsLeaving() const;
    /// Until the window is where it slides to, in canvas units.
    float WayToGo() const;
    /// To where the window is shown.
    Engine::Vector2 WayBack() const;
    const Engine::Handle<Engine::AnchoredRect>& Window() const { return _window; }
    /// Out of sight while anything needs its place, which each says for itself. One that the user has hidden
    /// stays so.
    void MakeRoom(const Engine::Tracked& forWhom, bool isNeeded);
    bool HasMadeRoom() const { return _hasMadeRoom; }

protected:
    /// A slide ends where it is when the window is closed.
    void OnEnabled() override;

private:
    /// Of the canvas, beyond which the window slides.
    enum class Edge { Left, Right, Bottom };

    /// As far as a finger needs it.
    void ReachOutwards(MenuToggleInfo& arrow);
    /// Without the user.
    void Switch(bool isShown);
    void Wish() { _wish = ++_wishes; }
    void Point(bool isShown);
    int Axis() const { return _edge == Edge::Bottom ? 1 : 0; }
    /// Where the window is anchored out of sight, along its way.
    float Beyond() const;
    Engine::Routine SlideWindow(bool isShown);
    /// A window above a menu doesn't get beyond the edge, and its head would still stand there.
    void HideRest();
    void ShowRest();

    Engine::Handle<Engine::Toggle> _toggle;
    Engine::Handle<Engine::AnchoredRect> _icon; // points by itself: the toggle's area keeps its form
    Engine::Handle<Engine::AnchoredRect> _window;
    Edge _edge = Edge::Left;
    float _seconds = 0;
    Engine::Running _slide;
    std::vector<const Engine::Tracked*> _needed; // its place, by these
    bool _hasMadeRoom = false, _isUsed = true;   // by the user
    int _wish = 0, _wishes = 0;                  // the user's for it
    std::vector<Engine::Handle<Engine::SceneObject>> _rest;
};

/// Brings a window along an axis (0: x) to where its anchored position is `target`.
Engine::Routine Slide(Engine::Handle<Engine::AnchoredRect> window, int axis, float target, float seconds);
