#pragma once

#include "authoring/drawing/shapes/Curve.h"

#include <functional>

namespace Drawing {

/// A closed surface. Triangles run counter-clockwise when seen from outside.
struct Mesh {
    std::vector<vec3> points, normals;
    std::vector<glm::uvec3> triangles;

    Mesh Transformed(const mat4& matrix) const;
    Mesh Mirrored() const;
    void Append(const Mesh& other);
    /// Takes away pieces that hang together with nothing, hold less than a tenth of the triangles and are no
    /// longer than that.
    void DropCrumbs(float longest = 1e9f);
    /// For each point one that stands for all that hang together with it.
    std::vector<uint32_t> Pieces() const;
    /// Takes away small steps, without shrinking.
    void Polish(int times);
    void SmoothNormals();
    /// So that light runs over small bends; the form stays.
    void SoftenLight(int times);
    /// Its points are rings of so many, one after another: spans the surface over them and closes its ends.
    void CloseRings(uint32_t around);
    /// Halves all edges whose middles lie there. Neighbours still meet without gaps.
    void Refine(const std::function<bool(vec3)>& isThere);
};

/// What is swept along a curve: an ellipse, or nearly a rectangle where `squareness` is above 2.
struct Profile {
    std::function<vec2(float t)> halfSize;
    /// Where the width points; without it the profile turns as little as it can.
    std::function<vec3(float t)> widthTowards;
    int rings = 120, around = 24;
    float squareness = 2;
    /// How much further than that the outline reaches; the angle runs from the width's direction over the
    /// left hand, seen along the curve.
    std::function<float(float t, float angle)> relief{};
    float endLength = 1; // of the rounded ends, in parts of the lesser half size
};

Mesh Sweep(const Curve& path, const Profile& profile);

/// As thick as the curve's points say.
Mesh Tube(const Curve& path, int rings = 120, int around = 16);

} // namespace Drawing
