#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Template.h"

namespace Brantor {

/// The root of the DICOM module: starts everything that belongs to it in order, and stops everything again.
class DICOMModuleManager : public Engine::Component, public Manager {
public:
    RECORD(DICOMModuleManager, _MainDICOMModule, _UIModuleDesktop, _UIModulePhone, _UIModuleVR)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// The pointer turns the volume here; the windows that follow parts of the body rest.
    Engine::Routine StartPlayerController();
    Engine::Routine StopPlayerController();
    Engine::Routine StartVolumeControl();
    Engine::Routine StopVolumeControl();
    void PlaceRoot();

    Engine::Template _MainDICOMModule, _UIModuleDesktop, _UIModulePhone, _UIModuleVR;
};

} // namespace Brantor
