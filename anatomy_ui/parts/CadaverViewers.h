#pragma once

#include "anatomy_ui/parts/CadaverFullScreenPanel.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "engine/files/AssetLoad.h"
#include "interaction/parts/CadaverImages.h"

#include <optional>
#include <vector>

/// Photographs of parts around a user with a headset, each in a window of its own.
class CadaverViewers : public Engine::Component {
public:
    RECORD(CadaverViewers, _window, _pages)

    void FollowPhotographs();

protected:
    void OnDestroyed() override { CloseAll(); }

private:
    struct Viewer {
        Engine::Handle<CadaverFullScreenPanel> window;
        std::size_t place;
        std::optional<Engine::AssetLoad> picture; // to be released
    };

    void Open(const Brantor::Anatomy::CadaverInfo& image);
    void TakePicture(const Engine::Handle<CadaverFullScreenPanel>& window, const std::string& title,
                     const Engine::AssetLoad& picture);
    /// By its place in the order in which they were opened.
    void Close(std::size_t index);
    void CloseAll();
    static void Stand(Engine::Transform& window, std::size_t place);
    /// Where it's seen beside the pages of the web, if there is one.
    std::size_t FindPlace(Engine::AnchoredRect& window) const;

    Engine::Template _window;
    Engine::Handle<Engine::SceneObject> _pages; // of the web stand there
    std::vector<Viewer> _viewers;
};
