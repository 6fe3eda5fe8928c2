#include "core/settings/SPrefs.h"

#include "core/settings/Cryptor.h"
#include "engine/Settings.h"
#include "tests/SceneTest.h"

#include <clocale>

class SPrefsTest : public SceneTest {
protected:
    Engine::Settings& Store() { return runtime->Settings(); }
};

TEST_F(SPrefsTest, StoresWhatOtherBuildsCanRead) {
    SPrefs::SetString("3DvitPlayerUserName", "user@example.org");
    SPrefs::SetInt("domain_index", 1);
    EXPECT_EQ(Store().Text("2326db3513952ee62bb7fe6b271752b4d032b4b6"),
              "CmQW7de09/u7VX7ix6dp5Lg0SkWTrYeIioQpZU7zUX0=");
    EXPECT_EQ(Store().Text("a311516542840e0ad43fa4edd07fa5e1cfed80f0"), "qy02/At+Cuahp11sQp7IkQ==");

    Cryptor::SetIsVR(true);
    EXPECT_EQ(SPrefs::GetString("3DvitPlayerUserName", "none"), "none") << "another key";
    SPrefs::SetInt("domain_index", 1);
    EXPECT_EQ(Store().Text("a311516542840e0ad43fa4edd07fa5e1cfed80f0"), "3Y1rGj+iSx59NBtMrI/B2w==");
}

TEST_F(SPrefsTest, KeepsAKeySpaceForEachKind) {
    SPrefs::SetInt("key", 5);
    SPrefs::SetBool("key", true);
    EXPECT_EQ(SPrefs::GetInt("key"), 5);
    EXPECT_TRUE(SPrefs::GetBool("key"));
    EXPECT_EQ(SPrefs::GetString("key", "none"), "none");
    EXPECT_EQ(SPrefs::GetFloat("key", 1.5f), 1.5f);

    SPrefs::DeleteKey("key");
    EXPECT_FALSE(SPrefs::HasKey("key"));
    EXPECT_FALSE(SPrefs::GetBool("key"));

    SPrefs::SetString("empty", "");
    EXPECT_TRUE(SPrefs::HasKey("empty"));
    EXPECT_EQ(SPrefs::GetString("empty", "none"), "");
}

TEST_F(SPrefsTest, ReadsTheDefaultWhereAValueWasChangedByHand) {
    for (const char* changed : {"no Base64!", "AAAA", "qy02/At+Cuahp11sQp7IkA=="}) {
        Store().Set(Cryptor::Hash(std::string(SPrefs::INT_SALT) + "key"), changed);
        EXPECT_EQ(SPrefs::GetInt("key", 7), 7) << changed;
    }
}

TEST_F(SPrefsTest, WritesNumbersTheSameInEveryCountry) {
    const std::string before = std::setlocale(LC_ALL, nullptr);
    for (const char* locale : {"de_DE.UTF-8", "el_GR.UTF-8", "C"}) { // where they are installed
        std::setlocale(LC_ALL, locale);
        SPrefs::SetFloat("size", 1234.5f);
        EXPECT_EQ(*Cryptor::Decrypt(*Store().Text(Cryptor::Hash(std::string(SPrefs::FLOAT_SALT) + "size"))),
                  "1234.5");
        EXPECT_EQ(SPrefs::GetFloat("size"), 1234.5f);
    }
    std::setlocale(LC_ALL, before.c_str());
}

TEST_F(SPrefsTest, RandomTextsHaveTheLengthAskedForUpTo64) {
    for (const auto& [length, expected] : {std::pair{0, 0}, {8, 8}, {64, 64}, {100, 64}}) {
        const std::string text = Cryptor::GetRandomString(length);
        EXPECT_EQ(text.size(), std::size_t(expected));
        EXPECT_EQ(text.find('='), text.npos);
    }
}

TEST_F(SPrefsTest, EncipheredFilesComeBack) {
    const std::string bytes("\0\xff\1", 3);
    ASSERT_TRUE(Cryptor::EncryptAndSaveBytesToFile(bytes, Folder() / "a"));
    ASSERT_TRUE(Cryptor::EncryptAndSaveStringToFile("text", Folder() / "b"));
    EXPECT_EQ(*Cryptor::GetDecryptedBytesFromFile(Folder() / "a"), bytes);
    EXPECT_EQ(*Cryptor::GetDecryptedStringFromFile(Folder() / "b"), "text");
    EXPECT_FALSE(Cryptor::GetDecryptedBytesFromFile(Folder() / "missing"));
}
