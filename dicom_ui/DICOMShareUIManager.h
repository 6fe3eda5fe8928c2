#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Handle.h"
#include "engine/ui/InputField.h"

/// Fills the window "Share": who has got a share code types it, and what it stands for is fetched, kept and
/// opened.
class DICOMShareUIManager : public Engine::Tracked, public Brantor::Manager {
private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void DownloadFromHash();

    Engine::Handle<Engine::InputField> _hash;
};
