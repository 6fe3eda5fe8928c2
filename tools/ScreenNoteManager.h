#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "engine/Transform.h"
#include "engine/drawing/Camera.h"
#include "tools/PointerTool.h"
#include "tools/SharedNotes.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Brantor::Tools {

class ImageScreenNoteManager;
class NotesInRoom;
class ScreenNote;

/// What a note's line leads to.
struct ScreenNoteAttachmentData {
    std::string _PartId;
    Engine::Handle<Engine::Transform> _Transform;
    Anatomy::ModelModes _Mode = Anatomy::ModelModes::None;
};

/// All notes that lie over the model. One that belongs to a part is there while the part is. Others in the
/// room get them without their pictures.
class ScreenNoteManager : public Engine::Component, public Manager, public PointerTool {
public:
    RECORD(ScreenNoteManager, _screenNoteTemplate, _Colors)
    using ToolsIds = Anatomy::ToolsIds;

    ScreenNoteManager();
    ~ScreenNoteManager() override;

    /// That of the open module; null while none is open.
    static Engine::Handle<ScreenNoteManager> Instance();

    /// Null where there is no room for notes, as on phones, or none for more. One that the user makes is
    /// always seen, and the others with it.
    Engine::Handle<ScreenNote> CreateNewNote();
    void CreateNewNoteAndAttachToTransform(const Engine::Transform& part);
    void CloseNote(ScreenNote& note);
    void CloseAllNotes();
    void SetActiveNodes(bool areShown);
    bool AreShown() const { return _areShown; }
    std::vector<Engine::Handle<ScreenNote>> _ScreenNotes() const;

    // For saved scenes. Devices that show no saved notes keep them, so that they are saved again.
    std::vector<ScreenNoteData> GetAllNotesData() const;
    std::vector<ImageNoteData> _ImageNoteData() const;
    /// In place of those that there are.
    void CreateNotesFromScene(std::vector<ScreenNoteData> notes, const std::vector<ImageNoteData>& pictures);

    // For rooms, whose notes have names.
    /// As the others shall have them.
    std::vector<ScreenNoteData> NotesForRoom() const;
    /// Somebody has changed one side of a note, or has made it.
    void FollowNote(ScreenNoteData theirs, std::optional<NoteSide> changed);
    /// These are all that there are now. Those that are here already keep their pictures.
    void FollowNotes(std::vector<ScreenNoteData> notes);
    /// Somebody has closed it.
    void LetGo(std::string_view name);
    /// For good, and nobody hears of it.
    void Remove(ScreenNote& note);
    /// For somebody who only watches.
    static bool AreLocked();

    // For notes.
    /// The part that an object belongs to. No id for one that belongs to none.
    ScreenNoteAttachmentData GetScreenNoteAttachmentData(const Engine::Transform& object) const;
    /// Null while the part isn't in the scene.
    Engine::Handle<Engine::Transform> GetAttachmentTransform(const std::string& partId,
                                                             Anatomy::ModelModes mode) const;
    /// Null where notes have no pictures.
    Engine::Handle<ImageScreenNoteManager> _ImageScreenNoteManager() const;

    // The hub never gives them the pointer: they take it as windows.
    bool Serves(ToolsIds tool) const override { return tool == ToolsIds::ScreenNotes; }
    void PlaceTool(const ModelPointer&) override {}
    void MoveTool(const ModelPointer&) override {}
    void ContinueTool(bool) override {}
    bool HasContent(ToolsIds) const override { return !_ScreenNotes().empty(); }
    bool IsContentShown(ToolsIds) const override { return AreShown(); }
    void ShowContent(ToolsIds tool, bool isShown) override;
    void ClearContent(ToolsIds) override;
    /// Those that were cleared last.
    std::string Undo(ToolsIds, const TraceNames::Choice&) override;
    std::string Redo(ToolsIds tool, const TraceNames::Choice&) override;

protected:
    void OnLateUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Handle<ScreenNote> AddNote(const std::string& name);
    Engine::Handle<ScreenNote> Find(std::string_view name) const;
    void ShowPictures(const std::vector<ScreenNoteData>& notes, const std::vector<ImageNoteData>& pictures);
    void Reset();
    /// Of those in sight, the front-most ones.
    static std::vector<Engine::Rect> PlacesOf(const std::vector<Engine::Handle<ScreenNote>>& notes);
    void LeaveOthersFree(float seconds);
    bool FindPlaces(const std::vector<Engine::Handle<ScreenNote>>& notes);
    /// Of the places that are left, they take one where they cover less of the body.
    void LeaveBodyInSight(const std::vector<Engine::Handle<ScreenNote>>& notes);
    void LayBelowWindows(bool areBelow);
    /// So many seconds after others have closed them.
    void RemoveThoseThatLeft(double patience);
    void TellInUse();
    /// Shows or hides the notes of a part that has come or is about to go.
    void FollowPart(Anatomy::ModelModes mode, const std::string& partId, bool isThere);

    Engine::Template _screenNoteTemplate;
    std::vector<Engine::Color> _Colors; // that a note can have
    // With those that others have closed and may bring back. Their canvas may go first.
    std::vector<Engine::Handle<ScreenNote>> _screenNotes;
    std::unique_ptr<ImageScreenNoteManager> _pictures;
    std::size_t _placed = 0; // so many have come to rest somewhere, the first ones
    bool _areShown = true;
    struct Surroundings {
        std::vector<Engine::Rect> windows;
        int choice = 0, selections = 0; // of what one sees
        bool hasSelection = false;
        float enlarged = 1, eye = 0; // where the camera stands
        Engine::ViewPlace picture;
        std::vector<Engine::Vector2> notes; // in sight, how large they are
        friend bool operator==(const Surroundings&, const Surroundings&) = default;
    };
    Surroundings _surroundings;           // that were last there
    static constexpr float Moment = 0.3f; // in which nothing around them changes any more
    float _unsettled = 0;                 // until they leave that free
    std::optional<int> _above;            // the usual place of all notes, while they lie below the windows

    struct {
        std::vector<ScreenNoteData> notes;
        std::vector<ImageNoteData> pictures;
        bool areBack = false;
    } _cleared; // by the user, last

    // Of notes that others have closed, by their names. They may bring them back, but not with these.
    std::map<std::string, std::shared_ptr<const ImageNoteData>> _leftPictures;

    std::unique_ptr<NotesInRoom> _room;
    float _sinceShared = 0; // seconds

    // Of a scene that was loaded where it can't be shown.
    std::vector<ScreenNoteData> _keptNotes, _leftNotes; // those that others have closed last
    std::vector<ImageNoteData> _keptPictures;
};

} // namespace Brantor::Tools
