/*
 * Checks what programs get at their start and how accounts are made, kept and given up. Some tests
 * ask a running service over HTTP; the others put questions straight to a router that stands on a
 * database in the test's folder and on a disk whose free space the test sets. An account takes two
 * sign-ins with the same email: the second one makes it and brings a key. Tests of the direct kind
 * then change times in the database with SQL, so that age and last use need no waiting.
 */
#include "tests/ServiceTest.h"

#include "core/content/LanguageFile.h"
#include "engine/files/Cipher.h"
#include "engine/files/Json.h"
#include "engine/network/Requests.h"
#include "service/Accounts.h"
#include "service/Database.h"
#include "service/Storage.h"
#include "service/routes/AccountRoutes.h"
#include "service/routes/StartRoutes.h"

#include <atomic>
#include <fstream>
#include <thread>

using namespace Engine;

namespace {

// 100 GiB. The cast comes before the shift because the result doesn't fit into an int of 32 bits.
constexpr std::uintmax_t Disk = std::uintmax_t(100) << 30;

/// The routes alone, without a server around them.
class Answers {
public:
    explicit Answers(const std::filesystem::path& folder)
        : _database(folder / "service.db"), _content(folder) {
        Service::AddStartRoutes(_router, _database, _content);
        // The routes ask for the disk through this object, so SetFree counts for later questions,
        // and the object has to stay where it is.
        Service::AddAccountRoutes(_router, _database, [this] { return _disk; });
    }
    // Does by hand what lies between a request and its handler: finds the route, puts the matched
    // names into the question and calls it. The path must belong to a route, since the result of
    // Find is used at once.
    Service::Answer To(Service::Question question, const std::string& path) const {
        const auto route = _router.Find(question.method, path);
        question.names = route->names;
        return (*route->answering)(question);
    }
    std::int64_t Count(const std::string& table) {
        // A table's name can't be a bound parameter in SQL, so it is put into the text.
        return std::get<std::int64_t>(_database.Run("SELECT count(*) FROM " + table)[0][0]);
    }
    std::string SignIn(const std::string& email, Service::Vouched vouched = Service::Vouched::No) const {
        return To({.method = "GET",
                   .query = {{"email", email}, {"password", "secret"}},
                   .hasCredential = vouched == Service::Vouched::Yes},
                  "/device/login")
            .body;
    }
    Service::Database& Database() { return _database; }
    void SetFree(std::uintmax_t bytes) { _disk.available = bytes; }

private:
    // SetFree changes just the available bytes; capacity and free stay at 100 GiB.
    std::filesystem::space_info _disk{.capacity = Disk, .free = Disk, .available = Disk};
    Service::Database _database;
    Service::Content _content;
    Service::Router _router;
};

/// Of this program, since the last call.
double MostMegabytes() {
    // VmHWM is the most memory the process has had resident, in kB. Writing 5 to clear_refs sets
    // that peak back to what is in use now, so the next call tells the peak since this one. For
    // example, 307200 kB is returned as 300.
    std::ifstream status("/proc/self/status");
    double kilobytes = 0;
    for (std::string word; status >> word;) {
        if (word == "VmHWM:")
            status >> kilobytes;
    }
    std::ofstream("/proc/self/clear_refs") << 5; // begins anew
    return kilobytes / 1024;
}

} // namespace

TEST_F(ServiceTest, AnswersWhatProgramsAskAtTheirStart) {
    StartService();
    const struct {
        const char *method, *path;
        int status;
        const char* content; // found in the reply
    } cases[] = {
        {"GET", "/api/dynamic-settings/list", 200, R"("setting_name":"addressables_build_number","value":")"},
        {"GET", "/api/dynamic-links/list?x=1", 200, R"(/files/content/catalog_main.json","code":"3"})"},
        {"GET", "/files/content/catalog_main.json", 200, "Assets/initialize.prefab"},
        {"GET", "/files/content/payloads/..%2Fcatalog_main.json", 404, ""},
        {"GET", "/files/content/..%2Fvitrane-service", 404, ""},
        {"POST", "/api/app/functionality/use/a%2Fb%2B%40example.org", 200, ""},
        {"POST", "/api/app/functionality/use/", 200, ""},
        {"POST", "/api/app/functionality/use/a/b", 404, ""},
        {"GET", "/files/Dorv2024/Test_Lang_Versions.txt", 200, "\r\nLatin*"},
        {"GET", "/knowledge-base/", 200, "<title>Vitrane help</title>"},
        {"GET", "/files/languages/L-E_99.xml", 404, ""},
        {"GET", "/files/languages/..%2Flist.xml", 404, ""},
        {"GET", "/files/Assets/QuizLanguagesXml/German.xml", 200, "Welcher Handwurzelknochen"},
        {"GET", "/files/Assets/QuizLanguagesXml/..%2Fcatalog_main.json", 404, ""},
        {"GET", "/files/languages/..%2F..%2Fknowledge-base%2F", 404, ""},
        {"GET", "/files/languages/%zz", 404, ""},
        {"GET", "/nothing", 404, ""},
        {"GET", "/page/fonts%2F..%2Findex.html", 404, ""},
        {"DELETE", "/api/dynamic-settings/list", 404, ""},
    };
    // The paths with "%2F" hold an encoded slash: once decoded, such a name would lead out of its
    // folder, and 404 is expected. The address with "%2F" in the use route is a single name and is
    // taken, while the one with a plain slash has a part too many.
    for (const auto& [method, path, status, content] : cases) {
        Request request{.method = method, .address = Services().Account() + path};
        if (request.method == "POST")
            request.body = R"({"data":[{"app_name":"windows","functionality":"Anatomy","uses":2}]})";
        const auto pending = runtime->Requests().Send(request);
        ASSERT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        EXPECT_EQ(pending->reply.status, status) << path;
        // An empty text is found at the start of any body, so rows with empty content check the
        // status alone.
        EXPECT_NE(pending->reply.body.find(content), std::string::npos) << path << pending->reply.body;
    }
}

TEST_F(ServiceTest, GivesOutLanguagesUnderTheAddressesOfTheList) {
    StartService();
    const auto get = [&](const std::string& address) {
        const auto pending = runtime->Requests().Send(Request{.address = address});
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply.body;
    };
    const std::string list = get(Services().Content() + "/files/Dorv2024/Test_Lang_Versions.txt");
    // An address in the list reaches from "http" to the next "*". The first one has to lead to the
    // English file.
    const std::size_t address = list.find("http");
    const auto english =
        Languages::FromLanguageFile(get(list.substr(address, list.find('*', address) - address)));
    ASSERT_TRUE(english) << list;
    EXPECT_EQ(english->name, "English");
}

TEST_F(ServiceTest, CountersOfUseHaveAnEnd) {
    std::filesystem::create_directories(Folder());
    Answers answers(Folder());
    // Reports count different functionalities for one email, numbered from 0: "Anatomy" and 2 give
    // "Anatomy0" and "Anatomy1".
    const auto post = [&](const std::string& email, const std::string& name, int count) {
        std::string uses;
        for (int i = 0; i < count; ++i)
            uses += (i > 0 ? "," : "") + std::string(R"({"app_name":"a","uses":1,"functionality":")") + name +
                    std::to_string(i) + "\"}";
        return answers
            .To({.method = "POST", .body = R"({"data":[)" + uses + "]}"},
                "/api/app/functionality/use/" + email)
            .status;
    };
    EXPECT_EQ(post("me", "Anatomy", 100), 200);
    EXPECT_EQ(post(std::string(300, 'm'), "Anatomy", 1), 413);
    EXPECT_EQ(post("me", std::string(300, 'A'), 1), 413);
    // These ask for 30,000 counters beside the 100 that exist, and the table has to stop at
    // 20,000. As 100 and whole thousands don't add up to that, one of these posts must have been
    // counted in part.
    for (int i = 0; i < 30; ++i)
        post("somebody" + std::to_string(i), "", 1000);
    EXPECT_EQ(answers.Count("uses"), 20'000);
    // A new counter is refused with 507 once the table is full, whoever asks.
    EXPECT_EQ(post("somebody else", "Anatomy", 1), 507);
    EXPECT_EQ(post("me", "Anatomy", 100), 200) << "what is known still counts";
}

TEST_F(ServiceTest, ManySignInsTakeLittleMemory) {
    std::filesystem::create_directories(Folder());
    Answers answers(Folder());
    constexpr int Many = 100;
    std::atomic<int> answered = 0;
    std::vector<std::jthread> programs;
    // The first call just sets the peak back; the second tells what the program needs before the
    // sign-ins.
    MostMegabytes();
    const double before = MostMegabytes();
    for (int i = 0; i < Many; ++i)
        programs.emplace_back([&, i] {
            answers.SignIn(std::to_string(i)); // the second time makes the account
            answers.SignIn(std::to_string(i));
            ++answered;
        });
    // Destroying the threads joins them, so the count and the peak are read after the last
    // sign-in.
    programs.clear();
    EXPECT_EQ(answered, Many);
    // A hundred at once would take 1600 MB at 16 each, so staying under 600 needs a limit on how
    // many are worked on together.
    EXPECT_LT(MostMegabytes() - before, 600) << "each takes 16 for a moment";
}

TEST_F(ServiceTest, AccountsThatStrangersMakeGiveWayOnAFullDisk) {
    std::filesystem::create_directories(Folder());
    Answers answers(Folder());
    // Tells whether the account was made, by the key in the answer to the second sign-in.
    const auto make = [&](const std::string& email, Service::Vouched vouched = Service::Vouched::No) {
        answers.SignIn(email, vouched);
        return answers.SignIn(email, vouched).find("\"key\"") != std::string::npos;
    };
    for (const char* email : {"unused", "with a file", "used later", "used first"})
        ASSERT_TRUE(make(email));
    ASSERT_TRUE(make("vouched", Service::Vouched::Yes));
    Service::Database& database = answers.Database();
    // One row in files is what sets this account apart from the others that strangers made; it has
    // to outlive them.
    database.Run("INSERT INTO files VALUES (1, 'with a file', '', '', '', '', '', '', 0, '', '')");
    for (const auto& [email, time] : {std::pair("used first", 5), std::pair("used later", 6)})
        database.Run("UPDATE account_uses SET last_use = ? WHERE email = ?", {time, email});
    const auto isThere = [&](const char* email) {
        return !database.Run("SELECT 1 FROM accounts WHERE email = ?", {email}).empty();
    };
    EXPECT_TRUE(make("while there is room"));
    database.Run("UPDATE account_uses SET last_use = 7 WHERE email = 'while there is room'");
    EXPECT_EQ(answers.Count("accounts"), 6);
    // From here on the disk counts as full, so a stranger's new account has to take the place of
    // an old one.
    answers.SetFree(1000);
    EXPECT_TRUE(make("1", Service::Vouched::Yes));
    EXPECT_EQ(answers.Count("accounts"), 7) << "those of programs stay";
    // The order matters: the account without a use goes first, then the one last used at 5, then
    // the one at 6. Those used at 7 and 8 come after them and stay.
    for (const char* gone : {"unused", "used first", "used later"}) {
        EXPECT_TRUE(isThere(gone));
        EXPECT_TRUE(make("after " + std::string(gone)));
        EXPECT_FALSE(isThere(gone));
        database.Run("UPDATE account_uses SET last_use = 8 WHERE last_use = 1"); // the new one is in use
    }
    // Each round made one account and lost one, so there are still 7: with a file, vouched, the
    // one made while there was room, the program's and three new ones.
    EXPECT_EQ(answers.Count("accounts"), 7);
    EXPECT_TRUE(isThere("with a file") && isThere("vouched"));
}

TEST_F(ServiceTest, NewAccountsOfStrangersLeaveAFifthOfTheDisk) {
    std::filesystem::create_directories(Folder());
    Answers answers(Folder());
    for (const auto& [email, vouched] : {std::pair("new", Service::Vouched::No),
                                         {"older", Service::Vouched::No},
                                         {"of a program", Service::Vouched::Yes}}) {
        answers.SignIn(email, vouched);
        ASSERT_NE(answers.SignIn(email, vouched).find("\"key\""), std::string::npos);
    }
    // Takes 86,400 from the time, the seconds of a day, so this account no longer counts as new.
    answers.Database().Run("UPDATE new_accounts SET made_at = made_at - 86400 WHERE id = "
                           "(SELECT id FROM accounts WHERE email = 'older')");
    std::filesystem::space_info disk{.capacity = Disk, .free = Disk, .available = Disk};
    Service::Storage storage(answers.Database(), [&] { return disk; });
    // A fifth of the disk is 20 GiB. At a quarter, 25 GiB, the new account may still store; at a
    // sixth, about 16.7 GiB, it may not, but the older and the vouched one may. At a thousandth,
    // about 0.1 GiB, these two are refused as well.
    const struct {
        std::uintmax_t available;
        const char* email;
        bool isTaken;
    } cases[] = {{Disk / 4, "new", true},       {Disk / 6, "new", false},
                 {Disk / 6, "older", true},     {Disk / 6, "of a program", true},
                 {Disk / 1000, "older", false}, {Disk / 1000, "of a program", false}};
    for (const auto& [available, email, isTaken] : cases) {
        disk.available = available;
        // Take gives an answer when it refuses and nothing when the byte is accepted, hence the
        // negation.
        EXPECT_EQ(!storage.SpaceFor({email})->Take(1), isTaken) << email << " of " << available;
    }
}

TEST_F(ServiceTest, AccountsOfAnEarlierServiceStay) {
    std::filesystem::create_directories(Folder());
    {
        // The inner scope closes this database before the routes open the same file.
        Service::Database earlier(Folder() / "service.db");
        // Made from the password that SignIn sends, with the salt stored beside it, so the rows
        // can be signed in to.
        const std::string secret = SlowHash("secret", "salt");
        for (const char* email : {"Ada@example.org", "ada@example.org"})
            earlier.Run(
                "INSERT INTO accounts (email, salt, secret, exists_for_good) VALUES (?, 'salt', ?, 1)",
                {email, secret});
        earlier.Run(
            "INSERT INTO accounts (email, salt, secret, exists_for_good) VALUES ('asked', '', '', 0)");
    }
    const Answers answers(Folder());
    // An exact spelling wins. The third one matches neither row exactly and both without regard to
    // case; it gets the one inserted first.
    const std::pair<const char*, const char*> cases[] = {{"ada@example.org", "ada@example.org"},
                                                         {"Ada@example.org", "Ada@example.org"},
                                                         {"ADA@example.org", "Ada@example.org"}};
    for (const auto& [spelt, account] : cases)
        EXPECT_NE(answers.SignIn(spelt).find("\"email\":\"" + std::string(account)), std::string::npos);
    // A row that doesn't exist for good is no account yet, so this first sign-in is answered like
    // that of a stranger.
    EXPECT_NE(answers.SignIn("asked").find("No account yet"), std::string::npos);
}
