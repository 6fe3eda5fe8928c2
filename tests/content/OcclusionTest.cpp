/*
 * Checks how much light reaches a plate when another lies close above it. The two face each other
 * 1 cm apart; Light changes the shapes it is given, after which LightOf reads the darkest vertex.
 */
#include "authoring/body/BodyShapes.h"
#include "authoring/body/Progress.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Engine;
using namespace Content;

namespace {

/// 10 cm wide, at this height, facing up or down.
MeshRef Plate(float height, bool facesUp) {
    std::vector<MeshVertex> vertices;
    for (const Vector2& place :
         {Vector2(-0.05f), Vector2(-0.05f, 0.05f), Vector2(0.05f), Vector2(0.05f, -0.05f)})
        vertices.push_back({.position = {place.x, height, place.y}});
    // Corners run counterclockwise as seen from the side the plate faces, which is what turns it
    // up or down.
    const std::vector<std::uint32_t> up = {0, 1, 2, 0, 2, 3}, down = {0, 2, 1, 0, 3, 2};
    return std::make_shared<const Mesh>(std::move(vertices), facesUp ? up : down);
}

/// From 0 to 1, where it is darkest.
float LightOf(const BodyShapes& shapes, const std::string& id) {
    const std::vector<MeshVertex>& vertices = shapes.at(id)->Vertices();
    return float(std::ranges::min_element(vertices, {}, &MeshVertex::occlusion)->occlusion) / 255;
}

} // namespace

TEST(Occlusion, WhatLiesUnderAnotherSystemKeepsItsColour) {
    constexpr const char *Brain = "07130010", *Skull = "01130010", *Meninges = "07130020";
    const std::function<void(float)> ignored = [](float) {};
    // Takes the shapes by value, so each call lights a map of its own.
    const auto lit = [&](BodyShapes shapes) {
        Progress progress(0, 1, 1, ignored);
        Light(shapes, progress);
        return LightOf(shapes, Brain);
    };
    const MeshRef brain = Plate(0, true), cover = Plate(0.01f, false);
    EXPECT_EQ(lit({{Brain, brain}}), 1);
    // The ids begin with 07 and 01, and this cover must not darken the plate at all; the next one
    // begins with 07 too.
    EXPECT_EQ(lit({{Brain, brain}, {Skull, cover}}), 1);
    const float withNeighbour = lit({{Brain, brain}, {Meninges, cover}});
    EXPECT_LT(withNeighbour, 0.9f);
    EXPECT_GT(withNeighbour, 0.35f);
}
