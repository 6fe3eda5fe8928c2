/*
 * Turns rectangles, sprites, pictures and text into the vertices, indices and batches of a
 * `PaintList`. Each drawing method describes one or more surfaces, and `Add` cuts them, appends
 * their triangles and asks `BatchFor` whether the last batch can go on. While the space is
 * upright, surfaces are placed in the canvas's space, moved to pixels and cut to the clip here.
 * Otherwise they stay in the element's space until `Add` transforms their corners, and the batch
 * carries the clip. Space, opacity and clips apply to what is drawn after they are set.
 */
#include "engine/drawing/Painter.h"

#include "engine/Runtime.h"
#include "engine/text/Atlas.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace Engine {

namespace {

// In pixels; larger ones are drawn enlarged.
constexpr float LargestGlyph = 256, LargestIcon = 448;

// The negation makes sizes that are NaN count as empty as well as those of 0 or less.
bool IsEmpty(const Rect& area) { return !(area.width > 0 && area.height > 0); }

Rect Grown(const Rect& area, float by) {
    return {area.x - by, area.y - by, area.width + 2 * by, area.height + 2 * by};
}

/// What lies on the side of the line through `point` to which `towards` shows.
std::vector<Vector2> Half(const std::vector<Vector2>& corners, const Vector2& point, const Vector2& towards) {
    // Walks around a convex polygon, keeping corners on the wanted side and adding a point
    // wherever an edge crosses the line. `a` and `b` measure how far the edge's ends lie from it:
    // with 3 and -1 the crossing is 3/4 of the way along. A corner right on the line is kept and
    // adds no crossing, so it isn't doubled.
    std::vector<Vector2> half;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2& from = corners[i];
        const Vector2& to = corners[(i + 1) % corners.size()];
        const float a = glm::dot(from - point, towards), b = glm::dot(to - point, towards);
        if (a >= 0)
            half.push_back(from);
        if ((a > 0 && b < 0) || (a < 0 && b > 0))
            half.push_back(from + (to - from) * (a / (a - b)));
    }
    return half;
}

/// Empty at sides without one.
std::array<Rect, 4> BarsOf(const Sprite& sprite, const Rect& area) {
    // Each bar is centred along its side, as thick as the border there and no longer than the side
    // itself. The border holds left, bottom, right and top, in this order.
    const float width = std::min(sprite.bar, area.width), height = std::min(sprite.bar, area.height);
    const Vector2 corner = area.Center() - Vector2(width, height) / 2.0f;
    const Vector4& border = sprite.border;
    return {Rect{area.x, corner.y, border.x, height}, Rect{corner.x, area.y, width, border.y},
            Rect{area.Right() - border.z, corner.y, border.z, height},
            Rect{corner.x, area.Top() - border.w, width, border.w}};
}

} // namespace

/// What is spread over a rectangle: a part of a texture, a shape, or neither.
struct Painter::Surface {
    Rect area; // placed
    std::uint32_t color = 0;
    PaintBatch::Kind kind = PaintBatch::Kind::Plain;
    // Only points to the caller's reference, which must live until `BatchFor` has copied it into a
    // batch.
    const TextureRef* texture = nullptr;
    Vector2 upperLeft{0}, lowerRight{0}; // in the texture
    Vector2 center{0}, halfSize{0};      // of the shape
    float radius = 0, edge = 0;
};

// The list and the atlas are held by reference, so both must outlive the painter.
Painter::Painter(PaintList& list, float pixelsPerUnit, const Vector2& origin)
    : _list(list), _atlas(*Runtime::Current().Single<Atlas>()), _pixelsPerUnit(pixelsPerUnit),
      _origin(origin), _pixels(pixelsPerUnit) {}

void Painter::SetSpace(const Matrix4& space, Place place) {
    _space = space;
    _scale = glm::length(Vector3(space[0]));
    const float tolerance = _scale * 1e-4f;
    const Vector3 x = Vector3(space[0]) - Vector3(_scale, 0, 0),
                  y = Vector3(space[1]) - Vector3(0, _scale, 0);
    // Compares the first two columns with an even scale along x and y, so turned, mirrored and
    // unevenly scaled spaces all fail. The tolerance grows with the scale.
    _isUpright = place == Place::OnPixels && glm::dot(x, x) + glm::dot(y, y) <= tolerance * tolerance;
    // Upright places already contain the scale, others don't yet. With 2 pixels per unit and a
    // scale of 3 this is 2 or 6.
    _pixels = _isUpright ? _pixelsPerUnit : _pixelsPerUnit * _scale;
}

void Painter::PushClip(const Rect& area) {
    const auto snap = [this](const Vector2& point) {
        // The origin is added before rounding and taken off afterwards, so that edges meet real
        // pixels: at 2 pixels per unit and an origin of 0.5, 1.1 becomes pixel 2.7, then 3, and so
        // 1.25.
        return (glm::round(point * _pixelsPerUnit + _origin) - _origin) / _pixelsPerUnit;
    };
    const Vector2 from = snap(area.Position()), to = snap({area.Right(), area.Top()});
    const Rect snapped{from.x, from.y, to.x - from.x, to.y - from.y};
    // Stored already cut by the one before, so the last entry alone is the whole clip.
    _clips.push_back(_clips.empty() ? snapped : snapped.Intersection(_clips.back()));
}

// Needs an earlier `PushClip` that hasn't been popped yet.
void Painter::PopClip() { _clips.pop_back(); }

bool Painter::IsVisible(const Rect& area) const {
    // For a turned area this tests its bounds, so it can be true although nothing shows, which
    // only costs some painting.
    return _opacity > 0 && (_clips.empty() || !IsEmpty(BoundsOf(area, _space).Intersection(_clips.back())));
}

Vector2 Painter::Placed(const Vector2& point) const {
    return _isUpright ? point * _scale + Vector2(_space[3]) : point;
}

Rect Painter::Placed(const Vector2& from, const Vector2& to) const {
    Vector2 first = Placed(from), last = Placed(to);
    if (_isUpright) {
        // Both edges are rounded rather than the size, so neighbours that share an edge still
        // meet. An area from pixel 3.1 to 3.4 would vanish at 3 and is widened to 4, but one of no
        // width at all stays empty.
        const Vector2 low = glm::round(first * _pixels + _origin);
        Vector2 high = glm::round(last * _pixels + _origin);
        // The thinnest line is still seen.
        high.x += low.x == high.x && first.x < last.x;
        high.y += low.y == high.y && first.y < last.y;
        first = (low - _origin) / _pixels;
        last = (high - _origin) / _pixels;
    }
    return {first.x, first.y, last.x - first.x, last.y - first.y};
}

std::uint32_t Painter::Shown(const Color& color) const {
    return color.WithAlpha(color.a * _opacity).Packed();
}

void Painter::Fill(const Rect& area, const Color& color) {
    Surface surface{Placed(area.Position(), {area.Right(), area.Top()}), Shown(color)};
    Add(surface, surface.area);
    // Only an opaque rectangle that is neither turned nor clipped surely hides all of its area.
    // The largest single one is kept; several aren't joined.
    const bool hides = surface.color >> 24 == 255 && _isUpright && _clips.empty();
    if (hides && surface.area.width * surface.area.height > _list.cover.width * _list.cover.height)
        _list.cover = surface.area;
}

Painter::Surface Painter::ShapeOf(const Sprite& sprite, const Rect& area, float pieces) const {
    Surface surface{Placed(area.Position(), {area.Right(), area.Top()})};
    const Vector4& beyond = sprite.beyond;
    // The shape may reach beyond the painted area, which then cuts it off: where it does so at the
    // bottom by the radius or more, the lower corners look square.
    const Rect shape = Placed(area.Position() - Vector2(beyond.x, beyond.y),
                              Vector2(area.Right(), area.Top()) + Vector2(beyond.z, beyond.w));
    surface.center = shape.Center();
    surface.halfSize = shape.Size() / 2.0f;
    // No more than half the shorter side: a shape of 40 by 20 with a radius of 30 gets 10.
    surface.radius = std::min({Placed(sprite.radius / pieces), surface.halfSize.x, surface.halfSize.y});
    // The sign tells `PaintVertex` which is meant, so a soft shape can't have a rim as well.
    surface.edge = sprite.soft > 0 ? -Placed(sprite.soft) : Placed(sprite.rim / pieces);
    if (sprite.soft > 0)
        surface.area = Grown(surface.area, Placed(sprite.soft));
    else if (!_isUpright) // edges between two pixels are smoothed
        surface.area = Grown(surface.area, 1 / _pixels);
    return surface;
}

Painter::Surface Painter::PatchAt(const AtlasPatch& patch, const Vector2& pixel, float enlarged) const {
    const Vector2 size = Vector2(patch.width, patch.height) * enlarged;
    // `pixel` includes the origin and y points up, so the patch's lower edge lies its height below
    // `top`. The next step takes the origin off and turns pixels back into units.
    const Vector2 corner = pixel + Vector2(patch.left, patch.top - patch.height) * enlarged;
    Surface surface;
    surface.area = {(corner.x - _origin.x) / _pixels, (corner.y - _origin.y) / _pixels, size.x / _pixels,
                    size.y / _pixels};
    surface.kind = PaintBatch::Kind::Coverage;
    surface.texture = &_atlas.TextureOf(patch.page);
    // The width serves both directions, which requires square pages.
    const float texel = 1 / float((*surface.texture)->Width());
    surface.upperLeft = Vector2(patch.x, patch.y) * texel;
    surface.lowerRight = Vector2(patch.x + patch.width, patch.y + patch.height) * texel;
    if (!_isUpright && patch.width > 0) { // edges between two pixels are smoothed
        // One texel is added on each side of both the area and the texture part, so the picture
        // keeps its place and size. Patches without a width are left out, or they would become
        // visible.
        surface.area = Grown(surface.area, enlarged / _pixels);
        surface.upperLeft -= texel;
        surface.lowerRight += texel;
    }
    return surface;
}

Painter::Surface Painter::IconOf(const Sprite& sprite, const Rect& area) const {
    const float side = std::max(1.0f, std::round(Placed(std::min(area.width, area.height)) * _pixels));
    // An icon of 896 pixels is drawn at 448 and enlarged by 2.
    const float drawn = std::min(side, LargestIcon);
    const Vector2 corner = Placed(area.Center()) * _pixels + _origin - side / 2;
    return PatchAt(_atlas.Icon(sprite, int(drawn)), _isUpright ? glm::round(corner) : corner, side / drawn);
}

template <class Paint>
void Painter::EachPart(const Sprite& sprite, const Rect& area, SpriteFit fit, float pieces,
                       const Paint& paint) const {
    const TextureRef& texture = sprite.Texture();
    if (!texture)
        return;
    const Vector2 size(texture->Width(), texture->Height());
    // Two lines a side where the picture is cut, in the area and in the picture; without slices they lie at
    // its edges.
    const Vector4 border = fit == SpriteFit::Sliced ? sprite.border : Vector4(0);
    const Vector2 lowerLeft(border.x, border.y), upperRight(border.z, border.w);
    // Borders that don't fit shrink together: two of 10 in a width of 15 get 0.75 and leave no
    // middle. The lower limit avoids dividing by 0 where there is no border.
    const Vector2 room = area.Size() / glm::max((lowerLeft + upperRight) / pieces, Vector2(1e-6f));
    const Vector2 scale = glm::min(room, Vector2(1)) / pieces;
    const Vector2 places[] = {area.Position(),
                              area.Position() + lowerLeft * scale,
                              Vector2(area.Right(), area.Top()) - upperRight * scale,
                              {area.Right(), area.Top()}};
    const Vector2 cuts[] = {Vector2(0), lowerLeft / size, Vector2(1) - upperRight / size, Vector2(1)};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            // Without slices the cuts are 0, 0, 1 and 1, so only the middle part is left and
            // covers everything.
            if (cuts[column].x >= cuts[column + 1].x || cuts[row].y >= cuts[row + 1].y)
                continue;
            Surface surface{
                Placed({places[column].x, places[row].y}, {places[column + 1].x, places[row + 1].y})};
            surface.kind = PaintBatch::Kind::Picture;
            surface.texture = &texture;
            // Rows count from below but the texture from above: cuts at 0 and 0.25 become 1 and
            // 0.75.
            surface.upperLeft = {cuts[column].x, 1 - cuts[row + 1].y};
            surface.lowerRight = {cuts[column + 1].x, 1 - cuts[row].y};
            paint(surface);
        }
    }
}

template <class Paint>
void Painter::EachSurface(const Sprite& sprite, const Rect& area, const Color& color, SpriteFit fit,
                          float pieces, const Paint& paint) const {
    const Color own = color * sprite.color;
    const auto colored = [&](Surface surface, float share = 1) {
        surface.color = Shown(own.WithAlpha(own.a * share));
        paint(surface);
    };
    const bool keeps = fit == SpriteFit::KeepAspect && sprite.kind != Sprite::Kind::Shape; // shapes fit any
    const Rect kept = keeps ? area.WithAspect(sprite.size) : area;
    switch (sprite.kind) {
    case Sprite::Kind::Shape:
        // `fill` thins only the body; the bars keep the full colour, and those without a size are
        // dropped by `Add`.
        colored(ShapeOf(sprite, kept, pieces), sprite.fill);
        for (const Rect& bar : BarsOf(sprite, kept))
            colored({Placed(bar.Position(), {bar.Right(), bar.Top()})});
        return;
    case Sprite::Kind::Icon:
        // Takes the uncut area, as `IconOf` itself centres a square with the shorter side.
        return colored(IconOf(sprite, area));
    case Sprite::Kind::Picture:
        return EachPart(sprite, kept, fit, pieces, colored);
    }
}

void Painter::Draw(const Sprite& sprite, const Rect& area, const Color& color, SpriteFit fit, float pieces,
                   const Rect& shown) {
    if (IsEmpty(area) || IsEmpty(shown) || !(pieces > 0))
        return;
    const bool isWhole = shown == Rect{0, 0, 1, 1};
    // Showing {0, 0, 0.5, 1} of an area that starts at 10 and is 100 wide paints from 10 to 60.
    const Vector2 from = area.Position() + shown.Position() * area.Size();
    const Rect seen = Placed(from, from + shown.Size() * area.Size());
    EachSurface(sprite, area, color, fit, pieces, [&](const Surface& surface) {
        // Cutting doesn't squeeze the picture, because `Add` works out texture places from the
        // surface's full area. A whole sprite isn't cut at all, or blur beyond the area would be
        // lost.
        Add(surface, isWhole ? surface.area : surface.area.Intersection(seen));
    });
}

void Painter::DrawRadial(const Sprite& sprite, const Rect& area, const Color& color, float share) {
    if (IsEmpty(area) || !(share > 0))
        return;
    if (share >= 1)
        return Draw(sprite, area, color, SpriteFit::Stretched);
    const Vector2 center = Placed(area.Center());
    // Gives a direction across the hand of a clock at `turn`: 0 gives right, and 0.25 gives down.
    const auto clockwise = [](float turn) { // what lies further round than this share of a circle
        const float angle = turn * 2 * std::numbers::pi_v<float>;
        return Vector2(std::cos(angle), -std::sin(angle));
    };
    EachSurface(sprite, area, color, SpriteFit::Stretched, 1, [&](const Surface& surface) {
        // The `Add` for corners doesn't cut upright surfaces, so the clip has to be applied here.
        const Rect seen =
            _isUpright && !_clips.empty() ? surface.area.Intersection(_clips.back()) : surface.area;
        const auto corners = seen.Corners();
        const std::vector<Vector2> whole(corners.begin(), corners.end());
        // Each half by itself, since only a wedge of less than half a circle is cut by two lines.
        Add(surface, Half(Half(whole, center, clockwise(0)), center, -clockwise(std::min(share, 0.5f))));
        // A share of 0.75 paints the right half above and the lower left quarter here.
        if (share > 0.5f)
            Add(surface, Half(Half(whole, center, clockwise(0.5f)), center, -clockwise(share)));
    });
}

void Painter::Draw(const TextureRef& texture, const Rect& area, const Color& color, const Rect& shown,
                   float radius) {
    if (!texture)
        return;
    Surface surface{Placed(area.Position(), {area.Right(), area.Top()}), Shown(color)};
    surface.kind = PaintBatch::Kind::Picture;
    surface.texture = &texture;
    // `shown` counts from below, the texture from above.
    surface.upperLeft = {shown.x, 1 - shown.Top()};
    surface.lowerRight = {shown.Right(), 1 - shown.y};
    // Without a radius `halfSize` stays 0, which means no shape.
    if (radius > 0) {
        surface.center = surface.area.Center();
        surface.halfSize = surface.area.Size() / 2.0f;
        surface.radius = std::min({Placed(radius), surface.halfSize.x, surface.halfSize.y});
    }
    Add(surface, surface.area);
}

void Painter::Draw(const TextLayout& text, const Vector2& corner, const Color& color) {
    const std::uint32_t shown = Shown(color);
    if (shown >> 24 == 0 || text.glyphs.empty())
        return;
    const float overhang = text.fontSize / 2; // of accents and slanted letters
    if (!IsVisible(Grown({corner.x, corner.y - text.size.y, text.size.x, text.size.y}, overhang)))
        return;
    // Sizes go in quarters of a pixel, 12.3 becoming 12.25, so that nearly equal ones ask the
    // atlas for the same glyphs.
    const float pixels = std::round(Placed(text.fontSize) * _pixels * 4) / 4;
    if (!(pixels >= 1))
        return;
    const float drawn = std::min(pixels, LargestGlyph);
    for (const TextLayout::Glyph& glyph : text.glyphs) {
        Vector2 pixel = Placed(corner + glyph.position) * _pixels + _origin;
        int quarters = 0;
        if (_isUpright) {
            // Upright glyphs stand on whole pixels, and the atlas is asked for one shifted by the
            // remaining quarters: 10.3 becomes pixel 10 and one quarter, 10.9 becomes pixel 11 and
            // none. Turned ones keep their exact place.
            const float x = std::round(pixel.x * 4);
            pixel = {std::floor(x / 4), std::round(pixel.y)};
            quarters = int(x - pixel.x * 4);
        }
        Surface surface =
            PatchAt(_atlas.Glyph(glyph.font, glyph.index, drawn, quarters), pixel, pixels / drawn);
        surface.color = shown;
        Add(surface, surface.area);
    }
}

void Painter::Add(const Surface& surface, const Rect& part) {
    const Rect seen = _isUpright && !_clips.empty() ? part.Intersection(_clips.back()) : part;
    if (!IsEmpty(seen))
        Add(surface, seen.Corners());
}

void Painter::Add(const Surface& surface, std::span<const Vector2> corners) {
    if (surface.color >> 24 == 0 || corners.size() < 3)
        return;
    const Rect* clip = nullptr;
    if (!_isUpright && !_clips.empty()) {
        // A turned surface can't be cut as a rectangle, so its batch gets the clip. If its bounds
        // lie wholly inside, none is needed, and it can share a batch with unclipped things.
        const Rect bounds = BoundsOf(surface.area, _space), seen = bounds.Intersection(_clips.back());
        if (IsEmpty(seen))
            return;
        clip = seen == bounds ? nullptr : &_clips.back();
    }
    // Must come before indices are added, since a new batch starts at their present count. The
    // reference stays valid because no batch is added below.
    PaintBatch& batch = BatchFor(surface, clip);
    const auto first = std::uint32_t(_list.vertices.size());
    const Vector2 perUnit = (surface.lowerRight - surface.upperLeft) / surface.area.Size();
    for (const Vector2& corner : corners) {
        const Vector2 fromUpperLeft(corner.x - surface.area.x, surface.area.Top() - corner.y);
        // Upright corners are already in the canvas's space and lack only the depth.
        const Vector3 position =
            _isUpright ? Vector3(corner, _space[3].z) : Vector3(_space * Vector4(corner, 0, 1));
        _list.vertices.push_back({position, surface.upperLeft + fromUpperLeft * perUnit, surface.color,
                                  corner - surface.center, surface.halfSize, surface.radius, surface.edge});
    }
    // A fan around the first corner, which works only for convex outlines: four corners give 0, 1,
    // 2 and 0, 2, 3.
    for (std::uint32_t i = 2; i < corners.size(); ++i) {
        _list.indices.push_back(first);
        _list.indices.push_back(first + i - 1);
        _list.indices.push_back(first + i);
    }
    batch.count += std::uint32_t(corners.size() - 2) * 3;
}

PaintBatch& Painter::BatchFor(const Surface& surface, const Rect* clip) {
    using Kind = PaintBatch::Kind;
    if (!_list.batches.empty()) {
        // Only the last batch can be continued, as joining an earlier one would change the order
        // of painting.
        PaintBatch& last = _list.batches.back();
        const bool sameClip = clip ? last.clips && last.clip == *clip : !last.clips;
        const bool same = last.kind == surface.kind && (!surface.texture || last.texture == *surface.texture);
        // Plain things can be drawn with a page of glyphs, whose first pixel is covered.
        if (sameClip && (same || (surface.kind == Kind::Plain && last.kind == Kind::Coverage)))
            return last;
        // The plain vertices already in the batch have a `uv` of 0, so they read the page's
        // covered first pixel and look as before.
        if (sameClip && surface.kind == Kind::Coverage && last.kind == Kind::Plain) {
            last.kind = Kind::Coverage;
            last.texture = *surface.texture;
            return last;
        }
    }
    PaintBatch batch;
    batch.kind = surface.kind;
    if (surface.texture)
        batch.texture = *surface.texture;
    batch.clips = clip != nullptr;
    if (clip)
        batch.clip = *clip;
    batch.first = std::uint32_t(_list.indices.size());
    return _list.batches.emplace_back(std::move(batch));
}

} // namespace Engine
