#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "core/scheduling/Manager.h"
#include "dicom_ui/FileItems.h"
#include "engine/drawing/Picture.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "ui/windows/PanelBase.h"

#include <array>
#include <string>
#include <vector>

/// Fills the windows "DICOM Scenes" and "DICOM Presets", which work alike: the present view is saved under a
/// name, and a click on what was saved brings it back.
class DICOMScenesUIListeners : public Engine::Tracked, public Brantor::Manager {
public:
    /// A file of someone else's, which has just come: lists it and opens it. False for what is neither a
    /// scene nor a preset.
    bool TakeShared(const AssetFile& file);

    /// A preset's picture: its colours as bands, the first at the bottom.
    static Engine::Picture ColorBands(const std::vector<Engine::Color>& colors);

private:
    using Existing = UserAssetsManager::Existing;
    struct Kind;
    static const Kind Kinds[2];
    struct Window {
        const Kind* kind = nullptr;
        Engine::Handle<FileItems> items;
        Engine::Handle<Engine::InputField> name;
    };

    Engine::Routine Begin() override;
    Engine::Routine End() override;

    /// Where the parts of a window have their places.
    struct Places {
        Engine::Handle<Engine::AnchoredRect> title, close, name;
        Engine::Handle<Engine::Button> save;
        Engine::Handle<FileItems> items;
    };
    Engine::Routine SetUp(std::size_t index, PanelBase& panel, Places places);

    void SaveClicked(const Window& window);
    void Save(const Window& window, const std::string& name, Existing existing);
    static void Open(const Window& window, const AssetFile& file, const char* description);

    std::array<Window, 2> _windows;
};
