#pragma once

#include "authoring/body/BodyContent.h"
#include "authoring/body/BodyShapes.h"
#include "authoring/body/BodyTexts.h"
#include "authoring/body/PartModel.h"
#include "engine/Math.h"
#include "engine/Record.h"

#include <string_view>

namespace Content {

class Contacts;

/// A place of a region. Further ones with the same id, or name where there is none, belong to it as well.
struct BodyRegion {
    std::string id;   // 8 characters, the same for both of a pair; subparts get theirs from the part
    std::string name; // empty: it stays with the part
    std::string latin;
    std::string surface; // or else a colour of its own
    /// Its middle, or the ends of the line along which it lies. In shares of the part's size: from the body's
    /// left to its right, from below to above, from the back to the front. Without any, the region has what
    /// the others leave.
    Engine::Vector3 at{-1}, to{-1};
    float reach = 0; // how far it goes beyond that before others do, as a share of the part's longest side
    Engine::Vector3 facing{0}; // where its surface looks to; 0 for all around
    std::string muscle;        // the part that is attached here, if it isn't called like the region
    std::string on; // of an attachment: the part's landmarks where it is, "Acromion, Spine of scapula"
    RECORD(BodyRegion, id, name, latin, surface, at, to, reach, facing, muscle, on)

    bool IsOn(std::string_view landmark) const;
};

/// A further part with the same regions, as the next vertebra. In their ids it has its own number.
struct AlikePart {
    std::string part, number; // "05": "N01L0401" becomes "N01L0501"
    RECORD(AlikePart, part, number)
};

constexpr std::string_view Attachments = "Muscle_Attachments"; // the kind of map that shows them

struct DividedPart {
    std::string part; // its English name; that of a right part serves the left one, too, as in a mirror
    std::string kind; // "Landmarks" and the like; of subparts empty
    std::vector<BodyRegion> regions;
    std::vector<AlikePart> alike;
    RECORD(DividedPart, part, kind, regions, alike)
};

/// `content/data/BodyRegions.xml`, which holds for every body that has parts of these names, but for what the
/// body itself tells (`Landmark`).
struct BodyRegionList {
    std::vector<DividedPart> subparts, maps;
    RECORD(BodyRegionList, subparts, maps)

    static Engine::Result<BodyRegionList> Read();
};

/// By its English name; null where the body has none.
const SourceItem* FindPart(const BodySource& source, const std::string& name);

/// Cuts subparts out of parts that have none yet, and lists them.
void CutSubparts(const std::vector<DividedPart>& parts, BodySource& source, BodyShapes& shapes);

/// Each of the maps once for all parts that have it, with those on the left.
std::vector<DividedPart> OfAllParts(const std::vector<DividedPart>& maps);

/// What the list of maps tells of a map's regions: the ids of those that have names, each landmark's with the
/// attachments on it, "N01L0102 N01L0103:N01A0101:N01A0102".
std::string RegionsOf(const DividedPart& map, const std::vector<DividedPart>& ofAllParts);

/// A part in coloured regions, whose meshes lie around `place`, where the part stands in the body. Its
/// landmarks lie where the body has them, and its muscles' marks where these touch it.
PartModel MakeFeatureMap(const DividedPart& map, const SourceItem& part, const Engine::Mesh& mesh,
                         const Engine::Vector3& place, Contacts& contacts);

/// Models that show a part in coloured regions, and the list of them. `whole` has the parts before subparts
/// were cut out of them. Refuses a landmark that no map names, or that lies beside its part.
Engine::Result<std::vector<BodyAsset>> MakeFeatureMaps(const std::vector<DividedPart>& maps,
                                                       const BodySource& source, const BodyShapes& whole,
                                                       const BodyShapes& shapes,
                                                       std::vector<BodyText>& texts);

} // namespace Content
