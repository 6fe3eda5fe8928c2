#include "engine/drawing/DrawnMeshes.h"

#include "engine/Camera.h"
#include "engine/Drawing.h"
#include "engine/Material.h"
#include "engine/MeshRenderer.h"
#include "engine/Require.h"
#include "engine/drawing/Shaders.h"

#include <GLES3/gl3.h>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cstddef>
#include <limits>
#include <string_view>
#include <tuple>
#include <utility>

namespace Engine {

namespace {

// The first looks like the finest level. The second can be seen, but not while it moves or on glass.
constexpr float MostErrorInPixels = 0.2f, MostErrorMoving = 0.5f;
/// A pointer that rests for a moment goes on.
constexpr int FramesUntilStill = 4;
/// So many bytes take a few milliseconds.
constexpr std::size_t MostUploadedAtOnce = 8 << 20;
constexpr float OutlinePixels = 2;

bool IsSoftware() {
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view renderer = name ? name : "";
    return std::ranges::any_of(std::initializer_list<std::string_view>{"llvmpipe", "softpipe", "SwiftShader"},
                               [&](std::string_view one) { return renderer.find(one) != renderer.npos; });
}

/// Along the direction in which a mesh is longest.
Vector4 Along(const std::vector<MeshVertex>& vertices) {
    Vector3 middle{0};
    for (const MeshVertex& vertex : vertices)
        middle += vertex.position / float(vertices.size());
    glm::mat3 spread{0};
    for (const MeshVertex& vertex : vertices) {
        const Vector3 away = vertex.position - middle;
        spread += glm::outerProduct(away, away);
    }
    Vector3 direction{0.3f, 1, 0.2f}; // becomes the longest when it is spread again and again
    for (int i = 0; i < 16; ++i) {
        direction = spread * direction;
        direction /= std::max(glm::length(direction), std::numeric_limits<float>::min());
    }
    float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
    for (const MeshVertex& vertex : vertices) {
        const float at = glm::dot(vertex.position, direction);
        low = std::min(low, at);
        high = std::max(high, at);
    }
    return Vector4(direction, low) / std::max(high - low, 1e-6f);
}

/// What is hidden costs no shading when the nearest are drawn first, and changes of the material cost time
/// too.
void SortForDrawing(std::vector<SeenMesh*>& meshes) {
    constexpr float StepsInMetre = 20;
    std::ranges::sort(meshes, {}, [](const SeenMesh* seen) {
        return std::tuple(int(seen->distance * StepsInMetre), seen->renderer->Material().get());
    });
}

class Scissors {
public:
    explicit Scissors(const Rect& area) {
        glEnable(GL_SCISSOR_TEST);
        glScissor(int(area.x), int(area.y), int(area.width), int(area.height));
    }
    ~Scissors() { glDisable(GL_SCISSOR_TEST); }
};

} // namespace

Mesh::OnDevice::~OnDevice() {
    const std::scoped_lock lock(released->access);
    released->layouts.push_back(layout);
    released->buffers.insert(released->buffers.end(), {vertices, corners});
}

DrawnMeshes::DrawnMeshes(Shaders& shaders, DeviceTextures& textures)
    : _shaders(shaders), _textures(textures), _released(std::make_shared<ReleasedMeshes>()),
      _isSoftware(IsSoftware()) {}

DrawnMeshes::~DrawnMeshes() { FreeReleased(); }

void DrawnMeshes::FreeReleased() {
    const std::scoped_lock lock(_released->access);
    glDeleteVertexArrays(GLsizei(_released->layouts.size()), _released->layouts.data());
    glDeleteBuffers(GLsizei(_released->buffers.size()), _released->buffers.data());
    _released->layouts.clear();
    _released->buffers.clear();
}

const Mesh::OnDevice* DrawnMeshes::Uploaded(const Mesh& mesh) {
    if (mesh._device) {
        Require(mesh._device->released == _released, "A mesh stays with the device that drew it first");
        return mesh._device.get();
    }
    if (_uploadedBytes > _mostUploadedBytes) {
        _kept.isMissingMeshes = true;
        return nullptr;
    }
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

    device.along = Along(mesh._vertices);
    std::size_t count = 0;
    for (const Mesh::Level& level : mesh._levels)
        count += level.corners.size();
    std::vector<std::uint32_t> corners;
    corners.reserve(count);
    for (const Mesh::Level& level : mesh._levels) {
        device.levels.push_back({corners.size(), level.corners.size()});
        corners.insert(corners.end(), level.corners.begin(), level.corners.end());
    }
    const auto upload = [&device]<class T>(const std::vector<T>& all, GLenum type) {
        device.cornerType = type;
        for (Mesh::OnDevice::Level& level : device.levels)
            level.firstByte *= sizeof(T);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, device.corners);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(all.size() * sizeof(T)), all.data(), GL_STATIC_DRAW);
    };
    // The highest number has a meaning of its own for some drivers.
    if (mesh._vertices.size() <= std::numeric_limits<std::uint16_t>::max())
        upload(std::vector<std::uint16_t>(corners.begin(), corners.end()), GL_UNSIGNED_SHORT);
    else
        upload(corners, GL_UNSIGNED_INT);
    _uploadedBytes += mesh._vertices.size() * sizeof(MeshVertex) + corners.size() * sizeof(std::uint32_t);
    mesh._vertices = std::vector<MeshVertex>(); // "{}" would keep the memory
    for (Mesh::Level& level : mesh._levels)
        level.corners = std::vector<std::uint32_t>();
    return &device;
}

bool DrawnMeshes::Draw(const Camera& camera, bool upsideDown, Effort effort, DrawingStatistics& statistics) {
    std::vector<SeenMesh> seen = MeshesSeenBy(camera);
    if (seen.empty()) {
        _kept = {};
        return false;
    }
    _isShown = true;
    const Matrix4 projection =
        glm::scale(Matrix4(1), Vector3(1, upsideDown ? -1 : 1, 1)) * camera.ProjectionMatrix();
    const Vector2 size = camera.PixelSize();
    MeshChange change = Compare(_kept.seen, seen);
    if (_kept.camera != &camera || _kept.size != size || _kept.isUpsideDown != upsideDown ||
        _kept.background != camera.Background())
        change = MeshChange::Other;
    else if (_kept.projection != projection)
        change = MeshChange::Movement;
    _kept.camera = &camera;
    _kept.size = size;
    _kept.isUpsideDown = upsideDown;
    _kept.projection = projection;
    _kept.background = camera.Background();
    std::swap(_kept.seen, seen);
    const std::vector<SeenMesh>& before = seen;

    _uploadedBytes = 0;
    _mostUploadedBytes =
        effort == Effort::Quick ? MostUploadedAtOnce : std::numeric_limits<std::size_t>::max();
    _targets.Resize(int(size.x), int(size.y));
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(upsideDown ? GL_CCW : GL_CW);
    const bool isGoodEnough =
        !_kept.isCoarse || (effort == Effort::Quick && ++_kept.stillFrames < FramesUntilStill);
    if (change == MeshChange::None && isGoodEnough) {
        if (!DrawDifference(before, statistics)) // glass that fades, for one, goes on changing
            DrawPicture(effort == Effort::Quick, statistics);
    } else {
        DrawPicture(effort == Effort::Quick && change == MeshChange::Movement, statistics);
    }
    DrawMask(statistics);
    glDisable(GL_CULL_FACE);
    return true;
}

void DrawnMeshes::DrawPicture(bool isCoarse, DrawingStatistics& statistics) {
    _kept.isCoarse = isCoarse;
    _kept.stillFrames = 0;
    _kept.isMissingMeshes = false;
    _kept.hovered.clear();
    _kept.outlined = {};
    std::vector<SeenMesh*> layers[3];
    for (SeenMesh& seen : _kept.seen)
        layers[std::size_t(seen.layer)].push_back(&seen);
    auto& [solid, glass, outlines] = layers;
    SortForDrawing(solid);
    SortForDrawing(glass);

    _targets.BindPicture(KeptSamples());
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    DrawAll(solid, {}, statistics);
    DrawGlass(glass, statistics);
    DrawGlass(outlines, statistics);
    _kept.hasDepthsWithin = outlines.empty();
    glDisable(GL_DEPTH_TEST);
    _targets.ResolvePicture(KeptSamples());
}

/// Only what is nearest is seen of it, so its order doesn't matter.
void DrawnMeshes::DrawGlass(Meshes meshes, DrawingStatistics& statistics) {
    if (meshes.empty())
        return;
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    DrawAll(meshes, {"MASK"}, statistics);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthFunc(GL_EQUAL);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    DrawAll(meshes, {}, statistics);
    glDisable(GL_BLEND);
    glDepthFunc(GL_LESS);
}

/// Adds to the kept picture what is new or looks different. False when that isn't enough.
bool DrawnMeshes::DrawDifference(std::span<const SeenMesh> before, DrawingStatistics& statistics) {
    std::vector<SeenMesh*> changed, added;
    for (std::size_t i = 0; i < _kept.seen.size(); ++i) {
        SeenMesh& seen = _kept.seen[i];
        seen.isDrawn = i < before.size() && before[i].isDrawn;
        if (!seen.isDrawn)
            added.push_back(&seen);
        else if (before[i].look != seen.look)
            changed.push_back(&seen);
    }
    if (changed.empty() && added.empty())
        return true;
    const auto isClear = [](const SeenMesh& seen) { return seen.layer != MeshLayer::Solid; };
    if (std::ranges::any_of(before, isClear) || std::ranges::any_of(_kept.seen, isClear))
        return false;
    _kept.isMissingMeshes = false;
    _targets.BindPicture(KeptSamples());
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_EQUAL);
    DrawAll(changed, {}, statistics);
    glDepthFunc(GL_LESS);
    SortForDrawing(added);
    DrawAll(added, {}, statistics);
    glDisable(GL_DEPTH_TEST);
    changed.insert(changed.end(), added.begin(), added.end());
    const Scissors scissors(PixelsOf(changed, 0));
    _targets.ResolvePicture(KeptSamples());
    if (!added.empty()) { // they may hide some of what is outlined
        _kept.hovered.clear();
        _kept.outlined = {};
    }
    return true;
}

/// Where the meshes under the pointer are seen.
void DrawnMeshes::DrawMask(DrawingStatistics& statistics) {
    std::vector<SeenMesh*> hovered;
    std::vector<const MeshRenderer*> renderers;
    for (SeenMesh& seen : _kept.seen) {
        if (!seen.renderer->IsHovered())
            continue;
        hovered.push_back(&seen);
        renderers.push_back(seen.renderer);
    }
    if (renderers == _kept.hovered)
        return;
    _kept.hovered = std::move(renderers);
    _kept.outlined = {};
    if (hovered.empty())
        return;
    _kept.outlined = PixelsOf(hovered, OutlinePixels);
    if (!std::exchange(_kept.hasDepthsWithin, true))
        DrawDepthsWithin(statistics);
    const Scissors scissors(
        PixelsOf(hovered, 2 * OutlinePixels)); // the line's pixels look as far around them
    _targets.BindMask(KeptSamples());
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_EQUAL);
    DrawAll(hovered, {"MASK"}, statistics);
    glDepthFunc(GL_LESS);
    glDisable(GL_DEPTH_TEST);
    _targets.ResolveMask(KeptSamples());
}

/// The skin's outline hides nothing from the pointer, so its depths give way to those of what is inside.
void DrawnMeshes::DrawDepthsWithin(DrawingStatistics& statistics) {
    std::vector<SeenMesh*> within;
    for (SeenMesh& seen : _kept.seen) {
        if (seen.layer != MeshLayer::Outline && seen.isDrawn)
            within.push_back(&seen);
    }
    _targets.BindPicture(KeptSamples());
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    DrawAll(within, {"MASK"}, statistics);
    glDisable(GL_DEPTH_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

/// The area of the target in which they lie, and some room around it.
Rect DrawnMeshes::PixelsOf(Meshes meshes, float room) const {
    const Vector2 size = _kept.size;
    Vector2 low = size, high{0};
    for (const SeenMesh* seen : meshes) {
        const Matrix4 toClip = _kept.projection * seen->toView;
        for (const Vector3& corner : seen->renderer->Mesh()->Extent().Corners()) {
            const Vector4 point = toClip * Vector4(corner, 1);
            if (point.w <= 0) // it reaches behind the camera
                return {0, 0, size.x, size.y};
            const Vector2 pixel = (Vector2(point) / point.w * 0.5f + 0.5f) * size;
            low = glm::min(low, pixel);
            high = glm::max(high, pixel);
        }
    }
    room += 1; // for rounding
    low = glm::max(glm::floor(low - room), Vector2(0));
    high = glm::max(glm::min(glm::ceil(high + room), size), low);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void DrawnMeshes::DrawAll(Meshes meshes, const std::set<std::string>& keywords,
                          DrawingStatistics& statistics) {
    const MeshRenderer* current = nullptr;
    const Program* program = nullptr;
    int placeOfView = 0, placeOfAlong = 0;
    for (SeenMesh* seen : meshes) {
        const MeshRenderer& renderer = *seen->renderer;
        if (!current || current->Material() != renderer.Material() ||
            current->Properties() != renderer.Properties()) {
            program = _shaders.Use(*renderer.Material(), _textures, keywords, renderer.Properties());
            if (program) {
                placeOfView = program->PlaceOf("toView");
                placeOfAlong =
                    renderer.Material()->Values().contains("fibre") ? program->PlaceOf("along") : -1;
                glUniformMatrix4fv(program->PlaceOf("projection"), 1, GL_FALSE,
                                   glm::value_ptr(_kept.projection));
                const Color& background = _kept.background;
                glUniform4f(program->PlaceOf("background"), background.r, background.g, background.b,
                            background.a);
            }
        }
        current = &renderer;
        const Mesh& mesh = *renderer.Mesh();
        const Mesh::OnDevice* device = program ? Uploaded(mesh) : nullptr;
        seen->isDrawn = device || !program;
        if (!device)
            continue;
        const bool isCoarse = _kept.isCoarse || seen->layer != MeshLayer::Solid;
        const float error = seen->detail * (isCoarse ? MostErrorMoving : MostErrorInPixels);
        const auto& [firstByte, corners] = device->levels[mesh.LevelWithin(error)];
        glUniformMatrix4fv(placeOfView, 1, GL_FALSE, glm::value_ptr(seen->toView));
        if (placeOfAlong >= 0)
            glUniform4fv(placeOfAlong, 1, glm::value_ptr(device->along));
        glBindVertexArray(device->layout);
        glDrawElements(GL_TRIANGLES, GLsizei(corners), device->cornerType,
                       reinterpret_cast<const void*>(firstByte));
        ++statistics.drawCalls;
        statistics.triangles += corners / 3;
    }
}

void DrawnMeshes::Compose(const Color& outline) {
    const auto fill = [this](const char* shader, unsigned texture) -> const Program* {
        const Program& program = _shaders.Find(shader);
        if (!program.id)
            return nullptr;
        glUseProgram(program.id);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, texture);
        glUniform1i(program.PlaceOf("picture"), 0);
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glBindVertexArray(0);
        return &program;
    };
    if (fill("compose", _targets.Picture()))
        glDrawArrays(GL_TRIANGLES, 0, 3);
    if (_kept.outlined.width <= 0 || _kept.outlined.height <= 0)
        return;
    if (const Program* program = fill("hover", _targets.Mask())) {
        const Scissors scissors(_kept.outlined);
        glUniform4f(program->PlaceOf("color"), outline.r, outline.g, outline.b, outline.a);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
}

} // namespace Engine
