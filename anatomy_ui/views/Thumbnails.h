#pragma once

#include "engine/Template.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <map>
#include <string>

namespace Brantor::Anatomy {

/// Of a list of thumbnails, by what they show.
std::map<std::string, std::string> ThumbnailAddresses(const std::string& list);

/// Gives a new thumbnail the name and the picture of what it shows. Its border is left to the one that is
/// chosen, so the pointer only lights it up.
ItemButtonInfo& SetUpThumbnail(Engine::SceneObject& thumbnail, const std::string& id,
                               const std::map<std::string, std::string>& addresses);

/// The star on a thumbnail, which keeps it among the favourites.
MenuToggleInfo& CreateStar(const Engine::Template& badge, ItemButtonInfo& thumbnail, bool isOn,
                           Engine::Action<bool> onSwitch);

} // namespace Brantor::Anatomy
