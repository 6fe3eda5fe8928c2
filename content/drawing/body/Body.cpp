#include "content/drawing/body/Body.h"

#include "content/drawing/body/Arms.h"
#include "content/drawing/body/Chest.h"
#include "content/drawing/body/Organs.h"
#include "content/drawing/body/Skull.h"
#include "content/drawing/body/Spine.h"
#include "content/drawing/body/Vessels.h"

namespace Drawing {

Parts MakeBody(float cell) {
    Parts parts = MakeSkull(cell);
    Append(parts, MakeSpine(cell));
    Append(parts, MakeRibs());
    parts.push_back(MakeBreastbone(cell));
    Append(parts, MakeArms(cell));
    parts.push_back(MakeHeart(cell));
    Append(parts, MakeVessels());
    Append(parts, MakeAirway());
    return parts;
}

} // namespace Drawing
