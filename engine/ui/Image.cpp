/*
 * Paints a texture, a sprite or a plain colour into its rectangle, and tells layouts the size it
 * would like. Setters ignore equal values and announce a new size only where PreferredAlong may
 * answer differently, else just a new look. Paint picks the first case that fits, so the order of
 * its checks decides; pictures go on to PaintPicture, which crops and shifts them.
 */
#include "engine/ui/Image.h"

#include <algorithm>

namespace Engine {

namespace {

/// The part of a picture of this size that has the area's proportions: of one that is too wide the middle, of
/// one that is too high what lies around that height.
Rect Covering(const Vector2& size, const Rect& area, float height) {
    // A picture of 200 by 100 in a square area is 2 times too wide and shows {0.25, 0, 0.5, 1}.
    // One of 100 by 200 shows half its height, starting at half of the given height. No side may
    // be 0.
    const float tooWide = size.x * area.height / (size.y * area.width);
    const Vector2 part(std::min(1 / tooWide, 1.0f), std::min(tooWide, 1.0f));
    return {(1 - part.x) / 2, (1 - part.y) * height, part.x, part.y};
}

} // namespace

void Image::SetSprite(SpriteRef sprite) {
    if (sprite == _sprite)
        return;
    _sprite = std::move(sprite);
    MarkChanged(News::Size);
}

void Image::SetTexture(TextureRef texture) {
    if (texture == _texture)
        return;
    _texture = std::move(texture);
    MarkChanged(News::Size);
}

void Image::SetKeepAspect(bool keep) {
    if (keep == _keepAspect)
        return;
    _keepAspect = keep;
    MarkChanged();
}

void Image::SetShift(const Vector2& shift) {
    const Vector2 moved = glm::abs(shift - _shift) * Area().Size();
    // The shift is a share of the area. The old one is kept on return, so small steps add up: at
    // 200 wide, going on by 0.002 each time is drawn at the third step, with 1.2 units.
    if (std::max(moved.x, moved.y) < 1)
        return; // nobody would see it in a slow, soft picture, and each step has the whole screen drawn
    _shift = shift;
    MarkChanged();
}

void Image::SetPiecesPerUnit(float pieces) {
    if (pieces == _piecesPerUnit)
        return;
    _piecesPerUnit = pieces;
    MarkChanged(News::Size);
}

void Image::SetFillAmount(float amount) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (amount == _fillAmount)
        return;
    _fillAmount = amount;
    MarkChanged();
}

void Image::Paint(Painter& painter) const {
    const Color color = ShownColor();
    if (color.a <= 0 || (_fill != ImageFill::None && _fillAmount <= 0))
        return;
    const Rect area = Area().LocalRect();
    Rect shown{0, 0, 1, 1};
    if (_fill == ImageFill::Horizontal)
        shown.width = _fillAmount;
    if (_fill == ImageFill::Vertical)
        shown.height = _fillAmount;
    // A texture goes before a sprite, here as in PreferredAlong.
    if (_texture)
        return PaintPicture(painter, _texture, color);
    if (!_sprite)
        return painter.Fill({area.x, area.y, area.width * shown.width, area.height * shown.height}, color);
    if (IsFramed() && _sprite->kind == Sprite::Kind::Picture)
        return PaintPicture(painter, _sprite->Texture(), color * _sprite->color);
    if (_covers && _sprite->kind == Sprite::Kind::Icon) {
        // Centred at its own size: 32 by 32 in an area of 100 by 40 starts 34 in and 4 up.
        const Vector2 corner = area.Center() - _sprite->size / 2.0f;
        return painter.Draw(*_sprite, {corner.x, corner.y, _sprite->size.x, _sprite->size.y}, color);
    }
    if (_fill == ImageFill::Radial)
        return painter.DrawRadial(*_sprite, _keepAspect ? area.WithAspect(_sprite->size) : area, color,
                                  _fillAmount);
    const SpriteFit fit = _keepAspect ? SpriteFit::KeepAspect
                          : _sliced   ? SpriteFit::Sliced
                                      : SpriteFit::Stretched;
    painter.Draw(*_sprite, area, color, fit, _piecesPerUnit, shown);
}

void Image::PaintPicture(Painter& painter, const TextureRef& picture, const Color& color) const {
    const Rect area = Area().LocalRect();
    // Covering divides by the area's width, so empty areas must end here.
    if (!picture || !(area.width > 0 && area.height > 0))
        return;
    const Vector2 size(picture->Width(), picture->Height());
    Rect shown = _covers ? Covering(size, area, _kept) : Rect{0, 0, 1, 1};
    // The visible part moves against the shift, so the picture itself moves along with it.
    shown.x -= _shift.x;
    shown.y -= _shift.y;
    painter.Draw(picture, _keepAspect ? area.WithAspect(size) : area, color, shown, _radius);
}

float Image::PreferredAlong(int axis) const {
    if (_texture)
        return float(axis == 0 ? _texture->Width() : _texture->Height());
    if (!_sprite)
        return 0;
    const Vector4& border = _sprite->border;
    const bool hasBorder = border != Vector4(0);
    // Only the borders need room, as the middle stretches: two of 10 at 2 pieces per unit ask for
    // 10. The lower bound prevents a division by zero.
    if (_sliced && !_keepAspect &&
        (hasBorder || _sprite->kind == Sprite::Kind::Shape)) // fits any size beyond
        return (axis == 0 ? border.x + border.z : border.y + border.w) / std::max(_piecesPerUnit, 1e-3f);
    return _sprite->size[axis];
}

} // namespace Engine
