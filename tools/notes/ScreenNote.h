#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Toggle.h"
#include "tools/SharedNotes.h"
#include "tools/notes/NotesInputField.h"
#include "tools/notes/ScreenNoteLine.h"
#include "ui/windows/WindowDragger.h"
#include "ui/windows/WindowOrder.h"
#include "ui/windows/WindowScaler.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Tools {

/// A text over the model, which may belong to a part: then it has that part's name, a line leads there, and
/// it fades while the part is out of sight.
class ScreenNote : public Engine::Component, public Engine::LaidOutHandler {
public:
    RECORD(ScreenNote, _title, _colorToggle, _colorDot, _minimizeToggle, _closeButton, _addImageToggle,
           _scalePanel, _window, _Header, _colorButtonTemplate, _colorsPanel, _inputFieldImage,
           _notesInputField, _ImagePlaceHolder, _ScreenNoteImage, _footer, _Hint, _Line, _Changes)
    static constexpr float MIN_WIDTH = 200, MIN_HEIGHT = 65;

    /// Once it lies on its canvas.
    void Initialize(const std::vector<Engine::Color>& colors);

    /// What is typed next is its text.
    void BeginTyping();
    /// Whatever happens meanwhile, it stays where it can be seen.
    bool IsTyping() const { return _notesInputField->IsEditing(); }

    /// To the part that this object belongs to. The line ends at a point of the object's own space, or in the
    /// middle of the part.
    void AttachTransform(const Engine::Transform& object, std::optional<Engine::Vector3> hitpos = {});
    void DetachTransform();
    /// Shows it at its part, or not at all while that isn't in the scene.
    void AttachTransformToId();
    /// Its part is about to leave the scene.
    void LosePart();
    const std::string& _AttachedId() const { return _attachedId; }
    Anatomy::ModelModes _NoteModelMode() const { return _noteModelMode; }

    ScreenNoteData GetScreenNoteData() const;
    /// As some user had it: all figures are sound.
    void SetScreenNoteData(const ScreenNoteData& data);

    /// Once it is new. Until the user moves it, it goes on to leave free what one looks at.
    void FindPlace(const std::vector<Engine::Rect>& otherNotes);
    /// It is at home where it first comes to rest without the window of a part.
    void Settle();
    /// To where the user has put it, or it has first found a place. False, and it stays, while something
    /// needs that: where the user has put it, only windows do.
    bool GoHome(const std::vector<Engine::Rect>& otherNotes);
    /// By the user, or by whoever has made it, for what one has looked at then. Else it has found it by
    /// itself.
    bool IsPlaceChosen() const;
    Engine::Vector2 Home() const { return Place()._LocalPosition; }
    /// Windows, these notes, and what one looks at.
    bool LeavesFree(const std::vector<Engine::Rect>& otherNotes) const;
    /// By whoever has chosen its place, over something that was looked at then.
    bool WasPutOverModel() const { return _standing->isOverModel; }
    /// Stands aside meanwhile, as near to it as it can. False if there is no place for it.
    bool MakeRoom(const std::vector<Engine::Rect>& otherNotes);
    /// From there to where it covers clearly less of what one sees at these pixels.
    void LeaveInSight(const std::vector<Engine::Vector2>& pixels,
                      const std::vector<Engine::Rect>& otherNotes);
    /// What is seen of it: a long text makes it higher than the note itself.
    const Engine::AnchoredRect& Window() const { return *Engine::AsRect(&_window->Transform()); }

    // In a room.
    const std::string& Name() const { return _name; }
    void SetName(const std::string& name) { _name = name; }
    /// What the others have of it; null for one that is new to them.
    const ScreenNoteData* InRoom() const { return _known ? &_known->there : nullptr; }
    /// They have it like this, and it lies here as it does now.
    void SetInRoom(const ScreenNoteData& data);
    /// As they shall have it, without room for a picture, which they don't get. Where somebody who only
    /// watches has put it is his own business.
    ScreenNoteData DataForRoom() const;
    /// What the user has changed since they got it; all that it has while it is new to them.
    std::vector<NoteSide> News() const;
    /// Nobody gets them.
    void GiveUpNews();
    /// Somebody has changed one side of it, or all. What the user has changed himself comes later, so it
    /// stays. A text waits while he types: if he goes on, his own holds.
    void Follow(const ScreenNoteData& theirs, std::optional<NoteSide> changed);
    /// Others have closed it. While he types in it he still sees it, and if he goes on, it is new to them.
    void Leave();
    /// When that was; none for one that is there.
    std::optional<double> LeftAt() const { return _leftAt; }
    /// It can be moved and minimised, but not changed.
    void SetLocked(bool isLocked);

    using PictureData = std::shared_ptr<const ImageNoteData>;
    /// Null for none. A hidden one stays with the note.
    const PictureData& Picture() const { return _picture; }
    void SetPicture(PictureData picture, Engine::SpriteRef sprite);
    /// Makes room for the picture, or takes it back.
    void OpenImage(bool isShown);
    /// In the room that the note has.
    void ShowImage(bool isShown);
    bool IsImageShown() const { return _isImageShown; }

    void OnLaidOut() override;
    /// Through which the user sees parts.
    const Engine::Camera& View() const;

    Engine::Handle<ScreenNoteLine> _Line;
    Engine::Handle<Engine::Toggle> _addImageToggle;
    Engine::Handle<Engine::Image> _ScreenNoteImage;

protected:
    void OnLateUpdate(float seconds) override;

private:
    Engine::AnchoredRect& Area() const { return *Engine::AsRect(&Transform()); }
    void AddColors(const std::vector<Engine::Color>& colors);
    void ChooseColor(int index, const Engine::Color& color);
    void SetUpImage();
    void Minimize(bool isSmall);
    /// By its name; without one, how to come to it.
    void ShowPart();
    void FitTitle();
    /// The line's end follows the part.
    void FollowPart();
    bool IsPartInView() const;
    void FadeTo(float alpha, float seconds);
    void Take(NoteSide side, const ScreenNoteData& data);
    void TakeText(const std::string& text);
    void TakeWaitingText();
    void ShowOrHide();
    /// All of it on the screen, beside the list of systems. The user may put it elsewhere.
    void ComeIntoReach();
    /// The user may have put it elsewhere.
    void FollowHand();
    /// As long as nobody moves it.
    void StandAt(const Engine::Vector2& place);
    /// Its text may have grown over the screen's lower edge.
    void RiseOntoScreen();
    Engine::Handle<WindowOrder> Windows() const;
    Engine::Vector2 CanvasSize() const;
    ScreenNoteData Place() const; // and nothing else
    /// By the user, since the others had it there. When a tablet is turned, its notes move by themselves.
    bool IsMoved() const;
    void MoveAside(float pixels);

    Engine::Handle<Engine::Label> _title;
    Engine::Handle<Engine::Toggle> _colorToggle, _minimizeToggle;
    Engine::Handle<Engine::Image> _colorDot; // on the first one
    Engine::Handle<Engine::Button> _closeButton;
    Engine::Handle<WindowScaler> _scalePanel;
    Engine::Handle<Engine::LayoutElement> _window; // as high as the note, or as its content needs
    Engine::Handle<Engine::AnchoredRect> _Header;
    Engine::Template _colorButtonTemplate;
    Engine::Handle<Engine::Transform> _colorsPanel;
    Engine::Handle<Engine::Image> _inputFieldImage; // the edge that shows the note's colour
    Engine::Handle<NotesInputField> _notesInputField;
    Engine::Handle<Engine::SceneObject> _ImagePlaceHolder, _footer, _Hint;
    std::vector<Engine::Handle<Engine::GroupFade>> _Changes; // all by which the user changes it
    std::vector<Engine::Handle<Engine::Toggle>> _colorButtons;

    std::uint8_t _colorIndex = 0;
    Engine::Vector2 _size{0}; // before it was minimised
    float _roomForTitle = 0;
    Engine::Vector2 _screen{0}; // the canvas on which it was brought into reach
    /// Who has found its place. While it opens, what comes with it may still take that.
    enum class By { Opening, Itself, Hand, Others };
    struct Standing {
        Engine::Vector2 home, here; // the place that others know, and where it makes room
        By by;
        bool isOverModel = false;     // where it was put
        std::optional<int> seen = {}; // the choice of the `Subject` for which others have put it there
    };
    std::optional<Standing> _standing; // until somebody moves it
    PictureData _picture;
    bool _isImageShown = false;
    float _heightWithoutImage = 0;

    std::string _name;
    struct Known {
        ScreenNoteData there, here; // the room's, and where it lay here then
    };
    std::optional<Known> _known;
    bool _wasMoved = false; // when it was last in reach
    struct WaitingText {
        std::string text, seen; // that of others, and the one that it shall replace
        double until;
    };
    std::optional<WaitingText> _waitingText;
    std::optional<double> _leftAt;

    std::string _attachedId;
    Anatomy::ModelModes _noteModelMode = Anatomy::ModelModes::None;
    Engine::Handle<Engine::Transform> _attachedTrasform;
    std::optional<Engine::Vector3> _hitpos; // in its space
    Engine::Vector3 _middle{0};             // where the line ends without that
    bool _isPictureComing = false;          // which will show where the part is seen
};

} // namespace Brantor::Tools
