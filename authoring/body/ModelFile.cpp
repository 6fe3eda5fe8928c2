/*
 * Turns a tree of parts into the bytes of one binary glTF file. Nodes are gathered depth first,
 * and each mesh on the way puts its vertices and corner lists into one shared buffer. Nodes,
 * meshes, materials and accessors name each other by their index in the lists of the model, so
 * entries are appended and must not be removed or reordered. Space is mirrored along x on the way
 * out, and the corners of each triangle change order to match. The scene is written last, once the
 * index of the root is known.
 */
#include "authoring/body/PartModel.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <sstream>

using namespace Engine;

namespace Content {

namespace {

/// The file's world is right-handed.
Vector3 Mirrored(const Vector3& v) { return {-v.x, v.y, v.z}; }

class ModelFile {
public:
    // The one buffer has to exist before the first mesh, because Add takes the front of the list
    // without asking.
    ModelFile() {
        _model.asset.version = "2.0";
        _model.buffers.emplace_back();
    }

    // Gives the index of the new node. Children are appended before their parent, so the root
    // comes last. The node is held in a local until then, since the recursion makes the list of
    // nodes grow and could leave a reference into it dangling.
    int AddNode(const PartModel& part) {
        tinygltf::Node node;
        node.name = part.name;
        // A part without a mesh still becomes a node, which just groups its children.
        if (part.mesh)
            node.mesh = AddMesh(*part.mesh, AddMaterial(part.surface));
        for (const PartModel& subpart : part.subparts) {
            node.children.push_back(AddNode(subpart));
            const Vector3 at = Mirrored(subpart.position);
            // The parent writes the place of each child, relative to itself. The position of the
            // root is therefore not written: the file has its root at the origin.
            _model.nodes[std::size_t(node.children.back())].translation = {at.x, at.y, at.z};
        }
        _model.nodes.push_back(std::move(node));
        return int(_model.nodes.size()) - 1;
    }

    // Takes the index that AddNode gave for the root. The last two arguments ask for no
    // indentation and for the binary form, which holds the buffer in the same stream.
    std::string Write(int root) {
        tinygltf::Scene scene;
        scene.nodes = {root};
        _model.scenes = {scene};
        _model.defaultScene = 0;
        std::ostringstream file;
        tinygltf::TinyGLTF().WriteGltfSceneToStream(&_model, file, false, true);
        return std::move(file).str();
    }

private:
    // Meshes of the same surface share one material, found by its name. Nothing but that name is
    // written, so a reader has to know the surfaces itself.
    int AddMaterial(const std::string& surface) {
        for (std::size_t i = 0; i < _model.materials.size(); ++i) {
            if (_model.materials[i].name == surface)
                return int(i);
        }
        _model.materials.emplace_back().name = surface;
        return int(_model.materials.size()) - 1;
    }

    // Writes one primitive whose attributes have an entry for each vertex, in the order of the
    // mesh, so that all levels can share them.
    int AddMesh(const Mesh& mesh, int material) {
        std::vector<Vector3> positions, normals;
        std::vector<std::uint8_t> occlusion, fibre;
        std::vector<std::array<std::uint8_t, 4>> paint;
        Box bounds;
        for (const MeshVertex& vertex : mesh.Vertices()) {
            positions.push_back(Mirrored(vertex.position));
            bounds.Add(positions.back());
            const Vector3 normal = Mirrored(vertex.Normal());
            const float length = glm::length(normal);
            // Dividing by a length of zero would write NaN, so a vertex without a normal gets one
            // that points up.
            normals.push_back(length > 0 ? normal / length : Vector3(0, 1, 0));
            occlusion.push_back(vertex.occlusion);
            paint.push_back(vertex.paint);
            fibre.push_back(vertex.fibre);
        }
        tinygltf::Primitive triangles;
        triangles.mode = TINYGLTF_MODE_TRIANGLES;
        triangles.material = material;
        const int placed = Add(positions, TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
        // glTF demands the bounds of positions. They are taken after mirroring, as they must fit
        // the numbers in the file.
        _model.accessors[std::size_t(placed)].minValues = {bounds.low.x, bounds.low.y, bounds.low.z};
        _model.accessors[std::size_t(placed)].maxValues = {bounds.high.x, bounds.high.y, bounds.high.z};
        triangles.attributes["POSITION"] = placed;
        triangles.attributes["NORMAL"] = Add(normals, TINYGLTF_TYPE_VEC3, TINYGLTF_COMPONENT_TYPE_FLOAT);
        // glTF wants attributes of an application's own to begin with an underscore.
        triangles.attributes["_OCCLUSION"] =
            Add(occlusion, TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
        // Paint and fibre are left out where no vertex has them, which saves four bytes and one
        // byte for each vertex.
        if (std::ranges::any_of(paint, [](const auto& color) { return color[3] > 0; }))
            triangles.attributes["_PAINT"] =
                Add(paint, TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
        if (std::ranges::any_of(fibre, [](std::uint8_t place) { return place > 0; }))
            triangles.attributes["_FIBRE"] =
                Add(fibre, TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);

        tinygltf::Value::Array coarser;
        // The first level becomes the ordinary indices of the primitive, which any reader shows;
        // the index is still negative at that time. The others go to the extras with their error.
        // If three levels got the accessors 3, 4 and 5, the primitive has 3 and "levels" lists 4
        // and 5.
        for (const Mesh::Level& level : mesh.Levels()) {
            const int corners = AddCorners(level.corners, positions.size());
            if (triangles.indices < 0)
                triangles.indices = corners;
            else
                coarser.push_back(tinygltf::Value(tinygltf::Value::Object{
                    {"indices", tinygltf::Value(corners)}, {"error", tinygltf::Value(double(level.error))}}));
        }
        tinygltf::Mesh written;
        written.primitives = {triangles};
        tinygltf::Value::Object extras;
        if (!coarser.empty())
            extras["levels"] = tinygltf::Value(coarser);
        // The primitive was copied into the mesh above, so the skin has to add its attributes to
        // that copy. Added to the local one they would be lost.
        if (!mesh.Skin().rests.empty())
            extras["bones"] = AddSkin(mesh.Skin(), written.primitives.front());
        if (!extras.empty())
            written.extras = tinygltf::Value(extras);
        _model.meshes.push_back(std::move(written));
        return int(_model.meshes.size()) - 1;
    }

    // Adds the bones and their shares to the given primitive, and returns where the bones rest as
    // a flat list, three numbers for each bone: two bones give six.
    tinygltf::Value AddSkin(const MeshSkin& skin, tinygltf::Primitive& triangles) {
        std::vector<std::array<std::uint8_t, 4>> bones, shares;
        for (const BoneShares& vertex : skin.vertices) {
            bones.push_back(vertex.bones);
            shares.push_back(vertex.shares);
        }
        triangles.attributes["JOINTS_0"] =
            Add(bones, TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
        triangles.attributes["WEIGHTS_0"] =
            Add(shares, TINYGLTF_TYPE_VEC4, TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE);
        // Normalized bytes are read as fractions, so that 255 stands for a weight of 1.
        _model.accessors[std::size_t(triangles.attributes["WEIGHTS_0"])].normalized = true;
        tinygltf::Value::Array rests;
        for (const Vector3& rest : skin.rests) {
            // The same mirroring as for positions; without it the bones would rest on the wrong
            // side of the mesh.
            for (const float number : {-rest.x, rest.y, rest.z})
                rests.push_back(tinygltf::Value(double(number)));
        }
        return tinygltf::Value(rests);
    }

    // Mirroring turns triangles inside out, so two corners of each are swapped: 0, 1, 2 becomes 0,
    // 2, 1. The list is taken by value because the mesh keeps its own order.
    int AddCorners(std::vector<std::uint32_t> corners, std::size_t vertices) {
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
            std::swap(corners[i + 1], corners[i + 2]);
        // Up to 65535 vertices the highest index is 65534, which fits 16 bits and leaves out
        // 65535, a value that glTF forbids as an index. One vertex more needs 32 bits.
        if (vertices > 0xFFFF)
            return Add(corners, TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT);
        return Add(std::vector<std::uint16_t>(corners.begin(), corners.end()), TINYGLTF_TYPE_SCALAR,
                   TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT);
    }

    // Appends the elements to the buffer with one view and one accessor of their own, and returns
    // the index of the accessor. T must be packed just as type and componentType say, since its
    // bytes are copied as they are.
    template <class T> int Add(const std::vector<T>& elements, int type, int componentType) {
        std::vector<unsigned char>& bytes = _model.buffers.front().data;
        // Each view starts at a multiple of four, as floats and 32-bit indices need: after 10
        // bytes the next starts at (10 + 3) / 4 * 4 = 12.
        bytes.resize((bytes.size() + 3) / 4 * 4);
        tinygltf::BufferView view;
        view.buffer = 0;
        view.byteOffset = bytes.size();
        view.byteLength = elements.size() * sizeof(T);
        const auto* first = reinterpret_cast<const unsigned char*>(elements.data());
        bytes.insert(bytes.end(), first, first + view.byteLength);

        tinygltf::Accessor accessor;
        accessor.bufferView = int(_model.bufferViews.size());
        accessor.count = elements.size();
        accessor.type = type;
        accessor.componentType = componentType;
        _model.bufferViews.push_back(std::move(view));
        _model.accessors.push_back(std::move(accessor));
        return int(_model.accessors.size()) - 1;
    }

    tinygltf::Model _model;
};

} // namespace

std::string ToModelFile(const PartModel& part) {
    ModelFile file;
    return file.Write(file.AddNode(part));
}

} // namespace Content
