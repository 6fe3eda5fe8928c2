#pragma once

#include "content/body/BodyContent.h"
#include "content/body/RegionalViews.h"
#include "engine/Mesh.h"

namespace Content {

/// Pictures of the regional views, and the lists that name them: as thumbnails of the views, and those of the
/// skeleton also as pictures of all parts in that region. `meshes` lie in the body, by item id.
std::vector<BodyAsset> MakeBodyPictures(const BodySource& source, const std::vector<RegionalView>& views,
                                        const std::map<std::string, Engine::MeshRef>& meshes,
                                        const Surfaces& surfaces, const std::function<void()>& onPainted);

} // namespace Content
