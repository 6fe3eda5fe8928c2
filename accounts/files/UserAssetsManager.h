#pragma once

#include "accounts/files/AssetFile.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/OrderedMap.h"

#include <filesystem>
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
    std::vector<AssetFile> EnumarateLocalFilesByType(const std::string& fileType) const;

private:
    using Files = Engine::OrderedMap<std::string, AssetFile>;
    using FilesOfTypes = Engine::OrderedMap<std::string, Files>;

    static std::vector<std::string> FileTypes();
    static std::filesystem::path GetFileTypeDirectory(const std::filesystem::path& user,
                                                      const std::string& fileType);
    static void ScanLocalFiles(const std::filesystem::path& user, const std::vector<std::string>& fileTypes,
                               FilesOfTypes& lists);
    static Files ListFiles(const std::filesystem::path& folder, const std::string& type);

    FilesOfTypes _fileTypeLocalDictionaries;
    bool _ready = false;
    int _refreshes = 0; // a later one counts more than one that still runs
};
