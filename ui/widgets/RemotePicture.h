#pragma once

#include "engine/files/AssetLoad.h"
#include "engine/ui/Image.h"

#include <optional>
#include <string>

/// Brings a picture of the remote content into an image when its element is about to be scrolled into view,
/// and gives it back with the element.
class RemotePicture : public Engine::Component {
public:
    /// The image's object is switched on once the picture is there.
    void Show(Engine::Image& image, std::string address);

protected:
    void OnUpdate(float seconds) override;
    void OnDestroyed() override;

private:
    Engine::Handle<Engine::Image> _image;
    std::string _address;
    std::optional<Engine::AssetLoad> _load;
    int _waived = 0;      // files, before it was asked for
    bool _isLate = false; // it was one of them
};
