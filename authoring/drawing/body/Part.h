#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"

#include <string>
#include <string_view>

namespace Drawing {

enum class Tissue {
    Bone,
    Tooth,
    Cartilage,
    Disc,
    Ligament,
    Artery,
    Vein,
    Heart,
    Nerve,
    Brain,
    Airway,
    Muscle,
    Organ,
    Skin
};

/// What maps name on a part: a hole, a notch, a bump. It is told with the figures that shape the part, so
/// that it moves with them.
struct Landmark {
    std::string_view region; // as `content/data/BodyRegions.xml` calls it
    vec3 from, to;           // the ends of the line along which it lies
    float reach;             // how far the surface around that belongs to it
    vec3 facing{0};          // where that looks to; 0 for all around
};

struct Part {
    Mesh mesh;
    Tissue tissue = Tissue::Bone;
    std::string id; // of its row in `content/body/items.tsv`
    /// Of each point, where the part isn't of one colour: red, green, blue, and how much of it shows, 0 to 1.
    std::vector<vec4> paint{};
    /// Of each point of a muscle, where it lies across the fibres, in centimetres from its edge where it is
    /// widest. Without these, fibres run along the muscle.
    std::vector<float> fibres{};
    std::vector<Landmark> landmarks{};
};

/// "01720190" from "0172" and 190.
std::string PartId(std::string_view group, int number);

/// In the body's space: the feet stand at height 0, the middle of the head lies at `HeadAt`.
using Parts = std::vector<Part>;

constexpr vec3 HeadAt(0, 164.7f, 2.6f);

void Append(Parts& parts, Parts more);
/// Makes one part of both, which are painted alike: all over or not at all.
void Append(Part& part, const Part& more);

void Append(std::vector<Landmark>& landmarks, const std::vector<Landmark>& more);

/// With its landmarks.
Part Transformed(Part part, const mat4& matrix);

/// On a part in the body's middle, those of its left half are on the right as well.
std::vector<Landmark> OnBothSides(const std::vector<Landmark>& left);

/// One that runs along a curve, from one of its points to another.
std::vector<Landmark> Along(const Curve& curve, std::size_t first, std::size_t last, std::string_view region,
                            float reach, vec3 facing = vec3(0));

/// Painted so, the surface isn't the part's end: it goes on into the one beside it, to where the normal
/// leads, and a cut shows no rim there. As `Content::GoesOn`.
constexpr vec4 GoesOn = vec4(244, 237, 226, 255) / 255.0f;

/// Gives each point its colour.
void Paint(Part& part, const std::function<vec4(vec3 p)>& colorAt);

/// Of a muscle's point, of which so much is tendon, from 0 to 1. What is painted at all shows tendons nowhere
/// else.
vec4 TendonColor(float share);

/// The left one and its mirror image, whose id tells the other side.
void AppendPair(Parts& parts, const Part& left);

} // namespace Drawing
