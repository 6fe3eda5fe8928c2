#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// Where the arches of two neighbours touch, on the left.
struct FacetJoint {
    vec3 middle, facing; // the latter looks out of the lower vertebra
};

enum class SpineRegion { Neck, Chest, Loin };

/// A vertebra in its own space: its body's middle lies at 0, y runs up the spine and z to the front.
struct VertebraForm {
    SpineRegion region;
    float halfWidth, front, back, halfHeight; // of the body
    vec2 canal;                               // half its width and half its depth
    FacetJoint above, below;
    vec3 sideTip;          // of the transverse process
    float sideThickness;   // half of it, there
    vec2 spineTip;         // of the spinous process: up, to the front
    vec2 spineHalfHeights; // at its root and at its tip
    vec3 rib;              // the middle of the rib's head, in the chest
    bool isForked;         // its spinous process
    std::vector<vec2> spineOutline{};
    bool isBehindRib = false; // its transverse process, which has a facet for the rib

    float CanalMiddle() const { return -back - canal.y * 0.92f; }
    /// In the loin the canal narrows to the back, so many times.
    float CanalNarrowing(float forwards) const {
        return region == SpineRegion::Loin
                   ? 1 - 0.42f * glm::smoothstep(0.5f, -1.0f, (forwards - CanalMiddle()) / canal.y)
                   : 1;
    }
    float CanalBack() const { return CanalMiddle() - canal.y; }
};

/// Of the spinous process as seen from the left: to the front, up.
std::vector<vec2> OutlineOfSpine(const VertebraForm& form);

float BodyOfVertebra(vec3 p, const VertebraForm& form);
float Vertebra(vec3 p, const VertebraForm& form);

/// The two that carry the head: a ring without a body, and its pivot.
float Atlas(vec3 p, const VertebraForm& form);
float Axis(vec3 p, const VertebraForm& form);

/// Those of the left half.
std::vector<Landmark> LandmarksOfVertebra(const VertebraForm& form);
std::vector<Landmark> LandmarksOfAtlas();
std::vector<Landmark> LandmarksOfAxis();

} // namespace Drawing
