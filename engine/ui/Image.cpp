#include "engine/ui/Image.h"

#include <algorithm>

namespace Engine {

namespace {

/// The largest part of the area with these proportions, in its middle.
Rect WithAspect(const Rect& area, const Vector2& size) {
    if (size.x <= 0 || size.y <= 0)
        return area;
    const float scale = std::min(area.width / size.x, area.height / size.y);
    const Vector2 fitted = size * scale, corner = area.Center() - fitted / 2.0f;
    return {corner.x, corner.y, fitted.x, fitted.y};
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
    if (_texture) {
        const Vector2 size{_texture->Width(), _texture->Height()};
        return painter.Draw(_texture, _keepAspect ? WithAspect(area, size) : area, color);
    }
    if (!_sprite)
        return painter.Fill({area.x, area.y, area.width * shown.width, area.height * shown.height}, color);
    if (_fill == ImageFill::Radial)
        return painter.DrawRadial(*_sprite, _keepAspect ? WithAspect(area, _sprite->size) : area, color,
                                  _fillAmount);
    const SpriteFit fit = _keepAspect ? SpriteFit::KeepAspect
                          : _sliced   ? SpriteFit::Sliced
                                      : SpriteFit::Stretched;
    painter.Draw(*_sprite, area, color, fit, _piecesPerUnit, shown);
}

float Image::PreferredAlong(int axis) const {
    if (_texture)
        return float(axis == 0 ? _texture->Width() : _texture->Height());
    if (!_sprite)
        return 0;
    const Vector4& border = _sprite->border;
    const bool hasBorder = border != Vector4(0);
    if (_sliced && !_keepAspect &&
        (hasBorder || _sprite->kind == Sprite::Kind::Shape)) // fits any size beyond
        return (axis == 0 ? border.x + border.z : border.y + border.w) / std::max(_piecesPerUnit, 1e-3f);
    return _sprite->size[axis];
}

} // namespace Engine
