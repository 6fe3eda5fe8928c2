#pragma once

#include "authoring/drawing/body/Part.h"
#include "authoring/drawing/pictures/Scene.h"

namespace Drawing {

Material MaterialOf(const Part& part);

/// The parts that `isWanted`, in their tissues' colours.
Scene MakeScene(const Parts& parts, const std::function<bool(const Part&)>& isWanted = {});

/// What a thing of glass consists of has no colour of its own.
Scene MakeGlassScene(Mesh mesh);

} // namespace Drawing
