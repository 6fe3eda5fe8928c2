#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CloudRecords.h"
#include "engine/Event.h"

#include <string>

/// Brings files into the cloud and back as the user has asked for it: covers the screen meanwhile, asks
/// before anything is replaced or removed, and says what went wrong.
namespace CloudTransfers {

using OnFetched = Engine::Action<const AssetFile&>;

/// `onLeft`: it isn't there, since it couldn't be or the user has changed his mind.
void Upload(const AssetFile& file, Engine::Action<const FileData&> onUploaded, Engine::Action<> onLeft);
void Remove(const std::string& name, const std::string& fileType, Engine::Action<> onRemoved,
            Engine::Action<> onLeft = {});
void Download(const FileData& file, OnFetched onFetched);
/// Anybody's, by its share code.
void Import(const std::string& hash, OnFetched onFetched);

void CopyShareCode(const std::string& hash);

} // namespace CloudTransfers
