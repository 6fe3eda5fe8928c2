#pragma once

#include "dicom/VolumeDataset.h"
#include "dicom/drawing/VolumeBlocks.h"
#include "engine/Tasks.h"
#include "engine/drawing/Texture3D.h"

/// What shaders read of a volume. Making it takes a while.
struct VolumeTextures {
    VolumeTextures() = default;
    /// A volume that is longer than this is halved. To be called in one of these tasks; the others help.
    VolumeTextures(const VolumeDataset& volume, int longest, Engine::Tasks& tasks);

    Engine::Texture3DRef values; // from 0 to 1 over the volume's own range
    Engine::Texture3DRef smooth; // the same without the steps between slices
    /// Which way surfaces look, as long as they are clear, and how clear they are.
    Engine::Texture3DRef normals;
    VolumeBlocks blocks;
    Engine::Vector3 counts{0}; // of values
};
