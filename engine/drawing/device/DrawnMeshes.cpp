#include "engine/drawing/device/DrawnMeshes.h"

#include "engine/Prefetch.h"
#include "engine/Transform.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/drawing/device/Scissors.h"
#include "engine/drawing/device/Shaders.h"

#include <GLES3/gl3.h>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/type_ptr.hpp>

#include <algorithm>
#include <cmath>
#include <functional>
#include <string_view>
#include <tuple>
#include <utility>

namespace Engine {

namespace {

/// A pointer that rests for a moment goes on.
constexpr int FramesUntilStill = 4;
constexpr float OutlinePixels = 2;
/// A ray's steps may miss what is thin, which looks grainy. The mean of this many pictures is smooth.
constexpr int PicturesInMean = 8;

/// How far each of them is moved, in pixels. The first one isn't.
Vector2 ShiftOf(int picture) {
    const Vector2 evenlySpread(0.7548777f, 0.5698403f);
    return glm::fract(evenlySpread * float(picture) + 0.5f) - 0.5f;
}

/// From 0 on, each in the widest gap between those before.
float RayStartOf(int picture) {
    return float((picture & 1) * 4 + (picture & 2) + (picture >> 2 & 1)) / PicturesInMean;
}

bool IsSoftware() {
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    const std::string_view renderer = name ? name : "";
    return std::ranges::any_of(std::initializer_list<std::string_view>{"llvmpipe", "softpipe", "SwiftShader"},
                               [&](std::string_view one) { return renderer.find(one) != renderer.npos; });
}

/// What is hidden costs no shading when the nearest are drawn first, and changes of the material cost time
/// too.
void SortForDrawing(std::vector<SeenMesh*>& meshes) {
    static constexpr float StepsInMetre = 20, Furthest = 1e6f; // also for what stands nowhere
    std::ranges::sort(meshes, {}, [](const SeenMesh* seen) {
        return std::tuple(int(std::min(Furthest, seen->distance) * StepsInMetre),
                          seen->renderer->Material().get());
    });
}

/// Each of them leads to the next.
void PrefetchBehind(std::span<SeenMesh* const> meshes) {
    constexpr std::size_t ToDevice = 4, ToMesh = 8, ToRenderer = 12, ToSeen = 16;
    if (meshes.size() <= ToSeen)
        return;
    Prefetch(meshes[ToSeen]);
    Prefetch(meshes[ToRenderer]->renderer);
    Prefetch(meshes[ToMesh]->renderer->Mesh().get());
    DeviceMeshes::Prefetch(*meshes[ToDevice]->renderer->Mesh());
}

Rect Around(const Rect& a, const Rect& b) {
    if (a.width <= 0 || a.height <= 0)
        return b;
    if (b.width <= 0 || b.height <= 0)
        return a;
    const Vector2 low = glm::min(a.Position(), b.Position());
    const Vector2 size = glm::max(a.Position() + a.Size(), b.Position() + b.Size()) - low;
    return {low.x, low.y, size.x, size.y};
}

/// What stands in a volume, or cuts it, hangs beside or below it.
bool BelongsToAny(const SeenMesh& seen, std::span<const SeenMesh* const> volumes) {
    return std::ranges::any_of(volumes, [&seen](const SeenMesh* volume) {
        const Transform& place = volume->renderer->Transform();
        return seen.renderer->Transform().IsWithin(place.Parent() ? *place.Parent() : place);
    });
}

bool Meet(const Rect& a, const Rect& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}

constexpr GLenum ClipDistance0 = 0x3000; // of GL_EXT_clip_cull_distance, as of desktops

bool HasClipDistances() {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i) {
        const auto* name = reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, GLuint(i)));
        if (name && std::string_view(name).ends_with("EXT_clip_cull_distance"))
            return true;
    }
    return false;
}

/// Into its share of the whole target.
Matrix4 ProjectionInto(const CameraView& view, bool upsideDown) {
    const Vector2 middle = view.share.Center() * 2.0f - 1.0f;
    const Matrix4 placed =
        glm::scale(glm::translate(Matrix4(1), Vector3(middle, 0)), Vector3(view.share.Size(), 1));
    return glm::scale(Matrix4(1), Vector3(1, upsideDown ? -1 : 1, 1)) * placed * view.projection;
}

} // namespace

DrawnMeshes::DrawnMeshes(Shaders& shaders, DeviceTextures& textures, DeviceMeshes& meshes)
    : _shaders(shaders), _textures(textures), _meshes(meshes), _isSoftware(IsSoftware()),
      _drawsEyesAtOnce(HasClipDistances()), _cutFaces(shaders, textures, meshes) {
    glGenBuffers(1, &_eyes);
}

DrawnMeshes::~DrawnMeshes() { glDeleteBuffers(1, &_eyes); }

bool DrawnMeshes::Draw(std::vector<SeenMesh> seen, std::span<const CameraView> views, const Color& background,
                       bool upsideDown, Windows windows, Effort effort, DrawingStatistics& statistics) {
    if (seen.empty()) {
        Forget();
        return false;
    }
    _isShown = true;
    std::vector<Matrix4> projections;
    _kept.shares.clear();
    for (const CameraView& view : views) {
        projections.push_back(ProjectionInto(view, upsideDown));
        _kept.shares.push_back(view.share);
    }
    const Vector2 size = views.front().TargetSize();
    _isForScreen = views.size() == 1 && !views.front().target;
    MeshChange change = Compare(_kept.seen, seen);
    if (_kept.size != size || _kept.isUpsideDown != upsideDown || _kept.background != background ||
        _kept.windows != windows)
        change = MeshChange::Other;
    else if (_kept.projections != projections)
        change = MeshChange::Movement;
    else if (_filmed && !_kept.hasOnlyVolumes && *_filmed != KeptSamples())
        change = MeshChange::Other;
    _kept.size = size;
    _kept.isUpsideDown = upsideDown;
    _kept.windows = windows;
    _kept.projections = std::move(projections);
    _kept.background = background;
    std::swap(_kept.seen, seen);
    const std::vector<SeenMesh>& before = seen;

    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(upsideDown ? GL_CCW : GL_CW);
    const bool isGoodEnough =
        !_kept.isCoarse || (effort != Effort::Whole && ++_kept.stillFrames < FramesUntilStill);
    if (change == MeshChange::None && isGoodEnough) {
        if (!DrawDifference(before, statistics)) // glass that fades, for one, goes on changing
            DrawPicture(effort != Effort::Whole, statistics);
        else if (effort == Effort::Better && IsMeanUnfinished())
            ImproveMean(statistics);
    } else {
        DrawPicture(effort != Effort::Whole && change == MeshChange::Movement, statistics);
    }
    while (effort == Effort::Whole && IsMeanUnfinished())
        ImproveMean(statistics);
    DrawMask(statistics);
    glDisable(GL_CULL_FACE);
    return true;
}

void DrawnMeshes::DrawPicture(bool isCoarse, DrawingStatistics& statistics) {
    _kept.isCoarse = isCoarse;
    const bool canBeSmall = _isForScreen && _kept.windows == Windows::Before; // else these ask for its depths
    _kept.density = isCoarse && canBeSmall ? _movingDensity : 1;
    _kept.pixels = glm::round(_kept.size * _kept.density);
    (_kept.density < 1 ? _targets : _smallTargets).Free(); // phones haven't got the memory for both
    Targets().Resize(int(_kept.pixels.x), int(_kept.pixels.y));
    _kept.stillFrames = 0;
    _kept.filmed = _filmed;
    _kept.isMissingMeshes = false;
    _kept.hovered.clear();
    _kept.outlined = {};
    _kept.pictures = 0;
    statistics.pixels = std::size_t(_kept.pixels.x * _kept.pixels.y);
    DrawPasses(statistics);
}

void DrawnMeshes::DrawPasses(DrawingStatistics& statistics, const std::optional<Rect>& area) {
    const Vector3 shift(ShiftOf(_kept.pictures) * 2.0f / _kept.pixels, 0);
    _kept.shifted.clear();
    for (const Matrix4& projection : _kept.projections)
        _kept.shifted.push_back(glm::translate(Matrix4(1), shift) * projection);
    if (_kept.shifted.size() > 1) {
        glBindBuffer(GL_UNIFORM_BUFFER, _eyes);
        glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(_kept.shifted.size() * sizeof(Matrix4)),
                     _kept.shifted.data(), GL_STREAM_DRAW);
    }
    std::vector<SeenMesh*> passes[4];
    for (SeenMesh& seen : _kept.seen) {
        if (!area || Meet(PixelsOf(seen), *area))
            passes[std::size_t(seen.pass)].push_back(&seen);
    }
    auto& [solid, volumes, glass, outlines] = passes;
    SortForDrawing(solid);
    SortForDrawing(glass);

    if (!area)
        _kept.hasOnlyVolumes = solid.empty() && glass.empty() && outlines.empty();
    Targets().SetHasDepths(area || !solid.empty());
    Targets().BindPicture(KeptSamples());
    glClearColor(0, 0, 0, 0);
    glClearStencil(CutFaces::NoSurface);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    const auto inVolumes = std::ranges::stable_partition(
        solid, [&](const SeenMesh* seen) { return !BelongsToAny(*seen, volumes); });
    DrawAll({solid.begin(), inVolumes.begin()}, {}, statistics);
    KeepSolidDepths();
    DrawAll(inVolumes, {}, statistics);
    std::ranges::sort(volumes, std::greater(), &SeenMesh::distance);
    DrawVolumes(volumes, statistics);
    DrawGlass(glass, statistics);
    DrawGlass(outlines, statistics);
    _kept.hasDepthsWithin = outlines.empty() && (!area || _kept.hasDepthsWithin);
    glDisable(GL_DEPTH_TEST);
    Targets().ResolvePicture(KeptSamples());
    _kept.hasVolumes = !volumes.empty();
    ++_kept.pictures;
}

/// For windows, within the present scissors. Volumes hide none, nor does what belongs to them.
void DrawnMeshes::KeepSolidDepths() {
    if (_kept.windows == Windows::Before)
        return;
    Targets().KeepDepths(KeptSamples());
    Targets().BindPicture(KeptSamples());
}

bool DrawnMeshes::IsMeanUnfinished() const {
    return _kept.hasVolumes && !_kept.isCoarse && _kept.pictures < PicturesInMean;
}

void DrawnMeshes::ImproveMean(DrawingStatistics& statistics) {
    if (_kept.pictures == 1)
        Targets().BindMean(true);
    DrawPasses(statistics);
    Targets().BindMean(false);
    glDisable(GL_CULL_FACE);
    if (UseOver("compose", Targets().Picture())) {
        glBlendColor(0, 0, 0, 1 / float(_kept.pictures));
        glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
}

/// Their far sides are drawn, so that one may look from within, and over what is solid: the shader ends its
/// rays there. They leave no depths. Rays cost a software driver so much that a quick picture has one for
/// four pixels.
void DrawnMeshes::DrawVolumes(Meshes meshes, DrawingStatistics& statistics) {
    if (meshes.empty())
        return;
    glDisable(GL_DEPTH_TEST);
    glCullFace(GL_FRONT);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    if (KeptSamples() == Samples::One) {
        DrawInStrips(meshes, statistics);
    } else {
        Targets().CopyDepths(KeptSamples());
        Targets().BindPicture(KeptSamples());
        DrawAll(meshes, {}, statistics);
    }
    glCullFace(GL_BACK);
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
}

void DrawnMeshes::DrawInStrips(Meshes volumes, DrawingStatistics& statistics) {
    using Strips = MeshTargets::Strips;
    const int pixelsOfRay = _kept.isCoarse ? 2 : 1;
    const Strips strips = Targets().BindRays(pixelsOfRay);
    const Rect pixels = PixelsOf(volumes, 2);
    const int end = std::min(int(pixels.Top()) / pixelsOfRay, strips.height - 1) / strips.Rows();
    for (int strip = int(pixels.y) / pixelsOfRay / strips.Rows(); strip <= end; ++strip) {
        _rowsAside = strips.RowsAside(strip);
        glViewport(0, _rowsAside, strips.width, strips.height);
        const Scissors only({0, float(strip * Strips::Apart), float(strips.width), float(strips.Rows() + 2)});
        DrawAll(volumes, {}, statistics);
    }
    _rowsAside = 0;
    Targets().BindPicture(KeptSamples());
    glDisable(GL_CULL_FACE);
    if (const Program* program = UseOver("strips", Targets().Rays())) {
        const Scissors only(pixels);
        glUniform3f(program->PlaceOf("strip"), float(strips.Rows()), Strips::Apart, float(strips.height));
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    glEnable(GL_CULL_FACE);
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

/// Adds to the kept picture what is new or looks different. False when that isn't enough, or too much.
bool DrawnMeshes::DrawDifference(std::span<const SeenMesh> before, DrawingStatistics& statistics) {
    std::vector<SeenMesh*> changed, added, clear;
    Rect behindGlass; // there, single meshes can't be put into the picture
    for (std::size_t i = 0; i < _kept.seen.size(); ++i) {
        SeenMesh& seen = _kept.seen[i];
        seen.isDrawn = i < before.size() && before[i].isDrawn;
        const bool looksDifferent = !seen.isDrawn || before[i].look != seen.look;
        if (seen.pass != DrawingPass::Solid || (i < before.size() && before[i].pass != DrawingPass::Solid)) {
            clear.push_back(&seen);
            if (looksDifferent)
                behindGlass = Around(behindGlass, PixelsOf(seen));
        } else if (looksDifferent) {
            (seen.isDrawn ? changed : added).push_back(&seen);
        }
    }
    std::vector<SeenMesh*> solid = changed;
    solid.insert(solid.end(), added.begin(), added.end());
    const bool hasGlassChanged = behindGlass.width > 0;
    if (solid.empty() && !hasGlassChanged)
        return true;
    const Rect area = PixelsOf(solid);
    for (const SeenMesh* seen : clear) {
        if (const Rect pixels = PixelsOf(*seen); !solid.empty() && Meet(pixels, area))
            behindGlass = Around(behindGlass, pixels.Intersection(area));
    }
    constexpr float MostAgain = 0.25f; // of the picture; a coarse one of everything is quicker then
    const auto isVolume = [](const SeenMesh* seen) { return seen->pass == DrawingPass::Volume; };
    if (_kept.hasVolumes || std::ranges::any_of(clear, isVolume) ||
        behindGlass.width * behindGlass.height > MostAgain * _kept.pixels.x * _kept.pixels.y)
        return false;

    _kept.isMissingMeshes = false;
    if (!solid.empty()) {
        Targets().BindPicture(KeptSamples());
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_EQUAL);
        DrawAll(changed, {}, statistics);
        glDepthFunc(GL_LESS);
        SortForDrawing(added);
        DrawAll(added, {}, statistics);
        glDisable(GL_DEPTH_TEST);
        const Scissors scissors(area);
        Targets().SetHasDepths(true);
        KeepSolidDepths(); // those of glass give way below
        Targets().ResolvePicture(KeptSamples());
    }
    if (behindGlass.width > 0) {
        const Scissors scissors(behindGlass);
        _kept.pictures = 0; // not moved against the rest of it
        DrawPasses(statistics, behindGlass);
    }
    if (!added.empty() || hasGlassChanged) { // they may hide some of what is outlined
        _kept.hovered.clear();
        _kept.outlined = {};
    }
    return true;
}

Rect DrawnMeshes::PixelsOf(std::span<const SeenMesh* const> meshes, float room) const {
    Rect pixels;
    for (const Matrix4& projection : _kept.projections)
        pixels = Around(pixels, Engine::PixelsOf(meshes, projection, _kept.pixels, room));
    return pixels;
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
    if (hovered.empty() || _kept.density < 1) // it would be too thick
        return;
    _kept.outlined = PixelsOf(hovered, OutlinePixels);
    if (!std::exchange(_kept.hasDepthsWithin, true))
        DrawDepthsWithin(statistics);
    // The line's pixels look as far around them.
    const Scissors scissors(PixelsOf(hovered, 2 * OutlinePixels));
    Targets().BindMask(KeptSamples());
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_EQUAL);
    DrawAll(hovered, {"MASK"}, statistics);
    glDepthFunc(GL_LESS);
    glDisable(GL_DEPTH_TEST);
    Targets().ResolveMask(KeptSamples());
}

/// The skin's outline hides nothing from the pointer, so its depths give way to those of what is inside.
void DrawnMeshes::DrawDepthsWithin(DrawingStatistics& statistics) {
    std::vector<SeenMesh*> within;
    for (SeenMesh& seen : _kept.seen) {
        const bool isWithin = seen.pass == DrawingPass::Solid || seen.pass == DrawingPass::Glass;
        if (isWithin && seen.isDrawn)
            within.push_back(&seen);
    }
    Targets().BindPicture(KeptSamples());
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glClear(GL_DEPTH_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    DrawAll(within, {"MASK"}, statistics);
    glDisable(GL_DEPTH_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

/// With all that the meshes of a picture have in common. Null when it can't be drawn with.
const Program* DrawnMeshes::Use(const MeshRenderer& renderer, const std::set<std::string>& keywords) {
    const Program* program = _shaders.Use(*renderer.Material(), _textures, keywords, renderer.Properties());
    if (!program)
        return nullptr;
    glUniformMatrix4fv(program->PlaceOf("projection"), 1, GL_FALSE, glm::value_ptr(_kept.shifted.front()));
    const Color& background = _kept.background;
    glUniform4f(program->PlaceOf("background"), background.r, background.g, background.b, background.a);
    glUniform1f(program->PlaceOf("rayStart"), RayStartOf(_kept.pictures));
    glUniform1f(program->PlaceOf("rowsAside"), float(_rowsAside));
    if (const int unit = program->UnitOf("solidDepths"); unit >= 0) {
        glActiveTexture(GL_TEXTURE0 + GLenum(unit));
        glBindTexture(GL_TEXTURE_2D, Targets().CopiedDepths());
    }
    return program;
}

void DrawnMeshes::DrawCutFaces(Meshes meshes, const std::set<std::string>& keywords,
                               DrawingStatistics& statistics) {
    for (std::size_t eye = 0; eye < _kept.shifted.size(); ++eye) {
        const Scissors only(PixelsOfShare(_kept.shares[eye]));
        _cutFaces.Draw(meshes, _kept.seen, {_kept.shifted[eye], _kept.pixels, _kept.isCoarse}, keywords,
                       statistics);
    }
}

/// In the order in which they came into the scene, as those of a system also go together.
void DrawnMeshes::UploadSeen() {
    std::vector<const Mesh*> meshes;
    for (const SeenMesh& seen : _kept.seen)
        meshes.push_back(seen.renderer->Mesh().get());
    _meshes.Upload(meshes);
}

void DrawnMeshes::DrawAll(Meshes meshes, const std::set<std::string>& keywords,
                          DrawingStatistics& statistics) {
    if (std::ranges::any_of(meshes, [](const SeenMesh* seen) { return !seen->cuts.empty(); }))
        DrawCutFaces(meshes, keywords, statistics); // first, as they hide much
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, _eyes);
    const MeshRenderer* current = nullptr;
    const Program* program = nullptr;
    bool haveCome = false; // to the device, as many as there is time for
    bool isCut = false, hasBones = false, isForBothEyes = false;
    int placeOfBones = 0, placeOfView = 0, placeOfAlong = 0, placeOfInverse = 0, placeOfWorld = 0;
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        PrefetchBehind(meshes.subspan(i));
        SeenMesh* seen = meshes[i];
        const MeshRenderer& renderer = *seen->renderer;
        if (!current || current->Material() != renderer.Material() ||
            current->Properties() != renderer.Properties() || isCut == seen->cuts.empty() ||
            hasBones == seen->bones.empty()) {
            isCut = !seen->cuts.empty();
            hasBones = !seen->bones.empty();
            std::set<std::string> all = keywords;
            if (hasBones)
                all.insert("BONES");
            if (isCut)
                all.insert("CUT");
            if (_kept.shifted.size() == 2 && _drawsEyesAtOnce)
                all.insert("EYES");
            program = Use(renderer, all);
            if (program) {
                isForBothEyes = program->isForBothEyes;
                if (_drawsEyesAtOnce)
                    isForBothEyes ? glEnable(ClipDistance0) : glDisable(ClipDistance0);
                placeOfView = program->PlaceOf("toView");
                placeOfBones = hasBones ? program->PlaceOf("bones") : -1;
                placeOfInverse = program->PlaceOf("fromClip");
                placeOfWorld = program->PlaceOf("toWorld");
                placeOfAlong =
                    renderer.Material()->Values().contains("fibre") ? program->PlaceOf("along") : -1;
            }
        }
        current = &renderer;
        const Mesh& mesh = *renderer.Mesh();
        const auto* device = _meshes.Find(mesh);
        if (!device && !std::exchange(haveCome, true)) {
            UploadSeen();
            device = _meshes.Find(mesh);
        }
        seen->isDrawn = device || !program;
        _kept.isMissingMeshes |= !seen->isDrawn;
        if (!device || !program)
            continue;
        const auto& [firstByte, corners] = device->levels[LevelOf(*seen, _kept.isCoarse)];
        glUniformMatrix4fv(placeOfView, 1, GL_FALSE, glm::value_ptr(seen->toView));
        if (placeOfBones >= 0)
            glUniformMatrix3x4fv(placeOfBones, GLsizei(seen->bones.size()), GL_FALSE,
                                 glm::value_ptr(seen->bones.front()));
        if (placeOfWorld >= 0)
            glUniformMatrix4fv(placeOfWorld, 1, GL_FALSE, glm::value_ptr(renderer.Transform().WorldMatrix()));
        if (placeOfAlong >= 0)
            glUniform4fv(placeOfAlong, 1, glm::value_ptr(device->along));
        if (isCut) {
            constexpr Vector4 Nowhere{0, 0, 0, 1};
            const Vector4 cuts[] = {seen->cuts.front(), seen->cuts.size() > 1 ? seen->cuts.back() : Nowhere};
            glUniform4fv(program->PlaceOf("cuts"), 2, glm::value_ptr(cuts[0]));
        }
        glBindVertexArray(device->layout);
        const void* const first = reinterpret_cast<const void*>(firstByte);
        statistics.triangles += corners / 3 * _kept.shifted.size();
        if (isForBothEyes) {
            glDrawElementsInstanced(GL_TRIANGLES, GLsizei(corners), device->cornerType, first, 2);
            ++statistics.drawCalls;
            continue;
        }
        for (std::size_t eye = 0; eye < _kept.shifted.size(); ++eye) {
            std::optional<Scissors> only;
            const Matrix4& projection = _kept.shifted[eye];
            if (_kept.shifted.size() > 1) {
                only.emplace(PixelsOfShare(_kept.shares[eye]));
                glUniformMatrix4fv(program->PlaceOf("projection"), 1, GL_FALSE, glm::value_ptr(projection));
            }
            if (placeOfInverse >= 0) {
                const Matrix4 fromClip = glm::inverse(projection * seen->toView);
                glUniformMatrix4fv(placeOfInverse, 1, GL_FALSE, glm::value_ptr(fromClip));
            }
            glDrawElements(GL_TRIANGLES, GLsizei(corners), device->cornerType, first);
            ++statistics.drawCalls;
        }
    }
    if (_drawsEyesAtOnce)
        glDisable(ClipDistance0);
}

/// Readies a shader that lays a picture over the whole target. Null when it can't be drawn with.
const Program* DrawnMeshes::UseOver(const char* shader, unsigned picture) {
    const Program& program = _shaders.Find(shader);
    if (!program.id)
        return nullptr;
    glUseProgram(program.id);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, picture);
    glUniform1i(program.PlaceOf("picture"), 0);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindVertexArray(0);
    return &program;
}

void DrawnMeshes::Compose(const Color& outline) {
    if (UseOver("compose", _kept.pictures > 1 ? Targets().Mean() : Targets().Picture())) {
        if (_kept.density < 1)
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    if (_kept.outlined.width <= 0 || _kept.outlined.height <= 0)
        return;
    if (const Program* program = UseOver("hover", Targets().Mask())) {
        const Scissors scissors(_kept.outlined);
        glUniform4f(program->PlaceOf("color"), outline.r, outline.g, outline.b, outline.a);
        for (const Rect& share : _kept.shares) {
            const Scissors only(PixelsOfShare(share));
            glUniform2f(program->PlaceOf("columns"), std::round(share.x * _kept.size.x),
                        std::round(share.Right() * _kept.size.x) - 1);
            glDrawArrays(GL_TRIANGLES, 0, 3);
        }
    }
}

} // namespace Engine
