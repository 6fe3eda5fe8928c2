#pragma once

#include "dicom/VolumeDataset.h"
#include "engine/Tasks.h"

/// Turns a volume so that x runs to the patient's left, y to the back and z to the crown, as the viewer shows
/// it. `axes` are its present ones in the patient, right-handed. One that lies askew is sampled anew, with
/// `outside` around it. To be called in one of these tasks.
VolumeDataset StoodUpright(VolumeDataset volume, const glm::dmat3& axes, float outside, Engine::Tasks& tasks);
