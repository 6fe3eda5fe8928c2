/*
 * Gives out embedded documents under content/ and what is made of them. Templates and sprites are
 * read when first asked for and then kept in maps without a lock, so later calls only look them
 * up.
 */
#include "engine/files/Assets.h"

#include "engine/Log.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/Embedded.h"

namespace Engine {

Assets::Assets() = default;
Assets::~Assets() = default;

std::optional<std::string> Assets::Document(const std::string& path) const {
    return ReadEmbedded("content/" + path);
}

std::vector<std::string> Assets::DocumentsIn(const std::string& folder) const {
    std::vector<std::string> paths = EmbeddedIn("content/" + folder);
    // Without the prefix each path can go straight into Document, which adds it again.
    for (std::string& path : paths)
        path.erase(0, std::string_view("content/").size());
    return paths;
}

Template Assets::Template(const std::string& name) {
    const auto known = _templates.find(name);
    if (known != _templates.end())
        return known->second;
    const std::string path = "templates/" + name + ".xml";
    Engine::Template found;
    if (const std::optional<std::string> text = Document(path)) {
        if (Result<Engine::Template> parsed = Engine::Template::Parse(*text, "content/" + path))
            found = *parsed;
        else
            Log::Error(parsed.Why());
    } else {
        Log::Error("There is no template \"" + name + "\"");
    }
    // An empty template is kept too, so a missing or broken one is looked for and logged just
    // once.
    return _templates[name] = found;
}

SpriteRef Assets::Sprite(const std::string& name) {
    const auto found = Sprites().find(name);
    return found == _sprites.end() ? nullptr : found->second;
}

const std::map<std::string, SpriteRef>& Assets::Sprites() {
    // Marked as read before trying, so a missing or broken sprites.xml isn't tried again.
    if (std::exchange(_spritesAreRead, true))
        return _sprites;
    const std::optional<std::string> text = Document("sprites.xml");
    if (!text)
        return _sprites;
    if (const Result<std::vector<SpriteRef>> sprites = ReadSprites(*text)) {
        // Of two sprites with one name the later wins.
        for (const SpriteRef& sprite : *sprites)
            _sprites[sprite->name] = sprite;
    } else {
        Log::Error("content/sprites.xml: " + sprites.Why());
    }
    return _sprites;
}

} // namespace Engine
