#pragma once

#include "authoring/drawing/body/Part.h"
#include "authoring/drawing/body/Vertebra.h"

#include <array>

namespace Drawing {

constexpr int NeckVertebrae = 7, ChestVertebrae = 12, LoinVertebrae = 5,
              AllVertebrae = NeckVertebrae + ChestVertebrae + LoinVertebrae;

/// The middles of the vertebrae's bodies, from the top.
const std::array<float, AllVertebrae>& VertebraHeights();

/// The middle of the spine at a height.
vec3 SpineAt(float height);

/// From the middle of a vertebra's body.
float FrontOfVertebra(int index);

const VertebraForm& FormOfVertebra(int index);

/// From the vertebra's own space to the body's.
mat4 PlaceOfVertebra(int index);

/// Of the lowest vertebra with the sacrum, in the body's space.
FacetJoint LowestFacetJoint();

/// Vertebrae and the discs between them.
Parts MakeSpine(float cell);

} // namespace Drawing
