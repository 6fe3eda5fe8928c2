#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "dicom/VolumeDataset.h"
#include "engine/Event.h"
#include "engine/Result.h"
#include "engine/Routine.h"
#include "engine/Template.h"

#include <filesystem>

/// Makes a folder of slices one of the user's datasets, with its picture, while nothing shows volumes.
/// `volume` is what draws it for that moment. Answers with the dataset; a failure's reason is a text or its
/// id.
Engine::Routine ImportDataset(std::filesystem::path folder, UserAssetsManager::Existing existing,
                              Engine::Template volume,
                              Engine::Action<const Engine::Result<VolumeDatasetRef>&> onEnd);
