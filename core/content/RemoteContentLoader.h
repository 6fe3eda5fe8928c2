#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/files/RemoteAssets.h"

#include <functional>
#include <string>
#include <vector>

/// Gives the content that catalogues list, by address or label. `Engine::RemoteAssets` says as which types.
/// Every routine comes to its end, and what is missing calls nothing back except where it says so. All
/// callbacks may be missing.
class RemoteContentLoader {
public:
    using OnText = Engine::Action<const std::string&>;
    using OnFraction = Engine::Action<float>; // from 0 to 1
    template <class Dictionary> using IdIn = typename Dictionary::key_type;
    template <class Dictionary> using ValueIn = typename Dictionary::mapped_type;
    template <class Dictionary>
    using AddressIn =
        std::type_identity_t<std::function<std::string(const Dictionary&, const IdIn<Dictionary>&)>>;

    /// From its address or a kept file. `server` is the address that a kept one has by now.
    static Engine::Routine LoadCatalog(std::string pathurltojson, Engine::Action<> onComplete = {},
                                       std::string server = {});
    /// Fetches what the asset needs and isn't there yet. Tells every frame how far it is, as "12MB / 40MB".
    static Engine::Routine
    DownloadBundle(std::string address,
                   Engine::Action<float, const std::string&> callBackOnPercentAndSize = {},
                   Engine::Action<> onComplete = {});
    /// Whether all that the asset needs is there, or can be had.
    static Engine::Routine VerifyBundle(std::string address, OnText onSuccess = {}, OnText onError = {});

    /// For what the user hasn't waited for: calls back when these are there, or can't be had. Not if the
    /// module is left before.
    static Engine::Routine FetchLater(std::vector<std::string> addresses, Engine::Action<> onComplete);

    /// A copy of a template or a model, at the root of the scene.
    static Engine::Routine InstatiateObject(std::string addresstoasset,
                                            Engine::Action<Engine::SceneObject&> onResultFound = {},
                                            OnText onResultNotFound = {}, OnFraction loadingCallback = {});
    /// Copies of many, side by side but a few in each frame. `onAssetLoaded` also gets the value in the
    /// dictionary and the place in `ids`; ids that the dictionary lacks don't count.
    template <class Dictionary>
    static Engine::Routine InstatiateListOfObjectsFromDictinary(
        std::vector<IdIn<Dictionary>> ids, Dictionary dictionary, AddressIn<Dictionary> getAddressFromDict,
        Engine::Action<Engine::SceneObject&, const ValueIn<Dictionary>&, int> onAssetLoaded = {},
        Engine::Action<> onComplete = {}, OnFraction loadingCallback = {});

    template <class T>
    static Engine::Routine LoadAsset(std::string addresstoasset, Engine::Action<const T&> callbackOnAsset);
    /// One list for each label, in the order of the labels. An unknown label's list is empty.
    template <class T>
    static Engine::Routine LoadAssetsByLabels(std::vector<std::string> addresstoasset,
                                              Engine::Action<const std::vector<std::vector<T>>&> loadasset);
    static Engine::Routine LoadAssetAddressesByLabels(
        std::vector<std::string> labels,
        Engine::Action<const std::vector<std::vector<std::string>>&> callbackOnAddressList);
    /// Gives the load itself, to be released. What the user hasn't waited for follows by itself.
    template <class T>
    static Engine::Routine LoadAssetsByList(std::string addresstoasset,
                                            Engine::Action<const Engine::AssetLoad&> callbackOnAsset = {});

private:
    static Engine::RemoteAssets& Assets() { return Engine::Runtime::Current().RemoteAssets(); }
    /// `onObject` gets the place in the list.
    static Engine::Routine InstantiateAll(std::vector<std::string> addresses,
                                          Engine::Action<Engine::SceneObject&, std::size_t> onObject,
                                          OnFraction onFraction);
};

template <class Dictionary>
Engine::Routine RemoteContentLoader::InstatiateListOfObjectsFromDictinary(
    std::vector<IdIn<Dictionary>> ids, Dictionary dictionary, AddressIn<Dictionary> getAddressFromDict,
    Engine::Action<Engine::SceneObject&, const ValueIn<Dictionary>&, int> onAssetLoaded,
    Engine::Action<> onComplete, OnFraction loadingCallback) {
    std::vector<std::string> addresses;
    std::vector<int> places; // in `ids`
    for (std::size_t i = 0; i < ids.size(); ++i) {
        if (dictionary.find(ids[i]) == dictionary.end())
            continue;
        addresses.push_back(getAddressFromDict(dictionary, ids[i]));
        places.push_back(int(i));
    }
    const auto take = [=](Engine::SceneObject& object, std::size_t item) {
        const int place = places[item];
        onAssetLoaded(object, dictionary.find(ids[std::size_t(place)])->second, place);
    };
    co_await InstantiateAll(std::move(addresses), take, loadingCallback);
    onComplete();
}

template <class T>
Engine::Routine RemoteContentLoader::LoadAsset(std::string addresstoasset,
                                               Engine::Action<const T&> callbackOnAsset) {
    const Engine::AssetLoad load = Assets().Load<T>(addresstoasset);
    co_await load.Ended();
    if (load.HasSucceeded())
        callbackOnAsset(load.Asset<T>());
}

template <class T>
Engine::Routine
RemoteContentLoader::LoadAssetsByLabels(std::vector<std::string> addresstoasset,
                                        Engine::Action<const std::vector<std::vector<T>>&> loadasset) {
    std::vector<std::vector<T>> lists;
    for (const std::string& label : addresstoasset) {
        std::vector<Engine::AssetLoad> loads;
        for (const std::string& address : Assets().FindByLabel<T>(label))
            loads.push_back(Assets().Load<T>(address));
        std::vector<T>& list = lists.emplace_back();
        for (const Engine::AssetLoad& load : loads) {
            co_await load.Ended();
            if (load.HasSucceeded())
                list.push_back(load.Asset<T>());
        }
    }
    loadasset(lists);
}

template <class T>
Engine::Routine
RemoteContentLoader::LoadAssetsByList(std::string addresstoasset,
                                      Engine::Action<const Engine::AssetLoad&> callbackOnAsset) {
    for (bool isThere = true; isThere;) {
        const int waived = Assets().Waived();
        const Engine::AssetLoad load = Assets().Load<T>(addresstoasset);
        co_await load.Ended();
        if (load.HasSucceeded())
            co_return callbackOnAsset(load);
        Assets().Release(load);
        isThere = false;
        if (Assets().Waived() != waived)
            co_await FetchLater({addresstoasset}, [&isThere] { isThere = true; });
    }
}
