#pragma once

#include "dicom/VolumeDataset.h"
#include "dicom/documents/PackedJson.h"
#include "engine/Result.h"

#include <cstddef>
#include <functional>
#include <string_view>

/// A dataset with its values as a JSON object, which may stand within another one.
struct DatasetJson {
    /// Packs it between two texts, behind a byte-order mark. `take` gets the document piece by piece.
    static Engine::Result<> Pack(std::string_view before, const VolumeDataset& dataset,
                                 std::string_view behind,
                                 const std::function<Engine::Result<>(std::string_view)>& take);
    /// `packedSize` is that of the whole document, which can't hold more values than so many.
    static void Read(PackedJson& json, std::size_t packedSize, VolumeDataset& dataset);
};
