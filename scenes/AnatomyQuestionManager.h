#pragma once

#include "accounts/files/FilesOfType.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/Result.h"
#include "engine/Routine.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

/// Keeps the questions that an author writes, here and in the cloud, and the answers of the one that is being
/// written.
class AnatomyQuestionManager : public Engine::Tracked {
public:
    using Names = std::vector<std::string>;

    /// Where the program was started for authors; never on phones.
    static bool IsOffered();

    // Writing a question about what is on the screen.
    void CreateQuestion(const std::string& name);
    bool AnatomyQuestionIsActive() const { return _fileName.has_value(); }
    const Names& _possibleAnswers() const { return _answers; }
    /// All that are selected.
    void AddPossibleAnswer();
    void AddId(const std::string& id);
    void RemoveId(const std::string& id);
    /// In place of a question of that name. The writing ends when all is on the disk; else nothing is lost.
    void SaveOrModifyAnatomyQuestion();
    void CancelAnatomyQuestion();
    /// Brings back the body and the answers of one that is here. `onComplete` comes unless another one is
    /// asked for meanwhile.
    void ModifyOrLoadQuestion(const std::string& name,
                              Engine::Action<const Engine::Result<>&> onComplete = {});

    // Stored ones.
    std::vector<CommonFile> AllQuestions() const { return Files().All(); }
    /// Whether a new question may have this name, in spite of what this is called.
    bool QuestionFileExists(const std::string& name) const;
    bool IsBoth(const std::string& name) const { return IsLocal(name) && IsRemote(name); }
    bool IsLocal(const std::string& name) const { return Files().IsHere(name); }
    bool IsRemote(const std::string& name) const { return Files().InCloud(name).has_value(); }
    /// How to read the document that lists need, on a background task. Answers later for one that is only in
    /// the cloud, and never if that can't be had.
    using ReadMetaData = std::function<Engine::Result<std::string>()>;
    void FindMetaData(const CommonFile& question, Engine::Action<const ReadMetaData&> onFound);
    Engine::Result<> DeleteLocalFile(const std::string& name) { return Files().DeleteHere(name); }
    // These ask before anything is lost, and say how it went.
    void UploadAnatomyQuestion(const std::string& name, Engine::Action<> OnComplete) {
        Files().Upload(name, std::move(OnComplete));
    }
    void DownLoadQuestion(const std::string& name, Engine::Action<> onComplete) {
        Files().Download(name, std::move(onComplete));
    }
    void DeleteRemoteFile(const std::string& name, Engine::Action<> onComplete) {
        Files().DeleteInCloud(name, std::move(onComplete));
    }

    Engine::Event<const std::string&> OnAnswerAdded;   // gets its part's id
    Engine::Event<> OnAnswerRepeated;                  // it had been added before
    Engine::Event<const std::string&> OnQuestionSaved; // gets its name
    Engine::Event<const std::string&> OnSaveFailed;    // gets the id of the text that says why

private:
    void CheckIfPossibleAnswerExistsOnScene();
    /// Static, since whoever owns this frees it at once, also while this runs.
    static Engine::Routine Load(Engine::Handle<AnatomyQuestionManager> self, std::string name,
                                Engine::Action<const Engine::Result<>&> onComplete);
    static FilesOfType Files();

    std::optional<std::string> _fileName; // of the one that is being written
    Names _answers;
    Engine::Errand _load; // of the question that was asked for last
};
