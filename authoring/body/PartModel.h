#pragma once

#include "engine/Result.h"
#include "engine/drawing/Mesh.h"

#include <string>
#include <string_view>
#include <vector>

namespace Content {

/// A part or subpart as its file will show it. In our left-handed world; its mesh lies around its own middle.
struct PartModel {
    std::string name;            // "N01710190_Right femur"
    std::string surface;         // "bone"
    Engine::Vector3 position{0}; // of a part: in the body; of a subpart: in its part
    Engine::MeshRef mesh;        // with all its levels; null where only what is below can be seen
    std::vector<PartModel> subparts{};
};

/// As binary glTF, which `Engine::ReadMesh` reads: a node for the part, below it one for each subpart.
std::string ToModelFile(const PartModel& part);

/// With smooth normals: places that several vertices shared become one. Where none were shared, the mesh
/// keeps its own normals, which may tell of finer forms than its triangles do. Null for no triangle at all.
Engine::MeshRef Smoothed(const Engine::Mesh& mesh);

/// Where the colour changes, simplifying takes the surface as if it rose so far, so that borders keep their
/// vertices. `error` is how far the simpler surface may lie beside the shape.
float RiseOfPaint(const Engine::Vector4& paint, float error);

/// On the edge from one vertex to the other, `share` of the way.
Engine::MeshVertex Between(const Engine::MeshVertex& a, const Engine::MeshVertex& b, float share);

/// Without vertices that change nothing. Its borders stay as they are.
Engine::MeshRef Thinned(const Engine::Mesh& mesh);

/// Where it lies, in its finest level alone. Both faces of a thin sheet have their own light up to its edge,
/// as in `Finished`.
Engine::MeshRef WithEdges(const Engine::Mesh& mesh);

enum class Looks { FromAnywhere, FromNear };

/// Around its own middle, with coarser levels for a look from further away, unless it is only seen from near.
Engine::MeshRef Finished(const Engine::Mesh& mesh, Looks looks = Looks::FromAnywhere);

} // namespace Content
