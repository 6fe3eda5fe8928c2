/*
 * Builds the meshes of vessels and nerves from their drawn courses. MakeTrees first moves each
 * branch into the room between bones and skin, then joins the branches one by one to a Network of
 * those already placed, and at last draws each tree. The first and last steps run in parallel; the
 * middle one can't, because a branch finds its parent among earlier branches only. Trees and
 * branches must therefore come after those they spring from.
 */
#include "authoring/drawing/body/VesselTree.h"

#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/shapes/LeanTube.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

float LengthOf(const Curve& course) {
    // The sum of 32 chords, so a bent course comes out slightly short.
    constexpr int Pieces = 32;
    float sum = 0;
    for (int i = 0; i < Pieces; ++i)
        sum += length(vec3(course.At(float(i + 1) / Pieces)) - vec3(course.At(float(i) / Pieces)));
    return sum;
}

/// All places of the vessels that are there already.
class Network {
public:
    struct Place {
        vec4 middle;
        vec3 onwards; // away from the rest of the vessel, at its ends
        bool isEnd;
    };

    void Add(const Curve& course, std::size_t branch) {
        constexpr float Step = 0.15f;
        // A length of 1.0 gives 7 pieces and 8 places. One piece is added so that even the
        // shortest course has two ends.
        const int count = int(LengthOf(course) / Step) + 1;
        Stretch stretch{vec3(0), 0, branch, {}};
        for (int i = 0; i <= count; ++i) {
            // The direction is turned round at the first place, so that `onwards` looks out of the
            // vessel at both ends.
            const float t = float(i) / float(count);
            stretch.places.push_back(
                {course.At(t), course.Direction(t) * (i == 0 ? -1.0f : 1.0f), i == 0 || i == count});
            stretch.middle += vec3(stretch.places.back().middle) / float(count + 1);
        }
        for (const Place& place : stretch.places)
            stretch.radius =
                max(stretch.radius, length(vec3(place.middle) - stretch.middle) + place.middle.w);
        _stretches.push_back(std::move(stretch));
    }

    /// The nearest one whose middle, or else whose surface, is no further than this, if there is one.
    const Place* Near(vec3 point, float reach, bool isToSurface, std::size_t except = ~std::size_t(0)) const {
        const Place* nearest = nullptr;
        for (const Stretch& stretch : _stretches) {
            // If even the ball around a branch is out of reach, none of its places can be nearer.
            // `reach` shrinks with every find, which rules out more of the later branches.
            if (stretch.branch == except || length(stretch.middle - point) - stretch.radius > reach)
                continue;
            for (const Place& place : stretch.places) {
                const float away = length(vec3(place.middle) - point) - (isToSurface ? place.middle.w : 0.0f);
                if (away < reach) {
                    reach = away;
                    nearest = &place;
                }
            }
        }
        return nearest;
    }

private:
    /// A branch with the ball around it.
    struct Stretch {
        vec3 middle;
        float radius;
        std::size_t branch;
        std::vector<Place> places;
    };
    std::vector<Stretch> _stretches;
};

constexpr float HollowFrom = 0.40f; // thinner ones show no mouth where they are cut

struct Branch {
    Curve course;
    bool hasParent = false;
};

/// Where there is no room between bone and skin, it rather runs in the bone.
vec3 BesideBones(vec3 p, float radius) {
    constexpr float Gap = 0.05f;
    return MovedBelowSkin(MovedOutOfBones(p, radius + Gap), radius + Gap);
}

/// Goes on where the other one ends, as thick as that.
void Continue(std::vector<vec4>& points, const Network::Place& parent) {
    const vec3 end(parent.middle);
    const float thickness = parent.middle.w;
    // Drops the first point and those within four thicknesses of the joint, where they could make
    // a kink. Of three or more points at least two stay.
    std::size_t first = 1;
    while (first + 2 < points.size() && length(vec3(points[first]) - end) < 4 * thickness)
        ++first;
    points.erase(points.begin(), points.begin() + std::ptrdiff_t(first));
    // The radius passes from the other's to its own over eight thicknesses: after a parent of 0.2,
    // a point 0.8 away is halfway between both.
    for (vec4& point : points)
        point.w = mix(thickness, point.w, smoothstep(0.0f, 8 * thickness, length(vec3(point) - end)));
    // It reaches into the one before it, so that no gap stays between their mouths.
    points.insert(points.begin(), {vec4(end - parent.onwards * 0.5f * thickness, thickness * 0.98f),
                                   vec4(end + parent.onwards * 0.3f * thickness, thickness)});
}

/// Leaves the other one aslant, and widens there like a funnel.
void GrowOut(std::vector<vec4>& points, const Network::Place& parent) {
    constexpr float Slant = 1.2f, Funnel = 1.4f, Thin = 0.08f;
    const vec3 start(parent.middle);
    const float wall = parent.middle.w, own = points.front().w;
    std::size_t first = 1;
    while (first + 1 < points.size() && length(vec3(points[first]) - start) < wall + 4 * own)
        ++first;
    const vec3 way = normalize(vec3(points[first]) - start);
    // The root is moved back along the parent by how far the branch runs with it, and stays in the
    // middle if it leaves at a right angle. The mouth is widened, but hardly beyond the parent: an
    // own radius of 0.10 at a wall of 0.12 gives 0.108, not 0.14.
    const float along = dot(way, parent.onwards), wide = max(min(own * Funnel, wall * 0.9f), own);
    points.erase(points.begin(), points.begin() + std::ptrdiff_t(first));
    // An extra point ends the funnel soon after the wall. Thin branches and those whose next point
    // is already near go without it.
    if (own > Thin && length(vec3(points.front()) - start) > wall + 3 * own)
        points.insert(points.begin(), vec4(start + way * (wall + 2.2f * own), own));
    points.insert(points.begin(), {vec4(start - parent.onwards * along * Slant * wall, wide),
                                   vec4(start + way * wall * 0.9f, wide)});
}

Branch Joined(Curve course, Bones bones, Network& network, std::size_t number) {
    constexpr float Reach = 0.9f, EndReach = 0.12f, Straight = 0.6f;
    std::vector<vec4>& points = course.points;
    const vec4 end = points.back();
    // An end that nearly touches another vessel is drawn to that one's middle, so that they meet.
    if (const Network::Place* other = network.Near(vec3(end), EndReach, true))
        points.back() = vec4(vec3(other->middle), end.w);
    const Network::Place* parent = network.Near(vec3(points.front()), Reach, false);
    if (parent) {
        // The way is taken from a point further along, as the first one may lie anywhere around
        // the parent. It goes on from an end if it turns by less than about 53 degrees and has
        // more than half the thickness there; otherwise it grows out of the side.
        const vec3 way = normalize(vec3(course.At(0.3f)) - vec3(parent->middle));
        const bool goesOn = parent->isEnd && dot(way, parent->onwards) > Straight &&
                            points.front().w > 0.5f * parent->middle.w;
        goesOn ? Continue(points, *parent) : GrowOut(points, *parent);
    }
    course = Eased(course, 2);
    for (vec4& point : course.points) { // which may have cut a bone's edge
        if (bones == Bones::Beside)
            point = vec4(BesideBones(vec3(point), point.w), point.w);
    }
    // Added after the last move, so that later branches join what is really drawn, and a branch
    // can't find itself as its parent.
    network.Add(course, number);
    return {std::move(course), parent != nullptr};
}

TubeEnd EndOf(const Branch& branch, std::size_t number, const Network& network, Tissue tissue) {
    constexpr float Twig = 0.13f;
    const vec4 end = branch.course.points.back();
    if (end.w >= HollowFrom && tissue != Tissue::Nerve)
        return TubeEnd::Cut;
    // The network holds the left side and the middle, so the mirrored place finds meetings with
    // the other side. Its own number is left out, or it would always find itself. This needs the
    // finished network, as later branches count as well.
    for (const float side : {1.0f, -1.0f}) { // those on the right are mirrored later
        const vec3 place = vec3(end) * vec3(side, 1, 1);
        if (const Network::Place* other = network.Near(place, 0.02f, true, number))
            return other->middle.w > end.w ? TubeEnd::Hidden : TubeEnd::Round;
    }
    return end.w < Twig ? TubeEnd::Pointed : TubeEnd::Round;
}

/// Where it comes so near to the wall of the hollow trunk in which it begins, in parts of its radius.
float WayToWall(const Curve& course, float near, float (*fromWalls)(vec3)) {
    constexpr int Steps = 2000; // each shorter than the thinnest is thick
    // `fromWalls` is below 0 within the hollow. With `near` at 1 the vessel's surface touches the
    // wall, with 0 its middle does. The result is 0 both for a course that starts there and for
    // one that never gets there, and OutOfTrunk then draws it whole.
    for (int i = 0; i < Steps; ++i) {
        const vec4 place = course.At(float(i) / Steps);
        if (fromWalls(vec3(place)) >= -near * place.w)
            return float(i) / Steps;
    }
    return 0;
}

/// `draw` makes it from a course. What would stand within the trunk is moved into its wall.
Mesh OutOfTrunk(const Curve& course, float (*fromWalls)(vec3), const auto& draw) {
    const float start = WayToWall(course, 1, fromWalls), end = WayToWall(course, 0, fromWalls);
    if (end == 0)
        return draw(course);
    Curve rest;
    const int pieces = 4 * int(course.points.size()); // else it would lose its funnel
    for (int i = 0; i <= pieces; ++i)
        rest.points.push_back(course.At(mix(start, 1.0f, float(i) / float(pieces))));
    Mesh mesh = draw(rest);
    const vec3 onwards = normalize(vec3(course.At(end)) - vec3(course.At(start)));
    constexpr int Steps = 40; // each as long as the way to the nearest wall
    // Points in the hollow move onwards by their distance to the wall again and again: one 0.1
    // inside moves by 0.1 in the first step. Points in or beyond the wall stay.
    for (vec3& point : mesh.points) {
        for (int i = 0; i < Steps; ++i)
            point -= onwards * min(fromWalls(point), 0.0f);
    }
    return mesh;
}

/// Thin ones need fewer sides.
Mesh Draw(const Branch& branch, const VesselTree& tree, TubeEnd end) {
    float thickest = 0;
    for (const vec4& point : branch.course.points)
        thickest = max(thickest, point.w);
    const bool isHollow = branch.course.points.front().w >= HollowFrom && tree.tissue != Tissue::Nerve;
    // Up to an exactness of 2, a radius of 0.1 gives 4 sides and one of 0.4 gives 9; from about
    // 0.52 it stays at 11. A start with a parent lies inside that one and needs no cap.
    return MakeLeanTube({.path = branch.course,
                         .around = clamp(int(3.3f + 15 * thickest * max(tree.exactness / 2, 1.0f)), 3, 11),
                         .exactness = tree.exactness,
                         .start = isHollow           ? TubeEnd::Cut
                                  : branch.hasParent ? TubeEnd::Hidden
                                                     : TubeEnd::Round,
                         .end = end});
}

} // namespace

Curve InItsRoom(const Curve& drawn, Bones bones) {
    constexpr float Cover = 0.2f, LongestPiece = 0.9f;
    const Curve course = Eased(drawn, 2);
    // At least one piece for each gap between eased points, and more for long ones: 5 points over
    // a length of 9 give 10 pieces.
    const int pieces = max(int(course.points.size()) - 1, int(LengthOf(course) / LongestPiece));
    Curve moved;
    bool isChanged = false;
    const auto add = [&](vec4 point) {
        vec3 place = MovedBelowSkin(vec3(point), point.w + Cover);
        if (bones == Bones::Beside)
            place = BesideBones(place, point.w);
        moved.points.push_back(vec4(place, point.w));
        isChanged = isChanged || moved.points.back() != point;
    };
    for (int i = 0; i <= pieces; ++i) {
        const vec4 point = course.At(float(i) / float(pieces));
        if (i > 0 && bones == Bones::Beside) { // nor does it cut through an edge on its way
            // Compares the point already moved with the next one before its move. If their middle
            // is too near a bone, it is moved out and put in between.
            const vec4 between = mix(moved.points.back(), point, 0.5f);
            if (FromBones(vec3(between)) < between.w)
                add(between);
        }
        add(point);
    }
    // An untouched course is returned as eased, not as sampled here.
    return isChanged ? moved : course;
}

Parts MakeTrees(std::span<const VesselTree> trees, std::vector<Curve>* courses, float (*fromWalls)(vec3)) {
    // One slot for each tree, made beforehand, so that the threads never write to the same one.
    std::vector<std::vector<Curve>> drawn(trees.size());
    Parallel(int(trees.size()), [&](int i) {
        for (const Curve& branch : trees[std::size_t(i)].branches)
            drawn[std::size_t(i)].push_back(InItsRoom(branch, trees[std::size_t(i)].bones));
    });
    Network network;
    std::vector<std::vector<Branch>> branches;
    std::vector<std::size_t> numbers; // of each tree's first branch
    std::size_t count = 0;
    for (std::size_t i = 0; i < trees.size(); ++i) {
        branches.emplace_back();
        numbers.push_back(count);
        for (Curve& branch : drawn[i]) {
            // Numbers run on through all trees: if the first has 3 branches, the second starts at
            // 3. The drawing below counts again from `numbers`, and EndOf relies on both agreeing.
            branches.back().push_back(Joined(std::move(branch), trees[i].bones, network, count++));
            if (courses)
                courses->push_back(branches.back().back().course);
            if (courses && trees[i].sides == Sides::Both)
                courses->push_back(courses->back().Mirrored());
        }
    }
    constexpr float Thickest = 0.58f; // that leaves a trunk's wall; others go on where it ends
    std::vector<Mesh> meshes(trees.size());
    Parallel(int(trees.size()), [&](int i) {
        const VesselTree& tree = trees[std::size_t(i)];
        std::size_t number = numbers[std::size_t(i)];
        for (const Branch& branch : branches[std::size_t(i)]) {
            const TubeEnd end = EndOf(branch, number++, network, tree.tissue);
            const auto draw = [&](const Curve& course) {
                return Draw({course, branch.hasParent}, tree, end);
            };
            const bool isInWall = fromWalls && branch.course.points.front().w < Thickest;
            meshes[std::size_t(i)].Append(isInWall ? OutOfTrunk(branch.course, fromWalls, draw)
                                                   : draw(branch.course));
        }
        // Nodes and stumps are moved into their room too, but never enter the network, so no
        // branch joins them or ends at them.
        for (const Curve& node : tree.nodes)
            meshes[std::size_t(i)].Append(Draw({InItsRoom(node, tree.bones)}, tree, TubeEnd::Round));
        for (const Curve& stump : tree.stumps) {
            constexpr int RoundMouth = 11, Twig = 5;
            meshes[std::size_t(i)].Append(
                MakeLeanTube({.path = InItsRoom(stump, tree.bones),
                              .around = stump.points.front().w > 0.12f ? RoundMouth : Twig,
                              .exactness = tree.exactness,
                              .start = TubeEnd::Cut}));
        }
    });
    Parts parts;
    // Gathered in the order of the trees, whichever thread was done first.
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
