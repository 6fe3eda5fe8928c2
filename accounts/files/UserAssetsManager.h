#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/AssetFileTaskData.h"
#include "accounts/files/CloudFileTaskData.h"
#include "accounts/files/CommonFile.h"
#include "accounts/files/cloud/CloudFileList.h"
#include "engine/Errand.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/OrderedMap.h"
#include "engine/Result.h"
#include "engine/Routine.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

/// The one store of the user's files, by type: those on this device and those in the cloud.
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
    /// Writes beside the frame loop, also when the program ends meanwhile, and then nobody is told. So what
    /// takes a while to describe is described there, too. A file of that name stays as it is, or until the
    /// new one is complete; without a name it gets one. Scenes that only other devices list are never
    /// replaced.
    using Describe = std::function<AssetFileContent()>;
    void AddLocalAssetFile(std::string name, const std::string& fileType, Describe describe,
                           OnWritten onComplete, Existing existing = Existing::Keep);
    void AddLocalAssetFile(std::string name, const std::string& fileType, AssetFileContent content,
                           OnWritten onComplete, Existing existing = Existing::Keep);
    /// One that exists.
    Engine::Result<> DeleteLocalAssetFile(const std::string& name, const std::string& fileType);

    /// Files in the cloud belong to an account, so without a sign-in there are none.
    bool HasCloud() const { return !_email.empty(); }

    // In the cloud, as far as this run knows: the newest first, and the others soon. A file that is in both
    // places counts as one when this run has sent or fetched it, otherwise as two.
    std::vector<FileData> EnumarateCloudFilesByType(const std::string& fileType) const;
    std::optional<FileData> FindInCloud(const std::string& name, const std::string& fileType) const;
    /// All files, with those as one that have the same name and content here and in the cloud. Which ones
    /// these are takes a while to find out: until then they count as alike, and OnStorageUpdated tells of
    /// others.
    std::vector<CommonFile> EnumerateComparedFilesByType(const std::string& fileType);
    /// A page of all files, wherever they are. Pages count from 0.
    std::vector<CommonFile> EnumerateAllFilesByType(const std::string& fileType, int page,
                                                    int pageSize) const;
    int GetNumberOfPages(const std::string& fileType, int pageSize) const;

    static constexpr std::int64_t _CloudStorageSizeMax = 2'097'152; // KiB, as all sizes here
    std::int64_t _CloudStorageSize() const { return _cloudStorageSize; }
    /// Asks what other devices have changed there. Completes when it's known, or can't be for now.
    void RefreshCloud(Engine::Action<> onComplete = {});
    /// The service has told how much is used; what it has listed, taken or deleted is known by then. A long
    /// list comes piece by piece, each with an event.
    Engine::Event<std::int64_t> OnStorageUpdated;

    // Each answers once. Progress goes from 0 to 1. When another user has come meanwhile, nothing of it
    // reaches that user's files.
    using OnCloudFile = Engine::Action<const CloudFileTaskData&>;
    using OnProgress = Engine::Action<float>;
    /// A file of that name in the cloud stays as it is ("QX0371"), or until the new one has arrived. Only the
    /// one that is listed is replaced: when another device has put a newer one there, that stays, too.
    void AddCloudFile(const AssetFile& file, OnCloudFile onComplete, Existing existing = Existing::Keep,
                      OnProgress onProgress = {});
    void DeleteCloudFile(const std::string& name, const std::string& fileType,
                         Engine::Action<const Engine::Result<>&> onComplete);
    /// A file of that name on this device stays as it is, or until the new one is complete. Where only other
    /// devices list it, the new one gets a number behind its name.
    void DownloadFile(const FileData& file, OnCloudFile onComplete, Existing existing = Existing::Keep,
                      OnProgress onProgress = {});
    /// What a list shows of a file that is only in the cloud.
    void DownloadFileMetaData(const FileData& file,
                              Engine::Action<const Engine::Result<std::string>&> onComplete);

    // For the members of a room, who fetch by share code.
    /// A copy of its own: it shows in no list, counts for no storage, and goes with the room. `room` is the
    /// name under which the service knows it.
    void AddTempCloudFile(const AssetFile& file, const std::string& room, OnCloudFile onComplete,
                          OnProgress onProgress = {});
    /// Before the room ends. Nobody hears how it went.
    void DeleteTempCloudFile(const std::string& hash);
    /// The file in the cloud that holds just what this one does, if there is one under its name. Looks at
    /// contents, so it may take a while.
    void FindSameInCloud(const AssetFile& file, Engine::Action<const std::optional<FileData>&> onComplete);

    // Anybody's file, by its share code.
    /// Becomes a file of this user's on this device.
    void DownloadFileFromHash(const std::string& hash, OnCloudFile onComplete,
                              Existing existing = Existing::Keep, OnProgress onProgress = {});
    /// Hands it over without keeping it.
    void StreamFileFromHash(const std::string& hash,
                            Engine::Action<const Engine::Result<CloudFileContentRef>&> onComplete);
    /// What it is: its type, its name.
    void CheckFileTypeOfHash(const std::string& hash,
                             Engine::Action<const Engine::Result<ResultGetFileData>&> onComplete);

private:
    using Files = Engine::OrderedMap<std::string, AssetFile>;
    using FilesOfTypes = Engine::OrderedMap<std::string, Files>;

    const Files& FilesOf(const std::string& fileType) const;
    std::vector<CommonFile> AllFilesOf(const std::string& fileType) const;
    /// As far as it's known by now.
    bool MayBeAlike(const AssetFile& here, const FileData& there);
    Engine::Routine Compare(AssetFile here, FileData there);

    void RefreshLocalFiles(Engine::Action<> onComplete);
    Engine::Routine RefreshCloudFiles(Engine::Action<> onComplete);
    Engine::Routine UpdateCloud(Engine::Action<> onComplete);
    /// Shows them, also when the rest is still on its way.
    void TakeListed(const std::vector<FileData>& files, bool areAll);
    /// What speaks against such a file.
    AssetFileTaskData Check(const AssetFile& file, Existing existing) const;
    /// What has been written counts among this user's files from now on.
    AssetFile Register(const AssetFile& written, const std::filesystem::path& user);
    static void ListFiles(const std::filesystem::path& user, const std::string& fileType, Files& list);

    Engine::Routine Upload(AssetFile file, OnCloudFile onComplete, Existing existing, OnProgress onProgress);
    Engine::Routine UploadForRoom(AssetFile file, std::string room, OnCloudFile onComplete,
                                  OnProgress onProgress);
    Engine::Routine FindSame(AssetFile file, Engine::Action<const std::optional<FileData>&> onComplete);
    Engine::Routine DeleteFromCloud(FileData file, Engine::Action<const Engine::Result<>&> onComplete);
    Engine::Routine Import(std::string hash, OnCloudFile onComplete, Existing existing,
                           OnProgress onProgress);
    /// Fetches and writes it.
    Engine::Routine Download(FileData file, OnCloudFile onComplete, Existing existing, OnProgress onProgress);
    Engine::Routine FetchMetaData(std::string path,
                                  Engine::Action<const Engine::Result<std::string>&> onComplete);
    void UpdateStorage(std::int64_t occupied);

    FilesOfTypes _fileTypeLocalDictionaries;
    CloudFileList _fileTypeRemoteDictionaries;
    struct Likeness {
        std::string hash; // of the file in the cloud
        enum { Unknown, Alike, Different } result = Alike;
    };
    /// How the files in the cloud and here are alike that have the same name, by type and name.
    Engine::OrderedMap<std::string, Engine::OrderedMap<std::string, Likeness>>
        _fileTypeIntersectingDictionaries;
    std::string _email;
    std::int64_t _cloudStorageSize = 0;
    std::set<std::string> _beingWritten; // paths of documents
    bool _ready = false;
    int _users = 0;              // that have come so far; what was begun for an earlier one counts no more
    Engine::Errand _refresh;     // the last one counts
    Engine::Errand _listing;     // of the cloud, the same
    bool _isCloudComing = false; // as long as the service answers
    int _metaDataComing = 0;     // texts and digests
    int _changes = 0;            // of files on the disk, which a look into the folders may have missed
    int _cloudChanges = 0;       // the same for the service's list
};
