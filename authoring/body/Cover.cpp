/*
 * Fills a Cover in its constructor: the triangles of each mesh's first level are sampled, and
 * every place goes into the list while its cell gets its index.
 */
#include "authoring/body/Cover.h"

using namespace Engine;

namespace Content {

Cover::Cover(const std::vector<MeshRef>& meshes) {
    for (const MeshRef& mesh : meshes) {
        const std::vector<std::uint32_t>& corners = mesh->Levels().front().corners;
        const auto at = [&](std::size_t corner) { return mesh->Vertices()[corners[corner]].position; };
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
            VisitTriangle(at(i), at(i + 1), at(i + 2), [&](const Vector3& place) {
                _cells[KeyOf(CellOf(place))].push_back(std::uint32_t(_places.size()));
                _places.push_back(place);
            });
    }
}

} // namespace Content
