#pragma once

#include "authoring/drawing/pictures/Tracer.h"

namespace Drawing {

/// Head and chest in a body of glass.
Image DrawAnatomy(const ImageSize& size);

/// The chest alone.
Image DrawChest(const ImageSize& size);

/// Three people, each seen in another way.
Image DrawRooms(const ImageSize& size);

/// Heads before a dark wall: with all that the body has, with vessels, with nerves.
Image DrawWholeHead(const ImageSize& size);
Image DrawVesselsOfHead(const ImageSize& size);
Image DrawNervesOfHead(const ImageSize& size);

} // namespace Drawing
