/*
 * Reads binary glTF from memory into a `Mesh` or a tree of `Model`. `Parse` decodes the file,
 * `FirstNode` picks where to start, `MeshOf` builds the vertices and levels of one node, and
 * `ReadNode` does so for a node and those below it. Vertex and index data are reached through
 * `Find`, which checks the bounds once, so that `Elements::Get` can do without. The x axis is
 * mirrored on the way in: positions, normals, rotations and the order of corners must change
 * together.
 */
#include "engine/Model.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <cstring>

namespace Engine {

namespace {

/// A part's file stands alone: nothing else is read for it, whatever it names.
tinygltf::FsCallbacks NoFiles() {
    return {.FileExists = [](const std::string&, void*) { return false; },
            .ExpandFilePath = [](const std::string& path, void*) { return path; },
            .ReadWholeFile = [](std::vector<unsigned char>*, std::string*, const std::string&,
                                void*) { return false; },
            .WriteWholeFile = [](std::string*, const std::string&, const std::vector<unsigned char>&,
                                 void*) { return false; },
            .user_data = nullptr};
}

// Says that the picture was loaded, so that tinygltf goes on with the rest of the file.
bool IgnorePicture(tinygltf::Image*, const int, std::string*, std::string*, int, int, const unsigned char*,
                   int, void*) {
    return true;
}

// Indices come from the file and may be -1 for absent or point past the end; both give null.
template <class T> const T* At(const std::vector<T>& all, int index) {
    return index >= 0 && std::size_t(index) < all.size() ? &all[std::size_t(index)] : nullptr;
}

/// The elements of an accessor, all of them inside the file.
struct Elements {
    const unsigned char* first = nullptr; // null: there are none of the wanted kind
    std::size_t count = 0, stride = 0;
    int componentType = 0;

    // Copies bytes because the file may hold the value at an address unfit for `T`. The index must
    // be below `count`, and `T` must match what was asked of `Find`.
    template <class T> T Get(std::size_t index) const {
        T value;
        std::memcpy(&value, first + index * stride, sizeof value);
        return value;
    }
};

// Goes from accessor to view to buffer. A missing link, another type, sparse storage or a range
// outside the buffer gives empty `Elements`.
Elements Find(const tinygltf::Model& model, int index, int type, std::initializer_list<int> componentTypes) {
    const tinygltf::Accessor* accessor = At(model.accessors, index);
    const tinygltf::BufferView* view = accessor ? At(model.bufferViews, accessor->bufferView) : nullptr;
    const tinygltf::Buffer* buffer = view ? At(model.buffers, view->buffer) : nullptr;
    if (!buffer || accessor->type != type || accessor->sparse.isSparse ||
        std::ranges::find(componentTypes, accessor->componentType) == componentTypes.end())
        return {};
    const std::size_t size =
        std::size_t(tinygltf::GetComponentSizeInBytes(unsigned(accessor->componentType)) *
                    tinygltf::GetNumComponentsInType(unsigned(type)));
    // A stride of 0 means that the elements lie close together: three floats then step by 12
    // bytes.
    const std::size_t stride = view->byteStride ? view->byteStride : size;
    const std::size_t held = buffer->data.size();
    // Each offset is compared before it is subtracted, so no difference drops below zero and wraps
    // around, as a sum of large numbers from the file could.
    if (view->byteOffset > held || view->byteLength > held - view->byteOffset ||
        accessor->byteOffset > view->byteLength || accessor->count == 0 || stride < size)
        return {};
    const std::size_t room = view->byteLength - accessor->byteOffset;
    // The last element needs its own size but not a whole stride. With size 12, stride 16 and room
    // 44, (44 - 12) / 16 is 2, so up to three elements fit.
    if (room < size || accessor->count - 1 > (room - size) / stride)
        return {};
    return {&buffer->data[view->byteOffset + accessor->byteOffset], accessor->count, stride,
            accessor->componentType};
}

/// Empty when they aren't triangles of these vertices.
std::vector<std::uint32_t> ReadCorners(const tinygltf::Model& model, int accessor, std::size_t vertices) {
    const Elements elements =
        Find(model, accessor, TINYGLTF_TYPE_SCALAR,
             {TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT,
              TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT});
    if (!elements.first || elements.count % 3 != 0)
        return {};
    std::vector<std::uint32_t> corners(elements.count);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // Mirroring turns triangles inside out, so the second and third corners swap: those read
        // as 0 1 2 3 4 5 go to places 0 2 1 3 5 4.
        const std::size_t turned = i % 3 == 0 ? i : i % 3 == 1 ? i + 1 : i - 1; // as the world is mirrored
        corners[turned] = elements.componentType == TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE
                              ? elements.Get<std::uint8_t>(i)
                          : elements.componentType == TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT
                              ? elements.Get<std::uint16_t>(i)
                              : elements.Get<std::uint32_t>(i);
        // One corner past the vertices spoils the whole list, so that whoever uses the corners can
        // index without checking.
        if (corners[turned] >= vertices)
            return {};
    }
    return corners;
}

/// With all its levels.
Result<MeshRef> MeshOf(const tinygltf::Model& model, const tinygltf::Node& node) {
    const tinygltf::Mesh* mesh = At(model.meshes, node.mesh);
    if (!mesh || mesh->primitives.size() != 1 || mesh->primitives.front().mode != TINYGLTF_MODE_TRIANGLES)
        return Error("The node \"" + node.name + "\" has no mesh made of one list of triangles");

    const tinygltf::Primitive& primitive = mesh->primitives.front();
    const auto attribute = [&](const char* name, int type, int componentType) {
        const auto found = primitive.attributes.find(name);
        return found == primitive.attributes.end() ? Elements()
                                                   : Find(model, found->second, type, {componentType});
    };
    // Without usable positions there are no vertices, so each corner is out of range and the mesh
    // is refused below as damaged.
    const Elements positions = attribute("POSITION", TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
    const Elements normals = attribute("NORMAL", TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
    const Elements occlusion =
        attribute("_OCCLUSION", TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
    std::vector<MeshVertex> vertices(positions.count);
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        constexpr Vector3 Mirrored{-1, 1, 1};
        vertices[i].position = positions.Get<Vector3>(i) * Mirrored;
        if (!IsFinite(vertices[i].position))
            return Error("The model has a vertex that is nowhere");
        // Normals and occlusion may be missing or shorter than the positions; such vertices keep
        // the defaults of `MeshVertex`.
        if (i < normals.count && IsFinite(normals.Get<Vector3>(i)))
            vertices[i].SetNormal(normals.Get<Vector3>(i) * Mirrored);
        if (i < occlusion.count)
            vertices[i].occlusion = occlusion.Get<std::uint8_t>(i);
    }

    // The full mesh comes first, with an error of 0. A primitive without indices yields an empty
    // list here and is refused further down.
    std::vector<Mesh::Level> levels{{ReadCorners(model, primitive.indices, vertices.size()), 0}};
    // Coarser levels stand in the mesh's extras as entries like {"indices": 5, "error": 0.01},
    // where 5 is the number of an accessor. They share the vertices of the full mesh, so their
    // corners are checked against the same count.
    if (mesh->extras.Has("levels")) {
        const tinygltf::Value& coarser = mesh->extras.Get("levels");
        for (std::size_t i = 0; i < coarser.ArrayLen(); ++i) {
            const tinygltf::Value& level = coarser.Get(int(i));
            if (!level.Has("indices") || !level.Has("error"))
                return Error("A level of the model lacks its indices or its error");
            levels.push_back({ReadCorners(model, level.Get("indices").GetNumberAsInt(), vertices.size()),
                              float(level.Get("error").GetNumberAsDouble())});
        }
    }
    for (const Mesh::Level& level : levels) {
        if (level.corners.empty())
            return Error("The model's triangles are damaged");
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(levels));
}

constexpr int MostNodes = 2000; // of a model; one whose nodes hold each other would never end

Vector3 PositionOf(const tinygltf::Node& node) {
    if (node.translation.size() != 3)
        return Vector3(0);
    return {-float(node.translation[0]), float(node.translation[1]), float(node.translation[2])};
}

// glTF puts w last, while `Quaternion` takes it first. Mirroring x keeps turns about x and
// reverses those about y and z: a quarter turn about y, (0, 0.707, 0, 0.707), becomes w 0.707 and
// y -0.707.
Quaternion RotationOf(const tinygltf::Node& node) {
    if (node.rotation.size() != 4)
        return Quaternion(1, 0, 0, 0);
    const auto part = [&](std::size_t index) { return float(node.rotation[index]); };
    return {part(3), part(0), -part(1), -part(2)}; // x is mirrored
}

// Uses the corners of the first level, which is the full mesh, and leaves the coarser ones out.
std::shared_ptr<const TriangleTree> TreeOf(const Mesh& mesh) {
    std::vector<Vector3> positions;
    positions.reserve(mesh.Vertices().size());
    for (const MeshVertex& vertex : mesh.Vertices())
        positions.push_back(vertex.position);
    return std::make_shared<const TriangleTree>(positions, mesh.Levels().front().corners);
}

/// With all below it. `left` says how many nodes may follow.
Result<Model> ReadNode(const tinygltf::Model& model, const tinygltf::Node& node, int& left) {
    Model read{.name = node.name, .position = PositionOf(node), .rotation = RotationOf(node)};
    if (!IsFinite(read.position))
        return Error("The node \"" + node.name + "\" is nowhere");
    // A node without a mesh is no error: it still places its children.
    if (node.mesh >= 0) {
        Result<MeshRef> mesh = MeshOf(model, node);
        if (!mesh)
            return Error(mesh.Why());
        read.mesh = *mesh;
        read.triangles = TreeOf(**mesh);
        // `MeshOf` has succeeded, so this index is valid and there is exactly one primitive.
        const tinygltf::Primitive& triangles = model.meshes[std::size_t(node.mesh)].primitives.front();
        if (const tinygltf::Material* material = At(model.materials, triangles.material))
            read.surface = material->name;
    }
    for (const int index : node.children) {
        const tinygltf::Node* below = At(model.nodes, index);
        // `left` is shared by the whole walk, so it limits the depth as well as the number. A node
        // that lists itself is followed 2000 times and then refused; a node with two parents is
        // read, and counted, twice.
        if (!below || --left < 0)
            return Error("A node has lost its child, or holds itself");
        Result<Model> child = ReadNode(model, *below, left);
        if (!child)
            return Error(child.Why());
        read.children.push_back(std::move(*child));
    }
    return read;
}

Result<tinygltf::Model> Parse(std::string_view file) {
    tinygltf::TinyGLTF reader;
    reader.SetFsCallbacks(NoFiles());
    reader.SetImageLoader(IgnorePicture, nullptr);
    tinygltf::Model model;
    std::string why, warning;
    if (!reader.LoadBinaryFromMemory(&model, &why, &warning,
                                     reinterpret_cast<const unsigned char*>(file.data()),
                                     unsigned(file.size())))
        return Error("The model can't be read: " + why);
    return model;
}

// tinygltf gives -1 when the file names no default scene, which becomes scene 0 here. Without a
// scene, or with an empty one, node 0 is taken. Further roots of the scene are passed over.
const tinygltf::Node* FirstNode(const tinygltf::Model& model) {
    const tinygltf::Scene* scene = At(model.scenes, std::max(model.defaultScene, 0));
    return At(model.nodes, scene && !scene->nodes.empty() ? scene->nodes.front() : 0);
}

} // namespace

// Reads the mesh of the first node alone: its children are ignored, and its position and rotation
// aren't applied to the vertices.
Result<MeshRef> ReadMesh(std::string_view file) {
    const Result<tinygltf::Model> model = Parse(file);
    if (!model)
        return Error(model.Why());
    const tinygltf::Node* root = FirstNode(*model);
    return root ? MeshOf(*model, *root) : Error("The model has no node");
}

Result<ModelRef> ReadModel(std::string_view file) {
    const Result<tinygltf::Model> parsed = Parse(file);
    if (!parsed)
        return Error(parsed.Why());
    const tinygltf::Node* root = FirstNode(*parsed);
    if (!root)
        return Error("The model has no node");
    // The root itself isn't counted, so a model may have 2001 nodes in all.
    int left = MostNodes;
    Result<Model> model = ReadNode(*parsed, *root, left);
    if (!model)
        return Error(model.Why());
    return std::make_shared<const Model>(std::move(*model));
}

} // namespace Engine
