/*
 * Adds a recorded handle to one image to UIInfoBase.
 */
#pragma once

#include "engine/ui/Image.h"
#include "ui/windows/UIInfoBase.h"

class ItemImageInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, ItemImageInfo, _ItemImage)

    Engine::Handle<Engine::Image> _ItemImage;
};
