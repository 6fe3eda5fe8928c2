/*
 * While enabled, gives the volume's shader, late in each frame, the matrix from the volume's space
 * to the plane's, and takes the keyword back when disabled.
 */
#include "dicom/CrossSectionPlane.h"

#include "engine/SceneObject.h"

using namespace Engine;

void CrossSectionPlane::OnLateUpdate(float) {
    if (!targetObject)
        return;
    targetObject->SetKeyword("CUTOUT_PLANE", true);
    targetObject->SetProperty("_CrossSectionMatrix", glm::inverse(Transform().WorldMatrix()) *
                                                         targetObject->Transform().WorldMatrix());
}

void CrossSectionPlane::OnDisabled() {
    if (targetObject)
        targetObject->SetKeyword("CUTOUT_PLANE", false);
}
