#pragma once

#include "core/AppModule.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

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

class ModuleSwitch;
class Session;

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
    bool writesQuestions = false;
};

/// Starts the application and switches its modules. One for the whole run.
class AppManager : public Engine::Component {
public:
    RECORD(AppManager)

    static Engine::Handle<AppManager> Instance();
    /// The first picture comes before anything slow begins.
    static AppManager& Create(Engine::Scene& scene, const AppOptions& options);

    AppProductComponents _CurrentProductComponents;
    bool _bundlesNeedUpdate = false;
    bool BundlesCanUpdate() const;

    /// Puts the loading screen behind everything, or back in front.
    void SwapCanvasPriority(bool setBehind);

    // The switches between modules, to be enlisted on the global queue.
    Engine::Routine InstantiateLoginModule();
    Engine::Routine InstantiateLobbyModule();
    Engine::Routine InstatiateAnatomyModule();
    Engine::Routine InstatiateDICOMModule();
    Engine::Routine InstantiateUSModule();
    Engine::Routine InstantiateQuizModule();
    /// Back to the lobby. Ignored unless that module is the current one and nobody has asked before.
    void Close(AppModule module);
    void CloseAnatomy() { Close(AppModule::Anatomy); }
    void CloseDICOM() { Close(AppModule::Dicom); }
    void CloseUltrasound() { Close(AppModule::Ultrasound); }
    void CloseQuiz() { Close(AppModule::Quiz); }
    void LogoutFromModule();

    /// Which module opens a user's file; `Login` for none.
    static AppModule FileTypeToAppModule(std::string_view fileType);
    /// The screen stays on while the user only looks.
    static void InitializeMobileLogic();

    void CheckForInternetAndUpdates(const std::vector<Utilities::Web::DynamicSetting>& settings);
    void CheckIfBundlesNeedUpdate(const std::string& value);
    /// The announced content has come and is sound.
    void EndContentUpdate();
    void PostAnalytics();

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void OfferSwitches();
    Engine::Routine Enter(AppModule module);
    void ChooseProductComponents();
    void EnlistStartUp();
    void ShowLoadingScreen();
    Engine::Routine InstantiateDialogueUIManager();
    Engine::Routine FinishInitialization();
    Engine::Routine TellWhatIsntSaved();
    Engine::Routine TellWhatBrowserRefuses();
    Engine::Routine ShowBodyProgress();
    Engine::SceneObject& EnterModule(AppModule module);
    Engine::Transform* PlayerCamera() const;
    bool BeginLeaving();
    Engine::Routine EnterAnatomy();
    Engine::Routine PrepareModules();
    /// The first picture with meshes comes sooner then.
    Engine::Routine WarmUpDrawing();
    Engine::Routine RequestSettings();
    Engine::Routine RequestLinks();

    AppOptions _options;
    Engine::Handle<Session> _session;
    Engine::Handle<ModuleSwitch> _modules;
    Engine::Handle<Utilities::Web::ServiceAddresses> _services;
    std::optional<int> _announcedContent; // its number, when it differs from what is there
    std::vector<Engine::Template> _AppModules;
    Engine::Handle<Engine::SceneObject> _module; // the current module's object
};

} // namespace Brantor
