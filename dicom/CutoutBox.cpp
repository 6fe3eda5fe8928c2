/*
 * While enabled, gives the volume's shader, late in each frame, the box's matrix and mode.
 */
#include "dicom/CutoutBox.h"

#include "engine/SceneObject.h"

using namespace Engine;

void CutoutBox::OnLateUpdate(float) {
    if (!targetObject)
        return;
    // Both keywords are set each time, so that a change of cutoutType also clears the one used
    // before.
    targetObject->SetKeyword("CUTOUT_BOX_INCL", cutoutType == CutoutType::Inclusive);
    targetObject->SetKeyword("CUTOUT_BOX_EXCL", cutoutType == CutoutType::Exclusive);
    targetObject->SetProperty("_CrossSectionMatrix", glm::inverse(Transform().WorldMatrix()) *
                                                         targetObject->Transform().WorldMatrix());
}

void CutoutBox::OnDisabled() {
    if (!targetObject)
        return;
    targetObject->SetKeyword("CUTOUT_BOX_INCL", false);
    targetObject->SetKeyword("CUTOUT_BOX_EXCL", false);
}
