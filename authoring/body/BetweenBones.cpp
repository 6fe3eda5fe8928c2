/*
 * Compares each part that is meant with all bones of the skeleton and keeps the two that touch
 * most of it. Contact is tested first, and only for bones that pass are the places on the part's
 * cover counted.
 */
#include "authoring/body/BetweenBones.h"

#include "authoring/body/Contacts.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Content {

std::vector<BetweenBones> FindBetweenBones(const std::function<bool(const SourceItem&)>& isMeant,
                                           const BodySource& source, const BodyShapes& shapes) {
    constexpr float Gap = 0.004f;
    Contacts contacts(source, shapes);
    std::vector<BetweenBones> found;
    for (const SourceItem& part : source.Items()) {
        if (!part.IsPart() || !isMeant(part))
            continue;
        std::vector<std::pair<std::ptrdiff_t, const SourceItem*>> bones; // by how much of it they touch
        for (const SourceItem& bone : source.Items()) {
            if (!bone.IsPart() || !bone.IsOfSkeleton() || !contacts.Touch(part, bone))
                continue;
            const Cover& there = contacts.CoverOf(bone);
            // Counts places of the part near the bone, not the reverse, so a large bone gains
            // nothing by its size.
            bones.emplace_back(
                std::ranges::count_if(contacts.CoverOf(part).Places(),
                                      [&](const Vector3& place) { return there.HasWithin(place, Gap); }),
                &bone);
        }
        // With counts of 40, 3 and 25 the bones with 40 and 25 are taken. Equal counts keep the
        // order of the source, so the result is the same each time.
        std::ranges::stable_sort(bones, std::greater(), &decltype(bones)::value_type::first);
        if (bones.size() > 1)
            found.push_back({&part, {bones[0].second, bones[1].second}});
    }
    return found;
}

} // namespace Content
