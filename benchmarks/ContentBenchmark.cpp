/*
 * Times how long content takes to arrive through RemoteAssets. Publish lays out the built content
 * and a large text in a folder, Publisher has ServiceAddresses find a service for it, and Fetch
 * loads the catalogue and then the entries that are wanted. Both measurements share one Publisher,
 * made in the first run that needs it, which isn't counted.
 */
#include "benchmarks/Measure.h"

#include "accounts/web/ServiceAddresses.h"
#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "engine/files/RemoteAssets.h"

#include <memory>
#include <thread>

namespace {

using namespace Engine;
using std::filesystem::path;

constexpr std::size_t Large = 40'000'000;

/// Frames without a pause, as long as it takes.
template <class Condition> void RunUntil(const Condition& condition) {
    // Asked before the first step, so what has already ended costs no frame. There is no limit: a
    // condition that never comes true keeps the program here.
    while (!condition()) {
        Runtime::Current().Step(0.001f);
        std::this_thread::yield();
    }
}

/// One catalogue with the built content, and with a large text besides.
Catalogue Publish(const path& folder, const std::string& large) {
    const path built = FolderOfProgram() / "content";
    std::filesystem::create_directories(folder);
    // Without options this copies the files that lie directly in `payloads`, and no folders below
    // it.
    std::filesystem::copy(built / "payloads", folder / "payloads");
    Catalogue catalogue = *FromJson<Catalogue>(*ReadFile(built / "catalog_main.json"));
    const std::string hash = ToHex(Sha256(large));
    catalogue.entries.push_back(
        {.address = "large", .kind = "text", .hash = hash, .size = std::int64_t(large.size())});
    // Kept as one string, because the hash written beside the catalogue has to be that of exactly
    // these bytes.
    const std::string json = ToJson(catalogue);
    Require(WriteFile(folder / "payloads" / hash, large) && WriteFile(folder / "catalog_main.json", json) &&
                WriteFile(folder / "catalog_main.hash", ToHex(Sha256(json))),
            "The content of the measurement can be written");
    return catalogue;
}

/// A service that serves them.
struct Publisher {
    // The order of these members matters: the folder is emptied first, then the large text is
    // made, and Publish needs both. The runtime comes after them, and the constructor's body uses
    // it.
    const path folder = EmptyFolder();
    const path trial = folder / "trial.json";
    const std::string large = RandomBytes(Large);
    const Catalogue catalogue = Publish(trial.string() + ".content", large);
    Runtime runtime{{.data = folder / "data", .headless = true, .drawing = false}};
    std::string address;

    Publisher() {
        Require(bool(WriteFile(trial, "{}")), "The service of the measurement can be told what to serve");
        const auto services = runtime.Single<Brantor::Utilities::Web::ServiceAddresses>();
        services->Find("", trial.string());
        RunUntil([&] { return services->Ready().HasHappened(); });
        address = services->Content() + "/files/content/catalog_main.json";
    }
    static path EmptyFolder() {
        const path folder = std::filesystem::temp_directory_path() / "vitrane-bench-content";
        std::filesystem::remove_all(folder);
        return folder;
    }
    /// Each time as a new program would.
    template <class Condition> void Fetch(const Condition& isWanted) const {
        // Nothing here empties `assets`, so a later run meets what an earlier one left. The
        // comparison with the disk therefore removes it between its runs.
        RemoteAssets assets(folder / "assets");
        const AssetLoad loaded = assets.LoadCatalogue(address);
        RunUntil([&] { return loaded.HasEnded(); });
        // All are asked for before the first is awaited, so that they can be under way together.
        std::vector<AssetLoad> loads;
        for (const CatalogueEntry& entry : catalogue.entries) {
            if (isWanted(entry))
                loads.push_back(assets.Fetch(entry.address));
        }
        for (const AssetLoad& load : loads) {
            RunUntil([&] { return load.HasEnded(); });
            Require(load.HasSucceeded(), "The content of the measurement arrives");
        }
    }
};

const Measurements measurements([] {
    std::unique_ptr<Publisher> made; // only if something here is wanted
    const auto publisher = [&]() -> Publisher& {
        if (!made)
            made = std::make_unique<Publisher>();
        return *made;
    };
    Measure("content: the sample is checked", {100, Yardstick::Driver},
            [&] { publisher().Fetch([](const CatalogueEntry& entry) { return entry.address != "large"; }); });
    Compare(
        "content: 40 MB against writing them to the disk", 2.5,
        [&] { std::filesystem::remove_all(publisher().folder / "assets"); },
        [&] {
            Require(bool(WriteFile(publisher().folder / "assets/plain", publisher().large)),
                    "The disk takes 40 MB");
        },
        [&] { publisher().Fetch([](const CatalogueEntry& entry) { return entry.address == "large"; }); });
    // The runtime has its data in this folder, so it ends before the folder is emptied.
    made.reset();
    Publisher::EmptyFolder();
});

} // namespace
