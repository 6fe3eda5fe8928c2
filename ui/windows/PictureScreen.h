#pragma once

#include "engine/AnchoredRect.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/PanelBase.h"
#include "ui/windows/UIInfoBase.h"

#include <string>
#include <vector>

/// Shows one picture over the whole screen, with its title and a button to leave.
class PictureScreen : public PanelBase {
public:
    /// Makes title and button. The element factory comes before.
    void Fill(Engine::Action<> exit);
    void Show(const Engine::SpriteRef& picture, const std::string& title);

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

protected:
    struct Parts {
        Engine::Handle<Engine::Image> background, picture;
        Engine::Handle<Engine::AnchoredRect> title, exit;
    };
    virtual Parts Own() const = 0;

private:
    Engine::Handle<Engine::Label> _title;
    std::vector<Engine::Handle<UIInfoBase>> _ColoredElements;
};
