#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/drawing/Camera.h"
#include "ui/windows/FreeView.h"
#include "ui/windows/PanelBase.h"

#include <optional>
#include <vector>

/// Moves what the camera shows to where the windows of this canvas leave it free, as `FreeView.h` finds it:
/// what the `Subject` tells, or else a whole body. A selected part gets free, too.
class ViewBesideWindows : public Engine::Component {
public:
    RECORD(ViewBesideWindows, _Form, _Windows, _BesideBody, _GivesWay, _Opener, _Opened, _Room)

    /// In screen pixels, the most important first, where it would be without the windows that choose their
    /// place by it. So both never chase each other.
    std::vector<Engine::Rect> Body() const;
    /// Whether the view is about as good beside it, too: for one that isn't there otherwise.
    bool HasRoomFor(const Engine::AnchoredRect& window);
    /// One that the user drags may cover what he likes, until it is closed.
    void LetCover(Engine::AnchoredRect& window);

protected:
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override;

private:
    using Areas = std::vector<Engine::Rect>;
    using Elements = std::vector<Engine::Handle<Engine::AnchoredRect>>;
    enum class List { AsItIs, Shown, Hidden }; // the one that gives way

    /// What decides where the view stands.
    struct Situation {
        Engine::Vector2 screen{0};
        Areas form;
        Areas windows, besideBody; // the latter choose their place by the body
        bool keepsRoom = false;    // for the window that opens with what the user picks
        bool hasList = false;      // which gives way: it may have slid away and not be seen
        int choices = 0;
        Areas All() const;
        friend bool operator==(const Situation&, const Situation&) = default;
    };

    Situation Look(List list) const;
    float MovedBy(List list) const;
    Areas SeenOf(const Elements& windows, List list) const;
    std::optional<Engine::Rect> KeptRoom(const Areas& windows) const;
    Areas ShownForm() const;
    bool IsDragged(const Engine::AnchoredRect& window) const;
    Elements SeenWindows() const;
    void FindHome(const Situation& situation);
    Areas AtRest(const Situation& situation) const;
    void FindPlace(Situation situation);
    void LetListGiveWay();
    bool NeedsPlaceOfList() const;
    void FollowPart();
    void FollowOthers();
    void TellPictures(float seconds) const;
    void Glide(float seconds);

    // Left, bottom, right and top of its pieces, as `FreeView.h` tells. None: a standing body.
    std::vector<Engine::Vector4> _Form;
    Elements _Windows, _BesideBody;      // before and behind those of the `WindowOrder`
    Engine::Handle<PanelBase> _GivesWay; // a list at the right edge, which slides away for want of room

    // While the first one is seen, there is room for the second one, which opens with what the user picks:
    // the next thing that he wants to pick stays under his pointer.
    Engine::Handle<Engine::AnchoredRect> _Opener, _Opened, _Room;

    Engine::Handle<Engine::Camera> _camera;
    Elements _dragged;
    Situation _situation;
    Elements _seen;                     // when it was found
    FreeView _home;                     // where it stands as long as that is free
    FreeView _alone, _found;            // the first without the windows that go beside the body
    Areas _part;                        // the selected one, as it is seen there
    Engine::Vector2 _way{0};            // from there to where that is free
    Engine::Vector2 _wayBack{0};        // after others have moved the subject
    bool _needsList = false;            // its place
    std::optional<Engine::Rect> _asked; // whether there is room
    bool _hasRoom = false;
};
