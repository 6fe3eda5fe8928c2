/*
 * Closes solids that a plane cuts open, by drawing a flat face into the cut with the help of the
 * stencil buffer. Draw gathers the parts of each solid concerned, and DrawFace does one cut at a
 * time: CountSurfaces counts in the stencil buffer which pixels of the cut lie within the solid,
 * then a polygon in the cut's plane is drawn where the count says so. With a rim this happens
 * twice, the second time for what lies deeper than the rim. Drawing the polygon also sets the
 * counts back to `NoSurface`, on which the next cut relies.
 */
#include "engine/drawing/device/CutFaces.h"

#include "engine/drawing/Drawing.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/device/DeviceMeshes.h"
#include "engine/drawing/device/SeenMeshes.h"
#include "engine/drawing/device/Shaders.h"

#include <GLES3/gl3.h>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

namespace Engine {

namespace {

// Of the rim, where a material doesn't tell, and from where on one is worth drawing.
constexpr float RimPixels = 1.6f, LeastPixels = 0.5f;

/// Where parts reach into each other, the smaller one's face is seen: by a tiny step for each of its size.
float StepsBefore(const Box& extent) {
    constexpr float Step = 3e-7f, StepsInDouble = 32, MostSteps = 255, Largest = 4; // metres
    // Twice the half size is the diagonal. One of 1 m is two doublings short of 4 m, so it gets 2
    // * 32 = 64 steps, or 0.0000192 of depth; from 4 m on there are none.
    const float doubles = std::log2(Largest / std::max(2 * glm::length(extent.HalfSize()), 1e-4f));
    return Step * std::clamp(std::round(StepsInDouble * doubles), 0.0f, MostSteps);
}

/// One that has all cuts of its solid.
const SeenMesh& CutThrough(CutFaces::Meshes solid) {
    // Of equals the first is taken. There has to be at least one part.
    return **std::ranges::max_element(solid, {}, [](const SeenMesh* one) { return one->cuts.size(); });
}

/// From -1 at one end of its longest side to 1 at the other.
Vector4 Lengthwise(const Box& extent) {
    const Vector3 half = extent.HalfSize();
    const int longest = half.x > half.y && half.x > half.z ? 0 : half.y > half.z ? 1 : 2;
    Vector4 along(0);
    // To be multiplied with (x, y, z, 1): a box from 2 to 6 along x has half 2 and centre 4, so x
    // * 0.5 - 2 gives -1 and 1 at its ends. The lower bound keeps a box without size from dividing
    // by zero.
    along[longest] = 1 / std::max(half[longest], 1e-6f);
    along.w = -extent.Center()[longest] * along[longest];
    return along;
}

/// In the picture, from -1 to 1.
using Area = std::vector<Vector2>;

/// What lies before another cut is away. `plane` is that of the area, which both see as the picture does.
Area WithoutCutOff(const Area& area, const Vector4& plane, const Vector4& cut) {
    const auto left = [&](const Vector2& corner) {
        // Solves the area's plane for z at this corner. DrawFace has made sure that `plane.z` is
        // above zero.
        const float depth = -glm::dot(Vector3(plane.x, plane.y, plane.w), Vector3(corner, 1)) / plane.z;
        return glm::dot(cut, Vector4(corner, depth, 1));
    };
    // Goes around the edges and keeps the corners that aren't cut off, with a new one where an
    // edge crosses the cut. A convex area gains at most one corner by this.
    Area rest;
    for (std::size_t i = 0; i < area.size(); ++i) {
        const Vector2 &corner = area[i], &next = area[(i + 1) % area.size()];
        const float here = left(corner), there = left(next);
        if (here >= 0)
            rest.push_back(corner);
        // With 1 here and -3 there, the edge crosses after 1 / (1 + 3), a quarter of its way.
        if ((here < 0) != (there < 0))
            rest.push_back(glm::mix(corner, next, here / (here - there)));
    }
    return rest;
}

} // namespace

CutFaces::CutFaces(Shaders& shaders, DeviceTextures& textures, DeviceMeshes& meshes)
    : _shaders(shaders), _textures(textures), _meshes(meshes) {}

void CutFaces::Draw(Meshes meshes, std::span<const SeenMesh> seen, const View& view,
                    const std::set<std::string>& keywords, DrawingStatistics& statistics) {
    std::map<const SceneObject*, std::vector<const SeenMesh*>> solids;
    // An empty entry marks a solid that needs faces. Its parts come from `seen` alone, uncut ones
    // too, as their surfaces count as well. So the meshes have to be in `seen` themselves:
    // CutThrough can't choose from an empty list.
    for (const SeenMesh* mesh : meshes) {
        if (!mesh->cuts.empty() && mesh->pass == DrawingPass::Solid)
            solids[mesh->solid];
    }
    if (solids.empty())
        return;
    for (const SeenMesh& mesh : seen) {
        const auto solid = solids.find(mesh.solid);
        if (solid != solids.end() && mesh.pass == DrawingPass::Solid)
            solid->second.push_back(&mesh);
    }
    glEnable(GL_STENCIL_TEST);
    // Surfaces that face away have to be counted too.
    glDisable(GL_CULL_FACE);
    for (const auto& [solid, parts] : solids) {
        const std::vector<Vector4>& cuts = CutThrough(parts).cuts;
        for (const Vector4& cut : cuts)
            DrawFace(parts, cut, cuts, view, keywords, statistics);
    }
    glEnable(GL_CULL_FACE);
    glDisable(GL_STENCIL_TEST);
}

/// A point of the cut is within a solid if, behind it, more surfaces lead out of it than into it.
void CutFaces::DrawFace(Meshes solid, const Vector4& cut, const std::vector<Vector4>& cuts, const View& view,
                        const std::set<std::string>& keywords, DrawingStatistics& statistics) {
    const SeenMesh& first = CutThrough(solid);
    const Matrix4 fromPicture = glm::inverse(view.projection);
    // A plane goes into the picture's space by the inverse of the matrix that points go by,
    // multiplied from the other side.
    const Vector4 plane = cut * fromPicture;
    if (plane.z <= 1e-6f * glm::length(cut)) // seen from behind or along it
        return;
    Box extent;
    std::vector<const Mesh*> shapes;
    for (const SeenMesh* part : solid) {
        extent.Add(part->extent);
        shapes.push_back(part->renderer->Mesh().get());
    }
    _meshes.Upload(shapes);
    // With a part missing the surface wouldn't be closed and the counts would be wrong. Upload may
    // have stopped at the frame's limit.
    if (!std::ranges::all_of(shapes, [this](const Mesh* mesh) { return _meshes.Find(*mesh); }))
        return;
    // With a rind of 0.03 and a detail of 0.01 the rim is 3 pixels wide; one of 0.004 is below
    // half a pixel and left out.
    const float authored = first.renderer->Float("rind"),
                rim = authored > 0 ? authored : RimPixels * first.detail;
    const bool hasRim = rim > LeastPixels * first.detail;
    const Rect pixels = PixelsOf(solid, view.projection, view.size, std::ceil(rim / first.detail));
    // Pixels become -1 to 1: 200 of 800 is -0.5.
    const Vector2 low = pixels.Position() / view.size * 2.0f - 1.0f,
                  high = (pixels.Position() + pixels.Size()) / view.size * 2.0f - 1.0f;

    const Area whole{low, {high.x, low.y}, high, {low.x, high.y}};
    Area area = whole;
    // Without this a face would reach into what another cut has removed. Cuts are compared by
    // value, so a repeated one takes nothing away.
    for (const Vector4& other : cuts) {
        if (other != cut)
            area = WithoutCutOff(area, plane, other * fromPicture);
    }
    if (area.empty())
        return;

    std::set<std::string> all = keywords;
    all.insert("FACE");
    enum class Counted { Once, AtFourPlaces };
    const auto cover = [&](float beneath, Counted counted) {
        const Program* program =
            _shaders.Use(*first.renderer->Material(), _textures, all, first.renderer->Properties());
        if (!program)
            return;
        // Passes where the masked count is above 128, so from 129 on for one place. With 0xfc the
        // last two bits are ignored: 131 still reads as 128, and it takes 132, four more.
        glStencilFunc(GL_LESS, NoSurface, counted == Counted::Once ? 0xff : 0xfc);
        // Also where a test fails, so that the whole area ends up at `NoSurface`.
        glStencilOp(GL_REPLACE, GL_REPLACE, GL_REPLACE);
        // The plane as depth = a * x + b * y + c, with the steps taken off the depth.
        glUniform3f(program->PlaceOf("plane"), -plane.x / plane.z, -plane.y / plane.z,
                    -plane.w / plane.z - StepsBefore(extent));
        glUniform1f(program->PlaceOf("beneath"), beneath);
        glBindVertexArray(0);
        const auto draw = [&](const Area& corners) {
            glUniform2fv(program->PlaceOf("corners"), GLsizei(corners.size()), glm::value_ptr(corners[0]));
            glDrawArrays(GL_TRIANGLE_FAN, 0, GLsizei(corners.size()));
            ++statistics.drawCalls;
        };
        draw(area);
        // Counting isn't limited to the area, so the rest of the rectangle has to be set back too.
        if (area == whole)
            return;
        glStencilFunc(GL_NEVER, NoSurface, 0xff); // nothing is seen where no face is, and nothing counted
        draw(whole);
    };
    CountSurfaces(solid, cut, view, 0, statistics);
    // The whole face comes first, as rim if there is one; what lies beneath is then drawn over it.
    cover(hasRim ? 0 : 1, Counted::Once);
    if (!hasRim)
        return;
    // The length of a column of `toView` is its scale: at 2, a rim of 0.01 becomes 0.02.
    CountSurfaces(solid, cut, view, rim * glm::length(Vector3(first.toView[0])), statistics);
    GLint depthFunction = 0;
    glGetIntegerv(GL_DEPTH_FUNC, &depthFunction);
    // Both coverings have the same depth, so the second one gets to just those pixels where the
    // first is in front.
    glDepthFunc(GL_EQUAL);
    cover(1, Counted::AtFourPlaces);
    glDepthFunc(GLenum(depthFunction));
}

/// What lies further than a rim within a solid is also within copies of it that are moved to all sides.
void CutFaces::CountSurfaces(Meshes solid, const Vector4& cut, const View& view, float rim,
                             DrawingStatistics& statistics) {
    glStencilFunc(GL_NEVER, 0, 0xff); // nothing else changes
    // A front leads in, a back leads out. A solid wholly behind the cut comes to 128 - 1 + 1 =
    // 128, one that is cut through to 129. The stencil test comes before the depth test, so hidden
    // surfaces are counted too.
    glStencilOpSeparate(GL_FRONT, GL_DECR_WRAP, GL_KEEP, GL_KEEP);
    glStencilOpSeparate(GL_BACK, GL_INCR_WRAP, GL_KEEP, GL_KEEP);
    const Vector3 normal = glm::normalize(Vector3(cut));
    // Must not be close to the normal's own direction, where the cross product would vanish.
    const Vector3 beside = std::abs(normal.x) < 0.7f ? Vector3(1, 0, 0) : Vector3(0, 1, 0);
    // Both lie in the cut, at right angles to each other and as long as the rim.
    const Vector3 across = rim * glm::normalize(glm::cross(normal, beside)),
                  along = glm::cross(normal, across);
    const Vector3 aside[] = {across, -across, along, -along};
    for (const SeenMesh* part : solid) {
        std::set<std::string> keywords{"COUNT"};
        if (!part->bones.empty())
            keywords.insert("BONES");
        const Program& program = _shaders.Find("surface", keywords);
        if (!program.id)
            return;
        glUseProgram(program.id);
        glUniformMatrix4fv(program.PlaceOf("projection"), 1, GL_FALSE, glm::value_ptr(view.projection));
        glUniformMatrix4fv(program.PlaceOf("toView"), 1, GL_FALSE, glm::value_ptr(part->toView));
        if (!part->bones.empty())
            glUniformMatrix3x4fv(program.PlaceOf("bones"), GLsizei(part->bones.size()), GL_FALSE,
                                 glm::value_ptr(part->bones.front()));
        glUniform4fv(program.PlaceOf("cut"), 1, glm::value_ptr(cut));
        glUniform3fv(program.PlaceOf("aside"), 4, glm::value_ptr(aside[0]));
        const Mesh& mesh = *part->renderer->Mesh();
        const float rind = part->renderer->Float("rind"), atEnds = part->renderer->Float("rindAtEnds");
        glUniform4fv(program.PlaceOf("lengthwise"), 1, glm::value_ptr(Lengthwise(mesh.Extent())));
        // How much wider the rim is at the ends: 2.5 for a rind of 0.02 with 0.05 at the ends, and
        // 1 where either isn't given.
        glUniform1f(program.PlaceOf("atEnds"), atEnds > 0 && rind > 0 ? atEnds / rind : 1);
        // Not null, as DrawFace goes on only when all shapes are on the device.
        const auto* device = _meshes.Find(mesh);
        const auto& [firstByte, corners] = device->levels[LevelOf(*part, view.isCoarse)];
        glBindVertexArray(device->layout);
        // One copy for each of `aside`. Without a rim those are all zero, and one is enough.
        glDrawElementsInstanced(GL_TRIANGLES, GLsizei(corners), device->cornerType,
                                reinterpret_cast<const void*>(firstByte), rim > 0 ? 4 : 1);
        ++statistics.drawCalls;
        statistics.triangles += corners / 3;
    }
}

} // namespace Engine
