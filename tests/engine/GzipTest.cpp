/*
 * Packs texts and unpacks them again, then expects refusal above a size limit and for damaged
 * input.
 */
#include "engine/Gzip.h"

#include <gtest/gtest.h>

#include <string>

using namespace Engine;

TEST(Gzip, UnpacksWhatItPackedAndRefusesTheRest) {
    const std::string large(3'000'000, 'x');
    for (const std::string& text : {std::string(), std::string("abc"), large})
        EXPECT_EQ(*Gunzipped(Gzipped(text)), text);
    std::string packed = Gzipped(large);
    EXPECT_FALSE(Gunzipped(packed, 1'000'000));
    // A gzip trailer takes 8 bytes, so cutting 9 also removes the last byte of the compressed
    // data.
    EXPECT_FALSE(Gunzipped(packed.substr(0, packed.size() - 9)));
    EXPECT_FALSE(Gunzipped("no gzip"));
    packed[packed.size() / 2] ^= 0x55;
    EXPECT_FALSE(Gunzipped(packed));
}
