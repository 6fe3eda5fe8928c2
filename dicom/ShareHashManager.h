#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Handle.h"

class DICOMLibraryManager;
class DICOMScenesManager;

/// Who takes in what others have shared with the user by a hash, while the viewer is open.
class ShareHashManager : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<ShareHashManager> Instance();

    Engine::Handle<DICOMLibraryManager> _DICOMLibraryManager; // volumes
    Engine::Handle<DICOMScenesManager> _DICOMScenesManager;   // scenes and presets

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override { co_return; }
};
