/*
 * Gives the shape of a vertebra as functions of a point: below 0 it lies in the bone, above 0
 * outside, and the value is a rough distance. Rods, balls and plates are merged by Join, trimmed
 * by Overlap and hollowed by Carve, with measures from one VertebraForm. Paired parts take a point
 * that OnLeft has folded to the left half, so they are described once. The form's `spineOutline`
 * must be set before Vertebra or Axis is called, since SpinousProcess cuts its blade from it. The
 * landmark functions share their places with the shapes, so both move together.
 */
#include "authoring/drawing/body/Vertebra.h"

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

// Both bones of a joint stand back this far from its plane, which leaves a gap of 0.04 between
// them.
constexpr float Cartilage = 0.02f; // on each facet

/// Flattened from side to side.
float Tall(vec3 p, vec3 from, vec3 to, float start, float end, float tallness) {
    // Squeezing the height makes a round rod come out taller: with a radius of 0.5 and a tallness
    // of 1.5, a level rod reaches 0.75 up and down but still 0.5 sideways. For a tallness above 1
    // the squeezed distance is never longer than the real one.
    const vec3 flat(1, 1 / tallness, 1);
    return Rod(p * flat, from * flat, to * flat, start, end);
}

/// Around the cord, in every cross-section.
float Canal(vec3 p, const VertebraForm& form) {
    // Height plays no part, so the canal runs on endlessly up and down. The ellipse's value is
    // scaled by its shorter half axis to resemble a distance: with half axes of 1.0 and 0.8 the
    // middle gives -0.8, the rim 0.
    const vec2 q(p.x / form.CanalNarrowing(p.z), p.z - form.CanalMiddle());
    return (length(q / form.canal) - 1) * min(form.canal.x, form.canal.y);
}

/// Below 0 on the side of the lower vertebra.
float AcrossJoint(vec3 left, const FacetJoint& joint) { return dot(left - joint.middle, joint.facing); }

// For the upper processes: in the joint above, this vertebra is the lower one, so it keeps what
// lies at least `Cartilage` below the plane.
float BelowFacet(float process, vec3 left, const FacetJoint& joint) {
    return Overlap(process, AcrossJoint(left, joint) + Cartilage, 0.08f);
}

// For the lower processes: in the joint below, this vertebra is the upper one and keeps the other
// side of the plane.
float AboveFacet(float process, vec3 left, const FacetJoint& joint) {
    return Overlap(process, Cartilage - AcrossJoint(left, joint), 0.08f);
}

/// A thick shield that faces the joint; `middle` lies on its facet.
float Shield(vec3 left, vec3 middle, vec3 into, float thickness) {
    // The box's centre is pushed by `thickness` from the facet into the bone, and its axes are
    // built around `into`. That direction must not be vertical, or the cross product vanishes and
    // `aside` has no direction.
    const vec3 way = left - middle - into * thickness, aside = normalize(cross(into, vec3(0, 1, 0)));
    return Box({dot(way, aside), dot(way, cross(aside, into)), dot(way, into)},
               {0.60f, 0.74f, 0.85f * thickness}, 0.30f);
}

// Shared with LandmarksOfVertebra. The joint's facing looks out of this vertebra here, so going
// against it leads into the bone, and the added offset leads backwards.
vec3 MammillaryProcess(const FacetJoint& above) {
    return above.middle - above.facing * 0.70f + vec3(0.05f, 0.05f, -0.50f);
}

/// In the loin, the upper ones hold the next vertebra's lower ones between them.
float JointProcessesOfLoin(vec3 left, const VertebraForm& form) {
    const auto& [above, facingAbove] = form.above;
    const auto& [below, facingBelow] = form.below;
    const float h = form.halfHeight, back = form.CanalBack();
    const vec3 root(form.canal.x + 0.42f, 0.25f * h, form.CanalMiddle() - 0.25f);
    const vec3 plate(form.canal.x * 0.62f, -0.25f * h, back - 0.05f);
    const vec3 upperShield = above + vec3(0, 0.10f, 0), lowerShield = below - vec3(0, 0.05f, 0);
    // A joint's facing looks out of its lower vertebra. Minus at the joint above and plus at the
    // joint below therefore both lead into this vertebra's own bone.
    float upper = Join(Shield(left, upperShield, -facingAbove, 0.40f),
                       Rod(left, root, upperShield - facingAbove * 0.45f, 0.46f, 0.42f), 0.4f);
    upper = Join(upper, Ellipsoid(left - MammillaryProcess(form.above), {0.30f, 0.48f, 0.32f}), 0.3f);
    const float lower = Join(Shield(left, lowerShield, facingBelow, 0.38f),
                             Rod(left, plate, lowerShield + facingBelow * 0.40f, 0.44f, 0.42f), 0.4f);
    const float between = Rod(left, root - vec3(0.1f, 0.1f, 0.1f), plate, 0.44f, 0.42f);
    // Each process is cut at its own joint before they are merged, because a plane laid through
    // the whole could take away parts of the other process. The bar between them is left uncut.
    return Join(Join(BelowFacet(upper, left, form.above), AboveFacet(lower, left, form.below), 0.3f), between,
                0.35f);
}

/// The processes by which the arch touches those above and below.
float JointProcesses(vec3 left, const VertebraForm& form) {
    const auto& [above, facingAbove] = form.above;
    const auto& [below, facingBelow] = form.below;
    const float h = form.halfHeight, wide = form.canal.x, back = form.CanalBack();
    if (form.region == SpineRegion::Neck) { // one pillar
        // One rod carries both facets here, so both planes trim the same shape.
        const float pillar =
            Tall(left, above - vec3(0, 0.1f, 0), below + vec3(0, 0.1f, 0), 0.60f, 0.60f, 1.1f);
        return AboveFacet(BelowFacet(pillar, left, form.above), left, form.below);
    }
    if (form.region == SpineRegion::Loin)
        return JointProcessesOfLoin(left, form);
    constexpr float Thick = 0.46f;
    // The upper rod springs from beside the canal, the lower one from the plate behind it. Their
    // ends lie about 0.8 * 0.46 = 0.37 inside the joints, less than their radii of 0.51 and 0.44,
    // so they reach the planes and are cut flat there.
    const vec3 root(wide + 0.2f, 0.15f * h, form.CanalMiddle() - 0.3f),
        plate(wide * 0.8f, -0.3f * h, back - 0.2f);
    const float upper =
        Rod(left, root, above - facingAbove * Thick * 0.8f + vec3(0, 0.15f, 0), Thick, Thick * 1.1f);
    const float lower =
        Rod(left, plate, below + facingBelow * Thick * 0.8f - vec3(0, 0.2f, 0), Thick, Thick * 0.95f);
    const float between = Rod(left, root - vec3(0.1f, 0.1f, 0.1f), plate, Thick * 0.9f, Thick * 0.9f);
    return Join(Join(BelowFacet(upper, left, form.above), AboveFacet(lower, left, form.below), 0.25f),
                between, 0.25f);
}

/// From the body back to the arch, and the plates behind the cord. Each plate's lower edge lies behind the
/// next one's upper edge.
float Arch(vec3 left, const VertebraForm& form) {
    const float h = form.halfHeight, middle = form.CanalMiddle();
    const bool isNeck = form.region == SpineRegion::Neck, isLoin = form.region == SpineRegion::Loin;
    const float thick = isNeck ? 0.34f : isLoin ? 0.46f : 0.46f;
    const float pedicle =
        Tall(left, {form.halfWidth * 0.70f, h * 0.35f, -form.back * 0.75f},
             {form.canal.x + thick * 0.6f, h * 0.3f, middle - 0.1f}, isLoin ? 0.50f : thick * 0.85f,
             isLoin ? 0.48f : thick * 0.8f, isNeck ? 1.1f : 1.5f);
    const float reach = h * (isNeck ? 0.72f : isLoin ? 0.75f : 0.95f);
    // Measured from the middle of the plate, which lies 0.30 of the half height below the body's
    // middle. In the loin that middle sinks outwards: to 0.28 at x = 0 and to 0.38 at x = 1.
    const float height = left.y + h * (isLoin ? 0.28f + 0.10f * left.x : 0.30f);
    // Leans the plate: at its upper edge nothing is taken off, at its lower edge 0.32 * `reach`.
    // With a reach of 0.95 the lower edge thus stands about 0.30 further from the canal than the
    // upper one.
    const float behind = Canal(left, form) - 0.16f * (reach - height);
    // The first term is a shell around the canal, in which `behind` runs from 0 to `thick`. The
    // limit on z keeps its back part, so that the shell doesn't close in front, where the pedicle
    // leads to the body.
    const float plates = Plate(std::abs(behind - thick / 2) - thick / 2,
                               max(std::abs(height) - reach, left.z - middle - 0.1f), 0.12f);
    return Join(pedicle, plates, 0.25f);
}

// Both the hole in SideOfNeck and its landmark are placed by this.
constexpr vec3 SideOpening(1.80f, 0, -0.72f); // for the artery to the brain

// Used for the bone and for its landmark, so the two can't drift apart.
vec3 FrontTubercle(const VertebraForm& form) { return form.sideTip + vec3(-0.45f, 0.1f, 0.75f); }

/// Around the artery to the brain, with a gutter for the nerve.
float SideOfNeck(vec3 left, const VertebraForm& form) {
    // Two bars run outwards before and behind the opening, a third links their ends, and a thin
    // plate fills the space between. The hole is carved last, as a later join could fill it again.
    const vec3 tip = form.sideTip, front = FrontTubercle(form);
    const float before = Rod(left, {form.halfWidth * 0.8f, 0, -0.15f}, front, 0.20f, 0.21f);
    const float behind = Rod(left, vec3(1.8f, 0, -1.3f), tip, 0.26f, 0.24f);
    const float between = Rod(left, front - vec3(0, 0.1f, 0), tip - vec3(0, 0.05f, 0), 0.17f);
    const float within = Ellipsoid(left - vec3(1.85f, 0, -0.72f), {0.75f, 0.17f, 0.62f});
    const float ring = Join(Join(Join(before, behind, 0.2f), between, 0.2f), within, 0.15f);
    return Carve(ring, Rod(left, SideOpening - vec3(0, 2, 0), SideOpening + vec3(0, 2, 0), 0.29f), 0.1f);
}

const vec3 ToRib = normalize(vec3(0, -0.3f, 1)); // from the transverse process

// Lies at 0.75 of the half thickness from the tip, towards the rib. SideProcess hollows the bone
// there and LandmarksOfVertebra names the place.
vec3 FacetOfSide(const VertebraForm& form) { return form.sideTip + ToRib * 0.75f * form.sideThickness; }

/// Between the transverse process and the arch, in the loin.
vec3 AccessoryProcess(vec3 root) { return root + vec3(0.45f, -0.35f, -0.65f); }

// The landmark of the accessory process starts from this root too, so a change here moves both.
vec3 RootOfSide(const VertebraForm& form) {
    return {form.canal.x + 0.55f, 0.1f * form.halfHeight, form.CanalMiddle() + 0.2f};
}

float SideProcess(vec3 left, const VertebraForm& form) {
    const float h = form.halfHeight, middle = form.CanalMiddle();
    switch (form.region) {
    case SpineRegion::Neck:
        return SideOfNeck(left, form);
    case SpineRegion::Chest: {
        // Broad where it leaves the arch and blunt at its end, with a shallow facet for the rib before it.
        const vec3 root(form.canal.x + 0.1f, -0.05f * h, middle - 0.4f), tip = form.sideTip;
        const vec3 along = normalize(tip - root);
        const float thick = form.sideThickness;
        const float stem = Tall(left, root, tip, 0.56f, 0.72f * thick, 1.5f);
        const float end = Ellipsoid(left - tip + along * 0.1f, vec3(1.25f, 1.22f, 0.95f) * thick);
        // A plane across the process makes the end blunt: with a thickness of 0.5 it cuts 0.425
        // beyond the tip, while the ellipsoid would reach about 0.525 along a process that points
        // sideways.
        const float club = Overlap(Join(stem, end, 0.5f), dot(left - tip, along) - 0.85f * thick, 0.4f);
        // The ball's centre lies one radius before the facet, so its surface passes through
        // FacetOfSide. As that is less deep than the end's 0.95 of the thickness, the hollow stays
        // shallow.
        const float rib = Ball(left - FacetOfSide(form) - ToRib * 0.9f, 0.9f);
        return form.isBehindRib ? Carve(club, rib, 0.1f) : club;
    }
    case SpineRegion::Loin:
        break;
    }
    // A thin blade that narrows to its end.
    const vec3 root = RootOfSide(form);
    const float process = Tall(left, root, form.sideTip, 0.32f, 0.66f * form.sideThickness, 2.1f);
    const float accessory = Rod(left, root - vec3(0, 0.1f, 0.3f), AccessoryProcess(root), 0.3f, 0.15f);
    return Join(process, accessory, 0.3f);
}

/// The one that can be felt on the back.
float SpinousProcess(vec3 p, const VertebraForm& form) {
    const float root = form.CanalBack() - 0.1f, height = -0.35f * form.halfHeight;
    const float up = form.spineTip.x, front = form.spineTip.y, atRoot = form.spineHalfHeights.x;
    const bool isLoin = form.region == SpineRegion::Loin;
    constexpr float Near = 1.5f;
    // Far to the side or in front, the distance to a simple bound stands in for the polygon: at x
    // = 2.5 that is 2.0. `Near` is larger than the widest join that Vertebra or Axis uses on this
    // process, 1.0 in the loin.
    if (const float beside = std::abs(p.x) - 0.5f; max(beside, p.z - root) > Near)
        return max(beside, p.z - root);
    // Runs from 0 at the root to 1 at the tip, and both ends hold beyond them. The tip must lie
    // behind the root, or the division fails.
    const float along = Saturate((p.z - root) / (front - root));
    const float upwards = p.y - mix(height, up, along); // the upper edge is sharp
    // The blade is thinnest halfway, where the sine is 1. Outside the loin it has 0.36 - 0.10 =
    // 0.26 there, and loses up to 0.12 more towards the upper edge, which leaves 0.14.
    const float thickness = mix(isLoin ? 0.46f : 0.42f, isLoin ? 0.44f : 0.30f, along) -
                            (isLoin ? 0.18f : 0.10f) * std::sin(along * Pi) -
                            0.12f * Saturate(upwards / atRoot);
    // The rounding may not exceed the half thickness, which can fall below 0.22. The outline holds
    // z first and y second, hence the swapped coordinates.
    const float blade = Plate(Polygon({p.z, p.y}, form.spineOutline), std::abs(p.x) - thickness,
                              min(thickness, isLoin ? 0.30f : 0.22f));
    if (!form.isForked)
        return blade;
    // The folded point turns one prong into two. It starts 0.5 before the tip and ends 0.15 behind
    // and below it.
    const vec3 left = OnLeft(p), fork(0.05f, up, front + 0.5f);
    return Join(blade, Rod(left, fork, {0.42f, up - 0.15f, front - 0.15f}, 0.22f, 0.17f), 0.15f);
}

} // namespace

std::vector<vec2> OutlineOfSpine(const VertebraForm& form) {
    // The root lies 0.1 inside the canal, so the blade overlaps the arch; the canal carved at the
    // end of Vertebra and Axis clears what juts in. `toRoot` is positive, as z falls towards the
    // back: with a root at -2 and a tip at -5 it is 3, and the hatchet's second corner lies at -5
    // + 0.55 * 3 = -3.35.
    const float root = form.CanalBack() + 0.1f, height = -0.35f * form.halfHeight;
    const float up = form.spineTip.x, tip = form.spineTip.y, toRoot = root - tip;
    const float atRoot = form.spineHalfHeights.x, atTip = form.spineHalfHeights.y;
    if (form.region != SpineRegion::Loin)
        return Rounded({{root, height + atRoot},
                        {mix(root, tip, 0.5f), mix(height + atRoot, up + atTip, 0.56f)},
                        {tip + 0.25f, up + atTip},
                        {tip, up + 0.3f * atTip},
                        {tip + 0.08f, up - 0.7f * atTip},
                        {tip + 0.35f, up - atTip},
                        {mix(root, tip, 0.5f), mix(height - atRoot, up - atTip, 0.42f)},
                        {root, height - atRoot}});
    return Rounded({// a hatchet
                    {root, height + 0.75f * atRoot},
                    {tip + 0.55f * toRoot, up + 1.00f * atTip},
                    {tip + 0.35f, up + 0.95f * atTip},
                    {tip + 0.02f, up + 0.60f * atTip},
                    {tip, up - 0.35f * atTip},
                    {tip + 0.25f, up - 0.98f * atTip},
                    {tip + 0.30f * toRoot, up - 1.04f * atTip},
                    {tip + 0.62f * toRoot, up - 0.62f * atTip},
                    {root, height - 0.72f * atRoot}});
}

// Half the depth is the mean of both reaches, and z is counted from their middle: 1.2 to the front
// and 1.0 to the back give 1.1, centred 0.1 forwards. The waist narrows the body by a tenth at
// mid-height and not at all at its ends. The exponent of 2.4 makes the outline slightly squarer
// than an ellipse.
float BodyOfVertebra(vec3 p, const VertebraForm& form) {
    const float depth = (form.front + form.back) / 2, z = p.z - (form.front - form.back) / 2;
    const float h = form.halfHeight, level = Saturate(std::abs(p.y) / h);
    const float waist = 1 - 0.10f * (1 - level * level);
    constexpr float Squareness = 2.4f;
    const vec2 q = glm::abs(vec2(p.x / form.halfWidth, z / depth)) / waist;
    const float around = std::pow(std::pow(q.x, Squareness) + std::pow(q.y, Squareness), 1 / Squareness);
    // Sinks the end faces by up to 0.07 towards their middle, while the rim keeps its full height.
    float faces = std::abs(p.y) - h + 0.07f * smoothstep(0.0f, 0.4f, 1 - around);
    if (form.region == SpineRegion::Neck) { // with lips at the sides, between which the next one sits
        // The upper face rises at the sides and the lower one recedes by the same amount, so
        // neighbours fit into each other. At 0.775 of the half width the lip is half of its 0.30.
        // This replaces the sunken faces from above.
        const float lip = 0.30f * smoothstep(0.55f, 1.0f, std::abs(p.x) / form.halfWidth);
        faces = p.y > 0 ? p.y - h - lip : -p.y - h + lip;
    }
    const float body = Plate((around - 1) * min(form.halfWidth, depth), faces, 0.13f);
    // The canal's front reaches 0.08 of its half depth into the body, so the back face is hollowed
    // slightly.
    return Carve(body, Canal(p, form), 0.15f);
}

/// The middle of the ball by which a rib's head hollows the body.
vec3 RibBesideBody(const VertebraForm& form) { return form.rib + vec3(0.1f, 0, -0.05f); }

float Vertebra(vec3 p, const VertebraForm& form) {
    const vec3 left = OnLeft(p);
    float body = BodyOfVertebra(p, form);
    if (form.region == SpineRegion::Chest) { // the facets for its ribs
        // A stub towards the rib's head gives the facet bone to lie in. It stops at 0.7 of the
        // way, and the ball carved further down shapes the hollow.
        const vec3 inner(form.halfWidth * 0.6f, form.rib.y, -form.back * 0.75f);
        body = Join(body, Rod(left, inner, mix(inner, form.rib, 0.7f), 0.55f, 0.42f), 0.3f);
    }
    const float arch = Join(Arch(left, form), JointProcesses(left, form), 0.25f);
    const float processes =
        Join(arch, SpinousProcess(p, form), form.region == SpineRegion::Loin ? 1.0f : 0.6f);
    // The hollows come after the joins from here on, because a smooth join could swell into a
    // facet or the canal.
    float bone = Join(Join(body, processes, 0.3f), SideProcess(left, form), 0.35f);
    if (form.region == SpineRegion::Chest)
        bone = Carve(bone, Ball(left - RibBesideBody(form), 0.46f), 0.12f);
    if (form.region == SpineRegion::Loin) {
        // The next one's upper processes hold it from outside.
        const float beside = AcrossJoint(left, form.below) - Cartilage;
        const float below = max(left.y - form.below.middle.y - 0.75f, left.z - form.CanalMiddle() - 0.3f);
        bone = Carve(bone, max(beside, below), 0.08f);
    }
    return Carve(bone, Canal(p, form), 0.12f);
}

std::vector<Landmark> LandmarksOfVertebra(const VertebraForm& form) {
    // A landmark spans a line; here both its ends are the same place. No facing is told by a zero
    // vector.
    const auto at = [](std::string_view region, vec3 place, float reach, vec3 facing = vec3(0)) {
        return Landmark{region, place, place, reach, facing};
    };
    switch (form.region) {
    case SpineRegion::Neck:
        return {at("Anterior tubercle of cervical vertebra", FrontTubercle(form) + vec3(0.1f, 0, 0.2f), 0.5f),
                at("Posterior tubercle of cervical vertebra", form.sideTip + vec3(0.2f, 0, -0.1f), 0.42f),
                {"Foramen of transverse process", SideOpening - vec3(0, 0.3f, 0),
                 SideOpening + vec3(0, 0.3f, 0), 0.38f}};
    case SpineRegion::Chest: {
        std::vector<Landmark> facets = {at("Superior costal facet", RibBesideBody(form), 0.62f)};
        if (form.isBehindRib)
            facets.push_back(at("Transverse costal facet", FacetOfSide(form), 0.6f, ToRib));
        return facets;
    }
    case SpineRegion::Loin:
        break;
    }
    return {at("Mammillary process", MammillaryProcess(form.above) - vec3(0, 0, 0.3f), 0.42f),
            at("Accessory process", AccessoryProcess(RootOfSide(form)), 0.40f)};
}

// These places serve the shapes and the landmarks alike. The hollow's radius of 0.56 leaves room
// around the pivot's end, whose half width is 0.50.
constexpr vec3 DensRoot(0, 0.4f, 0.0f), DensTip(0, 1.95f, 0.0f),
    AroundDens(0, 0, 0.22f); // the latter in the atlas
constexpr float HollowForDens = 0.56f;
constexpr vec3 TubercleInFront(0, 0, 1.52f), TubercleBehind(0, 0, -3.12f);
constexpr Landmark GrooveOfArtery{
    "Groove for vertebral artery", {2.6f, 0.42f, -1.0f}, {1.0f, 0.42f, -1.75f}, 0.34f};

std::vector<Landmark> LandmarksOfAtlas() {
    return {{"Anterior tubercle of atlas", TubercleInFront, TubercleInFront, 0.34f},
            {"Posterior tubercle of atlas", TubercleBehind, TubercleBehind, 0.36f},
            {"Facet for dens",
             AroundDens + vec3(0, 0, HollowForDens),
             AroundDens + vec3(0, 0, HollowForDens),
             0.43f,
             {0, 0, -1}},
            GrooveOfArtery};
}

std::vector<Landmark> LandmarksOfAxis() {
    return {{"Dens of axis", mix(DensRoot, DensTip, 0.4f), DensTip, 0.7f}};
}

float Atlas(vec3 p, const VertebraForm& form) {
    // The ring is built on the first call and then shared. Its first and last points lie beyond
    // the middle, so that the curve crosses the fold smoothly although the right half is never
    // looked up.
    const vec3 left = OnLeft(p);
    static const Curve ring{{{-1.0f, 0, 1.14f, 0.26f},
                             {0, 0, 1.28f, 0.31f},
                             {1.0f, 0, 1.14f, 0.26f},
                             {1.75f, 0, 0.3f, 0.40f},
                             {2.0f, -0.08f, -1.0f, 0.22f},
                             {1.50f, -0.05f, -2.2f, 0.21f},
                             {0.5f, 0, -2.92f, 0.27f},
                             {-0.5f, 0, -2.92f, 0.27f}}};
    const float mass = Ellipsoid(left - vec3(1.75f, 0, -0.2f), {0.80f, 1.05f, 1.05f});
    // Scaling the height by 0.75 makes the ring a third taller than it is thick.
    float bone = Around(left * vec3(1, 0.75f, 1), ring, 20);
    bone = Join(bone, Ball(p - TubercleInFront, 0.17f), 0.3f);
    bone = Join(bone, Ball(p - TubercleBehind, 0.20f), 0.25f);
    bone = Join(bone, AboveFacet(mass, left, form.below), 0.18f);
    // Two bars meet at the tip. At x = 2.68 their axes lie at z of about -0.19 and -0.81, and the
    // upright hole carved below runs midway between them.
    const float side = Join(Rod(left, {2.1f, 0, 0.0f}, {3.50f, -0.1f, -0.45f}, 0.28f, 0.36f),
                            Rod(left, {2.1f, 0, -0.95f}, {3.50f, -0.1f, -0.6f}, 0.28f, 0.36f), 0.2f);
    bone = Join(bone, side, 0.2f);
    bone = Carve(bone, Rod(left, {2.68f, -2, -0.48f}, {2.68f, 2, -0.48f}, 0.27f), 0.1f);
    // The cups in which the skull nods, and the facet for the pivot.
    bone = Carve(bone, Ellipsoid(left - vec3(1.45f, 1.35f, -0.1f), {0.85f, 1.0f, 1.2f}), 0.22f);
    // The artery to the brain runs inwards behind them.
    bone = Carve(bone, Rod(left, GrooveOfArtery.from, GrooveOfArtery.to, 0.24f), 0.1f);
    bone = Carve(bone, Rod(p, AroundDens - vec3(0, 2, 0), AroundDens + vec3(0, 2, 0), HollowForDens), 0.1f);
    return bone;
}

float Axis(vec3 p, const VertebraForm& form) {
    const vec3 left = OnLeft(p);
    float pivot = Rod(p, DensRoot, {0, 1.3f, 0.05f}, 0.52f, 0.44f);
    pivot = Join(pivot, Ellipsoid(p - DensTip, {0.50f, 0.62f, 0.50f}), 0.2f);
    const float shoulder = Ellipsoid(left - vec3(1.45f, 0.55f, -0.35f), {0.95f, 0.75f, 0.85f});
    const FacetJoint& below = form.below;
    const float pillar = Rod(left, {1.65f, 0.2f, -0.9f}, below.middle + vec3(0, 0.1f, 0), 0.50f, 0.60f);
    const float side = Join(Rod(left, {1.5f, -0.1f, -0.3f}, form.sideTip, 0.28f, 0.22f),
                            Rod(left, {1.8f, 0, -1.25f}, form.sideTip, 0.26f, 0.22f), 0.2f);
    // The shoulder is trimmed at the joint with the ring above, the pillar at the joint with the
    // vertebra below.
    const float joints = Join(BelowFacet(shoulder, left, form.above), AboveFacet(pillar, left, below), 0.25f);
    float bone = Join(Join(BodyOfVertebra(p, form), pivot, 0.3f), joints, 0.3f);
    bone = Join(bone, Join(Arch(left, form), SpinousProcess(p, form), 0.3f), 0.3f);
    bone = Carve(Join(bone, side, 0.25f), Rod(left, {1.95f, -2, -0.80f}, {2.25f, 1.4f, -0.75f}, 0.24f), 0.1f);
    // The canal is carved only below y = 1, which keeps the pivot whole above that height.
    return Carve(bone, max(Canal(p, form), p.y - 1.0f), 0.12f);
}

} // namespace Drawing
