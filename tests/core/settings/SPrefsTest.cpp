/*
 * Stores settings and files in encrypted form and reads them back, also with another key or after
 * damage. A setting's name is hashed together with a salt for its kind, and its value is
 * encrypted. What can't be decrypted counts as absent: a setting gives the caller's default, a
 * file an empty result. The key depends on a switch in Cryptor that settings and files share.
 */
#include "core/settings/SPrefs.h"

#include "core/settings/Cryptor.h"
#include "engine/files/Files.h"
#include "engine/files/Settings.h"
#include "tests/SceneTest.h"

class SPrefsTest : public SceneTest {
protected:
    Engine::Settings& Store() { return runtime->Settings(); }
};

TEST_F(SPrefsTest, StoresWhatOtherBuildsCanRead) {
    SPrefs::SetString("3DvitPlayerUserName", "user@example.org");
    SPrefs::SetInt("domain_index", 1);
    // The texts are fixed because a change to salt, hash, key or cipher would make values already
    // saved unreadable.
    EXPECT_EQ(Store().Text("2326db3513952ee62bb7fe6b271752b4d032b4b6"),
              "CmQW7de09/u7VX7ix6dp5Lg0SkWTrYeIioQpZU7zUX0=");
    EXPECT_EQ(Store().Text("a311516542840e0ad43fa4edd07fa5e1cfed80f0"), "qy02/At+Cuahp11sQp7IkQ==");

    Cryptor::SetIsVR(true);
    EXPECT_EQ(SPrefs::GetString("3DvitPlayerUserName", "none"), "none") << "another key";
    // The entry stays the same and its text changes: the switch affects the key for the values,
    // not the hash of the names.
    SPrefs::SetInt("domain_index", 1);
    EXPECT_EQ(Store().Text("a311516542840e0ad43fa4edd07fa5e1cfed80f0"), "3Y1rGj+iSx59NBtMrI/B2w==");
}

TEST_F(SPrefsTest, KeepsAKeySpaceForEachKind) {
    EXPECT_FALSE(SPrefs::HasKey("key"));
    SPrefs::SetInt("key", 5);
    EXPECT_TRUE(SPrefs::HasKey("key"));
    EXPECT_EQ(SPrefs::GetInt("key"), 5);
    EXPECT_EQ(SPrefs::GetString("key", "none"), "none");
    SPrefs::SetFloat("key", -0.25f);
    SPrefs::SetBool("key", true);
    EXPECT_EQ(SPrefs::GetInt("key"), 5);
    EXPECT_EQ(SPrefs::GetFloat("key", 7), -0.25f);
    EXPECT_TRUE(SPrefs::GetBool("key"));
    // True is stored as the int 1 under the salt for bools.
    EXPECT_EQ(SPrefs::GetIntCustomSalt(SPrefs::BOOL_SALT, "key", 7), 1);
    SPrefs::DeleteKey("key");
    EXPECT_FALSE(SPrefs::HasKey("key"));
    EXPECT_EQ(SPrefs::GetFloat("key", 7), 7);

    SPrefs::SetString("empty", "");
    EXPECT_TRUE(SPrefs::HasKey("empty"));
    EXPECT_EQ(SPrefs::GetString("empty", "none"), "");
}

TEST_F(SPrefsTest, ReadsTheDefaultWhereAValueWasChangedByHand) {
    // The last text differs in one character from what SetInt stores for 1 in the first test, so
    // it still passes as Base64 and has to be caught later.
    for (const char* changed : {"no Base64!", "AAAA", "qy02/At+Cuahp11sQp7IkA=="}) {
        Store().Set(Cryptor::Hash(std::string(SPrefs::INT_SALT) + "key"), changed);
        EXPECT_EQ(SPrefs::GetInt("key", 7), 7) << changed;
    }
}

TEST_F(SPrefsTest, FilesAreReadWithTheKeyTheyWereWrittenWith) {
    const std::filesystem::path text = Folder() / "text", bytes = Folder() / "bytes";
    // The length is given because the zero byte would otherwise end the text after "a".
    const std::string secret("a\0b", 3);
    ASSERT_TRUE(Cryptor::EncryptAndSaveStringToFile("user@example.org", text));
    ASSERT_TRUE(Cryptor::EncryptAndSaveBytesToFile(secret, bytes));
    EXPECT_EQ(Engine::ReadFile(text)->substr(0, 12), "CmQW7de09/u7");
    EXPECT_EQ(*Cryptor::GetDecryptedStringFromFile(text), "user@example.org");
    EXPECT_EQ(*Cryptor::GetDecryptedBytesFromFile(bytes), secret);
    Cryptor::SetIsVR(true);
    EXPECT_FALSE(Cryptor::GetDecryptedStringFromFile(text));
    EXPECT_FALSE(Cryptor::GetDecryptedBytesFromFile(Folder() / "none"));

    const std::string key(32, 'k');
    EXPECT_EQ(*Cryptor::GetDecryptedBytes(*Cryptor::GetEncryptedBytes(secret, key), key), secret);
    EXPECT_FALSE(Cryptor::GetEncryptedString("a", "short"));
}

TEST_F(SPrefsTest, RandomTextsHaveTheLengthAskedForUpTo64) {
    for (const auto& [length, expected] : {std::pair{0, 0}, {8, 8}, {64, 64}, {100, 64}}) {
        const std::string text = Cryptor::GetRandomString(length);
        EXPECT_EQ(text.size(), std::size_t(expected));
        EXPECT_EQ(text.find('='), text.npos);
    }
}
