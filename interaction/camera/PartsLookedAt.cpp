#include "interaction/camera/PartsLookedAt.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// By its place in the body, as its systems may stand apart.
bool IsWithin(const ShownThing& thing, const PartInfo& part, float times = 1) {
    const Vector3 middle =
        AnatomyModule::_ModelOffset + part._LocalPosition +
        AnatomyDataManager::Instance()->_subSystemInfos.Find(part._SubSystemId)->_LocalPosition;
    return glm::all(glm::lessThan(glm::abs(middle - thing.middle), times * thing.halfSize));
}

} // namespace

bool AreWithin(const ShownThing& thing, const LookOrder::Ids& partIds) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const auto within = std::ranges::count_if(partIds, [&](const std::string& id) {
        const PartInfo* part = data->_partInfos.Find(id);
        return part && IsWithin(thing, *part);
    });
    return 2 * std::size_t(within) >= partIds.size();
}

bool AreAllBeside(const ShownThing& thing, const LookOrder::Ids& partIds) {
    constexpr float Beside = 2; // as far as it reaches itself
    return std::ranges::all_of(partIds, [&](const std::string& id) {
        const PartInfo* part = AnatomyDataManager::Instance()->_partInfos.Find(id);
        return !part || IsWithin(thing, *part, Beside);
    });
}

LookOrder OrderOf(const LookedAt& lookedAt) {
    if (!lookedAt.looks.empty())
        return LookOrder(lookedAt.looks);
    std::vector<Look> looks;
    if (lookedAt.shown)
        looks.push_back({lookedAt.shown, {}});
    if (lookedAt.focused) {
        Look& look = looks.emplace_back(lookedAt.focused);
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_partInfos) {
            if (IsWithin(*look.thing, part))
                look.parts.push_back(id);
        }
    }
    return LookOrder(std::move(looks));
}

bool IsThere(const std::string& id) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const PartInfo* part = data->_partInfos.Find(id);
    return part && (data->IsShown(id) || data->IsShown(part->_OppositeGenderId));
}

bool IsSystemShown(const std::string& id) {
    return AnatomyDataManager::Instance()->GetPartState(id)->GetSubSystemObject()->IsActive();
}

LookOrder::Ids SeenParts() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    LookOrder::Ids seen = data->ShownParts();
    std::erase_if(seen, [&](const std::string& id) {
        return data->GetPartState(id)->_PartStateData()->_IsHidden || !IsSystemShown(id);
    });
    return seen;
}

} // namespace Brantor::Anatomy
