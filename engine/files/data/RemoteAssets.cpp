/*
 * Loads assets that catalogues list by address and that a PayloadStore keeps on the disk by hash.
 * A catalogue has to be loaded first; End then rebuilds the list of addresses, on which looking
 * up, fetching and loading rely. Fetch brings an asset's payload and those of its dependencies to
 * the disk, while Load reads one payload into memory and shares it until its last Release.
 * Routines send requests and change the members, whereas hashing, parsing and file access mostly
 * run as background tasks, which hand back results through shared objects.
 */
#include "engine/files/RemoteAssets.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/Tasks.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "engine/files/data/AssetType.h"
#include "engine/files/data/PayloadStore.h"
#include "engine/network/Requests.h"

#include <algorithm>

namespace Engine {

namespace {

constexpr int Tries = 2;
// The most that a server may send for each of the two files: 1,024 bytes and 64 MiB.
constexpr std::uint64_t LargestHash = 1 << 10, LargestCatalogue = 64 << 20; // bytes

std::string HashAddress(const std::string& catalogue) { return Replaced(catalogue, ".json", ".hash"); }
// Cuts at the last slash, so "a/b.json" gives "a". Without a slash the text comes back whole.
std::string FolderOf(const std::string& address) { return address.substr(0, address.rfind('/')); }

/// Hashes become names of files.
bool IsHash(const std::string& text) {
    constexpr std::size_t Digits = 64;
    return text.size() == Digits && text.find_first_not_of("0123456789abcdef") == text.npos;
}

// One bad entry refuses the whole catalogue. Later code relies on this: the hash is used as a file
// name, and the size is converted to an unsigned number.
template <class T> Result<T> ReadCatalogueFrom(const std::string& json) {
    Result<T> catalogue = FromJson<T>(json);
    if (!catalogue)
        return catalogue;
    for (const CatalogueEntry& entry : catalogue->entries) {
        if (entry.address.empty() || !IsHash(entry.hash) || entry.size < 0)
            return Error("The asset \"" + entry.address + "\" has no address or payload");
    }
    return catalogue;
}

} // namespace

/// What a background task brings back.
struct RemoteAssets::Outcome {
    std::shared_ptr<const Kept> catalogue;
    // Stands until a task or a reply replaces it, so an outcome without a catalogue has a reason
    // from the start.
    std::string why = "It was not read";
    bool cantBeKept = false;
};

RemoteAssets::RemoteAssets(const std::filesystem::path& folder)
    : _allCatalogues(folder / "catalogues"), _catalogueFolder(_allCatalogues),
      _lockFile(folder / "programs.lock"), _payloads(std::make_unique<PayloadStore>(folder / "payloads")) {}

// Defined here, where PayloadStore is a complete type, as its unique_ptr needs in order to delete
// it.
RemoteAssets::~RemoteAssets() = default;

// The key names the catalogue's file and tells it from others in memory. It is written as a signed
// number, so a hash of 4294967295 gives "-1".
std::string RemoteAssets::CatalogueKey(const std::string& address) {
    std::uint32_t hash = 2166136261; // FNV-1a
    for (const char letter : HashAddress(address))
        hash = (hash ^ std::uint8_t(letter)) * 16777619;
    return std::to_string(std::int32_t(hash));
}

void RemoteAssets::UseCatalogues(const std::string& set) {
    // The list points into the catalogues, so it is emptied together with them. Until the next one
    // is loaded, no address is found.
    _listed.clear();
    _catalogues.clear();
    _catalogueFolder = set.empty() ? _allCatalogues : _allCatalogues / set;
}

AssetLoad RemoteAssets::LoadCatalogue(const std::string& addressOrFile, const std::string& server) {
    // Held from the first catalogue on, so that another program's DropUnlisted can't get the lock
    // alone and delete files that are in use here.
    if (!_inUse)
        _inUse.emplace(_lockFile, FileLock::Kind::Shared);
    const auto part = std::make_shared<Part>();
    const bool isAddress = addressOrFile.find("://") != addressOrFile.npos;
    Runtime::Current().Scene().Routines().Start(isAddress ? FetchCatalogue(part, addressOrFile)
                                                          : ReadCatalogue(part, addressOrFile, server));
    return AssetLoad({part});
}

Routine RemoteAssets::FetchCatalogue(std::shared_ptr<Part> part, std::string address) {
    const auto outcome = std::make_shared<Outcome>();
    const std::string key = CatalogueKey(address);
    for (int attempt = 0; attempt < Tries && !outcome->catalogue; ++attempt) {
        // Both requests are sent before either is awaited, so they run side by side.
        const auto hash =
            Runtime::Current().Requests().Send({.address = HashAddress(address), .largest = LargestHash});
        const auto json =
            Runtime::Current().Requests().Send({.address = address, .largest = LargestCatalogue});
        co_await hash->ended;
        co_await json->ended;
        // The hash's error comes first, and the catalogue's counts when the hash has arrived.
        // Empty means that both have.
        outcome->why = hash->reply ? json->reply.error : hash->reply.error;
        if (!outcome->why.empty())
            break; // only what was damaged is worth another try
        // The path is put together before the task starts, so the task needs none of this object's
        // members.
        co_await Runtime::Current().Tasks().Run([=, file = _catalogueFolder / (key + ".json")] {
            if (ToHex(Sha256(json->reply.body)) != Trimmed(hash->reply.body)) {
                outcome->why = "It was damaged on its way";
                return;
            }
            Result<Kept> catalogue = ReadCatalogueFrom<Kept>(json->reply.body);
            if (!catalogue) {
                outcome->why = catalogue.Why();
                return;
            }
            // Set before writing, so that the copy on the disk still tells where its payloads are
            // served when ReadCatalogue opens it without a server.
            catalogue->server = FolderOf(address);
            const Result<> written = WriteFile(file, ToJson(*catalogue));
            // A catalogue that can't be written isn't used either, and a second download wouldn't
            // help, so the loop ends.
            outcome->cantBeKept = !written;
            if (written)
                outcome->catalogue = std::make_shared<const Kept>(std::move(*catalogue));
            else
                outcome->why = written.Why();
        });
        if (outcome->cantBeKept)
            break;
    }
    End(*part, address, key, *outcome);
}

Routine RemoteAssets::ReadCatalogue(std::shared_ptr<Part> part, std::filesystem::path file,
                                    std::string server) {
    const auto outcome = std::make_shared<Outcome>();
    co_await Runtime::Current().Tasks().Run([=] {
        const Result<std::string> text = ReadFile(file);
        Result<Kept> catalogue = text ? ReadCatalogueFrom<Kept>(*text) : Error(text.Why());
        if (!catalogue) {
            outcome->why = catalogue.Why();
            return;
        }
        // Without a server given, the one that the file itself names stays.
        if (!server.empty())
            catalogue->server = FolderOf(server);
        outcome->catalogue = std::make_shared<const Kept>(std::move(*catalogue));
    });
    // The file's name without its ending serves as the key. A copy kept by FetchCatalogue thus has
    // the same key as its download, and either replaces the other.
    End(*part, file.string(), file.stem().string(), *outcome);
}

void RemoteAssets::End(Part& part, const std::string& source, const std::string& key,
                       const Outcome& outcome) {
    if (outcome.catalogue) {
        // This may free the old catalogue, into which the list still points, so the list is
        // rebuilt below before anything looks at it.
        std::erase_if(_catalogues, [&](const auto& known) { return known.first == key; });
        _catalogues.emplace_back(key, outcome.catalogue);
        _listed.clear();
        for (const auto& [name, catalogue] : _catalogues) {
            for (const CatalogueEntry& entry : catalogue->entries)
                _listed.emplace(entry.address, Listed{&entry, catalogue.get()});
        }
    } else {
        part.why = "The catalogue " + source + " can't be used: " + outcome.why;
        part.cantBeKept = outcome.cantBeKept;
        Log::Error(part.why);
    }
    // Comes last, as whoever waits for the part reads its fields from then on.
    part.ended.Happen();
}

// Copies what it needs, so a routine can go on with the payload after the catalogues have changed.
Payload RemoteAssets::PayloadOf(const Listed& listed) {
    const CatalogueEntry& entry = *listed.entry;
    return {entry.hash, entry.size, listed.catalogue->server + "/payloads/" + entry.hash};
}

// Collects the address and all that it depends on, directly or not. One unlisted dependency fails
// the whole load, though downloads already begun go on.
AssetLoad RemoteAssets::Fetch(const std::string& address) {
    std::vector<std::string_view> needed = {address};
    std::vector<std::shared_ptr<const Part>> parts;
    // Goes by index, since adding to the vector would invalidate iterators.
    for (std::size_t i = 0; i < needed.size(); ++i) { // it grows meanwhile
        const auto found = _listed.find(needed[i]);
        if (found == _listed.end())
            return AssetLoad::Failed("No catalogue lists \"" + std::string(needed[i]) + "\"");
        parts.push_back(_payloads->Get(PayloadOf(found->second)));
        for (const std::string& dependency : found->second.entry->dependencies) {
            // Each address is added once, which also ends circles: if a needs b and b needs a, the
            // list stops at a, b.
            if (std::ranges::find(needed, dependency) == needed.end())
                needed.push_back(dependency);
        }
    }
    return AssetLoad(std::move(parts));
}

void RemoteAssets::SetPatient(bool isPatient) { _payloads->SetPatient(isPatient); }
void RemoteAssets::SetOffline(bool isOffline) { _payloads->SetOffline(isOffline); }
bool RemoteAssets::IsOffline() const { return _payloads->IsOffline(); }
bool RemoteAssets::IsInterrupted() const { return _payloads->IsInterrupted(); }
const std::string& RemoteAssets::WhyNotKept() const { return _payloads->WhyNotKept(); }
void RemoteAssets::GiveUp() { _payloads->GiveUp(); }
void RemoteAssets::SetWaived(bool isWaived) { _payloads->SetWaived(isWaived); }
bool RemoteAssets::IsWaived() const { return _payloads->IsWaived(); }
int RemoteAssets::Waived() const { return _payloads->Waived(); }

bool RemoteAssets::Lists(const std::string& address, std::type_index type) const {
    const auto found = _listed.find(address);
    return found != _listed.end() && AssetTypeOf(type).CanBe(found->second.entry->kind);
}

// Content is shared by type and hash, so two addresses with the same payload get one part. Each
// call counts as a use, to be given back through Release.
AssetLoad RemoteAssets::Load(const std::string& address, std::type_index type) {
    const AssetType& wanted = AssetTypeOf(type);
    const auto found = _listed.find(address);
    if (found == _listed.end() || !wanted.CanBe(found->second.entry->kind))
        return AssetLoad::Failed("No catalogue lists \"" + address + "\" as what was asked for");
    const CatalogueEntry& entry = *found->second.entry;
    Loaded& loaded = _loaded[{type, entry.hash}];
    ++loaded.uses;
    // Starts reading on the first use or after a failure; otherwise the part is shared, even while
    // it is still being read.
    if (!loaded.part || !loaded.part->why.empty()) { // what failed may work by now
        const auto part = std::make_shared<Part>();
        loaded.part = part;
        Runtime::Current().Scene().Routines().Start(Read(part, PayloadOf(found->second), &wanted, address));
        return AssetLoad({part}, entry.name);
    }
    return AssetLoad({loaded.part}, entry.name);
}

// Tries the file on the disk first and turns to the store only if that is missing or damaged.
// Usually the first attempt then fetches and the second reads.
Routine RemoteAssets::Read(std::shared_ptr<Part> part, Payload payload, const AssetType* type,
                           std::string address) {
    // Three states: empty while no sound bytes were found, an error when they were sound but the
    // type couldn't read them, or the content itself.
    const auto content = std::make_shared<std::optional<Result<std::any>>>();
    for (int attempt = 0; attempt < Tries && part->why.empty(); ++attempt) {
        co_await Runtime::Current().Tasks().Run([=, file = _payloads->FileOf(payload)] {
            Result<std::string> bytes = ReadFile(file);
            if (bytes && ToHex(Sha256(*bytes)) == payload.hash)
                *content = type->read(std::move(*bytes), address);
        });
        // Also ends after an error from the type, because fetching the same hash again would bring
        // the same bytes.
        if (*content)
            break;
        // Without this, Get would take the payload for sound, as it was found earlier, and fetch
        // nothing.
        _payloads->Doubt(payload);
        const std::shared_ptr<const Part> fetched = _payloads->Get(payload);
        // Passes the download's progress on once per frame, as the caller holds this part and not
        // the store's.
        for (part->total = payload.size; !fetched->ended.HasHappened(); co_await NextFrame())
            part->received = fetched->received;
        part->why = fetched->why;
        part->cantBeKept = fetched->cantBeKept;
    }
    if (*content && **content) {
        part->content = std::move(***content);
    } else if (part->why.empty()) {
        part->why = *content ? (*content)->Why() : address + " can't be read";
        Log::Error(part->why);
    }
    part->ended.Happen();
}

// Finds the entry by the load's first part, so the load must have one. The last use removes the
// entry, and a later Load reads the file anew.
void RemoteAssets::Release(const AssetLoad& load) {
    const auto loaded = std::ranges::find_if(
        _loaded, [&](const auto& each) { return each.second.part == load._parts.front(); });
    if (loaded != _loaded.end() && --loaded->second.uses == 0)
        _loaded.erase(loaded);
}

// Goes through the catalogues in their order rather than through the list, so an address that two
// of them give this label comes twice. A null type lets all kinds pass.
std::vector<std::string> RemoteAssets::FindByLabel(std::string_view label, const AssetType* type) const {
    std::vector<std::string> addresses;
    for (const auto& [key, catalogue] : _catalogues) {
        for (const CatalogueEntry& entry : catalogue->entries) {
            if (std::ranges::find(entry.labels, label) != entry.labels.end() &&
                (!type || type->CanBe(entry.kind)))
                addresses.push_back(entry.address);
        }
    }
    return addresses;
}

std::vector<std::string> RemoteAssets::FindByLabel(std::string_view label) const {
    return FindByLabel(label, nullptr);
}
std::vector<std::string> RemoteAssets::FindByLabel(std::string_view label, std::type_index type) const {
    return FindByLabel(label, &AssetTypeOf(type));
}

// Deletes nothing while another program holds the lock. The wanted catalogues have to be loaded
// before, since with an empty list all payloads go.
void RemoteAssets::DropUnlisted() {
    // The own shared lock has to go first, or it would stand in the way of the exclusive one.
    _inUse.reset();
    if (const auto alone = FileLock::Try(_lockFile, FileLock::Kind::Alone)) {
        std::set<std::string> hashes;
        for (const auto& [address, listed] : _listed)
            hashes.insert(listed.entry->hash);
        _payloads->KeepOnly(hashes);
        std::error_code missing; // a folder that isn't there holds nothing
        std::vector<std::filesystem::path> others;
        for (const auto& entry : std::filesystem::directory_iterator(_allCatalogues, missing)) {
            // Keeps the folder in use and what lies directly in it. With a set chosen, the other
            // sets and loose files go; without one, that folder is the parent of all entries and
            // they stay.
            if (entry.path() != _catalogueFolder && entry.path().parent_path() != _catalogueFolder)
                others.push_back(entry.path());
        }
        for (const std::filesystem::path& other : others)
            std::filesystem::remove_all(other, missing);
    }
    // The exclusive lock has ended with its block, so the shared one can be taken again.
    _inUse.emplace(_lockFile, FileLock::Kind::Shared);
}

} // namespace Engine
