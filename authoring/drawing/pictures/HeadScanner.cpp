#include "authoring/drawing/pictures/HeadScanner.h"

#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/SkullBase.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/Teeth.h"
#include "authoring/drawing/pictures/HeadScan.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

constexpr float Spacing = 0.112f; // between the volume's values, in centimetres
constexpr int Finer = 2;          // cells along a value's edge, of which it is the mean

// In the body's space.
constexpr Bounds Room{HeadAt + vec3(-9.296f, -16.6f, -11.0f), HeadAt + vec3(9.296f, 9.048f, 11.624f)};
/// Where the skull has no holes.
constexpr Bounds Vault{HeadAt + vec3(-8.5f, -0.8f, -10.5f), HeadAt + vec3(8.5f, 8.5f, 10)};

// In Hounsfield units.
constexpr float Air = -1000, Fat = -95, Fluid = 8, WhiteMatter = 28, GreyMatter = 39, Dermis = 50, Flesh = 50,
                Suture = 200, Spongy = 330, Compact = 1350, Dentine = 1500, Enamel = 2200;
constexpr float Cerebrum = 1e6f; // is looked at more closely

/// Of the left side's parts that differ from others of their tissue. The first line that fits counts.
constexpr struct {
    std::string_view id; // how it begins
    float density;
} Densities[] = {
    {"0712031", Cerebrum},     // white matter
    {"071203", 37},            // nuclei
    {"071204", 36},            // cerebellum
    {"071205", 36},            // nerves
    {"071206", 36},            // nerves
    {"07120", Cerebrum},       // gyri
    {"07130110", WhiteMatter}, // corpus callosum
    {"07130130", WhiteMatter}, // fornix
    {"07130160", Fluid},       // ventricles
    {"0713", 34},              // brainstem
    {"10230010", 110},         // thyroid gland, which holds iodine
    {"11120010", 5},           // parotid gland, which holds fat
    {"14120040", 90},          // lens
};

float DensityOf(const Part& part) {
    std::string left = part.id;
    left[3] = left[3] == '1' ? '2' : left[3];
    for (const auto& [id, density] : Densities) {
        if (left.starts_with(id))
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

/// Hollows of the skull's bones. In its space.
float Sinuses(vec3 p) {
    const vec3 left = OnLeft(p);
    const float maxillary = Ellipsoid(left - vec3(2.6f, -6.45f, 5.75f), {1.45f, 1.75f, 1.75f});
    const float frontal = Ellipsoid(left - vec3(1.15f, -1.2f, 7.6f), {1.25f, 1.1f, 0.9f});
    const float sphenoid = Ellipsoid(left - vec3(0.75f, -4.3f, 2.9f), {0.72f, 0.85f, 1.3f});
    const float wall = std::abs(Noise(p * 1.4f, 31) - 0.5f) * 0.5f - 0.03f;
    const float ethmoid = max(Box(left - vec3(1.1f, -3.5f, 5.6f), {0.5f, 0.9f, 1.9f}, 0.2f), -wall);
    const float mastoid =
        max(Ellipsoid(left - vec3(5.35f, -5.7f, -1.3f), {1.1f, 1.7f, 1.2f}), 0.45f - Noise(p * 4.0f, 33));
    return min(min(maxillary, frontal), min(sphenoid, min(ethmoid, mastoid)));
}

/// Where air passes, between the parts that lie there.
float Passages(vec3 p) {
    const vec3 left = OnLeft(p);
    static const Curve throat{{{0, -5.9f, 2.2f, 0.85f},
                               {0, -7.6f, 1.15f, 0.66f},
                               {0, -10.0f, 0.95f, 0.5f},
                               {0, -13.0f, 1.0f, 0.5f},
                               {0, -15.0f, 1.3f, 0.55f},
                               {0, -17.0f, 1.2f, 0.7f}}};
    const float nose = Ellipsoid(left - vec3(0.5f, -5.4f, 5.6f), {1.2f, 2.15f, 3.7f});
    const float nostril = min(Rod(left, {0.47f, -7.1f, 10.45f}, {0.44f, -6.7f, 9.8f}, 0.22f),
                              Rod(left, {0.44f, -6.7f, 9.8f}, {0.5f, -5.9f, 8.0f}, 0.27f));
    const float ear = Rod(left, {4.6f, -5.15f, 0.1f}, {7.6f, -4.75f, -0.85f}, 0.24f);
    const float pharynx = Around(vec3(p.x * 0.6f, p.y, p.z), throat, 16);
    return min(min(nose, nostril), min(ear, pharynx));
}

/// Around the tongue and the teeth.
bool IsMouth(vec3 p) { return Ellipsoid(p - vec3(0, -9.6f, 5.4f), {3.2f, 2.6f, 3.9f}) < 0; }

bool IsSpinalCanal(vec3 inBody) {
    constexpr float BehindSpine = 1.72f, HalfDepth = 0.72f; // it is 2 wide
    return inBody.y < HeadAt.y - 5 &&
           length(vec2(inBody.x, (inBody.z - SpineAt(inBody.y).z + BehindSpine) / HalfDepth)) < 1;
}

bool IsAroundBrain(vec3 p) { return Braincase(p) < 0.2f && BrainRoom(p) < 0.05f; }

/// What lies between the parts.
float DensityBetween(vec3 inBody, float skin) {
    const vec3 p = inBody - HeadAt;
    if (IsAroundBrain(p))
        return Fluid;
    if (p.y > 0 && Braincase(p) < 0) // the bones don't touch
        return Suture;
    if (Ball(OnLeft(p) - EyeAt, 1.15f) < 0 || IsSpinalCanal(inBody))
        return Fluid;
    return skin > -0.32f ? Dermis : Fat;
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
    // From the front one doesn't look into the nostrils.
    const float room = Box(p - vec3(0, -7.62f, 10.75f), {1.4f, 0.45f, 0.68f}, 0.1f);
    return Carve(Join(skin, belowNose, 0.25f), room, 0.1f) + betweenLids;
}

/// The cerebrum's furrows reach deeper than those of its parts, and its cortex is as thin as in life.
float DensityOfCerebrum(vec3 p) {
    const float grey = ScannedHead(p);
    return grey < 0.25f ? Fluid : grey < 0.6f ? GreyMatter : WhiteMatter;
}

} // namespace

HeadScanner::HeadScanner(const Parts& parts)
    : _cells(Room, Spacing / Finer), _values(Room, Spacing), _parts(FindParts(parts, _cells)),
      _densities{Fat}, _kinds{Kind::Soft}, _skin(SkinOfHead, Room, 0.1f),
      _skull([](vec3 p) { return ClosedSkull(p - HeadAt); }, Vault, 0.1f) {
    for (const Part& part : parts) {
        _densities.push_back(DensityOf(part));
        _kinds.push_back(KindOf(part));
    }
    std::vector<std::uint8_t> isBone(_parts.size()), isOutside(_parts.size());
    for (std::size_t i = 0; i < _parts.size(); ++i) {
        isBone[i] = _kinds[_parts[i]] != Kind::Soft;
        isOutside[i] = !isBone[i];
    }
    _toBone = SquaredDistances(isBone, _cells, 2);
    _toOutside = SquaredDistances(isOutside, _cells, 6);
}

HeadScanner::Kind HeadScanner::KindOf(const Part& part) {
    constexpr std::string_view LowerJaw = "01130010";
    if (part.tissue != Tissue::Bone)
        return part.tissue == Tissue::Tooth ? Kind::Tooth : Kind::Soft;
    return part.id.starts_with("011") && part.id != LowerJaw ? Kind::Skull : Kind::Bone;
}

bool HeadScanner::IsSuture(glm::ivec3 at) const {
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

float HeadScanner::DensityOfBone(glm::ivec3 at) const {
    const std::size_t cell = _cells.IndexOf(at);
    const vec3 inBody = _cells.MiddleOf(at), p = inBody - HeadAt;
    const Kind kind = _kinds[_parts[cell]];
    if (kind == Kind::Tooth) {
        const bool isCrown =
            p.y < NeckOfTooth(0, TeethRow::Upper).y && p.y > NeckOfTooth(0, TeethRow::Lower).y;
        return isCrown && _toOutside[cell] <= 4 ? Enamel : Dentine;
    }
    const int wall = p.z < 0 ? 12 : 3; // thicker around the cells behind the ear
    if (kind == Kind::Skull && _toOutside[cell] > wall && Sinuses(p) < 0)
        return Air;
    if (kind == Kind::Skull && IsSuture(at))
        return Suture;

    float depth = std::sqrt(float(_toOutside[cell])) * _cells.edge;
    if (IsIn(inBody, Vault)) {
        constexpr float OuterHalf = 0.4f;
        const float below = -_skull.Distance(inBody);
        depth = below < OuterHalf ? below : depth;
    }
    const bool isVertebra = kind == Kind::Bone && p.z < 0;
    const float shell = isVertebra ? 0.04f : 0.13f, softness = isVertebra ? 0.10f : 0.18f;
    const float inner = Spongy + 160 * (Noise(p * 3.5f, 8) - 0.5f);
    return mix(Compact, inner, smoothstep(shell, shell + softness, depth));
}

float HeadScanner::DensityInside(glm::ivec3 at, float skin) const {
    const std::size_t cell = _cells.IndexOf(at);
    const std::uint16_t part = _parts[cell];
    if (_kinds[part] != Kind::Soft)
        return DensityOfBone(at);
    const vec3 inBody = _cells.MiddleOf(at), p = inBody - HeadAt;
    if (_densities[part] == Cerebrum)
        return DensityOfCerebrum(p);
    const bool isInCheek = p.z > 3 && p.y < -5; // what crosses the sinus there would hang in the air
    if (part != 0)
        return isInCheek && _toBone[cell] > 1 && Sinuses(p) < 0 ? Air : _densities[part];
    if (p.y < 0 && !IsAroundBrain(p)) {
        constexpr float Wall = 0.3f;
        const float air = min(Passages(p), Sinuses(p));
        if (air < 0 && _toBone[cell] > 1) // bones in it are covered
            return Air;
        if (air < Wall || IsMouth(p))
            return Flesh;
    }
    return DensityBetween(inBody, skin);
}

float HeadScanner::DensityAt(glm::ivec3 at) const {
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

std::vector<float> HeadScanner::Scan() const {
    std::vector<float> values(_values.Count());
    Parallel(_values.size.z, [&](int layer) {
        for (glm::ivec3 at(0, 0, layer); at.y < _values.size.y; ++at.y) {
            for (at.x = 0; at.x < _values.size.x; ++at.x) {
                float sum = 0;
                for (int i = 0; i < Finer * Finer * Finer; ++i)
                    sum +=
                        DensityAt(at * Finer + glm::ivec3(i % Finer, i / Finer % Finer, i / Finer / Finer));
                values[_values.IndexOf(at)] = sum / (Finer * Finer * Finer);
            }
        }
    });
    return values;
}

} // namespace Drawing
