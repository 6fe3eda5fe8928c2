#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CloudRecords.h"
#include "accounts/files/CommonFile.h"
#include "engine/Event.h"
#include "engine/Result.h"

#include <optional>
#include <string>
#include <vector>

/// The user's files of one type, here and in the cloud, by their names.
class FilesOfType {
public:
    using Names = std::vector<std::string>;

    explicit FilesOfType(std::string type) : _type(std::move(type)) {}

    Names NamesHere() const;
    Names NamesInCloud() const;
    /// What a list shows. Another file that the cloud has under the name of one here stands by itself.
    std::vector<CommonFile> All() const;
    bool IsHere(const std::string& name) const;
    /// One that exists.
    const AssetFile& Here(const std::string& name) const;
    std::optional<FileData> InCloud(const std::string& name) const;

    // Nothing happens for one that isn't there.
    Engine::Result<> DeleteHere(const std::string& name) const;
    // These ask before anything is lost, and say how it went.
    void Upload(const std::string& name, Engine::Action<> onEnd) const;
    void Download(const std::string& name, Engine::Action<> onEnd) const;
    void DeleteInCloud(const std::string& name, Engine::Action<> onEnd) const;

private:
    std::string _type;
};
