/*
 * Clears a part's whole record, then takes id and home pose from its PartInfo, with scale 1 and at
 * home.
 */
#include "anatomy/PartStateData.h"

namespace Brantor::Anatomy {

void PartStateData::ResetPartStateData(const PartInfo& partInfo) {
    *this = PartStateData();
    _Id = partInfo._Id;
    _LocalPositon = partInfo._LocalPosition;
    _LocalRotation = partInfo._LocalRotation;
    _LocalScale = Engine::Vector3(1);
    _isAtStartingPosition = true;
}

} // namespace Brantor::Anatomy
