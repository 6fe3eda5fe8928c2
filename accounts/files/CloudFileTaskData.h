#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CloudRecords.h"

#include <optional>
#include <string>

enum class CloudFileTaskState {
    Success,
    NameExistsError,   // there is such a file already, and it stays as it is
    NotSupportedError, // a shared file that this build can't take
    StorageError,      // there is no room for it, or it can't be written; the message says where and why
    ServerError,       // the service can't be reached, or doesn't know the file
    GenericError
};

/// What became of a file that was to go into the cloud or to come from there.
struct CloudFileTaskData {
    CloudFileTaskState _State = CloudFileTaskState::Success;
    std::string _Message;                // a text's id or the text itself; empty after a success
    std::optional<AssetFile> _AssetFile; // the new copy on this device, or the one that was sent
    std::optional<FileData> _FileData;   // the copy in the cloud; after a clash of names the other file's
};
