#pragma once

#include "core/util/SpeechPlayer.h"
#include "engine/ui/Label.h"
#include "ui/windows/MenuButtonInfo.h"

#include <string>

class PartToolsPanel;

namespace Brantor::Anatomy {

/// The top of the part window: what is selected, in both of the user's languages, and a button that reads it.
class PartNames {
public:
    void Create(const ::PartToolsPanel& panel);
    void Destroy();

    void ShowPart(const std::string& id);
    void ShowCount(std::size_t selectedParts);
    /// Of a subpart and of several parts nothing is read.
    void ShowVoice(bool isShown);
    void ShowSecondary(bool isShown);

private:
    void CreateNames(const ::PartToolsPanel& panel);
    void CreateVoiceButton(const ::PartToolsPanel& panel);
    void ReadName();

    Engine::Handle<Engine::Label> _primaryName, _secondaryName;
    Engine::Handle<MenuButtonInfo> _voice; // web builds have none
    Engine::Handle<SpeechPlayer> _TTSSpeaker;
};

} // namespace Brantor::Anatomy
