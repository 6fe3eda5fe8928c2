#pragma once

#include "core/scheduling/Manager.h"
#include "scenes/WorkSpaceSceneSequence.h"

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// The user's sequences of saved workspaces: one of them may be edited, one may be played.
class WorkSpaceSceneSequenceManager : public Engine::Tracked, public Manager {
public:
    using Sequence = std::shared_ptr<WorkSpaceSceneSequence>;
    using Names = std::vector<std::string>;

    /// Made on first use; each opening of the module has its own.
    static Engine::Handle<WorkSpaceSceneSequenceManager> Instance();

    const std::vector<Sequence>& _WorkSpaceSceneSequences() const { return _workSpaceSceneSequences; }
    const Sequence& _SelectectedSequenceForEdit() const { return _edited; }
    const Sequence& _SelectectedSequenceForPlay() const { return _played; }

    void CreateNewSequence();
    void StartEditSequence(Sequence sequence) { _edited = std::move(sequence); }
    void AddSceneToSequence(const std::string& path);
    /// Ends the editing, unless the sequence couldn't be saved.
    Engine::Result<> SaveSequence();
    void EndEditSequence() { _edited = nullptr; }
    /// With its file.
    Engine::Result<> DeleteSequence(Sequence sequence);

    void SelectAndPlaySequence(Sequence sequence);
    // Not while a scene is still on its way.
    void NextScene();
    void PreviousScene();
    /// The model is as after the start.
    void StopSequence();

    Engine::Action<> OpenLoadingScreen, CloseLoadingScreen; // around the loading of each scene

    // What a sequence can be made of.
    Names EnumarateAvailableScenes() const;
    Names EnumarateAvailableTags() const;
    /// Those of at least one of these categories; all, if there are none.
    Names EnumarateFilteredScenes(const Names& tags) const;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void LoadSequencesFromDisk();
    void LoadScene(const std::string& path);
    WorkSpaceSceneSequence::PlayAction PlayAction();

    std::vector<Sequence> _workSpaceSceneSequences;
    std::filesystem::path _sequencesDirectory;
    Sequence _edited, _played;
};

} // namespace Brantor::Anatomy
