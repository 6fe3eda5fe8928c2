/*
 * Joins the pieces of the nervous system into one list, with each maker's parts moved in behind
 * those before. Only gyri, deep brain and lower brain are given the cell size; the other makers
 * take none.
 */
#include "authoring/drawing/body/Nerves.h"

#include "authoring/drawing/body/BodyNerves.h"
#include "authoring/drawing/body/CranialNerves.h"
#include "authoring/drawing/body/DeepBrain.h"
#include "authoring/drawing/body/Gyri.h"
#include "authoring/drawing/body/LowerBrain.h"
#include "authoring/drawing/body/Meninges.h"
#include "authoring/drawing/body/SpinalCord.h"

namespace Drawing {

Parts MakeNerves(float cell) {
    Parts parts = MakeGyri(cell);
    Append(parts, MakeDeepBrain(cell));
    Append(parts, MakeLowerBrain(cell));
    Append(parts, MakeMeninges());
    Append(parts, MakeCranialNerves());
    Append(parts, MakeSpinalCord());
    Append(parts, MakeBodyNerves());
    return parts;
}

} // namespace Drawing
