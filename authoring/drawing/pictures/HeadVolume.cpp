#include "authoring/drawing/pictures/HeadVolume.h"

#include "authoring/drawing/body/Joints.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Nerves.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/SkullBase.h"
#include "authoring/drawing/body/SkullBones.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/Teeth.h"
#include "authoring/drawing/body/Vessels.h"
#include "authoring/drawing/body/Viscera.h"
#include "authoring/drawing/pictures/HeadScan.h"
#include "authoring/drawing/pictures/PartCells.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "engine/Gzip.h"

#include <fmt/format.h>

namespace Drawing {

namespace {

/// Where the skull has no holes, in the body's space.
constexpr Bounds Vault{HeadAt + vec3(-8.5f, -0.8f, -10.5f), HeadAt + vec3(8.5f, 8.5f, 10)};

constexpr float Spacing = 0.112f; // between the volume's values
constexpr int Finer = 2;          // cells along a value's edge, of which it is the mean

/// In the body's space.
constexpr Bounds Room{HeadAt + vec3(-9.296f, -16.6f, -11.0f), HeadAt + vec3(9.296f, 9.048f, 11.624f)};

// In Hounsfield units.
constexpr float Air = -1000, Fat = -95, Fluid = 8, Flesh = 50, Dermis = 30, Enamel = 2200, Dentine = 1500,
                Compact = 1350, Spongy = 330, Suture = 200;

constexpr float Cerebrum = 1e6f; // is looked at more closely

/// What a scanner sees of parts; the first line whose id fits counts.
constexpr struct {
    std::string_view id; // how it begins
    float density;
} Densities[] = {
    {"07110310", Cerebrum}, {"07120310", Cerebrum}, {"0711032", 37}, {"0712032", 37}, {"0711033", 37}, {"0712033", 37}, {"0713011", 28}, {"0713013", 29}, {"0713016", Fluid},
    {"071104", 36}, {"071204", 36}, {"071105", 36}, {"071205", 36}, {"071106", 36}, {"071206", 36}, {"07110", Cerebrum},   {"07120", Cerebrum},   {"0713", 34},
    {"0733", 36},    {"10230010", 110}, {"11110010", 5}, {"11120010", 5}, {"14110040", 90},
    {"14120040", 90}, {"14110030", 40}, {"14120030", 40},
};

float DensityOf(const Part& part) {
    for (const auto& [id, density] : Densities) {
        if (part.id.starts_with(id))
            return density;
    }
    switch (part.tissue) {
    case Tissue::Artery:
        return 240; // with contrast medium
    case Tissue::Vein:
        return 120;
    case Tissue::Cartilage:
    case Tissue::Disc:
    case Tissue::Ligament:
        return 90;
    case Tissue::Muscle:
        return 58;
    default:
        return Flesh;
    }
}

/// Where parts overlap, the later ones count.
Parts PartsOfHead() {
    constexpr float Cell = 0.12f;
    Parts parts = MakeMuscles(0.25f);
    Append(parts, MakeViscera(Cell));
    Append(parts, MakeJoints(Cell));
    Append(parts, MakeNerves(Cell));
    Append(parts, MakeVessels());
    Append(parts, MakeSpine(Cell));
    Append(parts, MakeSkull(Cell));
    Append(parts, MakeJaw(Cell));
    return parts;
}

/// Hollows of the skull's bones. In its space.
float Sinuses(vec3 p, vec3 left) {
    const float maxillary = Ellipsoid(left - vec3(2.6f, -6.45f, 5.75f), {1.45f, 1.75f, 1.75f});
    const float frontal = Ellipsoid(left - vec3(1.15f, -1.2f, 7.6f), {1.25f, 1.1f, 0.9f});
    const float sphenoid = Ellipsoid(left - vec3(0.75f, -4.3f, 2.9f), {0.72f, 0.85f, 1.3f});
    const float wall = std::abs(Noise(p * 1.4f, 31) - 0.5f) * 0.5f - 0.03f;
    const float ethmoid = max(Box(left - vec3(1.1f, -3.5f, 5.6f), {0.5f, 0.9f, 1.9f}, 0.2f), -wall);
    const float mastoid = max(Ellipsoid(left - vec3(5.35f, -5.7f, -1.3f), {1.1f, 1.7f, 1.2f}),
                              0.45f - Noise(p * 4.0f, 33));
    return min(min(maxillary, frontal), min(sphenoid, min(ethmoid, mastoid)));
}

/// Where air passes, between the parts that lie there.
float Passages(vec3 p, vec3 left) {
    static const Curve throat{{{0, -5.9f, 2.2f, 0.85f},
                               {0, -7.6f, 1.15f, 0.66f},
                               {0, -10.0f, 0.95f, 0.5f},
                               {0, -13.0f, 1.0f, 0.5f},
                               {0, -15.0f, 1.3f, 0.55f},
                               {0, -17.0f, 1.2f, 0.7f}}};
    const float nose = Ellipsoid(left - vec3(0.5f, -5.4f, 5.6f), {1.2f, 2.15f, 3.7f});
    const float nostril = min(Rod(left, {0.47f, -7.35f, 10.4f}, {0.44f, -6.7f, 9.8f}, 0.22f),
                              Rod(left, {0.44f, -6.7f, 9.8f}, {0.5f, -5.9f, 8.0f}, 0.27f));
    const float ear = Rod(left, {4.6f, -5.15f, 0.1f}, {7.6f, -4.75f, -0.85f}, 0.24f);
    const float pharynx = Around(vec3(p.x * 0.6f, p.y, p.z), throat, 16);
    return min(min(nose, nostril), min(ear, pharynx));
}

/// Around the tongue and the teeth.
bool IsMouth(vec3 p) { return Ellipsoid(p - vec3(0, -9.6f, 5.4f), {3.2f, 2.6f, 3.9f}) < 0; }

float SpinalCanal(vec3 inBody) {
    const vec3 spine = SpineAt(inBody.y);
    return inBody.y > HeadAt.y - 5 ? 1 : length(vec2(inBody.x / 1.0f, (inBody.z - spine.z + 1.72f) / 0.72f)) - 1;
}

/// What lies between the parts.
float DensityBetween(vec3 inBody, float skin) {
    const vec3 p = inBody - HeadAt;
    if (Braincase(p) < 0.2f && BrainRoom(p) < 0.05f)
        return Fluid;
    if (p.y > 0 && Braincase(p) < 0)
        return Suture;
    if (Ball(OnLeft(p) - EyeAt, 1.15f) < 0 || SpinalCanal(inBody) < 0)
        return Fluid;
    return skin > -0.17f ? Dermis : Fat;
}

/// Without the shoulders, and with lines that a scanner still sees.
float SkinOfHead(vec3 inBody) {
    const vec3 p = inBody - HeadAt, left = OnLeft(p), eye = left - EyeAt;
    const float skin = max(Skin(inBody, Sex::Male), HeadAndNeckSkin(p));
    if (skin > 1 || p.z < 7)
        return skin;
    const float belowNose = Rod(left, {0.4f, -7.5f, 9.42f}, {0.5f, -8.3f, 9.25f}, 0.52f);
    const float lids = eye.y + 0.45f - 0.12f * eye.x * eye.x;
    const float betweenLids = 0.2f * std::exp(-lids * lids * 45) * smoothstep(1.45f, 1.1f, std::abs(eye.x));
    return Join(skin, belowNose, 0.25f) + betweenLids;
}

/// The cerebrum's furrows reach deeper than those of its parts, and its cortex is as thin as in life.
float DensityOfCerebrum(vec3 p) {
    const float grey = ScannedHead(p);
    return grey < 0.25f ? Fluid : grey < 0.6f ? 39 : 28;
}

class Scanner {
public:
    Scanner() : Scanner(PartsOfHead()) {}
    explicit Scanner(const Parts& parts);

    /// One for each of the volume's values.
    std::vector<float> Scan() const;

    const CellBox& Box() const { return _values; }

private:
    float DensityAt(glm::ivec3 at) const;
    float DensityInside(glm::ivec3 at, float skin) const;
    float DensityOfBone(std::size_t cell, vec3 p) const;
    bool IsSuture(glm::ivec3 at) const;

    enum class Kind : std::uint8_t { Soft, Bone, Skull, Tooth };

    CellBox _cells{Room, Spacing / Finer}, _values{Room, Spacing};
    std::vector<std::uint16_t> _parts;
    std::vector<float> _densities{Fat};
    std::vector<Kind> _kinds{Kind::Soft};
    std::vector<std::uint8_t> _toBone, _toOutside; // squared distances
    Sampled _skin, _skull;
};

constexpr int Reach = 5;

Scanner::Scanner(const Parts& parts)
    : _parts(FindParts(parts, _cells)), _skin(SkinOfHead, Room, 0.1f),
      _skull([](vec3 p) { return ClosedSkull(p - HeadAt); }, Vault, 0.1f) {
    for (const Part& part : parts) {
        _densities.push_back(DensityOf(part));
        _kinds.push_back(part.tissue == Tissue::Tooth                              ? Kind::Tooth
                         : part.tissue != Tissue::Bone                             ? Kind::Soft
                         : part.id.starts_with("011") && part.id != "01130010" ? Kind::Skull
                                                                                   : Kind::Bone);
    }
    std::vector<std::uint8_t> isBone(_parts.size()), isOutside(_parts.size());
    for (std::size_t i = 0; i < _parts.size(); ++i) {
        isBone[i] = _kinds[_parts[i]] != Kind::Soft;
        isOutside[i] = !isBone[i];
    }
    _toBone = SquaredDistances(isBone, _cells, 2);
    _toOutside = SquaredDistances(isOutside, _cells, Reach);
}

bool Scanner::IsSuture(glm::ivec3 at) const {
    const std::uint16_t own = _parts[_cells.IndexOf(at)];
    const glm::ivec3 last = _cells.size - 1;
    for (const glm::ivec3& way : {glm::ivec3(1, 0, 0), {0, 1, 0}, {0, 0, 1}}) {
        for (const glm::ivec3& neighbour : {glm::max(at - way, glm::ivec3(0)), glm::min(at + way, last)}) {
            const std::uint16_t next = _parts[_cells.IndexOf(neighbour)];
            if (next != own && _kinds[next] == Kind::Skull)
                return true;
        }
    }
    return false;
}

float Scanner::DensityOfBone(std::size_t cell, vec3 p) const {
    if (_kinds[_parts[cell]] == Kind::Tooth) {
        const bool isCrown = p.y < NeckOfTooth(0, TeethRow::Upper).y && p.y > NeckOfTooth(0, TeethRow::Lower).y;
        return isCrown && _toOutside[cell] <= 4 ? Enamel : Dentine;
    }
    const bool isVertebra = _kinds[_parts[cell]] == Kind::Bone && p.z < 0;
    float depth = std::sqrt(float(_toOutside[cell])) * _cells.edge;
    if (IsIn(p + HeadAt, Vault)) {
        constexpr float OuterHalf = 0.4f;
        const float below = -_skull.Distance(p + HeadAt);
        depth = below < OuterHalf ? below : depth;
    }
    const float shell = isVertebra ? 0.06f : 0.13f;
    return mix(Compact, Spongy + 160 * (Noise(p * 3.5f, 8) - 0.5f), smoothstep(shell, shell + 0.1f, depth));
}

float Scanner::DensityInside(glm::ivec3 at, float skin) const {
    const vec3 inBody = _cells.MiddleOf(at), p = inBody - HeadAt, left = OnLeft(p);
    const std::size_t cell = _cells.IndexOf(at);
    const std::uint16_t part = _parts[cell];
    if (_kinds[part] != Kind::Soft) {
        if (_kinds[part] == Kind::Skull && _toOutside[cell] > 3 && Sinuses(p, left) < 0)
            return Air;
        return _kinds[part] == Kind::Skull && IsSuture(at) ? Suture : DensityOfBone(cell, p);
    }
    if (part == 0 && p.y < 0) {
        const float passages = min(Passages(p, left), Sinuses(p, left));
        if (passages < 0)
            return _toBone[cell] > 1 ? Air : Flesh;
        if (passages < 0.3f || IsMouth(p))
            return Flesh;
    }
    if (_densities[part] == Cerebrum)
        return DensityOfCerebrum(p);
    return part ? _densities[part] : DensityBetween(inBody, skin);
}

float Scanner::DensityAt(glm::ivec3 at) const {
    const vec3 place = _cells.MiddleOf(at);
    const auto fractionOutside = [&](float distance) { return Saturate(distance / _cells.edge + 0.5f); };
    const float skin = _skin.Distance(place), outside = fractionOutside(skin);
    if (outside == 1)
        return Air;
    float density = DensityInside(at, skin);
    if (IsIn(place, Vault)) { // large and smooth: steps would show
        const float skull = _skull.Distance(place);
        if (std::abs(skull) < _cells.edge) {
            const vec3 inwards = normalize(HeadAt - place) * 1.8f * _cells.edge;
            density = mix(DensityInside(_cells.CellAt(place + inwards), skin), Fat, fractionOutside(skull));
        }
    }
    return mix(density, Air, outside);
}

std::vector<float> Scanner::Scan() const {
    std::vector<float> values(_values.Count());
    Parallel(_values.size.z, [&](int layer) {
        for (glm::ivec3 at(0, 0, layer); at.y < _values.size.y; ++at.y) {
            for (at.x = 0; at.x < _values.size.x; ++at.x) {
                float sum = 0;
                for (int i = 0; i < Finer * Finer * Finer; ++i)
                    sum += DensityAt(at * Finer + glm::ivec3(i % Finer, i / Finer % Finer, i / Finer / Finer));
                values[_values.IndexOf(at)] = sum / (Finer * Finer * Finer);
            }
        }
    });
    return values;
}

/// Along one axis, on which `count` values lie `step` apart.
std::vector<float> Blurred(const std::vector<float>& values, int step, int count) {
    std::vector<float> result = values;
    for (int i = 0; i < int(values.size()); ++i) {
        const int place = i / step % count;
        const float before = values[std::size_t(place > 0 ? i - step : i)],
                    after = values[std::size_t(place + 1 < count ? i + step : i)];
        result[std::size_t(i)] = (before + 4 * values[std::size_t(i)] + after) / 6;
    }
    return result;
}

/// Coarser where nobody sees it, which makes the file small.
int Rounded(float density) {
    const int step = density < -200 ? 20 : density < 150 ? 4 : density < 600 ? 20 : 50;
    return density < -960 ? int(Air) : int(std::lround(density / float(step))) * step;
}

std::string ToFile(const std::vector<float>& densities, const CellBox& box) {
    const vec3 millimetres = vec3(box.size) * box.edge * 10.0f;
    std::string text = fmt::format("\xEF\xBB\xBF{{\"dimX\":{},\"dimY\":{},\"dimZ\":{},\"scaleX\":{:.1f},"
                                   "\"scaleY\":{:.1f},\"scaleZ\":{:.1f},\"DatasetName\":\"Head\","
                                   "\"scale\":{{\"x\":1.0,\"y\":1.0,\"z\":1.0}},\"Data\":[",
                                   box.size.x, box.size.y, box.size.z, millimetres.x, millimetres.y,
                                   millimetres.z);
    for (const float density : densities)
        text += std::to_string(Rounded(density)) + ',';
    text.back() = ']';
    return Engine::Gzipped(text + '}');
}

std::string MakeVolume(const Scanner& scanner) {
    const CellBox& box = scanner.Box();
    std::vector<float> densities = scanner.Scan();
    for (int axis = 0, step = 1; axis < 3; step *= box.size[axis++])
        densities = Blurred(densities, step, box.size[axis]);
    return ToFile(densities, box);
}

} // namespace

std::string MakeHeadVolume() { return MakeVolume(Scanner()); }

} // namespace Drawing
