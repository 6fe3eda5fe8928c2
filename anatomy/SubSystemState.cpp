#include "anatomy/SubSystemState.h"

#include "anatomy/ListedIds.h"

namespace Brantor::Anatomy {

void SubSystemState::RemovePart(const std::string& partId, const Engine::Action<>& onAllPartsRemoved) {
    RemoveFirst(_PartIds, partId);
    if (_PartIds.empty())
        onAllPartsRemoved();
}

void SubSystemState::SetSubSystemActive(bool state) {
    if (_Object)
        _Object->SetActive(state);
}

} // namespace Brantor::Anatomy
