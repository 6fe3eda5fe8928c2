#include "authoring/drawing/body/FootMuscles.h"

#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootBones.h"
#include "authoring/drawing/body/LegCourse.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

constexpr vec3 Up(0, 1, 0), Down(0, -1, 0), Inwards(-1, 0, 0);

/// In the foot's own space.
struct Belly {
    const char* id;
    std::vector<std::vector<InSpace>> courses;
};

const Belly Bellies[] = {
    {"03720270", // abductor hallucis
     {{{{-0.75f, 0.9f, -4.6f}, 0.45f, 0.08f},
       {{-1.1f, 1.1f, -3.4f}, 0.65f, 0.3f},
       {{-1.9f, 1.9f, -1.6f}, 0.85f, 0.60f},
       {{-2.6f, 2.3f, 2.2f}, 1.05f, 0.72f},
       {{-3.05f, 1.5f, 6.2f}, 0.72f, 0.46f},
       {{-3.2f, 1.4f, 8.4f}, 0.45f, 0.30f},
       {{-3.5f, 1.35f, 10.6f}, 0.25f, 0.15f},
       {{-3.75f, 1.35f, 12.8f}, 0.24f, 0.12f},
       {{-3.85f, 1.4f, 14.5f}, 0.24f, 0.10f}}}},
    {"03720290", // abductor digiti minimi
     {{{{1.3f, 0.8f, -4.5f}, 0.4f, 0.08f},
       {{1.6f, 1.1f, -3.3f}, 0.6f, 0.3f},
       {{2.2f, 1.5f, -1.2f}, 0.78f, 0.50f},
       {{2.95f, 1.5f, 2.8f}, 0.85f, 0.50f},
       {{3.6f, 1.4f, 6.4f}, 0.60f, 0.38f},
       {{4.25f, 1.2f, 9.4f}, 0.22f, 0.15f},
       {{4.8f, 1.1f, 11.8f}, 0.18f, 0.10f},
       {{4.95f, 1.15f, 12.9f}, 0.18f, 0.08f}}}},
    {"03720440", // flexor hallucis brevis, on both sides of the long one's tendon
     {{{{0.75f, 2.6f, 6.0f}, 0.45f, 0.2f},
       {{-1.7f, 2.2f, 8.3f}, 0.62f, 0.36f},
       {{-2.8f, 1.45f, 11.0f}, 0.50f, 0.34f},
       {{-3.35f, 0.75f, 13.2f}, 0.26f, 0.14f},
       {{-3.3f, 0.6f, 14.6f}, 0.24f, 0.10f}},
      {{{0.75f, 2.6f, 6.0f}, 0.45f, 0.2f},
       {{-1.2f, 2.2f, 8.5f}, 0.62f, 0.36f},
       {{-1.95f, 1.4f, 11.2f}, 0.50f, 0.34f},
       {{-2.3f, 0.75f, 13.2f}, 0.26f, 0.14f},
       {{-2.3f, 0.6f, 14.6f}, 0.24f, 0.10f}}}},
    {"03720450", // adductor hallucis
     {{{{1.5f, 2.3f, 6.6f}, 0.5f, 0.1f},
       {{0.9f, 2.3f, 8.0f}, 0.65f, 0.35f},
       {{-0.3f, 2.2f, 10.4f}, 0.70f, 0.38f},
       {{-1.5f, 1.5f, 13.1f}, 0.26f, 0.14f},
       {{-2.05f, 1.3f, 14.6f}, 0.22f, 0.10f}},
      {{{3.75f, 1.45f, 11.3f}, 0.25f, 0.1f}, // above the tendons of the toes
       {{2.5f, 1.65f, 11.7f}, 0.36f, 0.2f},
       {{0.95f, 1.75f, 12.4f}, 0.42f, 0.2f},
       {{-0.75f, 1.75f, 13.1f}, 0.30f, 0.2f},
       {{-1.5f, 1.5f, 13.9f}, 0.20f, 0.12f},
       {{-2.05f, 1.35f, 14.7f}, 0.20f, 0.10f}}}},
};

const Belly& ShortFlexorOfGreatToe = Bellies[2];

/// The aponeurosis finds room below.
Section AboveAponeurosis(Section section) {
    constexpr float Depth = 0.4f;
    section.middle = MovedBelowSkin(section.middle, Depth + section.halfThickness);
    return section;
}

float Bones(vec3 p) {
    float nearest = 1e9f;
    for (const FootBone& bone : FootBones())
        nearest = min(nearest, bone.shape(p));
    return nearest;
}

Muscle ToMuscle(const Belly& belly) {
    Muscle muscle{.id = belly.id, .spread = 0.36f, .isWrapped = true, .isSmall = true};
    for (const std::vector<InSpace>& course : belly.courses)
        AddCourse(muscle, InFoot(course, Down));
    return muscle;
}

/// From the heel bone's front it fans out over the midfoot: a flat belly for each toe but the little one,
/// whose tendon joins the long one beside it.
Muscle ShortExtensor() {
    constexpr struct {
        float part, halfWidth, halfThickness; // of the way to the toe's long bone
    } Belly[] = {{0.65f, 0.48f, 0.2f}, {1, 0.16f, 0.08f}};
    Muscle muscle{.id = "03720260", .spread = 0.15f, .isSmall = true};
    for (std::size_t toe = 0; toe < 4; ++toe) {
        const ToeBone& bone = Toes()[toe].front();
        const vec3 aside(0.14f + 0.3f * bone.radius, 0, 0);
        const float inwards = 3 - float(toe);
        const vec3 start(2.5f - 0.28f * inwards, 4.2f, 1.1f + 0.2f * inwards),
            end = mix(bone.from, bone.to, 0.15f) + aside;
        std::vector<InSpace> places;
        const auto add = [&](vec3 at, float halfWidth, float halfThickness) {
            const vec3 above(at.x, at.y + 1.5f, at.z);
            places.push_back({Onto(Bones, above, 0.6f * halfThickness), halfWidth, halfThickness});
        };
        places.push_back({start - vec3(0, 0.35f, 0.15f), 0.35f, 0.12f}); // on the heel bone
        places.push_back({{2.4f - 0.35f * inwards, 4.5f + 0.2f * inwards, 2.9f}, 0.45f, 0.26f});
        for (const auto& [part, halfWidth, halfThickness] : Belly)
            add(mix(start, end, part), halfWidth, halfThickness);
        add(mix(bone.from, bone.to, 0.55f) + aside, 0.12f, 0.05f);
        add(mix(bone.from, bone.to, 0.95f) + aside * (toe == 0 ? 1 : 0.5f), 0.12f, 0.04f);
        if (toe == 0) // only here it has a bone of its own
            add(mix(bone.to, Toes()[0][1].to, 0.3f) + aside, 0.14f, 0.05f);
        AddCourse(muscle, InFoot(places, Up));
    }
    return muscle;
}

/// Places on a curve, equally far from each other.
std::vector<vec3> Even(const Curve& course, int pieces) {
    const int steps = 8 * pieces;
    std::vector<vec3> fine{vec3(course.At(0))};
    std::vector<float> ways{0};
    for (int i = 1; i <= steps; ++i) {
        fine.push_back(vec3(course.At(float(i) / float(steps))));
        ways.push_back(ways.back() + distance(fine[std::size_t(i) - 1], fine.back()));
    }
    std::vector<vec3> places;
    for (int i = 0; i < pieces; ++i) {
        const float way = ways.back() * float(i) / float(pieces);
        const std::size_t next = std::size_t(std::ranges::upper_bound(ways, way) - ways.begin());
        const float share = (way - ways[next - 1]) / (ways[next] - ways[next - 1]);
        places.push_back(mix(fine[next - 1], fine[next], share));
    }
    places.push_back(fine.back());
    return places;
}

/// A place of a cord on its way over what lies below.
struct Laid {
    vec3 told, outward;
    float surface; // how far outwards it has to run at least
    float height;  // how far it does

    vec3 At() const { return told + height * outward; }
};

/// It lies on what is below and passes over hollows without sharp bends. At last it sinks in a little where
/// it would have to bend around an edge.
void Tighten(std::vector<Laid>& cord) {
    constexpr int Times = 300, LastTimes = 20;
    constexpr float MostBent = 0.2f, Sunk = 0.03f; // the former over a hollow: 1 / radius
    for (int time = 0; time < Times; ++time) {
        const bool isLast = time >= Times - LastTimes;
        for (std::size_t i = 1; i + 1 < cord.size(); ++i) {
            const vec3 before = cord[i - 1].At(), here = cord[i].At(), next = cord[i + 1].At();
            const float sag = isLast ? 0 : MostBent * distance(before, here) * distance(here, next) / 2;
            const float up = dot(mix(before, next, 0.5f) - here, cord[i].outward) - sag;
            cord[i].height = max(cord[i].surface - (isLast ? Sunk : 0), cord[i].height + up);
        }
    }
}

/// How far outwards something ends there, at most `Highest`.
float HeightAbove(const Shape& below, vec3 from, vec3 outward) {
    constexpr float Highest = 1.2f, Step = 0.02f;
    for (float height = Highest; height > 0; height -= Step) {
        if (const float away = below(from + height * outward); away < 0)
            return min(height - away, Highest);
    }
    return 0;
}

/// From the leg over these places to the tips of these toes, on the bones' upper or lower side.
Mesh ToeTendons(vec3 side, std::span<const std::vector<ToeBone>> toes, const std::vector<vec3>& before) {
    constexpr float Cover = 0.1f, Sunk = 0.12f;
    constexpr float Spread = 0.15f; // of the muscles below them
    const float inLeg = side == Up ? 7.0f : 4.5f;
    constexpr int Pieces = 36, Steps = 4; // of each piece
    // Between the bones and the long ones. That of the great toe runs through the gap in its short flexor.
    const Muscle between = side == Up ? ShortExtensor() : ToMuscle(ShortFlexorOfGreatToe);
    const Strand acrossSole(TendonOfLongFibularis());
    const auto below = [&](vec3 p, bool isGreatToe) {
        const vec3 inBody(BelowAnkle() * vec4(p, 1));
        const float firm = side == Up ? Bones(p) : min(Bones(p), acrossSole.NearestTo(inBody).distance);
        return side == Down && isGreatToe ? firm : min(firm, between.NearestTo(inBody).distance - Spread);
    };
    // Behind the inner ankle, those of the sole are round and lie beside the bones.
    const auto beside = [&](vec3 p) { return side == Down ? smoothstep(3.0f, 5.0f, p.y) : 0.0f; };
    Mesh tendons;
    for (const std::vector<ToeBone>& toe : toes) {
        const bool isGreatToe = &toe == &Toes().front();
        const float knuckle = toe.front().to.z;
        const auto onToe = [&](vec3 p) { return smoothstep(knuckle - 1.5f, knuckle + 0.5f, p.z); };
        Curve course; // within the bones, from which it rises to their surface
        for (const vec3& place : before)
            course.points.push_back(vec4(place, 0));
        for (const ToeBone& bone : toe) {
            const bool isOverMuscles = bone.isInMidfoot && side == Down;
            const vec3 height = side * (isOverMuscles ? 1.1f : 0.4f) * bone.radius;
            const vec3 end = mix(bone.from, bone.to, bone.isTip ? 0.6f : 1.0f) + height;
            if (bone.isInMidfoot && !isOverMuscles)
                course.points.push_back(vec4(mix(bone.from, bone.to, 0.4f) + height, 0));
            else if (bone.isInMidfoot && !isGreatToe) // over the tendon across the sole
                course.points.push_back(vec4(mix(vec3(course.points.back()), end, 0.35f) + side * 0.3f, 0));
            course.points.push_back(vec4(end, 0));
        }
        const std::vector<vec3> told = Even(Eased(course, 4), Pieces * Steps);
        const std::size_t last = told.size() - 1;
        std::vector<Laid> cord;
        for (std::size_t i = 0; i <= last; ++i) {
            const vec3 along = normalize(told[min(i + 1, last)] - told[i > 0 ? i - 1 : 0]);
            const vec3 away = mix(side, Inwards, beside(told[i]));
            const vec3 outward = normalize(away - along * dot(away, along));
            const float gap = mix(0.11f, 0.045f, onToe(told[i]));
            const float surface =
                HeightAbove([&](vec3 p) { return below(p, isGreatToe) - gap; }, told[i], outward);
            cord.push_back({told[i], outward, surface, surface});
        }
        Tighten(cord);
        std::vector<Section> sections;
        for (std::size_t i = 0; i <= last; i += i + Steps < last ? Steps : Steps / 2) {
            const float atEnd = smoothstep(0.5f, 0.0f, distance(told[i], told[last])); // flat into the bone
            const vec3 place = cord[i].At() - Sunk * atEnd * cord[i].outward;
            // The muscle's cord ends at its beginning.
            const float thicker = beside(told[i]) * smoothstep(0.0f, 3.0f, float(i) / Steps);
            Section section =
                InFoot(place, cord[i].outward, 0.19f + 0.05f * thicker + 0.04f * (onToe(place) + atEnd),
                       0.09f + 0.06f * thicker - 0.04f * onToe(place) - 0.02f * atEnd);
            section.middle = MovedBelowSkin(section.middle, section.halfThickness + Cover);
            const bool isInSole = side == Down && place.y < inLeg && place.z < knuckle - 1.5f;
            sections.push_back(place.y > inLeg ? LaidBelowSkin({section}).front()
                               : isInSole      ? AboveAponeurosis(section)
                                               : section);
        }
        tendons.Append(TendonOnBone(sections, 10));
    }
    return tendons;
}

/// Below the sole's other muscles: four bellies side by side from the heel, each with its tendon.
Muscle ShortFlexor() {
    Muscle muscle{.id = "03720280", .spread = 0.2f, .isSmall = true};
    for (std::size_t toe = 1; toe < Toes().size(); ++toe) {
        const ToeBone &inMidfoot = Toes()[toe].front(), &first = Toes()[toe][1], &next = Toes()[toe][2];
        const vec3 knuckle = inMidfoot.to, belowKnuckle = knuckle + Down * 1.4f * inMidfoot.radius,
                   before(mix(0.35f, knuckle.x, 0.85f), 0.9f, knuckle.z - 2.5f);
        const auto beside = [&](float part) { return mix(0.35f, knuckle.x, part); };
        std::vector<Section> course = InFoot({{{beside(0.10f), 0.9f, -4.4f}, 0.30f, 0.08f},
                                              {{beside(0.14f), 1.1f, -3.2f}, 0.40f, 0.20f},
                                              {{beside(0.24f), 1.42f, -1.0f}, 0.46f, 0.28f},
                                              {{beside(0.40f), 1.70f, 2.4f}, 0.46f, 0.30f},
                                              {{beside(0.52f), 1.50f, 5.2f}, 0.28f, 0.26f},
                                              {{beside(0.66f), 1.20f, 7.8f}, 0.09f, 0.12f},
                                              {before, 0.14f, 0.10f},
                                              {mix(belowKnuckle, before, 0.25f), 0.08f, 0.05f}},
                                             Down);
        std::ranges::transform(course, course.begin(), AboveAponeurosis);
        AddCourse(muscle, course, CordEnd::InOtherCord);
        for (const float side : {-1.0f, 1.0f}) { // it forks to let the long flexor's tendon through
            const auto at = [&](const ToeBone& bone, float part, float aside, float below) {
                return mix(bone.from, bone.to, part) + vec3(side * aside, -below, 0) * bone.radius;
            };
            AddCord(muscle, LaidBelowSkin(InFoot({{mix(belowKnuckle, before, 0.5f), 0.05f, 0.03f},
                                                  {belowKnuckle + vec3(side * 0.06f, 0, -0.3f), 0.09f, 0.06f},
                                                  {at(first, 0.2f, 0.30f, 1.15f), 0.10f, 0.06f},
                                                  {at(first, 0.6f, 0.62f, 0.65f), 0.10f, 0.06f},
                                                  {at(next, 0.15f, 0.70f, 0.60f), 0.10f, 0.05f}},
                                                 Down)));
        }
    }
    return muscle;
}

/// They fill the room between the long bones of the midfoot, and each ends beside a toe.
Muscle Interossei() {
    constexpr struct {
        float part, halfWidth, halfHeight;
    } Fillings[] = {
        {0.18f, 0.15f, 0.30f}, {0.46f, 0.28f, 0.55f}, {0.72f, 0.20f, 0.34f}, {0.92f, 0.08f, 0.12f}};
    Muscle muscle{.id = "03720390", .spread = 0.25f, .isWrapped = true, .isSmall = true};
    for (std::size_t i = 1; i < Toes().size(); ++i) {
        const ToeBone &one = Toes()[i - 1].front(), &other = Toes()[i].front(), &toe = Toes()[i][1];
        std::vector<InSpace> places;
        for (const auto& [part, halfWidth, halfHeight] : Fillings)
            places.push_back({mix(mix(one.from, one.to, part), mix(other.from, other.to, part), 0.5f),
                              halfWidth, halfHeight});
        places.push_back({mix(toe.from, toe.to, 0.25f) + vec3(-0.9f * toe.radius, 0, 0), 0.08f, 0.08f});
        AddCourse(muscle, InFoot(places, Up));
    }
    return muscle;
}

/// It fills the hollow on the heel bone's inner side, and ends on the long flexor's tendon.
Muscle QuadratusPlantae() {
    std::vector<Curve> fibres = {{{{-0.55f, 3.00f, -2.9f, 0.06f},
                                   {-0.95f, 2.95f, -1.4f, 0.20f},
                                   {-1.15f, 2.85f, 0.6f, 0.30f},
                                   {-1.15f, 2.65f, 2.6f, 0.20f},
                                   {-1.15f, 2.50f, 4.4f, 0.07f}}},
                                 {{{-0.45f, 2.30f, -2.9f, 0.06f},
                                   {-0.75f, 2.35f, -1.4f, 0.26f},
                                   {-0.85f, 2.45f, 0.6f, 0.38f},
                                   {-0.95f, 2.50f, 2.6f, 0.26f},
                                   {-1.05f, 2.45f, 4.5f, 0.08f}}},
                                 {{{-0.40f, 1.65f, -2.7f, 0.06f},
                                   {-0.50f, 1.85f, -1.3f, 0.22f},
                                   {-0.50f, 2.10f, 0.7f, 0.32f},
                                   {-0.70f, 2.30f, 2.7f, 0.24f},
                                   {-0.95f, 2.42f, 4.6f, 0.08f}}},
                                 {{{0.35f, 1.15f, -1.4f, 0.05f}, // from below the bone
                                   {0.10f, 1.50f, -0.3f, 0.10f},
                                   {-0.10f, 1.80f, 1.2f, 0.16f},
                                   {-0.45f, 2.15f, 3.0f, 0.16f},
                                   {-0.85f, 2.40f, 4.7f, 0.07f}}}};
    for (Curve& fibre : fibres) {
        for (vec4& point : fibre.points)
            point = vec4(vec3(BelowAnkle() * vec4(vec3(point), 1)), point.w);
    }
    return {.id = "03720460",
            .sheets = {Sheet(fibres, 10, 12)},
            .spread = 0.1f,
            .lead = -0.3f, // the short flexor keeps its form
            .isWrapped = true,
            .isSmall = true};
}

/// Each begins between the long flexor's tendons, where these part, and ends beside its toe.
Muscle Lumbricals() {
    constexpr vec3 Parting(-1.0f, 2.6f, 4.2f);
    constexpr struct {
        float part; // of the way to the knuckle
        float aside, below, halfWidth, halfThickness;
    } Belly[] = {{0.13f, 0.03f, 0.18f, 0.08f, 0.06f},
                 {0.40f, 0.22f, 0.18f, 0.22f, 0.20f},
                 {0.62f, 0.42f, -0.18f, 0.22f, 0.20f}, // the short flexor's tendons cross below it
                 {0.84f, 0.55f, -0.30f, 0.10f, 0.08f}};
    Muscle muscle{.id = "03720470", .spread = 0.15f, .isWrapped = true, .isSmall = true};
    for (std::size_t i = 1; i < Toes().size(); ++i) {
        const ToeBone &inMidfoot = Toes()[i].front(), &toe = Toes()[i][1];
        const vec3 knuckle = inMidfoot.to + Down * (inMidfoot.radius + 0.15f);
        std::vector<InSpace> places;
        for (const auto& [part, aside, below, halfWidth, halfThickness] : Belly)
            places.push_back(
                {mix(Parting, knuckle, part) + vec3(-aside, -below, 0), halfWidth, halfThickness});
        places.push_back({inMidfoot.to + vec3(-1.15f, -0.8f, 0) * inMidfoot.radius, 0.08f, 0.06f});
        places.push_back({mix(toe.from, toe.to, 0.3f) + vec3(-0.9f, -0.3f, 0) * toe.radius, 0.08f, 0.05f});
        std::vector<Section> course = InFoot(places, Down);
        std::ranges::transform(course, course.begin(), AboveAponeurosis);
        AddCourse(muscle, course, CordEnd::InBone, CordEnd::InOtherCord);
    }
    return muscle;
}

/// Spans the sole from the heel, below all muscles, and parts into a slip for each toe.
Part PlantarAponeurosis() {
    constexpr int Rows = 22, Columns = 37; // eight of these for each toe
    constexpr float HalfThickness = 0.05f, Depth = 0.22f, Beside = 0.25f, Parting = 0.62f;
    const auto course = [](float across, float along) {
        const float toe = mix(-Beside, 4 + Beside, across), middle = clamp(std::round(toe), 0.0f, 4.0f);
        const float slip = std::pow(std::cos(Pi * (toe - middle)), 2.0f); // 1 in the middle of each toe
        const float way = along * mix(Parting, 1.0f, slip);
        const float narrower = mix(1.0f, 0.45f, smoothstep(Parting, 1.0f, way));
        const float ray = middle + (toe - middle) * narrower;
        const std::size_t one = std::size_t(clamp(ray, 0.0f, 3.0f));
        const vec3 knuckle = mix(Toes()[one].front().to, Toes()[one + 1].front().to, ray - float(one));
        constexpr float Heel = -5.1f, Middle = 0.3f;
        const float spread = mix(0.2f, 1.0f, std::pow(way, 2.2f));
        const float height = 0.7f * smoothstep(0.07f, 0.0f, way);       // it begins on the heel bone
        const float depth = Depth + 0.4f * smoothstep(0.8f, 1.0f, way); // and ends on the cords
        const vec3 place(mix(Middle, knuckle.x, spread), height, mix(Heel, knuckle.z - 0.3f, way));
        return MovedBelowSkin(InFoot(place, Down, 0, 0).middle, depth);
    };
    Part sheet{{}, Tissue::Muscle, "03720430"};
    for (int row = 0; row < Rows; ++row) {
        const auto at = [&](int column, float side) {
            return course(float(column) / (Columns - 1), float(row) / (Rows - 1)) + side * HalfThickness * Up;
        };
        sheet.mesh.points.push_back(at(0, 0));
        for (int column = 1; column + 1 < Columns; ++column)
            sheet.mesh.points.push_back(at(column, -1));
        sheet.mesh.points.push_back(at(Columns - 1, 0));
        for (int column = Columns - 2; column > 0; --column)
            sheet.mesh.points.push_back(at(column, 1));
    }
    sheet.mesh.CloseRings(2 * Columns - 2);
    sheet.mesh.SoftenLight(6);
    Paint(sheet, [](vec3) { return FibreColor; });
    return sheet;
}

} // namespace

std::vector<Section> TendonOfLongFibularis() {
    return {InFoot({2.45f, 5.6f, -2.1f}, {1, 0, -0.4f}, 0.28f, 0.15f),
            InFoot({2.55f, 3.7f, -1.2f}, {1, 0, -0.2f}, 0.28f, 0.15f),
            InFoot({2.75f, 2.3f, 0.8f}, {1, -0.2f, 0}, 0.28f, 0.15f),
            InFoot({3.2f, 1.9f, 3.2f}, {1, -0.4f, 0}, 0.28f, 0.15f),
            InFoot({3.45f, 1.85f, 4.8f}, {0.8f, -1, 0}, 0.28f, 0.14f), // into the cuboid's groove
            InFoot({2.7f, 1.75f, 5.6f}, {0.2f, -1, 0}, 0.28f, 0.13f),
            InFoot({1.7f, 1.70f, 5.95f}, Down, 0.28f, 0.13f),
            InFoot({0.65f, 1.86f, 6.5f}, {0.1f, -1, 0}, 0.28f, 0.12f),
            InFoot({-0.4f, 2.2f, 7.7f}, {0.3f, -1, 0}, 0.28f, 0.11f),
            InFoot({-1.5f, 2.25f, 9.2f}, {0.7f, -1, 0}, 0.24f, 0.09f)};
}

std::vector<Muscle> MusclesOfFoot() {
    std::vector<Muscle> muscles;
    std::ranges::transform(Bellies, std::back_inserter(muscles), ToMuscle);
    muscles.push_back(ShortFlexor());
    muscles.push_back(ShortExtensor());
    muscles.push_back(Interossei());
    muscles.push_back(QuadratusPlantae());
    muscles.push_back(Lumbricals());
    return muscles;
}

Mesh ExtensorOfGreatToe() {
    return ToeTendons(
        Up, std::span(Toes()).first(1),
        {{-0.1f, 12.0f, 2.05f}, {-0.4f, 9.0f, 2.35f}, {-0.9f, 7.2f, 3.5f}, {-1.7f, 6.1f, 6.0f}});
}

Parts MakeToeTendons() {
    const std::span all(Toes());
    Part extensors{
        ToeTendons(Up, all.subspan(1), {{0.6f, 12.0f, 1.95f}, {0.7f, 9.0f, 2.3f}, {0.4f, 7.2f, 3.4f}}),
        Tissue::Muscle, "03720310"},
        flexors{ToeTendons(Down, all.first(1),
                           {{-0.55f, 7.5f, -3.08f},
                            {-0.85f, 6.0f, -2.9f},
                            {-1.2f, 4.5f, -2.2f},
                            {-1.5f, 3.6f, -0.6f},
                            {-1.6f, 3.1f, 1.6f},
                            {-1.5f, 2.3f, 5.2f},
                            {-2.1f, 1.2f, 9.0f}}),
                Tissue::Muscle, "03720420"};
    flexors.mesh.Append(ToeTendons(Down, all.subspan(1),
                                   {{-2.67f, 7.5f, -2.16f},
                                    {-2.8f, 6.2f, -2.0f},
                                    {-2.85f, 4.9f, -1.2f},
                                    {-2.6f, 4.0f, 0.4f},
                                    {-1.9f, 3.2f, 2.4f},
                                    {-1.0f, 2.6f, 4.2f}}));
    Parts parts;
    for (Part* tendons : {&extensors, &flexors}) {
        Paint(*tendons, [](vec3) { return FibreColor; });
        AppendPair(parts, *tendons);
    }
    AppendPair(parts, PlantarAponeurosis());
    return parts;
}

} // namespace Drawing
