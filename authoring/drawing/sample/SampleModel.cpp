#include "authoring/drawing/sample/SampleModel.h"

#include "authoring/body/PartModel.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/sample/Folds.h"

#include <meshoptimizer.h>

#include <unordered_map>

namespace Drawing {

namespace {

/// From corner to corner.
float ExtentOf(const Mesh& mesh) {
    vec3 low = mesh.points.front(), high = low;
    for (const vec3& point : mesh.points) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    return length(high - low);
}

float LargestErrorOf(Tissue tissue) {
    switch (tissue) {
    case Tissue::Bone:
    case Tissue::Tooth:
    case Tissue::Cartilage:
        return 0.025f;
    case Tissue::Heart: // cords and combs on its inside
        return 0.036f;
    case Tissue::Muscle: // its light tells more than its outline
        return 0.064f;
    default:
        return 0.06f;
    }
}

/// What is looked at from near, by how the ids of the left side begin.
constexpr struct {
    std::string_view ids;
    float error;
} LookedAt[] = {
    {"01120010", 0.018f}, // the vault's large bones
    {"01130030", 0.014f},
    {"01130040", 0.017f},
    {"01120020", 0.015f},
    {"011200", 0.012f},   // small bones of the face
    {"01130060", 0.011f}, // the nose's thin cartilages
    {"011", 0.020f},      // the skull's soft forms
    {"0123", 0.016f},     // vertebrae
    {"013301", 0.0215f},
    {"013302", 0.0215f},
    {"0143", 0.022f},
    {"031", 0.005f},      // muscles of the face
    {"03220010", 0.034f}, // its heads
    {"03220040", 0.030f}, // below the trapezius
    {"03320010", 0.045f}, // large and bare
    {"03320020", 0.016f}, // slips on the ribs
    {"03320030", 0.028f}, // thin, one over the other
    {"03320050", 0.012f}, // lies close on others in the neck
    {"03320130", 0.015f}, // its teeth lie on the ribs
    {"03320080", 0.030f}, // with round ends on the shoulder blade
    {"03320090", 0.030f},
    {"0332012", 0.030f},
    {"0332014", 0.075f}, // thin, between ribs
    {"0332026", 0.030f}, // reaches the second rib with its edge
    {"0332028", 0.060f},
    {"0332019", 0.030f},
    {"03320", 0.045f},
    {"03330010", 0.030f}, // its arches
    {"0362041", 0.014f},
    {"0362048", 0.016f}, // with the palm's thin sheet
    {"0362015", 0.020f}, // flat, with ends that sink into bones
    {"0362021", 0.020f},
    {"0362", 0.045f},
    {"03420010", 0.03f},  // the bands across it
    {"03420020", 0.019f}, // its teeth
    {"03420030", 0.030f}, // flat, whose fibres fan out
    {"03420040", 0.030f},
    {"0352006", 0.045f}, // thin, over others
    {"0352007", 0.022f}, // short muscles around hip and pelvic floor
    {"0352008", 0.022f},
    {"0352009", 0.030f},
    {"0352011", 0.035f},
    {"0352012", 0.024f},
    {"0352013", 0.020f},
    {"0372017", 0.015f},
    {"03720430", 0.016f}, // the thin sheet of the sole
    {"0372005", 0.085f},  // deep in the thigh
    {"0372011", 0.085f},
    {"037200", 0.072f}, // long and smooth
    {"0372012", 0.072f},
    {"0372013", 0.072f},
    {"0372014", 0.072f},
    {"0372015", 0.072f},
    {"0372016", 0.072f},
    {"02330010", 0.025f}, // lies over the discs
    {"0333001", 0.050f},  // the diaphragm
    {"0333002", 0.020f},  // the fascia below the trapezius
    {"0333003", 0.025f},  // its tendon, with a round opening
    {"06420010", 0.03f},  // spleen
    {"0643", 0.012f},     // lymph vessels, thin as threads
    {"06330010", 0.012f},
    {"0622", 0.012f},
    {"0662", 0.012f},
    {"0672", 0.012f},
    {"071200", 0.0238f}, // folds of the brain
    {"071201", 0.0238f},
    {"071202", 0.0238f},
    {"07120310", 0.040f}, // white matter
    {"07130240", 0.016f}, // the cerebellum's worm, whose cut shows a tree
    {"071302", 0.016f},   // brain stem
    {"07130130", 0.030f}, // fornix
    {"07130140", 0.014f},
    {"07130120", 0.004f},  // septum
    {"07130160", 0.020f},  // ventricles
    {"07120320", 0.012f},  // thalamus
    {"07120410", 0.028f},  // cerebellum
    {"07130310", 0.0001f}, // falx: a median cut lays it open, and shows where its two sides don't match
    {"08320050", 0.024f},  // papillary muscles
    {"0832001", 0.025f},   // chambers, with fat on them
    {"0832002", 0.027f},
    {"083", 0.020f},     // valves
    {"0932002", 0.055f}, // bronchi, thin at their ends
    {"0933002", 0.06f},  // rings of the windpipe
    {"0922", 0.007f},    // larynx
    {"0923", 0.0065f},
    {"0223001", 0.012f},  // ligament of the nape
    {"02720010", 0.019f}, // menisci
    {"02720020", 0.019f},
    {"02720080", 0.012f}, // membrane of the leg
    {"0252001", 0.012f},  // lip of the hip's socket
    {"02620020", 0.012f}, // membrane of the forearm
    {"0262022", 0.018f},  // capsule of the shoulder
    {"02720030", 0.018f}, // cruciate ligaments
    {"02720040", 0.018f},
    {"0262", 0.010f}, // ligaments, whose edges are round
    {"0272", 0.010f},
    {"0252", 0.014f},
    {"14120010", 0.007f},  // eyeball
    {"14120060", 0.010f},  // lacrimal gland
    {"14120070", 0.006f},  // and caruncle
    {"14120170", 0.006f},  // tear ducts
    {"14120080", 0.0095f}, // retina
    {"14120090", 0.004f},  // ciliary body
    {"1412011", 0.0032f},  // cochlea
    {"1412012", 0.0032f},  // canals for balance
    {"141", 0.001f},       // an eye's circles stay round
    {"12420010", 0.050f},  // kidney
    {"12420030", 0.045f},  // and its pyramids
    {"12420040", 0.020f},  // with the cups around their tips
    {"12530020", 0.015f},  // male urethra
    {"13520040", 0.020f},  // testis
    {"13520050", 0.028f},  // deferent duct
    {"13320010", 0.085f},  // its many lobes
    {"13520030", 0.025f},  // fringes of the uterine tube
    {"13520020", 0.015f},  // ovary
    {"1352", 0.030f},
    {"13530030", 0.015f}, // vagina
    {"13530040", 0.014f}, // vulva
    {"13535", 0.055f},
    {"1353", 0.030f},
    {"11430010", 0.022f}, // liver
    {"11120010", 0.030f}, // salivary gland before the ear
    {"11130010", 0.008f}, // tongue
    {"11230010", 0.018f}, // pharynx
    {"11330010", 0.020f}, // oesophagus
    {"11430020", 0.035f}, // stomach
    {"11431010", 0.030f}, // duodenum
    {"11430060", 0.018f}, // gallbladder
    {"11430070", 0.028f}, // bile ducts
    {"11430050", 0.040f}, // pancreas, with grooves for the vessels on which it lies
    {"11430110", 0.026f}, // greater omentum
    {"11430080", 0.015f}, // thin, with a round edge
    {"11432010", 0.045f}, // caecum
    {"11432030", 0.075f}, // colon, with its sacs
    {"11432040", 0.075f},
    {"11432050", 0.075f},
    {"11530020", 0.020f}, // rectum
    {"11530030", 0.010f}, // anal canal, with a round rim
    {"1143102", 0.045f},  // loops of the bowel
    {"1143103", 0.045f},
    // Large bones around a joint, whose light shows every plane.
    {"01330010", 0.0195f}, // breastbone
    {"01520010", 0.023f},  // hip bone
    {"01530010", 0.0215f},
    {"01620010", 0.018f}, // collarbone
    {"01620020", 0.018f}, // shoulder blade
    {"01620030", 0.018f}, // humerus
    {"01720190", 0.018f}, // femur
    {"01720210", 0.020f}, // tibia
    {"01720290", 0.018f}, // kneecap
    {"03720310", 0.009f}, // tendons on the toes, which are flat
    {"03720420", 0.009f},
    {"01720310", 0.012f}, // ankle and heel
    {"01720320", 0.014f},
};

/// How far a simpler mesh may lie beside the shape, in centimetres. Large parts are seen from further away.
float ErrorOf(const Part& part) {
    constexpr std::size_t MostOfTwigs = 20'000;
    const bool isPipe =
        part.tissue == Tissue::Artery || part.tissue == Tissue::Vein || part.tissue == Tissue::Nerve;
    if (isPipe) // twigs are thin, and drawn with few triangles; great vessels are hollow, with thin walls
        return part.mesh.triangles.size() < MostOfTwigs ? 0.006f : 0.015f;
    std::string left = part.id;
    if (left[3] == '1')
        left[3] = '2';
    for (const auto& [ids, error] : LookedAt) {
        if (left.starts_with(ids))
            return error;
    }
    const float steepness = part.tissue == Tissue::Muscle ? 0.0115f : 0.0085f;
    return min(steepness * std::pow(ExtentOf(part.mesh), 0.7f), LargestErrorOf(part.tissue));
}

using Corners = std::vector<std::uint32_t>; // three for each triangle

/// Of the triangles that `isChosen` takes.
Corners CornersWhere(const Mesh& mesh, const std::function<bool(const glm::uvec3&)>& isChosen) {
    Corners corners;
    for (const glm::uvec3& triangle : mesh.triangles) {
        if (isChosen(triangle))
            corners.insert(corners.end(), {triangle.x, triangle.y, triangle.z});
    }
    return corners;
}

/// Simplifying takes the surface as if wide strands stood out, so that edges follow the fibres. What is drawn
/// roughly is hardly seen.
float RiseOfFibre(float across, float error) {
    constexpr float Width = 4, Rough = 0.055f;
    return error < Rough ? 1.8f * error * std::sin(2 * Pi * across / Width) : 0;
}

/// Open edges stay as they are where others follow.
enum class Edges { Free, Kept };

Corners Simplified(const Part& part, const Corners& before, float error, Edges edges = Edges::Free) {
    constexpr std::uint32_t Unknown = ~0u;
    const Mesh& mesh = part.mesh;
    // Only their own points: errors are measured in parts of the whole extent, and not below 0.03 percent.
    Corners corners, own, places(mesh.points.size(), Unknown);
    std::vector<vec3> points;
    for (const std::uint32_t corner : before) {
        std::uint32_t& place = places[corner];
        if (place == Unknown) {
            place = std::uint32_t(points.size());
            points.push_back(mesh.points[corner]);
            if (!part.paint.empty())
                points.back() += mesh.normals[corner] * Content::RiseOfPaint(part.paint[corner], error);
            if (!part.fibres.empty())
                points.back() += mesh.normals[corner] * RiseOfFibre(part.fibres[corner], error);
            own.push_back(corner);
        }
        corners.push_back(place);
    }
    const float scale = meshopt_simplifyScale(&points.front().x, points.size(), sizeof(vec3));
    corners.resize(meshopt_simplify(corners.data(), corners.data(), corners.size(), &points.front().x,
                                    points.size(), sizeof(vec3), 0, error / scale,
                                    edges == Edges::Kept ? meshopt_SimplifyLockBorder : 0, nullptr));
    for (std::uint32_t& corner : corners)
        corner = own[corner];
    return corners;
}

/// Whether more than two triangles meet in an edge that ends at this point. No border can be followed there.
std::vector<bool> AtSharedEdges(const Mesh& mesh) {
    std::unordered_map<std::uint64_t, int> counts;
    std::vector<bool> points(mesh.points.size());
    for (const glm::uvec3& triangle : mesh.triangles) {
        for (int i = 0; i < 3; ++i) {
            const std::uint32_t a = triangle[i], b = triangle[(i + 1) % 3];
            if (++counts[std::uint64_t(min(a, b)) << 32 | max(a, b)] > 2)
                points[a] = points[b] = true;
        }
    }
    return points;
}

/// A fold of the brain is painted where it lies deep between others: few triangles do there.
Corners SimplifiedFold(const Part& part) {
    constexpr float Deep = 0.40f, ErrorOfDeep = 0.10f;
    const std::vector<bool> atSharedEdges = AtSharedEdges(part.mesh);
    const auto isDeepAt = [&](std::uint32_t point) {
        return part.paint[point].w > Deep && !atSharedEdges[point];
    };
    const auto isDeep = [&](const glm::uvec3& triangle) {
        return isDeepAt(triangle.x) && isDeepAt(triangle.y) && isDeepAt(triangle.z);
    };
    Corners corners = CornersWhere(part.mesh, [&](const auto& triangle) { return !isDeep(triangle); });
    const Corners deep = Simplified(part, CornersWhere(part.mesh, isDeep), ErrorOfDeep, Edges::Kept);
    corners.insert(corners.end(), deep.begin(), deep.end());
    return Simplified(part, corners, ErrorOf(part));
}

// The nearer one looks at a zone of the skin, the more triangles it holds.
enum SkinZone { Body, Neck, Head, Face, HandsAndFeet, Tips, Breasts, Areolas };
constexpr float ErrorsOfSkin[] = {0.038f, 0.026f, 0.012f, 0.0047f, 0.019f, 0.010f, 0.014f, 0.0006f};

/// Balls cut the surface squarely, which planes don't everywhere.
SkinZone ZoneOf(vec3 p) {
    if (IsOnBreast(p))
        return min(FromNipple(p, Sex::Male), FromNipple(p, Sex::Female)) < 2.1f ? Areolas : Breasts;
    const vec3 left = OnLeft(p);
    if (left.y < 10)
        return left.z + 0.53f * left.x > 19.8f ? Tips : HandsAndFeet;
    if (length(left - vec3(30.5f, 76.8f, 5.8f)) < 10)
        return left.y < 73.4f || left.x > 34.4f ? Tips : HandsAndFeet;
    const float away = length(p - HeadAt + vec3(0, 4.7f, 1.6f));
    return away > 32 ? Body : away > 15.5f ? Neck : p.z < HeadAt.z + 4.8f ? Head : Face;
}

/// For each point, whether it belongs to a thin cord.
std::vector<bool> InCords(const Mesh& mesh) {
    constexpr float LongestWayAround = 2.1f;
    const std::vector<std::uint32_t> pieces = mesh.Pieces();
    std::vector<float> areas(mesh.points.size());
    for (const glm::uvec3& t : mesh.triangles)
        areas[pieces[t.x]] +=
            length(cross(mesh.points[t.y] - mesh.points[t.x], mesh.points[t.z] - mesh.points[t.x])) / 2;
    std::vector<vec3> lows = mesh.points, highs = mesh.points; // of each piece
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        lows[pieces[i]] = glm::min(lows[pieces[i]], mesh.points[i]);
        highs[pieces[i]] = glm::max(highs[pieces[i]], mesh.points[i]);
    }
    std::vector<bool> inCords;
    for (const std::uint32_t piece : pieces)
        inCords.push_back(areas[piece] < LongestWayAround * length(highs[piece] - lows[piece]));
    return inCords;
}

/// A muscle's tendons are much thinner than its belly, and would grow angular with its error.
Corners SimplifiedMuscle(const Part& part) {
    constexpr float ErrorOfCords = 0.015f;
    const std::vector<bool> inCords = InCords(part.mesh);
    const float error = ErrorOf(part);
    Corners corners;
    for (const bool cords : {false, true}) {
        const Corners own =
            CornersWhere(part.mesh, [&](const glm::uvec3& triangle) { return inCords[triangle.x] == cords; });
        if (own.empty())
            continue;
        const Corners more = Simplified(part, own, cords ? min(error, ErrorOfCords) : error);
        corners.insert(corners.end(), more.begin(), more.end());
    }
    return corners;
}

Corners CornersOf(const Part& part) {
    if (part.tissue == Tissue::Muscle)
        return SimplifiedMuscle(part);
    if (part.tissue == Tissue::Brain && !part.paint.empty())
        return SimplifiedFold(part);
    if (part.tissue != Tissue::Skin)
        return Simplified(part, CornersWhere(part.mesh, [](const auto&) { return true; }), ErrorOf(part));
    Corners corners;
    for (std::size_t zone = 0; zone < std::size(ErrorsOfSkin); ++zone) {
        const Corners own = CornersWhere(part.mesh, [&](const glm::uvec3& triangle) {
            const auto& points = part.mesh.points;
            const vec3 sum = points[triangle.x] + points[triangle.y] + points[triangle.z];
            return ZoneOf(sum / 3.0f) == SkinZone(zone);
        });
        const Corners more = Simplified(part, own, ErrorsOfSkin[zone], Edges::Kept);
        corners.insert(corners.end(), more.begin(), more.end());
    }
    return corners;
}

/// How much further across the fibres a muscle's points lie, a centimetre to each side of them.
std::vector<vec3> SlopesOfFibres(const Part& part) {
    const Mesh& mesh = part.mesh;
    std::vector<vec3> slopes(mesh.points.size(), vec3(0));
    std::vector<float> areas(mesh.points.size());
    for (const glm::uvec3& t : mesh.triangles) {
        const vec3 across = cross(mesh.points[t.y] - mesh.points[t.x], mesh.points[t.z] - mesh.points[t.x]);
        const float area = length(across);
        vec3 slope(0);
        for (int i = 0; i < 3 && area > 0; ++i)
            slope += part.fibres[t[i]] *
                     cross(across / area, mesh.points[t[(i + 2) % 3]] - mesh.points[t[(i + 1) % 3]]);
        for (int i = 0; i < 3; ++i) {
            slopes[t[i]] += slope;
            areas[t[i]] += area;
        }
    }
    for (std::size_t i = 0; i < slopes.size(); ++i) {
        const vec3 slope = slopes[i] / max(areas[i], 1e-9f);
        slopes[i] = slope - mesh.normals[i] * dot(slope, mesh.normals[i]);
    }
    return slopes;
}

/// How far each point of a simpler mesh may go without turning a triangle over.
std::vector<float> RoomOfPoints(const Mesh& mesh, const Corners& corners) {
    constexpr float Share = 0.3f; // of the way to the other side
    std::vector<float> room(mesh.points.size(), 1e9f);
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const vec3 &a = mesh.points[corners[i]], &b = mesh.points[corners[i + 1]],
                   &c = mesh.points[corners[i + 2]];
        const float longest = max(max(distance(a, b), distance(b, c)), distance(c, a));
        for (std::size_t j = 0; j < 3; ++j)
            room[corners[i + j]] =
                min(room[corners[i + j]], Share * length(cross(b - a, c - a)) / max(longest, 1e-9f));
    }
    return room;
}

/// A file tells in steps where a point lies across the fibres. Each point goes to where its step belongs, or
/// fibres would bend there.
std::vector<vec3> OnSteps(const Part& part, const Corners& corners, float stepsPerCentimetre) {
    constexpr float Steep = 0.3f;
    const std::vector<vec3> slopes = SlopesOfFibres(part);
    const std::vector<float> room = RoomOfPoints(part.mesh, corners);
    std::vector<vec3> points = part.mesh.points;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const float place = part.fibres[i] * stepsPerCentimetre, steepness = length(slopes[i]);
        const float way = (std::round(place) - place) / stepsPerCentimetre / max(steepness, Steep);
        if (steepness > Steep)
            points[i] += slopes[i] / steepness * clamp(way, -room[i], room[i]);
    }
    return points;
}

} // namespace

std::string ToSampleModel(const Part& part) {
    constexpr std::uint32_t Unused = ~0u;
    Corners corners = CornersOf(part), places(part.mesh.points.size(), Unused);
    Unfold(part, corners);
    std::vector<Engine::MeshVertex> vertices;
    constexpr float MostFibres = 254;
    float toFibre = 0.01f / Engine::MeshVertex::AcrossFibres;
    for (const float across : part.fibres)
        toFibre = min(toFibre, MostFibres / max(across, 0.01f));
    const std::vector<vec3> points = part.fibres.empty() ? part.mesh.points : OnSteps(part, corners, toFibre);
    // A cord turns away from the way along its muscle, and its fibres with it.
    std::vector<bool> inCords;
    if (part.tissue == Tissue::Muscle && part.fibres.empty())
        inCords = InCords(part.mesh);
    for (std::uint32_t& corner : corners) {
        std::uint32_t& place = places[corner];
        if (place == Unused) {
            place = std::uint32_t(vertices.size());
            // The engine's world is left-handed.
            vertices.push_back({points[corner] * vec3(-0.01f, 0.01f, 0.01f)});
            vertices.back().SetNormal(part.mesh.normals[corner] * vec3(-1, 1, 1)); // the finer shape's
            for (int i = 0; i < 4 && !part.paint.empty(); ++i)
                vertices.back().paint[std::size_t(i)] =
                    std::uint8_t(std::lround(255 * Saturate(part.paint[corner][i])));
            if (!part.fibres.empty())
                vertices.back().fibre =
                    std::uint8_t(1 + std::lround(max(part.fibres[corner], 0.0f) * toFibre));
            else if (!inCords.empty() && inCords[corner])
                vertices.back().fibre = 1;
        }
        corner = place;
    }
    for (std::size_t i = 0; i < corners.size(); i += 3)
        std::swap(corners[i + 1], corners[i + 2]);
    return Content::ToModelFile(
        {"N" + part.id, "", vec3(0), std::make_shared<const Engine::Mesh>(vertices, std::move(corners))});
}

} // namespace Drawing
