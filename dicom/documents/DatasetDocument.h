#pragma once

#include "dicom/VolumeDataset.h"
#include "engine/Result.h"

#include <functional>
#include <string_view>

/// A dataset as it is kept and sent: JSON with a byte-order mark, packed with gzip. It can have hundreds of
/// millions of numbers, so both of these run for seconds, and never hold the text as a whole.
struct DatasetDocument {
    /// `take` gets the document piece by piece.
    static Engine::Result<> Write(const VolumeDataset& dataset,
                                  const std::function<Engine::Result<>(std::string_view)>& take);
    /// As it was written; nothing is checked but the document.
    static Engine::Result<VolumeDataset> Read(std::string_view packed);
};
