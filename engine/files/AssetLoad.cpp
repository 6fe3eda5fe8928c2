#include "engine/files/AssetLoad.h"

#include "engine/drawing/Sprite.h"

#include <algorithm>

namespace Engine {

AssetLoad AssetLoad::Failed(std::string why) {
    const auto part = std::make_shared<Part>();
    part->why = std::move(why);
    part->ended.Happen();
    return AssetLoad({part});
}

bool AssetLoad::HasEnded() const {
    return std::ranges::all_of(_parts, [](const auto& part) { return part->ended.HasHappened(); });
}

const std::string& AssetLoad::Why() const {
    static const std::string none;
    const auto failed = std::ranges::find_if(_parts, [](const auto& part) { return !part->why.empty(); });
    return failed == _parts.end() ? none : (*failed)->why;
}

bool AssetLoad::CantBeKept() const {
    return std::ranges::any_of(_parts, [](const auto& part) { return part->cantBeKept; });
}

Wait AssetLoad::Ended() const {
    return Until([load = *this] { return load.HasEnded(); });
}

std::int64_t AssetLoad::Total() const {
    std::int64_t bytes = 0;
    for (const auto& part : _parts)
        bytes += part->total;
    return bytes;
}

std::int64_t AssetLoad::Received() const {
    std::int64_t bytes = 0;
    for (const auto& part : _parts)
        bytes += part->received;
    return bytes;
}

float AssetLoad::Fraction() const {
    if (HasEnded())
        return 1;
    const std::int64_t total = Total();
    return total > 0 ? float(double(Received()) / double(total)) : 0;
}

SpriteRef AssetLoad::FindSprite() const {
    const auto& sprites = std::any_cast<const std::vector<SpriteRef>&>(_parts.front()->content);
    if (sprites.size() == 1 && sprites.front()->name.empty()) { // a picture, which several assets may share
        const auto own = std::make_shared<Sprite>(*sprites.front());
        own->name = _name;
        return own;
    }
    const auto named =
        std::ranges::find(sprites, _name, [](const SpriteRef& sprite) { return sprite->name; });
    return named == sprites.end() ? nullptr : *named;
}

} // namespace Engine
