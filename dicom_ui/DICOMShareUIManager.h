#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/Handle.h"
#include "tools_ui/ShareToolPanel.h"

#include <string>

/// Fills the window "Share": who has got a share code types it, and what it stands for is fetched, kept and
/// opened.
class DICOMShareUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    /// Fetches what a share code stands for, lists it in the window for its type, and opens it.
    static void OpenShared(const std::string& hash, Engine::Action<> onOpened);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void DownloadFromHash(const std::string& hash);

    Engine::Handle<ShareToolPanel> _panel;
};
