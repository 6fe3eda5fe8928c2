/*
 * Meshes each bone after cutting it back where it meets others. FitTogether gathers the neighbours
 * that are at least as firm and whose boxes touch, and Fit trims against their loose shapes, not
 * their fitted ones, so the bones can be done in parallel and in any order.
 */
#include "authoring/drawing/body/FittedBones.h"

#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

constexpr float Gap = 0.03f, Rounding = 0.07f;

Mesh Fit(const LooseBone& bone, const std::vector<const LooseBone*>& neighbours) {
    const auto shape = [&](vec3 p) {
        const float alone = bone.shape(p);
        if (alone > 1)
            return alone;
        float fitted = alone;
        for (const LooseBone* other : neighbours) {
            if (!IsIn(p, other->bounds))
                continue;
            const float there = other->shape(p);
            // Equally firm bones both stop where their own distance is 0.03 less than the other's;
            // beside a firmer bone, only the less firm one gives way.
            const float border = other->firmness > bone.firmness ? Gap - there : (alone - there + Gap) / 2;
            fitted = Overlap(fitted, border, Rounding);
        }
        return fitted;
    };
    Mesh mesh = Polygonise(shape, bone.bounds, bone.cell, 2.0f);
    mesh.DropCrumbs();
    return mesh;
}

} // namespace

Parts FitTogether(const std::vector<LooseBone>& bones) {
    Parts parts(bones.size());
    Parallel(int(bones.size()), [&](int i) {
        const LooseBone& bone = bones[std::size_t(i)];
        std::vector<const LooseBone*> neighbours;
        for (const LooseBone& other : bones) {
            if (&other != &bone && other.firmness >= bone.firmness && Touch(bone.bounds, other.bounds))
                neighbours.push_back(&other);
        }
        parts[std::size_t(i)] = {.mesh = Fit(bone, neighbours), .id = bone.id, .landmarks = bone.landmarks};
    });
    return parts;
}

} // namespace Drawing
