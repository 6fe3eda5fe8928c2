/*
 * Tells whether bytes can be used as an asset by reading them with the engine's own readers and
 * throwing the result away. CheckPayload looks the kind up in a table and calls its check; just
 * the error, if there is one, goes back to the caller.
 */
#include "authoring/builder/Payloads.h"

#include "engine/Runtime.h"
#include "engine/Template.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Movement.h"
#include "engine/drawing/Picture.h"
#include "engine/files/JsonDocument.h"
#include "engine/files/XmlDocument.h"
#include "engine/ui/Animator.h"

using namespace Engine;

namespace Content {

namespace {

using Path = std::filesystem::path;

// Drops the value that was read, so checks with different results fit one signature.
template <class T> Result<> Outcome(const Result<T>& read) { return read ? Result<>() : Error(read.Why()); }

// The extension decides, in lower case: other files than .xml and .json pass as they are.
Result<> CheckText(const std::string& bytes, const Path& file) {
    if (file.extension() == ".xml")
        return Outcome(XmlDocument::Parse(bytes));
    if (file.extension() == ".json")
        return Outcome(JsonDocument::Parse(bytes));
    return {};
}

// A sprite may be a document that describes several or a plain picture.
Result<> CheckSprite(const std::string& bytes, const Path& file) {
    return file.extension() == ".xml" ? Outcome(ReadSprites(bytes)) : Outcome(ReadPicture(bytes));
}

// Parsing comes first; Check then needs the scene of the running engine. Its failure gives a
// general message here.
Result<> CheckTemplate(const std::string& bytes, const Path& file) {
    const Result<Template> parsed = Template::Parse(bytes, file.string());
    if (!parsed)
        return Error(parsed.Why());
    return parsed->Check(Runtime::Current().Scene()) ? Result<>() : Error("the template has faults");
}

// The names are in lower case because CatalogueBuilder lowers the list's element names: "Material"
// finds "material". Icons have no line of their own, as they are checked as "sprite". A new kind
// needs a line here.
constexpr struct {
    std::string_view kind;
    Result<> (*check)(const std::string& bytes, const Path& file);
} Kinds[] = {
    {"text", CheckText},
    {"sprite", CheckSprite},
    {"texture", [](const std::string& bytes, const Path&) { return Outcome(ReadPicture(bytes)); }},
    {"material", [](const std::string& bytes, const Path&) { return Outcome(Material::Parse(bytes)); }},
    {"model", [](const std::string& bytes, const Path&) { return Outcome(ReadModel(bytes)); }},
    {"movement", [](const std::string& bytes, const Path&) { return Outcome(Movement::Read(bytes)); }},
    {"template", CheckTemplate},
    {"clip", [](const std::string& bytes,
                const Path&) { return Outcome(Authored::ReadDocument<AnimationState>(bytes)); }},
    {"controller", [](const std::string& bytes,
                      const Path&) { return Outcome(Authored::ReadDocument<AnimationController>(bytes)); }},
};

} // namespace

// An unknown kind is an error, so a misspelt element in a list is reported instead of being left
// out.
Result<> CheckPayload(std::string_view kind, const std::string& bytes, const Path& file) {
    for (const auto& known : Kinds) {
        if (known.kind == kind)
            return known.check(bytes, file);
    }
    return Error("\"" + std::string(kind) + "\" is no kind of asset");
}

} // namespace Content
