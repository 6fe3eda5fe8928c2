#include "core/Session.h"

#include "engine/files/Files.h"
#include "tests/SceneTest.h"

using namespace Engine;

class SessionTest : public SceneTest {
protected:
    /// The name of the folder that this user gets.
    static std::string FolderOf(const std::string& user) {
        Brantor::Session::Current().InitializeUserPath(user);
        return std::filesystem::path(Brantor::Session::Current()._UserPath).filename().string();
    }
};

TEST_F(SessionTest, AFolderFollowsTheAccountAndNotItsSpelling) {
    EXPECT_EQ(FolderOf("ada@example.org"), "ada@example.org");
    EXPECT_EQ(FolderOf("Ada@Example.org"), "ada@example.org");
    EXPECT_EQ(FolderOf("bob@example.org"), "bob@example.org");

    // Each spelling may have one from earlier, also from before they told whose they are.
    ASSERT_TRUE(WriteFile(Folder() / "ADA@example.org" / "Scenes" / "Hand", "scene"));
    ASSERT_TRUE(WriteFile(Folder() / "Bob@example.org" / ".user", "Bob@example.org"));
    const char* const cases[][2] = {{"ADA@example.org", "ADA@example.org"},
                                    {"ada@example.org", "ada@example.org"},
                                    {"Bob@example.org", "Bob@example.org"},
                                    {"bob@example.org", "bob@example.org"}};
    for (const auto& [user, folder] : cases)
        EXPECT_EQ(FolderOf(user), folder);
}
