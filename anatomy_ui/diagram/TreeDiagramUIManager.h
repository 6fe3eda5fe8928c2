#pragma once

#include "core/scheduling/Manager.h"
#include "core/util/SpeechPlayer.h"
#include "engine/AnchoredRect.h"
#include "engine/ui/Label.h"
#include "ui/themes/UITheme.h"
#include "ui/windows/MenuButtonInfo.h"

#include <string>

class DiagramPanel;

namespace Brantor::Anatomy {

/// Tells about what is chosen in the diagram: its names in both of the user's languages, which can be heard,
/// and its definition.
class TreeDiagramUIManager : public Engine::Tracked, public Manager {
public:
    static Engine::Handle<TreeDiagramUIManager> Instance();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Text;
    static const Text Texts[];

    void CreateTexts();
    void CreateButtons();
    static Engine::Handle<MenuButtonInfo> CreateButton(const Engine::Handle<Engine::AnchoredRect>& place,
                                                       const std::string& icon, Engine::Action<> use);
    void CreateVrElements();
    void FollowDiagram();

    void ShowItem(const std::string& itemId);
    void SetPrimaryLanguage();
    void SetSecondaryLanguage();
    void ShowDefinition();
    void ReadTTS();
    /// On phones, where a part has the whole screen.
    void ShowPartAlone(bool isShown);

    Engine::Handle<DiagramPanel> _diagrampanel;
    Engine::Handle<Engine::Label> _PrimaryTitleText, _SecondaryTitleText, _DescriptionText;
    Engine::Handle<MenuButtonInfo> _voice; // web builds have none
    Engine::Handle<SpeechPlayer> _TTSSpeaker;
    float _largestDefinition = 0; // the height of its card
    std::string id;               // of the chosen item; empty before the first choice
};

} // namespace Brantor::Anatomy
