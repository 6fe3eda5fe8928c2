#include "accounts/files/cloud/CloudFileList.h"

#include "engine/Require.h"

#include <algorithm>
#include <iterator>

using namespace Engine;

CloudFileList::CloudFileList(const std::vector<std::string>& fileTypes) {
    for (const std::string& type : fileTypes)
        _files[type];
}

void CloudFileList::Replace(const std::vector<FileData>& files) {
    for (auto& [type, list] : _files)
        list.Clear();
    _hidden.clear();
    for (const FileData& file : files)
        Add(file);
}

void CloudFileList::Add(const FileData& file) {
    Files* files = _files.Find(file.file_type);
    if (!files)
        return;
    const auto [listed, isNew] = files->Add(file.name, file);
    if (!isNew)
        _hidden.push_back(std::exchange(listed, file));
}

void CloudFileList::Forget(const FileData& file) {
    std::erase_if(_hidden, [&](const FileData& hidden) { return hidden.unique_hash == file.unique_hash; });
    Files* files = _files.Find(file.file_type);
    const FileData* listed = files ? files->Find(file.name) : nullptr;
    if (!listed || listed->unique_hash != file.unique_hash)
        return;
    files->Erase(file.name);
    const auto older = std::find_if(_hidden.rbegin(), _hidden.rend(), [&](const FileData& hidden) {
        return hidden.name == file.name && hidden.file_type == file.file_type;
    });
    if (older == _hidden.rend())
        return;
    (*files)[file.name] = *older;
    _hidden.erase(std::prev(older.base()));
}

std::size_t CloudFileList::Count() const {
    std::size_t count = _hidden.size();
    for (const auto& [type, files] : _files)
        count += files.Size();
    return count;
}

const CloudFileList::Files& CloudFileList::OfType(const std::string& fileType) const {
    const Files* files = _files.Find(fileType);
    Require(files != nullptr, "A file's type is one of this build's");
    return *files;
}
