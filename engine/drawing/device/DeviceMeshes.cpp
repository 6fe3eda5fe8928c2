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

} // namespace

Mesh::OnDevice::~OnDevice() {
    const std::scoped_lock lock(released->access);
    released->layouts.push_back(layout);
    released->buffers.insert(released->buffers.end(), {vertices, corners, shares}); // 0 is no buffer
}

DeviceMeshes::DeviceMeshes(bool keepsCopies)
    : _released(std::make_shared<ReleasedMeshes>()), _keepsCopies(keepsCopies) {}
DeviceMeshes::~DeviceMeshes() { FreeReleased(); }

void DeviceMeshes::Begin(Effort effort, For device) {
    _uploadedBytes = 0;
    _mostUploadedBytes = effort == Effort::Whole  ? std::numeric_limits<std::size_t>::max()
                         : device == For::Headset ? MostUploadedForHeadset
                                                  : MostUploadedAtOnce;
}

const Mesh::OnDevice* DeviceMeshes::Uploaded(const Mesh& mesh) {
    if (mesh._device && mesh._device->released == _released)
        return mesh._device.get();
    Require(!mesh._device || !mesh._vertices.empty(), "A mesh stays with the device that drew it first");
    if (_uploadedBytes > _mostUploadedBytes)
        return nullptr;
    mesh._device = std::make_unique<Mesh::OnDevice>(_released);
    Mesh::OnDevice& device = *mesh._device;
    glGenVertexArrays(1, &device.layout);
    glGenBuffers(1, &device.vertices);
    glGenBuffers(1, &device.corners);
    glBindVertexArray(device.layout);
    glBindBuffer(GL_ARRAY_BUFFER, device.vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh._vertices.size() * sizeof(MeshVertex)),
                 mesh._vertices.data(), GL_STATIC_DRAW);
    const auto attribute = [](GLuint place, GLint count, GLenum type, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type, type != GL_FLOAT, sizeof(MeshVertex),
                              reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, offsetof(MeshVertex, position));
    attribute(1, 3, GL_SHORT, offsetof(MeshVertex, normal));
    attribute(2, 1, GL_UNSIGNED_BYTE, offsetof(MeshVertex, occlusion));
    attribute(5, 4, GL_UNSIGNED_BYTE, offsetof(MeshVertex, paint));
    attribute(6, 1, GL_UNSIGNED_BYTE, offsetof(MeshVertex, fibre));

    if (!mesh._skin.vertices.empty()) {
        glGenBuffers(1, &device.shares);
        glBindBuffer(GL_ARRAY_BUFFER, device.shares);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh._skin.vertices.size() * sizeof(BoneShares)),
                     mesh._skin.vertices.data(), GL_STATIC_DRAW);
        for (GLuint place : {3u, 4u})
            glEnableVertexAttribArray(place);
        glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_FALSE, sizeof(BoneShares), nullptr);
        glVertexAttribPointer(4, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(BoneShares),
                              reinterpret_cast<const void*>(offsetof(BoneShares, shares)));
        if (!_keepsCopies)
            mesh._skin.vertices = std::vector<BoneShares>();
    }

    device.along = mesh.Along();
    std::size_t count = 0;
    for (const Mesh::Level& level : mesh._levels)
        count += level.corners.size();
    const auto upload = [&]<class T>(std::vector<T> all, GLenum type) {
        device.cornerType = type;
        all.reserve(count);
        for (const Mesh::Level& level : mesh._levels) {
            device.levels.push_back({all.size() * sizeof(T), level.corners.size()});
            all.insert(all.end(), level.corners.begin(), level.corners.end());
        }
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, device.corners);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(all.size() * sizeof(T)), all.data(), GL_STATIC_DRAW);
    };
    // The highest number has a meaning of its own for some drivers.
    if (mesh._vertices.size() <= std::numeric_limits<std::uint16_t>::max())
        upload(std::vector<std::uint16_t>(), GL_UNSIGNED_SHORT);
    else
        upload(std::vector<std::uint32_t>(), GL_UNSIGNED_INT);
    _uploadedBytes += mesh._vertices.size() * sizeof(MeshVertex) + count * sizeof(std::uint32_t);
    if (_keepsCopies)
        return &device;
    mesh._vertices = std::vector<MeshVertex>(); // "{}" would keep the memory
    for (Mesh::Level& level : mesh._levels)
        level.corners = std::vector<std::uint32_t>();
    return &device;
}

void DeviceMeshes::FreeReleased() {
    const std::scoped_lock lock(_released->access);
    glDeleteVertexArrays(GLsizei(_released->layouts.size()), _released->layouts.data());
    glDeleteBuffers(GLsizei(_released->buffers.size()), _released->buffers.data());
    _released->layouts.clear();
    _released->buffers.clear();
}

} // namespace Engine
