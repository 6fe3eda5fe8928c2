/*
 * Gets the remote content ready, either by downloading it or by loading the catalogues kept from
 * an earlier download, and tells the user when neither works. InitializeFeature tries these ways
 * in turn, and _isReady, set only after VerifyBundles succeeds, decides whether the next one is
 * needed. SetLinks has to come first for a download, because without links there is nothing to
 * fetch. A download goes into a set of its own, and Keep records that set, its catalogue names and
 * their keys once everything has been verified. Until then the records still describe the old set.
 */
#include "core/app/RemoteContentManager.h"

#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "accounts/web/WebRecords.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/app/AppManager.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/TesterLogger.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Settings.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>

namespace Brantor {

using namespace Engine;
using Scheduling::Coroutines::CoroutineInvoker;
using Utilities::Web::DynamicLink;
using Utilities::Web::ServiceAddresses;

namespace {

constexpr const char* SetKey = "content_set";     // of the kept catalogues
constexpr const char* NamesKey = "content_names"; // theirs, in their order, with spaces between

enum class Where { Everywhere, Headsets, SignIn }; // pages have no sign-in

/// The content is ready when all of these can be had.
constexpr struct {
    const char* address;
    Where where = Where::Everywhere;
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
    {"Assets/UI/LoginUI/Cross-platform.jpg", Where::SignIn},
    {"Assets/Environments/Scifi_Blue.prefab", Where::Headsets},
    {"Assets/StaticModelMaterials.xml"},
};

bool IsHere(Where where) {
    const Platform& platform = Platform::Current();
    return where == Where::Everywhere || (where == Where::Headsets ? platform._IsVR() : !platform._IsWeb());
}

// Also the total of the progress count. A desktop without a headset needs 15 of the 16 entries,
// all but the one for headsets; a page without one needs 14.
std::vector<std::string> NeededHere() {
    std::vector<std::string> addresses;
    for (const auto& [address, where] : Needed) {
        if (IsHere(where))
            addresses.emplace_back(address);
    }
    return addresses;
}

// "x/y/catalog_dicom.json" gives "catalog_dicom.json". Without a slash, rfind gives npos, and
// adding 1 wraps to 0, so the whole text is returned. That is why kept names can be passed in as
// well as links.
std::string NameOf(const std::string& catalogue) { return catalogue.substr(catalogue.rfind('/') + 1); }

bool IsSkippedHere(const std::string& catalogue) {
    const Platform& platform = Platform::Current();
    const std::string name = NameOf(catalogue);
    return (name == "catalog_dicom.json" && platform._IsStandAloneBased()) ||
           (name == "catalog_environmentsxml.json" && !platform._IsVR());
}

bool IsThere(const std::filesystem::path& file) {
    std::error_code unknown; // then it can't be read either
    return std::filesystem::exists(file, unknown);
}

std::vector<std::string> KeptNames() {
    const std::string names = Runtime::Current().Settings().Text(NamesKey).value_or("");
    const std::vector<std::string_view> all = Split(names, ' ');
    return {all.begin(), all.end()};
}

void Describe(const std::string& text) {
    LoadingUIManager::TryRunInstanceMethod(
        [&](LoadingUIManager& screen) { screen.SetProgressDescription(text); });
}

} // namespace

Handle<RemoteContentManager> RemoteContentManager::Instance() {
    return Runtime::Current().Single<RemoteContentManager>();
}

void RemoteContentManager::SetLinks(const std::vector<DynamicLink>& dynamicLinks) {
    // One empty place for each link. The code of a link is its place, so three links with the
    // codes "2", "0" and "x" fill places 0 and 2 and leave 1 empty, which ValidLinks drops. When a
    // code comes twice, the later link stays.
    _selectedLinks.emplace(dynamicLinks.size());
    for (const DynamicLink& link : dynamicLinks) {
        const std::optional<int> place = ParseInt(link.code);
        if (place && *place >= 0 && std::size_t(*place) < dynamicLinks.size())
            (*_selectedLinks)[std::size_t(*place)] = Replaced(link.link, "Windows", "Android");
    }
}

std::vector<std::string> RemoteContentManager::ValidLinks() const {
    // The order by code survives the erasing. Keep relies on it, since it numbers keys and names
    // by their position in this list.
    std::vector<std::string> links = _selectedLinks.value_or(std::vector<std::string>());
    std::erase_if(links, [](const std::string& link) { return link.empty() || IsSkippedHere(link); });
    return links;
}

Routine RemoteContentManager::InitializeFeature(Action<>, Action<> onSuccess, Action<> onError) {
    const Handle<AppManager> app = AppManager::Instance();
    const bool canDownload = Session::Current().Internet && !ValidLinks().empty();
    // Short-circuiting matters little here, but canDownload does: without a connection or links,
    // even outdated content is loaded as it is.
    const bool isUpdate = canDownload && (app->BundlesCanUpdate() || LacksCatalogues());
    if (isUpdate)
        co_await DownloadBundles();
    if (!_isReady) // what was there before is still whole
        co_await LoadKeptCatalogues();
    // Reached when the kept catalogues seemed complete by name but couldn't be loaded or verified.
    // After a failed update the same download isn't tried a second time.
    if (!_isReady && canDownload && !isUpdate)
        co_await DownloadBundles();
    Runtime::Current().RemoteAssets().SetPatient(true);
    Runtime::Current().RemoteAssets().SetOffline(!Session::Current().Internet);
    if (_isReady)
        co_return onSuccess();
    co_await NextFrame();
    TellThatThereIsNone();
    onError();
}

Routine RemoteContentManager::DestroyFeature(Action<>, Action<>, Action<>) {
    Require(false, "The content stays for the whole run");
    return {};
}

/// Another product may have begun the data folder, which needed fewer.
bool RemoteContentManager::LacksCatalogues() const {
    // Only file names are compared, so a link that has moved to another folder under the same name
    // doesn't count as lacking. Without valid links the answer is false.
    const std::vector<std::string> kept = KeptNames();
    return !std::ranges::all_of(ValidLinks(), [&](const std::string& link) {
        return std::ranges::find(kept, NameOf(link)) != kept.end();
    });
}

/// Those of the last complete download; none when one is missing.
std::vector<std::filesystem::path> RemoteContentManager::KeptCatalogues() const {
    std::vector<std::filesystem::path> kept;
    // The files are looked for in _RemoteContentPersistentPath, so UseCatalogues must have chosen
    // the kept set before. The caller treats an empty result the same way whether nothing was ever
    // kept or a file has gone.
    const int count = PlayerRegistry::GetBundlesCount();
    for (int i = 0; i < count; ++i) {
        const std::string key = PlayerRegistry::GetBundleHash(std::to_string(i));
        if (key.empty())
            return {};
        const std::filesystem::path file = _RemoteContentPersistentPath / (key + ".json");
        if (!IsThere(file)) {
            TesterLogger::LogInfo("Missing " + file.string());
            return {};
        }
        kept.push_back(file);
    }
    return kept;
}

void RemoteContentManager::UseCatalogues(const std::string& set) {
    RemoteAssets& assets = Runtime::Current().RemoteAssets();
    assets.UseCatalogues(set);
    // Has to follow every change of set: KeptCatalogues reads from this folder, and
    // DownloadBundles removes it after a failure.
    _RemoteContentPersistentPath = assets.CatalogueFolder();
}

Routine RemoteContentManager::LoadKeptCatalogues() {
    // After a failed update this also leads back from the new set's folder to the old one.
    UseCatalogues(Runtime::Current().Settings().Text(SetKey).value_or(""));
    const std::vector<std::filesystem::path> files = KeptCatalogues();
    const std::vector<std::string> names = KeptNames(), links = ValidLinks();
    for (std::size_t i = 0; i < files.size(); ++i) {
        // Name i belongs to file i because Keep writes both with the same index. A file beyond the
        // end of the names gets an empty one and is still loaded.
        const std::string name = i < names.size() ? names[i] : "";
        if (IsSkippedHere(name)) // another product needs it
            continue;
        // The projection compares each link's file name with the kept name. Without a match the
        // catalogue is loaded with an empty link.
        const auto link = std::ranges::find(links, name, NameOf);
        const AssetLoad load = Runtime::Current().RemoteAssets().LoadCatalogue(
            files[i].string(), link != links.end() ? *link : "");
        co_await load.Ended();
        // One catalogue that can't be loaded ends the attempt with _isReady still false, which
        // lets InitializeFeature try a download.
        if (!load.HasSucceeded())
            co_return;
    }
    // With no files there is nothing to verify, and the content must not pass for ready.
    if (!files.empty())
        co_await VerifyBundles([this] { _isReady = true; });
}

/// The new content takes the old one's place only when all of it is there and sound.
Routine RemoteContentManager::DownloadBundles() {
    // A random name for each attempt keeps the new files in a folder apart from the kept ones, so
    // a failed attempt can be removed whole.
    const std::string set = ToHex(RandomBytes(4));
    UseCatalogues(set);
    co_await FetchBundles();
    if (_isReady)
        co_return Keep(set);
    // Passing an error code keeps a failed removal from throwing; the result is ignored.
    std::error_code stays; // until the next update
    std::filesystem::remove_all(_RemoteContentPersistentPath, stays);
}

Routine RemoteContentManager::FetchBundles() {
    RemoteAssets& assets = Runtime::Current().RemoteAssets();
    Describe(Languages::Translated("QX0521"));
    for (const std::string& link : ValidLinks()) {
        const AssetLoad load = assets.LoadCatalogue(link);
        co_await load.Ended();
        if (!HasCome(load))
            co_return;
    }
    // Fetching and verifying each count from the start, so VerifyBundles resets this again.
    _currentLink = 0;
    const auto show = [](float percent, const std::string& size) {
        LoadingUIManager::TryRunInstanceMethod(
            [=](LoadingUIManager& screen) { screen.LoadingPercent(percent); });
        if (!size.empty())
            Describe(size);
    };
    for (const std::string& address : NeededHere()) {
        // Held here because HasCome needs the load itself afterwards, to learn whether it
        // succeeded and, if not, why.
        const AssetLoad load = assets.Fetch(address); // the same that is waited for next
        co_await RemoteContentLoader::DownloadBundle(address, show, [this] { SetTotalProgress(); });
        if (!HasCome(load))
            co_return;
    }
    co_await VerifyBundles([this] { _isReady = true; });
}

bool RemoteContentManager::HasCome(const AssetLoad& load) {
    // Only trouble with storing is remembered for the final dialogue. If the reason ends with ":
    // Permission denied", say, that ending is put behind the data folder's path. Other failures
    // just answer false and leave _trouble as it was.
    if (load.CantBeKept()) { // why, in the system's words; which file it was helps nobody
        const std::string& why = load.Why();
        _trouble = why.ends_with(NoRoom)
                       ? NoRoom
                       : "The content can\u2019t be kept in " + Runtime::Current().DataFolder().string() +
                             why.substr(why.rfind(": "));
    }
    return load.HasSucceeded();
}

/// One write of the settings makes these catalogues the kept ones, so a program that ends at any moment
/// leaves the old content or the new one.
void RemoteContentManager::Keep(const std::string& set) {
    const std::vector<std::string> links = ValidLinks();
    Settings& settings = Runtime::Current().Settings();
    settings.Set(SetKey, set);
    std::string names;
    for (std::size_t i = 0; i < links.size(); ++i) {
        // Keys are filed under "0", "1" and so on, and the count set below tells KeptCatalogues
        // how many to read.
        PlayerRegistry::SetBundleHash(std::to_string(i), RemoteAssets::CatalogueKey(links[i]));
        names += (i == 0 ? "" : " ") + NameOf(links[i]);
    }
    settings.Set(NamesKey, names);
    PlayerRegistry::SetBundlesCount(int(links.size()));
    AppManager::Instance()->EndContentUpdate();
    // The old files may go only after the new records are written. If saving fails, the next start
    // still reads the old set and needs its files.
    if (settings.Save())
        Runtime::Current().RemoteAssets().DropUnlisted();
}

Routine RemoteContentManager::VerifyBundles(Action<> onSuccess, Action<> onError) {
    _currentLink = 0;
    Describe(Languages::Translated("QX0522"));
    // Shared by all the callbacks, which hold it as long as they exist. If several addresses fail,
    // the last message to arrive is the one logged.
    const auto failure = std::make_shared<std::optional<std::string>>();
    std::vector<Routine> all;
    for (const std::string& address : NeededHere())
        all.push_back(RemoteContentLoader::VerifyBundle(
            address, [this](const std::string&) { SetTotalProgress(); },
            [failure](const std::string& message) { *failure = message; }));
    // Waits for all checks together, so the progress count rises in the order they finish, not in
    // the order of the list.
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(all));
    if (*failure) {
        Log::Error(**failure);
        onError();
    } else {
        onSuccess();
    }
}

void RemoteContentManager::TellThatThereIsNone() {
    ClearRemoteContent();
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
    const std::string& service = Runtime::Current().Single<ServiceAddresses>()->Trouble();
    // Trouble with storing comes before trouble with the service; only when both are empty does
    // the general text appear.
    const std::string trouble = _trouble.empty() ? service : _trouble;
    DialogueUIManager::Instance()->OpenOkDialogue(
        trouble.empty() ? "QX0520" : trouble, [] { Runtime::Current().Quit(); }, "QX0034");
}

void RemoteContentManager::ClearRemoteContent(const Action<>& OnComplete) {
    // Deletes no files and leaves the kept names and keys alone; only the build number is reset.
    // OnComplete runs at once, before this returns.
    PlayerRegistry::SetBundlesBuildNumber(0);
    OnComplete();
}

void RemoteContentManager::SetTotalProgress() {
    // Without links from SetLinks no count is shown, as when kept content is verified before any
    // have arrived.
    if (!_selectedLinks)
        return;
    // Raised before it is shown, so the first finished address of 15 reads "1/15".
    const std::string text = std::to_string(++_currentLink) + "/" + std::to_string(NeededHere().size());
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) { screen.SetTotalProgress(text); });
}

} // namespace Brantor
