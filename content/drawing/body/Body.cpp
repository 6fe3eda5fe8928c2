/*
 * Gathers the parts of the body into one list, from the skull down to the feet, then joints,
 * heart, vessels and airway. Makers of a single part go through push_back, those of several
 * through Append. The cell size doesn't reach the ribs, vessels and airway, and muscles aren't
 * added here.
 */
#include "content/drawing/body/Body.h"

#include "content/drawing/body/Arms.h"
#include "content/drawing/body/Chest.h"
#include "content/drawing/body/Foot.h"
#include "content/drawing/body/Joints.h"
#include "content/drawing/body/Legs.h"
#include "content/drawing/body/Organs.h"
#include "content/drawing/body/Pelvis.h"
#include "content/drawing/body/SkullBones.h"
#include "content/drawing/body/Spine.h"
#include "content/drawing/body/Vessels.h"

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
    parts.push_back(MakeHeart(cell));
    Append(parts, MakeVessels());
    Append(parts, MakeAirway());
    return parts;
}

} // namespace Drawing
