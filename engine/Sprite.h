#pragma once

#include "engine/Math.h"
#include "engine/Result.h"
#include "engine/Texture.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// `content/sprites.xml` names them all:
//     <Shape name="row" radius="8"/>                    a rounded rectangle, sharp at every size
//     <Shape name="ring" radius="8" border="2"/>        only its edge
//     <Shape name="shadow" radius="12" soft="36"/>      fading out over this distance, outside the rectangle
//     <Icon name="I0096" glyph="magnify"/>              a glyph of the icon font, by its name there
//     <Icon name="I0101" path="M12 2 ..." stroke="2"/>  or a path on the same 24 grid; filled without
//     `stroke` <Picture name="lobby" file="pictures/lobby.jpg" border="0 0 0 0"/>   below `content/`

namespace Engine {

/// A named picture of the interface.
class Sprite {
public:
    enum class Kind { Shape, Icon, Picture };

    std::string name;
    Kind kind = Kind::Shape;
    Vector2 size{24};  // natural, in canvas units; pictures: their pixels
    Vector4 border{0}; // left, bottom, right, top: what stays unscaled when sliced

    float radius = 0, edge = 0, soft = 0; // of a shape; `edge` 0: filled
    char32_t glyph = 0;                   // of an icon, in the icon font
    std::string path;
    float stroke = 0;
    mutable TextureRef texture; // of a picture, read when first drawn
    std::string file;
};
using SpriteRef = std::shared_ptr<const Sprite>;

/// Of a document as above.
Result<std::vector<SpriteRef>> ReadSprites(std::string_view document);

} // namespace Engine
