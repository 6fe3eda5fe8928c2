#pragma once

#include "engine/Record.h"

#include <vector>

namespace Brantor::Ultrasound {

/// Rooms send both of these by their numbers.
enum class USProbesIDs { Curved, Linear, Cardiac };
ENUMERATION(USProbesIDs, Curved, Linear, Cardiac)
enum class ProbeSettings { Depth, Noise, Attenuation };
ENUMERATION(ProbeSettings, Depth, Noise, Attenuation)

/// What can be set for a type of probe, and where it begins. Depths are half of what is seen, in metres.
struct USProbeSet {
    USProbesIDs Probe = USProbesIDs::Curved;
    float DefaultDepth = 0, DefaultNoiseOpacity = 0, DefaultShadowIntensity = 0;
    float MaxDepth = 0, MaxNoiseOpacity = 0, MaxShadowIntensity = 0;
    float MinDepth = 0, MinNoiseOpacity = 0, MinShadowIntensity = 0;
    RECORD(USProbeSet, Probe, DefaultDepth, DefaultNoiseOpacity, DefaultShadowIntensity, MaxDepth,
           MaxNoiseOpacity, MaxShadowIntensity, MinDepth, MinNoiseOpacity, MinShadowIntensity)
};

struct USProbesSettings {
    std::vector<USProbeSet> Probes;
    RECORD(USProbesSettings, Probes)
};

} // namespace Brantor::Ultrasound
