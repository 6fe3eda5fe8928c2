#pragma once

#include "dicom/VolumeDataset.h"
#include "dicom/import/ImageSequenceSeries.h"
#include "engine/Tasks.h"

/// Reads a series of at least two layers, several at once. A tilted scanner's slices are moved back over one
/// another, uneven distances become even, with everything in its place and what lacks made of what lies
/// around it, and the patient stands upright; a failure's reason is one of the import's texts. To be called
/// in one of these tasks.
Engine::Result<VolumeDatasetRef> AssembleVolume(const ImageSequenceSeries& series, const std::string& name,
                                                Engine::Tasks& tasks);
