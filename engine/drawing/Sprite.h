#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "engine/drawing/Texture.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// `content/sprites.xml` names them all:
//     <Shape name="row" radius="8"/>                    a rounded rectangle, sharp at every size
//     <Shape name="ring" radius="8" rim="2"/>           only its edge
//     <Shape name="shadow" radius="12" soft="36"/>      blurred over this distance to both sides of its edge
//     <Shape name="header" radius="12" beyond="0 12 0 0"/>   goes on below its lower side, so that is square
//     <Shape name="mark" fill="0.16" border="4 0 0 0" bar="28"/>   a tint, with a solid bar at the left side
//     <Icon name="I0096" glyph="magnify"/>              a glyph of the icon font, by its name there
//     <Icon name="I0101" path="M12 2 ..."/>             or a path on the same 24 grid
//     <Icon name="I0102" path="M12 2 ..." stroke="2"/>  that is filled, or drawn as a line of this width
//     <Picture name="lobby" file="pictures/lobby.jpg" size="640 400"/>    below `content/`
// Each may have a `color` of its own, which the element's is multiplied with.

namespace Engine {

/// A named picture of the interface.
class Sprite {
public:
    enum class Kind { Shape, Icon, Picture };

    Sprite() = default;
    /// All of a picture that is there already.
    explicit Sprite(TextureRef texture);

    std::string name;
    Kind kind = Kind::Shape;
    Vector2 size{24}; // natural, in canvas units
    /// Left, bottom, right, top. Of a picture, in its pixels: what stays unscaled when sliced.
    Vector4 border{0};
    Color color;

    float radius = 0, rim = 0, soft = 0; // of a shape; `rim` 0: filled
    Vector4 beyond{0};                   // how far it goes on, unseen: left, bottom, right, top
    float fill = 1;                      // its opacity but for its bars
    float bar = 0;                       // their length, in the middle of each side that has a border

    std::string glyph, path; // of an icon: one or the other
    float stroke = 0;

    std::string file; // of a picture
    /// The picture itself, read when it is first asked for. Null when that fails.
    const TextureRef& Texture() const;

    RECORD(Sprite, name, size, color, radius, rim, soft, beyond, fill, bar, glyph, path, stroke, file, border)

private:
    mutable TextureRef _texture;
    mutable bool _isRead = false;
};
ENUMERATION(Sprite::Kind, Shape, Icon, Picture)
using SpriteRef = std::shared_ptr<const Sprite>;

/// Of a document as above.
Result<std::vector<SpriteRef>> ReadSprites(std::string_view document);

} // namespace Engine
