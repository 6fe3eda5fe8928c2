#include "core/content/RemoteContentLoader.h"

#include "engine/Assets.h"
#include "engine/Runtime.h"
#include "engine/Sprite.h"

#include <optional>

using namespace Engine;

namespace {

template <class T> std::optional<T> Find(Assets& assets, const std::string& address) {
    if constexpr (std::is_same_v<T, std::string>) {
        return assets.Document(address);
    } else {
        T found;
        if constexpr (std::is_same_v<T, SpriteRef>)
            found = assets.Sprite(address);
        else
            found = assets.Template(address);
        return found ? std::optional<T>(found) : std::nullopt;
    }
}

template <class T> std::vector<T> FindAll(Assets& assets, const std::string& label) {
    std::vector<T> found;
    if constexpr (std::is_same_v<T, SpriteRef>) {
        if (label != "whiteicons")
            return found;
        for (const auto& [name, sprite] : assets.Sprites()) {
            if (sprite->kind == Sprite::Kind::Icon)
                found.push_back(sprite);
        }
    }
    return found;
}

} // namespace

template <class T>
Routine RemoteContentLoader::LoadAsset(std::string addresstoasset, Action<const T&> callbackOnAsset) {
    if (const std::optional<T> asset = Find<T>(Runtime::Current().Assets(), addresstoasset))
        callbackOnAsset(*asset);
    co_return;
}

template <class T>
Routine RemoteContentLoader::LoadAssetsByLabels(std::vector<std::string> addresstoasset,
                                                Action<const std::vector<std::vector<T>>&> loadasset) {
    std::vector<std::vector<T>> lists;
    for (const std::string& label : addresstoasset)
        lists.push_back(FindAll<T>(Runtime::Current().Assets(), label));
    loadasset(lists);
    co_return;
}

template Routine RemoteContentLoader::LoadAsset(std::string, Action<const std::string&>);
template Routine RemoteContentLoader::LoadAsset(std::string, Action<const SpriteRef&>);
template Routine RemoteContentLoader::LoadAsset(std::string, Action<const Template&>);
template Routine RemoteContentLoader::LoadAssetsByLabels(std::vector<std::string>,
                                                         Action<const std::vector<std::vector<SpriteRef>>&>);
