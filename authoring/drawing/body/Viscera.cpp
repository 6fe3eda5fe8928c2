#include "authoring/drawing/body/Viscera.h"

#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/Eyes.h"
#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Liver.h"
#include "authoring/drawing/body/Lungs.h"
#include "authoring/drawing/body/Pancreas.h"
#include "authoring/drawing/body/ReproductiveOrgans.h"
#include "authoring/drawing/body/SmallIntestine.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/body/Throat.h"

namespace Drawing {

namespace {

const Curve ThoracicDuct{{{0.6f, 112.0f, -1.8f, 0.28f},
                          {0.9f, 125.0f, -4.4f, 0.25f},
                          {0.4f, 138.0f, -3.8f, 0.25f},
                          {2.2f, 145.6f, -0.4f, 0.25f},
                          {3.8f, 144.8f, 2.4f, 0.25f}}};

/// Nodes like beans on a thread.
Mesh LymphNodes(const Curve& chain, int count) {
    Mesh nodes = Tube(chain, 40, 8);
    for (int i = 0; i < count; ++i) {
        const vec3 at(chain.At((float(i) + 0.5f) / float(count))), reach(0.3f, 0.5f, 0.25f);
        nodes.Append(Tube({{vec4(at - reach, 0.34f), vec4(at, 0.46f), vec4(at + reach, 0.34f)}}, 8, 12));
    }
    return nodes;
}

} // namespace

Parts MakeViscera(float cell) {
    Parts parts = MakeReproductiveOrgans(cell);
    Append(parts, MakeEyes(cell));
    Append(parts, MakeLungs(cell));
    Append(parts, MakeThroat(cell));
    Append(parts, MakeStomach(cell));
    Append(parts, MakeColon());
    Append(parts, MakeKidneys(cell));
    Append(parts, MakePancreas(cell));
    Append(parts, MakeLiver(cell));
    Append(parts, MakeSmallIntestine());
    parts.push_back({Tube(ThoracicDuct, 90, 10), Tissue::Organ, "06330010"});
    const Curve neck{{{5.0f, 156.8f, 2.3f, 0.12f}, {4.8f, 151.0f, 1.4f, 0.12f}, {4.2f, 146.4f, 1.4f, 0.12f}}};
    const Curve armpit{
        {{12.0f, 141.0f, 2.4f, 0.12f}, {14.8f, 137.4f, 0.6f, 0.12f}, {14.6f, 132.6f, -0.4f, 0.12f}}};
    const Curve groin{{{10.2f, 94.4f, 7.4f, 0.12f}, {7.2f, 90.6f, 7.4f, 0.12f}, {7.4f, 85.0f, 7.2f, 0.12f}}};
    AppendPair(parts, {LymphNodes(neck, 7), Tissue::Organ, "06220010"});
    AppendPair(parts, {LymphNodes(armpit, 6), Tissue::Organ, "06620010"});
    AppendPair(parts, {LymphNodes(groin, 6), Tissue::Organ, "06720010"});
    return parts;
}

} // namespace Drawing
