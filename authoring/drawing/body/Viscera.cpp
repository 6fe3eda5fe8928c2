/*
 * Collects the inner organs from their makers into one list and hands the cell size on to those
 * that take one. Colon and small intestine go another way: their meshes pass through HoldByMuscles
 * before they join the rest.
 */
#include "authoring/drawing/body/Viscera.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/Eyes.h"
#include "authoring/drawing/body/InnerEar.h"
#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Liver.h"
#include "authoring/drawing/body/Lungs.h"
#include "authoring/drawing/body/Pancreas.h"
#include "authoring/drawing/body/ReproductiveOrgans.h"
#include "authoring/drawing/body/SmallIntestine.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/body/Throat.h"

namespace Drawing {

Parts MakeViscera(float cell) {
    Parts parts = MakeReproductiveOrgans(cell);
    Append(parts, MakeEyes(cell));
    Append(parts, MakeInnerEars());
    Append(parts, MakeLungs(cell));
    Append(parts, MakeThroat(cell));
    Append(parts, MakeStomach(cell));
    // These stay in a list of their own until the loop is done, so that it changes no other
    // organ's mesh.
    Parts bowel = MakeColon();
    Append(bowel, MakeSmallIntestine());
    for (Part& part : bowel)
        HoldByMuscles(part.mesh);
    Append(parts, std::move(bowel));
    Append(parts, MakeKidneys(cell));
    Append(parts, MakePancreas(cell));
    Append(parts, MakeLiver(cell));
    return parts;
}

} // namespace Drawing
