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
#include "tools/ScreenNoteData.h"
#include "tools/notes/NotesInputField.h"
#include "tools/notes/ScreenNoteLine.h"
#include "ui/windows/WindowDragger.h"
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

    /// To the part that this object belongs to. The line ends at a point of the object's own space, or at the
    /// part's origin.
    void AttachTransform(const Engine::Transform& object, std::optional<Engine::Vector3> hitpos = {});
    void DetachTransform();
    /// Shows it at its part, or not at all while that isn't in the scene.
    void AttachTransformToId();
    const std::string& _AttachedId() const { return _attachedId; }
    Anatomy::ModelModes _NoteModelMode() const { return _noteModelMode; }

    ScreenNoteData GetScreenNoteData() const;
    void SetScreenNoteData(const ScreenNoteData& data);
    /// The same for one that came from the room, where less of it travels. It stays where the user has put it
    /// until somebody moves it there.
    void FollowNoteData(ScreenNoteData data);
    /// As the others have it. With `isNews`, what the user has moved since `SetPlaceInRoom` counts for them.
    ScreenNoteData DataInRoom(bool isNews) const;
    /// The others have it there, in place of where it lies here now.
    void SetPlaceInRoom(const ScreenNoteData& data);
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
    /// The line's end follows the part.
    void FollowPart();
    bool IsPartInView() const;
    void FadeTo(float alpha, float seconds);
    /// All of it on the screen, beside the list of systems. The user may put it elsewhere.
    void ComeIntoReach();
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
    Engine::Vector2 _size{0};   // before it was minimised
    Engine::Vector2 _screen{0}; // the canvas on which it was brought into reach
    PictureData _picture;
    bool _isImageShown = false;
    float _heightWithoutImage = 0;

    struct Place {
        Engine::Vector2 position, size;
        friend bool operator==(const Place&, const Place&) = default;
    };
    static Place PlaceOf(const ScreenNoteData& data) { return {data._LocalPosition, data._SizeDelta}; }
    struct KnownPlace {
        Place there, here; // the room's, and where it lay here then
    };
    std::optional<KnownPlace> _placeInRoom; // none: wherever it lies

    std::string _attachedId;
    Anatomy::ModelModes _noteModelMode = Anatomy::ModelModes::None;
    Engine::Handle<Engine::Transform> _attachedTrasform;
    std::optional<Engine::Vector3> _hitpos; // in its space
};

} // namespace Brantor::Tools
