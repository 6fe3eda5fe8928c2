#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/ui/Graphic.h"

namespace Engine {

enum class ImageFill { None, Horizontal, Vertical, Radial };
ENUMERATION(ImageFill, None, Horizontal, Vertical, Radial)

/// A sprite or texture: plain, sliced, or filled up to a share. Without either a plain rectangle.
class Image : public Graphic {
public:
    RECORD_ON(Graphic, Image, _sprite, _keepAspect, _covers, _kept, _radius, _sliced, _piecesPerUnit, _fill,
              _fillAmount)

    const SpriteRef& Sprite() const { return _sprite; }
    void SetSprite(SpriteRef sprite);
    /// Shown instead of the sprite while there is one.
    void SetTexture(TextureRef texture);
    const TextureRef& Texture() const { return _texture; }
    void SetKeepAspect(bool keep);
    /// How far the picture lies beside its place, in shares of its size; the area stays.
    const Vector2& Shift() const { return _shift; }
    void SetShift(const Vector2& shift);
    /// The sliced border is divided by this.
    void SetPiecesPerUnit(float pieces);
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount);

    void Paint(Painter& painter) const override;
    float PreferredAlong(int axis) const override;

private:
    bool IsFramed() const { return _covers || _radius > 0; }
    void PaintPicture(Painter& painter, const TextureRef& picture, const Color& color) const;

    SpriteRef _sprite;
    TextureRef _texture;
    bool _keepAspect = false;
    bool _covers = false; // the whole area, and loses what doesn't fit; icons keep their own size
    float _kept = 1;      // which height of it then stays in sight, from its foot at 0 to its top
    float _radius = 0;    // of a picture's corners
    Vector2 _shift{0};
    bool _sliced = true;
    float _piecesPerUnit = 1;
    ImageFill _fill = ImageFill::None;
    float _fillAmount = 1;
};

} // namespace Engine
