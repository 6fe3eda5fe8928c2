/*
 * Runs the asset store against a service that the test starts, and compares what the store lists,
 * what lies on disk and what the service was asked. A test starts the service, signs a user in,
 * saves files locally and then uploads, downloads or imports them through helpers that wait for a
 * single outcome. SetTrial makes chosen requests fail, lag or break off, and an empty trial ends
 * that. Another device is played by requests that go past the store, which therefore doesn't hear
 * of them. The listing and form tests at the end need no service.
 */
#include "accounts/files/PostFileForm.h"
#include "accounts/files/UserAssetsManager.h"
#include "accounts/files/cloud/CloudListing.h"
#include "core/Session.h"
#include "engine/files/Gzip.h"
#include "engine/network/WebSocket.h"
#include "multiuser/wire/RoomMessages.h"
#include "tests/ApplicationTest.h"

using namespace Engine;
using Existing = UserAssetsManager::Existing;
using State = CloudFileTaskState;

/// A user's files with the service that keeps their copies.
class CloudFilesTest : public ApplicationTest {
protected:
    UserAssetsManager& Store() { return *UserAssetsManager::Instance(); }

    // Sets the email, the key and the user's folder before Initialize, so that the store starts
    // with the new user's values. It doesn't wait, which lets a test change users while work is
    // still under way. An empty user gets an empty key.
    void Enter(const std::string& user, Action<> onComplete = {}) {
        PlayerRegistry::SetEmail(user);
        PlayerRegistry::SetAccountKey(user.empty() ? "" : KeyTo(user));
        Brantor::Session::Current().InitializeUserPath(user);
        Store().Initialize(std::move(onComplete));
    }
    void SignIn(const std::string& user) {
        bool ended = false;
        Enter(user, [&] { ended = true; });
        ASSERT_TRUE(WaitUntil([&] { return ended; }));
    }
    // Replaces a file of the same name, so a second Save plays the user changing his work. The
    // metadata is "about " and the text. If the store reports no file, an empty AssetFile comes
    // back.
    AssetFile Save(const std::string& name, const std::string& text,
                   std::optional<std::string> resources = {}) {
        std::optional<AssetFileTaskData> saved;
        Store().AddLocalAssetFile(
            name, Type,
            {[text](const AssetFileContent::Take& take) { return take(text); }, "about " + text, resources},
            [&](const AssetFileTaskData& data) { saved = data; }, Existing::Replace);
        EXPECT_TRUE(WaitUntil([&] { return saved.has_value(); }));
        return saved->_AssetFile.value_or(AssetFile());
    }
    /// Begins it and waits for what becomes of it.
    CloudFileTaskData Outcome(const std::function<void(UserAssetsManager::OnCloudFile)>& begin) {
        // A list and not a flag, so that a callback that comes twice is counted.
        std::vector<CloudFileTaskData> outcomes;
        begin([&](const CloudFileTaskData& data) { outcomes.push_back(data); });
        EXPECT_TRUE(WaitUntil([&] { return !outcomes.empty(); }));
        // A wrong second call may come later than the first, so it gets some time to show up
        // before the count is checked.
        RunFor(0.1f);
        EXPECT_EQ(outcomes.size(), 1u) << "told once";
        return outcomes.at(0);
    }
    CloudFileTaskData Upload(const AssetFile& file, Existing existing = Existing::Keep) {
        return Outcome([&](auto onEnd) { Store().AddCloudFile(file, onEnd, existing); });
    }
    CloudFileTaskData Download(const FileData& file, Existing existing = Existing::Keep) {
        return Outcome([&](auto onEnd) { Store().DownloadFile(file, onEnd, existing); });
    }
    CloudFileTaskData Import(const std::string& hash, Existing existing = Existing::Keep) {
        return Outcome([&](auto onEnd) { Store().DownloadFileFromHash(hash, onEnd, existing); });
    }
    // A file that can't be read gives "nothing", which keeps a missing file apart from an empty
    // one.
    std::string OnDisk(const std::string& user, const std::string& file) {
        const Result<std::string> text = ReadFile(Folder() / user / "Scenes" / file);
        return text ? *text : "nothing";
    }
    /// Each with "local", "cloud" or "both".
    std::vector<std::string> Listed() { return Described(Store().EnumerateAllFilesByType(Type, 0, 100)); }
    // What is neither only local nor only remote is in both places. Only a remote entry takes its
    // name from _FileData, the others from _AssetFile.
    static std::vector<std::string> Described(const std::vector<CommonFile>& files) {
        std::vector<std::string> listed;
        for (const CommonFile& file : files)
            listed.push_back(file._IsLocal()    ? file._AssetFile->_Name + " local"
                             : file._IsRemote() ? file._FileData->name + " cloud"
                                                : file._AssetFile->_Name + " both");
        return listed;
    }
    using Texts = std::vector<std::string>;
    // Files of this type lie in the "Scenes" folder, where OnDisk looks for them.
    static constexpr const char* Type = "anatomy_scene";
};

// Follows one share hash from its owner to another user. The first user's name has "+", "/" and
// "@" in it, characters with a meaning in addresses and paths, so it has to survive being put into
// both.
TEST_F(CloudFilesTest, OneUserGetsAnothersFileByItsCode) {
    StartService();
    SignIn("a+b/c@example.org");
    std::int64_t occupied = 0;
    Store().OnStorageUpdated.Add([&](std::int64_t size) { occupied = size; });
    const CloudFileTaskData sent = Upload(Save("Zoë 1.2", "scene", "pictures"));
    ASSERT_EQ(sent._State, State::Success) << sent._Message;
    // The size isn't in bytes: these few bytes already count as 1.
    EXPECT_EQ(occupied, 1);
    EXPECT_EQ(Listed(), Texts{"Zoë 1.2 both"});
    const std::string hash = sent._FileData->unique_hash;

    SignIn("you");
    EXPECT_EQ(Listed(), Texts{});
    EXPECT_EQ(Import(hash)._State, State::Success);
    EXPECT_EQ(OnDisk("you", "Zoë 1.2"), "scene");
    EXPECT_EQ(OnDisk("you", "Zoë 1.2.metadata"), "about scene");
    EXPECT_EQ(OnDisk("you", "Zoë 1.2.res"), "pictures");
    EXPECT_EQ(Listed(), Texts{"Zoë 1.2 local"});

    // The same name with other content now stands in the way. Without Replace the import has to
    // leave it alone and still tell the name of the file that clashed.
    Save("Zoë 1.2", "own work");
    const CloudFileTaskData clash = Import(hash);
    EXPECT_EQ(clash._State, State::NameExistsError);
    EXPECT_EQ(clash._FileData->name, "Zoë 1.2");
    EXPECT_EQ(OnDisk("you", "Zoë 1.2"), "own work");
    EXPECT_EQ(Import(hash, Existing::Replace)._State, State::Success);
    EXPECT_EQ(OnDisk("you", "Zoë 1.2"), "scene");
    // Blanks, tabs and line ends around a hash are ignored.
    EXPECT_EQ(Import(" \t" + hash + " \r\n", Existing::Replace)._State, State::Success) << "from a message";
    EXPECT_EQ(Import("unknown")._Message, "No file has this share hash");
    // A service that fails has to give another message than a hash that nobody knows, or the user
    // would throw away a good hash.
    SetTrial(R"({"/api/nuvelta/files": {"status": 500}})");
    EXPECT_EQ(Import(hash)._Message, "QX0370");
    SetTrial("{}");

    std::string streamed;
    Store().StreamFileFromHash(hash, [&](const Result<CloudFileContentRef>& content) {
        // The document comes as it is, but its resources come compressed and have to be unpacked
        // by whoever streams them.
        streamed = (*content)->file + *Gunzipped(*(*content)->additional_resources);
    });
    EXPECT_TRUE(WaitUntil([&] { return !streamed.empty(); }));
    EXPECT_EQ(streamed, "scenepictures");
}

// Replacing has two places where a file could get lost, the service and the disk. The test breaks
// both ways first and then lets them succeed.
TEST_F(CloudFilesTest, AnOldVersionGoesOnlyWhenTheNewOneIsThere) {
    StartService();
    SignIn("me");
    const CloudFileTaskData old = Upload(Save("Hand", "old"));
    const AssetFile changed = Save("Hand", "new");
    // The upload had made one "both" entry. Saving other content under the name splits it into a
    // local and a cloud entry.
    EXPECT_EQ(Listed(), (Texts{"Hand local", "Hand cloud"})) << "they differ now";
    EXPECT_EQ(Upload(changed)._Message, "QX0371");

    // The upload gets an error for a reply and the downloaded content breaks off early. Neither
    // may cost the user the "new" text on his disk, although both were allowed to replace.
    SetTrial(R"({"/api/nuvelta/files/me": {"status": 500}, "/files/nuvelta_files": {"cut": 2}})");
    EXPECT_EQ(Upload(changed, Existing::Replace)._State, State::ServerError);
    EXPECT_EQ(Download(*old._FileData, Existing::Replace)._State, State::ServerError);
    EXPECT_EQ(OnDisk("me", "Hand"), "new");

    SetTrial("{}");
    EXPECT_EQ(Download(*old._FileData)._Message, "Already Exists");
    EXPECT_EQ(Upload(changed)._Message, "QX0371") << "it had arrived, though its reply was lost";
    const CloudFileTaskData replaced = Upload(changed, Existing::Replace);
    ASSERT_EQ(replaced._State, State::Success);
    const std::string requests = Recorded();
    // Compares the last request of each kind: the DELETE of the old version has to come after the
    // POST of the new one. The other way round, a failed upload would leave the user with neither.
    EXPECT_GT(requests.rfind(R"("method":"DELETE")"), requests.rfind(R"("method":"POST")"));
    SignIn("me");
    EXPECT_EQ(Listed(), (Texts{"Hand local", "Hand cloud"})) << "nobody remembers that they are alike";
    EXPECT_EQ(Store().EnumarateCloudFilesByType(Type).at(0).unique_hash, replaced._FileData->unique_hash);
    EXPECT_EQ(Import(old._FileData->unique_hash)._State, State::ServerError) << "it has gone";

    // Downloading ties the local file to the cloud file again, so the two entries become one.
    EXPECT_EQ(Download(Store().EnumarateCloudFilesByType(Type).at(0), Existing::Replace)._State,
              State::Success);
    EXPECT_EQ(Listed(), Texts{"Hand both"});
    // Deleting the local file leaves the cloud copy, and the entry turns from "both" into "cloud".
    // The cloud copy needs a deletion of its own.
    ASSERT_TRUE(Store().DeleteLocalAssetFile("Hand", Type));
    EXPECT_EQ(Listed(), Texts{"Hand cloud"});
    bool deleted = false;
    Store().DeleteCloudFile("Hand", Type, [&](const Result<>& result) { deleted = bool(result); });
    EXPECT_TRUE(WaitUntil([&] { return deleted; }));
    EXPECT_EQ(Listed(), Texts{});
    EXPECT_EQ(Store()._CloudStorageSize(), 0);
}

// A deletion has to succeed even if the service has lost the file already, or the entry would stay
// in the list for good.
TEST_F(CloudFilesTest, WhatAnotherDeviceHasDeletedCanStillBeRemoved) {
    StartService();
    SignIn("me");
    const FileData hand = *Upload(Save("Hand", "scene"))._FileData;
    const std::int64_t occupied = Store()._CloudStorageSize();
    // Makes sure that the 0 at the end is a change and not the value from the start.
    EXPECT_GT(occupied, 0);
    bool isGone = false, isRemoved = false;
    // Goes straight to the service, as another device would. The store isn't told and goes on
    // listing the file as "both".
    Scene().Routines().Start(CloudRequests::Delete(
        hand.unique_hash, [&](const Result<CloudRequests::Deletion>& reply) { isGone = bool(reply); }));
    ASSERT_TRUE(WaitUntil([&] { return isGone; }));
    EXPECT_EQ(Listed(), Texts{"Hand both"});

    Store().DeleteCloudFile("Hand", Type, [&](const Result<>& result) { isRemoved = bool(result); });
    EXPECT_TRUE(WaitUntil([&] { return isRemoved; }));
    EXPECT_EQ(Listed(), Texts{"Hand local"});
    // The size may follow later than the callback, so it is waited for.
    EXPECT_TRUE(WaitUntil([&] { return Store()._CloudStorageSize() == 0; }));
}

// Replace only covers the version that the user has been told about. If another device puts a
// newer one in its place meanwhile, the store has to refuse and show that one first.
TEST_F(CloudFilesTest, TwoDevicesOfOneUserLoseNothing) {
    StartService();
    SignIn("me");
    // Uploads past the store and gives the new hash, or "refused". The hash in replaces names the
    // version that this upload is meant to take the place of; an empty one replaces nothing.
    const auto fromOther = [this](const std::string& text, const std::string& replaces = "") {
        std::string hash;
        Scene().Routines().Start(CloudRequests::Upload(
            "me", {.file = text, .name = "Knee", .thumbnail = "x", .file_type = Type, .replaces = replaces},
            [&](const Result<ResultPostFileData>& reply) { hash = reply ? reply->unique_hash : "refused"; },
            {}));
        EXPECT_TRUE(WaitUntil([&] { return !hash.empty(); }));
        return hash;
    };
    const std::string first = fromOther("theirs");
    EXPECT_EQ(Listed(), Texts()) << "this one hasn't heard of it";
    const AssetFile mine = Save("Knee", "mine");
    // The store doesn't know of the other file, so the refusal comes from the service. The outcome
    // carries the file that is in the way, which is the one a later Replace agrees to lose.
    const CloudFileTaskData clash = Upload(mine);
    EXPECT_EQ(clash._Message, "QX0371");
    ASSERT_TRUE(clash._FileData);
    EXPECT_EQ(clash._FileData->unique_hash, first);

    const std::string second = fromOther("theirs, too", first); // while the user thinks about it
    const CloudFileTaskData again = Upload(mine, Existing::Replace);
    EXPECT_EQ(again._State, State::NameExistsError) << "nobody has agreed to lose that one";
    EXPECT_EQ(again._FileData->unique_hash, second);
    // The last refusal has shown the second version, so the same call now goes through.
    EXPECT_EQ(Upload(mine, Existing::Replace)._State, State::Success);
    EXPECT_EQ(Listed(), Texts{"Knee both"});
    // The second version has just been replaced, so an upload that still names it comes too late.
    EXPECT_EQ(fromOther("late", second), "refused");

    const std::string own = Store().EnumarateCloudFilesByType(Type).at(0).unique_hash;
    // Puts another version in place of the store's own without its knowledge. The store still
    // believes in the hash in own.
    const std::string last = fromOther("last", own);
    bool isRemoved = false;
    Store().DeleteCloudFile("Knee", Type, [&](const Result<>& result) { isRemoved = bool(result); });
    ASSERT_TRUE(WaitUntil([&] { return isRemoved; }));
    // The deletion is for the hash the store knew. The newer version stays and turns up in the
    // list without a new sign-in.
    EXPECT_TRUE(WaitUntil([&] { return Listed() == Texts{"Knee local", "Knee cloud"}; }))
        << "only what this device knew has gone";
    EXPECT_EQ(Store().EnumarateCloudFilesByType(Type).at(0).unique_hash, last);
}

TEST_F(CloudFilesTest, FilesOfOneNameGoOneByOne) {
    // The reply is JSON inside a JSON string, where a raw line break isn't allowed. The breaks of
    // this literal are therefore turned into blanks before it is used.
    const char* const listing =
        R"({"/api/nuvelta/files/me": {"reply": "{\"status\":200,\"data\":{\"total\":2,\"data\":[
        {\"name\":\"Knee\",\"file_type\":\"anatomy_scene\",\"unique_hash\":\"old\"},
        {\"name\":\"Knee\",\"file_type\":\"anatomy_scene\",\"unique_hash\":\"new\"}]}}"},
        "/api/nuvelta/files/new": {"reply": "{\"status\":200}"}})";
    StartService(Replaced(listing, "\n", " ")); // an older service, which has taken both
    SignIn("me");
    // Of two files with one name the later in the listing is found, and the deletion takes the
    // same one. After that the earlier one comes to light, and no request has touched it.
    EXPECT_EQ(Store().FindInCloud("Knee", Type)->unique_hash, "new");
    bool isRemoved = false;
    Store().DeleteCloudFile("Knee", Type, [&](const Result<>& result) { isRemoved = bool(result); });
    ASSERT_TRUE(WaitUntil([&] { return isRemoved; }));
    EXPECT_EQ(Store().FindInCloud("Knee", Type)->unique_hash, "old");
    EXPECT_EQ(Recorded().find("files/old"), std::string::npos);
}

// Starts work for one user and changes to another before it ends. Each callback still has to come,
// but no file, list entry or size may reach the second user.
TEST_F(CloudFilesTest, WhatWasAskedForAUserWhoHasGoneReachesNobodyElse) {
    StartService();
    SignIn("me");
    const FileData mine = *Upload(Save("Hand", "mine"))._FileData;
    // The delays keep the list and the download under way until the user has changed.
    SetTrial(R"({"/api/nuvelta/files/me": {"delay": 0.3}, "/files/nuvelta_files": {"delay": 0.3}})");
    int ended = 0;
    Enter("me", [&] { ++ended; });
    Store().DownloadFile(mine, [&](const CloudFileTaskData&) { ++ended; }, Existing::Replace);
    Store().AddCloudFile(Save("Foot", "mine"), [&](const CloudFileTaskData&) { ++ended; });
    Enter("you", [&] { ++ended; });
    // The four are the two sign-ins, the download and the upload.
    ASSERT_TRUE(WaitUntil([&] { return ended == 4; }));
    EXPECT_EQ(Listed(), Texts{});
    EXPECT_EQ(OnDisk("you", "Hand"), "nothing");
    EXPECT_EQ(Store()._CloudStorageSize(), 0);
}

// A copy for a room belongs to the room: it can be fetched by its hash, but it counts neither in
// the owner's list nor in his storage, and it ends when the room does.
TEST_F(CloudFilesTest, ACopyForARoomShowsInNoListAndGoesWithTheRoom) {
    StartService();
    SignIn("teacher");
    const AssetFile hand = Save("Hand", "scene", "pictures");
    const auto send = [&] {
        return Outcome([&](auto onEnd) { Store().AddTempCloudFile(hand, "Class 1/b", onEnd); });
    };
    EXPECT_EQ(send()._Message, "QX0370") << "there is no such room";

    // The connection is made with the teacher's credential and stays open to the end of the test,
    // also while a member is signed in.
    WebSocket room({Services().Account() + "/rooms", Services().Credential()});
    int answers = 0;
    room.OnReceived.Add([&](std::string_view message) {
        const auto said = Wire::ReadRoomMessage(message);
        answers += said && std::holds_alternative<Wire::Answer>(*said);
    });
    room.Send(Wire::ToMessage(Wire::Hello{std::string(Wire::Version)}));
    room.Send(Wire::ToMessage(Wire::CreateRoom{{"Class 1/b", {}, 0, 11}, "secret"}));
    // The service takes copies only for a room that exists, so its answer has to be there before
    // the next send.
    ASSERT_TRUE(WaitUntil([&] { return answers == 1; }));
    // Two copies of one file under one name get through, where an ordinary upload would be refused
    // for its name.
    const CloudFileTaskData first = send(), second = send();
    ASSERT_EQ(first._State, State::Success) << first._Message;
    ASSERT_EQ(second._State, State::Success) << "the name doesn't matter";
    SignIn("teacher");
    EXPECT_EQ(Listed(), Texts{"Hand local"});
    EXPECT_EQ(Store()._CloudStorageSize(), 0);

    SignIn("member");
    // Gives the content or the reason why there is none. Neither is empty, so the wait ends in
    // both cases.
    const auto fetch = [&](const CloudFileTaskData& sent) {
        std::string scene;
        Store().StreamFileFromHash(sent._FileData->unique_hash, [&](const auto& content) {
            scene = content ? (*content)->file : content.Why();
        });
        EXPECT_TRUE(WaitUntil([&] { return !scene.empty(); }));
        return scene;
    };
    const std::string gone = "No file has this share hash";
    Store().DeleteTempCloudFile(first._FileData->unique_hash); // not his
    // Nothing tells how the member's attempt ended, so it gets time to do harm before the check
    // that it did none.
    RunFor(0.1f);
    EXPECT_EQ(fetch(first), "scene");
    SignIn("teacher");
    Store().DeleteTempCloudFile(first._FileData->unique_hash);
    EXPECT_TRUE(WaitUntil([&] { return fetch(first) == gone; }));
    // The copies are independent: deleting the first leaves the second, which only goes when the
    // teacher leaves the room.
    EXPECT_EQ(fetch(second), "scene");

    room.Send(Wire::ToMessage(Wire::LeaveRoom()));
    EXPECT_TRUE(WaitUntil([&] { return fetch(second) == gone; }));
}

TEST_F(CloudFilesTest, OnlyAnEqualContentMakesTwoFilesTheSame) {
    StartService();
    SignIn("me");
    // Gives the hash of the cloud file that is the same, or "none". An empty text means that the
    // answer is still to come.
    const auto find = [&](const AssetFile& file) {
        std::string found;
        Store().FindSameInCloud(
            file, [&](const std::optional<FileData>& same) { found = same ? same->unique_hash : "none"; });
        EXPECT_TRUE(WaitUntil([&] { return !found.empty(); }));
        return found;
    };
    const AssetFile first = Save("1", "one patient");
    EXPECT_EQ(find(first), "none");
    const std::string hash = Upload(first)._FileData->unique_hash;
    SignIn("me"); // nobody remembers that they are alike
    EXPECT_EQ(find(first), hash);
    // Asking again has to give the same answer.
    EXPECT_EQ(find(first), hash);
    const auto compared = [this] { return Described(Store().EnumerateComparedFilesByType(Type)); };
    EXPECT_EQ(compared(), Texts{"1 both"});
    // The list of compared files has to stay as it is when time passes, and not fall back into two
    // entries.
    RunFor(0.5f);
    EXPECT_EQ(compared(), Texts{"1 both"});
    // The name alone doesn't make a file the same, and neither does the content alone: "two
    // patient" fails by its text and "2" by its name.
    EXPECT_EQ(find(Save("1", "two patient")), "none");
    EXPECT_TRUE(WaitUntil([&] { return compared() == Texts{"1 local", "1 cloud"}; }));
    EXPECT_EQ(find(Save("2", "one patient")), "none") << "members read its name";
}

// Names and addresses in a listing are the service's, but the store decides where it writes and
// whom it asks. Such files may be listed, but none may be downloaded.
TEST_F(CloudFilesTest, NamesFromTheServiceLeadNowhereElse) {
    const char* const listing = R"({"/api/nuvelta/files/me": {"reply": "{\"status\":200,\"data\":{\"data\":[
        {\"name\":\"../x\",\"file_type\":\"anatomy_scene\",\"file\":\"f\",\"thumbnail\":\"t\",\"unique_hash\":\"1\"},
        {\"name\":\"y.res\",\"file_type\":\"anatomy_scene\",\"file\":\"f\",\"thumbnail\":\"t\",\"unique_hash\":\"2\"},
        {\"name\":\"z\",\"file_type\":\"anatomy_scene\",\"file\":\"../../z\",\"thumbnail\":\"http://evil.example/z\"},
        {\"name\":\"other\",\"file_type\":\"anatomy_sceneVR\"}],\"occupied_size\":7}}"},
        "/": {"reply": "bytes"}})";
    StartService(Replaced(listing, "\n", " "));
    SignIn("me");
    // The fourth file is missing because its type only begins like the one asked for.
    EXPECT_EQ(Listed(), (Texts{"../x cloud", "y.res cloud", "z cloud"}));
    EXPECT_EQ(Store()._CloudStorageSize(), 7);
    for (const FileData& file : Store().EnumarateCloudFilesByType(Type))
        EXPECT_NE(Download(file)._State, State::Success) << file.name;
    // Seen from me/Scenes, "../x" would end up as me/x.
    EXPECT_FALSE(std::filesystem::exists(Folder() / "me/x"));
    EXPECT_TRUE(std::filesystem::is_empty(Folder() / "me/Scenes"));
    EXPECT_EQ(Recorded().find("evil"), std::string::npos);
}

// With 250 files the list doesn't come in one piece. The test checks it when whole, and also uses
// the store while the rest is still on its way.
TEST_F(CloudFilesTest, AUserSeesFetchesAndDeletesAllOfManyFiles) {
    constexpr int Many = 250;
    StartService();
    SignIn("me");
    int sent = 0;
    for (int i = 0; i < Many; ++i) {
        Scene().Routines().Start(CloudRequests::Upload(
            "me", {.file = std::string(1024, 'x'), .name = "Scene " + std::to_string(i), .file_type = Type},
            [&](const Result<ResultPostFileData>& reply) { sent += bool(reply); }, {}));
        // One at a time, so that the service gets them in the order that the names count.
        ASSERT_TRUE(WaitUntil([&] { return sent == i + 1; }));
    }
    const auto count = [this] { return int(Store().EnumarateCloudFilesByType(Type).size()); };
    SignIn("me");
    EXPECT_GE(count(), 100) << "the first ones are there at once";
    ASSERT_TRUE(WaitUntil([&] { return count() == Many; }));
    const std::vector<FileData> files = Store().EnumarateCloudFilesByType(Type);
    for (int i = 0; i < Many; ++i)
        EXPECT_EQ(files[std::size_t(i)].name, "Scene " + std::to_string(i));
    // Each file has 1024 bytes and counts as 1, which makes 250.
    EXPECT_EQ(Store()._CloudStorageSize(), Many);
    EXPECT_EQ(Upload(Save("Scene 0", "another"))._Message, "QX0371");
    EXPECT_EQ(Download(files[1])._State, State::Success);

    SignIn("me");
    EXPECT_EQ(Upload(Save("Scene 2", "another"))._Message, "QX0371") << "the old ones are still on their way";
    int deleted = 0;
    // Goes through the list taken earlier, as the store's own shrinks with each deletion and may
    // still be growing from the sign-in.
    for (const FileData& file : files) {
        Store().DeleteCloudFile(file.name, Type, [&](const Result<>& gone) { deleted += bool(gone); });
        ASSERT_TRUE(WaitUntil([&, before = deleted] { return deleted > before; }));
    }
    EXPECT_EQ(count(), 0);
    EXPECT_EQ(Store()._CloudStorageSize(), 0);
}

// A sign-in ends even if the cloud list can't be had, and shows the local files. Nothing here asks
// for the list again: the store has to try by itself once the service answers.
TEST_F(CloudFilesTest, AListThatFailedComesLater) {
    StartService();
    SignIn("me");
    Upload(Save("Hand", "scene"));
    SetTrial(R"({"/api/nuvelta/files/me": {"status": 500}})");
    SignIn("me");
    EXPECT_EQ(Listed(), Texts{"Hand local"});
    SetTrial("{}");
    EXPECT_TRUE(WaitUntil([this] { return Listed() == Texts{"Hand local", "Hand cloud"}; }));
}

/// What the service answers when others change the files between two pages: of 2 files each, the newest
/// first.
TEST(CloudListing, IsOnlyWholeWithEachFileOnce) {
    const struct {
        // Each letter is a file. With "abcde" the first page is "de", the second "bc" and the
        // third "a".
        std::vector<std::string> pages; // the files at the moment of each question, the oldest first
        const char* listed;
    } cases[] = {
        {{""}, ""},
        {{"a"}, "a"},
        {{"ab"}, "ab"},
        {{"abcde", "abcde", "abcde"}, "abcde"},
        {{"abcd", "abcde"}, "again"}, // "c" comes twice
        {{"abcd", "abc"}, "again"},   // "b" would be lost
        {{"abcd", "abce"}, "abcd"},   // as it was at the first question
        {{"abcd", "bcde"}, "again"},  // both at once: "c" comes twice
        {{"abcde", "abcde", "abcd"}, "again"},
    };
    for (const auto& [pages, expected] : cases) {
        CloudListing listing;
        std::string listed;
        for (const std::string& files : pages) {
            EXPECT_FALSE(listing.IsWhole()) << expected;
            // Counts back from the newest file. For 5 files, page 2 ends at 5 - 2 = 3 and holds
            // the files at 1 and 2, "bc".
            const int size = int(files.size()), end = size - 2 * (listing.NextPage() - 1);
            CloudRequests::Listing page;
            // Rounds up, so 5 files make 3 pages. No files still make one page, which is empty.
            page.last_page = std::max((size + 1) / 2, 1);
            page.total = size;
            // The oldest page may have a single file, so the start is kept from falling below 0.
            // If files have gone meanwhile, the page can be empty.
            for (int i = std::max(end - 2, 0); i < end; ++i)
                page.data.push_back({.unique_hash = files.substr(std::size_t(i), 1)});
            // Add refuses a page that doesn't fit those before it. In the case of "abcd" and
            // "bcde" the total is 4 both times, so only the repeated "c" gives it away.
            if (!listing.Add(page))
                listed = "again";
        }
        // Also true for the service without files, whose listing has to be whole and empty.
        if (listed.empty()) {
            EXPECT_TRUE(listing.IsWhole()) << expected;
            for (const FileData& file : listing.Files())
                listed += file.unique_hash;
        }
        EXPECT_EQ(listed, expected);
    }
}

// Without a user there are only local files. Pages count from 0: 16 files at 15 a page make two,
// and a page past the end is empty and no error.
TEST_F(CloudFilesTest, FilesComeByPages) {
    SignIn("");
    EXPECT_EQ(Store().GetNumberOfPages(Type, 15), 0);
    for (int i = 0; i < 16; ++i)
        Save("Scene " + std::to_string(i), "text");
    EXPECT_EQ(Store().GetNumberOfPages(Type, 15), 2);
    EXPECT_EQ(Store().EnumerateAllFilesByType(Type, 0, 15).size(), 15u);
    // Sorted as plain text, "Scene 9" would be the last one, so the order isn't the alphabet's.
    EXPECT_EQ(Store().EnumerateAllFilesByType(Type, 1, 15).at(0)._AssetFile->_Name, "Scene 15");
    EXPECT_TRUE(Store().EnumerateAllFilesByType(Type, 2, 15).empty());
}

TEST(PostFileForm, TellsWhatWouldBeTooMuch) {
    // There are 2'097'152 - 2'096'128 = 1024 units left, each of 1024 bytes. 1'048'576 bytes fill
    // them exactly, one byte more is rounded down and still fits, and 1'049'600 bytes make 1025,
    // which is too much.
    const struct {
        std::size_t bytes;
        bool isTooMuch;
    } cases[] = {{1'048'576, false}, {1'048'577, false}, {1'049'600, true}};
    for (const auto& [bytes, isTooMuch] : cases)
        EXPECT_EQ(PostFileForm{.file = std::string(bytes, 'x')}.CheckStorageSize(2'096'128, 2'097'152),
                  isTooMuch)
            << bytes;
}
