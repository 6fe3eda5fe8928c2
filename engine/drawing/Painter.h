#pragma once

#include "engine/Math.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/TextLayout.h"
#include "engine/drawing/Texture.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Engine {

/// One corner of a painted triangle. Shapes are cut out of their rectangle while drawing, so they stay sharp:
/// their edges reach half a pixel beyond `halfSize`, and what fades out reaches that far, so the triangles
/// must too.
struct PaintVertex {
    Vector3 position; // in the canvas's space
    Vector2 uv;       // from the texture's upper left
    std::uint32_t color;
    Vector2 fromCenter; // of the shape
    Vector2 halfSize;   // 0: no shape, the whole triangle
    float radius;
    float edge; // above 0: only a rim of this width; below 0: blurred, and gone at this distance from it
};

struct PaintBatch {
    enum class Kind { Plain, Picture, Coverage }; // coverage: one byte a pixel, tinted
    Kind kind = Kind::Plain;
    TextureRef texture;
    Rect clip; // in the canvas's space; empty when `clips` is false
    bool clips = false;
    std::uint32_t first = 0, count = 0; // indices
};

/// All that one canvas shows, in the order of painting.
struct PaintList {
    std::vector<PaintVertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<PaintBatch> batches;
    /// The largest area in the canvas's space behind which surely nothing can be seen.
    Rect cover;
    /// Another one for each painting, so that the device takes over only what is new.
    std::uint64_t revision = NewRevision();

    void Clear() {
        vertices.clear();
        indices.clear();
        batches.clear();
        cover = {};
        revision = NewRevision();
    }

private:
    static std::uint64_t NewRevision() {
        static std::uint64_t last = 0;
        return ++last;
    }
};

enum class SpriteFit { Stretched, Sliced, KeepAspect };

class Atlas;
struct AtlasPatch;

/// Turns what elements look like into triangles. Edges, icons and lines of text are moved to whole pixels, as
/// long as nothing is turned.
class Painter {
public:
    /// `pixelsPerUnit` decides at which size glyphs and icons are drawn. `origin` is the pixel where the
    /// canvas's origin stands; only its fraction matters.
    Painter(PaintList& list, float pixelsPerUnit, const Vector2& origin = Vector2(0));

    enum class Place { OnPixels, Between }; // of what isn't turned
    /// From the element's space into the canvas's.
    void SetSpace(const Matrix4& space, Place place = Place::OnPixels);
    const Matrix4& Space() const { return _space; }
    /// Multiplied into every colour.
    void SetOpacity(float opacity) { _opacity = opacity; }
    /// In the canvas's space; each lies within the one before.
    void PushClip(const Rect& area);
    void PopClip();
    /// False where nothing of this area of the element can be seen, so that one needn't paint.
    bool IsVisible(const Rect& area) const;

    void Fill(const Rect& area, const Color& color);
    /// `pieces`: the sliced border is divided by this. `shown`: the part of the area that is painted, for
    /// filled images.
    void Draw(const Sprite& sprite, const Rect& area, const Color& color, SpriteFit fit = SpriteFit::Sliced,
              float pieces = 1, const Rect& shown = {0, 0, 1, 1});
    /// A part of a circle around the area's centre, from the top, clockwise; `share` from 0 to 1.
    void DrawRadial(const Sprite& sprite, const Rect& area, const Color& color, float share);
    /// `shown`: the part of the picture that is spread over the area; it may lie beyond its edges. `radius`
    /// rounds the area's corners.
    void Draw(const TextureRef& texture, const Rect& area, const Color& color,
              const Rect& shown = {0, 0, 1, 1}, float radius = 0);
    /// `corner`: the text's upper left corner.
    void Draw(const TextLayout& text, const Vector2& corner, const Color& color);

private:
    struct Surface;

    // Things are cut and placed in the canvas's space, or in the element's own when that is turned.
    Vector2 Placed(const Vector2& point) const;
    Rect Placed(const Vector2& from, const Vector2& to) const;
    float Placed(float length) const { return _isUpright ? length * _scale : length; }
    std::uint32_t Shown(const Color& color) const;

    Surface ShapeOf(const Sprite& sprite, const Rect& area, float pieces) const;
    Surface IconOf(const Sprite& sprite, const Rect& area) const;
    Surface PatchAt(const AtlasPatch& patch, const Vector2& pixel, float enlarged) const;
    template <class Paint>
    void EachPart(const Sprite& sprite, const Rect& area, SpriteFit fit, float pieces,
                  const Paint& paint) const;
    template <class Paint>
    void EachSurface(const Sprite& sprite, const Rect& area, const Color& color, SpriteFit fit, float pieces,
                     const Paint& paint) const;
    void Add(const Surface& surface, const Rect& part);
    void Add(const Surface& surface, std::span<const Vector2> corners);
    PaintBatch& BatchFor(const Surface& surface, const Rect* clip);

    PaintList& _list;
    Atlas& _atlas;
    float _pixelsPerUnit;
    Vector2 _origin;
    Matrix4 _space{1};
    bool _isUpright = true; // `_space` only moves and scales evenly, and things are moved to pixels
    float _scale = 1;       // of `_space`
    float _pixels = 1;      // for one unit of where things are placed
    float _opacity = 1;
    std::vector<Rect> _clips;
};

} // namespace Engine
