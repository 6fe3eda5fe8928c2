#pragma once

#include "engine/drawing/Picture.h"

/// Goes on beyond the sides of a picture where these show nothing but background, until it has this width to
/// its height. So a frame of that form cuts nothing off.
Engine::Picture FramedPicture(const Engine::Picture& picture, float aspect);
