#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/drawing/Camera.h"
#include "ui/windows/FreeView.h"
#include "ui/windows/PanelBase.h"

#include <map>
#include <optional>
#include <utility>
#include <vector>

class SlidingArrow;

/// Moves what the camera shows to where the windows of this canvas leave it free, as `FreeView.h` finds it:
/// what the `Subject` tells, or else a whole body. A selected part gets free, too.
class ViewBesideWindows : public Engine::Component {
public:
    RECORD(ViewBesideWindows, _Form, _Windows, _BesideBody, _OverNear, _Hidden, _GivesWay)

    /// A whole one as the camera first sees it: head and trunk, legs, shoulders, hands. In halves of the
    /// screen's height, from its middle.
    static const std::vector<Engine::Rect> StandingBody;

    /// In screen pixels, the most important first, where it would be without the windows that choose their
    /// place by it. So both never chase each other.
    std::vector<Engine::Rect> Body() const;
    /// The same beside all windows, without the corners around a thing, which are mostly empty, and without
    /// the fingertips of a whole body.
    std::vector<Engine::Rect> BodyAtRest() const;
    /// What one looks at now beside all windows, in screen pixels.
    struct Sights {
        std::vector<Engine::Rect> closely, around; // a selected part and the middle, and all of it
    };
    Sights LookedAt() const;
    /// Whether the view can stay as large as it is beside it, or nearly below it: for one that isn't there
    /// otherwise.
    bool HasRoomFor(Engine::AnchoredRect& window);
    /// The same for a place on the screen, in pixels, without its corners.
    bool HasRoomBeside(const Engine::Rect& window) const;
    /// Whether it would get clearly smaller beside a window `there` than beside one `here`.
    bool IsSmallerBeside(const Engine::Rect& there, const Engine::Rect& here) const;
    /// One that the user drags, or that has faded, may cover what he likes, until it is closed or needs its
    /// place again.
    void LetCover(Engine::AnchoredRect& window, bool mayCover = true);
    bool MayCover(const Engine::AnchoredRect& window) const;

protected:
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override;

private:
    using Areas = std::vector<Engine::Rect>;
    using Elements = std::vector<Engine::Handle<Engine::AnchoredRect>>;
    enum class List { AsItIs, Shown, Hidden }; // the one that gives way

    struct Home;
    /// What decides where the view stands.
    struct Situation {
        Engine::Vector2 screen{0};
        std::optional<Engine::Rect> subject;
        int choice = 0;
        Areas form;
        std::optional<Engine::Rect> around;
        Areas windows, besideBody; // the latter choose their place by the body
        bool hasList = false;      // which gives way: it may have slid away and not be seen
        Areas All() const;
        float Taken() const; // square pixels
        bool HasMoreThan(const Areas& windows) const;
        bool HasSame(const Areas& windows) const;
        std::optional<FreeView> KeptIn(const Home& home) const;
        friend bool operator==(const Situation&, const Situation&) = default;
    };

    /// Where what was chosen stands.
    struct Home {
        FreeView view;                // as long as that is free
        Areas whenChosen;             // the windows beside which that was
        std::optional<FreeView> near; // where one has come nearer to it: its home until one goes back
        FreeView atRest;              // the last place to which it has come
        Engine::Vector2 put{0};       // so far had the user moved it by hand when he went back from near
        bool isBesideLater = false;   // windows than when it was chosen
        std::optional<Engine::Rect> subject;
        std::vector<std::pair<Areas, FreeView>> stood; // beside which windows, and where
    };

    Situation Look(List list) const;
    float MovedBy(List list) const;
    Areas SeenOf(const Elements& windows, List list) const;
    Areas ShownForm() const;
    static bool IsAmong(const Elements& windows, const Engine::AnchoredRect& part);
    static FreeView MiddleOf(const Situation& situation, const Areas& windows);
    void GoHome(const FreeView& home);
    void KeepPlace();
    FreeView NearAsSaved() const;
    std::optional<Engine::Vector2> MiddleWhenSaved() const;
    FreeView MiddleBesideAll() const;
    void FindHome(const Situation& situation);
    bool CanLeaveHome() const;
    Areas Dragged() const;
    float BelowDragged(const FreeView& view) const;
    void UseRoom();
    Areas AtRest(const Situation& situation) const;
    void FindPlace(Situation situation);
    Areas NearForm() const;
    Areas SeenAt(const FreeView& view) const;
    Areas SeenAt(const FreeView& view, Areas form) const;
    Engine::Rect SeenPiece(const Engine::Rect& piece, const FreeView& view) const;
    void SeeWhereMoved();
    Areas FormAt(const FreeView& view) const;
    bool HasRoomBeside(const Engine::Rect& window, const FreeView& alone) const;
    float WorthBeside(const Engine::Rect& window, const FreeView& alone) const;
    bool CoversOnlyCorner(const Engine::Rect& window, const FreeView& alone) const;
    bool LeavesMiddle(const Areas& windows, const FreeView& view) const;
    FreeView FindBeside(const Areas& windows, const FreeView& home) const;
    FreeView WithAround(const FreeView& view, const Areas& windows) const;
    FreeView FindAlone(const FreeView& home) const;
    void FindPlaceFrom(const FreeView& home);
    Areas FormWhereItWasPut() const;
    void StandAsSaved(const Engine::Vector2& way);
    void StayWherePut(const Engine::Vector2& way);
    void FollowZoom();
    void LetListGiveWay();
    bool IsListWanted(const SlidingArrow& arrow);
    bool CoversNearView() const;
    bool NeedsPlaceOfList() const;
    Areas AlsoOverNear() const;
    void FollowPart();
    void FollowOthers();
    void TellPictures(float seconds) const;
    void FollowDrawn();
    void Glide(float seconds);

    // Left, bottom, right and top of its pieces, as `FreeView.h` tells. None: a standing body.
    std::vector<Engine::Vector4> _Form;
    Elements _Windows, _BesideBody;      // before and behind those of the `WindowOrder`
    Elements _OverNear;                  // may cover what one has come nearer to, but for its middle
    Elements _Hidden;                    // rather than that the view made room for them
    Engine::Handle<PanelBase> _GivesWay; // a list at the right edge, which slides away for want of room

    Engine::Handle<Engine::Camera> _camera;
    Elements _dragged;
    Situation _situation;
    Home _home;
    std::map<int, Home> _homes; // of what was chosen before
    /// What was seen of it where the user had moved it since it came or was put, when windows came or went.
    struct Moved {
        Engine::Vector2 way{0};
        Areas form; // none: he hasn't
        std::optional<Engine::Rect> around;
    };
    Moved _moved;
    float _enlarged = 1; // the subject, when its place was found
    bool _isPut = false; // by hand, away from where it came
    bool _hasMoreRoom = false;
    float _unchanged = 0;          // for so many seconds since then
    float _choosing = 0;           // for so many seconds, windows still come with what was chosen
    FreeView _alone, _found;       // the first without the windows that go beside the body
    Areas _part;                   // the selected one, as it is seen there
    Engine::Vector2 _way{0};       // from there to where that is free
    Engine::Vector2 _wayBefore{0}; // as long as another one was selected
    int _selections = 0;
    Engine::Vector2 _wayBack{0}; // after others have moved the subject
    /// What others have drawn, and all else by which the picture's place beside it was found.
    struct Drawn {
        FreeView view;
        Engine::Rect thing;
        Areas form;
        Engine::Vector2 screen;
        Areas taken;
        friend bool operator==(const Drawn&, const Drawn&) = default;
    };
    std::optional<Drawn> _drawn;
    FreeView _target;        // where the picture comes to rest
    bool _needsList = false; // its place
    struct Beside {
        int wish = 0, choice = 0;
        std::size_t windows = 0;
    };
    std::optional<Beside> _listWanted;  // by the user, beside these
    std::optional<Engine::Rect> _asked; // whether there is room
    bool _hasRoom = false, _coversCorner = false;
};
