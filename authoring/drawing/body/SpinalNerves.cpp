#include "authoring/drawing/body/SpinalNerves.h"

#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/Sacrum.h"
#include "authoring/drawing/body/SpinalCord.h"
#include "authoring/drawing/body/Spine.h"

namespace Drawing {

namespace {

constexpr int LastOfChest = NeckVertebrae + ChestVertebrae - 1;

/// Below a vertebra, counted from the top.
struct NerveExit {
    vec3 cord, gap, outside;
    std::array<vec3, 3> toBack; // between two transverse processes
};

NerveExit ExitBelow(int vertebra) {
    const auto& heights = VertebraHeights();
    const std::size_t i = std::size_t(vertebra);
    const float below = i + 1 < heights.size() ? heights[i + 1] : heights[i] - 3.4f;
    const float height = (heights[i] + below) / 2, middle = SpineAt(height).z;
    const bool isAtlas = vertebra == 0; // told by the next one's measures; its joints lie before the nerve
    const VertebraForm& form = FormOfVertebra(isAtlas ? 1 : vertebra);
    const auto at = [place = PlaceOfVertebra(vertebra)](vec3 p) { return vec3(place * vec4(p, 1)); };
    const vec3 gap = at({1.35f, -form.halfHeight, (isAtlas ? -1.7f : -1.1f) * form.back});
    const vec3 cord = InCanal(gap.y + 0.4f) + vec3(0.4f, 0, 0);
    const float side = form.sideTip.y, behind = form.sideTip.z, toNext = heights[i] - below;
    const std::array toBack{at({2.6f, side - 0.5f * toNext, behind}),
                            at({2.4f, side - 0.75f * toNext, behind - 1.2f}),
                            at({2.0f, side - 1.1f * toNext, behind - 2.2f})};
    if (vertebra < NeckVertebrae)
        return {cord, gap, {2.5f, height, middle - 0.5f}, toBack};
    if (vertebra <= LastOfChest)
        return {cord, gap, at({2.4f, -1.15f, -1.5f}), toBack};
    return {cord, gap, {2.6f, height - 0.25f, middle - 1.6f}, toBack};
}

/// A root from the cord's front and one from its back meet in the gap, where the latter has its ganglion. A
/// thin branch serves the muscles of the back.
void AppendNerve(VesselTree& tree, int vertebra) {
    const auto [cord, gap, outside, toBack] = ExitBelow(vertebra);
    const vec3 apart(0.08f, 0, 0.24f);
    const float radius = vertebra >= NeckVertebrae && vertebra < LastOfChest ? 0.13f : 0.2f;
    tree.branches.push_back(
        {{vec4(cord - apart, radius * 0.5f), vec4(mix(cord - apart * 1.2f, gap, 0.6f), radius * 0.7f),
          vec4(gap, radius * 1.5f), vec4(mix(gap, outside, 0.4f), radius), vec4(outside, radius)}});
    tree.branches.push_back(
        {{vec4(cord + apart, radius * 0.45f), vec4(mix(cord + apart * 1.3f, gap, 0.6f), radius * 0.5f),
          vec4(mix(gap, outside, 0.3f), radius * 0.6f)}});
    tree.branches.push_back(
        {{vec4(outside, 0.08f), vec4(toBack[0], 0.07f), vec4(toBack[1], 0.05f), vec4(toBack[2], 0.03f)}});
}

/// Over the arch of the atlas, behind the vertebral artery, and on to the small muscles of the nape.
void AppendFirstNerve(VesselTree& tree) {
    constexpr vec4 OnArch(1.8f, 158.4f, -1.65f, 0.12f);
    tree.branches.push_back({{{0.4f, 157.95f, -0.95f, 0.07f},
                              {1.2f, 158.15f, -1.15f, 0.1f},
                              OnArch,
                              {2.5f, 158.35f, -1.5f, 0.1f},
                              {3.0f, 157.9f, -1, 0.09f},
                              {3.1f, 157.3f, -0.7f, 0.08f}}});
    tree.branches.push_back({{OnArch, {2.1f, 158.5f, -2.5f, 0.07f}, {2, 158.9f, -3.4f, 0.03f}}});
}

/// They part within the sacrum: the thick branch comes out in front, into the sacral plexus, the thin one
/// behind.
void AppendSacralNerves(VesselTree& tree) {
    for (int i = 0; const vec3& opening : OpeningsBeforeSacrum()) {
        const float radius = 0.24f - 0.04f * float(i), up = 0.2f * float(i);
        const vec3 cord = InCanal(opening.y + 2.2f) + vec3(0.25f, 0, 0);
        const vec3 inside = opening + vec3(-0.5f, 0.5f, -1.3f), behind = opening + vec3(0.6f, -0.4f, -3.6f);
        tree.branches.push_back({{vec4(cord, 0.5f * radius), vec4(inside, 1.3f * radius),
                                  vec4(opening + vec3(0.1f, 0.15f + up, 0.25f), radius),
                                  vec4(opening + vec3(0.7f, 1.4f * up - 0.25f, 0.5f), radius)}});
        tree.branches.push_back({{vec4(inside, 0.08f), vec4(mix(inside, behind, 0.6f), 0.07f),
                                  vec4(behind, 0.05f), vec4(behind + vec3(0.7f, -0.5f, -0.3f), 0.03f)}});
        ++i;
    }
}

Curve BelowRib(int rib) {
    Curve course{{vec4(ExitBelow(NeckVertebrae + rib).outside, 0.115f)}};
    const Curve below = Drawing::BelowRib(CourseOfRib(rib), 1.35f, 0.115f, 0.04f);
    for (std::size_t i = 1; i < below.points.size(); i += 2) {
        const vec4 place = below.points[i];
        course.points.push_back(place - vec4(OutOfChest(vec3(place)) * 0.2f, 0));
    }
    return course;
}

} // namespace

std::vector<VesselTree> NervesOfSpine() {
    VesselTree roots{"07320010", Tissue::Nerve, Sides::Both, {}};
    VesselTree ribs{"07320020", Tissue::Nerve, Sides::Both, {}, 0.6f};
    for (int i = 0; i < AllVertebrae; ++i)
        AppendNerve(roots, i);
    AppendFirstNerve(roots);
    AppendSacralNerves(roots);
    for (int rib = 0; rib + 1 < RibPairs; ++rib)
        ribs.branches.push_back(BelowRib(rib));
    VesselTree last{"07420020", Tissue::Nerve, Sides::Both, {BelowRib(RibPairs - 1)}};
    for (VesselTree* tree : {&roots, &ribs, &last})
        tree->bones = Bones::Through;
    return {std::move(roots), std::move(ribs), std::move(last)};
}

std::vector<VesselTree> SympatheticTrunks() {
    constexpr vec4 InNeck[] = {{2.5f, 156.2f, 1.3f, 0.12f},  {2.4f, 155.2f, 1.45f, 0.28f},
                               {2.35f, 154.0f, 1.5f, 0.1f},  {2.3f, 151.6f, 1.3f, 0.07f},
                               {2.25f, 149.3f, 0.7f, 0.16f}, {2.35f, 147.8f, -0.5f, 0.07f},
                               {2.5f, 146.0f, -2.5f, 0.24f}};
    constexpr vec4 BeforeSacrum[] = {{2.0f, 100.0f, -0.4f, 0.07f}, {1.5f, 98.0f, -1.7f, 0.14f},
                                     {1.4f, 95.8f, -4.6f, 0.12f},  {1.1f, 94.5f, -7.0f, 0.1f},
                                     {0.5f, 92.9f, -8.1f, 0.06f},  {0.05f, 91.7f, -8.1f, 0.07f}};
    VesselTree tree{"07320030", Tissue::Nerve, Sides::One, {{{std::begin(InNeck), std::end(InNeck)}}}};
    Curve& chain = tree.branches.front();
    std::vector<Curve> links;
    for (int i = NeckVertebrae + 1; i < AllVertebrae; ++i) {
        const float height = VertebraHeights()[std::size_t(i)], middle = SpineAt(height).z;
        // On the heads of the ribs, then before the loin's vertebrae.
        const vec3 ganglion =
            i <= LastOfChest ? vec3(2.5f, height, middle - 0.5f) : vec3(2.05f, height, middle + 1.25f);
        chain.points.push_back(vec4(mix(vec3(chain.points.back()), ganglion, 0.55f), 0.06f));
        chain.points.push_back(vec4(ganglion, 0.14f));
        const vec3 nerve = ExitBelow(i).outside;
        const vec3 aside = mix(ganglion, nerve, 0.5f) + vec3(0.35f, 0, 0);
        links.push_back({{vec4(ganglion, 0.045f), vec4(aside, 0.04f), vec4(nerve, 0.04f)}});
    }
    chain.points.insert(chain.points.end(), std::begin(BeforeSacrum), std::end(BeforeSacrum));
    std::ranges::move(links, std::back_inserter(tree.branches));
    VesselTree right{"07310030", Tissue::Nerve, Sides::One, {}};
    for (const Curve& branch : tree.branches)
        right.branches.push_back(branch.Mirrored());
    // The greater splanchnic nerves, to the belly: beside the aorta, and behind the inferior vena cava.
    tree.branches.push_back({{{2.5f, 131.5f, -7.4f, 0.06f},
                              {2.2f, 127.5f, -5.9f, 0.08f},
                              {2.4f, 122.0f, -4.2f, 0.08f},
                              {2.7f, 117.8f, -1.9f, 0.08f},
                              {2.5f, 115.8f, -0.6f, 0.16f},
                              {1.9f, 115.0f, 0.6f, 0.08f}}});
    right.branches.push_back({{{-2.5f, 131.5f, -7.4f, 0.06f},
                               {-2.2f, 127.5f, -5.9f, 0.08f},
                               {-1.9f, 122.0f, -4.2f, 0.08f},
                               {-1.8f, 117.5f, -2.0f, 0.08f},
                               {-1.6f, 115.6f, -0.7f, 0.16f},
                               {-0.6f, 115.0f, 0.4f, 0.08f}}});
    return {std::move(tree), std::move(right)};
}

} // namespace Drawing
