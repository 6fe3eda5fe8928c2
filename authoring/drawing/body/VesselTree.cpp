#include "authoring/drawing/body/VesselTree.h"

#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/shapes/LeanTube.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

float LengthOf(const Curve& course) {
    constexpr int Pieces = 32;
    float sum = 0;
    for (int i = 0; i < Pieces; ++i)
        sum += length(vec3(course.At(float(i + 1) / Pieces)) - vec3(course.At(float(i) / Pieces)));
    return sum;
}

/// All places of the vessels that are there already.
class Network {
public:
    void Add(const Curve& course) {
        constexpr float Step = 0.15f;
        const int count = int(LengthOf(course) / Step) + 1;
        for (int i = 0; i <= count; ++i)
            _places.push_back(course.At(float(i) / float(count)));
    }

    /// The place from which a branch that begins here grows; its thickness is 0 where there is none.
    vec4 Near(vec3 start) const {
        constexpr float Reach = 0.9f;
        vec4 nearest(start, 0);
        float least = Reach;
        for (const vec4& place : _places) {
            if (const float away = length(vec3(place) - start); away < least) {
                least = away;
                nearest = place;
            }
        }
        return nearest;
    }

private:
    std::vector<vec4> _places;
};

constexpr float HollowFrom = 0.40f; // thinner ones show no mouth where they are cut

struct Branch {
    Curve course;
    float parentRadius;
};

/// What lies near the skin follows it closely.
Curve BelowSkin(const Curve& course) {
    constexpr float Cover = 0.2f, LongestPiece = 0.9f;
    const int pieces = max(2 * int(course.points.size() - 1), int(LengthOf(course) / LongestPiece));
    Curve moved;
    bool isChanged = false;
    for (int i = 0; i <= pieces; ++i) {
        const vec4 point = course.At(float(i) / float(pieces));
        moved.points.push_back(vec4(MovedBelowSkin(vec3(point), point.w + Cover), point.w));
        isChanged = isChanged || moved.points.back() != point;
    }
    return isChanged ? moved : course;
}

Branch Joined(Curve course, Network& network) {
    vec4& start = course.points.front();
    const vec4 parent = network.Near(vec3(start));
    start = vec4(vec3(parent), start.w);
    if (start.w >= HollowFrom) // it reaches into the one before it, so that no gap stays between their mouths
        start -= vec4(course.Direction(0) * 0.5f * start.w, 0);
    network.Add(course);
    return {std::move(course), parent.w};
}

/// Thin ones need fewer sides. Where a branch leaves its parent it widens like a funnel.
Mesh Draw(const Branch& branch, const VesselTree& tree) {
    const float way = LengthOf(branch.course);
    float thickest = 0;
    for (const vec4& point : branch.course.points)
        thickest = max(thickest, point.w);
    const auto radius = [&](float t) {
        const float own = branch.course.At(t).w, beyondParent = max(t * way - branch.parentRadius, 0.0f);
        const float funnel = 1 + 0.5f * std::exp(-beyondParent / (1.3f * own));
        return max(own, min(own * funnel, branch.parentRadius * 0.85f));
    };
    return LeanTube(branch.course, radius, clamp(int(2.5f + 27 * thickest), 4, 16), tree.exactness,
                    tree.tissue == Tissue::Nerve ? 1e9f : HollowFrom);
}

} // namespace

Parts MakeTrees(std::span<const VesselTree> trees) {
    std::vector<std::vector<Curve>> courses(trees.size());
    Parallel(int(trees.size()), [&](int i) {
        for (const Curve& branch : trees[std::size_t(i)].branches)
            courses[std::size_t(i)].push_back(BelowSkin(branch));
    });
    Network network;
    std::vector<std::vector<Branch>> branches;
    for (std::vector<Curve>& tree : courses) {
        branches.emplace_back();
        for (Curve& branch : tree)
            branches.back().push_back(Joined(std::move(branch), network));
    }
    std::vector<Mesh> meshes(trees.size());
    Parallel(int(trees.size()), [&](int i) {
        for (const Branch& branch : branches[std::size_t(i)])
            meshes[std::size_t(i)].Append(Draw(branch, trees[std::size_t(i)]));
    });
    Parts parts;
    for (std::size_t i = 0; i < trees.size(); ++i) {
        const Part part{std::move(meshes[i]), trees[i].tissue, trees[i].id};
        if (trees[i].sides == Sides::Both)
            AppendPair(parts, part);
        else
            parts.push_back(part);
    }
    return parts;
}

} // namespace Drawing
