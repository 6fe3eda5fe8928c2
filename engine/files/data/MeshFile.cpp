/*
 * Turns a binary glTF file held in memory into a single mesh or a tree of models. Both entry
 * points open a ModelReader, which checks the chunks and the nesting before the library parses
 * them, and then begin at the scene's first node. Vertex data and corners go through one bounds
 * check, which also draws on an allowance shared by the whole read. The x axis is mirrored on the
 * way, in positions, rotations, normals, bone rests and the order of corners alike. Broken input
 * ends in an Error with its reason, while optional vertex data that doesn't fit is left out.
 */
#include "engine/drawing/Model.h"
#include "engine/files/JsonDocument.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <exception>
#include <map>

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

// Answers true without decoding, because the library gives up the whole file when its image loader
// fails. Pictures inside a model thus cost no work and can't spoil it.
bool IgnorePicture(tinygltf::Image*, const int, std::string*, std::string*, int, int, const unsigned char*,
                   int, void*) {
    return true;
}

// Null for an index outside the list. That covers the negative index by which the library marks a
// reference that was not set, so callers can chain lookups and test the last one.
template <class T> const T* At(const std::vector<T>& all, int index) {
    return index >= 0 && std::size_t(index) < all.size() ? &all[std::size_t(index)] : nullptr;
}

// The root has depth 0, so depth 100 still passes and 101 is refused. Each level is one more
// nested call of Read, and this bounds how far the stack can grow.
constexpr int DeepestNode = 100;

// A node without a translation stands at the origin of its parent. Negating x has to match what
// MeshOf does to the vertices, or parts would drift away from their places.
Vector3 PositionOf(const tinygltf::Node& node) {
    if (node.translation.size() != 3)
        return Vector3(0);
    return {-float(node.translation[0]), float(node.translation[1]), float(node.translation[2])};
}

// The file stores x, y, z, w, whereas Quaternion takes w first.
Quaternion RotationOf(const tinygltf::Node& node) {
    if (node.rotation.size() != 4)
        return Quaternion(1, 0, 0, 0);
    const auto part = [&](std::size_t index) { return float(node.rotation[index]); };
    // Mirroring x keeps a turn about the x axis and reverses those about y and z. A quarter turn
    // about y, stored as (0, 0.707, 0, 0.707), becomes w 0.707 and y -0.707.
    return {part(3), part(0), -part(1), -part(2)}; // x is mirrored
}

/// The elements of an accessor, all of them inside the file.
struct Elements {
    const unsigned char* first = nullptr; // null: there are none of the wanted kind
    // The stride counts bytes from the start of one element to the start of the next, so it
    // exceeds the element's size where attributes are interleaved.
    std::size_t count = 0, stride = 0;
    int componentType = 0;

    // Doesn't check the index: callers stay below count, and T has to be as large as the element
    // that Find was asked for. Copying the bytes avoids reading through a pointer that may not be
    // aligned for T.
    template <class T> T Get(std::size_t index) const {
        T value;
        std::memcpy(&value, first + index * stride, sizeof value);
        return value;
    }
};

/// The triangles of a mesh, and what its nodes need besides.
struct Part {
    MeshRef mesh;
    // Null for a mesh with bones.
    std::shared_ptr<const TriangleTree> triangles;
    // The name of the mesh's material; empty without one.
    std::string surface;
};

/// Reads from a file that may have been made to harm: no node stands at two places, and nothing in it can be
/// named so often that it fills the memory.
class ModelReader {
public:
    static Result<ModelReader> Open(std::string_view file);

    const tinygltf::Node* FirstNode() const;
    Result<MeshRef> MeshOf(const tinygltf::Node& node);
    /// With all below it.
    Result<Model> Read(const tinygltf::Node& node, int depth = 0);

private:
    // The members are set in the order of their declaration, so the model has been moved in before
    // _isRead takes the number of nodes from it. The allowance of elements starts at the size of
    // the file in bytes.
    explicit ModelReader(tinygltf::Model model, std::size_t size)
        : _model(std::move(model)), _elementsLeft(size), _isRead(_model.nodes.size()) {}

    Elements Find(int accessor, int type, std::initializer_list<int> componentTypes);
    std::vector<std::uint32_t> ReadCorners(int accessor, std::size_t vertices);
    Result<MeshSkin> SkinOf(const tinygltf::Mesh& mesh, std::size_t vertices);
    Result<Part> PartOf(const tinygltf::Node& node);

    tinygltf::Model _model;
    std::size_t _elementsLeft;  // a sound file has a byte or more for each
    std::vector<bool> _isRead;  // by node
    std::map<int, Part> _parts; // by mesh, which several nodes may name
};

// Follows accessor, view and buffer, and returns empty Elements as soon as one is missing or of
// another kind than asked for. Sparse accessors are refused too, as their values don't simply lie
// in a row.
Elements ModelReader::Find(int index, int type, std::initializer_list<int> componentTypes) {
    const tinygltf::Accessor* accessor = At(_model.accessors, index);
    const tinygltf::BufferView* view = accessor ? At(_model.bufferViews, accessor->bufferView) : nullptr;
    const tinygltf::Buffer* buffer = view ? At(_model.buffers, view->buffer) : nullptr;
    if (!buffer || accessor->type != type || accessor->sparse.isSparse ||
        std::ranges::find(componentTypes, accessor->componentType) == componentTypes.end())
        return {};
    const std::size_t size =
        std::size_t(tinygltf::GetComponentSizeInBytes(unsigned(accessor->componentType)) *
                    tinygltf::GetNumComponentsInType(unsigned(type)));
    // A stride of 0 means that the elements are packed: three floats then follow each other every
    // 12 bytes.
    const std::size_t stride = view->byteStride ? view->byteStride : size;
    const std::size_t held = buffer->data.size();
    // Each subtraction comes after the comparison that keeps it from wrapping below zero. A stride
    // smaller than the element is refused, so elements never overlap.
    if (view->byteOffset > held || view->byteLength > held - view->byteOffset ||
        accessor->byteOffset > view->byteLength || accessor->count == 0 || stride < size)
        return {};
    const std::size_t room = view->byteLength - accessor->byteOffset;
    // The last element needs its own size but no full stride. With 12 bytes at a stride of 16, 44
    // bytes hold three: (44 - 12) / 16 is 2, which count - 1 may reach but not exceed. Dividing
    // instead of multiplying keeps a huge count from overflowing.
    if (room < size || accessor->count - 1 > (room - size) / stride || accessor->count > _elementsLeft)
        return {};
    // Paid on each call, even for an accessor that was read before. A small file that names one
    // large accessor again and again therefore runs out, and Find then returns nothing.
    _elementsLeft -= accessor->count;
    return {&buffer->data[view->byteOffset + accessor->byteOffset], accessor->count, stride,
            accessor->componentType};
}

/// Empty when they aren't triangles of these vertices.
std::vector<std::uint32_t> ModelReader::ReadCorners(int accessor, std::size_t vertices) {
    const Elements elements =
        Find(accessor, TINYGLTF_TYPE_SCALAR,
             {TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE, TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT,
              TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT});
    // Whole triangles are also what keeps the swapped index below from leaving the vector.
    if (!elements.first || elements.count % 3 != 0)
        return {};
    std::vector<std::uint32_t> corners(elements.count);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // Swaps the second and third corner, so 4, 5, 6 is stored as 4, 6, 5. Mirroring turns
        // triangles inside out, and this turns them back.
        const std::size_t turned = i % 3 == 0 ? i : i % 3 == 1 ? i + 1 : i - 1; // as the world is mirrored
        corners[turned] = elements.componentType == TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE
                              ? elements.Get<std::uint8_t>(i)
                          : elements.componentType == TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT
                              ? elements.Get<std::uint16_t>(i)
                              : elements.Get<std::uint32_t>(i);
        // One corner beyond the vertices spoils the whole list. Without vertices any corner does,
        // which is how MeshOf notices a mesh that lacks its positions.
        if (corners[turned] >= vertices)
            return {};
    }
    return corners;
}

// The positions decide how many vertices there are; the other attributes fill in what they have.
// Each call reads anew and uses up allowance, so Read comes here through PartOf, which remembers
// the result.
Result<MeshRef> ModelReader::MeshOf(const tinygltf::Node& node) {
    const tinygltf::Mesh* mesh = At(_model.meshes, node.mesh);
    if (!mesh || mesh->primitives.size() != 1 || mesh->primitives.front().mode != TINYGLTF_MODE_TRIANGLES)
        return Error("The node \"" + node.name + "\" has no mesh made of one list of triangles");

    const tinygltf::Primitive& primitive = mesh->primitives.front();
    const auto attribute = [&](const char* name, int type, int componentType) {
        const auto found = primitive.attributes.find(name);
        return found == primitive.attributes.end() ? Elements() : Find(found->second, type, {componentType});
    };
    const Elements positions = attribute("POSITION", TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
    const Elements normals = attribute("NORMAL", TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
    const Elements occlusion =
        attribute("_OCCLUSION", TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
    const Elements paint = attribute("_PAINT", TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
    const Elements fibre = attribute("_FIBRE", TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
    std::vector<MeshVertex> vertices(positions.count);
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        constexpr Vector3 Mirrored{-1, 1, 1};
        vertices[i].position = positions.Get<Vector3>(i) * Mirrored;
        if (!IsFinite(vertices[i].position))
            return Error("The model has a vertex that is nowhere");
        // A missing or broken normal leaves the vertex with its default one, whereas a broken
        // position above refuses the model.
        if (i < normals.count && IsFinite(normals.Get<Vector3>(i)))
            vertices[i].SetNormal(normals.Get<Vector3>(i) * Mirrored);
        if (i < occlusion.count)
            vertices[i].occlusion = occlusion.Get<std::uint8_t>(i);
        if (i < paint.count)
            vertices[i].paint = paint.Get<std::array<std::uint8_t, 4>>(i);
        if (i < fibre.count)
            vertices[i].fibre = fibre.Get<std::uint8_t>(i);
    }

    // The finest level comes first, with an error of 0. Coarser ones follow in the order of the
    // file and index the same vertices.
    std::vector<Mesh::Level> levels{{ReadCorners(primitive.indices, vertices.size()), 0}};
    if (mesh->extras.Has("levels")) {
        const tinygltf::Value& coarser = mesh->extras.Get("levels");
        // The length is 0 when "levels" is no array, so nothing is added then.
        for (std::size_t i = 0; i < coarser.ArrayLen(); ++i) {
            const tinygltf::Value& level = coarser.Get(int(i));
            if (!level.IsObject() || !level.Get("indices").IsInt() || !level.Get("error").IsNumber())
                return Error("A level of the model lacks its indices or its error");
            levels.push_back({ReadCorners(level.Get("indices").Get<int>(), vertices.size()),
                              float(level.Get("error").GetNumberAsDouble())});
        }
    }
    // ReadCorners reports damage, a wrong type and a spent allowance alike as an empty list, so
    // one check here covers all levels.
    for (const Mesh::Level& level : levels) {
        if (level.corners.empty())
            return Error("The model's triangles are damaged");
    }
    Result<MeshSkin> skin = SkinOf(*mesh, vertices.size());
    if (!skin)
        return Error(skin.Why());
    return std::make_shared<const Mesh>(std::move(vertices), std::move(levels), std::move(*skin));
}

// A mesh without "bones" gets an empty skin, which is no error. MeshOf must have made sure of the
// one primitive first, since its attributes are read here unchecked.
Result<MeshSkin> ModelReader::SkinOf(const tinygltf::Mesh& mesh, std::size_t vertices) {
    MeshSkin skin;
    if (!mesh.extras.Has("bones"))
        return skin;
    const tinygltf::Value& rests = mesh.extras.Get("bones");
    // Three numbers make one bone, and a remainder is dropped: 7 numbers give 2 bones.
    const std::size_t count = rests.ArrayLen() / 3;
    if (count == 0 || count > MeshSkin::MostBones)
        return Error("The model has no bones, or too many");
    for (std::size_t i = 0; i < count; ++i) {
        for (int axis = 0; axis < 3; ++axis) {
            const tinygltf::Value& number = rests.Get(int(i) * 3 + axis);
            skin.rests.resize(i + 1);
            // What isn't a number becomes NAN, so that the check for finite places below refuses
            // it as well.
            skin.rests[i][axis] = number.IsNumber() ? float(number.GetNumberAsDouble()) : NAN;
        }
        skin.rests[i].x *= -1;
        if (!IsFinite(skin.rests[i]))
            return Error("A bone of the model is nowhere");
    }
    const auto attribute = [&](const char* name) {
        const auto& attributes = mesh.primitives.front().attributes;
        const auto found = attributes.find(name);
        return found == attributes.end()
                   ? Elements()
                   : Find(found->second, TINYGLTF_TYPE_VEC4, {TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE});
    };
    // Unlike normals or paint, these must match the vertices exactly in number, because the loop
    // below reads both for each vertex without asking again.
    const Elements bones = attribute("JOINTS_0"), shares = attribute("WEIGHTS_0");
    if (bones.count != vertices || shares.count != vertices)
        return Error("The model's bones don't belong to its vertices");
    skin.vertices.resize(vertices);
    for (std::size_t i = 0; i < vertices; ++i) {
        using Bytes = std::array<std::uint8_t, 4>;
        skin.vertices[i] = {bones.Get<Bytes>(i), shares.Get<Bytes>(i)};
        // Refused even where the bone's share is 0, so whoever uses the skin can index the rests
        // with any of the four.
        if (std::ranges::any_of(skin.vertices[i].bones, [&](std::uint8_t bone) { return bone >= count; }))
            return Error("The model names a bone that it lacks");
    }
    return skin;
}

// Nodes that name the same mesh share one Part. Reading it again for each would hold the same
// triangles several times and spend the allowance on them.
Result<Part> ModelReader::PartOf(const tinygltf::Node& node) {
    if (const auto known = _parts.find(node.mesh); known != _parts.end())
        return known->second;
    const Result<MeshRef> mesh = MeshOf(node);
    if (!mesh)
        return Error(mesh.Why());
    Part part{.mesh = *mesh};
    // The tree is built from resting vertices, so a mesh that bones can move goes without.
    if (part.mesh->Skin().rests.empty())
        part.triangles = TreeOf(*part.mesh);
    // Indexing needs no check here, as MeshOf has succeeded for this node and so its mesh exists
    // and has one primitive.
    const tinygltf::Primitive& triangles = _model.meshes[std::size_t(node.mesh)].primitives.front();
    if (const tinygltf::Material* material = At(_model.materials, triangles.material))
        part.surface = material->name;
    return _parts[node.mesh] = part;
}

// Builds the node first and then its children, depth first. The first failure anywhere below ends
// the whole read.
Result<Model> ModelReader::Read(const tinygltf::Node& node, int depth) {
    // Works only for a node that lies in _model.nodes itself; the address of a copy would give a
    // meaningless index.
    const auto index = std::size_t(&node - _model.nodes.data());
    if (_isRead[index])
        return Error("The node \"" + node.name + "\" stands at two places, or below itself");
    // Marked before the children are read, so a node that leads back to itself is caught on its
    // second visit.
    _isRead[index] = true;
    if (depth > DeepestNode)
        return Error("The model's nodes lie too deep in each other");

    Model read{.name = node.name, .position = PositionOf(node), .rotation = RotationOf(node)};
    if (!IsFinite(read.position))
        return Error("The node \"" + node.name + "\" is nowhere");
    // A negative index means that the node has no mesh and merely holds its children.
    if (node.mesh >= 0) {
        Result<Part> part = PartOf(node);
        if (!part)
            return Error(part.Why());
        read.mesh = part->mesh;
        read.triangles = part->triangles;
        read.surface = part->surface;
    }
    for (const int child : node.children) {
        const tinygltf::Node* below = At(_model.nodes, child);
        if (!below)
            return Error("The node \"" + node.name + "\" has lost a child");
        Result<Model> model = Read(*below, depth + 1);
        if (!model)
            return Error(model.Why());
        read.children.push_back(std::move(*model));
    }
    return read;
}

/// The file's two parts lie inside it. The library takes a second one that ends behind it.
bool HasWholeChunks(std::string_view file) {
    // Each chunk begins with its length and its type, four bytes each, and the length doesn't
    // count these 8.
    constexpr std::size_t Header = 12, ChunkHeader = 8;
    std::size_t at = Header;
    // A file may end after its first chunk. In one of 100 bytes whose first chunk holds 40, the
    // second starts at 60 and may hold up to 32. Since at never passes the size, the subtraction
    // below can't wrap.
    for (int chunk = 0; chunk < 2 && at != file.size(); ++chunk) {
        if (file.size() < at + ChunkHeader)
            return false;
        std::uint32_t length;
        std::memcpy(&length, &file[at], sizeof length);
        at += ChunkHeader;
        if (length > file.size() - at)
            return false;
        at += length;
    }
    return true;
}

Result<ModelReader> ModelReader::Open(std::string_view file) {
    constexpr std::size_t Text = 20; // where the JSON begins
    if (file.size() < Text || !HasWholeChunks(file))
        return Error("The model isn't whole");
    // The length of the JSON, which HasWholeChunks has found to lie inside the file. The nesting
    // is checked on the raw text, before the library parses it.
    std::uint32_t length;
    std::memcpy(&length, &file[Text - 8], sizeof length);
    if (NestsTooDeep(file.substr(Text, length)))
        return Error("The model's description is nested too deep");

    tinygltf::TinyGLTF reader;
    reader.SetFsCallbacks(NoFiles());
    reader.SetImageLoader(IgnorePicture, nullptr);
    tinygltf::Model model;
    std::string why, warning;
    try {
        if (!reader.LoadBinaryFromMemory(&model, &why, &warning,
                                         reinterpret_cast<const unsigned char*>(file.data()),
                                         unsigned(file.size())))
            return Error("The model can't be read: " + why);
    } catch (const std::exception& failure) { // of what it doesn't check
        return Error(std::string("The model can't be read: ") + failure.what());
    }
    return ModelReader(std::move(model), file.size());
}

// Falls back to scene 0 when no default is set, and to node 0 when there is no scene or an empty
// one. Null if the file has no nodes. The pointer leads into the reader, which has to outlive it.
const tinygltf::Node* ModelReader::FirstNode() const {
    const tinygltf::Scene* scene = At(_model.scenes, std::max(_model.defaultScene, 0));
    return At(_model.nodes, scene && !scene->nodes.empty() ? scene->nodes.front() : 0);
}

} // namespace

// Takes the mesh of the first node alone: its place, its turn and its children are not looked at.
Result<MeshRef> ReadMesh(std::string_view file) {
    Result<ModelReader> model = ModelReader::Open(file);
    if (!model)
        return Error(model.Why());
    const tinygltf::Node* root = model->FirstNode();
    return root ? model->MeshOf(*root) : Error("The model has no node");
}

Result<ModelRef> ReadModel(std::string_view file) {
    Result<ModelReader> reader = ModelReader::Open(file);
    if (!reader)
        return Error(reader.Why());
    const tinygltf::Node* root = reader->FirstNode();
    if (!root)
        return Error("The model has no node");
    Result<Model> model = reader->Read(*root);
    if (!model)
        return Error(model.Why());
    return std::make_shared<const Model>(std::move(*model));
}

} // namespace Engine
