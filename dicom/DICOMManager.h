#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/DICOMInformation.h"
#include "dicom/VolumeRenderedObject.h"

/// Cares for one side of the view of a volume.
class DICOMManager : public Engine::Tracked, public Brantor::Manager {
public:
    /// Another volume is shown, or the same one in another way. Without information it is new, and its view
    /// is the usual one; the view as it is now stands in `DICOMInfoHolder::_GlobalInfo`.
    virtual Engine::Routine UpdateValues(Engine::Handle<VolumeRenderedObject> volume,
                                         DICOMInformationRef information) = 0;

protected:
    Engine::Routine Begin() override { co_return; }
    Engine::Routine End() override { co_return; }
};
