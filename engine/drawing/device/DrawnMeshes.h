#pragma once

#include "engine/drawing/device/CutFaces.h"
#include "engine/drawing/device/DeviceMeshes.h"
#include "engine/drawing/device/MeshTargets.h"
#include "engine/drawing/device/SeenMeshes.h"

#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace Engine {

struct CameraView;
struct Color;
class DeviceTextures;
struct DrawingStatistics;
struct Program;
class Shaders;

/// Draws the meshes that a camera shows into a picture of its own, with depth and smooth edges, and keeps it
/// for as long as it holds. Two eyes may share one.
class DrawnMeshes {
public:
    /// Among the meshes, solid ones may hide them.
    enum class Windows { Before, Among };

    DrawnMeshes(Shaders& shaders, DeviceTextures& textures, DeviceMeshes& meshes);
    DrawnMeshes(const DrawnMeshes&) = delete;
    ~DrawnMeshes();

    /// Before all cameras of a frame. The density is that of pictures on the screen while something moves. A
    /// film may ask for samples.
    void BeginFrame(float movingDensity, std::optional<Samples> filmed) {
        _isShown = false;
        _movingDensity = movingDensity;
        _filmed = filmed;
    }
    /// What the camera sees with any eye; the views have one target. Leaves another one bound. False when
    /// nothing is to be seen.
    bool Draw(std::vector<SeenMesh> seen, std::span<const CameraView> views, const Color& background,
              bool upsideDown, Windows windows, Effort effort, DrawingStatistics& statistics);
    /// Lays what was drawn last over the bound target, which has the same size.
    void Compose(const Color& outline);
    /// A texture with the depths of what may hide windows in what was drawn last; 0 without any among it.
    unsigned SolidDepths() const { return _kept.windows == Windows::Among ? _targets.KeptDepths() : 0; }
    /// The last picture was a quick one, and a better one follows without any change.
    bool IsUnfinished() const {
        return _isShown && (_kept.isCoarse || _kept.isMissingMeshes || IsMeanUnfinished());
    }
    /// Begins anew, for another camera; the memory stays.
    void Forget() { _kept = {}; }

private:
    /// What the targets hold.
    struct Kept {
        Vector2 size{0};   // of what is shown
        Vector2 pixels{0}; // that are drawn for it
        float density = 1; // of these, along each side
        bool isUpsideDown = false;
        Windows windows = Windows::Before;
        std::vector<Matrix4> projections; // of each eye, into its share of the picture
        std::vector<Matrix4> shifted;     // by a part of a pixel, as the last picture was
        std::vector<Rect> shares;
        Color background;
        std::vector<SeenMesh> seen;
        bool isCoarse = false, isMissingMeshes = false;
        bool hasDepthsWithin = true; // not those of the skin's outline
        std::optional<Samples> filmed;
        int stillFrames = 0;
        bool hasVolumes = false, hasOnlyVolumes = false;
        int pictures = 0; // of which the mean is shown
        std::vector<const MeshRenderer*> hovered;
        Rect outlined; // in pixels of the target
    };
    using Meshes = std::span<SeenMesh* const>;

    void DrawPicture(bool isCoarse, DrawingStatistics& statistics);
    /// All of the picture, or an area of it that scissors cut out.
    void DrawPasses(DrawingStatistics& statistics, const std::optional<Rect>& area = std::nullopt);
    void KeepSolidDepths();
    bool IsMeanUnfinished() const;
    void ImproveMean(DrawingStatistics& statistics);
    bool DrawDifference(std::span<const SeenMesh> before, DrawingStatistics& statistics);
    /// Where they lie for any eye, and some room around them.
    Rect PixelsOf(std::span<const SeenMesh* const> meshes, float room = 0) const;
    Rect PixelsOf(const SeenMesh& seen) const {
        const SeenMesh* const one[] = {&seen};
        return PixelsOf(one);
    }
    void DrawCutFaces(Meshes meshes, const std::set<std::string>& keywords, DrawingStatistics& statistics);
    void DrawDepthsWithin(DrawingStatistics& statistics);
    void DrawMask(DrawingStatistics& statistics);
    void DrawVolumes(Meshes meshes, DrawingStatistics& statistics);
    void DrawInStrips(Meshes volumes, DrawingStatistics& statistics);
    void DrawGlass(Meshes meshes, DrawingStatistics& statistics);
    void UploadSeen();
    void DrawAll(Meshes meshes, const std::set<std::string>& keywords, DrawingStatistics& statistics);
    const Program* Use(const MeshRenderer& renderer, const std::set<std::string>& keywords);
    const Program* UseOver(const char* shader, unsigned picture);
    MeshTargets& Targets() { return _kept.density < 1 ? _smallTargets : _targets; }
    /// Volumes have no edges that several would smooth.
    Samples KeptSamples() const {
        if (_kept.filmed && !_kept.hasOnlyVolumes)
            return *_kept.filmed;
        return _isSoftware && (_kept.isCoarse || _kept.hasOnlyVolumes) ? Samples::One : Samples::Four;
    }

    Shaders& _shaders;
    DeviceTextures& _textures;
    DeviceMeshes& _meshes;
    const bool _isSoftware, _drawsEyesAtOnce;
    CutFaces _cutFaces;
    MeshTargets _targets, _smallTargets;
    int _rowsAside = 0; // of what is drawn now, from where it is in the picture
    unsigned _eyes = 0; // a buffer with what leads from the camera's space into both halves of the picture
    Kept _kept;
    bool _isShown = false; // in the present frame
    float _movingDensity = 1;
    std::optional<Samples> _filmed;
    bool _isForScreen = false;
};

} // namespace Engine
