#pragma once

#include "engine/Record.h"
#include "engine/Result.h"
#include "scenes/SlideShow.h"

#include <filesystem>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A sequence's file.
struct SequenceXml {
    std::string _Name;
    std::vector<std::string> _Scenes; // paths, in the order in which they are shown
    RECORD(SequenceXml, _Name, _Scenes)
};

/// Saved workspaces that are shown one after another.
class WorkSpaceSceneSequence : public SlideShow<std::string> {
public:
    using PlayAction = Engine::Action<const std::string&>;

    explicit WorkSpaceSceneSequence(std::filesystem::path directory) : _directory(std::move(directory)) {}
    /// Paths in the file may be relative to the folder.
    WorkSpaceSceneSequence(const SequenceXml& file, std::filesystem::path directory, PlayAction play);

    std::string _Name; // also its file's

    void AddSceneToSequence(const std::string& scenePath, PlayAction play);
    SequenceXml ToXml() const { return {_Name, EnumerateSequenceElements()}; }

    /// In place of an older file of that name.
    Engine::Result<> SaveSequenceToDisk() const;
    Engine::Result<> DeleteSequenceFromDisk() const;

private:
    Engine::Result<std::filesystem::path> FilePath() const;

    std::filesystem::path _directory;
};

} // namespace Brantor::Anatomy
