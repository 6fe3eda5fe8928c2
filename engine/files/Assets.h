#pragma once

#include "engine/Result.h"
#include "engine/Template.h"

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

class Sprite;
using SpriteRef = std::shared_ptr<const Sprite>;

/// What an author made: the documents under `content/`. They are built into the program; where the folder
/// itself is found beside the sources, it is read instead, so that a change shows at the next start.
class Assets {
public:
    Assets();
    ~Assets();

    /// By path below `content/` ("themes.xml").
    std::optional<std::string> Document(const std::string& path) const;
    /// Paths of all documents in a folder, sorted.
    std::vector<std::string> DocumentsIn(const std::string& folder) const;
    /// "DialogueWindow" is `content/templates/DialogueWindow.xml`. A missing or broken one is logged and
    /// empty.
    Engine::Template Template(const std::string& name);
    /// Null when there is none of that name.
    SpriteRef Sprite(const std::string& name);
    const std::map<std::string, SpriteRef>& Sprites();

    /// A record as an author wrote it: an element whose attributes and child elements are its members, with
    /// values as in templates. A missing or broken document is an error. `base="data/all.xml"` on its first
    /// element reads that one before: it changes its values and adds to its lists.
    template <class T> Result<T> Read(const std::string& path);

private:
    template <class T> Result<> ReadInto(T& value, const std::string& path);

    class Names final : public TemplateNames {
    public:
        explicit Names(Assets& assets) : _assets(assets) {}
        SpriteRef FindSprite(std::string_view name) const override {
            return _assets.Sprite(std::string(name));
        }
        Engine::Template FindTemplate(std::string_view name) const override {
            return _assets.Template(std::string(name));
        }

    private:
        Assets& _assets;
    };

    std::map<std::string, Engine::Template> _templates;
    std::map<std::string, SpriteRef> _sprites;
    bool _spritesAreRead = false;
};

template <class T> Result<T> Assets::Read(const std::string& path) {
    T value{};
    if (const Result<> read = ReadInto(value, path); !read)
        return Error(read.Why());
    return value;
}

template <class T> Result<> Assets::ReadInto(T& value, const std::string& path) {
    const std::optional<std::string> text = Document(path);
    if (!text)
        return Error("There is no document \"" + path + "\"");
    const Result<XmlDocument> document = XmlDocument::Parse(*text);
    if (!document)
        return Error(path + ", " + document.Why());
    if (const auto base = document->Root().Attribute(Authored::BaseDocument)) {
        if (Result<> read = ReadInto(value, std::string(*base)); !read)
            return read;
    }
    const std::string wrong = Authored::Read(value, {{}, document->Root()}, Names(*this));
    if (!wrong.empty())
        return Error(path + ": " + wrong);
    return {};
}

} // namespace Engine
