/*
 * Writes the shown meshes as one JSON array by turning each renderer into an object and joining
 * the results. Describe builds an object from the renderer's path, its place in the world, its
 * cuts and its plain number properties, and the helpers above it format the parts.
 */
#include "engine/input/script/MeshList.h"

#include "engine/Text.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/files/JsonDocument.h"
#include "engine/input/script/ScriptTarget.h"

#include <algorithm>
#include <span>
#include <vector>

namespace Engine {

namespace {

std::string Numbers(std::span<const float> numbers) {
    std::string text;
    for (const float number : numbers)
        text += (text.empty() ? "" : ",") + ToText(number);
    return "[" + text + "]";
}
// Reads on from `x`, so the components have to lie next to each other in memory.
std::string Numbers(const Vector3& vector) { return Numbers({&vector.x, 3}); }
std::string Numbers(const Vector4& vector) { return Numbers({&vector.x, 4}); }

/// Textures and matrices have no short form.
std::string Properties(const MeshRenderer& renderer) {
    std::string text;
    for (const auto& [name, value] : renderer.Properties()) {
        std::string number;
        if (const float* single = std::get_if<float>(&value))
            number = ToText(*single);
        else if (const Vector4* four = std::get_if<Vector4>(&value))
            number = Numbers(*four);
        // A value that is neither a float nor a Vector4 leaves `number` empty and is skipped here.
        if (!number.empty() && name != "_EnableHover")
            text += "," + JsonQuoted(name) + ":" + number;
    }
    return text;
}

std::string Describe(const MeshRenderer& renderer) {
    const MeshPlace place = renderer.Place();
    const auto inWorld = [&](const Vector3& point) {
        return Numbers(Vector3(place.toWorld * Vector4(point, 1)));
    };
    std::string cuts;
    // The first cut in the chain goes under "cut", one behind it under "secondCut".
    for (const Cut* cut = renderer.Cut().get(); cut; cut = cut->second.get())
        cuts += (cuts.empty() ? ",\"cut\":" : ",\"secondCut\":") + Numbers(cut->InWorld());
    // Both corners are moved into the world by themselves, so under a rotation "from" can exceed
    // "to" on an axis.
    return "{\"path\":" + JsonQuoted(PathOnCanvas(renderer.Object())) +
           ",\"from\":" + inWorld(place.extent.low) + ",\"to\":" + inWorld(place.extent.high) + cuts +
           Properties(renderer) + "}";
}

} // namespace

std::string ListMeshes() {
    std::vector<std::string> meshes;
    for (const MeshRenderer* renderer : MeshRenderer::All()) {
        if (renderer->Mesh())
            meshes.push_back(Describe(*renderer));
    }
    // The path opens each text, so sorting goes by path first and the order of `All()` doesn't
    // show.
    std::ranges::sort(meshes);
    std::string text;
    for (const std::string& mesh : meshes)
        text += (text.empty() ? "" : ",") + mesh;
    return "[" + text + "]";
}

} // namespace Engine
