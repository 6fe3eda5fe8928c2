#pragma once

#include "engine/Template.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <map>
#include <string>

namespace Brantor::Anatomy {

/// Of a list of thumbnails, by what they show.
std::map<std::string, std::string> ThumbnailAddresses(const std::string& list);

/// The star on a thumbnail, which keeps it among the favourites.
MenuToggleInfo& CreateStar(const Engine::Template& badge, ItemButtonInfo& thumbnail, bool isOn,
                           Engine::Action<bool> onSwitch);

} // namespace Brantor::Anatomy
