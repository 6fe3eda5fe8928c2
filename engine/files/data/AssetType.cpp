/*
 * Pairs each type an asset can be asked for as with the kinds it accepts and a function that turns
 * raw bytes into it. AssetTypeOf looks the pair up, and its read gives the content in a std::any
 * or an error that names the asset. The functions share no state, so they can run beside each
 * other.
 */
#include "engine/files/data/AssetType.h"

#include "engine/Template.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Movement.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/AssetLoad.h"
#include "engine/ui/Animator.h"

#include <map>

namespace Engine {

namespace {

// Wraps what a reader gives; an error gets the asset's name in front, as the reader wasn't told
// it.
template <class T> Result<std::any> AsContent(Result<T> read, const std::string& where) {
    if (!read)
        return Error(where + ": " + read.Why());
    return std::any(std::move(*read));
}

Result<std::any> ReadText(std::string bytes, const std::string&) { return std::any(std::move(bytes)); }

Result<TextureRef> ToTexture(const std::string& bytes) {
    Result<Picture> picture = ReadPicture(bytes);
    if (!picture)
        return Error(picture.Why());
    return std::make_shared<Texture>(std::move(*picture));
}

Result<std::any> ReadTexture(std::string bytes, const std::string& where) {
    return AsContent(ToTexture(bytes), where);
}

/// A picture gives one without a name.
Result<std::any> ReadSprite(std::string bytes, const std::string& where) {
    // Sprite descriptions are XML and begin with an angle bracket; all else is taken for a
    // picture.
    if (bytes.starts_with('<'))
        return AsContent(ReadSprites(bytes), where);
    const Result<TextureRef> texture = ToTexture(bytes);
    if (!texture)
        return Error(where + ": " + texture.Why());
    // A list of one, so that both branches leave the same type in the std::any, which any_cast
    // must name exactly.
    return std::any(std::vector<SpriteRef>{std::make_shared<Sprite>(*texture)});
}

Result<std::any> ReadMaterial(std::string bytes, const std::string& where) {
    return AsContent(Material::Parse(bytes), where);
}

Result<std::any> ReadModelFile(std::string bytes, const std::string& where) {
    return AsContent(ReadModel(bytes), where);
}

Result<std::any> ReadMovement(std::string bytes, const std::string& where) {
    return AsContent(Movement::Read(bytes), where);
}

Result<std::any> ReadTemplate(std::string bytes, const std::string& where) {
    Result<Template> read = Template::Parse(bytes, where);
    // Parse has been given the asset's name already, so none is put in front here.
    if (!read)
        return Error(read.Why());
    return std::any(std::move(*read));
}

template <class T> Result<std::any> ReadRecord(std::string bytes, const std::string& where) {
    return AsContent(Authored::ReadDocument<T>(bytes), where);
}

} // namespace

const AssetType& AssetTypeOf(std::type_index type) {
    static const std::map<std::type_index, AssetType> Types = {
        {typeid(std::string), {{"text"}, ReadText}},
        {typeid(TextAsset), {{"text"}, ReadText}}, // its name comes with the load
        {typeid(SpriteRef), {{"sprite", "texture"}, ReadSprite}},
        {typeid(TextureRef), {{"texture", "sprite"}, ReadTexture}},
        {typeid(Material), {{"material"}, ReadMaterial}},
        {typeid(ModelRef), {{"model"}, ReadModelFile}},
        {typeid(Template), {{"template"}, ReadTemplate}},
        {typeid(AnimationState), {{"clip"}, ReadRecord<AnimationState>}},
        {typeid(MovementRef), {{"movement"}, ReadMovement}},
        {typeid(AnimationController), {{"controller"}, ReadRecord<AnimationController>}},
    };
    // For a type that isn't listed, at throws std::out_of_range, so a new one needs an entry
    // above.
    return Types.at(type);
}

} // namespace Engine
