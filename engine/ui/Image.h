#pragma once

#include "engine/Sprite.h"
#include "engine/ui/Graphic.h"

namespace Engine {

enum class ImageFill { None, Horizontal, Vertical, Radial };
ENUMERATION(ImageFill, None, Horizontal, Vertical, Radial)

/// A sprite or texture: plain, sliced, or filled up to a share. Without either a plain rectangle.
class Image : public Graphic {
public:
    RECORD_ON(Graphic, Image, _sprite, _keepAspect, _sliced, _piecesPerUnit, _fill, _fillAmount)

    const SpriteRef& Sprite() const { return _sprite; }
    void SetSprite(SpriteRef sprite);
    /// Shown instead of the sprite while there is one.
    void SetTexture(TextureRef texture);
    const TextureRef& Texture() const { return _texture; }
    void SetKeepAspect(bool keep);
    /// The sliced border is divided by this.
    void SetPiecesPerUnit(float pieces);
    float PiecesPerUnit() const { return _piecesPerUnit; }
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount);

    void Paint(Painter& painter) const override;
    float PreferredAlong(int axis) const override;

private:
    SpriteRef _sprite;
    TextureRef _texture;
    bool _keepAspect = false;
    bool _sliced = true;
    float _piecesPerUnit = 1;
    ImageFill _fill = ImageFill::None;
    float _fillAmount = 1;
};

} // namespace Engine
