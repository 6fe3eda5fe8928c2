/*
 * Narrows the store of all the user's files to one type, so that callers need only a name.
 * Questions and local deletion go straight to UserAssetsManager, while transfers and removal from
 * the cloud go through CloudTransfers, which talks to the user. Nothing is kept here but the type,
 * so each call asks the store anew.
 */
#include "accounts/files/FilesOfType.h"

#include "accounts/files/CloudTransfers.h"
#include "accounts/files/UserAssetsManager.h"

using namespace Engine;

static UserAssetsManager& Store() { return *UserAssetsManager::Instance(); }

FilesOfType::Names FilesOfType::NamesHere() const {
    Names names;
    for (const AssetFile& file : Store().EnumarateLocalFilesByType(_type))
        names.push_back(file._Name);
    return names;
}

FilesOfType::Names FilesOfType::NamesInCloud() const {
    Names names;
    for (const FileData& file : Store().EnumarateCloudFilesByType(_type))
        names.push_back(file.name);
    return names;
}

std::vector<CommonFile> FilesOfType::All() const { return Store().EnumerateComparedFilesByType(_type); }

bool FilesOfType::IsHere(const std::string& name) const { return Store().LocalAssetFileExists(name, _type); }

const AssetFile& FilesOfType::Here(const std::string& name) const {
    return Store().GetLocalAssetFile(name, _type);
}

std::optional<FileData> FilesOfType::InCloud(const std::string& name) const {
    return Store().FindInCloud(name, _type);
}

// A file that isn't here gives a success, so callers needn't check first.
Result<> FilesOfType::DeleteHere(const std::string& name) const {
    return IsHere(name) ? Store().DeleteLocalAssetFile(name, _type) : Result<>();
}

// `onEnd` is called whether the file was uploaded or left, but not if there is no such file here.
void FilesOfType::Upload(const std::string& name, Action<> onEnd) const {
    if (IsHere(name))
        CloudTransfers::Upload(Here(name), [onEnd](const FileData&) { onEnd(); }, onEnd);
}

// Here `onEnd` is called only once the file has arrived, since a download has no callback for
// being left.
void FilesOfType::Download(const std::string& name, Action<> onEnd) const {
    if (const std::optional<FileData> file = InCloud(name))
        CloudTransfers::Download(*file, [onEnd](const AssetFile&) { onEnd(); });
}

void FilesOfType::DeleteInCloud(const std::string& name, Action<> onEnd) const {
    if (InCloud(name))
        CloudTransfers::Remove(name, _type, onEnd, onEnd);
}
