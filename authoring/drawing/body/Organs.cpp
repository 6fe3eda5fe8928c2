/*
 * Turns each organ's distance function into a mesh, cleans and smooths it, then adds it once or,
 * for a pair, together with its mirror image.
 */
#include "authoring/drawing/body/Organs.h"

namespace Drawing {

void AppendOrgans(Parts& parts, std::span<const Organ> organs, float cell) {
    for (const Organ& organ : organs) {
        Mesh mesh = Polygonise(organ.shape, organ.bounds, cell, 2.5f);
        mesh.DropCrumbs();
        mesh.Polish(2);
        const Part part{mesh, Tissue::Organ, organ.id};
        if (organ.isPair)
            AppendPair(parts, part);
        else
            parts.push_back(part);
    }
}

} // namespace Drawing
