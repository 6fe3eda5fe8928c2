#pragma once

#include "engine/Math.h"
#include "engine/SceneObject.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// What a script's step points at: an object's name, a path of names, a shown text in double quotes, or "X,Y"
/// in pixels from the top left.
class ScriptTarget {
public:
    explicit ScriptTarget(std::string_view written);

    struct Place {
        std::optional<Vector2> point; // where a pointer gets to it, in pixels from the lower left
        std::string why;              // otherwise
        bool isThere = false;         // to be seen, at least
    };
    Place Find() const;

    /// Into and out of the script's own way to count pixels.
    static std::optional<Vector2> ReadPixel(std::string_view written);
    static std::string WritePixel(const Vector2& point);

private:
    std::vector<Handle<SceneObject>> Candidates() const;

    std::string _written;
    std::optional<Vector2> _pixel;
    std::string _text;
    std::vector<std::string> _path;
};

/// Names from the canvas down to the element, as in a target.
std::string PathOnCanvas(const SceneObject& element);

} // namespace Engine
