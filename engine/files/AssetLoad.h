#pragma once

#include "engine/Routine.h"

#include <any>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

class Sprite;
using SpriteRef = std::shared_ptr<const Sprite>;

struct TextAsset {
    std::string name; // as its catalogue has it
    std::string text;
};

/// A catalogue, an asset, or the files that one needs, on their way. Copies stand for the same load.
class AssetLoad {
public:
    /// What is loaded in one go. Others may wait for the same.
    struct Part {
        Moment ended;
        std::string why;                      // it failed; empty when it went well
        bool cantBeKept = false;              // it came, but this device has no place for it
        std::int64_t total = 0, received = 0; // bytes that had to be fetched
        std::any content;                     // of an asset
    };

    explicit AssetLoad(std::vector<std::shared_ptr<const Part>> parts, std::string name = {})
        : _parts(std::move(parts)), _name(std::move(name)) {}
    static AssetLoad Failed(std::string why);

    bool HasEnded() const;
    bool HasSucceeded() const { return HasEnded() && Why().empty(); }
    /// Why it failed.
    const std::string& Why() const;
    /// It failed because this device has no place for what came.
    bool CantBeKept() const;
    /// For routines: `co_await load.Ended()`.
    Wait Ended() const;

    /// Bytes that have to be fetched, as far as that is known by now, and those that have come.
    std::int64_t Total() const;
    std::int64_t Received() const;
    /// From 0 to 1.
    float Fraction() const;

    /// Of a load that has succeeded, and as the type that was asked for.
    template <class T> T Asset() const;

private:
    friend class RemoteAssets;
    SpriteRef FindSprite() const;

    std::vector<std::shared_ptr<const Part>> _parts;
    std::string _name; // the asset's own
};

template <class T> T AssetLoad::Asset() const {
    if constexpr (std::is_same_v<T, SpriteRef>)
        return FindSprite();
    else if constexpr (std::is_same_v<T, TextAsset>)
        return {_name, std::any_cast<const std::string&>(_parts.front()->content)};
    else
        return std::any_cast<const T&>(_parts.front()->content);
}

} // namespace Engine
