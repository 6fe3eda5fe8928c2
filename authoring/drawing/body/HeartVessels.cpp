/*
 * Grows the coronary arteries and cardiac veins from a table of guide points in the heart's space
 * and turns them into parts in the body's space. GrowTrees samples a course, PlaceOf bends it and
 * lays it onto a chamber or into the groove between two, and its start is tied to a vessel laid
 * before it. Smoothed then evens the course, and OnFat may lift it out of the fat. The order of
 * branches within a tree therefore matters. FromHeartVessels grows the same trees once more and
 * keeps the thicker branches as wires for measuring distances.
 */
#include "authoring/drawing/body/HeartVessels.h"

#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/shapes/Noise.h"

#include <functional>
#include <optional>

namespace Drawing {

namespace {

using enum Chamber;

/// A course in the groove between two chambers, or on the surface of one. In the heart's space.
struct Branch {
    // Two different chambers mean the groove between them. The same chamber twice means a course
    // over its surface, which also gets twigs.
    Chamber one, other;
    // The fourth number of a point is the vessel's thickness, which also decides how high it
    // rides.
    Curve course;
    std::optional<vec3> origin = {}; // in the artery from which it comes
    // Adds a straight last piece that is not smoothed. In a vein the course also sinks into the
    // fat towards it.
    std::optional<vec3> mouth = {};  // in the chamber into which it opens
    float aside = 0;                 // so much more towards the other chamber than the tree's others
    // Needs a branch before it that runs in a groove: after one over a single chamber, the last
    // vessel laid would be a twig.
    bool goesOn = false;             // as the same vessel as the one before it
};

struct Tree {
    const char* id;
    Tissue tissue;
    // Positive values shift a course towards the second chamber, negative ones towards the first.
    // On a single chamber it has no effect.
    float besideGroove; // arteries and veins lie side by side, nearer to one chamber or the other
    std::vector<Branch> branches;
};

// Parents stand before their side branches, because a start without an origin is tied to the
// nearest point laid earlier in the same tree.
const Tree Trees[] = {
    {"04330040", // left coronary artery
     Tissue::Artery,
     0.1f,
     {{LeftAtrium,
       LeftVentricle,
       {{{3.9f, 3.1f, 5.5f, 0.2f}, {4.4f, 3.0f, 5.7f, 0.2f}}},
       vec3(1.9f, 2.8f, 4.6f)},
      {LeftVentricle,
       RightVentricle,
       {{{4.2f, 2.6f, 5.9f, 0.19f},
         {5.0f, 1.5f, 7.0f, 0.18f},
         {5.8f, -0.4f, 7.9f, 0.16f},
         {6.3f, -2.4f, 8.0f, 0.13f},
         {6.0f, -4.0f, 7.0f, 0.1f},
         {4.9f, -4.5f, 5.8f, 0.06f}}},
       {},
       {},
       0.2f},
      {LeftAtrium,
       LeftVentricle,
       {{{5.1f, 2.8f, 5.7f, 0.17f},
         {5.8f, 2.5f, 5.4f, 0.17f},
         {6.8f, 2.1f, 4.5f, 0.16f},
         {6.5f, 2.1f, 2.4f, 0.15f},
         {5.4f, 0.8f, 0.6f, 0.13f},
         {3.8f, -1.0f, 0.4f, 0.08f}}}},
      {LeftVentricle,
       LeftVentricle,
       {{{5.2f, 1.2f, 7.1f, 0.12f},
         {6.5f, 0.9f, 6.5f, 0.11f},
         {7.4f, -0.6f, 6.3f, 0.09f},
         {7.7f, -2.2f, 6.2f, 0.05f}}}},
      {LeftVentricle,
       LeftVentricle,
       {{{5.9f, -0.5f, 7.9f, 0.1f}, {6.9f, -1.3f, 7.4f, 0.09f}, {7.3f, -2.6f, 6.9f, 0.05f}}}},
      {LeftVentricle,
       LeftVentricle,
       {{{5.6f, 2.2f, 3.2f, 0.13f},
         {6.8f, 1.0f, 3.6f, 0.12f},
         {7.5f, -0.8f, 4.2f, 0.09f},
         {7.4f, -2.6f, 4.8f, 0.05f}}}},
      {LeftVentricle,
       LeftVentricle,
       {{{5.2f, 0.8f, 1.2f, 0.1f}, {5.8f, -0.8f, 1.5f, 0.09f}, {6.2f, -2.6f, 2.6f, 0.05f}}}},
      {RightVentricle,
       RightVentricle,
       {{{4.9f, 1.4f, 7.5f, 0.08f}, {4.2f, 1.2f, 8.3f, 0.07f}, {3.2f, 0.6f, 8.8f, 0.04f}}}}}},
    {"04330050", // right coronary artery
     Tissue::Artery,
     0.1f,
     {{RightAtrium,
       RightVentricle,
       {{{0.2f, 2.2f, 7.0f, 0.2f},
         {-0.8f, 0.8f, 7.0f, 0.19f},
         {-1.8f, -1.0f, 6.2f, 0.18f},
         {-1.6f, -2.8f, 4.8f, 0.17f},
         {0.4f, -2.9f, 3.4f, 0.15f}}},
       vec3(0.6f, 3.5f, 5.7f)},
      {RightVentricle,
       LeftVentricle,
       {{{0.4f, -2.9f, 3.4f, 0.14f},
         {2.2f, -3.7f, 4.2f, 0.12f},
         {3.8f, -4.3f, 5.2f, 0.09f},
         {4.8f, -4.4f, 5.8f, 0.05f}}}},
      {RightVentricle,
       RightVentricle,
       {{{-1.8f, -1.9f, 5.9f, 0.13f},
         {0.2f, -2.9f, 6.9f, 0.12f},
         {2.2f, -3.7f, 7.5f, 0.1f},
         {4.2f, -4.1f, 7.8f, 0.05f}}}},
      {RightVentricle,
       RightVentricle,
       {{{-0.6f, 1.0f, 7.1f, 0.11f},
         {0.6f, 0.6f, 8.0f, 0.1f},
         {2.0f, -0.4f, 8.7f, 0.08f},
         {3.2f, -1.2f, 8.9f, 0.04f}}}},
      {RightVentricle,
       RightVentricle,
       {{{0.3f, 2.3f, 7.0f, 0.09f}, {1.2f, 2.6f, 8.0f, 0.08f}, {2.2f, 2.4f, 8.5f, 0.04f}}}}}},
    {"05330040", // cardiac veins
     Tissue::Vein,
     -0.14f,
     {{LeftVentricle,
       RightVentricle,
       {{{6.3f, -2.8f, 7.9f, 0.07f},
         {5.9f, -0.6f, 7.9f, 0.12f},
         {5.1f, 1.3f, 7.0f, 0.15f},
         {5.1f, 1.7f, 6.75f, 0.17f}}}},
      {LeftAtrium,
       LeftVentricle,
       {{{5.1f, 2.8f, 5.7f, 0.17f},
         {5.8f, 2.5f, 5.4f, 0.18f},
         {6.8f, 2.1f, 4.5f, 0.2f},
         {6.5f, 2.1f, 2.4f, 0.22f},
         {5.4f, 0.8f, 0.6f, 0.25f},
         {3.4f, -1.2f, 0.6f, 0.29f},
         {1.6f, -2.0f, 1.6f, 0.32f},
         {0.2f, -2.0f, 2.6f, 0.32f}}},
       {},
       vec3(-1.0f, -1.7f, 3.3f),
       0,
       true},
      {RightVentricle,
       LeftVentricle,
       {{{0.7f, -2.6f, 3.1f, 0.2f},
         {2.0f, -3.6f, 4.2f, 0.15f},
         {3.6f, -4.2f, 5.2f, 0.11f},
         {4.8f, -4.4f, 6.0f, 0.06f}}}},
      {RightAtrium,
       RightVentricle,
       {{{0.3f, -2.7f, 3.1f, 0.17f}, {-0.8f, -3.1f, 4.0f, 0.14f}, {-1.6f, -2.9f, 4.9f, 0.10f}}}},
      {LeftVentricle,
       LeftVentricle,
       {{{4.9f, 0.0f, 0.9f, 0.15f}, {5.6f, -1.4f, 1.7f, 0.1f}, {6.6f, -2.6f, 3.2f, 0.06f}}}}}},
};

/// Small arteries and veins wind a little.
vec3 Bend(vec3 q) {
    // The shift depends on the place alone, so guide points that two courses share are moved alike
    // and stay together.
    return 0.5f * (vec3(Noise(q * 1.4f, 21), Noise(q * 1.4f, 22), Noise(q * 1.4f, 23)) - 0.5f);
}

/// Onto both surfaces at once, which is where their groove runs.
vec3 IntoGroove(const Branch& branch, vec3 q, float height, float beside) {
    const auto one = [&](vec3 p) { return ChamberSurface(branch.one, p); };
    const auto other = [&](vec3 p) { return ChamberSurface(branch.other, p); };
    if (branch.one == branch.other)
        return Onto(OutsideOfFat, q, height);
    const float deep = 0.75f * GrooveFat + height; // half in the fat
    // Moving onto one surface shifts the place off the other a little, so the two take turns until
    // both nearly hold. With beside at 0.3 the course ends 0.3 farther from the first chamber than
    // deep and 0.3 nearer to the second.
    for (int i = 0; i < 6; ++i)
        q = Onto(other, Onto(one, q, deep + beside), deep - beside);
    return q;
}

// Surfaces are asked in the heart's space, so HeartAt is added last and the result is in the
// body's.
vec3 PlaceOf(const Tree& tree, const Branch& branch, vec4 point) {
    const vec3 q(point);
    // Thickness 0.1 gives a height of 0.13 and 0.2 gives 0.18, but 0.32 gives 0.168: beyond 0.2
    // the height falls again.
    const float height = point.w * 0.5f + 0.08f - 0.6f * max(point.w - 0.2f, 0.0f); // thick ones lie deeper
    return HeartAt + IntoGroove(branch, q + Bend(q), height, tree.besideGroove + branch.aside);
}

/// In even steps and without sharp bends: grooves have corners where they meet, and the way into one turns
/// back.
Curve Smoothed(const Curve& course) {
    constexpr float Step = 0.4f;
    constexpr int Passes = 6;
    // Needs a course with at least one point.
    Curve smooth{{course.points.front()}};
    for (const vec4& point : course.points) {
        // Walks towards the guide point from the last place set, not from the last guide point. If
        // it is 1.0 away, places follow at 0.4 and 0.8, and the remaining 0.2 is carried over to
        // the next stretch, which cuts the corner.
        for (float away; (away = length(vec3(point - smooth.points.back()))) > Step;)
            smooth.points.push_back(mix(smooth.points.back(), point, Step / away));
    }
    // The walk may stop up to 0.4 short, so the true end is added.
    smooth.points.push_back(course.points.back());
    for (int pass = 0; pass < Passes; ++pass) {
        for (const float share : {0.5f, -0.52f}) { // which gives back what the first has drawn in
            // Works from a copy, so that a point is not averaged with a neighbour already moved in
            // the same round.
            const std::vector<vec4> points = smooth.points;
            // Both ends stay fixed, which keeps the tie to the parent vessel and the place where a
            // mouth begins.
            for (std::size_t i = 1; i + 1 < points.size(); ++i)
                smooth.points[i] += share * ((points[i - 1] + points[i + 1]) / 2.0f - points[i]);
        }
    }
    return smooth;
}

/// Arteries lie on the fat between the ventricles, veins on that of all grooves: over the arteries that they
/// cross. They sink into it where they open.
Curve OnFat(Curve course, const std::function<float(vec3)>& outside, bool opens) {
    constexpr float Fat = 0.2f, Sinking = 4;
    float left = float(course.points.size());
    for (vec4& point : course.points) {
        // In a course that opens, the last four points get heights of 0.15, 0.1, 0.05 and 0; those
        // before them keep 0.2.
        const float height = opens ? Fat * min(--left / Sinking, 1.0f) : Fat;
        const vec3 q = vec3(point) - HeartAt;
        // Points that already lie higher are left alone: this lifts and never lowers.
        if (outside(q) < height)
            point = vec4(HeartAt + Onto(outside, q, height), point.w);
    }
    return course;
}

/// The nearest place in the vessels that are there already.
vec4 NearestIn(const std::vector<Curve>& branches, vec3 p) {
    // Farther off than any vessel. Without branches this would be the answer, so GrowTrees checks
    // for that first.
    vec4 nearest(1e9f);
    for (const Curve& branch : branches) {
        for (const vec4& point : branch.points) {
            if (length(vec3(point) - p) < length(vec3(nearest) - p))
                nearest = point;
        }
    }
    return nearest;
}

/// Ever thinner vessels to both sides of one that runs over a chamber.
std::vector<Curve> Twigs(const Tree& tree, const Branch& branch) {
    constexpr struct {
        float from, reach, side;
    } Places[] = {{0.3f, 0.4f, 0.7f}, {0.5f, 0.35f, -0.7f}, {0.7f, 0.3f, 0.6f}};
    std::vector<Curve> twigs;
    for (const auto& [from, reach, side] : Places) {
        const vec4 start = branch.course.At(from), end = branch.course.At(1);
        // The rest of the way as a straight line, scaled so that twigs that start later do not
        // shrink with it: from 0.3 it takes 0.4 / 0.7, or 0.57, of that line, and from 0.7 the
        // whole of it.
        const vec3 way = (vec3(end) - vec3(start)) * reach / (1 - from);
        const vec3 out = SlopeOf([&](vec3 q) { return ChamberSurface(branch.one, q); }, vec3(start));
        // The cross product lies along the surface and at right angles to the way. The sign of
        // side picks left or right, and 0.7 turns the twig by about 35 degrees.
        const vec3 towards = way + cross(out, way) * side;
        Curve twig;
        for (const float part : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
            const vec4 point(vec3(start) + towards * part, start.w * mix(0.6f, 0.3f, part));
            // The straight line leaves the curved chamber, so its points are laid onto the surface
            // again.
            twig.points.push_back(vec4(PlaceOf(tree, branch, point), point.w));
        }
        twigs.push_back(twig);
    }
    return twigs;
}

std::vector<VesselTree> GrowTrees() {
    std::vector<VesselTree> trees;
    for (const Tree& tree : Trees) {
        std::vector<Curve> branches, mouths;
        for (const Branch& branch : tree.branches) {
            Curve course;
            // Denser than the guide points, so that the course follows the surface between them:
            // six points give 25 samples.
            const int count = 4 * int(branch.course.points.size());
            for (int i = 0; i <= count; ++i) {
                const vec4 point = branch.course.At(float(i) / float(count));
                course.points.push_back(vec4(PlaceOf(tree, branch, point), point.w));
            }
            // Not to be used after the insertion below, which may move the points in memory.
            vec4& start = course.points.front();
            if (branch.origin)
                start = vec4(HeartAt + *branch.origin, start.w);
            else if (!branches.empty())
                start = vec4(vec3(NearestIn(branches, vec3(start))), start.w);
            if (branch.goesOn) {
                // The earlier course is put in front and then removed, so that both become one
                // vessel. Its last point is left out because the new start has just been tied to
                // that course.
                const std::vector<vec4>& before = branches.back().points;
                course.points.insert(course.points.begin(), before.begin(), before.end() - 1);
                branches.pop_back();
            }
            // After joining, so that the joint is rounded too, and before OnFat, since smoothing
            // could draw points back below the surface.
            course = Smoothed(course);
            if (tree.tissue == Tissue::Vein)
                course = OnFat(std::move(course), OutsideOfFat, branch.mouth.has_value());
            else if (branch.one != branch.other && !branch.origin)
                course = OnFat(std::move(course), OutsideOfVentricles, false);
            branches.push_back(course);
            // Kept apart until the tree is complete, so that no later branch ties itself to a
            // piece inside the chamber.
            if (branch.mouth) {
                const vec4 end = course.points.back();
                mouths.push_back({{end, vec4(HeartAt + *branch.mouth, end.w)}});
            }
            if (branch.one == branch.other) {
                for (Curve& twig : Twigs(tree, branch))
                    branches.push_back(std::move(twig));
            }
        }
        std::ranges::move(mouths, std::back_inserter(branches));
        trees.push_back({tree.id, tree.tissue, Sides::One, std::move(branches), 1.8f});
    }
    return trees;
}

} // namespace

float FromHeartVessels(vec3 p) {
    // Grown once, at the first call, and shared by later ones.
    static const std::vector<Wire> wires = [] {
        constexpr float Twig = 0.125f;
        std::vector<Wire> all;
        for (const VesselTree& tree : GrowTrees()) {
            for (const Curve& branch : tree.branches) {
                // The thicker end decides: a branch from 0.13 to 0.05 counts, one from 0.12 to
                // 0.05 does not.
                if (max(branch.points.front().w, branch.points.back().w) >= Twig)
                    all.emplace_back(branch, int(branch.points.size()));
            }
        }
        return all;
    }();
    float nearest = 1e9f;
    for (const Wire& wire : wires)
        nearest = min(nearest, wire.Distance(p));
    return nearest;
}

// Grows the trees anew, because the wires above lack the thin branches.
Parts MakeHeartVessels() {
    Parts parts;
    for (const VesselTree& tree : GrowTrees()) // veins would grow out of the arteries beside them
        Append(parts, MakeTrees({&tree, 1}));
    return parts;
}

} // namespace Drawing
