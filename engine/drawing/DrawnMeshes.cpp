#include "engine/drawing/DrawnMeshes.h"

#include "engine/Camera.h"
#include "engine/Drawing.h"
#include "engine/Material.h"
#include "engine/MeshRenderer.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Shaders.h"

#include <GLES3/gl3.h>
#include <glm/gtc/matrix_access.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cstddef>
#include <limits>

namespace Engine {

namespace {

constexpr int Samples = 4;
constexpr float MostErrorInPixels = 0.2f; // looks like the finest level

/// How far a box reaches along a direction, to both sides of its centre.
float Reach(const Vector3& direction, const Box& box) {
    return glm::dot(glm::abs(direction), box.HalfSize());
}

/// Whether a box lies wholly beyond one side of what is seen.
bool IsOutside(const Box& box, const Matrix4& toClip) {
    const Vector4 w = glm::row(toClip, 3);
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-1.0f, 1.0f}) {
            const Vector4 plane = w + side * glm::row(toClip, axis);
            if (glm::dot(plane, Vector4(box.Center(), 1)) + Reach(Vector3(plane), box) < 0)
                return true;
        }
    }
    return false;
}

} // namespace

Mesh::OnDevice::~OnDevice() {
    const std::scoped_lock lock(released->access);
    released->layouts.push_back(layout);
    released->buffers.insert(released->buffers.end(), {vertices, corners});
}

DrawnMeshes::DrawnMeshes(Shaders& shaders, DeviceTextures& textures)
    : _shaders(shaders), _textures(textures), _released(std::make_shared<ReleasedMeshes>()) {}

DrawnMeshes::~DrawnMeshes() {
    FreeReleased();
    FreeTargets();
}

void DrawnMeshes::FreeReleased() {
    const std::scoped_lock lock(_released->access);
    glDeleteVertexArrays(GLsizei(_released->layouts.size()), _released->layouts.data());
    glDeleteBuffers(GLsizei(_released->buffers.size()), _released->buffers.data());
    _released->layouts.clear();
    _released->buffers.clear();
}

void DrawnMeshes::FreeTargets() {
    glDeleteFramebuffers(1, &_sampled);
    glDeleteFramebuffers(1, &_resolved);
    glDeleteRenderbuffers(1, &_colors);
    glDeleteRenderbuffers(1, &_depths);
    glDeleteTextures(1, &_picture);
}

void DrawnMeshes::Resize(int width, int height) {
    if (width == _width && height == _height)
        return;
    FreeTargets();
    _width = width;
    _height = height;
    const auto store = [&](unsigned& buffer, GLenum format, GLenum attachment) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    };
    glGenFramebuffers(1, &_sampled);
    glBindFramebuffer(GL_FRAMEBUFFER, _sampled);
    store(_colors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    store(_depths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);

    glGenTextures(1, &_picture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _picture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glGenFramebuffers(1, &_resolved);
    glBindFramebuffer(GL_FRAMEBUFFER, _resolved);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _picture, 0);
}

const Mesh::OnDevice& DrawnMeshes::Uploaded(const Mesh& mesh) {
    if (mesh._device && mesh._device->released == _released)
        return *mesh._device;
    // New, or left over from a device that is gone.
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

    std::vector<std::uint32_t> corners;
    for (const Mesh::Level& level : mesh._levels) {
        device.firstBytes.push_back(corners.size());
        corners.insert(corners.end(), level.corners.begin(), level.corners.end());
    }
    const auto upload = [&device]<class T>(const std::vector<T>& all, GLenum type) {
        device.cornerType = type;
        for (std::size_t& first : device.firstBytes)
            first *= sizeof(T);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, device.corners);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(all.size() * sizeof(T)), all.data(), GL_STATIC_DRAW);
    };
    // The highest number has a meaning of its own for some drivers.
    if (mesh._vertices.size() <= std::numeric_limits<std::uint16_t>::max())
        upload(std::vector<std::uint16_t>(corners.begin(), corners.end()), GL_UNSIGNED_SHORT);
    else
        upload(corners, GL_UNSIGNED_INT);
    return device;
}

std::vector<DrawnMeshes::Seen> DrawnMeshes::SeenBy(const Camera& camera) const {
    const Matrix4 view = camera.ViewMatrix(), projection = camera.ProjectionMatrix();
    const float pixels = projection[1][1] * camera.PixelSize().y / 2; // a metre, one metre away
    const bool shrinks = projection[2][3] != 0;                       // with the distance
    std::vector<Seen> seen;
    for (const MeshRenderer* renderer : MeshRenderer::All()) {
        const SceneObject& object = renderer->Object();
        if (!renderer->Mesh() || !renderer->Material() || renderer->Mesh()->Levels().empty() ||
            (camera.Layers() >> object.Layer() & 1) == 0 || &renderer->Scene() != &camera.Scene())
            continue;
        const Box& box = renderer->Mesh()->Extent();
        const Matrix4 toView = view * object.Transform().WorldMatrix();
        if (box.IsEmpty() || IsOutside(box, projection * toView))
            continue;
        const Vector4 depth = glm::row(toView, 2);
        const float distance = glm::dot(depth, Vector4(box.Center(), 1)) - Reach(Vector3(depth), box);
        const float scale = std::max({glm::length(Vector3(toView[0])), glm::length(Vector3(toView[1])),
                                      glm::length(Vector3(toView[2])), 1e-6f});
        const float away = shrinks ? std::max(distance, 0.0f) : 1;
        seen.push_back({renderer, toView, distance,
                        renderer->Mesh()->LevelWithin(MostErrorInPixels * away / (pixels * scale))});
    }
    std::ranges::sort(seen, {}, &Seen::distance); // what is hidden then costs no shading
    return seen;
}

bool DrawnMeshes::Draw(const Camera& camera, bool upsideDown, DrawingStatistics& statistics) {
    std::vector<Seen> seen = SeenBy(camera);
    if (seen.empty())
        return false;
    const Vector2 size = camera.PixelSize();
    Resize(int(size.x), int(size.y));
    glBindFramebuffer(GL_FRAMEBUFFER, _sampled);
    glViewport(0, 0, _width, _height);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glFrontFace(upsideDown ? GL_CCW : GL_CW);

    const Matrix4 projection =
        glm::scale(Matrix4(1), Vector3(1, upsideDown ? -1 : 1, 1)) * camera.ProjectionMatrix();
    const auto firstGlass =
        std::ranges::stable_partition(seen, [](const Seen& one) { return !one.renderer->IsFaded(); }).begin();
    const std::span<const Seen> solid(seen.begin(), firstGlass), glass(firstGlass, seen.end());
    DrawAll(solid, projection, statistics);
    if (!glass.empty()) { // only what is nearest is seen of it, so its order doesn't matter
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        DrawAll(glass, projection, statistics);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glDepthFunc(GL_EQUAL);
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        DrawAll(glass, projection, statistics);
        glDepthFunc(GL_LESS);
    }
    glDisable(GL_DEPTH_TEST);

    glBindFramebuffer(GL_READ_FRAMEBUFFER, _sampled);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _resolved);
    glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    return true;
}

void DrawnMeshes::DrawAll(std::span<const Seen> all, const Matrix4& projection,
                          DrawingStatistics& statistics) {
    const MeshRenderer* current = nullptr;
    int placeOfView = 0;
    bool isUsable = false;
    for (const Seen& seen : all) {
        const MeshRenderer& renderer = *seen.renderer;
        const Material& material = *renderer.Material();
        if (!current || current->Material() != renderer.Material() ||
            current->Properties() != renderer.Properties()) {
            isUsable = _shaders.Use(material, _textures, renderer.Properties());
            if (isUsable) {
                const Program& program = _shaders.Find(material.Shader(), material.Keywords());
                placeOfView = program.PlaceOf("toView");
                glUniformMatrix4fv(program.PlaceOf("projection"), 1, GL_FALSE, glm::value_ptr(projection));
            }
        }
        current = &renderer;
        if (!isUsable)
            continue;
        glUniformMatrix4fv(placeOfView, 1, GL_FALSE, glm::value_ptr(seen.toView));
        const Mesh& mesh = *renderer.Mesh();
        const Mesh::OnDevice& device = Uploaded(mesh);
        const std::size_t corners = mesh.Levels()[seen.level].corners.size();
        glBindVertexArray(device.layout);
        glDrawElements(GL_TRIANGLES, GLsizei(corners), device.cornerType,
                       reinterpret_cast<const void*>(device.firstBytes[seen.level]));
        ++statistics.drawCalls;
        statistics.triangles += corners / 3;
    }
}

void DrawnMeshes::Compose() {
    const Program& program = _shaders.Find("compose");
    if (!program.id)
        return;
    glUseProgram(program.id);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _picture);
    glUniform1i(program.PlaceOf("picture"), 0);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

} // namespace Engine
