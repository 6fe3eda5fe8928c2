#include "anatomy/SystemState.h"

#include "anatomy/ListedIds.h"

namespace Brantor::Anatomy {

void SystemState::AddSubSystem(const std::string& id) {
    if (!IsListed(_SubSystemIds, id))
        _SubSystemIds.push_back(id);
}

void SystemState::RemovePart(const std::string& partId, const Engine::Action<>& onAllPartsRemoved) {
    RemoveFirst(_PartIds, partId);
    if (_PartIds.empty())
        onAllPartsRemoved();
}

void SystemState::RemoveSubSystem(const std::string& id) { RemoveFirst(_SubSystemIds, id); }

} // namespace Brantor::Anatomy
