#pragma once

#include "core/scheduling/IFeature.h"
#include "engine/Event.h"
#include "engine/files/AssetLoad.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Brantor {

namespace Utilities::Web {
struct DynamicLink;
}

/// Makes the content usable before any module starts: fetches it at the first start and when there is a new
/// one, and takes it from the disk otherwise. One for the whole run.
class RemoteContentManager : public Engine::Tracked, public Scheduling::Coroutines::IFeature {
public:
    static Engine::Handle<RemoteContentManager> Instance();

    /// The catalogues' addresses, each at the place that its code says.
    void SetLinks(const std::vector<Utilities::Web::DynamicLink>& dynamicLinks);
    /// Calls `onSuccess` or `onError`. A user who can't be given the content is told so, and may only leave.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;
    /// The next start with a network fetches the catalogues anew, and of their content what is missing or
    /// damaged. Until then all stays as it is.
    void ClearRemoteContent(const Engine::Action<>& OnComplete = {});

private:
    std::vector<std::string> ValidLinks() const;
    bool LacksCatalogues() const;
    std::vector<std::filesystem::path> KeptCatalogues() const;
    void UseCatalogues(const std::string& set);
    Engine::Routine LoadKeptCatalogues();
    Engine::Routine DownloadBundles();
    Engine::Routine FetchBundles();
    bool HasCome(const Engine::AssetLoad& load);
    void Keep(const std::string& set);
    Engine::Routine VerifyBundles(Engine::Action<> onSuccess, Engine::Action<> onError = {});
    void TellThatThereIsNone();
    void SetTotalProgress();

    std::optional<std::vector<std::string>> _selectedLinks;
    int _currentLink = 0;
    bool _isReady = false;
    std::string _trouble; // that the user can mend, other than a missing network
    std::filesystem::path _RemoteContentPersistentPath;
};

} // namespace Brantor
