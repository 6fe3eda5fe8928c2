#pragma once

#include "authoring/body/BodyContent.h"
#include "authoring/body/BodyShapes.h"
#include "authoring/body/BodyTexts.h"
#include "engine/Math.h"
#include "engine/Record.h"

namespace Content {

/// A part is cut into regions: each of its triangles belongs to the nearest one.
struct BodyRegion {
    std::string id;   // 9 characters; subparts get theirs from the part
    std::string name; // empty: it stays with the part
    std::string latin;
    /// Its middle, or the ends of the line along which it lies. In shares of the part's size: from the body's
    /// left to its right, from below to above, from the back to the front.
    Engine::Vector3 at{0.5f}, to{-1};
    RECORD(BodyRegion, id, name, latin, at, to)
};

struct DividedPart {
    std::string part; // its English name
    std::string kind; // "Landmarks" and the like; of subparts empty
    std::vector<BodyRegion> regions;
    RECORD(DividedPart, part, kind, regions)
};

/// `content/data/BodyRegions.xml`, which holds for every body that has parts of these names.
struct BodyRegionList {
    std::vector<DividedPart> subparts, maps;
    RECORD(BodyRegionList, subparts, maps)

    static Engine::Result<BodyRegionList> Read();
};

/// Cuts subparts out of parts that have none yet, and lists them.
void CutSubparts(const std::vector<DividedPart>& parts, BodySource& source, BodyShapes& shapes);

/// Models that show a part in coloured regions, and the list of them.
std::vector<BodyAsset> MakeFeatureMaps(const std::vector<DividedPart>& maps, const BodySource& source,
                                       const BodyShapes& shapes, std::vector<BodyText>& texts);

} // namespace Content
