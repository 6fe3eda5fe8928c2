#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <functional>

/// Makes content that shows another body than the one that comes with the program, from a folder with
/// `items.tsv` and `meshes/`. What stands in `target` for the same state of that folder is left as it is.
/// `onProgress` hears the share that is done, from 0 to 1. Takes a while: beside the frame loop.
Engine::Result<> BuildOwnBody(const std::filesystem::path& source, const std::filesystem::path& target,
                              const std::function<void(float)>& onProgress);
