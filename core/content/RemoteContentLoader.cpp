/*
 * Loads remote content for callers that get the results through callbacks: catalogues, bundles,
 * and objects copied from templates or models. Original hides the difference between those two, as
 * models go through LoadedModels and also need their surfaces. InstantiateAll starts a routine for
 * each address; these share one Copying, which holds the callbacks, the count and the time that a
 * frame may spend on copies. The other routines await their loads one after another or frame by
 * frame.
 */
#include "core/content/RemoteContentLoader.h"

#include "core/ModuleSwitch.h"
#include "core/content/LoadedModels.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/Template.h"
#include "engine/xr/Headset.h"

#include <chrono>

using namespace Engine;

namespace {

/// "12MB / 40MB", or in KB where it is less than one MB in all. Empty for nothing.
std::string SizeText(std::int64_t done, std::int64_t total) {
    constexpr std::int64_t Kilo = 1024, Mega = Kilo * Kilo;
    if (total < 1)
        return {};
    // The total picks the unit for both numbers, and the division rounds down: 512 KB of 40 MB
    // reads "0MB / 40MB".
    const std::int64_t unit = total >= Mega ? Mega : Kilo;
    const char* name = total >= Mega ? "MB" : "KB";
    return std::to_string(done / unit) + name + " / " + std::to_string(total / unit) + name;
}

/// A template or a model, of which copies can be made.
struct Original {
    explicit Original(const std::string& address)
        : isModel(Runtime::Current().RemoteAssets().Lists<ModelRef>(address)),
          load(isModel ? LoadedModels::Instance()->Load(address)
                       : Runtime::Current().RemoteAssets().Load<Template>(address)) {}

    /// What it needs besides, once it is there itself.
    Routine LoadRest() const {
        // Reads the asset, so `load` must have succeeded before; HasRest and Copy need the same.
        if (isModel)
            co_await LoadedModels::Instance()->LoadSurfaces(load.Asset<ModelRef>());
    }
    bool HasRest() const {
        return !isModel || LoadedModels::Instance()->HasSurfaces(*load.Asset<ModelRef>());
    }
    SceneObject& Copy() const {
        return isModel ? LoadedModels::Instance()->Instantiate(*load.Asset<ModelRef>())
                       : load.Asset<Template>().Instantiate(Runtime::Current().Scene());
    }

    // Has to stay before `load`: members are initialized in the order of their declaration, and
    // the choice of loader reads this one.
    bool isModel;
    AssetLoad load;
};

/// Objects that are being made, each by a routine of its own.
struct Copying {
    using Clock = std::chrono::steady_clock;

    std::vector<std::string> addresses;
    Action<SceneObject&, std::size_t> onObject;
    Action<float> onFraction;
    std::size_t done = 0;
    std::uint64_t frame = 0;
    Clock::time_point frameBegan;

    /// New objects also cost time when they are first drawn, so a frame takes no more than a few, and one of
    /// a headset fewer.
    bool HasTime() {
        const std::chrono::milliseconds timePerFrame(Runtime::Current().Headset().Now().isWorn ? 3 : 10);
        // The first routine that asks in a new frame restarts the clock for all of them. The time
        // is checked before a copy and not during it: with 3 ms and copies of 2 ms, requests at 0
        // and 2 ms pass, and one at 4 ms waits for a later frame.
        if (std::exchange(frame, Runtime::Current().FrameCount()) != Runtime::Current().FrameCount())
            frameBegan = Clock::now();
        return Clock::now() - frameBegan < timePerFrame;
    }
};

Routine CopyOne(std::shared_ptr<Copying> copying, std::size_t item) {
    const Original original(copying->addresses[item]);
    co_await original.load.Ended();
    if (!original.load.HasSucceeded())
        co_return;
    // Remembered to tell why a surface is missing. If the count changed during the wait, the
    // object is left out; if not, it is copied with the substitute material.
    const int waived = Runtime::Current().RemoteAssets().Waived();
    co_await original.LoadRest();
    if (!original.HasRest() && Runtime::Current().RemoteAssets().Waived() != waived)
        co_return; // rather later than without its surface
    co_await Until([copying] { return copying->HasTime(); });
    try {
        copying->onObject(original.Copy(), item);
    } catch (...) { // the others still come
        Log::Exception(copying->addresses[item] + " could not be taken in");
    }
    // Counts objects that could not be taken in too, but not those that returned early: with 4
    // addresses and one failed load, the last share is 0.75.
    copying->onFraction(float(++copying->done) / float(copying->addresses.size()));
}

/// They end with the routine that waits for them.
struct StoppedTogether {
    // The copying routines belong to the scene and would run on by themselves. Stopping them here
    // also covers the case that the waiting routine is ended halfway, so its callbacks aren't
    // called afterwards.
    ~StoppedTogether() {
        for (const Running& running : all)
            running.Stop();
    }
    std::vector<Running> all;
};

} // namespace

Routine RemoteContentLoader::LoadCatalog(std::string pathurltojson, Action<> onComplete, std::string server) {
    // Waits for the end, not for success, so `onComplete` is called after a failed load as well.
    co_await Assets().LoadCatalogue(pathurltojson, server).Ended();
    onComplete();
}

Routine RemoteContentLoader::DownloadBundle(std::string address,
                                            Action<float, const std::string&> callBackOnPercentAndSize,
                                            Action<> onComplete) {
    const AssetLoad load = Assets().Fetch(address);
    for (; !load.HasEnded(); co_await NextFrame()) {
        // Without a known size the share counts as 1 and the size text is empty. The loop ends
        // before a last report, so completion is told by `onComplete` and not by a share of 1.
        const bool isNothing = load.Total() < 1;
        callBackOnPercentAndSize(isNothing ? 1 : load.Fraction(), SizeText(load.Received(), load.Total()));
    }
    onComplete();
}

Routine RemoteContentLoader::VerifyBundle(std::string address, OnText onSuccess, OnText onError) {
    const AssetLoad load = Assets().Fetch(address);
    co_await load.Ended();
    if (load.HasSucceeded())
        onSuccess("Content path found: " + address);
    else
        onError("Content path not found: " + address);
}

Routine RemoteContentLoader::FetchLater(std::vector<std::string> addresses, Action<> onComplete) {
    const auto isLeaving = [] { return Brantor::ModuleSwitch::Current().IsLeaving(); };
    co_await Until([isLeaving] { return !Assets().IsWaived() || isLeaving(); });
    // The wait also ends when the module is being left, and then nothing may be fetched.
    if (isLeaving())
        co_return;
    std::vector<AssetLoad> loads;
    // All fetches begin before the first is awaited, so they can run side by side.
    for (const std::string& address : addresses)
        loads.push_back(Assets().Fetch(address));
    for (std::size_t i = 0; i < loads.size(); ++i)
        co_await loads[i].Ended();
    // Leaving may have begun during the downloads.
    if (!isLeaving())
        onComplete();
}

Routine RemoteContentLoader::InstatiateObject(std::string addresstoasset, Action<SceneObject&> onResultFound,
                                              OnText onResultNotFound, OnFraction loadingCallback) {
    const Original original(addresstoasset);
    const AssetLoad& load = original.load;
    loadingCallback(load.Fraction());
    while (!load.HasEnded()) {
        co_await NextFrame();
        loadingCallback(load.Fraction());
    }
    if (!load.HasSucceeded())
        co_return onResultNotFound(addresstoasset);
    // There is no check for missing surfaces here, unlike in CopyOne: the object comes at once, if
    // need be with the substitute.
    co_await original.LoadRest();
    onResultFound(original.Copy());
}

Routine RemoteContentLoader::InstantiateAll(std::vector<std::string> addresses,
                                            Action<SceneObject&, std::size_t> onObject,
                                            OnFraction onFraction) {
    const auto copying = std::make_shared<Copying>();
    copying->addresses = std::move(addresses);
    copying->onObject = std::move(onObject);
    copying->onFraction = std::move(onFraction);
    StoppedTogether copies;
    // Copies may finish in another order than the addresses, so `onObject` is given the index of
    // its address.
    for (std::size_t i = 0; i < copying->addresses.size(); ++i)
        copies.all.push_back(Runtime::Current().Scene().Routines().Start(CopyOne(copying, i)));
    for (std::size_t i = 0; i < copies.all.size(); ++i)
        co_await copies.all[i];
}

Routine RemoteContentLoader::LoadAssetAddressesByLabels(
    std::vector<std::string> labels,
    Action<const std::vector<std::vector<std::string>>&> callbackOnAddressList) {
    // One list for each label, in the same order, so the caller can match them by index.
    std::vector<std::vector<std::string>> lists;
    for (const std::string& label : labels)
        lists.push_back(Assets().FindByLabel(label));
    callbackOnAddressList(lists);
    co_return;
}
