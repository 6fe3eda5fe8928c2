#include "accounts/settings/PlayerRegistry.h"

#include "engine/files/Settings.h"
#include "tests/SceneTest.h"

class PlayerRegistryTest : public SceneTest {
protected:
    Engine::Settings& Store() { return runtime->Settings(); }
};

TEST_F(PlayerRegistryTest, StoresTheDefaultsThatWereRead) {
    const struct {
        std::int32_t (*read)();
        const char* key;
        std::int32_t standard;
    } cases[] = {
        {PlayerRegistry::GetQualityLevel, "Quality", 0},
        {PlayerRegistry::GetScreenWidth, "MinimizedWidth", 1280},
        {PlayerRegistry::GetScreenHeight, "MinimizedHeight", 720},
        {PlayerRegistry::GetBundlesCount, "bundlecount", 0},
        {PlayerRegistry::GetBundlesBuildNumber, "addressables_build_number", 0},
        {PlayerRegistry::GetPrimaryLanguage, "PrimaryLanguage", 0},
        {PlayerRegistry::GetSecondaryLanguage, "SecondaryLanguage", 1},
    };
    for (const auto& [read, key, standard] : cases) {
        EXPECT_EQ(read(), standard) << key;
        EXPECT_EQ(Store().Number(key), standard) << key;
    }
    EXPECT_EQ(PlayerRegistry::GetBundleHash("3"), "");
    EXPECT_FALSE(Store().Has("bundle_3"));
}

TEST_F(PlayerRegistryTest, KeepsTheFirstSize) {
    PlayerRegistry::SetScreenSize(1600, 900);
    PlayerRegistry::SetScreenSize(1920, 1080);
    EXPECT_EQ(PlayerRegistry::GetScreenWidth(), 1600);
    EXPECT_EQ(PlayerRegistry::GetScreenHeight(), 900);
}

TEST_F(PlayerRegistryTest, KnowsTheDownloadedLanguages) {
    EXPECT_TRUE(PlayerRegistry::HasDownloadedLanguage(1));
    EXPECT_EQ(Store().Number("SelectedLanguage_1"), 1);
    for (const int never : {2, -1}) {
        EXPECT_FALSE(PlayerRegistry::HasDownloadedLanguage(never));
        EXPECT_FALSE(Store().Has("SelectedLanguage_" + std::to_string(never)));
    }

    PlayerRegistry::SetDownloadedLanguage("2");
    PlayerRegistry::SetLanguageVersion("2", 7);
    EXPECT_TRUE(PlayerRegistry::HasDownloadedLanguage(2));
    EXPECT_EQ(PlayerRegistry::GetLanguageVersion("2"), 7);
    PlayerRegistry::DeleteLanguage("2");
    EXPECT_FALSE(PlayerRegistry::HasDownloadedLanguage(2));
    EXPECT_FALSE(runtime->Settings().Has("LanguageVersion_2"));
}

TEST_F(PlayerRegistryTest, RemembersTheSignIn) {
    EXPECT_EQ(PlayerRegistry::GetPassword(), "");
    PlayerRegistry::SetEmail("user@example.org");
    PlayerRegistry::SetPassword("p&+# ä");
    PlayerRegistry::SetDomainIndex(1);
    Restart();
    EXPECT_EQ(PlayerRegistry::GetEmail(), "user@example.org");
    EXPECT_EQ(PlayerRegistry::GetPassword(), "p&+# ä");
    EXPECT_EQ(PlayerRegistry::GetDomainIndex(), 1);
}
