#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Sprite.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/PanelBase.h"
#include "ui/windows/UIInfoBase.h"

#include <string>
#include <vector>

/// Shows one photograph over the whole screen, with its title and a button to leave.
class CadaverFullScreenPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, CadaverFullScreenPanel, _CadaverFullscreen, CadaverFullScreenImage,
              _CadaverFullScreenHeaderRect, _ExitCadaverButtonRect)

    Engine::Handle<Engine::Image> _CadaverFullscreen; // the background
    Engine::Handle<Engine::Image> CadaverFullScreenImage;
    Engine::Handle<Engine::AnchoredRect> _CadaverFullScreenHeaderRect, _ExitCadaverButtonRect;

    /// Makes title and button. The element factory comes before.
    void Fill(Engine::Action<> exit);
    /// The title is a text's id.
    void Show(const Engine::SpriteRef& picture, const std::string& title);

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

private:
    Engine::Handle<Engine::Label> _CadaverFullScreenHeader;
    std::vector<Engine::Handle<UIInfoBase>> _ColoredElements;
};
