#include "core/app/RemoteContentManager.h"

#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/WebRecords.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/app/AppManager.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/TesterLogger.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

namespace Brantor {

using namespace Engine;
using Scheduling::Coroutines::CoroutineInvoker;
using Utilities::Web::DynamicLink;

namespace {

/// The content is ready when all of these can be had.
constexpr struct {
    const char* address;
    bool isForVR = false;
} Needed[] = {
    {"Assets/Items.xml"},
    {"Assets/initialize.prefab"},
    {"Assets/AddressablesAnimationsPath.xml"},
    {"Assets/Animations2021/3D_Vitrane_Animations_urp.prefab"},
    {"Assets/Microscopic/SavedScenesMicro/MI01001000.xml"},
    {"Assets/AddressablesMicro.xml"},
    {"Assets/AddressablesFeaturesMapsTest.xml"},
    {"Assets/Icons/CadaverImages/PreviewImagesXML.xml"},
    {"Assets/Icons/WhiteIcons/All_Other_Icons/I0000.png"},
    {"Assets/Icons/MicroscopicIcons.xml"},
    {"Assets/Icons/RegionalThumbnails.xml"},
    {"Assets/Icons/AnimationThumbnails.xml"},
    {"Assets/UI/LobbyUI/Anatomy.png"},
    {"Assets/UI/LoginUI/Cross-platform.jpg"},
    {"Assets/Environments/Scifi_Blue.prefab", true},
    {"Assets/StaticModelMaterials.xml"},
};

std::vector<std::string> NeededHere() {
    std::vector<std::string> addresses;
    for (const auto& [address, isForVR] : Needed) {
        if (!isForVR || Platform::Current()._IsVR())
            addresses.emplace_back(address);
    }
    return addresses;
}

bool IsSkippedHere(const std::string& catalogue) {
    const Platform& platform = Platform::Current();
    const std::string name = catalogue.substr(catalogue.rfind('/') + 1);
    return (name == "catalog_dicom.json" && platform._IsStandAloneBased()) ||
           (name == "catalog_environmentsxml.json" && !platform._IsVR());
}

std::vector<std::filesystem::path> FilesIn(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    std::error_code missing; // a folder that isn't there holds nothing
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        if (entry.is_regular_file())
            files.push_back(entry.path());
    }
    return files;
}

bool IsThere(const std::filesystem::path& file) {
    std::error_code unknown; // then it can't be read either
    return std::filesystem::exists(file, unknown);
}

void Describe(const std::string& text) {
    LoadingUIManager::TryRunInstanceMethod(
        [&](LoadingUIManager& screen) { screen.SetProgressDescription(text); });
}

std::string Translation(const std::string& id) {
    return Languages::LanguagesController::Instance()->ReturnTranslationofId(id);
}

} // namespace

Handle<RemoteContentManager> RemoteContentManager::Instance() {
    return Runtime::Current().Single<RemoteContentManager>();
}

void RemoteContentManager::SetLinks(const std::vector<DynamicLink>& dynamicLinks) {
    _selectedLinks.emplace(dynamicLinks.size());
    for (const DynamicLink& link : dynamicLinks) {
        const std::optional<int> place = ParseInt(link.code);
        if (place && *place >= 0 && std::size_t(*place) < dynamicLinks.size())
            (*_selectedLinks)[std::size_t(*place)] = Replaced(link.link, "Windows", "Android");
    }
}

std::vector<std::string> RemoteContentManager::ValidLinks() const {
    std::vector<std::string> links = _selectedLinks.value_or(std::vector<std::string>());
    std::erase_if(links, [](const std::string& link) { return link.empty() || IsSkippedHere(link); });
    return links;
}

Routine RemoteContentManager::InitializeFeature(Action<>, Action<> onSuccess, Action<> onError) {
    const Handle<AppManager> app = AppManager::Instance();
    _RemoteContentPersistentPath = Runtime::Current().RemoteAssets().CatalogueFolder();
    // Without their addresses the new catalogues can't be had, and then the old ones must stay.
    const bool isUpdate = app->BundlesCanUpdate() && !ValidLinks().empty();
    std::error_code stays; // then it is replaced
    if (isUpdate) {
        for (const std::filesystem::path& file : FilesIn(_RemoteContentPersistentPath))
            std::filesystem::remove(file, stays);
    }

    const std::vector<std::filesystem::path> kept = KeptCatalogues();
    co_await LoadKeptCatalogues(kept);
    const bool isComplete = !kept.empty() && std::ranges::all_of(kept, IsThere); // damaged ones are gone
    if (!isComplete && !Session::Current().Internet) {
        co_await NextFrame();
        TellThatThereIsNone();
        onError();
        co_return;
    }
    if (!isComplete)
        co_await DownloadBundles();
    const auto succeed = [app, isComplete, onSuccess] {
        if (!isComplete) {
            app->EndContentUpdate();
            Runtime::Current().RemoteAssets().DropUnlisted();
        }
        onSuccess();
    };
    co_await VerifyBundles(succeed, onError);
}

Routine RemoteContentManager::DestroyFeature(Action<>, Action<>, Action<>) {
    Require(false, "The content stays for the whole run");
    return {};
}

/// Those of the last complete download; none when one is missing.
std::vector<std::filesystem::path> RemoteContentManager::KeptCatalogues() const {
    std::vector<std::filesystem::path> kept;
    const int count = PlayerRegistry::GetBundlesCount();
    if (count < 1 || FilesIn(_RemoteContentPersistentPath).empty())
        return kept;
    for (int i = 0; i < count; ++i) {
        const std::string key = PlayerRegistry::GetBundleHash(std::to_string(i));
        if (key.empty())
            continue;
        const std::filesystem::path file = _RemoteContentPersistentPath / (key + ".json");
        if (IsThere(file))
            kept.push_back(file);
        else
            TesterLogger::LogInfo("Missing " + file.string());
    }
    if (kept.size() != std::size_t(count))
        kept.clear();
    return kept;
}

Routine RemoteContentManager::LoadKeptCatalogues(std::vector<std::filesystem::path> files) {
    const std::vector<std::string> links = ValidLinks();
    const bool haveAddresses = links.size() == files.size();
    for (std::size_t i = 0; i < files.size(); ++i)
        co_await RemoteContentLoader::LoadCatalog(files[i].string(), {}, haveAddresses ? links[i] : "");
}

Routine RemoteContentManager::DownloadBundles() {
    PlayerRegistry::SetBundlesCount(0); // until all is there
    Describe(Translation("QX0521"));
    const std::vector<std::string> links = ValidLinks();
    for (std::size_t i = 0; i < links.size(); ++i) {
        co_await RemoteContentLoader::LoadCatalog(links[i]);
        PlayerRegistry::SetBundleHash(std::to_string(i), RemoteAssets::CatalogueKey(links[i]));
    }
    const auto show = [](float percent, const std::string& size) {
        LoadingUIManager::TryRunInstanceMethod(
            [=](LoadingUIManager& screen) { screen.LoadingPercent(percent); });
        if (!size.empty())
            Describe(size);
    };
    for (const std::string& address : NeededHere())
        co_await RemoteContentLoader::DownloadBundle(address, show, [this] { SetTotalProgress(); });
    PlayerRegistry::SetBundlesCount(int(links.size()));
}

Routine RemoteContentManager::VerifyBundles(Action<> onSuccess, Action<> onError) {
    _currentLink = 0;
    Describe(Translation("QX0522"));
    const auto failure = std::make_shared<std::optional<std::string>>();
    std::vector<Routine> all;
    for (const std::string& address : NeededHere())
        all.push_back(RemoteContentLoader::VerifyBundle(
            address, [this](const std::string&) { SetTotalProgress(); },
            [failure](const std::string& message) { *failure = message; }));
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(all));
    if (*failure) {
        ThrowError(**failure);
        onError();
    } else {
        onSuccess();
    }
}

void RemoteContentManager::ThrowError(const std::string& errorMessage) {
    Log::Error(errorMessage);
    TellThatThereIsNone();
}

void RemoteContentManager::TellThatThereIsNone() {
    ClearRemoteContent();
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
    DialogueUIManager::Instance()->OpenOkDialogue("QX0520", [] { Runtime::Current().Quit(); }, "QX0034");
}

void RemoteContentManager::ClearRemoteContent(const Action<>& OnComplete) {
    std::error_code stays; // its catalogues are replaced by the next start
    std::filesystem::remove_all(Runtime::Current().RemoteAssets().CatalogueFolder(), stays);
    PlayerRegistry::SetBundlesCount(0);
    PlayerRegistry::SetBundlesBuildNumber(0);
    OnComplete();
}

void RemoteContentManager::SetTotalProgress() {
    if (!_selectedLinks)
        return;
    const int total = int(_selectedLinks->size()) - (Platform::Current()._IsVR() ? 0 : 1);
    const std::string text = std::to_string(++_currentLink) + "/" + std::to_string(total);
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) { screen.SetTotalProgress(text); });
}

} // namespace Brantor
