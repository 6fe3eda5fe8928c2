#pragma once

#include "anatomy/PartStateData.h"
#include "interaction/ModelHolderNonVRTransformValues.h"

#include <vector>

namespace Brantor::Anatomy {

/// The workspace as a user has saved it.
struct SceneXML {
    ModelHolderNonVRTransformValues _ModelHolderValues;
    Engine::Vector3 _ModelCameraPosition{0};
    std::vector<PartStateData> _PartStateData;
};

} // namespace Brantor::Anatomy
