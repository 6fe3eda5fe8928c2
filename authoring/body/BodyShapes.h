#pragma once

#include "authoring/body/BodySource.h"
#include "authoring/body/Progress.h"
#include "engine/drawing/Mesh.h"

#include <map>

namespace Content {

/// The meshes of parts and subparts, where they lie in the body, by item id.
using BodyShapes = std::map<std::string, Engine::MeshRef>;

/// A part's own and those of its subparts.
std::vector<Engine::MeshRef> ShapesOf(const std::string& partId, const BodyShapes& shapes);

Engine::Result<BodyShapes> ReadShapes(const BodySource& source, Progress& progress);

/// Darkens the vertices where the part itself and the skeleton keep the light away. A step for each vertex.
void Light(BodyShapes& shapes, Progress& progress);
std::size_t CountVertices(const BodyShapes& shapes);

/// Files of parts, with their subparts and coarser levels.
std::vector<std::pair<const SourceItem*, std::string>> MakeModelFiles(const BodySource& source,
                                                                      const BodyShapes& shapes);

} // namespace Content
