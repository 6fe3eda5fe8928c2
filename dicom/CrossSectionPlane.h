#pragma once

#include "dicom/VolumeRenderedObject.h"

/// Cuts away what lies above it in the volume, on the side of its own y axis.
class CrossSectionPlane : public Engine::Component {
public:
    RECORD(CrossSectionPlane)

    Engine::Handle<VolumeRenderedObject> targetObject;

protected:
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override;
};
