#include "tools/ScreenNoteManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/MicroscopicManager.h"
#include "core/Platform.h"
#include "engine/Log.h"
#include "interaction/selection/BonemapSelect.h"
#include "interaction/selection/SelectablePart.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/Limits.h"
#include "tools/SharedNotes.h"
#include "tools/ToolWindows.h"
#include "tools/notes/ImageScreenNoteManager.h"
#include "tools/notes/ScreenNote.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>
#include <random>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace Brantor::Tools {

namespace {

/// Whose object notes are tied to: subparts go with their part.
std::string PartOf(const std::string& id) { return AnatomyDataManager::Instance()->WholePartOf(id); }

bool ShowsSavedNotes() { return Platform::Current()._IsDesktop() || Platform::Current()._IsTablet(); }

} // namespace

ScreenNoteManager::ScreenNoteManager() = default;
ScreenNoteManager::~ScreenNoteManager() = default;

Handle<ScreenNoteManager> ScreenNoteManager::Instance() {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    return tools ? tools->Find<ScreenNoteManager>() : nullptr;
}

Routine ScreenNoteManager::Begin() {
    if (ShowsSavedNotes())
        _pictures = std::make_unique<ImageScreenNoteManager>();
    const auto follow = [this](ModelModes mode, Event<const std::string&>& spawned,
                               Event<const std::string&>& despawned) {
        spawned.Add(*this, [this, mode](const std::string& id) { FollowPart(mode, id, true); });
        despawned.Add(*this, [this, mode](const std::string& id) { FollowPart(mode, id, false); });
    };
    const Handle<AnatomyDataManager> body = AnatomyDataManager::Instance();
    follow(ModelModes::Model, body->OnPartSpawned, body->OnPartDespawned);
    const Handle<MicroscopicManager> tissue = MicroscopicManager::Instance();
    follow(ModelModes::Micro, tissue->OnMicroPartSpawned, tissue->OnMicroPartDespawned);
    GenericToolsManager::s_Instance()->OnReset.Add(*this, [this] {
        CloseAllNotes();
        SetActiveNodes(true);
        TakeAsShared();
    });
    FollowAction(*this, SharedNotes,
                 [this](const std::vector<ScreenNoteData>& notes) { FollowNotes(notes); });
    FollowRights();
    co_await NextFrame();
}

void ScreenNoteManager::FollowRights() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    network->OnRoleChanged.Add(*this, [this, network] {
        if (!network->IsEntitled() && _sharedNotes)
            FollowNotes(std::vector(*_sharedNotes)); // without what he was about to write
        for (const Handle<ScreenNote>& note : _ScreenNotes())
            note->SetLocked(IsLocked());
    });
    network->OnActingEnded.Add(*this, [this](const Player& player) {
        if (NetworkManager::State().isTrueMaster && _sharedNotes) // he may have others
            SendActionTo(&player, SharedNotes, *_sharedNotes);
    });
}

bool ScreenNoteManager::IsLocked() { return NetworkManager::Instance()->Role() == Wire::Role::Member; }

Routine ScreenNoteManager::End() {
    CloseAllNotes();
    co_await NextFrame();
}

Handle<ImageScreenNoteManager> ScreenNoteManager::_ImageScreenNoteManager() const { return _pictures.get(); }

Handle<ScreenNote> ScreenNoteManager::AddNote() {
    const Handle<Engine::Transform> holder = ToolWindows::Instance()->_ScreenNotesHolder;
    if (!holder)
        return nullptr;
    constexpr int Reach = 200;
    static std::minstd_rand random{std::random_device{}()};
    std::uniform_int_distribution<int> aside(-Reach, Reach - 1);
    const Handle<ScreenNote> note = _screenNoteTemplate.Instantiate<ScreenNote>(Scene(), holder.Get());
    note->Transform().SetLocalPosition(Vector3(aside(random), aside(random), 0));
    note->Initialize(_Colors);
    note->SetLocked(IsLocked());
    _screenNotes.push_back(note);
    GenericToolsManager::s_Instance()->SetToolInUse(ToolsIds::ScreenNotes);
    return note;
}

Handle<ScreenNote> ScreenNoteManager::CreateNewNote() {
    if (_keptNotes.size() + _ScreenNotes().size() >= Limits::Notes) {
        Limits::Tell();
        return nullptr;
    }
    const Handle<ScreenNote> note = AddNote();
    if (note)
        WindowOrder::MoveAside(*AsRect(&note->Transform()));
    if (note && !_areShown)
        GenericToolsManager::s_Instance()->ShowTool(ToolsIds::ScreenNotes, true);
    if (note && Platform::Current()._IsDesktop()) // elsewhere a keyboard would cover the model
        note->BeginTyping();
    return note;
}

void ScreenNoteManager::CreateNewNoteAndAttachToTransform(const Engine::Transform& part) {
    if (const Handle<ScreenNote> note = CreateNewNote())
        note->AttachTransform(part);
}

std::vector<Handle<ScreenNote>> ScreenNoteManager::_ScreenNotes() const {
    std::vector<Handle<ScreenNote>> notes = _screenNotes;
    std::erase_if(notes, [](const Handle<ScreenNote>& note) { return !note; });
    return notes;
}

void ScreenNoteManager::CloseNote(ScreenNote& note) {
    note.Object().Destroy();
    _screenNotes = _ScreenNotes();
    if (_screenNotes.empty())
        GenericToolsManager::s_Instance()->RemoveToolFromUse(ToolsIds::ScreenNotes);
}

void ScreenNoteManager::CloseAllNotes() {
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        CloseNote(*note);
    _keptNotes.clear();
    _keptPictures.clear();
}

void ScreenNoteManager::ShowContent(ToolsIds tool, bool isShown) {
    SetActiveNodes(isShown);
    ShareAction(RoomActions::ToolShown, isShown, int(tool));
}

void ScreenNoteManager::SetActiveNodes(bool areShown) {
    _areShown = areShown;
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        note->AttachTransformToId();
}

void ScreenNoteManager::FollowPart(ModelModes mode, const std::string& partId, bool isThere) {
    for (const Handle<ScreenNote>& note : _ScreenNotes()) {
        if (note->_NoteModelMode() != mode || PartOf(note->_AttachedId()) != partId)
            continue;
        if (isThere)
            note->AttachTransformToId();
        else
            note->Object().SetActive(false);
    }
}

ScreenNoteAttachmentData
ScreenNoteManager::GetScreenNoteAttachmentData(const Engine::Transform& object) const {
    const auto part = object.Object().Get<SelectablePart>();
    const auto region = object.Object().Get<BonemapSelect>();
    const std::string id = part ? part->_Id() : region ? region->_PartID : "";
    for (const ModelModes mode : {ModelModes::Model, ModelModes::Micro}) {
        if (const Handle<Engine::Transform> found = GetAttachmentTransform(id, mode))
            return {id, found, mode};
    }
    return {};
}

Handle<Engine::Transform> ScreenNoteManager::GetAttachmentTransform(const std::string& partId,
                                                                    ModelModes mode) const {
    Handle<SceneObject> part;
    if (mode == ModelModes::Model)
        part = AnatomyDataManager::Instance()->SpawnedObject(PartOf(partId));
    else if (const auto* piece = MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects.Find(partId))
        part = *piece;
    return part ? Handle(part->Transform()) : nullptr;
}

std::vector<ScreenNoteData> ScreenNoteManager::NotesHere() const {
    std::vector<ScreenNoteData> notes = _keptNotes;
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        notes.push_back(note->GetScreenNoteData());
    return notes;
}

std::vector<ScreenNoteData> ScreenNoteManager::GetAllNotesData() const {
    std::vector<ScreenNoteData> notes = NotesHere();
    std::ranges::stable_sort(notes, {}, [](const ScreenNoteData& note) {
        return note._Mode == ModelModes::None ? -1 : int(note._Mode); // free ones first
    });
    return notes;
}

std::vector<ImageNoteData> ScreenNoteManager::_ImageNoteData() const {
    std::vector<ImageNoteData> pictures = _keptPictures;
    for (const Handle<ScreenNote>& note : _ScreenNotes()) {
        const ScreenNote::PictureData& picture = note->Picture();
        if (picture &&
            std::ranges::find(pictures, picture->_ImageName, &ImageNoteData::_ImageName) == pictures.end())
            pictures.push_back(*picture);
    }
    return pictures;
}

void ScreenNoteManager::CreateNotesFromScene(const std::vector<ScreenNoteData>& notes,
                                             const std::vector<ImageNoteData>& pictures) {
    TakeAsShared();
    if (!ShowsSavedNotes()) {
        _keptNotes = notes;
        _keptPictures = pictures;
        return;
    }
    for (const ScreenNoteData& data : notes) {
        const Handle<ScreenNote> note = AddNote();
        if (!note)
            return;
        note->SetScreenNoteData(data);
        if (!NetworkManager::Instance()->IsAloneOrMasterClient())
            note->SetPlaceInRoom(data);
        const auto picture = std::ranges::find(pictures, data._ImageName, &ImageNoteData::_ImageName);
        if (!data._ImageName.empty() && picture != pictures.end())
            _pictures->LoadSavedImage(*note, std::make_shared<const ImageNoteData>(*picture));
    }
}

void ScreenNoteManager::OnLateUpdate(float seconds) {
    constexpr float Interval = 0.5f; // a text needn't travel letter by letter
    _sinceShared += seconds;
    if (_sinceShared < Interval)
        return;
    _sinceShared = 0;
    ShareNotes();
}

void ScreenNoteManager::ShareNotes() {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    std::vector<ScreenNoteData> notes = NotesInRoom();
    const bool isNews =
        network->CheckIfRoom() && network->IsEntitled() && _sharedNotes && *_sharedNotes != notes;
    if (isNews && !network->CheckNet())
        return; // the next time
    if (isNews)
        ShareAction(SharedNotes, notes);
    std::size_t next = _keptNotes.size();
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        note->SetPlaceInRoom(notes[next++]);
    _sharedNotes = std::move(notes);
}

/// Where somebody who only watches has moved them is his own business, also when he has rights later.
std::vector<ScreenNoteData> ScreenNoteManager::NotesInRoom() const {
    const Handle<NetworkManager> network = NetworkManager::Instance();
    if (!network->CheckIfRoom())
        return NotesHere();
    const bool isNews = network->IsEntitled() && _sharedNotes;
    std::vector<ScreenNoteData> notes = _keptNotes;
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        notes.push_back(note->DataInRoom(isNews));
    return notes;
}

void ScreenNoteManager::FollowNotes(std::vector<ScreenNoteData> notes) {
    if (Limits::Shorten(notes))
        Log::Warning("The room sent more notes than can be shown");
    if (ShowsSavedNotes()) {
        ChangeNotes(notes);
    } else {
        CloseAllNotes();
        CreateNotesFromScene(notes, {});
    }
    TakeAsShared();
}

/// Those that are there stay, with their pictures, which don't travel. One that has another text now is the
/// first that nothing else fits.
void ScreenNoteManager::ChangeNotes(const std::vector<ScreenNoteData>& notes) {
    std::vector<std::pair<Handle<ScreenNote>, ScreenNoteData>> left;
    for (const Handle<ScreenNote>& note : _ScreenNotes())
        left.emplace_back(note, note->GetScreenNoteData());
    const auto follow = [&left](auto note, const ScreenNoteData& data) {
        note->first->FollowNoteData(data);
        left.erase(note);
    };
    std::vector<ScreenNoteData> others;
    for (const ScreenNoteData& data : notes) {
        const auto same = std::ranges::find_if(left, [&data](const auto& note) {
            return note.second._Text == data._Text && note.second._PartId == data._PartId;
        });
        if (same != left.end())
            follow(same, data);
        else
            others.push_back(data);
    }
    while (!left.empty() && !others.empty()) {
        follow(left.begin(), others.front());
        others.erase(others.begin());
    }
    for (const auto& [note, data] : left)
        CloseNote(*note);
    CreateNotesFromScene(others, {});
}

/// Soon, as they may come to lie elsewhere on this screen.
void ScreenNoteManager::TakeAsShared() {
    _sharedNotes.reset();
    _sinceShared = 0;
}

} // namespace Brantor::Tools
