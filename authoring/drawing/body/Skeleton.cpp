#include "authoring/drawing/body/Skeleton.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/BetweenMuscles.h"
#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootBones.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/body/Larynx.h"
#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/Sacrum.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/SkullBase.h"
#include "authoring/drawing/body/SkullBones.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/VesselTables.h"
#include "authoring/drawing/shapes/LazySampled.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

namespace {

constexpr Bounds LeftHalf{{-1, -1, -17}, {42, 178, 19}};

/// In the body's space.
struct Obstacle {
    Bounds bounds;
    Shape shape;
};

/// Around what has its bounds in a space of its own.
Bounds Around(const Bounds& bounds, const mat4& toBody) {
    Bounds around{vec3(1e9f), vec3(-1e9f)};
    for (int corner = 0; corner < 8; ++corner) {
        const vec3 share(corner & 1, corner >> 1 & 1, corner >> 2);
        const vec3 p(toBody * vec4(mix(bounds.low, bounds.high, share), 1));
        around.low = glm::min(around.low, p);
        around.high = glm::max(around.high, p);
    }
    return around;
}

Obstacle InSpace(const mat4& toBody, const Bounds& bounds, Shape shape) {
    return {Around(bounds, toBody), [toSpace = glm::inverse(toBody), shape = std::move(shape)](vec3 p) {
                return shape(vec3(toSpace * vec4(p, 1)));
            }};
}

/// `w` is the radius.
Bounds RoomFor(const std::vector<vec4>& points) {
    Bounds room{vec3(1e9f), vec3(-1e9f)};
    for (const vec4& point : points) {
        room.low = glm::min(room.low, vec3(point) - point.w);
        room.high = glm::max(room.high, vec3(point) + point.w);
    }
    return room;
}

Obstacle Rib(int index) {
    constexpr int Pieces = 14;
    constexpr float HalfThickness = 0.3f;
    const float halfBreadth = index < RibPairs - 2 ? 0.66f : 0.5f;
    const float flatness = index == 0 ? 0.85f : index == 1 ? 0.45f : 0.1f; // the uppermost ones lie flat
    const RibCourse rib = CourseOfRib(index);
    std::vector<Section> sections;
    const auto add = [&](const Curve& course, int from) {
        for (int i = from; i <= Pieces; ++i) {
            const float t = float(i) / Pieces;
            const vec3 place(course.At(t)), out = OutOfChest(place), along = course.Direction(t);
            const vec3 up = cross(along, out) * (cross(along, out).y < 0 ? -1.0f : 1.0f);
            sections.push_back({place, mix(out, up, flatness), halfBreadth, HalfThickness});
        }
    };
    add(rib.bone, 0);
    if (!rib.cartilage.points.empty())
        add(rib.cartilage, 1);
    std::vector<vec4> middles;
    for (const Section& section : sections)
        middles.push_back(vec4(section.middle, halfBreadth));
    return {RoomFor(middles), [strand = Strand(sections)](vec3 p) { return strand.NearestTo(p).distance; }};
}

/// With what it holds, so that nothing gets into it.
float FilledSkull(vec3 p) {
    const vec3 there = p - HeadAt;
    return min(min(Skull(there), BrainRoom(there)), Jaw(there));
}

std::vector<Obstacle> AllBones() {
    static const Strand breastbone({{{0, 142.8f, 5.3f}, {0, 0.3f, 1}, 2.4f, 0.5f},
                                    {{0, 138.0f, 7.0f}, {0, 0.3f, 1}, 1.7f, 0.45f},
                                    {{0, 128.5f, 10.0f}, {0, 0.3f, 1}, 1.8f, 0.45f},
                                    {{0, 125.2f, 10.6f}, {0, 0.3f, 1}, 0.6f, 0.25f}});
    std::vector<Obstacle> bones = {
        {{{-1, 149, -9}, {9, 174, 14}}, FilledSkull},
        {{{-1, 146, 2}, {3, 152.5f, 8}}, LarynxSurface},
        {{{-1, 149.5f, 2}, {3.2f, 154, 9}},
         [](vec3 p) {
             static const Curve horn{{vec4(HyoidAt(0), 0.42f), vec4(HyoidAt(0.35f), 0.34f),
                                      vec4(HyoidAt(0.7f), 0.22f), vec4(HyoidAt(1), 0.2f)}};
             return Drawing::Around(p, horn, 8);
         }},
        {{{-1, 124, 4}, {3, 144, 12}}, [](vec3 p) { return breastbone.NearestTo(p).distance; }},
        {{{-1, 85, -11}, {7, 102.5f, 1}}, [](vec3 p) { return Sacrum(p); }},
        {{{1.2f, 125, -14}, {24, 147.5f, 7.6f}}, [](vec3 p) { return BonesOfShoulder().Distance(p); }},
        {{{19.3f, 84, -6.5f}, {30.5f, 125.5f, 7.5f}}, [](vec3 p) { return BonesOfElbow().Distance(p); }},
        {{{0, 5, -10.5f}, {17.5f, 106.5f, 6.5f}}, [](vec3 p) { return BonesOfLeg().Distance(p); }},
        InSpace(BelowElbow(), {{-8, -10, -3}, {7, 20, 6}}, HandBones)};
    for (int i = 0; i < RibPairs; ++i)
        bones.push_back(Rib(i));
    for (int i = 0; i < AllVertebrae; ++i) {
        const VertebraForm& form = FormOfVertebra(i);
        const float h = form.halfHeight;
        const Bounds bounds{{-5.2f, -h - 3.4f, -7.2f}, {5.2f, h + 2.4f, form.front + 0.6f}};
        bones.push_back(InSpace(PlaceOfVertebra(i), bounds, [i, &form](vec3 p) {
            return i > 1 ? Vertebra(p, form) : i > 0 ? Axis(p, form) : Atlas(p, form);
        }));
    }
    for (const FootBone& bone : FootBones())
        bones.push_back(InSpace(BelowAnkle(), bone.bounds, bone.shape));
    return bones;
}

/// On their way from the trunk to head, hand and foot, in short pieces.
std::vector<Obstacle> GreatVessels() {
    constexpr int Pieces = 6, Steps = 4;
    std::vector<Obstacle> vessels;
    for (const auto table :
         {HeadArteries, HeadVeins, PelvisArteries, ArmArteries, ArmVeins, LegArteries, LegVeins, LegNerves}) {
        std::vector<VesselTree> trees = TreesOf(table(), Tissue::Artery);
        LayBetweenMuscles(trees);
        for (const VesselTree& tree : trees) {
            const Curve trunk = InItsRoom(tree.branches.front(), tree.bones);
            for (int piece = 0; piece < Pieces; ++piece) {
                Curve course;
                for (int step = 0; step <= Steps; ++step)
                    course.points.push_back(trunk.At((float(piece) + float(step) / Steps) / Pieces));
                if (course.points.back().w >= GreatVessel)
                    vessels.push_back({RoomFor(course.points),
                                       [wire = Wire(course, Steps)](vec3 p) { return wire.Distance(p); }});
            }
        }
    }
    return vessels;
}

/// Further off than `Reach`, it is only told that it is at least so far.
float ToNearest(const std::vector<Obstacle>& all, vec3 p) {
    constexpr float Reach = 0.8f;
    float nearest = 1e9f;
    for (const auto& [bounds, shape] : all) {
        const float away = length(glm::max(glm::max(bounds.low - p, p - bounds.high), vec3(0)));
        if (away < nearest)
            nearest = min(nearest, away > Reach ? away : shape(p));
    }
    return nearest;
}

} // namespace

float FromBones(vec3 p) {
    static const LazySampled bones([all = AllBones()](vec3 at) { return ToNearest(all, at); }, LeftHalf,
                                   0.25f);
    return bones.Distance(OnLeft(p));
}

vec3 MovedOutOfBones(vec3 p, float height) { return FromBones(p) < height ? Onto(FromBones, p, height) : p; }

float BehindSpine(float height) {
    static const std::vector<vec3> tips = [] {
        std::vector<vec3> all;
        for (int i = NeckVertebrae - 1; i < AllVertebrae; ++i) {
            const vec2 tip = FormOfVertebra(i).spineTip;
            all.push_back(vec3(PlaceOfVertebra(i) * vec4(0, tip.x, tip.y, 1)));
        }
        return all;
    }();
    std::size_t i = 1;
    while (i + 1 < tips.size() && tips[i].y > height)
        ++i;
    return mix(tips[i - 1].z, tips[i].z, Saturate((height - tips[i - 1].y) / (tips[i].y - tips[i - 1].y)));
}

float FromGreatVessels(vec3 p) {
    static const LazySampled vessels([all = GreatVessels()](vec3 at) { return ToNearest(all, at); }, LeftHalf,
                                     0.2f);
    return vessels.Distance(OnLeft(p));
}

} // namespace Drawing
