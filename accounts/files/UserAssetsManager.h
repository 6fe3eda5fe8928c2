#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/AssetFileTaskData.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/OrderedMap.h"

#include <filesystem>
#include <set>
#include <string>
#include <vector>

/// The one store of the user's files, by type.
class UserAssetsManager : public Engine::Tracked {
public:
    static Engine::Handle<UserAssetsManager> Instance();

    /// The first look into the folders has ended, well or not.
    bool _Ready() const { return _ready; }

    /// For a user who has just come: nothing of the one before stays.
    void Initialize(Engine::Action<> onComplete);
    /// Looks into the folders again, beside the frame loop.
    void RefreshFiles(Engine::Action<> onComplete);

    bool LocalAssetFileExists(const std::string& name, const std::string& fileType) const;
    /// One that exists.
    const AssetFile& GetLocalAssetFile(const std::string& name, const std::string& fileType) const;
    /// The oldest first.
    std::vector<AssetFile> EnumarateLocalFilesByType(const std::string& fileType) const;

    using OnWritten = Engine::Action<const AssetFileTaskData&>;
    enum class Existing { Keep, Replace };
    /// Writes beside the frame loop. A file of that name stays as it is, or until the new one is complete;
    /// without a name it gets one.
    void AddLocalAssetFile(std::string name, const std::string& fileType, AssetFileContent content,
                           OnWritten onComplete, Existing existing = Existing::Keep);
    /// One that exists.
    Engine::Result<> DeleteLocalAssetFile(const std::string& name, const std::string& fileType);

private:
    using Files = Engine::OrderedMap<std::string, AssetFile>;
    using FilesOfTypes = Engine::OrderedMap<std::string, Files>;

    const Files& FilesOf(const std::string& fileType) const;
    /// What speaks against such a file.
    AssetFileTaskData Check(const AssetFile& file, Existing existing) const;
    /// What has been written counts among this user's files from now on.
    AssetFile Register(const AssetFile& written, const std::filesystem::path& user);
    static void ListFiles(const std::filesystem::path& user, const std::string& fileType, Files& list);

    FilesOfTypes _fileTypeLocalDictionaries;
    std::set<std::string> _beingWritten; // paths of documents
    bool _ready = false;
    int _refreshes = 0; // a later one counts more than one that still runs
    int _changes = 0;   // of files on the disk, which a look into the folders may have missed
};
