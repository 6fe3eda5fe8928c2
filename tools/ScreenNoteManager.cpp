/*
 * Keeps the notes that float over the model, from making them to saving, undoing and sharing them.
 * The user's own notes, those of a loaded scene and those of a room become note objects through
 * AddNote, while devices that show no saved notes hold the latter two as plain data. Lookups go by
 * name, so each note needs one of its own. A note that others close is first marked as left and
 * destroyed later, and until then it can come back with its picture. Every late update works on
 * the layout, and twice a second the notes are shared.
 */
#include "tools/ScreenNoteManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/MicroscopicManager.h"
#include "core/Platform.h"
#include "core/util/Gliding.h"
#include "engine/Log.h"
#include "engine/ui/Canvas.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ShownThing.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonemapSelect.h"
#include "interaction/selection/SelectablePart.h"
#include "interaction/selection/SelectionController.h"
#include "multiuser/bus/Arriving.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/ToolWindows.h"
#include "tools/notes/ImageScreenNoteManager.h"
#include "tools/notes/NotesInRoom.h"
#include "tools/notes/ScreenNote.h"
#include "ui/windows/Subject.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>
#include <functional>
#include <random>
#include <ranges>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace Brantor::Tools {

namespace {

/// Whose object notes are tied to: subparts go with their part.
std::string PartOf(const std::string& id) { return AnatomyDataManager::Instance()->WholePartOf(id); }

/// Each of them may make one at the same moment, for which there has to be room everywhere.
std::size_t OthersWhoAdd() {
    const std::vector<Player> players = NetworkManager::Instance()->Connection().Players();
    return std::size_t(std::ranges::count(players, true, &Player::mayAct)); // the host, but not oneself
}

/// As this program would have made it.
void MakeSound(ScreenNoteData& note, std::size_t colors) {
    // Values from elsewhere may be NaN or infinite, and one such number would spoil every layout
    // sum it enters.
    if (!IsFinite(Vector3(note._LocalPosition, 0)))
        note._LocalPosition = {};
    if (!IsFinite(Vector3(note._SizeDelta, 0)))
        note._SizeDelta = {};
    // The bad point itself stays in the data, but SpotOf reads it only while this flag is set and
    // otherwise gives zero.
    if (!IsFinite(note._Hitpos))
        note._NotesFromTools = false;
    // With 5 colors the valid indices are 0 to 4, so a 5 becomes 0.
    if (note._ColorIndex >= colors)
        note._ColorIndex = 0;
    if (note._PartId.empty())
        note._Mode = ModelModes::None;
}

/// Only what travels.
void Follow(ScreenNoteData& note, const ScreenNoteData& theirs, std::optional<NoteSide> changed) {
    // No side covers the name or the picture's name, so a kept note holds on to its picture
    // whatever the room sends. Without a given side, all of them are copied.
    for (const auto& [name, side] : EnumeratorsOf(NoteSide())) {
        if (!changed || side == *changed)
            CopySide(side, theirs, note);
    }
}

// Such a note is neither moved nor pushed: FindPlaces counts it as held, and LeaveBodyInSight
// passes it over.
bool IsInHand(const ScreenNote& note) {
    const Handle<SceneObject> pressed = Runtime::Current().Pointing().Pressed();
    return note.IsTyping() || (pressed && pressed->Transform().IsWithin(note.Transform()));
}

/// Close enough to each other to tell where it is seen.
std::vector<Vector2> PixelsOfBody(const Camera& camera) {
    std::vector<Vector2> pixels;
    const Outlines body = Outlines::OfSolidParts();
    for (const std::vector<Vector3>& part : body.Points()) {
        for (const Vector3& point : part) {
            const Vector3 pixel = camera.WorldToScreen(point);
            // Points behind the camera have no place in the picture and would count as body where
            // none is seen.
            if (pixel.z > 0)
                pixels.emplace_back(pixel);
        }
    }
    return pixels;
}

bool ShowsSavedNotes() { return Platform::Current()._IsDesktop() || Platform::Current()._IsTablet(); }

} // namespace

// Both stand here and not in the header because the unique_ptr members need the full types of the
// picture and room helpers, which the header only declares.
ScreenNoteManager::ScreenNoteManager() = default;
ScreenNoteManager::~ScreenNoteManager() = default;

Handle<ScreenNoteManager> ScreenNoteManager::Instance() {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    return tools ? tools->Find<ScreenNoteManager>() : nullptr;
}

Routine ScreenNoteManager::Begin() {
    // Elsewhere _pictures stays null. CreateNotesFromScene and FollowNote therefore turn to the
    // kept lists there before they reach a line that loads a picture.
    if (ShowsSavedNotes())
        _pictures = std::make_unique<ImageScreenNoteManager>();
    // The same two handlers serve both kinds of parts. The mode goes along because FollowPart must
    // not mix up a model part and a microscopic one.
    const auto follow = [this](ModelModes mode, Event<const std::string&>& spawned,
                               Event<const std::string&>& despawned) {
        spawned.Add(*this, [this, mode](const std::string& id) { FollowPart(mode, id, true); });
        despawned.Add(*this, [this, mode](const std::string& id) { FollowPart(mode, id, false); });
    };
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    follow(ModelModes::Model, body->OnPartSpawned, body->OnPartDespawned);
    const Handle<MicroscopicManager> tissue = MicroscopicManager::Instance();
    follow(ModelModes::Micro, tissue->OnMicroPartSpawned, tissue->OnMicroPartDespawned);
    GenericToolsManager::s_Instance()->OnReset.Add(*this, [this] { Reset(); });
    // OnLateUpdate and FollowNote use _room without a check, so it has to be there before either
    // of them runs.
    _room = std::make_unique<NotesInRoom>(*this);
    co_await NextFrame();
}

bool ScreenNoteManager::AreLocked() { return NetworkManager::Instance()->Role() == Wire::Role::Member; }

Routine ScreenNoteManager::End() {
    CloseAllNotes();
    co_await NextFrame();
}

Handle<ImageScreenNoteManager> ScreenNoteManager::_ImageScreenNoteManager() const { return _pictures.get(); }

// The one way by which note objects come about. It checks no limit, so its callers have to do so
// first, and they must expect null where there is no holder.
Handle<ScreenNote> ScreenNoteManager::AddNote(const std::string& name) {
    const Handle<Engine::Transform> holder = ToolWindows::Instance()->_ScreenNotesHolder;
    if (!holder)
        return nullptr;
    // Each axis is shifted by a whole number from -200 to 199, so that notes made in a row rarely
    // lie exactly on each other.
    constexpr int Reach = 200;
    static std::minstd_rand random{std::random_device{}()};
    std::uniform_int_distribution<int> aside(-Reach, Reach - 1);
    const Handle<ScreenNote> note = _screenNoteTemplate.Instantiate<ScreenNote>(Scene(), holder.Get());
    note->Transform().SetLocalPosition(Vector3(aside(random), aside(random), 0));
    note->Initialize(_Colors);
    note->SetName(name);
    note->SetLocked(AreLocked());
    _screenNotes.push_back(note);
    // Starts the countdown in LeaveOthersFree, after which the notes are laid out with the new one
    // among them.
    _unsettled = Moment;
    GenericToolsManager::s_Instance()->SetToolInUse(ToolsIds::ScreenNotes);
    return note;
}

Handle<ScreenNote> ScreenNoteManager::CreateNewNote() {
    // Room is kept for one note from each of the others. With a limit of 100, two others who may
    // act and 97 notes here, 97 + 2 is below 100 and the note is made; with 98 it is refused.
    if (_keptNotes.size() + _ScreenNotes().size() + OthersWhoAdd() >= Limits::Notes) {
        Limits::Tell();
        return nullptr;
    }
    // Taken before the note exists, or it would have to avoid its own place.
    const std::vector<Rect> others = PlacesOf(_ScreenNotes());
    const Handle<ScreenNote> note = AddNote(NetworkManager::NewName());
    if (note) {
        note->FindPlace(others);
        LayBelowWindows(false);
    }
    if (note && !_areShown)
        GenericToolsManager::s_Instance()->ShowTool(ToolsIds::ScreenNotes, true);
    if (note && Platform::Current()._IsDesktop()) // elsewhere a keyboard would cover the model
        note->BeginTyping();
    return note;
}

std::vector<Rect> ScreenNoteManager::PlacesOf(const std::vector<Handle<ScreenNote>>& notes) {
    constexpr std::size_t Most = 8; // of a hundred, all cover each other anyway
    std::vector<Handle<ScreenNote>> seen = notes;
    // The handles are used unchecked, so callers pass lists without dead ones, as _ScreenNotes
    // gives them.
    std::erase_if(seen, [](const Handle<ScreenNote>& note) { return !note->Object().IsActive(); });
    // The highest sibling index lies in front and comes first. Of twelve visible notes with the
    // indices 0 to 11, those from 11 down to 4 are taken.
    std::ranges::sort(seen, std::greater(),
                      [](const auto& note) { return note->Transform().SiblingIndex(); });
    std::vector<Rect> places;
    for (const Handle<ScreenNote>& note : seen | std::views::take(Most)) {
        if (const Handle<WindowOrder> windows = Canvas::Of(note->Transform())->Object().Get<WindowOrder>())
            places.push_back(windows->AreaOf(note->Window()));
    }
    return places;
}

/// Neither windows are covered, whether the user opens them later, or others in the room have put notes
/// there, who have other ones, nor what one looks at, unless the user has put the note there. All that comes
/// to rest first, so that notes move once.
void ScreenNoteManager::LeaveOthersFree(float seconds) {
    const std::vector<Handle<ScreenNote>> notes = _ScreenNotes();
    if (notes.empty())
        return;
    // AddNote puts all notes under the same holder, so the parent of the first one stands for all.
    const Engine::Transform& holder = *notes.front()->Transform().Parent();
    const Handle<WindowOrder> order = Canvas::Of(holder)->Object().Get<WindowOrder>();
    if (!order)
        return;
    const Subject& subject = *Subject::Current();
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    // The values go by the order in which Surroundings declares its members, so a new member needs
    // its value at the same position here. The zero for the eye stays if there is no camera.
    Surroundings now{order->TakenBefore(holder),
                     subject.choice,
                     subject.selections,
                     selection && selection->AreAnyPartsSelected(),
                     subject.enlarged,
                     0,
                     {},
                     {}};
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        now.eye = camera->GetCurrentCameraPosition().z;
        now.picture = camera->_CameraRef->Place();
    }
    // Sizes count, so a note that grows, appears or hides leads to a new layout. Places are left
    // out, since otherwise each layout would set off the next.
    for (const Handle<ScreenNote>& note : notes) {
        if (note->Object().IsActive())
            now.notes.push_back(note->Window().Size());
    }
    // Any change starts the wait anew. A glide only prolongs a wait that already runs, so notes
    // that glide to their new places don't cause another round.
    if (now != _surroundings || Arriving::IsAnything() || (_unsettled > 0 && Gliding::IsAnyUnderWay())) {
        _surroundings = std::move(now);
        _unsettled = Moment;
    }
    // Lets one call through per wait. With frames of 0.125 seconds, 0.3 goes to 0.175, then 0.05,
    // then -0.075, and the third call does the layout. After that the value stays below zero until
    // something sets it again.
    if (_unsettled <= 0 || (_unsettled -= seconds) > 0)
        return;
    const bool haveRoom = FindPlaces(notes);
    // If they can't all be placed, the notes go behind the windows, so that these stay usable all
    // the same.
    LayBelowWindows(!haveRoom);
    if (!haveRoom || _surroundings.hasSelection)
        return;
    LeaveBodyInSight(notes);
    for (const Handle<ScreenNote>& note : notes) {
        if (note->Object().IsActive()) // others are at home beside their own part
            note->Settle();
    }
}

void ScreenNoteManager::LeaveBodyInSight(const std::vector<Handle<ScreenNote>>& notes) {
    // Runs only after FindPlaces has found room for all, and moves just those notes whose place is
    // left to the program.
    const Handle<CameraController> camera = CameraController::s_Instance();
    std::vector<Vector2> pixels;
    for (const Handle<ScreenNote>& note : notes) {
        if (!camera || !note->Object().IsActive() || IsInHand(*note) || note->IsPlaceChosen())
            continue;
        // The outlines of the whole body are costly, so they are projected only once a note needs
        // them, and then serve the following notes too.
        if (pixels.empty())
            pixels = PixelsOfBody(*camera->_CameraRef);
        // The places are read anew for each note, so that it also avoids where the ones before it
        // have just moved.
        std::vector<Handle<ScreenNote>> others = notes;
        std::erase(others, note);
        note->LeaveInSight(pixels, PlacesOf(others));
    }
}

/// False if there is none for some of them.
bool ScreenNoteManager::FindPlaces(const std::vector<Handle<ScreenNote>>& notes) {
    using Notes = std::vector<Handle<ScreenNote>>;
    // Held notes stay where they are and the rest make way for them. A place chosen by the user
    // counts as held only if GoHome succeeds with nothing to avoid.
    Notes held, loose;
    for (const Handle<ScreenNote>& note : notes) {
        const bool isInHand = IsInHand(*note);
        // Sets the wait going again, so that the layout is repeated until the note is let go and
        // can be placed with the others.
        if (isInHand)
            _unsettled = Moment;
        (isInHand || (note->IsPlaceChosen() && note->GoHome({})) ? held : loose).push_back(note);
    }
    const bool mayReturn = !_surroundings.hasSelection; // else they would hop from part to part
    // Each note that lies well becomes an obstacle for the next. If two loose ones cover each
    // other, the earlier one stays and the later one has to look for room.
    Notes settled = held, without;
    for (const Handle<ScreenNote>& note : loose) {
        const std::vector<Rect> others = PlacesOf(settled);
        const bool liesWell = (mayReturn && note->GoHome(others)) || note->LeavesFree(others);
        (liesWell ? settled : without).push_back(note);
    }
    // AddNote appends, so whatever came since the last call stands at the end. With 3 placed
    // before and 5 notes now, known is the first 3, and 5 is stored for the next call. This comes
    // before the early return, which would otherwise leave the count behind.
    const auto known = notes | std::views::take(std::exchange(_placed, notes.size()));
    if (without.empty())
        return true;

    // Those that lie well stay. But none jumps over another one that it has come to rest beside.
    const auto findRoom = [&settled](const Handle<ScreenNote>& note) {
        // Read before the note joins the settled ones, since it would otherwise be in its own way.
        const std::vector<Rect> others = PlacesOf(settled);
        settled.push_back(note);
        return note->MakeRoom(others) && note->LeavesFree(others);
    };
    const auto height = [](const Handle<ScreenNote>& note) { return note->Transform().LocalPosition().y; };
    // The order of their homes, highest first, is the one that the notes should also have on the
    // screen.
    std::ranges::stable_sort(loose, std::greater(), [](const auto& note) { return note->Home().y; });
    // New notes are left out of the check, as they haven't come to rest anywhere that they could
    // jump from.
    Notes before = loose;
    std::erase_if(before, [&](const Handle<ScreenNote>& note) {
        return std::ranges::find(known, note) == known.end();
    });
    // Room alone isn't enough. If notes with homes at 300 and 100 now lie at 120 and 180, they
    // have passed each other, and all loose ones are placed again below.
    if (std::ranges::all_of(without, findRoom) && std::ranges::is_sorted(before, std::greater(), height))
        return true;

    // What comes from above pushes them down one after the other, and what comes from below up.
    const auto pushAll = [&] {
        settled = held;
        bool haveRoom = true;
        for (const Handle<ScreenNote>& note : loose) {
            // With &= every note is still moved after one has failed, where && would skip the
            // rest.
            haveRoom &= note->MakeRoom(PlacesOf(settled));
            settled.push_back(note);
        }
        return haveRoom;
    };
    const bool haveRoom = pushAll();
    // If the pass from above has mixed up the order, one from below is tried. Its result is final,
    // whichever order it leaves.
    if (std::ranges::is_sorted(loose, std::greater(), height))
        return haveRoom;
    std::ranges::reverse(loose);
    return pushAll();
}

void ScreenNoteManager::LayBelowWindows(bool areBelow) {
    const Handle<Engine::Transform> holder = ToolWindows::Instance()->_ScreenNotesHolder;
    // _above has a value just while the notes lie below, so asking twice for the same state
    // changes nothing. Otherwise a second call would store the low index as the usual one.
    if (areBelow == _above.has_value())
        return;
    // From index 5, going down stores 5 and yields 0, as nothing was stored before. Coming back
    // yields the 5 and empties _above.
    const int above =
        std::exchange(_above, areBelow ? std::optional(holder->SiblingIndex()) : std::nullopt).value_or(0);
    holder->SetSiblingIndex(above);
}

void ScreenNoteManager::CreateNewNoteAndAttachToTransform(const Engine::Transform& part) {
    if (const Handle<ScreenNote> note = CreateNewNote())
        note->AttachTransform(part);
}

std::vector<Handle<ScreenNote>> ScreenNoteManager::_ScreenNotes() const {
    // A copy, so callers may close notes while they go through it. Notes that others have closed
    // are left out here, though they are still in _screenNotes.
    std::vector<Handle<ScreenNote>> notes = _screenNotes;
    std::erase_if(notes, [](const Handle<ScreenNote>& note) { return !note || note->LeftAt(); });
    return notes;
}

Handle<ScreenNote> ScreenNoteManager::Find(std::string_view name) const {
    // Also finds notes that have left. That is how FollowNote can take up the old one, picture
    // included, and not make a second of the same name.
    const auto found = std::ranges::find_if(
        _screenNotes, [&](const Handle<ScreenNote>& note) { return note && note->Name() == name; });
    return found == _screenNotes.end() ? nullptr : *found;
}

void ScreenNoteManager::CloseNote(ScreenNote& note) {
    // The room is told first, because Remove destroys the note along with what it knows of the
    // room. A note that the room never had needs no closing there.
    if (note.InRoom())
        _room->Close(*note.InRoom());
    Remove(note);
}

void ScreenNoteManager::Remove(ScreenNote& note) {
    // Handles to a destroyed object test as null, by which the list is cleared. The reference
    // mustn't be used after this call.
    note.Object().Destroy();
    std::erase_if(_screenNotes, [](const Handle<ScreenNote>& each) { return !each; });
    TellInUse();
}

void ScreenNoteManager::TellInUse() {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    // Notes that have merely left don't count, so the tool goes out of use as soon as the last one
    // is closed, not when it is destroyed.
    if (_ScreenNotes().empty())
        tools->RemoveToolFromUse(ToolsIds::ScreenNotes);
    else
        tools->SetToolInUse(ToolsIds::ScreenNotes);
}

void ScreenNoteManager::CloseAllNotes() {
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        CloseNote(*note);
    // Kept notes have no object that could be closed, but the room knows them all the same and has
    // to hear of it.
    for (const ScreenNoteData& note : std::exchange(_keptNotes, {}))
        _room->Close(note);
    _keptPictures.clear();
}

void ScreenNoteManager::ClearContent(ToolsIds) {
    // Has to be taken before the notes are closed. Clearing an empty screen leaves the former
    // content in place, so Undo can still bring that back. A new one also sets areBack to false.
    if (HasContent(ToolsIds::ScreenNotes))
        _cleared = {GetAllNotesData(), _ImageNoteData()};
    CloseAllNotes();
}

std::string ScreenNoteManager::Undo(ToolsIds, const TraceNames::Choice&) {
    // The exchange lets only the first Undo after a clearing through; a second one finds areBack
    // already set.
    if (_cleared.notes.empty() || std::exchange(_cleared.areBack, true))
        return {};
    for (const ScreenNoteData& data : _cleared.notes) {
        // Asked anew for each note, as the count grows with every one that is added. A name that
        // is still there, even on a note that has left, isn't made twice.
        const bool hasRoom = !Find(data._Name) && _ScreenNotes().size() < Limits::Notes;
        if (const Handle<ScreenNote> note = hasRoom ? AddNote(data._Name) : nullptr)
            note->SetScreenNoteData(data);
    }
    // Comes after the loop, since the pictures find their notes by name.
    ShowPictures(_cleared.notes, _cleared.pictures);
    return {};
}

std::string ScreenNoteManager::Redo(ToolsIds tool, const TraceNames::Choice&) {
    // Only what Undo has brought back is cleared again. ClearContent takes the notes as they are
    // now, so changes made since then survive another Undo.
    if (_cleared.areBack)
        ClearContent(tool);
    return {};
}

/// Everybody closes them with all else.
void ScreenNoteManager::Reset() {
    _cleared = {};
    _leftPictures.clear();
    // A reset that came over the net must not be answered with closings. FollowNotes with an empty
    // list only marks the notes as left, whereas CloseAllNotes would report them to the room.
    if (NetworkManager::SentFromNet()) {
        FollowNotes({});
    } else {
        CloseAllNotes();
        _room->ForgetClosed();
    }
    SetActiveNodes(true);
}

void ScreenNoteManager::ShowContent(ToolsIds tool, bool isShown) {
    // Only this way of showing or hiding is shared. Reset calls SetActiveNodes directly, so that
    // nothing is sent.
    SetActiveNodes(isShown);
    ShareAction(RoomActions::ToolShown, isShown, int(tool));
}

void ScreenNoteManager::SetActiveNodes(bool areShown) {
    // Set first, because the notes get no argument and can learn the new state only through
    // AreShown.
    _areShown = areShown;
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        note->AttachTransformToId();
}

void ScreenNoteManager::FollowPart(ModelModes mode, const std::string& partId, bool isThere) {
    for (const Handle<ScreenNote>& note : _ScreenNotes()) {
        // A note may be tied to a subpart, while the event names the whole part, so the note's id
        // is traced to its whole part before comparing.
        if (note->_NoteModelMode() != mode || PartOf(note->_AttachedId()) != partId)
            continue;
        if (isThere)
            note->AttachTransformToId();
        else
            note->LosePart();
    }
}

ScreenNoteAttachmentData
ScreenNoteManager::GetScreenNoteAttachmentData(const Engine::Transform& object) const {
    const auto part = object.Object().Get<SelectablePart>();
    const auto region = object.Object().Get<BonemapSelect>();
    const std::string id = part ? part->_Id() : region ? region->_PartID : "";
    // The model comes first, so an id that is found in both modes counts as a model part. The id
    // returned is that of the object itself, even where the transform is that of its whole part.
    for (const ModelModes mode : {ModelModes::Model, ModelModes::Micro}) {
        if (const Handle<Engine::Transform> found = GetAttachmentTransform(id, mode))
            return {id, found, mode};
    }
    return {};
}

Handle<Engine::Transform> ScreenNoteManager::GetAttachmentTransform(const std::string& partId,
                                                                    ModelModes mode) const {
    // Model ids are led to their whole part, whose object carries the subparts. Microscopic pieces
    // are looked up by the id as it is.
    Handle<SceneObject> part;
    if (mode == ModelModes::Model)
        part = AnatomyDataManager::Instance()->SpawnedObject(PartOf(partId));
    else if (const auto* piece = MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects.Find(partId))
        part = *piece;
    return part ? Handle(part->Transform()) : nullptr;
}

std::vector<ScreenNoteData> ScreenNoteManager::GetAllNotesData() const {
    std::vector<ScreenNoteData> notes = _keptNotes;
    // The flag can only be added here: a loose note stays loose, and one that was never put over
    // the model is saved as loose too.
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        notes.emplace_back(note->GetScreenNoteData())._IsLoose |= !note->WasPutOverModel();
    // The sort is stable, so notes of the same mode keep their order from one saving to the next.
    std::ranges::stable_sort(notes, {}, [](const ScreenNoteData& note) {
        return note._Mode == ModelModes::None ? -1 : int(note._Mode); // free ones first
    });
    return notes;
}

std::vector<ImageNoteData> ScreenNoteManager::_ImageNoteData() const {
    std::vector<ImageNoteData> pictures;
    // Pictures whose kept note has been closed in the meantime are not saved again.
    std::ranges::copy_if(_keptPictures, std::back_inserter(pictures), [this](const ImageNoteData& picture) {
        return std::ranges::count(_keptNotes, picture._ImageName, &ScreenNoteData::_ImageName) > 0;
    });
    // Two notes may show the same picture, which is then saved once, under its name.
    for (const Handle<ScreenNote>& note : _ScreenNotes()) {
        const ScreenNote::PictureData& picture = note->Picture();
        if (picture &&
            std::ranges::find(pictures, picture->_ImageName, &ImageNoteData::_ImageName) == pictures.end())
            pictures.push_back(*picture);
    }
    return pictures;
}

void ScreenNoteManager::CreateNotesFromScene(std::vector<ScreenNoteData> notes,
                                             const std::vector<ImageNoteData>& pictures) {
    // Without this, two nameless notes would be taken for one, since FollowNote would find the
    // first and write the second into it.
    for (ScreenNoteData& note : notes) {
        if (note._Name.empty())
            note._Name = NetworkManager::NewName();
    }
    // Gets a copy, which may be shortened there. ShowPictures can still take the full list, as it
    // passes over names that have no note.
    FollowNotes(notes);
    if (!ShowsSavedNotes())
        return void(std::ranges::copy(pictures, std::back_inserter(_keptPictures)));
    ShowPictures(notes, pictures);
}

void ScreenNoteManager::ShowPictures(const std::vector<ScreenNoteData>& notes,
                                     const std::vector<ImageNoteData>& pictures) {
    // A note without a picture name, one that wasn't made and a picture that is missing from the
    // list are all skipped without a word.
    for (const ScreenNoteData& data : notes) {
        const auto picture = std::ranges::find(pictures, data._ImageName, &ImageNoteData::_ImageName);
        const Handle<ScreenNote> note = data._ImageName.empty() ? nullptr : Find(data._Name);
        if (note && picture != pictures.end())
            _pictures->LoadSavedImage(*note, std::make_shared<const ImageNoteData>(*picture));
    }
}

void ScreenNoteManager::OnLateUpdate(float seconds) {
    LeaveOthersFree(seconds);
    constexpr float Interval = 0.5f; // a text needn't travel letter by letter
    constexpr double Patience = 1;   // with those that something on its way may bring back
    _sinceShared += seconds;
    if (_sinceShared < Interval)
        return;
    _sinceShared = 0;
    // Looked at every half second, so a note goes about 1 to 1.5 seconds after it was closed, if
    // nothing is on its way.
    RemoveThoseThatLeft(Patience);
    _room->Share();
}

std::vector<ScreenNoteData> ScreenNoteManager::NotesForRoom() const {
    // Kept notes are sent along, or the others would take them for closed just because this device
    // doesn't show them.
    std::vector<ScreenNoteData> notes = _keptNotes;
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        notes.push_back(note->DataForRoom());
    return notes;
}

void ScreenNoteManager::FollowNote(ScreenNoteData theirs, std::optional<NoteSide> changed) {
    // Others may still send changes before they hear that the note was closed here, and following
    // those would bring it back.
    if (_room->HasClosed(theirs._Name))
        return; // which comes later
    // Done before any of the branches, so that neither kept data nor a note on the screen gets a
    // color index beyond the list.
    MakeSound(theirs, _Colors.size());
    const auto kept = std::ranges::find(_keptNotes, theirs._Name, &ScreenNoteData::_Name);
    if (kept != _keptNotes.end())
        return Follow(*kept, theirs, changed);
    // This may be a note that had left and now counts again, for which TellInUse is called.
    if (const Handle<ScreenNote> note = Find(theirs._Name)) {
        note->Follow(theirs, changed);
        _unsettled = Moment;
        return TellInUse();
    }
    // The full limit applies here, without the reserve that CreateNewNote holds back, which is
    // meant for just these notes.
    if (_keptNotes.size() + _ScreenNotes().size() >= Limits::Notes)
        return Log::Warning("The room sent more notes than can be shown");
    if (!ShowsSavedNotes()) {
        // The old data serves as the base because it has the picture's name, which the room
        // doesn't send. All sides are then overwritten with theirs.
        const auto left = std::ranges::find(_leftNotes, theirs._Name, &ScreenNoteData::_Name);
        return Follow(_keptNotes.emplace_back(left == _leftNotes.end() ? theirs : *left), theirs, {});
    }
    // Notes that have left still take up space in the list without counting above. With a limit of
    // 100, they are cleared out at 200 without any patience.
    if (_screenNotes.size() >= 2 * Limits::Notes) // only somebody who means harm closes as many at once
        RemoveThoseThatLeft(0);
    if (const Handle<ScreenNote> note = AddNote(theirs._Name)) {
        note->SetScreenNoteData(theirs);
        // Taken out of the map, so a stored picture is given back once, to the note of the same
        // name.
        if (const auto picture = _leftPictures.extract(theirs._Name)) {
            note->OpenImage(true);
            _pictures->LoadSavedImage(*note, picture.mapped());
        }
        note->SetInRoom(theirs);
    }
}

void ScreenNoteManager::FollowNotes(std::vector<ScreenNoteData> notes) {
    if (Limits::Shorten(notes))
        Log::Warning("The room sent more notes than can be shown");
    const auto isThere = [&notes](const std::string& name) {
        return std::ranges::count(notes, name, &ScreenNoteData::_Name) > 0;
    };
    // Missing ones are only marked, so that a list which soon names them again finds them with
    // their pictures.
    for (const Handle<ScreenNote>& note : _ScreenNotes()) {
        if (!isThere(note->Name()))
            note->Leave();
    }
    // Has to come before the loop, where FollowNote fills _keptNotes anew. If A and B were kept
    // and the list has A and C, A is built on its old data, C is new, and B remains only among the
    // left ones.
    _leftNotes = std::exchange(_keptNotes, {});
    for (const ScreenNoteData& note : notes)
        FollowNote(note, {});
    TellInUse();
}

void ScreenNoteManager::LetGo(std::string_view name) {
    // Kept data goes at once, while a note on the screen is only marked and goes with
    // RemoveThoseThatLeft.
    std::erase_if(_keptNotes, [name](const ScreenNoteData& note) { return note._Name == name; });
    if (const Handle<ScreenNote> note = Find(name))
        note->Leave();
    TellInUse();
}

void ScreenNoteManager::RemoveThoseThatLeft(double patience) {
    // Goes through a copy, because Remove erases from _screenNotes.
    for (const Handle<ScreenNote>& note : std::vector(_screenNotes)) {
        if (!note || !note->LeftAt())
            continue;
        // A note with news of its own is spared even without patience, since its changes are yet
        // to be shared. Something on its way only helps while there is patience.
        if (!note->News().empty() || (Arriving::IsAnything() && patience > 0))
            note->Leave(); // not at all, or from now on
        else if (Runtime::Current().Time() >= *note->LeftAt() + patience) {
            // Must happen before Remove, which destroys the note. FollowNote gives the picture
            // back if the name turns up again.
            if (note->Picture())
                _leftPictures[note->Name()] = note->Picture();
            Remove(*note);
        }
    }
    TellInUse();
}

} // namespace Brantor::Tools
