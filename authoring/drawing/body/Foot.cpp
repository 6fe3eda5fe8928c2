#include "authoring/drawing/body/Foot.h"

#include "authoring/drawing/body/FootBones.h"
#include "authoring/drawing/shapes/Curve.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

mat4 BelowAnkle() {
    return glm::rotate(glm::translate(mat4(1), vec3(8.6f, 0, -2.6f)), glm::radians(9.0f), vec3(0, 1, 0));
}

float FootSkin(vec3 p) {
    float foot = Rod(p, {0.1f, 9, -0.2f}, {0.2f, 4.0f, -0.4f}, 3.3f, 3.5f);
    foot = Join(foot, Ellipsoid(p - vec3(0.4f, 2.6f, -3.9f), {3.0f, 3.6f, 3.5f}), 1.6f);
    foot = Join(foot, Rod(p, {0.2f, 3.6f, 0}, {-0.3f, 2.6f, 8.5f}, 3.5f, 2.6f), 2.0f);
    const float innerEdge = Rod(p, {-1.2f, 2.7f, 0}, {-1.7f, 2.5f, 8.0f}, 2.1f, 2.2f);
    const float outerHeel = Rod(p, {1.8f, 2.0f, -3.0f}, {3.1f, 2.1f, 6.8f}, 1.85f, 2.0f);
    foot = Join(foot, min(innerEdge, outerHeel), 1.2f);
    const Curve instep{{{-0.5f, 5.4f, 2.0f, 2.5f},
                        {-1.25f, 4.4f, 5.5f, 2.4f},
                        {-1.1f, 3.6f, 8.5f, 2.1f},
                        {-0.9f, 2.2f, 13.0f, 1.6f}}};
    const Curve outerEdge{{{1.7f, 4.2f, 2.0f, 2.0f}, {2.0f, 3.9f, 6.4f, 2.1f}, {3.4f, 1.9f, 11.0f, 1.6f}}};
    const Curve greatToe{
        {{-1.9f, 4.0f, 6.5f, 2.0f}, {-2.4f, 3.0f, 10.5f, 1.75f}, {-2.75f, 1.9f, 14.2f, 1.6f}}};
    const float bones = min(Around(p, instep, 6), min(Around(p, outerEdge, 5), Around(p, greatToe, 5)));
    foot = Join(foot, bones, 1.2f);
    foot = Join(foot, Ellipsoid(p - vec3(0.7f, 1.6f, 10.8f), {4.7f, 2.0f, 4.4f}), 1.8f);
    for (const std::vector<ToeBone>& toe : Toes()) {
        for (auto bone = toe.begin() + 1; bone != toe.end(); ++bone)
            foot =
                Join(foot, Rod(p, bone->from, bone->to, bone->radius + 0.48f, bone->radius + 0.42f), 0.35f);
    }
    return Overlap(foot, -0.1f - p.y, 0.8f);
}

Parts MakeFeet(float cell) {
    const std::vector<FootBone>& bones = FootBones();
    Parts feet;
    for (std::size_t i = 0; i < bones.size(); ++i) {
        constexpr std::size_t HeelAndAnkle = 2;
        const Mesh mesh = Polygonise([i](vec3 p) { return FootBoneShape(p, i); }, bones[i].bounds,
                                     i < HeelAndAnkle ? min(cell, 0.16f) : min(cell, 0.11f), 2.0f);
        AppendPair(feet, {mesh.Transformed(BelowAnkle()), Tissue::Bone, bones[i].id});
    }
    return feet;
}

} // namespace Drawing
