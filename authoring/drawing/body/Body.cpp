#include "authoring/drawing/body/Body.h"

#include "authoring/drawing/body/Airway.h"
#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/body/Joints.h"
#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/Pelvis.h"
#include "authoring/drawing/body/SkullBones.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/Vessels.h"

namespace Drawing {

std::span<const Region> FirmRegions() {
    static constexpr Region Regions[] = {
        {"skull",
         [](float cell) {
             Parts parts = MakeSkull(cell);
             Append(parts, MakeJaw(cell));
             return parts;
         }},
        {"trunk-bones",
         [](float cell) {
             Parts parts = MakeSpine(cell);
             Append(parts, MakeRibs());
             parts.push_back(MakeBreastbone(cell));
             Append(parts, MakePelvis(cell));
             return parts;
         }},
        {"arm-bones", MakeArms},
        {"leg-bones",
         [](float cell) {
             Parts parts = MakeLegs(cell);
             Append(parts, MakeFeet(cell));
             return parts;
         }},
        {"joints", MakeJoints},
        {"heart", MakeHeart},
        {"vessels", [](float) { return MakeVessels(); }},
        {"airway", MakeAirway},
    };
    return Regions;
}

Parts MakeBody(float cell) {
    Parts parts;
    for (const Region& region : FirmRegions())
        Append(parts, region.make(cell));
    return parts;
}

} // namespace Drawing
