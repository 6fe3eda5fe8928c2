/*
 * Starts the program and leads it from one module to another. Nearly all of this is done by
 * routines enlisted on one global queue, so the order of the Enlist calls is the order of events.
 * OnCreated connects the shared session and module switch, OnStarted chooses what suits the
 * device, and EnlistStartUp queues the services, the first module and the end of the loading
 * screen. Later changes come in through ModuleSwitch: the present module is told to end, and the
 * next one is entered behind a loading screen. The switch's flag for leaving is set by
 * BeginLeaving and cleared by EnterModule, which lets only one such change run at a time.
 */
#include "core/app/AppManager.h"

#include "accounts/files/UserAssetsManager.h"
#include "accounts/login/LoginManager.h"
#include "accounts/login/LoginReferencies.h"
#include "accounts/login/LoginUIManager.h"
#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "accounts/web/WebUtilities.h"
#include "anatomy/AnatomyDataManager.h"
#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/app/RemoteContentManager.h"
#include "core/input/InputManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/settings/Cryptor.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/TesterLogger.h"
#include "engine/HostPage.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/Tasks.h"
#include "engine/Text.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Assets.h"
#include "engine/files/Files.h"
#include "engine/files/RemoteAssets.h"
#include "engine/files/Settings.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/Headset.h"
#include "multiuser/bus/NetworkManager.h"
#include "multiuser/rooms/ServiceRooms.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/NotSaved.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowManagers.h"

#include <filesystem>

namespace Brantor {

using namespace Engine;
using namespace Scheduling::Coroutines;
using Input::InputManager;
using Utilities::Web::DynamicLink;
using Utilities::Web::DynamicSetting;
using Utilities::Web::ServiceAddresses;
using Utilities::Web::WebUtilities;

namespace {

// Lets Instance find the manager through the runtime, without a global variable of its own.
struct CurrentApp : Tracked {
    Handle<AppManager> manager;
};

Handle<CurrentApp> Current() { return Runtime::Current().Single<CurrentApp>(); }

// Needs the CoroutineInvoker, which OnStarted creates before it enlists anything. The completion
// belongs to this routine alone, not to the whole queue.
void Enlist(Routine routine, Action<> onComplete = {}) {
    CoroutineInvoker::Instance()->EnlistSequenceFeature(Feature(std::move(routine), std::move(onComplete)));
}

/// An authored record; a broken one is logged, and the built-in values hold.
template <class T> T ReadAuthored(const std::string& document) {
    Result<T> read = Runtime::Current().Assets().Read<T>(document);
    if (read)
        return std::move(*read);
    Log::Error(read.Why());
    return T();
}

std::string ComponentsOf(Builds::Build build) {
    constexpr std::pair<unsigned, const char*> Variants[] = {{Builds::Desktop, "Desktop"},
                                                             {Builds::Tablet, "Tablet"},
                                                             {Builds::Phone, "Phone"},
                                                             {Builds::Web, "Web"},
                                                             {Builds::Vr | Builds::VrWeb, "VR"}};
    // A row fits if it shares a bit with the build, so both kinds of headset lead to VR.xml. Each
    // build must fit some row, as the result is used without a check.
    const auto* variant =
        std::ranges::find_if(Variants, [build](const auto& variant) { return variant.first & build; });
    return std::string("data/components/") + variant->second + ".xml";
}

} // namespace

// Null while there is no runtime, so it can also be asked before the start and after the end.
Handle<AppManager> AppManager::Instance() { return Runtime::Exists() ? Current()->manager : nullptr; }

AppManager& AppManager::Create(Engine::Scene& scene, const AppOptions& options) {
    Platform::Current().product = options.product;
    // Created asleep, because OnCreated already reads the options; they have to be in place before
    // the object wakes up.
    SceneObject& object = scene.CreateAsleep("AppManager", std::make_unique<Engine::Transform>(), nullptr);
    auto manager = std::make_unique<AppManager>();
    AppManager& created = *manager;
    created._options = options;
    object.Attach(std::move(manager));
    scene.WakeUp(object);
    return created;
}

void AppManager::OnCreated() {
    // The first manager keeps its place if another one is created.
    if (!Current()->manager)
        Current()->manager = *this;
    _session = Session::Current();
    _session->QuestionAuthoringEnabled = _options.writesQuestions;
    _modules = ModuleSwitch::Current();
    // Done at creation, so that the switch's functions are filled in before the start-up enlists
    // any module.
    OfferSwitches();

    const std::string line(72, '#');
    const int catalogues = PlayerRegistry::GetBundlesCount();
    TesterLogger::LogInfo(line);
    TesterLogger::LogInfo("App Version: " VITRANE_VERSION);
    TesterLogger::LogInfo("Data Version: " + std::to_string(PlayerRegistry::GetBundlesBuildNumber()));
    TesterLogger::LogInfo("Data Count: " + std::to_string(catalogues));
    // The catalogues' hashes are stored under their index written as text, from "0" upwards.
    for (int i = 0; i < catalogues; ++i)
        TesterLogger::LogInfo(PlayerRegistry::GetBundleHash(std::to_string(i)));
    TesterLogger::LogInfo(line);
}

// The order matters here. The templates are read and the product's components chosen before the
// start-up uses them, and the invoker has to exist before the first routine is enlisted.
void AppManager::OnStarted() {
    _services = Runtime::Current().Single<ServiceAddresses>();
    _services->Find(_options.service, _options.trial, _options.body);
    Runtime::Current().OnQuitting.Add(*this, [this] { PostAnalytics(); });
    // The folder is looked up here and captured by value, so the task doesn't have to ask the
    // runtime for it.
    Runtime::Current().Tasks().Run([data = Runtime::Current().DataFolder()] { RemoveUnfinishedFiles(data); });
    AnalyticsManager::SetProductType(std::string(NameOf(Platform::Current().product)));
    // Web builds, with or without a headset, begin in the lobby; all others begin with the
    // sign-in. EnlistStartUp reads this value again to choose the first module.
    _modules->_AppModule = Platform::Current()._IsWeb() ? AppModule::Lobby : AppModule::Login;
    if (_modules->_AppModule == AppModule::Lobby) { // nobody signs in
        // An empty name leads to the folder "User", so settings and files have a place without an
        // account.
        _session->InitializeUserPath("");
        UserAssetsManager::Instance()->Initialize({});
    }
    _AppModules = ReadAuthored<AppModuleTemplates>("data/AppModulesPrefabs.xml")._AppModules;
    Cryptor::SetIsVR(Platform::Current()._IsVR()); // before anything reads a protected setting
    ChooseProductComponents();
    Scene().Create("CoroutineInvoker").Add<CoroutineInvoker>();
    Log::SetEnabled(true);
    Log::SetFilter(Log::Level::Error);
    EnlistStartUp();
    // Started beside the queue rather than on it: RequestSettings holds the queue until the
    // services are ready, and the progress has to be shown during just that time.
    if (!_options.body.empty())
        Start(ShowBodyProgress());
}

bool AppManager::BundlesCanUpdate() const { return _session->Internet && _bundlesNeedUpdate; }

// Other code can change modules through the switch without knowing this class. The functions hold
// a plain pointer to this manager, so they may be called only while it lives.
void AppManager::OfferSwitches() {
    _modules->Enter = [this](AppModule module) { return Enter(module); };
    _modules->Close = [this](AppModule module) { Close(module); };
    _modules->LogoutFromModule = [this] { LogoutFromModule(); };
}

// Builds the routine but doesn't enlist it; that is left to the caller.
Routine AppManager::Enter(AppModule module) {
    switch (module) {
    case AppModule::Lobby:
        return InstantiateLobbyModule();
    case AppModule::Anatomy:
        return InstatiateAnatomyModule();
    case AppModule::Dicom:
        return InstatiateDICOMModule();
    case AppModule::Ultrasound:
        return InstantiateUSModule();
    case AppModule::Quiz:
        return InstantiateQuizModule();
    // The sign-in, and also any module without a case of its own.
    default:
        return InstantiateLoginModule();
    }
}

void AppManager::ChooseProductComponents() {
    const Builds::Build build = Builds::Present();
    // Only tablets and phones are kept awake and get a fixed orientation; other builds leave the
    // screen as it is.
    if (build == Builds::Tablet || build == Builds::Phone) {
        InitializeMobileLogic();
        Runtime::Current().Screen().FixOrientation(build == Builds::Tablet ? Orientation::Landscape
                                                                           : Orientation::Portrait);
    }
    _CurrentProductComponents = ReadAuthored<AppProductComponents>(ComponentsOf(build));
    _session->_TTSTemplate = _CurrentProductComponents._TTSTemplate;
    // The first document names the second, so the two can only be read in this order.
    SetUIData(ReadAuthored<UIInitializationSettings>(_CurrentProductComponents._UIData));
}

void AppManager::InitializeMobileLogic() { Runtime::Current().Screen().KeepAwake(true); }

// Each step may rely on those before it: the links are asked for only if the settings have shown
// that there is a connection, and the dialogue's canvas needs the eyes that ShowLoadingScreen
// creates.
void AppManager::EnlistStartUp() {
    const Handle<NetworkManager> network =
        Runtime::Current().Assets().Template("NetworkManager").Instantiate<NetworkManager>(Scene());
    if (!Platform::Current()._IsWeb()) // it has no rooms
        network->UseConnection(std::make_unique<ServiceRooms>());

    // The loading screen comes as soon as the settings are there, as the completion of the first
    // step, and so before anything that may take long.
    Enlist(Zelq::Settings::ZelqSettingsManager::s_Instance()->InitializeFeature(),
           [this] { ShowLoadingScreen(); });
    Enlist(RequestSettings());
    Enlist(RequestLinks());
    Enlist(ThemeManager::Instance()->InitializeFeature());
    Enlist(Languages::LanguagesController::Instance()->InitializeFeature());
    Enlist(InstantiateDialogueUIManager());
    Enlist(InputManager::s_Instance()->InitializeFeature());
    // Handed to the remote content's start as its continuation, so the interface and the first
    // module aren't enlisted until the content manager calls it.
    const auto start = [this, network] {
        Enlist(AppUIManager::Instance()->InitializeFeature());
        const bool hasSignIn = _modules->_AppModule == AppModule::Login;
        Enlist(hasSignIn ? InstantiateLoginModule() : InstantiateLobbyModule());
        Enlist(network->InitializeFeature());
        // The automatic sign-in waits for this last step, so that it begins when the loading
        // screen has been closed and the login module is complete.
        Enlist(FinishInitialization(), [hasSignIn] {
            if (hasSignIn)
                LoginManager::Instance()->StartAutoLogin();
        });
    };
    Enlist(RemoteContentManager::Instance()->InitializeFeature({}, start));
}

void AppManager::ShowLoadingScreen() {
    // The controller comes first, since the camera is looked for among its children.
    _session->_PlayerController = _CurrentProductComponents._ControllerTemplate.Instantiate(Scene());
    if (Platform::Current()._IsVR())
        Runtime::Current().Headset().Begin();
    // In a headset the loading screen hangs from the eyes and moves along with them; on other
    // devices it has no parent.
    Engine::Transform *const own = nullptr, *const eyes = PlayerCamera();
    _CurrentProductComponents._LoadingUIManagerTemplate.Instantiate(Scene(),
                                                                    Platform::Current().FormOf(own, eyes));
    LoadingUIManager::Instance()->OpenLoadingScreen(true, "", "");
}

// Null until there is a controller with an enabled camera. Callers then pass on null, which means
// no parent.
Transform* AppManager::PlayerCamera() const {
    const Handle<Camera> camera = _session->PlayerCamera();
    return camera ? &camera->Transform() : nullptr;
}

Routine AppManager::RequestSettings() {
    co_await NextFrame();        // the loading screen is seen first
    co_await _services->Ready(); // an early question would make the whole run count as offline
    // This request doubles as the test for a connection. An answer marks the session as online; a
    // failure is noted with the services, and the start goes on without it.
    co_await WebUtilities::MakeSimpleDataRequest<std::vector<DynamicSetting>>(
        _services->Account() + "/api/dynamic-settings/list",
        [this](const std::vector<DynamicSetting>& settings) { CheckForInternetAndUpdates(settings); },
        [this](const std::string& why) { _services->Miss(why); });
}

Routine AppManager::RequestLinks() {
    if (!_session->Internet) // the service would keep the user waiting once more
        co_return;
    co_await WebUtilities::MakeSimpleDataRequest<std::vector<DynamicLink>>(
        _services->Account() + "/api/dynamic-links/list",
        [](const std::vector<DynamicLink>& links) { RemoteContentManager::Instance()->SetLinks(links); });
}

void AppManager::CheckForInternetAndUpdates(const std::vector<DynamicSetting>& settings) {
    // Set before the settings are looked at, since even an empty list proves that the service has
    // answered.
    _session->Internet = true;
    for (const DynamicSetting& setting : settings) {
        if (setting.setting_name == "addressables_build_number")
            CheckIfBundlesNeedUpdate(setting.value);
    }
}

// Any difference counts, not just a higher number: with 12 stored, both 13 and 11 announce an
// update, while 12 or a text that is no number changes nothing.
void AppManager::CheckIfBundlesNeedUpdate(const std::string& value) {
    const std::optional<int> announced = ParseInt(value);
    const int stored = PlayerRegistry::GetBundlesBuildNumber();
    if (!announced || *announced == stored)
        return;
    // Only remembered here and stored by EndContentUpdate. If the program ends before that, the
    // next run still sees the old number and finds the update again.
    _announcedContent = announced;
    _bundlesNeedUpdate = true;
}

void AppManager::EndContentUpdate() {
    if (_announcedContent)
        PlayerRegistry::SetBundlesBuildNumber(*_announcedContent);
}

Routine AppManager::InstantiateDialogueUIManager() {
    // Unlike the loading screen, this canvas hangs from the eyes on phones as well as in headsets;
    // only other screens leave it without a parent.
    Engine::Transform *const own = nullptr, *const eyes = PlayerCamera();
    SceneObject& canvas = _CurrentProductComponents._OverlayUtilitiesCanvasTemplate.Instantiate(
        Scene(), Platform::Current().FormOf(own, eyes, eyes));
    // The manager is found by its position in the template, so the canvas must keep its children
    // in this order.
    constexpr std::size_t Dialogue = 1; // child 0 covers the screen
    const Handle<DialogueUIManager> dialogue =
        canvas.Transform().Children()[Dialogue]->Object().Get<DialogueUIManager>();
    co_await dialogue->InitializeFeature();
}

/// A body of one's own is made before anything else can begin, also before there are texts in any language
/// but English.
Routine AppManager::ShowBodyProgress() {
    const auto tell = [](float share, const std::string& total, const std::string& description) {
        // The progress starts before ShowLoadingScreen has run, so there may be no screen yet; the
        // text of such a frame is skipped and the next frame tries again.
        LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) {
            screen.LoadingPercent(share);
            screen.SetTotalProgress(total);
            screen.SetProgressDescription(description);
        });
    };
    for (; !_services->Ready().HasHappened(); co_await NextFrame()) {
        const float share = _services->BodyProgress();
        // The share runs from 0 to 1 and is cut to whole percents: 0.426 is shown as 42 %.
        if (share > 0) // else it has been made before
            tell(share, "Preparing the body: " + std::to_string(int(share * 100)) + " %",
                 "This takes a few minutes the first time");
    }
    // Clears bar and texts, so that the steps that follow don't appear under the body's
    // description.
    tell(0, "", "");
}

Routine AppManager::FinishInitialization() {
    co_await NextFrame();
    LoadingUIManager::Instance()->CloseLoadingScreen();
    // Both may go on for the rest of the run, so they are started beside the queue; enlisted, they
    // would keep everything after them from its turn.
    Start(TellWhatIsntSaved());
    Start(TellWhatBrowserRefuses());
    const std::string& service = _services->Trouble();
    // At most one dialogue opens, for the first reason that holds: trouble with the service, then
    // with the body, then damaged settings, then a browser that stores nothing.
    if (const std::string& trouble = service.empty() ? _services->BodyTrouble() : service; !trouble.empty())
        DialogueUIManager::Instance()->OpenOkDialogue(trouble);
    else if (const auto& damaged = Runtime::Current().Settings().Damaged())
        DialogueUIManager::Instance()->OpenOkDialogue(
            Languages::Translated(
                "Your settings were damaged, so you begin with new ones. The old ones are now in") +
            " " + damaged->string());
    else if (!KeepsFiles())
        DialogueUIManager::Instance()->OpenOkDialogue(
            "The browser stores nothing for this page, so what you save is lost when you close it. "
            "To keep your work, allow cookies and load the page again.");
    // Being offline is mentioned only if the dialogue hasn't already told of trouble with the
    // service.
    if (!_session->Internet && service.empty())
        ToastMessageUIManager::Instance()->ShowToastTranslatedMessage("QX0370", 3);
    ScreenTransitionUIManager::Instance()->TurnScreenOn(1);
}

/// What nobody waits for: settings and content that come to the disk by themselves. Once, until they do.
Routine AppManager::TellWhatIsntSaved() {
    const auto settings = [] { return Runtime::Current().Settings().WhyNotSaved(); };
    // An interruption alone isn't enough; there also has to be a reason why the content couldn't
    // be kept.
    const auto contentWaits = [] {
        const RemoteAssets& assets = Runtime::Current().RemoteAssets();
        return assets.IsInterrupted() && !assets.WhyNotKept().empty();
    };
    const auto isAllSaved = [=] { return settings().empty() && !contentWaits(); };
    while (true) {
        co_await Until([=] { return !isAllSaved(); });
        // Content goes before settings if both are waiting, so one trouble gives one message.
        if (!contentWaits())
            NotSaved::Tell(settings());
        else if (!LoadingUIManager::Instance()->Object().IsActive()) // which says it itself
            ToastMessageUIManager::Instance()->ShowToastMessage(NotSaved::WhyContentWaits(), 5);
        // Without this wait the same message would return at once. A second trouble that begins
        // before the first has ended isn't told separately.
        co_await Until(isAllSaved);
    }
}

/// Where the program is a page, its files may turn out to have no room after they have been written.
Routine AppManager::TellWhatBrowserRefuses() {
    // Anywhere but in a page this ends at once.
    while (IsInPage()) {
        std::string why;
        // The text is a local of this routine and outlives the wait, so the condition can fill it
        // in by reference. Taking the reason also removes it, which is why each is told once.
        co_await Until([&why] { return !(why = TakeWhyNotKept()).empty(); });
        NotSaved::Tell(why);
    }
}

// Puts the loading screen's canvas at the back or in front of others, and does nothing while there
// is no loading screen.
void AppManager::SwapCanvasPriority(bool setBehind) {
    constexpr int Front = 99;
    if (const Handle<LoadingUIManager> loading = LoadingUIManager::Instance())
        loading->Object().FindInParents<Canvas>()->SetOrder(setBehind ? 0 : Front);
}

void AppManager::PostAnalytics() {
    // Shared by both functions below, since the answer can come after this method has returned.
    // The program's end is held up so that the request has a chance to get out.
    const auto posted = std::make_shared<bool>(false);
    WebUtilities::AsyncMakeSimplePostRequest(_services->Account() + "/api/app/functionality/use/" +
                                                 PercentEncoded(LoginManager::Instance()->Email),
                                             AnalyticsManager::GetAnalyticsJSONContent(), {}, {},
                                             [posted] { *posted = true; });
    Runtime::Current().WaitAtQuit([posted] { return *posted; }, 2);
}

// The one place where a module becomes the present one. It needs a template at the module's index
// and returns the new root, from which callers get the module's feature.
SceneObject& AppManager::EnterModule(AppModule module) {
    // Set before the template is instantiated, so whatever wakes up in it already finds its own
    // module as the present one.
    _modules->_AppModule = module;
    // From here on the new module can be left in its turn; without this, each later request to
    // leave would be ignored.
    _modules->_isLeaving = false;
    SceneObject& root = _AppModules[std::size_t(module)].Instantiate(Scene());
    _module = root;
    return root;
}

Routine AppManager::InstantiateLoginModule() {
    // The sign-in looks different on each kind of device, so its template comes from the product's
    // components and takes the place in the common list before EnterModule reads it.
    _AppModules[std::size_t(AppModule::Login)] = _CurrentProductComponents._LoginManagerTemplate;
    // Removes what the former module has subscribed, before the new one subscribes its own
    // actions.
    InputManager::ClearSubscribedActions();
    SceneObject& root = EnterModule(AppModule::Login);
    const Handle<LoginManager> login = LoginManager::Instance();
    // The manager gets its references before its start, which comes next.
    login->_LoginReferencies = root.Get<LoginReferencies>();
    co_await login->InitializeFeature();
    co_await NextFrame();
    co_await LoginUIManager::Instance()->InitializeFeature();
    _modules->OnModuleChanged(AppModule::Login);
}

Routine AppManager::InstantiateLobbyModule() {
    InputManager::ClearSubscribedActions();
    EnterModule(AppModule::Lobby);
    co_await LobbyManager::Instance()->InitializeFeature();
    _modules->OnModuleChanged(AppModule::Lobby);
    // Started beside the queue, so a module that the user opens doesn't have to wait for the
    // pointer to rest.
    Start(PrepareModules());
}

/// While the user looks at the lobby with a resting pointer, which no long frame can hold up.
Routine AppManager::PrepareModules() {
    constexpr float Rest = 1.5f;
    const Engine::Input& input = Runtime::Current().Input();
    Vector2 place = input.PointerPosition();
    for (float seconds = 0; seconds < Rest; seconds += Runtime::Current().FrameSeconds()) {
        co_await NextFrame();
        // Stores the new place and compares the former one with it. Any movement begins the 1.5
        // seconds anew, which at 60 frames a second means about 90 frames without movement.
        if (std::exchange(place, input.PointerPosition()) != place)
            seconds = 0;
    }
    // The user may have opened a module during the wait, and that one warms up by itself or has
    // other work.
    if (_modules->_AppModule == AppModule::Lobby)
        co_await WarmUpDrawing();
}

// A plain function rather than a coroutine: the preparation begins with the call, while the rest
// waits in the queue. With a co_await in here, the preparation would wait as well.
Routine AppManager::InstatiateAnatomyModule() {
    Anatomy::AnatomyDataManager::Prepare(); // until it is its turn
    return EnterAnatomy();
}

Routine AppManager::EnterAnatomy() {
    EnterModule(AppModule::Anatomy);
    Scene().StartComponents(); // it enlists its own start, which must stand before its end
    _modules->OnModuleChanged(AppModule::Anatomy);
    co_await NextFrame();
    co_await WarmUpDrawing(); // while the first models are read
}

Routine AppManager::WarmUpDrawing() {
    // One step in each frame until nothing is left, so the work is spread out instead of stopping
    // the picture for a long time.
    while (Runtime::Current().Drawing().WarmUp())
        co_await NextFrame();
}

Routine AppManager::InstatiateDICOMModule() {
    // Enlisted rather than awaited, so the module's start follows after this routine, and
    // listeners hear of the change before it has run.
    Enlist(EnterModule(AppModule::Dicom).Get<IFeature>()->InitializeFeature());
    _modules->OnModuleChanged(AppModule::Dicom);
    co_await NextFrame();
}

Routine AppManager::InstantiateUSModule() {
    // Awaited, so that whoever hears of the change finds the module initialised. The quiz does the
    // same.
    co_await EnterModule(AppModule::Ultrasound).Get<IFeature>()->InitializeFeature();
    _modules->OnModuleChanged(AppModule::Ultrasound);
    co_await NextFrame();
}

Routine AppManager::InstantiateQuizModule() {
    co_await EnterModule(AppModule::Quiz).Get<IFeature>()->InitializeFeature();
    _modules->OnModuleChanged(AppModule::Quiz);
    co_await NextFrame();
}

// Whoever gets true has to enlist both the end of the module and the start of the next one: the
// flag is cleared only by EnterModule, and the loading screen opened here is closed by the
// caller's completion.
bool AppManager::BeginLeaving() {
    if (!_modules->BeginLeaving())
        return false;
    NetworkManager::Instance()->LeaveRoom();    // what the module clears away stays with the others
    Runtime::Current().RemoteAssets().GiveUp(); // what the module still lacks
    LoadingUIManager::Instance()->OpenLoadingScreen(true, "", "");
    return true;
}

void AppManager::Close(AppModule module) {
    // The module is compared first, so a request that came too late, or for another module,
    // doesn't set the flag.
    if (_modules->_AppModule != module || !BeginLeaving())
        return;
    // The feature is taken from the present root at once, while _module still refers to it; the
    // routine enlisted next replaces that root.
    Enlist(_module->Get<IFeature>()->DestroyFeature());
    Enlist(InstantiateLobbyModule(), [] { LoadingUIManager::Instance()->CloseLoadingScreen(); });
}

// Looks for lower-case words anywhere in the type, with "dicom" before "anatomy". Login stands for
// a type that belongs to neither.
AppModule AppManager::FileTypeToAppModule(std::string_view fileType) {
    if (fileType.find("dicom") != fileType.npos)
        return AppModule::Dicom;
    return fileType.find("anatomy") != fileType.npos ? AppModule::Anatomy : AppModule::Login;
}

void AppManager::LogoutFromModule() {
    const Handle<LoginManager> login = LoginManager::Instance();
    // There is no module to clear away here, so the manager logs out directly and the login module
    // stays.
    if (_modules->_AppModule == AppModule::Login)
        return login->Logout();
    if (!BeginLeaving())
        return;
    // The account is left only after the module has ended, so its end still runs for the signed-in
    // user, and before the new login module is entered.
    Enlist(_module->Get<IFeature>()->DestroyFeature(), [login] { login->Logout(); });
    Enlist(InstantiateLoginModule(), [] { LoadingUIManager::Instance()->CloseLoadingScreen(); });
}

} // namespace Brantor
