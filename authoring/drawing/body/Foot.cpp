#include "authoring/drawing/body/Foot.h"

#include "authoring/drawing/body/FootBones.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

mat4 BelowAnkle() {
    return glm::rotate(glm::translate(mat4(1), vec3(8.6f, 0, -2.6f)), glm::radians(9.0f), vec3(0, 1, 0));
}

Parts MakeFeet(float cell) {
    const std::vector<FootBone>& bones = FootBones();
    Parts feet;
    for (std::size_t i = 0; i < bones.size(); ++i) {
        constexpr std::size_t HeelAndAnkle = 2;
        const Mesh mesh = Polygonise([i](vec3 p) { return FootBoneShape(p, i); }, bones[i].bounds,
                                     i < HeelAndAnkle ? min(cell, 0.16f) : min(cell, 0.11f), 2.0f);
        AppendPair(feet, Transformed({.mesh = mesh, .id = bones[i].id, .landmarks = bones[i].landmarks},
                                     BelowAnkle()));
    }
    return feet;
}

} // namespace Drawing
