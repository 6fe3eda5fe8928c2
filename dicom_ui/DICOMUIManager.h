#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/RoomLocks.h"
#include "ui/files/FileBrowser.h"
#include "ui/menu/FunctionMenu.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PanelBase.h"

#include <optional>
#include <string>
#include <vector>

class DICOMMainMenuPanel;

/// The interface of the DICOM module, on its canvas: the windows, their managers, and what the functions of
/// its menu do. Its end belongs before those of the module's other managers.
class DICOMUIManager : public Engine::Component, public Brantor::Manager, public Brantor::FunctionMenu {
public:
    using Panel = Engine::Handle<PanelBase>;
    RECORD(DICOMUIManager, _DICOMMainMenuPanel, _DICOMLibraryPanel, _DICOMColorizePanel, _DICOMShadersPanel,
           _DICOMSlicingPanel, _DICOMCutoffPanel, _DICOMScenesPanel, _DICOMPresetsPanel, _ViewportPanel,
           _NetworkPanel, _NetworkInfoPanel, _NetworkChatPanel, _ShareToolPanel, _FileBrowser,
           _BehindSettings, _NoVolume)

    /// That of the open module.
    static Engine::Handle<DICOMUIManager> instance();

    Engine::Handle<DICOMMainMenuPanel> _DICOMMainMenuPanel;
    // Those that the canvas doesn't have are null.
    Panel _DICOMLibraryPanel, _DICOMColorizePanel, _DICOMShadersPanel, _DICOMSlicingPanel, _DICOMCutoffPanel,
        _DICOMScenesPanel, _DICOMPresetsPanel, _ViewportPanel, _NetworkPanel, _NetworkInfoPanel,
        _NetworkChatPanel, _ShareToolPanel;
    Engine::Handle<FileBrowser> _FileBrowser;
    Panel _DICOMPaintPanel, _DICOMPinsPanel, _DICOMDistancePanel;     // on the user's hand
    std::vector<Engine::Handle<Engine::SceneObject>> _BehindSettings; // away while these are open
    Engine::Handle<Engine::SceneObject> _NoVolume;                    // leads to where one is opened

    /// One of the windows as what it is; null when the canvas doesn't have it.
    template <class T> Engine::Handle<T> Window(Panel DICOMUIManager::* window) const {
        return this->*window ? (this->*window)->Object().template Get<T>() : nullptr;
    }

    /// The places in a window's header.
    struct Header {
        Engine::Handle<Engine::AnchoredRect> title, close, reset; // without a place, there is no reset
    };
    /// Gives a window its title (a text's id) and buttons, and lets the user drag it. It closes with its
    /// function in the menu.
    void SetUpWindow(PanelBase& window, const std::string& function, const Header& header,
                     const std::string& title, Engine::Action<> onReset = {});
    /// One that stands in a window, in the user's language.
    static Engine::Label& CreateText(const Engine::Handle<Engine::AnchoredRect>& place,
                                     const std::string& textId);

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    struct Function;
    static const Function Functions[];

    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void SetupPanels();
    void SetupMainMenu();
    void AddFunctions();
    void FollowModule();
    void FollowLoader();
    /// Takes away what this user may not do there, and gives it back.
    void FollowRoom();
    void UpdateProgress(const std::string& description);
    void ShowMenu();
    void OpenSettings(bool areOpen);
    /// In a headset, unless another window has its place.
    void ShowMenuVR();

    int _modulesLoaded = 0;
    Engine::Handle<SlidingArrow> _mainBarToggle;
    std::optional<RoomLocks> _roomLocks;
    ModelLock _memberLock;
};
