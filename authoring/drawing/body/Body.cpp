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

Parts MakeBody(float cell) {
    Parts parts = MakeSkull(cell);
    Append(parts, MakeJaw(cell));
    Append(parts, MakeSpine(cell));
    Append(parts, MakeRibs());
    parts.push_back(MakeBreastbone(cell));
    Append(parts, MakeArms(cell));
    Append(parts, MakePelvis(cell));
    Append(parts, MakeLegs(cell));
    Append(parts, MakeFeet(cell));
    Append(parts, MakeJoints(cell));
    Append(parts, MakeHeart(cell));
    Append(parts, MakeVessels());
    Append(parts, MakeAirway());
    return parts;
}

} // namespace Drawing
