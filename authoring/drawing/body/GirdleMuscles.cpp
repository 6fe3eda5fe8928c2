/*
 * Turns bundles of fibres, given as places with half their thickness, into the muscles that run
 * from the shoulder blade and the chest to the arm. For most of them `ToMuscle` takes a `Fan`,
 * shifts its places against bones and skin, and makes a sheet of each head. The flat muscle
 * beneath the large one of the chest goes another way: `OnPectoralisMinor` computes its places,
 * from which both its room and its mesh come. That room is then part of what the large one must
 * lie upon. The sampled distances are made at first use and kept, since the muscles hold pointers
 * to them.
 */
#include "authoring/drawing/body/GirdleMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Skin.h"

#include <array>
#include <ranges>

namespace Drawing {

namespace {

/// Bundles of fibres from the origin to the insertion, each with half its thickness.
struct Fan {
    const char* id;
    std::vector<std::vector<Curve>> heads;
    // Counted from the origin. Zero also leaves the ends as they are, since `ToMuscle` rounds only
    // heads that begin on bones.
    std::size_t onBones; // so many places of each bundle; the others hang free
    // `ToMuscle` adds it to half the thickness of a hanging place: 0.65 with a cover of 0.9 puts
    // the middle 1.55 below the skin.
    float cover = 0.75f; // of skin, fat and what lies over them
    float lead = 0.5f;   // as of `Muscle`
    float spread = 0.45f;
    float (*furrows)(vec3 p) = nullptr;
    // Chooses both the bones on which the places are laid and the bed that the muscle keeps out
    // of.
    FaceOfBlade face = FaceOfBlade::Back;
};

// Declared ahead, because `FansOfChest` takes its address before the body follows.
float BetweenBundles(vec3 p);

/// Room for the latissimus, which runs over the blade's lowest corner.
float BelowLatissimus(vec3 p) {
    // The edges are in falling order, so each factor grows as its coordinate falls. The full 0.45
    // holds below 131 and inward of 13; nothing is left above 134 or outward of 15.5. At y = 132.5
    // and x = 13 it is half of that, 0.225.
    return 0.45f * smoothstep(134.0f, 131.0f, p.y) * smoothstep(15.5f, 13.0f, p.x);
}

// The same everywhere; it takes a place only to fit `furrows`.
float BelowTrapezius(vec3) { return 0.35f; }

// The bundles of a head must stand in their order from one edge to the other, because
// `WithRoundEnds` draws its curves across them as they are listed. Otherwise the sheet would fold
// over itself.
const Fan OnBlade[] = {
    {"03320120", // subscapularis
     {{{{{8.3f, 142.8f, -9.2f, 0.20f},
         {11.5f, 142.6f, -7.6f, 0.50f},
         {15.4f, 142.2f, -1.4f, 0.45f},
         {18.6f, 141.4f, 0.6f, 0.16f}}},
       {{{7.4f, 137.8f, -10.2f, 0.14f},
         {11.5f, 138.7f, -7.4f, 0.62f},
         {15.6f, 140.2f, -1.2f, 0.60f},
         {18.8f, 140.2f, 0.6f, 0.16f}}},
       {{{8.2f, 134.6f, -10.4f, 0.12f},
         {11.6f, 136.7f, -7.6f, 0.45f},
         {15.8f, 139.2f, -1.6f, 0.60f},
         {18.9f, 139.6f, 0.5f, 0.16f}}},
       {{{9.8f, 132.4f, -9.8f, 0.12f},
         {12.6f, 135.2f, -7.0f, 0.40f},
         {16.2f, 138.2f, -1.8f, 0.50f},
         {18.9f, 139.0f, 0.3f, 0.16f}}}}},
     2,
     0.75f,
     0.5f,
     0.15f, // close behind it lies the chest
     nullptr,
     FaceOfBlade::Front},
    {"03320080", // supraspinatus
     {{{{{7.7f, 143.2f, -9.6f, 0.15f},
         {11.6f, 144.2f, -7.6f, 0.70f},
         {15.4f, 144.4f, -3.8f, 0.45f},
         {18.2f, 144.2f, -1.6f, 0.25f},
         {20.2f, 143.0f, -1.0f, 0.16f}}},
       {{{6.8f, 141.8f, -10.8f, 0.25f},
         {11.0f, 142.6f, -9.4f, 0.70f},
         {15.0f, 143.8f, -5.2f, 0.45f},
         {18.2f, 144.0f, -2.8f, 0.25f},
         {20.3f, 142.8f, -2.2f, 0.16f}}}}},
     2,
     0.75f,
     0.5f,
     0.45f,
     BelowTrapezius},
    {"03320090", // infraspinatus
     {{{{{7.0f, 138.7f, -11.4f, 0.20f},
         {11.0f, 140.6f, -10.8f, 0.65f},
         {15.6f, 142.0f, -7.0f, 0.65f},
         {18.4f, 142.9f, -4.8f, 0.40f},
         {20.3f, 142.9f, -3.0f, 0.16f}}},
       {{{6.7f, 135.1f, -11.6f, 0.20f},
         {10.6f, 137.2f, -10.6f, 0.95f},
         {15.2f, 140.2f, -7.2f, 0.80f},
         {18.5f, 142.2f, -5.1f, 0.45f},
         {20.5f, 142.4f, -3.3f, 0.16f}}},
       {{{8.0f, 131.7f, -11.4f, 0.14f},
         {11.2f, 134.2f, -10.1f, 0.75f},
         {15.0f, 138.5f, -7.4f, 0.70f},
         {18.6f, 141.5f, -5.3f, 0.45f},
         {20.6f, 141.8f, -3.6f, 0.16f}}}}},
     3,
     0.9f,
     0.5f,
     0.8f,
     BelowLatissimus},
    {"03320190", // teres minor
     {{{{{10.9f, 133.9f, -10.8f, 0.14f},
         {13.4f, 135.2f, -9.0f, 0.60f},
         {16.6f, 137.4f, -6.9f, 0.70f},
         {18.9f, 140.2f, -5.2f, 0.42f},
         {20.5f, 141.3f, -3.8f, 0.16f}}},
       {{{11.4f, 133.3f, -10.1f, 0.12f},
         {14.6f, 133.9f, -8.4f, 0.65f},
         {17.2f, 136.0f, -6.9f, 0.70f},
         {19.2f, 139.2f, -5.2f, 0.42f},
         {20.7f, 140.4f, -3.8f, 0.16f}}}}},
     2,
     0.9f,
     0.5f,
     0.6f,
     BelowLatissimus},
    {"03320110", // teres major
     {{{{{10.0f, 132.5f, -11.2f, 0.16f},
         {11.2f, 133.0f, -11.0f, 0.30f},
         {12.8f, 133.2f, -10.2f, 0.45f},
         {15.8f, 133.0f, -6.8f, 1.00f},
         {17.6f, 135.2f, -2.9f, 0.50f},
         {18.8f, 136.6f, -1.25f, 0.16f}}},
       {{{10.2f, 130.8f, -11.0f, 0.16f},
         {11.1f, 130.9f, -10.9f, 0.30f},
         {12.6f, 130.9f, -10.2f, 0.48f},
         {15.2f, 130.8f, -7.4f, 1.00f},
         {17.5f, 132.6f, -2.9f, 0.50f},
         {19.0f, 133.4f, -1.35f, 0.16f}}}}},
     3,
     0.6f,
     0.6f,
     0.6f,
     BelowLatissimus},
};

/// A flat triangle from the third, fourth and fifth rib to the hook of the shoulder blade. `across` runs from
/// its upper edge to its lower one. It ends in a short slip on each rib.
vec4 OnPectoralisMinor(float across, float along) {
    constexpr vec3 Hook(15.3f, 143.0f, 0.5f);
    // Ribs count from zero, so 2 to 4 are the third to the fifth.
    constexpr int FirstRib = 2;
    constexpr float OnRib[] = {0.94f, 0.91f, 0.88f}; // shares of the rib
    constexpr float Notch = 0.26f, Half = 0.30f;
    // Found once, since this function runs for every place of the room and of the mesh.
    static const std::array<vec3, 3> ribs = [&] {
        std::array<vec3, 3> places;
        for (int i = 0; i < 3; ++i)
            places[std::size_t(i)] = vec3(CourseOfRib(FirstRib + i).bone.At(OnRib[i]));
        return places;
    }();
    // At `across` = 0 it is -0.38, at 0.5 it is 1, the middle rib, and at 1 it is 2.38. The outer
    // slips thus reach a little beyond the middles of their ribs.
    const float slip = 2.76f * across - 0.38f; // 0 to 2 from the middle of the first one to that of the last
    // Shares below 0 and above 1 are wanted here: `mix` then goes on in a straight line past the
    // first and the last rib.
    const vec3 origin = slip < 1 ? mix(ribs[0], ribs[1], slip) : mix(ribs[1], ribs[2], slip - 1);
    // The triangle does not end in a point: its end is 1.1 wide, with the hook in its middle.
    const vec3 end = Hook + normalize(vec3(0.45f, -0.88f, 0.1f)) * 1.1f * (across - 0.5f);
    // 0 in the middle of a slip and 1 halfway to the next. The clamp keeps the outer edges with
    // the first and last slip, where it reaches 2 * 0.38 = 0.76.
    const float aside = 2 * std::abs(slip - std::round(clamp(slip, 0.0f, 2.0f)));
    // Between two slips the fibres begin 0.26 of the way to the hook, at the outer edges about
    // 0.13, in the middle of a slip on the rib itself. With `along` = 1 all arrive at the end.
    const float share = mix(Notch * std::pow(min(aside, 1.0f), 2.5f), 1.0f, along);
    const auto wall = [](vec3 p) { return ChestWallWithSerratus().Distance(p); };
    const vec3 place = mix(origin, end, share);
    const float height = mix(0.15f, Half, smoothstep(0.0f, 0.2f, share));
    // Only places too near to the wall are lifted. Those farther off stay on the straight line, so
    // that the muscle can leave the chest on its way to the hook.
    return vec4(wall(place) < height ? Onto(wall, place, height) : place, Half);
}

// Seven lines of seven places, enough for the room it fills. The mesh in `PectoralisMinor` comes
// from the same function, so a change there moves both.
Sheet RoomOfPectoralisMinor() {
    std::vector<Curve> room;
    for (int line = 0; line <= 6; ++line) {
        room.emplace_back();
        for (int place = 0; place <= 6; ++place)
            room.back().points.push_back(OnPectoralisMinor(float(line) / 6, float(place) / 6));
    }
    return Sheet(room, 12, 16);
}

Muscle PectoralisMinor() {
    constexpr const char* Id = "03320020";
    // It captures nothing, so it can be kept in the muscle and called after this function has
    // returned.
    const auto form = [] {
        const Shape wall = [](vec3 p) { return ChestWall().Distance(p); };
        LaidMuscle laid = LayOn(
            wall, {.course = [](float across, float along) { return vec3(OnPectoralisMinor(across, along)); },
                   .thickness = 0.5f,
                   .free = 1000,
                   .edge = 3,
                   .ends = 7,
                   .acrossPieces = 42,
                   .alongPieces = 18});
        Part part{std::move(laid.mesh), Tissue::Muscle, Id};
        for (const vec2& place : laid.places)
            part.paint.push_back(
                TendonColor(max(smoothstep(0.05f, 0.0f, place.y), smoothstep(0.84f, 0.97f, place.y))));
        part.fibres = std::move(laid.fibres);
        return part;
    };
    return {.id = Id, .sheets = {RoomOfPectoralisMinor()}, .spread = 0.2f, .form = form};
}

// Seven bundles from the uppermost to the lowest. Their origins are spread over 16.65 in height,
// their ends over 3.6. With `onBones` at 0 each place is first moved below the skin.
std::vector<Fan> FansOfChest() {
    return {
        {"03320010", // pectoralis major, from the collarbone and from the breastbone
         {{{{{10.2f, 143.65f, 4.6f, 0.32f},
             {14.4f, 141.1f, 4.0f, 0.60f},
             {17.9f, 137.4f, 3.2f, 0.60f},
             {19.4f, 135.5f, 1.8f, 0.28f},
             {20.65f, 134.9f, -0.7f, 0.14f}}},
           {{{7.4f, 143.6f, 5.7f, 0.35f},
             {11.6f, 140.8f, 6.2f, 0.72f},
             {16.8f, 136.8f, 4.4f, 0.70f},
             {19.4f, 134.8f, 1.8f, 0.28f},
             {20.65f, 134.3f, -0.7f, 0.14f}}},
           {{{2.8f, 142.2f, 5.8f, 0.35f},
             {8.8f, 139.4f, 7.9f, 0.72f},
             {16.0f, 135.6f, 4.9f, 0.70f},
             {19.4f, 134.1f, 1.8f, 0.28f},
             {20.65f, 133.7f, -0.7f, 0.14f}}},
           {{{1.4f, 140.6f, 6.4f, 0.32f},
             {7.6f, 137.6f, 8.4f, 0.72f},
             {15.4f, 134.6f, 4.9f, 0.70f},
             {19.4f, 133.4f, 1.8f, 0.28f},
             {20.65f, 133.1f, -0.7f, 0.14f}}},
           {{{1.0f, 136.6f, 8.2f, 0.25f},
             {7.4f, 134.6f, 10.0f, 0.72f},
             {15.0f, 133.4f, 5.0f, 0.72f},
             {19.4f, 132.8f, 1.8f, 0.28f},
             {20.65f, 132.5f, -0.7f, 0.14f}}},
           {{{1.0f, 131.6f, 9.6f, 0.25f},
             {7.2f, 130.8f, 10.7f, 0.70f},
             {14.3f, 131.8f, 5.8f, 0.70f},
             {19.4f, 132.2f, 1.8f, 0.28f},
             {20.65f, 131.9f, -0.7f, 0.14f}}},
           {{{2.4f, 127.0f, 10.8f, 0.25f},
             {8.6f, 126.9f, 11.0f, 0.45f},
             {13.4f, 129.3f, 7.2f, 0.55f},
             {19.4f, 131.6f, 1.8f, 0.28f},
             {20.65f, 131.3f, -0.7f, 0.14f}}}}},
         0,
         0.55f,
         0.4f,
         0.45f,
         BetweenBundles},
    };
}

/// The pectoralis major's bundles meet at the arm. The deepest furrow parts what comes from the collarbone
/// from what comes from the breastbone.
float BetweenBundles(vec3 p) {
    const vec2 way = vec2(18.6f, 133.4f) - vec2(p);
    // Degrees above the level of the meeting point, seen from the front: a place 10 inward and 5
    // above it has about 26.6, close to the deepest furrow at 26.
    const float slope = glm::degrees(std::atan2(-way.y, way.x)), away = length(way);
    // The furrows are gone within 2 of the meeting point, where they would run into one another,
    // and beyond 18.5 from it.
    const float open = smoothstep(2.0f, 7.0f, away) * smoothstep(18.5f, 15.0f, away);
    const auto between = [&](float angle, float width) {
        // An angle times the distance is a length, so a furrow keeps its width all along instead
        // of widening towards the breastbone.
        return Hill(glm::radians(slope - angle) * away, 0, width);
    };
    return open *
           (0.8f * between(26, 0.7f) + 0.4f * (between(11, 0.6f) + between(-3, 0.6f) + between(-16, 0.6f)));
}

/// With collarbone, shoulder blade and arm, and with the smaller muscle.
const Sampled& BelowPectoralisMajor() {
    static const Sampled below = [] {
        // The sheet is made once and kept in the lambda, as the sampling asks for very many
        // places.
        const auto nearest = [minor = RoomOfPectoralisMinor()](vec3 p) {
            const float wall = ChestWallWithSerratus().Distance(p);
            const float soft = Join(wall, minor.NearestTo(p, max(wall, 0.0f) + 1).distance, 0.9f);
            // The bones come in by a plain minimum, outside `Join`, so that only the wall and the
            // smaller muscle are blended.
            return min(soft, BonesOfShoulder().Distance(p));
        };
        return Sampled(nearest, {{-1, 120, -6}, {25, 148, 14}}, 0.3f);
    }();
    return below;
}

/// The fibres at its edges begin later and end sooner than those between them, so that its ends are round.
std::vector<Curve> WithRoundEnds(const std::vector<Curve>& lines) {
    constexpr int Lines = 8, Places = 9;
    constexpr float AtOrigin = 0.09f, AtEnd = 0.04f; // shares of their length
    std::vector<Curve> rounded;
    for (int line = 0; line <= Lines; ++line) {
        // The cube keeps the middle almost untouched: 0 in the middle, 0.125 a quarter of the way
        // in, 1 at both edges. An edge fibre therefore runs from 0.09 to 0.96 of the length.
        const float across = float(line) / Lines, edge = std::pow(std::abs(2 * across - 1), 3.0f);
        rounded.emplace_back();
        for (int place = 0; place <= Places; ++place) {
            // One place of each bundle at the same share of its length, thickness included. The
            // new line crosses this section at `across`, so nine lines come out however many
            // bundles went in.
            Curve section;
            for (const Curve& curve : lines)
                section.points.push_back(
                    curve.At(mix(AtOrigin * edge, 1 - AtEnd * edge, float(place) / Places)));
            rounded.back().points.push_back(section.At(across));
        }
    }
    return rounded;
}

/// Its bundles lie on the bones; all of it keeps out of the bed.
Muscle ToMuscle(const Fan& fan, const Sampled& bones, const Sampled& bed) {
    constexpr float Sunken = 0.35f; // how thick it stays above them, from its middle
    const Shape toBones = [&](vec3 p) { return bones.Distance(p); };
    const auto tendon = [](vec3 p) { // at the breastbone and at the arm
        // The tendon's border at the breastbone moves outward from 0.8 to 2 as the height falls
        // from 132 to 127, since the lowest bundle begins farther out. The muscles of the blade
        // lie wholly beyond it and get only the tendon at the arm.
        const float edge = 0.8f + 1.2f * smoothstep(132.0f, 127.0f, p.y);
        return max(smoothstep(0.6f, 0.0f, p.x - edge), smoothstep(17.6f, 19.4f, p.x));
    };
    Muscle muscle{.id = fan.id,
                  .spread = fan.spread,
                  .cover = fan.cover,
                  .lead = fan.lead,
                  .isWrapped = true,
                  .furrows = fan.furrows,
                  .bed = &bed,
                  .tendon = tendon};
    // A copy, because its places are shifted below.
    for (std::vector<Curve> head : fan.heads) {
        for (Curve& bundle : head) {
            for (std::size_t i = 0; i < bundle.points.size(); ++i) {
                const float half = bundle.points[i].w;
                vec3 place(bundle.points[i]);
                if (i < fan.onBones) {
                    // Its middle is set off by half the thickness and a little more, so that the
                    // underside stays clear of the bone: 0.95 gives 1.03.
                    place = Onto(toBones, place, half + 0.08f);
                } else {
                    place = MovedBelowSkin(place, half + fan.cover);
                    // After the skin, so that the bones have the last word where there is too
                    // little room for both. A place with half a thickness of 0.70 is lifted only
                    // if it is nearer than 0.245.
                    if (toBones(place) < Sunken * half)
                        place = Onto(toBones, place, Sunken * half);
                }
                bundle.points[i] = vec4(place, half);
            }
        }
        muscle.sheets.emplace_back(fan.onBones > 0 ? WithRoundEnds(head) : head,
                                   max(12, 3 * int(head.size())), 16);
    }
    return muscle;
}

/// Between the shoulder blade and the chest there is little room.
const Sampled& BedOnBlade(FaceOfBlade face) {
    // The face is a parameter because both beds are made at the first call, whichever face that
    // call asks for.
    const auto sample = [](FaceOfBlade of) {
        const auto nearest = [=](vec3 p) {
            // `ToMuscle` lays the places by the bones alone; the chest counts only here, in the
            // bed.
            return min(BonesOfShoulder(of).Distance(p), ChestWallWithSerratus().Distance(p));
        };
        return Sampled(nearest, {{1, 124, -14.5f}, {24, 148, 8}}, 0.3f);
    };
    static const Sampled before = sample(FaceOfBlade::Front), behind = sample(FaceOfBlade::Back);
    return face == FaceOfBlade::Front ? before : behind;
}

} // namespace

std::vector<Muscle> MusclesOfShoulderBlade() {
    std::vector<Muscle> muscles;
    for (const Fan& fan : OnBlade)
        muscles.push_back(ToMuscle(fan, BonesOfShoulder(fan.face), BedOnBlade(fan.face)));
    return muscles;
}

std::vector<Muscle> PectoralMuscles() {
    std::vector<Muscle> muscles;
    for (const Fan& fan : FansOfChest())
        muscles.push_back(ToMuscle(fan, BelowPectoralisMajor(), BelowPectoralisMajor()));
    muscles.push_back(PectoralisMinor());
    return muscles;
}

} // namespace Drawing
