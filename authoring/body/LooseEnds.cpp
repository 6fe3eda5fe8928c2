/*
 * Looks for anatomy that doesn't join up and tells of it in sentences. Muscles are tested against
 * the bones whose maps show their attachments, first by distance and then by how far they end from
 * their marks. Vessels are followed from the heart, or also the liver, through all that touch;
 * what is left over is reported in groups. One Contacts serves all searches, so a surface is
 * sampled once.
 */
#include "authoring/body/LooseEnds.h"

#include "authoring/body/AttachedMuscles.h"
#include "authoring/body/Contacts.h"
#include "authoring/body/MuscleMarks.h"
#include "authoring/body/Sides.h"
#include "authoring/body/Surfaces.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string_view>

using namespace Engine;

namespace Content {

namespace {

constexpr float InTheAir = 0.002f; // metres that one sees between a tendon's end and its bone

/// A muscle reaches a bone itself, or by a tendon that is a part of its own. Whoever takes away the layers
/// above the muscle still sees that tendon.
bool Reaches(const SourceItem& muscle, const SourceItem& bone, float gap, Contacts& contacts) {
    // The gap counts at the bone alone; between muscle and tendon, Contacts::Attached holds.
    return contacts.Touch(muscle, bone, gap) ||
           std::ranges::any_of(contacts.TendonsOf(muscle), [&](const SourceItem* tendon) {
               return tendon->layer <= muscle.layer && contacts.Touch(*tendon, bone, gap);
           });
}

/// A ligament leads on to the bone, as over the tips of the spine's processes.
bool ReachesByLigament(const SourceItem& muscle, const SourceItem& bone, Contacts& contacts) {
    return std::ranges::any_of(contacts.Items(), [&](const SourceItem& ligament) {
        // Both contacts are tested with the narrow gap, but they may lie at different places of
        // the ligament.
        return ligament.IsPart() && ligament.id.starts_with("02") &&
               contacts.Touch(muscle, ligament, InTheAir) && contacts.Touch(ligament, bone, InTheAir);
    });
}

void FindLooseMuscles(const std::vector<DividedPart>& maps, const BodyShapes& shapes, Contacts& contacts,
                      std::vector<std::string>& found) {
    const BodySource& source = contacts.Source();
    for (const DividedPart& map : OfAllParts(maps)) {
        const SourceItem* const bone = FindPart(source, map.part);
        if (map.kind != Attachments || !bone)
            continue;
        std::set<std::string> seen;
        for (const BodyRegion& attachment : map.regions) {
            // Names are compared up to " (", so "A (origin)" and "A (insertion)" count as one, and
            // the muscle is reported once.
            if (attachment.name.empty() ||
                !seen.insert(attachment.name.substr(0, attachment.name.find(" ("))).second)
                continue; // origin and insertion on one bone
            const std::vector<const SourceItem*> muscles = MusclesOf(attachment, source);
            // Each side is tested by itself, so a right muscle that reaches doesn't hide a left
            // one that doesn't. Of several muscles behind one attachment, it is enough that one
            // reaches.
            for (const char side : {RightSide, LeftSide, Midline}) {
                const auto isHere = [&](const SourceItem* muscle) {
                    return muscle->id[SidePlace] == side && AreOnOneSide(*muscle, *bone);
                };
                const auto first = std::ranges::find_if(muscles, isHere);
                if (first == muscles.end())
                    continue;
                const auto reaches = [&](float gap) {
                    return std::ranges::any_of(muscles, [&](const SourceItem* muscle) {
                        return isHere(muscle) && Reaches(*muscle, *bone, gap, contacts);
                    });
                };
                // Three cases: up to 2 mm is fine, more than 5 mm doesn't reach, and between them
                // a ligament may bridge the gap. At 3 mm without one, the muscle ends in the air.
                if (reaches(InTheAir))
                    continue; // as nearly all do
                if (!reaches(Contacts::Attached))
                    found.push_back("\"" + (*first)->name + "\" doesn't reach \"" + bone->name + "\"");
                else if (!ReachesByLigament(**first, *bone, contacts))
                    found.push_back("\"" + (*first)->name + "\" ends in the air before \"" + bone->name +
                                    "\"");
            }
        }
        const Mesh& mesh = *shapes.at(bone->id);
        // A copy of its own: GoToMuscles may change it, and what counts here is the list of missed
        // marks. A distance of 0.0123 is told as 12 mm.
        Division division = Divide(map.regions, mesh.Extent());
        for (const MissedMark& missed : GoToMuscles(division, *bone, mesh, contacts))
            found.push_back("\"" + missed.muscle->name + "\" ends " +
                            std::to_string(std::lround(missed.beside * 1000)) + " mm beside its mark on \"" +
                            bone->name + "\"");
    }
}

/// What hangs together with the first ones, which are taken out of the others.
std::vector<const SourceItem*> Network(std::vector<const SourceItem*> network,
                                       std::vector<const SourceItem*>& others, Contacts& contacts) {
    const std::size_t goals = network.size();
    // A breadth-first search in which the list is its own queue. It grows within the loop, so it
    // is read by index; `last` refers to the item and not to the list, and outlives the insertion.
    for (std::size_t i = 0; i < network.size(); ++i) {
        const SourceItem& last = *network[i];
        const auto leadsOn = [&](const SourceItem* vessel) {
            // A man's and a woman's vessel don't join, while one of "Both" joins either.
            const bool isOther = vessel->sex != last.sex && vessel->sex != "Both" && last.sex != "Both";
            return !isOther &&
                   (vessel->id.substr(0, 2) == last.id.substr(0, 2) ? contacts.TouchAtEnd(*vessel, last)
                                                                    : contacts.Touch(*vessel, last));
        };
        const auto next =
            std::ranges::stable_partition(others, [&](const SourceItem* vessel) { return !leadsOn(vessel); });
        network.insert(network.end(), next.begin(), next.end());
        // Taken out at once, so that no vessel is found twice and the search ends.
        others.erase(next.begin(), next.end());
    }
    // The result is what was found, without what it started from.
    network.erase(network.begin(), network.begin() + std::ptrdiff_t(goals));
    return network;
}

/// `goals` are surfaces of what they lead to.
void FindLooseVessels(std::string_view system, const std::set<std::string>& goals, const BodySource& source,
                      Contacts& contacts, std::vector<std::string>& found) {
    std::vector<const SourceItem*> ends, loose;
    for (const SourceItem& item : source.Items()) {
        // Vessels of the system itself don't count as goals, whatever their surface.
        if (item.IsPart() && item.id.starts_with(system))
            loose.push_back(&item);
        else if (item.IsPart() && goals.contains(SurfaceOf(item)))
            ends.push_back(&item);
    }
    // Without a goal, every vessel would be reported as loose.
    if (ends.empty())
        return;
    // The result isn't needed: the call takes all that lead to a goal out of `loose`.
    Network(ends, loose, contacts);
    while (!loose.empty()) { // where a trunk has parted, all behind it have
        const SourceItem& first = *loose.front();
        // Out before the search, or it would find itself. If two others hang together with it, the
        // sentence says "and 2 beside it don't".
        loose.erase(loose.begin());
        const std::size_t others = Network({&first}, loose, contacts).size();
        found.push_back("\"" + first.name + "\"" +
                        (others == 0 ? " doesn't" : " and " + std::to_string(others) + " beside it don't") +
                        " lead to the heart");
    }
}

} // namespace

std::vector<std::string> FindLooseEnds(const std::vector<DividedPart>& maps, const BodySource& source,
                                       const BodyShapes& shapes) {
    Contacts contacts(source, shapes);
    std::vector<std::string> found;
    FindLooseMuscles(maps, shapes, contacts, found);
    FindLooseVessels("04", {"heart"}, source, contacts, found);          // arteries
    FindLooseVessels("05", {"heart", "liver"}, source, contacts, found); // veins
    return found;
}

} // namespace Content
