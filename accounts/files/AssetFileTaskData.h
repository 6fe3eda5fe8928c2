#pragma once

#include "accounts/files/AssetFile.h"

#include <optional>
#include <string>

enum class AssetFileTaskState { Success, GenericError, FileTypeError, NameExistsError };

/// What became of a file that was to be written.
struct AssetFileTaskData {
    std::optional<AssetFile> _AssetFile; // only after a success
    AssetFileTaskState _State = AssetFileTaskState::Success;
    std::string _Message = "Success";
};
