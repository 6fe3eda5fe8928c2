#pragma once

#include "authoring/drawing/body/VesselTree.h"

namespace Drawing {

/// The spinal nerves from the cord through the gaps between the vertebrae, and those that go on below the
/// ribs.
std::vector<VesselTree> NervesOfSpine();

/// The chain of ganglia on each side of the spine, with its links to the spinal nerves.
std::vector<VesselTree> SympatheticTrunks();

} // namespace Drawing
