#include "authoring/drawing/pictures/HeadVolume.h"

#include "authoring/drawing/body/Joints.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/body/Nerves.h"
#include "authoring/drawing/body/SkullBones.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/Vessels.h"
#include "authoring/drawing/body/Viscera.h"
#include "authoring/drawing/pictures/HeadScanner.h"
#include "engine/files/Gzip.h"

#include <fmt/format.h>

namespace Drawing {

namespace {

/// Where they overlap, the later ones count.
Parts PartsOfBody() {
    constexpr float Cell = 0.12f;
    Parts parts = MakeMuscles(0.3f);
    for (Parts (*const make)(float) : {MakeViscera, MakeJoints, MakeNerves})
        Append(parts, make(Cell));
    Append(parts, MakeVessels());
    for (Parts (*const make)(float) : {MakeSpine, MakeSkull, MakeJaw})
        Append(parts, make(Cell));
    return parts;
}

/// Along one axis, on which `count` values lie `step` apart.
std::vector<float> Blurred(const std::vector<float>& values, int step, int count) {
    std::vector<float> result = values;
    for (int i = 0; i < int(values.size()); ++i) {
        const int place = i / step % count;
        const float before = values[std::size_t(place > 0 ? i - step : i)],
                    after = values[std::size_t(place + 1 < count ? i + step : i)];
        result[std::size_t(i)] = (2 * before + 5 * values[std::size_t(i)] + 2 * after) / 9;
    }
    return result;
}

/// Coarser where nobody sees it, which makes the file small.
long Rounded(float density) {
    constexpr long Air = -1000;
    const long step = density > -200 && density < 150 ? 5 : 20;
    return density < -960 ? Air : std::lround(density / float(step)) * step;
}

std::string ToFile(const std::vector<float>& densities, const CellBox& box) {
    const vec3 millimetres = vec3(box.size) * box.edge * 10.0f;
    std::string text =
        fmt::format("\xEF\xBB\xBF{{\"dimX\":{},\"dimY\":{},\"dimZ\":{},\"scaleX\":{:.1f},"
                    "\"scaleY\":{:.1f},\"scaleZ\":{:.1f},\"DatasetName\":\"Head\","
                    "\"scale\":{{\"x\":1.0,\"y\":1.0,\"z\":1.0}},\"Data\":[",
                    box.size.x, box.size.y, box.size.z, millimetres.x, millimetres.y, millimetres.z);
    for (const float density : densities)
        text += std::to_string(Rounded(density)) + ',';
    text.back() = ']';
    return Engine::Gzipped(text + '}');
}

std::string MakeVolume(const HeadScanner& scanner) {
    const CellBox& box = scanner.Box();
    std::vector<float> densities = scanner.Scan();
    for (int axis = 0, step = 1; axis < 3; step *= box.size[axis++])
        densities = Blurred(densities, step, box.size[axis]);
    return ToFile(densities, box);
}

} // namespace

std::string MakeHeadVolume() { return MakeVolume(HeadScanner(PartsOfBody())); }

} // namespace Drawing
