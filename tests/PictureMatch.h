#pragma once

#include "engine/drawing/Picture.h"

#include <string>

/// The share of pixels that anybody would call another colour.
double Difference(const Engine::Picture& a, const Engine::Picture& b);
/// On average over all colours, from 0 to 255.
float MeanDifference(const Engine::Picture& a, const Engine::Picture& b);
/// Compares with `tests/data/pictures/NAME.png`, but for what drivers do differently. Where it differs, the
/// picture is left in the system's folder for temporary files; look at it before you keep it as the new one.
void ExpectPicture(const Engine::Picture& picture, const std::string& name);
