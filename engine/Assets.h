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

private:
    std::map<std::string, Engine::Template> _templates;
    std::map<std::string, SpriteRef> _sprites;
};

} // namespace Engine
