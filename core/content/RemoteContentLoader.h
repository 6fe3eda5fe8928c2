#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/Template.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Sprite;
using SpriteRef = std::shared_ptr<const Sprite>;
} // namespace Engine

/// Gives the content that is known by an address or a label: sprites, templates, and texts as `std::string`.
class RemoteContentLoader {
public:
    /// A missing asset calls nothing back; the routine ends all the same.
    template <class T>
    static Engine::Routine LoadAsset(std::string addresstoasset, Engine::Action<const T&> callbackOnAsset);
    /// One list for each label, in the order of the labels. An unknown label's list is empty.
    template <class T>
    static Engine::Routine LoadAssetsByLabels(std::vector<std::string> addresstoasset,
                                              Engine::Action<const std::vector<std::vector<T>>&> loadasset);
};
