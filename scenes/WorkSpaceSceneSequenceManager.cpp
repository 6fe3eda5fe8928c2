/*
 * Reads the user's sequences from their folder, lets one be put together and saved, and plays one
 * by loading its scenes. The slides made here carry an action that leads back to LoadScene, which
 * hands the scene's name to the scene manager and keeps the loading screen open until the answer
 * comes. The edited and the played sequence are held beside the list, so either may be one that
 * the list lacks. Begin has to set the folder before a sequence is read or made.
 */
#include "scenes/WorkSpaceSceneSequenceManager.h"

#include "accounts/files/AssetFile.h"
#include "accounts/files/UserAssetsManager.h"
#include "anatomy/AnatomyModule.h"
#include "core/Session.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Xml.h"
#include "scenes/WorkSpaceSceneManager.h"

#include <algorithm>

using namespace Engine;
namespace fs = std::filesystem;

namespace Brantor::Anatomy {

namespace {

WorkSpaceSceneManager& Scenes() { return *WorkSpaceSceneManager::Instance(); }

Result<SequenceXml> ReadSequence(const fs::path& file) {
    const Result<std::string> document = ReadFile(file);
    return document ? FromXml<SequenceXml>(*document, SequenceXml::RecordName) : Error(document.Why());
}

/// Names may have dots of their own.
std::string SceneOf(const std::string& path) {
    // The last extension goes only if no local scene has the full file name: "Knee.left" stays
    // whole when it is stored so, and is taken for "Knee" otherwise.
    const fs::path file = fs::path(path).filename();
    return Scenes().IsLocal(file.string()) ? file.string() : file.stem().string();
}

} // namespace

Handle<WorkSpaceSceneSequenceManager> WorkSpaceSceneSequenceManager::Instance() {
    return Runtime::Current().Single<WorkSpaceSceneSequenceManager>();
}

Routine WorkSpaceSceneSequenceManager::Begin() {
    _sequencesDirectory = fs::path(Session::Current()._UserPath) / "Sequences";
    LoadSequencesFromDisk();
    co_await NextFrame();
}

Routine WorkSpaceSceneSequenceManager::End() {
    Runtime::Current().Drop<WorkSpaceSceneSequenceManager>();
    co_await NextFrame();
}

void WorkSpaceSceneSequenceManager::LoadSequencesFromDisk() {
    std::error_code failure;
    fs::create_directories(_sequencesDirectory, failure);
    // The iterator sets the error code anew, so a folder that couldn't be made is reported below
    // as one that can't be listed.
    for (fs::directory_iterator file(_sequencesDirectory, failure), end; !failure && file != end;
         file.increment(failure)) {
        const std::string name = file->path().filename().string();
        if (name.find(AssetFile::MetaDataSuffix) != name.npos || IsNameOfReplacement(name))
            continue;
        const Result<SequenceXml> sequence = ReadSequence(file->path());
        // A file that can't be read costs only its own sequence; the others still come.
        if (sequence)
            _workSpaceSceneSequences.push_back(
                std::make_shared<WorkSpaceSceneSequence>(*sequence, _sequencesDirectory, PlayAction()));
        else
            Log::Warning("The sequence " + name + " can't be read: " + sequence.Why());
    }
    if (failure)
        Log::Warning("The sequences can't be listed: " + failure.message());
}

WorkSpaceSceneSequence::PlayAction WorkSpaceSceneSequenceManager::PlayAction() {
    // Slides keep this action and sequences are shared, so it may be called when the manager is
    // gone; then nothing is played.
    return [self = Handle(this)](const std::string& path) {
        if (self)
            self->LoadScene(path);
    };
}

void WorkSpaceSceneSequenceManager::CreateNewSequence() {
    _edited = std::make_shared<WorkSpaceSceneSequence>(_sequencesDirectory);
}

void WorkSpaceSceneSequenceManager::AddSceneToSequence(const std::string& path) {
    if (_edited)
        _edited->AddSceneToSequence(path, PlayAction());
}

Result<> WorkSpaceSceneSequenceManager::SaveSequence() {
    if (!_edited)
        return Error("No sequence is being edited");
    // After a failure the list and the editing stay as they were, so that the user can try again.
    if (const Result<> saved = _edited->SaveSequenceToDisk(); !saved)
        return saved;
    // The file of that name has just been written over, so another listed sequence with the name
    // has lost its own. Saving a new "Knee" beside an old one removes the old entry and appends
    // the new; saving a listed one again adds nothing.
    const auto isReplaced = [&](const Sequence& other) {
        return other != _edited && other->_Name == _edited->_Name;
    };
    std::erase_if(_workSpaceSceneSequences, isReplaced);
    if (std::ranges::find(_workSpaceSceneSequences, _edited) == _workSpaceSceneSequences.end())
        _workSpaceSceneSequences.push_back(_edited);
    EndEditSequence();
    return {};
}

Result<> WorkSpaceSceneSequenceManager::DeleteSequence(Sequence sequence) {
    // The entry leaves the list only once the file is gone, so that the list doesn't lose a
    // sequence that is still on disk.
    const Result<> deleted = sequence->DeleteSequenceFromDisk();
    if (deleted)
        std::erase(_workSpaceSceneSequences, sequence);
    return deleted;
}

void WorkSpaceSceneSequenceManager::SelectAndPlaySequence(Sequence sequence) {
    _played = std::move(sequence);
    _played->StartSlideShow();
}

void WorkSpaceSceneSequenceManager::NextScene() {
    // The scene manager restores one scene at a time and would refuse the next, while the slide
    // show had already moved on. The step is dropped, not put off.
    if (_played && !Scenes()._isLoading())
        _played->NextSlide();
}

void WorkSpaceSceneSequenceManager::PreviousScene() {
    if (_played && !Scenes()._isLoading())
        _played->PreviousSlide();
}

void WorkSpaceSceneSequenceManager::StopSequence() {
    _played = nullptr;
    AnatomyModule::Instance()->ResetAnatomy();
}

void WorkSpaceSceneSequenceManager::LoadScene(const std::string& path) {
    OpenLoadingScreen();
    const bool begins = Scenes().LoadScene(SceneOf(path), [self = Handle(this)](const Result<>&) {
        if (self)
            self->CloseLoadingScreen();
    });
    // The callback comes only if the loading began, so a refusal has to close the screen here. A
    // restore that fails later closes it through the callback.
    if (!begins)
        CloseLoadingScreen();
}

WorkSpaceSceneSequenceManager::Names WorkSpaceSceneSequenceManager::EnumarateAvailableScenes() const {
    return Scenes().GetSceneLocalFileNames();
}

WorkSpaceSceneSequenceManager::Names WorkSpaceSceneSequenceManager::EnumarateAvailableTags() const {
    return Scenes()._Categories();
}

WorkSpaceSceneSequenceManager::Names
WorkSpaceSceneSequenceManager::EnumarateFilteredScenes(const Names& tags) const {
    Names names;
    for (const AssetFile& file : UserAssetsManager::Instance()->EnumarateLocalFilesByType(
             WorkSpaceSceneManager::_currentFileType())) {
        const Result<std::string> text = file.GetMetaDataString();
        const Result<SceneMetadataXML> metadata = text ? ReadSceneMetadata(*text) : Error(text.Why());
        const auto isIn = [&](const std::string& tag) {
            return metadata && std::ranges::find(metadata->_Categories, tag) != metadata->_Categories.end();
        };
        // A scene whose metadata can't be read counts as having no categories: it is listed
        // without a filter and left out with one.
        if (tags.empty() || std::ranges::any_of(tags, isIn))
            names.push_back(file._Name);
    }
    return names;
}

} // namespace Brantor::Anatomy
