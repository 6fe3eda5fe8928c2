#pragma once

#include "engine/files/AssetLoad.h"
#include "engine/files/Catalogue.h"
#include "engine/files/FileLock.h"

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {

class PayloadStore;
struct AssetType;
struct Payload;

/// Assets that catalogues list. They are fetched when they are first needed, checked, and kept on the disk,
/// so that they are there without a network later.
///
/// An asset is asked for as one of these types, by its kind: `std::string` or `TextAsset` (text),
/// `SpriteRef`, `TextureRef`, `Material`, `ModelRef`, `Template`, `AnimationState` (clip),
/// `AnimationController`. A picture can be had as a sprite and as a texture.
class RemoteAssets {
public:
    /// Keeps catalogues and payloads side by side in `folder`.
    explicit RemoteAssets(const std::filesystem::path& folder);
    ~RemoteAssets();

    /// Catalogues are kept in sets, so that an old one stays whole until a new one is. Forgets those that are
    /// loaded, and takes this set for those to come. The first one has no name.
    void UseCatalogues(const std::string& set);
    /// Where this set's catalogues are kept, each as its key and ".json".
    const std::filesystem::path& CatalogueFolder() const { return _catalogueFolder; }
    /// A number, made of the address of the catalogue's hash.
    static std::string CatalogueKey(const std::string& address);

    /// From its address, and then it is kept, or from the file of a kept one. `server` is the address that
    /// such a one has by now; without it, payloads are fetched from where it came from.
    AssetLoad LoadCatalogue(const std::string& addressOrFile, const std::string& server = {});
    /// Makes sure that the payloads of an asset, and of all that it depends on, lie on the disk and are
    /// sound.
    AssetLoad Fetch(const std::string& address);
    /// Stays in memory until it is released as often as it was loaded.
    template <class T> AssetLoad Load(const std::string& address) { return Load(address, typeid(T)); }
    void Release(const AssetLoad& load);

    /// Whether loads wait when the connection breaks, and end when it is back. Otherwise they fail.
    void SetPatient(bool isPatient);
    /// There was no connection when the program began. Until there is one, nobody waits for it: what lacks
    /// fails at once, as if the user had waived it.
    void SetOffline(bool isOffline);
    bool IsOffline() const;
    /// Some wait just now.
    bool IsInterrupted() const;
    /// What came last, because the disk doesn't take it. Where it is full, patient loads wait for that too.
    const std::string& WhyNotKept() const;
    /// All that were begun so far end, unless the connection is fine.
    void GiveUp();
    /// On the loading screen the user may go on without what lacks. Then all that wait end, and until this is
    /// over no others do.
    void SetWaived(bool isWaived);
    bool IsWaived() const;
    /// How many files haven't come because of that. They are worth another try when it's over.
    int Waived() const;

    /// Whether a catalogue lists it as something that can be had as this type.
    template <class T> bool Lists(const std::string& address) const { return Lists(address, typeid(T)); }
    /// Addresses in the order of the catalogues.
    std::vector<std::string> FindByLabel(std::string_view label) const;
    /// Only of assets that can be had as this type.
    template <class T> std::vector<std::string> FindByLabel(std::string_view label) const {
        return FindByLabel(label, typeid(T));
    }

    /// Other sets of catalogues, and payloads that this one doesn't list, go from the disk, unless another
    /// program runs, which may need them.
    void DropUnlisted();

private:
    /// As it lies on the disk.
    struct Kept : Catalogue {
        std::string server; // the folder that it came from
        RECORD_ON(Catalogue, Kept, server)
    };
    struct Listed {
        const CatalogueEntry* entry;
        const Kept* catalogue;
    };
    struct Loaded {
        std::shared_ptr<const AssetLoad::Part> part;
        int uses = 0;
    };
    using Part = AssetLoad::Part;

    struct Outcome;

    Routine FetchCatalogue(std::shared_ptr<Part> part, std::string address);
    Routine ReadCatalogue(std::shared_ptr<Part> part, std::filesystem::path file, std::string server);
    void End(Part& part, const std::string& source, const std::string& key, const Outcome& outcome);
    static Payload PayloadOf(const Listed& listed);
    AssetLoad Load(const std::string& address, std::type_index type);
    bool Lists(const std::string& address, std::type_index type) const;
    Routine Read(std::shared_ptr<Part> part, Payload payload, const AssetType* type, std::string address);
    std::vector<std::string> FindByLabel(std::string_view label, std::type_index type) const;
    std::vector<std::string> FindByLabel(std::string_view label, const AssetType* type) const;

    std::filesystem::path _allCatalogues, _catalogueFolder, _lockFile;
    std::optional<FileLock> _inUse;
    std::unique_ptr<PayloadStore> _payloads;
    std::vector<std::pair<std::string, std::shared_ptr<const Kept>>> _catalogues; // by key
    std::unordered_map<std::string_view, Listed> _listed;                         // by address
    std::map<std::pair<std::type_index, std::string>, Loaded> _loaded;            // by type and hash
};

} // namespace Engine
