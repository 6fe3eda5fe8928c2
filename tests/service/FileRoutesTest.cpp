/*
 * Talks to the service's file routes over HTTP and checks storing, listing, replacing, reading and
 * deleting, and who may do which. Requests carry the service's credential and an account key; the
 * tests change the key to speak as somebody else. Answers are compared by status and by single
 * values picked from the body, and the hash and paths from one answer lead to the next request.
 */
#include "engine/Text.h"
#include "engine/files/Json.h"
#include "engine/network/Requests.h"
#include "tests/AccountKey.h"

using namespace Engine;

class FileRoutesTest : public WithAccounts<ServiceTest> {
protected:
    void SetUp() override {
        // The service must be running before a key to an account can be had from it.
        StartService();
        key = KeyTo("a+b/c@example.org");
    }

    // Sends the current account key with each request and waits for the end, so requests made this
    // way come one after the other.
    Reply Ask(const std::string& method, const std::string& path, std::vector<FormPart> form = {}) {
        Request request{.method = method, .address = Services().Account() + path, .form = std::move(form)};
        request.headers.emplace_back("Authorization", "Basic " + Services().Credential());
        request.headers.emplace_back("Account-Key", key);
        const auto pending = runtime->Requests().Send(std::move(request));
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply;
    }
    /// What stands behind the key, wherever it is.
    static std::string Value(const Reply& reply, const std::string& key) {
        // Searches the text without parsing it, so the first place with this key counts. A number
        // ends before the next comma or brace, as 5 in "a":5}, and a text before the next
        // quotation mark, even an escaped one.
        const std::string beginning = "\"" + key + "\":";
        const std::size_t found = reply.body.find(beginning);
        if (found == std::string::npos)
            return "none";
        const std::string rest = reply.body.substr(found + beginning.size());
        return rest.starts_with('"') ? rest.substr(1, rest.find('"', 1) - 1)
                                     : rest.substr(0, rest.find_first_of(",}"));
    }
    // The order matters to the tests: they change the type through the last part and remove the
    // content as the first.
    static std::vector<FormPart> File(const std::string& name, const std::string& content) {
        return {{.name = "file", .fileName = "f", .content = content},
                {.name = "name", .content = name},
                {.name = "thumbnail", .fileName = "t", .content = "about it"},
                {.name = "file_type", .content = "dicom_file"}};
    }
    Reply Part(const std::string& path) { return Ask("GET", "/files/nuvelta_files/" + path); }

    std::string key;
    // The address becomes a%2Bb%2Fc%40example.org; unencoded, its slash would split the path.
    const std::string mine = "/api/nuvelta/files/" + PercentEncoded("a+b/c@example.org");
    const std::string list = mine + "/?per_page=100&page=1";
};

TEST_F(FileRoutesTest, KeepsFilesUntilTheyAreDeleted) {
    EXPECT_EQ(Value(Ask("GET", list), "occupied_size"), "0");
    // 2007 bytes with zeros, a line break and something like the boundary of a form, which all
    // have to come back unchanged.
    const std::string bytes = std::string(2000, '\0') + "\r\n--end";
    std::vector<FormPart> withResources = File("Zoë \"1\"", bytes);
    withResources.push_back({.name = "additional_resources", .fileName = "r", .content = "pictures"});
    const Reply first = Ask("POST", mine, withResources), second = Ask("POST", mine, File("Knee", "x"));
    EXPECT_EQ(Value(first, "occupied_size"), "2");
    EXPECT_EQ(Value(first, "code"), "200");
    EXPECT_EQ(Value(second, "additional_resources_path"), "");
    EXPECT_EQ(Value(first, "unique_hash").size(), 32u);
    EXPECT_EQ(Part(Value(first, "file_path")).body, bytes);
    EXPECT_EQ(Part(Value(first, "thumbnail")).body, "about it");
    EXPECT_EQ(Part(Value(first, "additional_resources_path")).body, "pictures");

    const Reply listed = Ask("GET", list);
    // On a common page the older file stands first, yet a page of one holds the newer: pages are
    // filled from the newest, but each is listed in order of age.
    EXPECT_LT(listed.body.find(R"("name":"Zoë \"1\"")"), listed.body.find(R"("name":"Knee")")) << listed.body;
    EXPECT_EQ(Value(listed, "last_page_url"), "1");
    EXPECT_EQ(Value(listed, "total"), "2");
    EXPECT_EQ(Value(Ask("GET", mine + "/?per_page=1&page=1"), "name"), "Knee") << "the newest count most";

    const std::string file = "/api/nuvelta/files/" + Value(first, "unique_hash");
    const Reply viewed = Ask("GET", file + "/view");
    EXPECT_EQ(Value(viewed, "file"), Value(first, "file_path"));
    EXPECT_EQ(Value(viewed, "file_type"), "dicom_file");
    // The 16 are the thumbnail and the resources, 8 bytes each, which count along with the
    // content.
    EXPECT_EQ(Value(viewed, "size"), std::to_string(bytes.size() + 16));

    const Reply deleted = Ask("DELETE", file);
    EXPECT_EQ(Value(deleted, "status"), "200");
    // What is left has 1 byte and a thumbnail of 8, and still counts as 1: sizes are rounded up to
    // whole units.
    EXPECT_EQ(Value(deleted, "occupied_size"), "1");
    EXPECT_EQ(Part(Value(first, "file_path")).status, 404);
    EXPECT_EQ(Ask("GET", file + "/view").status, 404);
    EXPECT_EQ(Ask("DELETE", file).status, 404);
    EXPECT_EQ(Part(Value(second, "file_path")).body, "x");
}

TEST_F(FileRoutesTest, OnlyWhoKnowsAFileReplacesIt) {
    // All eight are sent before the first answer is awaited, which Ask couldn't do. Exactly one
    // may store the name; the other seven have to learn that it is taken.
    std::vector<std::shared_ptr<Requests::Pending>> devices;
    for (int i = 0; i < 8; ++i) {
        Request request{
            .method = "POST",
            .address = Services().Account() + mine,
            .headers = {{"Authorization", "Basic " + Services().Credential()}, {"Account-Key", key}},
            .form = File("Knee", "first")};
        devices.push_back(runtime->Requests().Send(std::move(request)));
    }
    std::map<int, int> answers;
    for (const auto& device : devices) {
        ASSERT_TRUE(WaitUntil([&] { return device->ended.HasHappened(); }));
        ++answers[device->reply.status];
    }
    EXPECT_EQ(answers, (std::map<int, int>{{200, 1}, {409, 7}})) << "all at once";

    const std::string first = Value(Ask("GET", list), "unique_hash");
    const std::string content = Value(Ask("GET", list), "file");
    // Sends the hash of the version the caller believes to be the current one. An empty or
    // outdated hash is refused with 409, and the stored content stays.
    const auto replace = [&](const std::string& known, const std::string& text) {
        std::vector<FormPart> file = File("Knee", text);
        file.push_back({.name = "replaces", .content = known});
        return Ask("POST", mine, std::move(file));
    };
    EXPECT_EQ(replace("", "other").status, 409);
    EXPECT_EQ(Part(content).body, "first");
    const std::string second = Value(replace(first, "second"), "unique_hash");
    // Replacing removes the old content, and with it the old hash stops working for deleting too.
    EXPECT_EQ(Part(content).status, 404);
    EXPECT_EQ(replace(first, "third").status, 409) << "there is a newer one by now";
    EXPECT_EQ(Part(Value(Ask("GET", list), "file")).body, "second");
    EXPECT_EQ(Ask("DELETE", "/api/nuvelta/files/" + first).status, 404);
    EXPECT_EQ(Value(Ask("GET", list), "total"), "1");

    EXPECT_EQ(Ask("DELETE", "/api/nuvelta/files/" + second).status, 200);
    // No file has this name any more, so the outdated hash stands in nobody's way.
    EXPECT_EQ(replace(second, "third").status, 200) << "what has gone can be replaced, too";
    std::vector<FormPart> scene = File("Knee", "scene");
    scene.back().content = "dicom_scene";
    EXPECT_EQ(Ask("POST", mine, scene).status, 200) << "each type has names of its own";
}

TEST_F(FileRoutesTest, TextsThatCountForNoStorageAreShort) {
    const struct {
        // Lengths, not texts. 255 is the longest allowed for either; one more gives 400, while a
        // million is refused as too large with 413.
        std::size_t name, type;
        int status;
    } cases[] = {{255, 255, 200}, {256, 10, 400}, {10, 256, 400}, {1'000'000, 10, 413}};
    for (const auto& [name, type, status] : cases) {
        std::vector<FormPart> file = File(std::string(name, 'n'), "x");
        file.back().content = std::string(type, 't');
        EXPECT_EQ(Ask("POST", mine, file).status, status) << name << " " << type;
    }
}

TEST_F(FileRoutesTest, OnlyTheOwnerListsAddsAndDeletes) {
    const std::string shared =
        "/api/nuvelta/files/" + Value(Ask("POST", mine, File("Knee", "x")), "unique_hash");
    // No key, one that isn't valid, and a valid one of another account.
    for (const std::string& other : {std::string(), std::string("0"), KeyTo("you@example.org")}) {
        // The owner's key is kept aside, since Ask uses the member, and put back at the end of
        // each round.
        const std::string own = std::exchange(key, other);
        EXPECT_EQ(Ask("GET", list).status, 403) << other;
        EXPECT_EQ(Ask("POST", mine, File("Hip", "y")).status, 403) << other;
        EXPECT_EQ(Ask("POST", mine + "/rooms/Anatomy", File("Hip", "y")).status, 403) << other;
        EXPECT_EQ(Ask("DELETE", shared).status, 403) << other;
        EXPECT_EQ(Value(Ask("GET", shared + "/view"), "name"), "Knee") << "whoever knows the code may read";
        key = own;
    }
    // None of the refused uploads has left a file behind.
    EXPECT_EQ(Value(Ask("GET", list), "total"), "1");
    EXPECT_EQ(Ask("DELETE", shared).status, 200);
}

TEST_F(FileRoutesTest, GivesNothingElseAway) {
    const std::string path = Value(Ask("POST", mine, File("Knee", "x")), "file_path");
    // The slashes are encoded, so each attempt reaches the route as a single name and not as a
    // path with several steps.
    for (const std::string& other :
         {std::string("..%2Fservice.db"), "..%2Ffiles%2F" + path, std::string("."), std::string()})
        EXPECT_EQ(Part(other).status, 404) << other;
    // Sent without any headers, unlike Ask, so the missing credential alone decides: 401 for each
    // method, whatever the address.
    for (const auto& [method, address] :
         {std::pair("GET", list), {"POST", mine}, {"DELETE", mine}, {"GET", mine + "/view"}}) {
        const auto pending =
            runtime->Requests().Send(Request{.method = method, .address = Services().Account() + address});
        ASSERT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        EXPECT_EQ(pending->reply.status, 401) << method << address;
    }
    auto incomplete = File("Knee", "x");
    // Takes out the content itself; name, thumbnail and type alone aren't enough.
    incomplete.erase(incomplete.begin());
    EXPECT_EQ(Ask("POST", mine, incomplete).status, 400);
}
