#pragma once

#include "accounts/web/WebUtilities.h"
#include "engine/Text.h"
#include "tests/ServiceTest.h"

/// A test whose users sign in to the real service.
template <class Test> class WithAccounts : public Test {
protected:
    using Test::Test;

    /// Signs in to an account, which may be new, and gives its key; none when the service doesn't.
    std::string KeyTo(const std::string& email) {
        std::string key;
        for (int attempt = 0; attempt < 2 && key.empty(); ++attempt) { // the second makes the account
            const Engine::Running asked =
                this->Scene().Routines().Start(Brantor::Utilities::Web::WebUtilities::MakeLoginRequest(
                    this->Services().Account() + "/device/login?email=" + Engine::PercentEncoded(email) +
                        "&password=secret",
                    [&key](const auto& reply) { key = reply.data.key; }));
            EXPECT_TRUE(this->WaitUntil([&] { return asked.HasEnded(); }));
        }
        return key;
    }
};
