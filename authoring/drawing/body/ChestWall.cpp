#include "authoring/drawing/body/ChestWall.h"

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
    constexpr float HalfRib = 0.5f, Thickness = 0.2f; // it is held by the edges
    constexpr int Rows = 14;
    const Curve above = WholeRib(upper), below = WholeRib(upper + 1);
    const float reach = ShareBeside(above, vec3(below.At(1)));
    const auto surface = [&](vec2 at) {
        const float t = mix(layer.from, layer.to, at.y);
        const vec3 from(above.At(t * reach)), to(below.At(t));
        const float edge = min(HalfRib / length(to - from), 0.45f);
        const vec3 p = mix(from, to, mix(1 - edge, edge, at.x));
        const float sinking =
            layer.outwards > 0 ? 0.36f * smoothstep(0.85f, 1.0f, at.y) : 0; // below the other
        return p + OutOfChest(p) * (layer.outwards - sinking);
    };
    Part part{Leaf(surface, Thickness, 1, Rows), Tissue::Muscle, layer.id};
    constexpr float Length = 26, Slant = 2.2f;
    for (std::size_t i = 0; i < part.mesh.points.size(); ++i) {
        const float isAbove = float(i % 2), along = float(i / 2 % (Rows + 1)) / Rows;
        part.fibres.push_back(Slant + Length * along + (layer.outwards > 0 ? Slant : -Slant) * isAbove);
    }
    return part;
}

/// A tooth of the serratus: from its rib around the chest to the shoulder blade's inner edge.
struct Tooth {
    float alongRib;
    vec2 insertion; // to the left, up
};

constexpr Tooth Teeth[] = {{0.62f, {7.4f, 143.4f}}, {0.68f, {6.9f, 141.8f}}, {0.74f, {6.4f, 139.2f}},
                           {0.80f, {6.4f, 136.8f}}, {0.84f, {6.7f, 134.4f}}, {0.77f, {7.3f, 132.4f}},
                           {0.70f, {8.0f, 130.8f}}, {0.62f, {8.6f, 129.8f}}, {0.54f, {9.1f, 129.0f}}};

/// Straight in from outside.
vec3 OnWall(float height, float angle) {
    const vec3 out(std::sin(angle), 0, std::cos(angle));
    float away = 17;
    for (int i = 0; i < 24; ++i)
        away -= 0.9f * ChestWall().Distance(vec3(0, height, -1) + out * away);
    return vec3(0, height, -1) + out * max(away, 8.0f);
}

MuscleSheet SheetOf(int rib) {
    const auto& [alongRib, insertion] = Teeth[rib];
    const vec3 origin(CourseOfRib(rib).bone.At(alongRib)), end(insertion.x + 0.7f, insertion.y, -11.0f);
    const auto angleOf = [](vec3 p) { return std::atan2(p.x, p.z + 1.0f); };
    const float from = angleOf(origin), to = angleOf(end);
    return {.course =
                [=](float across, float along) {
                    const float angle = mix(from, to, along);
                    const float width = mix(0.5f, 3.9f, smoothstep(-0.05f, 0.36f, along)) *
                                        mix(1.0f, 0.72f, smoothstep(0.5f, 1.0f, along));
                    const float height = mix(origin.y, end.y, along) + (0.5f - across) * width;
                    return OnWall(height, angle);
                },
            .thickness = 0.38f,
            .overBones = 0.1f,
            .edge = 2.4f,
            .acrossPieces = 6,
            .alongPieces = 18};
}

std::vector<LaidMuscle> LayTeeth() {
    std::vector<LaidMuscle> teeth;
    constexpr float Lift = 0.42f; // over the ribs, which stand out a little
    const Shape wall = [](vec3 p) { return ChestWall().Distance(p) - Lift; };
    for (int i = 0; i < int(std::size(Teeth)); ++i)
        teeth.push_back(LayOn(wall, SheetOf(i)));
    return teeth;
}

const std::vector<LaidMuscle>& SerratusAnterior() {
    static const std::vector<LaidMuscle> teeth = LayTeeth();
    return teeth;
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
            float nearest = ChestWall().Distance(p);
            for (const LaidMuscle& tooth : SerratusAnterior())
                nearest = min(nearest, tooth.room.NearestTo(p, max(nearest, 0.0f) + 0.5f).distance);
            return nearest;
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
    Part serratus{{}, Tissue::Muscle, "03320130"};
    for (const LaidMuscle& tooth : SerratusAnterior()) {
        serratus.mesh.Append(tooth.mesh);
        serratus.fibres.insert(serratus.fibres.end(), tooth.fibres.begin(), tooth.fibres.end());
        for (const vec2& place : tooth.places)
            serratus.paint.push_back(TendonColor(smoothstep(0.10f, 0.02f, min(place.y, 1 - place.y))));
    }
    AppendPair(parts, serratus);
    return parts;
}

} // namespace Drawing
