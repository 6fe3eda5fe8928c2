/*
 * Lays a cloth as a grid mesh over whatever skin is below it. Fall casts one ray down per grid
 * point to get the skin's height, lets Hang raise the points around high ones, rounds the result
 * with Smooth, and only then adds thickness and folds and builds the mesh. The steps share one
 * row-major list of heights, where a point sits at row * Points + column, and each step relies on
 * that order.
 */
#include "ultrasound/DrapedCloth.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "ultrasound/PlainSurface.h"
#include "ultrasound/UltrasoundLayers.h"

#include <algorithm>
#include <cmath>
#include <vector>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

constexpr int Pieces = 56, Points = Pieces + 1; // along each side

/// Of points over the bed, row by row.
using Heights = std::vector<float>;

/// How high the body is there over the bed; 0 beside it.
float HeightOfBody(const Vector3& place, const Vector3& up) {
    // The ray starts 1 over the place and reaches just as far, so it ends at the bed and whatever
    // lies lower counts as 0.
    constexpr float Above = 1;
    const Ray down{place + up * Above, -up};
    const auto hit = Runtime::Current().Single<Picking>()->Cast(down, 1u << Layers::Skin, Above);
    return hit ? glm::dot(hit->point - place, up) : 0;
}

/// It hangs from what is high. Along the body it is nearly straight, and to the sides it falls.
void Hang(Heights& heights, const Vector2& step) {
    // The most the cloth may drop per unit of length, along x and along y. With the default size
    // of 0.5 a step is about 0.0089, so skin at 0.2 keeps its neighbour in x at 0.188 or higher.
    constexpr Vector2 Steepest{1.3f, 0.2f};
    const auto reach = [&](int at, int from, int axis) {
        heights[std::size_t(at)] =
            std::max(heights[std::size_t(at)], heights[std::size_t(from)] - Steepest[axis] * step[axis]);
    };
    // Each turn sweeps one row and one column from both ends. Points are only raised, so skin that
    // is higher than the hanging cloth keeps its height.
    for (int line = 0; line < Points; ++line) {
        for (int i = 1, back = Pieces - 1; i < Points; ++i, --back) {
            reach(line * Points + i, line * Points + i - 1, 0);
            reach(i * Points + line, (i - 1) * Points + line, 1);
            reach(line * Points + back, line * Points + back + 1, 0);
            reach(back * Points + line, (back + 1) * Points + line, 1);
        }
    }
}

void Smooth(Heights& heights) {
    // Sums must come from the old heights alone; writing in place would drag the shape towards the
    // later rows and columns.
    const Heights before = heights;
    const auto at = [&](int row, int column) {
        return before[std::size_t(std::clamp(row, 0, Pieces) * Points + std::clamp(column, 0, Pieces))];
    };
    for (int row = 0; row < Points; ++row) {
        for (int column = 0; column < Points; ++column) {
            const float around =
                at(row - 1, column) + at(row + 1, column) + at(row, column - 1) + at(row, column + 1);
            // The weights 2 and four times 1 add up to 6, so a flat stretch stays at its height.
            // At an edge the clamped index counts the edge point again.
            heights[std::size_t(row * Points + column)] = (2 * at(row, column) + around) / 6;
        }
    }
}

/// Where it isn't stretched; they lead away from the body.
float Fold(const Vector2& share) {
    // 0 in the middle and 1 at both sides, so the larger wave fades out over the body.
    const float beside = std::abs(share.x - 0.5f) * 2;
    return 0.005f * beside * std::sin(34 * share.y + 5 * beside) +
           0.002f * std::sin(21 * share.x + 9 * share.y);
}

} // namespace

void DrapedCloth::Fall() {
    constexpr float Thickness = 0.012f;
    Heights heights;
    const auto placeOf = [&](int row, int column) {
        const Vector2 share = Vector2(column, row) / float(Pieces);
        return Vector3((share.x - 0.5f) * size.x, 0, (share.y - 0.5f) * size.y);
    };
    const Vector3 up = Transform().Rotation() * Vector3(0, 1, 0);
    for (int row = 0; row < Points; ++row) {
        for (int column = 0; column < Points; ++column)
            heights.push_back(HeightOfBody(Transform().PointToWorld(placeOf(row, column)), up));
    }
    Hang(heights, size / float(Pieces));
    for (int i = 0; i < 6; ++i)
        Smooth(heights);

    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    for (int row = 0; row < Points; ++row) {
        for (int column = 0; column < Points; ++column) {
            Vector3 place = placeOf(row, column);
            // The count of vertices so far is also the index of this point's height. Folds take
            // away at most 0.007 of the 0.012, so at least 0.005 remains over the smoothed height.
            place.y = heights[vertices.size()] + Thickness + Fold(Vector2(column, row) / float(Pieces));
            vertices.push_back({.position = place});
            if (row == Pieces || column == Pieces)
                continue;
            // Two triangles for the square that starts here; for the very first point they are 0,
            // 57, 1 and 1, 57, 58. The last row and column start none.
            const auto first = std::uint32_t(row * Points + column);
            for (const std::uint32_t corner : {0, Points, 1, 1, Points, Points + 1})
                corners.push_back(first + corner);
        }
    }
    Handle<MeshRenderer> cloth = Object().Get<MeshRenderer>();
    // Renderer and material are made once, and later calls only replace the mesh, so a colour
    // changed after that doesn't show.
    if (!cloth) {
        cloth = Object().Add<MeshRenderer>();
        cloth->SetMaterial(PlainSurface(color, 0.9f));
    }
    cloth->SetMesh(std::make_shared<const Mesh>(std::move(vertices), std::move(corners)));
}

} // namespace Brantor::Ultrasound
