#include "authoring/drawing/body/ChestWall.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

constexpr Bounds LeftHalf{{-1, 104, -15}, {17, 150, 14}};

/// One layer between two ribs.
struct Layer {
    const char* id;
    float outwards, from, to; // where it begins and ends along the ribs
};

constexpr Layer Layers[] = {{"03320140", 0.13f, 0.08f, 0.74f}, {"03320280", -0.13f, 0.20f, 1.0f}};

/// With its cartilage.
Curve WholeRib(int index) {
    const RibCourse rib = CourseOfRib(index);
    Curve whole = rib.bone;
    if (!rib.cartilage.points.empty())
        whole.points.insert(whole.points.end(), rib.cartilage.points.begin() + 1, rib.cartilage.points.end());
    return whole;
}

/// Of the upper rib, where the lower one ends: the last ones end at the side.
float ShareBeside(const Curve& upper, vec3 endOfLower) {
    constexpr int Pieces = 60;
    int nearest = 0;
    for (int i = 1; i <= Pieces; ++i) {
        const auto away = [&](int piece) {
            return length(vec3(upper.At(float(piece) / Pieces)) - endOfLower);
        };
        if (away(i) < away(nearest))
            nearest = i;
    }
    return float(nearest) / Pieces;
}

/// The outer layer's fibres run down and forwards, the inner one's down and backwards.
Part BetweenRibs(int upper, const Layer& layer) {
    constexpr float Thickness = 0.2f; // it is held by the edges
    constexpr int Rows = 28, Columns = 3;
    const auto halfRib = [](int rib) { return rib < 10 ? 0.5f : 0.42f; }; // the free ones are narrow
    const Curve above = WholeRib(upper), below = WholeRib(upper + 1);
    const float reach = ShareBeside(above, vec3(below.At(1)));
    const auto surface = [&](vec2 at) {
        const float t = mix(layer.from, layer.to, at.y);
        const vec3 from(above.At(t * reach)), to(below.At(t));
        const auto edge = [&](int rib) { return min(halfRib(rib) / length(to - from), 0.45f); };
        const vec3 p = mix(from, to, mix(1 - edge(upper + 1), edge(upper), at.x));
        const float sinking =
            layer.outwards > 0 ? 0.36f * smoothstep(0.85f, 1.0f, at.y) : 0; // below the other
        const float withinRib = // the inner one would come out of it
            layer.outwards < 0 ? 0.11f * std::pow(std::abs(2 * at.x - 1), 4.0f) * smoothstep(0.5f, 0.4f, at.y)
                               : 0;
        return p + OutOfChest(p) * (layer.outwards - sinking + withinRib);
    };
    Part part{Leaf(surface, Thickness, Columns, Rows), Tissue::Muscle, layer.id};
    constexpr float Length = 26, Slant = 2.2f;
    for (std::size_t i = 0; i < part.mesh.points.size(); ++i) {
        const float upwards = float(i % (Columns + 1)) / Columns,
                    along = float(i / (Columns + 1) % (Rows + 1)) / Rows;
        part.fibres.push_back(Slant + Length * along + (layer.outwards > 0 ? Slant : -Slant) * upwards);
    }
    return part;
}

/// A slip of the serratus: where it begins on its rib, and how high it ends on the shoulder blade.
struct Slip {
    float alongRib, end;
};

constexpr Slip Slips[] = {{0.62f, 142.3f}, {0.68f, 141.0f}, {0.74f, 139.0f}, {0.80f, 136.8f}, {0.84f, 134.7f},
                          {0.77f, 133.1f}, {0.70f, 132.0f}, {0.62f, 131.2f}, {0.54f, 130.5f}};
constexpr int SlipCount = int(std::size(Slips));
constexpr float OverRibs = 0.42f; // which stand out a little

/// Straight in from outside.
vec3 OnWall(float height, float angle) {
    const vec3 out(std::sin(angle), 0, std::cos(angle));
    float away = 17;
    for (int i = 0; i < 24; ++i)
        away -= 0.9f * ChestWall().Distance(vec3(0, height, -1) + out * away);
    return vec3(0, height, -1) + out * max(away, 8.0f);
}

/// From the ribs around the chest to the front of the blade's inner edge. Between two slips it runs so, too,
/// and beside the first and the last one.
std::vector<vec3> FibreOfSerratus(float slip) {
    constexpr int Pieces = 14;
    constexpr float HalfRib = 0.28f;
    constexpr float LeavesWall = 0.72f; // to rise to the blade
    const int before = clamp(int(slip), 0, SlipCount - 2);
    const auto between = [&](const auto& valueOf) {
        return mix(valueOf(before), valueOf(before + 1), slip - float(before));
    };
    const vec3 origin = between([](int i) { return vec3(CourseOfRib(i).bone.At(Slips[i].alongRib)); });
    const vec3 end = OnInnerEdgeOfBlade(between([](int i) { return Slips[i].end; })) + vec3(0.25f, 0, 0.3f);
    const auto angleOf = [](vec3 p) { return std::atan2(p.x, p.z + 1.0f); };
    std::vector<vec3> fibre;
    for (int i = 0; i <= Pieces; ++i) {
        const float along = float(i) / Pieces, rise = max(along - LeavesWall, 0.0f) / (1 - LeavesWall);
        const vec3 onWall = OnWall(mix(origin.y, end.y, along), mix(angleOf(origin), angleOf(end), along));
        const vec3 fromRib =
            mix(onWall, origin + OutOfChest(origin) * HalfRib, smoothstep(0.2f, 0.0f, along));
        fibre.push_back(mix(fromRib + OutOfChest(onWall) * OverRibs, end, rise * rise));
    }
    return fibre;
}

/// How far a place across the muscle is from the middle of the next slip, up to 1 between them.
float FromSlip(float across) {
    const float line = across * (SlipCount + 1);
    return min(2 * std::abs(line - std::round(clamp(line, 1.0f, float(SlipCount)))), 1.0f);
}

/// One sheet, whose slips part towards the ribs.
const LaidMuscle& SerratusAnterior() {
    constexpr float Beside = 0.45f; // of a slip, over the outermost ones
    constexpr float Notch = 0.27f;  // of its length
    static const LaidMuscle serratus = [&] {
        std::vector<std::vector<vec3>> fibres{FibreOfSerratus(-Beside)};
        for (int i = 0; i < SlipCount; ++i)
            fibres.push_back(FibreOfSerratus(float(i)));
        fibres.push_back(FibreOfSerratus(float(SlipCount - 1) + Beside));
        const auto course = [through = Through(fibres)](float across, float along) {
            const float notch = Notch * std::pow(FromSlip(across), 2.5f);
            const vec3 place = through(across, mix(notch, 1.0f, along));
            return place - OutOfChest(place) * (OverRibs - 0.05f) * smoothstep(0.15f, 0.0f, along);
        };
        const auto fullness = [](float across, float along) {
            return 1 - 0.5f * std::pow(FromSlip(across), 4.0f) * smoothstep(0.8f, 0.2f, along);
        };
        return LayOn([](vec3 p) { return ChestWall().Distance(p); }, {.course = course,
                                                                      .thickness = 0.38f,
                                                                      .free = 1000,
                                                                      .fullness = fullness,
                                                                      .acrossPieces = 10 * (SlipCount + 1),
                                                                      .alongPieces = 22,
                                                                      .roomAcross = 2 * (SlipCount + 1),
                                                                      .roomAlong = 16});
    }();
    return serratus;
}

/// Cartilages and breastbone.
Sheet FrontOfWall() {
    constexpr int Points = 5, LastOnBreastbone = 6;
    constexpr float HalfThickness = 0.4f;
    std::vector<Curve> lines;
    for (int i = 0; i <= LastOnBreastbone; ++i) {
        const Curve cartilage = CourseOfRib(i).cartilage;
        lines.emplace_back();
        for (int k = 0; k <= Points; ++k)
            lines.back().points.push_back(vec4(vec3(cartilage.At(float(k) / Points)), HalfThickness));
        const vec3 end(cartilage.At(1));
        lines.back().points.push_back({0, end.y, end.z + 0.1f, HalfThickness});
    }
    return Sheet(lines, 18, 12);
}

} // namespace

const Sampled& ChestWall() {
    static const Sampled wall = [] {
        std::vector<Curve> lines;
        constexpr int Points = 18;
        constexpr float HalfThickness = 0.28f;
        for (int i = 0; i < RibPairs; ++i) {
            const RibCourse rib = CourseOfRib(i);
            lines.emplace_back();
            for (int k = 0; k <= Points; ++k)
                lines.back().points.push_back(vec4(vec3(rib.bone.At(float(k) / Points)), HalfThickness));
        }
        const Sheet sheet(lines, 33, 27), front = FrontOfWall();
        return Sampled([&](vec3 p) { return min(sheet.Distance(p), front.Distance(p)); }, LeftHalf, 0.3f);
    }();
    return wall;
}

const Sampled& ChestWallWithSerratus() {
    static const Sampled wall(
        [](vec3 p) {
            const float wall = ChestWall().Distance(p);
            const float serratus = SerratusAnterior().room.NearestTo(p, max(wall, 0.0f) + 1).distance;
            return Join(wall, serratus, 0.9f); // nothing gets in between
        },
        LeftHalf, 0.4f);
    return wall;
}

Parts MakeChestWall() {
    Parts parts;
    for (const Layer& layer : Layers) {
        Part part{{}, Tissue::Muscle, layer.id};
        for (int i = 0; i + 1 < RibPairs; ++i)
            Append(part, BetweenRibs(i, layer));
        AppendPair(parts, part);
    }
    const LaidMuscle& laid = SerratusAnterior();
    Part serratus{laid.mesh, Tissue::Muscle, "03320130"};
    serratus.fibres = laid.fibres;
    for (const vec2& place : laid.places) {
        const float onRib = smoothstep(0.10f, 0.02f, place.y) * smoothstep(0.6f, 0.2f, FromSlip(place.x));
        serratus.paint.push_back(TendonColor(max(onRib, smoothstep(0.94f, 0.99f, place.y))));
    }
    AppendPair(parts, serratus);
    return parts;
}

} // namespace Drawing
