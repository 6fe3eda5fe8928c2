#pragma once

#include "engine/drawing/Material.h"

#include <map>
#include <set>
#include <string>
#include <string_view>

namespace Engine {

class DeviceTextures;

/// One compiled variant of a shader.
struct Program {
    unsigned id = 0;            // 0: it couldn't be compiled
    bool isForBothEyes = false; // it has the block `Eyes`, whose buffer is bound to 0
    /// Where a value goes; -1 when the source doesn't use it.
    int PlaceOf(const std::string& value) const;
    /// Where a texture is bound for it; -1 when the source doesn't use it.
    int UnitOf(const std::string& texture) const;

private:
    friend class Shaders;

    struct Property {
        int place, unit;
        Material::Value current; // as the driver keeps it; of a texture only the kind
    };

    mutable std::map<std::string, int> _places;
    std::map<std::string, int> _units;           // each texture has its own, as two kinds can't share one
    std::map<std::string, Property> _properties; // all that materials have set so far, and textures
};

/// The sources under `shaders/`, compiled when first drawn with. "glow" is `glow.frag` with `glow.vert`, or
/// with `screen.vert`, which covers the whole target.
class Shaders {
public:
    ~Shaders();

    const Program& Find(const std::string& shader, const std::set<std::string>& keywords = {});
    /// Makes it current with all its values, before which the others stand; those that neither names are 0.
    /// Null when it can't be drawn with. The keywords are added to the material's.
    const Program* Use(const Material& material, DeviceTextures& textures,
                       const std::set<std::string>& keywords = {}, const Material::ValuesByName& before = {});

private:
    Program& Compiled(const std::string& shader, const std::set<std::string>& keywords);

    std::map<std::string, Program> _programs; // by name and keywords
};

} // namespace Engine
