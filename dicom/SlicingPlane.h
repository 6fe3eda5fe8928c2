#pragma once

#include "dicom/VolumeRenderedObject.h"

/// A panel that shows the slice of the volume in which it stands, flat in its own x and z, with a frame as
/// large as the volume around it.
class SlicingPlane : public Engine::Component {
public:
    RECORD(SlicingPlane, _Frame)

    /// From now on.
    void Follow(VolumeRenderedObject& volume);

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Handle<Engine::Transform> _Frame;
    Engine::Handle<Engine::Transform> VolumeTranform;
};
