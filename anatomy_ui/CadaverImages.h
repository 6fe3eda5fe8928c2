#pragma once

#include "core/scheduling/Manager.h"
#include "engine/AssetLoad.h"
#include "engine/OrderedMap.h"
#include "engine/Sprite.h"
#include "ui/windows/ItemButtonInfo.h"

#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A photograph of parts of the body.
struct CadaverInfo {
    std::string address, CadaverImageId, ImageDescription;
    std::vector<std::string> ParentIds; // items that it shows
    std::string ImageTitle;             // a text's id
    Engine::SpriteRef cadaverImage;     // null until it has come
};

/// The photographs of the selected part and of all groups that it belongs to: thumbnails in the part's
/// window, and one over the whole screen.
class CadaverImages : public Engine::Tracked, public Manager {
public:
    /// Opens the view, or closes it.
    void CadaverToggle(bool value);
    /// Whether there are photographs for what is selected. Also remembers whether the view is open.
    bool PathIdExists();
    bool IsScollViewOpen = false;

    /// For what is selected, unless they are there.
    void LoadCadaverImages();
    void DeleteCadaverImages();
    /// From the room: one of those that are shown here too.
    void CadaverListener(const std::string& cadaverImageId);
    void DisplayCadaverFullScreen(const Engine::SpriteRef& picture, const std::string& title);

    const std::vector<Engine::Handle<ItemButtonInfo>>& _SpawnedCadaverImages() const {
        return _spawnedCadaverImages;
    }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void TakeAddresses(const std::string& text);
    void TakeImages(const std::string& text);
    void AddThumbnail(const CadaverInfo& image);
    void ShowPicture(const std::string& id, ItemButtonInfo& button, const Engine::AssetLoad& picture);

    Engine::OrderedMap<std::string, std::string> cadaverinit; // addresses
    std::vector<CadaverInfo> _cadaverListInfos;
    std::vector<std::string> parentIdsList; // of all photographs

    // For what is selected.
    std::vector<std::string> PathIds;
    Engine::OrderedMap<std::string, CadaverInfo> _cadaverImagesDict;
    std::vector<Engine::Handle<ItemButtonInfo>> _spawnedCadaverImages;
    std::vector<Engine::AssetLoad> _pictures; // to be released
    std::string _awaited;                     // to be seen on the whole screen as soon as it is loaded
};

} // namespace Brantor::Anatomy
