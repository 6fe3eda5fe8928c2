#pragma once

#include "core/scheduling/Manager.h"
#include "dicom/DICOMInformation.h"
#include "engine/Component.h"
#include "engine/Template.h"
#include "modules/UserControls.h"

#include <memory>

namespace Brantor {

/// The root of the DICOM module: starts everything that belongs to it in order, and stops everything again.
class DICOMModuleManager : public Engine::Component, public Manager {
public:
    RECORD(DICOMModuleManager, _MainDICOMModule, _UIModuleDesktop, _UIModulePhone, _UIModuleVR, _HandToolsVR)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Routine StartControls();
    void PlaceRoot();
    void TellSubject(const DICOMInformationRef& view);

    Engine::Template _MainDICOMModule, _UIModuleDesktop, _UIModulePhone, _UIModuleVR, _HandToolsVR;
    UserControls _controls;
    std::weak_ptr<const VolumeDataset> _shown;
};

} // namespace Brantor
