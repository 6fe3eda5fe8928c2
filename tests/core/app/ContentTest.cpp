/*
 * Runs the program against served content and checks that it is fetched once, kept on the disk,
 * replaced by updates and mended after kills, damage, wrong replies and a full disk. Publish gives
 * one asset a text with the content's number, so TextOf tells which content is in use. A start
 * opens the program with a trial, which can delay or falsify replies, and waits for a module or
 * for the dialogue that gives up. Tests restart before they start again over the same folder. The
 * tests of products look at which catalogues each product fetches and lists.
 */
#include "accounts/settings/PlayerRegistry.h"
#include "core/AppModule.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Text.h"
#include "engine/files/FileLock.h"
#include "engine/input/Input.h"
#include "tests/ApplicationTest.h"
#include "tests/FullDisk.h"
#include "tests/ServedContent.h"
#include "tests/TemporaryFolder.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>
#include <set>

using namespace Engine;
using namespace Brantor;
using Names = std::vector<std::string>;

namespace {

constexpr const char* Changing = "Assets/Items.xml"; // other content with each number

// A trial in which the payload with this hash is answered with a text that does not fit the hash.
std::string WrongPayloads(const std::string& hash) {
    return R"({"/files/content/payloads/)" + hash + R"(": {"reply": "something else"}})";
}

/// Content and settings, while files still go to their places.
void CopyMoment(const std::filesystem::path& from, const std::filesystem::path& to) {
    // A file may be moved away between being listed and being copied, which makes the copy fail.
    // Each new try begins with an empty folder, so that nothing of a failed one stays in the
    // result.
    std::error_code moved;
    do {
        std::filesystem::remove_all(to);
        std::filesystem::create_directory(to);
        std::filesystem::copy(from / "content", to / "content", std::filesystem::copy_options::recursive,
                              moved);
    } while (moved);
    if (std::filesystem::exists(from / "settings.json"))
        std::filesystem::copy(from / "settings.json", to / "settings.json");
}

} // namespace

class ContentTest : public ApplicationTest {
protected:
    // Number 7 is out before the body of a test runs, so publishing 8 later makes an update.
    ContentTest() {
        _content.AddBuilt();
        Publish(7);
    }

    void Publish(int number) {
        _content.Add({.address = Changing, .kind = "text"}, "content " + std::to_string(number));
        _content.Publish(number);
    }
    // Does not wait, so that a test can act while the program is still starting. The modules of
    // the last start have to go first, or HasBegun would be true at once.
    void Begin(const std::string& trial = "{}") {
        SetTrial(trial);
        modules.clear();
        Open({.service = "", .trial = TrialFile().string()});
    }
    // Giving up counts as well, or waiting for a start without usable content would only end with
    // the time allowed.
    bool HasBegun() { return !modules.empty() || HasGivenUp(); }
    /// Until a module is there or never will be. Returns what of the content was asked for, sorted, since
    /// files are fetched side by side.
    Names Start(const std::string& trial = "{}") {
        // The record goes on over restarts. What was there before this start is cut off by its
        // count, which has to happen before sorting mixes old and new.
        const std::size_t before = ContentRequests().size();
        Begin(trial);
        EXPECT_TRUE(WaitUntil([&] { return HasBegun(); }));
        Names requests = ContentRequests();
        requests.erase(requests.begin(), requests.begin() + long(before));
        std::sort(requests.begin(), requests.end());
        return requests;
    }
    // Only what is kept on the disk can serve here, so reaching the login shows that it is
    // complete enough to start with.
    void StartOffline() {
        Restart();
        modules.clear();
        Open({.service = "none"});
        EXPECT_TRUE(WaitUntil([&] { return HasBegun(); }));
        EXPECT_EQ(modules, std::vector{AppModule::Login});
    }
    // Takes what follows the common beginning up to the closing quote:
    // "/files/content/payloads/ab" gives "payloads/ab". Requests to other paths, such as
    // /api/dynamic-links/, are left out.
    Names ContentRequests() {
        Names names;
        const std::string record = Recorded(), begin = R"("path":"/files/content/)";
        for (std::size_t at = record.find(begin); at != record.npos; at = record.find(begin, at)) {
            at += begin.size();
            names.push_back(record.substr(at, record.find('"', at) - at));
        }
        return names;
    }
    /// By the dialogue that only leads out of the program.
    bool HasGivenUp() {
        // There may be no dialogue yet early in a start. One that is shown over the loading screen
        // does not count.
        const Handle<DialogueUIManager> dialogue = DialogueUIManager::Instance();
        return dialogue && dialogue->_IsActive() && !LoadingUIManager::Instance()->Object().IsActive();
    }
    // If the load ends without handing over a text, the result is empty and the caller's
    // comparison fails.
    std::string TextOf(const std::string& address) {
        std::string text;
        const Running load = Scene().Routines().Start(RemoteContentLoader::LoadAsset<std::string>(
            address, [&](const std::string& content) { text = content; }));
        EXPECT_TRUE(WaitUntil([&] { return load.HasEnded(); }));
        return text;
    }
    // Payloads are kept under their hash, so a test can damage or remove that of a single asset.
    std::filesystem::path Kept(const std::string& hash) const { return Folder() / "content/payloads" / hash; }

    ServedContent _content{ContentToServe()};
};

TEST_F(ContentTest, ComesWithTheFirstStartAndStays) {
    const Names requests = Start();
    EXPECT_EQ(TextOf(Changing), "content 7");
    // A set drops what is there twice, so equal sizes mean that each file was asked for once.
    EXPECT_EQ(std::set(requests.begin(), requests.end()).size(), requests.size()) << "nothing twice";
    EXPECT_EQ(PlayerRegistry::GetBundlesBuildNumber(), 7);
    EXPECT_EQ(PlayerRegistry::GetBundlesCount(), 1);
    EXPECT_NE(PlayerRegistry::GetBundleHash("0"), "");

    Restart();
    // The service can be reached this time too, but with everything kept there is nothing to ask
    // it for.
    EXPECT_EQ(Start(), Names());

    StartOffline();
    EXPECT_EQ(TextOf(Changing), "content 7");
}

TEST_F(ContentTest, IsMadeGoodAfterAProgramWasKilled) {
    // What lies on the disk at some moment is what a program leaves that is killed then.
    const TemporaryFolder moments;
    // The paths and the settings' text together. A file that comes, goes or moves makes a new
    // state; one that only grows does not.
    const auto stateOfDisk = [&] {
        std::string state;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Folder() / "content"))
            state += entry.path().string() + "\n";
        const Result<std::string> settings = ReadFile(Folder() / "settings.json");
        return state + (settings ? *settings : "");
    };
    for (const int number : {7, 8}) { // the first start, then an update
        Publish(number);
        // The announcement is on the disk before anything has been fetched.
        Begin(R"({"/api/dynamic-links/": {"delay": 0.1}})");
        ASSERT_TRUE(WaitUntil([&] { return Services().Ready().HasHappened(); }));
        // Held for the whole round, so that the service lasts through the restarts below. Those
        // run in other folders and are given its address.
        const FileLock lastingService(Folder() / "service/programs.lock", FileLock::Kind::Shared);
        // The iterator in stateOfDisk throws if the folder is missing, and the first look may come
        // before the program has made it. In the second round it is there already, which is no
        // error.
        std::filesystem::create_directory(Folder() / "content");
        std::vector<std::filesystem::path> kept;
        std::string last;
        // The condition is asked again and again while the program runs, so it also serves to copy
        // each new state as it is seen.
        ASSERT_TRUE(WaitUntil([&] {
            if (const std::string state = stateOfDisk(); state != last) {
                last = state;
                kept.push_back(moments / (std::to_string(number) + "-" + std::to_string(kept.size())));
                CopyMoment(Folder(), kept.back());
            }
            return HasBegun();
        }));
        ASSERT_GE(kept.size(), 4u); // a quick disk shows fewer

        SetTrial("{}");
        const std::string service(Trimmed(*ReadFile(Folder() / "service/address")));
        const std::size_t count = std::min<std::size_t>(kept.size(), 10);
        for (std::size_t i = 0; i < count; ++i) {
            // Picks up to ten moments, evenly from the first to the last: of 28, i * 27 / 9 takes
            // 0, 3, 6 and so on to 27. The check for four above also keeps count - 1 from being
            // zero.
            const std::filesystem::path& moment = kept[i * (kept.size() - 1) / (count - 1)];
            Restart(moment);
            // In the first round a moment may hold no content yet, so a start without the service
            // is only asked of the update.
            if (number == 8) { // the old content or the new one
                StartOffline();
                const std::string text = TextOf(Changing);
                EXPECT_TRUE(text == "content 7" || text == "content 8") << text << moment;
                Restart();
            }
            modules.clear();
            Open({.service = service});
            EXPECT_TRUE(WaitUntil([&] { return HasBegun(); }));
            EXPECT_EQ(TextOf(Changing), "content " + std::to_string(number)) << moment;
        }
        // Back from the copies to the folder that has content 7 by now, so that the second round
        // is an update.
        Restart(Folder());
    }
}

TEST_F(ContentTest, DamagedFilesAreFetchedAgain) {
    Start();
    const std::string hash = _content.HashOf(Changing);
    // As long as the right text, so the size alone can't give it away.
    ASSERT_TRUE(WriteFile(Kept(hash), "c0ntent 7"));
    Restart();
    EXPECT_EQ(Start(), Names{"payloads/" + hash});
    EXPECT_EQ(TextOf(Changing), "content 7");

    // Once on the way
    std::filesystem::remove(Kept(hash));
    Restart();
    const std::size_t before = ContentRequests().size();
    Begin(WrongPayloads(hash));
    // The wrong reply has to be asked for before the trial is emptied, or the first try would
    // already succeed.
    ASSERT_TRUE(WaitUntil([&] { return ContentRequests().size() > before; }));
    SetTrial("{}");
    ASSERT_TRUE(WaitUntil([&] { return HasBegun(); }));
    EXPECT_EQ(TextOf(Changing), "content 7");
    // One request for the wrong reply and one for the right one; nothing else was missing.
    EXPECT_EQ(ContentRequests().size(), before + 2);

    // And always
    std::filesystem::remove(Kept(hash));
    Restart();
    Start(WrongPayloads(hash));
    EXPECT_TRUE(HasGivenUp());
    EXPECT_TRUE(TakeErrors().back().ends_with("path not found: " + std::string(Changing)));
    Click("Exit");
    EXPECT_TRUE(runtime->IsQuitting());

    // The next start needs only what is missing.
    Restart();
    // The catalogue is asked for again after the failed start, but of the payloads only the one
    // that never arrived whole.
    EXPECT_EQ(Start(), (Names{"catalog_main.hash", "catalog_main.json", "payloads/" + hash}));
    EXPECT_EQ(modules, std::vector{AppModule::Login});
}

TEST_F(ContentTest, TheOldOneStaysUntilTheNewOneCanBeHad) {
    Start();
    const std::string old = _content.HashOf(Changing);
    Publish(8);
    Restart();
    // With this reply failing, the start asks for no content at all and goes on with number 7.
    EXPECT_EQ(Start(R"({"/api/dynamic-links/": {"status": 500}})"), Names());
    EXPECT_EQ(TextOf(Changing), "content 7");
    Restart();
    Start();
    EXPECT_EQ(TextOf(Changing), "content 8");
    // Once number 8 is in use, the payload that only number 7 needed is gone from the disk.
    EXPECT_FALSE(std::filesystem::exists(Kept(old)));
}

TEST_F(ContentTest, AFailedUpdateLeavesTheOldOneInUse) {
    Start();
    Publish(8);
    const std::string payload = "payloads/" + _content.HashOf(Changing);
    const std::string endless(2000, '0'); // for what these may be
    // Each trouble is the inside of a JSON object, put behind the file's path in the trial. The
    // first case becomes {"/files/content/catalog_main.json": {"status": 500}}.
    const struct {
        std::string file, trouble;
    } cases[] = {
        {"catalog_main.json", R"("status": 500)"},
        {"catalog_main.json", R"("status": 404)"},
        {"catalog_main.json", R"("reply": "{")"},
        {"catalog_main.hash", R"("reply": ")" + endless + "\""},
        {payload, R"("status": 500)"},
        {payload, R"("reply": ")" + endless + "\""},
    };
    for (const auto& [file, trouble] : cases) {
        Restart();
        Start(R"({"/files/content/)" + file + R"(": {)" + trouble + "}}");
        EXPECT_EQ(modules, std::vector{AppModule::Login}) << file << trouble;
        EXPECT_EQ(TextOf(Changing), "content 7") << file << trouble;
        // One failed update is told once, however many files it concerned. Taking the errors also
        // clears them for the next case.
        EXPECT_EQ(TakeErrors().size(), 1u) << file << trouble;
        // The failed update must not have spoilt what is on the disk either, which a start without
        // the service shows.
        StartOffline();
        EXPECT_EQ(TextOf(Changing), "content 7") << file << trouble;
    }
    Restart();
    Start();
    EXPECT_EQ(TextOf(Changing), "content 8");
}

TEST_F(ContentTest, WithoutAnyTheProgramCanOnlyBeLeft) {
    // An empty folder for catalogues must not pass for content that is there.
    std::filesystem::create_directories(runtime->RemoteAssets().CatalogueFolder());
    Open({.service = "none"});
    ASSERT_TRUE(WaitUntil([&] { return HasGivenUp(); }));
    RunFor(1);
    Click("Exit");
    EXPECT_TRUE(runtime->IsQuitting());
    EXPECT_TRUE(modules.empty());
}

TEST_F(ContentTest, ADeviceWithoutAPlaceForItIsTold) {
    ASSERT_TRUE(WriteFile(Folder() / "content/payloads", "")); // a file in the folder's place
    Start();
    EXPECT_TRUE(HasGivenUp());
    const std::string text = DialogueUIManager::Instance()->Object().FindInChildren<Label>()->Text();
    // Names the folder and ends with the system's own reason, which is this one when a file stands
    // where a folder is needed.
    EXPECT_EQ(text, "The content can\u2019t be kept in " + Folder().string() + ": Not a directory");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(ContentTest, WhatAFullDiskLacksComesWithTheRoom) {
    const FullDisk disk(64);
    if (!disk)
        GTEST_SKIP() << "Only root can mount a disk";
    Start();
    // A second set of assets that keeps its files on the small disk. It takes its catalogues from
    // the program's folder, where the start above has put them.
    RemoteAssets assets(disk / "content");
    assets.SetPatient(true);
    for (const auto& entry : std::filesystem::directory_iterator(runtime->RemoteAssets().CatalogueFolder())) {
        const AssetLoad catalogue = assets.LoadCatalogue(entry.path().string());
        ASSERT_TRUE(WaitUntil([&] { return catalogue.HasEnded(); }));
    }
    std::filesystem::create_directories(disk / "content/payloads");
    // Only now, since the catalogues and the folder for payloads need room themselves. What is
    // left to fail is the payload alone.
    disk.Fill();
    const AssetLoad load = assets.Fetch(Changing);
    ASSERT_TRUE(WaitUntil([&] { return assets.IsInterrupted(); }));
    EXPECT_EQ(assets.WhyNotKept(), NoRoom);
    EXPECT_EQ(TakeErrors().size(), 1u);
    disk.MakeRoom();
    // The same load goes on by itself once there is room; nobody asks for the asset again. An
    // empty reason then means that it succeeded.
    ASSERT_TRUE(WaitUntil([&] { return load.HasEnded(); }));
    EXPECT_EQ(load.Why(), "");
    EXPECT_EQ(assets.WhyNotKept(), "");
}

TEST_F(ContentTest, CanBeRepairedWhileTheProgramHangs) {
    Start();
    Restart();
    Begin(R"({"/files/content/payloads/": {"delay": 10}})");
    std::filesystem::remove(Kept(_content.HashOf(Changing))); // so that it hangs
    // Both keys go down before one frame and up before the next, so the program sees them held
    // together, and a second press counts as a new one.
    const auto press = [&] {
        for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
            for (const Key key : {Key::Control, Key::F5})
                runtime->Input().Feed({.kind = kind, .key = key});
            Frame();
        }
    };
    ASSERT_TRUE(WaitUntil([&] { return bool(DialogueUIManager::Instance()); }));
    RunFor(1);
    press();
    Click("No");
    RunFor(1);
    // Declining closes the dialogue and leaves the start hanging as before, so the keys can bring
    // the question up again.
    EXPECT_FALSE(DialogueUIManager::Instance()->_IsActive());
    press();
    Click("Yes");
    EXPECT_TRUE(runtime->ShallRestart());
    Restart();
    Start();
    EXPECT_EQ(TextOf(Changing), "content 7");
}

using ProductsTest = ApplicationTest;

TEST_F(ProductsTest, FetchTheCataloguesThatTheyNeed) {
    const struct {
        ProductType product;
        int catalogues;
    } cases[] = {{ProductType::windows, 4},
                 {ProductType::vr_windows, 5},
                 {ProductType::vr_android, 4},
                 {ProductType::ios, 3}};
    const TemporaryFolder folder;
    for (const auto& [product, catalogues] : cases) {
        // A folder for each product, so that the count is not mixed with what another one fetched.
        Restart(folder / std::string(NameOf(product)));
        modules.clear();
        Open({.product = product, .service = ""});
        ASSERT_TRUE(WaitUntil([&] { return !modules.empty(); })) << NameOf(product);
        EXPECT_EQ(PlayerRegistry::GetBundlesCount(), catalogues) << NameOf(product);
    }
}

TEST_F(ProductsTest, FetchWhatOthersLeftOutOverTheSameData) {
    // Restarts without naming a folder, so each product finds what the one before it left.
    const auto start = [this](ProductType product, const std::string& service = "") {
        Restart();
        modules.clear();
        Open({.product = product, .service = service});
        ASSERT_TRUE(WaitUntil([&] { return !modules.empty(); })) << NameOf(product);
    };
    // Tells by a label whether the catalogues in use list an asset that Windows has and Android
    // does without.
    const auto listsScan = [this] {
        return !runtime->RemoteAssets().FindByLabel<TextAsset>("DefaultDICOMThumbnails").empty();
    };
    start(ProductType::android);
    EXPECT_FALSE(listsScan());
    start(ProductType::windows, "none"); // with what is there
    EXPECT_FALSE(listsScan());
    // The content's number has not changed since the Android start, yet the catalogue that was
    // left out then must be fetched now.
    start(ProductType::windows);
    EXPECT_TRUE(listsScan());
    const std::filesystem::path kept = runtime->RemoteAssets().CatalogueFolder();
    start(ProductType::windows, "none");
    EXPECT_TRUE(listsScan());
    start(ProductType::android);
    // The catalogue is still on the disk, but Android must not list what is in it.
    EXPECT_FALSE(listsScan());
    EXPECT_EQ(runtime->RemoteAssets().CatalogueFolder(), kept) << "nothing was fetched anew";
}
