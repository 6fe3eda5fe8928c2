/*
 * Turns muscles, told as strands, sheets and bands of the left side, into painted meshes. Sections
 * are first pressed out of the bones and below the skin to make strands. MakeFlesh then gives each
 * muscle a Place, whose coarse grid rules out distant neighbours cheaply. At each point a muscle's
 * claim is weighed against its neighbours' claims, and what it wins is cut back by skin, bones,
 * bed and vessels. The surface is either wrapped around each piece or taken from a grid, then
 * painted, and only then joined by its cords. RoomAround divides space by the same claims, but
 * answers with one distance for all the muscles.
 */
#include "authoring/drawing/body/Flesh.h"

#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Tendons.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "authoring/drawing/shapes/Sampled.h"

#include <memory>
#include <span>

namespace Drawing {

namespace {

constexpr float Gap = 0.04f;
constexpr float LongestCrumb = 1.5f; // where a muscle breaks, one should see it
constexpr float ThinnestSkin = 0.2f;
constexpr float Root = 0.08f, RootInBed = 0.15f; // how deep it reaches into what it lies on

/// Found on a coarse grid of the whole left side.
Bounds BoundsOf(const Muscle& muscle) {
    constexpr float Step = 2;
    Bounds bounds{vec3(1e9f), vec3(-1e9f)};
    for (float y = 0; y < 178; y += Step) {
        for (float x = 0; x < 42; x += Step) {
            for (float z = -18; z < 20; z += Step) {
                const vec3 p(x, y, z);
                // With a spread of 0.7, points up to 2.7 away count. The surface is at most 1.73
                // from some grid point, half the diagonal of a cell, so even a thin tendon can't
                // slip between the points.
                if (muscle.RoomNearestTo(p).distance > muscle.spread + Step)
                    continue;
                bounds.low = glm::min(bounds.low, p - Step);
                bounds.high = glm::max(bounds.high, p + Step);
            }
        }
    }
    // The search starts at x = 0 and the box grows by a whole step, which would take it to -2; a
    // left muscle needs only a little beyond the middle.
    bounds.low.x = max(bounds.low.x, -0.5f);
    return bounds;
}

constexpr float Roughness = 1.2f;

/// A muscle with what makes it quick to find.
struct Place {
    explicit Place(const Muscle& muscle)
        : muscle(muscle), bounds(BoundsOf(muscle)),
          rough([&](vec3 p) { return muscle.RoomNearestTo(p).distance; }, bounds, 1) {}

    /// False only where it is further away.
    bool MayBeWithin(float reach, vec3 p) const {
        // The coarse grid may tell a distance that is too large by Roughness, so that much is
        // taken off before comparing. Callers still have to ask the muscle itself for the exact
        // distance.
        return IsIn(p, bounds) && rough.Distance(p) - Roughness < reach;
    }

    // The order of these three matters: bounds are found from the muscle, and the grid is sampled
    // within the bounds. Only a reference is held, so the muscles must outlive their places and
    // must not move in memory.
    const Muscle& muscle;
    Bounds bounds;
    Sampled rough; // the distance, but for `Roughness`
};

// The vector gets its full size first, so that each parallel task writes only to its own slot.
// Pointers make that possible, as a Place can't be made without its muscle.
std::vector<std::unique_ptr<Place>> PlacesOf(const std::vector<Muscle>& muscles) {
    std::vector<std::unique_ptr<Place>> places(muscles.size());
    Parallel(int(muscles.size()),
             [&](int i) { places[std::size_t(i)] = std::make_unique<Place>(muscles[std::size_t(i)]); });
    return places;
}

// The axis needs at least two points, from above, at different heights. Between heights 100 and
// 80, a height of 95 gives a share of 0.25. Beyond either end, the first or last piece is simply
// carried on in a straight line.
vec3 AxisAt(const std::vector<vec3>& axis, float height) {
    std::size_t i = 1;
    while (i + 1 < axis.size() && axis[i].y > height)
        ++i;
    const vec3 from = axis[i - 1], to = axis[i];
    return mix(from, to, (height - from.y) / (to.y - from.y));
}

/// How fine a mesh it needs, as a part of the usual one.
float CellsOf(const Muscle& muscle) {
    constexpr float Finest = 0.6f, Thick = 0.75f;
    if (muscle.isSmall || muscle.bandThickness > 0)
        return Finest;
    float belly = muscle.sheets.empty() ? 0 : Thick;
    for (const Strand& strand : muscle.strands)
        belly = max(belly, strand.HalfThickness());
    // The thickest strand decides: a half thickness of 0.6 gives 0.8 of the usual cell, and
    // anything below 0.45 stays at 0.6. A muscle with sheets starts from Thick and so gets the
    // full cell.
    return muscle.cells * clamp(belly / Thick, Finest, 1.0f);
}

/// Skin and fat over a muscle, which are thinner over its tendons.
float CoverOf(float halfThickness) { return 0.15f + 0.8f * halfThickness; }

/// How far a muscle alone would fill the room around it.
float Filled(const NearPlace& near, float spread) {
    // Thin parts swell less than thick ones: a half thickness of 0.25 grows by 0.3, while one of 1
    // would grow by 0.9 but is held to a spread of 0.7.
    return near.distance - min(spread, 0.1f + 0.8f * near.halfThickness);
}

/// How much a muscle wants to have a place. Where two of them would run through each other, each keeps what
/// is nearer to its own middle, so that a tendon isn't lost in a belly.
float ClaimOf(const NearPlace& near) {
    // The lower claim wins. A tendon 0.2 thick to its middle claims -0.5 at a depth of 0.1, and so
    // beats a belly of 2 that claims only -0.3 at a depth of 0.6. The floor of 0.05 keeps the
    // division from blowing up.
    return near.distance < 0 ? near.distance / max(near.halfThickness, 0.05f) : near.distance;
}

/// Bones and muscles as one smooth body, as a band feels it that is stretched over them. Their tendons run
/// into it.
float BelowBand(vec3 p, const Muscle& band, const std::vector<const Place*>& others) {
    constexpr float Reach = 3.5f;
    // Without a bed the body starts out at Reach, so the result never exceeds that and muscles
    // further away can be left out. Bones come in last with a plain minimum, so that the soft
    // bridging doesn't swell them.
    float below = band.bed ? band.bed->Distance(p) : Reach;
    for (const Place* other : others) {
        if (other->MayBeWithin(Reach, p))
            below =
                Join(below, Filled(other->muscle.NearestTo(p, Reach + 1), other->muscle.spread), band.bridge);
    }
    return min(below, FromBones(p));
}

/// Towards its outline, flesh shows through.
void PaintBand(Part& part, const Muscle& band) {
    constexpr float Soft = 3;
    Paint(part, [&](vec3 p) {
        // Flesh fades in from the outline of the strands, with none left 0.85 inside it, and over
        // the 3 above fleshFrom. The default height of 1e9 therefore leaves a band without flesh.
        const float toEdge = band.NearestTo(p).distance, up = smoothstep(0.0f, Soft, p.y - band.fleshFrom);
        return vec4(0.62f, 0.33f, 0.28f, 0.85f * up * smoothstep(-0.85f, 0.0f, toEdge));
    });
}

/// Above a bend of the plate that tells them, they would jump from one of its pieces to the next.
void EvenFibres(Part& part) {
    constexpr int Times = 40;
    std::vector<float> sums(part.fibres.size()), counts(part.fibres.size());
    for (int time = 0; time < Times; ++time) {
        std::ranges::fill(sums, 0.0f);
        std::ranges::fill(counts, 0.0f);
        // Sums are gathered from the old values before any point changes, so the order of points
        // doesn't matter. Each round moves a point halfway to the mean of its neighbours. There
        // must be one fibre value for each point of the mesh.
        for (const glm::uvec3& t : part.mesh.triangles) {
            for (int i = 0; i < 3; ++i) {
                sums[t[i]] += part.fibres[t[(i + 1) % 3]] + part.fibres[t[(i + 2) % 3]];
                counts[t[i]] += 2;
            }
        }
        for (std::size_t i = 0; i < sums.size(); ++i)
            part.fibres[i] = mix(part.fibres[i], sums[i] / max(counts[i], 1.0f), 0.5f);
    }
}

/// Tells where its fibres run, too, where that isn't known yet.
void PaintTendons(Part& part, const Muscle& muscle) {
    const bool isKnown = !part.fibres.empty();
    std::vector<float> thickness;
    for (const vec3& p : part.mesh.points) {
        const NearPlace near = muscle.NearestTo(muscle.IsInMiddle() ? OnLeft(p) : p);
        thickness.push_back(near.halfThickness);
        if (muscle.acrossFibres)
            part.fibres.push_back(muscle.acrossFibres(p));
        else if (!isKnown && muscle.strands.empty())
            part.fibres.push_back(near.across);
    }
    if (!isKnown && !muscle.acrossFibres && !part.fibres.empty())
        EvenFibres(part);
    std::vector<float> sorted = thickness;
    std::ranges::sort(sorted);
    // The value four fifths of the way up stands for the full belly, so a few extreme points can't
    // shift the colour of the whole muscle: of 1000 points it is the one at index 800.
    const float thick = sorted.empty() ? 1 : sorted[sorted.size() * 4 / 5];
    const bool isOnCord = muscle.isWrapped && muscle.isSmall;
    const bool isWhite = isOnCord || !muscle.cords.points.empty(); // as the cords are
    // Shares of the full thickness, with the larger first, so that thin means tendon. With 0.55
    // and 0.25, a place 0.4 as thick as the belly is half tendon.
    const vec2 fading = !muscle.cords.points.empty() ? vec2(0.50f, 0.32f)
                        : isOnCord                   ? vec2(0.42f, 0.22f)
                                                     : vec2(0.55f, 0.25f);
    for (std::size_t i = 0; i < thickness.size(); ++i) {
        const float share = muscle.tendon ? muscle.tendon(part.mesh.points[i])
                                          : smoothstep(fading.x, fading.y, thickness[i] / thick);
        part.paint.push_back(isWhite ? vec4(vec3(FibreColor), max(share, TendonColor(0).w))
                                     : TendonColor(share));
    }
}

// Call this only after the muscle's own points are painted: the resize gives the cords' colour to
// whatever has no paint yet, and leaves the rest as it is.
void AppendCords(Part& part, const Muscle& muscle) {
    part.mesh.Append(muscle.cords);
    const float shown = muscle.bandThickness > 0 ? 0 : 1; // bands have the colour of tendons
    part.paint.resize(part.mesh.points.size(), vec4(vec3(FibreColor), shown));
}

/// Flat on the bone where it begins, and rising slowly from there.
void RiseFromBone(Mesh& belly, const Spokes& spokes) {
    constexpr float Flattest = 0.2f, Length = 3.5f;
    const std::size_t row = spokes.front().size(), rings = belly.points.size() / row;
    // The mesh has more rings than there are rows of spokes, the surplus being shared by the two
    // rounded ends. With 26 rings and 20 rows, 3 lie beyond either end, and those at the start use
    // the first row.
    const std::size_t rounded = (rings - spokes.size()) / 2; // beyond either end
    float along = 0;
    for (std::size_t ring = 0; ring < rings - rounded && along < Length; ++ring) {
        const auto& here = spokes[max(ring, rounded) - rounded];
        if (ring > rounded) {
            const auto& before = spokes[ring - rounded - 1];
            // The midpoint of two opposite spokes stands for the middle of the ring, so `along`
            // follows the belly's length and not one of its edges. Past Length nothing would
            // change, so the loop ends there.
            along += distance(here[0].from + here[row / 2].from, before[0].from + before[row / 2].from) / 2;
        }
        const float risen = mix(Flattest, 1.0f, smoothstep(0.0f, Length, along));
        const std::span<vec3> points(&belly.points[ring * row], row);
        for (std::size_t i = 0; i < row; ++i)
            points[i] = mix(here[i].from, points[i], risen);
        LieOnBone(points, smoothstep(2.2f, 1.0f, along), 0.2f);
    }
    belly.SmoothNormals();
}

/// Its ends thin out on their bones and sink in, their corners first.
void EndInBones(Mesh& sheet, const Spokes& spokes) {
    constexpr float Length = 0.7f, Corner = 0.5f, Sunk = 0.08f, Near = 0.3f, Beside = 0.2f;
    const std::size_t row = spokes.front().size(), last = spokes.size() - 1;
    const std::size_t rounded = (sheet.points.size() / row - spokes.size()) / 2; // beyond either end
    for (const bool isStart : {true, false}) {
        for (std::size_t i = 0; i < row; ++i) {
            const vec3 end = spokes[isStart ? 0 : last][i].from, way = Onto(FromBones, end, -Sunk) - end;
            // The way into the bone is cut to 0.3, so that an end lying 0.5 away is drawn towards
            // it by 0.3 and not stretched all the way.
            const vec3 sinks = way * min(1.0f, Near / max(length(way), 1e-5f));
            float toEnd = 0;
            for (std::size_t ring = 0; ring <= last && toEnd < Length + Corner; ++ring) {
                const auto& here = spokes[isStart ? ring : last - ring];
                const vec3 from = here[i].from;
                if (ring > 0)
                    toEnd += distance(from, spokes[isStart ? ring - 1 : last - ring + 1][i].from);
                const float toEdge = min(distance(from, here[0].from), distance(from, here[row / 2].from)),
                            inCorner = 1 - min(toEdge / Corner, 1.0f);
                // A quarter circle: on the very edge the cut is 0.5, at 0.25 from it about 0.07,
                // and from 0.5 on nothing. Corners therefore stay sunk for longer, which is why
                // the loop runs to Length + Corner.
                const float cut = Corner * (1 - std::sqrt(1 - inCorner * inCorner));
                const float risen = smoothstep(0.0f, Length, toEnd - cut);
                vec3 inBone = from + sinks;
                const float above = std::abs(FromBones(inBone) + Sunk); // whose surface may be bent
                inBone = mix(inBone, Onto(FromBones, inBone, -Sunk), smoothstep(2 * Beside, Beside, above));
                // At the end row `risen` is 0, so its points go fully into the bone. The rings of
                // the rounded end must follow to the same place, or they would stick out beyond
                // it.
                const std::size_t beyond = ring == 0 ? rounded : 0;
                for (std::size_t more = 0; more <= beyond; ++more) {
                    const std::size_t place = isStart ? ring + rounded - more : last - ring + rounded + more;
                    vec3& point = sheet.points[place * row + i];
                    point = mix(inBone, point, risen);
                }
            }
        }
    }
    sheet.SmoothNormals();
}

/// Its pieces touch, so that one sees a furrow between them but no gap. Fibres run along the rows of plates.
Part WrapPieces(const Muscle& muscle, float cell,
                const std::function<float(vec3 p, const NearPlace& own, float beside)>& shared) {
    // Comes to 0.18. Where two pieces of a muscle claim a point equally, MakeFlesh's border is
    // then -0.18 / 2 + 0.04 = -0.05, so each runs slightly past the middle and they overlap.
    constexpr float Overlapping = 2 * (Gap + 0.05f);
    const auto distanceTo = [](const auto& pieces, const void* except, vec3 p, float limit) {
        for (const auto& piece : pieces) {
            // Pieces are told apart by address. The limit shrinks with every nearer piece, but the
            // search distance can't go below 0, as claims turn negative inside a piece.
            if (&piece != except)
                limit = min(limit, ClaimOf(piece.NearestTo(p, max(limit, 0.0f))));
        }
        return limit;
    };
    Part part{{}, Tissue::Muscle, muscle.id};
    const auto wrap = [&](const auto& piece, vec2 taper) {
        const Shape shape = [&](vec3 p) {
            const NearPlace own = piece.NearestTo(p);
            const float limit = ClaimOf(own) + 2 * muscle.spread + 1;
            const float beside = min(distanceTo(muscle.strands, &piece, p, limit),
                                     distanceTo(muscle.sheets, &piece, p, limit));
            return shared(p, own, beside - muscle.lead + Overlapping);
        };
        const Spokes spokes = piece.SpokesWithin(1.4f * cell);
        Mesh mesh = Wrap(shape, spokes, muscle.spread + 0.2f, muscle.isSmall ? 3 : 5, taper);
        // Both steps count rings from the first point of the mesh, so they have to be done before
        // it is appended to the others.
        if (muscle.beginsFlat)
            RiseFromBone(mesh, spokes);
        if (muscle.endsInBones)
            EndInBones(mesh, spokes);
        part.mesh.Append(mesh);
        return spokes.front().size();
    };
    for (const Strand& strand : muscle.strands)
        wrap(strand, muscle.isSmall ? vec2(0.2f, 0.25f) : vec2(0.12f));
    float before = 0; // its heads lie side by side
    for (const Sheet& sheet : muscle.sheets) {
        const std::size_t around = wrap(sheet, vec2(0));
        // Wrapped points lie ring after ring, so the remainder gives the place within a ring. The
        // fill stops at the number of points so far, and the next sheet carries on from there.
        for (std::size_t i = 0; muscle.strands.empty() && part.fibres.size() < part.mesh.points.size(); ++i)
            part.fibres.push_back(before + sheet.Width() * Sheet::ShareOf(i % around, around));
        before += sheet.Width();
    }
    // PaintTendons adds a value of its own for each point in this case; with these kept there
    // would be two sets.
    if (muscle.acrossFibres)
        part.fibres.clear();
    return part;
}

} // namespace

std::vector<Section> LaidBelowSkin(const std::vector<Section>& sections) {
    const auto place = [](Section section) {
        const float depth = min(CoverOf(section.halfThickness), 0.6f) + section.halfThickness;
        // Bones come first and the skin last, so the skin has the final word. A half thickness of
        // 0.5 asks for a depth of 1.05: 0.55 of cover and the half thickness itself.
        const vec3 onBones = MovedOutOfBones(section.middle, min(0.7f * section.halfThickness, 0.15f));
        section.middle = MovedBelowSkin(onBones, depth);
        return section;
    };
    std::vector<Section> placed;
    for (const Section& section : sections) {
        const Section here = place(section);
        if (!placed.empty()) { // nor does it run through a bone on its way
            const Section& before = placed.back();
            // `between` is built in full before anything is added, because `before` refers into
            // `placed` and may no longer hold after a push_back.
            const Section between{mix(before.middle, here.middle, 0.5f),
                                  mix(before.outward, here.outward, 0.5f),
                                  mix(before.halfWidth, here.halfWidth, 0.5f),
                                  mix(before.halfThickness, here.halfThickness, 0.5f)};
            if (FromBones(between.middle) < 0)
                placed.push_back(place(between));
        }
        placed.push_back(here);
    }
    return placed;
}

Strand BelowSkin(const std::vector<Section>& sections) { return Strand(LaidBelowSkin(sections)); }

Strand Through(const mat4& toBody, vec3 outward, const std::vector<InSpace>& places) {
    std::vector<Section> sections;
    for (const InSpace& place : places)
        sections.push_back({vec3(toBody * vec4(place.middle, 1)), vec3(toBody * vec4(outward, 0)),
                            place.halfWidth, place.halfThickness});
    return BelowSkin(std::move(sections));
}

std::vector<Section> InBody(const std::vector<vec3>& axis, const std::vector<InLimb>& places) {
    std::vector<Section> sections;
    for (const InLimb& place : places) {
        const float angle = glm::radians(place.angle);
        // An angle of 0 points to the front and one of 90 to the left. The direction stays level
        // even where the limb's axis leans.
        const vec3 outward(std::sin(angle), 0, std::cos(angle));
        sections.push_back({AxisAt(axis, place.height) + outward * place.distance, outward, place.halfWidth,
                            place.halfThickness});
    }
    return sections;
}

Strand Along(const std::vector<vec3>& axis, const std::vector<InLimb>& places) {
    return BelowSkin(InBody(axis, places));
}

std::function<vec3(float across, float along)> UpAlong(const std::vector<Section>& reach) {
    Curve middle, outward;
    for (const Section& section : reach) {
        middle.points.push_back(vec4(section.middle, section.halfWidth));
        outward.points.push_back(vec4(section.outward, 0));
    }
    return [=](float across, float up) {
        // The sections come from above but the course starts below, so the share is turned round.
        // Across, 0.5 is the middle, and 0.75 with a half width of 4 lies 2 to one side. The
        // curves are copied, so the function may outlive `reach`.
        const vec4 place = middle.At(1 - up);
        const vec3 side = normalize(cross(vec3(outward.At(1 - up)), middle.Direction(1 - up)));
        return vec3(place) + side * (2 * across - 1) * place.w;
    };
}

NearPlace Muscle::NearestTo(vec3 p, float limit) const {
    // If nothing lies nearer than `limit`, the answer keeps that distance. Each find narrows the
    // search for the pieces after it.
    NearPlace nearest{limit};
    for (const Strand& strand : strands) {
        if (const NearPlace found = strand.NearestTo(p, nearest.distance); found.distance < nearest.distance)
            nearest = found;
    }
    float before = 0; // its heads lie side by side
    for (const Sheet& sheet : sheets) {
        // Widths of the sheets before are added, so that fibres keep counting across heads: 1.5
        // into the second sheet, after a first one 3 wide, gives 4.5.
        if (const NearPlace found = sheet.NearestTo(p, nearest.distance); found.distance < nearest.distance)
            nearest = {found.distance, found.halfThickness, before + found.across};
        before += sheet.Width();
    }
    return nearest;
}

NearPlace Muscle::RoomNearestTo(vec3 p, float limit) const {
    NearPlace nearest = NearestTo(p, limit);
    for (const Strand& cord : roomOfCords) {
        if (const NearPlace found = cord.NearestTo(p, nearest.distance); found.distance < nearest.distance)
            nearest = found;
    }
    return nearest;
}

Shape RoomAround(std::vector<Muscle> muscles) {
    struct Flesh {
        std::vector<Muscle> muscles;
        std::vector<std::unique_ptr<Place>> places;
    };
    // The muscles are moved to their final home before the places are made, as those refer to
    // them. Sharing the whole lets copies of the returned shape use it for as long as they live.
    const auto flesh = std::make_shared<Flesh>(std::move(muscles));
    flesh->places = PlacesOf(flesh->muscles);
    return [flesh](vec3 p) {
        constexpr float Reach = 2;
        float first = Reach, second = Reach, alone = Reach, thickness = 0, cover = 0;
        for (const auto& place : flesh->places) {
            if (place->muscle.bandThickness > 0 || !place->MayBeWithin(Reach, p))
                continue;
            const NearPlace near = place->muscle.RoomNearestTo(p, Reach + 1);
            const float claim = ClaimOf(near) - place->muscle.lead;
            if (claim >= first) {
                // Only the two lowest claims matter: the winner's, and the best of the others,
                // which tells how near the border is.
                second = min(second, claim);
                continue;
            }
            second = first;
            first = claim;
            alone = Filled(near, place->muscle.spread);
            thickness = near.halfThickness;
            cover = min(place->muscle.cover, CoverOf(thickness));
        }
        // Inside flesh, claims are shares of the half thickness, so the winner's thickness turns
        // them back into a length. Claims of -0.5 and -0.1 with a thickness of 1 give -0.2; equal
        // claims give 0, the border.
        const float toOther = (first - second) / 2 * (first < 0 ? max(thickness, 0.1f) : 1);
        return max(max(alone, toOther), max(-FromBones(p), SkinOfBoth(p) + cover));
    };
}

Parts MakeFlesh(const std::vector<Muscle>& muscles, float cell) {
    const Sampled skin(SkinOfBoth, {{-1, -1, -17}, {42, 178, 19}}, 0.5f);
    const std::vector<std::unique_ptr<Place>> places = PlacesOf(muscles);
    Parts parts;
    for (const auto& place : places) {
        const Muscle& muscle = place->muscle;
        if (muscle.form) {
            AppendPair(parts, muscle.form());
            continue;
        }
        std::vector<const Place*> others;
        for (const auto& other : places) {
            // Bands are left out, as they lie over their neighbours and take no room from them. A
            // muscle with its own form still counts here, though it is drawn without regard to the
            // others.
            if (other != place && other->muscle.bandThickness == 0 && Touch(place->bounds, other->bounds))
                others.push_back(other.get());
        }
        const Shape bed = [&](vec3 p) { // of a band
            return Overlap(BelowBand(p, muscle, others), skin.Distance(p) + muscle.cover, 0.3f);
        };
        if (muscle.course) {
            constexpr float Apart = 1.6f; // its rows: the longer, the smoother
            constexpr float Thinning = 2; // towards the bone that it holds on to
            // Measured straight from end to end at mid width. A length of 25 gives 15 pieces, and
            // the thickness grows from nothing at the start to full after 2.
            const float length = distance(muscle.course(0.5f, 0), muscle.course(0.5f, 1));
            const auto fullness = [&](float, float along) {
                return smoothstep(0.0f, Thinning, along * length);
            };
            Part band{LayOn(bed, {.course = muscle.course,
                                  .thickness = muscle.bandThickness,
                                  .free = muscle.free,
                                  .overBones = 0.02f,
                                  .descent = 5,
                                  .edge = muscle.edge,
                                  .ends = muscle.ends,
                                  .fullness = fullness,
                                  .acrossPieces = 8,
                                  .alongPieces = int(length / Apart)})
                          .mesh,
                      Tissue::Muscle, muscle.id};
            PaintBand(band, muscle);
            AppendPair(parts, band);
            continue;
        }
        const float held = 1.1f * cell * CellsOf(muscle); // by the grid, at the thinnest
        /// Of what lies there, where its own other pieces are `beside`.
        const auto shared = [&](vec3 p, const NearPlace& own, float beside) {
            const float alone = Filled(own, muscle.spread);
            if (alone > 2 * cell) // the others can only take away from it
                return alone;
            const float claim = ClaimOf(own) - muscle.lead;
            float nearest = min(beside, claim + 2 * muscle.spread + 1); // beyond this, others don't matter
            for (const Place* other : others) {
                const float limit = max(nearest + other->muscle.lead, 0.0f);
                // No claim falls below -1, which is reached at a muscle's own middle, so once
                // `nearest` with the other's lead is that low, the other can't win and needn't be
                // searched.
                if (nearest + other->muscle.lead > -1 && other->MayBeWithin(limit, p))
                    nearest =
                        min(nearest, ClaimOf(other->muscle.RoomNearestTo(p, limit)) - other->muscle.lead);
            }
            const float rounding = clamp(own.halfThickness * 0.8f, 0.1f, 0.9f);
            // Where both claim equally this is 0.04, so neither gets the place. Each ends where
            // its claim is 0.08 lower than the other's, which leaves the furrow between them.
            const float divided = Overlap(alone, (claim - nearest) / 2 + Gap, rounding);
            const float cover =
                min(muscle.cover, CoverOf(own.halfThickness)) + (muscle.furrows ? muscle.furrows(p) : 0);
            float covered = divided;
            if (!muscle.isSmall)
                covered = Overlap(divided, skin.Distance(p) + cover, rounding);
            else if (muscle.isWrapped)
                covered = max(divided, skin.Distance(p) + ThinnestSkin);
            // A thin layer or tendon doesn't tear where it touches a bone or a vessel: its middle stays.
            const float toMiddle = own.distance + own.halfThickness, kept = toMiddle - 0.6f * held;
            const float fromBones = FromBones(p);
            // At 0.2 inside a bone most flesh is cut, being deeper than Root. Close to the
            // muscle's middle `kept` is negative and lets it pass, but only down to deepestRoot:
            // at 0.5 with the default of 0.35, the middle is cut too.
            float free = max(covered, min(-Root - fromBones, max(kept, -muscle.deepestRoot - fromBones)));
            if (muscle.bed)
                free = max(free, -RootInBed - muscle.bed->Distance(p));
            free = Overlap(free, min(Gap - FromGreatVessels(p), kept), 0.15f);
            // Whatever lies there, a tendon hangs together along its middle, as thick as the grid can hold.
            if (muscle.sheets.empty() && !muscle.isWrapped) {
                // The core fades out as the half thickness goes from 0.3 to 0.5. It is joined
                // after the cuts by neighbours, skin and vessels, since it has to survive them;
                // only the depth in bone still limits it.
                const float core = 0.75f * held * smoothstep(0.5f, 0.3f, own.halfThickness);
                free = Join(free, max(toMiddle - core, -muscle.deepestRoot - fromBones), 0.1f);
            }
            // A muscle of the left side stops just short of the middle plane, so that it doesn't
            // run into its twin.
            return muscle.IsInMiddle() ? free : max(free, Gap - p.x);
        };
        if (muscle.isWrapped) {
            Part part = WrapPieces(muscle, cell, shared);
            PaintTendons(part, muscle);
            AppendCords(part, muscle);
            AppendPair(parts, part);
            continue;
        }
        const auto shape = [&](vec3 p) {
            if (muscle.IsInMiddle())
                p = OnLeft(p);
            const float about = place->rough.Distance(p);
            // Far from the surface the coarse distance is enough. The margin of ten cells keeps
            // this shortcut well away from where the surface will be drawn.
            if (about > muscle.spread + Roughness + 10 * cell)
                return about - muscle.spread;
            const NearPlace own = muscle.NearestTo(p, about + Roughness);
            if (muscle.bandThickness > 0) {
                const float half = muscle.bandThickness / 2;
                // The plate lies on the bed and not around it: with a thickness of 0.2, both 0 and
                // 0.2 above the bed are surface, and 0.1 is its middle.
                return Plate(own.distance, std::abs(bed(p) - half) - half, half);
            }
            // Unwrapped pieces form one body, so no piece of its own stands beside it, and the
            // huge distance switches that border off.
            return shared(p, own, 1e9f);
        };
        Bounds room = place->bounds;
        // Bounds were searched on the left alone; the shape folds points over to the left, so the
        // mirrored box yields both halves at once.
        if (muscle.IsInMiddle())
            room.low.x = -room.high.x;
        Mesh mesh = Polygonise(shape, room, cell * CellsOf(muscle), 2.5f);
        mesh.DropCrumbs(LongestCrumb);
        // Points must be in their last place before painting, which measures the thickness at each
        // of them.
        mesh.Polish(muscle.isSmall ? 2 : 5);
        mesh.SoftenLight(muscle.isSmall || muscle.bandThickness > 0 ? 0
                         : muscle.sheets.empty() || muscle.furrows  ? 6
                                                                    : muscle.softLight);
        Part part{std::move(mesh), Tissue::Muscle, muscle.id};
        muscle.bandThickness > 0 ? PaintBand(part, muscle) : PaintTendons(part, muscle);
        AppendCords(part, muscle);
        // Added after painting, so that the thickness of the fan doesn't count towards that of the
        // belly.
        if (muscle.slip)
            Append(part, MakeFan(muscle.id, *muscle.slip));
        // Its mesh already spans both sides, so it goes in once.
        if (muscle.IsInMiddle())
            parts.push_back(std::move(part));
        else
            AppendPair(parts, part);
    }
    return parts;
}

} // namespace Drawing
