/*
 * Runs one note on the screen: its place, text, colour, picture and the part it points to.
 * _standing tells where the note is now (here) and where it belongs (home), so that it can make
 * way for windows and go back. _known holds what the others in the room have (there) and this
 * note's own place at that time (here); News compares with it, and Follow takes in what others
 * change without overwriting unsent changes. OnLateUpdate ties this together in each frame: reach
 * first, then part, text and visibility.
 */
#include "tools/notes/ScreenNote.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/util/Gliding.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/Arriving.h"
#include "tools/ScreenNoteManager.h"
#include "tools/ToolWindows.h"
#include "tools/notes/ImageScreenNoteManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::ModelModes;

namespace Brantor::Tools {

namespace {

constexpr float SmallHeight = 20;
constexpr float HeightWithImage = 300;
constexpr float fadeDuration = 0.2f;
constexpr double TypingPause = 1; // seconds; whoever types on does it sooner

/// The place on a part that is nearest to its origin, which may lie beside it, as in a bent one: of those
/// that are seen now, if there are any, as others may cover its middle. None for a part without a surface.
std::optional<Vector3> MiddleOf(const Engine::Transform& part, const Camera& view) {
    // About this many places are tried, as each may cost a ray: 1000 positions are taken in steps
    // of 5. The nearest of all is always among them.
    constexpr std::size_t Most = 200;
    const Handle<MeshCollider> surface = part.Object().Get<MeshCollider>();
    if (!surface || !surface->Tree() || surface->Tree()->Positions().empty())
        return std::nullopt;
    const auto& all = surface->Tree()->Positions();
    const auto aside = [](const Vector3& place) { return glm::length(place); };
    std::vector<Vector3> places{std::ranges::min(all, {}, aside)};
    for (std::size_t i = 0; i < all.size(); i += std::max(all.size() / Most, std::size_t(1)))
        places.push_back(all[i]);
    std::ranges::sort(places, {}, aside);
    Picking& picking = *Runtime::Current().Single<Picking>();
    for (const Vector3& place : places) {
        const Vector3 pixel = view.WorldToScreen(part.PointToWorld(place));
        // A place behind the camera has no pixel to cast through.
        const std::optional<PickHit> hit =
            pixel.z > 0 ? picking.Cast(view.ScreenToRay(Vector2(pixel))) : std::nullopt;
        // The ray met this surface before any other. Its hit point is returned, not the tried
        // place, which may be on the far side.
        if (hit && hit->collider == surface)
            return part.PointToLocal(hit->point);
    }
    // Nothing of the part is seen, so the nearest place has to do.
    return places.front();
}

std::optional<Sight> SightOfWindow(const Handle<PanelBase>& window) {
    return window ? SightOf(window->Object()) : std::nullopt;
}

} // namespace

const Camera& ScreenNote::View() const {
    const Handle<CameraController> flat = CameraController::s_Instance();
    return flat ? *flat->_CameraRef : *Canvas::Of(Transform())->EventCamera();
}

void ScreenNote::Initialize(const std::vector<Color>& colors) {
    const Handle<AnchoredRect> canvas = Canvas::Of(Transform())->Object().Get<AnchoredRect>();
    Object().Get<WindowDragger>()->Initialize(canvas, &Area(), true, true);
    _scalePanel->Initialize(canvas, &Area(), true, true);
    _scalePanel->_minWidth = std::max(MIN_WIDTH, PreferredSize(*_Header).x); // fingers need larger buttons
    _scalePanel->_minHeight = MIN_HEIGHT;
    AddColors(colors);
    SetUpImage();
    ShowPart();
    // Until a picture is opened, the starting height is the one to return to.
    _heightWithoutImage = Area().Height();
    _minimizeToggle->OnValueChanged.Add(*this, [this](bool isSmall) { Minimize(isSmall); });
    _closeButton->OnClicked.Add(*this, [this] { ScreenNoteManager::Instance()->CloseNote(*this); });
    // Comes last, as it needs the least sizes set above.
    ComeIntoReach();
}

// Fits size and place to the current screen. The place beside the list is kept apart from home, so
// the note can return once there is room.
void ScreenNote::ComeIntoReach() {
    const Handle<Canvas> canvas = Canvas::Of(Transform());
    _screen = CanvasSize();
    FollowHand();
    if (_standing->by >= By::Hand) // else it made room on another screen
        Transform().SetLocalPosition(Vector3(_standing->home, 0));
    const std::optional<Sight> list = SightOfWindow(ToolWindows::Instance()->_BesideNotes);
    // The sight is measured in pixels and the note in canvas units: 300 pixels at a scale of 1.5
    // are 200 units.
    const float besideList = list ? list->area.width / canvas->Scale() : 0;
    const Vector2 least(_scalePanel->_minWidth, _minimizeToggle->IsOn() ? SmallHeight : MIN_HEIGHT);
    // The least size is applied last, so it wins on a screen that is too narrow for both.
    Area().SetSize(glm::max(least, glm::min(Area().Size(), _screen - Vector2(besideList, 0))));
    Object().Get<WindowDragger>()->ClampToArea();
    _standing->home = Vector2(Transform().LocalPosition());
    // Moves only to the left, and only as far as the note overlaps the list.
    if (list)
        MoveAside(std::min(0.0f, list->area.x - AreaOnScreen(Object()).Right()));
    _standing->here = Vector2(Transform().LocalPosition());
}

// If the note isn't where this code last put it, the user has moved it, and that place becomes its
// home. Whatever moves the note on its own must therefore update _standing->here, or the move
// passes for the user's.
void ScreenNote::FollowHand() {
    const Vector2 here(Transform().LocalPosition());
    if (!_standing || _standing->here != here)
        _standing = {here, here, By::Hand, Windows() && Windows()->IsOverSight(Window())};
}

bool ScreenNote::IsPlaceChosen() const {
    if (!_standing || _standing->here != Vector2(Transform().LocalPosition()))
        return true;
    // Without a recorded subject the choice holds; with one, it holds only while that subject is
    // the current one.
    return _standing->by >= By::Hand &&
           _standing->seen.value_or(Subject::Current()->choice) == Subject::Current()->choice;
}

Vector2 ScreenNote::CanvasSize() const { return AsRect(&Canvas::Of(Transform())->Transform())->Size(); }

void ScreenNote::MoveAside(float pixels) {
    Area().SetAnchoredPosition(Area().AnchoredPosition() +
                               Vector2(pixels / Canvas::Of(Transform())->Scale(), 0));
}

Handle<WindowOrder> ScreenNote::Windows() const {
    return Canvas::Of(Transform())->Object().Get<WindowOrder>();
}

void ScreenNote::RiseOntoScreen() {
    const Handle<WindowOrder> windows = Windows();
    if (!windows)
        return;
    const Rect screen = AsRect(&windows->Transform())->LocalRect(), seen = windows->AreaOf(Window());
    // With a screen from 0 to 800, a note from -50 to 250 rises by 50. One from -200 to 700 rises
    // by only 100, until its top meets the screen's.
    const float way = std::min(screen.y - seen.y, screen.Top() - seen.Top()); // its header stays in reach
    if (way <= 0)
        return;
    const Vector2 here(Transform().LocalPosition());
    // Has to be asked before the move. Only here follows it, so home stays; a note that the user
    // has just moved is left for FollowHand to notice.
    const bool isStanding = _standing && _standing->here == here;
    Area().SetAnchoredPosition(Area().AnchoredPosition() + Vector2(0, way));
    if (isStanding)
        _standing->here = Vector2(Transform().LocalPosition());
}

void ScreenNote::FindPlace(const std::vector<Rect>& otherNotes) {
    const Vector2 anywhere(Transform().LocalPosition());
    _standing = {anywhere, anywhere, By::Opening};
    MakeRoom(otherNotes);
    // The place that was found becomes home, as there was none before.
    _standing->home = _standing->here;
}

void ScreenNote::Settle() {
    if (IsPlaceChosen() || _standing->by != By::Opening)
        return;
    _standing->by = By::Itself;
    _standing->home = _standing->here;
    // Settling is no change by the user, so it must not count as news for the others.
    if (_known)
        _known->here = Place();
}

bool ScreenNote::GoHome(const std::vector<Rect>& otherNotes) {
    const Handle<WindowOrder> windows = Windows();
    if (!windows)
        return true;
    FollowHand();
    // Copied, because StandAt overwrites it and the note may have to go back there.
    const Vector2 here = _standing->here;
    StandAt(_standing->home);
    // A place that was chosen only has to keep clear of the windows, any other also of the other
    // notes.
    if (IsPlaceChosen() ? windows->LeavesFree(Window()) : LeavesFree(otherNotes))
        return true;
    StandAt(here);
    return false;
}

bool ScreenNote::LeavesFree(const std::vector<Rect>& otherNotes) const {
    // If there is no way at all, the comparison is false as well.
    return Windows()->WayBesideAll(Window(), otherNotes) == Vector2(0);
}

bool ScreenNote::MakeRoom(const std::vector<Rect>& otherNotes) {
    const Handle<WindowOrder> windows = Windows();
    if (!windows)
        return true;
    const Vector2 here = _standing->here;
    // The search starts from home, so repeated calls don't let the note drift away. If there is no
    // way, it returns to where it stood.
    StandAt(_standing->home);
    const std::optional<Vector2> way = windows->WayBesideAll(Window(), otherNotes);
    StandAt(way ? _standing->here + *way : here);
    return way.has_value();
}

void ScreenNote::LeaveInSight(const std::vector<Vector2>& pixels, const std::vector<Rect>& otherNotes) {
    const Vector2 way = Windows()->WayOff(Window(), otherNotes, pixels);
    if (way != Vector2(0))
        StandAt(_standing->here + way);
}

void ScreenNote::StandAt(const Vector2& place) {
    Transform().SetLocalPosition(Vector3(place, 0));
    // Set before RiseOntoScreen, which otherwise would take the note for one that the user has
    // moved. Home is left as it is.
    _standing->here = Vector2(Transform().LocalPosition());
    RiseOntoScreen();
}

void ScreenNote::AddColors(const std::vector<Color>& colors) {
    for (int index = 0; index < int(colors.size()); ++index) {
        const Color color = colors[std::size_t(index)];
        const Handle<Toggle> button = _colorButtonTemplate.Instantiate<Toggle>(Scene(), _colorsPanel.Get());
        button->Transform().Find("Fill")->Object().Get<Image>()->SetColor(color);
        button->OnValueChanged.Add(*this, [this, index, color](bool isOn) {
            if (isOn)
                ChooseColor(index, color);
        });
        _colorButtons.push_back(button);
    }
    // Runs the handler added above and so colours the note. There has to be at least one colour.
    _colorButtons.front()->SetIsOn(true);
    _colorToggle->OnValueChanged.Add(*this,
                                     [this](bool isOpen) { _colorsPanel->Object().SetActive(isOpen); });
}

void ScreenNote::ChooseColor(int index, const Color& color) {
    for (std::size_t i = 0; i < _colorButtons.size(); ++i) // their group only counts those it has seen
        _colorButtons[i]->SetIsOnWithoutNotify(int(i) == index);
    _colorIndex = std::uint8_t(index);
    _colorDot->SetColor(color);
    _inputFieldImage->SetColor(color);
    _Line->SetColor(color);
}

void ScreenNote::SetUpImage() {
    const Handle<ImageScreenNoteManager> images = ScreenNoteManager::Instance()->_ImageScreenNoteManager();
    _addImageToggle->Object().SetActive(bool(images));
    if (!images)
        return;
    // A click leads to the browser or closes the image. Code that only brings the toggle up to
    // date has to do so without notifying.
    _addImageToggle->OnValueChanged.Add(*this, [this, images](bool isOn) {
        if (isOn)
            images->OpenFileBrowser(*this);
        else
            OpenImage(false);
    });
    _ScreenNoteImage->Object().Get<Button>()->OnClicked.Add(
        *this, [this, images] { images->OpenImageToolFullScreen(*this); });
}

void ScreenNote::ShowPart() {
    Languages::LanguagesController::Instance()->Translate(*_title,
                                                          _attachedId.empty() ? "Note" : _attachedId);
    _Hint->SetActive(_attachedId.empty());
    ElementParts::LetScroll(_title);
}

/// The user may make the note wider.
void ScreenNote::FitTitle() {
    const float room = _title->Area().ParentRect()->Width();
    // The scrolling is set up again only when the width has changed, not in each frame.
    if (std::exchange(_roomForTitle, room) != room)
        ElementParts::LetScroll(_title);
}

void ScreenNote::Minimize(bool isSmall) {
    if (isSmall) {
        // Kept before shrinking: Place reports this size while the note is small, and opening it
        // again restores the height.
        _size = Area().Size();
        _colorToggle->SetIsOn(false);
    }
    Area().SetHeight(isSmall ? SmallHeight : _size.y);
    _notesInputField->Object().SetActive(!isSmall);
    _footer->SetActive(!isSmall);
    _inputFieldImage->Object().SetActive(!isSmall);
    _ImagePlaceHolder->SetActive(!isSmall && _isImageShown);
}

void ScreenNote::SetPicture(PictureData picture, SpriteRef sprite) {
    _picture = std::move(picture);
    _ScreenNoteImage->SetSprite(std::move(sprite));
}

void ScreenNote::OpenImage(bool isShown) {
    // Has to come first, as a minimized note would give its small height below.
    _minimizeToggle->SetIsOn(false);
    // Remembered only when the image appears, so that a second picture doesn't store the enlarged
    // height. A note of 180 grows to 300 and later returns to 180; one of 350 keeps its height.
    if (isShown && !_isImageShown)
        _heightWithoutImage = Area().Height();
    ShowImage(isShown);
    Area().SetHeight(isShown ? std::max(Area().Height(), HeightWithImage) : _heightWithoutImage);
}

void ScreenNote::ShowImage(bool isShown) {
    _isImageShown = isShown;
    _ImagePlaceHolder->SetActive(isShown);
    _addImageToggle->SetIsOnWithoutNotify(isShown);
}

void ScreenNote::BeginTyping() { Runtime::Current().Pointing().Focus(_notesInputField->Object()); }

void ScreenNote::AttachTransform(const Engine::Transform& object, std::optional<Vector3> hitpos) {
    const ScreenNoteAttachmentData part = ScreenNoteManager::Instance()->GetScreenNoteAttachmentData(object);
    if (!part._Transform)
        return DetachTransform();
    _attachedId = part._PartId;
    _noteModelMode = part._Mode;
    // The hit is relative to the object that was hit, so it goes through world space into the
    // part's own space.
    _hitpos = hitpos // on a piece of the part, perhaps
                  ? part._Transform->PointToLocal(object.PointToWorld(*hitpos))
                  : MiddleOf(*part._Transform, View()); // for good, from wherever one looks at it later
    AttachTransformToId();
}

void ScreenNote::AttachTransformToId() {
    const Handle<ScreenNoteManager> notes = ScreenNoteManager::Instance();
    _attachedTrasform = notes->GetAttachmentTransform(_attachedId, _noteModelMode);
    // While something is still arriving, the view isn't final. The middle is then left open, and
    // OnLateUpdate calls this again when all is there.
    _isPictureComing = Arriving::IsAnything();
    if (_attachedTrasform && !_hitpos && !_isPictureComing)
        _middle = MiddleOf(*_attachedTrasform, View()).value_or(Vector3(0));
    ShowOrHide();
    ShowPart();
    FollowPart();
}

// The part's id stays, unlike in DetachTransform, so that AttachTransformToId can find the part
// again.
void ScreenNote::LosePart() {
    _attachedTrasform = nullptr;
    _Line->ResetLinePosition();
    ShowOrHide();
}

/// Whatever others do, the user sees what he types.
void ScreenNote::ShowOrHide() {
    const bool isWanted =
        !_leftAt && ScreenNoteManager::Instance()->AreShown() && (_attachedId.empty() || _attachedTrasform);
    Object().SetActive(isWanted || IsTyping());
}

void ScreenNote::DetachTransform() {
    _attachedId.clear();
    _noteModelMode = ModelModes::None;
    _attachedTrasform = nullptr;
    _hitpos.reset();
    ShowPart();
    _Line->ResetLinePosition();
}

void ScreenNote::OnLateUpdate(float seconds) {
    FollowHand();
    if (CanvasSize() != _screen) {
        ComeIntoReach();
        // The new screen has shifted the note, not the user. The known place follows unless the
        // user had already moved it before.
        if (_known && !_wasMoved)
            _known->here = Place();
    }
    RiseOntoScreen();
    // Kept for the moment when the screen changes, as then the places can't be compared.
    _wasMoved = IsMoved();
    if (_standing && _standing->by == By::Others && !_standing->seen && !Arriving::IsAnything())
        _standing->seen = Subject::Current()->choice;
    // Waits for camera movements too, since MiddleOf depends on what is seen.
    if (_isPictureComing && !Arriving::IsAnything() && !Gliding::IsAnyUnderWay())
        AttachTransformToId();
    FitTitle();
    TakeWaitingText();
    ShowOrHide();
    FollowPart();
    FadeTo(!_attachedTrasform || IsTyping() || IsPartInView() ? 1 : 0, seconds);
}

void ScreenNote::OnLaidOut() {
    _window->SetMin({-1, Area().Height()});
    _Line->SetLinerendererInitialPosition();
}

void ScreenNote::FollowPart() {
    if (!_attachedTrasform)
        return;
    const Vector3 pixel = View().WorldToScreen(_attachedTrasform->PointToWorld(_hitpos.value_or(_middle)));
    // For a point behind the camera the line keeps its last end.
    if (pixel.z > 0)
        _Line->SetLinePosition(Vector2(pixel));
}

bool ScreenNote::IsPartInView() const {
    // Something else may be shown in place of a model's part, and then that is what counts.
    const Handle<SceneObject> seen = _noteModelMode == ModelModes::Model
                                         ? AnatomyDataManager::Instance()->ShownObject(_attachedId)
                                         : Handle(_attachedTrasform->Object());
    return seen && std::ranges::any_of(seen->FindAllInChildren<MeshRenderer>(),
                                       [this](const auto& renderer) { return renderer->IsInViewOf(View()); });
}

void ScreenNote::FadeTo(float alpha, float seconds) {
    const Handle<GroupFade> group = Object().Get<GroupFade>();
    if (group->Alpha() == alpha)
        return;
    // A full fade takes 0.2 seconds: a frame of 0.05 seconds changes alpha by 0.25. The clamp
    // stops exactly at the goal, so the comparison above works.
    const float step = seconds / fadeDuration;
    group->SetAlpha(std::clamp(alpha, group->Alpha() - step, group->Alpha() + step));
    // A note that is partly faded lets clicks through to what lies behind it.
    const bool isUsable = group->Alpha() == 1;
    group->SetInteractable(isUsable);
    group->SetBlocksRays(isUsable);
}

// Gives the home instead of a place the note has only moved to for windows, and the full size
// while it is minimized.
ScreenNoteData ScreenNote::Place() const {
    const Vector2 here(Transform().LocalPosition());
    return {._LocalPosition = _standing && _standing->here == here ? _standing->home : here,
            ._SizeDelta = _minimizeToggle->IsOn() ? _size : Area().Size(),
            ._IsLoose = !IsPlaceChosen() && _standing->by < By::Hand};
}

bool ScreenNote::IsMoved() const {
    // While the screen differs from the one the note was fitted to, the last answer holds.
    return CanvasSize() == _screen ? _known && !IsSame(NoteSide::Place, Place(), _known->here) : _wasMoved;
}

ScreenNoteData ScreenNote::GetScreenNoteData() const {
    ScreenNoteData data = Place();
    // A text that waits counts as the note's own until the user types on; otherwise the old text
    // would go out as news.
    data._Text = _waitingText && _waitingText->seen == _notesInputField->Text() ? _waitingText->text
                                                                                : _notesInputField->Text();
    data._ColorIndex = _colorIndex;
    data._PartId = _attachedId;
    data._Mode = _noteModelMode;
    data._Hitpos = _hitpos.value_or(Vector3(0));
    // Tells whether _Hitpos means anything, as a missing one is written as zero.
    data._NotesFromTools = _hitpos.has_value();
    data._ImageName = _picture ? _picture->_ImageName : "";
    data._Name = _name;
    return data;
}

void ScreenNote::SetScreenNoteData(const ScreenNoteData& data) {
    for (const auto& [name, side] : EnumeratorsOf(NoteSide()))
        Take(side, data);
}

void ScreenNote::Take(NoteSide side, const ScreenNoteData& data) {
    switch (side) {
    case NoteSide::Place:
        // With an image shown, the received height is the one to return to, and the present height
        // stays.
        _size = {data._SizeDelta.x, Place()._SizeDelta.y};
        (_isImageShown ? _heightWithoutImage : _size.y) = data._SizeDelta.y;
        // Forgotten, so that ComeIntoReach takes the new place as home.
        _standing.reset();
        Area().SetSize({_size.x, _minimizeToggle->IsOn() ? SmallHeight : _size.y});
        Transform().SetLocalPosition(Vector3(data._LocalPosition, 0));
        ComeIntoReach(); // the screen may be another one
        // Set afterwards, because ComeIntoReach has just recorded the place as the user's.
        _standing->by = data._IsLoose ? By::Itself : By::Others;
        break;
    case NoteSide::Text:
        TakeText(data._Text);
        break;
    case NoteSide::Color:
        // With notification, as the handler does the colouring.
        _colorButtons[data._ColorIndex]->SetIsOn(true);
        break;
    case NoteSide::Part:
        _attachedId = data._PartId;
        _noteModelMode = data._Mode;
        _hitpos = data._NotesFromTools ? std::optional(data._Hitpos) : std::nullopt;
        AttachTransformToId();
        break;
    }
}

void ScreenNote::TakeText(const std::string& text) {
    const std::string& seen = _notesInputField->Text();
    if (IsTyping() && text != seen) {
        // A newer text replaces the waiting one but keeps its deadline, so a steady stream can't
        // put it off for good.
        const double until = _waitingText ? _waitingText->until : Runtime::Current().Time() + TypingPause;
        _waitingText = {text, seen, until};
        return;
    }
    _waitingText.reset();
    _notesInputField->SetText(text);
}

void ScreenNote::TakeWaitingText() {
    if (!_waitingText)
        return;
    // If the user has typed on, the user's text wins and the other one is dropped. If not, the
    // other text appears after the pause or once the field is left.
    const bool hasGoneOn = _notesInputField->Text() != _waitingText->seen;
    if (!hasGoneOn && IsTyping() && Runtime::Current().Time() < _waitingText->until)
        return;
    const WaitingText theirs = *std::exchange(_waitingText, std::nullopt);
    if (!hasGoneOn)
        _notesInputField->SetText(theirs.text);
}

void ScreenNote::SetInRoom(const ScreenNoteData& data) {
    // The two places can differ, for example when the note had to be fitted to a smaller screen
    // here.
    _known = {data, Place()};
    _wasMoved = false;
}

ScreenNoteData ScreenNote::DataForRoom() const {
    ScreenNoteData data = GetScreenNoteData();
    // Unless the user has moved the note, the others' own place is returned, not the one fitted to
    // this screen.
    if (_known && (!NetworkManager::Instance()->IsEntitled() || !IsMoved()))
        CopySide(NoteSide::Place, _known->there, data);
    if (_isImageShown)
        data._SizeDelta.y = _heightWithoutImage;
    return data;
}

std::vector<NoteSide> ScreenNote::News() const {
    std::vector<NoteSide> news;
    if (!NetworkManager::Instance()->IsEntitled())
        return news;
    const ScreenNoteData data = DataForRoom();
    for (const auto& [name, side] : EnumeratorsOf(NoteSide())) {
        // For a note that the others don't have, all sides are news.
        if (!_known || !IsSame(side, data, _known->there))
            news.push_back(side);
    }
    return news;
}

// Needs a note that the others know. The place isn't among the sides, so the note stays where the
// user has put it.
void ScreenNote::GiveUpNews() {
    const ScreenNoteData present = GetScreenNoteData();
    for (const NoteSide side : {NoteSide::Text, NoteSide::Color, NoteSide::Part}) {
        if (!IsSame(side, present, _known->there))
            Take(side, _known->there);
    }
}

void ScreenNote::Follow(const ScreenNoteData& theirs, std::optional<NoteSide> changed) {
    // A note that had left comes back whole, whichever side the message names.
    if (std::exchange(_leftAt, std::nullopt)) {
        changed.reset(); // the others have all of it from there
        AttachTransformToId();
    }
    if (!_known) {
        _known = {theirs, theirs};
        return;
    }
    // Gathered before the loop changes _known, with which News compares.
    const std::vector<NoteSide> news = News();
    for (const auto& [name, side] : EnumeratorsOf(NoteSide())) {
        if ((changed && side != *changed) || IsSame(side, theirs, _known->there))
            continue;
        // Noted even if the user has changed this side too. That change then stays, still differs
        // from what the others have, and goes out with the next Share.
        CopySide(side, theirs, _known->there);
        if (std::ranges::count(news, side) > 0)
            continue;
        Take(side, theirs);
        if (side == NoteSide::Place)
            _known->here = Place();
    }
}

// The others have closed the note. With unsent changes it stays and is forgotten as known, so it
// goes out again as a new one; otherwise it is hidden, and the time is kept.
void ScreenNote::Leave() {
    const bool isNews = !News().empty();
    if (isNews)
        _known.reset();
    _leftAt = isNews ? std::nullopt : std::optional(Runtime::Current().Time());
    AttachTransformToId();
}

void ScreenNote::SetLocked(bool isLocked) {
    constexpr float Faint = 0.38f; // as other controls that can't be used
    for (const Handle<GroupFade>& change : _Changes) {
        const bool isText = bool(change->Object().Get<NotesInputField>()); // still to be read
        change->SetAlpha(isLocked && !isText ? Faint : 1);
        change->SetInteractable(!isLocked);
        change->SetBlocksRays(!isLocked); // one moves it there, too
    }
    Pointing& pointing = Runtime::Current().Pointing();
    // Without this, a user who was typing could go on in a locked note.
    if (isLocked && pointing.Focused() == &_notesInputField->Object())
        pointing.Focus(nullptr);
}

} // namespace Brantor::Tools
