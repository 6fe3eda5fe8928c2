#pragma once

#include "anatomy_ui/parts/CadaverFullScreenPanel.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/AssetLoad.h"
#include "interaction/parts/CadaverImages.h"
#include "ui/windows/ItemButtonInfo.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// In the window of the selected part, thumbnails of its photographs, and one of these over the whole screen.
class CadaverView : public Engine::Tracked {
public:
    void Create(::PartToolsPanel& panel);
    void Clear();

private:
    struct Thumbnail {
        CadaverInfo image;
        Engine::Handle<ItemButtonInfo> button;
        Engine::SpriteRef picture{}; // null until it has come
    };

    /// It is filled while it is seen.
    void Fill();
    /// Some of the pictures haven't come yet.
    bool IsAwaited() const;
    void AddThumbnail(const CadaverInfo& image);
    void TakePicture(const std::string& id, const Engine::AssetLoad& picture);
    void ShowOnScreen(const CadaverInfo* image);
    Thumbnail* Find(const std::string& id);

    Engine::Handle<::PartToolsPanel> _panel;
    Engine::Handle<CadaverFullScreenPanel> _screen;
    std::vector<Thumbnail> _thumbnails;
    std::vector<Engine::AssetLoad> _pictures; // to be released
    std::string _awaited;                     // to be seen on the whole screen as soon as it is loaded
};

} // namespace Brantor::Anatomy
