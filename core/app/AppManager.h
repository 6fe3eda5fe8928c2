#pragma once

#include "core/app/AppModule.h"
#include "core/app/Platform.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class LoginReferencies;
struct UIInitializationSettings;

/// The component set of one platform variant.
struct AppProductComponents {
    Engine::Template _ControllerTemplate;
    Engine::Template _LoadingUIManagerTemplate;
    Engine::Template _OverlayUtilitiesCanvasTemplate;
    Engine::Template _LoginManagerTemplate;
    Engine::Template _TTSTemplate;
    std::string _UIData; // the document with this variant's interface data
    RECORD(AppProductComponents, _ControllerTemplate, _LoadingUIManagerTemplate,
           _OverlayUtilitiesCanvasTemplate, _LoginManagerTemplate, _TTSTemplate, _UIData)
};

/// By `AppModule`.
struct AppModuleTemplates {
    std::vector<Engine::Template> _AppModules;
    RECORD(AppModuleTemplates, _AppModules)
};

namespace Brantor {

class LoginManager;

namespace Scheduling::Coroutines {
class IFeature;
}
namespace Utilities::Web {
struct DynamicSetting;
class ServiceAddresses;
} // namespace Utilities::Web

/// What the program was started with.
struct AppOptions {
    ProductType product = ProductType::windows;
    std::string service; // an address, "none", or empty for the local one
    std::string trial;   // makes the local service misbehave
    std::string body;    // a folder with another body to show
};

/// Starts the application, switches its modules, and is what everybody asks for the platform, the current
/// module and the user's folder. One for the whole run.
class AppManager : public Engine::Component {
public:
    RECORD(AppManager)

    static Engine::Handle<AppManager> Instance();
    /// The first picture comes before anything slow begins.
    static AppManager& Create(Engine::Scene& scene, const AppOptions& options);

    AppModule _AppModule = AppModule::Login;
    AppProductComponents _CurrentProductComponents;
    Engine::Handle<Engine::SceneObject> _PlayerController;
    std::shared_ptr<const UIInitializationSettings> _UIData;
    std::string _UserPath; // empty until the first sign-in
    bool Internet = false;
    bool _bundlesNeedUpdate = false;
    Engine::Event<AppModule> OnModuleChanged;
    Engine::Handle<LoginManager> _LoginManager;
    Engine::Handle<LoginReferencies> _LoginReferencies;

    /// Which kind of device this is.
    const Platform& Device() const { return *_platform; }
    ProductType _ProductType() const { return _platform->product; }
    bool _IsVR() const { return _platform->_IsVR(); }
    bool _IsDesktop() const { return _platform->_IsDesktop(); }
    bool _IsWebGL() const { return _platform->_IsWebGL(); }
    bool _IsWeb() const { return _platform->_IsWeb(); }
    bool _IsMobile() const { return _platform->_IsMobile(); }
    bool _IsTablet() const { return _platform->_IsTablet(); }
    bool _IsPhone() const { return _platform->_IsPhone(); }
    bool _IsVRStandAlone() const { return _platform->_IsVRStandAlone(); }
    bool _IsVRPCPowered() const { return _platform->_IsVRPCPowered(); }
    bool _IsPcBased() const { return _platform->_IsPcBased(); }
    bool _IsStandAloneBased() const { return _platform->_IsStandAloneBased(); }
    bool BundlesCanUpdate() const { return Internet && _bundlesNeedUpdate; }

    void InitializeUserPath(const std::string& username);
    /// Parks an object out of sight.
    void DiscardObject(Engine::SceneObject& object);
    void CreateBinForDiscardedObjects();
    void ClearDiscardedObjects();
    /// Puts the loading screen behind everything, or back in front.
    void SwapCanvasPriority(bool setBehind);

    // The switches between modules, to be enlisted on the global queue.
    Engine::Routine InstantiateLoginModule();
    Engine::Routine InstantiateLobbyModule();
    Engine::Routine InstatiateAnatomyModule();
    Engine::Routine InstatiateDICOMModule();
    Engine::Routine InstantiateUSModule();
    Engine::Routine InstantiateQuizModule();
    /// True for the first who wants to leave the present module; all others must let it be.
    bool BeginLeaving();
    /// Back to the lobby. Ignored unless that module is the current one and nobody has asked before.
    void Close(AppModule module);
    void CloseAnatomy() { Close(AppModule::Anatomy); }
    void CloseDICOM() { Close(AppModule::Dicom); }
    void CloseUltrasound() { Close(AppModule::Ultrasound); }
    void CloseQuiz() { Close(AppModule::Quiz); }
    void LogoutFromModule();

    static AppModule FileTypeToAppModule(const std::string& fileType);
    static bool CheckIfFileTypeIsValid(const std::string& fileType, const Engine::Action<>& OnSuccess,
                                       const Engine::Action<const std::string&>& NotSupported);

    void CheckForInternetAndUpdates(const std::vector<Utilities::Web::DynamicSetting>& settings);
    void CheckIfBundlesNeedUpdate(const std::string& value);
    /// The announced content has come and is sound.
    void EndContentUpdate();
    void PostAnalytics();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void ChooseProductComponents();
    void EnlistStartUp();
    void ShowLoadingScreen();
    Engine::Routine InstantiateDialogueUIManager();
    Engine::Routine FinishInitialization();
    Engine::Routine ShowBodyProgress();
    Engine::SceneObject& EnterModule(AppModule module);
    Engine::Transform* PlayerCamera() const;
    Engine::Routine EnterAnatomy();
    Engine::Routine PrepareModules();
    /// The first picture with meshes comes sooner then.
    Engine::Routine WarmUpDrawing();
    Engine::Routine RequestSettings();
    Engine::Routine RequestLinks();

    AppOptions _options;
    Engine::Handle<Platform> _platform;
    Engine::Handle<Utilities::Web::ServiceAddresses> _services;
    std::vector<Engine::Template> _AppModules;
    Engine::Handle<Engine::Transform> _bin;
    Engine::Handle<Engine::SceneObject> _module; // the current module's object
    bool _isLeaving = false;                     // its end has been enlisted
};

} // namespace Brantor
