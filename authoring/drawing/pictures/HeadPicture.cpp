#include "authoring/drawing/pictures/HeadPicture.h"

#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/SkullBones.h"
#include "authoring/drawing/pictures/HeadScan.h"
#include "authoring/drawing/pictures/Studio.h"
#include "authoring/drawing/pictures/Tissues.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// All that lies further to the left, to the top and to the front is cut away. In the skull's space.
constexpr vec3 Corner(0.5f, 0.6f, -2.2f);

float CutSkull(vec3 p) {
    const float filling = Overlap(Braincase(p) + 0.3f, -(p.y + 4.4f), 0.3f);
    const vec3 before = Corner - p;
    return max(min(Skull(p), filling), -max(before.x, max(before.y, before.z)));
}

const Scene& CutHead() {
    static const Scene scene = [] {
        constexpr float Cell = 0.08f;
        Parts parts = MakeJaw(Cell);
        const Mesh cut = Polygonise(CutSkull, {{-8.5f, -10.5f, -10.5f}, {8.5f, 9, 10.5f}}, Cell);
        parts.push_back({cut.Transformed(glm::translate(mat4(1), HeadAt)), Tissue::Bone, "01130020"});
        return MakeScene(parts);
    }();
    return scene;
}

const Scene& HeadGlass() {
    static const Scene scene = [] {
        const Mesh skin = Polygonise(HeadAndNeckSkin, {{-10, -20, -13}, {10, 10, 14}}, 0.16f, 3.0f);
        return MakeGlassScene(skin.Transformed(glm::translate(mat4(1), HeadAt)));
    }();
    return scene;
}

struct CutPoint {
    int axis = -1; // across the face; none without a hit
    float distance = 1e9f;
    vec3 point{0};
};

CutPoint FindCut(vec3 eye, vec3 ray) {
    CutPoint nearest;
    for (int axis = 0; axis < 3; ++axis) {
        const float distance = (Corner[axis] - eye[axis]) / ray[axis];
        const vec3 p = eye + ray * distance;
        bool isInCorner = distance > 0 && distance < nearest.distance;
        for (int other = 0; other < 3; ++other)
            isInCorner = isInCorner && (other == axis || p[other] > Corner[other] - 0.001f);
        if (isInCorner && Braincase(p) < 0)
            nearest = {axis, distance, p};
    }
    return nearest;
}

Image RenderCutFaces(const View& view, const ImageSize& size) {
    constexpr float Shades[] = {0.66f, 1.0f, 0.82f};
    const Camera camera(view, size.width / float(size.height));
    return Expose(size, [&](vec2 at, Dice&) {
        const vec3 ray = camera.Ray(at);
        const CutPoint cut = FindCut(camera.eye - HeadAt, ray);
        if (cut.axis < 0)
            return vec4(0);
        const std::optional<Hit> before = CutHead().Cast(camera.eye, ray);
        if (before && before->distance < cut.distance - 0.12f)
            return vec4(0);
        vec3 inside = cut.point;
        inside[cut.axis] -= 0.02f;
        const vec3 light = ToLight(vec3(ScannedHead(inside))) * Shades[cut.axis];
        return vec4(light * vec3(0.95f, 0.99f, 1.03f), 1);
    });
}

Image DrawHead(const View& view, const ImageSize& size) {
    Image solid = Render(CutHead(), StudioLight(view.turn), view, size);
    const Image faces = RenderCutFaces(view, size);
    for (size_t i = 0; i < solid.pixels.size(); ++i) {
        const vec4 face = faces.pixels[i], behind = solid.pixels[i];
        solid.pixels[i] = vec4(vec3(behind) * (1 - face.w) + vec3(face), max(behind.w, face.w));
    }
    Image glass = RenderGlass(HeadGlass(), {}, view, size);
    for (int y = 0; y < size.height; ++y) { // the neck ends softly
        const float rest = 1 - smoothstep(0.72f, 0.96f, (y + 0.5f) / size.height);
        for (int x = 0; x < size.width; ++x)
            glass.At(x, y) *= rest;
    }
    Image picture = OnCard(solid, glass);
    FadeOut(picture, 0.95f, 1.0f);
    return picture;
}

} // namespace

Image DrawDicom(const ImageSize& size) {
    return DrawHead({32, 18, 17.6f, HeadAt + vec3(0.2f, -3.4f, 0), 95}, size);
}

Image DrawDicomFile(const ImageSize& size) {
    return DrawHead({32, 14, 15.5f, HeadAt + vec3(0, -2.6f, 0), 95}, size);
}

} // namespace Drawing
