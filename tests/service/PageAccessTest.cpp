#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Json.h"
#include "engine/network/Requests.h"
#include "tests/PagesTest.h"

using namespace Engine;

namespace {

/// A browser's page, which never has the installation's credential.
class PageAccessTest : public PagesTest {
protected:
    Reply Ask(const std::string& path, std::vector<std::pair<std::string, std::string>> headers) {
        const auto pending =
            runtime->Requests().Send({.address = Services().Account() + path, .headers = std::move(headers)});
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply;
    }
    Reply SignIn(const std::string& email, const std::string& password, const std::string& site) {
        return Ask("/device/login?email=" + PercentEncoded(email) + "&password=" + password,
                   {{"Sec-Fetch-Site", site}});
    }
    /// An account's key; empty when the sign-in was refused.
    std::string KeyTo(const std::string& email) {
        SignIn(email, "secret", "same-origin"); // the second one makes the account
        const std::string reply = SignIn(email, "secret", "same-origin").body, before = "\"key\":\"";
        const std::size_t at = reply.find(before);
        return at == reply.npos ? "" : std::string(SplitOnce(reply.substr(at + before.size()), '"').first);
    }
};

} // namespace

TEST_F(PageAccessTest, AskWhatTheirAccountMay) {
    const std::string mine = "a@example.org", key = KeyTo(mine), other = "b@example.org";
    ASSERT_FALSE(key.empty());
    ASSERT_FALSE(KeyTo(other).empty());
    const auto listOf = [](const std::string& email) {
        return "/api/nuvelta/files/" + PercentEncoded(email) + "/";
    };
    const auto shown = [](const std::string& credential) {
        return std::pair<std::string, std::string>("Authorization", "Basic " + ToBase64(credential));
    };
    const std::pair<std::string, std::string> site("Sec-Fetch-Site", "same-origin"),
        accountKey("Account-Key", key);
    const std::string shared = "/api/nuvelta/files/0123/view"; // by a code
    const struct {
        std::string path;
        std::vector<std::pair<std::string, std::string>> headers;
        int status;
    } cases[] = {
        {listOf(mine), {site, shown(mine + ":" + key), accountKey}, 200},
        {listOf(other), {site, shown(mine + ":" + key), accountKey}, 403},
        {listOf(mine), {site, accountKey}, 401},
        {listOf(mine), {site, shown(mine + ":"), accountKey}, 401},
        {listOf(mine), {site, shown(other + ":" + key), accountKey}, 401},
        {listOf(mine), {{"Sec-Fetch-Site", "cross-site"}, shown(mine + ":" + key), accountKey}, 403},
        {shared, {site, accountKey}, 404},
        {shared, {{"Sec-Fetch-Site", "cross-site"}, accountKey}, 403},
        {shared, {{"Sec-Fetch-Site", "none"}, accountKey}, 401},
    };
    for (const auto& [path, headers, status] : cases)
        EXPECT_EQ(Ask(path, headers).status, status) << path << " " << headers[1].second;
}

TEST_F(PageAccessTest, SignInOnlyFromThisServiceAndNotByGuessing) {
    const std::string email = "a@example.org";
    EXPECT_EQ(SignIn(email, "secret", "").status, 401);
    EXPECT_EQ(SignIn(email, "secret", "cross-site").status, 403);
    ASSERT_FALSE(KeyTo(email).empty());
    const std::pair<std::string, std::string> page("Sec-Fetch-Site", "same-origin"),
        program("Authorization", "Basic " + Services().Credential());
    for (const auto& header : {page, program}) { // the guesses of one don't lock out the other
        const auto answer = [&](const std::string& password) {
            return Ask("/device/login?email=a%40example.org&password=" + password, {header}).body;
        };
        for (int i = 0; i < 10; ++i)
            EXPECT_NE(answer("guess" + std::to_string(i)).find("LS09"), std::string::npos);
        EXPECT_NE(answer("secret").find("Too many"), std::string::npos);
        for (int i = 10; i < 30; ++i)
            EXPECT_NE(answer("guess" + std::to_string(i)).find("Too many"), std::string::npos);
        EXPECT_TRUE(WaitUntil([&] { return answer("secret").find("\"key\"") != std::string::npos; }))
            << "the owner tries again";
    }
}

TEST_F(PageAccessTest, AnySpellingOfAnEmailLeadsToTheAccount) {
    const std::string key = KeyTo("Änne@example.org");
    ASSERT_FALSE(key.empty());
    const std::string spelt = "änne@EXAMPLE.org";
    const std::string reply = SignIn(spelt, "secret", "same-origin").body;
    EXPECT_NE(reply.find("\"email\":\"Änne@example.org\",\"key\":\"" + key), std::string::npos) << reply;
    EXPECT_EQ(Ask("/api/nuvelta/files/" + PercentEncoded(spelt) + "/",
                  {{"Authorization", "Basic " + ToBase64(spelt + ":" + key)}, {"Account-Key", key}})
                  .status,
              200);
}

TEST_F(ServiceTest, ThatOfAProgramTakesNoSignInsFromPages) {
    StartService();
    const auto pending = runtime->Requests().Send(
        {.address = Services().Account() + "/device/login?email=a%40example.org&password=secret",
         .headers = {{"Sec-Fetch-Site", "same-origin"}}});
    ASSERT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
    EXPECT_EQ(pending->reply.status, 401);
}
