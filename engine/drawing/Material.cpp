#include "engine/drawing/Material.h"

#include "engine/Template.h"
#include "engine/files/XmlDocument.h"

#include <optional>

namespace Engine {

namespace {

std::optional<Material::Value> ReadValue(std::string_view text) {
    if (const std::optional<Color> color = Authored::ReadColor(text))
        return Vector4(color->r, color->g, color->b, color->a);
    Vector4 numbers{0};
    switch (Authored::ReadNumbers(text, &numbers[0], 4)) {
    case 1:
        return numbers.x;
    case 2:
        return Vector2(numbers);
    case 3:
        return Vector3(numbers);
    case 4:
        return numbers;
    default:
        return std::nullopt;
    }
}

} // namespace

Result<Material> Material::Parse(std::string_view document) {
    const Result<XmlDocument> parsed = XmlDocument::Parse(document);
    if (!parsed)
        return Error(parsed.Why());
    const XmlElement root = parsed->Root();
    const std::string line = "line " + std::to_string(parsed->LineOf(root)) + ": ";
    const std::optional<std::string_view> shader = root.Attribute("shader");
    if (!shader)
        return Error(line + "a material has a shader");
    const std::string_view pass = root.Attribute("pass").value_or(NameOf(DrawingPass::Solid));
    const std::optional<DrawingPass> known = FromName<DrawingPass>(pass);
    if (!known)
        return Error(line + "there is no pass \"" + std::string(pass) + "\"");
    Material material(std::string(*shader), *known);
    for (const auto& [name, text] : root.Attributes()) {
        if (name == "shader" || name == "pass")
            continue;
        const std::optional<Value> value = ReadValue(text);
        if (!value)
            return Error(line + std::string(name) + ": \"" + std::string(text) +
                         "\" is neither a colour nor numbers");
        material.Set(std::string(name), *value);
    }
    return material;
}

} // namespace Engine
