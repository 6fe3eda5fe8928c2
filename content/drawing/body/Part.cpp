/*
 * Collects parts into a larger list, moving whole lists in and adding a part with its mirrored
 * twin.
 */
#include "content/drawing/body/Part.h"

#include <iterator>

namespace Drawing {

void Append(Parts& parts, Parts more) {
    parts.insert(parts.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
}

// Both sides end up with the same tissue and name, so only the mesh's position tells them apart
// later.
void AppendPair(Parts& parts, const Part& left) {
    parts.push_back(left);
    parts.push_back({left.mesh.Mirrored(), left.tissue, left.name});
}

} // namespace Drawing
