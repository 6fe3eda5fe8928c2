/*
 * Copies meshes into the driver's buffers, within a limit of bytes for each frame. Begin sets that
 * limit; Upload goes through the meshes in order, gathers them into packs and has UploadTogether
 * fill one set of buffers for each pack. A mesh then holds a pointer that keeps its pack alive and
 * by which Find tells whether it is there. When the last mesh lets go, the pack just leaves its
 * names in a locked list, and FreeReleased deletes them where the driver may be called.
 */
#include "engine/drawing/device/DeviceMeshes.h"

#include "engine/Require.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstddef>
#include <limits>

namespace Engine {

namespace {

/// So many bytes take a few milliseconds.
constexpr std::size_t MostUploadedAtOnce = 8 << 20, MostUploadedForHeadset = 2 << 20;
/// More need longer numbers. The highest one has a meaning of its own for some drivers.
constexpr std::size_t MostInShortNumbers = std::numeric_limits<std::uint16_t>::max();

std::size_t CornersOf(const Mesh& mesh) {
    std::size_t count = 0;
    for (const Mesh::Level& level : mesh.Levels())
        count += level.corners.size();
    return count;
}

} // namespace

/// Several meshes with buffers in common: drivers take longer to change these than to draw a mesh from them.
/// It goes with the last of its meshes.
struct DeviceMeshes::Pack {
    explicit Pack(std::shared_ptr<ReleasedMeshes> released) : released(std::move(released)) {}
    // A copy would release the same names twice.
    Pack(const Pack&) = delete;
    ~Pack();

    // Shared, as meshes may outlive the DeviceMeshes that uploaded them.
    std::shared_ptr<ReleasedMeshes> released;
    unsigned layout = 0, vertices = 0, corners = 0, shares = 0;
    std::vector<Mesh::OnDevice> meshes; // side by side, as all are read for each picture
    std::vector<Mesh::OnDevice::Level> levels;
};

DeviceMeshes::Pack::~Pack() {
    // The last mesh may go on any thread, so the driver isn't called here.
    const std::scoped_lock lock(released->access);
    released->layouts.push_back(layout);
    released->buffers.insert(released->buffers.end(), {vertices, corners, shares}); // 0 is no buffer
}

DeviceMeshes::DeviceMeshes(bool keepsCopies)
    : _released(std::make_shared<ReleasedMeshes>()), _keepsCopies(keepsCopies) {}
// Calls the driver, so its context has to be there still.
DeviceMeshes::~DeviceMeshes() { FreeReleased(); }

void DeviceMeshes::Begin(Effort effort, For device) {
    _uploadedBytes = 0;
    _mostUploadedBytes = effort == Effort::Whole  ? std::numeric_limits<std::size_t>::max()
                         : device == For::Headset ? MostUploadedForHeadset
                                                  : MostUploadedAtOnce;
}

void DeviceMeshes::Upload(std::span<const Mesh* const> meshes) {
    std::vector<const Mesh*> pack;
    std::size_t vertices = 0;
    const auto finish = [&] {
        if (!pack.empty())
            UploadTogether(pack);
        pack.clear();
        vertices = 0;
    };
    for (const Mesh* mesh : meshes) {
        // Looked at before a mesh, not after: with 7 of 8 MiB used, one of 5 MiB still goes in and
        // the next one waits. So even a mesh above the limit gets its turn.
        if (_uploadedBytes > _mostUploadedBytes)
            break;
        // A mesh that is listed twice is found in the pack or, if that is finished, on the device.
        if (Find(*mesh) || std::ranges::find(pack, mesh) != pack.end())
            continue;
        // Its vertices are gone from memory unless the other device keeps copies.
        Require(!mesh->_device || !mesh->_vertices.empty(),
                "A mesh stays with the device that drew it first");
        // UploadTogether takes just the first mesh's skin, so one with a skin gets a pack of its
        // own.
        const bool standsAlone = !mesh->_skin.vertices.empty();
        // 30000 vertices on top of 40000 would be too many for short numbers, so the 40000 go up
        // first. A single mesh above the limit makes a pack by itself, with long numbers.
        if (standsAlone || vertices + mesh->_vertices.size() > MostInShortNumbers)
            finish();
        pack.push_back(mesh);
        vertices += mesh->_vertices.size();
        // Counted from above: corners may turn out to take two bytes instead of four.
        _uploadedBytes +=
            mesh->_vertices.size() * sizeof(MeshVertex) + CornersOf(*mesh) * sizeof(std::uint32_t);
        if (standsAlone)
            finish();
    }
    // Also after the limit was reached, for what is in the pack by then.
    finish();
}

/// Several have no skins, and not too many vertices for short numbers.
void DeviceMeshes::UploadTogether(std::span<const Mesh* const> meshes) {
    const auto pack = std::make_shared<Pack>(_released);
    std::size_t vertexCount = 0, cornerCount = 0, levelCount = 0;
    for (const Mesh* mesh : meshes) {
        levelCount += mesh->_levels.size();
        vertexCount += mesh->_vertices.size();
        cornerCount += CornersOf(*mesh);
    }
    pack->meshes.reserve(meshes.size()); // so that they stay where they are
    pack->levels.reserve(levelCount);
    glGenVertexArrays(1, &pack->layout);
    glGenBuffers(1, &pack->vertices);
    glGenBuffers(1, &pack->corners);
    // The layout records the attributes and the corner buffer that are set from here on, so it has
    // to stay bound until the end.
    glBindVertexArray(pack->layout);
    glBindBuffer(GL_ARRAY_BUFFER, pack->vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertexCount * sizeof(MeshVertex)), nullptr, GL_STATIC_DRAW);
    const auto attribute = [](GLuint place, GLint count, GLenum type, std::size_t offset) {
        glEnableVertexAttribArray(place);
        // Whole numbers are scaled, shorts to between -1 and 1 and bytes to between 0 and 1.
        glVertexAttribPointer(place, count, type, type != GL_FLOAT, sizeof(MeshVertex),
                              reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, offsetof(MeshVertex, position));
    attribute(1, 3, GL_SHORT, offsetof(MeshVertex, normal));
    attribute(2, 1, GL_UNSIGNED_BYTE, offsetof(MeshVertex, occlusion));
    attribute(5, 4, GL_UNSIGNED_BYTE, offsetof(MeshVertex, paint));
    attribute(6, 1, GL_UNSIGNED_BYTE, offsetof(MeshVertex, fibre));

    // The empty vector that is passed in chooses the type of the numbers.
    const auto upload = [&]<class T>(std::vector<T> corners, GLenum type) {
        corners.reserve(cornerCount);
        std::size_t firstVertex = 0;
        for (const Mesh* mesh : meshes) {
            const std::size_t firstLevel = pack->levels.size();
            for (const Mesh::Level& level : mesh->_levels) {
                pack->levels.push_back({corners.size() * sizeof(T), level.corners.size()});
                // Draws in OpenGL ES 3.0 can't add a first vertex, so it goes into the numbers:
                // after a mesh of 100 vertices, corner 5 becomes 105.
                for (const std::uint32_t corner : level.corners)
                    corners.push_back(T(firstVertex + corner));
            }
            const auto levels = std::span(pack->levels).subspan(firstLevel);
            pack->meshes.push_back({_released.get(), pack->layout, type, levels, mesh->Along()});
            // Points to the mesh's own entry but shares ownership of the whole pack.
            mesh->_device = std::shared_ptr<const Mesh::OnDevice>(pack, &pack->meshes.back());
            glBufferSubData(GL_ARRAY_BUFFER, GLintptr(firstVertex * sizeof(MeshVertex)),
                            GLsizeiptr(mesh->_vertices.size() * sizeof(MeshVertex)), mesh->_vertices.data());
            firstVertex += mesh->_vertices.size();
        }
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, pack->corners);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(corners.size() * sizeof(T)), corners.data(),
                     GL_STATIC_DRAW);
    };
    // With 65535 vertices the highest number is 65534, so 65535 itself doesn't occur.
    if (vertexCount <= MostInShortNumbers)
        upload(std::vector<std::uint16_t>(), GL_UNSIGNED_SHORT);
    else
        upload(std::vector<std::uint32_t>(), GL_UNSIGNED_INT);

    if (const MeshSkin& skin = meshes.front()->_skin; !skin.vertices.empty()) {
        glGenBuffers(1, &pack->shares);
        glBindBuffer(GL_ARRAY_BUFFER, pack->shares);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(skin.vertices.size() * sizeof(BoneShares)),
                     skin.vertices.data(), GL_STATIC_DRAW);
        for (GLuint place : {3u, 4u})
            glEnableVertexAttribArray(place);
        // Bones keep their numbers, 7 is read as 7.0, while shares are scaled so that 255 becomes
        // 1.
        glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_FALSE, sizeof(BoneShares), nullptr);
        glVertexAttribPointer(4, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(BoneShares),
                              reinterpret_cast<const void*>(offsetof(BoneShares, shares)));
    }
    // With its copies kept, a mesh can still be uploaded by another device.
    if (_keepsCopies)
        return;
    // The levels themselves stay in the mesh, without their corners.
    for (const Mesh* mesh : meshes) {
        mesh->_vertices = std::vector<MeshVertex>(); // "{}" would keep the memory
        mesh->_skin.vertices = std::vector<BoneShares>();
        for (Mesh::Level& level : mesh->_levels)
            level.corners = std::vector<std::uint32_t>();
    }
}

void DeviceMeshes::FreeReleased() {
    const std::scoped_lock lock(_released->access);
    glDeleteVertexArrays(GLsizei(_released->layouts.size()), _released->layouts.data());
    glDeleteBuffers(GLsizei(_released->buffers.size()), _released->buffers.data());
    // The driver may give these names out again, and deleting them a second time would hit
    // something new.
    _released->layouts.clear();
    _released->buffers.clear();
}

} // namespace Engine
