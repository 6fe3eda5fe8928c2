#pragma once

#include "anatomy_ui/views/MicroscopicPanel.h"
#include "core/scheduling/Manager.h"
#include "ui/windows/ItemButtonInfo.h"

#include <map>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Fills the window of the microscopic models, from which the user chooses one.
class MicroscopicUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<MicroscopicUIManager> Instance();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateHeaderVR();
    void CreateButtons();
    void CreateButton(const std::string& id);
    void MarkShown();
    void MicroButtonListener(const std::string& id);

    std::map<std::string, std::string> _microThumbnailsRemoteContent; // addresses by model
    std::map<std::string, Engine::Handle<ItemButtonInfo>> _buttons;   // by model
    Engine::Handle<MicroscopicPanel> _microscopicPanel;
};

} // namespace Brantor::Anatomy
