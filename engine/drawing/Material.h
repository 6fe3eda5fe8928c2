#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <variant>

namespace Engine {

class Texture;
using TextureRef = std::shared_ptr<Texture>;
class Texture3D;
using Texture3DRef = std::shared_ptr<Texture3D>;

/// Meshes are drawn in this order, as what is clear lies over what it lets through. A volume is a box through
/// which the shader follows its rays; it gets `solidDepths`, those of what stands before or in it, and
/// `fromClip`, which leads from there into the mesh's space. At rest the camera shows the mean of several
/// pictures; `rayStart`, from 0 to 1, is another share of a step in each of them. Pixels may be drawn
/// `rowsAside` rows above where they are in the picture. Of glass and outlines only the nearest surface
/// shows.
enum class DrawingPass { Solid, Volume, Glass, Outline };
ENUMERATION(DrawingPass, Solid, Volume, Glass, Outline)

/// A shader and the values it is given, by the names that stand in its source. Keywords switch parts of it
/// on.
class Material {
public:
    using Value = std::variant<float, int, Vector2, Vector3, Vector4, Matrix4, TextureRef, Texture3DRef>;
    using ValuesByName = std::map<std::string, Value>;

    explicit Material(std::string shader, DrawingPass pass = DrawingPass::Solid)
        : _shader(std::move(shader)), _pass(pass) {}
    /// `<Material shader="surface" pass="Glass" _Color="#DDD0B6" _Roughness="0.58"/>`: colours, or one to
    /// four numbers. Without a pass it is solid.
    static Result<Material> Parse(std::string_view document);

    const std::string& Shader() const { return _shader; }
    DrawingPass Pass() const { return _pass; }
    void Set(const std::string& property, Value value) { _values[property] = std::move(value); }
    void Set(const std::string& property, const Color& color) {
        Set(property, Vector4(color.r, color.g, color.b, color.a));
    }
    const ValuesByName& Values() const { return _values; }
    /// Null where it isn't given, or of another kind.
    template <class Kind> const Kind* Find(const std::string& property) const {
        const auto found = _values.find(property);
        return found == _values.end() ? nullptr : std::get_if<Kind>(&found->second);
    }
    void EnableKeyword(const std::string& keyword) { _keywords.insert(keyword); }
    const std::set<std::string>& Keywords() const { return _keywords; }

private:
    std::string _shader;
    DrawingPass _pass;
    ValuesByName _values;
    std::set<std::string> _keywords;
};

} // namespace Engine
