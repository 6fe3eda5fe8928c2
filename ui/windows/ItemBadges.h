#pragma once

#include "ui/windows/ItemButtonInfo.h"

/// Gives the places for small buttons and badges on a file's thumbnail the size that is needed where fingers
/// are used.
void SizeBadges(const ItemButtonInfo& item);
