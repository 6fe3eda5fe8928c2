#pragma once

#include "authoring/body/BodyContent.h"
#include "authoring/body/BodyShapes.h"
#include "authoring/body/RegionalViews.h"
#include "engine/drawing/Picture.h"

namespace Content {

Engine::Picture PaintRegionalView(const RegionalView& view, const BodySource& source,
                                  const BodyShapes& shapes, const Surfaces& surfaces);

/// Pictures of the regional views, and the lists that name them: as thumbnails of the views, and those of the
/// skeleton also as pictures of all parts in that region.
std::vector<BodyAsset> MakeBodyPictures(const BodySource& source, const std::vector<RegionalView>& views,
                                        const BodyShapes& shapes, const Surfaces& surfaces,
                                        Progress& progress);

} // namespace Content
