/*
 * Remembers the one volume that was shared or fetched last, and tells whether it is still what is
 * shown in the present room.
 */
#include "dicom/room/RoomScan.h"

#include "dicom/DICOMInfoHolder.h"
#include "engine/Runtime.h"
#include "multiuser/bus/NetworkManager.h"

using namespace Engine;

namespace {

struct Known : Tracked {
    std::optional<RoomScan> scan;
};

} // namespace

std::optional<RoomScan>& RoomScan::Latest() { return Runtime::Current().Single<Known>()->scan; }

const RoomScan* RoomScan::Present() {
    const std::optional<RoomScan>& scan = Latest();
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    const bool isShown = scan && holder && holder->IsDICOM_Visible() &&
                         holder->_Volume->_GlobalDataset == scan->volume.lock() &&
                         NetworkManager::Instance()->Connection().Room().name == scan->room;
    // It points into Latest(), so it must not be used after that has been reset or assigned, nor
    // kept across a wait.
    return isShown ? &*scan : nullptr;
}
