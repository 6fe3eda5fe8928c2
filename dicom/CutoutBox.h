#pragma once

#include "dicom/VolumeRenderedObject.h"

/// Cuts away what lies inside a box in the volume, or all else. Its sides are 1 in its own space.
class CutoutBox : public Engine::Component {
public:
    RECORD(CutoutBox)

    Engine::Handle<VolumeRenderedObject> targetObject;
    CutoutType cutoutType = CutoutType::Exclusive;

protected:
    void OnLateUpdate(float seconds) override;
    void OnDisabled() override;
};
