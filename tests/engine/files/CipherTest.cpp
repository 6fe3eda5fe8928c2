/*
 * Checks text encoding, digests and encryption against known results and by going there and back.
 * Damaged input has to give an empty result and not wrong bytes.
 */
#include "engine/files/Cipher.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Cipher, WritesAndReadsBase64) {
    // The lengths cover no, one and two padding signs; bytes with a zero need an explicit length,
    // as a literal would end there.
    const struct {
        std::string bytes, text;
    } cases[] = {{"", ""},
                 {"f", "Zg=="},
                 {"fo", "Zm8="},
                 {"foo", "Zm9v"},
                 {"\xff\xfe", "//4="},
                 {std::string("\0\1", 2), "AAE="},
                 {"foob", "Zm9vYg=="}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(ToBase64(bytes), text);
        const auto read = FromBase64(text);
        ASSERT_TRUE(read) << text;
        EXPECT_EQ(*read, bytes);
    }
    EXPECT_EQ(*FromBase64("Zm9v\r\n Yg==\n"), "foob");
    // Missing padding, text after the padding and foreign characters are refused, while line
    // breaks and spaces above are skipped.
    for (const char* damaged : {"Zg", "Zg=", "Z===", "Zg==Zg==", "Zm9*", "Zm9v\xff"})
        EXPECT_FALSE(FromBase64(damaged)) << damaged;
}

TEST(Cipher, MakesDigests) {
    EXPECT_EQ(ToHex(Sha1("")), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
    EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Cipher, DeciphersOnlyWithTheSameKey) {
    const std::string key = "0123456789abcdef0123456789abcdef";
    // The lengths lie around the block size of 16. Padding adds at least one byte, so 15 bytes
    // become 16 but 16 become 32.
    for (const std::size_t length : {0, 1, 15, 16, 17, 100000}) {
        const std::string text(length, 'x');
        const auto secret = EncryptAes(text, key);
        ASSERT_TRUE(secret);
        EXPECT_EQ(secret->size(), (length / 16 + 1) * 16);
        EXPECT_EQ(*DecryptAes(*secret, key), text);
        EXPECT_FALSE(DecryptAes(*secret, std::string(32, 'k')));
        // One byte less is no longer a multiple of 16.
        EXPECT_FALSE(DecryptAes(secret->substr(1), key));
    }
    EXPECT_FALSE(DecryptAes("", key));
}
