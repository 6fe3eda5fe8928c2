/*
 * Reads the sprites that an XML document names and loads their pictures when they are first
 * needed. `ReadSprites` makes a sprite of each child of the root and lets `Read` fill and check
 * it; the first mistake ends it all with its line number. Picture files aren't opened then but in
 * `Texture`, so a missing one shows up in the log, not as an error of the document.
 */
#include "engine/drawing/Sprite.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Template.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Assets.h"
#include "engine/files/XmlDocument.h"
#include "engine/text/IconPath.h"

#include <utility>

namespace Engine {

namespace {

/// Returns what is wrong, or nothing.
std::string Read(Sprite& sprite, const XmlElement& element) {
    const std::optional<Sprite::Kind> kind = FromName<Sprite::Kind>(element.Name());
    if (!kind)
        return "\"" + std::string(element.Name()) + "\" is no kind of sprite";
    // Comes from the element's name, as the record's fields don't include it.
    sprite.kind = *kind;
    if (std::string wrong = Authored::Read(sprite, {{}, element}, TemplateNames()); !wrong.empty())
        return wrong;
    if (sprite.name.empty())
        return "A sprite has a name";
    // Written as a negation so that a size that is no number is refused too.
    if (!(sprite.size.x > 0 && sprite.size.y > 0))
        return "A sprite has a size";
    // Equal means both are given or neither is.
    if (*kind == Sprite::Kind::Icon && sprite.glyph.empty() == sprite.path.empty())
        return "An icon has either a glyph or a path";
    // Parsed just to report a mistake now, with its line; the result isn't kept.
    const Result<IconPath> path = IconPath::Parse(sprite.path);
    return path ? "" : path.Why();
}

} // namespace

// Members are set in the order of their declaration. `size` stands before `_texture` there, so the
// texture is still in place when it is measured.
Sprite::Sprite(TextureRef texture)
    : kind(Kind::Picture), size(texture->Width(), texture->Height()), _texture(std::move(texture)),
      _isRead(true) {}

const TextureRef& Sprite::Texture() const {
    // The flag is set before the attempt, so a picture that fails is tried and logged once, and
    // later calls return null.
    if (std::exchange(_isRead, true))
        return _texture;
    const std::optional<std::string> bytes = Runtime::Current().Assets().Document(file);
    const Result<Picture> picture = bytes ? ReadPicture(*bytes) : Error("there is no such file");
    if (picture)
        _texture = std::make_shared<Engine::Texture>(*picture);
    else
        Log::Error("The picture " + file + " can't be shown: " + picture.Why());
    return _texture;
}

Result<std::vector<SpriteRef>> ReadSprites(std::string_view document) {
    const Result<XmlDocument> parsed = XmlDocument::Parse(document);
    if (!parsed)
        return Error(parsed.Why());
    std::vector<SpriteRef> sprites;
    for (const XmlElement& element : parsed->Root().Children()) {
        auto sprite = std::make_shared<Sprite>();
        if (const std::string wrong = Read(*sprite, element); !wrong.empty())
            return Error("line " + std::to_string(parsed->LineOf(element)) + ": " + wrong);
        sprites.push_back(std::move(sprite));
    }
    return sprites;
}

} // namespace Engine
