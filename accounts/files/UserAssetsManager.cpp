#include "accounts/files/UserAssetsManager.h"

#include "accounts/files/FileFolders.h"
#include "core/Session.h"
#include "core/settings/Cryptor.h"
#include "core/util/HelperFunctions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"

#include <memory>

using namespace Engine;
using namespace Brantor;

namespace {

std::filesystem::path UserFolder() { return Session::Current()._UserPath; }

std::string WhatWentWrong(std::exception_ptr thrown) {
    try {
        std::rethrow_exception(thrown);
    } catch (const std::exception& failure) {
        return failure.what();
    } catch (...) {
        return "Unknown error";
    }
}

AssetFileTaskData Refused(AssetFileTaskState state, std::string message) {
    return {._State = state, ._Message = std::move(message)};
}

} // namespace

Handle<UserAssetsManager> UserAssetsManager::Instance() {
    return Runtime::Current().Single<UserAssetsManager>();
}

void UserAssetsManager::Initialize(Action<> onComplete) {
    _fileTypeLocalDictionaries = {};
    _ready = false;
    RefreshFiles(std::move(onComplete));
}

void UserAssetsManager::RefreshFiles(Action<> onComplete) {
    const int refresh = ++_refreshes, changes = _changes;
    const auto found = std::make_shared<FilesOfTypes>(_fileTypeLocalDictionaries);
    const auto look = [found, user = UserFolder(), types = FileFolders::FileTypes()] {
        for (const std::string& type : types)
            ListFiles(user, type, (*found)[type]);
    };
    Runtime::Current().Tasks().Run(look, [=, self = Handle(*this)](std::exception_ptr) {
        if (!self)
            return;
        if (refresh == self->_refreshes && changes != self->_changes)
            return self->RefreshFiles(onComplete);
        if (refresh == self->_refreshes) {
            self->_fileTypeLocalDictionaries = std::move(*found);
            self->_ready = true;
            HelperFunctions::InitializeTransferFunctions();
        }
        onComplete();
    });
}

/// A list whose folder can't be read stays as it was.
void UserAssetsManager::ListFiles(const std::filesystem::path& user, const std::string& fileType,
                                  Files& list) {
    try {
        Files files;
        for (AssetFile& file : FileFolders::List(FileFolders::GetFileTypeDirectory(user, fileType), fileType))
            files[file._Name] = file;
        list = std::move(files);
    } catch (...) {
        Log::Exception("The user's files can't be listed");
    }
}

const UserAssetsManager::Files& UserAssetsManager::FilesOf(const std::string& fileType) const {
    const Files* files = _fileTypeLocalDictionaries.Find(fileType);
    Require(files != nullptr, "A file's type is one of this build's");
    return *files;
}

bool UserAssetsManager::LocalAssetFileExists(const std::string& name, const std::string& fileType) const {
    return FilesOf(fileType).contains(name);
}

const AssetFile& UserAssetsManager::GetLocalAssetFile(const std::string& name,
                                                      const std::string& fileType) const {
    const AssetFile* file = FilesOf(fileType).Find(name);
    Require(file != nullptr, "There is a file " + name);
    return *file;
}

std::vector<AssetFile> UserAssetsManager::EnumarateLocalFilesByType(const std::string& fileType) const {
    std::vector<AssetFile> all;
    for (const auto& [name, file] : FilesOf(fileType))
        all.push_back(file);
    return all;
}

void UserAssetsManager::AddLocalAssetFile(std::string name, const std::string& fileType,
                                          AssetFileContent content, OnWritten onComplete, Existing existing) {
    if (!_fileTypeLocalDictionaries.contains(fileType))
        return onComplete(Refused(AssetFileTaskState::FileTypeError, "Invalid file type: " + fileType));
    if (name.empty())
        name = HelperFunctions::ReplaceInvalidChars(Cryptor::GetRandomString(16));
    const std::filesystem::path user = UserFolder();
    AssetFile file = AssetFile::In(FileFolders::GetFileTypeDirectory(user, fileType), name, fileType);
    if (AssetFileTaskData refused = Check(file, existing); refused._State != AssetFileTaskState::Success)
        return onComplete(refused);

    _beingWritten.insert(file._FilePath);
    const auto written = std::make_shared<Result<>>();
    Runtime::Current().Tasks().Run([=] { *written = file.Write(content); },
                                   [=, self = Handle(*this)](std::exception_ptr thrown) {
                                       if (!self)
                                           return;
                                       self->_beingWritten.erase(file._FilePath);
                                       if (thrown)
                                           *written = Error(WhatWentWrong(thrown));
                                       if (!*written)
                                           return onComplete(
                                               Refused(AssetFileTaskState::GenericError, written->Why()));
                                       onComplete({._AssetFile = self->Register(file, user)});
                                   },
                                   Tasks::At::Must);
}

AssetFileTaskData UserAssetsManager::Check(const AssetFile& file, Existing existing) const {
    if (!FileFolders::IsName(file._Name))
        return Refused(AssetFileTaskState::GenericError, "This can't be a file's name: " + file._Name);
    if (_beingWritten.contains(file._FilePath) || (existing == Existing::Keep && file.IsThere()))
        return Refused(AssetFileTaskState::NameExistsError, "File already exists: " + file._Name);
    return {};
}

AssetFile UserAssetsManager::Register(const AssetFile& written, const std::filesystem::path& user) {
    ++_changes;
    const std::filesystem::path folder = std::filesystem::path(written._FilePath).parent_path();
    const AssetFile file = AssetFile::In(folder, written._Name, written._FileType);
    if (user == UserFolder()) // another one may have come meanwhile
        _fileTypeLocalDictionaries[file._FileType][file._Name] = file;
    return file;
}

Result<> UserAssetsManager::DeleteLocalAssetFile(const std::string& name, const std::string& fileType) {
    const AssetFile file = GetLocalAssetFile(name, fileType);
    if (_beingWritten.contains(file._FilePath))
        return Error(name + " is just being saved.");
    ++_changes;
    const Result<> deleted = file.Delete();
    if (deleted)
        _fileTypeLocalDictionaries[fileType].Erase(name);
    return deleted;
}
