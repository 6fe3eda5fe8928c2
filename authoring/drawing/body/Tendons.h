#pragma once

#include "authoring/drawing/body/Flesh.h"

#include <optional>
#include <span>

namespace Drawing {

/// Ligaments and tendons that lie on bones are paler than these, so that one sees where they run.
constexpr vec4 FibreColor(0.89f, 0.88f, 0.85f, 0.8f);

/// A smooth cord with round ends.
Mesh Tendon(const std::vector<Section>& sections, int around = 10);

/// Bends a flat ring of points, of which the first lies at an edge, with the surface of the bone below. Its
/// edges sink in by `rounding`.
void LieOnBone(std::span<vec3> ring, float share, float rounding);

/// The same with an end as of `IntoBone`, which bends with the bone's surface over its whole width.
Mesh TendonOnBone(const std::vector<Section>& sections, int around = 10);

/// On its way through these, so much before the end, as a share of the last piece.
Section BeforeEnd(const std::vector<Section>& sections, float share);

/// Its end lies on the bone there, where it spreads, thins out and sinks in, as tendons do.
std::vector<Section> IntoBone(std::vector<Section> sections);

/// Its beginning lies on its bone and sinks in, so that it doesn't stand out there.
std::vector<Section> FromBone(std::vector<Section> belly);

/// Where the skin presses a cord into a bone, it lies on it.
std::vector<Section> OverBones(std::vector<Section> cord);

/// Its ends lie flat on their bones and taper into them, where they are near enough.
std::vector<Section> BetweenBones(std::vector<Section> belly);

/// In the hand's space, where the forearm's muscles lie around its middle line: from there to the body. Lies
/// on the bones and below the skin. What is flat faces away from `bed`, or from the forearm's middle.
std::vector<Section> OnForearm(const std::vector<InSpace>& places, std::optional<vec3> bed = {});

/// On its front (1) or back (-1), to the last bone.
std::vector<Section> AlongThumb(float side);

/// The sheet with which the palmaris longus spreads under the palm's skin, with a slip to each finger.
Mesh PalmarAponeurosis();

/// The cords in which the flexor digitorum superficialis goes on to the four fingers.
Mesh SuperficialFlexorTendons();

/// The other cords that reach the fingers, on both sides of each hand.
Parts MakeFingerTendons();

} // namespace Drawing
