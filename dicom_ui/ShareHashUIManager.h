#pragma once

#include "core/scheduling/Manager.h"
#include "dicom_ui/SharePanel.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"

#include <string>

/// Fills a `SharePanel` on canvases that have one.
class ShareHashUIManager : public Engine::Tracked, public Brantor::Manager {
public:
    /// To be set before the start, with the toggle that shows it.
    Engine::Handle<SharePanel> _sharePanel;
    Engine::Handle<Engine::Toggle> _sharePanelToggleToClose;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void SetupUI();
    void Download();

    std::string _hashToDownload;
    Engine::Handle<Engine::InputField> _UniqueHashInput;
    Engine::Handle<Engine::Button> _downloadButton;
};
