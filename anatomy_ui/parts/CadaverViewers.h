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
    RECORD(CadaverViewers, _window)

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
    std::size_t FreePlace() const;

    Engine::Template _window;
    std::vector<Viewer> _viewers;
};
