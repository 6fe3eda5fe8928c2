#pragma once

#include "accounts/files/CloudRecords.h"
#include "engine/OrderedMap.h"

#include <string>
#include <vector>

/// What is known of a user's files in the cloud, by type. Where several have the same name, as older services
/// let them, the newest one counts and hides the others until it goes.
class CloudFileList {
public:
    CloudFileList() = default;
    /// Other types count for nothing.
    explicit CloudFileList(const std::vector<std::string>& fileTypes);

    /// The oldest come first.
    void Replace(const std::vector<FileData>& files);
    void Add(const FileData& file);
    void Forget(const FileData& file);

    /// Of all types, with hidden ones.
    std::size_t Count() const;
    bool Knows(const std::string& fileType) const { return _files.contains(fileType); }
    using Files = Engine::OrderedMap<std::string, FileData>;
    const Files& OfType(const std::string& fileType) const;

private:
    Engine::OrderedMap<std::string, Files> _files;
    std::vector<FileData> _hidden;
};
