/*
 * Keeps at most one kind of reading matter open, and refills notes and photographs when the
 * selection changes. Switch is the way for a user's wish and tells the room of notes and
 * photographs, while Leave closes without telling. Both end in Set, which changes the state before
 * it raises OnSwitched.
 */
#include "interaction/parts/PartReading.h"

#include "anatomy/AnatomyModule.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"

#include <utility>
#include <vector>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

Routine PartReading::Begin() {
    FollowRoom();
    FollowSelection();
    // Both loads are handed over together, so neither has to wait for the other to finish.
    std::vector<Routine> loads;
    loads.push_back(clinical.LoadClinicalXml());
    loads.push_back(cadaverImages.Load());
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(loads));
}

void PartReading::FollowRoom() {
    FollowAction(*this, RoomActions::ClinicalList, [this](bool isOpen) { Switch(Kind::Clinical, isOpen); });
    FollowAction(*this, RoomActions::CadaverList, [this](bool isOpen) { Switch(Kind::Cadaver, isOpen); });
    clinical.FollowRoom();
    cadaverImages.FollowRoom();
}

void PartReading::FollowSelection() {
    SelectedItem& item = PartToolsManager::s_SelectionController()->item;
    item.OnGone.Add(*this, [this] { cadaverImages.Refresh({}); });
    item.OnShown.Add(*this, [this, &item] {
        clinical.Refresh(PartToolsManager::s_SelectionController()->_SelectedPartId());
        cadaverImages.Refresh(item.PathIds);
        // Asked only after Refresh, which settles it for the new selection.
        if (!cadaverImages.PathIdExists())
            Leave(Kind::Cadaver);
    });
    cadaverImages.OnShown.Add(*this, [this](const CadaverInfo* image) {
        if (!image) // the list goes with it
            Switch(Kind::Cadaver, false);
    });
    AnatomyModule::Instance()->OnModelReset.Add(*this, [this] {
        if (_open)
            Leave(*_open);
    });
}

void PartReading::Switch(Kind kind, bool isOpen) {
    // Already so. This also covers closing notes while photographs are open: they are not the open
    // kind, so nothing happens.
    if (isOpen == (_open == kind))
        return;
    // The inner call closes, so it goes no deeper, and the room hears of the closing before the
    // opening.
    if (isOpen && _open)
        Switch(*_open, false);
    Set(kind, isOpen);
    // A definition is opened for this user alone.
    if (kind == Kind::Clinical)
        ShareAction(RoomActions::ClinicalList, isOpen);
    else if (kind == Kind::Cadaver)
        ShareAction(RoomActions::CadaverList, isOpen);
}

void PartReading::Leave(Kind kind) {
    if (_open == kind)
        Set(kind, false);
}

void PartReading::Set(Kind kind, bool isOpen) {
    _open = isOpen ? std::optional(kind) : std::nullopt;
    OnSwitched(kind, isOpen);
}

} // namespace Brantor::Anatomy
