#pragma once

#include "authoring/drawing/body/MuscleFan.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "authoring/drawing/shapes/Sheet.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

/// A place in a limb, seen from the limb's middle line. Angles run from the front over the body's left to the
/// back.
struct InLimb {
    float height, angle, distance, halfWidth, halfThickness;
};

/// `axis` holds the middle line, from above.
std::vector<Section> InBody(const std::vector<vec3>& axis, const std::vector<InLimb>& places);
Strand Along(const std::vector<vec3>& axis, const std::vector<InLimb>& places);

/// A place in a space of its own, like that of the hand.
struct InSpace {
    vec3 middle;
    float halfWidth, halfThickness;
};

/// `outward` and the places lie in the space that `toBody` leads from.
Strand Through(const mat4& toBody, vec3 outward, const std::vector<InSpace>& places);

/// As it stands, but in no bone, and nowhere nearer to the skin than its own thickness.
std::vector<Section> LaidBelowSkin(const std::vector<Section>& sections);
Strand BelowSkin(const std::vector<Section>& sections);

/// The course of a band that is told from above, as of `MuscleSheet`: it holds on to the bone below.
std::function<vec3(float across, float along)> UpAlong(const std::vector<Section>& reach);

/// A muscle of the left side, as it would lie there alone. What lies in the middle is drawn on both sides.
struct Muscle {
    std::string id;
    std::vector<Strand> strands{}; // its heads, bellies and tendons
    std::vector<Sheet> sheets{};
    float spread = 0.7f; // how far it reaches out to its neighbours
    float cover = 0.6f;  // of skin and fat
    float lead = 0;      // how much more room it takes than its neighbours
    /// Each of its strands and sheets is drawn by itself, in rows along the fibres.
    bool isWrapped = false;
    bool beginsFlat = false;  // on a bone along which it runs, if it is wrapped
    bool endsInBones = false; // both ends of its sheets spread on bones
    bool isSmall = false;     // of hand, foot or face: keeps its own form, and is followed more closely
    std::function<float(vec3 p)> furrows = nullptr; // how deep they are, between its parts
    int softLight = 16;                             // how far light runs over the small bends of sheets
    const Sampled* bed = nullptr;                   // on which it lies; all keep out of bones
    float cells = 1;                                // how fine its mesh is, as a part of the usual one
    float deepestRoot = 0.35f;                      // how far its middle may run into a bone
    /// Of a band that lies over all its neighbours; its strands only tell how far it reaches.
    float bandThickness = 0;
    std::function<vec3(float across, float along)> course = nullptr; // of a band, as of `MuscleSheet`
    float free = 0;         // the share of a band at its far end where its course alone tells how it runs
    float edge = 6;         // as of `MuscleSheet`
    float ends = 40;        // the same
    float fleshFrom = 1e9f; // the height from which a band's edges pass into the muscles beside it
    float bridge = 2.8f;    // how softly a band passes over hollows
    Mesh cords{};           // tendons that lead on from its bellies
    std::vector<Strand> roomOfCords{};
    /// Where a place lies across its fibres, in centimetres from 0 on. Without it they run along its lines.
    std::function<float(vec3 p)> acrossFibres = nullptr;
    /// How much of it is tendon there. Without it, what is thin is tendon.
    std::function<float(vec3 p)> tendon = nullptr;
    const MuscleFan* slip = nullptr; // joins it from a bone that lies deeper
    /// Draws it as it is; the above only tells its neighbours how much room it takes.
    std::function<Part()> form = nullptr;

    /// Looks no further than `limit`.
    NearPlace NearestTo(vec3 p, float limit = 1e9f) const;
    /// Also to its cords, as neighbours feel it.
    NearPlace RoomNearestTo(vec3 p, float limit = 1e9f) const;
    bool IsInMiddle() const { return id[3] == '3'; }
};

/// How far from the flesh of these muscles: 0 where two of them touch, negative within one.
Shape RoomAround(std::vector<Muscle> muscles);

/// Neighbours share the room between them and below the skin, so that none runs through another.
Parts MakeFlesh(const std::vector<Muscle>& muscles, float cell);

} // namespace Drawing
