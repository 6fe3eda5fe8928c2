#pragma once

#include "dicom/DICOMInformation.h"
#include "engine/Result.h"

#include <functional>
#include <string_view>

/// A whole view as it is kept and sent: packed like a dataset, with the volume inside, so it takes as long.
struct SceneDocument {
    /// `take` gets the document piece by piece.
    static Engine::Result<> Write(const DICOMVolumeScene& scene,
                                  const std::function<Engine::Result<>(std::string_view)>& take);
    /// One that can be shown.
    static Engine::Result<DICOMInformationRef> Read(std::string_view packed);
};
