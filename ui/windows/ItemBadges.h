#pragma once

#include "engine/Template.h"
#include "ui/windows/ItemButtonInfo.h"

#include <string>

/// Gives the places for small buttons and badges on a thumbnail the size that the interface data wants.
void SizeBadges(const ItemButtonInfo& item);
/// A small button in one of the thumbnail's columns.
Engine::SceneObject& AddBadge(const Engine::Template& badge, const ItemButtonInfo& item,
                              Engine::Transform& column, const std::string& icon, Engine::Action<> onClicked);
